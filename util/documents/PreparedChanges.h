// Takes back what a command prepares for new objects, such as their layer and style, if it ends without adding one or
// calling keep().
//
//   const ZelPreparedChanges preparations(xodbWorkingDatabase());
//   ask, prepare and add objects
//
// If the user changes the drawing by other means meanwhile, with a transparent command or a palette, everything stays.
#pragma once

#include "host/db/ObjectId.h"
#include "host/db/Reactors.h"

class XoApDocument;

class ZelPreparedChanges : public XoDbDatabaseReactor {
public:
    // Does nothing without a drawing. Scopes for the same drawing must end in reverse order.
    explicit ZelPreparedChanges(XoDbDatabase* database);
    ~ZelPreparedChanges() override;
    ZelPreparedChanges(const ZelPreparedChanges&) = delete;
    ZelPreparedChanges& operator=(const ZelPreparedChanges&) = delete;

    // For commands that change something else: keeps everything, or does so if anything changes from now on.
    void keep() { m_isKept = true; }
    void keepIfChanged() { m_isPrepared = true; }

    void objectAppended(XoDbDatabase* database, const XoDbObject* object) override;
    void objectModified(XoDbDatabase* database, const XoDbObject* object) override;
    void objectErased(XoDbDatabase* database, const XoDbObject* object, bool isErased) override;
    void headerVariableChanged(XoDbDatabase* database, const wchar_t* name, bool succeeded) override;
    void goodbye(XoDbDatabase* database) override;

private:
    bool isMadeByOthers() const;
    void noteChange(const XoDbObject& object);

    XoDbDatabase* m_database;  // null if nothing can be taken back
    const XoApDocument* m_document;
    size_t m_commandDepth;  // of the command that prepares the changes
    XoDbObjectIdArray m_newEntities;
    bool m_wasModified, m_isKept = false, m_isPrepared = false;
};

// Queues the users of changed display properties for redrawing, also after undo and redo. The host redraws an entity
// only when the entity itself changes.
#pragma once

#include "host/db/Reactors.h"

class ZelDisplayPropsWatcher : public XoDbDatabaseReactor {
public:
    explicit ZelDisplayPropsWatcher(XoDbDatabase& db);

    void objectAppended(XoDbDatabase* db, const XoDbObject* object) override { queueUsers(db, *object); }
    void objectUnAppended(XoDbDatabase* db, const XoDbObject* object) override { queueUsers(db, *object); }
    void objectReAppended(XoDbDatabase* db, const XoDbObject* object) override { queueUsers(db, *object); }
    void objectModified(XoDbDatabase* db, const XoDbObject* object) override { queueUsers(db, *object); }
    void objectErased(XoDbDatabase* db, const XoDbObject* object, bool) override { queueUsers(db, *object); }

private:
    static void queueUsers(XoDbDatabase* db, const XoDbObject& changed);
};

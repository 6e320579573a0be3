// Locks the file of an external reference that is being edited in place. The file is released when the transaction is
// erased, which undo can also cause, or the drawing is closed. If redo restores the transaction, the next check-in
// locks the file again.
#pragma once

#include <memory>

#include "host/db/Database.h"
#include "host/db/Reactors.h"
#include "host/ed/XrefFileLock.h"

class XoApHeldFile : public XoDbDatabaseReactor {
public:
    explicit XoApHeldFile(XoDbDatabase& drawing) { drawing.addReactor(this); }

    // Returns the one of a transaction, which is `made` unless it already had one.
    static XoApHeldFile& of(XoDbObjectId transaction, std::unique_ptr<XoApHeldFile> made);

    // Returns FileChanged if others have changed the file since the reference was loaded, unless `evenIfChanged` is
    // set.
    Volo::ErrorStatus lock(XoDbObjectId referenceBlock, bool evenIfChanged = false);
    void release();
    Volo::ErrorStatus save(XoDbObjectId referenceBlock);  // also releases the file, unless saving fails

    void objectErased(XoDbDatabase*, const XoDbObject* object, bool isErased) override;
    void objectUnAppended(XoDbDatabase* drawing, const XoDbObject* object) override {
        objectErased(drawing, object, true);
    }
    void goodbye(XoDbDatabase*) override { release(); }

private:
    XoDbObjectId m_transaction;
    XoEdXrefFileLock m_lock;
};

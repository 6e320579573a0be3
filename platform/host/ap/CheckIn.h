// One check-in of objects that were edited in place. The manager calls the steps in this order.
#pragma once

#include <functional>

#include "host/ap/CheckInPlan.h"
#include "host/ap/HeldFile.h"
#include "host/ap/LongTransactionManager.h"

class XoApLongTransactionManager::CheckIn {
public:
    // The edit must be open for write, and its origin loaded. `errors` receives what can't be copied back.
    CheckIn(XoDbLongTransaction& edit, XoDbIdMapping& errors);

    // Does nothing for an edit of a block. Returns FileChanged if others have changed the file, unless `evenIfChanged`
    // is set.
    Volo::ErrorStatus lockFile(bool evenIfChanged);
    void begin();  // notes what has changed, and then lets the reactors convert the copies
    // Brings the edit into the originals, and saves the file of an external reference. Changes nothing if that fails.
    Volo::ErrorStatus changeOriginals();
    void eraseCopies() const;

private:
    void noteSaved();
    void sortMembers();
    void eraseAndRestoreOriginals();
    void reserveHandles();
    Volo::ErrorStatus copyObjects();
    Volo::ErrorStatus copyDrawOrder();
    bool putsFileIntoItself() const;
    Volo::ErrorStatus copyToOrigin();

    bool isExternal() const { return m_edit.type() == XoDbLongTransaction::kExternalReference; }
    // An exception in a reactor ends the check-in, because the reactors convert what it writes.
    void notify(const std::function<void(XoApLongTransactionReactor&)>& call) const;
    void convertAdded(const XoDbIdMapping& copies);

    XoDbLongTransaction& m_edit;
    XoDbDatabase& m_origin;
    XoApHeldFile& m_file;
    XoDbIdMapping& m_errors;
    XoDbIdMapping m_mapping;
    XoApCheckInPlan m_plan;
    XoDbObjectIdArray m_removed;   // the originals of objects that were erased in the edit or undone
    XoDbObjectIdArray m_restored;  // erased originals of objects that are in the edit again
};

// Lists an object that can't be edited or copied back.
void xoapAddError(XoDbObjectId id, XoDbIdMapping& errors);
void xoapEraseObject(XoDbObjectId id, bool isErased = true);  // false restores it; also on locked layers

// Hides objects for other modules and remembers them in the drawing, in two ways: a list in the root dictionary, and a
// flag in the extended data of each hidden entity. The host's isolation commands keep a separate list.
//
// Objects on locked layers are treated like all others. No function reports a failure: it skips the object, or ends.
#pragma once

#include <set>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"

class XoDbDatabase;

using ZelObjectIdSet = std::set<XoDbObjectId>;

// While it lives, followers and sections ignore changes in the drawing.
class ZelIsolationScope {
public:
    ZelIsolationScope(XoDbDatabase* db, bool isHiding);  // Otherwise objects are being restored.
    ~ZelIsolationScope();
    ZelIsolationScope(const ZelIsolationScope&) = delete;
    ZelIsolationScope& operator=(const ZelIsolationScope&) = delete;

private:
    void setFlag(bool on) const;

    XoDbDatabase* m_database;
    bool m_isHiding;
};

// --- The stored list. It can hold an object twice, and objects that no longer exist. ---

void isolatedIdsFromChain(const resbuf* chain, ZelObjectIdSet& ids);  // Adds to the set.
bool chainHasIsolatedId(const resbuf* chain);
XoResbufPtr isolatedIdsToChain(const ZelObjectIdSet& ids);  // Returns null if no id names an object.

// Returns MissingArgument without a drawing, NullObjectId without the isolation dictionary, KeyNotFound without the
// list.
Volo::ErrorStatus getIsolationXrecordId(XoDbDatabase* db, XoDbObjectId& id);
void getIsolatedObjectIds(XoDbDatabase* db, ZelObjectIdSet& ids);          // Adds to the set.
void storeIsolatedObjectIds(XoDbDatabase* db, const ZelObjectIdSet& ids);  // Appends to the list.

// --- Hiding and showing ---

// Hides the listed entities of the current space or, without `hideListed`, all others. Viewports, invisible entities
// and those on layers that are off or frozen are left alone.
void hideObjectsInCurrentLayout(XoDbDatabase* db, const ZelObjectIdSet& ids, bool hideListed);
void hideObjectsInCurrentLayout(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool hideListed);
// Shows the flagged entities of the current space, except on layers that are off or frozen. The list is not changed.
void unhideObjectsInCurrentLayout(XoDbDatabase* db);
// Shows every object of the list and clears it. Prints a message if the list exists but has nothing to restore.
void restoreIsolatedObjects(XoDbDatabase* db);
void markIsolatedObjects(XoDbDatabase* db, const ZelObjectIdSet& ids, bool hidden);

// --- Queries ---

bool hasStoredIsolatedObjects(XoDbDatabase* db);
bool hostHasHiddenObjects(XoDbDatabase* db);
bool hasIsolatedObjects(XoDbDatabase* db);  // By either of the two.
// A drawing without a document counts as being in a long transaction.
bool documentInLongTransaction(XoDbDatabase* db);
bool documentNotInLongTransaction(XoDbDatabase* db);

// --- The selection set that the next isolation command of the host works on; all zero for none ---

using ZelIsolationSelection = std::array<uint64_t, 2>;
void setIsolationSelection(const ZelIsolationSelection& set);  // Takes the set over, and frees the previous one.
bool getIsolationSelection(ZelIsolationSelection& set);        // Returns false if there is none.

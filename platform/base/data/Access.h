// Short ways to what lies in drawings.
#pragma once

#include "host/db/ObjectId.h"
#include "host/db/OpenObject.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Matrix3d.h"
#include "system/text/Text.h"

class XoDbEntity;

namespace Zel {

// --- Spaces and blocks; without a drawing they mean the working one ---
Volo::ErrorStatus openCurrentSpace(XoDbBlockTableRecord*& space, XoDb::OpenMode mode, XoDbDatabase* db = nullptr);
// The entity stays open with `leaveOpen`. On failure it still belongs to the caller.
Volo::ErrorStatus appendToCurrentSpace(XoDbEntity* entity, bool leaveOpen = false, XoDbDatabase* db = nullptr);
// "*U" gives an unnamed one. The block comes back open for write.
Volo::ErrorStatus createBlock(const wchar_t* name, XoDbDatabase* db, XoDbBlockTableRecord*& block, XoDbObjectId& id);
// All of them, transformed, or none.
Volo::ErrorStatus moveIntoBlock(const XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform);
void blockEntityIds(XoDbObjectId block, XoDbObjectIdArray& ids, bool skipErased = true);  // appended
// Also those on locked layers. The last three arguments have no effect: callers pass 0.
void showEntities(const XoDbObjectIdArray& ids, int = 0, int = 0, int = 0);

// --- Lists ---
XoDbObjectIdArray objectsOfClass(XoDbDatabase* db, const XoRxClass* objectClass);
// The first flag leaves out layouts, references and unnamed blocks; the others have no effect. Never erased ones.
void blockNames(XoDbDatabase* db, ZelRmCStringArray& names, bool plainOnly, bool = false, bool = false, bool = false);
void recordNames(const XoRxClass* recordClass, XoDbDatabase* db, ZelRmCStringArray& names);  // of blocks the plain ones
Volo::ErrorStatus findRecord(const XoRxClass* recordClass, const wchar_t* name, XoDbDatabase* db, XoDbObjectId& id);

// --- What a selection has in common ---
XoDbDatabase* databaseOf(const XoDbObjectIdArray& ids);  // null when they lie in several drawings, or nowhere
XoRxClass* commonClass(const XoDbObjectIdArray& ids);    // the most derived class that all of them share; null for none
bool canHaveAnnotationScales(const XoDbObjectIdArray& ids);  // any of them

// --- Locks and layers ---
bool isLocked(XoDbObjectId entity, bool print);                    // by its layer; `print` tells the user
bool layerState(XoDbObjectId layer, bool& isOff, bool& isFrozen);  // false when it can't be read
bool isLayerHidden(XoDbObjectId layer, int = 1);                   // off or frozen
// Keeps or, without `keep`, drops the entities on the given layers. With `withReferences` the same layer of a reference
// ("Ref|Name") counts too.
void filterByLayers(XoDbObjectIdArray& ids, const XoDbObjectIdArray& layers, bool keep, bool withReferences);

// --- Names ---
XoDbObjectId objectByText(const wchar_t* text, XoDbDatabase* db);  // a handle in hexadecimal, else null
ZelRmCString handleText(XoDbObjectId id);
ZelRmCString pathText(const XoDbObjectIdArray& path);  // handles, outermost first, parted by "/"

// Layer, linetype, plot style and material of another drawing, by name; made here when they are missing.
Volo::ErrorStatus takeForeignTraits(XoDbEntity& entity, const XoDbEntity& source, XoDbDatabase* db);

}  // namespace Zel

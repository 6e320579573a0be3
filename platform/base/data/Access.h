// Helpers for reading and changing the contents of drawings.
#pragma once

#include "host/db/ObjectId.h"
#include "host/db/OpenObject.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Matrix3d.h"
#include "system/text/Text.h"

class XoDbEntity;
struct ZelObjectEntry;

namespace Zel {

// --- Spaces and blocks; a null `db` means the working drawing ---
Volo::ErrorStatus openCurrentSpace(XoDbBlockTableRecord*& space, XoDb::OpenMode mode, XoDbDatabase* db = nullptr);
// The entity stays open only if `leaveOpen` is set. After a failure, the caller still owns it.
Volo::ErrorStatus appendToCurrentSpace(XoDbEntity* entity, bool leaveOpen = false, XoDbDatabase* db = nullptr);
// The name "*U" creates an unnamed block. The block is returned open for write.
Volo::ErrorStatus createBlock(const wchar_t* name, XoDbDatabase* db, XoDbBlockTableRecord*& block, XoDbObjectId& id);
// Moves the entities into the block and transforms them. If one fails, none are moved.
Volo::ErrorStatus moveIntoBlock(const XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform);
void blockEntityIds(XoDbObjectId block, XoDbObjectIdArray& ids, bool skipErased = true);  // appends to `ids`
void showEntities(const XoDbObjectIdArray& ids);                                          // also on locked layers

// --- Lists ---
XoDbObjectIdArray objectsOfClass(XoDbDatabase* db, const XoRxClass* objectClass);
// With `plainOnly`, leaves out layouts, external references and unnamed blocks.
void blockNames(XoDbDatabase* db, ZelRmCStringArray& names, bool plainOnly);
// Appends the names of a symbol table's records. Of blocks, only the plain ones are listed.
void recordNames(const XoRxClass* recordClass, XoDbDatabase* db, ZelRmCStringArray& names);
Volo::ErrorStatus findRecord(const XoRxClass* recordClass, const wchar_t* name, XoDbDatabase* db, XoDbObjectId& id);

// --- Properties of a selection ---
XoDbDatabase* databaseOf(const XoDbObjectIdArray& ids);  // null if they are not all in the same drawing
XoRxClass* commonClass(const XoDbObjectIdArray& ids);    // the most derived class that all share; null for no objects
bool canHaveAnnotationScales(const XoDbObjectIdArray& ids);  // whether at least one of them can

// --- Locks and layers ---
bool isLocked(XoDbObjectId entity, bool print);  // whether its layer is locked; `print` prints a message if it is
bool isLocked(const ZelObjectEntry& object, bool print);  // also if one of the references that show it is locked
bool layerState(XoDbObjectId layer, bool& isOff, bool& isFrozen);  // false if the layer cannot be read
bool isLayerHidden(XoDbObjectId layer);                            // true if it is off or frozen
// Keeps only the entities on the given layers or, if `keep` is false, removes them from `ids`. With `withReferences`,
// the layer of the same name in an external reference ("Ref|Name") counts as well.
void filterByLayers(XoDbObjectIdArray& ids, const XoDbObjectIdArray& layers, bool keep, bool withReferences);

// --- Names ---
XoDbObjectId objectByText(const wchar_t* text, XoDbDatabase* db);  // finds an object by its handle in hexadecimal
ZelRmCString handleText(XoDbObjectId id);
ZelRmCString pathText(const XoDbObjectIdArray& path);  // the handles, outermost first, separated by "/"

}  // namespace Zel

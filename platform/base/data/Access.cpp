/*
 * Reads and changes drawing contents by object id. Objects are opened in XoDbOpened locals, which
 * hold them until the end of their scope, so callers mostly get ids, names, flags or a status.
 * openCurrentSpace and createBlock differ: they hand out an open block that the caller has to
 * close. Where a status is returned, failures are reported through it; the lists and yes-or-no
 * questions instead skip an object that cannot be opened or answer false for it. No state is kept
 * between calls.
 */
#include "base/data/Access.h"

#include "base/app/Messages.h"
#include "base/data/ObjectContainer.h"
#include "host/db/AllOrNothing.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/SymbolTables.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kOnLockedLayer = 13499;

XoDbDatabase* databaseOrWorking(XoDbDatabase* db) {
    return db ? db : xodbWorkingDatabase();
}

// Without a "|", find returns npos, and npos + 1 wraps round to 0, so the whole name comes back.
// For "Ref|Walls", find returns 3 and the result starts at index 4: "Walls".
std::wstring withoutReference(const std::wstring& layerName) {
    return layerName.substr(layerName.find(L'|') + 1);
}

}  // namespace

// --- Spaces and blocks ---

ErrorStatus Zel::openCurrentSpace(XoDbBlockTableRecord*& space, XoDb::OpenMode mode, XoDbDatabase* db) {
    db = databaseOrWorking(db);
    return db ? xodbOpenObject(space, currentSpaceId(db), mode) : ErrorStatus::NoDatabase;
}

ErrorStatus Zel::appendToCurrentSpace(XoDbEntity* entity, bool leaveOpen, XoDbDatabase* db) {
    XoDbBlockTableRecord* space = nullptr;
    if (const ErrorStatus status = openCurrentSpace(space, XoDb::OpenMode::ForWrite, db); status != ErrorStatus::Ok)
        return status;
    XoDbObjectId id;
    const ErrorStatus status = space->append(entity, id);
    // The space is a raw pointer that nothing else closes, so this has to run after a failed
    // append too.
    space->close();
    if (status == ErrorStatus::Ok && !leaveOpen)
        entity->close();
    return status;
}

ErrorStatus Zel::createBlock(const wchar_t* name, XoDbDatabase* db, XoDbBlockTableRecord*& block, XoDbObjectId& id) {
    db = databaseOrWorking(db);
    if (!db)
        return ErrorStatus::NoDatabase;
    const XoDbOpened<XoDbSymbolTable> table(db->tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite);
    if (!table)
        return table.status();
    // The unique_ptr deletes the record if setName or add fails. It lets go only after add has
    // succeeded, because the table then has the record.
    auto made = std::make_unique<XoDbBlockTableRecord>();
    ErrorStatus status = made->setName(name);
    if (status == ErrorStatus::Ok)
        status = table->add(made.get(), id);
    // On failure `block` keeps its old value. makeUnnamedBlock relies on this: it passes in null
    // and takes a null result as failure.
    if (status == ErrorStatus::Ok)
        block = made.release();
    return status;
}

ErrorStatus Zel::moveIntoBlock(const XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform) {
    // The drawing is taken from the block's id, so a null id ends here with NoDatabase, without
    // trying the working drawing.
    XoDbDatabase* db = block.database();
    if (!db)
        return ErrorStatus::NoDatabase;
    return xodbAllOrNothing(*db, [&] {
        const XoDbOpened<XoDbBlockTableRecord> target(block, XoDb::OpenMode::ForWrite);
        // If the block could not be opened, its status keeps the loop from starting, so `target`
        // is never dereferenced. Within the loop, the first failure ends it and becomes the result
        // by which xodbAllOrNothing decides whether the moves stand.
        ErrorStatus status = target.status();
        for (size_t i = 0; i < ids.size() && status == ErrorStatus::Ok; ++i) {
            XoDbOpened<XoDbEntity> entity(ids[i], XoDb::OpenMode::ForWrite);
            status = entity ? entity->transformBy(transform) : entity.status();
            entity.close();  // takeOver opens the entity itself
            if (status == ErrorStatus::Ok)
                status = target->takeOver(ids[i]);
        }
        return status;
    });
}

// A block that cannot be opened adds nothing, which the caller cannot tell from an empty block.
void Zel::blockEntityIds(XoDbObjectId block, XoDbObjectIdArray& ids, bool skipErased) {
    if (const XoDbOpened<XoDbBlockTableRecord> record(block); record)
        ids.append(record->entityIds(skipErased));
}

void Zel::showEntities(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); entity)
            entity->setVisible(true);
}

// --- Lists ---

XoDbObjectIdArray Zel::objectsOfClass(XoDbDatabase* db, const XoRxClass* objectClass) {
    XoDbObjectIdArray ids;
    if (db && objectClass)
        db->forEachObject(objectClass, [&](XoDbObjectId id) { ids.append(id); });
    return ids;
}

// Unlike most functions here, this one needs a drawing: `db` is dereferenced at once and must not
// be null.
void Zel::blockNames(XoDbDatabase* db, ZelRmCStringArray& names, bool plainOnly) {
    const XoDbOpened<XoDbSymbolTable> table(db->tableId(XoDbTable::Blocks));
    if (!table)
        return;
    for (XoDbObjectId id : table->records()) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        const bool isPlain = block && !block->isLayout() && !block->isFromExternalReference() && !block->isAnonymous();
        // `block` is tested again because isPlain is false both for a block that is not plain and
        // for one that did not open. With `plainOnly` off, only this test protects the call of
        // name().
        if (block && (isPlain || !plainOnly))
            names.append(block->name());
    }
}

namespace {

// Returns the symbol table whose records are of the class, or null.
XoDbObjectId tableOf(const XoRxClass* recordClass, const XoDbDatabase* db) {
    // Tries one table after another, which relies on the XoDbTable values running from 0 without
    // gaps up to Count. The class has to be exactly the table's record class; a class derived from
    // it finds nothing. A null `db` skips the loop and gives a null id.
    for (int kind = 0; db && kind < static_cast<int>(XoDbTable::Count); ++kind) {
        const XoDbObjectId id = db->tableId(static_cast<XoDbTable>(kind));
        const XoDbOpened<XoDbSymbolTable> table(id);
        if (table && table->recordClass() == recordClass)
            return id;
    }
    return {};
}

}  // namespace

void Zel::recordNames(const XoRxClass* recordClass, XoDbDatabase* db, ZelRmCStringArray& names) {
    const XoDbOpened<XoDbSymbolTable> table(tableOf(recordClass, db));
    // A table is open here, so tableOf had a drawing to search and `db` meets the precondition of
    // blockNames.
    if (table && table->kind() == XoDbTable::Blocks)
        return blockNames(db, names, true);
    // When no table was found, the loop runs over an empty array and `names` stays as it was.
    for (XoDbObjectId id : table ? table->records() : XoDbObjectIdArray())
        if (const XoDbOpened<XoDbSymbolTableRecord> record(id); record)
            names.append(record->name());
}

ErrorStatus Zel::findRecord(const XoRxClass* recordClass, const wchar_t* name, XoDbDatabase* db, XoDbObjectId& id) {
    const XoDbOpened<XoDbSymbolTable> table(tableOf(recordClass, db));
    // InvalidInput covers a class without a table, a null `db` and a table that cannot be opened
    // alike. A missing name is reported by the table's own find.
    return table ? table->find(name, id) : ErrorStatus::InvalidInput;
}

// --- Properties of a selection ---

XoDbDatabase* Zel::databaseOf(const XoDbObjectIdArray& ids) {
    XoDbDatabase* common = ids.isEmpty() ? nullptr : ids.front().database();
    // For an empty array all_of is true, but `common` is null then, so the result is still null.
    const bool isShared = std::all_of(ids.begin(), ids.end(), [&](XoDbObjectId id) { return id.database() == common; });
    return isShared ? common : nullptr;
}

XoRxClass* Zel::commonClass(const XoDbObjectIdArray& ids) {
    XoRxClass* common = ids.isEmpty() ? nullptr : ids.front().runtimeClass();
    for (XoDbObjectId id : ids) {
        const XoRxClass* own = id.runtimeClass();
        // Climbs from the first object's class towards the root until the current object's class
        // derives from `common`. If the first two objects have different classes that both derive
        // directly from XoDbEntity, `common` moves up one step to XoDbEntity for the second. It
        // never moves down again, so one pass is enough. An id without a class drives it to null.
        while (common && !(own && own->isDerivedFrom(common)))
            common = common->parent();
    }
    return common;
}

bool Zel::canHaveAnnotationScales(const XoDbObjectIdArray& ids) {
    return std::any_of(ids.begin(), ids.end(), [](XoDbObjectId id) {
        // The class is read from the id, so no object has to be opened, and objects open elsewhere
        // do not disturb the answer.
        const XoRxClass* record = id.runtimeClass();
        return record && record->extension(XoDbAnnotativeObjectPE::desc());
    });
}

// --- Locks and layers ---

bool Zel::isLocked(XoDbObjectId id, bool print) {
    const XoDbOpened<XoDbEntity> entity(id);
    // An entity that cannot be opened counts as not locked.
    const bool locked = entity && entity->isOnLockedLayer();
    if (locked && print)
        printMessage(L"ZelBase80", kOnLockedLayer);
    return locked;
}

bool Zel::isLocked(const ZelObjectEntry& object, bool print) {
    // Both || and any_of stop at the first locked entity, so at most one message is printed
    // however many references are locked.
    return isLocked(object.id, print) ||
           std::ranges::any_of(object.path, [print](XoDbObjectId reference) { return isLocked(reference, print); });
}

bool Zel::layerState(XoDbObjectId layer, bool& isOff, bool& isFrozen) {
    const XoDbOpened<XoDbLayerTableRecord> record(layer);
    // On failure both flags keep the caller's values, so the return value has to be tested before
    // they are used.
    if (!record)
        return false;
    isOff = record->isOff();
    isFrozen = record->isFrozen();
    return true;
}

bool Zel::isLayerHidden(XoDbObjectId layer) {
    bool isOff = false, isFrozen = false;
    // A layer that cannot be read counts as visible.
    return layerState(layer, isOff, isFrozen) && (isOff || isFrozen);
}

void Zel::filterByLayers(XoDbObjectIdArray& ids, const XoDbObjectIdArray& layers, bool keep, bool withReferences) {
    ZelRmCStringArray names;
    for (XoDbObjectId layer : layers)
        if (const XoDbOpened<XoDbLayerTableRecord> record(layer); record)
            names.append(record->name());
    const auto isOnListedLayer = [&](XoDbObjectId id) {
        const XoDbOpened<XoDbEntity> entity(id);
        // An entity that cannot be opened counts as not listed: it is dropped if `keep` is true
        // and stays in `ids` if it is false.
        if (!entity)
            return false;
        if (layers.contains(entity->layerId()))
            return true;
        // Only the entity's layer name loses its prefix; the listed names stay whole. With "Walls"
        // listed, an entity on "Ref|Walls" matches, but with "Ref|Walls" listed, one on "Walls"
        // does not. Without `withReferences`, the id comparison above alone decides.
        const std::wstring own = withReferences ? withoutReference(entity->layer()) : std::wstring();
        return std::any_of(names.begin(), names.end(),
                           [&](const ZelRmCString& name) { return withReferences && name.equalsNoCase(own); });
    };
    // With `keep` true this erases the entities that are not listed, with `keep` false those that
    // are.
    std::erase_if(ids, [&](XoDbObjectId id) { return isOnListedLayer(id) != keep; });
}

// --- Names ---

XoDbObjectId Zel::objectByText(const wchar_t* text, XoDbDatabase* db) {
    return db && text ? db->idOfHandle(XoDbHandle::fromText(text)) : XoDbObjectId();
}

ZelRmCString Zel::handleText(XoDbObjectId id) {
    return id.handle().text();
}

ZelRmCString Zel::pathText(const XoDbObjectIdArray& path) {
    ZelRmCString text;
    // The separator goes in front of each handle but the first: handles 2A and 1F give "2A/1F",
    // and an empty path gives an empty text.
    for (XoDbObjectId id : path)
        text += (text.isEmpty() ? L"" : L"/") + handleText(id);
    return text;
}

/*
 * Hides and shows entities and records in the drawing which ones it hid. Hiding collects matching
 * entities of the current layout, makes them invisible, and then stores and flags those for which
 * this worked. There are two ways back: by the flags, within the current layout, or by the stored
 * list, which is cleared in the process. Both directions run inside a scope object that tells
 * other code which of them is under way. Separately, a module-wide variable holds the selection
 * set meant for the host's next isolation command.
 */
#include "tools/isolation/IsolationState.h"

#include "base/data/Access.h"
#include "base/data/Dictionaries.h"
#include "base/data/XData.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Xrecord.h"
#include "host/ed/commands/Isolate.h"
#include "host/ed/selection/Selection.h"
#include "host/rx/SymbolService.h"
#include "host/rx/SystemRegistry.h"
#include "tools/isolation/IsolationTexts.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// These keys and values are stored in drawings. After a change, this code would no longer find
// what it had stored before.
constexpr const wchar_t* kDictionaryKey = L"ZEL_ISOLATED_OBJECTS";
constexpr const wchar_t* kListKey = L"ZEL_ISOLATED_OBJECTS_XRECORD";
constexpr const wchar_t* kFlagApplication = L"ZEL_ISOLATEDOBJECTS_XDATA";
constexpr int16_t kFlagKey = 100;
constexpr int32_t kFlagValue = 1;
constexpr int kObjectCode = 340;
constexpr int kClearedCode = 70, kClearedValue = -1;  // The only item of a list that was restored.

// There is one set for the whole module, not one per drawing.
ZelIsolationSelection keptSelection{};

// An item that names no object gives a null id. The functions that read a chain skip such items,
// among them the one that marks a cleared list.
XoDbObjectId idOf(const resbuf& item) {
    XoDbObjectId id;
    return xodbGetObjectId(id, item.name) == ErrorStatus::Ok ? id : XoDbObjectId();
}

XoDbObjectId listId(XoDbDatabase* db) {
    XoDbObjectId id;
    return getIsolationXrecordId(db, id) == ErrorStatus::Ok ? id : XoDbObjectId();
}

// After a successful add the dictionary owns the record, so the pointer is released and the record
// only closed. If a step fails, the unique_ptr still deletes it. A null chain creates no list.
void createList(XoDbDictionary& dictionary, const resbuf* chain) {
    auto list = std::make_unique<XoDbXrecord>();
    XoDbObjectId id;
    if (chain && list->setChain(chain) == ErrorStatus::Ok &&
        dictionary.add(kListKey, list.get(), id) == ErrorStatus::Ok)
        list.release()->close();
}

// A list without any object, such as a cleared one, is replaced, which removes its marker.
// Otherwise the new items go to the end: A, B and an added C become A, B, C.
void appendToList(XoDbXrecord& list, XoResbufPtr added) {
    if (!chainHasIsolatedId(list.peek())) {
        list.setChain(added.get());
        return;
    }
    const XoResbufPtr combined(list.chain());
    resbuf* last = combined.get();
    while (last->next)
        last = last->next;
    // The combined chain takes over the added items, so they are freed once, together with it.
    last->next = added.release();
    list.setChain(combined.get());
}

// Returns the entities of the current layout that `accepts` takes, without viewports and those on hidden layers.
template <class Predicate>
ZelObjectIdSet layoutEntities(XoDbDatabase* db, Predicate accepts) {
    ZelObjectIdSet ids;
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(db));
    // A current space that is not a layout gives an empty set, so nothing in it is hidden or
    // shown.
    if (!space || !space->isLayout())
        return ids;
    for (const XoDbObjectId id : space->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (entity && !entity->isKindOf(XoDbViewport::desc()) && accepts(*entity) &&
            !Zel::isLayerHidden(entity->layerId()))
            ids.insert(id);
    }
    return ids;
}

// The result tells the caller whether the entity was really hidden and thus may be recorded.
bool makeInvisible(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true});
    return entity && entity->setVisible(false) == ErrorStatus::Ok;
}

void showAndUnmark(XoDbDatabase* db, const ZelObjectIdSet& ids) {
    XoDbObjectIdArray entities;
    entities.assign(ids.begin(), ids.end());
    Zel::showEntities(entities);
    markIsolatedObjects(db, ids, false);
}

}  // namespace

ZelIsolationScope::ZelIsolationScope(XoDbDatabase* db, bool isHiding) : m_database(db), m_isHiding(isHiding) {
    setFlag(true);
}

ZelIsolationScope::~ZelIsolationScope() {
    setFlag(false);
}

// The flag is set to true or false and not counted, so scopes of the same kind must not be nested
// on one drawing: the inner one would clear the flag for both.
void ZelIsolationScope::setFlag(bool on) const {
    if (ZelDatabaseDataZelBase* const data = zelBaseDatabaseData(zelBaseSession(), m_database))
        (m_isHiding ? data->hiding : data->restoring) = on;
}

// --- The stored list ---

void isolatedIdsFromChain(const resbuf* chain, ZelObjectIdSet& ids) {
    for (; chain; chain = chain->next)
        if (const XoDbObjectId id = idOf(*chain); !id.isNull())
            ids.insert(id);
}

bool chainHasIsolatedId(const resbuf* chain) {
    while (chain && idOf(*chain).isNull())
        chain = chain->next;
    return chain != nullptr;
}

// Runs backwards through the set and puts each item in front, which avoids searching for the end.
// Ids 1, 2, 3 are added as 3, 2, 1 and come out in ascending order.
XoResbufPtr isolatedIdsToChain(const ZelObjectIdSet& ids) {
    XoResbufPtr chain;
    for (auto id = ids.rbegin(); id != ids.rend(); ++id) {
        XoResbufPtr item(xoutNewRb(kObjectCode));
        // A skipped item is freed by its XoResbufPtr.
        if (id->isNull() || xodbGetEntityName(item->name, *id) != ErrorStatus::Ok)
            continue;
        item->next = chain.release();
        chain = std::move(item);
    }
    return chain;
}

ErrorStatus getIsolationXrecordId(XoDbDatabase* db, XoDbObjectId& id) {
    if (!db)
        return ErrorStatus::MissingArgument;
    const XoDbObjectId dictionaryId = Zel::namedDictionaryId(kDictionaryKey, db);
    if (dictionaryId.isNull())
        return ErrorStatus::NullObjectId;
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId);
    return dictionary ? dictionary->find(kListKey, id) : dictionary.status();
}

void getIsolatedObjectIds(XoDbDatabase* db, ZelObjectIdSet& ids) {
    if (const XoDbOpened<XoDbXrecord> list(listId(db)); list)
        isolatedIdsFromChain(list->peek(), ids);
}

void storeIsolatedObjectIds(XoDbDatabase* db, const ZelObjectIdSet& ids) {
    if (!db || ids.empty())
        return;
    const XoDbOpened<XoDbDictionary> dictionary(Zel::namedDictionaryId(kDictionaryKey, db, true), OpenMode::ForWrite);
    if (!dictionary)
        return;
    XoDbObjectId id;
    // The first call creates the list. Later calls append to it, so objects hidden earlier stay
    // recorded.
    if (dictionary->find(kListKey, id) == ErrorStatus::KeyNotFound)
        createList(*dictionary, isolatedIdsToChain(ids).get());
    else if (const XoDbOpened<XoDbXrecord> list(id, OpenMode::ForWrite); list)
        appendToList(*list, isolatedIdsToChain(ids));
}

// --- Hiding and showing ---

void hideObjectsInCurrentLayout(XoDbDatabase* db, const ZelObjectIdSet& ids, bool hideListed) {
    if (!db)
        return;
    const ZelIsolationScope hiding(db, true);
    // With A listed in a layout of A, B and C, `hideListed` selects A, and without it B and C are
    // selected. Entities that are already invisible are not taken, or a later restore would show
    // objects that were not hidden here.
    ZelObjectIdSet hidden = layoutEntities(
        db, [&](const XoDbEntity& entity) { return ids.contains(entity.id()) == hideListed && entity.isVisible(); });
    // The predicate does the hiding itself and drops the ids for which it failed. It must run
    // before the two records are written, so that they name only entities hidden here.
    std::erase_if(hidden, [](XoDbObjectId id) { return !makeInvisible(id); });
    storeIsolatedObjectIds(db, hidden);
    markIsolatedObjects(db, hidden, true);
}

void hideObjectsInCurrentLayout(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool hideListed) {
    hideObjectsInCurrentLayout(db, ZelObjectIdSet(ids.begin(), ids.end()), hideListed);
}

void unhideObjectsInCurrentLayout(XoDbDatabase* db) {
    if (!db)
        return;
    const ZelIsolationScope restoring(db, false);
    ZelXDataAccess flag(kFlagApplication, db, ZelXDataAccess::Mode::Read);
    const auto isFlagged = [&](const XoDbEntity& entity) {
        // The order matters: read() loads the data of this entity before integer() looks into it.
        // The test for visibility comes first and spares that work for most drawings' visible
        // entities.
        return !entity.isVisible() && flag.read(entity) && flag.integer(kFlagKey) == kFlagValue;
    };
    showAndUnmark(db, layoutEntities(db, isFlagged));
}

void restoreIsolatedObjects(XoDbDatabase* db) {
    const ZelIsolationScope restoring(db, false);
    XoDbObjectId id;
    // The message covers a dictionary without a list. If the dictionary itself is missing, the
    // function ends at the open below without a message.
    if (getIsolationXrecordId(db, id) == ErrorStatus::KeyNotFound)
        return zelPrint(ZelIsolationText::kNothingToRestore);
    const XoDbOpened<XoDbXrecord> list(id);
    if (!list)
        return;
    ZelObjectIdSet ids;
    isolatedIdsFromChain(list->peek(), ids);
    // The list is not deleted but gets a single marker item that names no object, so the next
    // restore finds no ids in it.
    const XoResbufPtr cleared(xoutBuildList(kClearedCode, kClearedValue, 0));
    // The ids are copied before the chain is replaced. Clearing comes before showing, so if the
    // list cannot be written, the objects stay hidden and remain listed.
    if (ids.empty() || list->upgradeOpen() != ErrorStatus::Ok || list->setChain(cleared.get()) != ErrorStatus::Ok)
        return zelPrint(ZelIsolationText::kNothingToRestore);
    showAndUnmark(db, ids);
}

// The access object is filled once and written to each object. When objects are shown again, the
// flag value is left out of what is written.
void markIsolatedObjects(XoDbDatabase* db, const ZelObjectIdSet& ids, bool hidden) {
    if (!db || ids.empty())
        return;
    ZelXDataAccess flag(kFlagApplication, db, ZelXDataAccess::Mode::Write);
    if (hidden)
        flag.setInteger(kFlagKey, kFlagValue);
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbObject> object(id, OpenMode::ForWrite, {.onLockedLayer = true}); object)
            flag.write(*object);
}

// --- Queries ---

bool hasStoredIsolatedObjects(XoDbDatabase* db) {
    // The record alone proves nothing, since it remains after a restore; it must still name an
    // object.
    const XoDbOpened<XoDbXrecord> list(listId(db));
    return list && chainHasIsolatedId(list->peek());
}

// Finds the host's counting function at run time. If the service or the symbol is missing, or the
// call fails, the answer is false.
bool hostHasHiddenObjects(XoDbDatabase* db) {
    const XoRxDictionary* const services = xorxServiceDictionary();
    const auto* const service = services ? xoCast<XoRxSymbolService>(services->at(kXoEdApplicationService)) : nullptr;
    auto* const count = service ? service->symbol<XoEdHiddenObjectsCount>(kXoEdHiddenCountSymbol) : nullptr;
    int32_t listed = 0, hidden = 0;
    return count && count(db, listed, hidden) && hidden > 0;
}

bool hasIsolatedObjects(XoDbDatabase* db) {
    return hostHasHiddenObjects(db) || hasStoredIsolatedObjects(db);
}

bool documentInLongTransaction(XoDbDatabase* db) {
    return !documentNotInLongTransaction(db);
}

bool documentNotInLongTransaction(XoDbDatabase* db) {
    const XoApDocument* const document = db && xoapDocManager() ? xoapDocManager()->document(db) : nullptr;
    return document && xodbCurrentLongTransaction(*document->database()).isNull();
}

// --- The kept selection ---

void setIsolationSelection(const ZelIsolationSelection& set) {
    // Setting the same set again must not free it, since it is still the one being kept.
    if (ZelIsolationSelection previous; getIsolationSelection(previous) && previous != set)
        xoedSSFree(previous);
    keptSelection = set;
}

// Overwrites `set` even when it returns false; it is then all zero.
bool getIsolationSelection(ZelIsolationSelection& set) {
    set = keptSelection;
    return set != ZelIsolationSelection{};
}

/*
 * Implements block records: their entity lists, properties, filing and undo, and the search for
 * references that show them. append() and takeOver() ask xodbBlockReaches() whether a block would
 * end up inside itself before they change m_entities. Undo takes two steps: fileIn() replaces the
 * list and keeps the former one in m_beforeRestore, then subRestored() merges what is still
 * needed. The searches for references build on the index in XoDbBlockReferences, which is filled
 * on first use. The functions at the end walk through the current space and queue entities for
 * regeneration.
 */
#include "host/db/tables/BlockTableRecord.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/ResultBuffer.h"
#include "system/objects/FlagScope.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbBlockTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbBlockTableRecord>, L"BLOCK_RECORD")

// ---- iterating ----

XoDbBlockIterator::XoDbBlockIterator(const XoDbObjectIdArray& entities, bool skipErased)
    : m_entities(&entities), m_end(entities.size()), m_skipErased(skipErased) {
    skip();
}

void XoDbBlockIterator::skip() {
    // The end is fixed when the iterator is made, so entities appended during the walk aren't
    // visited. It is lowered if the list has become shorter, which keeps the index inside the
    // list.
    m_end = std::min(m_end, m_entities->size());
    while (m_skipErased && m_at < m_end && (*m_entities)[m_at].isErased())
        ++m_at;
}

// Looks only ahead of the current position. The loop must run to the end to learn which entity was
// the last one, and then goes back to it. If nothing lies ahead, the position stays.
void XoDbBlockIterator::seekLast() {
    size_t last = m_at;
    for (; !done(); step())
        last = m_at;
    m_at = last;
}

void XoDbBlockIterator::step() {
    ++m_at;
    skip();
}

ErrorStatus XoDbBlockIterator::getEntity(XoDbEntity*& entity, XoDb::OpenMode mode, bool openErased) const {
    return xodbOpenObject(entity, entityId(), mode, openErased);
}

// Without a loaded drawing or a readable model space in it, an external reference shows its own
// block.
const XoDbBlockTableRecord& XoDbBlockTableRecord::shownBlock() const {
    const XoDbDatabase* reference = isFromExternalReference() ? referenceDatabase() : nullptr;
    const auto* modelSpace =
        reference ? XoDbObjectAccess::peek<XoDbBlockTableRecord>(reference->modelSpaceId()) : nullptr;
    return modelSpace ? *modelSpace : *this;
}

// The caller deletes the iterator. It points to the block's list instead of copying it, so it must
// not outlive the block.
XoDbBlockIterator* XoDbBlockTableRecord::entities(bool skipErased) const {
    return new XoDbBlockIterator(contents(), skipErased);
}

// Returns a copy, so a caller can add or move entities while it goes through the ids.
XoDbObjectIdArray XoDbBlockTableRecord::entityIds(bool skipErased) const {
    const XoDbObjectIdArray& all = contents();
    XoDbObjectIdArray ids;
    ids.reserve(all.size());
    for (const XoDbObjectId id : all)
        if (!skipErased || !id.isErased())
            ids.push_back(id);
    return ids;
}

// ---- adding entities ----

ErrorStatus XoDbBlockTableRecord::append(XoDbEntity* entity, XoDbObjectId& id) {
    if (!entity)
        return ErrorStatus::MissingArgument;
    if (!isPersistent())
        return ErrorStatus::NoDatabase;
    if (entity->isPersistent())
        return ErrorStatus::InvalidInput;
    if (isFromExternalReference())
        return ErrorStatus::NotApplicable;
    // Suppose this block is A, the entity shows B, and B already holds a reference to A. The
    // search goes up from A and finds B, so A would contain itself.
    if (!entity->shownBlockId().isNull() && xodbBlockReaches(entity->shownBlockId(), this->id()))
        return ErrorStatus::BlockInsideItself;
    if (const auto status = assertWritable(false); status != ErrorStatus::Ok)
        return status;
    // An entity made for another drawing gets the layer and linetype of the same name.
    XoDbDatabase& drawing = *database();
    if (entity->layerId().database() != &drawing) {
        const XoDbObjectId here = xodbLayerId(drawing, entity->layer().c_str());
        entity->setLayerId(here.isNull() ? drawing.header().id(XoDbSetting::CurrentLayer) : here);
    }
    if (!entity->linetypeId().isNull() && entity->linetypeId().database() != &drawing)
        entity->setLinetypeId(xodbFindRecord(drawing, XoDbTable::Linetypes, entity->linetype().c_str()));
    if (const auto status = XoDbObjectAccess::place(drawing, *entity, this->id()); status != ErrorStatus::Ok)
        return status;
    m_entities.push_back(entity->id());
    id = entity->id();
    // Comes last, so that whoever is told about the entity already finds it in the block's list.
    XoDbObjectAccess::announce(*entity);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbBlockTableRecord::takeOver(XoDbObjectId entity) {
    XoDbWriteScope<XoDbEntity> moved(entity);
    if (!moved)
        return moved.status();
    if (moved->database() != database() || isFromExternalReference())
        return ErrorStatus::InvalidInput;
    // An entity that is already here keeps its place in the list. One from elsewhere goes to the
    // end, which is the top of the plain draw order.
    if (moved->ownerId() == id())
        return ErrorStatus::Ok;
    if (!moved->shownBlockId().isNull() && xodbBlockReaches(moved->shownBlockId(), id()))
        return ErrorStatus::BlockInsideItself;
    // Asked before the entity leaves its former owner. Otherwise a refusal here would leave it in
    // no list at all.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    if (const auto status = XoDbBlockAccess::removeFromOwner(*moved); status != ErrorStatus::Ok)
        return status;
    m_entities.push_back(entity);
    return moved->setOwnerId(id());
}

ErrorStatus XoDbBlockAccess::removeFromOwner(const XoDbObject& object) {
    const XoDbObject* owner = XoDbObjectAccess::peek(object.ownerId());
    // Only blocks and dictionaries have an entry removed here. With another owner, or none, the
    // call succeeds without a change.
    if (!xoCast<XoDbBlockTableRecord>(owner) && !xoCast<XoDbDictionary>(owner))
        return ErrorStatus::Ok;
    const XoDbWriteAccess<XoDbObject> former(object.ownerId());
    const auto status = former ? former->assertWritable() : former.status();
    // An erased owner doesn't stop the move, and its list stays as it is. Other errors do stop it.
    if (status != ErrorStatus::Ok)
        return status == ErrorStatus::WasErased ? ErrorStatus::Ok : status;
    if (auto* block = xoCast<XoDbBlockTableRecord>(&*former))
        block->m_entities.remove(object.id());
    else
        static_cast<XoDbDictionary&>(*former).m_entries.remove(object.id());
    return ErrorStatus::Ok;
}

// ---- properties ----

bool XoDbBlockTableRecord::isAnonymous() const {
    // Names of layout blocks, such as *Model_Space, begin with an asterisk too, so they must be
    // ruled out.
    return name()[0] == L'*' && !isLayout();
}

ErrorStatus XoDbBlockTableRecord::setOrigin(const XoGePoint3d& origin) {
    return assign(m_origin, origin);
}
ErrorStatus XoDbBlockTableRecord::setInsertionUnits(int units) {
    return assign(m_insertionUnits, units);
}
ErrorStatus XoDbBlockTableRecord::setPathName(const wchar_t* path) {
    return assign(m_path, path ? path : L"");
}
ErrorStatus XoDbBlockTableRecord::setDescription(const wchar_t* description) {
    return assign(m_description, description ? description : L"");
}
ErrorStatus XoDbBlockTableRecord::setExplodable(bool isExplodable) {
    return assign(m_isExplodable, isExplodable);
}
ErrorStatus XoDbBlockTableRecord::setAnnotative(bool isAnnotative) {
    return assign(m_isAnnotative, isAnnotative);
}
ErrorStatus XoDbBlockTableRecord::setName(const wchar_t* name) {
    return isLayout() ? ErrorStatus::NotApplicable : XoDbSymbolTableRecord::setName(name);
}

namespace {

// For undo, the entities are stored as runs of consecutive handles. Otherwise every change of a large block, even of
// its name, would store a long list.
void writeRuns(XoDbDwgFiler& filer, const XoDbObjectIdArray& ids) {
    // Handles 10, 11, 12, 20 become the runs (3, 10) and (1, 20), followed by 0. Only ascending
    // neighbors are joined, so the order of the list survives: 12, 11 gives two runs.
    for (size_t start = 0; start < ids.size();) {
        size_t end = start + 1;
        while (end < ids.size() && ids[end].value() == ids[start].value() + (end - start))
            ++end;
        filer.writeInt32(static_cast<int32_t>(end - start));
        filer.writeInt64(static_cast<int64_t>(ids[start].value()));
        start = end;
    }
    filer.writeInt32(0);
}

XoDbObjectIdArray readRuns(XoDbDwgFiler& filer) {
    XoDbObjectIdArray ids;
    // The length 0 is the end mark from writeRuns(). A failed read ends the loop too, and fileIn()
    // then reports it through the filer's status.
    for (int32_t length = 0; filer.readInt32(length) == ErrorStatus::Ok && length > 0;) {
        int64_t first = 0;
        filer.readInt64(first);
        for (int32_t i = 0; i < length; ++i)
            ids.push_back(XoDbObjectId(static_cast<uint64_t>(first + i)));
    }
    return ids;
}

}  // namespace

ErrorStatus XoDbBlockTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    filer->writePoint3d(m_origin);
    filer->writeInt16(m_insertionUnits);
    filer->writeString(m_path);
    filer->writeString(m_description);
    filer->writeBool(m_isExplodable);
    filer->writeBool(m_isAnnotative);
    filer->writeInt8(static_cast<int8_t>(m_referenceKind));
    filer->writeBool(m_isUnloaded);
    filer->writeSoftPointerId(m_layout);
    // The undo record includes erased entities, so that one which undo brings back still has its
    // place in the list. Other filers get only the live ones, as hard owned ids.
    if (filer->kind() == XoDbDwgFiler::kUndoFiler) {
        writeRuns(*filer, m_entities);
        if (isFromExternalReference())  // The path can be relative to the drawing's folder.
            filer->writeString(database() ? database()->getFilename() : L"");
        return filer->status();
    }
    XoDbObjectIdArray live;
    for (const XoDbObjectId id : m_entities)
        if (!id.isErased())
            live.push_back(id);
    return filer->writeIds(XoDbReferenceKind::HardOwner, live);
}

ErrorStatus XoDbBlockTableRecord::fileIn(XoDbDwgFiler* filer) {
    // Must be saved before the base class reads the recorded name over it.
    const std::wstring formerName = name();
    XoDbSymbolTableRecord::fileIn(filer);
    if (filer->kind() == XoDbDwgFiler::kUndoFiler && isLayout())
        XoDbBlockAccess::setNameUnchecked(*this,
                                          formerName);  // depends on the current layout, which undo doesn't change
    int8_t referenceKind = 0;
    XoDbObjectIdArray entities;
    filer->readPoint3d(m_origin);
    filer->readInt16(m_insertionUnits);
    filer->readString(m_path);
    filer->readString(m_description);
    filer->readBool(m_isExplodable);
    filer->readBool(m_isAnnotative);
    filer->readInt8(referenceKind);
    filer->readBool(m_isUnloaded);
    filer->readSoftPointerId(m_layout);
    if (filer->kind() == XoDbDwgFiler::kUndoFiler)
        entities = readRuns(*filer);
    else
        filer->readIds(XoDbReferenceKind::HardOwner, entities);
    if (referenceKind < 0 || referenceKind > static_cast<int8_t>(ReferenceKind::Overlay))
        filer->setStatus(ErrorStatus::DamagedDrawing);
    // The number becomes an enum value only after the range check above. An earlier failed read
    // gives None as well, since the filer's status covers all reads so far.
    m_referenceKind =
        filer->status() == ErrorStatus::Ok ? static_cast<ReferenceKind>(referenceKind) : ReferenceKind::None;
    // subRestored() compares this list with the restored one, so it has to be saved before the
    // next assignment.
    if (filer->kind() == XoDbDwgFiler::kUndoFiler)
        m_beforeRestore = std::move(m_entities);
    m_entities = std::move(entities);
    // fileOut() adds the file name only for an external reference, so this is asked after the
    // recorded state is back. The name is read even if there is no drawing to compare it with,
    // since it is in the record.
    if (filer->kind() == XoDbDwgFiler::kUndoFiler && isFromExternalReference()) {
        std::wstring drawing;
        filer->readString(drawing);
        if (database())  // It can have been saved in another folder since.
            m_path = xodbMovedReferencePath(m_path, drawing, database()->getFilename());
    }
    return filer->status();
}

void XoDbBlockTableRecord::subRestored() {
    XoDbSymbolTableRecord::subRestored();
    const XoDbObjectIdArray former = std::exchange(m_beforeRestore, {});
    if (former.empty() || former == m_entities)
        return;
    // Entities that the record doesn't list but that still belong to this block must not get lost.
    // If the list was A, B, C and the record has A, B, then C is appended again, unless it can't
    // be read or has another owner by now.
    const std::unordered_set<XoDbObjectId> present(m_entities.begin(), m_entities.end());
    for (const XoDbObjectId id : former) {
        const auto* entity = present.contains(id) ? nullptr : XoDbObjectAccess::peek<XoDbEntity>(id);
        if (entity && entity->ownerId() == this->id())
            m_entities.push_back(id);
    }
}

// ---- references to blocks ----

void XoDbBlockReferences::assign(XoDbObjectId reference, XoDbObjectId block) {
    // A reference that is new here starts with a null block. Both maps must change together, since
    // m_shown tells which set in m_byBlock the reference has to leave.
    XoDbObjectId& shown = m_shown[reference];
    if (shown == block)
        return;
    if (!shown.isNull())
        m_byBlock[shown].erase(reference);
    shown = block;
    m_byBlock[block].insert(reference);
}

void XoDbBlockReferences::update(const XoDbEntity& entity) {
    // Before the first call of of(), entities are ignored, since that call goes through all
    // references of the drawing anyway. From then on, this keeps the index up to date.
    if (const XoDbObjectId block = entity.shownBlockId(); m_isKnown && !block.isNull())
        assign(entity.id(), block);
}

const std::set<XoDbObjectId>& XoDbBlockReferences::of(XoDbObjectId block) {
    xoDoOnce(m_isKnown, [this] {
        XoDbObjectIdArray candidates;  // collected first, since reading them can add objects
        const XoRxClass* references = xorxFindClass(L"XoDbBlockReference");
        m_database.objects().forEach([&](XoDbHandle handle, const XoDbObjectSlot& slot) {
            if (slot.record->isDerivedFrom(references))
                candidates.push_back(XoDbObjectId(m_database.number(), handle));
        });
        for (const XoDbObjectId id : candidates)
            if (const auto* entity = XoDbObjectAccess::peek<XoDbEntity>(id))
                update(*entity);
    });
    // A block that nothing shows gets an empty set. The set can contain erased references, which
    // forEachDirectReference() leaves out.
    return m_byBlock[block];
}

namespace {

// Calls with each reference that shows the block itself until `call` returns false. For the model space of an external
// reference, these are in the drawings that show it.
template <class Call>
void forEachDirectReference(XoDbObjectId block, Call call) {
    const XoDbDatabase* drawing = block.database();
    if (!drawing)
        return;
    const bool isReference = !drawing->xrefBlockId().isNull() && block == drawing->modelSpaceId();
    // `call` runs during the walk through the set. It must not make a reference show another
    // block, because assign() would then take it out of this very set.
    for (const XoDbObjectId shown : isReference ? xodbBlocksShowing(*drawing) : XoDbObjectIdArray{block})
        for (const XoDbObjectId id : shown.database()->parts().blockReferences.of(shown))
            if (!id.isErased(true) && !call(id))
                return;
}

XoDbObjectIdArray directReferences(XoDbObjectId block) {
    XoDbObjectIdArray ids;
    forEachDirectReference(block, [&](XoDbObjectId id) {
        ids.push_back(id);
        return true;
    });
    // Past this point the block surely has a drawing, since without one no reference would have
    // been found. The next line depends on that.
    if (ids.isEmpty())
        return ids;
    const auto* edit =
        XoDbObjectAccess::peek<XoDbLongTransaction>(xodbCurrentLongTransaction(*block.database()->rootDatabase()));
    const auto edited = edit ? std::find(ids.begin(), ids.end(), edit->throughReference()) : ids.end();
    // Puts the reference through which a block is being edited first and keeps the others in
    // order: R1, R2, R3 with R3 edited becomes R3, R1, R2.
    if (edited != ids.end())
        std::rotate(ids.begin(), edited, edited + 1);
    return ids;
}

XoDbObjectId ownerOf(XoDbObjectId id) {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
    return object ? object->ownerId() : XoDbObjectId();
}

// Calls with every reference that shows the block, directly or through other blocks, and its owner. Ends when `call`
// returns false.
template <class Call>
void forEachReferenceTo(XoDbObjectId block, Call call) {
    // Each block is searched once, even if several paths lead to it. If A is in B and C, and both
    // are in D, then D is queued only for the first of them. The loop below uses an index because
    // `open` grows while it runs.
    std::unordered_set<XoDbObjectId> visited{block};
    std::vector<XoDbObjectId> open{block};
    for (size_t i = 0; i < open.size(); ++i)
        for (const XoDbObjectId reference : directReferences(open[i])) {
            const XoDbObjectId owner = ownerOf(reference);
            if (!call(reference, owner))
                return;
            if (visited.insert(owner).second)
                open.push_back(owner);
        }
}

}  // namespace

ErrorStatus XoDbBlockTableRecord::referenceIds(XoDbObjectIdArray& ids, bool directOnly) const {
    ids.clear();
    if (directOnly)
        ids = directReferences(id());
    else
        forEachReferenceTo(id(), [&](XoDbObjectId reference, XoDbObjectId) {
            ids.push_back(reference);
            return true;
        });
    return ErrorStatus::Ok;
}

bool XoDbBlockTableRecord::hasSeveralReferences() const {
    int found = 0;
    // Stops at the second reference, since more of them wouldn't change the answer.
    forEachDirectReference(id(), [&](XoDbObjectId) { return ++found < 2; });
    return found > 1;
}

bool xodbBlockReaches(XoDbObjectId block, XoDbObjectId container) {
    bool reaches = block == container;
    // Searches upwards, from the container through the owners of its references, and stops as soon
    // as `block` is among them. A block also counts as reaching itself.
    if (!reaches)
        forEachReferenceTo(container, [&](XoDbObjectId, XoDbObjectId owner) { return !(reaches = owner == block); });
    return reaches;
}

// ---- draw order ----

ErrorStatus XoDbBlockTableRecord::openDrawOrder(XoDbSortentsTable*& table, XoDb::OpenMode mode, bool makeIfMissing) {
    XoDbObjectId id;
    if (const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(extensionDictionaryId()))
        dictionary->find(kXoDbSortentsKey, id);
    if (!id.isNull())
        return xodbOpenObject(table, id, mode);
    if (!makeIfMissing)
        return ErrorStatus::KeyNotFound;
    if (const auto status = makeExtensionDictionary(); status != ErrorStatus::Ok)
        return status;
    XoDbWriteScope<XoDbDictionary> dictionary(extensionDictionaryId());
    if (!dictionary)
        return dictionary.status();
    auto made = std::make_unique<XoDbSortentsTable>();
    // The table needs its block before any entity is moved, since ownsAll() compares the owners of
    // entities with it.
    made->setBlockId(this->id());
    if (const auto status = dictionary->add(kXoDbSortentsKey, made.get(), id); status != ErrorStatus::Ok)
        return status;
    // The drawing owns the table from here on; until then the unique_ptr frees it on an error. It
    // is still open, so the caller has to close it.
    table = made.release();
    return mode == XoDb::OpenMode::ForRead ? table->downgradeOpen() : ErrorStatus::Ok;
}

// ---- entity by entity ----

namespace {

// Returns the entity of the space that follows another one. Remembers its position, so that iterating needs no search.
XoDbObjectId entityAfter(const XoDbObjectIdArray& entities, XoDbObjectId after) {
    static size_t last = 0;
    size_t at = 0;
    if (!after.isNull()) {
        // The remembered position is used only if it still holds `after`, so a changed list or
        // another space just costs a search. With A, an erased B, and C, the call after A returns
        // C and remembers 2, where the next call finds C at once. An unknown id puts `at` past the
        // end.
        if (last >= entities.size() || entities[last] != after)
            last = static_cast<size_t>(std::find(entities.begin(), entities.end(), after) - entities.begin());
        at = last + 1;
    }
    while (at < entities.size() && entities[at].isErased())
        ++at;
    if (at >= entities.size())
        return {};
    last = at;
    return entities[at];
}

const XoDbBlockTableRecord* currentSpace() {
    return XoDbObjectAccess::peek<XoDbBlockTableRecord>(currentSpaceId());
}

}  // namespace

int xodbEntLast(XoDbEntityName& name) {
    const XoDbBlockTableRecord* space = currentSpace();
    if (!space)
        return XoResult::Error;
    // Gives the block's own list without copying it. The cast only serves the accessor's
    // signature, and the list isn't changed here.
    const XoDbObjectIdArray& entities = XoDbBlockAccess::entities(const_cast<XoDbBlockTableRecord&>(*space));
    for (size_t i = entities.size(); i-- > 0;)
        if (!entities[i].isErased())
            return xodbGetEntityName(name, entities[i]) == ErrorStatus::Ok ? XoResult::Normal : XoResult::Error;
    return XoResult::Error;
}

int xodbEntNext(const XoDbEntityName* after, XoDbEntityName& name) {
    const XoDbBlockTableRecord* space = currentSpace();
    XoDbObjectId former;
    if (!space || (after && xodbGetObjectId(former, *after) != ErrorStatus::Ok))
        return XoResult::Error;
    XoDbObjectId next;
    const auto* entity = XoDbObjectAccess::peek<XoDbEntity>(former);
    if (after && !entity)
        return XoResult::Error;
    // Parts come directly after the entity that owns them. For P with parts V1 and V2, followed by
    // L, the calls return P, V1, V2, L: after P its first part, after V1 the next one, and after
    // V2 the search goes on from the owner P in the space.
    if (entity) {
        const auto* owner = XoDbObjectAccess::peek<XoDbEntity>(entity->ownerId());
        XoDbObjectIdArray parts = (owner ? owner : entity)->subentityIds();
        std::erase_if(parts, [](XoDbObjectId id) { return id.isErased(); });
        const size_t at = owner ? static_cast<size_t>(parts.find(former) + 1) : 0;
        if (at < parts.size())
            next = parts[at];
        else if (owner)
            former = owner->id();
    }
    if (next.isNull())
        next = entityAfter(XoDbBlockAccess::entities(const_cast<XoDbBlockTableRecord&>(*space)), former);
    return xodbGetEntityName(name, next) == ErrorStatus::Ok ? XoResult::Normal : XoResult::Error;
}

int xodbEntUpd(const XoDbEntityName& name) {
    XoDbObjectId id;
    xodbGetObjectId(id, name);
    if (!id.isValid())
        return XoResult::Error;
    xodbQueueForRegen({id});
    return XoResult::Normal;
}

void xodbQueueForRegen(const XoDbObjectIdArray& ids) {
    for (const XoDbObjectId id : ids)
        if (XoDbDatabase* drawing = id.database()) {
            drawing->parts().queuedForRegen.append(id);
            drawing->parts().reactors.notify(
                [&](XoDbDatabaseReactor& reactor) { reactor.objectQueuedForRegen(drawing, id); });
        }
    // Regeneration is asked for once per call and not for each id, after all ids are queued. The
    // drawing of the first id is the one that is passed on.
    if (!ids.empty() && ids.front().database())
        xodbEventSink()->regenerationAsked(ids.front().database());
}

const XoDbObjectIdArray& xodbQueuedForRegen(const XoDbDatabase& database) {
    return database.parts().queuedForRegen;
}

void applyCurDwgLayerTableChanges() {
    if (XoDbDatabase* drawing = xodbWorkingDatabase())
        xodbEventSink()->regenerationAsked(drawing);
}

/*
 * Keeps the record of an edit in which copies in a destination block stand for originals that are
 * hidden meanwhile. The edited objects are the recorded members plus those recognized as new by
 * owner and handle, so new objects need no registration. Originals in another drawing are stored
 * as ids of which only the handle lasts, and `present` turns them into objects of the drawing that
 * is loaded now. The marks that hide originals are derived from this record and are set again
 * whenever it is restored or the references are loaded. `fileOut` and `fileIn` must handle the
 * same fields in the same order.
 */
#include "host/db/cloning/LongTransaction.h"

#include <ranges>

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

static constexpr uint32_t kNotLoaded = 0;  // no drawing has this number

XO_HOST_CLASS_BODY(XoDbLongTransaction, XoDbObject, &xorxMake<XoDbLongTransaction>, L"LONG_TRANSACTION")

const XoDbLongTransaction::Member* XoDbLongTransaction::find(XoDbObjectId id) const {
    // Only members appended since the last call are indexed here. Code that removes or reorders
    // members must therefore clear `m_places` and `m_placesKnown`, as `fileIn` does. If an id is
    // in the list twice, the first place counts.
    for (; m_placesKnown < m_members.size(); ++m_placesKnown)
        m_places.emplace(m_members[m_placesKnown].id, m_placesKnown);
    const auto place = m_places.find(id);
    return place == m_places.end() ? nullptr : &m_members[place->second];
}

bool XoDbLongTransaction::wasCreatedDuringEdit(XoDbObjectId id) const {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
    // If `m_firstNewHandle` is 500, an object with handle 499 in the destination was there before,
    // and one with 500 is new. A new object that moves to another block no longer counts, because
    // its owner is compared too.
    return object && object->ownerId() == m_destinationBlock &&
           static_cast<int64_t>(id.handle().value()) >= m_firstNewHandle && !m_leftOut.contains(id);
}

bool XoDbLongTransaction::belongsToEdit(XoDbObjectId id) const {
    const Member* member = find(id);
    // For a recorded member only the stored flag matters, not whether it is erased or has moved;
    // `hasLeft` also considers these.
    return member ? !member->isRemoved : wasCreatedDuringEdit(id);
}

bool XoDbLongTransaction::hasLeft(const Member& member) const {
    const XoDbObject* object = member.id.isErased() ? nullptr : XoDbObjectAccess::peek(member.id);
    // A secondary member lies in a copied block, and a member that is its own origin was not
    // copied into the destination. For both, another owner doesn't mean that they have left.
    const bool canMove = !member.isSecondary && member.origin != member.id;
    return member.isRemoved || !object || (canMove && object->ownerId() != m_destinationBlock);
}

bool XoDbLongTransaction::isCopy(XoDbObjectId id) const {
    const Member* member = find(id);
    // A new object has no origin, so it becomes a copy only when a check-in has saved it and
    // `m_saved` has an entry for it.
    return (member && !member->origin.isNull() && member->origin != id) || m_saved.contains(id);
}

bool XoDbLongTransaction::workSetHas(XoDbObjectId id, bool includeRemoved) const {
    const Member* member = find(id);
    if (!member && !wasCreatedDuringEdit(id))
        return false;
    // An unrecorded object gets here only while the destination owns it, so being erased is the
    // only way in which it can have left.
    return includeRemoved || !(member ? hasLeft(*member) : id.isErased());
}

ErrorStatus XoDbLongTransaction::addToWorkSet(XoDbObjectId id) {
    if (workSetHas(id))
        return ErrorStatus::AlreadyListed;
    if (!XoDbObjectAccess::peek<XoDbEntity>(id))
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // A member that was removed before gets its old entry back and so keeps its origin. Any other
    // object is added with a null origin, like one created during the edit.
    if (const Member* known = find(id))
        const_cast<Member*>(known)->isRemoved = false;
    else
        m_members.push_back({.id = id});
    return ErrorStatus::Ok;
}

std::vector<XoDbLongTransaction::Member> XoDbLongTransaction::workSet(XoDbWorkSetExtras included) const {
    std::vector<Member> members;
    // Works on a copy of the entry. The caller gets the present state and an origin in the drawing
    // that is loaded now, while the stored flag and id stay as they are.
    const auto add = [&](Member member) {
        member.isRemoved = hasLeft(member);
        member.origin = present(member.origin);
        if ((included.removed || !member.isRemoved) && (included.secondary || !member.isSecondary))
            members.push_back(member);
    };
    for (const Member& member : m_members)
        add(member);
    const auto addNew = [&](XoDbObjectId blockId, bool isSecondary) {
        const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(blockId);
        if (!block || block->isFromExternalReference())
            return;
        // In the destination only objects with new handles are added, because others can have been
        // there before the edit. A copied block was made for the edit, so all its entities count.
        // Recorded members are left out here because they were added above.
        for (const XoDbObjectId id : block->entityIds(false))
            if ((isSecondary || wasCreatedDuringEdit(id)) && !find(id))
                add({.id = id, .isSecondary = isSecondary});
    };
    addNew(m_destinationBlock, false);
    // The records also contain definitions that are not blocks; `addNew` skips them because the
    // typed lookup gives null.
    for (const auto& [copy, original] : m_records)
        addNew(copy, true);
    return members;
}

XoDbObjectId XoDbLongTransaction::originalOf(XoDbObjectId id) const {
    // The saved entry comes first, because the member entry of an object that a check-in has added
    // has no origin that still exists.
    if (const auto saved = m_saved.find(id); saved != m_saved.end())
        return saved->second.original;
    const Member* const member = find(id);
    return member ? member->origin : XoDbObjectId();
}

XoDbObjectId XoDbLongTransaction::originalPlace(XoDbObjectId id) const {
    const XoDbObjectId original = originalOf(id);
    const auto taken = m_placesTaken.find(id);
    // The recorded place counts only if no check-in has saved the object and its original is
    // erased. Otherwise the original itself marks the place.
    const bool hasMoved = taken != m_placesTaken.end() && !m_saved.contains(id) && present(original).isErased();
    return hasMoved ? taken->second : original;
}

XoDbObjectId XoDbLongTransaction::placeTakenBy(XoDbObjectId id) const {
    const auto taken = m_placesTaken.find(id);
    return taken == m_placesTaken.end() ? XoDbObjectId() : present(taken->second);
}

bool XoDbLongTransaction::isFromBefore(XoDbObjectId id) const {
    // Checks only the list and the handle, not the owner, so the caller must pass an object of the
    // destination block.
    return !find(id) && static_cast<int64_t>(id.handle().value()) < m_firstNewHandle;
}

XoDbObjectIdArray XoDbLongTransaction::copiedBlocks() const {
    XoDbObjectIdArray blocks;
    for (const auto& [copy, original] : m_records)
        if (const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(copy);
            block && !block->isFromExternalReference())
            blocks.append(copy);
    return blocks;
}

XoDbObjectStates XoDbLongTransaction::states() const {
    XoDbObjectIdArray ids;
    // Removed members are left out, but those inside copied blocks are included.
    for (const Member& member : workSet({.secondary = true}))
        ids.append(member.id);
    return XoDbObjectStates(ids);
}

const XoDbLoadedReference* XoDbLongTransaction::file() const {
    return m_type == kExternalReference ? xodbLoadedReference(m_reference) : nullptr;
}

double XoDbLongTransaction::unitFactor() const {
    double factor = 1;
    // If the file was in meters when the edit began and others have converted it to millimeters,
    // the factor is 0.001, and a length of 5000 in the file becomes 5. It stays 1 for an edit in
    // the same drawing or while the reference is not loaded.
    if (const XoDbLoadedReference* loaded = file())
        xodbUnitsFactor(loaded->drawing->header().integer(XoDbSetting::InsertionUnits), m_fileUnit, factor);
    return factor;
}

XoDbObjectId XoDbLongTransaction::present(XoDbObjectId original) const {
    // Ids of this drawing are valid as they are. A foreign id can come from an earlier load of the
    // reference or from a file, so only its handle is used.
    if (original.isNull() || !isForeign(original))
        return original;
    const XoDbLoadedReference* loaded = file();
    return loaded ? loaded->drawing->idOfHandle(original.handle()) : XoDbObjectId();
}

bool XoDbLongTransaction::isOutdated() const {
    const XoDbLoadedReference* loaded = file();
    // While `m_fileChanges` is `kUnknown`, it equals no number of changes, so the edit counts as
    // outdated until `referencesResolved` has recognized the file. Without a loaded reference the
    // result is false.
    return loaded && loaded->changesByOthers != m_fileChanges;
}

static uint32_t sumOf(XoDbObjectId id) {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
    // Sums up what the object would write to a file, so two objects with the same handle but
    // different contents can be told apart. A missing object gives 0.
    return object ? xodbCheckSum(xodbImageOf(*object, XoDbDwgFiler::kFileFiler)->bytes) : 0;
}

std::unordered_map<XoDbObjectId, XoDbObjectId> XoDbLongTransaction::savedOriginals() const {
    std::unordered_map<XoDbObjectId, XoDbObjectId> originals;
    for (const auto& [copy, saved] : m_saved)
        if (const XoDbObjectId id = present(saved.original);
            !id.isNull() && (saved.sum == 0 || !isOutdated() || sumOf(id) == saved.sum))
            originals[copy] = id;
    return originals;
}

void XoDbLongTransaction::noteSaved(const XoDbObjectIdArray& copies, const XoDbIdMapping& mapping) {
    // Copies whose original still exists are skipped, since a check-in adds no object for them.
    // The others are entered with the object that the mapping gives for them.
    for (const XoDbObjectId copy : copies)
        if (const Member* member = find(copy); !member || present(member->origin).isNull()) {
            Saved& saved = m_saved[copy];
            saved.original = mapping.valueOf(copy);
            // Only an entry that already had a sum gets a new one. The original must be assigned
            // first, because the sum is that of the object just saved.
            if (saved.sum != 0)
                saved.sum = sumOf(saved.original);
        }
    // The edit now includes all changes to the file so far, so it is no longer outdated. This
    // needs a loaded reference.
    m_fileChanges = file()->changesByOthers;
}

void XoDbLongTransaction::notePlacesOfErased() {
    XoDbObjectId lower = originBlock();
    std::unordered_map<XoDbObjectId, XoDbObjectId> below;  // for each erased original, what now lies below its place
    // Goes from the bottom up and remembers the last original that still exists. With the order A,
    // B, C, D, where B and C are erased, both get A as the object below them. If A is erased too,
    // all three get the origin block, which means the bottom.
    for (const XoDbObjectId id :
         xodbDrawOrder(*XoDbObjectAccess::peek<XoDbBlockTableRecord>(lower), /*skipErased=*/false))
        if (id.isErased())
            below[id] = lower;
        else
            lower = id;
    if (below.empty())
        return;
    // The destination is also read from the bottom up, so that of several objects with the same
    // place the lower ones are handled first.
    for (const XoDbObjectId id :
         xodbDrawOrder(*XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_destinationBlock), /*skipErased=*/false)) {
        const Member* const member = find(id);
        const auto taken = m_placesTaken.find(id);
        // A place taken earlier goes before the member's own origin, because it is the more recent
        // statement about where the object belongs.
        const auto place = below.find(present(taken != m_placesTaken.end() ? taken->second
                                              : member                     ? member->origin
                                                                           : XoDbObjectId()));
        if (place == below.end())
            continue;
        m_placesTaken[id] = place->second;
        // If this object has a living original in the file, the next one with the same place must
        // lie above that original and not beside it. So the entry in `below` moves up to it.
        if (const auto saved = m_saved.find(id); saved != m_saved.end() && !present(saved->second.original).isErased())
            place->second = saved->second.original;  // others that took the same place lie above this one
    }
}

void XoDbLongTransaction::referencesResolved() {
    const XoDbLoadedReference* loaded = file();
    // After the host drawing was opened, the number of changes is unknown. If size and time are
    // those noted when it was saved, the file is the same, and its present count is taken over.
    // Otherwise the edit stays outdated.
    if (loaded && m_fileChanges == kUnknown && loaded->facts.size == m_fileSize && loaded->facts.written == m_fileTime)
        m_fileChanges = loaded->changesByOthers;
    // Originals that have just been loaded have no marks yet.
    markOriginals(true);
}

void XoDbLongTransaction::markOriginals(bool areCheckedOut) const {
    XoDbObjectIdArray marked;
    const auto mark = [&](XoDbObjectId id, XoDbObjectSlot::Flag flag) {
        // An object without a slot, for instance because its reference is not loaded, is skipped
        // and gets its mark later through `referencesResolved`.
        if (XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(id)) {
            slot->set(flag, areCheckedOut);
            marked.append(id);
        }
    };
    mark(m_throughReference, XoDbObjectSlot::kHidesCheckedOut);
    // A member that is its own origin must not be marked, or the edited object itself would be
    // hidden.
    for (const Member& member : m_members)
        if (member.origin != member.id)
            mark(present(member.origin), XoDbObjectSlot::kCheckedOut);
    for (const auto& [copy, original] : savedOriginals())
        mark(original, XoDbObjectSlot::kCheckedOut);
    xodbQueueForRegen(marked);
}

void XoDbLongTransaction::updateMarks(bool isInProgress) const {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // Nothing restores marks that are half done.
    markOriginals(isInProgress);
    // Other edits can have marked the same originals or the same block reference. Clearing the
    // marks of this edit clears those too, so the others set theirs again.
    if (!isInProgress)
        for (const XoDbObjectId other : xodbLongTransactions(*database()))
            if (other != id())
                XoDbObjectAccess::peek<XoDbLongTransaction>(other)->markOriginals(true);
}

ErrorStatus XoDbLongTransaction::subErase(bool erasing) {
    // What restores the recorded state also restores the marks.
    const ErrorStatus status = assertWritable(/*recordUndo=*/true, /*notify=*/false);
    // Erasing this object ends the edit and shows the originals; restoring it hides them again.
    // Nothing changes if the object can't be written.
    if (status == ErrorStatus::Ok)
        updateMarks(!erasing);
    return status;
}

ErrorStatus XoDbLongTransaction::setSizeFactor(double factor) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_sizeFactor = factor;
    return status;
}

ErrorStatus XoDbLongTransaction::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeInt32(m_type);
    filer->writeInt64(m_firstNewHandle);
    filer->writeMatrix3d(m_transform);
    filer->writeSoftPointerId(m_originBlock);
    filer->writeSoftPointerId(m_destinationBlock);
    filer->writeSoftPointerId(m_throughReference);
    filer->writeCount(m_members.size());
    for (const Member& member : m_members) {
        filer->writeSoftPointerId(member.id);
        filer->writeSoftPointerId(member.origin);
        filer->writeBool(member.isRemoved);
        filer->writeBool(member.isSecondary);
    }
    filer->writeCount(m_records.size());
    for (const auto& [copy, original] : m_records) {
        filer->writeSoftPointerId(copy);
        filer->writeSoftPointerId(original);
    }
    filer->writeDouble(m_sizeFactor);
    filer->writeCount(m_definitions.size());
    for (const XoDbObjectId id : m_definitions)
        filer->writeSoftPointerId(id);
    filer->writeSoftPointerId(m_reference);
    // Other filers, such as that of undo, stop here. A field that undo must restore has to be
    // written before this line. New fields for files belong at the very end, because `fileIn`
    // recognizes older files by where their data stops.
    if (filer->kind() != XoDbDwgFiler::kFileFiler)
        return filer->status();
    if (m_type == kExternalReference)
        fileOriginalsOut(*filer);
    filer->writeCount(m_leftOut.size());
    for (const XoDbObjectId id : m_leftOut)
        filer->writeSoftPointerId(id);
    m_states.fileOut(*filer);
    filePlacesTakenOut(*filer);
    return filer->status();
}

// A file can't contain ids of other drawings, so it gets the handles of the originals.
void XoDbLongTransaction::fileForeignOut(XoDbDwgFiler& filer, XoDbObjectId id) const {
    filer.writeInt64(isForeign(id) ? static_cast<int64_t>(id.handle().value()) : 0);
}

void XoDbLongTransaction::fileForeignIn(XoDbDwgFiler& filer, XoDbObjectId& id) {
    int64_t handle = 0;
    filer.readInt64(handle);
    // A handle of 0 leaves the id that was read as a soft pointer, which is right for an object of
    // this drawing. Any other gets a drawing number that no drawing has, so `isForeign` is true
    // for it and `present` looks it up by its handle. Values outside the range of handles are
    // ignored.
    if (handle > 0 && static_cast<uint64_t>(handle) < xodbHandleLimit)
        id = XoDbObjectId(kNotLoaded, XoDbHandle(static_cast<uint64_t>(handle)));
}

void XoDbLongTransaction::fileOriginalsOut(XoDbDwgFiler& filer) const {
    fileForeignOut(filer, m_originBlock);
    // No counts are written for members and records, because the reader already has both lists at
    // their full length.
    for (const Member& member : m_members)
        fileForeignOut(filer, member.origin);
    for (const auto& [copy, original] : m_records)
        fileForeignOut(filer, original);
    filer.writeCount(m_saved.size());
    for (const auto& [copy, saved] : m_saved) {
        filer.writeSoftPointerId(copy);
        fileForeignOut(filer, saved.original);
        filer.writeInt64(saved.sum);
    }
    // An outdated edit writes 0 for size and time. The file then doesn't match when the host
    // drawing is opened again, and the edit is still outdated.
    const XoDbLoadedReference* loaded = isOutdated() ? nullptr : file();
    filer.writeInt64(loaded ? static_cast<int64_t>(loaded->facts.size) : 0);
    filer.writeInt64(loaded ? static_cast<int64_t>(loaded->facts.written) : 0);
    filer.writeInt32(m_fileUnit);
}

void XoDbLongTransaction::fileOriginalsIn(XoDbDwgFiler& filer) {
    fileForeignIn(filer, m_originBlock);
    // Relies on `fileIn` having read the members and records before, since their numbers determine
    // how many handles follow.
    for (Member& member : m_members)
        fileForeignIn(filer, member.origin);
    for (auto& [copy, original] : m_records)
        fileForeignIn(filer, original);
    size_t count = 0;
    filer.readCount(count);
    // Checking the status in each round ends the loop at the first failed read, even if the count
    // is far too high.
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId copy;
        Saved saved;
        int64_t sum = 0;
        filer.readSoftPointerId(copy);
        fileForeignIn(filer, saved.original);
        filer.readInt64(sum);
        saved.sum = static_cast<uint32_t>(sum);
        // Undo had removed the copy if its id is null. The id of the original takes its place then, so that no two
        // entries have the same key.
        m_saved[copy.isNull() ? saved.original : copy] = saved;
    }
    int64_t size = 0, time = 0;
    filer.readInt64(size);
    filer.readInt64(time);
    m_fileSize = static_cast<uint64_t>(size);
    m_fileTime = static_cast<uint64_t>(time);
    if (filer.left() > 0)  // older files end here
        filer.readInt32(m_fileUnit);
}

ErrorStatus XoDbLongTransaction::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    size_t count = 0;
    filer->readInt32(m_type);
    filer->readInt64(m_firstNewHandle);
    filer->readMatrix3d(m_transform);
    filer->readSoftPointerId(m_originBlock);
    filer->readSoftPointerId(m_destinationBlock);
    filer->readSoftPointerId(m_throughReference);
    filer->readCount(count);
    m_members.assign(count, {});
    // The index belongs to the former list; `find` builds it anew.
    m_places.clear();
    m_placesKnown = 0;
    for (Member& member : m_members) {
        filer->readSoftPointerId(member.id);
        filer->readSoftPointerId(member.origin);
        filer->readBool(member.isRemoved);
        filer->readBool(member.isSecondary);
    }
    count = 0;
    filer->readCount(count);
    // After a failed read the list stays empty instead of getting a length from a count that can't
    // be relied on.
    m_records.assign(filer->status() == ErrorStatus::Ok ? count : 0, {});
    for (auto& [copy, original] : m_records) {
        filer->readSoftPointerId(copy);
        filer->readSoftPointerId(original);
    }
    if (filer->kind() == XoDbDwgFiler::kFileFiler && filer->left() == 0)
        return filer->status();  // older files end here
    filer->readDouble(m_sizeFactor);
    count = 0;
    filer->readCount(count);
    m_definitions.assign(filer->status() == ErrorStatus::Ok ? count : 0, {});
    for (XoDbObjectId& id : m_definitions)
        filer->readSoftPointerId(id);
    if (filer->kind() == XoDbDwgFiler::kFileFiler && filer->left() == 0)
        return filer->status();  // so do these
    filer->readSoftPointerId(m_reference);
    // The counterpart of the early return in `fileOut`. When undo restores an earlier state, what
    // follows keeps its present contents.
    if (filer->kind() != XoDbDwgFiler::kFileFiler)
        return filer->status();
    if (m_type == kExternalReference)
        fileOriginalsIn(*filer);
    // The count must be 0 again here, so that the loop does nothing for files without this list.
    count = 0;
    if (filer->left() > 0)
        filer->readCount(count);
    for (size_t i = 0; i < count && filer->status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        filer->readSoftPointerId(id);
        m_leftOut.insert(id);
    }
    if (filer->left() > 0)  // older files end here
        m_states.fileIn(*filer);
    if (filer->left() > 0)  // so do these
        filePlacesTakenIn(*filer);
    return filer->status();
}

// Without the places of erased objects. An original can be in this drawing or in another one.
void XoDbLongTransaction::filePlacesTakenOut(XoDbDwgFiler& filer) const {
    // The count must leave out the same entries as the loop below, or the reader would lose its
    // place in the data.
    filer.writeCount(static_cast<size_t>(
        std::ranges::count_if(m_placesTaken, [](const auto& entry) { return !entry.first.isErased(); })));
    for (const auto& [id, original] : m_placesTaken)
        if (!id.isErased()) {
            filer.writeSoftPointerId(id);
            // The soft pointer serves an original in this drawing, and the handle one in another.
            // When reading, a handle other than 0 replaces the pointer.
            filer.writeSoftPointerId(original);
            fileForeignOut(filer, original);
        }
}

void XoDbLongTransaction::filePlacesTakenIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id, original;
        filer.readSoftPointerId(id);
        filer.readSoftPointerId(original);
        fileForeignIn(filer, original);
        m_placesTaken[id] = original;
    }
}

XoDbObjectIdArray xodbLongTransactions(const XoDbDatabase& database) {
    XoDbObjectIdArray ids;
    const auto* transactions =
        XoDbObjectAccess::peek<XoDbDictionary>(database.dictionaryId(XoDbHostDictionary::LongTransactions));
    // The order is that of the dictionary. `xodbCurrentLongTransaction` depends on it, since it
    // takes the last entry as the current edit.
    if (transactions)
        for (XoDbDictionaryIterator at(*transactions); !at.done(); at.next())
            if (XoDbObjectAccess::peek<XoDbLongTransaction>(at.objectId()))
                ids.append(at.objectId());
    return ids;
}

void xodbLeaveOutEditedCopies(const XoDbDatabase& database, XoDbObjectIdArray& entities) {
    for (const XoDbObjectId id : xodbLongTransactions(database)) {
        const auto* edit = XoDbObjectAccess::peek<XoDbLongTransaction>(id);
        // Objects created during an edit stay in the list until a check-in has saved them, because
        // they stand for no other object before.
        std::erase_if(entities, [&](XoDbObjectId entity) { return edit->isCopy(entity); });
    }
}

bool xodbIsEditedInPlace(const XoDbObject& blockReference, XoDbObjectId contained) {
    const XoDbObjectSlot *reference = XoDbObjectAccess::slotOf(blockReference),
                         *object = XoDbObjectAccess::slotOf(contained);
    // Both marks are needed: another reference to the same block lacks the first and still draws
    // the original, and objects of the block that are not being edited lack the second.
    return reference && object && reference->has(XoDbObjectSlot::kHidesCheckedOut) &&
           object->has(XoDbObjectSlot::kCheckedOut);
}

bool xodbIsSharedOutsideEdit(const XoDbBlockTableRecord& block) {
    XoDbObjectIdArray references;
    for (const XoDbObjectId id : xodbLongTransactions(*block.database())) {
        const auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(id);
        const auto record =
            std::ranges::find(edit->m_records, block.id(), &std::pair<XoDbObjectId, XoDbObjectId>::first);
        // Only edits that copied this block contribute. The references collected are those to its
        // original, not to the copy.
        if (record != edit->m_records.end())
            if (const auto* const original =
                    XoDbObjectAccess::peek<XoDbBlockTableRecord>(edit->present(record->second)))
                original->referenceIds(references);
    }
    // A reference that is checked out is itself replaced by a copy in an edit, so it doesn't
    // count. Without references the result is false.
    return std::ranges::any_of(
        references, [](XoDbObjectId id) { return !XoDbObjectAccess::slotOf(id)->has(XoDbObjectSlot::kCheckedOut); });
}

XoDbObjectId xodbCurrentLongTransaction(const XoDbDatabase& database) {
    const XoDbObjectIdArray ids = xodbLongTransactions(database);
    return ids.isEmpty() ? XoDbObjectId() : ids.back();
}

void xodbTakePlaceInEdits(const XoDbObjectIdArray& made, const XoDbObjectIdArray& former) {
    if (made.isEmpty())
        return;
    for (const XoDbObjectId id : xodbLongTransactions(*made.front().database())) {
        auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(id);
        // Pieces of an object from before the edit have new handles, so `wasCreatedDuringEdit`
        // would take them for part of it if they were not entered in `m_leftOut`. One former
        // object that belongs to the edit is enough to keep all the new ones in it. All of `made`
        // must be in the same drawing, as the first one decides which edits are considered.
        if (std::ranges::none_of(former, [&](XoDbObjectId object) { return edit->belongsToEdit(object); }))
            std::ranges::copy_if(made, std::inserter(edit->m_leftOut, edit->m_leftOut.end()),
                                 [&](XoDbObjectId object) { return edit->wasCreatedDuringEdit(object); });
    }
}

void xodbTakeDrawOrderInEdits(const std::unordered_map<XoDbObjectId, XoDbObjectId>& origins) {
    if (origins.empty())
        return;
    for (const XoDbObjectId editId : xodbLongTransactions(*origins.begin()->first.database())) {
        auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(editId);
        for (const auto& [id, origin] : origins)
            if (const XoDbObjectId original = edit->originalPlace(origin); id != origin && !original.isNull())
                edit->m_placesTaken[id] = original;
    }
}

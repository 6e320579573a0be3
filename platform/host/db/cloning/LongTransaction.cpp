#include "host/db/cloning/LongTransaction.h"

#include <ranges>

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/objects/Xrecord.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

static constexpr uint32_t kNotLoaded = 0;  // no drawing has this number

XO_HOST_CLASS_BODY(XoDbLongTransaction, XoDbObject, &xorxMake<XoDbLongTransaction>, L"LONG_TRANSACTION")

const XoDbLongTransaction::Member* XoDbLongTransaction::find(XoDbObjectId id) const {
    for (; m_placesKnown < m_members.size(); ++m_placesKnown)
        m_places.emplace(m_members[m_placesKnown].id, m_placesKnown);
    const auto place = m_places.find(id);
    return place == m_places.end() ? nullptr : &m_members[place->second];
}

bool XoDbLongTransaction::wasCreatedDuringEdit(XoDbObjectId id) const {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
    return object && object->ownerId() == m_destinationBlock &&
           static_cast<int64_t>(id.handle().value()) >= m_firstNewHandle && !m_leftOut.contains(id);
}

bool XoDbLongTransaction::belongsToEdit(XoDbObjectId id) const {
    const Member* member = find(id);
    return member ? !member->isRemoved : wasCreatedDuringEdit(id);
}

bool XoDbLongTransaction::hasLeft(const Member& member) const {
    const XoDbObject* object = member.id.isErased() ? nullptr : XoDbObjectAccess::peek(member.id);
    const bool canMove = !member.isSecondary && member.origin != member.id;
    return member.isRemoved || !object || (canMove && object->ownerId() != m_destinationBlock);
}

bool XoDbLongTransaction::isCopy(XoDbObjectId id) const {
    const Member* member = find(id);
    return (member && !member->origin.isNull() && member->origin != id) || m_saved.contains(id);
}

bool XoDbLongTransaction::workSetHas(XoDbObjectId id, bool includeRemoved) const {
    const Member* member = find(id);
    if (!member && !wasCreatedDuringEdit(id))
        return false;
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
    if (const Member* known = find(id))
        const_cast<Member*>(known)->isRemoved = false;
    else
        m_members.push_back({.id = id});
    return ErrorStatus::Ok;
}

std::vector<XoDbLongTransaction::Member> XoDbLongTransaction::workSet(XoDbWorkSetExtras included) const {
    std::vector<Member> members;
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
        for (const XoDbObjectId id : block->entityIds(false))
            if ((isSecondary || wasCreatedDuringEdit(id)) && !find(id))
                add({.id = id, .isSecondary = isSecondary});
    };
    addNew(m_destinationBlock, false);
    for (const auto& [copy, original] : m_records)
        addNew(copy, true);
    return members;
}

XoDbObjectId XoDbLongTransaction::originalOf(XoDbObjectId id) const {
    if (const auto saved = m_saved.find(id); saved != m_saved.end())
        return saved->second.original;
    const Member* const member = find(id);
    return member ? member->origin : XoDbObjectId();
}

XoDbObjectId XoDbLongTransaction::originalInBlock(XoDbObjectId id) const {
    if (const auto known = m_contents.find(id); known != m_contents.end())
        return known->second;
    const XoDbObjectId original = originalOf(id);
    return original.isNull() && m_type == kSameDrawing ? id : original;
}

XoDbObjectId XoDbLongTransaction::originalPlace(XoDbObjectId id) const {
    const XoDbObjectId original = originalOf(id);
    const auto taken = m_placesTaken.find(id);
    const bool hasMoved = taken != m_placesTaken.end() && !m_saved.contains(id) && present(original).isErased();
    return hasMoved ? taken->second : original;
}

XoDbObjectId XoDbLongTransaction::placeTakenBy(XoDbObjectId id) const {
    const auto taken = m_placesTaken.find(id);
    return taken == m_placesTaken.end() ? XoDbObjectId() : present(taken->second);
}

XoDbObjectIdArray XoDbLongTransaction::wholesOf(XoDbObjectId piece) const {
    XoDbObjectIdArray wholes;
    std::unordered_set<XoDbObjectId> visited;
    for (auto cut = m_cutFrom.find(piece); cut != m_cutFrom.end() && visited.insert(cut->first).second;
         cut = m_cutFrom.find(cut->second))
        if (const XoDbObjectId original = present(originalOf(cut->second)); !original.isNull())
            wholes.append(original);
    // It isn't known any more if the drawing has been opened since.
    if (const XoDbObjectId place = wholes.isEmpty() ? placeTakenBy(piece) : XoDbObjectId(); !place.isNull())
        wholes.append(place);
    return wholes;
}

XoDbObjectIdArray XoDbLongTransaction::pathOfPiece(XoDbObjectId piece) const {
    const auto known = m_pathsOfPieces.find(piece);
    XoDbObjectIdArray path = known == m_pathsOfPieces.end() ? XoDbObjectIdArray() : known->second;
    for (XoDbObjectId& id : path)
        if (const XoDbObjectId now = present(id); !now.isNull())
            id = now;
        else
            id = XoDbObjectId(kNotLoaded, id.handle());
    return path;
}

std::unordered_map<XoDbObjectId, XoDbObjectIdArray> XoDbLongTransaction::pathsOfPieces() const {
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> paths;
    for (const XoDbObjectId piece : std::views::keys(m_pathsOfPieces))
        paths[piece] = pathOfPiece(piece);
    return paths;
}

XoDbLongTransaction::Originals XoDbLongTransaction::present(const Originals& originals) const {
    Originals found;
    for (const auto& [copy, original] : originals)
        if (const XoDbObjectId now = present(original); !copy.isErased() && !now.isNull())
            found.emplace(copy, now);
    return found;
}

bool XoDbLongTransaction::isFromBefore(XoDbObjectId id) const {
    return !find(id) && static_cast<int64_t>(id.handle().value()) < m_firstNewHandle;
}

std::unordered_map<XoDbObjectId, XoDbFrameChange> XoDbLongTransaction::frameChanges() const {
    using Cause = XoDbNewFrame::Cause;
    FrameChanges changes = m_openedFrameChanges;
    for (const auto& [step, object, cutFrom, frame] : m_newFrames) {
        if (step.isErased())
            continue;
        if (!cutFrom.isNull())
            changes[object] = changes[cutFrom];
        XoDbFrameChange& change = changes[object];
        if (frame.cause == Cause::Converted && !std::exchange(change.isConverted, true))
            change.whenConverted = frame.former * change.ofShape.inverse();
        const bool isStretched = frame.cause == Cause::Stretched, isScaled = frame.cause == Cause::Scaled;
        const bool isReshaped = !isStretched && !isScaled && frame.cause != Cause::Turned;
        if (isReshaped && !std::exchange(change.isReshaped, true))
            change.whenReshaped = frame.former * change.ofShape.inverse();
        const XoGeMatrix3d latest = frame.former.inverse() * frame.now;
        change.lengthenedAtStart += frame.lengthenedAtStart;
        change.lengthenedAtEnd += frame.lengthenedAtEnd;
        if (!isStretched)
            change.ofShape.postMultBy(frame.formerAlong.value_or(frame.former).inverse() * frame.now);
        if (!isStretched && !isScaled)
            change.total.postMultBy(latest);
    }
    return changes;
}

std::unordered_map<XoDbObjectId, XoDbFrameChange> XoDbLongTransaction::unsavedFrameChanges() const {
    FrameChanges changes = frameChanges();
    for (const auto& [id, saved] : m_savedFrameChanges) {
        XoDbFrameChange& change = changes[id];
        change.total.preMultBy(saved.total.inverse());
        change.ofShape.preMultBy(saved.ofShape.inverse());
        change.lengthenedAtStart -= saved.lengthenedAtStart;
        change.lengthenedAtEnd -= saved.lengthenedAtEnd;
        if (saved.isReshaped)
            change.whenReshaped.reset();
        else if (change.whenReshaped)
            change.whenReshaped->postMultBy(saved.ofShape);
        change.isReshaped |= saved.isReshaped;
        change.whenConverted.postMultBy(saved.ofShape);
    }
    return changes;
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
    for (const Member& member : workSet({.secondary = true}))
        ids.append(member.id);
    return XoDbObjectStates(ids);
}

const XoDbLoadedReference* XoDbLongTransaction::file() const {
    return m_type == kExternalReference ? xodbLoadedReference(m_reference) : nullptr;
}

double XoDbLongTransaction::unitFactor() const {
    double factor = 1;
    if (const XoDbLoadedReference* loaded = file())
        xodbUnitsFactor(loaded->drawing->header().integer(XoDbSetting::InsertionUnits), m_fileUnit, factor);
    return factor;
}

XoDbObjectId XoDbLongTransaction::present(XoDbObjectId original) const {
    if (original.isNull() || !isForeign(original))
        return original;
    const XoDbLoadedReference* loaded = file();
    return loaded ? loaded->drawing->idOfHandle(original.handle()) : XoDbObjectId();
}

bool XoDbLongTransaction::isOutdated() const {
    const XoDbLoadedReference* loaded = file();
    return loaded && loaded->changesByOthers != m_fileChanges;
}

static uint32_t sumOf(XoDbObjectId id) {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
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
    for (const XoDbObjectId copy : copies)
        if (const Member* member = find(copy); !member || present(member->origin).isNull()) {
            Saved& saved = m_saved[copy];
            saved.original = mapping.valueOf(copy);
            if (saved.sum != 0)
                saved.sum = sumOf(saved.original);
        }
    for (const XoDbObjectId copy : std::views::keys(m_contents))
        if (const XoDbObjectId written = mapping.valueOf(copy); !written.isNull())
            m_savedContents[copy] = written;
    m_fileChanges = file()->changesByOthers;
    m_savedFrameChanges = frameChanges();
}

void XoDbLongTransaction::notePlacesOfErased() {
    XoDbObjectId lower = originBlock();
    std::unordered_map<XoDbObjectId, XoDbObjectId> below;  // for each erased original, what now lies below its place
    for (const XoDbObjectId id :
         xodbDrawOrder(*XoDbObjectAccess::peek<XoDbBlockTableRecord>(lower), /*skipErased=*/false))
        if (id.isErased())
            below[id] = lower;
        else
            lower = id;
    if (below.empty())
        return;
    for (const XoDbObjectId id :
         xodbDrawOrder(*XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_destinationBlock), /*skipErased=*/false)) {
        const Member* const member = find(id);
        const auto taken = m_placesTaken.find(id);
        const auto place = below.find(present(taken != m_placesTaken.end() ? taken->second
                                              : member                     ? member->origin
                                                                           : XoDbObjectId()));
        if (place == below.end())
            continue;
        m_placesTaken[id] = place->second;
        if (const auto saved = m_saved.find(id); saved != m_saved.end() && !present(saved->second.original).isErased())
            place->second = saved->second.original;  // others that took the same place lie above this one
    }
}

void XoDbLongTransaction::referencesResolved() {
    const XoDbLoadedReference* loaded = file();
    if (loaded && m_fileChanges == kUnknown && loaded->facts.size == m_fileSize && loaded->facts.written == m_fileTime)
        m_fileChanges = loaded->changesByOthers;
    markOriginals(true);
}

void XoDbLongTransaction::markOriginals(bool areCheckedOut) const {
    XoDbObjectIdArray marked;
    const auto mark = [&](XoDbObjectId id, XoDbObjectSlot::Flag flag) {
        if (XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(id)) {
            slot->set(flag, areCheckedOut);
            marked.append(id);
        }
    };
    mark(m_throughReference, XoDbObjectSlot::kHidesCheckedOut);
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
    if (!isInProgress)
        for (const XoDbObjectId other : xodbLongTransactions(*database()))
            if (other != id())
                XoDbObjectAccess::peek<XoDbLongTransaction>(other)->markOriginals(true);
}

ErrorStatus XoDbLongTransaction::subErase(bool erasing) {
    // What restores the recorded state also restores the marks.
    const ErrorStatus status = assertWritable(/*recordUndo=*/true, /*notify=*/false);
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
    if (filer->kind() != XoDbDwgFiler::kFileFiler)
        return filer->status();
    if (m_type == kExternalReference)
        fileOriginalsOut(*filer);
    filer->writeCount(m_leftOut.size());
    for (const XoDbObjectId id : m_leftOut)
        filer->writeSoftPointerId(id);
    m_states.fileOut(*filer);
    filePairsOut(*filer, m_placesTaken);
    filePathsOut(*filer);
    filePairsOut(*filer, m_contents);
    fileFrameChangesOut(*filer, frameChanges());
    fileFrameChangesOut(*filer, m_savedFrameChanges);
    filePairsOut(*filer, m_savedContents);
    fileFirstFramesOut(*filer);
    return filer->status();
}

// A file can't contain ids of other drawings, so it gets the handles of the originals.
void XoDbLongTransaction::fileForeignOut(XoDbDwgFiler& filer, XoDbObjectId id) const {
    filer.writeInt64(isForeign(id) ? static_cast<int64_t>(id.handle().value()) : 0);
}

void XoDbLongTransaction::fileForeignIn(XoDbDwgFiler& filer, XoDbObjectId& id) {
    int64_t handle = 0;
    filer.readInt64(handle);
    if (handle > 0 && static_cast<uint64_t>(handle) < xodbHandleLimit)
        id = XoDbObjectId(kNotLoaded, XoDbHandle(static_cast<uint64_t>(handle)));
}

void XoDbLongTransaction::fileIdOut(XoDbDwgFiler& filer, XoDbObjectId original) const {
    filer.writeSoftPointerId(original);
    fileForeignOut(filer, original);
}

void XoDbLongTransaction::fileIdIn(XoDbDwgFiler& filer, XoDbObjectId& original) {
    filer.readSoftPointerId(original);
    fileForeignIn(filer, original);
}

void XoDbLongTransaction::fileOriginalsOut(XoDbDwgFiler& filer) const {
    fileForeignOut(filer, m_originBlock);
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
    const XoDbLoadedReference* loaded = isOutdated() ? nullptr : file();
    filer.writeInt64(loaded ? static_cast<int64_t>(loaded->facts.size) : 0);
    filer.writeInt64(loaded ? static_cast<int64_t>(loaded->facts.written) : 0);
    filer.writeInt32(m_fileUnit);
}

void XoDbLongTransaction::fileOriginalsIn(XoDbDwgFiler& filer) {
    fileForeignIn(filer, m_originBlock);
    for (Member& member : m_members)
        fileForeignIn(filer, member.origin);
    for (auto& [copy, original] : m_records)
        fileForeignIn(filer, original);
    size_t count = 0;
    filer.readCount(count);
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
    m_recordsAllFrames = m_recordsAllFrames && filer->kind() != XoDbDwgFiler::kFileFiler;
    size_t count = 0;
    filer->readInt32(m_type);
    filer->readInt64(m_firstNewHandle);
    filer->readMatrix3d(m_transform);
    filer->readSoftPointerId(m_originBlock);
    filer->readSoftPointerId(m_destinationBlock);
    filer->readSoftPointerId(m_throughReference);
    filer->readCount(count);
    m_members.assign(count, {});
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
    if (filer->kind() != XoDbDwgFiler::kFileFiler)
        return filer->status();
    if (m_type == kExternalReference)
        fileOriginalsIn(*filer);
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
        filePairsIn(*filer, m_placesTaken);
    if (filer->left() > 0)  // and these
        filePathsIn(*filer);
    if (filer->left() > 0)  // and these
        filePairsIn(*filer, m_contents);
    if (filer->left() > 0) {  // and these
        m_recordsAllFrames = true;
        fileFrameChangesIn(*filer, m_openedFrameChanges);
        fileFrameChangesIn(*filer, m_savedFrameChanges);
        filePairsIn(*filer, m_savedContents);
    }
    if (filer->left() > 0)  // and these
        fileFirstFramesIn(*filer);
    return filer->status();
}

void XoDbLongTransaction::filePairsOut(XoDbDwgFiler& filer, const Originals& originals) const {
    filer.writeCount(static_cast<size_t>(
        std::ranges::count_if(originals, [](const auto& entry) { return !entry.first.isErased(); })));
    for (const auto& [id, original] : originals)
        if (!id.isErased()) {
            filer.writeSoftPointerId(id);
            fileIdOut(filer, original);
        }
}

void XoDbLongTransaction::filePairsIn(XoDbDwgFiler& filer, Originals& originals) {
    size_t count = 0;
    filer.readCount(count);
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id, original;
        filer.readSoftPointerId(id);
        fileIdIn(filer, original);
        originals[id] = original;
    }
}

void XoDbLongTransaction::fileFrameChangesOut(XoDbDwgFiler& filer, const FrameChanges& changes) {
    const auto isUsed = [](XoDbObjectId id) { return !id.isErased(); };
    filer.writeCount(static_cast<size_t>(std::ranges::count_if(std::views::keys(changes), isUsed)));
    for (const auto& [id, change] : changes)
        if (isUsed(id)) {
            filer.writeSoftPointerId(id);
            filer.writeMatrix3d(change.total);
            filer.writeMatrix3d({});  // This matrix isn't used any more.
            filer.writeMatrix3d(change.ofShape);
            filer.writeBool(change.isReshaped);
            filer.writeBool(change.isConverted);
            filer.writeMatrix3d(change.whenConverted);
            filer.writeDouble(change.lengthenedAtStart);
            filer.writeDouble(change.lengthenedAtEnd);
        }
}

void XoDbLongTransaction::fileFrameChangesIn(XoDbDwgFiler& filer, FrameChanges& changes) {
    size_t count = 0;
    filer.readCount(count);
    changes.clear();
    XoGeMatrix3d unused;
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        filer.readSoftPointerId(id);
        XoDbFrameChange& change = changes[id];
        filer.readMatrix3d(change.total);
        filer.readMatrix3d(unused);
        filer.readMatrix3d(change.ofShape);
        filer.readBool(change.isReshaped);
        filer.readBool(change.isConverted);
        filer.readMatrix3d(change.whenConverted);
        filer.readDouble(change.lengthenedAtStart);
        filer.readDouble(change.lengthenedAtEnd);
    }
}

void XoDbLongTransaction::fileFirstFramesOut(XoDbDwgFiler& filer) const {
    FrameChanges changes = frameChanges();
    std::erase_if(changes, [](const auto& entry) { return entry.first.isErased() || !entry.second.whenReshaped; });
    filer.writeCount(changes.size());
    for (const auto& [id, change] : changes) {
        filer.writeSoftPointerId(id);
        filer.writeMatrix3d(*change.whenReshaped);
    }
}

void XoDbLongTransaction::fileFirstFramesIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        filer.readSoftPointerId(id);
        filer.readMatrix3d(m_openedFrameChanges[id].whenReshaped.emplace());
    }
}

void XoDbLongTransaction::filePathsOut(XoDbDwgFiler& filer) const {
    const auto isUsed = [this](XoDbObjectId piece) { return !piece.isErased() || m_saved.contains(piece); };
    filer.writeCount(static_cast<size_t>(std::ranges::count_if(std::views::keys(m_pathsOfPieces), isUsed)));
    for (const auto& [piece, path] : m_pathsOfPieces)
        if (isUsed(piece)) {
            filer.writeSoftPointerId(piece);
            fileForeignOut(filer, originalOf(piece));
            filer.writeCount(path.size());
            for (const XoDbObjectId id : path)
                fileIdOut(filer, id);
        }
}

void XoDbLongTransaction::filePathsIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId piece, saved;  // what a check-in has made of the piece
        size_t steps = 0;
        filer.readSoftPointerId(piece);
        fileForeignIn(filer, saved);
        filer.readCount(steps);
        XoDbObjectIdArray& path = m_pathsOfPieces[piece.isNull() ? saved : piece];  // as in fileOriginalsIn
        for (size_t step = 0; step < steps && filer.status() == ErrorStatus::Ok; ++step) {
            path.append(XoDbObjectId());
            fileIdIn(filer, path.back());
        }
    }
}

XoDbObjectIdArray xodbLongTransactions(const XoDbDatabase& database) {
    XoDbObjectIdArray ids;
    const auto* transactions =
        XoDbObjectAccess::peek<XoDbDictionary>(database.dictionaryId(XoDbHostDictionary::LongTransactions));
    if (transactions)
        for (XoDbDictionaryIterator at(*transactions); !at.done(); at.next())
            if (XoDbObjectAccess::peek<XoDbLongTransaction>(at.objectId()))
                ids.append(at.objectId());
    return ids;
}

void xodbLeaveOutEditedCopies(const XoDbDatabase& database, XoDbObjectIdArray& entities) {
    for (const XoDbObjectId id : xodbLongTransactions(database)) {
        const auto* edit = XoDbObjectAccess::peek<XoDbLongTransaction>(id);
        std::erase_if(entities, [&](XoDbObjectId entity) { return edit->isCopy(entity); });
    }
}

bool xodbIsEditedInPlace(const XoDbObject& blockReference, XoDbObjectId contained) {
    const XoDbObjectSlot *reference = XoDbObjectAccess::slotOf(blockReference),
                         *object = XoDbObjectAccess::slotOf(contained);
    return reference && object && reference->has(XoDbObjectSlot::kHidesCheckedOut) &&
           object->has(XoDbObjectSlot::kCheckedOut);
}

bool xodbIsSharedOutsideEdit(const XoDbBlockTableRecord& block) {
    XoDbObjectIdArray references;
    for (const XoDbObjectId id : xodbLongTransactions(*block.database())) {
        const auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(id);
        const auto record =
            std::ranges::find(edit->m_records, block.id(), &std::pair<XoDbObjectId, XoDbObjectId>::first);
        if (record != edit->m_records.end())
            if (const auto* const original =
                    XoDbObjectAccess::peek<XoDbBlockTableRecord>(edit->present(record->second)))
                original->referenceIds(references);
    }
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
            if (const XoDbObjectId original = edit->originalPlace(origin); id != origin && !original.isNull()) {
                edit->m_placesTaken[id] = original;
                edit->m_cutFrom[id] = origin;
            }
    }
}

void xodbNotePiecesInEdits(XoDbObjectId reference, const XoDbObjectIdArray& originals,
                           const XoDbObjectIdArray& pieces) {
    for (const XoDbObjectId editId : xodbLongTransactions(*reference.database())) {
        auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(editId);
        const auto known = edit->m_pathsOfPieces.find(reference);
        XoDbObjectIdArray path{edit->originalOf(reference)};
        if (path.front().isNull() && known != edit->m_pathsOfPieces.end())
            path = known->second;
        if (path.front().isNull())
            continue;
        path.append(XoDbObjectId());
        for (size_t i = 0; i < pieces.size(); ++i) {
            path.back() = originals[i].isNull() ? XoDbObjectId() : edit->originalInBlock(originals[i]);
            if (!path.back().isNull())
                edit->m_pathsOfPieces[pieces[i]] = path;
        }
    }
}

void xodbNoteContentsInEdits(const XoDbIdMapping& copies) {
    if (copies.length() == 0)
        return;
    for (const XoDbObjectId editId : xodbLongTransactions(*copies.begin()->value.database())) {
        auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(editId);
        for (const XoDbIdPair& pair : copies)
            if (const XoDbObjectId original = pair.isPrimary ? edit->originalInBlock(pair.key) : XoDbObjectId();
                !original.isNull())
                edit->m_contents[pair.value] = original;
    }
}

void xodbNoteNewFramesInEdits(const std::unordered_map<XoDbObjectId, XoDbNewFrame>& frames) {
    XoDbDatabase* const drawing = frames.empty() ? nullptr : frames.begin()->first.database();
    XoDbObjectId step;
    for (const XoDbObjectId editId : drawing ? xodbLongTransactions(*drawing) : XoDbObjectIdArray()) {
        auto* const edit = XoDbObjectAccess::peek<XoDbLongTransaction>(editId);
        const size_t first = edit->m_newFrames.size();
        for (const auto& [id, frame] : frames) {
            const auto origin = frame.isNew ? edit->m_cutFrom.find(id) : edit->m_cutFrom.end();
            const auto whole = origin == edit->m_cutFrom.end() ? frames.end() : frames.find(origin->second);
            const bool isCutOff = whole != frames.end(), isMade = frame.cause == XoDbNewFrame::Cause::Made;
            if (!isCutOff && (isMade || (!edit->workSetHas(id) && !edit->m_contents.contains(id))))
                continue;
            if (step.isNull()) {
                auto made = std::make_unique<XoDbXrecord>();
                if (drawing->addObject(made.get(), {}, step) != ErrorStatus::Ok)
                    return;  // What follows these objects will be placed as if they had been moved.
                made.release()->close();
            }
            edit->m_newFrames.push_back({.step = step, .object = id, .cutFrom = {}, .frame = frame});
            if (isCutOff) {
                edit->m_newFrames.back().cutFrom = origin->second;
                edit->m_newFrames.back().frame.former = whole->second.former;
                if (const auto saved = edit->m_savedFrameChanges.find(origin->second);
                    saved != edit->m_savedFrameChanges.end())
                    edit->m_savedFrameChanges.emplace(id, XoDbFrameChange(saved->second));
            }
        }
        // The new objects take over the earlier changes of the others.
        std::stable_partition(edit->m_newFrames.begin() + static_cast<ptrdiff_t>(first), edit->m_newFrames.end(),
                              [](const auto& frame) { return !frame.cutFrom.isNull(); });
    }
}

/*
 * Stores paths of block references as database objects and finds them again by place. Each entry
 * files its place and a soft pointer to its holder, and the container owns the entries. Its list
 * m_entries is not rolled back by undo, so it may name entries that have moved away or gone; holds
 * decides which ones count, and entries, find and fileOut all go through it.
 */
#include "base/data/BlockRefPaths.h"

#include <unordered_set>

#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbBlockRefPath, ZelDbObject, xorxMake<ZelDbBlockRefPath>, L"ZEL_BLOCKREF_PATH")
ZEL_DB_CLASS_BODY(ZelDbBlockRefPathContainer, ZelDbObject, xorxMake<ZelDbBlockRefPathContainer>, L"ZEL_BLOCKREF_PATHS")

static constexpr int16_t kVersion = 1;

ErrorStatus ZelDbBlockRefPath::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kVersion);
    m_place.fileOut(*filer);
    return filer->writeSoftPointerId(m_holder);
}

ErrorStatus ZelDbBlockRefPath::fileIn(XoDbDwgFiler* filer) {
    ZelDbObject::fileIn(filer);
    int16_t version = 0;
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kVersion); status != ErrorStatus::Ok)
        return status;
    m_place.fileIn(*filer);
    return filer->readSoftPointerId(m_holder);
}

// --- The container ---

bool ZelDbBlockRefPathContainer::holds(const ZelDbBlockRefPath& entry) const {
    // An entry that was moved to another container is still in this one's m_entries, but its owner
    // differs. An entry whose holder is erased no longer counts either.
    return entry.ownerId() == id() && !entry.holder().isErased(true);
}

XoDbObjectIdArray ZelDbBlockRefPathContainer::entries() const {
    XoDbObjectIdArray ids;
    std::unordered_set<XoDbObjectId> listed;  // m_entries has duplicates if a move was undone and then repeated
    for (const XoDbObjectId id : m_entries)
        if (const XoDbOpened<ZelDbBlockRefPath> entry(id); entry && holds(*entry) && listed.insert(id).second)
            ids.append(id);
    return ids;
}

XoDbObjectId ZelDbBlockRefPathContainer::find(const ZelStoredPath& place) const {
    // Extends the index only by what was added since the last search. Erased entries are indexed
    // too, because this position is not visited again and undo may bring them back.
    for (; m_indexed < m_entries.size(); ++m_indexed)
        if (const XoDbOpened<ZelDbBlockRefPath> entry(m_entries[m_indexed], XoDb::OpenMode::ForRead, {.erased = true});
            entry)
            m_byPlace.emplace(entry->place().hash(), entry->id());
    const auto [begin, end] = m_byPlace.equal_range(place.hash());
    // Equal hashes do not prove equal places, and the index may contain entries that no longer
    // belong here, so each candidate is opened and checked.
    for (auto at = begin; at != end; ++at)
        if (const XoDbOpened<ZelDbBlockRefPath> entry(at->second); entry && holds(*entry) && entry->place() == place)
            return at->second;
    return {};
}

ErrorStatus ZelDbBlockRefPathContainer::add(ZelDbBlockRefPath* entry) {
    if (!entry)
        return ErrorStatus::MissingArgument;
    if (const ErrorStatus status = assertWritable(false); status != ErrorStatus::Ok)
        return status;
    XoDbObjectId id = entry->id();
    const ErrorStatus status =
        entry->isPersistent() ? entry->setOwnerId(this->id()) : database()->addObject(entry, this->id(), id);
    if (status == ErrorStatus::Ok)
        m_entries.append(id);
    return status;
}

ErrorStatus ZelDbBlockRefPathContainer::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kVersion);
    // Undo data leaves the list out, and fileIn stops at the same point for the same filer. The
    // two conditions have to agree, or the data would be read out of step.
    if (filer->kind() == XoDbDwgFiler::kUndoFiler)
        return filer->status();
    // Writes the filtered list, so duplicates and entries that have moved away do not reach the
    // file.
    return filer->writeIds(XoDbReferenceKind::HardOwner, entries());
}

ErrorStatus ZelDbBlockRefPathContainer::fileIn(XoDbDwgFiler* filer) {
    ZelDbObject::fileIn(filer);
    int16_t version = 0;
    const ErrorStatus status = ZelClassVersion::read(filer, version, kVersion);
    if (status != ErrorStatus::Ok || filer->kind() == XoDbDwgFiler::kUndoFiler)
        return status;
    // The index and its position belong to the old list and would be wrong for the ids read next.
    m_byPlace.clear();
    m_indexed = 0;
    return filer->readIds(XoDbReferenceKind::HardOwner, m_entries);
}

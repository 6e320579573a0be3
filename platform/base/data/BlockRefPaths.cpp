#include "base/data/BlockRefPaths.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbBlockRefPath, ZelDbObject, xorxMake<ZelDbBlockRefPath>, L"ZEL_BLOCKREF_PATH")
ZEL_DB_CLASS_BODY(ZelDbBlockRefPathContainer, ZelDbObject, xorxMake<ZelDbBlockRefPathContainer>, L"ZEL_BLOCKREF_PATHS")

static constexpr int16_t kVersion = 1;

ErrorStatus ZelDbBlockRefPath::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kVersion);
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_references);
    filer->writeSoftPointerId(m_object);
    return filer->writeSoftPointerId(m_holder);
}

ErrorStatus ZelDbBlockRefPath::fileIn(XoDbDwgFiler* filer) {
    ZelDbObject::fileIn(filer);
    int16_t version = 0;
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kVersion); status != ErrorStatus::Ok)
        return status;
    filer->readIds(XoDbReferenceKind::SoftPointer, m_references);
    filer->readSoftPointerId(m_object);
    return filer->readSoftPointerId(m_holder);
}

// --- The container ---

XoDbObjectIdArray ZelDbBlockRefPathContainer::entries() const {
    XoDbObjectIdArray ids;
    for (const Entry& entry : m_entries)
        ids.append(entry.path);
    return ids;
}

XoDbObjectId ZelDbBlockRefPathContainer::find(const XoDbObjectIdArray& references, XoDbObjectId object) const {
    const auto [begin, end] = m_byObject.equal_range(object);
    for (auto at = begin; at != end; ++at)
        if (const XoDbOpened<ZelDbBlockRefPath> path(at->second); path && path->references() == references)
            return at->second;
    return {};
}

ErrorStatus ZelDbBlockRefPathContainer::add(ZelDbBlockRefPath* entry) {
    if (!entry)
        return ErrorStatus::MissingArgument;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    XoDbObjectId id = entry->id();
    const ErrorStatus status =
        entry->isPersistent() ? entry->setOwnerId(this->id()) : database()->addObject(entry, this->id(), id);
    if (status != ErrorStatus::Ok)
        return status;
    m_entries.push_back({entry->object(), id});
    m_byObject.emplace(entry->object(), id);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbBlockRefPathContainer::remove(XoDbObjectId entry) {
    const auto found = std::ranges::find(m_entries, entry, &Entry::path);
    if (found == m_entries.end())
        return ErrorStatus::KeyNotFound;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    std::erase_if(m_byObject, [&](const auto& known) { return known.second == entry; });
    m_entries.erase(found);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbBlockRefPathContainer::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kVersion);
    filer->writeCount(m_entries.size());
    for (const Entry& entry : m_entries) {
        filer->writeSoftPointerId(entry.object);
        filer->writeHardOwnerId(entry.path);
    }
    return filer->status();
}

ErrorStatus ZelDbBlockRefPathContainer::fileIn(XoDbDwgFiler* filer) {
    ZelDbObject::fileIn(filer);
    int16_t version = 0;
    size_t count = 0;
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kVersion); status != ErrorStatus::Ok)
        return status;
    if (const ErrorStatus status = filer->readCount(count); status != ErrorStatus::Ok)
        return status;
    m_entries.assign(count, {});
    m_byObject.clear();
    for (Entry& entry : m_entries) {
        filer->readSoftPointerId(entry.object);
        filer->readHardOwnerId(entry.path);
        m_byObject.emplace(entry.object, entry.path);
    }
    return filer->status();
}

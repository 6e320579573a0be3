#include "host/ap/HeldFile.h"

#include <map>

#include "host/db/Object.h"

using Volo::ErrorStatus;

XoApHeldFile& XoApHeldFile::of(XoDbObjectId transaction, std::unique_ptr<XoApHeldFile> made) {
    static std::map<XoDbObjectId, std::unique_ptr<XoApHeldFile>> held;
    std::erase_if(held, [](const auto& entry) { return !entry.first.isValid(); });
    made->m_transaction = transaction;
    return *held.try_emplace(transaction, std::move(made)).first->second;
}

ErrorStatus XoApHeldFile::lock(XoDbObjectId referenceBlock, bool evenIfChanged) {
    m_lock.setReplacesChanges(evenIfChanged);
    int result = 0;
    m_lock.checkConsistency(referenceBlock, result);
    if (result != XoEdXrefFileLock::kConsistent)
        release();  // the file may have been replaced by another one
    const auto refused = m_lock.isLocked() ? ErrorStatus::Ok : m_lock.lockFile(referenceBlock, result);
    if (refused != ErrorStatus::Ok)
        return refused;
    m_lock.checkConsistency(referenceBlock, result);
    if (result == XoEdXrefFileLock::kConsistent || evenIfChanged)
        return ErrorStatus::Ok;
    release();
    return ErrorStatus::FileChanged;  // changes by others would be lost
}

void XoApHeldFile::release() {
    int result = 0;
    m_lock.releaseFile(false, result);
}

ErrorStatus XoApHeldFile::save(XoDbObjectId referenceBlock) {
    int result = 0;
    const auto status = m_lock.releaseFile(true, result);
    if (status != ErrorStatus::Ok)
        lock(referenceBlock);
    return status;
}

void XoApHeldFile::objectErased(XoDbDatabase*, const XoDbObject* object, bool isErased) {
    if (isErased && object->id() == m_transaction)
        release();
}

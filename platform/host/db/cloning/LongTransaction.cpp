#include "host/db/cloning/LongTransaction.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbLongTransaction, XoDbObject, &xorxMake<XoDbLongTransaction>, L"LONG_TRANSACTION")

const XoDbLongTransaction::Member* XoDbLongTransaction::find(XoDbObjectId id) const {
    for (const Member& member : m_members)
        if (member.id == id)
            return &member;
    return nullptr;
}

bool XoDbLongTransaction::wasCreatedDuringEdit(XoDbObjectId id) const {
    const XoDbObject* object = XoDbObjectAccess::peek(id);
    return object && object->ownerId() == m_destinationBlock &&
           static_cast<int64_t>(id.handle().value()) >= m_firstNewHandle;
}

bool XoDbLongTransaction::workSetHas(XoDbObjectId id, bool includeRemoved) const {
    const Member* member = find(id);
    if (!member && !wasCreatedDuringEdit(id))
        return false;
    return includeRemoved || !((member && member->isRemoved) || id.isErased());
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

XoDbWorkSetIterator* XoDbLongTransaction::workSet(bool includeRemoved, bool includeSecondary) const {
    auto* iterator = new XoDbWorkSetIterator;
    const auto add = [&](Member member) {
        member.isRemoved |= member.id.isErased();
        if ((includeRemoved || !member.isRemoved) && (includeSecondary || !member.isSecondary))
            iterator->m_members.push_back(member);
    };
    for (const Member& member : m_members)
        add(member);
    if (const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_destinationBlock))
        for (const XoDbObjectId id : block->entityIds(false))
            if (wasCreatedDuringEdit(id) && !find(id))
                add({.id = id});
    return iterator;
}

void XoDbLongTransaction::markOriginals(bool areCheckedOut) const {
    XoDbObjectIdArray originals;
    for (const Member& member : m_members)
        if (XoDbObjectSlot* slot = member.origin == member.id ? nullptr : XoDbObjectAccess::slotOf(member.origin)) {
            slot->set(XoDbObjectSlot::kCheckedOut, areCheckedOut);
            originals.append(member.origin);
        }
    xodbQueueForRegen(originals);
}

ErrorStatus XoDbLongTransaction::subErase(bool erasing) {
    markOriginals(!erasing);
    return ErrorStatus::Ok;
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
    filer->writeCount(m_blocks.size());
    for (const auto& [copy, original] : m_blocks) {
        filer->writeSoftPointerId(copy);
        filer->writeSoftPointerId(original);
    }
    filer->writeDouble(m_sizeFactor);
    filer->writeCount(m_definitions.size());
    for (const XoDbObjectId id : m_definitions)
        filer->writeSoftPointerId(id);
    return filer->status();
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
    for (Member& member : m_members) {
        filer->readSoftPointerId(member.id);
        filer->readSoftPointerId(member.origin);
        filer->readBool(member.isRemoved);
        filer->readBool(member.isSecondary);
    }
    count = 0;
    filer->readCount(count);
    m_blocks.assign(filer->status() == ErrorStatus::Ok ? count : 0, {});
    for (auto& [copy, original] : m_blocks) {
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
    return filer->status();
}

XoDbObjectId xodbCurrentLongTransaction(const XoDbDatabase& database) {
    XoDbObjectId last;
    const auto* transactions =
        XoDbObjectAccess::peek<XoDbDictionary>(database.dictionaryId(XoDbHostDictionary::LongTransactions));
    if (transactions)
        for (XoDbDictionaryIterator at(*transactions); !at.done(); at.next())
            if (at.objectId().runtimeClass() == XoDbLongTransaction::desc())
                last = at.objectId();
    return last;
}

/*
 * Hands new entities over to a block: while an entity is in its unique_ptr it is deleted on
 * failure, and once appended it is released and closed.
 */
#include "base/data/BlockAppend.h"

#include "base/data/Access.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

namespace {

ErrorStatus appendAll(XoDbBlockTableRecord& block, Zel::NewEntities entities, XoDbObjectIdArray& ids) {
    for (auto& entity : entities) {
        XoDbObjectId id;
        // Entities appended before the failure stay in the block, and `ids` lists them.
        if (const ErrorStatus status = block.append(entity.get(), id); status != ErrorStatus::Ok)
            return status;
        entity.release()->close();
        ids.append(id);
    }
    return ErrorStatus::Ok;
}

}  // namespace

ErrorStatus Zel::appendAllToBlock(XoDbObjectId block, NewEntities entities, XoDbObjectIdArray& ids) {
    const XoDbOpened<XoDbBlockTableRecord> opened(block, XoDb::OpenMode::ForWrite);
    return opened ? appendAll(*opened, std::move(entities), ids) : opened.status();
}

ErrorStatus Zel::appendOneToBlock(XoDbObjectId block, std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id) {
    NewEntities entities;
    entities.push_back(std::move(entity));
    XoDbObjectIdArray ids;
    const ErrorStatus status = appendAllToBlock(block, std::move(entities), ids);
    if (id && !ids.isEmpty())
        *id = ids.front();
    return status;
}

ErrorStatus Zel::makeUnnamedBlock(XoDbDatabase* db, NewEntities entities, XoDbObjectId& block) {
    XoDbBlockTableRecord* record = nullptr;
    XoDbObjectId id;
    ErrorStatus status = createBlock(L"*U", db, record, id);
    // createBlock sets the record only on success, so null means there is nothing to close or
    // erase.
    if (!record)
        return status;
    XoDbObjectIdArray ids;
    status = appendAll(*record, std::move(entities), ids);
    if (status == ErrorStatus::Ok)
        block = id;
    else
        record->erase();
    record->close();
    return status;
}

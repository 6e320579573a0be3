/*
 * Copies a block definition by creating a new record, giving it the settings of the source and
 * deep-cloning the entities into it. The id mapping filled on the way lets callers relate the
 * originals to their copies.
 */
#include "tools/blockdefs/BlockCopy.h"

#include "base/data/Access.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

bool Zel::isEditableBlock(const XoDbBlockTableRecord& block) {
    return !block.isFromExternalReference() && !block.referenceDatabase() && !block.isLayout();
}

ErrorStatus Zel::copyBlockDefinition(const XoDbBlockTableRecord& source, const std::wstring& name, XoDbObjectId& copy,
                                     XoDbIdMapping& contents) {
    XoDbDatabase* const database = source.database();
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId id;
    ErrorStatus status = createBlock(name.empty() ? L"*U" : name.c_str(), database, block, id);
    if (status != ErrorStatus::Ok)
        return status;
    block->setOrigin(source.origin());
    block->setInsertionUnits(source.insertionUnits());
    block->setAnnotative(source.isAnnotative());
    // The record is closed here because the cleanup below opens it again by its id.
    block->close();

    // A block without entities needs no cloning and keeps the status Ok.
    if (const XoDbObjectIdArray originals = source.entityIds(); !originals.isEmpty())
        status = database->deepCloneObjects(originals, id, contents);
    // The caller's id is set only on success. After a failed clone the new record is erased, so
    // that no partly filled block stays behind.
    if (status == ErrorStatus::Ok)
        copy = id;
    else if (const XoDbOpened<XoDbBlockTableRecord> empty(id, XoDb::OpenMode::ForWrite); empty)
        empty->erase();
    return status;
}

void Zel::markModified(const XoDbObjectIdArray& entities) {
    for (const XoDbObjectId id : entities)
        if (const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite); entity)
            entity->assertWritable();
}

/*
 * Tallies streamed entities by class name, either the block references themselves or, through the
 * base class, their contents.
 */
#include "graphics/streams/StreamCountEntity.h"

#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamCountEntity, ZelStreamVolo, xorxMake<ZelStreamCountEntity>)

static bool isExternal(const XoDbBlockReference& reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    return block && block->isFromExternalReference();
}

void ZelStreamCountEntity::streamEntity(XoDbEntity* entity, bool flag) {
    if (!entity)
        return;
    const auto* reference = xoCast<XoDbBlockReference>(entity);
    if (reference && expandBlocks)
        return ZelStreamVolo::streamEntity(entity, flag);
    std::wstring name = entity->isA()->name();
    if (reference && isExternal(*reference))
        name += L"  As XRef";
    // A name seen for the first time starts at 0, so this makes it 1. The suffix gives external
    // references a separate entry.
    ++counts[name];
}

/*
 * Holds ids of other entities and draws those entities instead of geometry of its own. The ids are
 * filed as soft pointers, which refer to the entities without owning them.
 */
#include "base/entity/Holder.h"

#include "base/display/StreamVolo.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/objects/FlagScope.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY_NAMED(ZelDbHolder, ZelDbAnchorableEntity, xorxMake<ZelDbHolder>, L"ZelBaseEx80", L"ZEL_HOLDER")

ErrorStatus ZelDbHolder::setHeldIds(const XoDbObjectIdArray& ids) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_held = ids;
    return status;
}

void ZelDbHolder::redraw() const {
    xodbQueueForRegen({id()});
}

void ZelDbHolder::draw(ZelStreamVolo& stream) {
    // Two holders can hold each other, so drawing A can lead through B back to A. The second entry
    // finds the flag set and returns, which ends the recursion.
    const XoFlagScope drawing(m_isDrawing);
    if (drawing.wasSet())
        return;
    // An id whose entity can't be opened is skipped.
    for (const XoDbObjectId held : m_held)
        if (const XoDbOpened<XoDbEntity> entity(held); entity)
            stream.streamEntity(entity.get());
}

ErrorStatus ZelDbHolder::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeIds(XoDbReferenceKind::SoftPointer, m_held);
}

ErrorStatus ZelDbHolder::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbAnchorableEntity::fileIn(filer);
    const ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readIds(XoDbReferenceKind::SoftPointer, m_held) : status;
}

/*
 * Draws the entity into a recorder set to the given view, then turns the recorded graphics into
 * new entities.
 */
#include "host/db/entities/ExplodeInView.h"

#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockWalk.h"
#include "host/gi/DrawRecorder.h"

using Volo::ErrorStatus;

ErrorStatus xodbExplodeInView(const XoDbEntity& entity, const XoGiViewInfo& view, XoArray<XoDbEntity*>& parts) {
    XoGiRecorder recorder(entity.database(), kXoGiExtentsOrExplode);
    recorder.setView(view);
    // The counter is static, so only a change during this draw matters. The function then returns
    // before parts is touched.
    const int cutShortBefore = XoDbBlockWalk::cutShort();
    recorder.draw(const_cast<XoDbEntity*>(&entity));  // drawing doesn't change the entity
    if (XoDbBlockWalk::cutShort() != cutShortBefore)
        return ErrorStatus::OutOfRange;
    const int before = parts.length();
    for (const XoGiRecord& record : recorder.records())
        if (XoDbEntity* const part = xodbEntityFromRecord(record))
            parts.append(part);
    return parts.length() > before ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}

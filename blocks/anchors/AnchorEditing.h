// The loops of the anchor commands over selected objects. An object that fails is reported, and the next one follows.
#pragma once

#include "base/app/Messages.h"
#include "base/entity/AnchorableEntity.h"
#include "host/db/Opened.h"

namespace ZelAnchors {

template <class Visit>
void forEachAnchorable(const XoDbObjectIdArray& ids, XoDb::OpenMode mode, Visit visit) {
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(id, mode);
        if (entity)
            visit(*entity);
        else
            zelBaseReportStatus(entity.status());
    }
}

// Calls `change(anchor, entity)`, which returns a status, for each object that has an anchor of that class. The object
// is then placed by its anchor.
template <class Anchor, class Change>
void changeAnchors(const XoDbObjectIdArray& ids, Change change) {
    forEachAnchorable(ids, XoDb::OpenMode::ForWrite, [&](ZelDbAnchorableEntity& entity) {
        const ZelOpenedAnchor<Anchor> anchor(entity);
        if (!anchor)
            return;
        Volo::ErrorStatus status = anchor->isWritable() ? Volo::ErrorStatus::Ok : anchor->upgradeOpen();
        if (status == Volo::ErrorStatus::Ok)
            status = entity.updateFromAnchor();  // The host can have been mirrored since the anchor was last used.
        if (status == Volo::ErrorStatus::Ok)
            status = change(*anchor, entity);
        zelBaseReportStatus(status == Volo::ErrorStatus::Ok ? entity.updateFromAnchor(true) : status);
    });
}

// Returns the first of the statuses that is not Ok.
inline Volo::ErrorStatus firstFailure(std::initializer_list<Volo::ErrorStatus> statuses) {
    for (const Volo::ErrorStatus status : statuses)
        if (status != Volo::ErrorStatus::Ok)
            return status;
    return Volo::ErrorStatus::Ok;
}

}  // namespace ZelAnchors

/*
 * Carries objects through a change of the curve they are anchored to. onHost measures each anchor
 * against the copy of the curve it is given, and the other methods use those measures to place the
 * object on the changed curve or a piece of it. cutOff sets isCutOff and reattach clears it, so an
 * object can come back once a piece with its foot turns up. Changes to an object go through one
 * helper, which leaves object and record as they were if the object or its curve anchor cannot be
 * opened.
 */
#include "blocks/anchors/AnchorRecord.h"

#include "base/anchors/CurveAnchor.h"
#include "base/anchors/ErasePermission.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Followers are moved even on locked layers, so their anchors must be corrected there too.
template <class Change>
void change(XoDbObjectId id, Change call) {
    // Erased objects must be openable too, since reattach restores what cutOff erased.
    const XoDbOpened<ZelDbAnchorableEntity> entity(id, OpenMode::ForWrite, {.erased = true, .onLockedLayer = true});
    if (!entity)
        return;
    if (const ZelOpenedAnchor<ZelDbCurveAnchor> anchor(*entity, OpenMode::ForWrite); anchor)
        call(*entity, *anchor);
}

// A dependence on something that the anchor itself references does not count, or the host could
// keep its own followers from being erased.
bool dependsOnOtherEntity(const ZelDbAnchorableEntity& entity, const ZelDbAnchor& anchor) {
    ZelRelations relations;
    entity.relations(relations);
    return std::ranges::any_of(relations, [&](const ZelRelation& relation) {
        const XoRxClass* const kind = relation.id.runtimeClass();
        return relation.kind == ZelRelationKind::Dependence && kind && kind->isDerivedFrom(ZelDbEntity::desc()) &&
               !anchor.referencesObject(relation.id);
    });
}

// An object without a permission extension counts as permitted; the other two tests still apply.
bool mayErase(const ZelDbAnchorableEntity& entity, const ZelDbAnchor& anchor) {
    const auto* const permission = xoCast<ZelDbErasePermission>(entity.queryX(ZelDbErasePermission::desc()));
    return !entity.isOnLockedLayer() && (!permission || permission->mayErase(entity)) &&
           !dependsOnOtherEntity(entity, anchor);
}

}  // namespace

std::vector<ZelAnchorRecord> ZelAnchorRecord::onHost(XoDbObjectId host, const ZelHostCurve& hostCopy) {
    XoDbObjectIdArray dependents;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(host.database()))
        graph->referringTo(host, dependents);
    std::vector<ZelAnchorRecord> records;
    for (const XoDbObjectId id : dependents) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(id);
        if (!entity)
            continue;
        const ZelOpenedAnchor<ZelDbCurveAnchor> anchor(*entity);
        // Being related to the host is not enough: the anchor's own host decides.
        if (!anchor || anchor->hostId() != host)
            continue;
        const double distance = anchor->distanceFromStart(hostCopy.length());
        // On an open curve of length 100, a distance of 130 gives a foot at 100 and an overhang of
        // 30, and -5 gives 0 and -5. A closed curve has no end to reach beyond, so its overhang is
        // 0.
        const double onCurve = hostCopy.isClosed() ? distance : std::clamp(distance, 0.0, hostCopy.length());
        records.push_back({id, hostCopy, hostCopy.pointAt(onCurve), onCurve, distance - onCurve});
    }
    return records;
}

double ZelAnchorRecord::middleDistance() const {
    const XoDbOpened<ZelDbAnchorableEntity> entity(objectId);
    const std::unique_ptr<XoGeCurve3d> own = entity ? entity->getCurve() : nullptr;
    if (!own)
        return distance;
    const XoGePoint3d middle = own->evalPoint((own->interval().lowerBound() + own->interval().upperBound()) / 2);
    // Only the offset along the host's direction at the foot counts: with the foot at 40 and the
    // middle 15 further along and 8 aside, the result is 55.
    const XoGeVector3d along = hostCopy.frameAt(distance) * XoGeVector3d::kXAxis;
    return std::clamp(distance + (middle - foot).dotProduct(along), 0.0, hostCopy.length());
}

void ZelAnchorRecord::followStretch(const ZelHostCurve& curve) const {
    // The overhang is carried over unscaled: if the foot goes from 100 to 120, an overhang of 30
    // gives 150.
    const double now = curve.distanceAfter(hostCopy, distance) + overhang;
    change(objectId, [&](ZelDbAnchorableEntity& entity, ZelDbCurveAnchor& anchor) {
        if (anchor.setDistanceFromStart(now, curve.length()) == ErrorStatus::Ok)
            entity.applyAnchor(anchor);
    });
}

void ZelAnchorRecord::reattach(XoDbObjectId host, const ZelHostCurve& curve) {
    change(objectId, [&](ZelDbAnchorableEntity& entity, ZelDbCurveAnchor& anchor) {
        const bool isAttached = anchor.hostId() == host || anchor.setHostId(host) == ErrorStatus::Ok;
        // isCutOff is cleared only after this test, so moveToPiece keeps the record of an object
        // that could not be restored and can try it on a later piece.
        if (!isAttached || (isCutOff && entity.erase(false) != ErrorStatus::Ok))
            return;
        isCutOff = false;
        // The foot is measured anew on the given curve: if it was at 70 on a straight host, a
        // piece that starts at 60 and runs the same way gives 10.
        anchor.setDistanceFromStart(curve.distanceOf(foot) + overhang, curve.length());
        anchor.takeExactPlaceOf(entity, curve);  // the curve may have another direction here, as at a vertex
    });
}

void ZelAnchorRecord::cutOff(const ZelHostCurve& remainingCurve, bool erases) {
    change(objectId, [&](ZelDbAnchorableEntity& entity, ZelDbCurveAnchor& anchor) {
        isCutOff = true;
        // The erasure is tried last, only if both tests allow it. An object that remains gets an
        // anchor that describes its present place relative to the shortened curve.
        if (!erases || !mayErase(entity, anchor) || entity.erase() != ErrorStatus::Ok)
            anchor.takeExactPlaceOf(entity, remainingCurve);
    });
}

/*
 * Fits the last vertex of a leader to the tag that is its annotation. Trimming intersects the
 * leader with a closed outline around the tag and picks one of the points. When a tag has moved,
 * its leaders are first transformed with the object, and the end is set to the tag and trimmed
 * again only if the tag went another way. Copied leaders are handled separately, by cutting their
 * link to a tag that was not copied.
 */
#include "base/properties/LeaderEnds.h"

#include "base/anchors/Frames.h"
#include "base/blocks/MvBlockRef.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"

using Volo::ErrorStatus;

// As a curve, a product entity is only its axis, so the pieces that it draws are intersected instead. Pieces that
// cannot be intersected add no points.
static XoArray<XoGePoint3d> intersections(const XoDbLeader& leader, const XoDbEntity& entity) {
    XoArray<XoGePoint3d> points;
    XoArray<XoDbEntity*> pieces;
    if (!entity.isKindOf(ZelDbEntity::desc()) || entity.explode(pieces) != ErrorStatus::Ok)
        leader.intersectWith(&entity, XoDbEntity::kExtendNone, points);
    // The caller owns the pieces that `explode` creates, so each one is wrapped in a unique
    // pointer that deletes it after its intersection.
    for (XoDbEntity* const piece : pieces)
        leader.intersectWith(std::unique_ptr<XoDbEntity>(piece).get(), XoDbEntity::kExtendNone, points);
    return points;
}

void trimLeaderAtEntity(XoDbLeader& leader, const XoDbEntity& entity) {
    const XoArray<XoGePoint3d> points = intersections(leader, entity);
    if (points.isEmpty())
        return;
    const int last = leader.vertexCount() - 1;
    const XoGePoint3d previous = leader.vertexAt(std::max(last - 1, 0));
    leader.setVertexAt(
        last, std::ranges::min(points, {}, [&](const XoGePoint3d& point) { return point.distanceTo(previous); }));
}

void trimLeaderToTag(XoDbLeader& leader, const XoDbEntity& tag) {
    // Extents run along the world axes, so the tag is measured in a copy that is moved back into
    // its own frame. A 2 by 2 square turned by 45 degrees would otherwise get a box about 2.83
    // wide. The outline is then transformed back to the tag.
    const XoGeMatrix3d frame = tag.getEcs();
    XoDbEntity* copy = nullptr;
    tag.transformedCopy(frame.inverse(), copy);  // stays null on failure
    const std::unique_ptr<XoDbEntity> aligned(copy);
    XoDbExtents extents;
    if (!aligned || !getTagExtents(*aligned, extents))
        return;
    const std::unique_ptr<XoDb3dPolyline> outline = makeExtentsOutline(extents);
    outline->transformBy(frame);
    trimLeaderAtEntity(leader, *outline);
}

bool getTagExtents(const XoDbEntity& entity, XoDbExtents& extents) {
    const auto* const tag = xoCast<ZelDbMvBlockRef>(&entity);
    if (!tag || !tag->isAnnotative())
        return tag && tag->getGeomExtents(extents) == ErrorStatus::Ok;
    // The extents are asked for once at each step of the iterator and collected in a local
    // variable, so a failure at one scale leaves the output as it was.
    XoDbExtents all;
    for (XoDbEntityScaleIterator scales(*tag); !scales.done(); scales.next()) {
        XoDbExtents one;
        if (tag->getGeomExtents(one) != ErrorStatus::Ok)
            return false;
        all.addExt(one);
    }
    extents = all;
    // Without any scale the collected extents stay empty, which counts as a failure.
    return !all.isEmpty();
}

std::unique_ptr<XoDb3dPolyline> makeExtentsOutline(const XoDbExtents& extents) {
    const XoGePoint3d &low = extents.minPoint(), &high = extents.maxPoint();
    // The last two corners take the high z, so the outline stays flat even if the box has a depth.
    const std::vector<XoGePoint3d> corners{low, {high.x, low.y, low.z}, high, {low.x, high.y, high.z}};
    return std::make_unique<XoDb3dPolyline>(corners, true);
}

void Zel::moveLeadersAlong(const ZelDbEntity& tag, const XoGeMatrix3d& before, const XoGeMatrix3d& objectMotion) {
    ZelUpdateController* const updates =
        zelBaseSession() && tag.isPersistent() ? zelBaseSession()->updates(tag.database()) : nullptr;
    if (!updates)
        return;
    // True if the object's motion alone takes the tag from its old frame to its new one.
    // Transforming the leader is then enough, because its end still fits.
    const bool areTogether = isSameFrame(objectMotion * before, tag.localToWorld());
    for (const XoDbObjectId id : updates->leadersOf(tag.id())) {
        const XoDbOpened<XoDbLeader> leader(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        // The order matters: the annotation is checked before `transformBy` changes the leader,
        // and `areTogether` comes last so that the leader has moved in either case.
        if (!leader || leader->annotationId() != tag.id() || leader->transformBy(objectMotion) != ErrorStatus::Ok ||
            areTogether)
            continue;
        leader->setVertexAt(leader->vertexCount() - 1, tag.location());
        trimLeaderToTag(*leader, tag);
    }
}

void Zel::releaseCopiedLeaders(const XoDbIdMapping& copies) {
    const bool isForEditing = copies.context() == XoDbIdMapping::kReferenceEdit;  // the original comes back
    if (isForEditing || copies.originDatabase() != copies.destinationDatabase())
        return;
    for (const XoDbIdPair& pair : copies) {
        if (!pair.isCloned || pair.value.runtimeClass() != XoDbLeader::desc())
            continue;
        const XoDbOpened<XoDbLeader> original(pair.key);
        const XoDbOpened<XoDbLeader> copy(pair.value, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        // Had the tag been cloned as well, the copy would refer to the new tag. Equal ids
        // therefore show that the tag stayed behind.
        if (original && copy && !original->annotationId().isNull() && copy->annotationId() == original->annotationId())
            copy->releaseAnnotation();
    }
}

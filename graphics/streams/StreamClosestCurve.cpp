/*
 * Measures each streamed segment and arc against a pick point as the viewer sees them, and keeps
 * the nearest of each kind. Entities are filtered first; what the base class then draws arrives in
 * lineSegment and circularArc. Both share the two distances, from which closestKind is decided.
 */
#include "graphics/streams/StreamClosestCurve.h"

#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/MText.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamClosestCurve, ZelStreamVolo, xorxMake<ZelStreamClosestCurve>)

ZelStreamClosestCurve::ZelStreamClosestCurve(XoDbDatabase* database, const XoGePoint3d& point)
    : ZelStreamVolo(database),
      pickPoint(point),
      projectionPlane(XoGePoint3d::kOrigin, viewDirection()),
      lineDistance(ZelGe::noDistance),
      arcDistance(ZelGe::noDistance) {}

double ZelStreamClosestCurve::closestDistance() const {
    if (closestKind == Kind::None)
        return ZelGe::noDistance;
    return closestKind == Kind::Line ? lineDistance : arcDistance;
}

bool ZelStreamClosestCurve::isExamined(const XoDbEntity& entity) const {
    if ((skipHatches && xoCast<XoDbHatch>(&entity)) || (skipMText && xoCast<XoDbMText>(&entity)))
        return false;
    // With a list set, block references still pass, because the listed entities may lie inside
    // them. Entities without an id can't be listed and pass as well.
    return objectIds.isEmpty() || entity.id().isNull() || xoCast<XoDbBlockReference>(&entity) ||
           objectIds.contains(entity.id());
}

void ZelStreamClosestCurve::streamEntity(XoDbEntity* entity, bool) {
    if (entity && isExamined(*entity))
        ZelStreamVolo::streamEntity(entity, true);
}

int ZelStreamClosestCurve::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const XoGeLineSeg3d projected(start.orthoProject(projectionPlane), end.orthoProject(projectionPlane));
    const double distance = projected.distanceTo(pickPoint.orthoProject(projectionPlane));
    if (distance < lineDistance) {
        closestLine = {start, end};
        lineDistance = distance;
        // On a tie the earlier kind stays: with an arc at distance 2, a line at 2 is stored as
        // closestLine but leaves closestKind at Arc.
        if (distance < arcDistance)
            closestKind = Kind::Line;
    }
    return 0;
}

void ZelStreamClosestCurve::circularArc(const XoGeCircArc3d& arc) {
    // The point that the viewer sees at the pick point in the plane of the arc, unless that is seen from its edge.
    const XoGeVector3d view = projectionPlane.normal();
    const double slope = arc.normal().dotProduct(view);
    XoGePoint3d seen = pickPoint;
    // Moves the pick point along the view until it meets the plane of the arc. With view and
    // normal both (0,0,1), the center at height 5 and the pick at 0, it moves by 5 / 1. Near slope
    // 0 the division would explode.
    if (std::abs(slope) > XoGeContext::gTol.equalVector)
        seen += view * (arc.normal().dotProduct(arc.center() - pickPoint) / slope);
    const double distance =
        arc.closestPoint(seen).orthoProject(projectionPlane).distanceTo(pickPoint.orthoProject(projectionPlane));
    if (distance < arcDistance) {
        closestArc = arc;
        arcDistance = distance;
        if (distance < lineDistance)
            closestKind = Kind::Arc;
    }
}

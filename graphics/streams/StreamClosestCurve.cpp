#include "graphics/streams/StreamClosestCurve.h"

#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/MText.h"

XO_CLASS_BODY(ZelStreamClosestCurve, ZelStreamVolo, xorxMake<ZelStreamClosestCurve>)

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
    return objectIds.isEmpty() || entity.id().isNull() || xoCast<XoDbBlockReference>(&entity) ||
           objectIds.contains(entity.id());
}

void ZelStreamClosestCurve::streamEntity(XoDbEntity* entity, bool) {
    if (entity && isExamined(*entity))
        ZelStreamVolo::streamEntity(entity, true);
}

int ZelStreamClosestCurve::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const XoGeLineSeg3d projected(start.orthoProject(projectionPlane), end.orthoProject(projectionPlane));
    const double distance = projected.distanceTo(pickPoint);
    if (distance < lineDistance) {
        closestLine = {start, end};
        lineDistance = distance;
        if (distance < arcDistance)
            closestKind = Kind::Line;
    }
    return 0;
}

void ZelStreamClosestCurve::circularArc(const XoGeCircArc3d& arc) {
    const double distance = arc.distanceTo(pickPoint);
    if (distance < arcDistance) {
        closestArc = arc;
        arcDistance = distance;
        if (distance < lineDistance)
            closestKind = Kind::Arc;
    }
}

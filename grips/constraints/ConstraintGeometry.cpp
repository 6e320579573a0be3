/*
 * Projects points and draws lines and arcs for the constraints, leaving out lines between equal
 * points and arcs of almost no angle. drawSweep relies on shortTurn for both the size and the side
 * of its arc.
 */
#include "grips/constraints/ConstraintGeometry.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"

bool ZelGripGeometry::isOff(const std::optional<XoGePlane>& plane, const XoGePoint3d& point) {
    return plane && !plane->isOn(point);
}
XoGePoint3d ZelGripGeometry::ontoPlane(const std::optional<XoGePlane>& plane, const XoGePoint3d& point) {
    return isOff(plane, point) ? plane->closestPoint(point) : point;
}

double ZelGripGeometry::shortTurn(const XoGeVector3d& from, const XoGeVector3d& to, const XoGeVector3d& normal) {
    // The plane's second axis is a quarter turn from `from` about the normal, which makes the
    // angle count counter-clockwise. From X to minus Y about Z is three quarters of a turn,
    // returned as minus a quarter.
    const double turn = to.angleOnPlane(XoGePlane({}, from, from.rotateBy(ZelGe::quarterTurn, normal)));
    constexpr double kRounding = 1e-9;  // exactly half a turn must not change its sign
    return turn > ZelGe::halfTurn + kRounding ? turn - ZelGe::fullTurn : turn;
}

void ZelGripGeometry::drawSweep(ZelStreamVolo* stream, const XoGePoint3d& center, const XoGePoint3d& from,
                                const XoGePoint3d& to, const XoGeVector3d& normal) {
    const double turn = shortTurn(from - center, to - center, normal);
    if (std::abs(turn) > ZelGe::smallLength)
        stream->drawCircularArc(from, center + (from - center).rotateBy(turn / 2, normal), to);
}

void ZelGripGeometry::drawUnlessEqual(ZelStreamVolo* stream, const XoGePoint3d& from, const XoGePoint3d& to) {
    if (!from.isEqualTo(to))
        stream->drawLineSegment(from, to);
}

/*
 * Keeps a grip on a circle, or on an arc through three points. updateGeometry builds the curve
 * once the grip has a base point, and constrainPoint tries again if that hasn't happened yet. The
 * directions and the feedback are then worked out from the centre, the base point and the current
 * point. The arc class replaces only the building step and shares the rest through m_circle.
 */
#include "grips/constraints/ConstrainToCircle.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToCircle, ZelGripConstraintCursorBased, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripConstrainToCircleSegment, ZelGripConstrainToCircle, nullptr)

ZelGripConstrainToCircle::ZelGripConstrainToCircle(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& normal)
    : ZelGripConstraintCursorBased(grip),
      m_center(center),
      m_normal(normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal()) {
    // During construction this can only be this class's version, so the arc class has to call its
    // own afterwards.
    ZelGripConstrainToCircle::updateGeometry();
}

void ZelGripConstrainToCircle::init() {
    m_circle.reset();
    drawsSweep = false;
    drawsCenterToGrip = drawsPlaneToGrip = drawsCursorToPlane = true;
}

void ZelGripConstrainToCircle::updateGeometry() {
    if (!grip->hasBasePoint())
        return;
    const XoGePoint3d& base = grip->basePoint();
    // A centre on the base point would give radius 0. If both are at (5,0,0), the centre moves to
    // the origin and the radius is 5; if both are at the origin, it moves to (1,0,0) and the
    // radius is 1.
    if (m_center.isEqualTo(base))
        m_center = base.isEqualTo({}) ? XoGePoint3d(1, 0, 0) : XoGePoint3d();
    m_circle.emplace(m_center, m_normal, m_center.distanceTo(base));
}

ErrorStatus ZelGripConstrainToCircle::constrainPoint(XoGePoint3d& point) {
    if (!m_circle)
        updateGeometry();
    if (!m_circle)
        return ErrorStatus::InvalidInput;
    // With radius 5 about the origin and a normal along Z, a cursor at (8,0,3) goes to (8,0,0) on
    // the plane, and then to (5,0,0).
    point = m_circle->closestPoint(m_circle->plane().closestPoint(rawPoint));
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToCircle::gripDirections(XoGeVector3d& first, XoGeVector3d& second) {
    const XoGeVector3d toBase = grip->basePoint() - m_center, toCurrent = grip->currentPoint() - m_center;
    if (toBase.isZeroLength() || toCurrent.isZeroLength())
        return ErrorStatus::DegenerateGeometry;
    const double turn = shortTurn(toBase, toCurrent, m_normal);
    first = grip->xDirection().normal().rotateBy(turn, m_normal);
    second = grip->yDirection().normal().rotateBy(turn, m_normal);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToCircle::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase() || !m_circle)
        return ErrorStatus::Ok;
    const XoGePoint3d &base = grip->basePoint(), &current = grip->currentPoint();
    const bool isArc = !m_circle->isFullCircle();
    // The flag is true only for a grip at either end of an arc; a full circle has no ends.
    beginLimitFeedback(stream,
                       isArc && (current.isEqualTo(m_circle->startPoint()) || current.isEqualTo(m_circle->endPoint())));
    // The sweep needs two different points, both away from the centre, to have an angle.
    if (drawsSweep && !current.isEqualTo(base) && !current.isEqualTo(m_center) && !base.isEqualTo(m_center))
        ::drawSweep(stream, m_center, base, current, m_normal);
    if (drawsCenterToGrip)
        stream->drawLineSegment(m_center, current);
    if (!m_circle->isOn(rawPoint)) {
        const XoGePoint3d onPlane = m_circle->plane().closestPoint(rawPoint);
        if (drawsCursorToPlane)
            drawUnlessEqual(stream, onPlane, rawPoint);
        if (drawsPlaneToGrip)
            stream->drawLineSegment(current, onPlane);
    }
    return endFeedback(stream);
}

ZelGripConstrainToCircleSegment::ZelGripConstrainToCircleSegment(ZelGrip* grip, const XoGePoint3d& start,
                                                                 const XoGePoint3d& middle, const XoGePoint3d& end)
    : ZelGripConstrainToCircle(grip, {}, XoGeVector3d::kZAxis), m_arc(start, middle, end) {
    // Must come before updateGeometry, since it discards the circle. Here that is the one the base
    // constructor made about a provisional centre.
    init();
    ZelGripConstrainToCircleSegment::updateGeometry();
}

void ZelGripConstrainToCircleSegment::updateGeometry() {
    if (m_arc.isValid()) {
        m_center = m_arc.center();
        m_normal = m_arc.normal();
    }
    // Without a valid arc, or with its centre on the base point, a full circle takes its place.
    // Otherwise the arc is used as given, without a test whether the base point lies on it.
    if (!m_arc.isValid() || m_center.isEqualTo(grip->basePoint()))
        ZelGripConstrainToCircle::updateGeometry();
    else if (grip->hasBasePoint())
        m_circle = m_arc;
}

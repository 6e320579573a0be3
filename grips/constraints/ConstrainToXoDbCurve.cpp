/*
 * Puts the grip at the point of a curve that is closest to the cursor, and for a segment stops it
 * at two limits. The constructors read the ends and the plane once, while later calls ask the
 * curve itself for points, tangents and parameters. The segment first runs the base class's
 * constrainPoint and then compares parameters. Both classes share m_start and m_end: the segment
 * replaces the curve's ends with its limits, and drawFeedback tests the grip against whichever are
 * set.
 */
#include "grips/constraints/ConstrainToXoDbCurve.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "host/db/entities/Curve.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToXoDbCurve, ZelGripConstraintCursorBased, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripConstrainToXoDbCurveSegment, ZelGripConstrainToXoDbCurve, nullptr)

ZelGripConstrainToXoDbCurve::ZelGripConstrainToXoDbCurve(ZelGrip* grip, const XoDbCurve* curve,
                                                         const XoGeVector3d& normal)
    : ZelGripConstraintCursorBased(grip),
      m_curve(curve),
      m_normal(normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal()) {
    if (!curve)
        return;
    curve->startPoint(m_start);
    curve->endPoint(m_end);
    if (XoGePlane plane; grip->hasBasePoint()) {
        int planarity = XoDbEntity::kNonPlanar;
        // In any other case m_plane stays empty. Then the cursor is used as it is, and
        // gripDirections picks some perpendicular as the second direction.
        if (curve->plane(plane, planarity) == ErrorStatus::Ok && planarity == XoDbEntity::kPlanar)
            m_plane = plane;
    }
}

ErrorStatus ZelGripConstrainToXoDbCurve::constrainPoint(XoGePoint3d& point) {
    return m_curve ? m_curve->closestPoint(ontoPlane(m_plane, rawPoint), point) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelGripConstrainToXoDbCurve::gripDirections(XoGeVector3d& first, XoGeVector3d& second) {
    // The caller's directions stay as they were, and this doesn't count as an error.
    if (!m_curve)
        return ErrorStatus::Ok;
    XoGeVector3d atBase, atCurrent;
    ErrorStatus status = m_curve->firstDeriv(grip->basePoint(), atBase);
    if (status == ErrorStatus::Ok)
        status = m_curve->firstDeriv(grip->currentPoint(), atCurrent);
    if (status != ErrorStatus::Ok)
        return status;
    // The tangent follows the curve's own direction, which may oppose the grip's X direction. If
    // it does at the base point, it is reversed at the current point too, so the direction doesn't
    // jump when the drag starts. Angles other than half a turn leave it alone.
    const bool runsAgainstGrip = std::abs(atBase.angleTo(grip->xDirection()) - ZelGe::halfTurn) <= ZelGe::smallLength;
    first = runsAgainstGrip ? -atCurrent.normal() : atCurrent.normal();
    // The normal Z and the first direction X give Y.
    second = m_plane ? m_normal.crossProduct(first).normal() : first.perpVector();
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToXoDbCurve::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    const XoGePoint3d &current = grip->currentPoint(), onPlane = ontoPlane(m_plane, rawPoint);
    beginLimitFeedback(stream, current.isEqualTo(m_start) || current.isEqualTo(m_end));
    if (drawsCursorToPlane && isOff(m_plane, rawPoint))
        stream->drawLineSegment(onPlane, rawPoint);
    if (drawsPlaneToGrip)
        stream->drawLineSegment(current, onPlane);
    return endFeedback(stream);
}

ZelGripConstrainToXoDbCurveSegment::ZelGripConstrainToXoDbCurveSegment(ZelGrip* grip, const XoDbCurve* curve,
                                                                       const XoGeVector3d& normal,
                                                                       const XoGePoint3d& firstLimit,
                                                                       const XoGePoint3d& secondLimit)
    : ZelGripConstrainToXoDbCurve(grip, curve, normal) {
    // These replace the curve's ends from the base constructor. Without a curve, the given points
    // stay as they are.
    m_start = firstLimit;
    m_end = secondLimit;
    if (!curve)
        return;
    curve->closestPoint(firstLimit, m_start);
    curve->closestPoint(secondLimit, m_end);
}

ErrorStatus ZelGripConstrainToXoDbCurveSegment::constrainPoint(XoGePoint3d& point) {
    XoGePoint3d onCurve;
    double place = 0, start = 0, end = 0;
    // Each step runs only if the one before succeeded. So a missing curve is never accessed, and
    // `point` keeps its value on failure.
    ErrorStatus status = ZelGripConstrainToXoDbCurve::constrainPoint(onCurve);
    if (status == ErrorStatus::Ok)
        status = m_curve->paramAtPoint(onCurve, place);
    if (status == ErrorStatus::Ok)
        status = m_curve->paramAtPoint(m_start, start);
    if (status == ErrorStatus::Ok)
        status = m_curve->paramAtPoint(m_end, end);
    // The start and the end of a closed curve are the same point. For the upper limit, it means the end.
    if (XoGePoint3d seam; status == ErrorStatus::Ok && m_curve->isClosed() &&
                          m_curve->startPoint(seam) == ErrorStatus::Ok && m_end.isEqualTo(seam))
        status = m_curve->endParam(end);
    // With limits at parameters 2 and 6, a place at 1 gives the start, 7 the end and 4 the point
    // itself. Parameters decide, not distances, so on a closed curve a place past the end goes to
    // the end even if the start is nearer.
    if (status == ErrorStatus::Ok)
        point = start > place ? m_start : place > end ? m_end : onCurve;
    return status;
}

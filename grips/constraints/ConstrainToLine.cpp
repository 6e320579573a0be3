/*
 * Keeps a grip on the infinite line through its base point, if wanted by way of a plane.
 * updateGeometry replaces zero vectors and then builds the line and the plane. constrainPoint
 * brings the cursor onto the plane first and then to the nearest point of the line; while there is
 * no line, it tries to build one.
 */
#include "grips/constraints/ConstrainToLine.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToLine, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToLine::ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction)
    : ZelGripConstraintCursorBased(grip), m_direction(direction) {
    updateGeometry();
}
ZelGripConstrainToLine::ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction,
                                               const XoGeVector3d& planeNormal)
    : ZelGripConstraintCursorBased(grip), m_direction(direction), m_planeNormal(planeNormal) {
    updateGeometry();
}

void ZelGripConstrainToLine::updateGeometry() {
    if (m_direction.isZeroLength())
        m_direction = XoGeVector3d::kXAxis;
    if (m_planeNormal && m_planeNormal->isZeroLength()) {
        // The normal is made perpendicular to the line and to a second axis. That axis is Y,
        // unless the line runs along Y, where its projection would be zero. A line along X thus
        // gets a normal along Z.
        const XoGeVector3d& aside =
            m_direction.isParallelTo(XoGeVector3d::kYAxis) ? XoGeVector3d::kXAxis : XoGeVector3d::kYAxis;
        m_planeNormal = m_direction.rotateBy(ZelGe::quarterTurn, aside.orthoProject(m_direction.normal()));
    }
    m_line.reset();
    m_plane.reset();
    // Each rebuild switches these on again, so an owner that wants a line off must do it
    // afterwards.
    drawsCursorToPlane = drawsPlaneToGrip = drawsGripToBase = true;
    if (!grip->hasBasePoint())
        return;
    m_line.emplace(grip->basePoint(), m_direction);
    if (m_planeNormal)
        m_plane.emplace(grip->basePoint(), *m_planeNormal);
}

ErrorStatus ZelGripConstrainToLine::constrainPoint(XoGePoint3d& point) {
    if (!m_line)
        updateGeometry();
    if (!m_line)
        return ErrorStatus::InvalidInput;
    // With the line along X through the origin and a normal along Z, a cursor at (4,2,3) normally
    // goes to (4,2,0) and then (4,0,0). With the projection direction (1,0,-1), it goes to (7,2,0)
    // and then (7,0,0).
    const bool isProjected = isOff(m_plane, rawPoint) && !m_projectionDirection.isZeroLength();
    point = m_line->closestPoint(isProjected ? rawPoint.project(*m_plane, m_projectionDirection)
                                             : ontoPlane(m_plane, rawPoint));
    return ErrorStatus::Ok;
}

void ZelGripConstrainToLine::directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) {
    // The new normal makes the plane contain both the line and the new direction: X and Y give Z.
    // If the two are parallel, it is zero, and the next updateGeometry chooses one.
    if (m_planeNormal && from.isCodirectionalTo(m_direction))
        m_planeNormal = m_direction.crossProduct(to);
}

ErrorStatus ZelGripConstrainToLine::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginFeedback(stream, false);
    const XoGePoint3d onPlane = ontoPlane(m_plane, rawPoint);
    if (drawsCursorToPlane && isOff(m_plane, rawPoint))
        stream->drawLineSegment(rawPoint, onPlane);
    if (drawsPlaneToGrip)
        stream->drawLineSegment(onPlane, grip->currentPoint());
    if (drawsGripToBase)
        stream->drawLineSegment(grip->currentPoint(), grip->basePoint());
    return endFeedback(stream);
}

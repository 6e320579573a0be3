/*
 * Keeps a dragged grip on a ray or a segment by replacing the cursor position with the nearest
 * point there. One base class does the work for both kinds: updateGeometry builds the curve and,
 * if there is a usable normal and a base point, a plane for projecting the cursor. constrainPoint
 * stores its intermediate points, and drawFeedback draws from them, so the feedback shows the
 * state of the last constrainPoint call.
 */
#include "grips/constraints/ConstrainToLinePiece.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToLineRay, ZelGripConstraintCursorBased, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripConstrainToLineSegment, ZelGripConstraintCursorBased, nullptr)

namespace {
// Moves an end that equals the start by one unit along X, so that a direction can be derived:
// (2,3,0) for both gives the end (3,3,0).
XoGePoint3d usableEnd(const XoGePoint3d& start, const XoGePoint3d& end) {
    return start.isEqualTo(end) ? start + XoGeVector3d::kXAxis : end;
}
}  // namespace

ZelGripConstrainToLinePiece::ZelGripConstrainToLinePiece(ZelGrip* grip, const XoGePoint3d& start,
                                                         const XoGeVector3d& direction,
                                                         const std::optional<XoGePoint3d>& end,
                                                         const std::optional<XoGeVector3d>& planeNormal)
    : ZelGripConstraintCursorBased(grip),
      m_start(start),
      m_projectedCursor(start),
      m_end(end),
      m_direction(direction.normal()),
      m_planeNormal(planeNormal),
      m_linePoint(start) {
    updateGeometry();
}

// Also puts the drawing switches back to their defaults, so other settings have to be made after
// this call.
void ZelGripConstrainToLinePiece::updateGeometry() {
    m_plane.reset();
    drawsCursorToPlane = drawsPlaneToGrip = true;
    drawsGripToBase = false;
    if (m_direction.isZeroLength())
        return;
    if (m_end)
        m_piece = std::make_unique<XoGeLineSeg3d>(m_start, *m_end);
    else
        m_piece = std::make_unique<XoGeRay3d>(m_start, m_direction);
    if (!m_planeNormal || m_planeNormal->isZeroLength() || m_planeNormal->isParallelTo(m_direction))
        return;
    // Removes the part of the normal that runs along the line. Direction (1,0,0) and normal
    // (1,0,1) give about (0,0,-0.71); the reversed sign describes the same plane.
    m_planeNormal = m_direction.crossProduct(m_direction.crossProduct(m_planeNormal->normal()));
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint(), *m_planeNormal);
}

bool ZelGripConstrainToLinePiece::isEnd(const XoGePoint3d& point) const {
    return point.isEqualTo(m_start) || (m_end && point.isEqualTo(*m_end));
}

ErrorStatus ZelGripConstrainToLinePiece::constrainPoint(XoGePoint3d& point) {
    if (!m_piece)
        updateGeometry();
    if (!m_piece)
        return ErrorStatus::InvalidInput;
    m_projectedCursor = ontoPlane(m_plane, rawPoint);
    m_piecePoint = m_piece->closestPoint(m_projectedCursor);
    m_linePoint = XoGeLine3d(m_start, m_direction).closestPoint(m_projectedCursor);
    // m_piecePoint keeps the end even when the grip goes back, because drawFeedback needs it. On a
    // segment from (0,0,0) to (10,0,0), a cursor projected to (12,3,0) gives the line point
    // (12,0,0) and the piece point (10,0,0); leavesEnd then sends the grip to its base point.
    const bool goesBack =
        (leavesStart && m_piecePoint.isEqualTo(m_start)) || (leavesEnd && m_end && m_piecePoint.isEqualTo(*m_end));
    point = goesBack ? grip->basePoint() : m_piecePoint;
    return ErrorStatus::Ok;
}

// The new normal is perpendicular to both the line and `to`: a line along X and a `to` along Y
// give Z. updateGeometry builds the plane from it.
void ZelGripConstrainToLinePiece::directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) {
    if (m_planeNormal && from.isCodirectionalTo(m_direction))
        m_planeNormal = m_direction.crossProduct(to);
}

ErrorStatus ZelGripConstrainToLinePiece::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    // Tests the stored point, not the grip's position, which may already be the base point again.
    beginLimitFeedback(stream, isEnd(m_piecePoint));
    if (drawsCursorToPlane)
        drawUnlessEqual(stream, rawPoint, m_projectedCursor);
    if (drawsPlaneToGrip) {
        stream->drawLineSegment(m_projectedCursor, m_linePoint);
        drawUnlessEqual(stream, m_linePoint, m_piecePoint);  // only if the cursor is beyond an end
    }
    if (drawsGripToBase)
        stream->drawLineSegment(m_piecePoint, grip->basePoint());
    return endFeedback(stream);
}

ZelGripConstrainToLineRay::ZelGripConstrainToLineRay(ZelGrip* grip, const XoGePoint3d& origin,
                                                     const XoGeVector3d& direction)
    : ZelGripConstrainToLinePiece(grip, origin, direction, {}, {}) {}
ZelGripConstrainToLineRay::ZelGripConstrainToLineRay(ZelGrip* grip, const XoGePoint3d& origin,
                                                     const XoGeVector3d& direction, const XoGeVector3d& planeNormal)
    : ZelGripConstrainToLinePiece(grip, origin, direction, {}, planeNormal) {}

// Direction and end both come from usableEnd, so they agree even if the given ends are equal.
ZelGripConstrainToLineSegment::ZelGripConstrainToLineSegment(ZelGrip* grip, const XoGePoint3d& start,
                                                             const XoGePoint3d& end)
    : ZelGripConstrainToLinePiece(grip, start, usableEnd(start, end) - start, usableEnd(start, end), {}) {}
ZelGripConstrainToLineSegment::ZelGripConstrainToLineSegment(ZelGrip* grip, const XoGePoint3d& start,
                                                             const XoGePoint3d& end, const XoGeVector3d& planeNormal)
    : ZelGripConstrainToLinePiece(grip, start, usableEnd(start, end) - start, usableEnd(start, end), planeNormal) {}

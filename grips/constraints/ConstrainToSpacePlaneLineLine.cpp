/*
 * Narrows free movement to a plane, a line and finally a point as coordinates are typed. setValue
 * passes each one through a virtual lock method to lockAxis, which makes the plane from the first
 * axis and lines in it from the others. constrainPoint then picks the narrowest lock that is set,
 * and drawFeedback shows the way from the cursor to the grip. The locks last until clearValues,
 * and m_planeAxis must not change while they are set, because the lines are numbered relative to
 * it.
 */
#include "grips/constraints/ConstrainToSpacePlaneLineLine.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToSpacePlaneLineLine, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToSpacePlaneLineLine::ZelGripConstrainToSpacePlaneLineLine(ZelGrip* grip, const XoGeVector3d& xAxis,
                                                                           const XoGeVector3d& yAxis,
                                                                           const XoGeVector3d& zAxis)
    : ZelGripConstraintCursorBased(grip), m_axes{xAxis.normal(), yAxis.normal(), zAxis.normal()} {
    for (size_t i = 0; i < m_axes.size(); ++i)
        m_basePlanes[i] = XoGePlane(grip->basePoint(), m_axes[i]);
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::gripDirections(XoGeVector3d& first, XoGeVector3d& second) {
    first = m_axes[0];
    second = m_axes[1];
    return ErrorStatus::Ok;
}

// ---- typed values ----

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::clearValues() {
    m_plane.reset();
    m_isPlaneLocked = false;
    m_lines[0] = m_lines[1] = {};
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::setValue(int32_t index, const XoGeVector3d& fromBasePoint) {
    switch (index) {
        case 0:
            return lockX(fromBasePoint);
        case 1:
            return lockY(fromBasePoint);
        case 2:
            return lockZ(fromBasePoint);
        default:
            return ErrorStatus::InvalidInput;
    }
}

// `fromBasePoint` is the grip's whole displacement, so lines that were locked before are locked again at the new place.
ErrorStatus ZelGripConstrainToSpacePlaneLineLine::lockAxis(int axis, const XoGeVector3d& fromBasePoint) {
    // Only the first typed axis chooses the plane. Typing it again moves the plane, while another
    // axis sets a line in it.
    if (!m_isPlaneLocked)
        m_planeAxis = axis;
    if (axis == m_planeAxis) {
        lockPlane(fromBasePoint);
        ErrorStatus status = ErrorStatus::Ok;
        // Locked lines lie in the plane that was just replaced, so they have to be rebuilt in the
        // new one.
        for (const int line : {0, 1}) {
            if (m_lines[line].isLocked)
                status = lockLine(line, fromBasePoint);
        }
        return status;
    }
    const bool isFramesSecond = axis == (m_planeAxis + 1) % 3;
    const int wanted = isFramesSecond ? 1 : 0, other = 1 - wanted;
    if (m_lines[other].isLocked)
        lockLine(other, fromBasePoint);
    return lockLine(wanted, fromBasePoint);
}

void ZelGripConstrainToSpacePlaneLineLine::lockPlane(const XoGeVector3d& fromBasePoint) {
    m_plane.reset();
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint() + frame(0) * fromBasePoint.dotProduct(frame(0)), frame(0));
    // Set even without a base point, so constrainToPlane reports InvalidInput instead of letting
    // the grip move freely.
    m_isPlaneLocked = true;
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::lockLine(int which, const XoGeVector3d& fromBasePoint) {
    const XoGeVector3d &along = frame(1 + which), &across = frame(2 - which);
    m_lines[which] = {};
    // An axis parallel to the plane's normal can't give a line in the plane.
    if (!m_plane || along.isParallelTo(frame(0)))
        return ErrorStatus::InvalidInput;
    const XoGeVector3d inPlane = fromBasePoint.orthoProject(frame(0));
    // With the base point at the origin, X locked at 5 and Y typed as 2, the plane's closest point
    // is (5, 0, 0). Adding 2 along Y gives a line through (5, 2, 0) along Z.
    m_lines[which].line.emplace(m_plane->closestPoint(grip->basePoint()) + across * inPlane.dotProduct(across), along);
    m_lines[which].isLocked = true;
    return ErrorStatus::Ok;
}

// ---- the point ----

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::constrainPoint(XoGePoint3d& point) {
    // The lines are tested before the plane, because the plane is locked as well whenever a line
    // is.
    if (m_lines[0].isLocked)
        return m_lines[1].isLocked ? constrainToIntersection(point) : constrainToFirstLine(point);
    if (m_lines[1].isLocked)
        return constrainToSecondLine(point);
    if (m_isPlaneLocked)
        return constrainToPlane(point);
    point = rawPoint;
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::constrainToPlane(XoGePoint3d& point) {
    if (!m_plane)
        return ErrorStatus::InvalidInput;
    point = m_plane->closestPoint(rawPoint);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::constrainToLine(int which, XoGePoint3d& point) const {
    if (!m_plane || !m_lines[which].line)
        return ErrorStatus::InvalidInput;
    point = m_lines[which].line->closestPoint(ontoPlane(m_plane, rawPoint));
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::constrainToIntersection(XoGePoint3d& point) {
    const auto &first = m_lines[0].line, &second = m_lines[1].line;
    // The cursor has no influence here. For perpendicular axes and typed values 5, 2 and 7, the
    // lines meet at that offset from the base point.
    return first && second && first->intersectWith(*second, point) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

// ---- feedback ----

ErrorStatus ZelGripConstrainToSpacePlaneLineLine::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginLimitFeedback(stream, false);
    const XoGePoint3d& current = grip->currentPoint();
    if (m_plane) {
        XoGePoint3d from = ontoPlane(m_plane, rawPoint);
        if (drawsCursorToPlane)
            drawUnlessEqual(stream, rawPoint, from);
        // With both lines locked, the path turns a corner on the second line before it reaches the
        // grip. With one line it goes there directly from the plane.
        if (m_lines[0].line && m_lines[1].line) {
            const XoGePoint3d corner = m_lines[1].line->closestPoint(from);
            drawUnlessEqual(stream, from, corner);
            from = corner;
        }
        if (m_lines[0].line || m_lines[1].line)
            drawUnlessEqual(stream, from, current);
    }
    if (drawsLegsToBase) {
        XoGePoint3d from = current;
        // Each step removes one coordinate. For perpendicular axes and a base point at the origin,
        // (5, 2, 7) leads to (5, 2, 0), (5, 0, 0) and then the base point.
        for (const size_t axis : {2, 1, 0}) {
            const XoGePoint3d corner = m_basePlanes[axis].closestPoint(from);
            drawUnlessEqual(stream, from, corner);
            from = corner;
        }
    }
    return endFeedback(stream);
}

/*
 * Moves a grip in a plane by two coordinates along given directions, each of which can be fixed by
 * a typed value. setValue locks lines through the displaced grip, and constrainPoint uses the
 * plane, one line or the meeting point of both, depending on the locks. The first coordinate locks
 * the second line and the second coordinate the first, which is easy to confuse when changing the
 * indices. drawFeedback works from the directions and positions, not from the locks.
 */
#include "grips/constraints/ConstrainToPlaneLineLine.h"

#include "base/display/StreamVolo.h"
#include "base/grip/EditDimension.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToPlaneLineLine, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToPlaneLineLine::ZelGripConstrainToPlaneLineLine(ZelGrip* grip, const XoGeVector3d& first,
                                                                 const XoGeVector3d& second, const XoGeVector3d& normal)
    : ZelGripConstraintCursorBased(grip), m_normal(normal), m_directions{first, second} {
    updateGeometry();
}

// Keeps the locked lines but sets the drawing switches back to their defaults.
void ZelGripConstrainToPlaneLineLine::updateGeometry() {
    if (m_normal.isZeroLength())
        m_normal = XoGeVector3d::kZAxis;
    m_plane.reset();
    drawsCursorToPlane = drawsPlaneToGrip = true;
    drawsLegsToBase = false;
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint(), m_normal);
}

// ---- typed values ----

ErrorStatus ZelGripConstrainToPlaneLineLine::clearValues() {
    // The directions remain, so the values can be typed again.
    m_lines[0] = m_lines[1] = {};
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineLine::lockLine(int which, const XoGeVector3d& fromBasePoint) {
    XoGeVector3d& direction = m_directions[which];
    m_lines[which] = {};
    // A direction along the normal has no extent in the plane. The line was already cleared above,
    // so a failure leaves it unlocked.
    if (direction.isZeroLength() || direction.isParallelTo(m_normal))
        return ErrorStatus::InvalidInput;
    // Changes the stored direction itself, but only its length, so locking again gives the same
    // line.
    direction = direction.normal();
    if (grip->hasBasePoint())
        m_lines[which].line.emplace(grip->basePoint() + fromBasePoint, direction);
    m_lines[which].isLocked = true;
    return ErrorStatus::Ok;
}

// `fromBasePoint` is the grip's whole displacement, so values that were locked before are locked again at the new
// place.
ErrorStatus ZelGripConstrainToPlaneLineLine::setValue(int32_t index, const XoGeVector3d& fromBasePoint) {
    // With directions X and Y, 5 typed for the first gives the displacement (5,0,0) and a line
    // along Y at x = 5 from the base point. If 3 then follows for the second, the displacement
    // (5,3,0) locks a line along X at y = 3 and places the other line through the same point, so
    // the two meet exactly at the displaced grip.
    switch (index) {
        case 0:
            if (m_lines[0].isLocked)
                lockLine(0, fromBasePoint);
            return lockLine(1, fromBasePoint);
        case 1: {
            const ErrorStatus status = lockLine(0, fromBasePoint);
            return m_lines[1].isLocked ? lockLine(1, fromBasePoint) : status;
        }
        default:
            return ErrorStatus::InvalidInput;
    }
}

// The displacement typed so far isn't needed: a shift along one direction is the same wherever the
// grip is now.
bool ZelGripConstrainToPlaneLineLine::offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d&,
                                                     XoGeVector3d& offset) {
    offset = {};
    const int32_t index = indexOfValue(handler);
    if (index != 0 && index != 1)
        return false;
    handler->dimension->displacementForValue(offset, value);
    return true;
}

// ---- the point ----

ErrorStatus ZelGripConstrainToPlaneLineLine::constrainPoint(XoGePoint3d& point) {
    // Must come first, because the test of a single line below is also true when both are locked.
    if (allValuesLocked())
        return constrainToIntersection(point);
    if (m_lines[0].isLocked)
        return constrainToFirstLine(point);
    return m_lines[1].isLocked ? constrainToSecondLine(point) : constrainUnlocked(point);
}

ErrorStatus ZelGripConstrainToPlaneLineLine::constrainUnlocked(XoGePoint3d& point) {
    if (!m_plane)
        updateGeometry();
    if (!m_plane)
        return ErrorStatus::InvalidInput;
    point = m_plane->closestPoint(rawPoint);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineLine::constrainToLine(int which, XoGePoint3d& point) const {
    if (!m_lines[which].line)
        return ErrorStatus::InvalidInput;
    // For a line along Y at x = 5, a cursor at (9,2,0) gives (5,2,0).
    point = m_lines[which].line->closestPoint(ontoPlane(m_plane, rawPoint));
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineLine::constrainToIntersection(XoGePoint3d& point) {
    const auto &first = m_lines[0].line, &second = m_lines[1].line;
    // Lines that are missing or don't intersect, such as those of parallel directions, give
    // InvalidInput.
    return first && second && first->intersectWith(*second, point) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

ErrorStatus ZelGripConstrainToPlaneLineLine::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginLimitFeedback(stream, false);
    const XoGePoint3d &base = grip->basePoint(), &current = grip->currentPoint();
    const XoGePoint3d onPlane = ontoPlane(m_plane, rawPoint);
    if (drawsCursorToPlane)
        drawUnlessEqual(stream, rawPoint, onPlane);
    if (drawsPlaneToGrip)
        stream->drawLineSegment(onPlane, current);
    if (drawsLegsToBase) {
        // The legs show the two coordinates. From the base point (0,0,0) with directions X and Y,
        // a grip at (5,3,0) has its corner at (5,0,0), and the second leg runs from there to the
        // base point. With directions that aren't perpendicular, the second leg can end elsewhere.
        const XoGePoint3d corner = XoGeLine3d(base, m_directions[0]).closestPoint(current);
        drawUnlessEqual(stream, current, corner);
        drawUnlessEqual(stream, corner, XoGeLine3d(base, m_directions[1]).closestPoint(corner));
    }
    return endFeedback(stream);
}

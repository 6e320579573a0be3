/*
 * Moves a grip in polar fashion about a centre, with the distance and the angle each open or fixed
 * by a typed value. offsetForValue turns a typed value into a displacement, and setValue takes the
 * whole displacement and locks a circle, a line or both. The two lock flags then select which
 * virtual method constrainPoint and drawFeedback call. clearValues drops the locks and returns to
 * the unlocked behaviour.
 */
#include "grips/constraints/ConstrainToPlaneLineCircle.h"

#include "base/display/StreamVolo.h"
#include "base/grip/EditDimension.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToPlaneLineCircle, ZelGripConstraintCursorBased, nullptr)

namespace {
// The numbers are the value indices that setValue and indexOfValue use, so they can't be changed
// here alone.
enum TypedValue : int32_t { kDistance = 0, kAngle = 1 };
}

ZelGripConstrainToPlaneLineCircle::ZelGripConstrainToPlaneLineCircle(ZelGrip* grip, const XoGePoint3d& center,
                                                                     const XoGeVector3d& normal, bool isFreeAtFirst)
    : ZelGripConstraintCursorBased(grip), m_center(center), m_normal(normal), m_isFreeAtFirst(isFreeAtFirst) {
    updateGeometry();
}

void ZelGripConstrainToPlaneLineCircle::updateGeometry() {
    if (m_normal.isZeroLength())
        m_normal = XoGeVector3d::kZAxis;
    m_plane.reset();
    drawsCursorToPlane = true;
    // The plane passes through the centre, not the base point; the base point is only the
    // condition for having a plane.
    if (grip->hasBasePoint())
        m_plane.emplace(m_center, m_normal);
}

// ---- typed values ----

ErrorStatus ZelGripConstrainToPlaneLineCircle::clearValues() {
    m_line.reset();
    m_circle.reset();
    m_isLineLocked = m_isCircleLocked = false;
    return ErrorStatus::Ok;
}

// The line runs from the centre towards the displaced grip. With the centre (0,0,0), base point
// (10,0,0) and displacement (-10,10,0), the grip would be at (0,10,0) and the direction is
// (0,1,0).
ErrorStatus ZelGripConstrainToPlaneLineCircle::lockLine(const XoGeVector3d& fromBasePoint) {
    m_line.reset();
    m_isLineLocked = false;
    const XoGeVector3d direction = grip->basePoint() + fromBasePoint - m_center;
    // A grip at the centre, or straight above it along the normal, defines no angle. The old lock
    // is already gone by then, so a failure leaves the line unlocked.
    if (direction.isZeroLength() || direction.isParallelTo(m_normal))
        return ErrorStatus::InvalidInput;
    m_lineDirection = direction.normal();
    if (grip->hasBasePoint())
        m_line.emplace(m_center, m_lineDirection);
    // The lock holds even without a line; constrainToLine then returns InvalidInput.
    m_isLineLocked = true;
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineCircle::lockCircle(const XoGeVector3d& fromBasePoint) {
    m_circle.reset();
    m_isCircleLocked = false;
    if (grip->hasBasePoint()) {
        const double radius = m_center.distanceTo(grip->basePoint() + fromBasePoint);
        // A circle this small would be a point within tolerance, so the distance stays unlocked.
        if (radius <= XoGeContext::gTol.equalPoint)
            return ErrorStatus::InvalidInput;
        m_circle.emplace(m_center, m_normal, radius);
    }
    m_isCircleLocked = true;
    return ErrorStatus::Ok;
}

// `fromBasePoint` is the grip's whole displacement, so values that were locked before are locked again at the new
// place.
ErrorStatus ZelGripConstrainToPlaneLineCircle::setValue(int32_t index, const XoGeVector3d& fromBasePoint) {
    switch (index) {
        case kDistance:
            // The circle and the line must both follow the same displacement. If the angle put the
            // grip at (0,10,0) and a distance adds 5, the base point (10,0,0) and the displacement
            // (-10,15,0) give the direction (0,1,0) and the radius 15.
            if (m_isLineLocked)
                lockLine(fromBasePoint);
            return lockCircle(fromBasePoint);
        case kAngle: {
            const ErrorStatus status = lockLine(fromBasePoint);
            return m_isCircleLocked ? lockCircle(fromBasePoint) : status;
        }
        default:
            return ErrorStatus::InvalidInput;
    }
}

bool ZelGripConstrainToPlaneLineCircle::offsetForValue(ZelGripDimSetValue* handler, double value,
                                                       const XoGeVector3d& typedSoFar, XoGeVector3d& offset) {
    offset = {};
    const int32_t index = indexOfValue(handler);
    if (index != kDistance && index != kAngle)
        return false;
    // The dimension knows nothing of values typed earlier, so its offset is measured from the base
    // point and has to be adapted below.
    handler->dimension->displacementForValue(offset, value);
    const XoGeVector3d base = grip->basePoint() - m_center, now = base + typedSoFar;
    // Without an earlier displacement there is nothing to adapt, and the result is true only for a
    // distance.
    if (typedSoFar.isZeroLength())
        return index == kDistance;
    // A distance offset is turned to the direction that the grip has now. For a base vector
    // (10,0,0) and a present one (0,10,0), the offset (5,0,0) becomes (0,5,0).
    if (index == kDistance)
        offset = offset.rotateBy(shortTurn(base, now, m_normal), m_normal);
    else
        offset = now.rotateBy(shortTurn(base, base + offset, m_normal), m_normal) - now;
    return true;
}

// ---- the point ----

ErrorStatus ZelGripConstrainToPlaneLineCircle::constrainPoint(XoGePoint3d& point) {
    // Locked values take precedence over m_isFreeAtFirst, which matters only while neither is
    // locked.
    if (m_isLineLocked)
        return m_isCircleLocked ? constrainToIntersection(point) : constrainToLine(point);
    if (m_isCircleLocked)
        return constrainToCircle(point);
    if (!m_isFreeAtFirst)
        return constrainUnlocked(point);
    point = rawPoint;
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineCircle::constrainUnlocked(XoGePoint3d& point) {
    if (!m_plane)
        updateGeometry();
    if (!m_plane)
        return ErrorStatus::InvalidInput;
    point = m_plane->closestPoint(rawPoint);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineCircle::constrainToLine(XoGePoint3d& point) {
    if (!m_line)
        return ErrorStatus::InvalidInput;
    point = m_line->closestPoint(ontoPlane(m_plane, rawPoint));
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineCircle::constrainToCircle(XoGePoint3d& point) {
    if (!m_circle)
        return ErrorStatus::InvalidInput;
    // With the centre (0,0,0), radius 5 and normal Z, a cursor at (6,8,3) is first projected to
    // (6,8,0) and then gives (3,4,0).
    point = m_circle->closestPoint(ontoPlane(m_plane, rawPoint));
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlaneLineCircle::constrainToIntersection(XoGePoint3d& point) {
    if (!m_line || !m_circle)
        return ErrorStatus::InvalidInput;
    // A line through the centre meets the circle on both sides. Going out along m_lineDirection
    // picks the side of the typed angle, whatever the cursor does.
    const XoGePoint3d meeting = m_center + m_lineDirection * m_circle->radius();
    if (!m_circle->isOn(meeting))
        return ErrorStatus::InvalidInput;  // the line leaves the plane
    point = meeting;
    return ErrorStatus::Ok;
}

// ---- feedback ----

ErrorStatus ZelGripConstrainToPlaneLineCircle::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    if (m_isLineLocked)
        return m_isCircleLocked ? drawBothLocked(stream) : drawLineLocked(stream);
    return m_isCircleLocked ? drawCircleLocked(stream) : drawUnlocked(stream);
}

// The locked line ends at the centre.
ErrorStatus ZelGripConstrainToPlaneLineCircle::drawLineLocked(ZelStreamVolo* stream) {
    return drawLines(stream, grip->currentPoint().isEqualTo(m_center));
}

// Shared by all the default drawing methods; only the limit flag differs between them.
ErrorStatus ZelGripConstrainToPlaneLineCircle::drawLines(ZelStreamVolo* stream, bool isAtLimit) {
    beginLimitFeedback(stream, isAtLimit);
    const XoGePoint3d onPlane = ontoPlane(m_plane, rawPoint);
    if (drawsCursorToPlane && isOff(m_plane, rawPoint))
        stream->drawLineSegment(rawPoint, onPlane);
    if (drawsPlaneToGrip)
        stream->drawLineSegment(onPlane, grip->currentPoint());
    drawPolarLines(stream);
    return endFeedback(stream);
}

// Draws the arc from the direction of the base point to that of the grip, at the larger of the two radii, and the line
// that extends the smaller radius to it.
void ZelGripConstrainToPlaneLineCircle::drawPolarLines(ZelStreamVolo* stream) const {
    const XoGePoint3d &base = grip->basePoint(), &current = grip->currentPoint();
    const XoGeVector3d toBase = base - m_center, toCurrent = current - m_center;
    // A point at the centre has no direction, so neither the arc nor the extension can be built.
    if (toBase.isZeroLength() || toCurrent.isZeroLength())
        return;
    // If the base point is at radius 10 and the grip at 15, the arc has radius 15 and the
    // extension runs from the base point out to the arc.
    const double radius = std::max(toBase.length(), toCurrent.length());
    const XoGePoint3d baseOnArc = m_center + toBase.normal() * radius;
    const XoGePoint3d currentOnArc = m_center + toCurrent.normal() * radius;
    if (drawsSweep)
        ::drawSweep(stream, m_center, baseOnArc, currentOnArc, m_normal);
    if (drawsRadiusChange && !current.isEqualTo(base)) {
        const bool isShorter = toBase.length() > toCurrent.length();
        stream->drawLineSegment(isShorter ? current : base, isShorter ? currentOnArc : baseOnArc);
    }
}

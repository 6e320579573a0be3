/*
 * Slides a grip along a ray by carrying the cursor's distance from the centre over to it.
 * updateGeometry brings the vectors to unit length and lays a plane through the base point;
 * constrainPoint and drawFeedback project the cursor onto that plane before they measure. An empty
 * m_plane also marks unusable input: constrainPoint then rebuilds once before it gives up.
 */
#include "grips/constraints/ConstrainToRadialRay.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToRadialRay, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToRadialRay::ZelGripConstrainToRadialRay(ZelGrip* grip, const XoGePoint3d& center,
                                                         const XoGeVector3d& direction, const XoGeVector3d& normal)
    : ZelGripConstraintCursorBased(grip), m_center(center), m_direction(direction), m_normal(normal) {
    updateGeometry();
}

void ZelGripConstrainToRadialRay::updateGeometry() {
    m_plane.reset();
    // This happens on every call, so an owner that wants parts of the feedback off must set them
    // afterwards.
    drawsCursorToPlane = drawsCenterToBase = drawsBaseToGrip = drawsCenterToRing = drawsRingToCursor = drawsGripSweep =
        drawsBaseSweep = true;
    if (m_normal.isZeroLength() || m_direction.isZeroLength() || m_normal.isParallelTo(m_direction))
        return;
    m_normal = m_normal.normal();
    m_direction = m_direction.normal();
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint(), m_normal);
}

ErrorStatus ZelGripConstrainToRadialRay::constrainPoint(XoGePoint3d& point) {
    // If the grip had no base point at construction, the plane can still be made here.
    if (!m_plane)
        updateGeometry();
    if (!m_plane)
        return ErrorStatus::InvalidInput;
    // With the centre at the origin, the ray along X and the cursor at (-3, 4, 0), the distance is
    // 5 and the grip goes to (5, 0, 0). A distance isn't negative, so the grip can't pass behind
    // the centre.
    point = m_center + m_direction * ontoPlane(m_plane, rawPoint).distanceTo(m_center);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToRadialRay::drawFeedback(ZelStreamVolo* stream) {
    const auto isSame = [](const XoGePoint3d& first, const XoGePoint3d& second) {
        return first.distanceTo(second) <= 100 * XoGeContext::gTol.at(second).equalPoint;
    };
    const XoGePoint3d &base = grip->basePoint(), &current = grip->currentPoint();
    if (isSame(rawPoint, base))
        return ErrorStatus::Ok;
    const auto draw = [&](bool isWanted, const XoGePoint3d& from, const XoGePoint3d& to) {
        if (isWanted && !isSame(from, to))
            stream->drawLineSegment(from, to);
    };
    beginFeedback(stream, false);
    const XoGePoint3d cursor = ontoPlane(m_plane, rawPoint);
    // For a centre at the origin, a base point 2 away from it and a cursor at (3, 4, 0), this is
    // (1.2, 1.6, 0). A cursor at the centre gives no direction to normalize.
    const XoGePoint3d ring =
        isSame(cursor, m_center) ? m_center : m_center + (cursor - m_center).normal() * base.distanceTo(m_center);
    if (drawsCursorToPlane && isOff(m_plane, rawPoint))
        stream->drawLineSegment(rawPoint, cursor);
    draw(drawsCenterToBase, m_center, base);
    draw(drawsBaseToGrip, base, current);
    draw(drawsCenterToRing, m_center, ring);
    draw(drawsRingToCursor, ring, cursor);
    if (drawsGripSweep && !isSame(cursor, current) && !isSame(current, m_center))
        drawSweep(stream, m_center, current, cursor, m_normal);
    if (drawsBaseSweep && !isSame(ring, base) && !isSame(ring, m_center))
        drawSweep(stream, m_center, base, ring, m_normal);
    return endFeedback(stream);
}

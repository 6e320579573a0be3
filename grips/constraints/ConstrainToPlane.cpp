/*
 * Projects the cursor onto a plane through the grip's base point, either perpendicularly or along
 * a chosen direction. The plane can exist only once the grip has a base point, so updateGeometry
 * tries to build it at construction and constrainPoint tries again if it is still missing.
 * drawFeedback then connects the cursor, the grip and the base point.
 */
#include "grips/constraints/ConstrainToPlane.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToPlane, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToPlane::ZelGripConstrainToPlane(ZelGrip* grip, const XoGeVector3d& normal)
    : ZelGripConstraintCursorBased(grip), m_normal(normal) {
    updateGeometry();
}
// Parallel vectors have a zero cross product, so they end up with the Z axis as normal.
ZelGripConstrainToPlane::ZelGripConstrainToPlane(ZelGrip* grip, const XoGeVector3d& first, const XoGeVector3d& second)
    : ZelGripConstrainToPlane(grip, first.crossProduct(second)) {}

void ZelGripConstrainToPlane::updateGeometry() {
    if (m_normal.isZeroLength())
        m_normal = XoGeVector3d::kZAxis;
    m_plane.reset();
    drawsCursorToGrip = drawsGripToBase = true;
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint(), m_normal);
}

void ZelGripConstrainToPlane::getCoordSystem(XoGePoint3d& origin, XoGeVector3d& first, XoGeVector3d& second) const {
    if (m_plane)
        m_plane->getCoordSystem(origin, first, second);
}

ErrorStatus ZelGripConstrainToPlane::constrainPoint(XoGePoint3d& point) {
    // This second attempt also sets the drawing switches back to true.
    if (!m_plane)
        updateGeometry();
    if (!m_plane)
        return ErrorStatus::InvalidInput;
    // With the plane z = 0 and the cursor at (1,2,5), the perpendicular result is (1,2,0), while
    // the projection direction (1,0,1) gives (-4,2,0).
    point = m_projectionDirection.isZeroLength() ? m_plane->closestPoint(rawPoint)
                                                 : rawPoint.project(*m_plane, m_projectionDirection);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPlane::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginFeedback(stream, false);
    // A cursor in the plane already coincides with the grip, so there is nothing to connect.
    if (drawsCursorToGrip && isOff(m_plane, rawPoint))
        stream->drawLineSegment(rawPoint, grip->currentPoint());
    if (drawsGripToBase)
        stream->drawLineSegment(grip->currentPoint(), grip->basePoint());
    return endFeedback(stream);
}

#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Plane.h"

// Keeps a dragged grip in the plane through its base point.
class ZelGripConstrainToPlane : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToPlane)

public:
    ZelGripConstrainToPlane(ZelGrip* grip, const XoGeVector3d& normal);  // zero means the Z axis
    // Two vectors in the plane.
    ZelGripConstrainToPlane(ZelGrip* grip, const XoGeVector3d& first, const XoGeVector3d& second);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    bool coversPlane() const override { return true; }
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();
    // Leaves the arguments unchanged if there is no plane.
    void getCoordSystem(XoGePoint3d& origin, XoGeVector3d& first, XoGeVector3d& second) const;

    // The direction in which the cursor is projected onto the plane; zero means perpendicular to it.
    const XoGeVector3d& projectionDirection() const { return m_projectionDirection; }
    void setProjectionDirection(const XoGeVector3d& direction) { m_projectionDirection = direction; }

    bool drawsCursorToGrip = true, drawsGripToBase = true;

protected:
    const std::optional<XoGePlane>& plane() const { return m_plane; }  // empty while the grip has no base point
    XoGeVector3d planeNormal() const { return m_normal.normal(); }

private:
    XoGeVector3d m_normal, m_projectionDirection;
    std::optional<XoGePlane> m_plane;
};

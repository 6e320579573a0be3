#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Keeps a dragged grip on the infinite line through its base point.
class ZelGripConstrainToLine : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToLine)

public:
    // Any length will do; a zero direction means the X axis.
    ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction);
    // The cursor is first projected onto the plane through the base point. A zero normal means one perpendicular to the
    // line.
    ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction, const XoGeVector3d& planeNormal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    // The direction in which the cursor is projected onto the plane; zero means perpendicular to it.
    const XoGeVector3d& projectionDirection() const { return m_projectionDirection; }
    void setProjectionDirection(const XoGeVector3d& direction) { m_projectionDirection = direction; }

    bool drawsCursorToPlane = true, drawsPlaneToGrip = true, drawsGripToBase = true;

private:
    XoGeVector3d m_direction, m_projectionDirection;
    std::optional<XoGeVector3d> m_planeNormal;
    std::optional<XoGeLine3d> m_line;
    std::optional<XoGePlane> m_plane;
};

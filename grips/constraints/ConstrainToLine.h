#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Keeps a dragged grip on the endless line through its base point.
class ZelGripConstrainToLine : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToLine)

public:
    // Any length will do; a zero direction means the X axis.
    ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction);
    // The cursor counts where it meets the plane through the base point. A zero normal means one across the line.
    ZelGripConstrainToLine(ZelGrip* grip, const XoGeVector3d& direction, const XoGeVector3d& planeNormal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    // Along which the cursor reaches the plane; zero: the shortest way.
    const XoGeVector3d& projectionDirection() const { return m_projectionDirection; }
    void setProjectionDirection(const XoGeVector3d& direction) { m_projectionDirection = direction; }

    bool drawsCursorToPlane = true, drawsPlaneToGrip = true, drawsGripToBase = true;

private:
    XoGeVector3d m_direction, m_projectionDirection;
    std::optional<XoGeVector3d> m_planeNormal;
    std::optional<XoGeLine3d> m_line;
    std::optional<XoGePlane> m_plane;
};

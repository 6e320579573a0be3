// Constraints to a circle, or to an arc.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Keeps a dragged grip on the circle about the centre through its base point.
class ZelGripConstrainToCircle : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToCircle)

public:
    // If the centre equals the base point, it is moved to the world's origin or, if it already is there, one unit along
    // X. A zero normal means the Z axis. Draws no feedback lines until `init` is called or the owner switches some on.
    ZelGripConstrainToCircle(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    // Returns the grip's directions, rotated with it about the centre. DegenerateGeometry if the grip is at the centre.
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    virtual void updateGeometry();
    void init();  // resets the circle, and switches on all lines except the sweep

    bool drawsSweep = false, drawsCenterToGrip = false, drawsPlaneToGrip = false, drawsCursorToPlane = false;

protected:
    XoGePoint3d m_center;
    XoGeVector3d m_normal;
    std::optional<XoGeCircArc3d> m_circle;
};

// Keeps a dragged grip on the arc through three points. Collinear points give a full circle through the base point.
class ZelGripConstrainToCircleSegment : public ZelGripConstrainToCircle {
    XO_CLASS(ZelGripConstrainToCircleSegment)

public:
    ZelGripConstrainToCircleSegment(ZelGrip* grip, const XoGePoint3d& start, const XoGePoint3d& middle,
                                    const XoGePoint3d& end);
    void updateGeometry() override;

private:
    XoGeCircArc3d m_arc;
};

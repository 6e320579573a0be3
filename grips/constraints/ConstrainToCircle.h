// Constraints to a circle, or to an arc.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Keeps a dragged grip on the circle about the centre through its base point.
class ZelGripConstrainToCircle : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToCircle)

public:
    // A centre on the base point is moved to the world's origin, or from there one unit along X. A zero normal means
    // the Z axis. Draws no feedback lines until `init` or the owner wants some.
    ZelGripConstrainToCircle(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    // The grip's own, turned about the centre. DegenerateGeometry for a grip on the centre.
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    virtual void updateGeometry();
    void init();  // forgets the circle, and draws all lines but the sweep

    bool drawsSweep = false, drawsCenterToGrip = false, drawsPlaneToGrip = false, drawsCursorToPlane = false;

protected:
    XoGePoint3d m_center;
    XoGeVector3d m_normal;
    std::optional<XoGeCircArc3d> m_circle;
};

// Keeps it on the arc through three points. Collinear points give a full circle through the base point.
class ZelGripConstrainToCircleSegment : public ZelGripConstrainToCircle {
    XO_CLASS(ZelGripConstrainToCircleSegment)

public:
    ZelGripConstrainToCircleSegment(ZelGrip* grip, const XoGePoint3d& start, const XoGePoint3d& middle,
                                    const XoGePoint3d& end);
    void updateGeometry() override;

private:
    XoGeCircArc3d m_arc;
};

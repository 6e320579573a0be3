// Called only by other modules.
#pragma once

#include "grips/constraints/ConstrainToPlane.h"

// A plane constraint with a pivot. The grip's directions turn by the angle that the drag sweeps about the pivot.
class ZelGripConstrainLinearCurvesToPlane : public ZelGripConstrainToPlane {
    XO_CLASS(ZelGripConstrainLinearCurvesToPlane)

public:
    // This form draws the swept angle.
    ZelGripConstrainLinearCurvesToPlane(ZelGrip* grip, const XoGeVector3d& normal, const XoGePoint3d& pivot);
    // This form takes two vectors within the plane, and does not draw the angle.
    ZelGripConstrainLinearCurvesToPlane(ZelGrip* grip, const XoGeVector3d& first, const XoGeVector3d& second,
                                        const XoGePoint3d& pivot);

    // Returns DegenerateGeometry if the grip or its base point is at the pivot.
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;

    // The arc runs the short way at the larger of the two radii, and the line extends the smaller radius up to it. Half
    // a turn runs counter-clockwise from the base point, seen against the normal.
    bool drawArc = false, drawRadiusLines = false;

private:
    void drawAngle(ZelStreamVolo& stream) const;

    XoGePoint3d m_pivot;
};

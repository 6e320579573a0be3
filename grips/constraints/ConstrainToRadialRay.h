#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Plane.h"

// Keeps a dragged grip on a ray, at the cursor's distance from the centre. So the user can drag a radius from any side.
class ZelGripConstrainToRadialRay : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToRadialRay)

public:
    // If the direction or the normal is zero, or both are parallel, constrainPoint returns InvalidInput.
    ZelGripConstrainToRadialRay(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& direction,
                                const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    // "Ring" is the point in the direction of the cursor that is as far from the centre as the base point.
    bool drawsCursorToPlane = true, drawsCenterToBase = true, drawsBaseToGrip = true, drawsCenterToRing = true,
         drawsRingToCursor = true, drawsGripSweep = true, drawsBaseSweep = true;

private:
    XoGePoint3d m_center;
    XoGeVector3d m_direction, m_normal;
    std::optional<XoGePlane> m_plane;
};

#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Plane.h"

// Keeps a dragged grip on a ray, as far from the centre as the cursor is, whatever its direction. So a radius can be
// dragged from any side.
class ZelGripConstrainToRadialRay : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToRadialRay)

public:
    // constrainPoint answers InvalidInput when direction or normal are zero, or parallel.
    ZelGripConstrainToRadialRay(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& direction,
                                const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    // `ring`: the place at the base point's distance, in the direction of the cursor.
    bool drawsCursorToPlane = true, drawsCenterToBase = true, drawsBaseToGrip = true, drawsCenterToRing = true,
         drawsRingToCursor = true, drawsGripSweep = true, drawsBaseSweep = true;

private:
    XoGePoint3d m_center;
    XoGeVector3d m_direction, m_normal;
    std::optional<XoGePlane> m_plane;
};

/*
 * Follows the line of sight through a click to a frame's XY plane.
 */
#include "util/view/ClickInPlane.h"

#include "util/view/Coordinates.h"

XoGePoint2d Zelu::clickInPlane(const XoGePoint3d& click, const XoGeMatrix3d& frameToWorld) {
    constexpr double kEdgeOn = 1e-6;
    const XoGeMatrix3d toFrame = frameToWorld.inverse();
    const XoGePoint3d point = toFrame * click;
    const XoGeVector3d sight = toFrame * viewDirection();
    if (std::abs(sight.z) <= kEdgeOn * sight.length())
        return point.convert2d();
    // Point (2, 0, 4) with sight (1, 0, 2) goes back two sights, to (0, 0).
    return (point - sight * (point.z / sight.z)).convert2d();
}

#include "host/ed/input/GivenMove.h"

XoGePoint3d XoEdGivenMove::onto(const XoGePlane& plane, bool keepsToPlane) const {
    XoGePoint3d place = XoGePoint3d() + offset;
    if (isInSpace && !keepsToPlane)
        return place;
    const bool isEdgeOn = along && along->isPerpendicularTo(plane.normal());
    if (along && !isEdgeOn)
        return place.project(plane, *along);
    if (isEdgeOn && !isInSpace)  // The view doesn't show how far away the place is, so it stays as far as the origin.
        place -= *along * ((place - plane.origin()).dotProduct(*along) / along->lengthSqrd());
    return plane.closestPoint(place);
}

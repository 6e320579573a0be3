// How far the user has moved something, before it is brought onto the plane in which it moves. So things that are moved
// together each keep to their own plane, and it doesn't matter which of them the user holds.
#pragma once

#include <optional>

#include "host/ge/Plane.h"

struct XoEdGivenMove {
    XoGeVector3d offset;
    // The direction in which the place is brought onto a plane: that of the view for the cursor, and that of the UCS's
    // Z axis for a typed x,y. None for the nearest point.
    std::optional<XoGeVector3d> along;
    bool isInSpace = false;  // The place has a height of its own, so only what keeps to a plane is brought onto it.

    XoGeVector3d inPlane(const XoGeVector3d& normal, bool keepsToPlane) const {
        return onto(XoGePlane({}, normal), keepsToPlane).asVector();
    }
    // Takes the offset as a place in the world, which something reaches that started at the origin of the plane.
    XoGePoint3d onto(const XoGePlane& plane, bool keepsToPlane) const;
};

// Helper functions that the constraints share.
#pragma once

#include <optional>

#include "host/ge/Plane.h"

class ZelStreamVolo;

namespace ZelGripGeometry {

// Projects a point onto a plane. Returns the point itself if there is no plane.
XoGePoint3d ontoPlane(const std::optional<XoGePlane>& plane, const XoGePoint3d& point);
bool isOff(const std::optional<XoGePlane>& plane, const XoGePoint3d& point);  // false without a plane

// Returns the smaller angle from one direction to the other about the normal: greater than minus half a turn, at most
// half a turn.
double shortTurn(const XoGeVector3d& from, const XoGeVector3d& to, const XoGeVector3d& normal);
// Draws the arc for that angle, unless it is close to zero.
void drawSweep(ZelStreamVolo* stream, const XoGePoint3d& center, const XoGePoint3d& from, const XoGePoint3d& to,
               const XoGeVector3d& normal);

void drawUnlessEqual(ZelStreamVolo* stream, const XoGePoint3d& from, const XoGePoint3d& to);

}  // namespace ZelGripGeometry

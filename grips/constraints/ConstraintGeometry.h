// Small steps that the constraints share.
#pragma once

#include <optional>

#include "host/ge/Plane.h"

class ZelStreamVolo;

namespace ZelGripGeometry {

// Where a point meets a plane; the point itself when there is none or when it lies there already.
XoGePoint3d ontoPlane(const std::optional<XoGePlane>& plane, const XoGePoint3d& point);
bool isOff(const std::optional<XoGePlane>& plane, const XoGePoint3d& point);  // false without a plane

// Each coordinate for itself.
bool isSamePlace(const XoGePoint3d& first, const XoGePoint3d& second, double tolerance = XoGeContext::gTol.equalPoint);

// The short way from one direction to the other: above minus half a turn, up to half a turn about the normal.
double shortTurn(const XoGeVector3d& from, const XoGeVector3d& to, const XoGeVector3d& normal);
// An arc that goes this way; nothing when there is hardly any.
void drawSweep(ZelStreamVolo* stream, const XoGePoint3d& center, const XoGePoint3d& from, const XoGePoint3d& to,
               const XoGeVector3d& normal);

void drawUnlessEqual(ZelStreamVolo* stream, const XoGePoint3d& from, const XoGePoint3d& to);

}  // namespace ZelGripGeometry

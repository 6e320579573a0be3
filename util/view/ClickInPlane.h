#pragma once

#include "host/ge/Matrix3d.h"

namespace Zelu {

// Returns the point of the frame's XY plane that the user sees at `click`, in the frame's coordinates. If the plane is
// seen edge-on, the click is projected along the plane's normal instead.
XoGePoint2d clickInPlane(const XoGePoint3d& click, const XoGeMatrix3d& frameToWorld);

}  // namespace Zelu

// Curves of a drawing as the segments that a plane sees.
#pragma once

#include <vector>

#include "base/geometry/Segment.h"

class XoDbCurve;

namespace Zel {

// The frame in which flat entities keep their points: its axes belong to the normal alone, its origin lies on the plane
// straight above that of the world. So in the world plane these are world coordinates.
XoGeMatrix3d entityFrame(const XoGePlane& plane);

// Each segment starts where the one before it ends. A full circle gives two.
std::vector<ZelGeSegment> segmentsInPlane(const XoGeCurve3d& curve, const XoGeMatrix3d& worldToPlane);

}  // namespace Zel

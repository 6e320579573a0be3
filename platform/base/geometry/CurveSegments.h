// Converts the curves of a drawing to segments in a plane.
#pragma once

#include <vector>

#include "base/geometry/Segment.h"

class XoDbCurve;

namespace Zel {

// Returns the coordinate system in which plane entities store their points. Its axes depend only on the plane's normal,
// and its origin is the world origin projected onto the plane.
XoGeMatrix3d entityFrame(const XoGePlane& plane);

// Returns a chain of segments, each of which starts where the previous one ends. A full circle becomes two segments.
std::vector<ZelGeSegment> segmentsInPlane(const XoGeCurve3d& curve, const XoGeMatrix3d& worldToPlane);

}  // namespace Zel

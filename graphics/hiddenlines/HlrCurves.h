// The segments that hidden-line removal leaves, and the clean-up of those that overlap.
#pragma once

#include <cstdint>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// x and y lie in the picture; z is the depth, smaller for nearer points.
struct ZelHlrCurve {
    XoGePoint3d start, end;
    int32_t tag = 0;  // of the primitive that it came from
    bool isHidden = false;
};

namespace Zel {

// Returns curves that cover the same points of the picture, each only once. Of two that overlap, the visible one stays,
// else the nearer one. At equal depth the one that contains the other stays, else the later one. Of two with the same
// ends the earlier one stays. A curve that passes through a longer one in depth is kept beside it.
std::vector<ZelHlrCurve> withoutOverlaps(const std::vector<ZelHlrCurve>& curves, double tolerance);

}  // namespace Zel

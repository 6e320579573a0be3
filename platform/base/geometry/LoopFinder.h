#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Profile.h"

namespace Zel {

// Chains segments, given in any order and direction, end to end into rings; open chains are left out.
std::unique_ptr<ZelGeProfile> profileFromCurves(const std::vector<ZelGeSegment>& curves);

// All areas that linework encloses: first the outline of everything, as one profile, then every face, each with its
// islands as holes. Curves may cross, and may be there twice. A dead end is joined to the nearest other end within
// `gap`, else to the nearest other curve, shortest gaps first. Nothing closed: an empty list.
std::vector<std::unique_ptr<ZelGeProfile>> findLoops(const std::vector<ZelGeSegment>& curves, double gap);

}  // namespace Zel

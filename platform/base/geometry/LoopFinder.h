#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Profile.h"

namespace Zel {

// Finds the areas that linework encloses. The first profile returned is the outline of all of them; the others are the
// single areas, with islands as holes. The list is empty if nothing is enclosed. Curves can cross, and duplicates are
// ignored. Gaps up to the length `gap` are closed: an open end is joined to the nearest open end, or else to the
// nearest curve, starting with the shortest gaps.
std::vector<std::unique_ptr<ZelGeProfile>> findLoops(const std::vector<ZelGeSegment>& curves, double gap);

}  // namespace Zel

#pragma once

#include <vector>

#include "base/geometry/Profile.h"

namespace Zel {

// Unites any number of areas in near-linear time, however deeply they overlap. Returns `empty` if there are none.
XoGeOutcome uniteAll(std::vector<ZelGeProfile> areas, ZelGeProfile& all);

}  // namespace Zel

#pragma once

#include <vector>

#include "base/geometry/Profile.h"

namespace Zel {

// Unites any number of areas. The time is nearly linear, even if many areas overlap. Returns `empty` if there are none.
XoGeOutcome uniteAll(std::vector<ZelGeProfile> areas, ZelGeProfile& all);

}  // namespace Zel

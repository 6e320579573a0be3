// Changes to the rings of a profile. Each returns the changed copy, with the same insertion point; the caller checks
// whether it is valid. New rings must run counter-clockwise, and get `ringValue` if it is given.
//
// `tol` is how far a ring may be off because of rounding: what is that close together touches.
#pragma once

#include <optional>

#include "base/geometry/Profile.h"

namespace ZelRingEdits {

bool crossesAnyRing(const ZelGeProfile& profile, const ZelGeRing& ring, const XoGeTol& tol);
bool holdsHole(const ZelGeProfile& profile, int ringIndex);  // false for a ring that is itself a hole

// The union with the ring's area, or the difference. The result has no rings if nothing is left.
ZelGeProfile joinOrSubtractRing(const ZelGeProfile& profile, bool joins, const ZelGeRing& ring,
                                std::optional<int> ringValue, const XoGeTol& tol);
// The ring becomes a hole if it lies inside an outer ring, and otherwise another outer ring.
ZelGeProfile addRingToProfile(const ZelGeProfile& profile, ZelGeRing ring, std::optional<int> ringValue);
// The new ring takes the place and the direction of the old one.
ZelGeProfile replaceRing(const ZelGeProfile& profile, int ringIndex, ZelGeRing ring, std::optional<int> ringValue);

}  // namespace ZelRingEdits

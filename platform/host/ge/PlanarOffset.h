#pragma once

#include "host/ge/PlanarArrangement.h"

// Moves each edge of a ring sideways by its own distance, above 0 to the right of travel: that makes a
// counter-clockwise ring larger and a hole smaller. Neighbours stretch or shrink to meet the moved edge. Edges that
// shrink to nothing vanish, and the ring may fall into several, which run the way of the given one; holes that close
// between its parts come last and run the other way. `empty`: nothing was left of it.
XoGeOutcome offsetRing2d(const XoGeRing2d& ring, const std::vector<double>& distances, std::vector<XoGeRing2d>& rings,
                         double tol = XoGeContext::gTol.equalPoint);

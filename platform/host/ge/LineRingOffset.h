// Offsets a long ring of lines in O(n log n), provided that the ring does not run into itself.
#pragma once

#include <optional>

#include "host/ge/PlanarEdge.h"

// A ring of lines as it moves: by edge, the direction in which it runs, and how far it moves to its right. The
// direction is given because that of an edge that has nearly vanished would be inaccurate.
struct XoGeLineMotion {
    XoGeVector2d direction;
    double distance = 0;
};

// Moves each edge and leaves out the edges that vanish on the way. Returns nothing if two parallel edges meet or fewer
// than three edges are left. The caller must check that the result is simple. `collapses` receives the number of
// moments at which edges vanish.
std::optional<XoGeRing2d> xogeOffsetLineRing(const XoGeRing2d& ring, const std::vector<XoGeLineMotion>& motions,
                                             int* collapses = nullptr);

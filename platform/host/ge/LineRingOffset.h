// Offsets a long ring of lines in O(n log n), provided that the ring does not run into itself.
#pragma once

#include <optional>

#include "host/ge/PlanarEdge.h"

// Moves each edge to its right by `distances[edge.marks]` and leaves out the edges that vanish on the way. Returns
// nothing if two parallel edges meet or fewer than three edges are left. The caller must check that the result is
// simple.
std::optional<XoGeRing2d> xogeOffsetLineRing(const XoGeRing2d& ring, const std::vector<double>& distances);

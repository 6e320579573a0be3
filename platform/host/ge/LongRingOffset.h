// Offsets a long ring in O(n log n), provided that the ring does not run into itself.
#pragma once

#include <optional>

#include "host/ge/PlanarEdge.h"

// How far an edge moves to its right, and the direction of a line or the centre of an arc. They are given because those
// of an edge that has nearly vanished would be inaccurate.
struct XoGeEdgeMotion {
    double distance = 0;
    XoGeVector2d direction;
    XoGePoint2d centre;
};

// Moves each edge and leaves out the edges that vanish on the way. Returns nothing if neighbours lose contact, as
// parallel edges and circles can, or if fewer than three edges are left. The caller must check that the result is
// simple. `collapses` receives the number of moments at which edges vanish.
std::optional<XoGeRing2d> xogeOffsetLongRing(const XoGeRing2d& ring, const std::vector<XoGeEdgeMotion>& motions,
                                             double tol, int* collapses = nullptr);

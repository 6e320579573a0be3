#pragma once

#include "host/ge/PlanarArrangement.h"

// Moves each edge of a ring sideways by its own distance. Positive distances move it to the right, which makes a
// counter-clockwise ring larger and a hole smaller. Neighbouring edges are extended or trimmed to meet the moved edge.
// Edges that shrink to nothing are removed.
//
// The ring can split into several, which have its direction. New holes that form between its parts come last and have
// the opposite direction. Returns `empty` if nothing is left.
//
// Coordinates are rounded, so the sides of a leg that is twice the distance wide can miss each other. The strip between
// them is removed if it is narrower than a 2,000th of the leg and than 0.02. Strips between parts that grow together
// are filled.
XoGeOutcome offsetRing2d(const XoGeRing2d& ring, const std::vector<double>& distances, std::vector<XoGeRing2d>& rings,
                         double tol = XoGeContext::gTol.equalPoint);

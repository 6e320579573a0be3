// Finds what rounded coordinates leave of a ring after an offset.
#pragma once

#include "host/ge/PlanarEdge.h"

// Returns whether an offset has left narrow strips. If a wall is meant to be exactly twice the distance wide, its sides
// should meet; but they can miss each other, since the coordinates of the ring are rounded. `marks` is the index of an
// edge's distance, and edges without one are ignored. A strip counts as narrow if its width is at most `share` of what
// the offset took from it.
bool xogeHasNarrowStrips(const std::vector<XoGeRing2d>& rings, const std::vector<double>& distances, double share);

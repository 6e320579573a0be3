// Where edges have points in common, and on which side of other edges a chain runs.
#pragma once

#include <functional>

#include "base/geometry/Ring.h"

namespace Zel {

// In order along the first edge; of an overlap its two ends.
std::vector<XoGePoint2d> commonPoints(const XoGeEdge2d& edge, const XoGeEdge2d& other,
                                      const XoGeTol& tol = XoGeContext::gTol);

// Calls visit(i, j, point) for each common point of chain[i] and other[j]. Stops when it answers false.
void forEachMeeting(const std::vector<XoGeEdge2d>& chain, const std::vector<XoGeEdge2d>& other, const XoGeTol& tol,
                    const std::function<bool(int i, int j, const XoGePoint2d& point)>& visit);

// How a chain runs through areas. Stretches along a border count as neither.
struct ChainPlace {
    bool hasInside = false, hasOutside = false;
};
// `border` bounds the areas; `place` tells of a point in which it lies.
ChainPlace placeOfChain(const std::vector<XoGeEdge2d>& chain, const std::vector<XoGeEdge2d>& border,
                        const std::function<ZelGePlace(const XoGePoint2d&)>& place);

// How often the ring runs round the point, counter-clockwise counted up. On an edge either side may be meant.
int windingAround(const std::vector<XoGeEdge2d>& ring, const XoGePoint2d& point);

}  // namespace Zel

#include "host/ge/NarrowStrips.h"

#include <algorithm>
#include <cmath>

#include "host/ge/BoxTree.h"

namespace {

// Returns whether two edges run in opposite directions at most `width` apart, with the strip on the left of both; on
// the right if `width` is negative.
bool isNarrowStrip(const XoGeEdge2d& a, const XoGeEdge2d& b, double width) {
    if (a.isLine() && b.isLine() && a.chord().dotProduct(b.chord()) >= 0)
        return false;
    double from = 1, to = 0, widest = 0;  // the part of `a` that is close to `b`
    for (const double place : {0.0, 1.0, a.fractionAt(b.start), a.fractionAt(b.end)}) {
        const XoGePoint2d point = a.at(place);
        const double apart = b.closestPoint(point).distanceTo(point);
        if (apart <= std::abs(width)) {
            from = std::min(from, place);
            to = std::max(to, place);
            widest = std::max(widest, apart);
        }
    }
    constexpr double kLong = 64;  // Shorter strips are the tips of sharp corners.
    if (from >= to || (to - from) * a.length() < kLong * widest)
        return false;
    const double onA = (from + to) / 2, onB = b.fractionAt(a.at(onA));
    const XoGeVector2d direction = a.directionAt(onA), across = b.at(onB) - a.at(onA);
    constexpr double kOpposite = -0.99;
    return direction.dotProduct(b.directionAt(onB)) < kOpposite && across.length() <= std::abs(width);
}

}  // namespace

bool xogeHasNarrowStrips(const std::vector<XoGeRing2d>& rings, const std::vector<double>& distances, double share) {
    const auto [least, most] = std::ranges::minmax(distances);
    const double widest = 2 * share * std::max(-least, most);
    std::vector<const XoGeEdge2d*> edges;
    std::vector<XoGeBox2d> boxes;
    for (const XoGeRing2d& ring : rings) {
        if (boxOf(ring).diagonal() <= 2 * widest)  // of a square
            return true;
        for (const XoGeEdge2d& edge : ring) {
            if (edge.marks >= distances.size())
                continue;
            XoGeBox2d box = edge.box();
            box.minX -= widest, box.minY -= widest;
            edges.push_back(&edge);
            boxes.push_back(box);
        }
    }
    bool found = false;
    XoGeBoxTree(boxes).visitPairs([&](uint32_t i, uint32_t j) {
        const double removed = -distances[edges[i]->marks] - distances[edges[j]->marks];
        found = found || isNarrowStrip(*edges[i], *edges[j], share * removed);
    });
    return found;
}

// The areas are divided into two halves by their position. Each half is united recursively, and then the two results
// are. Uniting neighbours first removes inner edges early, before they must be intersected with many others.
#include "base/geometry/Union.h"

#include <span>

namespace {

struct PlacedArea {
    XoGePoint2d centre;
    ZelGeProfile* area;
};

void partitionByPlace(std::span<PlacedArea> areas, size_t middle) {
    XoGeBox2d box;
    for (const PlacedArea& each : areas)
        box.add(each.centre);
    const bool isWide = box.maxX - box.minX >= box.maxY - box.minY;
    std::ranges::nth_element(areas, areas.begin() + static_cast<ptrdiff_t>(middle), {},
                             [isWide](const PlacedArea& each) { return isWide ? each.centre.x : each.centre.y; });
}

// Leaves the union in the first area of the span.
bool uniteIntoFirst(std::span<PlacedArea> areas) {
    if (areas.size() < 2)
        return true;
    const size_t middle = areas.size() / 2;
    partitionByPlace(areas, middle);
    if (!uniteIntoFirst(areas.first(middle)) || !uniteIntoFirst(areas.subspan(middle)))
        return false;
    ZelGeProfile& first = *areas.front().area;
    return ZelGeProfile::unite(first, *areas[middle].area, XoGeContext::gTol, first) != XoGeOutcome::failed;
}

}  // namespace

XoGeOutcome Zel::uniteAll(std::vector<ZelGeProfile> areas, ZelGeProfile& all) {
    std::vector<PlacedArea> placed;
    for (ZelGeProfile& area : areas)
        if (!area.isEmpty())
            placed.push_back({area.box().centre(), &area});
    if (placed.empty())
        return XoGeOutcome::empty;
    return uniteIntoFirst(placed) ? ZelGeProfile::unite(*placed.front().area, {}, XoGeContext::gTol, all)
                                  : XoGeOutcome::failed;
}

/*
 * Keeps located sets sorted by level without duplicates, and cuts paths at a level.
 */
#include "base/properties/LocatedPropertySets.h"

void ZelLocatedPropertySets::add(XoDbObjectId set, int level) {
    // A new set goes behind those of its own level: level 1 added to levels 0, 1, 2 lands at index
    // 2.
    if (std::ranges::find(sets, set, &Found::set) == sets.end())
        sets.insert(std::ranges::upper_bound(sets, level, {}, &Found::level), {set, level});
}

void ZelLocatedPropertySets::remove(XoDbObjectId set) {
    std::erase_if(sets, [set](const Found& found) { return found.set == set; });
}

ZelObjectEntry Zel::placeAtLevel(XoDbObjectId object, const XoDbObjectIdArray& path, int level) {
    return {object, XoDbObjectIdArray(path.begin() + level, path.end())};
}

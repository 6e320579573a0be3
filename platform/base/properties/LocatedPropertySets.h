// The property sets of one definition name that an object has where it is seen through a path of block references.
//
// A set lies on a level of the path. With n references, level k below n is the drawing of reference k, which stores the
// set for the rest of the path; level n is the object itself.
#pragma once

#include <map>

#include "base/data/ObjectContainer.h"
#include "system/text/Text.h"

struct ZelLocatedPropertySets {
    struct Found {
        XoDbObjectId set;
        int level;
        bool operator==(const Found&) const = default;
    };
    XoDbObjectId object;
    XoDbObjectIdArray path;
    ZelRmCString name;
    std::vector<Found> sets = {};  // by rising level; the first one is the one that the user sees

    void add(XoDbObjectId set, int level);  // does nothing for a set that is listed already
    void remove(XoDbObjectId set);
};

using ZelLocatedPropertySetMap = std::map<ZelRmCString, ZelLocatedPropertySets>;  // by definition name

namespace Zel {
// Returns the object with the path from that level on. The level must lie between 0 and the length of the path.
ZelObjectEntry placeAtLevel(XoDbObjectId object, const XoDbObjectIdArray& path, int level);
}  // namespace Zel

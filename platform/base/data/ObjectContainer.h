// Objects together with the way to them: through the block references that show them.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

struct ZelObjectEntry {
    XoDbObjectId id;
    XoDbObjectIdArray path;  // outermost first; empty for what lies in the space itself

    auto operator<=>(const ZelObjectEntry&) const = default;
    XoGeMatrix3d toWorld() const;  // from the block that holds the object; the identity without a path
};

class ZelObjectContainer {
public:
    int count() const { return static_cast<int>(entries.size()); }

    std::vector<ZelObjectEntry> entries;
};

namespace Zel {
XoGeMatrix3d pathTransform(const XoDbObjectIdArray& path);  // as above; references that can't be opened don't count
}

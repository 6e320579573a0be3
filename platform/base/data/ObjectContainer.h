// Objects together with the path of block references that shows them.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

struct ZelObjectEntry {
    XoDbObjectId id;
    XoDbObjectIdArray path;  // outermost first; empty if the object is in model or paper space itself

    auto operator<=>(const ZelObjectEntry&) const = default;
    XoGeMatrix3d toWorld() const;  // from the coordinates of the block that contains the object
    bool isPresent() const;        // whether neither the object nor one of the references is erased
};

class ZelObjectContainer {
public:
    int count() const { return static_cast<int>(entries.size()); }

    std::vector<ZelObjectEntry> entries;
};

namespace Zel {
// Returns the transformation from the innermost block to the world. References that cannot be opened are skipped.
XoGeMatrix3d pathTransform(const XoDbObjectIdArray& path);
}  // namespace Zel

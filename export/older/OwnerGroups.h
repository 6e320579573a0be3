// The older exporter's plain way with blocks: each definition is exploded itself, and references stay as they are.
#pragma once

#include "export/pass/Pass.h"

namespace ZelExport {

struct OwnerGroup {
    XoDbObjectId owner;
    XoDbObjectIdArray ids{};
};

// Blocks come in the order in which they are met, layouts last. All ids are added to `processed`.
std::vector<OwnerGroup> groupByOwner(const XoDbObjectIdArray& ids, std::unordered_set<XoDbObjectId>& processed);
// A block gets an inner block "<its name>_<the viewport's block>" for each floating viewport that has a block.
Volo::ErrorStatus explodeGroups(Pass& pass, const std::vector<OwnerGroup>& groups);

}  // namespace ZelExport

// The older exporter's simpler treatment of blocks: it explodes each definition itself and keeps the references.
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

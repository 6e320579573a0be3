// Appends new entities to a block.
#pragma once

#include <memory>
#include <vector>

#include "host/db/entities/Entity.h"

namespace Zel {

using NewEntities = std::vector<std::unique_ptr<XoDbEntity>>;

// Appends the entities to the block in order and closes them. Stops at the first failure and deletes the rest.
Volo::ErrorStatus appendAllToBlock(XoDbObjectId block, NewEntities entities, XoDbObjectIdArray& ids);
Volo::ErrorStatus appendOneToBlock(XoDbObjectId block, std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id = nullptr);
// Creates an unnamed block with the entities. On failure no block is created.
Volo::ErrorStatus makeUnnamedBlock(XoDbDatabase* db, NewEntities entities, XoDbObjectId& block);

}  // namespace Zel

// Appends new entities to a block.
#pragma once

#include <memory>
#include <vector>

#include "host/db/entities/Entity.h"

namespace Zel {

using NewEntities = std::vector<std::unique_ptr<XoDbEntity>>;

// Hands the entities to the block in order and closes them. From the first failure on, the rest are deleted.
Volo::ErrorStatus appendAllToBlock(XoDbObjectId block, NewEntities entities, XoDbObjectId* lastId = nullptr);
Volo::ErrorStatus appendOneToBlock(XoDbObjectId block, std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id = nullptr);
// Makes an unnamed block of the entities. On failure there is no block.
Volo::ErrorStatus makeUnnamedBlock(XoDbDatabase* db, NewEntities entities, XoDbObjectId& block);

}  // namespace Zel

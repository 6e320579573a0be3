// Adds new entities to a drawing.
#pragma once

#include <memory>
#include <vector>

#include "base/data/Access.h"

namespace Zel {

// Appends the entity to the current space of `db`, or of the working drawing if it is null, and closes it. On failure
// the entity is deleted and `id` is left unchanged.
Volo::ErrorStatus appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id = nullptr,
                                       XoDbDatabase* db = nullptr);

// Replaces an entity by what a command has made of it, as xodbReplaceByPieces does. What follows the entity stays where
// it is and follows the first of `heirs`. What cannot be anchored to that one is released.
Volo::ErrorStatus replaceByHeirs(XoDbObjectId entity, std::vector<std::unique_ptr<XoDbEntity>> heirs,
                                 XoDbObjectIdArray* ids = nullptr);
// Adds what was made of an entity. With `replaces`, it takes the place of that one, with its id. But an entity on a
// locked layer stays, and the new one is appended to the current space.
Volo::ErrorStatus addConverted(std::unique_ptr<XoDbEntity> made, XoDbObjectId source, bool replaces,
                               XoDbObjectId* id = nullptr);

}  // namespace Zel

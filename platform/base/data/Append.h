// Appends new entities to a drawing.
#pragma once

#include <memory>

#include "base/data/Access.h"

namespace Zel {

// Appends the entity to the current space of `db`, or of the working drawing if it is null, and closes it. On failure
// the entity is deleted and `id` is left unchanged.
Volo::ErrorStatus appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id = nullptr,
                                       XoDbDatabase* db = nullptr);

}  // namespace Zel

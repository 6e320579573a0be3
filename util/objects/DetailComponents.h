// Objects that represent a component of a detail drawing store which one in their extended data.
#pragma once

#include "host/db/ObjectId.h"

namespace Zelu {

// Whether all objects represent the same component. Returns false for an empty list, and if an object represents none.
bool haveSameDetailComponent(const XoDbObjectIdArray& ids);

}  // namespace Zelu

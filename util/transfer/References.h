// Which objects an object refers to, as its own filing tells it: what it owns and what it can't be without.
#pragma once

#include "host/db/cloning/IdMapping.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// The direct references replace the list; it stays as it is when the object can't be opened or filed.
Volo::ErrorStatus collectReferences(XoDbObjectId object, XoDbObjectIdArray& ids);

// Everything that can be reached through them is appended, each object once. The object itself is among it only when
// something refers back to it.
Volo::ErrorStatus collectReachableObjects(XoDbObjectId object, XoDbObjectIdArray& ids);

// Adds the object and, depth first, everything that can be reached from it; objects already in the mapping are not
// visited again. InvalidInput for a null or erased id.
Volo::ErrorStatus addReachableObjects(XoDbObjectId object, XoDbIdMapping& visited);

}  // namespace Zelu

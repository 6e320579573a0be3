// Finds the objects to which an object refers, by having it write itself to a filer. These are the objects it owns and
// its hard references.
#pragma once

#include "host/db/cloning/IdMapping.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// Replaces the list by the object's direct references, unless the object can't be opened or written.
Volo::ErrorStatus collectReferences(XoDbObjectId object, XoDbObjectIdArray& ids);

// Appends all direct and indirect references, each once. The object itself is only included if there is a reference
// back to it.
Volo::ErrorStatus collectReachableObjects(XoDbObjectId object, XoDbObjectIdArray& ids);

// Adds the object and, depth first, all its direct and indirect references. Objects that are already in the mapping are
// not visited again. Returns InvalidInput for a null or erased id.
Volo::ErrorStatus addReachableObjects(XoDbObjectId object, XoDbIdMapping& visited);

}  // namespace Zelu

#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zel {

enum class ExistingRecords { Keep, Replace };  // A replaced record keeps its id.

// Copies styles, definitions or symbol table records of one drawing into another, under their names and with all that
// they need. `existing` decides about a name that the target has already. The caller holds the locks that the target
// needs. Returns InvalidInput without records, or if they lie in the target.
Volo::ErrorStatus importRecords(const XoDbObjectIdArray& records, XoDbDatabase* target,
                                ExistingRecords existing = ExistingRecords::Keep);

}  // namespace Zel

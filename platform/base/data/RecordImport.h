#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zel {

// Copies styles, definitions or symbol table records of one drawing into another, under their names and with all that
// they need. A name that the target has already keeps the target's record. The caller holds the locks that the target
// needs. Returns InvalidInput without records, or if they lie in the target.
Volo::ErrorStatus importRecords(const XoDbObjectIdArray& records, XoDbDatabase* target);

}  // namespace Zel

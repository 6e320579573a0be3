#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zel {

enum class ExistingRecords { Keep, Replace };  // a replaced record keeps its id

// Copies styles, definitions or symbol table records from one drawing to another, under the same names and with
// everything that they need. `existing` applies to names that the target already has. The caller must have locked the
// target. Returns InvalidInput if there are no records or if they are in the target already.
Volo::ErrorStatus importRecords(const XoDbObjectIdArray& records, XoDbDatabase* target,
                                ExistingRecords existing = ExistingRecords::Keep);

}  // namespace Zel

#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

namespace Zelu {

// Gets the objects that the running command works on; during a grip edit, those selected before it.
// Returns NoDatabase without a working drawing.
Volo::ErrorStatus getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* database);

}  // namespace Zelu

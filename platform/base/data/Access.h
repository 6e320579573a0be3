// Short ways to what lies in drawings.
#pragma once

#include "host/db/ObjectId.h"

namespace Zel {

// --- What a selection has in common ---
XoDbDatabase* databaseOf(const XoDbObjectIdArray& ids);  // null when they lie in several drawings, or nowhere
XoRxClass* commonClass(const XoDbObjectIdArray& ids);    // the most derived class that all of them share; null for none

}  // namespace Zel

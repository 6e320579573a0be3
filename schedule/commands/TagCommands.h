#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Text.h"

// Returns the multi-view block definition of that name in the working drawing, which is made or emptied so that it
// shows only the block, from above and below. Returns null on failure.
XoDbObjectId makeTagDefinition(XoDbObjectId block, const ZelRmCString& name);

// What the display tab of the properties palette keeps for each object that it shows. The tab itself belongs to another
// module, which creates and fills the records. They are valid while the session's `displayTabNotification` is on.
#pragma once

#include "host/db/ObjectId.h"

struct ZelDisplayTabRecord {
    bool isInUse = false;
    XoDbObjectId representation;             // chosen in the tab
    XoDbObjectIdArray selections;            // the first one names a representation
    XoArray<int64_t> highlightedComponents;  // by marker
};

// The pass that gives objects the property sets that apply to them, and removes those that no longer do. The
// application runs it at the end of every command, for the objects and definitions that the recorder has collected.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoApDocument;

struct ZelPsdAutoAttachRequest {
    const XoDbObjectIdArray& entities;     // these are checked against all definitions
    const XoDbObjectIdArray& definitions;  // these are checked against all objects on the layouts
    XoApDocument* document = nullptr;      // null means the current one
};

// With `force` every definition is checked against every object. Objects that fail are skipped, and the last failure is
// returned. External references that the pass has changed are saved.
Volo::ErrorStatus autoAttachPropertySets(const ZelPsdAutoAttachRequest& request, bool force);

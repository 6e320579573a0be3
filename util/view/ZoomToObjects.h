#pragma once

#include "base/data/ObjectContainer.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

struct ZelZoomOptions {
    explicit ZelZoomOptions(XoDbDatabase* database);

    XoDbObjectId displayConfiguration;  // under which the objects are measured; at first the one in use there
    double zoomFactor = 1.1;            // 1: the objects reach to the edges of the view
    bool sendAsText = false;            // zooms when the running command has ended
};

namespace Zelu {

// Makes the objects fill the current viewport, where they are shown: also those inside blocks. InvalidInput without
// any, LockFailed for a locked viewport, NoExtents when nothing of them shows. A null configuration in the options
// becomes the one in use.
Volo::ErrorStatus zoomToObject(ZelZoomOptions& options, const ZelObjectContainer& objects);
Volo::ErrorStatus zoomToObjects(ZelZoomOptions& options, const XoDbObjectIdArray& ids);

}  // namespace Zelu

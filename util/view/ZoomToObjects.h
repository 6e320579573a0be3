#pragma once

#include "base/data/ObjectContainer.h"
#include "host/ge/Extents.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

struct ZelZoomOptions {
    explicit ZelZoomOptions(XoDbDatabase* database);

    XoDbObjectId displayConfiguration;  // used to measure the objects; by default the drawing's current one
    double zoomFactor = 1.1;            // with 1, the objects touch the edges of the view
    bool sendAsText = false;            // zooms only after the running command has ended
};

namespace Zelu {

// Zooms the current viewport to the objects, which can be inside blocks. Returns InvalidInput for an empty list,
// LockFailed if the viewport is locked, and NoExtents if nothing of the objects is visible. A null display
// configuration in the options is replaced by the current one.
Volo::ErrorStatus zoomToObject(ZelZoomOptions& options, const ZelObjectContainer& objects);
Volo::ErrorStatus zoomToObjects(ZelZoomOptions& options, const XoDbObjectIdArray& ids);
// Shows the box enlarged by `factor`. The last two arguments are those of ZelZoomOptions.
void zoomToBox(const XoDbExtents& box, double factor, bool sendAsText);

}  // namespace Zelu

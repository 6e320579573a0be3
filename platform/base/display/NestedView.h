// How product entities look inside block references. The screen and the export share these rules.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

class ZelStreamVolo;

namespace Zel {
// Returns the display configuration that one of the references chooses for what it shows, or null. The path lists the
// references from the outermost one, whose choice wins. An overlay without a choice shows its drawing's current one.
XoDbObjectId xrefDisplayConfiguration(const XoDbObjectIdArray& path);
}  // namespace Zel

// Prepares a stream that draws in the coordinates of a block. The display set is chosen for the view direction in the
// world; the objects then see that direction in the block's coordinates.
class ZelNestedViewScope {
public:
    // A null configuration keeps the one that holds in the stream.
    ZelNestedViewScope(ZelStreamVolo& stream, XoDbObjectId configuration, const XoGeMatrix3d& blockToWorld);
    ~ZelNestedViewScope();
    ZelNestedViewScope(const ZelNestedViewScope&) = delete;
    ZelNestedViewScope& operator=(const ZelNestedViewScope&) = delete;

    XoDbObjectId displaySet() const { return m_displaySet; }  // null if the configuration has none for the direction

private:
    ZelStreamVolo& m_stream;
    XoDbObjectId m_displaySet;
};

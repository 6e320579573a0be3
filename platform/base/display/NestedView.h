// The rules for how entities look inside block references, on the screen and in exported drawings.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

class XoDbEntity;
class XoDbIdMapping;
class ZelStreamVolo;

namespace Zel {
// Returns the display configuration that one of the external references in the path chooses for its drawing, or null.
// The path starts with the outermost reference, whose choice takes precedence. An overlay that chooses none is shown
// with the current configuration of its own drawing.
XoDbObjectId xrefDisplayConfiguration(const XoDbObjectIdArray& path);
// These keep the look of external references that become ordinary blocks. Their drawing gets the configurations with
// which they were shown, because it is searched for them afterwards. Call the first one before a reference is bound,
// and the second one after objects were copied from another drawing, for what is bound inside them or with them.
void keepXrefConfigurations(XoDbObjectId block);
void keepXrefConfigurations(const XoDbIdMapping& copies);

// Streams an entity of a block that is shown through a reference. Attribute definitions are left out, since the
// reference has attributes in their place. Only constant ones show their value.
void streamThroughReference(XoDbEntity* entity, ZelStreamVolo& stream, bool flag = false);
}  // namespace Zel

// Prepares a stream for drawing in the coordinates of a block. The display set is chosen by the view direction in world
// coordinates. During the scope, the stream's view direction is in the block's coordinates.
class ZelNestedViewScope {
public:
    // A null configuration means the one that the stream uses already.
    ZelNestedViewScope(ZelStreamVolo& stream, XoDbObjectId configuration, const XoGeMatrix3d& blockToWorld);
    ~ZelNestedViewScope();
    ZelNestedViewScope(const ZelNestedViewScope&) = delete;
    ZelNestedViewScope& operator=(const ZelNestedViewScope&) = delete;

    XoDbObjectId displaySet() const { return m_displaySet; }  // null if the configuration has none for the direction

private:
    ZelStreamVolo& m_stream;
    XoDbObjectId m_displaySet;
};

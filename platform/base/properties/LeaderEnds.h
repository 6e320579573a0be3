// Leaders end at the outline of the tag that is their annotation, and go along when the tag or its object moves.
#pragma once

#include <memory>

#include "host/db/entities/Leader.h"
#include "host/db/entities/VertexPolylines.h"

class XoDbIdMapping;
class ZelDbEntity;

// Both move the last vertex to the intersection that is nearest to the vertex before it, if there is one.
void trimLeaderAtEntity(XoDbLeader& leader, const XoDbEntity& entity);
void trimLeaderToTag(XoDbLeader& leader, const XoDbEntity& tag);  // at the rectangle around it, along its own axes

// For an annotative tag these cover all its scales. Returns false for anything but a multi-view block reference.
bool getTagExtents(const XoDbEntity& tag, XoDbExtents& extents);
std::unique_ptr<XoDb3dPolyline> makeExtentsOutline(const XoDbExtents& extents);

namespace Zel {

// Updates the leaders of a tag that had the frame `before`. The last vertex goes along with the tag, and all others
// with the object, which has made the given motion. Leaders that the running command has changed stay as they are.
void moveLeadersAlong(const ZelDbEntity& tag, const XoGeMatrix3d& before, const XoGeMatrix3d& objectMotion);

// Call this after objects were copied within a drawing. A leader that was copied without its tag no longer follows it.
void releaseCopiedLeaders(const XoDbIdMapping& copies);

}  // namespace Zel

// Copying an object to the numbered places of a host: its nodes, cells or volumes.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class ZelDbAnchorableEntity;
class ZelDbNodeAnchor;
class ZelDbNodeHost;

namespace ZelAnchors {

using Positions = XoArray<int32_t>;

// Returns those of the positions that carry an object with an anchor of exactly that class. For anchors to nodes, a
// node at the same point as an occupied one counts too.
Positions occupiedPositions(const ZelDbNodeHost& host, const Positions& positions, const XoRxClass* anchorClass);
// Keeps the first of several nodes at one point.
void removeCoincidentNodes(const ZelDbNodeHost& host, Positions& nodes);
// Moves the point to the node that is nearest to the line of sight through it.
Volo::ErrorStatus nearestNodePoint(XoDbObjectId host, XoGePoint3d& point);

// Gives an anchor the rotations that keep a column upright. Other entities need none.
void keepMemberUpright(const ZelDbAnchorableEntity& entity, ZelDbNodeAnchor& anchor);

Volo::ErrorStatus copyIntoSpace(XoDbObjectId object, XoDbObjectId space, XoDbObjectId& copy);

struct CopyRequest {
    const XoRxClass* anchorClass;  // ZelDbNodeAnchor or a class derived from it
    XoDbObjectId source, host, space;
    Positions positions;
};
// Makes one copy for each position. The copies keep the source's anchor if it is of exactly that class, and get new
// ones otherwise. Failures are reported. Esc stops the copying. Returns the number of copies.
int anchorCopyRoutine(const CopyRequest& request);

}  // namespace ZelAnchors

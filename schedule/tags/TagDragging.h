// Called only by other modules.
// A second way to tag one object, for modules that already know the object, the tag definition and the layer.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "system/text/Text.h"

class ZelDbEntity;

// Lets the user drag a new tag into place, centre it on the object, or put it at the end of a leader. The object gets
// all property sets that are available for the named class, and the tag a constrained anchor. `layer` is the layer key
// of the tag and the layer name of the leader.
void placeTagByDragging(const ZelRmCString& className, XoDbObjectId object, XoDbObjectId tagDefinition,
                        const ZelRmCString& layer);

// Asks for a leader and appends it. A tag is moved to its last point, and the leader ends at the tag's linework.
// Returns null if the user cancels.
XoDbObjectId createTagLeader(const ZelRmCString& layer, ZelDbEntity* tag, XoGePoint3d& lastUcsPoint);

struct ZelLeaderChoices {
    bool isSpline = false;
    ZelRmCString dimstyleName = {};
};
// Offers the keywords "Type" and "Dimstyle". Returns false unless the user ends at least two points with Enter.
bool promptLeaderVertices(XoArray<XoGePoint3d>& points, ZelLeaderChoices& choices);
void promptLeaderShape(bool& isSpline);
bool promptLeaderDimstyle(ZelRmCString& name);  // falls back on the current style; returns whether the name is usable

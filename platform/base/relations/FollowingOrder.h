// The order in which objects follow a set of changed objects.
#pragma once

#include <span>
#include <vector>

#include "host/db/ObjectId.h"

class ZelRelationGraph;

struct ZelFollower {
    XoDbObjectId id{};
    XoDbObjectIdArray hosts{};  // those that are changed, or are followers themselves
};

namespace Zel {

// Returns what is anchored to the object, tags it or depends on it.
XoDbObjectIdArray directFollowers(XoDbObjectId host, ZelRelationGraph& graph);
// Returns everything that follows the changed objects, directly or through others, with each object after its hosts.
// A ring is cut where the search enters it. The cost is linear in the relations reached.
std::vector<ZelFollower> followersInOrder(std::span<const XoDbObjectId> changed, ZelRelationGraph& graph);

// Returns the null id for an object without an anchor.
XoDbObjectId anchorHostOf(XoDbObjectId entity);
// Whether `follower` is `host` itself or is anchored to it, directly or through others.
bool isAnchoredTo(XoDbObjectId follower, XoDbObjectId host);

}  // namespace Zel

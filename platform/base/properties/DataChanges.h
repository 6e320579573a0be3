#pragma once

#include "host/db/ObjectId.h"

class ZelRelationGraph;

namespace Zel {

// A change of property data counts as a change of the objects that have it, so that their tags follow. Returns the next
// step on the way to these objects: from a format to its definitions, from a definition to its sets, and from a set to
// its object or to the users of its style. A changed tag leads to its object too, because it may have new
// attributes. Returns nothing for all other objects.
XoDbObjectIdArray objectsAffectedByData(XoDbObjectId changed, ZelRelationGraph& graph);

}  // namespace Zel

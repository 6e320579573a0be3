#pragma once

#include "host/db/ObjectId.h"

class ZelRelationGraph;

namespace Zel {

// Flags the 2D results that the changes have made out of date: those whose source changed or was erased, and those
// whose source includes a changed object or a reference to a changed block. The cost depends on the changes alone.
void markOutdatedSections(XoDbDatabase& db, const XoDbObjectIdArray& changed, ZelRelationGraph& graph);

}  // namespace Zel

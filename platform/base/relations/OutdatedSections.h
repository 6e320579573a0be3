#pragma once

#include "host/db/ObjectId.h"

class ZelRelationGraph;

namespace Zel {

// Flags the 2D section results that are out of date because their source was changed or erased, or includes a changed
// object, a reference to a changed block or a user of a changed definition. The time depends only on the number of
// changes.
void markOutdatedSections(XoDbDatabase& db, const XoDbObjectIdArray& changed, ZelRelationGraph& graph);
// Flags those that show files which have changed while the drawing was not open. The user has changed nothing, so undo
// doesn't record this, and the drawing doesn't count as modified.
void markSectionsOfChangedFiles(XoDbDatabase& db);

}  // namespace Zel

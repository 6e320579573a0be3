#pragma once

#include "host/db/ObjectId.h"

class XoApDocument;

// An object was picked inside block references. Its data may lie on the object itself or on a reference around it; this
// tells for one level whether data there may be changed.
//   level       of `containers`, outermost first; their number stands for the object itself
//   mode        0 only in the current drawing and where it shows the data, 1 also in the drawing that holds the data,
//               2 in any drawing that can be written, 3 everywhere
//   inProject   drawings count that belong to the project
bool zelIsNestedLevelEligible(const XoApDocument* document, int mode, bool inProject, XoDbObjectId picked,
                              const XoDbObjectIdArray& containers, int level);

#pragma once

#include "host/db/ObjectId.h"

class XoApDocument;

// The property data of an object picked inside block references can be attached to the object itself or to any of the
// references around it. Returns whether the data at one of these levels can be changed.
//   containers  the references around the object, outermost first
//   level       an index in `containers`, or their number for the object itself
//   mode        0 allows the current drawing only
//               1 also the drawing in which the project keeps the object's data, if it can be written
//               2 every drawing that can be written
//               3 everything
//   inProject   in mode 1, allows the current drawing and every writable drawing of the project instead; in mode 0,
//               allows nothing
bool zelIsNestedLevelEligible(const XoApDocument* document, int mode, bool inProject, XoDbObjectId picked,
                              const XoDbObjectIdArray& containers, int level);

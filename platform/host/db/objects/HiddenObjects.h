// The list of entities that the user has hidden, so that they can be shown again. It is saved with the drawing and
// follows undo. The entities themselves are only invisible.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

// The list can contain entities that were erased or shown again by other means.
XoDbObjectIdArray xodbHiddenObjects(const XoDbDatabase& drawing);
Volo::ErrorStatus xodbSetHiddenObjects(const XoDbDatabase& drawing, const XoDbObjectIdArray& ids);

// Call this after objects were copied. Adds the copies of listed entities to the list of their drawing, since they are
// hidden too. The two lists pair up, and a null original is allowed.
void xodbListHiddenCopies(const XoDbObjectIdArray& originals, const XoDbObjectIdArray& copies);

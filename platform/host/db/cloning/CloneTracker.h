#pragma once

#include "host/db/ObjectId.h"

// Names objects, such as styles, that are copied along with a part of a drawing although nothing in it refers to them.
class XoDbCloneTracker {
public:
    virtual ~XoDbCloneTracker();
    // Called by every wblock with a list of objects, even an empty one. Ids of other drawings are ignored.
    virtual void roots(XoDbDatabase* database, XoDbObjectIdArray& ids) = 0;
    // Called by every insert. Returns whether the objects copied along replace those of the same name in the target.
    virtual bool replaceExisting() = 0;
};

XoDbCloneTracker* xodbCloneTracker();  // null if none is set
void xodbSetCloneTracker(XoDbCloneTracker* tracker);

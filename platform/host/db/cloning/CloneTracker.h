#pragma once

#include "host/db/ObjectId.h"

// Names objects that travel with a written part of a drawing though nothing in it refers to them: styles and the like.
class XoDbCloneTracker {
public:
    virtual ~XoDbCloneTracker();
    // Asked by every wblock with a list, also an empty one. Ids of other drawings are passed over.
    virtual void roots(XoDbDatabase* database, XoDbObjectIdArray& ids) = 0;
    // Asked by every insert: whether what was carried replaces what the target has.
    virtual bool replaceExisting() = 0;
};

XoDbCloneTracker* xodbCloneTracker();  // null without one
void xodbSetCloneTracker(XoDbCloneTracker* tracker);

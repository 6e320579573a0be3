#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "host/db/Object.h"

// Decides about styles and similar records when parts of drawings are copied.
class XoDbCloneTracker {
public:
    using Pairs = std::vector<std::pair<XoDbObjectId, XoDbObjectId>>;

    virtual ~XoDbCloneTracker();
    // Appends objects that are copied along with a part of a drawing although nothing in it refers to them. Called by
    // every wblock with a list of objects, even an empty one. Ids of other drawings are ignored.
    virtual void roots(XoDbDatabase* database, XoDbObjectIdArray& ids) = 0;
    // Appends the entities without which the given ones would not be drawn as they are. Called by every wblock.
    virtual void addNeeded(XoDbObjectIdArray&) {}
    // Called before a record is copied into a drawing with undo that has none of its name. Creates the records of this
    // kind that every drawing gets by itself, without recording that for undo, because undo would otherwise take them
    // away together with the copy. Returns whether there can be a record of the name now.
    virtual bool createStandard(const XoDbObject&, XoDbDatabase& /*target*/) { return false; }
    // Called when a record of the target takes the place of that of the copies. Returns the blocks that the two records
    // show in the same way. The copies then also refer to those of the target.
    virtual Pairs blocksShownAlike(const XoDbObject& /*record*/, const XoDbObject& /*present*/) { return {}; }
    // Called by every insert. Returns whether the objects copied along replace those of the same name in the target.
    virtual bool replaceExisting() = 0;
    // Called when an external reference is bound and the drawing has a record of the same name. Returns whether both
    // are kept, because the objects of the reference would look different with the other one.
    virtual bool keepsBoth(const XoDbObject&) { return false; }
    // Returns a copy that belongs to no drawing and whose lengths are multiplied by the factor. Returns null for a
    // record that can't be scaled.
    virtual std::unique_ptr<XoDbObject> scaledCopy(const XoDbObject&, double /*factor*/) { return nullptr; }
};

XoDbCloneTracker* xodbCloneTracker();  // null if none is set
void xodbSetCloneTracker(XoDbCloneTracker* tracker);

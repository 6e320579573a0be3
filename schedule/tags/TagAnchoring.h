// Makes tag anchors. The tags are open for write.
#pragma once

#include "base/anchors/TagAnchor.h"

struct ZelTagAnchorKind {
    bool isConstrained = false;      // the tag moves with its object
    bool rotatesWithObject = false;  // counts only for a constrained anchor
    XoDbObjectId viewport;           // through which a tag on a sheet sees its object
};

// Returns an anchor on the object for an existing tag, or null if the object is refused. A tag that is to turn with the
// object takes the object's axes now, and notes that in its settings, unless it would refuse the anchor.
std::unique_ptr<ZelDbTagAnchor> createTagAnchor(const ZelTagAnchorKind& kind, const ZelObjectEntry& object,
                                                ZelDbAnchorableEntity& tag);

// Anchors a tag that has just been placed, or prints a message if that fails. A tag that is to turn with the object is
// laid along it in the plane of the UCS.
bool anchorNewTag(const ZelTagAnchorKind& kind, const ZelObjectEntry& object, ZelDbAnchorableEntity& tag);

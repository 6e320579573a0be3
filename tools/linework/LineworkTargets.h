// Finds the entities that a linework operation cuts, also inside nested block references. A block that other references
// share is copied first, so that cutting one reference leaves the others unchanged.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbBlockReference;

struct ZelLineworkTarget {
    XoDbObjectId entity;
    XoDbObjectId owner;      // The block that holds the entity; null if the entity is not nested.
    XoGeMatrix3d placement;  // From the owner's coordinates to the world.
    XoDbObjectId selected;   // The entity itself, or the outermost reference that shows it.
};

struct ZelLineworkTargets {
    std::vector<ZelLineworkTarget> entities;
    XoDbObjectIdArray references;  // The block references among the selected objects.
};

// Objects that cannot be opened are skipped.
ZelLineworkTargets collectTargetLinework(const XoDbObjectIdArray& selected);

// Appends the polylines, hatches, lines, circles and arcs inside a reference that is open for read. `placement`
// includes the reference's own transform. Returns OnLockedLayer, or the status of cloneSharedBlock.
Volo::ErrorStatus collectBlockLinework(XoDbBlockReference& reference, const XoGeMatrix3d& placement,
                                       std::vector<ZelLineworkTarget>& entities);

// Makes an anonymous copy of a block that has several references; otherwise `copy` is left unchanged. Returns
// NotApplicable for layouts and external references.
Volo::ErrorStatus cloneSharedBlock(XoDbObjectId block, XoDbObjectId& copy);

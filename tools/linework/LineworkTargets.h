// Finds the entities that a linework operation cuts, also inside nested block references. A block that other references
// share is copied first, so that cutting one reference leaves the others unchanged.
#pragma once

#include <functional>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbBlockReference;
class XoDbEntity;
class XoDbIdMapping;

struct ZelLineworkTarget {
    XoDbObjectId entity{};
    XoDbObjectId owner{};      // The block that holds the entity; null if the entity is not nested.
    XoGeMatrix3d placement{};  // From the owner's coordinates to the world.
    XoDbObjectId selected{};   // The entity itself, or the outermost reference that shows it.
};

struct ZelLineworkTargets {
    std::vector<ZelLineworkTarget> entities;
    XoDbObjectIdArray references;  // The block references among the selected objects.
};

// Returns false for references, nested ones included, whose contents are not to be cut. Their blocks are not copied.
// `placement` includes the reference's own transform. An empty function wants them all.
using ZelReferenceFilter = std::function<bool(const XoDbBlockReference& reference, const XoGeMatrix3d& placement)>;

// Objects that cannot be opened are skipped.
ZelLineworkTargets collectTargetLinework(const XoDbObjectIdArray& selected, const ZelReferenceFilter& isWanted = {});

// Appends the polylines, hatches, lines, circles and arcs inside a reference that is open for read. Returns
// OnLockedLayer, or the status of cloneSharedBlock.
Volo::ErrorStatus collectBlockLinework(XoDbBlockReference& reference, const XoGeMatrix3d& placement,
                                       std::vector<ZelLineworkTarget>& entities,
                                       const ZelReferenceFilter& isWanted = {});

// Returns true for the classes that are cut inside blocks.
bool isNestedLinework(const XoDbEntity& entity);

// Makes an anonymous copy of a block that has several references; otherwise `copy` is left unchanged. Returns
// NotApplicable for layouts and external references. When a reference shows the copy, pass `contents` to
// Zel::handOverToCopies.
Volo::ErrorStatus cloneSharedBlock(XoDbObjectId block, XoDbObjectId& copy, XoDbIdMapping& contents);

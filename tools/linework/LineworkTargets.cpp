/*
 * Turns a selection into a flat list of entities to cut, each with the transform that takes it to
 * the world. A selected reference is walked recursively: first the filter, then an own copy of the
 * block if it is shared, then the block's contents. The copy has to come before the contents are
 * read, because the listed ids must be those of the copy. Collecting can therefore change the
 * drawing before anything is cut.
 */
#include "tools/linework/LineworkTargets.h"

#include "base/relations/ExplodedReferences.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "tools/blockdefs/BlockCopy.h"

using Volo::ErrorStatus;

namespace {

constexpr size_t kObjectsPerBlockCopy =
    20;  // Entering a block can copy it, which takes about as long as drawing these.

// A null copy with Ok means that the block is not shared and can be cut in place. The locked layer
// is tested first, so that no copy is made for a reference that may not be changed.
ErrorStatus giveOwnBlock(XoDbBlockReference& reference) {
    if (reference.isOnLockedLayer())
        return ErrorStatus::OnLockedLayer;
    XoDbObjectId copy;
    XoDbIdMapping contents;
    ErrorStatus status = cloneSharedBlock(reference.blockTableRecord(), copy, contents);
    if (copy.isNull())
        return status;
    status = reference.upgradeOpen();
    if (status != ErrorStatus::Ok)
        return status;
    status = reference.setBlockTableRecord(copy);
    reference.downgradeOpen();
    if (status == ErrorStatus::Ok)
        Zel::handOverToCopies(reference.id(), contents);
    return status;
}

}  // namespace

bool isNestedLinework(const XoDbEntity& entity) {
    return xoCast<XoDbPolyline>(&entity) || xoCast<XoDbHatch>(&entity) || xoCast<XoDbLine>(&entity) ||
           xoCast<XoDbCircle>(&entity) || xoCast<XoDbArc>(&entity);
}

ZelLineworkTargets collectTargetLinework(const XoDbObjectIdArray& selected, const ZelReferenceFilter& isWanted) {
    ZelLineworkTargets targets;
    for (const XoDbObjectId id : selected) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (auto* const reference = xoCast<XoDbBlockReference>(entity.get())) {
            // A reference that cannot be entered contributes no entities, and the others are still cut.
            collectBlockLinework(*reference, reference->blockTransform(), targets.entities, isWanted);
            targets.references.append(id);
        } else if (entity) {
            targets.entities.push_back({.entity = id, .selected = id});
        }
    }
    return targets;
}

ErrorStatus collectBlockLinework(XoDbBlockReference& reference, const XoGeMatrix3d& placement,
                                 std::vector<ZelLineworkTarget>& entities, const ZelReferenceFilter& isWanted) {
    if (isWanted && !isWanted(reference, placement))
        return ErrorStatus::Ok;
    if (const ErrorStatus status = giveOwnBlock(reference); status != ErrorStatus::Ok)
        return status;
    // The block is looked up only now, since giveOwnBlock can have pointed the reference at a
    // copy.
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    if (!block)
        return block.status();
    const size_t first = entities.size();
    const XoDbBlockWalk walk(block->id(), L"some objects are not changed");
    for (const XoDbObjectId id : block->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        auto* const nested = xoCast<XoDbBlockReference>(entity.get());
        // A stop ends only this loop: what was found so far stays in the list, and the result is
        // still Ok.
        if (!walk.goesOn(nested ? kObjectsPerBlockCopy : 1))
            break;
        // The nested transform applies first, then the placement of the block around it. The
        // status is dropped, so a nested reference on a locked layer adds nothing and its
        // neighbours are still collected.
        if (nested)
            collectBlockLinework(*nested, placement * nested->blockTransform(), entities, isWanted);
        else if (entity && isNestedLinework(*entity))
            entities.push_back({.entity = id, .owner = block->id(), .placement = placement});
    }
    // Each level overwrites what deeper levels wrote, so the outermost reference wins. If A shows
    // B and B holds a line, the line is marked first with B and then with A.
    for (size_t i = first; i < entities.size(); ++i)
        entities[i].selected = reference.id();
    return ErrorStatus::Ok;
}

ErrorStatus cloneSharedBlock(XoDbObjectId id, XoDbObjectId& copy, XoDbIdMapping& contents) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    if (!block)
        return block.status();
    if (!Zel::isEditableBlock(*block))
        return ErrorStatus::NotApplicable;
    const bool isShared = block->hasSeveralReferences() || xodbIsSharedOutsideEdit(*block);
    return isShared ? Zel::copyBlockDefinition(*block, {}, copy, contents) : ErrorStatus::Ok;
}

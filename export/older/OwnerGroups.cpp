/*
 * Sorts the product's objects by the block that owns them, then explodes group after group.
 * groupByOwner makes the list and explodeGroups works through it in that order, stopping at the
 * first failure. The target blocks come from the viewports of the space: a layout uses its own, a
 * block definition those of the model space.
 */
#include "export/older/OwnerGroups.h"

#include <unordered_map>

#include "export/ExportTexts.h"
#include "export/pass/ObjectExplode.h"
#include "export/pass/ViewportBlocks.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using namespace ZelExport;

namespace {

bool isLayout(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    return block && block->isLayout();
}

std::wstring nameOf(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    return block ? block->name() : L"";
}

// With an owner "Door" and a viewport block "VP1", the objects go into "Door_VP1". The loop
// variable is a copy, so its block can be swapped for this inner one.
ErrorStatus explodeGroup(Pass& pass, const OwnerGroup& group) {
    const bool isSpace = isLayout(group.owner);
    for (ViewportBlock viewport : viewportsOfSpace(pass, isSpace ? group.owner : pass.database.modelSpaceId())) {
        ErrorStatus status = ErrorStatus::Ok;
        if (!isSpace && !viewport.block.isNull()) {
            const std::wstring name = nameOf(group.owner) + L'_' + nameOf(viewport.block);
            // A star marks an unnamed block and can't be part of an ordinary name, so such a pair
            // gets another unnamed block.
            status = name.find(L'*') == std::wstring::npos ? getOrCreateBlock(name, viewport.block, pass.database)
                                                           : createExportBlock(L"*U", viewport.block, pass.database);
        }
        if (status == ErrorStatus::Ok)
            status = explodeIntoBlock(pass, viewport, group.ids);
        if (status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

}  // namespace

std::vector<OwnerGroup> ZelExport::groupByOwner(const XoDbObjectIdArray& ids,
                                                std::unordered_set<XoDbObjectId>& processed) {
    std::vector<OwnerGroup> groups;
    std::unordered_map<XoDbObjectId, size_t> places;
    for (const XoDbObjectId id : ids) {
        processed.insert(id);
        const XoDbOpened<XoDbObject> object(id);
        if (id.isErased(true) || report(ZelExportText::kObjectNotOpened, object.status()) != ErrorStatus::Ok)
            continue;
        // An index stays valid when the vector grows. Owners X, Y, X give the groups X with two
        // ids and Y with one.
        const auto [place, isNew] = places.try_emplace(object->ownerId(), groups.size());
        if (isNew)
            groups.push_back({object->ownerId()});
        groups[place->second].ids.append(id);
    }
    // Being stable, it keeps the order in which the blocks were met.
    std::stable_partition(groups.begin(), groups.end(), [](const OwnerGroup& group) { return !isLayout(group.owner); });
    return groups;
}

ErrorStatus ZelExport::explodeGroups(Pass& pass, const std::vector<OwnerGroup>& groups) {
    for (const OwnerGroup& group : groups) {
        if (pass.options.verbose)
            zelPrint(ZelExportText::kExplodingBlock, nameOf(group.owner));
        if (const ErrorStatus status = explodeGroup(pass, group); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

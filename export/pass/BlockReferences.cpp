// The walk only adds blocks and entities. References are replaced after it, so it never meets a reference that
// it has made, and objects that show other objects still find the originals.
// In the end the new entities take the places of their originals in the draw order.
#include "export/pass/BlockReferences.h"

#include "base/data/BlockAppend.h"
#include "base/entity/DbEntity.h"
#include "export/ExportTexts.h"
#include "export/pass/CleanUp.h"
#include "export/pass/ObjectExplode.h"
#include "export/pass/ViewportBlocks.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/objects/SpatialFilter.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "host/db/tables/SymbolNames.h"
#include "host/rx/ResultBuffer.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using namespace ZelExport;

namespace {

// Above this number uniqueBlockName gives up counting and falls back to an unnamed block.
constexpr int32_t kHighestBlockNumber = 32767;
constexpr const wchar_t* kUnnamed = L"*U";
constexpr size_t kObjectsPerCopiedBlock = 20;  // Copying a block takes about as long as drawing so many objects.

// The entities of one block, sorted by classifySpaceEntities. A reference that shows product
// objects is in both hostEntities and references, while a viewport is in drawOrder alone. The
// groups of splitByHostEntities leave hostEntities empty, because those entities stay where they
// are.
struct Contents {
    XoDbObjectIdArray drawOrder;  // all entities, from bottom to top
    XoDbObjectIdArray productObjects;
    XoDbObjectIdArray hostEntities;  // these are copied into the new block
    XoDbObjectIdArray references;    // those of the host entities that show product objects
};

// A replacement that waits until the walk is over. The owner is the block that gets the new
// reference. For a reference in a space with a viewport block this is the viewport's block, not
// the space that holds the old reference.
struct Replacement {
    XoDbObjectId reference, block, owner;
};

// Gives a null id for other entities and for references that can't be opened. The set of blocks
// with product objects has no such id, so these are not followed.
XoDbObjectId shownBlock(XoDbObjectId id) {
    if (!isOfClass(id, XoDbBlockReference::desc()))
        return {};
    const XoDbOpened<XoDbBlockReference> reference(id);
    return reference ? reference->blockTableRecord() : XoDbObjectId();
}

// An entity without an entry is its own origin. If B is a copy of the drawing's reference A, and C
// replaces B, then C gets the origin A and not B, so the draw order can be traced to the original
// in one step.
XoDbObjectId originOf(const Pass& pass, XoDbObjectId entity) {
    const auto origin = pass.origins.find(entity);
    return origin == pass.origins.end() ? entity : origin->second;
}

// A new block has none of these settings. Without the origin, the contents of a reference to the
// copy would be shifted against the old one.
ErrorStatus copyBlockProperties(const XoDbBlockTableRecord& from, XoDbObjectId to) {
    const XoDbOpened<XoDbBlockTableRecord> copy(to, OpenMode::ForWrite);
    if (!copy)
        return copy.status();
    copy->setInsertionUnits(from.insertionUnits());
    copy->setAnnotative(from.isAnnotative());
    copy->setExplodable(from.isExplodable());
    copy->setDescription(from.description().c_str());
    return copy->setOrigin(from.origin());
}

// The clone keeps the settings of the old reference and is pointed at the exploded block. The clip
// is copied separately, after the new reference has become part of the drawing.
ErrorStatus insertReplacementReference(Pass& pass, const Replacement& replacement) {
    const XoDbOpened<XoDbBlockReference> old(replacement.reference);
    if (!old)
        return old.status();
    std::unique_ptr<XoDbBlockReference> copy(static_cast<XoDbBlockReference*>(old->clone()));
    XoDbObjectId id;
    ErrorStatus status = copy ? copy->setBlockTableRecord(replacement.block) : ErrorStatus::NullObject;
    if (status == ErrorStatus::Ok)
        status = Zel::appendOneToBlock(replacement.owner, std::move(copy), &id);
    if (status != ErrorStatus::Ok)
        return status;
    pass.origins[id] = originOf(pass, replacement.reference);
    const XoDbOpened<XoDbBlockReference> appended(id, OpenMode::ForWrite);
    return appended ? copyClip(old.get(), appended.get()) : appended.status();
}

// Replaces the references to blocks with product objects by references to exploded copies. The
// members collect what the walk finds, namely the replacements and the draw orders, and the later
// steps of run work through these lists.
class ReferenceExploder {
public:
    explicit ReferenceExploder(Pass& pass) : m_pass(pass) {}

    // The old references are cloned before they are erased. The remaining blocks come after the
    // purge, so that blocks which it removed aren't exploded for nothing. The draw orders come
    // last, when all new entities and their origins are known; the older form leaves them out.
    ErrorStatus run() {
        ErrorStatus status = explodeSpaces();
        if (status == ErrorStatus::Ok)
            status = insertReplacementReferences();
        if (status == ErrorStatus::Ok)
            status = eraseReplacedReferences();
        if (status == ErrorStatus::Ok)
            status = explodeRemainingBlocks();
        return status == ErrorStatus::Ok && !m_pass.isOlderForm ? restoreDrawOrders() : status;
    }

private:
    // Finds the blocks that show product objects, directly or through other blocks.
    void findBlocksWithProductObjects() {
        // A work list that begins with the blocks that hold product objects themselves. For a
        // block A that is shown in B, which is shown in the model space, it goes from A to B to
        // the model space, and all three end up in the set.
        XoDbObjectIdArray found;
        for (const XoDbObjectId id : recordsOf(m_pass.database, XoDbTable::Blocks)) {
            const XoDbOpened<XoDbBlockTableRecord> block(id);
            if (block && !block->isFromExternalReference() &&
                std::ranges::any_of(block->entityIds(),
                                    [](XoDbObjectId entity) { return isOfClass(entity, ZelDbEntity::desc()); }))
                found.append(id);
        }
        while (!found.isEmpty()) {
            const XoDbOpened<XoDbBlockTableRecord> block(found.back());
            found.pop_back();
            XoDbObjectIdArray references;
            // A block that is in the set already adds no references, so the search ends even if
            // blocks show each other in a circle.
            if (block && m_blocksWithProductObjects.insert(block->id()).second)
                block->referenceIds(references);
            for (const XoDbObjectId id : references)
                if (const XoDbOpened<XoDbBlockReference> reference(id); reference)
                    found.append(reference->ownerId());
        }
    }

    ErrorStatus explodeSpaces() {
        findBlocksWithProductObjects();
        for (const XoDbObjectId space : collectLayoutBlocks(m_pass.database, true)) {
            // The space is sorted once, before any viewport adds something to it. What is made for
            // one viewport is therefore not taken as the contents for the next.
            Contents contents;
            if (const ErrorStatus status = classifySpaceEntities(space, contents); status != ErrorStatus::Ok)
                return status;
            for (const ViewportBlock& viewport : viewportsOfSpace(m_pass, space)) {
                // Kept as a member, because the nested calls need the viewport however deep they
                // are.
                m_viewport = viewport.viewport;
                // Without a block for the viewport the results go straight into the space.
                const ErrorStatus status = viewport.block.isNull() ? explodeContents(contents, space, {})
                                                                   : explodeForViewport(contents, space, viewport);
                if (status != ErrorStatus::Ok)
                    return status;
            }
        }
        return ErrorStatus::Ok;
    }

    // The host's entities stay in the space. Objects above and below one of them therefore need different blocks, of
    // which the first one is the viewport's own.
    ErrorStatus explodeForViewport(const Contents& contents, XoDbObjectId space, ViewportBlock viewport) {
        m_drawOrders.emplace_back(space, contents.drawOrder);
        std::vector<Contents> groups = m_pass.isOlderForm ? std::vector{contents} : splitByHostEntities(contents);
        // A space without product objects still gets the viewport's block inserted once, with
        // nothing in it.
        if (groups.empty())
            groups.emplace_back();
        const std::wstring name = XoDbOpened<XoDbBlockTableRecord>(viewport.block)->name();
        ErrorStatus status = ErrorStatus::Ok;
        for (size_t i = 0; i < groups.size() && status == ErrorStatus::Ok; ++i) {
            // The first group uses the block that the viewport came with. With the name "VP1" the
            // next groups get "VP1_1", "VP1_2" and so on, as far as these names are free. The
            // viewport is a local copy, so changing its block doesn't affect the caller.
            if (i > 0)
                status = createExportBlock(uniqueBlockName(m_pass, name), viewport.block, m_pass.database);
            if (status == ErrorStatus::Ok)
                status = insertViewportBlock(m_pass, viewport, space, groups[i].drawOrder);
            if (status == ErrorStatus::Ok)
                status = explodeContents(groups[i], viewport.block, {});
        }
        return status;
    }

    // For the order P1, H1, P2, R1, V, P3, H2, with product objects P, a listed reference R, host
    // entities H and a viewport V, the groups are {P1} and {P2, R1, P3}. The viewport doesn't
    // separate, and H2 at the end opens no empty group.
    static std::vector<Contents> splitByHostEntities(const Contents& contents) {
        const std::unordered_set<XoDbObjectId> references(contents.references.begin(), contents.references.end());
        std::vector<Contents> groups;
        // Starts as true so that the first object opens a group; groups.back() needs one.
        bool isSeparated = true;
        for (const XoDbObjectId id : contents.drawOrder) {
            const bool isProductObject = isOfClass(id, ZelDbEntity::desc());
            if (!isProductObject && !references.contains(id)) {
                isSeparated |= !isOfClass(id, XoDbViewport::desc());
                continue;
            }
            if (std::exchange(isSeparated, false))
                groups.emplace_back();
            groups.back().drawOrder.append(id);
            (isProductObject ? groups.back().productObjects : groups.back().references).append(id);
        }
        return groups;
    }

    // Explodes the product objects into the target, then goes down into the references, so this
    // method and explodeNestedReference call each other. The draw order is noted before anything
    // is added.
    ErrorStatus explodeContents(const Contents& contents, XoDbObjectId target, const ReferencePath& path) {
        m_drawOrders.emplace_back(target, contents.drawOrder);
        ErrorStatus status = explodeObjects(m_pass, contents.productObjects, target, m_viewport, &path);
        for (size_t i = 0; status == ErrorStatus::Ok && i < contents.references.size(); ++i)
            status = XoDbBlockWalk::goesOn(kObjectsPerCopiedBlock)
                         ? explodeNestedReference(contents.references[i], target, path)
                         : ErrorStatus::OutOfRange;
        return status;
    }

    // The path is passed by value, so each branch extends its own copy and nothing has to be
    // undone on the way back. m_walkedBlocks is shared instead and must be popped, also after a
    // failure.
    ErrorStatus explodeNestedReference(XoDbObjectId id, XoDbObjectId target, ReferencePath path) {
        XoDbOpened<XoDbBlockReference> reference(id);
        if (!reference)
            return reference.status();
        const XoDbObjectId block = reference->blockTableRecord();
        path.references.append(id);
        // The inner transformation stands on the right and acts first. If the outer reference
        // scales by 2 and the inner one shifts by 3, a point at 1 goes to (1 + 3) * 2 = 8.
        path.blockToWorld = path.blockToWorld * reference->blockTransform();
        reference.close();
        if (m_walkedBlocks.contains(block))  // Only a damaged drawing has a block inside itself.
            return ErrorStatus::BlockInsideItself;

        Contents contents;
        XoDbObjectId copy;
        ErrorStatus status = classifySpaceEntities(block, contents);
        if (status == ErrorStatus::Ok)
            status = copyBlock(block, contents, copy);
        if (status != ErrorStatus::Ok)
            return status;
        // From here on the ids in contents.references are those of the copies, so nested
        // replacements concern the new block and leave the original definition alone.
        m_replacements.push_back({id, copy, target});
        const XoDbBlockWalk walk(block, L"the drawing can't be exported");
        m_walkedBlocks.append(block);
        status = explodeContents(contents, copy, path);
        m_walkedBlocks.pop_back();
        return status;
    }

    // Makes a new block of the host entities. `contents.references` then lists their copies.
    ErrorStatus copyBlock(XoDbObjectId id, Contents& contents, XoDbObjectId& copy) {
        // A new block is made for each reference met and for each viewport, because the exploded
        // form can depend on both. The number in its name keeps these copies apart.
        XoDbOpened<XoDbBlockTableRecord> block(id);
        ErrorStatus status =
            block ? createExportBlock(uniqueBlockName(m_pass, block->name()), copy, m_pass.database) : block.status();
        if (status == ErrorStatus::Ok)
            status = copyBlockProperties(*block, copy);
        block.close();
        XoDbIdMapping mapping;
        if (status == ErrorStatus::Ok && !contents.hostEntities.isEmpty())
            status = m_pass.database.deepCloneObjects(contents.hostEntities, copy, mapping);
        // Lets a copy be traced to its original when the draw orders are restored.
        for (const XoDbObjectId entity : contents.hostEntities)
            m_pass.origins[mapping.valueOf(entity)] = entity;
        // The references are a part of the host entities, so the mapping has a copy for each of
        // them.
        for (XoDbObjectId& reference : contents.references)
            reference = mapping.valueOf(reference);
        return status;
    }

    // Serves block definitions as well as spaces. The older form takes the entities in their
    // stored order instead of the draw order.
    ErrorStatus classifySpaceEntities(XoDbObjectId id, Contents& contents) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        if (!block)
            return block.status();
        contents.drawOrder = m_pass.isOlderForm ? block->entityIds() : xodbDrawOrder(*block);
        for (const XoDbObjectId entity : contents.drawOrder) {
            if (isOfClass(entity, ZelDbEntity::desc())) {
                contents.productObjects.append(entity);
            } else if (!isOfClass(entity, XoDbViewport::desc())) {
                contents.hostEntities.append(entity);
                // References that the pass itself has inserted are host entities like others, but
                // are not followed.
                if (!m_pass.inserted.contains(entity) && m_blocksWithProductObjects.contains(shownBlock(entity)))
                    contents.references.append(entity);
            }
        }
        return ErrorStatus::Ok;
    }

    ErrorStatus insertReplacementReferences() const {
        // All old references still exist here, so one that is listed several times can be cloned
        // each time.
        for (const Replacement& replacement : m_replacements)
            if (const ErrorStatus status = insertReplacementReference(m_pass, replacement); status != ErrorStatus::Ok)
                return report(ZelExportText::kBlockNotWritable, status);
        return ErrorStatus::Ok;
    }

    // A reference that several viewports show is listed once for each.
    ErrorStatus eraseReplacedReferences() const {
        XoDbObjectIdArray blocks;
        std::unordered_set<XoDbObjectId> listed;
        for (const Replacement& replacement : m_replacements) {
            if (replacement.reference.isErased())
                continue;
            // References on locked layers must go as well, or they would show the old block beside
            // the new one.
            const XoDbOpened<XoDbBlockReference> old(replacement.reference, OpenMode::ForWrite,
                                                     {.onLockedLayer = true});
            if (const ErrorStatus status = old ? old->erase() : old.status(); status != ErrorStatus::Ok)
                return report(ZelExportText::kNotErased, status);
            // The erased reference is still open, so its block can be read. Each block is handed
            // to the purge once, however many references showed it.
            if (listed.insert(old->blockTableRecord()).second)
                blocks.append(old->blockTableRecord());
        }
        purgeAndErase(m_pass.database, blocks, m_pass.options.verbose && !m_pass.isOlderForm);
        return ErrorStatus::Ok;
    }

    // No space shows these blocks any more, but the clean-up would empty them.
    ErrorStatus explodeRemainingBlocks() {
        for (const XoDbObjectId id : recordsOf(m_pass.database, XoDbTable::Blocks)) {
            XoDbOpened<XoDbBlockTableRecord> block(id);
            // The spaces have been exploded already, and blocks of external references belong to
            // other drawings.
            if (!block || block->isLayout() || block->isFromExternalReference() || block->isDependent())
                continue;
            XoDbObjectIdArray objects = block->entityIds();
            std::erase_if(objects, [](XoDbObjectId entity) { return !isOfClass(entity, ZelDbEntity::desc()); });
            if (m_pass.options.verbose && !objects.isEmpty())
                zelPrint(ZelExportText::kExplodingBlock, block->name());
            // The order has to be read before the new entities are added, and the block closed
            // before explodeIntoBlock changes it.
            if (!objects.isEmpty())
                m_drawOrders.emplace_back(id, xodbDrawOrder(*block));
            block.close();
            if (const ErrorStatus status = explodeIntoBlock(m_pass, {}, objects); status != ErrorStatus::Ok)
                return status;
        }
        return ErrorStatus::Ok;
    }

    ErrorStatus restoreDrawOrders() const {
        // The product objects are still in the drawing at this point, since the clean-up comes
        // later. This marks them as entities that will go.
        const auto isErasedLater = [](XoDbObjectId id) { return isOfClass(id, ZelDbEntity::desc()); };
        for (const auto& [block, originals] : m_drawOrders)
            if (const ErrorStatus status = xodbTakePlacesOfOrigins(block, originals, m_pass.origins, isErasedLater);
                status != ErrorStatus::Ok)
                return report(ZelExportText::kBlockNotWritable, status);
        return ErrorStatus::Ok;
    }

    Pass& m_pass;
    XoDbObjectId m_viewport;
    XoDbObjectIdArray m_walkedBlocks;  // those of the present path
    std::vector<Replacement> m_replacements;
    std::vector<std::pair<XoDbObjectId, XoDbObjectIdArray>> m_drawOrders;  // for each changed block, its originals
    std::unordered_set<XoDbObjectId> m_blocksWithProductObjects;
};

}  // namespace

// The explorer of references lives for one call, so its lists start empty each time. What must
// last longer, such as the origins and block numbers, is kept in the pass.
ErrorStatus ZelExport::explodeBlockReferences(Pass& pass) {
    return ReferenceExploder(pass).run();
}

// If "Door_1" exists, "Door" gives "Door_2", and the next call goes on with 3. The counter for a
// name stays in the pass, so numbers that were tried are not tried again.
std::wstring ZelExport::uniqueBlockName(Pass& pass, const std::wstring& name) {
    if (name.empty() || name.find(L'*') != std::wstring::npos)
        return kUnnamed;
    int32_t& next = pass.blockNumbers.try_emplace(name, 1).first->second;
    while (next <= kHighestBlockNumber) {
        const std::wstring numbered = xoFormat(L"%s_%d", name, next++);
        // A name that is not valid won't become so with a higher number, so the search ends.
        if (xodbSNValid(numbered.c_str(), false, &pass.database) != XoResult::Normal)
            break;
        if (xodbFindRecord(pass.database, XoDbTable::Blocks, numbered.c_str()).isNull())
            return numbered;
    }
    return kUnnamed;
}

ErrorStatus ZelExport::copyClip(const XoDbBlockReference* from, XoDbBlockReference* to) {
    if (!from || !to)
        return ErrorStatus::MissingArgument;
    XoDbObject* clip = nullptr;
    ErrorStatus status = XoDbIndexFilterManager::getFilter(from, XoDbSpatialFilter::desc(), OpenMode::ForRead, clip);
    // A reference without a clip is the usual case and counts as success. Other failures are
    // passed on.
    if (status != ErrorStatus::Ok)
        return status == ErrorStatus::KeyNotFound ? ErrorStatus::Ok : status;
    // getFilter returns the clip open, so it has to be closed here once it has been cloned.
    std::unique_ptr<XoDbObject> copy(static_cast<XoDbObject*>(clip->clone()));
    clip->close();
    status = copy ? XoDbIndexFilterManager::addFilter(to, copy.get()) : ErrorStatus::InvalidInput;
    // After addFilter succeeds the copy belongs to the drawing and is closed, not deleted. If it
    // fails, the unique_ptr deletes the copy.
    if (status == ErrorStatus::Ok)
        copy.release()->close();
    return status;
}

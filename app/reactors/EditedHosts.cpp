#include "app/reactors/EditedHosts.h"

#include "app/documents/CoreDatabaseData.h"
#include "app/subsystems/Blocks.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"

using XoDb::OpenMode;

// Makes an anchor that leads to the copy, or through it, lead to the original in the edited reference.
static void leadToOriginal(ZelDbPathAnchor& anchor, XoDbObjectId copy, XoDbObjectId original, XoDbObjectId reference) {
    const ZelObjectEntry host = anchor.hostObject();
    XoDbObjectIdArray path{reference};
    if (host.path.isEmpty() && host.id == copy) {
        anchor.setHostObjectPath(original, path);
    } else if (!host.path.isEmpty() && host.path.front() == copy) {
        path.append(original);
        path.insert(path.end(), host.path.begin() + 1, host.path.end());
        anchor.setHostObjectPath(host.id, path);
    }
}

void anchorToOriginals(const XoDbLongTransaction& transaction) {
    const XoDbObjectId reference = transaction.throughReference();
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(transaction.destinationBlock().database());
    if (!graph || reference.isErased())
        return;
    std::unordered_map<XoDbObjectId, XoDbObjectId> originals = transaction.savedOriginals();
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true}))
        originals.emplace(member.id, member.origin);
    for (const auto& [copy, original] : originals) {
        if (original.isErased() || original == copy)
            continue;
        XoDbObjectIdArray followers;
        graph->referringTo(copy, followers);
        for (const XoDbObjectId id : followers) {
            const XoDbOpened<ZelDbAnchorableEntity> follower(id);
            const XoDbObjectId anchorId = follower ? follower->anchorId() : XoDbObjectId();
            if (const XoDbOpened<ZelDbPathAnchor> anchor(anchorId, OpenMode::ForWrite); anchor)
                leadToOriginal(*anchor, copy, original, reference);
            Zel::settleAnchor(anchorId);
        }
    }
}

void anchorWithinReference(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    const auto isThere = [&](XoDbObjectId id) { return id.database() == copies.destinationDatabase(); };
    for (const XoDbIdPair& pair : copies) {
        if (!pair.isCloned || !pair.key.isKindOf(ZelDbPathAnchor::desc()))
            continue;
        const XoDbOpened<ZelDbPathAnchor> original(pair.key);
        const ZelObjectEntry host = original ? original->hostObject() : ZelObjectEntry();
        const auto start = std::ranges::find_if(host.path, isThere);
        if (host.path.isEmpty() || host.id.isErased() || (start == host.path.end() && !isThere(host.id)))
            continue;
        if (const XoDbOpened<ZelDbPathAnchor> copy(pair.value, OpenMode::ForWrite); copy)
            copy->setHostObjectPath(host.id, XoDbObjectIdArray(start, host.path.end()));
    }
    for (const XoDbIdPair& pair : copies)
        if (const XoDbOpened<ZelDbAnchorableEntity> entity(pair.isCloned ? pair.value : XoDbObjectId());
            entity && entity->ownerId() == transaction.originBlock())
            Zel::settleAnchor(entity->anchorId());
    // An anchor that was copied describes the place of its entity already. It must not be determined from that place
    // once more, since another node of the host can be near it now.
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(copies.destinationDatabase());
    if (drawing && drawing->anchorReactor())
        anchorIds(*drawing->anchorReactor(), ZelAnchorList::UpdateQueue)->clear();
}

// The sections keep the erased reference in their lists, since undo and another check-in can restore it.
void showPiecesInSections(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(transaction.originBlock().database());
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> pieces;  // by the block reference that they replace
    for (const XoDbIdPair& pair : copies) {
        const XoDbObjectId whole = pair.isCloned ? transaction.placeTakenBy(pair.key) : XoDbObjectId();
        if (!whole.isErased() || !whole.isKindOf(XoDbBlockReference::desc()) || transaction.isCopy(pair.key))
            continue;
        if (const XoDbOpened<XoDbEntity> piece(pair.value); piece && piece->ownerId() == transaction.originBlock())
            pieces[whole].append(pair.value);
    }
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> added;  // by the section
    for (const auto& [whole, parts] : pieces) {
        XoDbObjectIdArray users;
        if (graph)
            graph->referringTo(whole, users);
        for (const XoDbObjectId id : users)
            if (id.isKindOf(ZelDbSectionSource::desc()))
                added[id].append(parts);
    }
    for (const auto& [id, parts] : added)
        if (const XoDbOpened<ZelDbSectionSource> section(id, OpenMode::ForWrite, {.onLockedLayer = true}); section) {
            XoDbObjectIdArray shown = section->includedObjects();
            shown.append(parts);
            section->setIncludedObjects(shown);
        }
}

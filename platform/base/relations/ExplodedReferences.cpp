// The host's event for a copy has no result. If a step fails here, that one object stays as it was.
#include "base/relations/ExplodedReferences.h"

#include <functional>

#include "base/anchors/Frames.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

void copySets(const XoDbIdMapping& mapping) {
    for (const XoDbObjectId id : Zel::propertySetHoldersOf(mapping.explodedReference())) {
        const XoDbOpened<ZelDbPropertySetHolder> holder(id);
        ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
        if (path.adoptPieces(mapping))
            Zel::copyPropertySets(id, path);
    }
}

// `adopt` changes a path, and returns whether it has done so. `move` then changes the anchor.
void moveAnchors(XoDbObjectId reference, XoDbDatabase* drawing, const std::function<bool(ZelStoredPath&)>& adopt,
                 const std::function<void(ZelDbPathAnchor&, const ZelObjectEntry&)>& move) {
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users) {
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
        ZelStoredPath path = anchor ? anchor->storedPath() : ZelStoredPath();
        if (!adopt(path) || anchor->upgradeOpen() != ErrorStatus::Ok)
            continue;
        if (const std::optional<ZelObjectEntry> host = path.resolve(); host)
            move(*anchor, *host);
        else
            anchor->setStoredPath(path);  // The host is in a reference that is not loaded.
    }
}

// Returns the reference, those that show the block that contains it, and so on.
XoDbObjectIdArray referencesLeadingTo(XoDbObjectId reference) {
    const XoDbOpened<XoDbEntity> entity(reference);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
    XoDbObjectIdArray references;
    if (block)
        block->referenceIds(references, /*directOnly=*/false);
    references.append(reference);
    return references;
}

// The copy can have been cut since, but it has not been moved within its block.
void moveToCopy(ZelDbPathAnchor& anchor, const ZelObjectEntry& host) {
    const XoDbOpened<XoDbEntity> former(anchor.hostId(), OpenMode::ForRead, {.erased = true}), copy(host.id);
    if (former && copy)
        anchor.replaceHost(host, Zel::frameOfHost(*former).inverse() * Zel::frameOfHost(*copy));
}

XoDbObjectIdArray piecesOf(const XoDbIdMapping& mapping) {
    const XoDbOpened<XoDbEntity> reference(mapping.explodedReference());
    XoDbObjectIdArray pieces;
    for (const XoDbIdPair& pair : mapping)  // also has the data of the pieces
        if (const XoDbOpened<XoDbEntity> piece(pair.value); piece && piece->ownerId() == reference->ownerId())
            pieces.append(pair.value);
    return pieces;
}

// The frames of plain pieces don't show that the reference was turned during an edit in place before it was exploded.
void noteTurnInEdits(const XoDbIdMapping& mapping) {
    const XoDbOpened<XoDbBlockReference> reference(mapping.explodedReference());
    const XoDbObjectIdArray pieces = reference ? piecesOf(mapping) : XoDbObjectIdArray();
    if (pieces.isEmpty())
        return;
    for (const XoDbObjectId id : xodbLongTransactions(*reference->database())) {
        const XoDbOpened<XoDbLongTransaction> edit(id);
        XoDbObjectIdArray path = edit ? edit->pathOfPiece(pieces.front()) : XoDbObjectIdArray();
        if (path.isEmpty())
            continue;
        path.pop_back();
        const XoGeMatrix3d former = edit->placement() * Zel::pathTransform(path, /*withErased=*/true);
        const XoGeMatrix3d motion = reference->blockTransform() * former.inverse();
        if (motion.isScaledOrtho() && !Zel::hasSameAxes(motion, {}))
            Zel::noteTransformedInEdits(pieces, motion, XoDbNewFrame::Cause::Turned);
    }
}

void showPieces(XoDbObjectId section, const XoDbIdMapping& mapping) {
    const XoDbOpened<ZelDbSectionSource> source(section, OpenMode::ForWrite, {.onLockedLayer = true});
    if (!source)
        return;
    XoDbObjectIdArray shown;
    for (const XoDbObjectId id : source->includedObjects())
        if (id == mapping.explodedReference())
            shown.append(piecesOf(mapping));
        else
            shown.append(id);
    source->setIncludedObjects(shown);
}

}  // namespace

void Zel::handOverToPieces(const XoDbIdMapping& mapping) {
    const XoDbObjectId reference = mapping.explodedReference();
    if (reference.isNull())
        return;
    copySets(mapping);
    noteTurnInEdits(mapping);
    moveAnchors(
        reference, reference.database(), [&](ZelStoredPath& path) { return path.adoptPieces(mapping); },
        [](ZelDbPathAnchor& anchor, const ZelObjectEntry& host) { anchor.setHostObjectPath(host.id, host.path); });
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users)
        if (id.isKindOf(ZelDbSectionSource::desc()))
            showPieces(id, mapping);
}

void Zel::handOverToCopies(XoDbObjectId reference, const XoDbIdMapping& mapping, XoDbDatabase* drawing) {
    for (const XoDbObjectId id : referencesLeadingTo(reference))
        for (const XoDbObjectId holderId : id.database() == drawing ? propertySetHoldersOf(id) : XoDbObjectIdArray()) {
            const XoDbOpened<ZelDbPropertySetHolder> holder(holderId, OpenMode::ForWrite);
            if (ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
                path.adoptCopies(reference, mapping))
                holder->setStoredPath(path);
        }
    moveAnchors(
        reference, drawing, [&](ZelStoredPath& path) { return path.adoptCopies(reference, mapping); }, &moveToCopy);
}

std::function<void(XoDbObjectId)> Zel::prepareToFollowCopy(XoDbObjectId reference) {
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    std::vector<std::pair<XoDbObjectId, ZelObjectEntry>> hosts;  // by their followers
    for (const XoDbObjectId id : users) {
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
        const ZelObjectEntry host = anchor ? anchor->hostObject() : ZelObjectEntry();
        if (!host.path.isEmpty() && host.path.front() == reference && host.isPresent())
            hosts.emplace_back(id, host);
    }
    return [hosts = std::move(hosts)](XoDbObjectId copy) {
        for (const auto& [id, host] : hosts) {
            const XoDbOpened<ZelDbAnchorableEntity> follower(id);
            const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
            ZelObjectEntry inCopy = host;
            inCopy.path.front() = copy;
            if (anchor && !anchor->hostObject().isPresent() && anchor->upgradeOpen() == ErrorStatus::Ok)
                anchor->replaceHost(inCopy, XoGeMatrix3d::kIdentity);
        }
    };
}

// The host's event for a copy has no result. If a step fails here, that one object stays as it was.
#include "base/relations/ExplodedReferences.h"

#include <functional>

#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// The path is changed in a local copy, so the holder in the reference keeps its own and the sets
// are copied to the piece. handOverToCopies() instead writes the new path back to the holder.
void copySets(const XoDbIdMapping& mapping) {
    for (const XoDbObjectId id : Zel::propertySetHoldersOf(mapping.explodedReference())) {
        const XoDbOpened<ZelDbPropertySetHolder> holder(id);
        ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
        if (path.adoptPieces(mapping))
            Zel::copyPropertySets(id, path);
    }
}

// Changes the paths through the reference, of anchors and of data, that `adopt` changes. It returns whether it does.
void changePaths(XoDbObjectId reference, const std::function<bool(ZelStoredPath&)>& adopt) {
    // The users are listed in full before the first path is changed, because each change can alter
    // the relations that the graph would report.
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users) {
        // An anchored entity has its path in its anchor, so the anchor is opened in its place.
        // Other users are opened themselves.
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbObject> object(follower ? follower->anchorId() : id);
        auto* const owner = dynamic_cast<ZelStoredPathOwner*>(object.get());
        ZelStoredPath path = owner ? owner->presentPath() : ZelStoredPath();
        // Objects are opened for write only once their path has really changed. `adopt` must
        // return false for an empty path, because `object` and `owner` can be null then.
        if (adopt(path) && object->upgradeOpen() == ErrorStatus::Ok)
            owner->setPresentPath(path);
    }
}

// Returns the reference, those that show the block that contains it, and so on.
XoDbObjectIdArray referencesLeadingTo(XoDbObjectId reference) {
    // If reference D lies in a block that R1 and R2 show, the result is R1, R2, D. If the block
    // can't be opened or has no references, it is D alone.
    const XoDbOpened<XoDbEntity> entity(reference);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
    XoDbObjectIdArray references;
    if (block)
        block->referenceIds(references, /*directOnly=*/false);
    references.append(reference);
    return references;
}

// Pieces are told from their data by the owner: they lie in the same block as the exploded
// reference. That reference must still open for reading, because its owner is asked for without a
// test.
XoDbObjectIdArray piecesOf(const XoDbIdMapping& mapping) {
    const XoDbOpened<XoDbEntity> reference(mapping.explodedReference());
    XoDbObjectIdArray pieces;
    for (const XoDbIdPair& pair : mapping)  // also has the data of the pieces
        if (const XoDbOpened<XoDbEntity> piece(pair.value); piece && piece->ownerId() == reference->ownerId())
            pieces.append(pair.value);
    return pieces;
}

void showPieces(XoDbObjectId section, const XoDbIdMapping& mapping) {
    const XoDbOpened<ZelDbSectionSource> source(section, OpenMode::ForWrite, {.onLockedLayer = true});
    if (!source)
        return;
    // The list is built anew so that the pieces take the place of the reference and the order is
    // kept: A, reference, B becomes A, piece 1, piece 2, B.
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
    // Other copies have no exploded reference and end here.
    const XoDbObjectId reference = mapping.explodedReference();
    if (reference.isNull())
        return;
    copySets(mapping);
    changePaths(reference, [&](ZelStoredPath& path) { return path.adoptPieces(mapping); });
    // The graph is asked again because changePaths() may have moved some users from the reference
    // to the pieces. A section holds a list of objects, not a path, so it needs a step of its own.
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users)
        if (id.isKindOf(ZelDbSectionSource::desc()))
            showPieces(id, mapping);
}

void Zel::handOverToCopies(XoDbObjectId reference, const XoDbIdMapping& mapping) {
    // The path of a set can begin at an outer reference and lead through this one, so the holders
    // of those outer references are searched too.
    for (const XoDbObjectId id : referencesLeadingTo(reference))
        for (const XoDbObjectId holderId : propertySetHoldersOf(id)) {
            const XoDbOpened<ZelDbPropertySetHolder> holder(holderId, OpenMode::ForWrite);
            if (ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
                path.adoptCopies(reference, mapping))
                holder->setStoredPath(path);
        }
    changePaths(reference, [&](ZelStoredPath& path) { return path.adoptCopies(reference, mapping); });
}

// This works in two steps because the hosts can be read only while the reference still has them.
// The first step notes each follower with its host, and the returned function compares this with
// what is left.
std::function<void(XoDbObjectId)> Zel::prepareToFollowCopy(XoDbObjectId reference) {
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    std::vector<std::pair<XoDbObjectId, ZelObjectEntry>> hosts;  // by their followers
    for (const XoDbObjectId id : users) {
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
        const ZelObjectEntry host = anchor ? anchor->hostObject() : ZelObjectEntry();
        // Kept are hosts that exist now and whose path begins with this reference. Those reached
        // through an outer reference have another first step and are left out.
        if (!host.path.isEmpty() && host.path.front() == reference && host.isPresent())
            hosts.emplace_back(id, host);
    }
    // The list is moved into the function, which can therefore be called after this one has
    // returned.
    return [hosts = std::move(hosts)](XoDbObjectId copy) {
        for (const auto& [id, host] : hosts) {
            const XoDbOpened<ZelDbAnchorableEntity> follower(id);
            const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
            ZelObjectEntry inCopy = host;
            // Only the first step of the path is replaced: reference, inner becomes copy, inner.
            // The object's id is kept, which is why the copy must show the former definition.
            inCopy.path.front() = copy;
            // The host is looked up again, so a follower whose host survived in the reference
            // stays with it.
            if (anchor && !anchor->hostObject().isPresent() && anchor->upgradeOpen() == ErrorStatus::Ok)
                anchor->setPresentPath({inCopy.path, inCopy.id});
        }
    };
}

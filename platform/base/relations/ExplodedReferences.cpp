// The host's event for a copy has no result. If a step fails here, that one object stays as it was.
#include "base/relations/ExplodedReferences.h"

#include <functional>
#include <unordered_set>

#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

void copySets(const XoDbIdMapping& mapping) {
    for (const XoDbObjectId id : Zel::propertySetHoldersOf(mapping.explodedReference())) {
        const XoDbOpened<ZelDbPropertySetHolder> holder(id);
        ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
        if (const auto place = path.adoptPieces(mapping) ? path.resolve() : std::nullopt; place)
            Zel::copyPropertySets(id, *place);
    }
}

// `adopt` changes a path, and returns whether it has done so.
void moveAnchors(XoDbObjectId reference, const std::function<bool(ZelStoredPath&)>& adopt) {
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users) {
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId());
        ZelStoredPath path = anchor ? anchor->storedPath() : ZelStoredPath();
        const auto host = adopt(path) ? path.resolve() : std::nullopt;
        if (host && anchor->upgradeOpen() == ErrorStatus::Ok)
            anchor->setHostObjectPath(host->id, host->path);
    }
}

// Returns the reference, those that show the block that contains it, and so on.
XoDbObjectIdArray referencesLeadingTo(XoDbObjectId reference) {
    XoDbObjectIdArray references{reference};
    std::unordered_set<XoDbObjectId> blocks;
    for (size_t i = 0; i < references.size(); ++i) {
        const XoDbOpened<XoDbEntity> entity(references[i]);
        const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
        if (block && !block->isLayout() && blocks.insert(block->id()).second)
            block->referenceIds(references);
    }
    return references;
}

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
    XoDbObjectIdArray shown;
    for (const XoDbObjectId id : source->includedObjects())
        shown.append(id == mapping.explodedReference() ? piecesOf(mapping) : XoDbObjectIdArray{id});
    source->setIncludedObjects(shown);
}

}  // namespace

void Zel::handOverToPieces(const XoDbIdMapping& mapping) {
    const XoDbObjectId reference = mapping.explodedReference();
    if (reference.isNull())
        return;
    copySets(mapping);
    moveAnchors(reference, [&](ZelStoredPath& path) { return path.adoptPieces(mapping); });
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users)
        if (id.isKindOf(ZelDbSectionSource::desc()))
            showPieces(id, mapping);
}

void Zel::handOverToCopies(XoDbObjectId reference, const XoDbIdMapping& mapping) {
    for (const XoDbObjectId id : referencesLeadingTo(reference))
        for (const XoDbObjectId holderId : propertySetHoldersOf(id)) {
            const XoDbOpened<ZelDbPropertySetHolder> holder(holderId, OpenMode::ForWrite);
            if (ZelStoredPath path = holder ? holder->storedPath() : ZelStoredPath();
                path.adoptCopies(reference, mapping))
                holder->setStoredPath(path);
        }
    moveAnchors(reference, [&](ZelStoredPath& path) { return path.adoptCopies(reference, mapping); });
}

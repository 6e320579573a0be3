// The host's event for a copy has no result. If a step fails here, that one object stays as it was.
#include "base/relations/ExplodedReferences.h"

#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"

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

void moveAnchor(const ZelDbAnchorableEntity& follower, const XoDbIdMapping& mapping) {
    const XoDbOpened<ZelDbPathAnchor> anchor(follower.anchorId());
    ZelStoredPath path = anchor ? anchor->storedPath() : ZelStoredPath();
    const auto host = path.adoptPieces(mapping) ? path.resolve() : std::nullopt;
    if (host && anchor->upgradeOpen() == ErrorStatus::Ok)
        anchor->setHostObjectPath(host->id, host->path);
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
    XoDbObjectIdArray users;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(reference.database()))
        graph->referringTo(reference, users);
    for (const XoDbObjectId id : users) {
        if (const XoDbOpened<ZelDbAnchorableEntity> follower(id); follower)
            moveAnchor(*follower, mapping);
        if (id.isKindOf(ZelDbSectionSource::desc()))
            showPieces(id, mapping);
    }
}

// ZelSelectSimilar selects all objects in the current space that have the same class, layer, and style or block as one
// of the selected objects.
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/selection/Pickfirst.h"

namespace {

struct Look {
    XoDbObjectId layer;
    // Null for entities that are neither the product's own nor exactly block references, so those
    // are compared by layer and class alone.
    XoDbObjectId styleOrBlock;
    const XoRxClass* exactClass;

    // Gives std::set its order and its notion of equality. A field added to Look automatically
    // becomes one more condition for similarity.
    auto operator<=>(const Look&) const = default;
};

Look lookOf(const XoDbEntity& entity) {
    Look look{entity.layerId(), {}, entity.isA()};
    if (const auto* productEntity = xoCast<ZelDbEntity>(&entity))
        look.styleOrBlock = productEntity->styleId();
    else if (entity.isA() == XoDbBlockReference::desc())
        look.styleOrBlock = entity.shownBlockId();
    return look;
}

}  // namespace

void ZelCoreCommands::selectSimilar() {
    ZelUiPrEntitySet prompt;
    if (prompt.go() != PromptResult::Value)
        return;
    // Selected objects with equal looks share one entry. A candidate has to match just one entry,
    // but in all three fields.
    std::set<Look> looks;
    for (const XoDbObjectId id : prompt.selectedIds())
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            looks.insert(lookOf(*entity));

    XoDbObjectIdArray candidates, similar;
    Zel::blockEntityIds(currentSpaceId(), candidates);
    for (const XoDbObjectId id : candidates) {
        const XoDbOpened<XoDbEntity> entity(id);
        // The test of `entity` must come first, since the others dereference it. Objects that are
        // invisible or on a hidden layer are left out, even if their look matches.
        if (entity && entity->isVisible() && looks.contains(lookOf(*entity)) && !Zel::isLayerHidden(entity->layerId()))
            similar.append(id);
    }
    Zelu::setPickfirstIds(similar);
}

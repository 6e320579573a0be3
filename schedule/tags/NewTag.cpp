#include "schedule/tags/NewTag.h"

#include <utility>

#include "app/services/EntityLayer.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Append.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/properties/TagLooks.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

// The size of an annotative tag holds for the first scale that it gets. The scales of the source therefore come before
// the current one, so that both tags have the same size at every scale.
static void takeScalesOf(XoDbObjectId source, ZelDbMvBlockRef& tag) {
    if (!tag.isAnnotative())
        return;
    PerScaleData& scales = *tag.perScaleData();
    const PerScaleData own = std::exchange(scales, PerScaleData());
    scales.setAnnotative(true);
    copyAnnotationScales(source, tag);
    for (const PerScaleData::Entry& entry : own.entries())
        scales.add(entry.scale);
}

void ZelTagLayer::applyTo(XoDbEntity& entity) const {
    if (!runByTool)
        Zel::applyLayerKey(entity, key.c_str(), xodbWorkingDatabase());
    else if (!id.isNull())
        entity.setLayerId(id);
    else
        Zelu::setEntityLayer(&entity, standard, key, overrides);
}

std::unique_ptr<ZelDbMvBlockRef> ZelNewTag::build() const {
    auto tag = std::make_unique<ZelDbMvBlockRef>();
    tag->initFromDatabase(xodbWorkingDatabase());
    if (definition.isErased() || tag->setDefinition(definition) != ErrorStatus::Ok ||
        tag->blockRefSetScale(settings.scale) != ErrorStatus::Ok || tag->setUnitFactor(unitFactor) != ErrorStatus::Ok)
        return nullptr;
    Zel::setUpNewEntity(*tag);
    return tag;
}

XoDbObjectId ZelNewTag::append(std::unique_ptr<ZelDbMvBlockRef> tag) const {
    XoDbObjectId id;
    if (!tag || settings.apply(*tag) != ErrorStatus::Ok)
        return id;
    layer.applyTo(*tag);
    if (!source.isNull()) {
        takeScalesOf(source, *tag);
        Zel::copyLooks(source, *tag);
    }
    Zel::appendToCurrentSpace(std::move(tag), &id);  // a failure leaves the id null
    return id;
}

void copyAnnotationScales(XoDbObjectId sourceId, XoDbEntity& entity) {
    const XoDbOpened<XoDbEntity> source(sourceId);
    auto* const contexts = xoCast<XoDbObjectContextPE>(entity.queryX(XoDbObjectContextPE::desc()));
    if (!source || !contexts)
        return;
    for (XoDbEntityScaleIterator scales(*source); !scales.done(); scales.next())
        contexts->addContext(&entity, scales.scaleId());  // refused for a scale that it has already
}

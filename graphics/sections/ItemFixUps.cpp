/*
 * Makes section items fit for storing in a target database by exchanging ids that belong to other
 * databases. Each item passes through four fixes, for material, layer, linetype and plot style,
 * which share two parallel lists so that an id, once mapped, is not mapped again. Where mapping
 * fails, the first three fall back to a default of the target, while a plot style stays as it is.
 */
#include "graphics/sections/ItemFixUps.h"

#include "base/data/ForeignTraits.h"
#include "base/materials/MaterialDef.h"
#include "host/db/Database.h"
#include "util/transfer/ObjectCopier.h"

using Volo::ErrorStatus;

namespace {

using Mapping = bool (*)(XoDbDatabase* target, XoDbObjectId id, XoDbObjectId& mapped);

// Returns false, with the id unchanged, if it can't be mapped.
bool mapThroughCache(Mapping map, XoDbDatabase* target, XoDbObjectId& id, XoDbObjectIdArray& sourceIds,
                     XoDbObjectIdArray& targetIds) {
    // Entry i of sourceIds belongs to entry i of targetIds, so both must grow together. The first
    // item with a foreign layer finds index 0 equal to size 0 and maps it; the next one with that
    // layer finds index 0 below size 1 and takes the stored id. Failures are not stored and are
    // tried again.
    const size_t index = std::find(sourceIds.begin(), sourceIds.end(), id) - sourceIds.begin();
    if (index == sourceIds.size()) {
        XoDbObjectId mapped;
        if (!map(target, id, mapped))
            return false;
        sourceIds.append(id);
        targetIds.append(mapped);
    }
    id = targetIds[index];
    return true;
}

bool mapRecord(XoDbDatabase* target, XoDbObjectId id, XoDbObjectId& mapped) {
    return Zel::mapRecordToDatabase(id, target, mapped) == ErrorStatus::Ok;
}

bool mapPlotStyle(XoDbDatabase* target, XoDbObjectId id, XoDbObjectId& mapped) {
    return Zel::mapPlotStyleToDatabase(id, target, mapped) == ErrorStatus::Ok;
}

// A null id has no database and gives false, so callers with a default test for null themselves.
bool isFromReference(XoDbObjectId id) {
    return id.database() && !id.database()->xrefBlockId().isNull();
}

}  // namespace

void fixItemMaterial(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                     XoDbObjectIdArray& targetIds) {
    XoDbObjectId& id = item.traits.material;
    // Compares with the target itself, so a material from any other database is mapped, not just
    // one from a reference.
    if (id.isNull() ||
        (id.database() != target && !mapThroughCache(&mapMaterialToDatabase, target, id, sourceIds, targetIds)))
        id = Zel::defaultMaterial(target);
}

void fixItemLayer(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                  XoDbObjectIdArray& targetIds) {
    XoDbObjectId& id = item.traits.layer;
    if (id.isNull() || (isFromReference(id) && !mapThroughCache(&mapRecord, target, id, sourceIds, targetIds)))
        id = target->header().id(XoDbSetting::CurrentLayer);
}

void fixItemLinetype(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                     XoDbObjectIdArray& targetIds) {
    XoDbObjectId& id = item.traits.linetype;
    if (id.isNull() || (isFromReference(id) && !mapThroughCache(&mapRecord, target, id, sourceIds, targetIds)))
        id = Zel::continuousLinetype(*target);
}

void fixItemPlotStyle(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                      XoDbObjectIdArray& targetIds) {
    // A null id is left alone, and so is one that can't be mapped.
    if (isFromReference(item.traits.plotStyle))
        mapThroughCache(&mapPlotStyle, target, item.traits.plotStyle, sourceIds, targetIds);
}

void fixItemsForDatabase(XoDbDatabase* target, ZelSectionItems& items) {
    if (!target)
        return;
    // The lists last for one call, as the ids in them hold for this target alone.
    XoDbObjectIdArray sourceIds, targetIds;
    for (auto& item : items)
        for (const auto fix : {&fixItemMaterial, &fixItemLayer, &fixItemLinetype, &fixItemPlotStyle})
            fix(target, *item, sourceIds, targetIds);
}

bool mapMaterialToDatabase(XoDbDatabase* target, XoDbObjectId material, XoDbObjectId& mapped) {
    const ZelRmCString name = ZelDbMaterialDefDictionary(material.database()).nameOf(material);
    const ZelDbMaterialDefDictionary materials(target);
    if (name.isEmpty() || !materials.isValid())
        return false;
    // Copies only if the target has no material of that name. An existing one is used as it is,
    // even if its definition differs.
    if (!materials.has(name.c_str()) &&
        Zelu::copyObjectsToDatabase(material.database(), {material}, ZelDbMaterialDef::desc(), /*mode=*/0, target,
                                    /*allowOverwrite=*/false, /*contextFlag=*/true,
                                    /*cloneFlag=*/true) != ErrorStatus::Ok)
        return false;
    // Looked up by name in both cases, so a material just copied and one that was already there
    // are found the same way.
    return materials.idOf(name.c_str(), mapped) == ErrorStatus::Ok;
}

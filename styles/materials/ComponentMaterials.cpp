// What other modules use to read materials and to assign them.
#include "base/entity/DbEntity.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialOverrides.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "styles/materials/MaterialCommands.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Keeps one override for each pair of component and sub-number: an existing one is replaced at its
// index, and a negative index means that there is none yet, so the new one is appended. The
// material is checked against the entity's database before anything changes.
ErrorStatus assignAsOverride(const ZelComponentMaterialKey& key, XoDbObjectId object, XoDbObjectId material) {
    const XoDbOpened<ZelDbEntity> entity(object, OpenMode::ForWrite);
    if (!entity)
        return entity.status();
    if (const ErrorStatus status = Zel::checkMaterial(material, entity->database()); status != ErrorStatus::Ok)
        return status;
    auto made = std::make_unique<ZelComponentMaterialOverride>();
    made->component = key.component;
    made->subNumber = key.subNumber;
    made->material = material;
    const int index = ZelComponentMaterialOverride::indexIn(*entity, key.component, key.subNumber);
    return index < 0 ? entity->appendOverride(std::move(made)) : entity->replaceOverrideAt(index, std::move(made));
}

// Serves styles and entities alike. The two lists pair up by position and hold one entry each; the
// sub-number is not passed on, so this assignment is by component alone.
template <class Owner>
ErrorStatus assignIn(XoDbObjectId ownerId, int component, XoDbObjectId material) {
    const XoDbOpened<Owner> owner(ownerId, OpenMode::ForWrite);
    return owner ? owner->assignComponentMaterials({component}, {material}) : owner.status();
}

// The object is optional: the style has its material even if the object cannot be opened.
ErrorStatus assignInStyle(const ZelComponentMaterialKey& key, XoDbObjectId object, XoDbObjectId material) {
    // The style comes first: if it refuses the material, the object keeps its override.
    if (const ErrorStatus status = assignIn<ZelDbStyle>(key.style, key.component, material); status != ErrorStatus::Ok)
        return status;
    const XoDbOpened<ZelDbEntity> entity(object, OpenMode::ForWrite);
    const int index = entity ? ZelComponentMaterialOverride::indexIn(*entity, key.component, key.subNumber) : -1;
    // The entity is touched only if the index is not negative, which implies that it was opened.
    return index < 0 ? ErrorStatus::Ok : entity->removeOverrideAt(index);
}

}  // namespace

void ZelUiCmdMaterialDef::fillMaterialNameMap(ZelStrObjIdList& materials) {
    ZelDbMaterialDefDictionary(xodbWorkingDatabase()).fill(materials);
}

// Follows two links, from the definition to its display properties and from those to the render
// material. A failure at either link comes out as NotApplicable, so the status does not tell where
// the search ended.
ErrorStatus ZelUiCmdMaterialDef::getMaterialLinkedId(XoDbObjectId material, XoDbObjectId& linked) {
    const XoDbOpened<ZelDbMaterialDef> definition(material);
    XoDbObjectId propertiesId;
    if (!definition || definition->getDisplayPropsId(propertiesId) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    const XoDbOpened<ZelMaterialDisplayProps> properties(propertiesId);
    const bool isFound = properties && properties->getRenderMaterialId(linked) == ErrorStatus::Ok;
    return isFound ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}

HRESULT ZelUiCmdMaterialDef::setComponentMaterial(const ZelComponentMaterialKey& key, XoDbObjectId object,
                                                  XoDbObjectId material, int mode) {
    // Stands until a known mode replaces it, so an unknown number ends in E_FAIL. The caller
    // learns no more than success or failure, since the detailed status is dropped at the end.
    ErrorStatus status = ErrorStatus::InvalidInput;
    if (mode == kInStyle)
        status = assignInStyle(key, object, material);
    else if (mode == kAsOverride)
        status = assignAsOverride(key, object, material);
    else if (mode == kInObject)
        status = assignIn<ZelDbEntity>(object, key.component, material);
    return status == ErrorStatus::Ok ? S_OK : E_FAIL;
}

#include "base/blocks/MaskProfileEditor.h"

#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbMaskProfileEditor, ZelDbInplaceEditor, xorxMake<ZelDbMaskProfileEditor>,
                  L"ZEL_MASK_PROFILE_EDITOR")

namespace {

// From the definition to the reference's own coordinates, as the edit shows it.
XoGeScale3d editingScale(const ZelDbBlockRef& mask) {
    const XoGeScale3d& scale = mask.blockRefScale();
    const bool isEven = std::abs(std::abs(scale.sx / scale.sy) - 1) <= XoGeContext::gTol.equalVector;
    const double size = isEven ? std::abs(scale.sx) : 1;
    return {std::copysign(size, scale.sx), std::copysign(size, scale.sy), 1};
}

// Far from the origin, multiplying a frame by its own inverse would shift the profile by the rounding error.
XoGeMatrix3d componentToMask(const ZelDbEntity& component, const ZelDbEntity& mask) {
    const bool isUnmoved = component.localToWorld().isEqualTo(mask.localToWorld());
    return isUnmoved ? XoGeMatrix3d() : mask.worldToLocal() * component.localToWorld();
}

}  // namespace

ErrorStatus ZelDbMaskProfileEditor::makeComponents(ZelDbEntity& parent) {
    const auto* const mask = xoCast<ZelDbMaskBlockRef>(&parent);
    if (!mask)
        return ErrorStatus::WrongClass;
    m_definition = mask->blockRefDefinitionId();
    const XoDbOpened<ZelDbMaskBlockDef> definition(m_definition);
    if (!definition || definition->profile()->isEmpty())
        return definition.status();

    ZelGeProfile shape = *definition->profile();
    shape.transformBy(XoGeMatrix3d::scaling(editingScale(*mask)));
    auto component = std::make_unique<ZelDbEditInPlaceProfile>();
    component->setDatabaseDefaults(database());
    component->takeProperties(mask);
    component->setCoordinateSystem(mask->localToWorld());
    const ErrorStatus status = component->setProfile(shape);
    return status == ErrorStatus::Ok ? addComponent(std::move(component)) : status;
}

ErrorStatus ZelDbMaskProfileEditor::commit(XoDbObject*) {
    const XoDbOpened<ZelDbEditInPlaceProfile> component(componentAt(0), OpenMode::ForRead, wasTaken(componentAt(0)));
    const XoDbOpened<ZelDbMaskBlockRef> mask(parentId());
    const XoDbOpened<ZelDbMaskBlockDef> definition(m_definition, OpenMode::ForWrite);
    for (const ErrorStatus status : {component.status(), mask.status(), definition.status()})
        if (status != ErrorStatus::Ok)
            return status;
    ZelGeProfile shape = *component->profile();
    if (!shape.transformBy(XoGeMatrix3d::scaling(editingScale(*mask).inverse()) * componentToMask(*component, *mask)))
        return ErrorStatus::InvalidInput;
    return definition->setProfile(shape);
}

ErrorStatus ZelDbMaskProfileEditor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbInplaceEditor::fileOut(filer);
    return filer->writeHardPointerId(m_definition);
}

ErrorStatus ZelDbMaskProfileEditor::fileIn(XoDbDwgFiler* filer) {
    ZelDbInplaceEditor::fileIn(filer);
    return filer->readHardPointerId(m_definition);
}

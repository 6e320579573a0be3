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

// Returns the identity if the component is still where it started, or has moved together with the mask. The second
// case is tested because, far from the origin, multiplying a frame by its inverse would leave a rounding error.
XoGeMatrix3d componentToMask(const ZelDbEntity& component, const ZelDbEntity& mask, const XoGeMatrix3d& startFrame) {
    const XoGeMatrix3d frame = component.localToWorld();
    const bool isUnmoved = frame.isEqualTo(startFrame) || frame.isEqualTo(mask.localToWorld());
    return isUnmoved ? XoGeMatrix3d() : mask.worldToLocal() * frame;
}

}  // namespace

ErrorStatus ZelDbMaskProfileEditor::makeComponents(ZelDbEntity& parent) {
    const auto* const mask = xoCast<ZelDbMaskBlockRef>(&parent);
    if (!mask)
        return ErrorStatus::WrongClass;
    m_definition = mask->blockRefDefinitionId();
    m_startFrame = mask->localToWorld();
    m_editingScale = editingScale(*mask);
    const XoDbOpened<ZelDbMaskBlockDef> definition(m_definition);
    if (!definition || definition->profile()->isEmpty())
        return definition.status();

    ZelGeProfile shape = *definition->profile();
    shape.transformBy(XoGeMatrix3d::scaling(m_editingScale));
    auto component = std::make_unique<ZelDbEditInPlaceProfile>();
    component->setDatabaseDefaults(database());
    component->takeProperties(mask);
    component->setCoordinateSystem(m_startFrame);
    const ErrorStatus status = component->setProfile(shape);
    return status == ErrorStatus::Ok ? addComponent(std::move(component)) : status;
}

ErrorStatus ZelDbMaskProfileEditor::commit(XoDbObject*) {
    const XoDbOpened<ZelDbEditInPlaceProfile> component(componentAt(0), OpenMode::ForRead,
                                                        {.erased = wasTaken(componentAt(0))});
    if (!component)
        return component.status();
    const XoDbOpened<ZelDbMaskBlockRef> mask(parentId());
    if (!mask)
        return mask.status();
    const XoDbOpened<ZelDbMaskBlockDef> definition(m_definition, OpenMode::ForWrite);
    if (!definition)
        return definition.status();
    ZelGeProfile shape = *component->profile();
    const XoGeMatrix3d toMask = componentToMask(*component, *mask, m_startFrame);
    if (!shape.transformBy(XoGeMatrix3d::scaling(m_editingScale.inverse()) * toMask))
        return ErrorStatus::InvalidInput;
    return definition->setProfile(shape);
}

ErrorStatus ZelDbMaskProfileEditor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbInplaceEditor::fileOut(filer);
    filer->writeMatrix3d(m_startFrame);
    filer->writeVector3d({m_editingScale.sx, m_editingScale.sy, m_editingScale.sz});
    return filer->writeHardPointerId(m_definition);
}

ErrorStatus ZelDbMaskProfileEditor::fileIn(XoDbDwgFiler* filer) {
    ZelDbInplaceEditor::fileIn(filer);
    filer->readMatrix3d(m_startFrame);
    XoGeVector3d factors{1, 1, 1};
    filer->readVector3d(factors);
    m_editingScale = XoGeScale3d(factors.x, factors.y, factors.z);
    return filer->readHardPointerId(m_definition);
}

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

// Scales the shape along its axes. With unequal factors, an arc becomes the one that has its scaled ends and its scaled
// height over the chord, so that scaling back restores it.
ZelGeProfile scaled(const ZelGeProfile& shape, const XoGeScale3d& scale) {
    ZelGeProfile result = shape;
    if (result.transformBy(XoGeMatrix3d::scaling(scale)))
        return result;
    const auto scaledPoint = [&](const XoGePoint2d& point) {
        return XoGePoint2d(point.x * scale.sx, point.y * scale.sy);
    };
    for (int i = 0; i < result.ringCount(); ++i) {
        std::vector<ZelGeSegment> segments = result.ringAt(i)->segments();
        for (ZelGeSegment& segment : segments) {
            const double before = (segment.end() - segment.start()).lengthSqrd();
            segment.setStart(scaledPoint(segment.start()));
            segment.setEnd(scaledPoint(segment.end()));
            const double after = (segment.end() - segment.start()).lengthSqrd();
            segment.setBulge(segment.bulge() * scale.sx * scale.sy * before / after);
        }
        result.ringAt(i)->setSegments(std::move(segments));
    }
    result.setInsertionPoint(scaledPoint(shape.insertionPoint()));
    return result;
}

// From the definition to the reference's own coordinates, as the edit shows it. Only if its arcs would cross there, the
// shape keeps the size of the definition.
XoGeScale3d editingScale(const ZelDbBlockRef& mask, const ZelGeProfile& shape) {
    const XoGeScale3d flat(mask.blockRefScale().sx, mask.blockRefScale().sy, 1);
    return scaled(shape, flat).isValid() ? flat : XoGeScale3d(std::copysign(1, flat.sx), std::copysign(1, flat.sy), 1);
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
    const XoDbOpened<ZelDbMaskBlockDef> definition(m_definition);
    if (!definition || definition->profile()->isEmpty())
        return definition.status();

    m_editingScale = editingScale(*mask, *definition->profile());
    auto component = std::make_unique<ZelDbEditInPlaceProfile>();
    component->setDatabaseDefaults(database());
    component->takeProperties(mask);
    component->setCoordinateSystem(m_startFrame);
    const ErrorStatus status = component->setProfile(scaled(*definition->profile(), m_editingScale));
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
    if (!shape.transformBy(toMask))
        return ErrorStatus::InvalidInput;
    return definition->setProfile(scaled(shape, m_editingScale.inverse()));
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

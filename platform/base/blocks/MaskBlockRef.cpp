/*
 * Draws a placed mask and tells the display code which area it hides in the objects it is attached
 * to. The reference looks up its outline and extra graphics in its definition when they are asked
 * for and stores no shape here. An attachment is an override held by the masked object, with the
 * ids of the mask and of one display representation; maskArea follows the first to the reference
 * and on to its definition. attachMask and detachMask add and remove such overrides and recognize
 * them through attachmentAt.
 */
#include "base/blocks/MaskBlockRef.h"

#include "base/blocks/MaskBlockDef.h"
#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/com/Identifiers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMaskBlockRef, ZelDbBlockRef, xorxMake<ZelDbMaskBlockRef>, L"ZEL_MASKBLOCK_REF")
ZEL_CLASS_BODY(ZelOverrideMaskBlock, ZelMaskingOverride, xorxMake<ZelOverrideMaskBlock>)

namespace {

enum Marker : int64_t { kBoundary = 1, kAdditionalGraphics = 2 };

const ZelStandardRepresentation kAllViews(L"MaskBlock",
                                          ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet |
                                              ZelStandardRepresentation::kSectionSet,
                                          [] {
                                              return new ZelDbDispRep(L"ZelDbMaskBlockRef", ZelDbDispRep::View::Plan);
                                          });

void drawBlock(XoDbObjectId id, ZelStreamVolo& stream) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    stream.pushDisplayRep(nullptr);  // product entities in the block have representations of their own
    stream.streamBlockRecord(block.get());
    stream.popDisplayRep();
}

// An object of an external reference is drawn with the representations of the drawing that shows it.
bool isSameView(XoDbObjectId drawn, XoDbObjectId attached) {
    // Within one database the ids decide. Ids of different databases cannot match, so there the
    // object names are compared without regard to case, and a representation that cannot be opened
    // matches nothing.
    if (drawn.database() == attached.database())
        return drawn == attached;
    const XoDbOpened<ZelDbDispRep> first(drawn), second(attached);
    return first && second && first->objectName().equalsNoCase(second->objectName());
}

// Null for an override of another kind as well as for an attachment of another mask, so callers
// can run over all overrides of the object.
const ZelOverrideMaskBlock* attachmentAt(const ZelDbEntity& object, int index, XoDbObjectId mask) {
    const auto* const attachment = xoCast<ZelOverrideMaskBlock>(object.overrideAt(index));
    return attachment && attachment->maskId() == mask ? attachment : nullptr;
}

}  // namespace

// --- The mask ---

ErrorStatus ZelDbMaskBlockRef::setStyleId(XoDbObjectId definition) {
    // A null id has no class and goes on to the base class; an id of a known other class is
    // refused here.
    const XoRxClass* const kind = definition.runtimeClass();
    return kind && !kind->isDerivedFrom(ZelDbMaskBlockDef::desc()) ? ErrorStatus::WrongClass
                                                                   : ZelDbBlockRef::setStyleId(definition);
}

const wchar_t* ZelDbMaskBlockRef::styleDictionaryKey() const {
    return ZelDbMaskBlockDef::kDictionary;
}

XoGuid ZelDbMaskBlockRef::automationClass() const {
    return XoIds::kMaskBlockRefWrapper;
}

void ZelDbMaskBlockRef::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    const XoDbOpened<ZelDbMaskBlockDef> definition(blockRefDefinitionId());
    if (!definition)
        return;
    // The item shares ownership of the profile, because it can be drawn after this method has
    // closed the definition.
    items.push_back(std::make_unique<ZelDispItem>(
        id(), L"Boundary", kBoundary, [shape = definition->profile()](ZelStreamVolo& stream) { shape->draw(stream); }));
    if (const XoDbObjectId block = definition->additionalGraphicsId(); !block.isNull())
        items.push_back(std::make_unique<ZelDispItem>(id(), L"Additional Graphics", kAdditionalGraphics,
                                                      [block](ZelStreamVolo& stream) { drawBlock(block, stream); }));
}

// --- Attachments ---

std::optional<ZelMaskArea> ZelOverrideMaskBlock::maskArea(XoDbObjectId representation) const {
    if (!isSameView(representation, m_view))
        return std::nullopt;
    const XoDbOpened<ZelDbMaskBlockRef> mask(m_mask);
    const XoDbOpened<ZelDbMaskBlockDef> definition(mask ? mask->blockRefDefinitionId() : XoDbObjectId());
    if (!definition)
        return std::nullopt;
    // Read from right to left: a world point goes into the mask's own axes and is then divided by
    // the scale factors, which gives the coordinates of the unscaled profile. With a scale of 2, a
    // point at 6 along the mask's X axis lands at 3.
    return ZelMaskArea{definition->profile(),
                       XoGeMatrix3d::scaling(mask->blockRefScale().inverse()) * mask->worldToLocal()};
}

void ZelOverrideMaskBlock::relations(ZelRelations& out) const {
    out.append({m_mask, ZelRelationKind::Component});
}

ErrorStatus ZelOverrideMaskBlock::fileOut(XoDbDwgFiler* filer) const {
    // fileIn reads in the same order: the base class, the mask, the view.
    ZelMaskingOverride::fileOut(filer);
    filer->writeSoftPointerId(m_mask);
    return filer->writeHardPointerId(m_view);
}

ErrorStatus ZelOverrideMaskBlock::fileIn(XoDbDwgFiler* filer) {
    ZelMaskingOverride::fileIn(filer);
    filer->readSoftPointerId(m_mask);
    return filer->readHardPointerId(m_view);
}

ErrorStatus Zel::attachMask(ZelDbEntity& object, XoDbObjectId mask, XoDbObjectId view) {
    if (mask == object.id())
        return ErrorStatus::InvalidInput;
    // The same mask can be attached again for another view, so both ids have to match.
    for (int i = 0; i < object.overrideCount(); ++i)
        if (const auto* const attachment = attachmentAt(object, i, mask); attachment && attachment->viewId() == view)
            return ErrorStatus::AlreadyThere;
    return object.appendOverride(std::make_unique<ZelOverrideMaskBlock>(mask, view));
}

int Zel::detachMask(ZelDbEntity& object, XoDbObjectId mask) {
    int removed = 0;
    // Runs from the last to the first, since removing an override shifts the indices of those
    // after it. An attachment that could not be removed is not counted.
    for (int i = object.overrideCount() - 1; i >= 0; --i)
        removed += attachmentAt(object, i, mask) && object.removeOverrideAt(i) == ErrorStatus::Ok;
    return removed;
}

/*
 * Rebuilds, scales and files the attributes that a reference holds for one block. An update makes
 * a fresh attribute from each non-constant attribute definition in the block, then carries over
 * what the update options keep from a former attribute with the same tag. The recorded place of
 * the definition decides whether the attribute's own place is kept, so it is scaled and filed
 * along with the text.
 */
#include "base/blocks/ViewBlockRef.h"

#include <algorithm>
#include <cmath>

#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

namespace {

using DefinitionPlace = ZelMvBlockAttribute::DefinitionPlace;

bool isSamePlace(const DefinitionPlace& a, const DefinitionPlace& b) {
    return a.position.isEqualTo(b.position) && a.alignmentPoint.isEqualTo(b.alignmentPoint) &&
           std::abs(a.rotation - b.rotation) <= XoGeContext::gTol.equalVector;
}

// Justified text hangs on its alignment point; its position only follows from the text's size.
DefinitionPlace placeOf(const XoDbText& text) {
    // Aligned and fit text is set between two points, so both count. For centred text aligned at
    // (5, 0) both fields get (5, 0), and a position shifted by a new height does not look like a
    // move.
    const int mode = text.horizontalMode();
    const bool usesPosition = text.isDefaultAlignment() || mode == XoDbText::kAligned || mode == XoDbText::kFit;
    return {usesPosition ? text.position() : text.alignmentPoint(), text.alignmentPoint(), text.rotation()};
}

void copyPlace(const XoDbText& from, XoDbText& to) {
    to.setPosition(from.position());
    to.setAlignmentPoint(from.alignmentPoint());
    to.setRotation(from.rotation());
    to.setHorizontalMode(from.horizontalMode());
    to.setVerticalMode(from.verticalMode());
}

void copyStyleAndEffects(const XoDbText& from, XoDbText& to) {
    to.takeProperties(&from);
    to.setTextStyle(from.textStyle());
    to.setHeight(from.height());
    to.setWidthFactor(from.widthFactor());
    to.setOblique(from.oblique());
    to.setMirroredInX(from.isMirroredInX());
    to.setMirroredInY(from.isMirroredInY());
}

ZelMvBlockAttribute attributeOf(const XoDbAttributeDefinition& definition) {
    ZelMvBlockAttribute made;
    made.text->setAttributeFromBlock(&definition, XoGeMatrix3d());
    made.prompt = definition.prompt().empty() ? definition.tag().c_str() : definition.prompt().c_str();
    made.definitionPlace = placeOf(definition);
    return made;
}

void keepChanges(const ZelMvBlockAttribute& former, const ZelAttributeUpdate& update, ZelMvBlockAttribute& made) {
    made.text->setTextString(former.text->textString().c_str());
    // While the definition stays at (0, 0), an attribute moved to (2, 0) remains there. Once the
    // definition moves to (1, 0), the attribute takes its place and justification from the
    // definition.
    if (isSamePlace(former.definitionPlace, made.definitionPlace))
        copyPlace(*former.text, *made.text);
    if (!update.resetsStyleAndEffects)
        copyStyleAndEffects(*former.text, *made.text);
    if (!update.resetsWidth && former.text->isMultiLine())
        made.text->setMultiLineWidth(former.text->multiLineWidth());
}

}  // namespace

void ZelViewBlockRef::updateAttributes(const ZelAttributeUpdate& update) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockId);
    if (!block)
        return;
    // Taken only after the block has opened, so a failed opening leaves the attributes alone.
    // Former ones that no definition claims are dropped with their texts when this list goes.
    std::vector<ZelMvBlockAttribute> former = std::exchange(attributes, {});
    for (const XoDbObjectId id : block->entityIds()) {
        const XoDbOpened<XoDbAttributeDefinition> definition(id);
        if (!definition || definition->isConstant())
            continue;
        attributes.push_back(attributeOf(*definition));
        // The first match wins. With texts A and B under one tag, the first definition gets A and,
        // after the erase, the second gets B.
        const auto same = std::ranges::find_if(
            former, [&](const ZelMvBlockAttribute& attribute) { return attribute.text->tag() == definition->tag(); });
        if (same == former.end())
            continue;
        keepChanges(*same, update, attributes.back());
        former.erase(same);  // a tag may occur twice
    }
}

void ZelViewBlockRef::scaleSizes(double factor) {
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(factor);
    localOffset *= factor;
    for (ZelMvBlockAttribute& attribute : attributes) {
        attribute.text->transformBy(scaling);
        // Without this, an update after the block was scaled by the same factor would see a moved
        // definition. Uniform scaling leaves the rotation as it is.
        attribute.definitionPlace.position.transformBy(scaling);
        attribute.definitionPlace.alignmentPoint.transformBy(scaling);
    }
}

void ZelViewBlockRef::fileOut(XoDbDwgFiler& filer) const {
    filer.writeHardPointerId(blockId);
    filer.writeVector3d(localOffset);
    filer.writeCount(attributes.size());
    for (const ZelMvBlockAttribute& attribute : attributes) {
        attribute.text->dwgOut(&filer);
        filer.writeString(attribute.prompt);
        filer.writePoint3d(attribute.definitionPlace.position);
        filer.writePoint3d(attribute.definitionPlace.alignmentPoint);
        filer.writeDouble(attribute.definitionPlace.rotation);
    }
}

ErrorStatus ZelViewBlockRef::fileIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readHardPointerId(blockId);
    filer.readVector3d(localOffset);
    filer.readCount(count);
    attributes.clear();
    // Reads in the order that fileOut writes. Checking the status stops a wrong count from adding
    // attributes after the data has run out.
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        ZelMvBlockAttribute& attribute = attributes.emplace_back();
        if (const ErrorStatus status = attribute.text->dwgIn(&filer); status != ErrorStatus::Ok)
            return status;
        filer.readString(attribute.prompt);
        filer.readPoint3d(attribute.definitionPlace.position);
        filer.readPoint3d(attribute.definitionPlace.alignmentPoint);
        filer.readDouble(attribute.definitionPlace.rotation);
    }
    return filer.status();
}

/*
 * Turns the attributes of a multi-view block reference into records in world coordinates, and
 * reads or changes the justification of attribute text. shownBy walks the shown view blocks and
 * builds its records through of, which asks ZelJustification for the anchor. The justification
 * functions work in the coordinates of the text's block, so their points need the record's toWorld
 * before they are used in the world. A record is a snapshot and does not follow later changes to
 * the attribute.
 */
#include "blocks/grips/MvAttributeRecord.h"

#include "base/blocks/MvBlockRef.h"

namespace {

constexpr int kColumns = 3;

bool isTwoPointFit(const XoDbText& text) {
    return text.horizontalMode() == XoDbText::kAligned || text.horizontalMode() == XoDbText::kFit;
}

}  // namespace

std::optional<ZelMvAttributeRecord> ZelMvAttributeRecord::of(const ZelDbMvBlockRef& reference,
                                                             const ZelMvAttributeKey& key) {
    const ZelMvBlockAttribute* const attribute = reference.attribute(key.viewBlock, key.index);
    if (!attribute)
        return std::nullopt;
    const XoDbAttribute& text = *attribute->text;
    const XoGeMatrix3d toWorld = reference.viewBlockToWorld(key.viewBlock);
    const XoGeVector3d x = text.normal().perpVector(), along = x.rotateBy(text.rotation(), text.normal());
    // These two stay unnormalized because their lengths carry the scale. In a block drawn at twice
    // its size, worldAlong has length 2, so textScale becomes 2 and a width of 10 becomes 20.
    const XoGeVector3d worldAlong = toWorld * along, worldUp = toWorld * text.normal().crossProduct(along);

    ZelMvAttributeRecord record;
    record.key = key;
    record.prompt = attribute->prompt;
    record.toWorld = toWorld;
    record.referencePoint = reference.location() + reference.scaleOffset() + reference.viewBlockOffset(key.viewBlock);
    record.anchor = toWorld * ZelJustification::anchorOf(text);
    record.xDirection = (toWorld * x).normal();
    record.yDirection = (toWorld * text.normal().crossProduct(x)).normal();
    // Taken from the transformed axes, not from the transformed normal, so that the three stay
    // right-handed in a mirrored block. Mirroring X gives (-1,0,0) and (0,1,0), whose product
    // points to -Z.
    record.normal = record.xDirection.crossProduct(record.yDirection).normal();
    record.along = worldAlong.normal();
    record.up = worldUp.normal();
    record.textScale = worldAlong.length();
    record.horizontalMode = text.horizontalMode();
    record.verticalMode = text.verticalMode();
    record.isPositionLocked = text.isPositionLocked();
    record.isTwoPointFit = ::isTwoPointFit(text);
    record.isMultiLine = text.isMultiLine();
    if (text.isMultiLine()) {
        record.width = text.multiLineWidth() * record.textScale;
        record.height = text.makeMText()->actualHeight() * worldUp.length();
    }
    return record;
}

std::vector<ZelMvAttributeRecord> ZelMvAttributeRecord::shownBy(const ZelDbMvBlockRef& reference,
                                                                const XoGeVector3d& toViewer) {
    const Zel::AttributeMode mode = Zel::attributeMode(reference.database());
    std::vector<ZelMvAttributeRecord> records;
    // The indices of a block run from 0 without gaps as far as this loop is concerned: the first
    // missing attribute ends it. The same lookup succeeds again inside of, so its result can be
    // dereferenced.
    for (const XoDbObjectId block : reference.shownViewBlocks(toViewer))
        for (int32_t index = 0; const ZelMvBlockAttribute* const attribute = reference.attribute(block, index); ++index)
            if (Zel::isAttributeShown(*attribute->text, mode))
                records.push_back(*of(reference, {block, index}));
    return records;
}

// --- Justification ---

XoGePoint3d ZelJustification::anchorOf(const XoDbAttribute& text) {
    return text.isDefaultAlignment() || isTwoPointFit(text) ? text.position() : text.alignmentPoint();
}

int ZelJustification::of(const XoDbAttribute& text) {
    return text.makeMText()->attachment() - XoDbMText::kTopLeft;
}

std::optional<ZelJustification::Points> ZelJustification::pointsOf(const XoDbAttribute& text) {
    XoGePoint3d corners[4];  // counter-clockwise from the lower left one
    if (!text.makeMText()->textBox(corners))
        return std::nullopt;
    const XoGePoint3d& topLeft = corners[3];
    const XoGeVector3d halfAcross = (corners[2] - topLeft) / 2, halfDown = (corners[0] - topLeft) / 2;
    Points points;
    // Column is i % 3 and row is i / 3. For i = 5 that is column 2, row 1: the full width across
    // and half the height down, the middle right point.
    for (int i = 0; i < kCount; ++i)
        points[i] = topLeft + halfAcross * (i % kColumns) + halfDown * (i / kColumns);
    return points;
}

// The justification must be 0 to 8, as it indexes the arrays unchecked; 7 gives column 1 and row
// 2, bottom center. The point is found before the modes change, since both the box and the anchor
// depend on them. An empty text has no box and falls back to its anchor.
void ZelJustification::apply(XoDbAttribute& text, int justification, bool keepsBox) {
    constexpr int kHorizontal[] = {XoDbText::kLeft, XoDbText::kCenter, XoDbText::kRight};
    constexpr int kVertical[] = {XoDbText::kTop, XoDbText::kTextMiddle, XoDbText::kBottom};
    const auto points = keepsBox ? pointsOf(text) : std::nullopt;
    text.setAlignmentPoint(points ? (*points)[justification] : anchorOf(text));
    text.setHorizontalMode(kHorizontal[justification % kColumns]);
    text.setVerticalMode(kVertical[justification / kColumns]);
}

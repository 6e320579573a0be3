/*
 * Gives copied dimensions and leaders the sizes and measured text that their originals show, in
 * both directions of an in-place edit. Each pair of original and copy goes through keepLook() with
 * a length factor, which is inverted on the way back. The style's own values are preferred, and an
 * object gets individual sizes only if the style can't reproduce the look.
 */
#include "app/reactors/EditedDimensions.h"

#include <algorithm>
#include <cmath>

#include "base/units/UnitConversion.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Leader.h"

namespace {

// The tolerance is relative: 2.5 and 2.500000001 are the same, as they differ by 1e-9 and 2.5e-9
// is allowed. Zero matches only zero.
bool isSame(double a, double b) {
    constexpr double kRounding = 1e-9;
    return std::abs(a - b) <= kRounding * std::max(std::abs(a), std::abs(b));
}

// Compares the sizes as drawn, that is multiplied by the scale: a text height of 2.5 at scale 2
// equals one of 5 at scale 1. The precisions must match exactly.
bool lookAlike(const XoDbDimensionData& a, const XoDbDimensionData& b) {
    constexpr double XoDbDimensionData::*kSizes[] = {&XoDbDimensionData::textHeight, &XoDbDimensionData::gap,
                                                     &XoDbDimensionData::arrowSize, &XoDbDimensionData::extensionOffset,
                                                     &XoDbDimensionData::extensionBeyond};
    return a.distancePrecision == b.distancePrecision && a.anglePrecision == b.anglePrecision &&
           std::ranges::all_of(kSizes, [&](auto size) { return isSame(a.*size * a.scale, b.*size * b.scale); });
}

// The dimension gets sizes of its own unless those of its style do.
void keepLook(const XoDbDimension& original, XoDbDimension& copy, double factor) {
    const XoDbDimensionData wanted = Zel::scaledSizes(original.data(), factor);
    // Must come before the comparison, which would otherwise see the values that the copy brought
    // along instead of those of its style.
    copy.useStyleData();
    if (lookAlike(copy.data(), wanted))
        return;
    XoDbDimensionStyleTableRecord record;
    record.setData(wanted);
    copy.setDimensionStyleData(record);
}

// Tries the least intrusive setting first: the copy as it is, then the scale of its style, and
// only then a scale of its own.
void keepLook(const XoDbLeader& original, XoDbLeader& copy, double factor) {
    const double wanted = original.arrowSize() * factor;
    if (isSame(copy.arrowSize(), wanted))
        return;
    copy.setDimscale(0);  // that of the style
    if (isSame(copy.arrowSize(), wanted))
        return;
    // Scale 1 reveals the unscaled arrow size, from which the scale follows: 5 wanted and 2.5
    // found gives 2. With an arrow size of 0 the scale stays 1, which avoids a division by zero.
    copy.setDimscale(1);
    if (copy.arrowSize() > 0)
        copy.setDimscale(wanted / copy.arrowSize());
}

// `factor` is the length in the drawing of the copy of a length 1 in that of the original. The text of a new dimension
// shows the length in the unit of its drawing.
void keepLook(XoDbObjectId originalId, XoDbObjectId copyId, double factor, bool isNew = false) {
    // The class is checked on the id, so that other entities are dismissed without being opened
    // for writing.
    const bool isDimension = copyId.isKindOf(XoDbDimension::desc());
    if (copyId.isErased() || !(isDimension || copyId.isKindOf(XoDbLeader::desc())))
        return;
    const XoDbOpened<XoDbEntity> original(originalId), copy(copyId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    if (!original || !copy)
        return;
    if (!isDimension)
        return keepLook(*xoCast<XoDbLeader>(original.get()), *xoCast<XoDbLeader>(copy.get()), factor);
    const auto& from = *xoCast<XoDbDimension>(original.get());
    auto& to = *xoCast<XoDbDimension>(copy.get());
    keepLook(from, to, factor);
    // Cancels the change of length in the text. With a factor of 25.4, a length 1 becomes 25.4,
    // and 1 / 25.4 makes it read 1 again. A new dimension is exempt unless its original has a
    // factor other than 1.
    if (!isNew || from.dimlfac() != 1)
        to.setDimlfac(from.dimlfac() / factor);
}

// Returns by how much the copies are larger than their originals. The contents of copied blocks are only converted.
double factorFor(const XoDbLongTransaction& transaction, bool isInBlock) {
    return isInBlock || !transaction.placement().isScaledOrtho() ? transaction.sizeFactor()
                                                                 : transaction.placement().scale();
}

}  // namespace

void keepDimensionsOfCopies(const XoDbLongTransaction& transaction) {
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.secondary = true}))
        if (member.origin != member.id)
            keepLook(member.origin, member.id, factorFor(transaction, member.isSecondary));
}

void keepDimensionsOfOriginals(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned) {
            const XoDbOpened<XoDbEntity> copy(pair.key);
            // Objects outside the block in which the edit takes place are contents of copied
            // definitions, which the placement hasn't scaled.
            const bool isInBlock = copy && copy->ownerId() != transaction.destinationBlock();
            // The inverse, since the pair now leads from the working copy back: copies enlarged
            // 25.4 times return with 1 / 25.4. Whatever isn't a copy of an original was drawn
            // during the edit and counts as new.
            keepLook(pair.key, pair.value, 1 / factorFor(transaction, isInBlock), !transaction.isCopy(pair.key));
        }
}

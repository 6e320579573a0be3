/*
 * Scales the offset of the dimension line before the base class builds a dimension, then changes
 * the style of the host dimension behind it. Both creation paths, fixed and editable, end in the
 * same styling step, so the two look alike. Nothing here touches the value setter, which goes
 * straight to the base class.
 */
#include "grips/dimensions/DimensionsLengthScale.h"

#include "grips/GripTexts.h"
#include "host/db/entities/Dimension.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsLengthScale, ZelGripDimensionsLength, nullptr)

ZelGripDimensionsLengthScale::ZelGripDimensionsLengthScale(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                                           const XoGePoint3d& base, const XoGeVector3d& offsetDirection,
                                                           const XoGeVector3d& normal,
                                                           const XoGeVector3d& viewDirection, double lineOffset,
                                                           double displayFactor, double offsetFactor, uint16_t flags,
                                                           int16_t options)
    : ZelGripDimensionsLength(grip, valueSetter, base, offsetDirection, normal, viewDirection, lineOffset, flags,
                              options),
      m_displayFactor(displayFactor),
      m_offsetFactor(offsetFactor) {}

ZelGripDimensionsLengthScale::ZelGripDimensionsLengthScale(
    ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first, const XoGePoint3d& second,
    const XoGeVector3d& offsetDirection, const XoGeVector3d& normal, const XoGeVector3d& viewDirection,
    double lineOffset, double displayFactor, double offsetFactor, uint16_t flags, int16_t options)
    : ZelGripDimensionsLength(grip, valueSetter, first, second, offsetDirection, normal, viewDirection, lineOffset,
                              flags, options),
      m_displayFactor(displayFactor),
      m_offsetFactor(offsetFactor) {}

void ZelGripDimensionsLengthScale::createFixedDimension(XoDbObjectId object, double lineOffset,
                                                        XoEdDimDataArray& list) {
    // Only the offset passed on is scaled, so an offset of zero stays zero whatever the factor is.
    ZelGripDimensionsLength::createFixedDimension(object, lineOffset * m_offsetFactor, list);
    // Styling comes after the base call, so that it also reaches a dimension which that call has
    // just made.
    applyStyle(m_fixedDimension.get());
}

void ZelGripDimensionsLengthScale::createEditableDimension(XoDbObjectId object, double lineOffset,
                                                           XoEdDimDataArray& list) {
    ZelGripDimensionsLength::createEditableDimension(object, lineOffset * m_offsetFactor, list);
    applyStyle(m_editableDimension.get());
}

// Does nothing without a dimension or its host data, so callers need not check whether the base
// class made one.
void ZelGripDimensionsLengthScale::applyStyle(ZelEditDimensionLength* dimension) const {
    constexpr int kDecimals = 2;
    if (!dimension || !dimension->hostData())
        return;
    XoDbDimension& shown = *dimension->hostData()->dimension;
    shown.setDimdec(kDecimals);
    shown.setDimadec(kDecimals);
    // This factor changes the displayed number, not the geometry: with 0.5, a measured length of
    // 10 reads as 5.
    shown.setDimlfac(m_displayFactor);
    // The host replaces <> with the measured value, so the label stays in front while the number
    // follows the drag.
    dimension->setDimensionText(zelText(ZelGripText::kScaleLabel) + L" <>");
}

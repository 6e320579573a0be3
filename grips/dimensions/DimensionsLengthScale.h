// Called only by other modules.
#pragma once

#include "grips/dimensions/DimensionsLength.h"

// A length for grips that scale an object. It is shown multiplied by a factor and with a label in front, but a typed
// value is passed to the handler unchanged.
class ZelGripDimensionsLengthScale : public ZelGripDimensionsLength {
    XO_CLASS(ZelGripDimensionsLengthScale)

public:
    // The two forms of the base class. The dimension line is offset by `offsetFactor` times the usual distance.
    ZelGripDimensionsLengthScale(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& base,
                                 const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                 const XoGeVector3d& viewDirection, double lineOffset, double displayFactor,
                                 double offsetFactor, uint16_t flags, int16_t options);
    ZelGripDimensionsLengthScale(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first,
                                 const XoGePoint3d& second, const XoGeVector3d& offsetDirection,
                                 const XoGeVector3d& normal, const XoGeVector3d& viewDirection, double lineOffset,
                                 double displayFactor, double offsetFactor, uint16_t flags, int16_t options);

    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;

private:
    void applyStyle(ZelEditDimensionLength* dimension) const;

    double m_displayFactor, m_offsetFactor;
};

// Called only by other modules.
#pragma once

#include "grips/rows/GridLengthString.h"

// The row of a line that is divided into equal bays. One dimension represents all of them, and its text shows their
// number. The row's own grip changes that number. Hovering over it also shows the division that a click would create.
class ZelGripDimensionsGridLengthStringDivideBy : public ZelGripDimensionsGridLengthString {
    XO_CLASS(ZelGripDimensionsGridLengthStringDivideBy)

public:
    // `offersFewerBays` says whether the other division has one bay fewer or one more.
    ZelGripDimensionsGridLengthStringDivideBy(ZelGrip* grip, Handler handler, const Points& points, int32_t gripKind,
                                              const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                              const XoGeVector3d& facingDirection, double gap, bool offersFewerBays);
    ~ZelGripDimensionsGridLengthStringDivideBy() override;

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

private:
    int32_t bayCount() const;
    double baySize() const;
    bool appendOtherDivision(XoEdDimDataArray& list) const;  // false if there is none to show
    // Puts the text beside the middle of the dimension, moved back by this share of its length.
    void placeText(const Dimension& dimension, double shareBack) const;

    bool m_offersFewerBays;
    std::unique_ptr<Dimension> m_startOffset, m_span, m_endOffset;
};

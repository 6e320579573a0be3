// Called only by other modules.
#pragma once

#include "grips/rows/GridLengthString.h"
#include "grips/rows/RepeatLayout.h"

// The row of a line whose nodes repeat at a spacing; its own grip changes that spacing. A drag shows the two offsets,
// one regular bay, the odd bays, and the distance from the start point to the first node between the offsets.
//
// The owner previews a new value by calling one of the three setters while its grip moves.
class ZelGripDimensionsGridLengthStringRepeat : public ZelGripDimensionsGridLengthString {
    XO_CLASS(ZelGripDimensionsGridLengthStringRepeat)

public:
    using Layout = ZelGripDimensionsGridLengthStringRepeatTData;

    ZelGripDimensionsGridLengthStringRepeat(ZelGrip* grip, Handler handler, const Points& points, int32_t gripKind,
                                            const Layout& layout, const XoGeVector3d& offsetDirection,
                                            const XoGeVector3d& normal, const XoGeVector3d& facingDirection,
                                            double gap);
    ~ZelGripDimensionsGridLengthStringRepeat() override;

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;

    // A negative value is ignored.
    virtual void setStartOffset(double offset);
    virtual void setEndOffset(double offset);
    virtual void setSpacing(double spacing);
    virtual void updateStartOffsetDrag();
    virtual void updateEndOffsetDrag();
    // Fills the preview points for the spacing at the grip's position. Only the owner calls this.
    virtual void updateSpacingDrag();

    // The layout's spacing, or that of the last preview.
    double currentSpacing() const { return m_currentSpacing; }
    bool isHot() const { return m_isHot; }  // whether the row for a drag was made last, not that for hovering
    // Half the sizes that arrows and texts have at the dimension lines of the last drag.
    double halfArrowSize() const { return m_halfArrowSize; }
    double halfTextHeight() const { return m_halfTextHeight; }
    // Sets the owner's dimension for the rest after the last whole bay, which updateSpacingDrag updates. Can be null.
    void setRemainderDimension(ZelEditDimensionLength* dimension) { m_remainder = dimension; }

private:
    XoGePoint3d pointAt(double distance) const { return startPoint() + getLineDirection() * distance; }
    void showOffsets();
    void placeBayDimensions();
    void previewBays(size_t count);

    Layout m_layout;
    double m_currentSpacing = 0, m_halfArrowSize = 0, m_halfTextHeight = 0;
    bool m_isHot = false;
    std::unique_ptr<Dimension> m_spacing, m_toFirstNode;
    std::array<std::unique_ptr<Dimension>, Layout::kOddBayCount> m_oddBays;
    Dimension* m_remainder = nullptr;
};

#pragma once

#include <memory>
#include <optional>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionLength.h"

// One length, which the user can type. It runs from a fixed point to the dragged grip, or between two points that the
// owner sets during the drag.
class ZelGripDimensionsLength : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsLength)

public:
    enum Options : int32_t { kEditable = 1, kFocal = 2 };  // other bits are ignored
    // What is measured between the start point and the grip. The last two are for grips that also move in the offset
    // direction; only the distance perpendicular to it is measured.
    enum MeasureMode : int32_t {
        kToGrip = 0,
        kToGripOnSide = 1,  // the offset direction only decides on which side the dimension line is
        kOutermost = 2,     // beside the point that is further out
        kBesideGrip = 3
    };

    // From `base` to the grip. The dimension lines are offset towards `offsetDirection`, with extension lines that
    // begin `lineOffset` away from the points. The normal is turned towards the viewer. `flags` are those of the base
    // class.
    ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& base,
                            const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                            const XoGeVector3d& viewDirection, double lineOffset, uint16_t flags, int16_t options);
    // Between two points.
    ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first,
                            const XoGePoint3d& second, const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                            const XoGeVector3d& viewDirection, double lineOffset, uint16_t flags, int16_t options);
    ~ZelGripDimensionsLength() override;

    // Lengths against this direction are negative. Only affects dimensions that are created afterwards. A zero vector
    // is ignored.
    void setMeasureDirection(const XoGeVector3d& direction);

    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;
    void applyDimensionLineOffset() override;

    virtual void setFocal(bool isFocal);
    // Sets the points that the next update of a two-point set shows. Later updates show the original points again.
    virtual void updatePoints(const XoGePoint3d& first, const XoGePoint3d& second);
    virtual XoGeVector3d getNormal() const { return m_normal; }
    virtual XoGeVector3d getOffsetDirection() const { return m_offsetDirection; }
    virtual XoGePoint3d getEndPoint() const { return m_endPoint; }
    virtual XoGePoint3d getGripBasePoint() const;
    virtual XoGeVector3d getLineDirection() const { return m_lineDirection; }  // unit length, or zero

    // Null if there is no drag.
    ZelEditDimensionLength* editableDimension() const { return m_editableDimension.get(); }

    // These two only affect dimensions that are created afterwards.
    double extension = 0;  // the distance by which the fixed dimension exceeds the end point
    int32_t measureMode = kToGrip;

protected:
    std::unique_ptr<ZelEditDimensionLength> makeDimension(const XoGePoint3d& end, ZelGripDimSetValue* handler) const;

    struct Points {
        XoGePoint3d first, second;
    };
    XoGePoint3d m_startPoint, m_endPoint;
    std::optional<Points> m_pending;  // always set for a two-point set
    XoGeVector3d m_offsetDirection, m_normal, m_lineDirection;
    std::optional<XoGeVector3d> m_measureDirection;
    ZelRefPtr<ZelGripDimSetValue> m_valueSetter;
    std::unique_ptr<ZelEditDimensionLength> m_fixedDimension, m_editableDimension;
    double m_lineOffset;
    int32_t m_options;
};

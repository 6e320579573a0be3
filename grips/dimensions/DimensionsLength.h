#pragma once

#include <memory>
#include <optional>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionLength.h"

// One length, which the user can type: from a fixed point to the dragged grip, or between two points that the owner
// tells during the drag.
class ZelGripDimensionsLength : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsLength)

public:
    enum Options : int32_t { kEditable = 1, kFocal = 2 };  // other bits have no effect
    // What is measured between start and grip. The last two are for grips that also move along the offset direction:
    // only the way across it counts.
    enum MeasureMode : int32_t {
        kToGrip = 0,
        kToGripOnSide = 1,  // the offset direction only says on which side the dimension line stands
        kOutermost = 2,     // beside the one that is further out
        kBesideGrip = 3
    };

    // From `base` to the grip. The dimension lines stand off towards `offsetDirection`, with extension lines that begin
    // `lineOffset` away from the points. The normal is turned towards the viewer. `flags` are those of the base class.
    ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& base,
                            const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                            const XoGeVector3d& viewDirection, double lineOffset, uint16_t flags, int16_t options);
    // Between two points.
    ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first,
                            const XoGePoint3d& second, const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                            const XoGeVector3d& viewDirection, double lineOffset, uint16_t flags, int16_t options);
    ~ZelGripDimensionsLength() override;

    // Lengths count as negative against this direction. Taken by dimensions that are made afterwards; zero is ignored.
    void setMeasureDirection(const XoGeVector3d& direction);

    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;
    void applyDimensionLineOffset() override;

    virtual void setFocal(bool isFocal);
    // What the next update of a two-point set shows. The one after it shows the points of the construction again.
    virtual void updatePoints(const XoGePoint3d& first, const XoGePoint3d& second);
    virtual XoGeVector3d getNormal() const { return m_normal; }
    virtual XoGeVector3d getOffsetDirection() const { return m_offsetDirection; }
    virtual XoGePoint3d getEndPoint() const { return m_endPoint; }
    virtual XoGePoint3d getGripBasePoint() const;
    virtual XoGeVector3d getLineDirection() const { return m_lineDirection; }  // unit length, or zero

    ZelEditDimensionLength* editableDimension() const { return m_editableDimension.get(); }  // null outside drags

    // Both for dimensions that are made afterwards.
    double extension = 0;  // by which the fixed dimension goes beyond the end point
    int32_t measureMode = kToGrip;

protected:
    std::unique_ptr<ZelEditDimensionLength> makeDimension(const XoGePoint3d& end, ZelGripDimSetValue* handler) const;

    struct Points {
        XoGePoint3d first, second;
    };
    XoGePoint3d m_startPoint, m_endPoint;
    std::optional<Points> m_pending;  // always there in a two-point set
    XoGeVector3d m_offsetDirection, m_normal, m_lineDirection;
    std::optional<XoGeVector3d> m_measureDirection;
    ZelRefPtr<ZelGripDimSetValue> m_valueSetter;
    std::unique_ptr<ZelEditDimensionLength> m_fixedDimension, m_editableDimension;
    double m_lineOffset;
    int32_t m_options;
};

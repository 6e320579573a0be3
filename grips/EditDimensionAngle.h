#pragma once

#include "base/grip/EditDimension.h"
#include "system/text/Text.h"

// A dynamic dimension of the angle about a centre from a first to a second arm, by way of the arc point.
class ZelEditDimensionAngle : public ZelEditDimension {
    XO_CLASS(ZelEditDimensionAngle)

public:
    // Where the arc of the dimension stands: beyond the points, inside them, or close to the centre.
    enum Placement : int32_t { kOutside = 0, kInside = 1, kAtCenter = 2 };

    explicit ZelEditDimensionAngle(bool flag = true);  // half a turn about the origin
    ZelEditDimensionAngle(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                          const XoGePoint3d& center, int32_t placement, const XoGeVector3d& normal, double gap,
                          ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Begins anew, as constructed. With `towards` the normal is turned to that side.
    void set(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second, const XoGePoint3d& center,
             int32_t placement, const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
             XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;  // the second arm; the centre follows the arc
    double signedValue(const XoGeVector3d& offset, double value) override;  // within one turn
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void appendHostDimension(XoEdDimDataArray& list) override;
    std::shared_ptr<XoEdDimData> createHostDimension() override;
    void setValueFactor(double factor) override;  // next to 0 it is ignored
    double value() override;                      // of a shown arc length the angle
    void updateHostDimension() override;

    // Both are ignored for points that make no angle. The first takes the centre of the circle through its points.
    void setArcPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second);
    void setPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                   const XoGePoint3d& center);
    // Gives the angle a sign. True: typed values turn counter-clockwise about the normal, false: clockwise.
    void setOrientation(bool isCounterClockwise);
    // Typed values turn to the side on which the second arm is.
    void setSideTest(bool on) { m_hasSideTest = on; }
    void setExtensionLineSuppression(bool first, bool second);
    void setPlacement(int32_t placement) { m_placement = placement; }  // this and the gap: shown by the next update
    void setGap(double gap) { m_gap = gap; }
    void setShowsArcLength(bool on) { m_showsArcLength = on; }
    void formatMeasurement(ZelRmCString& text) const;

private:
    bool takeCircleCenter();  // false, with the centre unchanged, for collinear points

    XoGePoint3d m_center, m_first, m_arc, m_second;
    XoGePoint3d m_initialCenter, m_initialFirst, m_initialSecond;
    double m_gap = 0;
    int32_t m_placement = kOutside;
    bool m_suppressesFirst = false, m_suppressesSecond = false;
    bool m_showsArcLength = false, m_isCounterClockwise = false, m_hasSideTest = false;
};

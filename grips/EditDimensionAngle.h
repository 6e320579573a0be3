#pragma once

#include "base/grip/EditDimension.h"
#include "system/text/Text.h"

// A dynamic dimension of the angle about a centre from a first arm through the arc point to a second arm.
class ZelEditDimensionAngle : public ZelEditDimension {
    XO_CLASS(ZelEditDimensionAngle)

public:
    // Where the arc of the dimension is drawn: outside the points, inside them, or close to the centre.
    enum Placement : int32_t { kOutside = 0, kInside = 1, kAtCenter = 2 };

    explicit ZelEditDimensionAngle(bool flag = true);  // half a turn about the origin
    ZelEditDimensionAngle(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                          const XoGePoint3d& center, int32_t placement, const XoGeVector3d& normal, double gap,
                          ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Resets the dimension, like the constructor. With `towards`, the normal is reversed if it points away from that
    // direction.
    void set(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second, const XoGePoint3d& center,
             int32_t placement, const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
             XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;  // moves the second arm; the centre changes with the arc
    double signedValue(const XoGeVector3d& offset, double value) override;  // within one turn
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void appendHostDimension(XoEdDimDataArray& list) override;
    std::shared_ptr<XoEdDimData> createHostDimension() override;
    void setValueFactor(double factor) override;  // factors close to 0 are ignored
    double value() override;                      // always the angle, even if the arc length is shown
    void updateHostDimension() override;

    // Both ignore points that form no angle. The first one moves the centre to that of the circle through the points.
    void setArcPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second);
    void setPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                   const XoGePoint3d& center);
    // Gives the angle a sign. If true, typed values turn counter-clockwise about the normal, otherwise clockwise.
    void setOrientation(bool isCounterClockwise);
    // Typed values turn towards the side of the second arm.
    void setSideTest(bool on) { m_hasSideTest = on; }
    void setExtensionLineSuppression(bool first, bool second);
    // Changes of this and of the gap are shown after the next update.
    void setPlacement(int32_t placement) { m_placement = placement; }
    void setGap(double gap) { m_gap = gap; }
    void setShowsArcLength(bool on) { m_showsArcLength = on; }
    void formatMeasurement(ZelRmCString& text) const;

private:
    bool takeCircleCenter();  // returns false and keeps the centre if the points are collinear

    XoGePoint3d m_center, m_first, m_arc, m_second;
    XoGePoint3d m_initialCenter, m_initialFirst, m_initialSecond;
    double m_gap = 0;
    int32_t m_placement = kOutside;
    bool m_suppressesFirst = false, m_suppressesSecond = false;
    bool m_showsArcLength = false, m_isCounterClockwise = false, m_hasSideTest = false;
};

// Dynamic dimensions of lengths.
//
//     <-- dimension line offset --> from the gap on
//     |________ 5.0 ________|      ^ offset direction
//     |                     |
//                                  gap
//     start                 end
#pragma once

#include <optional>

#include "base/grip/EditDimension.h"

class XoDbLinearDimension;

// What both kinds share; no runtime class of its own.
class ZelEditDimensionLinear : public ZelEditDimension {
public:
    void appendHostDimension(XoEdDimDataArray& list) override;
    std::shared_ptr<XoEdDimData> createHostDimension() override;

    const XoGePoint3d& startPoint() const { return m_startPoint; }
    const XoGePoint3d& endPoint() const { return m_endPoint; }
    const XoGeVector3d& offsetDirection() const { return m_offsetDirection; }
    void flipOffsetDirection();
    void setExtensionLineSuppression(bool first, bool second);
    // Lets the user type a value, which goes to the handler. Of several dimensions the focal one takes the first value.
    void makeEditable(ZelGripDimSetValue* handler, bool isFocal);

protected:
    using ZelEditDimension::ZelEditDimension;
    virtual std::unique_ptr<XoDbDimension> newHostDimension() const = 0;
    void begin(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& normal,
               const XoGeVector3d& towards, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    void place(XoDbLinearDimension& dimension, double startGap, double endGap, const XoGePoint3d& linePoint);

    XoGePoint3d m_startPoint, m_endPoint;
    XoGePoint3d m_initialStart, m_initialEnd;  // that typed values start from
    XoGeVector3d m_offsetDirection, m_preferredSide, m_lineDirection;
    std::optional<XoGeVector3d> m_measureDirection;
    bool m_suppressesFirst = false, m_suppressesSecond = false;
};

// Along its two points. A typed value moves the end along the direction that the line had at first.
class ZelEditDimensionLength : public ZelEditDimensionLinear {
    XO_CLASS(ZelEditDimensionLength)

public:
    explicit ZelEditDimensionLength(bool flag = true);  // 10 along X
    // The line stands off towards the given direction.
    ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& offsetDirection,
                           const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler, XoDbObjectId object,
                           bool flag);
    // To the left of the way from start to end, seen against the normal; flipped: to its right.
    ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped, const XoGeVector3d& normal,
                           double gap, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Begin anew, as constructed. With `towards` the normal is turned to that side.
    void set(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& offsetDirection,
             const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag,
             const XoGeVector3d& towards = {});
    void set(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped, const XoGeVector3d& normal, double gap,
             ZelGripDimSetValue* handler, XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;
    double signedValue(const XoGeVector3d& offset, double value) override;
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void updateHostDimension() override;

    // Lengths against this direction count as negative. Zero is ignored; the first one is also the way of typed values.
    void setMeasureDirection(const XoGeVector3d& direction);
    bool measureDirection(XoGeVector3d& direction) const;  // false without one
    void setPoints(const XoGePoint3d& start, const XoGePoint3d& end, bool update);
    void runBetween(const XoGePoint3d& start,
                    const XoGePoint3d& end);  // also updates the offset direction and the host
    void setGap(double gap);
    void updateOffsetDirection();  // across the line as it is now
    // Ignored unless it lies across both the line and the normal.
    void setOffsetDirection(const XoGeVector3d& direction);
    bool isFlipped() const { return m_isFlipped; }
    void setFlipped(bool isFlipped) { m_isFlipped = isFlipped; }

private:
    std::unique_ptr<XoDbDimension> newHostDimension() const override;

    double m_gap = 0;
    bool m_isFlipped = false;
};

// Across its offset direction, whatever the direction from start to end: the width of something slanted.
class ZelEditDimensionLengthRotated : public ZelEditDimensionLinear {
    XO_CLASS(ZelEditDimensionLengthRotated)

public:
    ZelEditDimensionLengthRotated();  // 10 along X
    ZelEditDimensionLengthRotated(const XoGePoint3d& start, const XoGePoint3d& end, double startGap, double endGap,
                                  const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                  ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Begins anew, as constructed. With `towards` the normal is turned to that side.
    void set(const XoGePoint3d& start, const XoGePoint3d& end, double startGap, double endGap,
             const XoGeVector3d& offsetDirection, const XoGeVector3d& normal, ZelGripDimSetValue* handler,
             XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;
    double signedValue(const XoGeVector3d& offset, double value) override;
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void updateHostDimension() override;

    void setMeasureDirection(const XoGeVector3d& direction);  // also the way of typed values; zero is ignored
    void setPoints(const XoGePoint3d& start, const XoGePoint3d& end);
    void setOffsetDirection(const XoGeVector3d& direction);
    void setStartGap(double gap);
    void setEndGap(double gap);

private:
    std::unique_ptr<XoDbDimension> newHostDimension() const override;

    XoGeVector3d m_dimensionDirection;  // of the dimension line
    double m_startGap = 0, m_endGap = 0;
};

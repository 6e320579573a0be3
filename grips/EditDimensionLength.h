// Dynamic dimensions of lengths.
//
//     |________ 5.0 ________|   ^ offset direction
//     |                     |   | dimension line offset
//                                 gap
//     o start               o end
#pragma once

#include <optional>

#include "base/grip/EditDimension.h"

class XoDbLinearDimension;

// The common base of both kinds. It has no runtime class.
class ZelEditDimensionLinear : public ZelEditDimension {
public:
    void appendHostDimension(XoEdDimDataArray& list) override;
    std::shared_ptr<XoEdDimData> createHostDimension() override;

    const XoGePoint3d& startPoint() const { return m_startPoint; }
    const XoGePoint3d& endPoint() const { return m_endPoint; }
    const XoGeVector3d& offsetDirection() const { return m_offsetDirection; }
    void flipOffsetDirection();
    void setExtensionLineSuppression(bool first, bool second);
    // Lets the user type a value, which is passed to the handler. If there are several dimensions, the focal one gets
    // the first value.
    void makeEditable(ZelGripDimSetValue* handler, bool isFocal);

protected:
    using ZelEditDimension::ZelEditDimension;
    virtual std::unique_ptr<XoDbDimension> newHostDimension() const = 0;
    void begin(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& normal,
               const XoGeVector3d& towards, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    void place(XoDbLinearDimension& dimension, double startGap, double endGap, const XoGePoint3d& linePoint);

    XoGePoint3d m_startPoint, m_endPoint;
    XoGePoint3d m_initialStart, m_initialEnd;  // the start of typed values
    XoGeVector3d m_offsetDirection, m_preferredSide, m_lineDirection;
    std::optional<XoGeVector3d> m_measureDirection;
    bool m_suppressesFirst = false, m_suppressesSecond = false;
};

// A length between two points. A typed value moves the end point in the original direction of the line.
class ZelEditDimensionLength : public ZelEditDimensionLinear {
    XO_CLASS(ZelEditDimensionLength)

public:
    explicit ZelEditDimensionLength(bool flag = true);  // 10 along X
    // The dimension line is offset in the given direction.
    ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& offsetDirection,
                           const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler, XoDbObjectId object,
                           bool flag);
    // The dimension line is to the left of the line from start to end, seen against the normal, or to its right if
    // flipped.
    ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped, const XoGeVector3d& normal,
                           double gap, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Reset the dimension, like the constructors. With `towards`, the normal is reversed if it points away from that
    // direction.
    void set(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& offsetDirection,
             const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag,
             const XoGeVector3d& towards = {});
    void set(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped, const XoGeVector3d& normal, double gap,
             ZelGripDimSetValue* handler, XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;
    double signedValue(const XoGeVector3d& offset, double value) override;
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void updateHostDimension() override;

    // Lengths against this direction are negative. The first direction that is set is also that of typed values. A zero
    // vector is ignored.
    void setMeasureDirection(const XoGeVector3d& direction);
    bool measureDirection(XoGeVector3d& direction) const;  // false if there is none
    void setPoints(const XoGePoint3d& start, const XoGePoint3d& end, bool update);
    void runBetween(const XoGePoint3d& start,
                    const XoGePoint3d& end);  // also updates the offset direction and the host's dimension
    void setGap(double gap);
    void updateOffsetDirection();  // makes it perpendicular to the current line
    // Ignored unless it is perpendicular to both the line and the normal.
    void setOffsetDirection(const XoGeVector3d& direction);
    bool isFlipped() const { return m_isFlipped; }
    void setFlipped(bool isFlipped) { m_isFlipped = isFlipped; }

private:
    std::unique_ptr<XoDbDimension> newHostDimension() const override;

    double m_gap = 0;
    bool m_isFlipped = false;
};

// A length measured perpendicular to the offset direction, whatever the direction from start to end: for example, the
// width of a slanted shape.
class ZelEditDimensionLengthRotated : public ZelEditDimensionLinear {
    XO_CLASS(ZelEditDimensionLengthRotated)

public:
    ZelEditDimensionLengthRotated();  // 10 along X
    ZelEditDimensionLengthRotated(const XoGePoint3d& start, const XoGePoint3d& end, double startGap, double endGap,
                                  const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                  ZelGripDimSetValue* handler, XoDbObjectId object, bool flag);
    // Resets the dimension, like the constructor. With `towards`, the normal is reversed if it points away from that
    // direction.
    void set(const XoGePoint3d& start, const XoGePoint3d& end, double startGap, double endGap,
             const XoGeVector3d& offsetDirection, const XoGeVector3d& normal, ZelGripDimSetValue* handler,
             XoDbObjectId object, bool flag, const XoGeVector3d& towards = {});

    void setMovingPoint(const XoGePoint3d& point) override;
    double signedValue(const XoGeVector3d& offset, double value) override;
    void displacementForValue(XoGeVector3d& displacement, double value) override;
    void updateHostDimension() override;

    // Also the direction of typed values; a zero vector is ignored.
    void setMeasureDirection(const XoGeVector3d& direction);
    void setPoints(const XoGePoint3d& start, const XoGePoint3d& end);
    void setOffsetDirection(const XoGeVector3d& direction);
    void setStartGap(double gap);
    void setEndGap(double gap);

private:
    std::unique_ptr<XoDbDimension> newHostDimension() const override;

    XoGeVector3d m_dimensionDirection;  // of the dimension line
    double m_startGap = 0, m_endGap = 0;
};

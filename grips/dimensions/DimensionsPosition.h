// Shows the position of a dragged point along two or three axes.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionLength.h"
#include "host/ge/Plane.h"

// One placement of the three dimensions of a ZelGripDimensionsPosition.
struct ZelGripDimensionsPositionLayout {
    XoGePoint3d xStart, xEnd, yStart, yEnd, zStart, zEnd;
    // The directions in which the dimension lines are offset from their legs.
    XoGeVector3d xOffset, yOffset, zOffset;
    XoGeVector3d zNormal;
    bool suppressFirstExtension = false, suppressSecondExtension = false;  // These two apply to the Z dimension.
};

// One length for each axis, leg by leg from the origin to the point:
//
//              o point
//              |
//              | Y leg
//   origin o---+
//        X leg
class ZelGripDimensionsPosition : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsPosition)

public:
    using Setter = ZelRefPtr<ZelGripDimSetValue>;

    // For positions in the plane of the two axes. Normals are turned towards the reference vector. `gap` is the
    // distance between the legs and their extension lines.
    ZelGripDimensionsPosition(ZelGrip* grip, Setter xSetter, Setter ySetter, const XoGePoint3d& origin,
                              const XoGeVector3d& xAxis, const XoGeVector3d& yAxis, const XoGeVector3d& reference,
                              double gap, bool isYFirst);
    // For positions in space. `legOrder`: 0 XYZ, 1 YXZ, 2 XZY, 3 ZXY, 4 YZX, 5 ZYX; any other number means 0.
    ZelGripDimensionsPosition(ZelGrip* grip, Setter xSetter, Setter ySetter, Setter zSetter, const XoGePoint3d& origin,
                              const XoGeVector3d& xAxis, const XoGeVector3d& yAxis, const XoGeVector3d& zAxis,
                              const XoGeVector3d& reference, double gap, int32_t legOrder);
    ~ZelGripDimensionsPosition() override;

    void setShowLegs(bool show) { m_showsLegs = {show, show, show}; }

    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

private:
    enum Axis : size_t { kX, kY, kZ };
    struct Leg {
        XoGePoint3d start, end;
    };
    // Indexed by axis. The last one is unused if there are only two axes.
    using Legs = std::array<Leg, 3>;
    using Vectors = std::array<XoGeVector3d, 3>;

    void begin(const XoGeVector3d& normal);
    size_t axisCount() const { return m_isPlanar ? 2 : 3; }
    bool isYBeforeX() const;
    Legs legsTo(const XoGePoint3d& point) const;
    ZelGripDimensionsPositionLayout layoutLegs() const;  // Returns the placement for the grip's base point.
    // With `standsOff` the dimension's points are moved away from the leg by the gap.
    std::unique_ptr<ZelEditDimensionLength> makeDimension(size_t axis, const ZelGripDimensionsPositionLayout& layout,
                                                          bool standsOff, ZelGripDimSetValue* handler) const;

    XoGePoint3d m_origin;
    Vectors m_axes;
    XoGePlane m_plane;
    XoGeVector3d m_normal, m_reference;
    double m_gap;
    std::array<Setter, 3> m_setters;
    std::array<std::unique_ptr<ZelEditDimensionLength>, 3> m_dimensions;
    int32_t m_legOrder;
    bool m_isPlanar;
    std::array<bool, 3> m_showsLegs;
};

// Shows nothing.
class ZelGripDimensionsVertex : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsVertex)

public:
    explicit ZelGripDimensionsVertex(ZelGrip* grip) : ZelGripDimensions(grip, 0) {}
    void deleteDimensions() override {}
    void createFixedDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void createEditableDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void update() override {}
    void setInactive(bool isInactive) override { m_isInactive = isInactive; }
};

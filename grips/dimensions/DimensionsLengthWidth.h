// Called only by other modules.
// The sides of a rectangle or a box while its corner is dragged. Each side takes a typed value.
//
//            <------ length ------>
//   width    +--------------------o grip  ^
//   axis     |                    |       | width
//     origin +--------------------+       v
//                  length axis
#pragma once

#include <memory>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionLength.h"
#include "host/ge/Plane.h"

class ZelGripDimensionsLengthWidth : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsLengthWidth)

public:
    // Each axis is reversed if necessary, so that it points towards the grip. `lineOffset` is the gap between the
    // points and their extension lines.
    ZelGripDimensionsLengthWidth(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> lengthSetter,
                                 ZelRefPtr<ZelGripDimSetValue> widthSetter, const XoGePoint3d& origin,
                                 const XoGeVector3d& lengthDirection, const XoGeVector3d& widthDirection,
                                 const XoGeVector3d& viewDirection, double lineOffset, bool isWidthFocal);
    ~ZelGripDimensionsLengthWidth() override;

    void deleteDimensions() override;
    // This uses the dimension line offset of the last drag, not the argument.
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

protected:
    using Dimension = ZelEditDimensionLengthRotated;

    XoGeVector3d towardsGrip(const XoGeVector3d& axis) const;
    // Returns the foot of a point on an axis, at the level of m_plane.
    XoGePoint3d footOn(const XoGeVector3d& axis, const XoGePoint3d& point) const;
    std::unique_ptr<Dimension> makeDimension(const XoGePoint3d& start, const XoGePoint3d& end,
                                             const XoGeVector3d& along, const XoGeVector3d& offsetDirection,
                                             const XoGeVector3d& normal) const;

    XoGePoint3d m_origin;
    XoGeVector3d m_lengthDirection, m_widthDirection;
    XoGePlane m_plane;  // in which the length and the width are shown
    double m_lineOffset;
    ZelRefPtr<ZelGripDimSetValue> m_lengthSetter, m_widthSetter;
    std::unique_ptr<Dimension> m_length, m_width;

private:
    std::unique_ptr<Dimension> makeSide(const XoGeVector3d& along, const XoGeVector3d& across) const;
    void updateSide(Dimension& side, const XoGeVector3d& across) const;

    bool m_isWidthFocal;
};

// Shows the length and the width at the level of the grip, and the height at the corner that is nearest to the viewer.
// Its runtime class is a direct child of ZelGripDimensions, so a cast to the class above fails.
class ZelGripDimensionsLengthWidthHeight : public ZelGripDimensionsLengthWidth {
    XO_CLASS(ZelGripDimensionsLengthWidthHeight)

public:
    ZelGripDimensionsLengthWidthHeight(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> lengthSetter,
                                       ZelRefPtr<ZelGripDimSetValue> widthSetter,
                                       ZelRefPtr<ZelGripDimSetValue> heightSetter, const XoGePoint3d& origin,
                                       const XoGeVector3d& lengthDirection, const XoGeVector3d& widthDirection,
                                       const XoGeVector3d& heightDirection, const XoGeVector3d& viewDirection,
                                       double lineOffset);
    ~ZelGripDimensionsLengthWidthHeight() override;

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

private:
    // Where the height is shown: at one of the two ends of the length dimension or of the width dimension.
    struct Corner {
        bool isBesideLength = true, isAtGrip = false;
    };

    void moveToLevelOf(const XoGePoint3d& point);
    XoGePoint3d belowOnBase(const XoGePoint3d& point) const;
    const XoGeVector3d& offsetDirectionAt(Corner corner) const;
    XoGePoint3d pointAt(Corner corner, const XoGePoint3d& gripPoint) const;
    Corner cornerFacingViewer() const;
    std::unique_ptr<Dimension> makeHeight(Corner corner) const;
    void keepOutsideBox(Dimension& dimension, const XoGeVector3d& offsetDirection) const;

    XoGeVector3d m_heightDirection, m_towardsViewer;
    ZelRefPtr<ZelGripDimSetValue> m_heightSetter;
    std::unique_ptr<Dimension> m_height;
    Corner m_heightCorner;
};

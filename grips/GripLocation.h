#pragma once

#include "base/grip/Grip.h"
#include "base/grip/GripDimensions.h"
#include "system/text/Text.h"

class ZelGripAdditionalGraphicsLocationStandardMarker;

// Moves a whole object along its own axes, in a plane or in space.
//
// A factory creates the grip, sets its point, can set its base point and directions, and adds the edit modes that suit
// the view.
class ZelGripLocation : public ZelGrip {
    XO_CLASS(ZelGripLocation)

public:
    struct ModeText {
        ZelRmCString name, description;
        int32_t number = 0;
    };

    ZelGripLocation();
    ZelGripLocation(ZelGripFactory* factory, XoDbEntity* object);
    ~ZelGripLocation() override;

    // Returns NullObject for null, and for objects that have no location.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override { return ownAppearance(); }
    const ZelGripData& ownAppearance() override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;

    // Adds the modes that suit the view: one mode in the plane that is seen from the front, or three in space, which
    // start with the first, second and third axis. If the grip has no base point or directions, they are taken from the
    // object; its point is not. With `xyOnly`, the mode is always in the object's XY plane.
    virtual Volo::ErrorStatus addEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, const ModeText& first,
                                           const ModeText& second, const ModeText& third, bool xyOnly);
    virtual Volo::ErrorStatus addStandardEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, bool xyOnly);
    virtual void setMarkerHidden(bool isHidden) { m_isMarkerHidden = isHidden; }
    virtual bool isMarkerHidden() const { return m_isMarkerHidden; }
    virtual bool valueMovesThroughGrip() const { return false; }  // whether typed values call moveObject
    virtual Volo::ErrorStatus addXYPlaneMode(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             const ModeText& text);
    virtual Volo::ErrorStatus addPlaneMode(XoDbEntity* object, const XoGeVector3d& viewDirection, const ModeText& text);
    virtual Volo::ErrorStatus addSpaceModes(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                            const ModeText& first, const ModeText& second, const ModeText& third);
    virtual Volo::ErrorStatus addStandardSpaceModes(XoDbEntity* object, const XoGeVector3d& viewDirection);

    enum Axis : size_t { kX, kY, kZ };
    const XoGeVector3d& modeAxis(size_t axis) const { return m_axes[axis]; }  // the axes of the current modes

private:
    // Adds a mode in the plane of two axes, or in the space of three. Typed values lock the axes in this order.
    void addMode(const XoGeVector3d& viewDirection, const ModeText& text, const std::vector<size_t>& axes);

    XoGeVector3d m_axes[3];
    std::unique_ptr<ZelGripAdditionalGraphicsLocationStandardMarker> m_marker;  // null for a default-constructed grip
    ZelGripData m_data;
    bool m_isMarkerHidden = false;
};

// Moves the object by a typed distance along one axis of a location grip.
class ZelGripDimSetValueLocation : public ZelGripDimSetValue {
public:
    // Returns InvalidInput for a grip of another class, and NullObject for null.
    Volo::ErrorStatus moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) override;

protected:
    ZelGripDimSetValueLocation(ZelGrip* grip, size_t axis) : ZelGripDimSetValue(grip), m_axis(axis) {}

private:
    size_t m_axis;
};

class ZelGripDimSetValueLocationX : public ZelGripDimSetValueLocation {
    XO_CLASS(ZelGripDimSetValueLocationX)

public:
    explicit ZelGripDimSetValueLocationX(ZelGrip* grip) : ZelGripDimSetValueLocation(grip, ZelGripLocation::kX) {}
};
class ZelGripDimSetValueLocationY : public ZelGripDimSetValueLocation {
    XO_CLASS(ZelGripDimSetValueLocationY)

public:
    explicit ZelGripDimSetValueLocationY(ZelGrip* grip) : ZelGripDimSetValueLocation(grip, ZelGripLocation::kY) {}
};
class ZelGripDimSetValueLocationZ : public ZelGripDimSetValueLocation {
    XO_CLASS(ZelGripDimSetValueLocationZ)

public:
    explicit ZelGripDimSetValueLocationZ(ZelGrip* grip) : ZelGripDimSetValueLocation(grip, ZelGripLocation::kZ) {}
};

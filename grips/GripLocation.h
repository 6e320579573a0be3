#pragma once

#include "base/grip/Grip.h"
#include "base/grip/GripDimensions.h"
#include "system/text/Text.h"

class ZelGripAdditionalGraphicsLocationStandardMarker;

// Moves a whole object, in a plane or in space, by its own axes.
//
// A factory makes it, may set its point and directions, and adds the edit modes that suit the view.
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

    // NullObject without an object, or for one that has no place of its own.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override { return ownAppearance(); }
    const ZelGripData& ownAppearance() override;
    void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) override;

    // What the view allows: one mode in the plane that it looks at, or three in space, which begin with the first,
    // second and third axis. Missing point and directions come from the object. With `xyOnly` always the object's own
    // plane.
    virtual Volo::ErrorStatus addEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, const ModeText& first,
                                           const ModeText& second, const ModeText& third, bool xyOnly);
    virtual Volo::ErrorStatus addStandardEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, bool xyOnly);
    virtual void setMarkerHidden(bool isHidden) { m_isMarkerHidden = isHidden; }
    virtual bool isMarkerHidden() const { return m_isMarkerHidden; }
    virtual bool valueMovesThroughGrip() const { return false; }  // typed values call moveObject
    virtual Volo::ErrorStatus addXYPlaneMode(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             const ModeText& text);
    virtual Volo::ErrorStatus addPlaneMode(XoDbEntity* object, const XoGeVector3d& viewDirection, const ModeText& text);
    virtual Volo::ErrorStatus addSpaceModes(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                            const ModeText& first, const ModeText& second, const ModeText& third);
    virtual Volo::ErrorStatus addStandardSpaceModes(XoDbEntity* object, const XoGeVector3d& viewDirection);

    enum Axis : size_t { kX, kY, kZ };
    const XoGeVector3d& modeAxis(size_t axis) const { return m_axes[axis]; }  // of the current modes

private:
    // In the plane of two axes or in the space of three, which typed values fix in this order.
    void addMode(const XoGeVector3d& viewDirection, const ModeText& text, const std::vector<size_t>& axes);

    XoGeVector3d m_axes[3];
    std::unique_ptr<ZelGripAdditionalGraphicsLocationStandardMarker> m_marker;  // null for a grip made by default
    ZelGripData m_data;
    bool m_isMarkerHidden = false;
};

// Moves the object by a typed distance along one axis of a location grip.
class ZelGripDimSetValueLocation : public ZelGripDimSetValue {
public:
    // InvalidInput for a grip of another class, NullObject without an object.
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

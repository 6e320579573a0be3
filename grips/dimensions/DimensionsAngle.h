#pragma once

#include <memory>
#include <optional>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionAngle.h"

// One angle about a centre, which the user can type. It runs from a first arm through an arc point to a second arm. The
// second arm ends at the dragged grip, or the owner sets all points during the drag.
class ZelGripDimensionsAngle : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsAngle)

public:
    enum Options : int32_t { kEditable = 1, kFocal = 2 };  // other bits are ignored

    // For points that the owner sets. The normal is turned towards the viewer. `extension` is the distance between the
    // points and the extension lines. `flags` are those of the base class.
    ZelGripDimensionsAngle(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first,
                           const XoGePoint3d& arc, const XoGePoint3d& second, const XoGePoint3d& center,
                           const XoGeVector3d& normal, const XoGeVector3d& viewDirection, double extension,
                           uint16_t flags, int16_t options);
    // For an angle that ends at the grip.
    ZelGripDimensionsAngle(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, const XoGePoint3d& first,
                           const XoGePoint3d& arc, const XoGePoint3d& center, const XoGeVector3d& normal,
                           const XoGeVector3d& viewDirection, double extension, uint16_t flags, int16_t options);
    ~ZelGripDimensionsAngle() override;

    // Gives angles a sign, see ZelEditDimensionAngle. This and the side test only affect dimensions that are created
    // afterwards.
    void setOrientation(bool isCounterClockwise) { m_orientation = isCounterClockwise; }
    void setSideTest(bool on) { m_hasSideTest = on; }

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

    // All three only work if the owner sets the points. Changes are shown after the next update.
    virtual void setPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                           const XoGePoint3d& center);  // ignored if a point equals the centre
    virtual void setArcPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second);
    virtual void setAngle(double angle);  // measured from the first arm, counter-clockwise about the normal

    virtual double extensionDistance() const { return m_extension; }
    // Used if there is no room inside the arc.
    virtual double fallbackExtensionDistance() const { return m_extension; }

protected:
    struct Points {
        XoGePoint3d first, arc, second, center;
    };
    std::unique_ptr<ZelEditDimensionAngle> makeDimension(const Points& points, ZelGripDimSetValue* handler) const;
    void prepare(ZelEditDimensionAngle& dimension) const;
    // Places the dimension inside the arc if there is room for this many dimension lines, otherwise outside.
    void fit(ZelEditDimensionAngle& dimension, double radius, int lines = 1) const;
    void showFixed(const Points& points, XoEdDimDataArray& list) const;

    Points m_points;
    std::optional<Points> m_current;  // none if the second arm ends at the grip
    XoGeVector3d m_normal, m_referenceNormal;
    double m_extension;
    ZelRefPtr<ZelGripDimSetValue> m_valueSetter;
    std::unique_ptr<ZelEditDimensionAngle> m_editableDimension;
    std::optional<bool> m_orientation;
    int32_t m_options, m_placement = ZelEditDimensionAngle::kInside;
    bool m_hasSideTest = false;
};

// Shows three angles: the one at the start of the drag, the total, and the change by the drag. The last two can be
// typed, and each has its own handler.
class ZelGripDimensionsAngleDelta : public ZelGripDimensionsAngle {
    XO_CLASS(ZelGripDimensionsAngleDelta)

public:
    // With `isChangeFocal`, typed values set the change first, otherwise the total.
    ZelGripDimensionsAngleDelta(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                ZelRefPtr<ZelGripDimSetValue> changeSetter, const XoGePoint3d& first,
                                const XoGePoint3d& arc, const XoGePoint3d& center, const XoGeVector3d& normal,
                                const XoGeVector3d& viewDirection, double extension, bool isChangeFocal);
    ~ZelGripDimensionsAngleDelta() override;

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;
    bool adjustTypedValue(ZelGripDimSetValue* handler, const XoGeVector3d& offset, double value,
                          double& adjusted) override;

private:
    double angleOf(const XoGePoint3d& point) const;  // from the first arm, 0 to a full turn
    XoGePoint3d onArc(double angle) const;

    ZelRefPtr<ZelGripDimSetValue> m_changeSetter;
    std::unique_ptr<ZelEditDimensionAngle> m_referenceDimension, m_changeDimension;
    XoGeVector3d m_firstDirection;
    bool m_isClockwise;  // the direction from the first arm through the arc point to the grip
    bool m_isChangeFocal;
};

// Shows nothing.
class ZelGripDimensionsEdge : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsEdge)

public:
    explicit ZelGripDimensionsEdge(ZelGrip* grip) : ZelGripDimensions(grip, 0) {}
    void deleteDimensions() override {}
    void createFixedDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void createEditableDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void update() override {}
    void setInactive(bool) override {}
};

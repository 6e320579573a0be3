#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/grip/GripConstraint.h"
#include "base/grip/GripDimensions.h"
#include "base/grip/RefPtr.h"
#include "base/grip/WorkingPlane.h"
#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbEntity;
class XoGiViewportDraw;
class ZelEditState;
class ZelGrip;
class ZelGripAdditionalGraphics;
class ZelGripEditModeSwitchBase;
class ZelGripFactory;
class ZelStreamVolo;

enum class ZelGripStatus : int32_t { Shown = 0, Hovered = 1, Hot = 2 };
enum class ZelGripDrawKind : int32_t {
    Shown = 0,
    Hovered = 1,
    Hot = 2,
    Dragged = 3
};  // Dragged is the image at the cursor

// Describes the look of a class of grips for other modules. Our own grips are drawn by their ZelGripDisplay.
struct ZelGripData {
    enum Flags : uint16_t { kAnnotative = 0x80 };

    ZelGripData() = default;
    ZelGripData(int32_t shape, int32_t style, int32_t variant, uint16_t flags)
        : shape(shape), style(style), variant(variant), flags(flags) {}

    bool isAnnotative() const { return (flags & kAnnotative) != 0; }

    int32_t shape = 0, style = 0, variant = 0;
    uint16_t flags = 0;
    int32_t index = 0;  // index of the grip
    std::vector<XoRxClass*> classes;
};

namespace ZelGripGlyph {
enum : int32_t { Square = 2, Edge = 4, Minus = 5, Plus = 6, Move = 8, Tag = 10, Stretch = 12 };
}

// The glyph that shows a grip. `kind` is a ZelGripGlyph.
class ZelGripDisplay {
public:
    ZelGripDisplay(ZelGrip* grip, int32_t kind, bool first = false, bool second = false)
        : m_grip(grip), m_kind(kind), m_settings{first, second} {}
    virtual ~ZelGripDisplay() = default;

    int32_t kind() const { return m_kind; }
    double scale() const { return m_scale; }
    void setScale(double scale) { m_scale = scale; }
    int32_t setting(int which) const { return m_settings[which != 0]; }
    void setSettings(int32_t first, int32_t second) { m_settings[0] = first, m_settings[1] = second; }
    // Draws a regular polygon that is aligned with the glyph direction. Its number of corners depends on the kind.
    virtual void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize);

private:
    ZelGrip* m_grip;
    int32_t m_kind;
    int32_t m_settings[2];
    double m_scale = 1;
};

// A handle of an object that the user can drag. Set its point before its constraint, because constraints take their
// geometry from the point.
class ZelGrip : public XoRxObject {
    XO_CLASS(ZelGrip)

public:
    enum ClickAnswer : int32_t { kDrag = 0, kRefused = 3, kRebuild = 4 };

    ZelGrip();
    ZelGrip(ZelGripFactory* factory, XoDbEntity* object);
    ZelGrip(ZelGripFactory* factory, XoDbEntity* object, int32_t elementNumber);
    ~ZelGrip() override;
    ZelGrip(const ZelGrip&) = delete;
    ZelGrip& operator=(const ZelGrip&) = delete;

    virtual Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset);  // by default does nothing
    virtual int32_t onClick();  // returns a ClickAnswer; called while the object is closed
    virtual const wchar_t* toolTip();
    virtual const ZelGripData& appearance();
    virtual const ZelGripData& ownAppearance();
    virtual void draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize);
    virtual void viewportDraw(XoGiViewportDraw* context);  // calls draw with a stream for the context
    virtual void setGripStatus(XoDbEntity* object, ZelGripStatus status);
    virtual bool accept(const XoGeVector3d& viewDirection);  // false if the grip must not be used in this view
    virtual XoRxClass* additionalGraphicsClass();            // null if the grip has no additional graphics

    // The grip is shown at its point. Setting the point also sets the base point, from which a drag is measured. The
    // current point is the position during a drag.
    const XoGePoint3d& point() const { return m_point; }
    void setPoint(const XoGePoint3d& point);
    const XoGePoint3d& basePoint() const { return m_basePoint; }
    void setBasePoint(const XoGePoint3d& point);
    bool hasBasePoint() const { return m_hasBasePoint; }
    const XoGePoint3d& currentPoint() const { return m_currentPoint; }
    void setCurrentPoint(const XoGePoint3d& point) { m_currentPoint = point; }
    const XoGeVector3d& xDirection() const { return m_xDirection; }  // the directions at the start of a drag
    const XoGeVector3d& yDirection() const { return m_yDirection; }
    void setXDirection(const XoGeVector3d& direction) { m_xDirection = direction; }
    void setYDirection(const XoGeVector3d& direction) { m_yDirection = direction; }
    // The directions that the constraint calculated for the current point of a drag.
    const XoGeVector3d& turnedXDirection() const { return m_turnedX; }
    const XoGeVector3d& turnedYDirection() const { return m_turnedY; }
    void setTurnedDirections(const XoGeVector3d& x, const XoGeVector3d& y) { m_turnedX = x, m_turnedY = y; }
    const XoGeVector3d& glyphDirection() const { return m_glyphDirection; }
    void setGlyphDirection(const XoGeVector3d& direction, int32_t setting = 0);
    // For a grip that has the same point as another one. It is then drawn and picked beside the other, shifted by the
    // size of one glyph in its glyph direction. Drags are still measured from its point.
    void setStandsOff(bool standsOff) { m_standsOff = standsOff; }
    XoGePoint3d glyphCentre(double gripSize) const;

    XoDbObjectId objectId() const { return m_objectId; }
    ZelGripFactory* factory() const { return m_factory; }
    int32_t elementNumber() const { return m_elementNumber; }
    ZelGripStatus status() const { return m_status; }

    const ZelRefPtr<ZelGripDisplay>& display() const { return m_display; }
    void setDisplay(ZelRefPtr<ZelGripDisplay> display) { m_display = display; }
    const ZelRefPtr<ZelGripConstraint>& constraint() const { return m_constraint; }
    void setConstraint(ZelRefPtr<ZelGripConstraint> constraint) { m_constraint = constraint; }
    const ZelRefPtr<ZelWorkingPlane>& workingPlane() const { return m_workingPlane; }
    void setWorkingPlane(ZelRefPtr<ZelWorkingPlane> plane) { m_workingPlane = plane; }
    const ZelRefPtr<ZelGripDimSetValueSet>& valueSetters() const { return m_valueSetters; }
    void setValueSetters(ZelRefPtr<ZelGripDimSetValueSet> setters) { m_valueSetters = setters; }
    const std::vector<ZelGripDimensions*>& dimensions() const { return m_dimensions; }
    void addDimensions(ZelGripDimensions* set);  // ignores a set that was added before
    ZelGripEditModeSwitchBase* editModeSwitch() const { return m_editModeSwitch.get(); }
    void setEditModeSwitch(ZelGripEditModeSwitchBase* editModeSwitch);  // takes ownership
    // Null unless the grip is hovered over or hot.
    ZelGripAdditionalGraphics* additionalGraphics() const { return m_additionalGraphics.get(); }

    bool takesPartInMove() const { return true; }

    // Sets or removes the edit state of the grip's object and takes ownership of a new state. Both return the number of
    // the status that ZelEditStateRegistry returns.
    int32_t enterEditState(ZelEditState* state);
    int32_t leaveEditState();

private:
    XoGePoint3d m_point, m_basePoint, m_currentPoint;
    XoGeVector3d m_xDirection, m_yDirection, m_turnedX, m_turnedY, m_glyphDirection;
    bool m_hasBasePoint = false, m_standsOff = false;
    ZelGripFactory* m_factory = nullptr;
    XoDbObjectId m_objectId;
    int32_t m_elementNumber = 0;
    ZelGripStatus m_status = ZelGripStatus::Shown;
    ZelRefPtr<ZelGripDisplay> m_display;
    ZelRefPtr<ZelGripConstraint> m_constraint;
    ZelRefPtr<ZelWorkingPlane> m_workingPlane;
    ZelRefPtr<ZelGripDimSetValueSet> m_valueSetters;
    std::vector<ZelGripDimensions*> m_dimensions;
    std::unique_ptr<ZelGripEditModeSwitchBase> m_editModeSwitch;
    std::unique_ptr<ZelGripAdditionalGraphics> m_additionalGraphics;
};

// A list of grips, which copies of the list share.
class ZelGripPointArray2 : public std::vector<ZelRefPtr<ZelGrip>> {
public:
    virtual ~ZelGripPointArray2() = default;
};

// The dynamic dimensions of a grip and the handlers for values that are typed into them.
#pragma once

#include <map>

#include "base/grip/RefPtr.h"
#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class XoDbEntity;
class ZelEditDimension;
class ZelGrip;
class ZelGripConstraint;
class ZelGripDimSetValue;
class ZelGripDimSetValueSet;
class ZelStreamVolo;

// A set of dimensions that belong together. The grips and edit modes to which it is added share its ownership.
class ZelGripDimensions : public XoRxObject {
    XO_CLASS(ZelGripDimensions)

public:
    enum Flags : uint32_t { kDrawsFeedback = 1 };
    static constexpr double kTextDistance = 12;  // pixels, between a dimension line and its text

    ZelGripDimensions(ZelGrip* grip, uint32_t flags) : grip(grip), m_flags(flags) {}

    virtual void directionChanged(const XoGeVector3d& /*from*/, const XoGeVector3d& /*to*/) {}
    virtual Volo::ErrorStatus drawFeedback(ZelStreamVolo*) { return Volo::ErrorStatus::Ok; }
    virtual void deleteDimensions() = 0;
    // Both append the host's data of the dimensions they create. Fixed dimensions are shown while the cursor is over
    // the grip, editable ones during a drag. `lineOffset` is the distance of the dimension line from the geometry.
    virtual void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) = 0;
    virtual void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) = 0;
    virtual void update() = 0;  // called after the grip has moved
    virtual void setInactive(bool isInactive) = 0;
    // Gives a typed value its sign. Returns false to leave this to the dimension.
    virtual bool adjustTypedValue(ZelGripDimSetValue* /*handler*/, const XoGeVector3d& /*offset*/, double /*value*/,
                                  double& /*adjusted*/) {
        return false;
    }
    virtual void applyDimensionLineOffset() {}

    bool wantsFixedDimensions() const;  // both return whether dynamic input is on
    bool wantsEditableDimensions() const;
    void adjustOptions(int32_t&) const {}
    double dimensionLineOffset() const { return m_dimensionLineOffset; }
    void setDimensionLineOffset(double offset) { m_dimensionLineOffset = offset; }
    const XoGeVector3d& viewDirection() const { return m_viewDirection; }
    void setViewDirection(const XoGeVector3d& direction) { m_viewDirection = direction; }
    double textDistance() const;  // kTextDistance converted to drawing units for the current view
    void initViewDirection();     // takes the direction of the current view
    bool isInactive() const { return m_isInactive; }
    bool hasFlag(uint32_t flag) const { return (m_flags & flag) != 0; }

    Volo::ErrorStatus beginFeedback(ZelStreamVolo* stream, bool flag);  // drawFeedback calls these before and after
    Volo::ErrorStatus endFeedback(ZelStreamVolo* stream);               // drawing

    // A reference count. Grips and modes call hold when the set is added to them; the last call of release deletes it.
    void hold() { ++m_holders; }
    void release();

    ZelGrip* grip;  // not owned

protected:
    bool m_isInactive = false;

private:
    uint32_t m_flags;
    int m_holders = 0;
    double m_dimensionLineOffset = 0;
    XoGeVector3d m_viewDirection{0, 0, 1};
};

// Applies a value that was typed into a dimension. Subclasses override either function; callers use only moveByValue.
class ZelGripDimSetValue : public XoRxObject {
    XO_CLASS(ZelGripDimSetValue)

public:
    explicit ZelGripDimSetValue(ZelGrip* grip = nullptr) : grip(grip) {}

    // Moves the grip by the displacement that the dimension calculates for the value.
    virtual Volo::ErrorStatus setValue(XoDbEntity* object, double value);
    // Also returns the displacement.
    virtual Volo::ErrorStatus moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset);

    // These pointers are not owned.
    ZelGrip* grip;
    ZelEditDimension* dimension = nullptr;     // the dimension that the value was typed into
    ZelGripDimSetValueSet* setters = nullptr;  // the set that this handler was added to
    ZelGripDimensions* set = nullptr;
};

// The handlers of one constraint, by the index of the lock that each value sets.
class ZelGripDimSetValueSet {
public:
    ZelGripDimSetValueSet(ZelGrip* grip, ZelGripConstraint* constraint) : m_grip(grip), m_constraint(constraint) {}
    virtual ~ZelGripDimSetValueSet();
    ZelGripDimSetValueSet(const ZelGripDimSetValueSet&) = delete;
    ZelGripDimSetValueSet& operator=(const ZelGripDimSetValueSet&) = delete;

    void add(int32_t index, ZelRefPtr<ZelGripDimSetValue> handler);
    int32_t indexOf(const ZelGripDimSetValue* handler) const;  // -1 if it is not in the set
    ZelGrip* grip() const { return m_grip; }
    ZelGripConstraint* constraint() const { return m_constraint; }

private:
    ZelGrip* m_grip;
    ZelGripConstraint* m_constraint;
    std::map<int32_t, ZelRefPtr<ZelGripDimSetValue>> m_handlers;
};

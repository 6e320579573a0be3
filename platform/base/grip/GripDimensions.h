// The dynamic dimensions of a grip, and what happens to values typed into them.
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

// A set of dimensions that belong together. It lives as long as one of the grips and edit modes it was added to.
class ZelGripDimensions : public XoRxObject {
    XO_CLASS(ZelGripDimensions)

public:
    enum Flags : uint32_t { kDrawsFeedback = 1 };
    static constexpr double kTextDistance = 12;  // pixels, between a dimension line and its text

    ZelGripDimensions(ZelGrip* grip, uint32_t flags) : grip(grip), m_flags(flags) {}

    virtual void directionChanged(const XoGeVector3d& /*from*/, const XoGeVector3d& /*to*/) {}
    virtual Volo::ErrorStatus drawFeedback(ZelStreamVolo*) { return Volo::ErrorStatus::Ok; }
    virtual void deleteDimensions() = 0;
    // Both append the host's data of the dimensions they make. Fixed ones show while the cursor hovers, editable ones
    // in a drag. `lineOffset`: from the measured points to the dimension line, in drawing units.
    virtual void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) = 0;
    virtual void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) = 0;
    virtual void update() = 0;  // after the grip has moved
    virtual void setInactive(bool isInactive) = 0;
    // Turns a typed value into the signed one; false: the dimension does it.
    virtual bool adjustTypedValue(ZelGripDimSetValue* /*handler*/, const XoGeVector3d& /*offset*/, double /*value*/,
                                  double& /*adjusted*/) {
        return false;
    }
    virtual void applyDimensionLineOffset() {}

    bool wantsFixedDimensions() const;  // both: the user has dynamic dimensions switched on
    bool wantsEditableDimensions() const;
    void adjustOptions(int32_t&) const {}  // changes nothing
    double dimensionLineOffset() const { return m_dimensionLineOffset; }
    void setDimensionLineOffset(double offset) { m_dimensionLineOffset = offset; }
    const XoGeVector3d& viewDirection() const { return m_viewDirection; }
    void setViewDirection(const XoGeVector3d& direction) { m_viewDirection = direction; }
    double textDistance() const;  // kTextDistance in drawing units, as the current view shows it
    void initViewDirection();     // the current view's
    bool isInactive() const { return m_isInactive; }
    bool hasFlag(uint32_t flag) const { return (m_flags & flag) != 0; }

    Volo::ErrorStatus beginFeedback(ZelStreamVolo* stream, bool flag);  // bracket everything drawn in `drawFeedback`
    Volo::ErrorStatus endFeedback(ZelStreamVolo* stream);

    // For grips and modes: who adds the set holds it, the last to release it deletes it.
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

// Carries out a value typed into one dimension. Callers use moveByValue, whichever of the two a class overrides.
class ZelGripDimSetValue : public XoRxObject {
    XO_CLASS(ZelGripDimSetValue)

public:
    explicit ZelGripDimSetValue(ZelGrip* grip = nullptr) : grip(grip) {}

    // Moves the grip by what the dimension says the value means.
    virtual Volo::ErrorStatus setValue(XoDbEntity* object, double value);
    virtual Volo::ErrorStatus moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset);  // tells that offset

    ZelGrip* grip;                             // none of these is owned
    ZelEditDimension* dimension = nullptr;     // the one it serves now
    ZelGripDimSetValueSet* setters = nullptr;  // that it was added to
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
    int32_t indexOf(const ZelGripDimSetValue* handler) const;  // -1 when it is not here
    ZelGrip* grip() const { return m_grip; }
    ZelGripConstraint* constraint() const { return m_constraint; }

private:
    ZelGrip* m_grip;
    ZelGripConstraint* m_constraint;
    std::map<int32_t, ZelRefPtr<ZelGripDimSetValue>> m_handlers;
};

#pragma once

#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class ZelGrip;
class ZelGripDimSetValue;
class ZelStreamVolo;

// Limits the positions of a dragged grip. The drag stores the cursor point in `rawPoint` before each call.
class ZelGripConstraint : public XoRxObject {
    XO_CLASS(ZelGripConstraint)

public:
    explicit ZelGripConstraint(ZelGrip* grip = nullptr) : grip(grip) {}

    // Returns the allowed point for `rawPoint`. After a failure the grip stays at its last valid position.
    virtual Volo::ErrorStatus constrainPoint(XoGePoint3d& point) = 0;
    virtual Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second);  // by default the grip's own
    virtual void directionChanged(const XoGeVector3d& /*from*/, const XoGeVector3d& /*to*/) {}
    virtual Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream);
    virtual bool allValuesLocked() { return true; }
    virtual Volo::ErrorStatus clearValues() { return Volo::ErrorStatus::Ok; }
    // Locks the coordinate that a typed value sets, so that the cursor no longer changes it. `fromBasePoint` is the
    // offset that the typed values give the grip. Returns InvalidInput if the constraint has no locks.
    virtual Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint);
    // Calculates the offset for a typed value, given the offset of the values typed before it. Returns false if the
    // offset from the value's handler is right.
    virtual bool offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d& typedSoFar,
                                XoGeVector3d& offset);
    virtual void deactivate() {}
    // Returns true if the grip can reach every point of its plane. Grips that are dragged together do not keep to other
    // constraints.
    virtual bool coversPlane() const { return false; }
    // Returns false if the grip can also reach points beside its plane.
    virtual bool keepsToPlane() const { return true; }

    // drawFeedback calls these before and after drawing. `atLimit` means that the grip cannot move further in the
    // direction of the cursor.
    Volo::ErrorStatus beginFeedback(ZelStreamVolo* stream, bool atLimit);
    Volo::ErrorStatus endFeedback(ZelStreamVolo* stream);
    bool isAtLimit() const { return m_isAtLimit; }  // the value last given to beginFeedback

    ZelGrip* grip;         // owns the constraint
    XoGePoint3d rawPoint;  // the cursor position

private:
    bool m_isAtLimit = false;
};

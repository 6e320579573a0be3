#pragma once

#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class ZelGrip;
class ZelGripDimSetValue;
class ZelStreamVolo;

// Keeps a dragged grip where it may go. Before each question the drag stores the cursor point.
class ZelGripConstraint : public XoRxObject {
    XO_CLASS(ZelGripConstraint)

public:
    explicit ZelGripConstraint(ZelGrip* grip = nullptr) : grip(grip) {}

    // Any status but Ok: the grip stays at its last good place, whatever `point` holds.
    virtual Volo::ErrorStatus constrainPoint(XoGePoint3d& point) = 0;
    virtual Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second);  // the grip's own
    virtual void directionChanged(const XoGeVector3d& /*from*/, const XoGeVector3d& /*to*/) {}
    virtual Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream);
    virtual bool allValuesLocked() { return true; }
    virtual Volo::ErrorStatus clearValues() { return Volo::ErrorStatus::Ok; }
    // Locks what a typed value fixes; `fromBasePoint` is the place it gives the grip. InvalidInput: it has no locks.
    virtual Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint);
    // The offset that a value means after the values typed before it. False: the one that its handler answers.
    virtual bool offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d& typedSoFar,
                                XoGeVector3d& offset);
    virtual void deactivate() {}

    // Bracket everything drawn in `drawFeedback`. `atLimit`: the grip cannot go further that way.
    Volo::ErrorStatus beginFeedback(ZelStreamVolo* stream, bool atLimit);
    Volo::ErrorStatus endFeedback(ZelStreamVolo* stream);
    bool isAtLimit() const { return m_isAtLimit; }  // as last told

    ZelGrip* grip;         // not owned: it owns the constraint
    XoGePoint3d rawPoint;  // the cursor

private:
    bool m_isAtLimit = false;
};

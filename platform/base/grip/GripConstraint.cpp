/*
 * Gives constraints their defaults: the grip's own directions, no drawn feedback and no locks for
 * typed values. A subclass that draws feedback passes the limit flag to beginFeedback, and
 * isAtLimit reports it until the next call.
 */
#include "base/grip/GripConstraint.h"

#include "base/app/Decorators.h"
#include "base/grip/Grip.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelGripConstraint, XoRxObject, nullptr)

ErrorStatus ZelGripConstraint::gripDirections(XoGeVector3d& first, XoGeVector3d& second) {
    // A constraint can be made without a grip; both directions then stay unchanged.
    if (!grip)
        return ErrorStatus::NullPointer;
    first = grip->xDirection();
    second = grip->yDirection();
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstraint::drawFeedback(ZelStreamVolo*) {
    return ErrorStatus::Ok;
}
ErrorStatus ZelGripConstraint::setValue(int32_t, const XoGeVector3d&) {
    return ErrorStatus::InvalidInput;
}
bool ZelGripConstraint::offsetForValue(ZelGripDimSetValue*, double, const XoGeVector3d&, XoGeVector3d&) {
    return false;
}

ErrorStatus ZelGripConstraint::beginFeedback(ZelStreamVolo*, bool atLimit) {
    m_isAtLimit = atLimit;
    return ErrorStatus::Ok;
}
ErrorStatus ZelGripConstraint::endFeedback(ZelStreamVolo*) {
    return ErrorStatus::Ok;
}

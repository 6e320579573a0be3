/*
 * Sets or clears an edit state for objects in the registry of the grip manager, then selects them
 * with their grips. The interactive function only gathers the objects and leaves the work to
 * `applyEditState`.
 */
#include "ui/prompts/utilities/EditStates.h"

#include "base/grip/GripManager.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

ErrorStatus Zelu::selectAndApplyEditState(const ZelRmCString& message, XoRxClass* objectClass, XoRxClass* stateClass,
                                          bool attach) {
    // Tested before the prompt, so that the user doesn't select objects in vain.
    if (!stateClass || !stateClass->isDerivedFrom(ZelEditState::desc()))
        return ErrorStatus::InvalidInput;
    ZelUiPrEntitySet prompt(message);
    prompt.addAllowedClass(objectClass);  // null is ignored
    prompt.setRejectLocked(true);
    // Asks again if the selection was confirmed but contains nothing.
    do
        if (prompt.go() != PromptResult::Value)
            return ErrorStatus::Ok;
    while (prompt.selectedIds().isEmpty());
    return applyEditState(prompt.selectedIds(), stateClass, attach);
}

ErrorStatus Zelu::applyEditState(const XoDbObjectIdArray& ids, XoRxClass* stateClass, bool attach) {
    if (!stateClass || !stateClass->isDerivedFrom(ZelEditState::desc()))
        return ErrorStatus::InvalidInput;
    ZelEditStateRegistry& states = ZelGripManager::instance().editStates();
    for (XoDbObjectId id : ids) {
        // Each object gets a state of its own. AlreadyThere and NotThere don't stop the loop.
        const ErrorStatus status =
            attach ? states.set(id, static_cast<ZelEditState*>(stateClass->create())) : states.clear(id);
        if (status != ErrorStatus::Ok && status != ErrorStatus::AlreadyThere && status != ErrorStatus::NotThere)
            return status;
    }
    setPickfirstAndGrips(ids);
    return ErrorStatus::Ok;
}

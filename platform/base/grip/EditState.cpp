/*
 * Keeps the edit states in a map that owns them, keyed by object. Setting one object and setting a
 * whole array end in the same function, which replaces the former state; removal goes by object,
 * by application or by library. Each of these paths also maintains the change counter.
 */
#include "base/grip/EditState.h"

#include "base/app/Decorators.h"
#include "host/rx/LibraryRange.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelEditState, XoRxObject, nullptr)
ZEL_CLASS_BODY(ZelEditStateGrip, ZelEditState, xorxMake<ZelEditStateGrip>)
ZEL_CLASS_BODY(ZelEditStateGripPick, ZelEditStateGrip, xorxMake<ZelEditStateGripPick>)

ErrorStatus ZelEditStateRegistry::set(XoDbObjectId object, ZelEditState* state) {
    // Owns the state before the checks, so that the early returns delete it too.
    std::unique_ptr<ZelEditState> taken(state);
    if (object.isNull())
        return ErrorStatus::NullObjectId;
    // Must precede the map access below, which would otherwise leave an empty entry for
    // clearStatesOf to dereference.
    if (!state)
        return ErrorStatus::NullPointer;
    std::unique_ptr<ZelEditState>& place = m_states[object];
    // Compared first, because the assignment deletes the former state.
    const bool wasThere = place && place->isA() == state->isA();
    place = std::move(taken);
    ++m_changes;
    return wasThere ? ErrorStatus::AlreadyThere : ErrorStatus::Ok;
}

ErrorStatus ZelEditStateRegistry::set(const XoDbObjectIdArray& objects, const XoRxClass* stateClass) {
    ErrorStatus first = ErrorStatus::Ok;
    for (const XoDbObjectId object : objects) {
        std::unique_ptr<XoRxObject> made(stateClass ? stateClass->create() : nullptr);
        if (!xoCast<ZelEditState>(made.get()))
            return ErrorStatus::WrongClass;
        const ErrorStatus status = set(object, static_cast<ZelEditState*>(made.release()));
        // Such a status does not end the loop: Ok, AlreadyThere, Ok gives AlreadyThere, and all
        // three objects have new states.
        if (first == ErrorStatus::Ok)
            first = status;
    }
    return first;
}

ErrorStatus ZelEditStateRegistry::clear(XoDbObjectId object) {
    if (m_states.erase(object) == 0)
        return ErrorStatus::NotThere;
    ++m_changes;
    return ErrorStatus::Ok;
}

void ZelEditStateRegistry::clearStatesOf(const wchar_t* application) {
    std::erase_if(m_states, [&](const auto& entry) {
        const XoRxClass* const kind = entry.second->isA();
        const ZelRxClassDecorator* const announced = kind ? ZelDecoratorManager::find(kind->name()) : nullptr;
        // A state without a class goes whatever the application is; one whose class has no
        // decorator stays.
        return !kind || (announced && announced->appName() == application);
    });
    ++m_changes;
}

void ZelEditStateRegistry::removeThoseOf(const XoRxLibraryRange& library) {
    if (library.eraseFrom(m_states, [](const auto& entry) { return entry.second.get(); }) > 0)
        ++m_changes;
}

ZelEditState* ZelEditStateRegistry::state(XoDbObjectId object) const {
    const auto at = m_states.find(object);
    return at == m_states.end() ? nullptr : at->second.get();
}

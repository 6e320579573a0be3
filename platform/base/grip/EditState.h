// Edit states decide which grips an object shows: a factory serves objects whose state fits its own.
#pragma once

#include <map>
#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class ZelEditState : public XoRxObject {
    XO_CLASS(ZelEditState)

public:
    virtual bool endsWithSelection() const { return true; }  // the state goes when its object is no longer selected
};

class ZelEditStateGrip : public ZelEditState {
    XO_CLASS(ZelEditStateGrip)
};

// Serves the objects without a state of their own, as a factory without a state does.
class ZelEditStateGripPick : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateGripPick)
};

// One state for each object.
class ZelEditStateRegistry {
public:
    // Takes the state over in any case, in place of the one there was: AlreadyThere when that was of the same class.
    Volo::ErrorStatus set(XoDbObjectId object, ZelEditState* state);
    // Made from the class for each object; the first status that is not Ok.
    Volo::ErrorStatus set(const XoDbObjectIdArray& objects, const XoRxClass* stateClass);
    Volo::ErrorStatus clear(XoDbObjectId object);    // NotThere without one
    void clearStatesOf(const wchar_t* application);  // whose classes it owns, before its library is closed
    ZelEditState* state(XoDbObjectId object) const;  // null without one
    int changes() const { return m_changes; }        // grows with each change

private:
    std::map<XoDbObjectId, std::unique_ptr<ZelEditState>> m_states;
    int m_changes = 0;
};

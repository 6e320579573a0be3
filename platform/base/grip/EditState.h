// An object's edit state decides which grips it shows: a grip factory serves only objects whose state matches its own.
#pragma once

#include <map>
#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoRxLibraryRange;

class ZelEditState : public XoRxObject {
    XO_CLASS(ZelEditState)
};

class ZelEditStateGrip : public ZelEditState {
    XO_CLASS(ZelEditStateGrip)
};

// Matches objects that have no edit state. A factory without an edit state does the same.
class ZelEditStateGripPick : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateGripPick)
};

// Stores at most one edit state for each object.
class ZelEditStateRegistry {
public:
    // Takes ownership of the state and replaces the former one. Returns AlreadyThere if that was of the same class.
    Volo::ErrorStatus set(XoDbObjectId object, ZelEditState* state);
    // Creates a state of the class for each object. Returns the first status that is not Ok.
    Volo::ErrorStatus set(const XoDbObjectIdArray& objects, const XoRxClass* stateClass);
    Volo::ErrorStatus clear(XoDbObjectId object);  // NotThere if the object has no state
    void clearStatesOf(const wchar_t* application);
    void removeThoseOf(const XoRxLibraryRange& library);
    ZelEditState* state(XoDbObjectId object) const;  // null if the object has no state
    int changes() const { return m_changes; }        // counts the changes of all states

private:
    std::map<XoDbObjectId, std::unique_ptr<ZelEditState>> m_states;
    int m_changes = 0;
};

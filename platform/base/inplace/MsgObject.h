// Objects in memory that are attached to an object of a drawing and are notified of what happens to it, also through
// undo and redo. Unlike a reactor, a message object is called after the object has been closed, so it may open it.
#pragma once

#include <functional>
#include <memory>

#include "host/db/Object.h"

class ZelMsgObject {
public:
    enum class Message { Modified = 1, Erased = 2, Unerased = 3 };  // undoing the creation counts as erasing

    virtual ~ZelMsgObject() = default;
    virtual void onMessage(XoDbObjectId object, Message message) = 0;  // may detach itself
};

namespace ZelMessages {

// The message object lives until it is detached, the drawing is closed, or the named application is unloaded.
void attach(const XoDbObject& object, std::unique_ptr<ZelMsgObject> messageObject, const wchar_t* application);

using Filter = std::function<bool(const ZelMsgObject&)>;
int count(XoDbObjectId object, const Filter& filter);
void detach(XoDbObjectId object, const Filter& filter);

template <class MessageObject>
bool isA(const ZelMsgObject& candidate) {
    return dynamic_cast<const MessageObject*>(&candidate) != nullptr;
}

// Attaches a new one unless the object has one of that class.
template <class MessageObject>
void attachOnce(const XoDbObject& object, const wchar_t* application) {
    if (count(object.id(), &isA<MessageObject>) == 0)
        attach(object, std::make_unique<MessageObject>(), application);
}

}  // namespace ZelMessages

/*
 * Connects message objects to drawing objects through one reactor that is shared by the whole
 * process. Events that arrive while an object is open are queued in its entry and delivered in
 * order when it is closed; during undo they are delivered at once. Entries disappear when their
 * last message object is detached or when the drawing object goes away. Unloading an application
 * or a library detaches what belongs to it.
 */
#include "base/inplace/MsgObject.h"

#include <unordered_map>
#include <vector>

#include "base/app/Application.h"
#include "host/db/Reactors.h"
#include "host/rx/LibraryRange.h"

namespace {

using Message = ZelMsgObject::Message;

struct Attached {
    std::shared_ptr<ZelMsgObject> messageObject;  // shared so that it survives detaching itself
    std::wstring application;
};

class Registry : public XoDbObjectReactor {
public:
    void attach(const XoDbObject& object, Attached attached) {
        Entry& entry = m_entries[object.id()];
        entry.object = &object;
        entry.attached.push_back(std::move(attached));
        object.addReactor(this);
    }

    // Returns a copy on purpose: callers run foreign code over it, and that code may attach or
    // detach and so change the entry.
    std::vector<Attached> attachedTo(XoDbObjectId id) const {
        const auto entry = m_entries.find(id);
        return entry == m_entries.end() ? std::vector<Attached>() : entry->second.attached;
    }

    void detachIf(const std::function<bool(XoDbObjectId, const Attached&)>& matches) {
        for (auto entry = m_entries.begin(); entry != m_entries.end();) {
            std::erase_if(entry->second.attached, [&](const Attached& one) { return matches(entry->first, one); });
            // The reactor has to be removed before the entry is erased, because the entry holds
            // the pointer to the object.
            if (entry->second.attached.empty())
                entry->second.object->removeReactor(this);
            entry = entry->second.attached.empty() ? m_entries.erase(entry) : std::next(entry);
        }
    }

    void modified(const XoDbObject* object) override { post(*object, Message::Modified); }
    void erased(const XoDbObject* object, bool isErased) override {
        post(*object, isErased ? Message::Erased : Message::Unerased);
    }
    void objectClosed(XoDbObjectId id) override {
        // A close may leave the object open for another reader. The messages then wait for a later
        // close, so that a receiver can open the object.
        if (const auto entry = m_entries.find(id); entry != m_entries.end() && !entry->second.object->isReadable())
            for (const Message message : std::exchange(entry->second.pending, {}))
                deliver(id, message);
    }
    // The object's address is about to become invalid, so its entry goes, together with messages
    // still waiting.
    void goodbye(const XoDbObject* object) override { m_entries.erase(object->id()); }

private:
    struct Entry {
        const XoDbObject* object = nullptr;
        std::vector<Attached> attached;
        std::vector<Message> pending;  // until the object is closed
    };

    // Undo does not open the objects that it restores, so no close will follow.
    void post(const XoDbObject& object, Message message) {
        // Messages are not merged: two modifications and an erasure before the close arrive as
        // three messages in that order.
        if (object.isUndoing())
            deliver(object.id(), message);
        else if (const auto entry = m_entries.find(object.id()); entry != m_entries.end())
            entry->second.pending.push_back(message);
    }

    void deliver(XoDbObjectId id, Message message) const {
        // The loop runs over a copy that shares ownership, so a message object that detaches
        // itself lives until its call returns. One that is detached by an earlier receiver still
        // gets this message.
        for (const Attached& one : attachedTo(id))
            one.messageObject->onMessage(id, message);
    }

    std::unordered_map<XoDbObjectId, Entry> m_entries;
};

Registry& registry() {
    static Registry all;
    return all;
}

void removeMessageObjectsOf(const ZelAppVrk& application) {
    registry().detachIf([&](XoDbObjectId, const Attached& one) { return one.application == application.name(); });
}

// The comma expression registers the callback while the module's static data is initialized; the
// value itself does not matter.
const bool kRemovesAfterUnload = (Zel::onApplicationUnloaded(&removeMessageObjectsOf), true);
const XoRxLeftoverCheck kForgetsMessageObjects(nullptr, [](const XoRxLibraryRange& library) {
    // Here the library decides and not the application's name, so a message object attached under
    // another name is caught too.
    registry().detachIf([&](XoDbObjectId, const Attached& one) { return library.owns(one.messageObject); });
    return size_t{0};
});

}  // namespace

void ZelMessages::attach(const XoDbObject& object, std::unique_ptr<ZelMsgObject> messageObject,
                         const wchar_t* application) {
    // The name is copied into a string, so it must not be null but need not outlive the call.
    registry().attach(object, {std::move(messageObject), application});
}

int ZelMessages::count(XoDbObjectId object, const Filter& filter) {
    return static_cast<int>(std::ranges::count_if(registry().attachedTo(object),
                                                  [&](const Attached& one) { return filter(*one.messageObject); }));
}

void ZelMessages::detach(XoDbObjectId object, const Filter& filter) {
    // The id is compared first, so the filter runs just for message objects of the given object.
    registry().detachIf(
        [&](XoDbObjectId id, const Attached& one) { return id == object && filter(*one.messageObject); });
}

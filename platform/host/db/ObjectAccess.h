// Opens, closes, adds and restores objects. Only the host itself uses these functions.
#pragma once

#include <optional>

#include "host/db/Object.h"
#include "host/db/ObjectTable.h"
#include "host/db/Opened.h"

class XoDbEntity;

class XoDbObjectAccess {
public:
    using Status = Volo::ErrorStatus;

    static XoDbObjectSlot* slotOf(XoDbObjectId id);  // null if there is no such object
    static XoDbObjectSlot* slotOf(const XoDbObject& object) { return object.m_slot; }
    // Returns the object without opening it, for reading it immediately or for changing data that is not part of its
    // state. Creates it from its file if that has not happened yet. Returns null if there is no such object or its data
    // is damaged.
    static XoDbObject* peek(XoDbObjectId id);
    template <class T>
    static T* peek(XoDbObjectId id) {
        return xoCast<T>(peek(id));
    }
    // Like peek, but for a layer or style of a loaded reference always returns the reference's own record, not the
    // "Ref|Name" record of the root drawing.
    static XoDbObject* peekOwn(XoDbObjectId id);
    template <class T>
    static T* peekOwn(XoDbObjectId id) {
        return xoCast<T>(peekOwn(id));
    }

    static Status open(XoDbObject*& object, XoDbObjectId id, const XoRxClass* wanted, XoDb::OpenMode mode,
                       bool openErased, bool evenOnLockedLayer, bool acceptProxy);
    static Status close(XoDbObject& object, bool evenInTransaction = false);
    static Status downgrade(XoDbObject& object);
    static void closeSilently(XoDbObject& object);  // closes it for everyone, without notices

    // Adds the object to the drawing and leaves it open for write. The caller must then call `announce`, which notifies
    // the reactors and adds the objects that this one owns.
    static Status place(XoDbDatabase& database, XoDbObject& object, XoDbObjectId owner);
    static void announce(XoDbObject& object);
    // Gives an object that is in no drawing a handle, which `place` uses if it is reserved.
    static void chooseHandle(XoDbObject& object, XoDbHandle handle) { object.m_id = XoDbObjectId(0, handle); }
    // Connects an object that was created from a file with its slot. It is closed, and no notices are sent.
    static void connectSlot(XoDbObject& object, XoDbObjectSlot& slot, XoDbObjectId id);
    static void setOwner(XoDbObject& object, XoDbObjectId owner) { object.m_ownerId = owner; }

    // For undo, redo, cancel and aborted transactions. restoreState restores a state. finishRestore must be called when
    // the states of all affected objects have been restored.
    static XoDbImagePtr stateOf(const XoDbObject& object);
    static void restoreState(XoDbObject& object, const XoDbObjectImage& state);
    static void finishRestore(XoDbObject& object);
    // Puts another C++ object into the slot, under the same id, and returns the previous one.
    static std::unique_ptr<XoDbObject> exchange(XoDbObjectSlot& slot, std::unique_ptr<XoDbObject> other);
    // Copies what is attached to an object of any class: its extended data and persistent reactors.
    static void copyAttachedData(const XoDbObject& from, XoDbObject& to);
    // Lets an entity of any class take over the id of a closed one, with all that refers to that id, is attached to it
    // or is in its extension dictionary. After a failure the caller still owns the heir.
    static Status handOver(XoDbObjectId id, std::unique_ptr<XoDbEntity>& heir);

    enum class Notice { Appended, UnAppended, ReAppended, Erased, Modified };
    static void notify(XoDbObject& object, Notice notice);
    static void notifyGoodbye(XoDbObject& object);
    static void destroy(XoDbObjectId id);     // deletes an erased object, whose id stays in use
    static void release(XoDbObject* object);  // deletes an object that is in a drawing

private:
    static void notifyChanges(XoDbObject& object);
    friend class XoDbObject;
};

// Keeps an object open for write during the scope, even if its layer is locked.
template <class T>
class XoDbWriteScope : public XoDbOpened<T> {
public:
    explicit XoDbWriteScope(XoDbObjectId id) : XoDbOpened<T>(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}) {}
};

// Like XoDbWriteScope, but also works if the object is already open for write; it then stays open.
template <class T>
class XoDbWriteAccess {
public:
    explicit XoDbWriteAccess(XoDbObjectId id) : m_object(XoDbObjectAccess::peek<T>(id)) {
        if (m_object && m_object->isWritable())
            return;
        m_own.emplace(id);
        m_object = m_own->get();
    }
    Volo::ErrorStatus status() const { return m_own ? m_own->status() : Volo::ErrorStatus::Ok; }
    explicit operator bool() const { return m_object != nullptr; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }

private:
    T* m_object;
    std::optional<XoDbWriteScope<T>> m_own;
};

// What opens, closes, places and replays objects: the only code that touches their slots. Used inside this folder.
#pragma once

#include "host/db/Object.h"
#include "host/db/ObjectTable.h"
#include "host/db/Opened.h"

class XoDbObjectAccess {
public:
    using Status = Volo::ErrorStatus;

    static XoDbObjectSlot* slotOf(XoDbObjectId id);  // null when the id names nothing
    static XoDbObjectSlot* slotOf(const XoDbObject& object) { return object.m_slot; }
    // The object without opening it, made from its file if need be: for reading at once, or for changes that are no
    // part of its state. Null when the id names nothing or the file is damaged there.
    static XoDbObject* peek(XoDbObjectId id);
    template <class T>
    static T* peek(XoDbObjectId id) {
        return xoCast<T>(peek(id));
    }
    // The same, but of a reference's symbols its own record, whether or not the root drawing stands for them.
    static XoDbObject* peekOwn(XoDbObjectId id);
    template <class T>
    static T* peekOwn(XoDbObjectId id) {
        return xoCast<T>(peekOwn(id));
    }

    static Status open(XoDbObject*& object, XoDbObjectId id, const XoRxClass* wanted, XoDb::OpenMode mode,
                       bool openErased, bool evenOnLockedLayer, bool acceptProxy);
    static Status close(XoDbObject& object, bool evenInTransaction = false);
    static Status downgrade(XoDbObject& object);
    static void closeSilently(XoDbObject& object);  // whoever held it

    // Gives the object a slot, open for write; `announce` then tells of it.
    static Status place(XoDbDatabase& database, XoDbObject& object, XoDbObjectId owner);
    static void announce(XoDbObject& object);
    // An object made from a file: no notice, closed.
    static void settle(XoDbObject& object, XoDbObjectSlot& slot, XoDbObjectId id);
    static void setOwner(XoDbObject& object, XoDbObjectId owner) { object.m_ownerId = owner; }

    // Undo, redo, cancel and aborted transactions.
    static XoDbImagePtr stateOf(const XoDbObject& object);
    static void putBack(XoDbObject& object, const XoDbObjectImage& state);
    static void restored(XoDbObject& object);  // after all of them are back
    // Puts another C++ object into the place of this one and hands that over.
    static std::unique_ptr<XoDbObject> exchange(XoDbObjectSlot& slot, std::unique_ptr<XoDbObject> other);

    enum class Notice { Appended, UnAppended, ReAppended, Erased, Modified };
    static void tell(XoDbObject& object, Notice notice);
    static void tellGoodbye(XoDbObject& object);
    static void release(XoDbObject* object);  // deletes a resident object

private:
    static void tellChanges(XoDbObject& object);
    friend class XoDbObject;
};

// Open for write as long as the scope lives, whatever layer it lies on.
template <class T>
class XoDbWriteScope : public XoDbOpened<T> {
public:
    explicit XoDbWriteScope(XoDbObjectId id) : XoDbOpened<T>(id, XoDb::OpenMode::ForWrite, false, true) {}
};

// The same for an object that the caller may hold open for write already.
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

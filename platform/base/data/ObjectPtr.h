// A smart pointer that keeps a drawing object open until the end of a scope.
#pragma once

#include "host/ap/Automation.h"
#include "host/db/Object.h"
#include "host/db/OpenObject.h"

namespace Zel {

// Returns NullObjectId for a null id, WrongClass for an object of another class, or else the host's status.
template <class T>
Volo::ErrorStatus openObject(T*& out, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false) {
    return id.isNull() ? Volo::ErrorStatus::NullObjectId : xodbOpenObject(out, id, mode, openErased);
}

}  // namespace Zel

//   if (ZelObjExPtr<ZelDbStyle> style(id, XoDb::OpenMode::ForRead); style) ...
template <class T>
class ZelObjExPtr {
public:
    ZelObjExPtr() = default;
    ZelObjExPtr(XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false) { open(id, mode, openErased); }
    // Opens the object of an automation wrapper for write. If the wrapper owns an object that is not in a drawing yet,
    // the pointer refers to that one, which the wrapper keeps.
    explicit ZelObjExPtr(IUnknown* wrapper) { take(wrapper); }
    ZelObjExPtr(ZelObjExPtr&& other) noexcept { *this = std::move(other); }
    ZelObjExPtr& operator=(ZelObjExPtr&& other) noexcept {
        std::swap(m_object, other.m_object);
        std::swap(m_isLent, other.m_isLent);
        m_status = other.m_status;
        return *this;
    }
    ~ZelObjExPtr() { close(); }

    Volo::ErrorStatus open(XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false) {
        close();
        return m_status = Zel::openObject(m_object, id, mode, openErased);
    }
    Volo::ErrorStatus status() const { return m_status; }  // the result of opening the object
    // Takes ownership of an object that is not in a drawing. `close` deletes it, unless it was added to one meanwhile.
    void attach(T* object) {
        close();
        m_object = object;
        m_status = object ? Volo::ErrorStatus::Ok : Volo::ErrorStatus::NullObject;
    }
    T* detach() { return std::exchange(m_object, nullptr); }  // the caller closes or deletes it

    void close() {
        T* const object = std::exchange(m_object, nullptr);
        if (!object || std::exchange(m_isLent, false))
            return;
        if (object->isPersistent())
            object->close();
        else
            delete object;
    }

    explicit operator bool() const { return m_object != nullptr; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    T* get() const { return m_object; }

private:
    void take(IUnknown* wrapper) {
        XoDbObject* lent = nullptr;
        XoDbObjectId id;
        m_status = Volo::ErrorStatus::NullObject;
        const XoComPtr<IUnknown> unknown(wrapper);
        const auto owner = unknown.query<IVoloBaseObject2>();
        if (owner && owner->getObject(lent) >= 0 && lent) {
            owner->setObject(lent);  // getObject took the object from the wrapper; put it back for other users
            m_object = xoCast<T>(lent);
            m_isLent = true;
            m_status = m_object ? Volo::ErrorStatus::Ok : Volo::ErrorStatus::WrongClass;
        } else if (const auto object = unknown.query<IVoloBaseObject>(); object && object->objectId(id) >= 0) {
            open(id, XoDb::OpenMode::ForWrite);
        }
    }

    T* m_object = nullptr;
    bool m_isLent = false;
    Volo::ErrorStatus m_status = Volo::ErrorStatus::NullObject;
};

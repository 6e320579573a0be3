#pragma once

#include <utility>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

// Objects that are only opened on request.
struct XoDbOpenAlso {
    bool erased = false;
    bool onLockedLayer = false;  // for write
};

// Opens an object and closes it at the end of the scope:
//   if (const XoDbOpened<XoDbEntity> entity(id); entity) ...
//   const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
template <class T>
class XoDbOpened {
public:
    explicit XoDbOpened(XoDbObjectId id, XoDb::OpenMode mode = XoDb::OpenMode::ForRead, XoDbOpenAlso also = {})
        : m_status(xodbOpenObject(m_object, id, mode, also.erased, also.onLockedLayer)) {}
    ~XoDbOpened() { close(); }
    XoDbOpened(const XoDbOpened&) = delete;
    XoDbOpened& operator=(const XoDbOpened&) = delete;

    Volo::ErrorStatus status() const { return m_status; }  // result of opening the object
    explicit operator bool() const { return m_object != nullptr; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    T* get() const { return m_object; }
    void close() {  // before the end of the scope
        if (T* const object = std::exchange(m_object, nullptr))
            object->close();
    }

private:
    T* m_object = nullptr;
    Volo::ErrorStatus m_status;
};

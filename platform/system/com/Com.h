// Reference-counted interfaces within the process. An interface is a class that declares its identifier and its parent
// interface:
//
//   class IZelNames : public IDispatch {
//   public:
//       using Parent = IDispatch;
//       static constexpr XoGuid kIid{"{...}"};
//       virtual HRESULT nameAt(int32_t index, std::wstring& name) = 0;
//   };
//   class Names : public XoComObject<IZelNames, IPropertyNotifySink> { ... };
//
// Objects are created with new, and delete themselves when the last reference is released.
#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "system/com/Guid.h"

using HRESULT = int32_t;  // negative: failed

constexpr HRESULT S_OK = 0, S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001), E_NOINTERFACE = static_cast<HRESULT>(0x80004002),
                  E_POINTER = static_cast<HRESULT>(0x80004003), E_FAIL = static_cast<HRESULT>(0x80004005),
                  E_INVALIDARG = static_cast<HRESULT>(0x80070057),
                  REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154),
                  CONNECT_E_NOCONNECTION = static_cast<HRESULT>(0x80040200);

class IUnknown {
public:
    static constexpr XoGuid kIid{"{00000000-0000-0000-C000-000000000046}"};
    // On success, `out` receives a reference that the caller must release, otherwise null.
    virtual HRESULT QueryInterface(const XoGuid& iid, void** out) = 0;
    // Both return the new number of references.
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;

protected:
    ~IUnknown() = default;  // only Release deletes objects
};

// A smart pointer that holds a reference to an object.
template <class T>
class XoComPtr {
public:
    XoComPtr() = default;
    XoComPtr(T* object) : m_object(object) {
        if (m_object)
            m_object->AddRef();
    }
    XoComPtr(const XoComPtr& other) : XoComPtr(other.m_object) {}
    XoComPtr(XoComPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~XoComPtr() { reset(); }
    XoComPtr& operator=(XoComPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    explicit operator bool() const { return m_object; }
    bool operator==(const XoComPtr&) const = default;

    void reset() {
        if (T* const object = std::exchange(m_object, nullptr))
            object->Release();
    }
    T* detach() { return std::exchange(m_object, nullptr); }  // the caller releases it
    static XoComPtr adopt(T* object) {                        // takes over the caller's reference
        XoComPtr pointer;
        pointer.m_object = object;
        return pointer;
    }
    // Returns the address at which a call such as QueryInterface can store a reference. Releases the present object.
    void** receive() {
        reset();
        return reinterpret_cast<void**>(&m_object);
    }
    // Returns null if there is no object or it doesn't have the interface.
    template <class Other>
    XoComPtr<Other> query() const {
        XoComPtr<Other> other;
        if (m_object)
            m_object->QueryInterface(Other::kIid, other.receive());
        return other;
    }

private:
    T* m_object = nullptr;
};

// Returns whether `iid` identifies the interface or one that it derives from.
template <class Interface>
bool xoIsInterface(const XoGuid& iid) {
    if constexpr (std::is_same_v<Interface, IUnknown>)
        return iid == IUnknown::kIid;
    else
        return iid == Interface::kIid || xoIsInterface<typename Interface::Parent>(iid);
}

template <class First, class... Others>
class XoComObject : public First, public Others... {
public:
    XoComObject() = default;
    XoComObject(const XoComObject&) = delete;
    XoComObject& operator=(const XoComObject&) = delete;
    virtual ~XoComObject() = default;

    HRESULT QueryInterface(const XoGuid& iid, void** out) override {
        if (!out)
            return E_POINTER;
        *out = nullptr;
        const bool isFound = offer<First>(iid, out) || (offer<Others>(iid, out) || ...);
        if (isFound)
            AddRef();
        return isFound ? S_OK : E_NOINTERFACE;
    }
    uint32_t AddRef() override { return ++m_references; }
    uint32_t Release() override {
        const uint32_t left = --m_references;
        if (left == 0)
            delete this;
        return left;
    }

private:
    template <class Interface>
    bool offer(const XoGuid& iid, void** out) {
        if (xoIsInterface<Interface>(iid))
            *out = static_cast<Interface*>(this);
        return *out;
    }
    uint32_t m_references = 0;
};

// Registers a class for CoCreateInstance. `maker` returns a new object without references; null removes the class.
using XoComMaker = IUnknown* (*)();
void xoRegisterComClass(const XoGuid& classId, XoComMaker maker);
// Unregisters the classes whose makers belong to a library, and returns how many those were.
size_t xoRemoveComClasses(const std::function<bool(XoComMaker)>& belongs);

// Creates an object of a registered class. `context` says where it may run; here that is always this process. Returns
// REGDB_E_CLASSNOTREG for an unknown class.
HRESULT CoCreateInstance(const XoGuid& classId, uint32_t context, const XoGuid& iid, void** out);

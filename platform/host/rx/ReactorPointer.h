#pragma once

#include "host/rx/ReactorList.h"

// A pointer to a reactor, for lists that store something else with each reactor. It becomes null when the reactor is
// destroyed or its library is unloaded.
template <class T>  // T derives from XoListedReactor
class XoReactorPointer {
public:
    XoReactorPointer(T* reactor = nullptr) { m_list.add(reactor); }
    XoReactorPointer(const XoReactorPointer& other) : XoReactorPointer(other.get()) {}
    XoReactorPointer& operator=(const XoReactorPointer& other) {
        T* const former = get();
        if (former != other.get()) {
            m_list.remove(former);
            m_list.add(other.get());
        }
        return *this;
    }

    T* get() const {
        T* found = nullptr;
        m_list.notify([&](T& reactor) { found = &reactor; });
        return found;
    }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get(); }
    bool operator==(const T* reactor) const { return get() == reactor; }

private:
    mutable XoReactorList<T> m_list;  // at most one
};

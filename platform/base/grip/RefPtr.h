// A reference-counted pointer whose count is allocated separately. The count is not atomic, because grips are only used
// on the main thread. Other modules rely on the layout: the object first, the count second.
#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

// Every pointer has a count, even a null pointer.
template <class T>
class ZelRefPtr {
public:
    ZelRefPtr() : ZelRefPtr(nullptr) {}
    // Takes ownership of the object. If the count cannot be allocated, the object is deleted.
    explicit ZelRefPtr(T* object) : m_object(object), m_count(newCount(object)) {}
    ZelRefPtr(const ZelRefPtr& other) noexcept : m_object(other.m_object), m_count(other.m_count) { ++*m_count; }
    template <class U>
    requires std::is_convertible_v<U*, T*> ZelRefPtr(const ZelRefPtr<U>& other)
    noexcept : m_object(other.m_object), m_count(other.m_count) { ++*m_count; }
    ZelRefPtr& operator=(const ZelRefPtr& other) noexcept {
        if (m_count != other.m_count) {
            ++*other.m_count;
            release();
            m_object = other.m_object;
            m_count = other.m_count;
        }
        return *this;
    }
    ~ZelRefPtr() { release(); }

    // Does nothing if the pointer already holds this object.
    void reset(T* object = nullptr) {
        if (object == m_object)
            return;
        if (*m_count == 1) {
            delete std::exchange(m_object, object);
            return;
        }
        uint32_t* const count = newCount(object);
        --*m_count;
        m_object = object;
        m_count = count;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    bool operator==(const ZelRefPtr& other) const { return m_object == other.m_object; }
    uint32_t useCount() const { return *m_count; }

private:
    template <class>
    friend class ZelRefPtr;

    static uint32_t* newCount(T* object) {
        std::unique_ptr<T> guard(object);
        auto* const count = new uint32_t(1);
        guard.release();
        return count;
    }
    void release() {
        if (--*m_count == 0) {
            delete m_object;
            delete m_count;
        }
    }

    T* m_object;
    uint32_t* m_count;
};

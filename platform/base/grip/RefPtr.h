// A counted pointer whose count lives in its own allocation. The count is a plain integer: grips and what they share
// stay on the main thread. The layout, object first and count second, is shared with other modules.
#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

// Every pointer has a count, also one that holds no object.
template <class T>
class ZelRefPtr {
public:
    ZelRefPtr() : ZelRefPtr(nullptr) {}
    // Takes the object over; it is deleted when no count can be made.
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

    // The object already held changes nothing.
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

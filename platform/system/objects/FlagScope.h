// Flags and counters that are right also after an exception.
#pragma once

#include <utility>

// Sets a flag during the scope.
class XoFlagScope {
public:
    explicit XoFlagScope(bool& flag) : m_flag(flag), m_wasSet(std::exchange(flag, true)) {}
    ~XoFlagScope() { m_flag = m_wasSet; }
    XoFlagScope(const XoFlagScope&) = delete;
    XoFlagScope& operator=(const XoFlagScope&) = delete;

    bool wasSet() const { return m_wasSet; }

private:
    bool& m_flag;
    bool m_wasSet;
};

// Increments a counter during the scope.
class XoCountScope {
public:
    explicit XoCountScope(int& count) : m_count(count) { ++m_count; }
    ~XoCountScope() { --m_count; }
    XoCountScope(const XoCountScope&) = delete;
    XoCountScope& operator=(const XoCountScope&) = delete;

private:
    int& m_count;
};

// Does the work unless the flag is set, which it is from the start of the work. If an exception ends the work, the next
// call does it again.
template <class Work>
void xoDoOnce(bool& isDone, const Work& work) {
    if (std::exchange(isDone, true))
        return;
    try {
        work();
    } catch (...) {
        isDone = false;
        throw;
    }
}

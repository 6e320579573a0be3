// The time that modules see. It only changes when XoClock::advance is called, so that a script always runs the same
// way. At a terminal, the console advances it by the real time between two inputs.
#pragma once

#include <cstdint>
#include <functional>

class CWnd;

uint32_t GetTickCount();  // in ms; wraps around to 0

class XoClock {
public:
    // Calls the timers that are due in this period, in order and each at its own time.
    static void advance(uint32_t ms);
    // Sets the time without calling timers, which keep their remaining time. For tests of the wrap-around.
    static void set(uint32_t time);
    // Removes the timers of a library that is being closed, and returns how many those were. `belongs` returns whether
    // a procedure is in the library.
    static int removeTimers(const std::function<bool(const void* procedure)>& belongs);
    static void removeTimersOf(const CWnd* view);  // called when the window is destroyed
};

namespace Brennix::Morvane::PAL {

struct Timer {
    using Procedure = void (*)(CWnd* view, uint32_t message, uintptr_t id, uint32_t time);
    static constexpr uint32_t kMessage = 0x113;

    // Calls `procedure` every `period` ms, at least 1, until kill() is called. A timer with the same view and id is
    // replaced. Returns the id.
    static uintptr_t set(CWnd* view, uintptr_t id, uint32_t period, Procedure procedure, int hint = 0);
    static bool kill(CWnd* view, uintptr_t id);  // false if there is no such timer
};

}  // namespace Brennix::Morvane::PAL

// Time as modules see it: it stands still until somebody moves it on, so that a script gives the same run every time.
// At a terminal the console moves it on by the real time between two inputs.
#pragma once

#include <cstdint>
#include <functional>

class CWnd;

uint32_t GetTickCount();  // in ms; begins again at 0 after its largest value

class XoClock {
public:
    // Fires what falls due on the way, one timer after the other, each at its own time.
    static void advance(uint32_t ms);
    // Sets the time without firing anything: for tests near the end of the 32 bits. Timers keep their distance.
    static void set(uint32_t time);
    // Takes out the timers whose procedure `belongs` claims, as those of a library that is being closed, and answers
    // how many.
    static int removeTimers(const std::function<bool(const void* procedure)>& belongs);
};

namespace Brennix::Morvane::PAL {

struct Timer {
    using Procedure = void (*)(CWnd* view, uint32_t message, uintptr_t id, uint32_t time);
    static constexpr uint32_t kMessage = 0x113;

    // Fires every `period` ms, at least 1, until it is killed. Setting an armed (view, id) restarts it. Answers the id.
    static uintptr_t set(CWnd* view, uintptr_t id, uint32_t period, Procedure procedure, int hint = 0);
    static bool kill(CWnd* view, uintptr_t id);  // false when it isn't armed
};

}  // namespace Brennix::Morvane::PAL

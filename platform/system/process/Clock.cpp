#include "system/process/Clock.h"

namespace {

using Brennix::Morvane::PAL::Timer;

struct ArmedTimer {
    CWnd* view;
    uintptr_t id;
    uint32_t period;
    Timer::Procedure procedure;
    uint64_t due;
};

uint64_t g_now = 10000;

// In the order in which they were set. Never destroyed, because static windows remove their timers at the end.
std::vector<ArmedTimer>& timers() {
    static auto* instance = new std::vector<ArmedTimer>;
    return *instance;
}

auto findTimer(CWnd* view, uintptr_t id) {
    return std::find_if(timers().begin(), timers().end(),
                        [&](const ArmedTimer& timer) { return timer.view == view && timer.id == id; });
}

}  // namespace

uint32_t GetTickCount() {
    return static_cast<uint32_t>(g_now);
}

void XoClock::advance(uint32_t ms) {
    const uint64_t end = g_now + ms;
    while (!timers().empty()) {
        const auto next = std::min_element(timers().begin(), timers().end(),
                                           [](const ArmedTimer& a, const ArmedTimer& b) { return a.due < b.due; });
        if (next->due > end)
            break;
        g_now = std::max(g_now, next->due);
        next->due = g_now + next->period;
        const ArmedTimer timer = *next;  // the procedure may kill it
        timer.procedure(timer.view, Timer::kMessage, timer.id, GetTickCount());
    }
    g_now = std::max(g_now, end);  // a procedure may have advanced the time further
}

void XoClock::set(uint32_t time) {
    for (ArmedTimer& timer : timers())
        timer.due = timer.due - g_now + time;
    g_now = time;
}

int XoClock::removeTimers(const std::function<bool(const void*)>& belongs) {
    return static_cast<int>(std::erase_if(
        timers(), [&](const ArmedTimer& timer) { return belongs(reinterpret_cast<const void*>(timer.procedure)); }));
}

void XoClock::removeTimersOf(const CWnd* view) {
    std::erase_if(timers(), [&](const ArmedTimer& timer) { return timer.view == view; });
}

namespace Brennix::Morvane::PAL {

uintptr_t Timer::set(CWnd* view, uintptr_t id, uint32_t period, Procedure procedure, int) {
    kill(view, id);
    period = std::max(period, 1u);
    timers().push_back({view, id, period, procedure, g_now + period});
    return id;
}

bool Timer::kill(CWnd* view, uintptr_t id) {
    const auto timer = findTimer(view, id);
    if (timer == timers().end())
        return false;
    timers().erase(timer);
    return true;
}

}  // namespace Brennix::Morvane::PAL

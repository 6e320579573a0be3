#include "system/process/Faults.h"

namespace {

struct Armed {
    int status = 0;
    int times = 0;
};
struct State {
    std::array<Armed, static_cast<size_t>(XoFaultyCall::Count)> calls;
    size_t writable = std::numeric_limits<size_t>::max();  // the largest value means no limit
};
State g_state;

}  // namespace

void XoFaults::arm(XoFaultyCall call, int status, int times) {
    g_state.calls[static_cast<size_t>(call)] = {status, times};
}

void XoFaults::limitWriting(size_t bytes) {
    g_state.writable = bytes;
}

void XoFaults::reset() {
    g_state = {};
}

int XoFaults::take(XoFaultyCall call) {
    Armed& armed = g_state.calls[static_cast<size_t>(call)];
    if (armed.times == 0)
        return 0;
    --armed.times;
    return armed.status;
}

size_t XoFaults::takeWriting(size_t count) {
    if (g_state.writable == std::numeric_limits<size_t>::max())
        return count;
    const size_t allowed = std::min(count, g_state.writable);
    g_state.writable -= allowed;
    return allowed;
}

#include "system/process/Faults.h"

namespace {

struct ArmedFault {
    int status = 0;
    int times = 0;
};
struct Faults {
    std::array<ArmedFault, static_cast<size_t>(XoFaultyCall::Count)> calls;
    size_t writable = std::numeric_limits<size_t>::max();  // the largest value means no limit
    uint64_t memory = std::numeric_limits<uint64_t>::max();
};
Faults g_faults;

}  // namespace

void XoFaults::arm(XoFaultyCall call, int status, int times) {
    g_faults.calls[static_cast<size_t>(call)] = {status, times};
}

void XoFaults::limitWriting(size_t bytes) {
    g_faults.writable = bytes;
}

void XoFaults::limitMemory(uint64_t bytes) {
    g_faults.memory = bytes;
}

uint64_t XoFaults::memoryLimit() {
    return g_faults.memory;
}

void XoFaults::reset() {
    g_faults = {};
}

int XoFaults::take(XoFaultyCall call) {
    ArmedFault& armed = g_faults.calls[static_cast<size_t>(call)];
    if (armed.times == 0)
        return 0;
    --armed.times;
    return armed.status;
}

size_t XoFaults::takeWriting(size_t count) {
    if (g_faults.writable == std::numeric_limits<size_t>::max())
        return count;
    const size_t allowed = std::min(count, g_faults.writable);
    g_faults.writable -= allowed;
    return allowed;
}

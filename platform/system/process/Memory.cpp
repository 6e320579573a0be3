#include "system/process/Memory.h"

#include <fstream>
#include <new>

#include "system/process/Faults.h"

namespace {

constexpr uint64_t kMegabyte = uint64_t{1} << 20;
constexpr uint64_t kLeftForOthers = 256 * kMegabyte;

// Returns the largest number if the system doesn't say.
uint64_t availableMemory() {
    std::ifstream file("/proc/meminfo");
    uint64_t kilobytes = 0;
    bool isKnown = false;
    for (std::string name, unit; file >> name;) {
        uint64_t amount = 0;
        if (!(file >> amount) || !std::getline(file, unit))
            break;
        if (name != "MemAvailable:" && name != "SwapFree:")
            continue;
        kilobytes += amount;
        isKnown |= name == "MemAvailable:";
    }
    return isKnown ? kilobytes << 10 : std::numeric_limits<uint64_t>::max();
}

}  // namespace

void xoRequireMemory(uint64_t bytes) {
    if (bytes < kMegabyte)
        return;
    const uint64_t available = std::min(availableMemory(), XoFaults::memoryLimit());
    if (available < kLeftForOthers || available - kLeftForOthers < bytes)
        throw std::bad_alloc();
}

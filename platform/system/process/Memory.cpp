#include "system/process/Memory.h"

#include <array>
#include <cstdlib>
#include <exception>
#include <fstream>
#include <new>
#include <utility>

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

// The reserve is given away in parts, so that a small need doesn't use it up.
constexpr size_t kReservePart = 4 * kMegabyte;
std::array<void*, 16> reserve;
constinit thread_local XoMemoryReserve::Use reserveUse = XoMemoryReserve::Use::Allowed;

// Called when an allocation fails, which is then tried again.
void giveReserve() {
    if (reserveUse == XoMemoryReserve::Use::Allowed || std::uncaught_exceptions() > 0 || std::current_exception())
        for (void*& part : reserve)
            if (part)
                return std::free(std::exchange(part, nullptr));
    throw std::bad_alloc();
}

}  // namespace

void xoRequireMemory(uint64_t bytes) {
    if (bytes < kMegabyte)
        return;
    const uint64_t available = std::min(availableMemory(), XoFaults::memoryLimit());
    if (available < kLeftForOthers || available - kLeftForOthers < bytes)
        throw std::bad_alloc();
}

void XoMemoryReserve::refill() {
    std::set_new_handler(&giveReserve);
    for (void*& part : reserve)
        if (!part)
            part = std::malloc(kReservePart);
}

XoMemoryReserve::Scope::Scope(Use use) : m_former(std::exchange(reserveUse, use)) {}
XoMemoryReserve::Scope::~Scope() {
    reserveUse = m_former;
}

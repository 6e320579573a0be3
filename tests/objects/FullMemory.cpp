#include "tests/objects/FullMemory.h"

#include <cstdlib>
#include <limits>
#include <new>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace {

constexpr int64_t kNever = std::numeric_limits<int64_t>::max();
int64_t allocationCount = 0, fullSince = kNever;

void* allocate(size_t size) {
    if (++allocationCount > fullSince) {
        const std::new_handler handler = std::get_new_handler();
        if (!handler)
            throw std::bad_alloc();
        handler();  // Throws an exception unless it has released memory.
        fullSince = kNever;
    }
    if (void* const memory = std::malloc(size > 0 ? size : 1))
        return memory;
    throw std::bad_alloc();
}

// Objects that are on their way from one function to another when the memory runs out can be lost. That is no fault.
void ignoreLeaks([[maybe_unused]] bool on) {
#ifdef __SANITIZE_ADDRESS__
    on ? __lsan_disable() : __lsan_enable();
#endif
}

}  // namespace

FullMemory::FullMemory(int64_t left) {
    ignoreLeaks(true);
    fullSince = allocationCount + left;
}

FullMemory::~FullMemory() {
    fullSince = kNever;
    ignoreLeaks(false);
}

int64_t FullMemory::allocations() {
    return allocationCount;
}

// These replace the functions of the library in the whole process.
void* operator new(size_t size) {
    return allocate(size);
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    try {
        return allocate(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, const std::nothrow_t&) noexcept {
    std::free(memory);
}

#include "system/process/Memory.h"

#include <gtest/gtest.h>

#include <new>

namespace {

// What an allocation does when there is no memory. Returns whether it can be tried again.
bool isReserveReleased() {
    try {
        std::get_new_handler()();
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

// The destructor runs while an exception is on its way.
struct Restorer {
    bool& couldAllocate;
    ~Restorer() { couldAllocate = isReserveReleased(); }
};

TEST(MemoryReserve, IsReleasedOnlyForWhatMustNotFail) {
    XoMemoryReserve::refill();
    EXPECT_TRUE(isReserveReleased());
    const XoMemoryReserve::Scope work(XoMemoryReserve::Use::ForExceptions);
    EXPECT_FALSE(isReserveReleased());
    {
        const XoMemoryReserve::Scope restoring(XoMemoryReserve::Use::Allowed);
        EXPECT_TRUE(isReserveReleased());
    }
    EXPECT_FALSE(isReserveReleased());
    bool couldAllocate = false;
    try {
        const Restorer restorer{couldAllocate};
        throw std::bad_alloc();
    } catch (const std::bad_alloc&) {
        EXPECT_TRUE(isReserveReleased());
    }
    EXPECT_TRUE(couldAllocate);
    EXPECT_FALSE(isReserveReleased());
}

TEST(MemoryReserve, EndsAndCanBeRefilled) {
    XoMemoryReserve::refill();
    int releases = 0;
    while (releases < 1000 && isReserveReleased())
        ++releases;
    EXPECT_GT(releases, 1);
    EXPECT_LT(releases, 1000);
    XoMemoryReserve::refill();
    EXPECT_TRUE(isReserveReleased());
}

}  // namespace

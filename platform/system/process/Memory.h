#pragma once

#include <cstdint>

// Throws std::bad_alloc if the computer has less memory left than this, and some more for everything else. Less than a
// megabyte is always granted.
// Work that can need gigabytes calls this on the way: Linux promises more memory than there is, and ends a program that
// uses it, with all unsaved drawings.
void xoRequireMemory(uint64_t bytes);

// Some memory that is kept free for what must not fail when there is no other left: taking back what a command has
// changed, and everything that the host does around commands. Destructors that run because of an exception, and the
// code that catches it, can always use it. It costs address space, but no memory until it is needed.
class XoMemoryReserve {
public:
    // Takes back what was given away. The main loop calls this before each step.
    static void refill();

    enum class Use { Allowed, ForExceptions };
    // Sets for the current thread whether its allocations can use the reserve. Without a scope they can.
    class Scope {
    public:
        explicit Scope(Use use);
        ~Scope();
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Use m_former;
    };
};

#pragma once

#include <cstdint>

// Throws std::bad_alloc if the computer has less memory left than this, and some more for everything else. Less than a
// megabyte is always granted.
// Work that can need gigabytes calls this on the way: Linux promises more memory than there is, and ends a program that
// uses it, with all unsaved drawings.
void xoRequireMemory(uint64_t bytes);

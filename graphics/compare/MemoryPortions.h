#pragma once

#include <cstddef>

#include "system/process/Memory.h"

// To be called before each new item of a list that can get millions of them. Asks for memory in portions of many items,
// but not for the first portion.
inline void zelRequirePortion(size_t count, size_t bytesPerItem) {
    constexpr size_t kPortion = 1 << 14;
    if (count > 0 && count % kPortion == 0)
        xoRequireMemory(kPortion * bytesPerItem);
}

#pragma once

#include <cstdint>
#include <string>

// The traditional pseudo-random numbers of the C library. The same seed yields the same numbers on every system.
void xoSrand(uint32_t seed);  // initially 1
int xoRand();                 // 0 to 32767

// Returns unpredictable lower-case hexadecimal digits, for file names and identifiers.
std::wstring xoRandomHex(size_t digits);

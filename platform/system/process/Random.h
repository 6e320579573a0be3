#pragma once

#include <cstdint>
#include <string>

// The C library's numbers of old: the same seed gives the same run everywhere.
void xoSrand(uint32_t seed);  // 1 at the start
int xoRand();                 // 0 to 32767

// Digits nobody can foresee, for names of files and identifiers; lower case.
std::wstring xoRandomHex(size_t digits);

#include "system/process/Random.h"

#include <random>

namespace {

uint32_t g_randomState = 1;

}  // namespace

void xoSrand(uint32_t seed) {
    g_randomState = seed;
}

int xoRand() {
    g_randomState = g_randomState * 1103515245 + 12345;
    return static_cast<int>((g_randomState / 65536) % 32768);
}

std::wstring xoRandomHex(size_t digits) {
    std::random_device source;
    std::wstring text;
    while (text.size() < digits) {
        uint32_t bits = source();
        for (int i = 0; i < 8 && text.size() < digits; ++i, bits >>= 4)
            text += L"0123456789abcdef"[bits & 15];
    }
    return text;
}

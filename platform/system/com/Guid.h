#pragma once

#include <array>
#include <compare>
#include <cstdint>

// An identifier of 16 bytes; all zero is none.
struct XoGuid {
    uint32_t data1 = 0;
    uint16_t data2 = 0, data3 = 0;
    std::array<uint8_t, 8> data4 = {};

    bool isNull() const { return *this == XoGuid(); }
    auto operator<=>(const XoGuid&) const = default;
};

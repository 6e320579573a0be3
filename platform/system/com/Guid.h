#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

// An identifier of 16 bytes. All bytes zero means that there is none.
struct XoGuid {
    uint32_t data1 = 0;
    uint16_t data2 = 0, data3 = 0;
    std::array<uint8_t, 8> data4 = {};

    constexpr XoGuid() = default;
    // Reads "{00020400-0000-0000-C000-000000000046}", with or without braces. Any other text yields the null
    // identifier.
    constexpr explicit XoGuid(std::string_view text);

    bool isNull() const { return *this == XoGuid(); }
    auto operator<=>(const XoGuid&) const = default;
};

XoGuid xoNewGuid();
std::wstring xoGuidText(const XoGuid& guid);  // with braces and upper-case digits

constexpr XoGuid::XoGuid(std::string_view text) {
    if (text.size() == 38 && text.front() == '{' && text.back() == '}')
        text = text.substr(1, 36);
    if (text.size() != 36)
        return;
    std::array<uint8_t, 16> bytes = {};
    size_t digits = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (i == 8 || i == 13 || i == 18 || i == 23) {
            if (c != '-')
                return;
            continue;
        }
        const int value = c >= '0' && c <= '9'   ? c - '0'
                          : c >= 'a' && c <= 'f' ? c - 'a' + 10
                          : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                                 : -1;
        if (value < 0)
            return;
        bytes[digits / 2] = static_cast<uint8_t>(bytes[digits / 2] << 4 | value);
        ++digits;
    }
    for (size_t i = 0; i < 4; ++i)
        data1 = data1 << 8 | bytes[i];
    data2 = static_cast<uint16_t>(bytes[4] << 8 | bytes[5]);
    data3 = static_cast<uint16_t>(bytes[6] << 8 | bytes[7]);
    for (size_t i = 0; i < 8; ++i)
        data4[i] = bytes[8 + i];
}

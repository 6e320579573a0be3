#pragma once

#include <cstdint>
#include <string>

constexpr uint64_t xodbHandleLimit = uint64_t{1} << 40;  // every handle is smaller than this

// Identifies an object within its drawing, also after the drawing was saved and reopened. 0 means no object.
class XoDbHandle {
public:
    constexpr XoDbHandle() = default;
    constexpr explicit XoDbHandle(uint64_t value) : m_value(value) {}
    constexpr XoDbHandle(uint32_t low, uint32_t high) : m_value(uint64_t{high} << 32 | low) {}

    constexpr uint64_t value() const { return m_value; }
    constexpr uint32_t low() const { return static_cast<uint32_t>(m_value); }
    constexpr uint32_t high() const { return static_cast<uint32_t>(m_value >> 32); }
    constexpr bool isNull() const { return m_value == 0; }
    constexpr auto operator<=>(const XoDbHandle&) const = default;

    std::wstring text() const;                             // hexadecimal in upper case, without leading zeros
    static XoDbHandle fromText(const std::wstring& text);  // null if the text is not a hexadecimal number

private:
    uint64_t m_value = 0;
};

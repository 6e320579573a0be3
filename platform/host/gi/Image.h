#pragma once

#include <cstdint>

// A picture of 32-bit pixels: blue in the low byte, then green, red and alpha. Does not own the pixels.
class XoGiImageBGRA32 {
public:
    constexpr XoGiImageBGRA32() = default;
    constexpr XoGiImageBGRA32(uint32_t* pixels, uint32_t width, uint32_t height)
        : m_pixels(pixels), m_width(width), m_height(height) {}

    uint32_t* pixels() const { return m_pixels; }
    uint32_t width() const { return m_width; }
    uint32_t height() const { return m_height; }
    void setImage(uint32_t* pixels, uint32_t width, uint32_t height) { *this = {pixels, width, height}; }

private:
    uint32_t* m_pixels = nullptr;
    uint32_t m_width = 0, m_height = 0;
};

#pragma once

#include <array>
#include <string_view>
#include <utility>

#include "system/windows/Images.h"

struct CPoint {
    int x = 0, y = 0;
    bool operator==(const CPoint&) const = default;
};
struct CSize {
    int cx = 0, cy = 0;
    bool operator==(const CSize&) const = default;
};
// `right` and `bottom` are outside the rectangle.
struct CRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    int width() const { return right - left; }
    int height() const { return bottom - top; }
    bool isEmpty() const { return right <= left || bottom <= top; }
    bool contains(CPoint point) const {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }
    CRect intersected(const CRect& other) const;  // all 0 if there is no common part
    bool operator==(const CRect&) const = default;
};

// A colour for drawing functions: red in the lowest byte, then green and blue.
using COLORREF = uint32_t;
constexpr COLORREF xoRgb(int red, int green, int blue) {
    return static_cast<uint32_t>(red | green << 8 | blue << 16);
}

class CPalette {
public:
    void create(const std::array<COLORREF, 256>& entries);
    void deleteObject() { m_counted.reset(); }
    bool isCreated() const { return m_counted.has_value(); }
    COLORREF entry(int index) const { return m_entries[static_cast<size_t>(index)]; }  // index 0 to 255

private:
    std::array<COLORREF, 256> m_entries = {};
    std::optional<XoGuiCounted<XoGuiKind::Drawing>> m_counted;
};

// Draws on the selected bitmap and clips to its bounds. Without a bitmap, drawing has no effect.
class CDC {
public:
    // Both return the previous object.
    CBitmap* selectBitmap(CBitmap* bitmap) { return std::exchange(m_bitmap, bitmap); }
    CPalette* selectPalette(CPalette* palette) { return std::exchange(m_palette, palette); }
    // Applies the colours of the selected palette to the device, and returns how many entries changed.
    int realizePalette();

    void fillSolidRect(const CRect& rectangle, COLORREF colour);
    void drawCircle(CPoint centre, int radius, COLORREF colour);  // an outline one pixel wide
    static CSize textExtent(std::wstring_view text);              // 8 x 16 pixels for each character

private:
    CBitmap* m_bitmap = nullptr;
    CPalette* m_palette = nullptr;
    CPalette* m_realized = nullptr;
};

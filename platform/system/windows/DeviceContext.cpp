#include "system/windows/DeviceContext.h"

namespace {

// Returns the colour as a pixel of an XoImage. Its alpha byte is 0, as drawing functions leave it.
uint32_t pixelOf(COLORREF colour) {
    return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

}  // namespace

CRect CRect::intersected(const CRect& other) const {
    const CRect both = {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                        std::min(bottom, other.bottom)};
    return both.isEmpty() ? CRect() : both;
}

void CPalette::create(const std::array<COLORREF, 256>& entries) {
    m_entries = entries;
    m_counted.emplace();
}

int CDC::realizePalette() {
    if (!m_palette || m_palette == m_realized)
        return 0;
    m_realized = m_palette;
    return 256;
}

void CDC::fillSolidRect(const CRect& rectangle, COLORREF colour) {
    if (!m_bitmap || m_bitmap->isEmpty())
        return;
    XoImage& image = *m_bitmap->image();
    const CRect filled = rectangle.intersected({0, 0, image.width, image.height});
    for (int y = filled.top; y < filled.bottom; ++y)
        std::fill_n(&image.at(filled.left, y), filled.width(), pixelOf(colour));
}

void CDC::drawCircle(CPoint centre, int radius, COLORREF colour) {
    if (!m_bitmap || m_bitmap->isEmpty() || radius < 0)
        return;
    XoImage& image = *m_bitmap->image();
    const auto plot = [&](double x, double y) {
        const double column = std::round(x), row = std::round(y);
        if (column >= 0 && column < image.width && row >= 0 && row < image.height)
            image.at(static_cast<int>(column), static_cast<int>(row)) = pixelOf(colour);
    };
    // Plots two points in each column of the bitmap, then two in each row. Together they leave no gap.
    const double radiusSquared = double(radius) * radius;
    for (int x = 0; x < image.width; ++x) {
        const double rest = radiusSquared - std::pow(double(x) - centre.x, 2);
        if (rest >= 0) {
            plot(x, centre.y - std::sqrt(rest));
            plot(x, centre.y + std::sqrt(rest));
        }
    }
    for (int y = 0; y < image.height; ++y) {
        const double rest = radiusSquared - std::pow(double(y) - centre.y, 2);
        if (rest >= 0) {
            plot(centre.x - std::sqrt(rest), y);
            plot(centre.x + std::sqrt(rest), y);
        }
    }
}

CSize CDC::textExtent(std::wstring_view text) {
    return {8 * static_cast<int>(text.size()), 16};
}

/*
 * Draws into a 32-bit image in two ways: single pixels are written straight to its memory after a
 * bounds check, while fills and circles go through a device context in which the same bitmap is
 * selected. Each drawing method first calls ensureBitmap, and setSize drops the bitmap when the
 * size changes. A line is reduced to a walk with 0 <= rise <= run, and its destination turns each
 * step back into the true direction.
 */
#include "graphics/bitmap/BitmapDevice.h"

namespace {

constexpr int kBitsPerPixel = 32;
constexpr uint32_t kFourthByte = 0xFF000000;

bool contains(const XoImage& image, int64_t x, int64_t y) {
    return x >= 0 && x < image.width && y >= 0 && y < image.height;
}

// Bresenham's walk for 0 <= rise <= run.
void walkFirstOctant(CPoint origin, int64_t run, int64_t rise, ZelDestination2D& destination) {
    // The sign of the error tells whether the next pixel moves up a row; a tie stays. With run 4
    // and rise 2 the error starts at 0 and the rows are 0, 0, 1, 1, 2.
    int64_t error = 2 * rise - run;
    int64_t y = origin.y;
    for (int64_t x = origin.x; x <= origin.x + run; ++x) {
        destination.plot(x, y);
        if (error > 0) {
            ++y;
            error -= 2 * run;
        }
        error += 2 * rise;
    }
}

}  // namespace

ZelColor ZelColor::ofColorRef(COLORREF color) {
    return {static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8), static_cast<uint8_t>(color >> 16)};
}

ZelBitmap::ZelBitmap(XoImage image) : m_bitmap(std::move(image), kBitsPerPixel) {
    // The context is declared after the bitmap, so it is destroyed first and the bitmap outlives
    // its selection.
    m_deviceContext.selectBitmap(&m_bitmap);
}

void ZelBitmap::setPixel(const ZelColor& color, int64_t x, int64_t y) {
    if (!contains(image(), x, y))
        return;
    uint32_t& pixel = image().at(static_cast<int>(x), static_cast<int>(y));
    // The image has blue in its lowest byte, whereas a COLORREF has red there.
    pixel = (pixel & kFourthByte) | uint32_t{color.red} << 16 | uint32_t{color.green} << 8 | color.blue;
}

void ZelBitmapDestination::plot(int64_t x, int64_t y) {
    int64_t alongX = x - m_origin.x, alongY = y - m_origin.y;
    // The signs belong to the true axes, so the swap must come before them. For a line from (5, 5)
    // to (3, 9) the walk's (7, 6) is 2 along and 1 across, which becomes (4, 7).
    if (m_octant.isSwapped)
        std::swap(alongX, alongY);
    m_bitmap.setPixel(m_color, m_origin.x + m_octant.signX * alongX, m_origin.y + m_octant.signY * alongY);
}

bool ZelBitmapDevice::setSize(int32_t width, int32_t height) {
    // Refused before anything changes, so the former size and picture remain.
    if (width == 0 || height == 0)
        return false;
    if (width != m_width || height != m_height) {
        m_isFlagSet = false;
        m_width = width;
        m_height = height;
        m_bitmap.reset();
    }
    return true;
}

bool ZelBitmapDevice::ensureBitmap() {
    if (!m_bitmap)
        if (XoImage image(m_width, m_height); !image.isEmpty())
            m_bitmap = std::make_unique<ZelBitmap>(std::move(image));
    return m_bitmap != nullptr;
}

void ZelBitmapDevice::fillRectangle(const ZelColor& color, const ZelRectangle& rectangle) {
    if (!ensureBitmap())
        return;
    const ZelRectangle area = rectangle.intersected({0, 0, m_width, m_height});
    m_bitmap->deviceContext().fillSolidRect({area.x, area.y, area.x + area.width, area.y + area.height},
                                            color.colorRef());
}

void ZelBitmapDevice::setPixel(const ZelColor& color, int32_t x, int32_t y) {
    if (ensureBitmap())
        m_bitmap->setPixel(color, x, y);
}

void ZelBitmapDevice::drawCircle(const ZelColor& color, int32_t centerX, int32_t centerY, int32_t radius) {
    if (ensureBitmap())
        m_bitmap->deviceContext().drawCircle({centerX, centerY}, radius, color.colorRef());
}

void ZelBitmapDevice::drawLine(const ZelColor& color, int32_t x0, int32_t y0, int32_t x1, int32_t y1) {
    if (!ensureBitmap())
        return;
    // The difference of two 32-bit coordinates may not fit 32 bits.
    const int64_t spanX = std::abs(int64_t{x1} - x0), spanY = std::abs(int64_t{y1} - y0);
    ZelBitmapDestination destination(
        *m_bitmap, color, {x0, y0}, {.signX = x1 < x0 ? -1 : 1, .signY = y1 < y0 ? -1 : 1, .isSwapped = spanX < spanY});
    walkFirstOctant({x0, y0}, std::max(spanX, spanY), std::min(spanX, spanY), destination);
}

void ZelBitmapDevice::copyBitmap(const ZelBitmap& source, const ZelRectangle& part, int32_t x, int32_t y) {
    if (!ensureBitmap())
        return;
    const XoImage pixels = source.image();  // A copy, because the source may be this device's own bitmap.
    const ZelRectangle area = part.intersected({0, 0, pixels.width, pixels.height});
    for (int row = area.y; row < area.y + area.height; ++row)
        for (int column = area.x; column < area.x + area.width; ++column) {
            // Measured from the corner of the part as given, not as clipped. If the part starts at
            // column -2 and x is 10, source column 0 lands on 12.
            const int64_t toX = int64_t{x} + column - part.x, toY = int64_t{y} + row - part.y;
            if (contains(m_bitmap->image(), toX, toY))
                m_bitmap->image().at(static_cast<int>(toX), static_cast<int>(toY)) = pixels.at(column, row);
        }
}

void ZelBitmapDevice::copyBitmap(const ZelBitmap& source, int32_t x, int32_t y) {
    copyBitmap(source, {0, 0, source.image().width, source.image().height}, x, y);
}

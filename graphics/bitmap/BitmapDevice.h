// A raster device that draws into a 32-bit bitmap. Row 0 is the top row; pixels outside the bitmap are skipped.
#pragma once

#include <memory>

#include "graphics/bitmap/Rectangle.h"
#include "system/windows/DeviceContext.h"

struct ZelColor {
    uint8_t red = 0, green = 0, blue = 0;

    static ZelColor ofColorRef(COLORREF color);
    COLORREF colorRef() const { return xoRgb(red, green, blue); }
    bool operator==(const ZelColor&) const = default;
};

// The pixels of a device, with a device context that draws on them.
class ZelBitmap {
public:
    explicit ZelBitmap(XoImage image);
    ZelBitmap(const ZelBitmap&) = delete;
    ZelBitmap& operator=(const ZelBitmap&) = delete;

    CBitmap* handle() { return &m_bitmap; }
    CDC& deviceContext() { return m_deviceContext; }
    XoImage& image() { return *m_bitmap.image(); }
    const XoImage& image() const { return *m_bitmap.image(); }
    void setPixel(const ZelColor& color, int64_t x, int64_t y);  // Keeps the pixel's fourth byte.

private:
    CBitmap m_bitmap;
    CDC m_deviceContext;
};

// Receives the pixels of a line.
class ZelDestination2D {
public:
    virtual ~ZelDestination2D() = default;
    virtual void plot(int64_t x, int64_t y) = 0;
};

// Lines are walked in the first octant. This destination mirrors their pixels back and plots them into a bitmap.
class ZelBitmapDestination : public ZelDestination2D {
public:
    struct Octant {
        int signX = 1, signY = 1;
        bool isSwapped = false;  // The line is steep, so the walk runs along y.
    };

    ZelBitmapDestination(ZelBitmap& bitmap, const ZelColor& color, CPoint origin, const Octant& octant)
        : m_bitmap(bitmap), m_color(color), m_origin(origin), m_octant(octant) {}
    void plot(int64_t x, int64_t y) override;

private:
    ZelBitmap& m_bitmap;
    ZelColor m_color;
    CPoint m_origin;
    Octant m_octant;
};

// The bitmap is made by the first drawing call or flush. While the size allows none, these calls do nothing.
class ZelBitmapDevice {
public:
    ZelBitmapDevice(int32_t width, int32_t height) : m_width(width), m_height(height) {}
    virtual ~ZelBitmapDevice() = default;

    // A flag for the device's owner. A change of size clears it.
    virtual bool isFlagSet() const { return m_isFlagSet; }
    virtual void setFlag() { m_isFlagSet = true; }
    virtual void clearFlag() { m_isFlagSet = false; }

    virtual int32_t width() const { return m_width; }
    virtual int32_t height() const { return m_height; }
    // Returns false if either is 0. A different size discards the picture.
    virtual bool setSize(int32_t width, int32_t height);

    virtual void fillRectangle(const ZelColor& color, const ZelRectangle& rectangle);
    virtual void setPixel(const ZelColor& color, int32_t x, int32_t y);
    virtual void drawCircle(const ZelColor& color, int32_t centerX, int32_t centerY, int32_t radius);
    virtual void drawLine(const ZelColor& color, int32_t x0, int32_t y0, int32_t x1,
                          int32_t y1);  // Both ends included.
    // Copies all four bytes of each pixel, so that the corner of `part` lands on (x, y).
    virtual void copyBitmap(const ZelBitmap& source, const ZelRectangle& part, int32_t x, int32_t y);
    virtual void copyBitmap(const ZelBitmap& source, int32_t x, int32_t y);
    virtual void flush() { ensureBitmap(); }

    ZelBitmap* bitmap() const { return m_bitmap.get(); }  // Null until it is made.

private:
    bool ensureBitmap();

    bool m_isFlagSet = false;
    int32_t m_width, m_height;
    std::unique_ptr<ZelBitmap> m_bitmap;
};

// Pictures in memory: bitmaps, icons, lists of icons, and the packed rows of bitmap files.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "system/windows/GuiCounts.h"

// 32-bit pixels (alpha, red, green, blue from the highest byte), the top row first.
struct XoImage {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;

    XoImage() = default;
    XoImage(int width, int height, uint32_t colour = 0);  // empty if a side is not positive or too large
    bool isEmpty() const { return pixels.empty(); }
    uint32_t& at(int x, int y) {
        return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)];
    }
    uint32_t at(int x, int y) const { return const_cast<XoImage*>(this)->at(x, y); }
    XoImage scaledTo(int newWidth, int newHeight) const;  // uses the nearest pixels
    bool operator==(const XoImage&) const = default;
};

// A bitmap, or empty. The address of a CBitmap serves as the bitmap's handle.
class CBitmap {
public:
    CBitmap() = default;
    CBitmap(XoImage image, int bitsPerPixel);  // stays empty for an empty image

    bool isEmpty() const { return !m_content; }
    void deleteObject() { m_content.reset(); }
    int width() const { return m_content ? m_content->image.width : 0; }
    int height() const { return m_content ? m_content->image.height : 0; }
    int bitsPerPixel() const { return m_content ? m_content->bitsPerPixel : 0; }
    XoImage* image() { return m_content ? &m_content->image : nullptr; }
    const XoImage* image() const { return m_content ? &m_content->image : nullptr; }

    // A size in pixels that the creator of the bitmap can record; initially 0. Bitmaps from resources have theirs
    // recorded.
    struct Dimension {
        int width = 0, height = 0;
    };
    Dimension recordedDimension() const { return m_content ? m_content->recorded : Dimension(); }
    void setRecordedDimension(Dimension dimension);

private:
    struct Content {
        XoImage image;
        int bitsPerPixel = 0;
        Dimension recorded;
        XoGuiCounted<XoGuiKind::Drawing> counted;
    };
    std::unique_ptr<Content> m_content;
};

// The address of an XoIcon serves as the icon's handle.
struct XoIcon {
    explicit XoIcon(XoImage picture) : image(std::move(picture)) {}

    XoImage image;
    XoGuiCounted<XoGuiKind::Drawing> countedPicture;
    XoGuiCounted<XoGuiKind::User> countedIcon;
};

// Icons of one size, by index.
class CImageList {
public:
    bool create(int width, int height);  // false if it was created before or the size is not positive
    bool isCreated() const { return m_counted.has_value(); }
    int width() const { return m_width; }
    int height() const { return m_height; }
    int count() const { return static_cast<int>(m_images.size()); }
    // Both scale the picture to the list's size and return its index, or -1 if the list was not created. The bitmap is
    // transparent where the mask is not black.
    int add(const XoIcon& icon);
    int add(const CBitmap& colours, const CBitmap& mask);
    std::unique_ptr<XoIcon> extractIcon(int index) const;  // null if out of range

private:
    int m_width = 0, m_height = 0;
    std::vector<XoImage> m_images;
    std::optional<XoGuiCounted<XoGuiKind::Drawing>> m_counted;
};

namespace Gdiplus {

class Bitmap {
public:
    explicit Bitmap(XoImage picture) : image(std::move(picture)) {}
    explicit Bitmap(const XoIcon& icon) : image(icon.image) {}
    std::unique_ptr<XoIcon> icon() const { return std::make_unique<XoIcon>(image); }

    XoImage image;
};

}  // namespace Gdiplus

// Rows as they are stored in bitmap files: the bottom row first, each padded to a multiple of 4 bytes. Pixels of 1, 4
// and 8 bits are indexes into `colours`. Pixels of 16 bits have 5 bits for each of red, green and blue.
size_t xoRowSize(int bitsPerPixel, int width);
std::vector<uint8_t> xoPackRows(const XoImage& image, int bitsPerPixel, const std::vector<uint32_t>& colours);
// Returns an empty image if there are too few bytes or `bitsPerPixel` is not supported.
XoImage xoUnpackRows(const uint8_t* rows, size_t size, int width, int height, int bitsPerPixel,
                     const std::vector<uint32_t>& colours);
std::vector<uint32_t> xoStandardColours(int bitsPerPixel);  // 2, 16 or 256 colours; empty for more than 8 bits

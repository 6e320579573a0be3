// Pictures in memory: bitmaps, icons, lists of icons, and bitmaps packed into rows as bitmap files hold them.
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
    XoImage(int width, int height, uint32_t colour = 0);  // empty for a size that isn't positive or is absurd
    bool isEmpty() const { return pixels.empty(); }
    uint32_t& at(int x, int y) {
        return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)];
    }
    uint32_t at(int x, int y) const { return const_cast<XoImage*>(this)->at(x, y); }
    XoImage scaledTo(int newWidth, int newHeight) const;  // takes the nearest pixels
    bool operator==(const XoImage&) const = default;
};

// Holds a bitmap or none. The address of a CBitmap serves as the bitmap's handle.
class CBitmap {
public:
    CBitmap() = default;
    CBitmap(XoImage image, int bitsPerPixel);  // none for an empty image

    bool isEmpty() const { return !m_content; }
    void deleteObject() { m_content.reset(); }
    int width() const { return m_content ? m_content->image.width : 0; }
    int height() const { return m_content ? m_content->image.height : 0; }
    int bitsPerPixel() const { return m_content ? m_content->bitsPerPixel : 0; }
    XoImage* image() { return m_content ? &m_content->image : nullptr; }
    const XoImage* image() const { return m_content ? &m_content->image : nullptr; }

    // A note of whoever made the bitmap, in pixels; 0 until it is set. Bitmaps loaded by number carry their size.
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

// Its address serves as its handle. Copying makes another icon.
struct XoIcon {
    explicit XoIcon(XoImage picture) : image(std::move(picture)) {}

    XoImage image;
    XoGuiCounted<XoGuiKind::Drawing> countedPicture;
    XoGuiCounted<XoGuiKind::User> countedIcon;
};

// Icons of one size, by index.
class CImageList {
public:
    bool create(int width, int height);  // empty; false when it exists or the size isn't positive
    bool isCreated() const { return m_counted.has_value(); }
    int width() const { return m_width; }
    int height() const { return m_height; }
    int count() const { return static_cast<int>(m_images.size()); }
    // Both answer the new index, -1 for a list that wasn't created. The picture is brought to the list's size. Where
    // the mask isn't black, nothing of the bitmap shows.
    int add(const XoIcon& icon);
    int add(const CBitmap& colours, const CBitmap& mask);
    std::unique_ptr<XoIcon> extractIcon(int index) const;  // null for an index outside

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

// Rows as bitmap files hold them: the bottom one first, each filled up to a multiple of 4 bytes. 1, 4 and 8 bits a
// pixel are indexes into `colours`, 16 bits hold 5 for each colour, 24 and 32 the colours themselves.
size_t xoRowSize(int bitsPerPixel, int width);
std::vector<uint8_t> xoPackRows(const XoImage& image, int bitsPerPixel, const std::vector<uint32_t>& colours);
// Empty when there are fewer bytes than the picture takes, or another number of bits.
XoImage xoUnpackRows(const uint8_t* rows, size_t size, int width, int height, int bitsPerPixel,
                     const std::vector<uint32_t>& colours);
std::vector<uint32_t> xoStandardColours(int bitsPerPixel);  // 2, 16 or 256 of them; none for more than 8 bits

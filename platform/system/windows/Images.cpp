/*
 * Holds pictures as 32-bit pixels and converts them to and from the packed rows of bitmap files.
 * Bitmaps, icons and image lists all build on the same image type, and lists scale each picture on
 * entry so that their entries share one size. Packing and unpacking rely on the same row size and
 * bit positions, so a change to one needs the matching change in the other. Bad sizes or formats
 * give empty results instead of errors, and callers have to test for them.
 */
#include "system/windows/Images.h"

namespace {

// With sides up to this limit, the products in scaledTo still fit an int: at most 32767 * 32768,
// which is below 2^31.
constexpr int kLargestSide = 32768;

int channel(uint32_t colour, int shift) {
    return static_cast<int>((colour >> shift) & 0xFF);
}

// Compares by the sum of squared channel differences and ignores alpha. The first of several
// equally near colours wins. An empty list would give index 0, which names no entry, so xoPackRows
// turns such a list away first.
size_t nearestColour(uint32_t colour, const std::vector<uint32_t>& colours) {
    const auto distance = [&](uint32_t candidate) {
        int sum = 0;
        for (const int shift : {0, 8, 16}) {
            const int difference = channel(colour, shift) - channel(candidate, shift);
            sum += difference * difference;
        }
        return sum;
    };
    const auto nearest = std::min_element(colours.begin(), colours.end(),
                                          [&](uint32_t a, uint32_t b) { return distance(a) < distance(b); });
    return static_cast<size_t>(nearest - colours.begin());
}

bool isPackable(int bitsPerPixel) {
    constexpr int kKinds[] = {1, 4, 8, 16, 24, 32};
    return std::find(std::begin(kKinds), std::end(kKinds), bitsPerPixel) != std::end(kKinds);
}

constexpr uint32_t kOpaque = 0xFF000000;

}  // namespace

XoImage::XoImage(int newWidth, int newHeight, uint32_t colour) {
    if (newWidth <= 0 || newHeight <= 0 || newWidth > kLargestSide || newHeight > kLargestSide)
        return;
    width = newWidth;
    height = newHeight;
    pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), colour);
}

// Each target pixel takes the source pixel at its proportional position, rounded down, which stays
// below the source's side. From width 2 to width 4, x = 0, 1, 2, 3 reads columns 0, 0, 1, 1. A
// size that the constructor refuses gives an empty image.
XoImage XoImage::scaledTo(int newWidth, int newHeight) const {
    if (isEmpty() || (newWidth == width && newHeight == height))
        return *this;
    XoImage result(newWidth, newHeight);
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x)
            result.at(x, y) = at(x * width / result.width, y * height / result.height);
    }
    return result;
}

CBitmap::CBitmap(XoImage image, int bitsPerPixel) {
    if (image.isEmpty())
        return;
    // The content carries the resource count, so an empty bitmap counts as nothing, and
    // deleteObject lowers the count at once.
    m_content = std::make_unique<Content>();
    m_content->image = std::move(image);
    m_content->bitsPerPixel = bitsPerPixel;
}

void CBitmap::setRecordedDimension(Dimension dimension) {
    if (m_content)
        m_content->recorded = dimension;
}

bool CImageList::create(int width, int height) {
    if (isCreated() || width <= 0 || height <= 0)
        return false;
    m_width = width;
    m_height = height;
    // Filling this optional both counts the list and marks it as created.
    m_counted.emplace();
    return true;
}

int CImageList::add(const XoIcon& icon) {
    if (!isCreated())
        return -1;
    m_images.push_back(icon.image.scaledTo(m_width, m_height));
    return count() - 1;
}

int CImageList::add(const CBitmap& colours, const CBitmap& mask) {
    if (!isCreated() || colours.isEmpty())
        return -1;
    XoImage picture = colours.image()->scaledTo(m_width, m_height);
    if (!mask.isEmpty()) {
        // Scaling both pictures to the list's size lets one index address the same pixel in each.
        const XoImage hidden = mask.image()->scaledTo(m_width, m_height);
        for (size_t i = 0; i < picture.pixels.size(); ++i) {
            // Alpha is masked out because black may come as 0 or, from xoUnpackRows, as
            // 0xFF000000. A hidden pixel becomes 0, which also clears its alpha.
            if (hidden.pixels[i] & ~kOpaque)
                picture.pixels[i] = 0;
        }
    }
    m_images.push_back(std::move(picture));
    return count() - 1;
}

std::unique_ptr<XoIcon> CImageList::extractIcon(int index) const {
    return index >= 0 && index < count() ? std::make_unique<XoIcon>(m_images[static_cast<size_t>(index)]) : nullptr;
}

size_t xoRowSize(int bitsPerPixel, int width) {
    // Rounds the bits up to whole 32-bit units. Three pixels of 24 bits are 72 bits: (72 + 31) /
    // 32 = 3 units, so 12 bytes, of which 9 hold pixels.
    return (static_cast<size_t>(bitsPerPixel) * static_cast<size_t>(width) + 31) / 32 * 4;
}

// For 1, 4 and 8 bits, `colours` should have no more entries than the bits can number, because a
// larger index would not fit its pixel's place.
std::vector<uint8_t> xoPackRows(const XoImage& image, int bitsPerPixel, const std::vector<uint32_t>& colours) {
    if (!isPackable(bitsPerPixel) || (bitsPerPixel <= 8 && colours.empty()))
        return {};
    const size_t rowSize = xoRowSize(bitsPerPixel, image.width), bits = static_cast<size_t>(bitsPerPixel);
    std::vector<uint8_t> rows(rowSize * static_cast<size_t>(image.height));
    for (int y = 0; y < image.height; ++y) {
        uint8_t* const row = rows.data() + rowSize * static_cast<size_t>(image.height - 1 - y);
        for (int x = 0; x < image.width; ++x) {
            const uint32_t colour = image.at(x, y);
            const size_t firstBit = static_cast<size_t>(x) * bits;
            uint32_t value = colour;
            // 16 bits keep the upper five bits of each channel: 0xFF8040 becomes 0x7C00 | 0x200 |
            // 0x8 = 0x7E08. Indexes are shifted so that the leftmost pixel gets the highest bits:
            // with 4 bits, x = 0 shifts by 4 and x = 1 by 0.
            if (bitsPerPixel == 16)
                value = (colour >> 9 & 0x7C00) | (colour >> 6 & 0x3E0) | (colour >> 3 & 0x1F);
            else if (bitsPerPixel <= 8)
                value = static_cast<uint32_t>(nearestColour(colour, colours)) << (8 - bits - firstBit % 8);
            // Writes the lowest byte first. For 1 and 4 bits, bits / 8 is 0, so the minimum of 1
            // is needed to write at all. Or-ing lets neighbours share a byte, and relies on the
            // rows starting as zeros.
            for (size_t byte = 0; byte < std::max<size_t>(bits / 8, 1); ++byte)
                row[firstBit / 8 + byte] |= static_cast<uint8_t>(value >> (8 * byte));
        }
    }
    return rows;
}

XoImage xoUnpackRows(const uint8_t* rows, size_t size, int width, int height, int bitsPerPixel,
                     const std::vector<uint32_t>& colours) {
    // Dividing the size, rather than multiplying row size by height, avoids an overflow. It still
    // ensures that every row read below lies within `size`.
    if (!isPackable(bitsPerPixel) || width <= 0 || height <= 0 ||
        size / static_cast<size_t>(height) < xoRowSize(bitsPerPixel, width))
        return {};
    XoImage image(width, height);
    const size_t rowSize = xoRowSize(bitsPerPixel, width), bits = static_cast<size_t>(bitsPerPixel);
    // The loops use the image's own sides, which are 0 if the constructor refused the size.
    for (int y = 0; y < image.height; ++y) {
        const uint8_t* const row = rows + rowSize * static_cast<size_t>(height - 1 - y);
        for (int x = 0; x < image.width; ++x) {
            const size_t firstBit = static_cast<size_t>(x) * bits;
            uint32_t value = 0;
            for (size_t byte = 0; byte < std::max<size_t>(bits / 8, 1); ++byte)
                value |= static_cast<uint32_t>(row[firstBit / 8 + byte]) << (8 * byte);
            if (bitsPerPixel <= 8) {
                // Reverses the shift of xoPackRows. An index beyond the list gives 0, which ends
                // up as opaque black below.
                const size_t index = value >> (8 - bits - firstBit % 8) & ((1u << bits) - 1);
                value = index < colours.size() ? colours[index] : 0;
            } else if (bitsPerPixel == 16) {
                // The low three bits of each channel stay 0, so white, 0x7FFF, comes back as
                // 0xF8F8F8.
                value = (value & 0x7C00) << 9 | (value & 0x3E0) << 6 | (value & 0x1F) << 3;
            }
            // Only 32-bit pixels bring their own alpha.
            image.at(x, y) = bitsPerPixel == 32 ? value : value | kOpaque;
        }
    }
    return image;
}

std::vector<uint32_t> xoStandardColours(int bitsPerPixel) {
    std::vector<uint32_t> colours;
    if (bitsPerPixel == 1)
        return {0x000000, 0xFFFFFF};
    if (bitsPerPixel == 4) {
        return {0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0xC0C0C0,
                0x808080, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
    }
    if (bitsPerPixel == 8) {  // 8 shades of red and green, 4 of blue
        // The index holds red in its top three bits, green in the next three and blue in the last
        // two. For i = 37 each is 1, which gives 36, 36 and 85, or 0x242455.
        for (uint32_t i = 0; i < 256; ++i)
            colours.push_back((i >> 5) * 255 / 7 << 16 | (i >> 2 & 7) * 255 / 7 << 8 | (i & 3) * 255 / 3);
    }
    return colours;
}

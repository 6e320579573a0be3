/*
 * Converts between images in memory and packed bitmaps, with Layout guarding each way in from a
 * packed block: it reads the header and checks that the whole bitmap is within the bytes, and the
 * decoders rely on that instead of checking again. dibToBitmap passes a valid block to unpack,
 * which chooses a decoder by the compression, then turns top-down images over and maps
 * few-coloured ones to a palette. bitmapToDib goes the other way and writes uncompressed rows.
 * saveDib and copyDib leave the rows as they are, but can fill in the image size in the caller's
 * header.
 */
#include "util/images/Bitmaps.h"

#include "system/files/FileReplacement.h"

namespace {

constexpr size_t kHeaderSize = 40, kOldHeaderSize = 12, kMasksSize = 12, kFileHeaderSize = 14;
// These values are stored in the header, so the order must not change.
enum Compression : uint32_t { kPlain, kRunLength8, kRunLength4, kMasks };
constexpr size_t kImageSizeAt = 20;  // in the header

// Gives 0 if the number would reach past the end. Layout can therefore read its fields before it
// knows that the header is complete.
template <class Number>
Number numberAt(std::span<const uint8_t> bytes, size_t at) {
    Number number = 0;
    if (at + sizeof number <= bytes.size())
        std::memcpy(&number, bytes.data() + at, sizeof number);
    return number;
}
// The argument's type decides how many bytes are added, which is why callers cast or name the
// type: a uint16_t adds 2 bytes, an int32_t adds 4.
template <class Number>
void putNumber(ZelDib& bytes, Number number) {
    const auto* const from = reinterpret_cast<const uint8_t*>(&number);
    bytes.insert(bytes.end(), from, from + sizeof number);
}

// 4 bits give 16 colours and 8 bits give 256. Deeper pixels hold their colour themselves, so they
// get 0.
size_t coloursOf(int bitsPerPixel) {
    return bitsPerPixel <= 8 ? size_t(1) << bitsPerPixel : 0;
}

// The header of a packed bitmap. Sizes are in bytes.
struct Layout {
    // Reads first and checks afterwards. An early return leaves isValid false, and the other
    // fields must not be relied on then.
    explicit Layout(std::span<const uint8_t> bytes) {
        headerSize = numberAt<uint32_t>(bytes, 0);
        const bool isOld = headerSize == kOldHeaderSize;
        if (isOld) {
            // The sizes in old headers are unsigned 16-bit numbers, so such a bitmap is never
            // top-down. It has no compression field either and keeps the default, kPlain.
            width = numberAt<uint16_t>(bytes, 4);
            height = numberAt<uint16_t>(bytes, 6);
            bitsPerPixel = numberAt<uint16_t>(bytes, 10);
        } else {
            width = numberAt<int32_t>(bytes, 4);
            height = numberAt<int32_t>(bytes, 8);
            bitsPerPixel = numberAt<uint16_t>(bytes, 14);
            compression = numberAt<uint32_t>(bytes, 16);
            imageSize = numberAt<uint32_t>(bytes, kImageSizeAt);
            colours = numberAt<uint32_t>(bytes, 32);
        }
        // A negative height means that the top row is stored first. The sign is noted here because
        // the next step removes it.
        isTopDown = height < 0;
        // The smallest int has no positive counterpart, so it becomes 0 and is refused below.
        height = height == std::numeric_limits<int>::min() ? 0 : std::abs(height);
        const bool isKnown = (isOld || headerSize == kHeaderSize) && bytes.size() >= headerSize;
        const bool hasBits = bitsPerPixel > 0 && bitsPerPixel <= 32;
        if (!isKnown || !hasBits || width <= 0 || height <= 0)
            return;
        // A colour count of 0 stands for the full table, such as 256 entries for 8 bits per pixel.
        if (colours == 0)
            colours = coloursOf(bitsPerPixel);
        masksSize = compression == kMasks ? kMasksSize : 0;
        colourSize = isOld ? 3 : 4;
        plainSize = xoRowSize(bitsPerPixel, width) * static_cast<size_t>(height);
        // The size of uncompressed rows follows from the dimensions, so a stored size counts just
        // for run-length rows. If it is 0 there, the uncompressed size is assumed.
        if (imageSize == 0 || !isRunLength())
            imageSize = plainSize;
        // The order matters: the first test bounds the colour count before rowsAt multiplies it,
        // and the second ensures that the subtraction can't wrap below 0. With a 40-byte header
        // and 256 colours of 4 bytes, the rows start at 40 + 1024 = 1064.
        isValid = colours <= bytes.size() && rowsAt() <= bytes.size() && imageSize <= bytes.size() - rowsAt();
    }

    bool isRunLength() const { return compression == kRunLength8 || compression == kRunLength4; }
    size_t coloursAt() const { return headerSize + masksSize; }
    size_t rowsAt() const { return coloursAt() + colours * colourSize; }

    bool isValid = false;  // the whole bitmap is within the bytes
    bool isTopDown = false;
    int width = 0, height = 0, bitsPerPixel = 0;
    uint32_t compression = kPlain;
    size_t headerSize = 0, masksSize = 0, colours = 0, colourSize = 4, imageSize = 0, plainSize = 0;
};

std::vector<uint32_t> colourTable(const CPalette* palette, int bitsPerPixel) {
    if (!palette || !palette->isCreated())
        return xoStandardColours(bitsPerPixel);
    std::vector<uint32_t> colours;
    for (size_t i = 0; i < coloursOf(bitsPerPixel); ++i) {
        // A COLORREF has red in its lowest byte, while the images here have blue there, so the
        // outer bytes change places: 0x332211 becomes 0x112233.
        const COLORREF entry = palette->entry(static_cast<int>(i));
        colours.push_back((entry & 0xFF) << 16 | (entry & 0xFF00) | (entry >> 16 & 0xFF));
    }
    return colours;
}

// Needs a valid layout, since the entries are read without bounds checks. They are stored as blue,
// green, red; the fourth byte of newer entries is ignored.
std::vector<uint32_t> storedColours(std::span<const uint8_t> dib, const Layout& layout) {
    std::vector<uint32_t> colours;
    for (size_t i = 0; i < layout.colours; ++i) {
        const uint8_t* const entry = dib.data() + layout.coloursAt() + i * layout.colourSize;
        colours.push_back(static_cast<uint32_t>(entry[2] << 16 | entry[1] << 8 | entry[0]));
    }
    return colours;
}

// Extracts the masked part of a pixel and scales it to 8 bits.
uint32_t channel(uint32_t pixel, uint32_t mask) {
    // Without this, the shift below would be 32, which is undefined for a 32-bit number, and the
    // division would be by 0.
    if (mask == 0)
        return 0;
    const int shift = std::countr_zero(mask);
    const uint64_t most = mask >> shift;
    // For the mask 0x7C00, shift is 10 and most is 31, so a stored 16 becomes 16 * 255 / 31 = 131.
    // The product is made in 64 bits because a wide mask would overflow 32.
    return static_cast<uint32_t>(((pixel & mask) >> shift) * uint64_t(255) / most);
}

// Expects 16 or 32 bits per pixel, as unpack ensures: the 2 or 4 bytes of a pixel then fit the
// 4-byte variable. The masks for red, green and blue come right after the header.
XoImage unpackMasked(std::span<const uint8_t> dib, const Layout& layout) {
    uint32_t masks[3];
    for (size_t i = 0; i < 3; ++i)
        masks[i] = numberAt<uint32_t>(dib, layout.headerSize + 4 * i);
    XoImage image(layout.width, layout.height);
    const size_t rowSize = xoRowSize(layout.bitsPerPixel, layout.width);
    const auto bytes = static_cast<size_t>(layout.bitsPerPixel / 8);
    for (int y = 0; y < image.height; ++y) {
        // The bottom row is stored first, so in an image of height 3, row 0 is read from stored
        // row 2.
        const size_t row = layout.rowsAt() + rowSize * static_cast<size_t>(image.height - 1 - y);
        for (int x = 0; x < image.width; ++x) {
            uint32_t pixel = 0;
            std::memcpy(&pixel, dib.data() + row + static_cast<size_t>(x) * bytes, bytes);
            image.at(x, y) =
                0xFF000000 | channel(pixel, masks[0]) << 16 | channel(pixel, masks[1]) << 8 | channel(pixel, masks[2]);
        }
    }
    return image;
}

// Run-length encoded rows are pairs of bytes: a count and the colour to repeat (with 4 bits per pixel, two alternating
// colours), or 0 and a code. The codes are 0 for the next row, 1 for the end, and 2 to move by the next two bytes; any
// other code is the number of single pixels that follow.
XoImage unpackRuns(std::span<const uint8_t> dib, const Layout& layout) {
    const std::vector<uint32_t> colours = storedColours(dib, layout);
    const std::span<const uint8_t> rows = dib.subspan(layout.rowsAt(), layout.imageSize);
    const bool isHalf = layout.compression == kRunLength4;
    // Pixels that the codes skip stay opaque black.
    XoImage image(layout.width, layout.height, 0xFF000000);
    int x = 0, y = layout.height - 1;
    const auto put = [&](uint8_t byte, int turn) {
        // With 4 bits per pixel, even turns take the high half of the byte: 0x2A gives colour 2,
        // then 10, then 2 again. Pixels outside the image or the colour table are dropped, but x
        // still advances, so later pixels keep their places.
        const size_t index = !isHalf ? byte : turn % 2 == 0 ? byte >> 4 : byte & 15;
        if (x < image.width && y >= 0 && index < colours.size())
            image.at(x, y) = 0xFF000000 | colours[index];
        ++x;
    };
    for (size_t i = 0; i + 1 < rows.size();) {
        const uint8_t count = rows[i], value = rows[i + 1];
        i += 2;
        if (count > 0) {
            for (int turn = 0; turn < count; ++turn)
                put(value, turn);
        } else if (value == 0) {
            x = 0;
            --y;
        } else if (value == 1) {
            break;
        } else if (value == 2) {
            if (i + 1 < rows.size()) {
                // Decoding starts at the bottom row, so moving on means a smaller y.
                x += rows[i];
                y -= rows[i + 1];
            }
            i += 2;
        } else {
            // Five pixels of 4 bits take (5 + 1) / 2 = 3 bytes. Runs of single pixels are padded
            // to an even length, so i then moves on by 4.
            const size_t size = isHalf ? (value + 1u) / 2 : value;
            // A run cut off by the end of the data stops the decoding, and the pixels set so far
            // are kept.
            if (i + size > rows.size())
                break;
            for (int turn = 0; turn < value; ++turn)
                put(rows[i + static_cast<size_t>(isHalf ? turn / 2 : turn)], turn);
            i += (size + 1) / 2 * 2;
        }
    }
    return image;
}

// Returns an empty image for run-length rows above 8 bits per pixel and for masks with other than
// 16 or 32 bits.
XoImage unpack(std::span<const uint8_t> dib, const Layout& layout) {
    if (layout.isRunLength())
        return layout.bitsPerPixel <= 8 ? unpackRuns(dib, layout) : XoImage();
    if (layout.compression == kMasks)
        return layout.bitsPerPixel == 16 || layout.bitsPerPixel == 32 ? unpackMasked(dib, layout) : XoImage();
    XoImage image = xoUnpackRows(dib.data() + layout.rowsAt(), layout.imageSize, layout.width, layout.height,
                                 layout.bitsPerPixel, storedColours(dib, layout));
    for (uint32_t& pixel : image.pixels)
        pixel |= 0xFF000000;  // the fourth byte of a stored pixel is unused
    return image;
}

// Swaps rows from both ends up to the middle; going further would swap them back. With an odd
// height, the middle row stays in place.
void turnOver(XoImage& image) {
    for (int y = 0; y < image.height / 2; ++y)
        std::swap_ranges(&image.at(0, y), &image.at(0, y) + image.width, &image.at(0, image.height - 1 - y));
}

}  // namespace

ZelOwnedImage::ZelOwnedImage(int width, int height)
    : m_pixels(static_cast<size_t>(width) * static_cast<size_t>(height), 0xFF000000) {
    setImage(m_pixels.data(), static_cast<uint32_t>(width), static_cast<uint32_t>(height));
}

std::unique_ptr<ZelOwnedImage> Zelu::bitmapToImage(const CBitmap* bitmap) {
    const CBitmap::Dimension size = bitmap ? bitmap->recordedDimension() : CBitmap::Dimension();
    if (size.width <= 0 || size.height <= 0)
        return nullptr;
    auto image = std::make_unique<ZelOwnedImage>(size.width, size.height);
    // The recorded size can differ from the real one, so just the common area is copied. If 10 x
    // 10 is recorded for a bitmap of 8 x 12, the last two columns stay black and the last two rows
    // are left out.
    for (int y = 0; y < std::min(size.height, bitmap->height()); ++y) {
        for (int x = 0; x < std::min(size.width, bitmap->width()); ++x)
            image->pixels()[static_cast<size_t>(y) * image->width() + static_cast<size_t>(x)] =
                bitmap->image()->at(x, y);
    }
    return image;
}

ZelDib Zelu::bitmapToDib(const CBitmap* bitmap, uint32_t compression, uint16_t bitsPerPixel, CPalette* palette) {
    if (!bitmap || bitmap->isEmpty() || compression != kPlain)
        return {};
    const int bits = bitsPerPixel ? bitsPerPixel : bitmap->bitsPerPixel();
    const std::vector<uint32_t> colours = colourTable(palette, bits);
    const std::vector<uint8_t> rows = xoPackRows(*bitmap->image(), bits, colours);
    if (rows.empty())
        return {};
    ZelDib dib;
    for (const int32_t number : {static_cast<int32_t>(kHeaderSize), bitmap->width(), bitmap->height()})
        putNumber(dib, number);
    putNumber<uint16_t>(dib, 1);  // planes
    putNumber(dib, static_cast<uint16_t>(bits));
    putNumber(dib, compression);
    putNumber(dib, static_cast<uint32_t>(rows.size()));
    // 24 bytes have been written so far. This adds 16 zero bytes, among them the colour count, and
    // Layout takes a count of 0 as the full table.
    dib.resize(kHeaderSize);
    for (const uint32_t colour : colours)
        putNumber(dib, colour);
    dib.insert(dib.end(), rows.begin(), rows.end());
    return dib;
}

CBitmap Zelu::dibToBitmap(const ZelDib& dib, CPalette* palette) {
    const Layout layout(dib);
    if (!layout.isValid)
        return {};
    XoImage image = unpack(dib, layout);
    if (layout.isTopDown)
        turnOver(image);
    // Packing to palette indices and unpacking again replaces the colours by those of the palette.
    // It uses 8 bits even for shallower bitmaps, so that 256 entries can be chosen from.
    if (palette && palette->isCreated() && layout.bitsPerPixel <= 8) {
        const std::vector<uint32_t> colours = colourTable(palette, 8);
        const std::vector<uint8_t> rows = xoPackRows(image, 8, colours);
        image = xoUnpackRows(rows.data(), rows.size(), image.width, image.height, 8, colours);
    }
    return CBitmap(std::move(image), 32);
}

Zelu::DibResult Zelu::saveDib(const wchar_t* path, ZelDib& dib) {
    if (dib.empty())
        return DibResult::NoDib;
    const Layout layout(dib);
    if (layout.headerSize == kOldHeaderSize)
        return DibResult::FileFailed;
    if (!layout.isValid)
        return DibResult::Damaged;
    if (!path)
        return DibResult::FileFailed;

    // The header may lack the size, so the computed one is stored in the caller's block before
    // writing. Old headers, which have no such field, have been refused above.
    const auto imageSize = static_cast<uint32_t>(layout.imageSize);
    std::memcpy(dib.data() + kImageSizeAt, &imageSize, sizeof imageSize);
    const size_t size = layout.rowsAt() + layout.imageSize;
    ZelDib fileHeader = {'B', 'M'};
    // The file header has 2 + 4 + 4 + 4 = 14 bytes. With 256 colours and no masks, the rows start
    // at 14 + 40 + 1024 = 1078 in the file.
    putNumber(fileHeader, static_cast<uint32_t>(kFileHeaderSize + size));
    putNumber<uint32_t>(fileHeader, 0);
    putNumber(fileHeader, static_cast<uint32_t>(kFileHeaderSize + layout.rowsAt()));
    XoFileReplacement file(path);
    file.write(fileHeader.data(), fileHeader.size());
    file.write(dib.data(), size);
    return file.finish() == XoFileStatus::Ok ? DibResult::Written : DibResult::FileFailed;
}

ZelDib Zelu::copyDib(std::span<uint8_t> bytes) {
    const Layout layout(bytes);
    if (!layout.isValid)
        return {};
    // In a bitmap with the old 12-byte header, this offset is already beyond the header, so
    // writing there would damage colours or rows.
    if (layout.headerSize == kHeaderSize && numberAt<uint32_t>(bytes, kImageSizeAt) == 0) {
        const auto imageSize = static_cast<uint32_t>(layout.imageSize);
        std::memcpy(bytes.data() + kImageSizeAt, &imageSize, sizeof imageSize);
    }
    const auto end = bytes.begin() + static_cast<ptrdiff_t>(layout.rowsAt() + layout.imageSize);
    return ZelDib(bytes.begin(), end);
}

void Zelu::releaseBuffer(ZelBuffer*& buffer) {
    if (buffer && buffer->data) {
        // The cast comes first so that the product is made in size_t: 65536 * 65536 would be 0 in
        // 32 bits.
        std::memset(buffer->data, 0, size_t(buffer->rowSize) * buffer->rows);
        delete[] buffer->data;
    }
    delete buffer;
    // Clearing the caller's pointer makes a second call harmless, since deleting null does
    // nothing.
    buffer = nullptr;
}

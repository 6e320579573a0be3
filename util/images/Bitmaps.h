// Converts bitmaps between the host's images and the packed form used by bitmap files, the clipboard and printers.
#pragma once

#include <span>

#include "host/gi/Image.h"
#include "system/windows/DeviceContext.h"

// A bitmap packed into one block of bytes; empty if there is none:
//
//   header         40 bytes (12 in old bitmaps), followed by 12 bytes of colour masks if the header says so
//   colour table   only for up to 8 bits per pixel
//   rows           the bottom one first
using ZelDib = std::vector<uint8_t>;

// A picture that owns its pixels.
class ZelOwnedImage : public XoGiImageBGRA32 {
public:
    ZelOwnedImage(int width, int height);  // opaque black
    ZelOwnedImage(const ZelOwnedImage&) = delete;
    ZelOwnedImage& operator=(const ZelOwnedImage&) = delete;

private:
    std::vector<uint32_t> m_pixels;
};

// A block of `rowSize` times `rows` bytes.
struct ZelBuffer {
    uint8_t* data = nullptr;
    uint32_t rowSize = 0, rows = 0;
};

namespace Zelu {

enum class DibResult : int16_t { Written = 0, Damaged = 3, FileFailed = 4, NoDib = 20 };

// The image gets the size recorded for the bitmap. Returns null if none is recorded.
std::unique_ptr<ZelOwnedImage> bitmapToImage(const CBitmap* bitmap);

// For `bitsPerPixel`, 0 means that of the bitmap. Up to 8 bits per pixel, the colours come from the palette, if given.
// Returns an empty block for any compression but 0, which is uncompressed.
ZelDib bitmapToDib(const CBitmap* bitmap, uint32_t compression = 0, uint16_t bitsPerPixel = 0,
                   CPalette* palette = nullptr);
// Returns an empty bitmap if the block is invalid. With a palette, bitmaps of up to 8 bits per pixel are converted to
// its nearest colours.
CBitmap dibToBitmap(const ZelDib& dib, CPalette* palette = nullptr);

// Writes a bitmap file. Blocks with the old 12-byte header are refused before the file is opened.
DibResult saveDib(const wchar_t* path, ZelDib& dib);

// Copies the bitmap at the start of `bytes`; returns an empty block if there is none. If the image size is missing in
// the header, it is also filled in.
ZelDib copyDib(std::span<uint8_t> bytes);

// Frees a buffer made with new and its data made with new[], which is cleared first.
void releaseBuffer(ZelBuffer*& buffer);

}  // namespace Zelu

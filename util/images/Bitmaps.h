// Bitmaps as the clipboard, printers and bitmap files take them, and as the host draws them.
#pragma once

#include <span>

#include "host/gi/Image.h"
#include "system/windows/DeviceContext.h"

// A bitmap packed into one block of bytes; empty for none:
//
//   header         40 bytes, or 12 in old ones; then 12 bytes of colour masks if the header says so
//   colour table   for up to 8 bits a pixel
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

// In the size recorded for the bitmap; null without one.
std::unique_ptr<ZelOwnedImage> bitmapToImage(const CBitmap* bitmap);

// 0 bits a pixel means the bitmap's own. Up to 8 bits take their colours from the palette, if there is one. Only plain
// rows (compression 0) can be made.
ZelDib bitmapToDib(const CBitmap* bitmap, uint32_t compression = 0, uint16_t bitsPerPixel = 0,
                   CPalette* palette = nullptr);
// Empty when the block is none. With a palette the colours of up to 8 bits a pixel are made its nearest.
CBitmap dibToBitmap(const ZelDib& dib, CPalette* palette = nullptr);

// As a bitmap file. Blocks with the old 12-byte header are refused, and leave an existing file alone.
DibResult saveDib(const wchar_t* path, ZelDib& dib);

// A copy of the bitmap that begins the bytes; empty when they hold none. Fills in the image size if the header lacks
// it.
ZelDib copyDib(std::span<uint8_t> bytes);

// Frees a buffer made with new and its data made with new[], which is cleared first.
void releaseBuffer(ZelBuffer*& buffer);

}  // namespace Zelu

#include "graphics/bitmap/StreamBitmap.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/files/Path.h"
#include "system/process/Output.h"
#include "util/images/Bitmaps.h"

namespace {

constexpr int64_t kLargestSize = 8192;
constexpr uint16_t kBitsWithoutAlpha = 24;  // The device never writes the fourth byte of a pixel.

int32_t sizeInPixels(const XoScriptArguments& arguments, size_t index) {
    const int64_t size = arguments.integer(index);
    if (size < 1 || size > kLargestSize)
        throw XoScriptError{xoFormat(L"width and height must lie between 1 and %d", kLargestSize)};
    return static_cast<int32_t>(size);
}

void savePicture(const XoScriptArguments& arguments) {
    const std::wstring& path = arguments.word(0);
    if (!xoEqualNoCase(XoPath::extension(path), L".bmp"))
        throw XoScriptError{L"the name of the picture must end with .bmp"};
    const int32_t width = sizeInPixels(arguments, 1), height = sizeInPixels(arguments, 2);
    XoDbDatabase& drawing = xoScriptDrawing();
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(&drawing));
    xoScriptRequire(space.status());

    ZelStreamBitmap stream(&drawing, width, height);
    stream.beginFromView();
    if (!stream.bitmapHandle())
        throw XoScriptError{L"the picture is too large"};
    const std::vector<uint32_t>& pixels = stream.bitmapHandle()->image()->pixels;
    const uint32_t background = pixels.front();
    stream.streamBlockRecord(space.get());
    stream.flush();

    ZelDib dib = Zelu::bitmapToDib(stream.bitmapHandle(), 0, kBitsWithoutAlpha);
    if (Zelu::saveDib(path.c_str(), dib) != Zelu::DibResult::Written)
        throw XoScriptError{L"cannot write " + path};
    const auto drawn = std::count_if(pixels.begin(), pixels.end(), [&](uint32_t pixel) { return pixel != background; });
    xoutPrintf(L"\npicture %s: %d x %d, %d pixels drawn\n", path, width, height, drawn);
}

const XoScriptDirective kPicture(L"picture FILE WIDTH HEIGHT", L"Saves the current view as a wireframe \".bmp\" file.",
                                 &savePicture);

}  // namespace

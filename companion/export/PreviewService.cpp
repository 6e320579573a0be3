// Plays the module that makes the preview picture of a drawing that is about to be written.
#include "companion/dialogs/DialogRow.h"
#include "graphics/bitmap/StreamBitmap.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/images/Bitmaps.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kWidth = 160, kHeight = 120;
constexpr uint16_t kBitsWithoutAlpha = 24;

ErrorStatus makePreview(xodbMakeDrawingPreviewParams& record) {
    if (!record.database)
        return ErrorStatus::NoDatabase;
    // The current space is either model space or a sheet, and the picture shows that one alone. A
    // missing database or a space that does not open returns its status before the stored preview
    // is touched.
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(record.database));
    if (!space)
        return space.status();
    ZelStreamBitmap stream(record.database, kWidth, kHeight);
    stream.beginFromView();
    stream.streamBlockRecord(space.get());
    // The flush comes before the bitmap is read, so that all that was streamed is in it.
    stream.flush();
    record.database->fileProperties().preview = Zelu::bitmapToDib(stream.bitmapHandle(), 0, kBitsWithoutAlpha);
    record.database->keepStoredPreview();
    return ErrorStatus::Ok;
}

const ZelDialogRow kPreview(L"xodbMakeDrawingPreview", &makePreview);

}  // namespace

/*
 * Derives export options from the state of the drawing and the target version. The order in
 * setUpOptions matters, because the choice of separate viewport blocks reads the space and the
 * short names set just before it.
 */
#include "export/ExportOptions.h"

#include "export/ExportSettings.h"
#include "export/pass/ViewportBlocks.h"
#include "export/pass/Xrefs.h"
#include "host/db/objects/Layout.h"

namespace {

constexpr int kFirstVersionWithLongNames = 23;
constexpr int32_t kShortNameLength = 20;

bool hasFloatingViewports(XoDbDatabase& database) {
    // A failure to collect the viewports counts as having no floating ones.
    XoDbObjectIdArray overall, floating;
    return ZelExport::collectLayoutViewports(overall, floating, database) == Volo::ErrorStatus::Ok &&
           !floating.isEmpty();
}

}  // namespace

int32_t ZelExport::spaceMode(const XoDbDatabase* database) {
    if (!database)
        return kNoDatabase;
    // Must come first: comparing viewports tells paper from model only while a layout is shown.
    if (database->header().integer(XoDbSetting::TileMode) != 0)
        return kModelWithTiles;
    return xodbGetCurUserViewportId(database) == paperSpaceViewportId(database) ? kPaperSpace : kModelThroughViewport;
}

void ZelExport::setUpOptions(Options& options, XoDbDatabase& database, int version) {
    options.hasResolvedXrefs = hasResolvedXrefs(database);
    options.space = spaceMode(&database);
    // Version 21 gives short names and 23 does not. Short names also rule out viewport blocks, and
    // then the layouts aren't searched at all.
    options.shortNames = version < kFirstVersionWithLongNames;
    options.floatingViewports =
        !options.shortNames && options.space != kModelWithTiles && hasFloatingViewports(database);
    options.maintain = ZelExportSettings::load().maintain;
    options.notMaintain = !options.maintain;
    options.nameLength = kShortNameLength;
    options.verbose = false;
}

// The commands for grids that are made of linework.
#include "base/layout/LayoutGrid2d.h"
#include "host/db/Database.h"
#include "layout/LayoutPrompts.h"
#include "layout/grids/GridCommands.h"
#include "layout/grids/GridTexts.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "ui/prompts/subentities/PrSubentity.h"
#include "ui/prompts/utilities/ConvertLinework.h"
#include "util/documents/PreparedChanges.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;
using namespace ZelLayout;
using namespace ZelGridText;

namespace {

// Takes ownership of the grid. InvalidInput is not reported, because it is also returned if the user cancels.
void addLinework(ZelDbLayoutGrid2d* grid) {
    XoDbObjectId id;
    if (const ErrorStatus status = Zelu::convertSelectedEntities(grid, id); status != ErrorStatus::InvalidInput)
        zelBaseReportStatus(status);
}

bool isCustom(const ZelDbLayoutGrid2d& grid) {
    if (grid.shape() != ZelGridShape::Custom)
        zelPrintFailure(kNotCustom);
    return grid.shape() == ZelGridShape::Custom;
}

}  // namespace

void ZelUiCmdLayoutGrid2d::customGridAdd() {
    const ZelPreparedChanges preparations(xodbWorkingDatabase());
    auto grid = std::make_unique<ZelDbLayoutGrid2d>();
    grid->initFromDatabase(xodbWorkingDatabase());
    grid->setShape(ZelGridShape::Custom);
    if (!propertiesPaletteRequest5(grid.get()))
        return;
    grid->setCoordinateSystem(XoGeMatrix3d());  // the linework alone decides where the grid lies
    addLinework(grid.release());
}

void ZelUiCmdLayoutGrid2d::customGridAddLines() {
    const XoDbObjectId id = selectObject(kSelectCustomGrid, ZelDbLayoutGrid2d::desc(), LockedLayers::Refused);
    if (id.isNull())
        return zelPrint(ZelSharedText::kNothingSelected);
    if (ZelObjExPtr<ZelDbLayoutGrid2d> grid(id, XoDb::OpenMode::ForRead); grid && isCustom(*grid))
        addLinework(grid.detach());
}

void ZelUiCmdLayoutGrid2d::customGridRemoveLines() {
    ZelUiPrSubentity prompt(zelText(kPickCustomLines));
    prompt.addAllowedClass(ZelDbLayoutGrid2d::desc());
    prompt.setMultiplePicks(true);
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return;
    if (prompt.markerCount() == 0)
        return zelPrint(ZelSharedText::kNothingSelected);
    changeEach<ZelDbLayoutGrid2d>({prompt.firstSelectedId()}, [&](ZelDbLayoutGrid2d& grid) {
        if (!isCustom(grid))
            return ErrorStatus::Ok;
        for (const int64_t marker : prompt.translatedMarkers())
            grid.removeCustomLine(marker);  // a marker that names no line, such as a warning symbol, is ignored
        return grid.customLines().empty() ? grid.erase() : ErrorStatus::Ok;
    });
}

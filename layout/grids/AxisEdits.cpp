#include "layout/grids/AxisEdits.h"

#include "base/anchors/CellAnchor.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

int32_t shapeOf(const ZelDbEntity& grid) {
    if (const auto* const flat = xoCast<ZelDbLayoutGrid2d>(&grid))
        return static_cast<int32_t>(flat->shape());
    const auto* const volume = xoCast<ZelDbLayoutGrid3d>(&grid);
    return volume ? volume->shape() : -1;
}

template <class Change>
void changeGrids(const XoDbObjectIdArray& grids, const Change& change) {
    ZelLayout::changeEach<ZelDbEntity>(grids, [&](ZelDbEntity& entity) {
        auto* const grid = dynamic_cast<ZelLayoutGrid*>(&entity);
        return grid ? change(*grid) : ErrorStatus::WrongClass;
    });
}

// Returns whether an object is anchored to a node on the line or to a cell that begins there.
bool carriesObjects(const ZelLayoutGrid& grid, ZelGridAxis axis, int32_t line) {
    const auto& entity = dynamic_cast<const ZelDbEntity&>(grid);
    ZelRelations related;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(entity.database()))
        graph->relatedTo(entity.id(), related);
    return std::any_of(related.begin(), related.end(), [&](const ZelRelation& relation) {
        const XoDbOpened<ZelDbAnchorableEntity> object(relation.id);
        if (!object || relation.kind != ZelRelationKind::AnchorHost)
            return false;
        const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*object);
        if (!anchor || anchor->hostId() != entity.id())
            return false;
        const bool isInCell = anchor->isKindOf(ZelDbCellAnchor::desc());
        const auto at = (isInCell ? grid.cellPlaces() : grid.nodePlaces()).find(anchor->hostIndex());
        return at && (*at)[axis] == line;
    });
}

// The undo step that last added lines, and the axis and the grids that got them.
struct Addition {
    uint32_t step = 0;
    ZelGridAxis axis = kZelAxisX;
    XoDbObjectIdArray grids{};

    bool isLastChange(const ZelDbEntity& grid, ZelGridAxis itsAxis) const {
        return step != 0 && step == grid.database()->journal()->lastStep() && axis == itsAxis &&
               std::find(grids.begin(), grids.end(), grid.id()) != grids.end();
    }
};
Addition lastAddition;

// Whether the line lies on its other neighbour than this one.
bool isOnAnotherLine(const ZelLayoutAxis& axis, int32_t line, int32_t neighbour) {
    const int32_t other = 2 * line - neighbour;
    if (other < 0 || other >= axis.lineCount())
        return false;
    const std::vector<double>& lines = axis.lines();
    return std::abs(lines[static_cast<size_t>(other)] - lines[static_cast<size_t>(line)]) <= ZelGe::smallLength;
}

// Users move a line by adding one beside it and removing the old one next. What is anchored to the old line then has to
// move to the new one, unless that has objects of its own or lies on a third line.
ErrorStatus removeOrMoveLine(const ZelLayoutGrid& grid, ZelGridAxis which, double offset, ZelLayoutAxis& axis) {
    const auto& entity = dynamic_cast<const ZelDbEntity&>(grid);
    const int32_t removed = axis.nearestLine(offset), added = axis.lastAddedLine();
    const bool isMoved = lastAddition.isLastChange(entity, which) && removed >= 0 && added >= 0 &&
                         std::abs(removed - added) == 1 && !isOnAnotherLine(axis, added, removed);
    if (isMoved && !carriesObjects(grid, which, added))
        axis.exchangeKeys(removed, added);
    return axis.removeLine(offset);
}

ErrorStatus applyLayout(const ZelLayout::AxisLayout& layout, ZelLayoutAxis& axis) {
    axis.setMode(layout.mode);
    ErrorStatus status = axis.setStartOffset(layout.startOffset.value_or(axis.startOffset()));
    if (status == ErrorStatus::Ok)
        status = axis.setEndOffset(layout.endOffset.value_or(axis.endOffset()));
    return status == ErrorStatus::Ok ? axis.setBaySize(layout.baySize.value_or(axis.baySize())) : status;
}

}  // namespace

std::optional<ZelLayout::FirstGrid> ZelLayout::firstGridOf(const XoDbObjectIdArray& grids) {
    if (grids.isEmpty())
        return std::nullopt;
    const XoDbOpened<ZelDbEntity> grid(grids.front());
    zelBaseReportStatus(grid.status());
    if (!grid)
        return std::nullopt;
    return FirstGrid{shapeOf(*grid), grids.length() == 1 ? RubberBand(grid->location()) : std::nullopt};
}

bool ZelLayout::haveOneGridShape(const XoDbObjectIdArray& grids, int32_t message) {
    std::optional<int32_t> common;
    bool areAlike = true;
    for (const XoDbObjectId id : grids)
        if (const XoDbOpened<ZelDbEntity> grid(id); grid) {
            areAlike = areAlike && common.value_or(shapeOf(*grid)) == shapeOf(*grid);
            common = shapeOf(*grid);
        }
    if (!areAlike)
        Zel::showFailure(kZelCoreName, message);
    return areAlike;
}

void ZelLayout::editLines(const XoDbObjectIdArray& grids, ZelGridAxis axis, LineEdit edit, double offset,
                          int32_t skippedMessage) {
    int skipped = 0;
    Addition addition{.axis = axis};
    changeGrids(grids, [&](ZelLayoutGrid& grid) {
        if (grid.axis(axis).mode() == ZelLayoutMode::Repeat) {
            ++skipped;
            return ErrorStatus::Ok;
        }
        const ErrorStatus status = grid.changeAxis(axis, [&](ZelLayoutAxis& changed) {
            return edit == LineEdit::Add ? changed.addLine(offset) : removeOrMoveLine(grid, axis, offset, changed);
        });
        if (edit == LineEdit::Add && status == ErrorStatus::Ok) {
            const auto& entity = dynamic_cast<const ZelDbEntity&>(grid);
            addition.step = entity.database()->journal()->openStep();
            addition.grids.append(entity.id());
        }
        return status;
    });
    if (edit == LineEdit::Add)
        lastAddition = std::move(addition);
    zelPrintSkipped(skippedMessage, skipped, grids.length());
}

void ZelLayout::setAxisLayout(const XoDbObjectIdArray& grids, ZelGridAxis axis, const AxisLayout& layout) {
    changeGrids(grids, [&](ZelLayoutGrid& grid) {
        return grid.changeAxis(axis, [&](ZelLayoutAxis& changed) { return applyLayout(layout, changed); });
    });
}

void ZelLayout::setExtents(const XoDbObjectIdArray& grids, const std::vector<double>& extents) {
    changeGrids(grids, [&](ZelLayoutGrid& grid) {
        ZelLayoutAxes axes = grid.axes();
        for (size_t i = 0; i < axes.size(); ++i)
            if (const ErrorStatus status = axes[i].setExtent(extents[i]); status != ErrorStatus::Ok)
                return status;
        return grid.setAxes(std::move(axes));
    });
}

ZelLayoutAxis ZelLayout::evenBays(double extent, int32_t count) {
    ZelLayoutAxis axis(extent);
    axis.divideIntoBays(count);
    return axis;
}

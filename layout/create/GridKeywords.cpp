// The keywords of the grid jig. Each returns to the drag in which it was typed.
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "layout/LayoutPrompts.h"
#include "layout/create/CreateTexts.h"
#include "layout/create/PromptGridCreate.h"
#include "ui/prompts/KeywordChoice.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelLayout;
using namespace ZelGridCreateText;

namespace {

// Returns the source's mode, bay size and lines within the extent and offsets of `axis`.
ZelLayoutAxis withLayoutOf(const ZelLayoutAxis& source, const ZelLayoutAxis& axis) {
    ZelLayoutAxis matched = source;
    matched.setExtent(axis.extent());
    matched.setStartOffset(axis.startOffset());
    matched.setEndOffset(axis.endOffset());
    return matched;
}

}  // namespace

void ZelUiPromptGridCreate::setKeywords(std::vector<JigKeyword> rows) {
    m_keywordRows = std::move(rows);
    // Both lists keep the same order, so an index found in `m_keywords` also picks the row whose
    // action runs.
    m_keywords = Zelu::keywordsOf(m_keywordRows, &JigKeyword::keyword);
}

// The drag loop calls this after dropSample and with the snapshot cleared, so what the keyword
// changes becomes part of the next snapshot. Reading back first gives the prompts and toggles
// current values to start from.
void ZelUiPromptGridCreate::onKeyword(int32_t number) {
    readBackFromObject();
    if (int index = 0; m_keywords.findEnabled(number, index))
        m_keywordRows[static_cast<size_t>(index)].run();
}

// --- Typed values ---

void ZelUiPromptGridCreate::takeTypedValue(ZelGridAxis axis, const ZelLayoutGrid::AxisChange& change) {
    if (const ErrorStatus status = grid().changeAxis(axis, change); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    endSizingOnScreen();
}

void ZelUiPromptGridCreate::endSizingOnScreen() {
    m_setOnScreen.set(false);
    confirmManyBays();
    reportChange();
}

void ZelUiPromptGridCreate::promptExtent(ZelGridAxis axis, int32_t message) {
    if (const std::optional<double> extent = askSize(message, grid().axis(axis).extent()))
        takeTypedValue(axis, [&](ZelLayoutAxis& changed) { return changed.setExtent(*extent); });
}

void ZelUiPromptGridCreate::promptBaySize(ZelGridAxis axis, int32_t message) {
    if (const std::optional<double> size = askSize(message, grid().axis(axis).baySize()))
        takeTypedValue(axis, [&](ZelLayoutAxis& changed) { return changed.repeatBays(*size); });
}

void ZelUiPromptGridCreate::promptBayCount(ZelGridAxis axis, int32_t message) {
    if (const std::optional<int32_t> count = askCount(message, grid().axis(axis).bayCount()))
        takeTypedValue(axis, [&](ZelLayoutAxis& changed) { return changed.divideIntoBays(*count); });
}

void ZelUiPromptGridCreate::promptDragPerformance() {
    m_dragLimit = askCount(kAskDragLimit, m_dragLimit).value_or(m_dragLimit);
}

// --- Switches ---

void ZelUiPromptGridCreate::toggleDivide(ZelGridAxis axis) {
    // The count comes from `m_values`, which remembers the last even division. An axis of 6 bays
    // that is switched to repeating and back is divided into 6 again, however many bays it had in
    // between.
    const ErrorStatus status = grid().changeAxis(axis, [&](ZelLayoutAxis& changed) {
        return isByCount(axis) ? changed.repeatBays(changed.baySize())
                               : changed.divideIntoBays(m_values[axis].bayCount);
    });
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // OnChanged detects a new layout only against a snapshot, and there is none while a keyword
    // runs, so the check is requested here.
    m_mustConfirmBays = true;
    reportChange(m_kind.xDivisionProperty + static_cast<int32_t>(axis));
}

void ZelUiPromptGridCreate::sizeByKeyboard() {
    if (m_setOnScreen.isOn())
        endSizingOnScreen();
}

// --- Other grids ---

void ZelUiPromptGridCreate::matchProperties(XoDbObjectId sourceId, int32_t message,
                                            std::span<const Zelu::KeywordRow> rows) {
    const std::optional<int> answer = Zelu::askChoice(message, rows, /*byDefault=*/static_cast<int>(rows.size()) - 1);
    if (!answer)
        return;
    const auto picked = static_cast<size_t>(*answer);

    XoDbOpened<ZelDbEntity> opened(sourceId);
    if (!opened)
        return zelBaseReportStatus(opened.status());
    const ZelLayoutAxes source = dynamic_cast<const ZelLayoutGrid&>(*opened).axes();
    opened.close();

    ZelLayoutAxes axes = grid().axes();
    const bool matchesAll = picked == rows.size() - 1;
    // With two axes the rows are 0 and 1 for the extents, 2 and 3 for the layouts, and 4 for
    // everything, so row 3 changes the layout of axis 1. The extent is copied first because
    // withLayoutOf keeps the extent it finds in `axes[i]`.
    for (size_t i = 0; i < axes.size(); ++i) {
        if (matchesAll || picked == i)
            axes[i].setExtent(source[i].extent());
        if (matchesAll || picked == axes.size() + i)
            axes[i] = withLayoutOf(source[i], axes[i]);
    }
    zelBaseReportStatus(grid().setAxes(std::move(axes)));
    reportChange();
    // Otherwise the sizing drags that follow would overwrite the matched sizes.
    sizeByKeyboard();
}

void ZelUiPromptGridCreate::undoLastGrid() {
    // `m_placed` must not be empty, which canUndo tests. The jig takes over the state of the last
    // copy before erasing it, so the user can adjust the grid and place it again.
    const XoDbOpened<ZelDbEntity> last(m_placed.back(), XoDb::OpenMode::ForWrite);
    ErrorStatus status = last ? gridEntity().copyFrom(last.get()) : last.status();
    if (status == ErrorStatus::Ok)
        status = last->erase();
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // Reached only after a successful erase, so after a failure the same grid can be undone again.
    m_placed.pop_back();
    m_showsOutline = m_mustConfirmBays = false;
    reportChange();
}

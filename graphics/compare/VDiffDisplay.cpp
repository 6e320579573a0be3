// Shows the result of comparing two trees as transient graphics.
#include <cwctype>

#include "base/display/StreamXoGi.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/CompareTexts.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualCompareDrawable.h"
#include "host/db/Database.h"
#include "host/gi/TransientManager.h"
#include "host/gs/ViewState.h"
#include "system/process/Memory.h"
#include "ui/prompts/PromptValues.h"
#include "util/text/CoreTexts.h"

using Tree = ZelVDiffSpatialTree;
namespace Text = ZelCompareText;

namespace {

constexpr int kTransientMode = 4, kTransientSubMode = 0;
constexpr int kGrayIndex = 253;

std::map<uint8_t, std::unique_ptr<ZelVisualCompareDrawable>> shownDrawables;  // By flag value.

void showRemoved(const Tree& tree) {
    tree.showUnchanged();
    tree.showNewAsUnchanged();
    tree.showOld();
}

void showAdded(const Tree& tree) {
    tree.showUnchanged();
    tree.showNew();
}

constexpr struct {
    int32_t keyword;
    void (*show)(const Tree&);
} kViews[] = {
    {Text::kRemoved, &showRemoved},
    {Text::kAdded, &showAdded},
    {Text::kUnchanged, [](const Tree& tree) { tree.showUnchanged(); }},
    {Text::kEverything, [](const Tree& tree) { tree.showAll(); }},
};

}  // namespace

void ZelVisualCompareDrawable::addLine(const XoGePoint3d& start, const XoGePoint3d& end) {
    constexpr size_t kPortion = 1 << 16;  // Memory is asked for in portions of so many corners, but not for the first.
    if (m_corners.size() >= kPortion && m_corners.size() % kPortion < 2)  // A line adds one or two.
        xoRequireMemory(kPortion * sizeof(XoGePoint3d));
    const bool isFirst = m_corners.empty();
    const bool goesOn = !isFirst && m_corners.back().isEqualTo(start);
    const bool goesOnReversed = !isFirst && !goesOn && m_corners.back().isEqualTo(end);
    if (!goesOn && !goesOnReversed) {
        m_firstCorners.push_back(m_corners.size());
        m_corners.push_back(start);
    }
    m_corners.push_back(goesOnReversed ? start : end);
}

void ZelVisualCompareDrawable::subViewportDraw(XoGiViewportDraw* context) {
    constexpr size_t kBytesPerPolyline = 600;  // On the screen.
    xoRequireMemory(m_firstCorners.size() * kBytesPerPolyline + m_corners.size() * 2 * sizeof(XoGePoint3d));
    ZelStreamXoGi stream(xodbWorkingDatabase(), context);
    stream.pushColor(color);
    std::vector<XoGePoint3d> thereAndBack;
    for (size_t i = 0; i < m_firstCorners.size(); ++i) {
        const auto first = m_corners.begin() + static_cast<ptrdiff_t>(m_firstCorners[i]);
        const auto last = i + 1 < m_firstCorners.size()
                              ? m_corners.begin() + static_cast<ptrdiff_t>(m_firstCorners[i + 1])
                              : m_corners.end();
        thereAndBack.assign(first, last);
        thereAndBack.insert(thereAndBack.end(), std::next(std::reverse_iterator(last)), std::reverse_iterator(first));
        stream.drawPolyline(thereAndBack.data(), static_cast<int>(thereAndBack.size()));
    }
    for (const XoGeLineSeg3d& segment : segments)
        stream.drawCurve(segment);
    for (const XoGeCircArc3d& arc : arcs)
        stream.drawCurve(arc);
}

// --- The shown drawables ---

bool Tree::showDrawable(uint8_t flag, std::unique_ptr<ZelVisualCompareDrawable> drawable) {
    if (!drawable)
        return false;
    eraseDrawable(flag);
    XoGiDrawable* const shown = (shownDrawables[flag] = std::move(drawable)).get();
    XoArray<int> viewports;
    if (const int number = XoGsViewState::current().viewportNumber; number != 0)
        viewports.append(number);
    XoGiTransientManager* const manager = xogiGetTransientManager();
    return manager && manager->addUnchanging(shown, kTransientMode, kTransientSubMode, viewports);
}

void Tree::eraseDrawable(uint8_t flag) {
    const auto entry = shownDrawables.extract(flag);
    if (XoGiTransientManager* manager = xogiGetTransientManager(); entry && manager)
        manager->erase(entry.mapped().get(), {});
}

void Tree::eraseAllDrawables() {
    while (!shownDrawables.empty())
        eraseDrawable(shownDrawables.begin()->first);
}

// Each curve is drawn from both of its ends.
void Tree::showFlagged(uint8_t flag, const XoCmColor& color) const {
    auto drawable = std::make_unique<ZelVisualCompareDrawable>();
    drawable->color = color;
    for (const auto& [end, isRemoved, hasFlags, flags] : m_slots) {
        if (!hasFlags || flags != flag || end.id == 0)
            continue;
        if (end.isArc && end.data && end.data->arcData)
            drawable->arcs.push_back(end.data->arcData->toCircArc());
        else if (!end.isArc && end.partner && (end.id < end.partner->id || differenceFlags(end.partner->id) != flag))
            drawable->addLine(end.point, end.partner->point);
    }
    showDrawable(flag, std::move(drawable));
}

void Tree::showUnchanged() const {
    showFlagged(kInBoth, ZelVisualCompare::unchangedColor());
}

void Tree::showOld() const {
    showFlagged(kOnlyHere, ZelVisualCompare::oldColor());
}

void Tree::showNew() const {
    showFlagged(kOnlyInOther, ZelVisualCompare::newColor());
}

void Tree::showNewAsUnchanged() const {
    showFlagged(kOnlyInOther, ZelVisualCompare::unchangedColor());
}

void Tree::showAll() const {
    showUnchanged();
    showOld();
    showNew();
}

// --- The review prompt ---

ZelRmCString Tree::colorDisplayName(const XoCmColor& color) {
    if (color.colorIndex() == kGrayIndex)
        return zelText(Text::kGray);
    const std::wstring nameOfIndex = XoCmColor::ofIndex(color.colorIndex()).colorNameForDisplay();
    const bool hasName = !nameOfIndex.empty() && !std::iswdigit(static_cast<wint_t>(nameOfIndex.front()));
    return ZelRmCString(hasName ? nameOfIndex : color.colorNameForDisplay());
}

ZelRmCString Tree::reviewKeywords() {
    return ZelRmCString(xoFormat(L"[%s(%s)/%s(%s)/%s(%s)/%s]", zelText(Text::kRemoved),
                                 colorDisplayName(ZelVisualCompare::oldColor()), zelText(Text::kAdded),
                                 colorDisplayName(ZelVisualCompare::newColor()), zelText(Text::kUnchanged),
                                 colorDisplayName(ZelVisualCompare::unchangedColor()), zelText(Text::kEverything)));
}

bool Tree::reviewDifferences() const {
    ZelUiPromptKeyWordDef prompt(reviewKeywords(), zelText(Text::kReviewKeywords), zelText(Text::kExit));
    showAll();
    while (prompt.go() == PromptResult::Value) {
        const auto* const view = std::find_if(std::begin(kViews), std::end(kViews), [&](const auto& row) {
            return prompt.isKeyWordPicked(zelText(row.keyword).c_str());
        });
        if (view == std::end(kViews))
            return true;
        eraseAllDrawables();
        view->show(*this);
    }
    return false;
}

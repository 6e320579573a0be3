/*
 * Puts the result of a compare on the screen as transient graphics. An implementation of
 * showFlagged passes a drawable with the curves of one flag value to showDrawable, which stores it
 * in a map shared by the whole module. reviewDifferences first shows the full result, then clears
 * the map and shows another view for each keyword the user picks. The map owns the drawables,
 * while the transient manager gets plain pointers, so a drawable must be erased there before it is
 * destroyed.
 */
#include "graphics/compare/VDiffDisplay.h"

#include <cwctype>
#include <map>

#include "base/display/StreamXoGi.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/CompareTexts.h"
#include "graphics/compare/VisualCompareDrawable.h"
#include "host/db/Database.h"
#include "host/gi/TransientManager.h"
#include "host/gs/ViewState.h"
#include "system/process/Memory.h"
#include "ui/prompts/PromptValues.h"
#include "util/text/CoreTexts.h"

using Display = ZelVDiffDisplay;
namespace Text = ZelCompareText;

namespace {

constexpr int kTransientMode = 4, kTransientSubMode = 0;
constexpr int kGrayIndex = 253;

std::map<uint8_t, std::unique_ptr<ZelVisualCompareDrawable>> shownDrawables;  // By flag value.

// The new curves take the unchanged colour here, so that the old ones alone stand out.
void showRemoved(const Display& result) {
    result.showUnchanged();
    result.showNewAsUnchanged();
    result.showOld();
}

void showAdded(const Display& result) {
    result.showUnchanged();
    result.showNew();
}

constexpr struct {
    int32_t keyword;
    void (*show)(const Display&);
} kViews[] = {
    {Text::kRemoved, &showRemoved},
    {Text::kAdded, &showAdded},
    {Text::kUnchanged, [](const Display& result) { result.showUnchanged(); }},
    {Text::kEverything, [](const Display& result) { result.showAll(); }},
};

}  // namespace

// Chains lines into polylines by comparing a line with the last corner alone. Lines A-B, B-C and
// D-C become one polyline A, B, C, D, because the third one is taken backwards. A line that
// touches neither way starts a new polyline, whose first index goes into m_firstCorners.
void ZelVisualCompareDrawable::addLine(const XoGePoint3d& start, const XoGePoint3d& end) {
    constexpr size_t kPortion = 1 << 16;  // Memory is asked for in portions of so many corners, but not for the first.
    // As a line may add two corners, the count can step over an exact multiple, say from 65535 to
    // 65537. A remainder of 1 therefore has to count as well.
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
    // The corners count twice because the path below runs there and back.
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
        // The way back skips the last corner, which is already there: A, B, C becomes A, B, C, B,
        // A.
        thereAndBack.insert(thereAndBack.end(), std::next(std::reverse_iterator(last)), std::reverse_iterator(first));
        stream.drawPolyline(thereAndBack.data(), static_cast<int>(thereAndBack.size()));
    }
    for (const XoGeLineSeg3d& segment : segments)
        stream.drawCurve(segment);
    for (const XoGeCircArc3d& arc : arcs)
        stream.drawCurve(arc);
}

// --- The shown drawables ---

bool Display::showDrawable(uint8_t flag, std::unique_ptr<ZelVisualCompareDrawable> drawable) {
    if (!drawable)
        return false;
    // Must come before the new drawable is stored. The assignment to the map destroys the old one,
    // to which the transient manager would otherwise still point.
    eraseDrawable(flag);
    XoGiDrawable* const shown = (shownDrawables[flag] = std::move(drawable)).get();
    XoArray<int> viewports;
    if (const int number = XoGsViewState::current().viewportNumber; number != 0)
        viewports.append(number);
    XoGiTransientManager* const manager = xogiGetTransientManager();
    return manager && manager->addUnchanging(shown, kTransientMode, kTransientSubMode, viewports);
}

void Display::eraseDrawable(uint8_t flag) {
    // The extracted entry keeps the drawable alive until the function ends, so the manager still
    // gets a valid pointer. For a flag without a drawable the entry is empty and nothing happens.
    const auto entry = shownDrawables.extract(flag);
    if (XoGiTransientManager* manager = xogiGetTransientManager(); entry && manager)
        manager->erase(entry.mapped().get(), {});
}

void Display::eraseAllDrawables() {
    while (!shownDrawables.empty())
        eraseDrawable(shownDrawables.begin()->first);
}

void Display::showUnchanged() const {
    showFlagged(kInBoth, ZelVisualCompare::unchangedColor());
}

void Display::showOld() const {
    showFlagged(kOnlyHere, ZelVisualCompare::oldColor());
}

void Display::showNew() const {
    showFlagged(kOnlyInOther, ZelVisualCompare::newColor());
}

// Uses the same flag value as showNew, so whichever of the two is called later replaces the
// drawable of the other.
void Display::showNewAsUnchanged() const {
    showFlagged(kOnlyInOther, ZelVisualCompare::unchangedColor());
}

void Display::showAll() const {
    showUnchanged();
    showOld();
    showNew();
}

// --- The review prompt ---

ZelRmCString Display::colorDisplayName(const XoCmColor& color) {
    if (color.colorIndex() == kGrayIndex)
        return zelText(Text::kGray);
    const std::wstring nameOfIndex = XoCmColor::ofIndex(color.colorIndex()).colorNameForDisplay();
    // An index whose display name is empty or starts with a digit has no real name, so the
    // colour's own name is used instead.
    const bool hasName = !nameOfIndex.empty() && !std::iswdigit(static_cast<wint_t>(nameOfIndex.front()));
    return ZelRmCString(hasName ? nameOfIndex : color.colorNameForDisplay());
}

ZelRmCString Display::reviewKeywords() {
    return ZelRmCString(xoFormat(L"[%s(%s)/%s(%s)/%s(%s)/%s]", zelText(Text::kRemoved),
                                 colorDisplayName(ZelVisualCompare::oldColor()), zelText(Text::kAdded),
                                 colorDisplayName(ZelVisualCompare::newColor()), zelText(Text::kUnchanged),
                                 colorDisplayName(ZelVisualCompare::unchangedColor()), zelText(Text::kEverything)));
}

bool Display::reviewDifferences() const {
    ZelUiPromptKeyWordDef prompt(reviewKeywords(), zelText(Text::kReviewKeywords), zelText(Text::kExit));
    showAll();
    while (prompt.go() == PromptResult::Value) {
        const auto* const view = std::find_if(std::begin(kViews), std::end(kViews), [&](const auto& row) {
            return prompt.isKeyWordPicked(zelText(row.keyword).c_str());
        });
        // A picked keyword without a row in kViews ends the review.
        if (view == std::end(kViews))
            return true;
        // The views use different sets of flags. Without this, going from everything to unchanged
        // would leave the old and new curves on the screen.
        eraseAllDrawables();
        view->show(*this);
    }
    return false;
}

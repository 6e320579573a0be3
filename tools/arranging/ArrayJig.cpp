#include "tools/arranging/ArrayJig.h"

#include "system/text/Format.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/picking/PreviewStream.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "util/ClassAnnouncement.h"
#include "util/monitors/PointMonitorLink.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelArrayMonitor, XoEdInputPointMonitor, nullptr)

using namespace ZelDrafting;

namespace {

constexpr int32_t kMostCopies = std::numeric_limits<int32_t>::max() - 1;  // The number of items is one more.
constexpr int32_t kMostPreviewed = 1000;
constexpr double kRoundingShare = 1e-9;  // Of a step: a cursor exactly on a copy includes that copy.

// The drag returns the number of the typed keyword.
enum KeywordNumber : int32_t { kOffset = 1, kClear, kPick, kEnter };

constexpr Zelu::KeywordRow kKeywords[] = {
    {L"Offset", Keyword::kOffset}, {L"Clear", Keyword::kClear}, {L"Pick", Keyword::kPick}, {L"Enter", Keyword::kEnter}};

// Draws each distinct edge of a box along the world axes once, so a flat box is a rectangle or a single line.
void drawBox(ZelStreamVolo& stream, const XoGePoint3d& corner, const XoGeVector3d& size) {
    const XoGeVector3d edges[] = {{size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.z}};
    for (int i = 0; i < 3; ++i) {
        if (edges[i].isZeroLength())
            continue;
        std::vector<XoGePoint3d> starts{corner};
        for (const XoGeVector3d& across : {edges[(i + 1) % 3], edges[(i + 2) % 3]})
            for (size_t k = across.isZeroLength() ? 0 : starts.size(); k > 0; --k)
                starts.push_back(starts[k - 1] + across);
        for (const XoGePoint3d& start : starts)
            stream.drawLineSegment(start, start + edges[i]);
    }
}

void drawCopies(ZelStreamVolo& stream, const ZelArrayLayout& layout) {
    XoGeMatrix3d frame;
    frame.setCoordSystem({}, layout.arrayDirection, layout.lineDirection,
                         layout.arrayDirection.crossProduct(layout.lineDirection));
    XoGePoint3d corner = layout.basePoint + frame * layout.minCorner;
    XoGeVector3d size = frame * (layout.maxCorner - layout.minCorner);
    // A view along a world axis needs only one face of the box.
    const XoGeVector3d view = stream.viewDirection();
    if (view.isParallelTo(XoGeVector3d::kZAxis))
        size.z = 0;
    else if (view.isParallelTo(XoGeVector3d::kYAxis))
        size.y = 0;
    else if (view.isParallelTo(XoGeVector3d::kXAxis))
        corner.x += std::exchange(size.x, 0);
    for (int32_t copy = 1; copy <= std::min(layout.count, kMostPreviewed); ++copy)
        drawBox(stream, corner + layout.offsetOf(copy), size);
}

}  // namespace

void ZelArrayLayout::reachTo(const XoGePoint3d& cursor) {
    const double distance = (cursor - basePoint).dotProduct(arrayDirection);
    cursorOnLeft = distance >= 0;
    const double steps = step() > XoGeContext::gTol.equalPoint ? std::abs(distance) / step() + kRoundingShare : 1;
    count = static_cast<int32_t>(std::clamp<double>(steps, 1, kMostCopies));
}

Volo::ErrorStatus ZelArrayMonitor::monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) {
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    m_layout.reachTo(input.rawPoint());
    ZelPreviewStream stream(input.drawContext());
    drawCopies(stream, m_layout);
    result.setAdditionalTooltipString(xoFormat(zelText(ArrayItems), m_layout.count + 1));
    return Volo::ErrorStatus::Ok;
}

ZelArrayJig::ZelArrayJig(const XoDbEntity& referenceLine, const ZelArrayLayout& layout)
    : ZelDimensionJig(referenceLine, layout.basePoint, layout.basePoint + layout.arrayDirection), m_layout(layout) {
    letUserTypeDimension();
}

ZelArrayJig::Result ZelArrayJig::run() {
    const ZelKeywordArray keywords = Zelu::keywordsOf(kKeywords);
    setKeywordList(keywords.initGetString().c_str());
    const std::wstring message = xoFormat(zelText(ArrayDrag), keywords.displayList());
    for (;;) {
        const int32_t answer = dragOnce(message);
        if (answer == kCancel || (answer == kPick && !askSpacing()))
            return Result::Cancelled;
        if (answer == kEnter)
            return askCount() ? Result::Done : Result::Cancelled;
        if (answer == kOffset || answer == kClear)
            m_layout.measureToEdge = answer == kOffset;
        else if (answer != kPick && !m_isValueTyped)
            return Result::Done;
    }
}

int32_t ZelArrayJig::dragOnce(const std::wstring& message) {
    m_isValueTyped = false;
    m_layout.count = 0;
    updateDimension();
    ZelArrayMonitor monitor(m_layout);
    const ZelPointMonitorLink link(monitor);
    return dragWithPrompt(message);
}

bool ZelArrayJig::askSpacing() {
    ZelUiPrDistDef prompt(zelText(ArraySpacing), {}, PromptMode::Positive, m_layout.spacing, L"");
    if (prompt.go() != PromptResult::Value)
        return false;
    m_layout.spacing = prompt.value();
    return true;
}

bool ZelArrayJig::askCount() {
    ZelUiPrIntDef prompt(zelText(ArrayCount), {}, PromptMode::Positive, m_layout.count + 1);
    if (prompt.go() != PromptResult::Value)
        return false;
    m_layout.count = prompt.value() - 1;
    return true;
}

int32_t ZelArrayJig::sampler() {
    XoGePoint3d cursor;
    const int32_t status = acquirePoint(cursor, m_layout.basePoint);
    if (status == kNormal)
        updateDimension();
    return status;
}

Volo::ErrorStatus ZelArrayJig::setDimValue(const XoEdDimData*, double value) {
    m_layout.spacing = value;
    m_isValueTyped = true;
    return Volo::ErrorStatus::Ok;
}

void ZelArrayJig::updateDimension() {
    const XoGeVector3d direction = m_layout.cursorDirection();
    const double edge = m_layout.cursorOnLeft ? m_layout.minCorner.x : m_layout.maxCorner.x;
    const XoGePoint3d near = m_layout.basePoint + direction * (m_layout.measureToEdge ? 0 : edge);
    const XoGePoint3d far = near + direction * m_layout.spacing;
    if (m_layout.cursorOnLeft)
        placeDimension(far, near, direction);
    else
        placeDimension(near, far, direction);
}

/*
 * Adapts the shared grid prompting of the base class to grid volumes, which are sized along three
 * axes. The constructor names the entity class, properties and drag limit, and links each keyword
 * to an inherited prompt. The overrides then tell the base class which sizes are dragged, what
 * each drag asks and which settings are exchanged. The axis order X, Y, Z is shared by m_values
 * and the settings table, so one index serves both.
 */
#include "layout/create/PromptLayoutGrid3dCreate.h"

#include "base/layout/GridWrappers.h"
#include "base/layout/LayoutGrid3d.h"
#include "layout/LayoutPrompts.h"
#include "layout/create/CreateTexts.h"

using namespace ZelGridCreateText;

namespace {

constexpr int32_t kDefaultVolumeDragLimit = 20;

// Rows follow the axis order of m_values; swapping two would put one axis's sizes under another's
// keys. In each row the default extent is a whole number of default bays, in both numbers of the
// pair: for the width 720 / 240 = 3 and 18000 / 6000 = 3, which matches the bay count of 3.
constexpr struct {
    const wchar_t *extentKey, *baySizeKey, *bayCountKey, *byCountKey;
    Zel::RoundLength extent, baySize;
    int32_t bayCount;
} kAxisSettings[] = {
    {L"Width", L"BaySizeX", L"BayDivideX", L"BayDivideXBy", {720, 18000}, {240, 6000}, 3},
    {L"Depth", L"BaySizeY", L"BayDivideY", L"BayDivideYBy", {480, 12000}, {240, 6000}, 2},
    {L"Height", L"BaySizeZ", L"BayDivideZ", L"BayDivideZBy", {300, 7500}, {150, 3750}, 2},
};

}  // namespace

ZelUiPromptLayoutGrid3dCreateEx::ZelUiPromptLayoutGrid3dCreateEx()
    : ZelUiPromptGridCreate({ZelDbLayoutGrid3d::desc(), XoIds::kLayoutGrid3DWrapper, IZelLayoutGrid3D::kIid,
                             ZelVolumeProperty::kSetOnScreen, ZelVolumeProperty::kXDivision, kDefaultVolumeDragLimit}) {
    // These must be compile-time constants, because the lambdas below capture only `this` and
    // could not use ordinary local variables.
    constexpr ZelGridAxis x = kZelAxisX, y = kZelAxisY, z = kZelAxisZ;
    // Where a row ends in a second lambda, that is its condition. Spacing and count of an axis
    // test isByCount in opposite ways, so exactly one of the two applies at a time.
    setKeywords({
        {L"WIdth", Keyword::kWidth, [this] { promptExtent(x, kAskWidth); }},
        {L"Depth", Keyword::kDepth, [this] { promptExtent(y, kAskDepth); }},
        {L"Height", Keyword::kHeight, [this] { promptExtent(z, kAskHeight); }},
        {L"XSpacing", Keyword::kXSpacing, [this] { promptBaySize(x, kAskXBaySize); }, [this] { return !isByCount(x); }},
        {L"XCount", Keyword::kXCount, [this] { promptBayCount(x, kAskXBayCount); }, [this] { return isByCount(x); }},
        {L"YSpacing", Keyword::kYSpacing, [this] { promptBaySize(y, kAskYBaySize); }, [this] { return !isByCount(y); }},
        {L"YCount", Keyword::kYCount, [this] { promptBayCount(y, kAskYBayCount); }, [this] { return isByCount(y); }},
        {L"ZSpacing", Keyword::kZSpacing, [this] { promptBaySize(z, kAskZBaySize); }, [this] { return !isByCount(z); }},
        {L"ZCount", Keyword::kZCount, [this] { promptBayCount(z, kAskZBayCount); }, [this] { return isByCount(z); }},
        {L"XDivide", Keyword::kXDivide, [this] { toggleDivide(x); }},
        {L"YDivide", Keyword::kYDivide, [this] { toggleDivide(y); }},
        {L"ZDivide", Keyword::kZDivide, [this] { toggleDivide(z); }},
        {.keyword = {L"SIze", Keyword::kSize}, .run = [this] { sizeByKeyboard(); }, .isListed = false},
        {.keyword = {L"Grid", Keyword::kGrid}, .run = [this] { promptDragPerformance(); }, .isListed = false},
        {L"Match", Keyword::kMatch, [this] { matchVolume(); }},
        {L"Undo", Keyword::kUndo, [this] { undoLastGrid(); }, [this] { return canUndo(); }},
    });
}

std::vector<ZelUiPromptGridCreate::Drag> ZelUiPromptLayoutGrid3dCreateEx::sizingDrags() const {
    return {Drag::OppositeCorner, Drag::BayCorner, Drag::Height, Drag::ZBaySize};
}

// Rotation has a prompt here although sizingDrags() does not list it. A drag without a case gets
// the insertion point's prompt, so a new sizing drag needs a case of its own.
int32_t ZelUiPromptLayoutGrid3dCreateEx::dragPrompt(Drag drag) const {
    switch (drag) {
        case Drag::OppositeCorner:
            return VolumeDrag::kOppositeCorner;
        case Drag::BayCorner:
            return VolumeDrag::kBayCorner;
        case Drag::Height:
            return VolumeDrag::kHeight;
        case Drag::ZBaySize:
            return VolumeDrag::kZBaySize;
        case Drag::Rotation:
            return VolumeDrag::kRotation;
        default:
            return VolumeDrag::kInsertionPoint;
    }
}

void ZelUiPromptLayoutGrid3dCreateEx::matchVolume() {
    using namespace MatchKeyword;
    static constexpr Zelu::KeywordRow kRows[] = {
        {L"Width", kWidth},       {L"Depth", kDepth},       {L"Height", kHeight},  {L"Xspacing", kXSpacing},
        {L"Yspacing", kYSpacing}, {L"Zspacing", kZSpacing}, {L"All", kAllOfVolume}};
    // A null id means that there is no volume to match, so the question about which properties to
    // take is left out.
    if (const XoDbObjectId source = ZelLayout::pickObject(kPickVolumeToMatch, ZelDbLayoutGrid3d::desc());
        !source.isNull())
        matchProperties(source, kAskWhatVolumeMatches, kRows);
}

void ZelUiPromptLayoutGrid3dCreateEx::exchangeSettings(ZelJigSettings& settings) {
    // The loop runs over m_values, so kAxisSettings needs at least as many rows. Axis 1, for
    // example, uses Depth, BaySizeY, BayDivideY and BayDivideYBy.
    for (size_t axis = 0; axis < m_values.size(); ++axis) {
        const auto& row = kAxisSettings[axis];
        settings.length(row.extentKey, m_values[axis].extent, row.extent);
        settings.length(row.baySizeKey, m_values[axis].baySize, row.baySize);
        settings.integer(row.bayCountKey, m_values[axis].bayCount, row.bayCount);
        settings.integerFlag(row.byCountKey, m_values[axis].isByCount);
    }
}

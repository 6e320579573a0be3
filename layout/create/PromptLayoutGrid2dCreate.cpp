/*
 * Gives the drag loop of the grid jig what differs between rectangular and radial grids: keywords,
 * sizing drags with their prompts, and stored values. On a radial grid the X axis runs along the
 * radius, with the inside radius as its start offset, and the Y axis holds angles. `m_values`
 * keeps lengths for Y in both shapes, while the angles have members of their own, so neither shape
 * loses its sizes to the other. readBackFromObject fills these values from the grid, and
 * applyValues builds the axes from them for the shape that `m_wasRadial` names.
 */
#include "layout/create/PromptLayoutGrid2dCreate.h"

#include "base/geometry/Constants.h"
#include "base/layout/GridWrappers.h"
#include "base/layout/LayoutGrid2d.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "layout/LayoutPrompts.h"
#include "layout/create/CreateTexts.h"
#include "layout/create/DraggedSizes.h"
#include "util/text/CoreTexts.h"

using namespace ZelLayout;
using namespace ZelGridCreateText;

namespace {

constexpr int32_t kDefaultDragLimit = 40, kDefaultXBays = 6, kDefaultYBays = 4;
// The defaults agree in both modes: a width of 720 in 6 bays and a depth of 480 in 4 both give
// bays of 120, and 18000 / 6 and 12000 / 4 both give 3000.
constexpr Zel::RoundLength kDefaultWidth{720, 18000}, kDefaultDepth{480, 12000}, kDefaultBaySize{120, 3000},
    kDefaultInsideRadius{0, 0};
constexpr double kDefaultAngle = ZelGe::halfTurn, kDefaultBayAngle = ZelGe::halfTurn / 6;

}  // namespace

ZelUiPromptLayoutGrid2dCreateEx::ZelUiPromptLayoutGrid2dCreateEx()
    : ZelUiPromptGridCreate({ZelDbLayoutGrid2d::desc(), XoIds::kLayoutGrid2DWrapper, IZelLayoutGrid2D::kIid,
                             ZelGridProperty::kSetOnScreen, ZelGridProperty::kXDivision, kDefaultDragLimit}) {
    const auto radial = [this] { return isRadial(); };
    const auto rectangular = [this] { return !isRadial(); };
    // As compile-time constants, both can be used in the lambdas below without being captured.
    constexpr ZelGridAxis x = kZelAxisX, y = kZelAxisY;
    // The conditions are tested before each round of a drag, so the offer follows the shape and
    // the modes. YCount serves both shapes, since a count is the same for lengths and angles; a
    // bay size is not, hence YSpacing and Bay.
    setKeywords({
        {L"WIdth", Keyword::kWidth, [this] { promptExtent(x, kAskWidth); }, rectangular},
        {L"Depth", Keyword::kDepth, [this] { promptExtent(y, kAskDepth); }, rectangular},
        {L"Radius", Keyword::kRadius, [this] { promptExtent(x, kAskRadius); }, radial},
        {L"Angle", Keyword::kAngle, [this] { promptAngle(); }, radial},
        {L"Inside", Keyword::kInside, [this] { promptInsideRadius(); }, radial},
        {L"XSpacing", Keyword::kXSpacing, [this] { promptBaySize(x, kAskXBaySize); }, [this] { return !isByCount(x); }},
        {L"XCount", Keyword::kXCount, [this] { promptBayCount(x, kAskXBayCount); }, [this] { return isByCount(x); }},
        {L"YSpacing", Keyword::kYSpacing, [this] { promptBaySize(y, kAskYBaySize); },
         [this] { return !isRadial() && !isByCount(y); }},
        {L"YCount", Keyword::kYCount, [this] { promptBayCount(y, kAskYBayCount); }, [this] { return isByCount(y); }},
        {L"Bay", Keyword::kBay, [this] { promptBayAngle(); }, [this] { return isRadial() && !isByCount(y); }},
        {L"XDivide", Keyword::kXDivide, [this] { toggleDivide(x); }},
        {L"YDivide", Keyword::kYDivide, [this] { toggleDivide(y); }},
        {.keyword = {L"SIze", Keyword::kSize}, .run = [this] { sizeByKeyboard(); }, .isListed = false},
        {.keyword = {L"Grid", Keyword::kGrid}, .run = [this] { promptDragPerformance(); }, .isListed = false},
        {.keyword = {L"SEt", Keyword::kSet}, .run = [this] { setFromPolyline(); }, .isListed = false},
        {L"Match", Keyword::kMatch, [this] { matchGrid(); }},
        {L"Undo", Keyword::kUndo, [this] { undoLastGrid(); }, [this] { return canUndo(); }},
    });
}

ZelDbLayoutGrid2d& ZelUiPromptLayoutGrid2dCreateEx::flatGrid() const {
    return static_cast<ZelDbLayoutGrid2d&>(gridEntity());
}

bool ZelUiPromptLayoutGrid2dCreateEx::isRadial() const {
    return flatGrid().shape() == ZelGridShape::Radial;
}

// --- The drags ---

bool ZelUiPromptLayoutGrid2dCreateEx::canBeDragged() const {
    return flatGrid().shape() != ZelGridShape::Custom;
}

std::vector<ZelUiPromptGridCreate::Drag> ZelUiPromptLayoutGrid2dCreateEx::sizingDrags() const {
    // The inside radius comes before the bay corner, whose radial size is measured from it.
    if (isRadial())
        return {Drag::RadiusPoint, Drag::InsideRadius, Drag::BayCorner};
    return {Drag::OppositeCorner, Drag::BayCorner};
}

int32_t ZelUiPromptLayoutGrid2dCreateEx::dragPrompt(Drag drag) const {
    switch (drag) {
        case Drag::OppositeCorner:
            return GridDrag::kOppositeCorner;
        case Drag::RadiusPoint:
            return GridDrag::kRadiusPoint;
        case Drag::InsideRadius:
            return GridDrag::kInsideRadius;
        case Drag::BayCorner:
            return GridDrag::kBayCorner;
        case Drag::Rotation:
            return GridDrag::kRotation;
        default:
            return GridDrag::kInsertionPoint;
    }
}

void ZelUiPromptLayoutGrid2dCreateEx::dragBayCorner(ZelLayoutAxes& axes, const XoGeVector2d& corner) const {
    if (!isRadial())
        return ZelUiPromptGridCreate::dragBayCorner(axes, corner);
    // A corner 500 from the insertion point with an inside radius of 200 gives a first bay of 300.
    // A corner within the inside radius or straight along the X axis changes nothing.
    const double size = corner.length() - axes[kZelAxisX].startOffset();
    if (size <= ZelGe::smallLength || corner.angleTo(XoGeVector2d::kXAxis) <= ZelGe::smallLength)
        return;
    dragRadialBaySize(axes[kZelAxisX], size, dragLimit());
    dragBayAngle(axes[kZelAxisY], corner.angle(), dragLimit());
}

// --- Keywords ---

void ZelUiPromptLayoutGrid2dCreateEx::promptAngle() {
    if (const std::optional<double> angle = askSweep(kAskAngle, m_angle))
        takeTypedValue(kZelAxisY, [&](ZelLayoutAxis& axis) { return axis.setExtent(*angle); });
}

void ZelUiPromptLayoutGrid2dCreateEx::promptBayAngle() {
    if (const std::optional<double> angle = askSweep(kAskBayAngle, m_bayAngle))
        takeTypedValue(kZelAxisY, [&](ZelLayoutAxis& axis) { return axis.repeatBays(*angle); });
}

void ZelUiPromptLayoutGrid2dCreateEx::promptInsideRadius() {
    if (const std::optional<double> radius = askOffset(kAskInsideRadius, m_insideRadius))
        takeTypedValue(kZelAxisX, [&](ZelLayoutAxis& axis) { return axis.setStartOffset(*radius); });
}

void ZelUiPromptLayoutGrid2dCreateEx::setFromPolyline() {
    const XoDbObjectId polyline = pickObject(kPickPolyline, XoDbPolyline::desc());
    const auto wrapper = created().typed.query<IZelLayoutGrid2D>();
    if (!polyline.isNull() && wrapper->setBoundary(polyline) != S_OK)
        zelPrintFailure(kPolylineNotClosed);
}

void ZelUiPromptLayoutGrid2dCreateEx::matchGrid() {
    using namespace MatchKeyword;
    // matchProperties goes by position: the extents of X and Y, their layouts, then everything.
    static constexpr Zelu::KeywordRow kRectangular[] = {{L"Width", kWidth},
                                                        {L"Depth", kDepth},
                                                        {L"Xspacing", kXSpacing},
                                                        {L"Yspacing", kYSpacing},
                                                        {L"ALL", kAllOfGrid}};
    // Needs as many rows as the table above, because the conditional expression below can pass
    // only arrays of one type as a span.
    static constexpr Zelu::KeywordRow kRadial[] = {
        {L"Radius", kRadius}, {L"ANgle", kAngle}, {L"Xspacing", kXSpacing}, {L"Bay", kBay}, {L"ALL", kAllOfGrid}};

    const XoDbObjectId id = pickObject(kPickGridToMatch, ZelDbLayoutGrid2d::desc());
    XoDbOpened<ZelDbLayoutGrid2d> source(id);
    if (!source)
        return;
    // Y holds a length on one shape and an angle on the other, so sizes are matched only between
    // equal shapes. The source is closed before matchProperties opens it again.
    const bool hasSameShape = source->shape() == flatGrid().shape();
    source.close();
    if (hasSameShape)
        matchProperties(id, kAskWhatGridMatches, isRadial() ? kRadial : kRectangular);
    else
        Zel::showFailure(kZelCoreName, kOtherShape);
}

// --- The values of the two shapes ---

void ZelUiPromptLayoutGrid2dCreateEx::readBackFromObject() {
    // The base writes the grid's angles into the Y values, so the lengths are put aside here and
    // exchanged back. With a depth of 480 and a sweep of a half turn, `m_angle` gets the half turn
    // and the depth stays 480.
    const AxisValues lengths = m_values[kZelAxisY];
    ZelUiPromptGridCreate::readBackFromObject();
    m_wasRadial = isRadial();
    if (!m_wasRadial)
        return;
    m_angle = std::exchange(m_values[kZelAxisY].extent, lengths.extent);
    m_bayAngle = std::exchange(m_values[kZelAxisY].baySize, lengths.baySize);
    m_insideRadius = grid().axis(kZelAxisX).startOffset();
}

void ZelUiPromptLayoutGrid2dCreateEx::applyValues() {
    // The shape follows `m_wasRadial`, not the reverse, so a loaded or just changed shape decides
    // which values are used.
    flatGrid().setShape(m_wasRadial ? ZelGridShape::Radial : ZelGridShape::Rectangular);
    ZelLayoutAxis x = m_values[kZelAxisX].toAxis();
    AxisValues y = m_values[kZelAxisY];
    if (m_wasRadial) {
        // An inside radius that reaches the radius leaves no room for bays, so 200 within a radius
        // of 150 becomes 0 on the axis; the remembered value stays.
        x.setStartOffset(m_insideRadius < x.extent() ? m_insideRadius : 0);
        y.extent = m_angle;
        y.baySize = m_bayAngle;
    }
    zelBaseReportStatus(grid().setAxes({x, y.toAxis()}));
}

// The boundary lies around the placed grid, so it would hide the next one.
void ZelUiPromptLayoutGrid2dCreateEx::afterPlacing() {
    flatGrid().clearClip();
}

// The polylines that clip the source lie around the source, so they would hide a grid that is placed elsewhere.
void ZelUiPromptLayoutGrid2dCreateEx::afterMatch(const ZelDbEntity& source, ZelDbEntity& object) {
    flatGrid().clearClip();
    ZelUiPromptGridCreate::afterMatch(source, object);
}

HRESULT ZelUiPromptLayoutGrid2dCreateEx::OnChanged(int32_t propertyId) {
    // The exchange updates `m_wasRadial` before applyValues reads it. New axes are needed because
    // a depth of 480 would now count as an angle, and they must be in place before the base stores
    // its snapshot.
    if (propertyId == ZelGridProperty::kShape && std::exchange(m_wasRadial, isRadial()) != isRadial()) {
        applyValues();
        reportChange();
    }
    return ZelUiPromptGridCreate::OnChanged(propertyId);
}

void ZelUiPromptLayoutGrid2dCreateEx::exchangeSettings(ZelJigSettings& settings) {
    AxisValues &x = m_values[kZelAxisX], &y = m_values[kZelAxisY];
    // The values of both shapes are stored whatever the present shape, so a later switch finds
    // them.
    settings.length(L"Width", x.extent, kDefaultWidth);
    settings.length(L"Depth", y.extent, kDefaultDepth);
    settings.angle(L"Angle", m_angle, kDefaultAngle);
    settings.length(L"InsideRadius", m_insideRadius, kDefaultInsideRadius);
    settings.length(L"BaySizeX", x.baySize, kDefaultBaySize);
    settings.length(L"BaySizeY", y.baySize, kDefaultBaySize);
    settings.angle(L"BaySizeAngle", m_bayAngle, kDefaultBayAngle);
    if (m_bayAngle > ZelGe::fullTurn)  // Earlier releases could store a length here.
        m_bayAngle = kDefaultBayAngle;
    settings.integer(L"BayDivideX", x.bayCount, kDefaultXBays);
    settings.integer(L"BayDivideY", y.bayCount, kDefaultYBays);
    settings.integerFlag(L"BayDivideXBy", x.isByCount);
    settings.integerFlag(L"BayDivideYBy", y.isByCount);
    // On loading this sets `m_wasRadial` alone; the shape itself changes in applyValues, which
    // loadSaveSettings calls afterwards.
    settings.integerFlag(L"GridTypeIndex", m_wasRadial);
}

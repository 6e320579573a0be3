// The drags of the grid jig, and the placing of the finished grid.
#include "layout/create/PromptGridCreate.h"

#include "base/entity/AnchorableEntity.h"
#include "base/geometry/Constants.h"
#include "base/units/Ucs.h"
#include "host/ap/Document.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/UnitText.h"
#include "layout/create/CreateTexts.h"
#include "layout/create/DraggedSizes.h"
#include "system/ui/TaskDialog.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;
using namespace ZelGridCreateText;

namespace {

constexpr const wchar_t* kProgressDots = L"..";

// Returns true if the user wants to see all the bays of the axis while dragging.
bool wantsAllBays(size_t axis, int32_t count) {
    enum Button : int32_t { kShowAll = 1000, kShowOutline = 1001 };
    constexpr const wchar_t* kAxisNames[] = {L"X", L"Y", L"Z"};
    WqHostTaskDialog dialog(kZelCoreName, VoloGetCurrentDwgView());
    dialog.setFlags(WqHostTaskDialog::kCommandLinks | WqHostTaskDialog::kCancellable);
    dialog.setTitle(zelText(ManyBays::kTitle));
    dialog.setMainText(xoFormat(zelText(ManyBays::kQuestion), count, kAxisNames[axis]));
    dialog.setContentText(xoFormat(zelText(ManyBays::kExplanation), count));
    dialog.addButton(kShowAll, zelText(ManyBays::kShowAll));
    dialog.addButton(kShowOutline, zelText(ManyBays::kShowOutline));
    dialog.setDefaultButton(kShowOutline);
    // Cancelling the dialog counts as choosing the outline, which is also the default button.
    return dialog.show() == kShowAll;
}

// In paper space, returns the point at the current elevation.
XoGePoint3d atElevation(const XoGePoint3d& point) {
    // Shifts the point along the normal by the height it lacks: at elevation 10, a point with a
    // UCS height of 4 moves up by 6.
    return point + Zel::ucsNormal() * (Zelu::pointElevation(point) - Zel::wcsToUcs(point).z);
}

bool hasArea(const XoGeVector2d& diagonal) {
    return std::min(std::abs(diagonal.x), std::abs(diagonal.y)) > ZelGe::smallLength;
}

bool hasSweep(const XoGeVector2d& radius) {
    // A point straight along the X axis gives a radius but no angle to sweep. The length is tested
    // first because a zero vector has no direction.
    return radius.length() > ZelGe::smallLength && radius.angleTo(XoGeVector2d::kXAxis) > ZelGe::smallLength;
}

}  // namespace

ZelUiPromptGridCreate::ZelUiPromptGridCreate(const Kind& kind)
    : ZelUiPromptCreate(kind.gridClass, kind.wrapperClass, kind.typedInterface),
      m_kind(kind),
      m_setOnScreen(kind.gridClass->name(), kind.setOnScreenProperty),
      m_keywords(kZelCoreName),
      m_dragLimit(kind.defaultDragLimit) {}

ZelUiPromptGridCreate::~ZelUiPromptGridCreate() = default;

ZelDbEntity& ZelUiPromptGridCreate::gridEntity() const {
    return static_cast<ZelDbEntity&>(*ZelUiPromptCreate::entity());
}

ZelLayoutGrid& ZelUiPromptGridCreate::grid() const {
    return dynamic_cast<ZelLayoutGrid&>(gridEntity());
}

// The host draws what this returns. Code that needs the true grid must go through gridEntity,
// which bypasses the outline.
XoDbEntity* ZelUiPromptGridCreate::entity() const {
    return m_outline ? m_outline.get() : ZelUiPromptCreate::entity();
}

// --- The start ---

void ZelUiPromptGridCreate::prepareObject() {
    ZelUiPromptCreate::prepareObject();
    if (hasGrid())
        alignWithUcs();
}

void ZelUiPromptGridCreate::afterMatch(const ZelDbEntity&, ZelDbEntity& object) {
    if (auto* const anchorable = xoCast<ZelDbAnchorableEntity>(&object))
        anchorable->releaseAnchor();
    alignWithUcs();
    readBackFromObject();
    m_showsOutline = m_mustConfirmBays = false;
}

void ZelUiPromptGridCreate::alignWithUcs() {
    const XoGeMatrix3d ucs = Zel::ucsToWorldMatrix();
    // The UCS matrix alone would put the grid at the UCS origin. With that origin at x = 10 and
    // the grid at x = 25, the translation adds 15, so the axes turn to the UCS while the location
    // stays.
    gridEntity().setCoordinateSystem(XoGeMatrix3d::translation(gridEntity().location() - ucs * XoGePoint3d()) * ucs);
}

// --- The drags ---

void ZelUiPromptGridCreate::doDrag() {
    if (!hasGrid() || !canBeDragged())
        return;
    for (Outcome outcome = dragPlacement(); outcome != Outcome::Ended; outcome = dragPlacement())
        if (outcome == Outcome::Accepted)
            appendGrid();
}

// A keyword in one drag can switch off the sizing on screen, which drops the drags that follow.
ZelUiPromptGridCreate::Outcome ZelUiPromptGridCreate::dragPlacement() {
    Outcome outcome = dragStep(Drag::InsertionPoint);
    // The list is fetched after the insertion point is accepted, so a shape chosen during that
    // drag decides which sizes are asked for.
    for (const Drag sizing : sizingDrags())
        if (outcome == Outcome::Accepted && m_setOnScreen.isOn())
            outcome = dragStep(sizing);
    return outcome == Outcome::Accepted ? dragStep(Drag::Rotation) : outcome;
}

ZelUiPromptGridCreate::Outcome ZelUiPromptGridCreate::dragStep(Drag step) {
    m_drag = step;
    int32_t status = kNormal;
    // A positive status is the number of a keyword. Its action runs between two rounds of the same
    // drag, and the next round starts with a new prompt and a new snapshot.
    do {
        preparePrompt();
        m_atDragStart = Snapshot{grid().axes(), gridEntity().localToWorld(), m_showsOutline};
        m_hasSample = false;
        status = drag();
        // dropSample needs the snapshot, so it comes before the reset. The keyword runs after the
        // reset, so nothing it triggers can put the old state back.
        if (status > 0)
            dropSample();
        m_atDragStart.reset();
        if (status > 0)
            onKeyword(status);
    } while (status > 0);

    if (status != kNormal)
        return status == kModeless ? Outcome::Interrupted : Outcome::Ended;
    // The accepted number becomes the default of the next drag of its kind; the three distances
    // share one default.
    if (step == Drag::Rotation)
        m_defaultAngle = m_sampledNumber;
    else if (step == Drag::InsideRadius || step == Drag::Height || step == Drag::ZBaySize)
        m_defaultDistance = m_sampledNumber;
    return Outcome::Accepted;
}

void ZelUiPromptGridCreate::preparePrompt() {
    for (int i = 0; i < m_keywords.count(); ++i) {
        const JigKeyword& row = m_keywordRows[static_cast<size_t>(i)];
        const bool isOffered = !row.isOffered || row.isOffered();
        m_keywords.at(i)->setEnabled(isOffered);
        // Unlisted keywords stay enabled, so they can be typed although the prompt does not show
        // them.
        m_keywords.at(i)->setVisible(isOffered && row.isListed);
    }
    setKeywordList(m_keywords.initGetString().c_str());
    // The prompts for points have no insert for a default.
    const std::wstring byDefault = m_drag == Drag::Rotation ? xodbAngToS(m_defaultAngle) : xodbRToS(m_defaultDistance);
    const std::wstring text = xoFormat(zelText(dragPrompt(m_drag)), m_keywords.displayList(), byDefault);
    setDispPrompt(xoFormat(L"\n%s: ", text).c_str());
}

int32_t ZelUiPromptGridCreate::sampler() {
    constexpr uint32_t kAlways = kEmptyAccepted | kBlankEnds, kForNumbers = kAlways | k3d | kOrtho;
    double number = 0;
    switch (m_drag) {
        case Drag::InsertionPoint:
            setSpecialCursorType(0);
            return samplePoint(kAlways | k3d);
        case Drag::OppositeCorner:
        case Drag::RadiusPoint:
        case Drag::BayCorner:
            return samplePoint(kAlways);
        case Drag::InsideRadius:
        case Drag::Height:
        case Drag::ZBaySize: {
            // Zero is a valid inside radius, but a height or a bay needs a size.
            setUserInputControls(m_drag == Drag::InsideRadius ? kForNumbers : kForNumbers | kNoZero);
            const int32_t status = acquireDist(number, m_insertionPoint);
            return sampleNumber(status, std::abs(number), m_defaultDistance);
        }
        case Drag::Rotation: {
            setUserInputControls(kForNumbers);
            // The angle is measured from the location, which can differ from the insertion point
            // after a corner was dragged to the left or downwards.
            const int32_t status = acquireAngle(number, gridEntity().location());
            return sampleNumber(status, number, m_defaultAngle);
        }
    }
    return kCancel;
}

int32_t ZelUiPromptGridCreate::samplePoint(uint32_t controls) {
    setUserInputControls(controls);
    XoGePoint3d point;
    if (const int32_t status = acquirePoint(point); status != kNormal)
        return status;
    const XoGePoint3d before = std::exchange(m_sampledPoint, atElevation(point));
    // The first sample of a drag counts as a change even at the same point, because `m_hasSample`
    // was cleared. Later equal samples return kNoChange, which spares the host an update.
    return std::exchange(m_hasSample, true) && before.isEqualTo(m_sampledPoint) ? kNoChange : kNormal;
}

int32_t ZelUiPromptGridCreate::sampleNumber(int32_t status, double number, double byDefault) {
    if (status != kNormal && status != kEmpty)
        return status;
    // Empty input takes the default in place of the cursor's number. Keywords and other statuses
    // were returned above and leave the last number alone.
    const double before = std::exchange(m_sampledNumber, status == kEmpty ? byDefault : number);
    const bool isSame = std::abs(before - m_sampledNumber) <= ZelGe::smallLength;
    return std::exchange(m_hasSample, true) && isSame ? kNoChange : kNormal;
}

bool ZelUiPromptGridCreate::update() {
    if (m_mustConfirmBays) {
        confirmManyBays();
        // applySizeSample restores the snapshot first, so the answer must be stored there too or
        // the next sample would undo it.
        m_atDragStart->showsOutline = m_showsOutline;
    }
    // The sample goes first because the outline is a clone of the grid.
    applySample();
    updateOutline();
    return true;
}

void ZelUiPromptGridCreate::applySample() {
    if (m_drag == Drag::InsertionPoint) {
        m_insertionPoint = m_sampledPoint;
        gridEntity().setLocation(m_insertionPoint);
        reportChange(ZelProperty::kLocation);
    } else if (m_drag == Drag::Rotation) {
        // Sampled angles include the rotation of the UCS, the grid's own rotation does not: a
        // sample of 75 degrees in a UCS turned by 30 gives 45.
        gridEntity().setRotation(m_sampledNumber - Zel::ucsAngle());
        reportChange(ZelProperty::kRotation);
    } else {
        applySizeSample();
        reportChange();
    }
}

void ZelUiPromptGridCreate::applySizeSample() {
    using namespace ZelLayout;
    dropSample();
    ZelLayoutAxes axes = grid().axes();
    XoGePoint3d location = gridEntity().location();
    // Measured along the grid's axes, after dropSample has restored its frame, and from the
    // insertion point because an earlier drag may have moved the location to another corner.
    const XoGeVector2d diagonal = (gridEntity().worldToLocal() * (m_sampledPoint - m_insertionPoint)).convert2d();
    // A corner dragged to (-300, 200) gives extents of 300 and 200 and moves the location by -300
    // along X and 0 along Y.
    if (m_drag == Drag::OppositeCorner && hasArea(diagonal)) {
        dragExtent(axes[kZelAxisX], std::abs(diagonal.x));
        dragExtent(axes[kZelAxisY], std::abs(diagonal.y));
        // Passing Z its own extent keeps its height but treats its bays like those of X and Y.
        if (axes.size() > kZelAxisZ)
            dragExtent(axes[kZelAxisZ], axes[kZelAxisZ].extent());
        // The origin of the grid is the lower left corner, wherever the drag began.
        location = m_insertionPoint +
                   gridEntity().localToWorld() * XoGeVector3d(std::min(diagonal.x, 0.0), std::min(diagonal.y, 0.0), 0);
    } else if (m_drag == Drag::RadiusPoint && hasSweep(diagonal)) {
        // An old inside radius could be larger than the new radius; the drag that follows sets it
        // anew.
        axes[kZelAxisX].setStartOffset(0);
        dragExtent(axes[kZelAxisX], diagonal.length());
        dragExtent(axes[kZelAxisY], diagonal.angle());
    } else if (m_drag == Drag::InsideRadius) {
        dragInsideRadius(axes[kZelAxisX], m_sampledNumber);
    } else if (m_drag == Drag::BayCorner) {
        dragBayCorner(axes, diagonal);
    } else if (m_drag == Drag::Height && m_sampledNumber > ZelGe::smallLength) {
        dragExtent(axes[kZelAxisZ], m_sampledNumber);
    } else if (m_drag == Drag::ZBaySize) {
        dragBaySize(axes[kZelAxisZ], m_sampledNumber, m_dragLimit);
    } else {
        return;
    }
    if (grid().setAxes(std::move(axes)) != ErrorStatus::Ok)
        return;  // the grid does not accept these sizes; it stays unchanged and the drag continues
    gridEntity().setLocation(location);
    m_showsOutline = false;
}

void ZelUiPromptGridCreate::dragBayCorner(ZelLayoutAxes& axes, const XoGeVector2d& corner) const {
    ZelLayout::dragBaySize(axes[kZelAxisX], std::abs(corner.x), m_dragLimit);
    ZelLayout::dragBaySize(axes[kZelAxisY], std::abs(corner.y), m_dragLimit);
}

// Restores the grid as it was at the start of the running drag. A drag of the insertion point is not reverted.
void ZelUiPromptGridCreate::dropSample() {
    if (!m_atDragStart || m_drag == Drag::InsertionPoint)
        return;
    grid().setAxes(m_atDragStart->axes);
    // The frame covers location and rotation, so a corner drag and a turn are both undone.
    gridEntity().setCoordinateSystem(m_atDragStart->frame);
    m_showsOutline = m_atDragStart->showsOutline;
}

// --- The palette ---

HRESULT ZelUiPromptGridCreate::OnRequestEdit(int32_t propertyId) {
    const HRESULT answer = ZelUiPromptCreate::OnRequestEdit(propertyId);
    if (answer == S_OK && hasGrid()) {
        // The edit must start from the grid without the cursor's temporary sizes, which OnChanged
        // would otherwise store in the snapshot as the user's own.
        dropSample();
        readBackFromObject();
    }
    return answer;
}

HRESULT ZelUiPromptGridCreate::OnChanged(int32_t propertyId) {
    // Compared before the snapshot is replaced below. The flag stays set across further changes
    // until the bays are next checked.
    const bool hasNewLayout = m_atDragStart && m_atDragStart->axes != grid().axes();
    m_mustConfirmBays = m_mustConfirmBays || hasNewLayout;
    // Enter keeps the new rotation at the prompt for it.
    if (propertyId == ZelProperty::kRotation)
        m_defaultAngle = gridEntity().rotation() + Zel::ucsAngle();
    // Before each further change, dropSample restores this state, so it must include the present change.
    if (m_atDragStart)
        m_atDragStart = Snapshot{grid().axes(), gridEntity().localToWorld(), m_showsOutline};
    return ZelUiPromptCreate::OnChanged(propertyId);
}

// --- The outline ---

void ZelUiPromptGridCreate::confirmManyBays() {
    m_mustConfirmBays = m_showsOutline = false;
    // With a limit of 40 and counts of 50 and 60, showing all on X still leads to the question for
    // Y, while choosing the outline on X ends the loop. A count of exactly 40 raises no question.
    for (size_t axis = 0; axis < grid().axes().size() && !m_showsOutline; ++axis)
        if (const int32_t count = grid().axes()[axis].bayCount(); count > m_dragLimit)
            m_showsOutline = !wantsAllBays(axis, count);
}

void ZelUiPromptGridCreate::updateOutline() {
    // Rebuilt at each update, since the clone does not follow the grid. Without an outline the
    // pointer is null and entity() returns the grid itself.
    m_outline.reset(m_showsOutline ? xoCast<ZelDbEntity>(gridEntity().clone()) : nullptr);
    if (!m_outline)
        return;
    ZelLayoutAxes axes = grid().axes();
    for (ZelLayoutAxis& axis : axes)
        axis.divideIntoBays(1);
    dynamic_cast<ZelLayoutGrid&>(*m_outline).setAxes(std::move(axes));
}

// --- Placing ---

void ZelUiPromptGridCreate::appendGrid() {
    if (m_showsOutline) {
        zelPrint(kBuildingFullGrid);
        xoutPrint(kProgressDots);
    }
    XoDbObjectId id;
    // Clones the true grid, not the outline that entity() may return, so the drawing gets the full
    // bays.
    const ErrorStatus status = addToDrawing(std::unique_ptr<XoDbEntity>(xoCast<XoDbEntity>(gridEntity().clone())), id);
    zelBaseReportStatus(status);
    if (status == ErrorStatus::Ok)
        m_placed.append(id);
    loadSaveSettings(false);
    if (m_showsOutline)
        xoutPrintf(L"%s%s", kProgressDots, kProgressDots);
    // Undoes the rotation of the last placement for the next one; the location stays.
    alignWithUcs();
    afterPlacing();
}

// --- Settings ---

ZelLayoutAxis ZelUiPromptGridCreate::AxisValues::toAxis() const {
    // Offsets are not among the stored values, so a kind that uses one must set it on the result.
    ZelLayoutAxis axis;
    axis.setExtent(extent);
    axis.setBaySize(baySize);
    if (isByCount)
        axis.divideIntoBays(bayCount);
    return axis;
}

void ZelUiPromptGridCreate::readBackFromObject() {
    for (size_t i = 0; i < grid().axes().size(); ++i) {
        const ZelLayoutAxis& axis = grid().axes()[i];
        AxisValues& values = m_values[i];
        values.extent = axis.extent();
        values.baySize = axis.baySize();
        values.isByCount = axis.mode() == ZelLayoutMode::SpaceEvenly;
        if (values.isByCount)
            values.bayCount = axis.bayCount();
    }
}

void ZelUiPromptGridCreate::applyValues() {
    ZelLayoutAxes axes;
    for (size_t i = 0; i < grid().axes().size(); ++i)
        axes.push_back(m_values[i].toAxis());
    zelBaseReportStatus(grid().setAxes(std::move(axes)));
}

void ZelUiPromptGridCreate::loadSaveSettings(bool loads) {
    ZelUiPromptCreate::loadSaveSettings(loads);
    // Saving is skipped while a source object is set, so its sizes do not replace the remembered
    // ones.
    if (!hasGrid() || !document() || (!loads && !sourceObjectId().isNull()))
        return;
    if (!loads)
        readBackFromObject();
    const auto direction = loads ? ZelJigSettings::Direction::Load : ZelJigSettings::Direction::Save;
    ZelJigSettings settings(document()->database(), toolName(), direction, m_knownSettings);
    bool isSetOnScreen = m_setOnScreen.isOn();
    exchangeSettings(settings);
    settings.flag(L"SetOnScreen", isSetOnScreen);
    settings.integer(L"GridDragPerformance", m_dragLimit, m_kind.defaultDragLimit);
    settings.integerFlag(L"DisplayAsOutline", m_showsOutline);
    if (!loads)
        return;
    m_setOnScreen.set(isSetOnScreen);
    applyValues();
    // A stored outline stands as the earlier answer; otherwise the loaded layout is checked at the
    // first update.
    m_mustConfirmBays = !m_showsOutline;
    reportChange();
}

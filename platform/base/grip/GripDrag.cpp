/*
 * Carries one grip drag from the first preview to the single write into the drawing. The
 * constructor sorts the hot grips and clones the object; `run` then sets up dimensions, mode,
 * plane and constraint through `begin` and loops over input events. Cursor events go through
 * `constrainedPoint` into the clicked grip's current point, and `updatePreview` applies the
 * resulting offset to a fresh clone. Typed text goes through `handleText` into `m_typed`. Both
 * ways end in `finish`, which hands the change to `changeObject` and turns the offset into the
 * returned move.
 */
#include "base/grip/GripDrag.h"

#include "base/app/EditorServices.h"
#include "base/grip/EditMode.h"
#include "base/grip/GripFactory.h"
#include "base/grip/GripManager.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/UnitText.h"
#include "host/ed/selection/GripEdit.h"
#include "host/gs/ViewState.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {
constexpr const wchar_t* kPrompt = L"\nSpecify a point or a value: ";

// Raw pointers are enough, because each drag adds itself in its constructor and erases itself in
// its destructor, and drags cannot be copied.
std::vector<const ZelGripDrag*>& runningDrags() {
    static std::vector<const ZelGripDrag*> drags;
    return drags;
}

// Compares class, place and directions instead of identity, because the manager makes new grip
// objects whenever it rebuilds its cache. A grip that has moved therefore counts as a different
// one.
bool isSameGrip(const ZelRefPtr<ZelGrip>& a, const ZelRefPtr<ZelGrip>& b) {
    return a->isA() == b->isA() && a->point().isEqualTo(b->point()) && a->xDirection().isEqualTo(b->xDirection()) &&
           a->yDirection().isEqualTo(b->yDirection());
}
}  // namespace

// `hot` must not be empty. `m_grip` is bound to its last grip before the sort below reorders
// `m_hot`; it refers to the grip itself, not to the array slot, so it stays the clicked one.
// `m_all` is a copy, since the manager can drop its cached grips during the drag.
ZelGripDrag::ZelGripDrag(XoDbObjectId object, const ZelGripPointArray2& hot, XoEdInputWait& wait, bool movesSeveral)
    : m_object(object),
      m_hot(hot),
      m_all(ZelGripManager::instance().grips(object)),
      m_grip(*m_hot.back()),
      m_wait(wait),
      m_cursor(m_grip.basePoint()),
      m_movesSeveral(movesSeveral) {
    runningDrags().push_back(this);
    // Brings the hot grips into the order of `m_all`, whatever the order of the clicks. With
    // `m_all` = {A, B, C} and hot = {C, A}, the keys are 2 and 0, which gives {A, C}. A grip that
    // isn't in `m_all` would get the key 3 and go to the end.
    std::ranges::stable_sort(m_hot, {},
                             [&](const auto& grip) { return std::ranges::find(m_all, grip) - m_all.begin(); });
    const XoDbOpened<XoDbEntity> entity(object);
    // Leaves `m_start` and `m_typed` empty. `run` tests `m_start` before anything else, so the
    // methods that use the two are not reached.
    if (!entity)
        return;
    m_start.reset(static_cast<XoDbEntity*>(entity->clone()));
    m_typed.emplace(m_grip, *m_start);
    for (const ZelRefPtr<ZelGrip>& grip : m_hot)
        grip->setGripStatus(entity.get(), ZelGripStatus::Hot);
}

// The grip's own plane lends just its normal; the origin is the base point, not the current point,
// which follows the cursor.
XoGePlane ZelGripDrag::planeOf(const ZelGrip& grip) {
    const auto own = grip.workingPlane() ? grip.workingPlane()->ownPlane() : std::nullopt;
    return own ? XoGePlane(grip.basePoint(), own->normal()) : xoedPlaneOfGrip(grip.basePoint());
}

// Grips that are dragged together have no other constraint than their plane.
bool ZelGripDrag::keepsToPlane(const ZelGrip& grip, bool movesSeveral) {
    // Without a constraint the result is false, even if the grip has its own plane or several
    // grips move.
    const bool hasOwnPlane = grip.workingPlane() && grip.workingPlane()->ownPlane();
    return (hasOwnPlane || movesSeveral) && grip.constraint() && grip.constraint()->keepsToPlane();
}

void ZelGripDrag::begin() {
    // Makes the first offset zero, because `move` takes the current point minus the base point.
    m_grip.setCurrentPoint(m_grip.basePoint());
    // Converts pixels to drawing units: at 0.5 units per pixel, 30 pixels become 15 units.
    const double lineOffset = kDimensionLineOffset * XoGsViewState::current(m_object.database()).pixelSize();
    for (ZelGripDimensions* const set : m_grip.dimensions()) {
        set->deleteDimensions();
        if (set->wantsEditableDimensions())
            set->createEditableDimension(m_object, lineOffset, m_shown.dimensions);
    }
    // The dimensions must exist before a mode begins, because the mode hides those of the other modes.
    if (ZelGripEditModeSwitchBase* const modes = m_grip.editModeSwitch()) {
        // The && keeps `activate` from being called if several grips move; `applyNoMode` is called
        // for them instead. If `activate` fails for a single grip, neither `begin` nor
        // `applyNoMode` runs.
        m_hasModes = !m_movesSeveral && modes->activate() == ErrorStatus::Ok;
        if (m_hasModes)
            modes->begin();
        else if (m_movesSeveral)
            modes->applyNoMode();
    }
    // `m_ownPlane` remembers just a plane that was activated here, so that `applyModeChange` can
    // later exchange it for the plane of a mode.
    if (m_grip.workingPlane() && !m_grip.workingPlane()->isActive()) {
        m_ownPlane = m_grip.workingPlane();
        m_ownPlane->activate();
    }
    applyModeChange();
}

// Brings the typed values, the active plane, the rules of the wait and the list of constraints
// into line with the current mode. If nothing has changed, it just sets the same rules again.
void ZelGripDrag::applyModeChange() {
    const int changes = m_hasModes ? m_grip.editModeSwitch()->changes() : 0;
    // The exchange stores the new count and returns the old one, so the values typed for one mode
    // are dropped once when another takes over.
    if (std::exchange(m_modeChanges, changes) != changes)
        m_typed->clear();
    // A mode has set its own plane, which could not be activated while this one was active.
    if (m_ownPlane && !(m_ownPlane == m_grip.workingPlane())) {
        // The order matters, because one plane can't be activated while the other is active. The
        // reset makes this exchange happen at most once in a drag.
        m_ownPlane->deactivate();
        m_ownPlane.reset();
        m_grip.workingPlane()->activate();
    }
    m_wait.rules().plane = planeOf(m_grip);
    m_wait.rules().keepsToPlane = keepsToPlane(m_grip, m_movesSeveral);
    const ZelRefPtr<ZelGripConstraint>& constraint = m_grip.constraint();
    // A change of mode can bring another constraint. Each one is kept once, so that the destructor
    // can clear and deactivate them all, not just the last.
    if (constraint &&
        std::find(m_usedConstraints.begin(), m_usedConstraints.end(), constraint) == m_usedConstraints.end())
        m_usedConstraints.push_back(constraint);
}

bool ZelGripDrag::printNewMode() {
    const ZelGripEditModeSwitchBase* const modes = m_hasModes ? m_grip.editModeSwitch() : nullptr;
    const ZelGripEditMode* const mode = modes && modes->modes().size() > 1 ? modes->currentMode() : nullptr;
    // The exchange is reached only with a mode, so `m_printedMode` keeps the last one announced
    // and the same mode isn't printed twice in a row.
    if (!mode || std::exchange(m_printedMode, mode) == mode)
        return false;
    const std::wstring name = mode->name().empty() ? std::to_wstring(modes->currentModeNumber()) : mode->name();
    return xoedGuide(L"Edit mode: " + name + L" (%key ctrl up goes to the next)");
}

// The previews of the drag are made from the object at the start, so that must include the changes of the palette.
bool ZelGripDrag::refreshStart() {
    // If the object was changed, the manager has forgotten its grips and makes them anew here. If
    // number, class, place or directions differ, `m_hot` no longer describes the object and the
    // drag can't go on.
    if (!std::ranges::equal(m_all, ZelGripManager::instance().grips(m_object), isSameGrip))
        return false;
    const XoDbOpened<XoDbEntity> entity(m_object);
    // Overwrites the clone in place, so `*m_start` remains the object that `m_typed` was
    // constructed with.
    return entity && m_start->copyFrom(entity.get()) == ErrorStatus::Ok;
}

void ZelGripDrag::objectsChanged(XoApDocument* document) {
    if (std::ranges::any_of(runningDrags(), [&](auto* drag) { return drag->m_wait.document() == document; }))
        xoapDocManager()->modelessInterrupt(document);
}

ZelGripDrag::~ZelGripDrag() {
    // Comes first, so that `objectsChanged` no longer finds this drag while it is being taken
    // down.
    std::erase(runningDrags(), this);
    if (m_hasModes)
        m_grip.editModeSwitch()->end();
    for (const ZelRefPtr<ZelGripConstraint>& constraint : m_usedConstraints) {
        constraint->clearValues();
        constraint->deactivate();
    }
    // Both entries are the same plane if no mode has set another one. The check of `isActive` then
    // keeps it from being deactivated twice.
    for (const ZelRefPtr<ZelWorkingPlane>& plane : {m_grip.workingPlane(), m_ownPlane}) {
        if (plane && plane->isActive())
            plane->deactivate();
    }
    for (ZelGripDimensions* const set : m_grip.dimensions())
        set->deleteDimensions();
    const XoDbOpened<XoDbEntity> entity(m_object);
    for (const ZelRefPtr<ZelGrip>& grip : m_hot)
        grip->setGripStatus(entity.get(), ZelGripStatus::Shown);
}

// A finished drag can still return nullopt: `finish` also returns true if the object could not be
// opened, and `m_move` is then empty.
std::optional<XoEdGivenMove> ZelGripDrag::run() {
    if (!m_start)
        return {};
    begin();
    m_wait.rules().takesTab = true;
    m_wait.rules().ortho = true;
    m_wait.rules().basePoint = m_grip.basePoint();
    printNewMode();
    m_wait.prompt(kPrompt);
    if (m_wait.input().document()) {
        // Relies on the plane that `begin` has put into the rules through `applyModeChange`.
        m_cursor = m_wait.givenMove({}).onto(*m_wait.rules().plane, m_wait.rules().keepsToPlane);
        updatePreview();
    }
    for (;;) {
        const XoEdEvent event = m_wait.next();
        // Comes before the switch, so that the event is handled with the plane and constraint of
        // the mode that is current now.
        applyModeChange();
        if (printNewMode())
            xoutPrint(kPrompt);
        switch (event) {
            case XoEdEvent::Move:
                m_cursor = m_wait.input().computedPoint();
                updatePreview();
                break;
            case XoEdEvent::Point:
                m_cursor = m_wait.input().computedPoint();
                if (finishAtCursor())
                    return m_move;
                break;
            case XoEdEvent::Empty:
                // An empty answer brings no new point, so the drag finishes at the last known
                // cursor place.
                if (finishAtCursor())
                    return m_move;
                break;
            case XoEdEvent::Cancel:
                xoedCommandRunner().questionAnswered(true);
                return {};
            case XoEdEvent::Modeless:
                // `ZelGripManager::drag` reads this flag after the return and starts a new drag
                // with the new grips.
                m_isOutdated = !refreshStart();
                if (m_isOutdated)
                    return {};
                updatePreview();
                break;
            case XoEdEvent::Tab:
                m_focus.next(m_shown.dimensions);
                break;
            case XoEdEvent::Text: {
                const AfterText next = handleText(m_wait.text());
                const auto moveByValues = [&](XoDbEntity* object, XoGeVector3d& offset) {
                    return moveByTypedValues(object, offset);
                };
                if (next == AfterText::FinishAtPoint)
                    m_cursor = m_wait.input().computedPoint();
                // The two ways differ in the source of the offset: the typed values, or the grip's
                // current point. If `finish` returns false, the loop goes on and the user can
                // answer again.
                if ((next == AfterText::FinishWithValues && finish(moveByValues)) ||
                    (next == AfterText::FinishAtPoint && finishAtCursor()))
                    return m_move;
                break;
            }
            default:
                break;
        }
    }
}

// Differs from `m_grip.constraint()` if several grips move: one that doesn't cover the plane is
// then ignored, and `constrainedPoint` projects onto the plane instead.
ZelGripConstraint* ZelGripDrag::constraint() const {
    ZelGripConstraint* const constraint = m_grip.constraint().get();
    return constraint && (!m_movesSeveral || constraint->coversPlane()) ? constraint : nullptr;
}

XoGePoint3d ZelGripDrag::constrainedPoint() const {
    if (ZelGripConstraint* const constraint = this->constraint()) {
        constraint->rawPoint = m_cursor;
        XoGePoint3d point = m_cursor;
        // If the constraint finds no place for the cursor, the grip stays where the last preview
        // put it.
        return constraint->constrainPoint(point) == ErrorStatus::Ok ? point : m_grip.currentPoint();
    }
    // A constraint that is ignored for now still ties the grip to its plane: with the plane z = 0,
    // the cursor (3, 4, 5) gives (3, 4, 0). Without any constraint, the cursor place is taken as
    // it is.
    const bool hasOtherConstraint = m_grip.constraint().get() != nullptr;
    return hasOtherConstraint ? planeOf(m_grip).closestPoint(m_cursor) : m_cursor;
}

void ZelGripDrag::updatePreview() {
    // Must come before `move`, which computes its offset from the current point.
    m_grip.setCurrentPoint(constrainedPoint());
    XoGeVector3d x, y;
    if (constraint() && constraint()->gripDirections(x, y) == ErrorStatus::Ok)
        m_grip.setTurnedDirections(x, y);

    // A new clone for each preview keeps offsets from adding up: cursor places 5 and then 8 units
    // from the base move the clones by 5 and by 8, not by 13.
    const std::unique_ptr<XoDbEntity> moved(static_cast<XoDbEntity*>(m_start->clone()));
    move(moved.get());
    for (ZelGripDimensions* const set : m_grip.dimensions())
        set->update();  // must follow the move, because some sets take their values from it
    m_shown.draw(moved.get());
    drawFeedback();
}

// If several grips are hot, all are moved by the offset that the values give the clicked one.
ErrorStatus ZelGripDrag::moveByTypedValues(XoDbEntity* object, XoGeVector3d& offset) {
    if (m_hot.size() == 1 || !m_grip.factory())
        return m_typed->apply(object, offset);
    offset = m_typed->offset();
    return m_grip.factory()->dragGrips(object, m_hot, offset);
}

// Don't cache the offset between calls: a grip can move its own base point.
ErrorStatus ZelGripDrag::move(XoDbEntity* object) const {
    const XoGeVector3d offset = m_grip.currentPoint() - m_grip.basePoint();
    return m_hot.size() == 1 || !m_grip.factory() ? m_grip.moveObject(object, offset)
                                                  : m_grip.factory()->dragGrips(object, m_hot, offset);
}

// A number is a value for the dimension that has the focus. If it was ended by Tab, the drag continues; after Enter,
// the drag is finished.
ZelGripDrag::AfterText ZelGripDrag::handleText(const std::wstring& text) {
    const auto dimension = m_focus.find(m_shown.dimensions);
    double value = 0;
    const bool isValue =
        dimension && (dimension->dimension->isAngular() ? xodbAngToF(text, -1, value) : xodbDisToF(text, -1, value));
    // Text that is no value for a focused dimension is next offered to the wait as a distance.
    // Only if that fails, too, is it refused and the prompt repeated.
    if (!isValue) {
        if (m_wait.takeTextAsDistance())
            return AfterText::FinishAtPoint;
        xoedCommandRunner().answerRefused(text);
        xoutPrintf(L"\n%s%s", kXoEdPointForms, kPrompt);
        return AfterText::Continue;
    }
    // Asked before the value is used, so a Tab is taken from the queue even if the value is then
    // refused.
    const bool isTab = XoEdInputQueue::instance().takeTab(m_wait.document());
    if (isTab) {
        xoedPressKey(m_wait.document(), kXoEdTabKey, true);
        xoedPressKey(m_wait.document(), kXoEdTabKey, false);
    }
    // `Finishes` ends the drag even after Tab. `Locked` leaves the decision to the key: Tab moves
    // the focus on and shows the new preview, Enter finishes.
    switch (m_typed->take(dimension, value)) {
        case ZelGripTypedValues::Taken::Refused:
            xoutPrint(kXoEdValueNotPossible);
            return AfterText::Continue;
        case ZelGripTypedValues::Taken::Finishes:
            return AfterText::FinishWithValues;
        case ZelGripTypedValues::Taken::Locked:
            break;
    }
    if (!isTab)
        return AfterText::FinishWithValues;
    m_focus.next(m_shown.dimensions);
    updatePreview();
    return AfterText::Continue;
}

bool ZelGripDrag::finishAtCursor() {
    // Brings the grip's current point up to `m_cursor`, which the caller may just have set.
    updatePreview();
    return finish([&](XoDbEntity* object, XoGeVector3d& offset) {
        // Read before `move`, which can shift the base point and with it the difference.
        offset = m_grip.currentPoint() - m_grip.basePoint();
        return move(object);
    });
}

// Returns the place that the user has given, unless a constraint or a typed value has led the grip elsewhere.
XoEdGivenMove ZelGripDrag::moveBy(const XoGeVector3d& offset) const {
    const XoEdWaitRules& rules = m_wait.rules();
    const XoEdGivenMove given = m_wait.givenMove(*rules.basePoint);
    const XoGeVector3d normal = rules.plane->normal();
    if (offset.isEqualTo(given.inPlane(normal, rules.keepsToPlane), XoGeContext::gTol.at(*rules.basePoint)))
        return given;
    // A zero offset has no direction, so it is tested separately and counts as lying in the plane.
    // With the normal (0, 0, 1), the offset (3, 4, 0) lies in the plane and (0, 0, 2) doesn't.
    const bool isInPlane = offset.isZeroLength() || offset.isPerpendicularTo(normal);
    return {offset, XoGsViewState::current(m_object.database()).viewDirection(), !isInPlane};
}

bool ZelGripDrag::finish(const std::function<ErrorStatus(XoDbEntity*, XoGeVector3d&)>& change) {
    xoedCommandRunner().questionAnswered(false);
    XoGeVector3d offset;
    const Answer answer = changeObject(m_object, [&](XoDbEntity* object) { return change(object, offset); });
    // An unchanged object is a success only for a zero offset: putting the grip back on its start
    // ends the drag, whereas an offset of 5 without effect is reported and asked for again.
    if (answer == Answer::Changed || (answer == Answer::Unchanged && offset.isZeroLength()))
        m_move = moveBy(offset);
    if (m_move || answer == Answer::NotOpened)
        return true;
    // A refusal needs no message here, because `changeObject` has already printed the reason.
    if (answer == Answer::Unchanged)
        xoutReportFailure(kNotPossible);
    m_typed->clear();
    xoutPrint(kPrompt);
    return false;
}

ZelGripDrag::Answer ZelGripDrag::changeObject(XoDbObjectId id, const std::function<ErrorStatus(XoDbEntity*)>& change) {
    if (ZelAppEditorServices* const services = ZelAppEditorServices::get())
        services->setAnchorRememberedId(id);  // protects the objects that are anchored to this one
    XoDbEntity* object = nullptr;
    ErrorStatus status = xodbOpenObject(object, id, XoDb::OpenMode::ForWrite);
    Answer answer = Answer::NotOpened;
    if (object) {
        status = change(object);
        // `isChanged` is read while the object is still open, before the close or cancel below.
        answer = status != ErrorStatus::Ok ? Answer::Refused
                 : object->isChanged()     ? Answer::Changed
                                           : Answer::Unchanged;
        status == ErrorStatus::Ok ? object->close() : object->cancel();
    }
    // If the object could not be opened, the status is still that of the open call, so this
    // message covers both kinds of failure.
    if (status != ErrorStatus::Ok)
        xoutReportFailure(xoFormat(L"\nThe object was not changed: %s", voloErrorStatusText(status)));
    return answer;
}

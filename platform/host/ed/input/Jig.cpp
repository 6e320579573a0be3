/*
 * Runs a drag as an exchange between `drag`, the sampler and the acquire functions. In each round
 * `drag` refreshes the dimensions, clears `met` and calls the sampler. The acquire function called
 * there waits in `acquire`, which notes in the Run what kind of event ended the wait. `settle`
 * then combines this note with the sampler's status to redraw, go on or end. The status alone
 * would not do, because a move and a click both reach the sampler as kNormal.
 */
#include "host/ed/input/Jig.h"

#include "host/ap/DocumentManager.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/UnitText.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/ViewState.h"
#include "system/process/Output.h"

XO_HOST_CLASS_BODY(XoEdJig, XoRxObject, nullptr, nullptr)

namespace {
// The innermost drag. The ones around it are linked through `m_outer`.
XoEdCommandVariable<XoEdRunningDrag*> runningDrag;
}  // namespace

// Becomes the current drag until the destructor puts the outer one back, so nested drags must end
// in reverse order, as objects on the stack do.
XoEdRunningDrag::XoEdRunningDrag()
    : feedback(std::make_shared<XoGiRecorder>()), m_outer(std::exchange(*runningDrag, this)) {}
XoEdRunningDrag::~XoEdRunningDrag() {
    *runningDrag = m_outer;
}
XoEdRunningDrag* XoEdRunningDrag::current() {
    return *runningDrag;
}

// A null entity leaves the last picture in place. Otherwise a new recorder is made each time, so
// whoever still holds the earlier one keeps that picture unchanged.
void XoEdRunningDrag::draw(XoDbEntity* entity) {
    if (!entity)
        return;
    picture = std::make_shared<XoGiRecorder>(entity->database());
    picture->setView(XoGsViewState::current().viewInfo());
    picture->draw(entity);
}

// The state of one call of `drag`. It hangs itself into `m_run` and restores the previous value at
// the end, so a jig can be dragged again from within its own drag.
struct XoEdJig::Run {
    enum class Met { Nothing, Move, Answer, Enter, Ended, DimensionValue };

    explicit Run(XoEdJig& owner, XoEdInputWait& input)
        : jig(owner), outer(std::exchange(owner.m_run, this)), wait(input) {}
    ~Run() { jig.m_run = outer; }
    Run(const Run&) = delete;
    Run& operator=(const Run&) = delete;

    // Keeps the status in the Run as well, because the sampler may not pass on what the acquire
    // function returned.
    int32_t ends(int32_t how) {  // Returns `how`.
        met = Met::Ended;
        return end = how;
    }

    XoEdJig& jig;
    Run* outer;
    XoEdInputWait& wait;
    XoEdRunningDrag drag;
    XoEdDimFocus focus;
    Met met = Met::Nothing;
    int32_t end = kNormal;  // The result of `drag` after a keyword, a cancel or an interrupt.
    double typedValue = 0;  // The value for the dimension in focus.
    bool hasPrompted = false;
};

XoEdJig::XoEdJig() = default;
XoEdJig::~XoEdJig() = default;

int32_t XoEdJig::sampler() {
    return kNormal;
}
bool XoEdJig::update() {
    return true;
}
XoDbEntity* XoEdJig::entity() const {
    return nullptr;
}
XoEdDimDataArray* XoEdJig::dimData(double) {
    return nullptr;
}
// With this default, a value typed for a dimension is refused and the drag goes on.
Volo::ErrorStatus XoEdJig::setDimValue(const XoEdDimData*, double) {
    return Volo::ErrorStatus::NotApplicable;
}

int32_t XoEdJig::drag() {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return kCancel;
    // Must be declared before `run`, which holds a reference to it.
    XoEdInputWait wait(document, {});
    Run run(*this, wait);
    std::optional<int32_t> result;
    while (!result) {
        // Asked again in each round, since the view can change while the drag waits. This must
        // come before the sampler, because `acquire` and `takeText` look for the dimension in
        // focus in this copy. Null becomes an empty array, which leaves nothing to focus.
        const XoEdDimDataArray* const dimensions = dimData(XoGsViewState::current(document->database()).pixelSize());
        run.drag.dimensions = dimensions ? *dimensions : XoEdDimDataArray();
        run.met = Run::Met::Nothing;
        result = settle(sampler());
    }
    // Reported once per drag, not per event. Only kCancel counts as cancelled; kModeless and
    // kEmpty do not.
    xoedCommandRunner().questionAnswered(*result == kCancel);
    return *result;
}

// Any status other than kNormal and kNoChange counts as not accepted. What that leads to depends
// on `met`.
std::optional<int32_t> XoEdJig::settle(int32_t answer) {
    const bool isAccepted = answer == kNormal || answer == kNoChange;
    switch (m_run->met) {
        case Run::Met::Move:
            if (!isAccepted)
                return answer;
            if (answer == kNormal)
                updateAndDraw();
            return {};
        case Run::Met::Answer:
            if (!isAccepted)
                return answer;
            updateAndDraw();
            return kNormal;
        case Run::Met::Enter:
            // Whatever status the sampler chose, the caller of `drag` gets kEmpty.
            if (!isAccepted)
                return kEmpty;
            updateAndDraw();  // The sampler has accepted Enter as a default value.
            return kNormal;
        case Run::Met::Ended:
            // The drag ends even if the sampler hides the reason. After Esc, a sampler that
            // returns kNormal still gives kCancel, while one that returns kOther gives kOther.
            return isAccepted ? m_run->end : answer;
        case Run::Met::DimensionValue: {
            // The sampler's status is not used here. Success ends the drag without
            // `updateAndDraw`, so `setDimValue` has to apply the value to the object itself.
            const auto dimension = m_run->focus.find(m_run->drag.dimensions);
            if (dimension && setDimValue(dimension.get(), m_run->typedValue) == Volo::ErrorStatus::Ok)
                return kNormal;
            xoutPrint(kXoEdValueNotPossible);
            return {};
        }
        case Run::Met::Nothing:
            break;
    }
    // The sampler has called no acquire function. Its input is discarded, so that Esc still ends the drag.
    if (!isAccepted)
        return answer;
    if (answer == kNormal)
        updateAndDraw();
    return m_run->wait.next() == XoEdEvent::Cancel ? std::optional<int32_t>(kCancel) : std::nullopt;
}

void XoEdJig::updateAndDraw() {
    if (update())
        m_run->drag.draw(entity());
}

// An angle is taken in the XY plane of the current UCS, and the height is dropped. If the UCS is
// turned by 90 degrees about the world Z axis, a point 5 units along world Y from the base becomes
// (5, 0), which gives angle 0.
double XoEdJig::measure(Wanted wanted, const XoGePoint3d& from, const XoGePoint3d& world) {
    if (wanted == Wanted::Distance)
        return from.distanceTo(world);
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    return (ucs.inverse() * (world - from)).convert2d().angle();
}

// The prompt is added to the message, so that the question is on view again. Zero is compared
// exactly.
bool XoEdJig::refuses(double number) const {
    const bool isZero = (m_controls & kNoZero) && number == 0;
    const bool isNegative = (m_controls & kNoNegative) && number < 0;
    if (isZero || isNegative)
        xoutPrint((isZero ? L"\nThe value must not be zero." : L"\nThe value must not be negative.") + m_prompt);
    return isZero || isNegative;
}

// Handles typed text: a keyword, or else a value, which goes to the dimension in focus if there is one.
std::optional<int32_t> XoEdJig::takeText(Wanted wanted, double& number) {
    Run& run = *m_run;
    const std::wstring& text = run.wait.text();
    // Keywords come first, so a keyword that also reads as a number is taken as the keyword. Its
    // number becomes the result of the drag.
    if (const int keyword = XoEdKeywords(m_keywords.c_str()).match(text))
        return run.ends(keyword);
    // Only a point question can pass typed text to a dimension. For distances and angles the text
    // is the answer itself.
    const auto dimension = wanted == Wanted::Point ? run.focus.find(run.drag.dimensions) : nullptr;
    const bool isAngle =
        wanted == Wanted::Angle || (dimension && dimension->dimension && dimension->dimension->isAngular());
    const bool isValue = isAngle ? xodbAngToF(text, -1, number) : xodbDisToF(text, -1, number);
    if (isValue && dimension) {
        run.met = Run::Met::DimensionValue;
        run.typedValue = number;
        // Not kNormal, so `acquirePoint` leaves the sampler's point as it was. `settle` hands over
        // the value.
        return kOther;
    }
    // A point question gets here with text that no dimension took. "5" then means the place 5
    // units from the base point towards the cursor.
    if (wanted == Wanted::Point ? !run.wait.takeTextAsDistance() : !isValue) {
        xoedCommandRunner().answerRefused(text);
        xoutPrintf(L"\n%s%s", wanted == Wanted::Point ? kXoEdPointForms : L"This is not a valid answer.", m_prompt);
        return {};
    }
    if (wanted != Wanted::Point && refuses(number))
        return {};
    run.met = Run::Met::Answer;
    return kNormal;
}

int32_t XoEdJig::acquire(Wanted wanted, const XoGePoint3d* base, XoGePoint3d& point, double& number) {
    // An acquire function called outside `drag` has nothing to wait on.
    if (!m_run)
        return kCancel;
    Run& run = *m_run;
    // Later rounds must not print the prompt again, as each mouse move is a round.
    if (!std::exchange(run.hasPrompted, true))
        run.wait.prompt(m_prompt);
    XoEdWaitRules& rules = run.wait.rules();
    rules.ortho = (m_controls & kOrtho) != 0;
    rules.takesTab = true;
    // Set on each call, since a sampler can use another base point, or none, from one event to the
    // next.
    rules.basePoint = base ? std::optional(*base) : std::nullopt;
    if (wanted == Wanted::Point)
        run.focus.find(run.drag.dimensions);  // Called for each event, so that no change of flags is missed.

    for (;;) {
        // Read before the answer becomes the last point itself.
        const XoGePoint3d from = base ? *base : run.wait.document()->database()->spaces().lastPoint();
        const XoEdEvent event = run.wait.next();
        switch (event) {
            case XoEdEvent::Move:
            case XoEdEvent::Point:
                point = run.wait.input().computedPoint();
                if (wanted != Wanted::Point)
                    number = measure(wanted, from, point);
                // Only a click is checked. Moves pass, so with kNoZero the sampler can still see a
                // distance of 0 while the cursor is on the base point, but a click there is
                // refused and the wait goes on.
                if (event == XoEdEvent::Point && wanted != Wanted::Point && refuses(number))
                    continue;
                run.met = event == XoEdEvent::Move ? Run::Met::Move : Run::Met::Answer;
                return kNormal;
            case XoEdEvent::Empty:
                run.met = Run::Met::Enter;
                return kEmpty;
            case XoEdEvent::Cancel:
                return run.ends(kCancel);
            case XoEdEvent::Modeless:
                return run.ends(kModeless);
            case XoEdEvent::Tab:
                run.focus.next(run.drag.dimensions);
                continue;
            case XoEdEvent::Text:
                if (const std::optional<int32_t> answer = takeText(wanted, number)) {
                    // Read after `takeText`, which may have moved the input point to the typed
                    // distance.
                    point = run.wait.input().computedPoint();
                    return *answer;
                }
                continue;
            default:
                continue;
        }
    }
}

// `out` is written only on kNormal, so after Enter, Esc or a keyword the sampler still has its
// previous value. The other acquire functions keep to this too.
int32_t XoEdJig::acquirePoint(XoGePoint3d& out) {
    XoGePoint3d point;
    double unused = 0;
    const int32_t status = acquire(Wanted::Point, nullptr, point, unused);
    if (status == kNormal)
        out = point;
    return status;
}
int32_t XoEdJig::acquirePoint(XoGePoint3d& out, const XoGePoint3d& base) {
    XoGePoint3d point;
    double unused = 0;
    const int32_t status = acquire(Wanted::Point, &base, point, unused);
    if (status == kNormal)
        out = point;
    return status;
}
int32_t XoEdJig::acquireNumber(Wanted wanted, const XoGePoint3d* base, double& out) {
    XoGePoint3d unused;
    double number = 0;
    const int32_t status = acquire(wanted, base, unused, number);
    if (status == kNormal)
        out = number;
    return status;
}
int32_t XoEdJig::acquireDist(double& out) {
    return acquireNumber(Wanted::Distance, nullptr, out);
}
int32_t XoEdJig::acquireDist(double& out, const XoGePoint3d& base) {
    return acquireNumber(Wanted::Distance, &base, out);
}
int32_t XoEdJig::acquireAngle(double& out) {
    return acquireNumber(Wanted::Angle, nullptr, out);
}
int32_t XoEdJig::acquireAngle(double& out, const XoGePoint3d& base) {
    return acquireNumber(Wanted::Angle, &base, out);
}

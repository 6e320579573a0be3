/*
 * A timer that fires once and is set again drives the redrawing. Each tick kills the timer, draws
 * at most one slice and rearms only while drawSlice says that it is still needed. Apart from that,
 * the command reactor switches the session's output mode on when an export command starts and off
 * when it ends.
 */
#include "app/views/ProgressiveUpdate.h"

#include "app/views/ViewportInvalidater.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/CommandStack.h"
#include "host/ed/input/Jig.h"
#include "host/gs/Screen.h"
#include "host/gs/View.h"
#include "system/process/Clock.h"
#include "util/ClassAnnouncement.h"

using Brennix::Morvane::PAL::Timer;

ZEL_CORE_CLASS_BODY(ZelCommandStackReactorProgressiveUpdate, XoEdCommandStackReactor, nullptr)

// --- The timer ---

static bool isViewBusy() {
    // Without a 3D view there is nothing to wait for, so the slices go ahead.
    const XoGsView* view = zelCurrentGraphicsView();
    return view && view->isBusy();
}

// Draws a slice unless the view is busy. Returns whether the timer is still needed.
static bool drawSlice() {
    // True keeps the timer alive, so the slice is tried again on the next tick instead of being
    // lost.
    if (!xodbWorkingDatabase() || isViewBusy())
        return true;
    if (!zelBaseProgressiveUpdatePending())
        return false;
    zelBaseProgressiveUpdateStep();
    // A running drag earns another tick even when nothing is pending; if there is still nothing by
    // then, that tick ends the timer.
    const bool isNeeded = zelBaseProgressiveUpdatePending() || XoEdRunningDrag::current();
    xoedUpdateDisplay();
    return isNeeded;
}

// Declared ahead because arm and onTimer refer to each other.
static void onTimer(CWnd* view, uint32_t, uintptr_t id, uint32_t);

static uintptr_t arm(CWnd* view, uintptr_t id) {
    constexpr uint32_t kPeriod = 10;
    return Timer::set(view, id, kPeriod, &onTimer);
}

static void onTimer(CWnd* view, uint32_t, uintptr_t id, uint32_t) {
    // Killed before drawing, so that a slice that takes longer than the period isn't interrupted
    // by further ticks of the same timer.
    Timer::kill(view, id);
    if (drawSlice())
        arm(view, id);
}

static constexpr uintptr_t kTimer = 0x2011;

uintptr_t zelStartProgressiveUpdate(CWnd* view) {
    return arm(view, kTimer);
}

void zelStopProgressiveUpdate() {
    // A timer belongs to a view as well as to an id, so the one without a view and those of the
    // open documents are killed one by one.
    Timer::kill(nullptr, kTimer);
    if (const XoApDocManager* documents = xoapDocManager())
        for (const XoApDocument* document : documents->documents())
            Timer::kill(document->view(), kTimer);
}

// --- Export formats ---

static void setOutputMode(const XoEdCommand* command, bool on) {
    // A null command matches neither name and leaves the output mode alone.
    const std::wstring_view name = command ? command->globalName() : L"";
    if (name == L"EXPORTDWF")
        zelBaseSetOutputMode(zelBaseSession(), ZelBaseSession::kDwf, on);
    else if (name == L"DGNEXPORT")
        zelBaseSetOutputMode(zelBaseSession(), ZelBaseSession::kDgn, on);
}

void ZelCommandStackReactorProgressiveUpdate::commandWillStart(XoEdCommand* command) {
    setOutputMode(command, true);
}
void ZelCommandStackReactorProgressiveUpdate::commandEnded(XoEdCommand* command) {
    setOutputMode(command, false);
}

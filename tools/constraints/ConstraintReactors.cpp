/*
 * Sets up picking for the host's constraint commands and takes it down when they end. One static
 * reactor per command sits in a tuple and finds its command by name, through
 * newConstraintCommandStackReactor() for commands that exist already and through commandAdded()
 * for later ones. While a command runs, the Tab key watch, the input context reactor and the
 * selection callback are registered, and the shared ZelConstraintAddingContext holds the
 * candidates and the command's family. Commands are given bare pointers into the tuple, so
 * detachConstraintCommandReactors() has to run while the tuple still exists.
 */
#include "tools/constraints/ConstraintReactors.h"

#include <tuple>

#include "app/subsystems/Tools.h"
#include "base/app/SystemTools.h"
#include "base/constraints/ConstraintSupport.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/WinMsg.h"
#include "host/gs/Screen.h"
#include "system/windows/Messages.h"
#include "tools/constraints/ConstraintAddingContext.h"
#include "tools/constraints/ConstraintPicking.h"
#include "util/ClassAnnouncement.h"

// Each class names its direct base, and the list keeps bases ahead of the classes derived from
// them. RuntimeClasses.cpp repeats the same classes and bases, so a change here has to be made
// there as well.
ZEL_CORE_CLASS_BODY(ZelCommandReactorConstraintBase, XoEdCommandReactor, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraint, ZelCommandReactorConstraintBase, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraint, ZelCommandReactorConstraintBase, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorAutoConstraint, ZelCommandReactorConstraintBase, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintHorizontal, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintVertical, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintPerpendicular, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintTangent, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintParallel, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintSmooth, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintCoincident, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintCollinear, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintConcentric, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintSymmetric, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintEqual, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorGeomConstraintFix, ZelCommandReactorGeomConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintLinear, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintAligned, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintHorizontal, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintVertical, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintAngular, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintRadius, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDimConstraintDiameter, ZelCommandReactorDimConstraint, nullptr)
ZEL_CORE_CLASS_BODY(ZelCoreConstraintCommandStackReactor, XoEdCommandStackReactor, nullptr)
ZEL_CORE_CLASS_BODY(ZelCommandReactorDim, XoEdCommandReactor, nullptr)

namespace {

// A tuple, because every reactor has its own type and is stored by value.
// ZelCommandReactorConstraintBase is left out since its commandName() is pure virtual. A new
// reactor class is attached to its command only once it is listed here.
std::tuple<ZelCommandReactorGeomConstraint, ZelCommandReactorDimConstraint, ZelCommandReactorAutoConstraint,
           ZelCommandReactorGeomConstraintHorizontal, ZelCommandReactorGeomConstraintVertical,
           ZelCommandReactorGeomConstraintPerpendicular, ZelCommandReactorGeomConstraintTangent,
           ZelCommandReactorGeomConstraintParallel, ZelCommandReactorGeomConstraintSmooth,
           ZelCommandReactorGeomConstraintCoincident, ZelCommandReactorGeomConstraintCollinear,
           ZelCommandReactorGeomConstraintConcentric, ZelCommandReactorGeomConstraintSymmetric,
           ZelCommandReactorGeomConstraintEqual, ZelCommandReactorGeomConstraintFix,
           ZelCommandReactorDimConstraintLinear, ZelCommandReactorDimConstraintAligned,
           ZelCommandReactorDimConstraintHorizontal, ZelCommandReactorDimConstraintVertical,
           ZelCommandReactorDimConstraintAngular, ZelCommandReactorDimConstraintRadius,
           ZelCommandReactorDimConstraintDiameter>
    reactors;
ZelConstraintInputContextReactor inputContextReactor;
ZelConstraintSelectionCallback selectionCallback;

// Calls the action on the reactors in tuple order. They are passed by reference, so that
// addReactor() gets the address of the stored object and not that of a copy.
template <class Action>
void forEachReactor(Action action) {
    std::apply([&](auto&... reactor) { (action(reactor), ...); }, reactors);
}

ZelConstraintAddingContext& addingContext() {
    return ZelConstraintAddingContext::instance();
}

// Returns null in products that cannot constrain their objects.
XoEdInputPointManager* inputPointsForPicking() {
    constexpr int kCanPickConstraints = 3;
    XoApDocument* const document = xoapCurrentDocument();
    // Groups as (document && (flags & 3)) ? manager : null, so either of the two low bits is
    // enough: flags of 2 give 2 & 3 = 2 and pass, flags of 4 give 0 and yield null.
    return document && ZelSystemTools::productModeFlags() & kCanPickConstraints ? document->inputPointManager()
                                                                                : nullptr;
}

// Makes the host pick again. The moves alternate in direction, so that the cursor does not drift.
void nudgeCursor() {
    // Static, so that the sign survives from one call to the next. With the cursor at (100, 50) in
    // the view, one call reports (101, 51) and the following one (99, 49).
    static int offset = 1;
    CWnd* const view = VoloGetCurrentDwgView();
    CPoint cursor;
    if (!view || !GetCursorPos(&cursor))
        return;
    // The view has the focus while it handles the move; the window that had it before gets it back
    // afterwards.
    CWnd* const focused = view->setFocus();
    cursor = view->toClient(cursor);
    // The casts to 16 bits keep a negative coordinate inside its own half of the message
    // parameter: -1 becomes 0xFFFF, where a plain conversion would also set the bits that belong
    // to y.
    const uint32_t x = static_cast<uint16_t>(cursor.x + offset), y = static_cast<uint16_t>(cursor.y + offset);
    // SendMessageW returns only after the view has handled the move, so the focus must not be
    // restored before it. Only the message carries the shifted position; the real cursor stays
    // where it is.
    SendMessageW(view, WM_MOUSEMOVE, 0, static_cast<intptr_t>(y << 16 | x));
    if (focused)
        focused->setFocus();
    offset = -offset;
}

// The step to the next candidate comes before the nudge, so that the new pick already sees it, and
// the display is updated last to show the outcome. Other keys and messages leave at once.
void watchTabKey(const XoWindowMessage* message) {
    if (message->message != WM_KEYDOWN || message->wParam != uintptr_t{kXoEdTabKey})
        return;
    addingContext().nextCandidate();
    nudgeCursor();
    xoedUpdateDisplay();
}

}  // namespace

// --- While a command runs ---

void ZelCommandReactorConstraintBase::commandWillStart(XoEdCommand*) {
    // Cleared before anything is registered, so that no callback meets candidates left by an
    // earlier command.
    addingContext().reset();
    xoedRegisterWatchWinMsg(&watchTabKey);
    // Without an input point manager only this reactor is left out; the Tab key watch and the
    // selection callback are registered all the same.
    if (XoEdInputPointManager* const inputPoints = inputPointsForPicking())
        inputPoints->addInputContextReactor(&inputContextReactor);
    xoedRegisterConstraintSelectionCallback(&selectionCallback);
}

// Undoes what commandWillStart() registered. The derived reactors do not override it, so
// endConstraining() also runs after geometric and dimensional commands, although only the
// automatic reactor calls beginAutoConstraining().
void ZelCommandReactorConstraintBase::commandEnded(XoEdCommand*) {
    xoedRemoveWatchWinMsg(&watchTabKey);
    addingContext().resetCandidateIndex();
    if (XoEdInputPointManager* const inputPoints = inputPointsForPicking())
        inputPoints->removeInputContextReactor(&inputContextReactor);
    addingContext().setCommandFamily(ZelConstraintFamily::None);
    xoedUnregisterConstraintSelectionCallback(&selectionCallback);
    ZelConstraintSupport::endConstraining();
}

void ZelCommandReactorGeomConstraint::commandWillStart(XoEdCommand* command) {
    // The base call has to come first: it resets the context, and the family must be set after
    // that. The other two families keep the same order.
    ZelCommandReactorConstraintBase::commandWillStart(command);
    addingContext().setCommandFamily(ZelConstraintFamily::Geometric);
}

void ZelCommandReactorDimConstraint::commandWillStart(XoEdCommand* command) {
    ZelCommandReactorConstraintBase::commandWillStart(command);
    addingContext().setCommandFamily(ZelConstraintFamily::Dimensional);
}

void ZelCommandReactorAutoConstraint::commandWillStart(XoEdCommand* command) {
    ZelCommandReactorConstraintBase::commandWillStart(command);
    addingContext().setCommandFamily(ZelConstraintFamily::Automatic);
    ZelConstraintSupport::beginAutoConstraining();
}

// --- Attaching and detaching ---

void ZelCommandReactorConstraintBase::attachTo(XoEdCommand* command) {
    // Case does not matter, so a command named GCHORIZONTAL gets the reactor whose name is
    // gcHorizontal. A null command is ignored.
    if (command && xoEqualNoCase(command->globalName(), commandName()))
        command->addReactor(this);
}

void ZelCommandReactorConstraintBase::detachFromCommandStack() {
    // The command is looked up by name again, since the reactor keeps no pointer to it. If the
    // stack or the command is gone, nothing is left to detach from.
    const XoEdCommandStack* const stack = xoedCommandStack();
    if (XoEdCommand* const command = stack ? stack->lookupGlobal(commandName()) : nullptr)
        command->removeReactor(this);
}

void attachConstraintCommandReactor(XoEdCommand* command) {
    // Offers the command to the whole tuple; the name test in attachTo() picks the reactor that
    // fits, and a command of another kind gets none.
    forEachReactor([&](ZelCommandReactorConstraintBase& reactor) { reactor.attachTo(command); });
}

void detachConstraintCommandReactors() {
    forEachReactor([](ZelCommandReactorConstraintBase& reactor) { reactor.detachFromCommandStack(); });
}

void ZelCoreConstraintCommandStackReactor::commandAdded(XoEdCommand* command) {
    attachConstraintCommandReactor(command);
}

void ZelCoreConstraintCommandStackReactor::commandEnded(XoEdCommand* command) {
    // Passed on without a name test, unlike the reactors above, which hear only from the command
    // they are attached to.
    ZelConstraintSupport::commandEnded(command);
}

// When the module is loaded into a running host, the commands exist already.
std::shared_ptr<XoEdCommandStackReactor> newConstraintCommandStackReactor() {
    // This loop covers the commands present now, and commandAdded() of the returned reactor those
    // that come later. Without a stack the loop is skipped, but the reactor is still created.
    if (const XoEdCommandStack* const stack = xoedCommandStack())
        for (XoEdCommand* const command : stack->commands())
            attachConstraintCommandReactor(command);
    return std::make_shared<ZelCoreConstraintCommandStackReactor>();
}

/*
 * Turns typed items, menu items, gestures, LISP expressions and palette changes into Run
 * descriptions and carries them out in the current document. Except for menu items, which need no
 * lock here, carryOut locks the document, opens an undo group with a restore point and goes on to
 * runInFrame or changeFromPalette. The work passes through handle and attempt, which store an
 * exception in the Run, and takeBackIfBroken then restores the drawing. The input callbacks and
 * the queries share the frames that runInFrame pushes, kept for each document in m_activities.
 */
#include "host/ed/CommandRunner.h"

#include "host/ap/CurrentState.h"
#include "host/ap/EventLog.h"
#include "host/ap/HostServices.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/RestorePoint.h"
#include "host/ed/CommandThreads.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/Editor.h"
#include "host/ed/HostLoop.h"
#include "host/ed/Lisp.h"
#include "host/ed/Variables.h"
#include "host/ed/input/Guidance.h"
#include "system/objects/FlagScope.h"
#include "system/process/Failures.h"
#include "system/process/Memory.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

XoPickfirstKeeper::~XoPickfirstKeeper() = default;

// What an exception in a handler or in one of the reactors has said, unless there was none.
using XoEdProblem = std::optional<std::wstring>;

// Describes what to run: a command, a LISP expression, a gesture or a palette change.
struct XoEdCommandRunner::Run {
    // runMenuItem leaves this at Command with a null `command`. That works because it calls handle
    // and endModeless directly and never reaches runInFrame, which dereferences the command.
    enum Kind { Command, Lisp, Gesture, Modeless } kind = Command;
    // Passed to lockDocument. It differs from `name` for palette changes, where the context "X"
    // gives the lock name "#X" and the name "X".
    std::wstring lockName;
    std::wstring name;  // in upper case
    // Holds a share for the length of the run, so that the handler and the end notices still have
    // an object if the command leaves the stack meanwhile.
    std::shared_ptr<XoEdCommand> command;
    bool isTransparent = false;
    std::function<void()> work;
    XoEdOutcome outcome = XoEdOutcome::Ended;
    XoEdProblem problem;
};

namespace {

// Not owned. While it is null, runInFrame leaves out all handling of the selection.
XoPickfirstKeeper* pickfirstKeeper = nullptr;

// The commands that can run without an open document.
constexpr const wchar_t* kWithoutDocument[] = {L"NEW", L"OPEN", L"RECOVER", L"QUIT"};

// Commands that share their names with options, which a question may only offer later.
constexpr std::wstring_view kOftenOptions[] = {L"CLOSE", L"UNDO", L"U"};

// Opens a group for an outermost run. A nested one leaves the object empty, so that its changes
// fall into the outer group and are undone with it.
class UndoGroup {
public:
    UndoGroup(XoApDocument& document, const std::wstring& name, bool isNested) {
        if (isNested)
            return;
        // An object ID is kept in place of a pointer to the drawing, because it can still be asked
        // for its database after the drawing has been closed.
        m_anyObject = document.database()->rootDictionaryId();
        document.database()->journal()->beginGroup(name.c_str());
    }
    UndoGroup(const UndoGroup&) = delete;
    UndoGroup& operator=(const UndoGroup&) = delete;
    ~UndoGroup() {
        if (XoDbDatabase* const drawing = m_anyObject.database())  // A menu item can have closed it.
            drawing->journal()->endGroup();
    }

private:
    XoDbObjectId m_anyObject;  // of the drawing; null if there is no group
};

XoEdCommandVariable<XoEdProblem*> problemOfRun;  // Of the innermost run; null if nothing runs.

// The name "ERASE" with the problem "no layer" gives "ERASE failed: no layer"; an empty problem
// gives "ERASE failed."
void reportProblem(const std::wstring& name, const std::wstring& problem) {
    xoutReportFailure(problem.empty() ? xoFormat(L"\n%s failed.\n", name)
                                      : xoFormat(L"\n%s failed: %s\n", name, problem));
}

void noteOpenQuestion(const std::wstring& question) {
    xoutNoteFailure(L"The input ended before this was answered: " + xoTrimmed(question));
}

// If nothing runs, the problem is printed at once. Otherwise the innermost run stores it, for
// takeBackIfBroken to find. If that run already has a problem, the new one is dropped, so that the
// first cause is reported.
void noteReactorFailure(const std::wstring& problem) {
    if (!*problemOfRun)
        reportProblem(L"A reactor", problem);
    else if (!**problemOfRun)
        **problemOfRun = problem;
}

// Lets exceptions in reactors break off a run.
class ProblemScope {
public:
    explicit ProblemScope(XoEdProblem& problem) : m_outer(std::exchange(*problemOfRun, &problem)) {}
    ~ProblemScope() { *problemOfRun = m_outer; }
    ProblemScope(const ProblemScope&) = delete;
    ProblemScope& operator=(const ProblemScope&) = delete;

private:
    XoEdProblem* m_outer;
};

// Makes a document current and its drawing the working one. The destructor restores the previous state.
class CurrentDocumentScope {
public:
    // The former state is captured in the initializer, before the switch. The switch is skipped if
    // the document and its drawing are both current already.
    explicit CurrentDocumentScope(XoApDocument& document) : m_former(XoApCurrentState::now()) {
        if (m_former.document != &document || m_former.working != document.database())
            xoapDocManager()->setCurDocument(&document);
    }
    CurrentDocumentScope(const CurrentDocumentScope&) = delete;
    CurrentDocumentScope& operator=(const CurrentDocumentScope&) = delete;
    ~CurrentDocumentScope() { m_former.restore(); }

private:
    XoApCurrentState m_former;
};

void log(const wchar_t* notice, const std::wstring& name = {}) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The reactors must be notified in any case.
    xoapEventLog().add(name.empty() ? notice : notice + std::wstring(L" ") + name);
}

// This function and notifyEnd notify the reactors of the stack first, then those of the command, then those of the
// editor.
void notifyStart(XoEdCommand* command, const std::wstring& name) {
    log(L"commandWillStart", name);
    // Gestures have no command object, so just the editor's reactors hear of them.
    if (command) {
        if (XoEdCommandStack* stack = xoedCommandStack())
            stack->notify([&](XoEdCommandStackReactor& r) { r.commandWillStart(command); });
        command->notify([&](XoEdCommandReactor& r) { r.commandWillStart(command); });
    }
    if (XoEditor* editor = xoedEditor())
        editor->notifyReactors([&](XoEditorReactor& r) { r.commandWillStart(name.c_str()); });
}

void notifyEnd(XoEdCommand* command, const std::wstring& name, XoEdOutcome outcome) {
    // Indexed by the outcome, so the rows must keep the order of XoEdOutcome: Ended is 0,
    // Cancelled 1 and Failed 2.
    const struct {
        const wchar_t* event;
        void (XoEditorReactor::*notify)(const wchar_t*);
    } ends[] = {{L"commandEnded", &XoEditorReactor::commandEnded},
                {L"commandCancelled", &XoEditorReactor::commandCancelled},
                {L"commandFailed", &XoEditorReactor::commandFailed}};
    const auto& end = ends[static_cast<int>(outcome)];
    log(end.event, name);
    if (command) {
        if (XoEdCommandStack* stack = xoedCommandStack())
            stack->notify([&](XoEdCommandStackReactor& r) { r.commandEnded(command); });
        command->notify([&](XoEdCommandReactor& r) { r.commandEnded(command); });
        // commandAborted comes in addition to commandEnded, whereas an editor reactor gets exactly
        // one of the three notices in the table.
        if (outcome != XoEdOutcome::Ended)
            command->notify([&](XoEdCommandReactor& r) { r.commandAborted(command); });
    }
    if (XoEditor* editor = xoedEditor())
        editor->notifyReactors([&](XoEditorReactor& r) { (r.*end.notify)(name.c_str()); });
}

void notifyModelessEnd(const std::wstring& name) {
    log(L"modelessOperationEnded", name);
    if (XoEditor* editor = xoedEditor())
        editor->notifyReactors([&](XoEditorReactor& r) { r.modelessOperationEnded(name.c_str()); });
}

void notifyLispStart(const std::wstring& expression) {
    log(L"lispWillStart", expression);
    if (XoEditor* editor = xoedEditor())
        editor->notifyReactors([&](XoEditorReactor& r) { r.lispWillStart(expression.c_str()); });
}

void notifyLispEnd(XoEdOutcome outcome) {
    // LISP has no notice of its own for a failure: Cancelled and Failed both become lispCancelled.
    const bool isEnded = outcome == XoEdOutcome::Ended;
    log(isEnded ? L"lispEnded" : L"lispCancelled");
    if (XoEditor* editor = xoedEditor())
        editor->notifyReactors([&](XoEditorReactor& r) { isEnded ? r.lispEnded() : r.lispCancelled(); });
}

}  // namespace

void xoedSetPickfirstKeeper(XoPickfirstKeeper* keeperOrNull) {
    pickfirstKeeper = keeperOrNull;
}

XoEdCommandRunner& xoedCommandRunner() {
    // Never deleted, so that code which runs during shutdown can still call it.
    static auto* runner = new XoEdCommandRunner;
    return *runner;
}

XoEdCommandRunner::XoEdCommandRunner() {
    xorxSetReactorFailureHandler(&noteReactorFailure);
}

// ---- the order of events ----

ErrorStatus XoEdCommandRunner::carryOut(Run& run) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // for all but the work itself
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return ErrorStatus::NoCurrentDocument;
    const XoEdCommandThreads::Work work(document);
    // Inserting into a std::map leaves references to its elements valid, so this one survives
    // nested runs in other documents. documentGone must not erase the entry before the run is
    // over.
    Activity& activity = m_activities[document];
    // Must be read before `running` is raised below. A value of 1 or more means that an outer run
    // already has the undo group.
    const bool isNested = activity.running > 0;
    const ErrorStatus locked =
        xoapDocManager()->lockDocument(document, XoApLock::Write, run.lockName.c_str(), run.lockName.c_str());
    // Nothing has been opened or notified yet, so reactors see neither a start nor an end of a run
    // that was refused.
    if (locked != ErrorStatus::Ok)
        return locked;

    if (run.kind == Run::Modeless) {  // It does not increase `running`, so that the document stays quiescent.
        const UndoGroup undoGroup(*document, run.name, isNested);
        XoDbRestorePoint start(*document->database(), isNested);
        return changeFromPalette(run, *document, start);
    }
    {
        // The three objects are destroyed in reverse order at the closing brace: the restore
        // point, the undo group, then the count. The document is unlocked before that, and noteEnd
        // finds all of them gone.
        const XoCountScope running(activity.running);
        const UndoGroup undoGroup(*document, run.name, isNested);
        XoDbRestorePoint start(*document->database(), isNested);
        runInFrame(run, *document, activity, start);
        xoapDocManager()->unlockDocument(document);
    }
    if (run.kind == Run::Command)
        noteEnd(run, activity);
    // Ok means that the run took place, even if it was cancelled or failed. That is told by
    // run.outcome.
    return ErrorStatus::Ok;
}

template <class Work>
void XoEdCommandRunner::attempt(Run& run, const Work& work) {
    try {
        // This scope replaces the wider one of carryOut during the work. Unwinding destroys it
        // before the catch block is entered, so the problem's text is put together under the outer
        // setting again.
        const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::ForExceptions);
        work();
    } catch (...) {
        // Overwrites what a reactor may have stored during the same work, unlike
        // noteReactorFailure, which keeps the first text.
        run.problem = xoutCaughtProblem();
    }
}

// Restores the drawing if the run or a reactor has thrown an exception.
bool XoEdCommandRunner::takeBackIfBroken(Run& run, XoDbRestorePoint& start) {
    if (!run.problem)
        return false;
    // The text is moved out first, for the report below. The optional still holds a value after
    // the move, so noteReactorFailure drops what reactors throw during restore().
    const std::wstring problem = std::move(*run.problem);
    start.restore();
    run.problem.reset();  // Forgets what reactors of the restored objects have thrown.
    reportProblem(run.name, problem);
    return true;
}

ErrorStatus XoEdCommandRunner::changeFromPalette(Run& run, XoApDocument& document, XoDbRestorePoint& start) {
    const ProblemScope problem(run.problem);
    // Never added to activity.frames, so the input callbacks and afterHandler reach the frame of
    // an outer run instead, or none.
    Frame unlisted;
    handle(run, unlisted);
    const bool isBroken = takeBackIfBroken(run, start);
    // Palette changes are unlocked before their end is notified. In runInFrame the document is
    // still locked at that point.
    xoapDocManager()->unlockDocument(&document);
    return endModeless(run, start, isBroken) ? ErrorStatus::NotDone : ErrorStatus::Ok;
}

bool XoEdCommandRunner::endModeless(Run& run, XoDbRestorePoint& start, bool isBroken) {
    attempt(run, [&] { notifyModelessEnd(run.name); });
    // The operator |= has no short circuit, so the call is made even if the work has failed
    // already, and a reactor's problem is reported as well.
    isBroken |= takeBackIfBroken(run, start);
    if (isBroken)
        start.restore();  // as in runInFrame
    return isBroken;
}

void XoEdCommandRunner::runInFrame(Run& run, XoApDocument& document, Activity& activity, XoDbRestorePoint& start) {
    const ProblemScope problem(run.problem);
    const bool isLisp = run.kind == Run::Lisp;
    // The test of the kind also protects the dereference, since gestures and LISP have a null
    // command.
    const bool clearsSelection =
        pickfirstKeeper && run.kind == Run::Command && !(run.command->flags() & XoEdCommandFlag::Redraw);
    // The vector holds pointers, so this reference stays valid when nested runs push further
    // frames and the vector reallocates.
    Frame& frame = *activity.frames.emplace_back(std::make_unique<Frame>());
    frame.name = run.name;
    frame.command = run.command;
    frame.isTransparent = run.isTransparent;
    frame.isLisp = isLisp;
    // Taking the flag also resets it. The command that repeatLast starts gets true, and the
    // commands it runs inside itself get false.
    frame.isRepeated = std::exchange(m_isRepeating, false);
    // A command without UsePickfirst must not find the earlier selection, so it is cleared before
    // the start is notified. With the flag, the clearing waits until the end.
    if (clearsSelection && !(run.command->flags() & XoEdCommandFlag::UsePickfirst))
        pickfirstKeeper->clear(document);
    attempt(run, [&] { isLisp ? notifyLispStart(run.name) : notifyStart(run.command.get(), run.name); });
    takeBackIfBroken(run, start);  // The command itself can still do its work.

    // Read after the start notices, so that a selection made by their reactors is not taken for
    // one of the command. Going from 7 to 8 during the handler means the command set one.
    const int selectionBefore = pickfirstKeeper ? pickfirstKeeper->changes(document) : 0;
    handle(run, frame);
    // Checked before the end is notified, so that changes made by those reactors do not count as
    // an effect of the command.
    if (frame.openQuestion && (frame.hasRefusedAnswer || !start.hasEffect()))
        noteOpenQuestion(*frame.openQuestion);
    const bool madeSelection = pickfirstKeeper && pickfirstKeeper->changes(document) != selectionBefore;

    // From here on `frame` is gone and the queries no longer list the run, but `running` still
    // counts it, so reactors of the end find the document busy.
    activity.frames.pop_back();
    bool isBroken = false;
    {
        // The document is still locked and the undo group still open, so changes by reactors are undone with the
        // command.
        const CurrentDocumentScope backInDocument(document);
        // The handler's problem comes first, because notifyEnd chooses its notice by the outcome.
        isBroken = takeBackIfBroken(run, start);
        if (isBroken)
            run.outcome = XoEdOutcome::Failed;
        attempt(run,
                [&] { isLisp ? notifyLispEnd(run.outcome) : notifyEnd(run.command.get(), run.name, run.outcome); });
        // An exception in a reactor of the end takes back the work of the command too. The
        // reactors may then have heard commandEnded, while the caller gets Failed.
        isBroken |= takeBackIfBroken(run, start);
        if (isBroken)
            start.restore();  // Reactors may have brought other objects up to date with changes that are taken back.
    }
    if (isBroken)
        run.outcome = XoEdOutcome::Failed;
    // A selection made by the command survives unless its changes were taken back. If it made
    // none, the old one goes, except for Redraw commands, gestures and LISP. Both conditions imply
    // that there is a keeper.
    if (madeSelection ? isBroken : clearsSelection)
        pickfirstKeeper->clear(document);
}

void XoEdCommandRunner::noteEnd(const Run& run, Activity& activity) {
    const bool wasPlainEnd = run.outcome == XoEdOutcome::Ended;
    if (XoEdCommandStack* stack = xoedCommandStack())
        stack->commandFinished(run.name, wasPlainEnd);
    // A cancelled or failed BEDIT leaves the flag as it was. isBarred reads it to refuse commands
    // that cannot run in the block editor.
    if (wasPlainEnd && (run.name == L"BEDIT" || run.name == L"-BEDIT"))
        activity.isBlockEditorOpen = true;
    if (wasPlainEnd && run.name == L"BCLOSE")
        activity.isBlockEditorOpen = false;
}

void XoEdCommandRunner::handle(Run& run, Frame& frame) {
    // The work, its steps and the final check share one attempt, so an exception in the work skips
    // the steps that are left.
    attempt(run, [&] {
        run.work();
        while (!frame.steps.empty()) {
            // The step is taken off the queue before it runs and may append others. If A and B are
            // queued and A adds C, the order is A, B, C.
            const auto step = std::move(frame.steps.front());
            frame.steps.pop_front();
            step();
        }
        // Comes after the steps, since these can ask questions too and the last answer counts.
        if (run.outcome == XoEdOutcome::Ended && (frame.isCancelled || frame.wasLastAnswerCancel))
            run.outcome = XoEdOutcome::Cancelled;
    });
}

ErrorStatus XoEdCommandRunner::run(XoEdCommand* command, bool transparent, XoEdOutcome* outcome) {
    XoEdCommandStack* stack = xoedCommandStack();
    Run run;
    run.command = stack ? stack->share(command) : nullptr;
    // Covers a missing stack as well as a command the stack gives no share of. After this,
    // run.command is not null.
    if (!run.command)
        return ErrorStatus::KeyNotFound;
    // The comparisons with kWithoutDocument and, in noteEnd, with "BEDIT" are sensitive to case,
    // so they depend on this conversion.
    run.lockName = run.name = xoUpper(command->globalName());
    run.isTransparent = transparent;
    run.work = [&] { run.command->m_handler(); };
    const bool worksWithoutDocument =
        std::find(std::begin(kWithoutDocument), std::end(kWithoutDocument), run.name) != std::end(kWithoutDocument);
    ErrorStatus status = ErrorStatus::Ok;
    // There is nothing to lock, undo or restore here, so carryOut is bypassed and no start or end
    // is notified. If a document is open, the same commands take the normal path.
    if (!xoapCurrentDocument() && worksWithoutDocument) {
        const ProblemScope problem(run.problem);
        Frame unlisted;
        handle(run, unlisted);
        if (run.problem) {
            reportProblem(run.name, *run.problem);
            run.outcome = XoEdOutcome::Failed;
        }
    } else {
        status = carryOut(run);
    }
    // Also written if the run was refused. The outcome is then still Ended, so callers must look
    // at the status first.
    if (outcome)
        *outcome = run.outcome;
    return status;
}

ErrorStatus XoEdCommandRunner::runAs(const wchar_t* lockName, const wchar_t* noticeName,
                                     const std::function<void()>& function) {
    Run run;
    run.kind = Run::Gesture;
    run.lockName = lockName;
    run.name = noticeName;
    run.work = function;
    return carryOut(run);
}

ErrorStatus XoEdCommandRunner::runModeless(const wchar_t* context, const std::function<void()>& function) {
    Run run;
    run.kind = Run::Modeless;
    run.lockName = L"#" + std::wstring(context);
    run.name = context;
    run.work = function;
    return carryOut(run);
}

void XoEdCommandRunner::runMenuItem(const std::function<void()>& function) {
    XoApDocument* const document = xoapCurrentDocument();
    // Nothing is caught in this case: an exception in the function reaches the caller.
    if (!document)
        return function();
    Run run;
    run.name = L"The menu item";
    run.work = function;
    const bool isNested = !isQuiescent(document);
    const UndoGroup undoGroup(*document, run.name, isNested);
    XoDbRestorePoint start(*document->database(), isNested);
    const ProblemScope problem(run.problem);
    Frame unlisted;
    handle(run, unlisted);
    const bool isBroken = takeBackIfBroken(run, start);
    // An item that only sent a command gives no notice. isBroken is needed beside hasChanges(),
    // since the changes of a broken item have already been taken back.
    if (!isNested && (isBroken || start.hasChanges()))
        endModeless(run, start, isBroken);
}

void XoEdCommandRunner::runLisp(const std::wstring& expression) {
    // Can be null. carryOut then returns before it calls the work, which dereferences the pointer.
    XoApDocument* const document = xoapCurrentDocument();
    Run run;
    run.kind = Run::Lisp;
    run.lockName = run.name = expression;
    run.work = [&] {
        if (!document->lisp().evaluate(expression))
            run.outcome = XoEdOutcome::Cancelled;
    };
    carryOut(run);
}

// ---- typed items ----

XoEdCommand* XoEdCommandRunner::findTyped(std::wstring_view item, bool* asTransparent) const {
    const XoEdCommandStack* stack = xoedCommandStack();
    const bool hasQuote = !item.empty() && item.front() == L'\'';
    if (asTransparent)
        *asTransparent = hasQuote;
    if (hasQuote)
        item.remove_prefix(1);
    bool isGlobal = false;
    // Prefixes may come in any number and order. "'_.ZOOM" is transparent and looks up ZOOM among
    // the global names alone; ".ZOOM" tries the local names first, as does plain "ZOOM".
    for (; !item.empty() && (item.front() == L'_' || item.front() == L'.'); item.remove_prefix(1))
        isGlobal |= item.front() == L'_';
    if (!stack || item.empty())
        return nullptr;
    const std::wstring name(item);
    XoEdCommand* const local = isGlobal ? nullptr : stack->lookupLocal(name.c_str());
    return local ? local : stack->lookupGlobal(name.c_str());
}

bool XoEdCommandRunner::isTransparentCommand(std::wstring_view item) const {
    bool asTransparent = false;
    const XoEdCommand* command = findTyped(item, &asTransparent);
    return command && asTransparent && (command->flags() & XoEdCommandFlag::Transparent);
}

bool XoEdCommandRunner::isBarred(const XoEdCommand& command, const XoApDocument* document) const {
    const auto activity = m_activities.find(document);
    const bool isBlockEditorOpen = activity != m_activities.end() && activity->second.isBlockEditorOpen;
    // Uses the stack without a check, so the command must come from a stack that still exists, as
    // one returned by findTyped does.
    if (xoedCommandStack()->isRefused(command))
        xoutReportFailure(xoFormat(L"\n%s is not available now.\n", command.localName()));
    else if (isBlockEditorOpen && (command.flags() & XoEdCommandFlag::NotInBlockEditor))
        xoutReportFailure(xoFormat(L"\n%s is not available in the block editor.\n", command.localName()));
    else
        return false;
    return true;
}

bool XoEdCommandRunner::runTyped(std::wstring_view item, bool transparent) {
    XoApDocument* const document = xoapCurrentDocument();
    constexpr std::wstring_view kNoDrawing = L"\nNo drawing is open.\n";
    if (!item.empty() && (item.front() == L'(' || item.front() == L'!')) {
        if (document)
            runLisp(std::wstring(item));
        else
            xoutReportFailure(kNoDrawing);
        return document != nullptr;
    }
    XoEdCommand* const command = findTyped(item);
    if (command) {
        if (isBarred(*command, document))
            return false;
        // Stored before the run, so that a cancelled or failed command can be repeated too.
        // Without a document the key is null, and repeatLast reads the same entry.
        if (!transparent && !(command->flags() & XoEdCommandFlag::NotRepeated))
            m_activities[document].last = command->globalName();
        const ErrorStatus status = run(command, transparent);
        if (status == ErrorStatus::NoCurrentDocument)
            xoutReportFailure(kNoDrawing);
        return status == ErrorStatus::Ok;
    }
    const std::wstring name(item);
    XoInputSource* const source = xoedInputSource();
    // Reached if no command has this name. Typing OSMODE then runs SETVAR with OSMODE as its first
    // answer, provided that SETVAR is registered.
    if (source && xoedCommandStack() && xoedCommandStack()->lookupGlobal(L"SETVAR") &&
        XoRxVariablesDictionary::theDictionary()->find(name.c_str())) {
        if (document)
            source->runWithAnswers({L"SETVAR", name});
        else
            xoutReportFailure(kNoDrawing);
        return document != nullptr;
    }
    xoutReportFailure(xoFormat(L"\nUnknown command \"%s\".", name));
    xoedGuide(L"%show commands lists the commands, and %help the directives.");
    xoutPrint(L"\n");
    return false;
}

void XoEdCommandRunner::repeatLast() {
    const std::wstring last = m_activities[xoapCurrentDocument()].last;
    if (last.empty())
        return;
    m_isRepeating = true;
    // The underscore forces the lookup by global name, which is what `last` holds. A local name
    // that is spelled the same cannot take its place.
    runTyped(L"_" + last);
    // Needed if no frame took the flag, for example because the command was barred or the lock
    // refused. The next command would otherwise count as repeated.
    m_isRepeating = false;
}

// ---- what is running ----

void XoEdCommandRunner::questionAnswered(bool cancelled) {
    const auto activity = m_activities.find(xoapCurrentDocument());
    // Each answer overwrites the one before: a cancelled prompt followed by an answered one leaves
    // false, and the command counts as ended.
    if (activity != m_activities.end() && !activity->second.frames.empty())
        activity->second.frames.back()->wasLastAnswerCancel = cancelled;
}

void XoEdCommandRunner::answerRefused(const std::wstring& answer) {
    const XoEdCommand* const command = findTyped(answer);
    if (command &&
        std::ranges::find(kOftenOptions, std::wstring_view(command->globalName())) == std::end(kOftenOptions))
        xoutNoteFailure(L"This command was taken for an answer: " + answer);
    // The flag makes runInFrame report an open question even if the command has changed the
    // drawing.
    const auto activity = m_activities.find(xoapCurrentDocument());
    if (activity != m_activities.end() && !activity->second.frames.empty())
        activity->second.frames.back()->hasRefusedAnswer = true;
}

void XoEdCommandRunner::inputEnded(const XoApDocument* document, const std::wstring& question) {
    const auto activity = m_activities.find(document);
    // Without a frame no run would look at the question later, so it is noted at once.
    if (activity == m_activities.end() || activity->second.frames.empty())
        return noteOpenQuestion(question);
    std::optional<std::wstring>& first = activity->second.frames.back()->openQuestion;
    if (!first)  // Any further one is only asked because this was cancelled.
        first = question;
}

void XoEdCommandRunner::cancelInnermost() {
    XoApDocument* const document = xoapCurrentDocument();
    const auto activity = m_activities.find(document);
    if (activity == m_activities.end() || activity->second.frames.empty())
        return;
    // With this flag, handle turns a plain end into Cancelled even if the handler carries on after
    // its prompt.
    activity->second.frames.back()->isCancelled = true;
    if (XoInputSource* source = xoedInputSource())
        source->cancelWaiting(*document);
}

void XoEdCommandRunner::afterHandler(std::function<void()> step) {
    // If nothing is running in the document, the step is dropped and not called.
    const auto activity = m_activities.find(xoapCurrentDocument());
    if (activity != m_activities.end() && !activity->second.frames.empty())
        activity->second.frames.back()->steps.push_back(std::move(step));
}

const XoEdCommandRunner::Frames& XoEdCommandRunner::frames(const XoApDocument* document) const {
    static const Frames none;
    const auto activity = m_activities.find(document);
    return activity == m_activities.end() ? none : activity->second.frames;
}

const XoEdCommandRunner::Frame* XoEdCommandRunner::innermostCommand(const XoApDocument* document) const {
    const Frames& all = frames(document);
    // Searches from the inside out, so LISP evaluated within LINE still yields LINE.
    for (auto frame = all.rbegin(); frame != all.rend(); ++frame)
        if (!(*frame)->isLisp)
            return frame->get();
    return nullptr;
}

bool XoEdCommandRunner::isQuiescent(const XoApDocument* document) const {
    const auto activity = m_activities.find(document);
    return activity == m_activities.end() || activity->second.running == 0;
}

bool XoEdCommandRunner::isIdle() const {
    return std::all_of(m_activities.begin(), m_activities.end(),
                       [](const auto& activity) { return activity.second.running == 0; });
}

std::wstring XoEdCommandRunner::commandNames(const XoApDocument* document) const {
    // LINE with a transparent ZOOM inside gives "LINE'ZOOM".
    std::wstring names;
    for (const auto& frame : frames(document))
        if (!frame->isLisp)
            names += (frame->isTransparent ? L"'" : L"") + frame->name;
    return names;
}

int XoEdCommandRunner::activityBits(const XoApDocument* document) const {
    // A transparent command within another gives 1 + 2 = 3, and 7 while a script runs. LISP that
    // calls a command gives 33.
    int bits = m_scriptRuns ? XoEdActivity::Script : 0;
    for (const auto& frame : frames(document)) {
        bits |= frame->isLisp ? XoEdActivity::Lisp : XoEdActivity::Command;
        bits |= frame->isTransparent ? XoEdActivity::Transparent : 0;
    }
    return bits;
}

int xoedGetCommandForDocument(XoApDocument* document, std::wstring& name, bool) {
    const auto* command = xoedCommandRunner().innermostCommand(document);
    name = command ? command->name : L"";
    return 0;
}

int GetCommandRepeated(XoApDocument* document) {
    const auto& frames = xoedCommandRunner().frames(document);
    // Looks at the outermost frame, so commands nested in a repeated one do not hide it.
    return !frames.empty() && frames.front()->isRepeated ? 1 : 0;
}

void xoedCommandCancelled() {
    xoedCommandRunner().cancelInnermost();
}

// ---- text for the command line ----

namespace {

std::wstring withEscapes(std::wstring text) {
    // Converts leading pairs only. In "^C^C_LINE" each pair shrinks to one character, so ++at
    // lands on the next pair; the loop stops at "_", and a "^C" further on stays as it is.
    for (size_t at = 0; text.compare(at, 2, L"^C") == 0 || text.compare(at, 2, L"^c") == 0; ++at)
        text.replace(at, 2, L"\x3");
    return text;
}

bool sendToCurrent(std::wstring text, bool echo) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return false;
    return xoapDocManager()->executeString(document, text.c_str(), false, false, echo) == ErrorStatus::Ok;
}

std::wstring withEnter(std::wstring text) {
    // An empty text becomes a single Enter.
    if (!text.ends_with(L'\n'))
        text += L'\n';
    return text;
}

}  // namespace

bool postCommandString(const wchar_t* text, bool) {
    // The null test must come first, because a std::wstring cannot be built from a null pointer.
    return text && sendToCurrent(withEnter(text), false);
}

int xoedSendMenuStringToExecute(const wchar_t* text, bool) {
    // No Enter is added, unlike in do_cmd, so the menu text must contain its own. Every failure,
    // including a null text, is returned as NoCurrentDocument.
    const bool wasSent = text && sendToCurrent(withEscapes(text), false);
    return static_cast<int>(wasSent ? ErrorStatus::Ok : ErrorStatus::NoCurrentDocument);
}

void do_cmd(const wchar_t* text, bool echo) {
    if (text)
        sendToCurrent(withEnter(withEscapes(text)), echo);
}

// Runs commands, LISP expressions, grip drags and palette changes: one function, one order of events.
//
//   lock the document (may be vetoed) -> open an undo group -> "will start" -> handler -> back to the document ->
//   "ended", "cancelled" or "failed", still locked and inside the group -> unlock -> close the group
//
// If the handler or a reactor throws an exception, the drawing becomes what it was when the group was opened, or for a
// nested command when that command started.
//
// Commands are plain nested calls. Each document has a stack of frames, one for everything that runs in it. While a
// command waits in a drawing that is not active, its thread sleeps (CommandThreads.h).
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandStack.h"

class XoDbRestorePoint;

// Lets the runner clear the pickfirst set. The selection sets implement it.
class XoPickfirstKeeper {
public:
    virtual ~XoPickfirstKeeper();
    virtual void clear(XoApDocument& document) = 0;  // Clears the pickfirst set and the grip set.
    // Returns how often the two sets of the document have been set, even to the same objects. The runner compares the
    // numbers before and after a command to see whether the command set them.
    virtual int changes(const XoApDocument& document) const = 0;
};
void xoedSetPickfirstKeeper(XoPickfirstKeeper* keeperOrNull);

namespace XoEdActivity {  // bits of "CMDACTIVE"
enum : int { Command = 1, Transparent = 2, Script = 4, Lisp = 32 };
}

enum class XoEdOutcome { Ended, Cancelled, Failed };

class XoEdCommandRunner {
public:
    XoEdCommandRunner();

    // Runs one item of the command line: a command name with its prefixes, a LISP expression or "!name", or the name of
    // a system variable. Prints a message for anything else. While a prompt is waiting, `transparent` must be true, and
    // only transparent commands run. Returns whether it ran something.
    bool runTyped(std::wstring_view item, bool transparent = false);
    void repeatLast();  // Enter at the idle command line repeats the last command of the current drawing.
    // Whether runTyped would run something at a prompt for this item ("'ZOOM").
    bool isTransparentCommand(std::wstring_view item) const;

    // Returns the command that a typed name with its prefixes stands for, or null.
    XoEdCommand* findTyped(std::wstring_view item, bool* asTransparent = nullptr) const;
    bool isBarred(const XoEdCommand& command, const XoApDocument* document) const;  // prints why

    // Runs a command in the current document, nested if another one is running there. Returns LockVetoed if the
    // document could not be locked, so that the command did not start.
    Volo::ErrorStatus run(XoEdCommand* command, bool transparent = false, XoEdOutcome* outcome = nullptr);
    // Runs a gesture, such as a grip drag. It counts as a command for locks, reactors and undo, but does not change the
    // selection sets.
    Volo::ErrorStatus runAs(const wchar_t* lockName, const wchar_t* noticeName, const std::function<void()>& function);
    // Runs a change made in a palette. Reactors get modelessOperationEnded in place of the notifications of a command.
    // Returns NotDone if the function threw an exception.
    Volo::ErrorStatus runModeless(const wchar_t* context, const std::function<void()>& function);
    // Runs what a menu item does itself, which becomes an undo step. Most items only send a command. If the item
    // changes the drawing, reactors get modelessOperationEnded. It can also close the drawing.
    void runMenuItem(const std::function<void()>& function);
    void runLisp(const std::wstring& expression);

    // Input functions call this after each prompt. A command whose last prompt was cancelled counts as cancelled.
    void questionAnswered(bool cancelled);
    // Called when a typed answer is refused and asked for again. The name of a command counts as a failure, since an
    // Enter is probably missing before it, unless many questions have an option of that name.
    void answerRefused(const std::wstring& answer);
    // Called when there is no input left for a question. A script then fails, unless the command has changed the
    // drawing and only asks for more. If an answer was refused before, the rest of the script may have been taken for
    // answers.
    void inputEnded(const XoApDocument* document, const std::wstring& question);
    // Flags the innermost command as cancelled and cancels the prompt that is waiting in it.
    void cancelInnermost();
    // Runs `step` after the current handler has returned and before reactors are notified of the command's end. A step
    // can add further steps.
    void afterHandler(std::function<void()> step);

    struct Frame {
        std::wstring name;                     // global, in upper case
        std::shared_ptr<XoEdCommand> command;  // null for gestures and LISP
        bool isTransparent = false, isLisp = false;
        bool isRepeated = false;  // Enter on an empty line started it.
        bool wasLastAnswerCancel = false, isCancelled = false, hasRefusedAnswer = false;
        std::optional<std::wstring> openQuestion;  // the first for which no input was left
        std::deque<std::function<void()>> steps;
    };
    using Frames = std::vector<std::unique_ptr<Frame>>;
    const Frames& frames(const XoApDocument* document) const;           // outermost first
    const Frame* innermostCommand(const XoApDocument* document) const;  // null without one
    bool isQuiescent(const XoApDocument* document) const;
    bool isIdle() const;                                            // nothing runs or waits in any document
    std::wstring commandNames(const XoApDocument* document) const;  // "CMDNAMES"
    int activityBits(const XoApDocument* document) const;           // XoEdActivity
    void setScriptRuns(bool on) { m_scriptRuns = on; }
    void documentGone(const XoApDocument* document) { m_activities.erase(document); }

private:
    struct Run;
    struct Activity {
        Frames frames;
        int running = 0;  // The commands, gestures and LISP expressions that still hold their lock.
        bool isBlockEditorOpen = false;
        std::wstring last;  // global name of the command that Enter repeats
    };
    Volo::ErrorStatus carryOut(Run& run);  // the order of events above; the next three are its steps
    Volo::ErrorStatus changeFromPalette(Run& run, XoApDocument& document, XoDbRestorePoint& start);
    void runInFrame(Run& run, XoApDocument& document, Activity& activity, XoDbRestorePoint& start);
    // Notifies the reactors. Returns true if one of them throws an exception, or if the work has done so.
    static bool endModeless(Run& run, XoDbRestorePoint& start, bool isBroken);
    template <class Work>
    static void attempt(Run& run, const Work& work);  // Stores what an exception says in the run.
    static bool takeBackIfBroken(Run& run, XoDbRestorePoint& start);
    static void noteEnd(const Run& run, Activity& activity);
    void handle(Run& run, Frame& frame);

    std::map<const XoApDocument*, Activity> m_activities;
    bool m_isRepeating = false, m_scriptRuns = false;
};

XoEdCommandRunner& xoedCommandRunner();

// Returns 0. `name` becomes the global name of the document's innermost command, or empty if none is running.
int xoedGetCommandForDocument(XoApDocument* document, std::wstring& name, bool withGroup = false);
// Returns nonzero if Enter on an empty line started the running command.
int GetCommandRepeated(XoApDocument* document);
void xoedCommandCancelled();
// Both queue text for the current document as if the user had typed it.
bool postCommandString(const wchar_t* text, bool activate = false);
int xoedSendMenuStringToExecute(const wchar_t* text, bool fromMenu = true);
// The same, with "^C" for Esc and a missing Enter added.
void do_cmd(const wchar_t* text, bool echo = true);

// Runs commands, LISP expressions, grip drags and palette changes: one function, one order of events.
//
//   lock the document (may be vetoed) -> open an undo group -> "will start" -> handler -> back to the document ->
//   "ended", "cancelled" or "failed", still locked and inside the group -> unlock -> close the group
//
// Commands are plain nested calls. Each document has a stack of frames, one for everything that runs in it.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandStack.h"

// The selection sets' part.
class XoPickfirstKeeper {
public:
    virtual ~XoPickfirstKeeper();
    virtual void clear(XoApDocument& document) = 0;  // pickfirst and grip set; tells the editor when that changed one
    // Grows whenever somebody sets the two sets of the document, also to what they were: so the runner knows whether a
    // command made them.
    virtual int changes(const XoApDocument& document) const = 0;
};
void xoedSetPickfirstKeeper(XoPickfirstKeeper* keeperOrNull);

namespace XoEdActivity {  // bits of "CMDACTIVE"
enum : int { Command = 1, Transparent = 2, Script = 4, Lisp = 32 };
}

enum class XoEdOutcome { Ended, Cancelled, Failed };

class XoEdCommandRunner {
public:
    // Carries out one item of the command line: a command name with its prefixes, a LISP expression or "!name", or the
    // name of a system variable. Prints a line when it is none of them. At a prompt `transparent` is true: then only
    // transparent commands run.
    void runTyped(std::wstring_view item, bool transparent = false);
    void repeatLast();  // Enter at the idle command line
    // Whether runTyped would run something at a prompt for this item ("'ZOOM").
    bool isTransparentCommand(std::wstring_view item) const;

    // The command that a typed name with its prefixes means; null without one.
    XoEdCommand* findTyped(std::wstring_view item, bool* asTransparent = nullptr) const;
    bool isBarred(const XoEdCommand& command, const XoApDocument* document) const;  // prints why

    // Runs a command in the current document, nested when another runs there. LockVetoed when it did not start.
    Volo::ErrorStatus run(XoEdCommand* command, bool transparent = false, XoEdOutcome* outcome = nullptr);
    // A gesture that counts as a command for locks, reactors and undo, but leaves the selection sets alone.
    Volo::ErrorStatus runAs(const wchar_t* lockName, const wchar_t* noticeName, const std::function<void()>& function);
    // A change from a palette, which no command is told of. NotDone when it threw.
    Volo::ErrorStatus runModeless(const wchar_t* context, const std::function<void()>& function);
    void runLisp(const std::wstring& expression);

    // Called by whoever answers a question: a command whose last question was answered with cancel counts as cancelled.
    void questionAnswered(bool cancelled);
    // Marks the innermost command as cancelled and answers the question that waits in it.
    void cancelInnermost();
    // Runs `step` when the handler that runs now has returned, before its command's end is told. A step may add more.
    void afterHandler(std::function<void()> step);

    struct Frame {
        std::wstring name;                     // global, in upper case
        std::shared_ptr<XoEdCommand> command;  // null for gestures and LISP
        bool isTransparent = false, isLisp = false;
        bool wasLastAnswerCancel = false, isCancelled = false;
        std::deque<std::function<void()>> steps;
    };
    using Frames = std::vector<std::unique_ptr<Frame>>;
    const Frames& frames(const XoApDocument* document) const;           // outermost first
    const Frame* innermostCommand(const XoApDocument* document) const;  // null without one
    bool isQuiescent(const XoApDocument* document) const;
    bool isIdle() const;                                            // nothing runs in any document
    std::wstring commandNames(const XoApDocument* document) const;  // "CMDNAMES"
    int activityBits(const XoApDocument* document) const;           // XoEdActivity
    void setScriptRuns(bool on) { m_scriptRuns = on; }
    bool isRepeating() const { return m_isRepeating; }
    void documentGone(const XoApDocument* document) { m_activities.erase(document); }

private:
    struct Run;
    struct Activity {
        Frames frames;
        int running = 0;  // what has not given its lock back
        bool isBlockEditorOpen = false;
    };
    Volo::ErrorStatus carryOut(Run& run);  // the order of events above; the next three are its steps
    Volo::ErrorStatus changeFromPalette(Run& run, XoApDocument& document);
    void runInFrame(Run& run, XoApDocument& document, Activity& activity);
    static void noteEnd(const Run& run, Activity& activity);
    void handle(Run& run, Frame& frame);

    std::map<const XoApDocument*, Activity> m_activities;
    std::wstring m_last;  // global name of the command that Enter repeats
    bool m_isRepeating = false, m_scriptRuns = false;
};

XoEdCommandRunner& xoedCommandRunner();

// The innermost command of a document: 0 and its global name, or 0 and an empty text.
int xoedGetCommandForDocument(XoApDocument* document, std::wstring& name, bool withGroup = false);
int GetCommandRepeated(XoApDocument* document);  // not 0 when the command that runs was started by an empty line
void xoedCommandCancelled();
// Queue text for the current document, as typed.
bool postCommandString(const wchar_t* text, bool activate = false);
int xoedSendMenuStringToExecute(const wchar_t* text, bool fromMenu = true);
// The same, with "^C" for Esc and a missing Enter added.
void do_cmd(const wchar_t* text, bool echo = true);

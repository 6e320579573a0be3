// The main loop of the host, which runs commands and idle work, and the message pump that it runs while it waits.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class XoApDocument;
class XoRxLibraryRange;

// The next input for the idle command line.
struct XoIdleInput {
    enum Kind {
        UsedUp,  // There is no more input.
        Done,    // A gesture (a hover, a click, a selection) that has already been handled.
        Item,    // A command name or a LISP expression, stored in `text`.
        Enter,   // An empty line, which repeats the last command.
    } kind = UsedUp;
    std::wstring text;
    bool isTyped = false;  // False for text that a menu or code has sent.
};

// The source of the host's input. The editor's input queue implements it.
class XoInputSource {
public:
    virtual ~XoInputSource();
    // Takes the next input for the idle command line. `current` is null if no document is open.
    virtual XoIdleInput takeAtIdle(XoApDocument* current) = 0;
    virtual void dropLine() = 0;  // Drops what is left of the typed line that is being read.
    virtual void sendText(XoApDocument& document, std::wstring_view text, bool echo) = 0;
    virtual bool hasPending(const XoApDocument& document) const = 0;  // Whether text was sent to it and not yet read.
    virtual bool waits(const XoApDocument& document) const = 0;       // Whether a prompt or a drag is waiting there.
    virtual void interrupt(XoApDocument& document) = 0;      // Ends the prompt or drag there with XoEdEvent::Modeless.
    virtual void cancelWaiting(XoApDocument& document) = 0;  // Cancels the prompt or drag there.
    virtual void quiescent(XoApDocument& document) = 0;      // Notifies the input-context reactors.
    virtual void documentGone(const XoApDocument& document) = 0;
    // Runs a command to its end, as xoedCmdS does. `items` holds its name and first answers; the user gives the rest.
    virtual int runWithAnswers(const std::vector<std::wstring>& items) = 0;
};
XoInputSource* xoedInputSource();  // null until one is set
void xoedSetInputSource(XoInputSource* sourceOrNull);

class XoHostLoop {
public:
    // Delivers posted window messages. Must be called before each wait for input.
    void pump();
    void setPumpStep(std::function<void()> step) { m_pumpStep = std::move(step); }  // The function that `pump` calls.
    // Processes input and idle work until neither is left, or until the user quits. Then cancels the commands that
    // still wait in other drawings.
    void run();

    using IdleCallback = void (*)();
    bool addIdleCallback(IdleCallback callback);     // Returns false if it is already registered.
    bool removeIdleCallback(IdleCallback callback);  // Returns false if it is not registered.
    // Both queue work that runs when the command line of the document is idle; for posted functions, of the document
    // that is current now. LISP expressions run before posted functions.
    void queueExpression(XoApDocument* document, std::wstring expression);
    void post(std::function<void()> work);  // runs in the application context
    void documentGone(const XoApDocument* document);

    void requestQuit() { m_quits = true; }  // `run` ends before the next input
    bool hasQuit() const { return m_quits; }
    void reset();  // Restores the state at the start of a session.

    // Removes the callbacks that are in a library that is being closed, and returns a line of text for each.
    std::vector<std::wstring> removeThoseOf(const XoRxLibraryRange& library);

private:
    bool step();  // Processes the next input. Returns false if there is none and no work was done or is left.
    bool idle();  // Returns true if it did any work.

    struct Expression {
        XoApDocument* document;
        std::wstring text;
    };
    struct Posted {
        const XoApDocument* document;  // Null if there was none, or if it was closed.
        std::function<void()> work;
    };
    std::function<void()> m_pumpStep;
    std::vector<IdleCallback> m_idleCallbacks;
    std::deque<Expression> m_expressions;
    std::deque<Posted> m_posted;
    bool m_quits = false, m_wasBusy = true;
};

XoHostLoop& xoedHostLoop();

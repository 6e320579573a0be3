// The one place from which the host calls back into modules while it waits, and the loop around the idle command line.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class XoApDocument;
class XoRxLibraryRange;

// What the idle command line met.
struct XoIdleInput {
    enum Kind {
        UsedUp,  // nothing is left
        Done,    // a gesture (a hover, a click, a selection), carried out already
        Item,    // a command name, a LISP expression: `text`
        Enter,   // an empty line: repeats the last command
    } kind = UsedUp;
    std::wstring text;
};

// Where input comes from: the editor's input queue.
class XoInputSource {
public:
    virtual ~XoInputSource();
    // Takes the next thing for the idle command line of the current document (null without one).
    virtual XoIdleInput takeAtIdle(XoApDocument* current) = 0;
    virtual void sendText(XoApDocument& document, std::wstring_view text, bool echo) = 0;
    virtual bool hasPending(const XoApDocument& document) const = 0;  // text sent to it and not yet read
    virtual bool waits(const XoApDocument& document) const = 0;       // a question or a drag of that document waits
    virtual void interrupt(XoApDocument& document) = 0;               // answers what waits there with "modeless"
    virtual void cancelWaiting(XoApDocument& document) = 0;           // answers what waits there with cancel
    virtual void quiescent(XoApDocument& document) = 0;               // the input-context reactors' notice
    virtual void documentGone(const XoApDocument& document) = 0;
    // Runs a command to its end with these first answers; the user answers the rest. As xoedCmdS does.
    virtual int runWithAnswers(const std::vector<std::wstring>& items) = 0;
};
XoInputSource* xoedInputSource();  // null until one is set
void xoedSetInputSource(XoInputSource* sourceOrNull);

class XoHostLoop {
public:
    // Everybody who waits for input calls this first: it delivers posted window messages.
    void pump();
    void setPumpStep(std::function<void()> step) { m_pumpStep = std::move(step); }  // what `pump` does
    // Carries out input until it is used up and nothing is left to do, or the user quits.
    void run();

    using IdleCallback = void (*)();
    bool addIdleCallback(IdleCallback callback);     // false when it is there already
    bool removeIdleCallback(IdleCallback callback);  // false when it is not there
    // Work for the idle command line, in this order: queued LISP expressions, posted work.
    void queueExpression(XoApDocument* document, std::wstring expression);
    void post(std::function<void()> work);  // runs in the application context
    void documentGone(const XoApDocument* document);

    void requestQuit() { m_quits = true; }  // `run` ends before the next input
    bool hasQuit() const { return m_quits; }
    void reset();  // as at the start of a session

    // Removes what lies in a library that is being closed; answers a line for each.
    std::vector<std::wstring> removeThoseOf(const XoRxLibraryRange& library);

private:
    bool idle();  // true when something was done

    struct Expression {
        XoApDocument* document;
        std::wstring text;
    };
    std::function<void()> m_pumpStep;
    std::vector<IdleCallback> m_idleCallbacks;
    std::deque<Expression> m_expressions;
    std::deque<std::function<void()>> m_posted;
    bool m_quits = false, m_wasBusy = true;
};

XoHostLoop& xoedHostLoop();

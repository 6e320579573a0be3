// Turns the lines of a script, or of the terminal, into input of a session. A line is typed text with Enter; one that
// begins with "%" is a directive. docs/scripts.md describes the language.
#pragma once

#include <string>

#include "host/ap/HostSession.h"
#include "host/ed/script/ScriptEntries.h"
#include "program/LineSource.h"

class ScriptReader {
public:
    explicit ScriptReader(XoHostSession& session);

    // Carries out all of the input. The name is printed before messages about its lines. At a terminal prompts are
    // shown, dialogs are asked, and time passes between two lines.
    void run(LineSource& source, const std::wstring& name);
    // Fails if the script still expects something after the user has quit.
    void leaveRest(LineSource& source);
    // Only scripts fail: a mistake at the terminal is printed and forgotten.
    bool hasFailed() const { return m_hasFailed; }

    // Prints a line for each drawing with unsaved changes, and returns true if there is one.
    static bool warnOfUnsavedChanges(const wchar_t* consequence);

private:
    bool supplyFromScript(LineSource& script);
    bool supplyFromTerminal(LineSource& terminal, bool mayWait);
    void showPrompt();
    void repeatPrompt();
    void takeLine(const std::wstring& line);
    void obey(const std::wstring& text);
    void runDirective(const std::wstring& name, const XoScriptArguments& arguments, int line);
    // Runs the action when all earlier input is used up. If a command is running then, it runs immediately, otherwise
    // when the command line is idle.
    void whenReached(std::function<void()> action);
    void fail(int line, const std::wstring& problem);
    void collectFailures();
    std::wstring keepOutput();
    void expectText(const std::wstring& text, bool isWanted);

    XoHostSession& m_session;
    const XoScriptDirective m_expect, m_reject;
    std::wstring m_name;
    int m_line = 0;
    std::wstring m_output;       // since the last expectation
    bool m_isOutputCut = false;  // there was more than an expectation can search
    bool m_wasChecked = false;
    struct Failure {
        int line;
        std::wstring message;
    };
    std::vector<Failure> m_failures;  // Those that the script has not expected.
    bool m_hasFailed = false;
    bool m_isAtTerminal = false;
    enum class Ending { No, Warned, Final } m_ending = Ending::No;  // What Ctrl-D has done so far.
};

// Turns the lines of a script, or of the terminal, into input of a session. A line is typed text with Enter; one that
// begins with "%" is a directive. docs/scripts.md describes the language.
#pragma once

#include <istream>
#include <string>

#include "host/ap/HostSession.h"
#include "host/ed/script/ScriptEntries.h"

class ScriptReader {
public:
    explicit ScriptReader(XoHostSession& session);

    // Carries out all of it. The name stands before messages about its lines. At a terminal a prompt is shown, and time
    // passes between two lines.
    void run(std::istream& lines, const std::wstring& name, bool isTerminal = false);
    // What the last script still expects after the user has quit never comes: a failure.
    void leaveRest(std::istream& lines);
    bool hasFailed() const { return m_hasFailed; }

private:
    bool readLine(std::istream& lines, bool isTerminal);
    void obey(const std::wstring& text);
    void runDirective(const std::wstring& name, const XoScriptArguments& arguments, int line);
    // Runs when the input before it is used up: at once inside a command, else when the command line is idle.
    void whenReached(std::function<void()> action);
    void fail(int line, const std::wstring& problem);
    void expectText(const std::wstring& text, bool isWanted);

    XoHostSession& m_session;
    const XoScriptDirective m_expect, m_reject;
    std::wstring m_name;
    int m_line = 0;
    std::wstring m_output;  // since the last expectation
    bool m_wasChecked = false;
    bool m_hasFailed = false;
};

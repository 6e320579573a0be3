// Turns the lines of a script, or of the terminal, into input of a session. A line is typed text with Enter; one that
// begins with "%" is a directive ("%%" stands for a typed "%", "% " begins a comment). ScriptReader.cpp lists them.
#pragma once

#include <istream>
#include <string>
#include <vector>

#include "host/ap/HostSession.h"

class ScriptReader {
public:
    explicit ScriptReader(XoHostSession& session) : m_session(session) {}

    // Carries out all of it. The name stands before messages about its lines. At a terminal a prompt is shown, and time
    // passes between two lines.
    void run(std::istream& lines, const std::wstring& name, bool isTerminal = false);
    // What the last script still expects after the user has quit never comes: a failure.
    void leaveRest(std::istream& lines);
    bool hasFailed() const { return m_hasFailed; }

private:
    struct Directive;
    using Words = std::vector<std::wstring>;
    static const Directive kDirectives[];

    bool readLine(std::istream& lines, bool isTerminal);
    void obey(const std::wstring& text);
    void fail(const std::wstring& problem);
    // Runs when the input before it is used up: at once inside a command, else when the command line is idle.
    void whenReached(std::function<void()> action);

    void answer(const Words& words);
    void expectText(const std::wstring& text, bool isWanted);
    void show(const Words& words);

    XoHostSession& m_session;
    std::wstring m_name;
    int m_line = 0;
    std::wstring m_output;  // since the last expectation
    bool m_wasChecked = false;
    bool m_hasFailed = false;
};

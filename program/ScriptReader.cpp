#include "program/ScriptReader.h"

#include <chrono>

#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputQueue.h"
#include "system/process/Output.h"
#include "system/text/Escapes.h"
#include "system/ui/UiScript.h"

ScriptReader::ScriptReader(XoHostSession& session)
    : m_session(session),
      m_expect(L"expect TEXT", L"Fails unless TEXT was printed since the input that followed the last check.",
               [this](const XoScriptArguments& arguments) { expectText(arguments.text(), true); }),
      m_reject(L"reject TEXT", L"Fails if TEXT was printed since then.",
               [this](const XoScriptArguments& arguments) { expectText(arguments.text(), false); }) {}

void ScriptReader::run(std::istream& lines, const std::wstring& name, bool isTerminal) {
    XoEdInputQueue& queue = XoEdInputQueue::instance();
    m_name = name;
    m_line = 0;
    queue.setEcho(!isTerminal);
    queue.setSupplier(
        [&, isTerminal](bool mayWait) { return (mayWait || !isTerminal) && readLine(lines, isTerminal); });
    m_session.run();
    queue.setSupplier({});
    m_hasFailed |= !queue.misuses().empty();
    for (const std::wstring& question : XoUiScript::instance().unusedAnswers())
        fail(m_line, L"never asked: " + question);
    XoUiScript::instance().clear();
}

void ScriptReader::leaveRest(std::istream& lines) {
    for (std::string line; std::getline(lines, line);) {
        ++m_line;
        if (line.starts_with("%expect "))
            fail(m_line, L"the session ended before: " + xoFromUtf8(line));
    }
}

bool ScriptReader::readLine(std::istream& lines, bool isTerminal) {
    if (isTerminal && xoedCommandRunner().isIdle())
        xoutPrint(L"\nCommand: ");
    const auto start = std::chrono::steady_clock::now();
    std::string bytes;
    if (!std::getline(lines, bytes))
        return false;
    if (isTerminal) {
        const auto waited = std::chrono::steady_clock::now() - start;
        m_session.advance(static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(waited).count()));
    }
    ++m_line;
    std::wstring line = xoFromUtf8(bytes);
    if (line.ends_with(L'\r'))
        line.pop_back();
    if (!line.starts_with(L'%') || line.starts_with(L"%%")) {
        m_session.type(line.substr(line.starts_with(L'%') ? 1 : 0) + L"\n");
        m_output += m_session.output();
        if (std::exchange(m_wasChecked, false))
            m_output.clear();
    } else if (line.size() > 1 && line[1] != L' ') {
        obey(line.substr(1));
    }
    return true;
}

void ScriptReader::obey(const std::wstring& text) {
    const size_t end = std::min(text.find(L' '), text.size());
    const std::wstring name = text.substr(0, end);
    const XoScriptArguments arguments(text.substr(std::min(end + 1, text.size())));
    const auto action = [this, name, arguments, line = m_line] { runDirective(name, arguments, line); };

    const XoScriptDirective* const directive = XoScriptDirective::find(name);
    switch (directive ? directive->timing() : XoScriptDirective::Timing::InTurn) {
        case XoScriptDirective::Timing::InTurn:
            return whenReached(action);
        case XoScriptDirective::Timing::Input:
            return m_session.check(action);
        case XoScriptDirective::Timing::LookAhead:
            return action();
    }
}

// Looks the directive up again, because its module may have been loaded or unloaded since the line was read.
void ScriptReader::runDirective(const std::wstring& name, const XoScriptArguments& arguments, int line) {
    const XoScriptDirective* const directive = XoScriptDirective::find(name);
    if (!directive)
        return fail(line, L"no directive %" + name + L"; %help lists them");
    try {
        directive->run(arguments);
    } catch (const XoScriptError& error) {
        fail(line, error.problem);
    }
}

// A directive may close a document or unload a module, which must not happen while the input queue is at work.
void ScriptReader::whenReached(std::function<void()> action) {
    m_session.check([action = std::move(action)] {
        if (xoedCommandRunner().isIdle())
            xoapDocManager()->postToApplicationContext(action);
        else
            action();
    });
}

void ScriptReader::fail(int line, const std::wstring& problem) {
    m_hasFailed = true;
    xoutPrintf(L"\n%s:%d: %s\n", m_name, line, problem);
}

// Expectations that follow one another look at the same output. The last line counts as ended.
void ScriptReader::expectText(const std::wstring& text, bool isWanted) {
    m_output += m_session.output();
    m_wasChecked = true;
    const bool isThere = (m_output + L"\n").find(xoUnescaped(text)) != std::wstring::npos;
    if (isThere != isWanted)
        throw XoScriptError{(isWanted ? L"expected: " : L"not expected: ") + text};
}

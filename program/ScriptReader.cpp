/*
 * Feeds a session with lines from a script or a terminal and reports what went wrong. run()
 * installs callbacks through which the input queue and the dialogs ask for input; each line ends
 * in takeLine(), which types it, obeys it as a directive or skips it as a remark. Printed text
 * gathers in m_output for the checks, and failures gather in m_failures until an expectation
 * accounts for them or run() reports them. m_line ties each report to its line.
 */
#include "program/ScriptReader.h"

#include <chrono>

#include "host/db/tables/BlockWalk.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/InputWait.h"
#include "program/Signals.h"
#include "program/TerminalDialogs.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/text/Escapes.h"
#include "system/ui/UiScript.h"

// Both directives capture this, so the reader must stay at its address as long as they can be run.
ScriptReader::ScriptReader(XoHostSession& session)
    : m_session(session),
      m_expect(L"expect TEXT", L"Fails unless TEXT was printed since the line that followed the last check.",
               [this](const XoScriptArguments& arguments) { expectText(arguments.text(), true); }),
      m_reject(L"reject TEXT", L"Fails if TEXT was printed since then.",
               [this](const XoScriptArguments& arguments) { expectText(arguments.text(), false); }) {}

void ScriptReader::run(LineSource& source, const std::wstring& name) {
    XoEdInputQueue& queue = XoEdInputQueue::instance();
    XoUiScript& dialogs = XoUiScript::instance();
    // The queue is shared and may hold misuses from before, so just the increase counts against
    // this run.
    const size_t misusesBefore = queue.misuses().size();
    m_failures.clear();
    m_name = name;
    m_line = 0;
    m_isAtTerminal = source.isTerminal();
    queue.setEcho(!m_isAtTerminal);
    using Wanted = XoEdInputQueue::Wanted;
    // A command that merely asks whether to break off gets no script line, since that line is
    // meant for a later question. A terminal is asked in that case too, but without waiting.
    queue.setSupplier([&](Wanted wanted) {
        return m_isAtTerminal ? supplyFromTerminal(source, wanted == Wanted::Answer)
                              : wanted != Wanted::Break && supplyFromScript(source);
    });
    if (m_isAtTerminal)
        dialogs.setUser([&](const XoUiQuestion& question) { return askAtTerminal(source, question); });
    XoDbBlockWalk::setBreakTest([&] { return source.isCancelPending(); });

    m_session.run();

    // The callbacks refer to source and to this reader, so they are removed before run() returns.
    XoDbBlockWalk::setBreakTest({});
    dialogs.setUser({});
    queue.setSupplier({});
    m_hasFailed |= !m_isAtTerminal && queue.misuses().size() > misusesBefore;
    // Fetches the failures of the last line, which no further takeLine() would collect.
    collectFailures();
    for (const Failure& failure : m_failures)
        fail(failure.line, L"failed: " + xoTrimmed(failure.message));
    for (const std::wstring& question : dialogs.unusedAnswers())
        fail(m_line, L"never asked: " + question);
    dialogs.clear();
}

void ScriptReader::leaveRest(LineSource& source) {
    for (InputLine line = source.read(); line.kind == InputLine::Kind::Text; line = source.read()) {
        // Goes on counting where run() stopped, so the reported line numbers fit the script.
        ++m_line;
        if (line.text.starts_with(L"%expect "))
            fail(m_line, L"the session ended before: " + line.text);
    }
}

bool ScriptReader::warnOfUnsavedChanges(const wchar_t* consequence) {
    bool hasWarned = false;
    for (const XoApDocument* document : xoapDocManager()->documents()) {
        if (document->isModified())
            xoutPrintf(L"\n%s has unsaved changes. %s", document->fileName(), consequence);
        // The loop doesn't stop at the first modified document, so that each one is named.
        hasWarned |= document->isModified();
    }
    return hasWarned;
}

bool ScriptReader::supplyFromScript(LineSource& script) {
    const InputLine line = script.read();
    if (line.kind == InputLine::Kind::Text)
        takeLine(line.text);
    return line.kind == InputLine::Kind::Text;
}

// Ending the input takes two steps if there are unsaved changes: m_ending goes from No to Warned,
// then to Final. After Final nothing more is read.
bool ScriptReader::supplyFromTerminal(LineSource& terminal, bool mayWait) {
    if (m_ending == Ending::Final)
        return false;
    InputLine line{InputLine::Kind::Cancel};
    if (mayWait) {
        showPrompt();
        const auto start = std::chrono::steady_clock::now();
        line = terminal.read();
        const auto waited = std::chrono::steady_clock::now() - start;
        m_session.advance(static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(waited).count()));
    } else if (terminal.isCancelPending()) {  // A command at work asks whether it should break off.
        line = terminal.read();
    } else {
        return false;
    }

    if (line.kind == InputLine::Kind::End && !Signals::isStopRequested() &&
        XoEdInputWait::waitingIn(xoapCurrentDocument()))
        line.kind = InputLine::Kind::Cancel;  // Ctrl-D only cancels a question.
    if (line.kind != InputLine::Kind::End) {
        // Other input withdraws the warning, so Ctrl-D, a line and Ctrl-D again warns a second
        // time.
        m_ending = Ending::No;
    } else if (m_ending == Ending::No && !Signals::isStopRequested() &&
               warnOfUnsavedChanges(L"QSAVE saves them; Ctrl-D again discards them.")) {
        m_ending = Ending::Warned;
    } else {
        m_ending = Ending::Final;
        return false;
    }
    if (line.kind == InputLine::Kind::Text) {
        takeLine(line.text);
    } else {
        // The Ctrl-D that caused the warning also comes here and acts as a cancel.
        xoutPrint(L"\n*Cancel*");
        m_session.feed(XoEdInputToken::cancel());
    }
    return true;
}

// A waiting question has printed its own prompt. It is repeated only if other output has followed it.
void ScriptReader::showPrompt() {
    const std::wstring printed = keepOutput();
    const XoEdInputWait* const question = XoEdInputWait::waitingIn(xoapCurrentDocument());
    if (!question)
        xoutPrint(L"\nCommand: ");
    else if (!printed.ends_with(L": ") && !printed.ends_with(question->promptText()))
        xoutPrint(question->promptText());
}

// Lets a typed answer follow its question in the output, even if a directive has printed something since.
void ScriptReader::repeatPrompt() {
    // Looks at m_output, which takeLine() has just brought up to date, so it must run before
    // takeLine() clears it.
    const XoEdInputWait* const question = XoEdInputWait::waitingIn(xoapCurrentDocument());
    if (question && !m_output.ends_with(L": ") && !m_output.ends_with(question->promptText()))
        xoutPrint(question->promptText());
}

void ScriptReader::collectFailures() {
    // Takes the messages even at a terminal, where they are dropped, so that they don't pile up.
    for (std::wstring& message : xoutTakeFailures())
        if (!m_isAtTerminal)
            m_failures.push_back({m_line, std::move(message)});
}

void ScriptReader::takeLine(const std::wstring& line) {
    // Comes before the line is counted, because these failures belong to the previous line.
    collectFailures();
    ++m_line;
    keepOutput();
    // "%%x" types "%x", "%help" is a directive, and "% note" or a lone "%" is a remark that does
    // nothing.
    const bool isTyped = !line.starts_with(L'%') || line.starts_with(L"%%");
    const bool isDirective = !isTyped && line.size() > 1 && line[1] != L' ';
    if (isTyped && !m_isAtTerminal)
        repeatPrompt();
    const bool isCheck = line.starts_with(L"%expect ") || line.starts_with(L"%reject ");
    // The exchange comes last, so remarks and further checks leave the flag set. The first other
    // line after a check starts a new stretch of output.
    if ((isTyped || isDirective) && !isCheck && std::exchange(m_wasChecked, false)) {
        m_output.clear();
        m_isOutputCut = false;
    }
    if (isTyped)
        m_session.type(line.substr(line.starts_with(L'%') ? 1 : 0) + L"\n");
    else if (isDirective)
        obey(line.substr(1));
}

void ScriptReader::obey(const std::wstring& text) {
    // For "help", without a space, end is 4, and the second std::min keeps substr() from starting
    // at 5, which would throw.
    const size_t end = std::min(text.find(L' '), text.size());
    const std::wstring name = text.substr(0, end);
    const XoScriptArguments arguments(text.substr(std::min(end + 1, text.size())));
    // Copies the line number, since m_line may have moved on when the action runs.
    const auto action = [this, name, arguments, line = m_line] { runDirective(name, arguments, line); };

    const XoScriptDirective* const directive = XoScriptDirective::find(name);
    // An unknown name is treated as InTurn, so its error appears in its place among the other
    // output.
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
        if (XoEdInputWait::waitingIn(xoapCurrentDocument()))
            action();
        else
            xoapDocManager()->postToApplicationContext(action);
    });
}

void ScriptReader::fail(int line, const std::wstring& problem) {
    // At a terminal a problem is shown but doesn't mark the run as failed.
    if (m_isAtTerminal)
        return xoutPrint(L"\n" + problem);
    m_hasFailed = true;
    xoutPrintf(L"\n%s:%d: %s\n", m_name, line, problem);
}

// Returns what was printed since the last call.
std::wstring ScriptReader::keepOutput() {
    constexpr size_t kMostSearched = 1'000'000;  // A long session without expectations would otherwise fill the memory.
    std::wstring printed = m_session.output();
    m_output += printed;
    // Cutting at twice the limit spares an erase at each call: 2,000,001 characters shrink to the
    // last 1,000,000, and then there is room for another million.
    if (m_output.size() > 2 * kMostSearched) {
        m_output.erase(0, m_output.size() - kMostSearched);
        m_isOutputCut = true;
    }
    return printed;
}

// Expectations that follow one another look at the same output. The last line counts as ended.
void ScriptReader::expectText(const std::wstring& text, bool isWanted) {
    keepOutput();
    // Set before anything is thrown, so that a failed check also keeps the output for the next
    // one.
    m_wasChecked = true;
    const std::wstring searched = xoUnescaped(text);
    const bool isThere = (m_output + L"\n").find(searched) != std::wstring::npos;
    // Once output was cut, not finding the text proves nothing, so even %reject fails here. Text
    // that is found settles the matter despite the cut.
    if (!isThere && m_isOutputCut)
        throw XoScriptError{L"too much was printed since the last check to search it for: " + text};
    if (isThere != isWanted)
        throw XoScriptError{(isWanted ? L"expected: " : L"not expected: ") + text};
    if (isWanted) {
        // An expected failure isn't an error: messages that contain the text are removed before
        // run() would report them. Collecting first includes those that arrived since the line was
        // read.
        collectFailures();
        std::erase_if(m_failures, [&](const Failure& failure) {
            return (failure.message + L"\n").find(searched) != std::wstring::npos;
        });
    }
}

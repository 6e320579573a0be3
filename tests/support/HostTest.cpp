/*
 * Gives each test its own host session with one empty drawing, feeds it typed text and other
 * input, and collects what it prints. Input is only queued until run handles it. After each test,
 * TearDown checks that nothing was left running, open, locked or unanswered.
 */
#include "tests/support/HostTest.h"

#include <dlfcn.h>

#include "host/db/Database.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/selection/Selection.h"
#include "system/ui/UiScript.h"

namespace {

std::vector<std::wstring> linkedModules() {
    std::vector<std::wstring> modules;
    for (const char* file : {"ZelBase.vrk", "ZelCore.qpo", "ZelCompanion.qpo"})
        if (void* library = dlopen(file, RTLD_NOW | RTLD_NOLOAD)) {
            // The successful dlopen added a reference. Giving it back doesn't unload the module,
            // which the program itself still holds.
            dlclose(library);
            modules.push_back(xoFromUtf8(file));
        }
    return modules;
}

}  // namespace

HostTest::HostTest() {
    XoHostOptions options;
    options.modules = linkedModules();
    m_session = std::make_unique<XoHostSession>(options);
    EXPECT_EQ(m_session->failedModule(), L"") << xoToUtf8(m_session->output());
    m_session->newDocument();
    // The text and events of the start are dropped, so that a test sees only its own.
    m_session->output();
    m_session->events().clear();
}

HostTest::~HostTest() = default;

void HostTest::TearDown() {
    // Called for its check: an unknown command in text that the test never read still fails it.
    output();
    EXPECT_TRUE(xoedCommandRunner().isIdle()) << "a command still runs";
    for (const XoApDocument* open : xoapDocManager()->documents()) {
        EXPECT_TRUE(open->database()->openObjects().empty()) << "an object is still open";
        EXPECT_EQ(open->ownLockMode(), XoApLock::NotLocked) << "a lock was not given back";
    }
    EXPECT_EQ(XoEdSelectionSets::instance().count(), 0) << "a selection set was not freed";
    EXPECT_EQ(joined(XoEdInputQueue::instance().misuses()), "");
    EXPECT_EQ(joined(XoUiScript::instance().unusedAnswers()), "");
}

XoApDocument* HostTest::document() const {
    return xoapDocManager()->curDocument();
}
XoDbDatabase* HostTest::database() const {
    return document() ? document()->database() : nullptr;
}

void HostTest::run(std::wstring_view typed) {
    if (!typed.empty())
        m_session->type(typed);
    m_session->run();
}

std::wstring HostTest::output() {
    std::wstring text = m_session->output();
    const size_t complaint = m_allowsUnknownCommands ? text.npos : text.find(L"Unknown command");
    // Reports just the line with the complaint. If no line break follows, the count is too large
    // and substr stops at the end of the text.
    if (complaint != text.npos)
        ADD_FAILURE() << xoToUtf8(text.substr(complaint, text.find(L'\n', complaint) - complaint));
    return text;
}

std::wstring HostTest::menuOf(const XoDbObjectIdArray& ids) {
    // Lines of earlier dialogs or menus would otherwise end up in the result.
    XoUiScript::instance().clear();
    session().feed(XoEdInputToken::select(ids));
    session().feed(XoEdInputToken::rightClick({0, 0}));
    run();
    std::wstring menu;
    for (const std::wstring& line : XoUiScript::instance().transcript())
        menu += line + L"\n";
    return menu;
}

std::vector<std::wstring> HostTest::events(const std::vector<std::wstring_view>& without) {
    std::vector<std::wstring> lines = m_session->events().lines();
    // Each call empties the log, so the next one returns only newer events.
    m_session->events().clear();
    std::erase_if(lines, [&](const std::wstring& line) {
        // An event's first word is its name. In a line without a space, that is the whole line.
        const std::wstring_view notice = std::wstring_view(line).substr(0, line.find(L' '));
        return std::find(without.begin(), without.end(), notice) != without.end();
    });
    return lines;
}

std::string joined(const std::vector<std::wstring>& lines) {
    std::string text;
    for (const std::wstring& line : lines)
        text += xoToUtf8(line) + "\n";
    return text;
}

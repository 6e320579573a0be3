/*
 * Checks which notices a command run sends, in what order, and which typed text is still run after
 * a command fails, is vetoed or is refused. The tests register small commands whose handlers are
 * lambdas, feed typed text through run(), then compare the logged notices or a string that the
 * handlers filled. Reading the log with events() also empties it, so several tests call it first
 * to drop what the set-up caused. Handlers and reactors capture locals of the test by reference,
 * so the run has to happen inside the test body.
 */
#include "host/ed/CommandRunner.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Editor.h"
#include "host/ed/Lisp.h"
#include "host/ed/Variables.h"
#include "host/ed/input/CommandInput.h"
#include "host/ed/input/GetInput.h"
#include "tests/support/HostTest.h"

namespace {

class CommandRunner : public HostTest {
protected:
    // The first events() call empties the log, so the result covers only this text. Entries named
    // executeString are left out of the returned text.
    std::string eventsOf(std::wstring_view typed) {
        events();
        run(typed);
        return joined(events({L"executeString"}));
    }
};

TEST_F(CommandRunner, NotifiesOfOneCommandInOrder) {
    // The command has a global name and a local one. Notices carry the global name in capitals,
    // whichever name was typed.
    ASSERT_EQ(xoedCommandStack()->addCommand(L"TEST", L"ZelVersion", L"Ausgabe", 0, [] {}), Volo::ErrorStatus::Ok);
    const std::string expected =
        "lockModeWillChange Drawing1.dwg 2 4\n"
        "lockModeChanged Drawing1.dwg 2 4 4 ZELVERSION\n"
        "commandWillStart ZELVERSION\n"
        "commandEnded ZELVERSION\n"
        "lockModeChanged Drawing1.dwg 4 2 2 ZELVERSION\n";
    // The spellings cover letter case, the prefixes _ and ._ and the local name. The last entry is
    // a bare Enter, which repeats the previous command, so it has to stay behind the others.
    for (const wchar_t* typed : {L"zelversion\n", L"_ZelVersion\n", L"._zelVERSION\n", L"ausgabe\n", L"\n"})
        EXPECT_EQ(eventsOf(typed), expected) << xoToUtf8(typed);
    // Names are compared without regard to case and across groups: AUSGABE is already the local
    // name of the first command, so this fails although the global name is new.
    EXPECT_EQ(xoedCommandStack()->addCommand(L"OTHER", L"ausgabe2", L"AUSGABE", 0, [] {}),
              Volo::ErrorStatus::DuplicateKey);
}

TEST_F(CommandRunner, RunsTransparentCommandInsidePrompt) {
    std::wstring names;
    // The point prompt keeps OUTER waiting, which gives the transparent command a place to run.
    session().defineCommand(L"OUTER", 0, [] {
        XoGePoint3d point;
        xoedGetPoint(nullptr, L"\nWhere: ", point);
    });
    session().defineCommand(L"INNER", XoEdCommandFlag::Transparent,
                            [&] { names = XoRxVariablesDictionary::theDictionary()->getText(L"CMDNAMES"); });
    // The apostrophe starts INNER inside the prompt, and 1,2 then answers OUTER. The lock is
    // already at 4 when INNER starts, so its notices go from 4 to 4, and only the end of OUTER
    // brings it back to 2.
    EXPECT_EQ(eventsOf(L"OUTER 'INNER 1,2\n"),
              "lockModeWillChange Drawing1.dwg 2 4\n"
              "lockModeChanged Drawing1.dwg 2 4 4 OUTER\n"
              "commandWillStart OUTER\n"
              "lockModeWillChange Drawing1.dwg 4 4\n"
              "lockModeChanged Drawing1.dwg 4 4 4 INNER\n"
              "commandWillStart INNER\n"
              "commandEnded INNER\n"
              "lockModeChanged Drawing1.dwg 4 4 4 INNER\n"
              "commandEnded OUTER\n"
              "lockModeChanged Drawing1.dwg 4 2 2 OUTER\n");
    EXPECT_EQ(names, L"OUTER'INNER");
}

TEST_F(CommandRunner, DoesNotStartVetoedCommand) {
    struct Veto : XoApDocManagerReactor {
        // The veto comes from the lock notice, which precedes commandWillStart, so neither that
        // notice nor the handler follows.
        void lockModeChanged(XoApDocument*, int, int, int, const wchar_t* name) override {
            if (name == std::wstring_view(L"FORBIDDEN"))
                veto();
        }
    } reactor;
    xoapDocManager()->addReactor(&reactor);
    session().defineCommand(L"FORBIDDEN", 0, [] { FAIL(); });
    EXPECT_EQ(eventsOf(L"FORBIDDEN FORBIDDEN\n"),  // The rest of the line is dropped.
              "lockModeWillChange Drawing1.dwg 2 4\n"
              "lockModeChanged Drawing1.dwg 2 4 4 FORBIDDEN\n"
              "lockModeChangeVetoed Drawing1.dwg\n");
    // No change from 4 back to 2 is logged after a veto, so the state of the document is checked
    // by itself.
    EXPECT_TRUE(document()->isQuiescent());
}

TEST_F(CommandRunner, NotifiesHowCommandEnded) {
    struct Watch : XoEdCommandReactor {
        void commandEnded(XoEdCommand*) override { heard += "ended "; }
        void commandAborted(XoEdCommand*) override { heard += "aborted "; }
        std::string heard;
    };
    const auto ask = [] {
        XoGePoint3d point;
        xoedGetPoint(nullptr, L"\nWhere: ", point);
    };
    // The reactor on the command hears "ended" in all four cases, and "aborted" after it unless
    // the command was answered. The editor's notice tells more: an exception gives commandFailed,
    // while running out of input or a cancel by code gives commandCancelled.
    const struct {
        const char* name;
        std::function<void()> handler;
        const wchar_t* typed;
        const char *notice, *heard;
    } cases[] = {
        {"answered", ask, L"TRY 1,2\n", "commandEnded TRY", "ended "},
        {"nothing left to answer with", ask, L"TRY\n", "commandCancelled TRY", "ended aborted "},
        {"cancelled by code", [] { xoedCommandCancelled(); }, L"TRY\n", "commandCancelled TRY", "ended aborted "},
        {"throws", [] { throw std::runtime_error("out of luck"); }, L"TRY\n", "commandFailed TRY", "ended aborted "},
    };
    for (const auto& c : cases) {
        Watch watch;
        // Each round defines TRY first and looks it up afterwards, so that the reactor is attached
        // to the command which is about to run.
        session().defineCommand(L"TRY", 0, c.handler);
        xoedCommandStack()->lookupGlobal(L"TRY")->addReactor(&watch);
        EXPECT_NE(eventsOf(c.typed).find(c.notice), std::string::npos) << c.name;
        EXPECT_EQ(watch.heard, c.heard) << c.name;
        EXPECT_EQ(XoRxVariablesDictionary::theDictionary()->getInt16(L"CMDACTIVE"), 0) << c.name;
    }
    // The message of the exception also reaches the user in the command line output.
    EXPECT_NE(output().find(L"out of luck"), std::wstring::npos);
}

// Returns void because ASSERT_EQ needs that. The line is still open after append() and is closed
// by hand, whereas the space closes when its XoDbOpened goes out of scope.
void addLine(double x) {
    const XoDbOpened<XoDbBlockTableRecord> space(xodbWorkingDatabase()->modelSpaceId(), XoDb::OpenMode::ForWrite);
    auto* line = new XoDbLine(XoGePoint3d(x, 0, 0), XoGePoint3d(x, 1, 0));
    XoDbObjectId id;
    ASSERT_EQ(space->append(line, id), Volo::ErrorStatus::Ok);
    line->close();
}

TEST_F(CommandRunner, ReportsFailureWithoutDocument) {
    // The group goes before NEW is defined, so that the lookup below finds the handler that
    // throws.
    xoedCommandStack()->removeGroup(L"HOST");
    session().defineCommand(L"NEW", 0, [] { throw std::runtime_error("no luck"); });
    xoapDocManager()->closeDocument(document());
    // Starts as Ended, so the check of the outcome fails if run() doesn't write to it. The call
    // itself returns Ok although the handler threw; the failure is told through the outcome alone.
    auto outcome = XoEdOutcome::Ended;
    EXPECT_EQ(xoedCommandRunner().run(xoedCommandStack()->lookupGlobal(L"NEW"), false, &outcome),
              Volo::ErrorStatus::Ok);
    EXPECT_EQ(outcome, XoEdOutcome::Failed);
}

TEST_F(CommandRunner, UndoIncludesChangesByReactorsAtCommandEnd) {
    struct Adder : XoEditorReactor {
        void commandEnded(const wchar_t* name) override {
            // Without the test of the name, the end of U would add a line as well and spoil the
            // count.
            if (name == std::wstring_view(L"DRAW"))
                addLine(2);
        }
    } adder;
    const auto lines = [&] {
        int count = 0;
        database()->forEachObject(XoDbLine::desc(), [&](XoDbObjectId) { ++count; });
        return count;
    };
    session().defineCommand(L"DRAW", 0, [] { addLine(1); });
    xoedEditor()->addReactor(&adder);
    // Each DRAW leaves two lines, one from its handler and one from the reactor, which makes 4. A
    // single U has to take back both lines of the last DRAW, which leaves 2.
    run(L"DRAW\nDRAW\n");
    EXPECT_EQ(lines(), 4);
    run(L"U\n");
    EXPECT_EQ(lines(), 2);
}

TEST_F(CommandRunner, CancelsCommandAtEndOfInput) {
    // Neither 0 nor 1, so that a check which did not run shows up as a failure.
    int active = -1;
    events();
    session().type(L"LINE\n0,0\n");
    // Runs after the typed text is used up, while LINE still waits for its next point. When
    // nothing follows, the prompt is cancelled and CMDACTIVE falls back to 0.
    session().check([&] { active = XoRxVariablesDictionary::theDictionary()->getInt16(L"CMDACTIVE"); });
    run();
    EXPECT_EQ(active, 1);
    EXPECT_EQ(XoRxVariablesDictionary::theDictionary()->getInt16(L"CMDACTIVE"), 0);
    EXPECT_NE(joined(events()).find("commandCancelled LINE"), std::string::npos);
}

int continueWithNothing(void*, bool) {
    return 0;
}

TEST_F(CommandRunner, StartsScheduledCommandAfterHandlerReturns) {
    std::wstring seen;
    const auto note = [&](const wchar_t* what) {
        seen += what + (L":" + XoRxVariablesDictionary::theDictionary()->getText(L"CMDNAMES")) + L" ";
    };
    session().defineCommand(L"INNER", 0, [&] { note(L"inner"); });
    session().defineCommand(L"OUTER", 0, [&] {
        // INNER is only scheduled here: the handler of OUTER goes on and notes itself first. INNER
        // then runs before OUTER is reported as ended, so CMDNAMES holds both names, without the
        // apostrophe of a transparent command.
        xoedCommandC(&continueWithNothing, nullptr, XoRb::Text, L"INNER", 0);
        note(L"outer");
    });
    const std::string told = eventsOf(L"OUTER\n");
    EXPECT_EQ(seen, L"outer:OUTER inner:OUTERINNER ");
    EXPECT_LT(told.find("commandEnded INNER"), told.find("commandEnded OUTER"));
}

TEST_F(CommandRunner, NotifiesOfGesturesAndPaletteChanges) {
    events();
    bool wasQuiescent = false;
    struct Watch : XoEditorReactor {
        explicit Watch(bool& quiescent) : quiescent(quiescent) {}
        // Asks at the moment of the notice, because the lock must already be back at 2 when
        // listeners hear of it.
        void modelessOperationEnded(const wchar_t*) override {
            quiescent = xoapDocManager()->curDocument()->isQuiescent();
        }
        bool& quiescent;
    } watch(wasQuiescent);
    xoedEditor()->addReactor(&watch);
    // The lock notices carry the first name and the command notices the second. The modeless call
    // gets a # in front of its name in the lock notices and sends modelessOperationEnded instead
    // of command notices.
    xoedCommandRunner().runAs(L"#GRIP_EDIT", L"GRIP_STRETCH", [] {});
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [] {});
    EXPECT_EQ(joined(events()),
              "lockModeWillChange Drawing1.dwg 2 4\n"
              "lockModeChanged Drawing1.dwg 2 4 4 #GRIP_EDIT\n"
              "commandWillStart GRIP_STRETCH\n"
              "commandEnded GRIP_STRETCH\n"
              "lockModeChanged Drawing1.dwg 4 2 2 #GRIP_EDIT\n"
              "lockModeWillChange Drawing1.dwg 2 4\n"
              "lockModeChanged Drawing1.dwg 2 4 4 #OPM_CHGPROP\n"
              "lockModeChanged Drawing1.dwg 4 2 2 #OPM_CHGPROP\n"
              "modelessOperationEnded OPM_CHGPROP\n");
    EXPECT_TRUE(wasQuiescent);
}

TEST_F(CommandRunner, RefusesCommandsUntilNamedCommandHasRun) {
    int runs = 0;
    session().defineCommand(L"RENOVATION", 0, [&] { ++runs; });
    // Gives the names to refuse and the command that lifts the refusal once it has run.
    session().defineCommand(L"COMPARE", 0, [] { xoedCommandStack()->setRefused({L"RENOVATION"}, L"COMPARECLOSE"); });
    session().defineCommand(L"COMPARECLOSE", 0, [] {});
    run(L"COMPARE\nRENOVATION\n");
    EXPECT_EQ(runs, 0);
    EXPECT_NE(output().find(L"RENOVATION is not available now."), std::wstring::npos);
    run(L"COMPARECLOSE\nRENOVATION\n");
    EXPECT_EQ(runs, 1);
}

TEST_F(CommandRunner, DropsRestOfLineAfterNameThatCannotRun) {
    std::string ran;
    session().defineCommand(L"ONE", 0, [&] { ran += '1'; });
    session().defineCommand(L"TWO", 0, [&] { ran += '2'; });
    session().defineCommand(L"SEND", 0, [] { postCommandString(L"WRONG TWO"); });
    session().defineCommand(L"REFUSED", 0, [] { FAIL(); });
    xoedCommandStack()->setRefused({L"REFUSED"}, L"ALLOW");
    allowUnknownCommands();
    // In the second case ONE runs, WRONG drops the rest of its line, and TWO on the next line
    // runs, which gives 12. In the last case the text posted by SEND is read before the typed ONE,
    // hence 21.
    const struct {
        const wchar_t* typed;
        const char* ran;
    } cases[] = {
        {L"ONE TWO\n", "12"},
        {L"ONE WRONG TWO ONE\nTWO\n", "12"},
        {L"WRONG TWO\r\nONE\r\n", "1"},
        {L"WRONG\nTWO\n", "2"},
        {L"WRONG\r\nTWO\r\n", "2"},
        {L"WRONG \nTWO\n", "2"},
        {L"REFUSED TWO\nONE\n", "1"},
        {L"SEND ONE\n", "21"},  // Sent text drops neither its own rest nor the typed line.
    };
    for (const auto& c : cases) {
        ran.clear();
        run(c.typed);
        EXPECT_EQ(ran, c.ran) << xoToUtf8(c.typed);
    }
    xoapDocManager()->closeDocument(document());
    // ONE can't run and takes NEW down with it; otherwise NEW would open a drawing.
    run(L"ONE NEW\n");
    EXPECT_FALSE(document()) << "No drawing is open, so ONE can't run.";
}

TEST_F(CommandRunner, RunsDeferredWorkWhenIdle) {
    std::string order;
    // The handler asks for three kinds of later work, and none may start before it returns. The
    // posted function comes first, then the expression, then the command, which can therefore read
    // the symbol that the expression set.
    session().defineCommand(L"DEFER", 0, [&] {
        xoapDocManager()->postToApplicationContext([&] { order += "posted "; });
        tqs_queueexpr(L"(setq deferred 1)");
        postCommandString(L"LATER");
        order += "handler ";
    });
    session().defineCommand(L"LATER", 0, [&] {
        resbuf* value = nullptr;
        xoedGetSym(L"deferred", &value);
        order += value ? "later, after the expression" : "later, too early";
        xoutRelRb(value);
    });
    run(L"DEFER\n");
    EXPECT_EQ(order, "handler posted later, after the expression");
}

}  // namespace

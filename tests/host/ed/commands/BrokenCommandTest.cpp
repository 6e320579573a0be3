// Commands and other changes that an exception ends.
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/Reactors.h"
#include "host/db/TransactionManager.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

class BrokenCommand : public HostTest {
protected:
    size_t lines() const { return linesOf(database()).size(); }
    // Looks the lines up afresh at each call, so the counts in the tests show what undo and redo
    // have left in the drawing.
    static XoDbObjectIdArray linesOf(const XoDbDatabase* drawing) {
        XoDbObjectIdArray ids;
        drawing->forEachObject(XoDbLine::desc(), [&](XoDbObjectId id) { ids.push_back(id); });
        return ids;
    }
};

// Works on the working database and captures nothing, so it can serve directly as the body of a
// command. The line has to be closed here, while the block is closed by the destructor of its
// XoDbOpened, also when an exception passes through.
void addLine() {
    const XoDbOpened<XoDbBlockTableRecord> space(xodbWorkingDatabase()->modelSpaceId(), XoDb::OpenMode::ForWrite);
    auto* line = new XoDbLine(XoGePoint3d(), XoGePoint3d(1, 0, 0));
    XoDbObjectId id;
    ASSERT_EQ(space->append(line, id), ErrorStatus::Ok);
    line->close();
}

// The tests search the output for this text to see that the exception was reported.
[[noreturn]] void fail() {
    throw std::runtime_error("out of luck");
}

// A line that can't store its state when the command around it has failed.
struct UnreadableLine : XoDbLine {
    using XoDbLine::XoDbLine;
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        if (isFailing)
            fail();
        return XoDbLine::fileOut(filer);
    }
    // Shared by all lines of this type and not reset by any of them, so a test that sets it must
    // clear it before it goes on.
    static inline bool isFailing = false;
};

// Adds a line and fails whenever it is notified of the given event. Nothing can be added while something is.
struct FailingReactor : XoEditorReactor {
    explicit FailingReactor(std::string_view event) : event(event) {
        xoedEditor()->addReactor(this);
        xodbWorkingDatabase()->addReactor(&changes);
    }
    void notice(std::string_view happened) {
        // The line added below causes an append notice of its own, which must not be handled
        // inside this one.
        if (std::exchange(isBusy, true))
            return;
        if (happened == event) {
            if (event != "append")
                addLine();
            // fail() doesn't return, so the flag has to be cleared first. Otherwise the reactor
            // would ignore every later event.
            isBusy = false;
            fail();
        }
        isBusy = false;
    }
    void commandWillStart(const wchar_t*) override { notice("start"); }
    void commandEnded(const wchar_t*) override { notice("end"); }
    void modelessOperationEnded(const wchar_t*) override { notice("palette end"); }

    struct Changes : XoDbDatabaseReactor {
        explicit Changes(FailingReactor& reactor) : reactor(reactor) {}
        void objectAppended(XoDbDatabase*, const XoDbObject*) override { reactor.notice("append"); }
        FailingReactor& reactor;
    } changes{*this};
    std::string_view event;
    bool isBusy = false;
};

// Runs each failing command in a drawing with two lines and one undone step, then checks that the
// lines, the open objects and the undo and redo steps are as before.
TEST_F(BrokenCommand, LeavesEverythingAsItWas) {
    const auto inPalette = [] { xoedCommandRunner().runModeless(L"PALETTE", [] { addLine(); }); };
    const struct {
        const char* name;
        std::function<void()> work;
        std::string_view failingEvent = {};
    } cases[] = {
        {"after a change", [] { addLine(), fail(); }},
        {"with open transactions",
         [&] {
             XoDbTransactionManager& transactions = *database()->transactionManager();
             XoDbObject* line = nullptr;
             // Neither transaction is ended. The erasure belongs to the outer one and the new line
             // to the inner one, and both have to be taken back.
             transactions.start();
             transactions.open(line, linesOf(database())[0], XoDb::OpenMode::ForWrite);
             line->erase();
             transactions.start();
             addLine();
             fail();
         }},
        {"with open objects",
         [&] {
             XoDbObject *line = nullptr, *other = nullptr;
             // These pointers have no guard that closes them during the exception, so both objects
             // are still open when it leaves the command.
             xodbOpenObject(line, linesOf(database())[0], XoDb::OpenMode::ForWrite);
             xodbOpenObject(other, linesOf(database())[1], XoDb::OpenMode::ForRead);
             line->erase();
             fail();
         }},
        {"with an object that is added and then destroyed",
         [] {
             // The unique_ptr deletes the line while the exception leaves the lambda, so the
             // object is already gone when the command's changes are taken back.
             const auto line = std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1, 0, 0));
             XoDbObjectId id;
             XoDbOpened<XoDbBlockTableRecord>(xodbWorkingDatabase()->modelSpaceId(), XoDb::OpenMode::ForWrite)
                 ->append(line.get(), id);
             fail();
         }},
        {"with another undo group",
         [&] {
             // The group is left open, so taking back the command must also deal with a group
             // nested in its own.
             database()->journal()->beginGroup(L"Inner");
             addLine();
             fail();
         }},
        {"in a grip drag",
         [] { xoedCommandRunner().runAs(L"GRIP_STRETCH", L"GRIP_STRETCH", [] { addLine(), fail(); }); }},
        {"in a palette", [] { xoedCommandRunner().runModeless(L"PALETTE", [] { addLine(), fail(); }); }},
        {"in a reactor of a change", &addLine, "append"},
        {"in a reactor of the end", &addLine, "end"},
        {"in a reactor of a palette", inPalette, "palette end"},
        {"in a reactor of the start", [] {}, "start"},
    };
    session().defineCommand(L"DRAW", 0, &addLine);
    // Three lines are drawn and one is undone, which leaves two lines and one step to redo.
    run(L"DRAW\nDRAW\nDRAW\nU\n");
    for (const auto& c : cases) {
        FailingReactor reactor(c.failingEvent);
        // Drops the text of earlier runs, so that the message found below comes from this command.
        output();
        session().defineCommand(L"TRY", 0, c.work);
        run(L"TRY\n");
        EXPECT_NE(output().find(L" failed: out of luck"), std::wstring::npos) << c.name;
        // No event has this name, so the reactor lets the following REDO and U run undisturbed.
        reactor.event = "none";
        EXPECT_EQ(lines(), 2u) << c.name;
        EXPECT_TRUE(database()->openObjects().empty()) << c.name;
        // REDO brings back the third line only if the failed command has kept the redo step. U
        // twice then leaves one line, which shows that it added no undo step, and the last REDO
        // restores the two lines for the next case.
        run(L"REDO\n");
        EXPECT_EQ(lines(), 3u) << c.name;
        run(L"U\nU\n");
        EXPECT_EQ(lines(), 1u) << c.name;
        run(L"REDO\n");
        EXPECT_EQ(lines(), 2u) << c.name;
    }
}

// INNER fails while OUTER waits for a point. Only INNER's line goes: OUTER still receives 1,2 and
// adds its second line, and a single U removes both of its lines.
TEST_F(BrokenCommand, LeavesTheCommandAroundIt) {
    session().defineCommand(L"INNER", XoEdCommandFlag::Transparent, [] { addLine(), fail(); });
    session().defineCommand(L"OUTER", 0, [] {
        addLine();
        XoGePoint3d point;
        if (xoedGetPoint(nullptr, L"\nWhere: ", point) == XoResult::Normal)
            addLine();
    });
    run(L"OUTER 'INNER 1,2\n");
    EXPECT_EQ(lines(), 2u);
    run(L"U\n");
    EXPECT_EQ(lines(), 0u);
}

TEST_F(BrokenCommand, DoesNotKeepOtherReactorsFromBeingNotified) {
    struct Counter : XoEditorReactor {
        void commandEnded(const wchar_t*) override { ++ends; }
        int ends = 0;
    } counter;
    FailingReactor reactor("end");
    // Added after the failing reactor, so it would miss the event if the exception ended the round
    // of notifications.
    xoedEditor()->addReactor(&counter);
    session().defineCommand(L"DRAW", 0, &addLine);
    run(L"DRAW\n");
    EXPECT_EQ(counter.ends, 1);
    // Both the line of the command and the one that the reactor added are gone.
    EXPECT_EQ(lines(), 0u);
}

TEST_F(BrokenCommand, IsTakenBackAlsoIfObjectsFail) {
    XoDbObjectId first, last;
    session().defineCommand(L"DRAW", 0, [&] {
        addLine();
        // The drawing holds just one line at this point, so index 0 is sure to be the one just
        // added.
        first = linesOf(database())[0];
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        auto* line = new UnreadableLine(XoGePoint3d(), XoGePoint3d(1, 0, 0));
        ASSERT_EQ(space->append(line, last), ErrorStatus::Ok);
        line->close();
    });
    session().defineCommand(L"MOVEBOTH", 0, [&] {
        // Both lines are moved before storing starts to fail, so the trouble with the last one
        // must not keep the first from being restored.
        for (const XoDbObjectId id : {first, last})
            XoDbOpened<XoDbLine>(id, XoDb::OpenMode::ForWrite)->setEndPoint(XoGePoint3d(5, 0, 0));
        UnreadableLine::isFailing = true;
        fail();
    });
    session().defineCommand(L"MOVELAST", 0, [&] {
        XoDbOpened<XoDbLine>(last, XoDb::OpenMode::ForWrite)->setEndPoint(XoGePoint3d(7, 0, 0));
        // This body returns normally, so a failure can only come from storing the line afterwards.
        UnreadableLine::isFailing = true;
    });
    run(L"DRAW\nMOVELAST\n");
    UnreadableLine::isFailing = false;
    run(L"U\nMOVEBOTH\n");
    UnreadableLine::isFailing = false;
    // DRAW ended both lines at x = 1, so neither the 7 of MOVELAST nor the 5 of MOVEBOTH may
    // remain.
    for (const XoDbObjectId id : {first, last})
        EXPECT_EQ(XoDbOpened<XoDbLine>(id)->endPoint().x, 1);
    // One U is enough to remove the lines, so MOVEBOTH has left no step of its own above DRAW.
    run(L"U\n");
    EXPECT_EQ(lines(), 0u);
}

// Otherwise a command that ran out of memory would leave none for the next one.
TEST_F(BrokenCommand, FreesTheMemoryOfItsObjects) {
    // Counts the living objects: the constructor adds one and the destructor takes it away.
    struct CountedLine : XoDbLine {
        explicit CountedLine(int& count) : count(count) { ++count; }
        ~CountedLine() override { --count; }
        int& count;
    };
    int count = 0, countInCommand = 0;
    session().defineCommand(L"TRY", 0, [&] {
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        auto* line = new CountedLine(count);
        XoDbObjectId id;
        ASSERT_EQ(space->append(line, id), ErrorStatus::Ok);
        line->close();
        // Noted while the command runs, since a final count of 0 would also result if no line had
        // ever been made.
        countInCommand = count;
        fail();
    });
    run(L"TRY\n");
    EXPECT_EQ(countInCommand, 1);
    EXPECT_EQ(count, 0);
}

TEST_F(BrokenCommand, LeavesTheProgramRunningWhenTheCursorMoves) {
    // The exception comes from an input token and not from a command. The DRAW that follows shows
    // that input is still handled.
    session().feed(XoEdInputToken::probe([] { fail(); }));
    run();
    EXPECT_NE(output().find(L"Failed: out of luck"), std::wstring::npos);
    session().defineCommand(L"DRAW", 0, &addLine);
    run(L"DRAW\n");
    EXPECT_EQ(lines(), 1u);
}

}  // namespace

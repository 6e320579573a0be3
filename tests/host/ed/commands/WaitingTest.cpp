// Each drawing has its own running command, as if it were alone.
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/Variables.h"
#include "host/ed/input/CommandInput.h"
#include "host/ed/input/GetInput.h"
#include "system/files/Path.h"
#include "tests/host/ed/input/Drawing.h"
#include "tests/support/HostTest.h"

namespace {

using Volo::ErrorStatus;

// Starts each test with two drawings, of which the second is current.
class WaitingCommands : public HostTest {
protected:
    // Types the text when all earlier input was used, after switching to the document.
    void typeIn(XoApDocument* document, std::wstring_view text) {
        // The function runs later, inside run(), so it keeps its own copy of the pointer.
        session().check([document] { EXPECT_EQ(xoapDocManager()->activateDocument(document), ErrorStatus::Ok); });
        session().type(text);
    }
    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }
    static std::string linesOf(const XoApDocument* document) { return lines(document->database()); }

    // The order of these two members matters: the first drawing must be noted before the second is
    // created and becomes current.
    XoApDocument* const m_first = document();
    XoApDocument* const m_second = session().newDocument();
};

TEST_F(WaitingCommands, GetTheTextTypedInTheirDrawing) {
    typeIn(m_first, L"LINE 0,0 1,0\n");
    typeIn(m_second, L"LINE 5,5\n");
    // Continues the LINE that has been waiting in this drawing since its 1,0, although another
    // LINE was started in between.
    typeIn(m_first, L"1,1\n");
    typeIn(m_second, L"6,5\n\n");  // The second command ends first, and the next one starts there.
    typeIn(m_second, L"LINE 7,7 8,8\n");
    typeIn(m_first, L"0,0\n\n");
    typeIn(m_second, L"9,9\n\n");
    run();
    EXPECT_EQ(linesOf(m_first), "0,0 1,0; 1,0 1,1; 1,1 0,0") << xoToUtf8(output());
    EXPECT_EQ(linesOf(m_second), "5,5 6,5; 7,7 8,8; 8,8 9,9");
    EXPECT_EQ(document(), m_second);
    for (XoApDocument* const each : {m_first, m_second}) {
        xoapDocManager()->activateDocument(each);
        // One U in each drawing takes back its last command. The first drawing had a single LINE
        // and is left empty; the second had two and keeps the earlier one.
        run(L"U\n");
    }
    EXPECT_EQ(linesOf(m_first), "");
    EXPECT_EQ(linesOf(m_second), "5,5 6,5");
}

TEST_F(WaitingCommands, AreRepeatedByEnterInTheirDrawing) {
    typeIn(m_first, L"LINE 0,0 1,0\n");
    typeIn(m_second, L"U\n");
    // The first Enter ends LINE and the second repeats it. The U typed meanwhile in the other
    // drawing must not count as the last command here.
    typeIn(m_first, L"\n\n2,2 3,3\n\n");
    run();
    EXPECT_EQ(linesOf(m_first), "0,0 1,0; 2,2 3,3") << xoToUtf8(output());
}

TEST_F(WaitingCommands, AreCancelledWhenTheInputEnds) {
    typeIn(m_first, L"LINE 0,0 1,0\n");
    typeIn(m_second, L"LINE 5,5 6,6\n");
    events();
    run();
    EXPECT_TRUE(xoedCommandRunner().isIdle());
    EXPECT_EQ(document(), m_second);
    const std::string notices = joined(events());
    // The command in the drawing that isn't current has to release its lock too.
    EXPECT_NE(notices.find("lockModeChanged Drawing1.dwg 4 2 2 LINE"), std::string::npos) << notices;
}

TEST_F(WaitingCommands, DoNotHoldUpNewOpenAndClose) {
    // Gives the drawing a file, which OPEN reads back after CLOSE.
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(m_second, file(L"plan.dwg").c_str()), ErrorStatus::Ok);
    XoApDocument* const third = session().newDocument();
    std::string seen;
    const auto look = [&] { seen += xoToUtf8(XoPath::name(document()->fileName())) + ": " + lines(database()) + "\n"; };
    typeIn(m_first, L"LINE 0,0 1,0\n");
    typeIn(third, L"LINE 5,5 6,6\n");
    typeIn(m_second, L"CLOSE\n");  // The command of the third drawing goes on.
    // Typed without naming a drawing: after CLOSE the third one is current, and its LINE takes the
    // point.
    session().type(L"7,7\n\n");
    session().check(look);
    session().type(L"NEW\nLINE 3,3 4,4\n\n");
    session().check(look);
    session().type(L"OPEN\n" + file(L"plan.dwg") + L"\n");
    session().check(look);
    // The first LINE has waited through CLOSE, NEW and OPEN and goes on from 1,0.
    typeIn(m_first, L"2,0\n\n");
    session().check(look);
    run();
    EXPECT_EQ(seen,
              "Drawing3.dwg: 5,5 6,6; 6,6 7,7\nDrawing4.dwg: 3,3 4,4\nplan.dwg: \nDrawing1.dwg: 0,0 1,0; 1,0 2,0\n")
        << xoToUtf8(output());
}

// The state of a command that all drawings share follows it.
TEST_F(WaitingCommands, KeepTheirCurrentDrawingAndTheirArguments) {
    std::string seen;
    session().defineCommand(L"OUTER", 0, [&] {
        XoApDocument* const own = document();
        std::wstring answer;
        // The backslash leaves the first prompt of INNER to the user, and "last" answers the
        // second one.
        xoedCommandS(XoRb::Text, L"INNER", XoRb::Text, L"\\", XoRb::Text, L"last");
        xoedGetString(false, L"\nMore: ", answer);
        // The other drawing was current while this command waited, so both the document and the
        // working database have to be put back before the handler goes on.
        EXPECT_EQ(document(), own);
        EXPECT_EQ(xodbWorkingDatabase(), own->database());
        seen += xoToUtf8(answer) + " ";
    });
    session().defineCommand(L"INNER", 0, [&] {
        std::wstring first, last;
        xoedGetString(false, L"\nFirst: ", first);
        xoedGetString(false, L"\nLast: ", last);
        seen += xoToUtf8(first + L"-" + last) + " ";
    });
    typeIn(m_first, L"OUTER\n");
    typeIn(m_second, L"OUTER\nb\n");
    typeIn(m_first, L"a\n");
    typeIn(m_second, L"d\n");
    typeIn(m_first, L"c\n");
    run();
    // The second drawing gets its answer b first and the first one its a later. Each INNER still
    // finds its own "last", and d and c then reach the OUTER of their drawing.
    EXPECT_EQ(seen, "b-last a-last d c ");
}

TEST_F(WaitingCommands, EndAsIfCancelledBeforeTheirDrawingIsStored) {
    session().defineCommand(L"PROVISIONAL", 0, [] {
        const XoDbObjectId line = addLine({0, 0, 0}, {1, 0, 0});
        std::wstring answer;
        // Any answer leads to the same question again; only a cancel ends the loop and erases the
        // line. The line is thus in the drawing for as long as the command waits.
        while (xoedGetString(false, L"\nDone? ", answer) != XoResult::Cancel) {
        }
        XoDbOpened<XoDbLine>(line, XoDb::OpenMode::ForWrite)->erase();
    });
    const struct {
        const char* name;
        const wchar_t* typed;
        ErrorStatus (*call)(XoApDocument*);
    } cases[] = {
        {"saved by code", L"", [](XoApDocument* edited) { return xoapDocManager()->saveDocument(edited); }},
        {"closed by code", L"", [](XoApDocument* edited) { return xoapDocManager()->closeDocument(edited, true); }},
        {"CLOSEALL", L"CLOSEALL\nYes\n", nullptr},
        {"QUIT", L"QUIT\nYes\n", nullptr},
    };
    for (const auto& c : cases) {
        const std::wstring path = file(L"edited.dwg");
        XoApDocument* const edited = session().newDocument();
        ASSERT_EQ(xoapDocManager()->saveDocumentAs(edited, path.c_str()), ErrorStatus::Ok) << c.name;
        XoApDocument* const other = session().newDocument();
        typeIn(edited, L"LINE 0,5 1,5\n\nPROVISIONAL\n");
        session().check([&] {
            // This runs inside the prompt of PROVISIONAL itself, which can't be ended from within,
            // so saving is refused.
            const ErrorStatus status = xoapDocManager()->saveDocument(edited);
            EXPECT_EQ(status, ErrorStatus::NotUsableHere) << "while its own prompt handles input";
        });
        // Switches to another drawing first, after which the waiting command can be cancelled from
        // outside.
        typeIn(other, c.typed);
        session().check([&] {
            const ErrorStatus status = c.call ? c.call(edited) : ErrorStatus::Ok;
            EXPECT_EQ(status, ErrorStatus::Ok) << c.name;
        });
        run();
        // Reads the file into a database without a document. Only the finished line may be there;
        // the provisional one must have been erased before the drawing was stored.
        XoDbDatabase stored({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(stored.readDwgFile(path.c_str()), ErrorStatus::Ok) << c.name;
        EXPECT_EQ(lines(&stored), "0,5 1,5") << c.name << xoToUtf8(output());
        // Saving leaves the drawing open, so it is closed here before the next round uses the same
        // path.
        if (c.call && xoapDocManager()->isOpen(edited))
            session().closeDocument(edited);
    }
}

// QUIT asks about the first drawing, then about the second one; meanwhile the user draws in the first.
TEST_F(WaitingCommands, QuitAsksAgainAboutLaterChanges) {
    for (XoApDocument* const each : {m_first, m_second}) {
        xoapDocManager()->activateDocument(each);
        // Gives both drawings a change that QUIT has to ask about.
        run(L"LINE 0,0 1,1\n\n");
    }
    typeIn(m_second, L"QUIT\nNo\n");
    // Drawn after the question about this drawing was answered with No, so that answer no longer
    // covers its changes, and QUIT has to ask a third time.
    typeIn(m_first, L"LINE 2,2 3,3\n\n");
    typeIn(m_second, L"No\n\x03");  // Esc cancels the third question.
    run();
    EXPECT_FALSE(session().hasQuit());
    EXPECT_TRUE(m_first->isModified());
    EXPECT_TRUE(m_second->isModified());
}

}  // namespace

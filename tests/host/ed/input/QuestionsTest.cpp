// Tests input functions and selections. A command calls them, and the input queue supplies the answers.
#include "host/db/Database.h"
#include "host/db/entities/BlockReference.h"
#include "host/ed/Variables.h"
#include "host/ed/input/CommandInput.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/selection/Selection.h"
#include "tests/host/ed/input/Drawing.h"

namespace {

using Token = XoEdInputToken;

// Asks questions with the input functions and compares the results, the values and, after some
// errors, ERRORNUMBER with what the answers should give. A question runs as the command ASK, and
// its answers come from tokens fed beforehand and from typed text; when both are used up, the
// waiting prompt is cancelled. Lines that a test needs are drawn in a check, which run() has to
// play before their ids are used.
class Questions : public HostTest {
protected:
    // Runs `question` in a command. The answers are the tokens that were fed before, and then `typed`.
    void ask(const std::function<void()>& question, std::wstring_view typed = {}, int flags = 0) {
        session().defineCommand(L"ASK", flags, question);
        // Sent text is read before the tokens that were fed.
        xoapDocManager()->executeString(document(), L"ASK\n", true, false, false);
        run(typed);
    }
    static XoEdErrorNumber errorNumber() {
        return XoEdErrorNumber{XoRxVariablesDictionary::theDictionary()->getInt16(L"ERRORNUMBER")};
    }
};

TEST_F(Questions, InvalidValuesAreAskedForAgain) {
    // The value -1 marks rows in which the variable must stay untouched. In the first row, 5 feet
    // 6 inches is 5 * 12 + 6 = 66. In the second, blanks separate four answers: "abc" is no
    // number, 0 and -3 are forbidden by the flags, and 7 is accepted.
    const struct {
        const wchar_t* typed;
        int flags;
        int result;
        double value;
    } cases[] = {
        {L"5'6\"\n", 0, XoResult::Normal, 66},
        {L"abc 0 -3 7\n", XoInit::NoZero | XoInit::NoNegative, XoResult::Normal, 7},
        {L"3,4\n", 0, XoResult::Normal, 5},  // A point: the distance from the base point.
        {L"\n", 0, XoResult::None, -1},
        {L"\n2\n", XoInit::NoEmpty, XoResult::Normal, 2},
        {L"h\n", 0, XoResult::Keyword, -1},
        {L"\x03", 0, XoResult::Cancel, -1},
        {L"", 0, XoResult::Cancel, -1},
    };
    for (const auto& c : cases) {
        ask(
            [&] {
                double value = -1;
                const XoGePoint3d base;
                // Flags and keywords apply to the prompt that follows. Names before the underscore
                // are for the user, and those after it are what the program receives: "h" gives
                // "Height".
                xoedInitGet(c.flags, L"Hoehe _ Height");
                EXPECT_EQ(xoedGetDist(&base, L"\nHow far: ", value), c.result) << xoToUtf8(c.typed);
                EXPECT_EQ(value, c.value) << xoToUtf8(c.typed);
                std::wstring keyword;
                EXPECT_EQ(xoedGetInput(keyword), c.result == XoResult::Keyword ? XoResult::Normal : XoResult::Error);
                EXPECT_EQ(keyword, c.result == XoResult::Keyword ? L"Height" : L"");
            },
            c.typed);
    }
}

// The keyword of a nested prompt does not answer the outer one, whose prompt is printed again.
TEST_F(Questions, PromptContinuesAfterNestedPrompt) {
    session().defineCommand(L"INSIDE", XoEdCommandFlag::Transparent, [] {
        std::wstring keyword;
        xoedInitGet(0, L"Yes No");
        xoedGetKword(L"\nSure? ", keyword);
    });
    ask(
        [] {
            XoGePoint3d point;
            std::wstring keyword;
            EXPECT_EQ(xoedGetPoint(nullptr, L"\nWhere: ", point), XoResult::Normal);
            EXPECT_EQ(xoedGetInput(keyword), XoResult::Error);
        },
        L"'INSIDE Y 1,2\n");
    const std::wstring printed = output();
    // The first and the last occurrence differ only if the prompt was printed at least twice.
    EXPECT_NE(printed.find(L"\nWhere: "), printed.rfind(L"\nWhere: ")) << xoToUtf8(printed);
}

TEST_F(Questions, TextCanContainBlanksAndIsTruncated) {
    ask(
        [] {
            std::wstring text;
            EXPECT_EQ(xoedGetString(true, L"\nName: ", text), XoResult::Normal);
            EXPECT_EQ(text, L"a b 'c");
            // The limit of 4 leaves three characters of "defgh", as if it also counted a
            // terminating null.
            EXPECT_EQ(xoedGetString(false, L"\nName: ", text, 4), XoResult::Normal);
            EXPECT_EQ(text, L"def");
            // At a string prompt, the apostrophe is plain text and starts no transparent command.
            EXPECT_EQ(xoedGetString(false, L"\nName: ", text), XoResult::Normal);
            EXPECT_EQ(text, L"'zoom");
            EXPECT_EQ(xoedGetString(false, L"\nName: ", text), XoResult::Normal);
            EXPECT_EQ(text, L"");
        },
        L"a b 'c\ndefgh\n'zoom\n\n");
}

TEST_F(Questions, PickReturnsEntityOrWhyThereIsNone) {
    XoDbObjectId line;
    session().check([&] { line = addLine({0, 0, 0}, {10, 0, 0}); });
    run();
    XoDbEntityName name;
    XoGePoint3d point;
    // The three failures differ: a click beside the line and an empty answer both return Error and
    // are told apart by ERRORNUMBER, while the end of the input returns Cancel.
    session().feed(Token::click({50, 50}));
    ask([&] { EXPECT_EQ(xoedEntSel(L"\nPick: ", name, point), XoResult::Error); });
    EXPECT_EQ(errorNumber(), XoEdErrorNumber::Missed);
    ask([&] { EXPECT_EQ(xoedEntSel(L"\nPick: ", name, point), XoResult::Error); }, L"\n");
    EXPECT_EQ(errorNumber(), XoEdErrorNumber::NothingGiven);
    ask([&] { EXPECT_EQ(xoedEntSel(L"\nPick: ", name, point), XoResult::Cancel); });

    XoDbObjectId picked;
    session().feed(Token::pick(line, {4, 0}));
    ask([&] {
        EXPECT_EQ(xoedEntSel(L"\nPick: ", name, point), XoResult::Normal);
        xodbGetObjectId(picked, name);
    });
    EXPECT_EQ(picked, line);
    EXPECT_TRUE(point.isEqualTo({4, 0, 0}));
}

// A line is in block I, which is in block O. The reference to O is rotated by 90 degrees and moved.
TEST_F(Questions, NestedPickReturnsContainers) {
    XoDbObjectId line, inner, outer;
    // Adds the block record to the table before the content is appended to it. Both objects then
    // belong to the database, so release() takes them from the unique_ptr, which would otherwise
    // delete them, and close() ends the access.
    const auto block = [&](const wchar_t* name, std::unique_ptr<XoDbEntity> content, XoDbObjectId& id) {
        auto record = std::make_unique<XoDbBlockTableRecord>();
        EXPECT_EQ(record->setName(name), Volo::ErrorStatus::Ok);
        XoDbObjectId blockId;
        const XoDbOpened<XoDbSymbolTable> table(database()->tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite);
        EXPECT_EQ(table->add(record.get(), blockId), Volo::ErrorStatus::Ok);
        EXPECT_EQ(record->append(content.get(), id), Volo::ErrorStatus::Ok);
        content.release()->close();
        record.release()->close();
        return blockId;
    };
    session().check([&] {
        const XoDbObjectId i =
            block(L"I", std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0)), line);
        const XoDbObjectId o = block(L"O", std::make_unique<XoDbBlockReference>(XoGePoint3d(0, 5, 0), i), inner);
        auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(100, 0, 0), o);
        reference->setRotation(std::acos(0.0));
        outer = xoedAddToCurrentSpace(std::move(reference));
    });
    run();
    // In O the line runs from (0,5) to (10,5). The rotation turns (x,y) into (-y,x), which gives
    // (-5,0) to (-5,10), and the move by 100 puts the line at x = 95, from y = 0 to 10. The click
    // at (95,4) is on it.
    session().feed(Token::click({95, 4}));
    ask([&] {
        XoDbEntityName name;
        XoGePoint3d point;
        XoGeMatrix3d blockToWorld;
        resbuf* containers = nullptr;
        int64_t marker = 0;
        ASSERT_EQ(xoedNEntSelPEx(L"\nPick: ", name, point, 0, blockToWorld, containers, false, marker),
                  XoResult::Normal);
        const XoResbufPtr list(containers);
        XoDbObjectId id;
        xodbGetObjectId(id, name);
        EXPECT_EQ(id, line);
        // Two containers are listed, the innermost first: the reference to I, then the reference
        // to O.
        ASSERT_TRUE(list && list->next && !list->next->next);
        xodbGetObjectId(id, list->name);
        EXPECT_EQ(id, inner);
        xodbGetObjectId(id, list->next->name);
        EXPECT_EQ(id, outer);
        // The matrix combines both references: (10,0) becomes (10,5) in O, then (-5,10) by the
        // rotation, then (95,10).
        EXPECT_TRUE((blockToWorld * XoGePoint3d(10, 0, 0)).isEqualTo({95, 10, 0}, {1e-9, 1e-9}));
    });

    // For a crossing window, the filter gets the same path.
    struct Filter : XoEdSSGetFilter {
        std::vector<XoArray<XoDbEntityName>> met;
        void addFilter(int, XoEdSelectionService& service, const XoDbObjectIdArray&,
                       const XoDbObjectIdArray& added) override {
            for (int i = 0; i < added.length(); ++i)
                met.push_back(service.nestedNames(i));
        }
    } filter;
    // The filter is a local object and the window setting outlasts the selection, so both are
    // undone before the ASSERT that can end the test early.
    addSSgetFilterInputContextReactor(document(), &filter);
    document()->inputPointManager()->setSubentityWindowSelection(true);
    XoEdSetName set;
    // The line reaches up to y = 10 and the window just to y = 3, so it takes a crossing window to
    // catch it.
    EXPECT_EQ(xoedSSGet(L"_C", {90, 0, 0}, {99, 3, 0}, nullptr, set), XoResult::Normal);
    xoedSSFree(set);
    document()->inputPointManager()->setSubentityWindowSelection(false);
    removeSSgetFilterInputContextReactor(document(), &filter);
    ASSERT_EQ(filter.met.size(), 1u);
    EXPECT_EQ(filter.met[0].size(), 3u);
}

TEST_F(Questions, SelectionFollowsModeAndOptions) {
    XoDbObjectIdArray ids;
    session().check([&] {
        // Line a goes from x = 0 to 10, b from 20 to 30 and c from 40 to 50; letters() names them
        // by their place in `ids`.
        for (double x : {0, 20, 40})
            ids.append(addLine({x, 0, 0}, {x + 10, 0, 0}));
    });
    run();
    const auto letters = [&](const XoEdSetName& set) {
        std::string text;
        for (const XoEdSelected& member : *XoEdSelectionSets::instance().members(set))
            text += static_cast<char>('a' + ids.find(member.entity));
        return text;
    };
    // The order of the rows matters: "p" takes the set of the row before it, "ac". With "_-P" that
    // option is off, so p adds nothing and l gives "c". The window drawn from 5 to 25 contains
    // neither a nor b completely, while the same one drawn to the left touches both.
    const struct {
        const wchar_t *mode, *typed;
        std::vector<Token> tokens;
        const char* expected;  // Null if an error is expected.
        XoEdErrorNumber error = XoEdErrorNumber::Missed;
    } cases[] = {
        {L"_",
         L"\n",
         {Token::click({5, 0}), Token::click({5, 0}), Token::click({99, 99}), Token::click({25, 0})},
         "ab"},
        {L"_", L"\n", {Token::window({-1, -1}, {35, 1})}, "ab"},
        {L"_", L"\n", {Token::window({25, -1}, {5, 1})}, "ab"},  // Drawn to the left: a crossing window.
        // Drawn to the right: only objects inside.
        {L"_", L"\n", {Token::window({5, -1}, {25, 1})}, nullptr, XoEdErrorNumber::NothingGiven},
        {L"_", L"ALL R\n\n", {}, "abc"},
        {L"_", L"all r w 19,-1 31,1\n\n", {}, "ac"},
        {L"_", L"p\n\n", {}, "ac"},
        {L"_-P", L"p l\n\n", {}, "c"},
        {L"_+.:S", L"", {Token::click({45, 0})}, "c"},
        {L"_+.:S", L"", {Token::click({99, 99})}, nullptr, XoEdErrorNumber::Missed},
        {L"_A", L"", {}, "abc"},
        {L"_L", L"", {}, "c"},
    };
    for (const auto& c : cases) {
        for (const Token& token : c.tokens)
            session().feed(token);
        ask(
            [&] {
                XoEdSetName set;
                const int result = xoedSSGet(c.mode, nullptr, set);
                EXPECT_EQ(result, c.expected ? XoResult::Normal : XoResult::Error)
                    << xoToUtf8(c.mode) << " " << xoToUtf8(c.typed);
                if (result != XoResult::Normal)
                    return;
                EXPECT_EQ(letters(set), c.expected ? c.expected : "") << xoToUtf8(c.mode) << " " << xoToUtf8(c.typed);
                xoedSSFree(set);
            },
            c.typed);
        if (!c.expected) {
            EXPECT_EQ(errorNumber(), c.error) << xoToUtf8(c.mode);
        }
    }
}

TEST_F(Questions, SelectionReportsHowManyObjectsItLeavesOut) {
    run(L"LINE 0,0 10,0 10,5\n\nLAYER LO 0\n\n");
    ask(
        [] {
            XoEdSetName set;
            xoedSSGet(L"_:L", nullptr, set);
        },
        L"ALL\n\n");
    EXPECT_NE(output().find(L"0 found, 0 total, 2 left out"), std::wstring::npos);
}

// Objects that were selected before a command are used by that command, but not by the next one.
TEST_F(Questions, PickfirstSetServesOneCommand) {
    XoDbObjectId line;
    session().check([&] { line = addLine({0, 0, 0}, {10, 0, 0}); });
    session().feed(Token::select({}));
    run();
    // The typed Enter is for a command that has to ask: it ends the selection with nothing,
    // xoedSSGet does not return Normal and the count stays 0.
    const auto count = [&](int flags) {
        size_t selected = 0;
        ask(
            [&] {
                XoEdSetName set;
                if (xoedSSGet(nullptr, nullptr, set) == XoResult::Normal) {
                    selected = XoEdSelectionSets::instance().members(set)->size();
                    xoedSSFree(set);
                }
            },
            L"\n", flags);
        return selected;
    };
    const auto select = [&] {
        session().feed(Token::click({5, 0}));
        run();
    };
    select();
    EXPECT_EQ(count(XoEdCommandFlag::UsePickfirst), 1u);
    EXPECT_EQ(count(XoEdCommandFlag::UsePickfirst), 0u);
    select();
    EXPECT_EQ(count(0), 0u) << "a command without the flag asks at once";

    // A selection that a command sets is kept, even if it equals the previous one.
    select();
    // Writes back the same sets that it has just read. The selection outlives this command,
    // although a command that takes it through xoedSSGet uses it up.
    ask(
        [] {
            XoEdSetName gripped, pickfirst;
            xoedSSGetFirst(gripped, pickfirst);
            xoedSSSetFirst(&gripped, &pickfirst);
            xoedSSFree(gripped);
            xoedSSFree(pickfirst);
        },
        {}, XoEdCommandFlag::UsePickfirst);
    EXPECT_EQ(XoEdSelectionSets::instance().pickfirst(document()).size(), 1u);
}

TEST_F(Questions, EscAtWindowCornerCancelsSelection) {
    ask(
        [] {
            XoEdSetName set;
            // If Esc ended just the W option, the Enter after it would finish an empty selection
            // and the result would be Error.
            EXPECT_EQ(xoedSSGet(nullptr, nullptr, set), XoResult::Cancel);
        },
        L"W 1,1\n\x03\n");
}

TEST_F(Questions, SentTextAnswersWaitingPrompt) {
    std::wstring first, second;
    ask([&] {
        // Text that a command handler sends is read after the command.
        xoapDocManager()->executeString(document(), L"LINE\n1,1\n2,2\n\n", true, false, false);
        // The probe runs while the first prompt waits, so "now" answers it. The second prompt
        // finds no more input and does not get the LINE text, which is read after the command and
        // draws the line.
        XoEdInputQueue::instance().feed(
            Token::probe([&] { xoapDocManager()->executeString(document(), L"now\n", true, false, false); }));
        xoedGetString(false, L"\nText: ", first);
        EXPECT_EQ(xoedGetString(false, L"\nText: ", second), XoResult::Cancel);
    });
    EXPECT_EQ(first, L"now");
    EXPECT_EQ(lines(database()), "1,1 2,2");
}

TEST_F(Questions, InterruptAffectsOnlyWaitingPrompt) {
    const auto interrupt = [&] { xoapDocManager()->modelessInterrupt(document()); };
    // No prompt is waiting yet, so this call must have no later effect. If it were remembered, it
    // would end the first prompt, and the interrupt from the check below, which is played during a
    // prompt, would then hit the second.
    interrupt();
    XoGePoint3d point;
    session().check(interrupt);
    ask(
        [&] {
            EXPECT_EQ(xoedGetPoint(nullptr, L"\nPoint: ", point), XoResult::Modeless);
            EXPECT_EQ(xoedGetPoint(nullptr, L"\rPoint: ", point), XoResult::Normal);
        },
        L"1,2\n");
    EXPECT_TRUE(point.isEqualTo({1, 2, 0}));
}

// The second command starts when the first handler has returned. Its continuation supplies more arguments.
TEST_F(Questions, ContinuationSuppliesMoreArguments) {
    // Static because goOn is passed as a plain function pointer and cannot capture a local
    // variable. It therefore has to be cleared before each use.
    static std::vector<std::wstring> names;
    names.clear();
    struct Run {
        static int goOn(void* data, bool isCancelled) {
            names.push_back(xoedCommandRunner().commandNames(xoapDocManager()->curDocument()) +
                            (isCancelled ? L" cancelled" : L""));
            // RECTANG is still running and lacks its second corner. The backslash makes it wait
            // for the user, who types 3,4; the next call finds just ASK running.
            if (names.back() == L"ASKRECTANG")
                xoedCommandC(&goOn, data, XoRb::Text, L"\\");
            return XoResult::Normal;
        }
    };
    ask(
        [] {
            xoedCommandC(&Run::goOn, nullptr, XoRb::Text, L"_RECTANG", XoRb::Point3d, XoGePoint3d(1, 1, 0));
            // Lets goOn be called after a cancel as well, which the second half of the test
            // depends on.
            xoedCallBackOnCancel();
        },
        L"3,4\n");
    EXPECT_EQ(names, (std::vector<std::wstring>{L"ASKRECTANG", L"ASK"}));
    EXPECT_EQ(modelObjects(database()).size(), 1u);

    names.clear();
    // No point is supplied and nothing is typed, so the pause meets the end of the input and
    // RECTANG is cancelled. The one object counted below is still that of the first run.
    ask([] {
        xoedCommandC(&Run::goOn, nullptr, XoRb::Text, L"_RECTANG");
        xoedCallBackOnCancel();
    });
    EXPECT_EQ(names.back(), L"ASK cancelled");
    EXPECT_EQ(modelObjects(database()).size(), 1u);
}

TEST_F(Questions, UnusableInputIsReported) {
    XoDbObjectId line;
    session().check([&] { line = addLine({0, 0, 0}, {10, 0, 0}); });
    run();
    // The point is not on the line, no grips are shown because nothing is selected, and no menu is
    // open, so none of these three tokens can be used.
    session().feed(Token::pick(line, {50, 50}));
    session().feed(Token::grip(line, {0, 0}));
    session().feed(Token::menu(12));
    run();
    EXPECT_EQ(XoEdInputQueue::instance().misuses().size(), 3u);
    XoEdInputQueue::instance().clear();
}

}  // namespace

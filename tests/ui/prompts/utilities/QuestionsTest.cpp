/*
 * Tests the small questions that commands ask: yes or no, an object, points, a symbol name and a
 * file. Each runs as a command with typed or clicked input, after which the tests compare the
 * result, the variable that receives the answer and the text shown to the user. File dialogs take
 * their answers from a script instead, and the polyline helper is called without a command.
 */
#include "base/data/Access.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "host/gs/Screen.h"
#include "system/ui/UiScript.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/PromptUtilities.h"

using Volo::ErrorStatus;

namespace {
class Questions : public AskingTest {};
}  // namespace

TEST_F(Questions, YesNoReturnsAnswerOrDefault) {
    const struct {
        const wchar_t* typed;
        bool defaultYes;
        int result;
        bool answer;
    } cases[] = {
        {L"\n", true, PromptResult::Value, true},    {L"\n", false, PromptResult::Value, false},
        {L"Yes ", false, PromptResult::Value, true}, {L"n ", true, PromptResult::Value, false},
        {L"", true, PromptResult::Cancelled, true},
    };
    for (const auto& c : cases) {
        // Where a value is expected, the variable starts with the opposite, so an answer that was
        // not written would show. For the cancelled case it starts with the expected value, which
        // must stay.
        bool answer = c.result == PromptResult::Value ? !c.answer : c.answer;
        // The space and line break at the end of the message must be trimmed, as the expected
        // prompt has neither.
        EXPECT_EQ(askWith([&] { return Zelu::getYesNo(L"Purge it \n", answer, c.defaultYes); }, c.typed), c.result);
        EXPECT_EQ(answer, c.answer) << c.typed;
        EXPECT_TRUE(said(c.defaultYes ? L"\nPurge it [Yes/No] <Yes>: " : L"\nPurge it [Yes/No] <No>: "));
    }
    bool answer = false;
    // This variant has no default, so the first Enter doesn't count as an answer and the question
    // is asked again.
    EXPECT_EQ(askWith([&] { return Zelu::getYesNoPrompt(L"Purge it", answer); }, L"\nYes "), PromptResult::Value);
    EXPECT_TRUE(answer);
    EXPECT_TRUE(said(L"\nPurge it [Yes/No]: "));
}

TEST_F(Questions, ObjectIsPickedOrNamedByHandle) {
    const XoDbObjectId line = xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(10, 0, 0)));
    XoDbObjectId id;
    const auto ask = [&] { return Zelu::getEntity(id); };
    // The first Enter declines to pick, which leads to the question for a handle. A second Enter
    // or an unknown handle ends with 0.
    EXPECT_EQ(askWith(ask, L"\n" + Zel::handleText(line) + L"\n"), 1);
    EXPECT_EQ(id, line);
    EXPECT_EQ(askWith(ask, L"\n\n"), 0);
    EXPECT_EQ(askWith(ask, L"\nFFFF\n"), 0);
    EXPECT_TRUE(said(L"no object of that name"));

    begin([&] {
        EXPECT_FALSE(Zelu::pickEntityId(L"First: ", id));  // asks only once
        XoDbEntity* const opened = Zelu::pickAndOpenEntity(nullptr, XoDb::OpenMode::ForRead);
        // The object comes back open, so it has to be closed; the comma expression does that and
        // then yields 1.
        return opened ? (opened->close(), 1) : 0;
    });
    // This click hits nothing and uses up the single try of pickEntityId. The pick after it, at a
    // place on the line, goes to pickAndOpenEntity.
    session().feed(XoEdInputToken::click({500, 500}));
    session().feed(XoEdInputToken::pick(line, {4, 0}));
    run();
    EXPECT_EQ(result(), 1);
}

TEST_F(Questions, PointsAreCollectedUntilEnter) {
    XoArray<XoGePoint3d> points;
    size_t drawn = 0;
    begin([&] { return static_cast<int>(Zelu::getPoints(points)); });
    // The repeated point 5,0 is dropped, so three points and two drawn segments remain.
    session().type(L"0,0 5,0 5,0 5,5 ");
    // Counts the segments while the prompt is still waiting, because they are gone once Enter ends
    // it.
    session().check([&] { drawn = XoGsScreen::of(database()).vectors().size(); });
    run(L"\n");
    EXPECT_EQ(result(), 0);
    EXPECT_EQ(points.length(), 3);
    EXPECT_EQ(drawn, 2u);
    EXPECT_TRUE(XoGsScreen::of(database()).vectors().empty());
    points.clear();
    // A single point is not enough, so Enter fails here.
    EXPECT_EQ(askWith([&] { return static_cast<int>(Zelu::getPoints(points)); }, L"0,0 \n"),
              static_cast<int>(ErrorStatus::InvalidInput));
    // Three points give three segments, as the polyline is closed.
    Zelu::drawTemporaryPolyline({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, true, false);
    EXPECT_EQ(XoGsScreen::of(database()).vectors().size(), 3u);
}

TEST_F(Questions, SymbolNameIsAskedForUntilValid) {
    ZelRmCString name;
    const auto askNew = [&] { return Zelu::getNewSymbolName(L"Name", XoDbLayerTableRecord::desc(), name, database()); };
    // Layer 0 exists in every drawing, so it can't be the name of a new layer. "a|b" is refused
    // for its bar, and the third name ends the loop.
    EXPECT_EQ(askWith(askNew, L"0\na|b\nNew walls\n"), PromptResult::Value);
    EXPECT_EQ(name, L"New walls");
    const std::wstring text = output();
    EXPECT_NE(text.find(L"\"a|b\" is no valid name"), std::wstring::npos);
    EXPECT_NE(text.find(L"The name \"0\" can't be used here"), std::wstring::npos);
    const auto askOld = [&] {
        return Zelu::getExistingSymbolName(L"Name", XoDbLayerTableRecord::desc(), name, database(), true);
    };
    // Here the rule is turned round: the name must exist, so "0" is now the valid answer.
    EXPECT_EQ(askWith(askOld, L"a|b\n0\n"), PromptResult::Value);
    EXPECT_EQ(name, L"0");
    EXPECT_EQ(askWith(askOld, L""), PromptResult::Cancelled);
}

TEST_F(Questions, FileDialogReturnsPath) {
    ZelRmCString path = L"before";
    // No answer is scripted, so the dialog counts as dismissed, and the path must keep its old
    // value.
    EXPECT_EQ(Zelu::getOpenFileName(L"Open", L"", L"dwg", path), ErrorStatus::InvalidInput);  // dismissed
    EXPECT_EQ(path, L"before");
    XoUiAnswer answer;
    answer.fields[L"path"] = L"C:\\plans\\a.dwg";
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"Save", answer);
    EXPECT_EQ(Zelu::getSaveFileName(L"Save", L"", L"dwg", path), ErrorStatus::Ok);
    EXPECT_EQ(path, L"C:\\plans\\a.dwg");
    EXPECT_EQ(Zelu::findFile(L"nowhere.txt", path), ErrorStatus::InvalidInput);
    EXPECT_NE(XoUiScript::instance().transcript().back().find(L"nowhere.txt"), std::wstring::npos);
}

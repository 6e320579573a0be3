// Runs prompts as commands do: checks the result and the output for typed input.
#include "host/db/tables/SymbolTables.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputWait.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/KeywordLoop.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/SymbolPrompt.h"

namespace {

class ValuePrompts : public AskingTest {
protected:
    // Interrupts the question before the typed answer.
    int askInterrupted(const std::function<int()>& go, std::wstring_view typed) {
        begin(go);
        // The interrupt is queued ahead of the typed text, so it meets the prompt while it waits,
        // and the text can only answer a question asked after it.
        session().check([this] { XoEdInputWait::interrupt(document()); });
        run(typed);
        return result();
    }
};

}  // namespace

TEST_F(ValuePrompts, DistancesAreCheckedByMode) {
    // Each case gets both the range 1 to 10 and the limit 2.5, and the mode decides which of them
    // counts. InRange refuses 12 and takes 1, so the ends belong to the range. AtLeast refuses 2
    // but takes 2.5, and AtMost refuses 3 but takes -1. The underscore in "_Half" calls the
    // keyword by its global name, whose local name is Haelfte.
    const struct {
        int32_t mode;
        const wchar_t* typed;
        int result;
        double value;
        const wchar_t* said;
    } cases[] = {
        {PromptMode::InRange, L"12 7.5 ", PromptResult::Value, 7.5, L"between 1"},
        {PromptMode::InRange, L"1 ", PromptResult::Value, 1, L""},
        {PromptMode::InRange, L"_Half ", PromptResult::Keyword, 0, L""},
        {PromptMode::AtLeast, L"2 2.5 ", PromptResult::Value, 2.5, L"at least 2.5"},
        {PromptMode::AtMost, L"3 -1 ", PromptResult::Value, -1, L"at most 2.5"},
        {PromptMode::Positive, L"0 -1 4 ", PromptResult::Value, 4, L""},
        {PromptMode::Any, L"", PromptResult::Cancelled, 0, L""},
    };
    for (const auto& c : cases) {
        ZelUiPrDist prompt(L"Height", L"Haelfte _ Half", c.mode);
        prompt.setRange(1, 10);
        prompt.setLimit(2.5);
        // Takes the earlier output away, so that said() looks at the messages of this case.
        output();
        EXPECT_EQ(ask(prompt, c.typed), c.result) << c.mode;
        if (c.result == PromptResult::Value) {
            EXPECT_EQ(prompt.value(), c.value);
        }
        EXPECT_TRUE(said(c.said)) << c.mode;
    }
    // No limit is set here, and AtLeast then works as if it were zero: -1 is refused and 1 is
    // taken.
    ZelUiPrDist positive(L"Height", {}, PromptMode::AtLeast);
    EXPECT_EQ(ask(positive, L"-1 1 "), PromptResult::Value);
    EXPECT_TRUE(said(L"can't be negative"));

    ZelUiPromptDist other(L"Height", {}, PromptMode::AtLeast);  // its family doesn't set a limit for this mode
    // Without a limit even -1 passes in this mode. The base range is a check of its own: once
    // enabled it refuses 6 and takes its upper end, 5.
    other.limit = {};
    EXPECT_EQ(ask(other, L"-1 "), PromptResult::Value);
    other.setBaseRange(0, 5);
    other.enableBaseRange(true);
    EXPECT_EQ(ask(other, L"6 5 "), PromptResult::Value);
    EXPECT_EQ(other.value, 5);
}

TEST_F(ValuePrompts, InterruptedPromptsAreRepeatedOrCancelled) {
    ZelUiPrDist prompt(L"Height", {}, PromptMode::Any);
    // Captures the prompt by reference, so the second use sees the changed returnOnModeless.
    const auto go = [&] { return prompt.go(); };
    EXPECT_EQ(askInterrupted(go, L"7.5 "), PromptResult::Value);
    // Kept in a variable because two searches need the same text. The question appears first on a
    // new line and, after the interrupt, again from the start of the line.
    const std::wstring text = output();
    EXPECT_NE(text.find(L"\nHeight: "), std::wstring::npos);
    EXPECT_NE(text.find(L"\rHeight: "), std::wstring::npos);
    prompt.returnOnModeless = true;
    // Now go() returns at the interrupt and does not ask again, so no answer is typed.
    EXPECT_EQ(askInterrupted(go, L""), PromptResult::Modeless);
    ZelUiPromptDist other(L"Height", {}, PromptMode::Any);
    // Calling run() directly does not repeat the question: the interrupt ends it as cancelled.
    EXPECT_EQ(askInterrupted([&] { return other.run(); }, L""), PromptResult::Cancelled);
}

TEST_F(ValuePrompts, EnterAcceptsDefault) {
    // The last argument is the text shown for the default. The value that Enter returns is still
    // the number 20.
    ZelUiPrDistDef distance(L"Height", {}, PromptMode::InRange, 20, L"twenty");
    distance.setRange(1, 10);
    EXPECT_EQ(ask(distance, L"\n"), PromptResult::Value);
    EXPECT_EQ(distance.value(), 20);  // even outside the range
    EXPECT_TRUE(said(L"Height <twenty>: "));
    // Angles are held in radians but shown in degrees, so a default of pi/2 reads 90.
    ZelUiPrAngleDef angle(L"Angle", {}, PromptAngleMode::Any, std::numbers::pi / 2);
    EXPECT_EQ(ask(angle, L"\n"), PromptResult::Value);
    EXPECT_TRUE(said(L"Angle <90>: "));
    // The percent sign must come through both the message and the value unchanged, so the default
    // may never be used as a format string.
    ZelUiPrStringDef text(L"Name", L"Wall %s", true);
    EXPECT_EQ(ask(text, L"\n"), PromptResult::Value);
    EXPECT_EQ(text.value(), L"Wall %s");
    EXPECT_TRUE(said(L"Name <Wall %s>: "));
    // The default is given by its global name, and the last argument is only what the user sees.
    // Enter therefore picks "No" although "nein" is displayed.
    ZelUiPrKeyWordDef keyword(L"Go on", L"Ja Nein _ Yes No", L"No", L"nein");
    EXPECT_EQ(ask(keyword, L"\n"), PromptResult::Value);
    EXPECT_TRUE(keyword.isKeyWordPicked(L"No,N"));
    EXPECT_TRUE(said(L"Go on <nein>: "));

    ZelUiPromptIntDef count(L"Count", {}, PromptMode::InRange, 3);
    count.setRange(1, 10);
    // Unlike the distance prompt above, setDefault() checks the range and refuses 11. The range
    // has to be set first.
    EXPECT_EQ(count.setDefault(11), Volo::ErrorStatus::OutOfRange);
    EXPECT_EQ(count.setDefault(5), Volo::ErrorStatus::Ok);
    EXPECT_EQ(ask(count, L"\n"), PromptResult::Value);
    EXPECT_EQ(count.value, 5);
    EXPECT_EQ(ask(count, L"11 10 "), PromptResult::Value);
    EXPECT_TRUE(said(L"between 1 and 10"));

    // An abbreviated default is matched against the keywords, and Enter yields the full name "No".
    // "Q" matches none, so Enter cancels.
    ZelUiPromptKeyWordDef prefix(L"Go on", L"Yes No", L"N");
    EXPECT_EQ(askWith([&] { return prefix.run(); }, L"\n"), PromptResult::Keyword);
    EXPECT_EQ(prefix.inputText, L"No");
    ZelUiPromptKeyWordDef unknown(L"Go on", L"Yes No", L"Q");
    EXPECT_EQ(ask(unknown, L"\n"), PromptResult::Cancelled);
}

TEST_F(ValuePrompts, EmptyAnswerResultDependsOnPrompt) {
    ZelUiPrAngle angle(L"Angle", {}, PromptAngleMode::NoZero);
    ZelUiPrPoint point(L"Point");
    ZelUiPrKeyWord keyword(L"Way", L"Up Down");
    ZelUiPromptKeyWord plain(L"Way", L"Up Down");
    angle.setNullAllowed(true);
    point.setNullAllowed(true);
    keyword.setNullAllowed(true);
    plain.nullAllowed = true;
    // Enter gives a different result for each kind of prompt even though all allow it: the angle
    // prompt reports it as cancelled, the point and keyword prompts as empty.
    EXPECT_EQ(ask(angle, L"\n"), PromptResult::Cancelled);
    EXPECT_EQ(ask(point, L"\n"), PromptResult::Empty);
    EXPECT_EQ(ask(keyword, L"\n"), PromptResult::Empty);
    EXPECT_EQ(askWith([&] { return plain.run(); }, L"\n"), PromptResult::Empty);
    EXPECT_EQ(ask(plain, L"Down "), PromptResult::Value);
    // The same answer counts as a value through ask() but as a keyword when run() is called
    // directly.
    EXPECT_EQ(askWith([&] { return plain.run(); }, L"Down "), PromptResult::Keyword);
    plain.nullAllowed = false;
    EXPECT_EQ(ask(plain, L"\nUp "), PromptResult::Value);  // Enter is not accepted
    // With false as the second argument a space ends the text, so "abc def" gives "abc". Keywords
    // can't be set on this prompt.
    ZelUiPrString text(L"Name", false);
    EXPECT_EQ(text.setKeywords(L"A"), Volo::ErrorStatus::NotApplicable);
    allowUnknownCommands();  // "def" is left over
    EXPECT_EQ(ask(text, L"abc def"), PromptResult::Value);
    EXPECT_EQ(text.value(), L"abc");
}

TEST_F(ValuePrompts, PickedPointIsStoredAsLastPoint) {
    ZelUiPromptPoint point(L"Point", L"Close");
    EXPECT_EQ(ask(point, L"3,4 "), PromptResult::Value);
    resbuf last;
    EXPECT_EQ(xoedGetVar(L"LASTPOINT", &last), XoResult::Normal);
    // The second coordinate of the typed point 3,4.
    EXPECT_EQ(last.point[1], 4);
    // The point just picked is the base of the corner.
    ZelUiPromptCorner corner(L"Corner", {}, point.point);
    EXPECT_EQ(ask(corner, L"5,6 "), PromptResult::Value);
    EXPECT_TRUE(corner.corner.isEqualTo({5, 6, 0}));
}

TEST(PromptKeywords, LocalAndGlobalNamesArePaired) {
    // The names before the underscore are the local ones, those after it the global ones. With A,
    // B and C against X alone, only the pair A and X is kept, so index 1 finds nothing. Without an
    // underscore the names serve as both. An index of -1 gives an empty name.
    const struct {
        const wchar_t *keywords, *initGetString;
        int index;
        const wchar_t* global;
    } cases[] = {
        {L"Yes No _ Ja Nein", L"Yes No _ Ja Nein", 1, L"Nein"},
        {L"A B C _ X", L"A _ X", 1, L""},
        {L"A B", L"A B _ A B", 0, L"A"},
        {L"A B", L"A B _ A B", -1, L""},
    };
    for (const auto& c : cases) {
        ZelUiPromptImp imp;
        imp.setKeywords(c.keywords);
        EXPECT_EQ(imp.initGetString(), c.initGetString);
        EXPECT_EQ(imp.globalKeywordAt(c.index), c.global);
    }
}

TEST_F(ValuePrompts, MessageListsOptionsOfMenu) {
    ZelUiPromptPoint point(L"Next point");
    // The part before the bar is what the message shows and the user types, and the second
    // argument is the global name that ends up in inputText.
    point.keywordMenu().addItem(L"Zu|Schliessen", L"Close");
    EXPECT_EQ(askWith([&] { return point.run(); }, L"Zu "), PromptResult::Keyword);
    EXPECT_EQ(point.inputText, L"Close");
    EXPECT_TRUE(said(L"\nNext point [Zu]: "));
}

TEST_F(ValuePrompts, KeywordLoopRunsHandlersUntilOneStopsIt) {
    struct Counting : ZelUiKeywordLoop::Handler {
        // Returns 0 on the first call, which keeps the loop going, and 3 on the second, which
        // stops it.
        int run() override { return ++calls == 2 ? 3 : 0; }
        int calls = 0;
    };
    Counting add, remove;
    ZelKeywordArray keywords(L"ZelCore80");
    keywords.addKeyword(L"Add", L"Add");
    keywords.addKeyword(L"Remove", L"Remove");
    // The index counts from 0, so Remove is the default.
    keywords.setDefault(1);
    ZelUiKeywordLoop loop;
    loop.keywords = &keywords;
    loop.message = L"Groups";
    // Handlers stand in the same order as the keywords, so the index of the picked keyword selects
    // the handler. The loop holds pointers, so both must outlive it.
    loop.handlers = {&add, &remove};
    // This text is not what the user sees: the message below names Remove, the default of the
    // keyword list.
    loop.defaultKeyword = L"any";
    const auto go = [&] { return loop.run(), 0; };
    allowUnknownCommands();
    // Add runs its handler once, Enter runs the default Remove, and the next Add is the second
    // call of its handler, which returns 3. The last Add is left for the command line, which is
    // why unknown commands are allowed.
    askWith(go, L"Add \nAdd Add ");  // the loop ends before it reads the last one
    EXPECT_TRUE(said(L"\nGroups [Add/Remove] <Remove>: "));
    EXPECT_EQ(add.calls, 2);
    EXPECT_EQ(remove.calls, 1);
    EXPECT_EQ(loop.pickedIndex, 0);
}

TEST_F(ValuePrompts, SymbolPromptListsAndFindsRecords) {
    ZelUiPromptSymbol prompt(L"layer", XoDbLayerTableRecord::desc());
    const auto go = [&] { return prompt.run(); };
    // No layer has this name, so Enter returns it but there is no id to get.
    prompt.setDefaultName(L"nowhere");
    XoDbObjectId id;
    EXPECT_EQ(askWith(go, L"\n"), PromptResult::Empty);
    EXPECT_EQ(prompt.objectId(id), Volo::ErrorStatus::NotApplicable);
    output();
    // The question mark lists the layers and asks again; then 0, the layer that a drawing always
    // has, is found.
    EXPECT_EQ(askWith(go, L"? 0 "), PromptResult::Value);
    EXPECT_TRUE(said(L"\n0\n"));
    EXPECT_EQ(askWith(go, L"\n"), PromptResult::Empty);  // the last typed name
    // The result is Empty for Enter whether or not a record is found, so only objectId() tells the
    // two apart.
    EXPECT_EQ(prompt.objectId(id), Volo::ErrorStatus::Ok);
    EXPECT_EQ(askWith(go, L"missing "), PromptResult::Empty);
}

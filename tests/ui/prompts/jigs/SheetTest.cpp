/*
 * Tests sheets that ask for several fields in one run. TestSheet overrides the event methods to
 * append a mark to a story: the field's letter when it begins, "=" for a value, "*" for a keyword,
 * "!" for a cancel and "." at the end. It also supplies the memory of recent fields and the
 * settings store, so the tests can set and inspect both directly.
 */
#include "ui/prompts/jigs/Sheet.h"

#include "base/app/Settings.h"
#include "base/display/StreamVolo.h"
#include "host/ed/input/InputQueue.h"
#include "system/process/Clock.h"
#include "system/windows/Window.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PromptValues.h"

namespace {

// A sheet with the fields "A" to "C" that records its events.
class TestSheet : public ZelUiPromptSheet {
public:
    int onFieldBegin(ZelUiPrompt* field) override { return tell(nameOf(field)); }
    int onValue(ZelUiPrompt*) override { return tell("="); }
    int onCancel(ZelUiPrompt*) override { return tell("!"); }
    int onKeyword(ZelUiPrompt*) override { return tell("*"); }
    int onEnd() override { return tell("."); }
    std::vector<uint16_t>* promptMemoryMRU() override { return &memory; }
    void settingsStore(ZelRegistryInfo*& given, ZelRmCString& section) override {
        given = store;
        section = L"Test";
    }

    ZelUiPromptInt a{L"A", L"Go", 0}, b{L"B", L"Go", 0}, c{L"C", L"Go", 0};
    std::vector<uint16_t> memory;
    std::string story;
    ZelRegistryInfo* store = nullptr;

private:
    const char* nameOf(const ZelUiPrompt* field) const { return field == &a ? "A" : field == &b ? "B" : "C"; }
    // Appends the mark and returns 0, which lets the sheet take its normal course.
    int tell(const char* what) { return story += what, 0; }
};

class Sheets : public AskingTest {};

}  // namespace

TEST_F(Sheets, FieldsAreAskedInOrder) {
    // In the second case the first "Go" is typed at A, which is asked again, while the one typed
    // at B leads on to C. In the third case the input runs out at B. The end is reported even
    // then.
    const struct {
        const wchar_t* typed;
        int result;
        const char* story;
    } cases[] = {
        {L"1 2 3 ", PromptResult::Value, "A=B=C=."},
        {L"Go 1 Go 3 ", PromptResult::Value, "A*A=B*C=."},  // the keyword belongs to B
        {L"1 ", PromptResult::Cancelled, "A=B!."},
    };
    for (const auto& c : cases) {
        TestSheet sheet;
        sheet.addPrompt(&sheet.a);
        sheet.addPrompt(&sheet.b);
        sheet.addPrompt(&sheet.c);
        sheet.addKeyword(L"Go|Weiter", &sheet.b, &sheet.c);
        EXPECT_EQ(askWith([&] { return sheet.run(); }, c.typed), c.result);
        EXPECT_EQ(sheet.story, c.story);
    }
    TestSheet empty;
    // A sheet without fields needs no input, so it can run outside a command.
    EXPECT_EQ(empty.run(), PromptResult::Value);
    EXPECT_EQ(empty.story, ".");

    TestSheet looping;
    // The second argument follows after a value, the third after a cancel. A therefore repeats for
    // 1 and 2, and when the input runs out, its cancel leads to B, whose own cancel ends the
    // sheet.
    looping.addPrompt(&looping.a, &looping.a, &looping.b);
    looping.addPrompt(&looping.b);
    askWith([&] { return looping.run(); }, L"1 2 ");
    EXPECT_EQ(looping.story, "A=A=A!B!.");
}

TEST_F(Sheets, NextFieldIsTheMoreRecentlyUsedOne) {
    TestSheet sheet;
    for (ZelUiPrompt* field : {&sheet.a, &sheet.b, &sheet.c})
        sheet.addPrompt(field);
    sheet.setCurrent(&sheet.a);
    sheet.setCurrent(&sheet.b);
    sheet.setCurrent(&sheet.a);
    // The memory holds field indexes with the latest at the end. A was used twice but is listed
    // once, after B.
    EXPECT_EQ(sheet.memory, (std::vector<uint16_t>{1, 0}));
    sheet.memory = {0, 1, 2};
    sheet.setNext(&sheet.b);
    // The suggested field replaces the next one only if it was used more recently. In {0, 1, 2} C
    // comes after B and wins; in {2, 0, 1} it comes before B and loses.
    sheet.setNextFocusLRU(&sheet.c);
    EXPECT_EQ(sheet.next(), &sheet.c);
    sheet.memory = {2, 0, 1};
    sheet.setNext(&sheet.b);
    sheet.setNextFocusLRU(&sheet.c);
    EXPECT_EQ(sheet.next(), &sheet.b);
}

TEST_F(Sheets, SettingsAreStored) {
    TestSheet sheet;
    // Without a store the given default is returned.
    EXPECT_EQ(sheet.readSetting(L"Count", 7), 7);
    const std::unique_ptr<ZelRegistryInfo> store(ZelRegistryInfo::create(true, nullptr, L"Test"));
    sheet.store = store.get();
    sheet.writeSetting(L"Count", 3);
    sheet.writeSetting(L"Size", 0.1);
    EXPECT_EQ(sheet.readSetting(L"Count", 7), 3);
    // The comparison is exact, so the number must survive storing without loss of digits.
    EXPECT_EQ(sheet.readSetting(L"Size", 1.0), 0.1);
}

TEST_F(Sheets, TipDisappearsAtNextMove) {
    ZelStreamVolo stream;
    std::vector<size_t> windows;
    const auto look = [&] { windows.push_back(document()->view()->children().size()); };
    look();
    ZelUiPromptSheet::showTip(stream, L"Pick the front");
    ASSERT_FALSE(document()->view()->children().empty());
    EXPECT_EQ(document()->view()->children().back()->text, L"Pick the front");
    session().feed(XoEdInputToken::move({5, 5}));
    run();
    look();
    // The tip added one child window to the view, and the move has removed it again.
    EXPECT_EQ(windows[0], windows[1]);

    const uint32_t start = GetTickCount();
    ZelUiPromptSheet::pause(stream, 25);
    // The unsigned difference stays correct even if the tick count wraps around in between.
    EXPECT_EQ(GetTickCount() - start, 25u);
}

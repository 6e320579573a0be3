// Tests creation jigs and the properties palette with a small class of objects that have a wrapper and styles.
#include "ui/prompts/create/PromptCreate.h"

#include "base/automation/BoundSpaces.h"
#include "base/automation/WrappedEntity.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "companion/Palette.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/ed/input/InputQueue.h"
#include "system/ui/UiScript.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/create/PropertiesPalette.h"

using Token = XoEdInputToken;

namespace {

// Peg, PegPrompt and the dictionary filled in AsksForStyleName share this key. If they differed,
// the prompt would not find the styles that the test adds.
constexpr const wchar_t* kStyles = L"ZEL_PEG_STYLES";
constexpr XoGuid kPegClass{"{5D1B50E4-9E0F-4B57-9E0C-3C1B0D9F7A01}"};
class IPeg : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid{"{5D1B50E4-9E0F-4B57-9E0C-3C1B0D9F7A02}"};
};

class Peg : public ZelDbMassElem {
public:
    XoGuid automationClass() const override { return kPegClass; }
    const wchar_t* styleDictionaryKey() const override { return kStyles; }
};

class PegWrapper final : public ZelEntityWrapper<PegWrapper, IPeg, Peg> {
public:
    static std::span<const XoAutomationProperty<PegWrapper>> properties() { return commonProperties(); }
};
// Registers the wrapper under the id that Peg::automationClass returns, so the two must stay
// equal. It runs during static initialization, before the tests. The lambda converts through IPeg
// to fix which base the IUnknown pointer comes from.
const ZelAutomationClass kRegistered(kPegClass, []() -> IUnknown* { return static_cast<IPeg*>(new PegWrapper); });

// Places pegs until it is cancelled, and records how each drag ended.
class PegPrompt : public ZelUiPromptCreateStyleBasedEx<Peg, IPeg> {
public:
    PegPrompt() : ZelUiPromptCreateStyleBasedEx(kStyles, xorxFindClass(L"ZelDbLayerKeyStyle")) {}
    using ZelUiPromptCreateStyleBasedEx::object;
    using ZelUiPromptCreateStyleBasedEx::properties;
    using ZelUiPromptCreateStyleBasedEx::styleNames;
    std::string story;

private:
    // Drags the same object again after it was placed (kNormal) or changed in the palette
    // (kModeless). Any other result ends the loop. Since "ended" is written even for an immediate
    // cancel, an empty story means that this method was never reached.
    void doDrag() override {
        for (;;) {
            const int32_t met = drag();
            story += met == kNormal ? "placed " : met == kModeless ? "changed " : "ended";
            if (met == kNormal)
                place();
            else if (met != kModeless)
                return;
        }
    }
    int32_t sampler() override { return acquirePoint(m_point); }
    bool update() override {
        object()->setLocation(m_point);
        reportChange(ZelProperty::kLocation);
        return true;
    }
    // Adds a clone, so the prompt's own object stays out of the drawing and can be dragged on with
    // the same properties. If appending fails, the copy still belongs to this method and is
    // deleted.
    void place() {
        auto* const copy = xoCast<XoDbEntity>(object()->clone());
        if (Zel::appendToCurrentSpace(copy) != Volo::ErrorStatus::Ok)
            delete copy;
    }
    XoGePoint3d m_point;
};

class CreatePrompt : public AskingTest {
protected:
    // Runs a PegPrompt as a command and returns its story. The lambda writes to a local variable
    // by reference, so the command must finish inside feed. The story is copied out because the
    // prompt is destroyed when the lambda returns.
    std::string create(const std::vector<Token>& tokens) {
        std::string story;
        begin([&] {
            PegPrompt prompt;
            prompt.run();
            story = prompt.story;
            return 0;
        });
        feed(tokens);
        return story;
    }
    // Queues the whole input first and then lets the session work through it. It also serves for
    // input outside a prompt, such as a selection followed by a palette change.
    void feed(const std::vector<Token>& tokens) {
        for (const Token& token : tokens)
            session().feed(token);
        run();
    }
    // Peg declares no runtime class of its own, so its objects are looked up as ZelDbMassElem.
    // Other mass elements in the drawing would be counted too.
    XoDbObjectIdArray pegs() { return Zel::objectsOfClass(database(), ZelDbMassElem::desc()); }
    ZelCompanionPalette& palette() { return *ZelCompanionPalette::current(); }
};

}  // namespace

TEST_F(CreatePrompt, ContinuesWithPropertiesChangedInPalette) {
    const int updates = palette().updates();
    // The moves leave no trace in the story. The rotation typed in the palette ends the first drag
    // as "changed", the click ends the second as "placed" and the cancel ends the third.
    EXPECT_EQ(create({Token::move({1.0, 1.0}), Token::move({2.0, 1.0}), Token::palette(L"Rotation", L"1.5r"),
                      Token::click({5.0, 1.0}), Token::cancel()}),
              "changed placed ended");
    EXPECT_GT(palette().updates(), updates);  // it was updated while the cursor moved
    // The prompt is gone by now, so the palette must no longer point to the object it was showing.
    EXPECT_EQ(palette().object(), nullptr);
    ASSERT_EQ(pegs().length(), 1);
    EXPECT_DOUBLE_EQ(XoDbOpened<ZelDbEntity>(pegs()[0])->rotation(), 1.5);
    EXPECT_EQ(ZelPalette::instance().classValue(L"ZelDbMassElem", database()), 2);
}

// A palette change made before the prompt starts must not end its first drag, or the story would
// begin with "changed".
TEST_F(CreatePrompt, IgnoresEarlierPaletteChanges) {
    run(L"LINE 0,0 1,0\n\n");
    const XoDbObjectId line = Zel::objectsOfClass(database(), XoDbLine::desc()).front();
    feed({Token::select({line}), Token::palette(L"Color", L"3")});
    EXPECT_EQ(XoDbOpened<XoDbEntity>(line)->colorIndex(), 3);
    EXPECT_EQ(create({Token::click({5.0, 1.0}), Token::cancel()}), "placed ended");
    // Two undo steps are enough to take back the color 3, while the line itself remains and can
    // still be opened.
    run(L"U\nU\n");
    EXPECT_EQ(XoDbOpened<XoDbEntity>(line)->colorIndex(), 256);
}

TEST_F(CreatePrompt, WarnsAboutAnchoredPalette) {
    palette().isAnchored = true;
    showPropertiesPalette();
    XoUiAnswer stop;
    stop.button = kDontCreate;
    XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"", stop);
    // The answer kDontCreate stops the run before doDrag, hence the empty story.
    EXPECT_EQ(create({}), "");
    EXPECT_EQ(create({Token::palette(L"Rotation", L"1"), Token::click({5.0, 1.0}), Token::cancel()}),
              "changed placed ended");
    const size_t asked = XoUiScript::instance().transcript().size();

    // Set inside the command and compared with null afterwards, to show that the command ran. It
    // must not be dereferenced there, because the prompt ends with the command.
    PegPrompt* prompt = nullptr;
    session().defineCommand(L"Peg", 0, [&] {
        PegPrompt created;
        prompt = &created;
        created.run();
        EXPECT_EQ(created.story, "placed ended");
    });
    run(L"(command \"PEG\" \"1,1\")\n");  // no warning, because a script can't answer it
    EXPECT_TRUE(prompt);
    EXPECT_EQ(XoUiScript::instance().transcript().size(), asked);
}

TEST_F(CreatePrompt, CopiesPropertiesOfExistingObject) {
    create({Token::palette(L"Rotation", L"1.5r"), Token::click({5.0, 1.0}), Token::cancel()});
    session().defineCommand(L"More", 0, [&] {
        PegPrompt prompt;
        // The root dictionary is not an entity and has no rotation to copy, so the new object
        // keeps 0. The peg placed above then supplies 1.5.
        prompt.setFromObject(database()->rootDictionaryId());
        EXPECT_DOUBLE_EQ(prompt.object()->rotation(), 0);
        prompt.setFromObject(pegs()[0]);
        EXPECT_DOUBLE_EQ(prompt.object()->rotation(), 1.5);
    });
    run(L"MORE ");
}

TEST_F(CreatePrompt, AsksForStyleName) {
    ZelDict styles(kStyles, xorxFindClass(L"ZelDbLayerKeyStyle"), database());
    for (const wchar_t* name : {L"Standard", L"Round"}) {
        ZelDbDictRecord* const style = styles.newEntry();
        ASSERT_EQ(styles.add(name, style), Volo::ErrorStatus::Ok);
        // The record is still open after it was added and has to be closed before the prompt reads
        // the styles.
        style->close();
    }
    ZelRmCString name;
    begin([&] {
        PegPrompt prompt;
        prompt.initStyleName();
        getStyleName(prompt.properties(), name);
        EXPECT_EQ(name, L"Standard");
        // Each pass ends with "Round" for another reason: the first because "round" matches
        // regardless of case, the second because an empty answer keeps the current name, the third
        // because "Square" doesn't exist. Neither the list requested with "?" nor the interruption
        // ends the first pass, or the name would still be "Standard" after it.
        for (const wchar_t* expected : {L"Round", L"Round", L"Round"}) {
            promptForStyleName(prompt.styleNames(), prompt.properties());
            getStyleName(prompt.properties(), name);
            EXPECT_EQ(name, expected);
        }
        return 0;
    });
    session().type(L"?\n");
    session().check([&] { interruptForPaletteChange(document()); });
    run(L"round\n\nSquare\n");
    const std::wstring told = output();
    EXPECT_NE(told.find(L"\n  Standard\n  Round"), std::wstring::npos);
    EXPECT_NE(told.find(L"\nThere is no style named \"Square\"."), std::wstring::npos);
}

TEST_F(CreatePrompt, RemembersBoundSpacesOfEachTool) {
    class Spaces final : public XoComObject<IZelBoundSpaces> {
    public:
        HRESULT getBoundSpaces(int32_t& value) override { return value = m_value, S_OK; }
        HRESULT putBoundSpaces(int32_t value) override { return m_value = value, S_OK; }

    private:
        int32_t m_value = 7;
    };
    const XoComPtr<Spaces> made(new Spaces), next(new Spaces);
    int32_t value = 0;
    // With false the value is stored, with true it is loaded. When storing, the last argument is
    // the earlier value: 7 against 7 stores nothing, while 7 against 1 below does. Both objects
    // start with 7, so the 2 read from the second one shows that loading has overwritten it.
    loadSaveBoundSpaces(false, L"PegAdd", made.get(), 7);  // not saved, because the value hasn't changed
    loadSaveBoundSpaces(true, L"PegAdd", next.get(), 0);
    getBoundSpaces(next.get(), value);
    EXPECT_EQ(value, 2);
    loadSaveBoundSpaces(false, L"PegAdd", made.get(), 1);
    loadSaveBoundSpaces(true, L"PegAdd", next.get(), 0);
    getBoundSpaces(next.get(), value);
    EXPECT_EQ(value, 7);
    // Without an object the result is the same 2 as when nothing was stored.
    getBoundSpaces(nullptr, value);
    EXPECT_EQ(value, 2);
}

TEST_F(CreatePrompt, PaletteEditsObjectOutsideDrawing) {
    Peg peg;
    XoUiAnswer answer;
    answer.fields[L"Description"] = L"round";
    // The answer has to be queued before the request, since the description is checked as soon as
    // the request returns. The peg is a local object that was never added to a drawing.
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", answer);
    propertiesPaletteRequest5(&peg);
    EXPECT_EQ(peg.description(), L"round");
}

/*
 * Runs the prompts for one entity and for sets of entities against a small drawing, with clicks,
 * typed keywords and objects selected beforehand. A test configures a prompt, starts it as a
 * command, queues the input and then lets the command run, after which it looks at the status, the
 * ids and the text that was written. Input that a prompt refuses makes it ask again, so one queue
 * can hold several wrong answers before the right one. If the queue runs out first, the prompt
 * ends as cancelled.
 */
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/selection/Rollover.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptEntity.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

using Token = XoEdInputToken;

namespace {

// The drawing contains two lines, the second on a locked layer, and a circle above them.
class EntityPrompts : public AskingTest {
protected:
    // The layer must be in its table before the second line can be put on it by name, and it is
    // locked after that. The record stays open for writing until then and has to be closed here.
    EntityPrompts() {
        XoDbObjectId layer;
        const XoDbOpened<XoDbSymbolTable> layers(database()->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
        auto* const walls = new XoDbLayerTableRecord;
        walls->setName(L"Walls");
        layers->add(walls, layer);
        line = add(std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0)));
        lockedLine = add(std::make_unique<XoDbLine>(XoGePoint3d(0, 5, 0), XoGePoint3d(10, 5, 0)), L"Walls");
        walls->setLocked(true);
        walls->close();
        circle = add(std::make_unique<XoDbCircle>(XoGePoint3d(5, 20, 0), XoGeVector3d(0, 0, 1), 2));
        // Brings the objects into view for the clicks. The text written so far is then read away,
        // so that tests find their own output.
        run(L"ZOOM Extents\n");
        output();
    }
    // Hands the entity over to the drawing, and after that works with its id alone. Without a
    // layer name the entity keeps the layer it was added on.
    static XoDbObjectId add(std::unique_ptr<XoDbEntity> entity, const wchar_t* layer = nullptr) {
        const XoDbObjectId id = xoedAddToCurrentSpace(std::move(entity));
        if (layer) {
            const XoDbOpened<XoDbEntity> added(id, XoDb::OpenMode::ForWrite);
            added->setLayer(layer);
        }
        return id;
    }
    // Returns what the command function returned. The tokens are queued after the start and are
    // read during run(), so the prompt named in go must live until then.
    int askPicking(const std::function<int()>& go, const std::vector<Token>& tokens) {
        begin(go);
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return result();
    }

    // The circle has its centre at (5, 20) and radius 2, so (7, 20) lies on it. The point (5, 12)
    // is well away from both lines and from the circle, which begins at y = 18.
    const Token pickLine = Token::click({5, 0}), pickLocked = Token::click({5, 5}), pickCircle = Token::click({7, 20}),
                miss = Token::click({5, 12});
    XoDbObjectId line, lockedLine, circle;
};

}  // namespace

TEST_F(EntityPrompts, AsksAgainUntilEntityIsAccepted) {
    // The word before the underscore is the one typed, the word after it is the one reported: Weg
    // comes back as Away.
    ZelUiPrEntity prompt(L"Pick a line", L"Weg _ Away");
    EXPECT_EQ(prompt.addAllowedClass(XoDbLine::desc(), true), Volo::ErrorStatus::Ok);
    EXPECT_EQ(prompt.addAllowedClass(XoDbLine::desc()), Volo::ErrorStatus::DuplicateKey);
    prompt.setRejectLocked(true);
    const auto go = [&] { return prompt.go(); };
    int preview = 0;
    Zelu::setSysVar(L"PREVIEWFILTER", 6);

    // The first three clicks are refused for different reasons: nothing there, a wrong kind, a
    // locked layer. The fourth is taken.
    EXPECT_EQ(askPicking(go, {miss, pickCircle, pickLocked, pickLine}), PromptResult::Value);
    const std::wstring text = output();
    EXPECT_NE(text.find(L"no object at that point"), std::wstring::npos);
    EXPECT_NE(text.find(L"of these kinds can be picked: Line."), std::wstring::npos);
    EXPECT_EQ(prompt.objectId(), line);
    EXPECT_TRUE(prompt.pickPoint().isEqualTo({5, 0, 0}));

    // As long as an empty answer is not allowed, Enter counts as cancelling. Once it is allowed,
    // the same key gives Empty.
    EXPECT_EQ(askPicking(go, {miss, Token::enter()}), PromptResult::Cancelled);
    prompt.setNullAllowed(true);
    EXPECT_EQ(askPicking(go, {Token::enter()}), PromptResult::Empty);
    EXPECT_EQ(askPicking(go, {Token::typed(L"Weg\n")}), PromptResult::Keyword);
    EXPECT_EQ(prompt.inputText, L"Away");

    begin(go);
    // Highlighting must agree with what a click would accept, so the circle and the locked line
    // give a null id.
    const std::pair<Token, XoDbObjectId> hovered[] = {
        {Token::move({5, 0}), line}, {Token::move({7, 20}), {}}, {Token::move({5, 5}), {}}};
    for (const auto& [move, highlighted] : hovered) {
        session().feed(move);
        // The check runs later, inside run(), when the loop variables are gone. Hence the id is
        // copied, while the outer variable may be captured by reference.
        session().check([&preview, id = highlighted] {
            EXPECT_EQ(XoEdRollover::current().entityId(), id);
            Zelu::getSysVar(L"PREVIEWFILTER", preview);
            EXPECT_EQ(preview, 7);
        });
    }
    run();
    Zelu::getSysVar(L"PREVIEWFILTER", preview);
    // The prompt adds 1 to the setting while it runs, 6 to 7, and must put the old value back at
    // its end.
    EXPECT_EQ(preview, 6);
}

TEST_F(EntityPrompts, PromptFamilyPicksEntities) {
    ZelUiPromptEntity prompt(L"Pick a line", {}, XoDbLine::desc());
    const auto go = [&] { return prompt.run(); };
    // This prompt was not told to reject locked layers, so it accepts the locked line.
    EXPECT_EQ(askPicking(go, {miss, pickCircle, pickLocked}), PromptResult::Value);
    EXPECT_EQ(prompt.entityId, lockedLine);
    XoDbEntity* const opened = prompt.openEntity(XoDb::OpenMode::ForRead);
    ASSERT_TRUE(opened);
    // The entity comes back open, and closing it is up to the caller.
    opened->close();
    EXPECT_EQ(askPicking(go, {Token::enter()}), PromptResult::Cancelled);
    prompt.nullAllowed = true;
    EXPECT_EQ(askPicking(go, {Token::enter()}), PromptResult::Empty);

    // The percent sign checks that the message is shown as it is and not used as a format string.
    ZelUiPromptSelectEnt several(L"100%s sure", {}, XoDbLine::desc());
    const auto select = [&] { return several.run(); };
    // An Enter after nothing but a refused circle does not end the selection, whereas a lone Enter
    // further down gives Empty.
    EXPECT_EQ(askPicking(select, {pickCircle, Token::enter(), pickLine, pickLocked, pickCircle, Token::enter()}),
              PromptResult::Value);
    EXPECT_EQ(several.objectIds(), (XoDbObjectIdArray{line, lockedLine}));
    EXPECT_TRUE(said(L"100%s sure: "));
    EXPECT_EQ(askPicking(select, {Token::enter()}), PromptResult::Empty);
    EXPECT_EQ(askPicking(select, {}), PromptResult::Cancelled);
}

TEST_F(EntityPrompts, PickfirstSetIsUsedOnce) {
    ZelUiPrEntitySet prompt(L"Select lines");
    prompt.addAllowedClass(XoDbLine::desc());
    prompt.setRejectLocked(true);
    std::vector<int> results;
    XoDbObjectIdArray first, left;
    // Asks twice within one command and looks at the preselection in between. The first run must
    // use it up, so the second has to ask and, with no input left, is cancelled.
    const auto twice = [&] {
        results = {prompt.go()};
        first = prompt.selectedIds();
        Zelu::getPickfirstIds(left);
        results.push_back(prompt.go());
        return 0;
    };
    session().feed(Token::select({line, lockedLine, circle}));
    askWith(twice, L"", XoEdCommandFlag::UsePickfirst);
    EXPECT_EQ(results, (std::vector<int>{PromptResult::Value, PromptResult::Cancelled}));  // the second run asks
    EXPECT_EQ(first, XoDbObjectIdArray{line});
    EXPECT_TRUE(left.isEmpty());
    const std::wstring text = output();
    EXPECT_NE(text.find(L"One selected object of another kind was left out."), std::wstring::npos);
    EXPECT_NE(text.find(L"One selected object on a locked layer was left out."), std::wstring::npos);

    session().feed(Token::select({line}));
    // Without the flag the command gets no preselection, so even the first run asks.
    askWith(twice, L"");
    EXPECT_EQ(results.front(), PromptResult::Cancelled);

    // Two preselected objects are too many for a single selection. They are dropped with a
    // message, and the prompt asks in the usual way.
    session().feed(Token::select({line, circle}));
    ZelUiPrEntitySetSingle single(L"Select one");
    begin([&] { return single.go(); }, XoEdCommandFlag::UsePickfirst);
    session().feed(miss);  // asked again
    session().feed(pickCircle);
    run();
    EXPECT_TRUE(said(L"Only one object may be selected beforehand."));
    EXPECT_EQ(result(), PromptResult::Value);
    EXPECT_EQ(single.selectedIds(), XoDbObjectIdArray{circle});
}

TEST_F(EntityPrompts, SelectionIsLimitedToClassesAndLayers) {
    ZelUiPrEntitySet prompt(L"Select", L"Jedes _ Everything");
    const auto go = [&] { return prompt.go(); };
    const Token all = Token::typed(L"All\n");
    EXPECT_EQ(askPicking(go, {all, Token::enter()}), PromptResult::Value);
    EXPECT_EQ(prompt.selectedIds().length(), 3);
    // The keyword ends the selection at once, although a line has already been picked.
    EXPECT_EQ(askPicking(go, {pickLine, Token::typed(L"Jedes\n")}), PromptResult::Keyword);
    EXPECT_EQ(prompt.inputText, L"Everything");
    EXPECT_EQ(askPicking(go, {Token::enter()}), PromptResult::Empty);

    // Line and circle are both curves, so a base class admits them; the locked line drops out
    // because of its layer.
    prompt.addAllowedClass(XoDbCurve::desc());
    prompt.setRejectLocked(true);
    EXPECT_EQ(askPicking(go, {all, Token::enter()}), PromptResult::Value);
    EXPECT_EQ(prompt.selectedIds(), (XoDbObjectIdArray{line, circle}));
    const XoDbOpened<XoDbEntity> opened(line);
    const XoDbObjectIdArray layers{opened->layerId()};
    // Objects on the listed layers are left out. Line and circle share that layer, which makes
    // two, and the locked line is refused anyway, so nothing remains.
    EXPECT_EQ(prompt.addLayers(&layers, false, false), Volo::ErrorStatus::Ok);
    EXPECT_EQ(prompt.addLayers(&layers, false, false), Volo::ErrorStatus::DuplicateKey);
    EXPECT_EQ(askPicking(go, {all, Token::enter()}), PromptResult::Empty);
    EXPECT_TRUE(said(L"2 objects were left out because of their layers."));

    ZelUiPrEntitySetLayerWildcard byLayer(L"Select");
    // The initial pattern matches every layer, so there is nothing to filter by and no filter is
    // built.
    EXPECT_FALSE(byLayer.buildFilter());  // "*"
    byLayer.setLayerPattern(L"Wa*");
    byLayer.addAllowedClass(XoDbLine::desc());
    EXPECT_EQ(askPicking([&] { return byLayer.go(); }, {all, Token::enter()}), PromptResult::Value);
    EXPECT_EQ(byLayer.selectedIds(), XoDbObjectIdArray{lockedLine});
}

TEST_F(EntityPrompts, FilterKeywordListsClassesWithoutEndingSelection) {
    const Token filter = Token::typed(L"FIlter\n");
    ZelUiPrVariableEntitySet limited(L"Select", 2);
    limited.addAllowedClass(XoDbCircle::desc());
    limited.addAllowedClass(XoDbLine::desc());
    const auto go = [&] { return limited.go(); };
    EXPECT_EQ(askPicking(go, {filter, pickLine, pickLocked, Token::enter()}), PromptResult::Value);
    EXPECT_TRUE(said(L"\n    Line                             (XoDbLine)"));
    // All finds three objects, one more than the limit of 2. They are refused together, and the
    // Enter that follows has nothing to confirm.
    EXPECT_EQ(askPicking(go, {Token::typed(L"All\n"), Token::enter()}), PromptResult::Cancelled);
    EXPECT_TRUE(said(L"too many objects"));

    ZelUiPrEntitySetKw withKeywords(L"Add walls", L"Remove walls", L"Both");
    const auto ask = [&] { return withKeywords.go(); };
    // Remove switches the same selection to taking objects out. The line goes in and out again and
    // the circle was never in, so the result is empty.
    EXPECT_EQ(askPicking(ask, {filter, pickLine, Token::typed(L"Remove\n"), pickLine, pickCircle, Token::enter()}),
              PromptResult::Empty);
    const std::wstring text = output();
    EXPECT_NE(text.find(L"\nAdd walls: "), std::wstring::npos);
    EXPECT_NE(text.find(L"\nRemove walls: "), std::wstring::npos);
    EXPECT_EQ(askPicking(ask, {Token::typed(L"Both\n")}), PromptResult::Keyword);
    EXPECT_EQ(withKeywords.inputText, L"Both");
}

TEST_F(EntityPrompts, AddedObjectsAreSelectedInitially) {
    // A running script must make no difference to the initial selection or to the order of the
    // ids.
    for (const bool isScript : {false, true}) {
        xoedCommandRunner().setScriptRuns(isScript);
        ZelUiPrEntitySet prompt(L"Select");
        EXPECT_EQ(prompt.addObjects({line}), Volo::ErrorStatus::Ok);
        EXPECT_EQ(askPicking([&] { return prompt.go(); }, {pickCircle, Token::enter()}), PromptResult::Value);
        EXPECT_EQ(prompt.selectedIds(), (XoDbObjectIdArray{line, circle}));
    }
    // The command runner is shared, so the setting would otherwise carry over into later tests.
    xoedCommandRunner().setScriptRuns(false);
}

/*
 * Feeds clicks and typed answers to prompts that look inside block references, then checks which
 * object was found, which references lead to it and the matrix from its block to the world. The
 * fixture draws one line two blocks deep and a plain line beside it, zooms to the extents and
 * keeps the ids for the tests. pick() runs a prompt on a list of tokens and returns its result
 * code; the tests then read the other results from the prompt object, which keeps its settings
 * between runs.
 */
#include "base/data/Access.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "ui/prompts/jigs/CrossingSelect.h"

using Token = XoEdInputToken;

namespace {

// Points that went through a turn and a scale carry rounding errors, so they are compared within a
// tolerance.
bool isAt(const XoGePoint3d& point, const XoGePoint3d& expected) {
    return point.isEqualTo(expected, {1e-6, 1e-6});
}

// The line (0,0)-(1,0) is in the block "Inner". The block "Outer" contains a reference to "Inner" at (10,0), turned by
// 90 degrees. The model contains a reference to "Outer" at (100,50), scaled by 2.
class NestedPrompts : public AskingTest {
protected:
    // Builds from the inside out, because a reference needs the id of a block that exists. The
    // members inner and outer hold the ids of the references, not of the blocks. In the world the
    // nested line runs from (120,50) to (120,52): the turn and offset make it (10,0)-(10,1), the
    // scale doubles that to (20,0)-(20,2), and (100,50) is added.
    NestedPrompts() {
        XoDbObjectId innerBlock, outerBlock;
        line = addTo(innerBlock = makeBlock(L"Inner"), new XoDbLine({0, 0, 0}, {1, 0, 0}));
        auto* const turned = new XoDbBlockReference({10, 0, 0}, innerBlock);
        turned->setRotation(std::numbers::pi / 2);
        inner = addTo(outerBlock = makeBlock(L"Outer"), turned);
        auto scaled = std::make_unique<XoDbBlockReference>(XoGePoint3d(100, 50, 0), outerBlock);
        scaled->setScaleFactors({2, 2, 2});
        outer = xoedAddToCurrentSpace(std::move(scaled));
        free = xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(100, 40, 0), XoGePoint3d(130, 40, 0)));
        show();
    }
    // Clicks and view-sized windows need the objects on screen, so call this again after adding
    // objects that a test wants to select.
    void show() {
        run(L"ZOOM Extents\n");
        output();
    }
    XoDbObjectId makeBlock(const wchar_t* name) {
        XoDbBlockTableRecord* block = nullptr;
        XoDbObjectId id;
        Zel::createBlock(name, database(), block, id);
        // The new record comes back open. It is closed here so that addTo() can open it for
        // writing.
        block->close();
        return id;
    }
    // Works for any block table record, including the model space of another database. The entity
    // must come from new: the block takes it over on append, and it is then closed, not deleted.
    static XoDbObjectId addTo(XoDbObjectId block, XoDbEntity* entity) {
        const XoDbOpened<XoDbBlockTableRecord> opened(block, XoDb::OpenMode::ForWrite);
        XoDbObjectId id;
        opened->append(entity, id);
        entity->close();
        return id;
    }
    int pick(ZelUiPrBase& prompt, const std::vector<Token>& tokens) {
        // The prompt is set up before its tokens are fed, and its result is read only after run()
        // has worked through them.
        begin([&] { return prompt.go(); });
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return result();
    }

    // The middle of the nested line as it appears in the world, from (120,50) to (120,52).
    const Token onLine = Token::click({120, 51});
    XoDbObjectId line, inner, outer, free;
};

}  // namespace

TEST_F(NestedPrompts, PickReturnsContainersAndTransform) {
    ZelUiPrNestedEntity prompt(L"Pick");
    EXPECT_EQ(pick(prompt, {onLine}), PromptResult::Value);
    EXPECT_EQ(prompt.objectId(), line);
    // Containers are listed from the outermost reference inwards, and the picked object itself is
    // not among them.
    EXPECT_EQ(prompt.containers(), (XoDbObjectIdArray{outer, inner}));
    EXPECT_TRUE(isAt(prompt.blockToWorld() * XoGePoint3d(0, 0, 0), {120, 50, 0}));
    // The end (1,0) is turned to (0,1), moved to (10,1), doubled to (20,2) and moved to (120,52).
    EXPECT_TRUE(isAt(prompt.blockToWorld() * XoGePoint3d(1, 0, 0), {120, 52, 0}));
    EXPECT_EQ(prompt.nestingKind(), ZelUiPrNestedEntity::kNested);

    prompt.setChooseLevel(true);
    // With the level question on, the click is followed by a numbered list from the outermost
    // reference down to the line. Answer 2 takes the inner reference, so only the outer one
    // remains as a container.
    EXPECT_EQ(pick(prompt, {onLine, Token::typed(L"2\n")}), PromptResult::Value);
    EXPECT_EQ(prompt.objectId(), inner);
    EXPECT_EQ(prompt.containers(), XoDbObjectIdArray{outer});
    // The matrix now covers the outer reference alone: (10,0), the position of the inner one,
    // doubles to (20,0) and lands at (120,50).
    EXPECT_TRUE(isAt(prompt.blockToWorld() * XoGePoint3d(10, 0, 0), {120, 50, 0}));
    EXPECT_TRUE(said(L"\n1: Block Reference \"Outer\"\n2: Block Reference \"Inner\"\n3: Line"));
    // The list has three entries, so 4 is refused with a message and the prompt ends as cancelled.
    EXPECT_EQ(pick(prompt, {onLine, Token::typed(L"4\n")}), PromptResult::Cancelled);
    EXPECT_TRUE(said(L"There is no such object."));

    prompt.setChooseLevel(false);
    // When only references are allowed, the pick stops at the outermost one. It lies directly in
    // the model, so it has no containers and its matrix is the identity.
    prompt.addAllowedClass(XoDbBlockReference::desc());
    EXPECT_EQ(pick(prompt, {onLine}), PromptResult::Value);
    EXPECT_EQ(prompt.objectId(), outer);
    EXPECT_TRUE(prompt.containers().isEmpty());
    EXPECT_TRUE(prompt.blockToWorld().isEqualTo({}));
    EXPECT_EQ(pick(prompt, {Token::click({110, 40}), Token::enter()}), PromptResult::Cancelled);  // a plain line
}

TEST_F(NestedPrompts, PicksObjectsInExternalReferences) {
    const std::wstring path = session().home() + L"/other.dwg";
    XoDbObjectId reference;
    {
        XoDbDatabase other({.withoutDocument = true});
        addTo(other.modelSpaceId(), new XoDbLine({100, 30, 0}, {130, 30, 0}));
        ASSERT_EQ(other.saveAs(path.c_str()), Volo::ErrorStatus::Ok);
    }
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"", reference), Volo::ErrorStatus::Ok);
    ZelUiPrNestedEntity prompt(L"Pick");
    EXPECT_EQ(pick(prompt, {Token::click({110, 30})}), PromptResult::Value);
    // The attached reference counts as a container like any block reference, but the nesting kind
    // tells that the object belongs to another drawing.
    EXPECT_EQ(prompt.containers(), XoDbObjectIdArray{reference});
    EXPECT_EQ(prompt.nestingKind(), ZelUiPrNestedEntity::kInOtherDrawing);
}

TEST_F(NestedPrompts, PickedAttributeReturnsItsReference) {
    auto* const attribute = new XoDbAttribute;
    {
        const XoDbOpened<XoDbBlockReference> reference(outer, XoDb::OpenMode::ForWrite);
        attribute->setPosition({100, 60, 0});
        attribute->setTextString(L"HHHHHHHH");
        attribute->setHeight(2);
        reference->appendAttribute(attribute);
        attribute->close();
    }
    ZelUiPrNestedEntity prompt(L"Pick");
    // The token names the attribute as the picked entity, yet the prompt answers with the
    // reference that owns it. That reference is in the model itself, so the path is empty.
    EXPECT_EQ(pick(prompt, {Token::pick(attribute->id(), {100, 61})}), PromptResult::Value);
    EXPECT_EQ(prompt.objectId(), outer);
    EXPECT_TRUE(prompt.containers().isEmpty());
}

TEST_F(NestedPrompts, LongTransactionLimitsPicksToWorkSet) {
    XoDbObjectId transaction;
    XoDbObjectIdArray ids{line};
    XoDbIdMapping errors;
    XoApLongTransactionManager& manager = *xoapLongTransactionManagerPtr();
    // Checks out the nested line through the outer reference. The plain line is not in the list,
    // so it stays outside the work set.
    ASSERT_EQ(manager.checkOut(transaction, ids, database()->modelSpaceId(), errors, outer), Volo::ErrorStatus::Ok);
    const Token freeLine = Token::click({110, 40});
    ZelUiPrNestedEntity prompt(L"Pick");
    EXPECT_EQ(pick(prompt, {freeLine}), PromptResult::Cancelled);
    // Picks are limited to the work set unless this is turned off, as the same click shows before
    // and after.
    prompt.setWorkSetOnly(false);
    EXPECT_EQ(pick(prompt, {freeLine}), PromptResult::Value);
    manager.abort(transaction);
}

TEST_F(NestedPrompts, SelectionKeepsPathToEachObject) {
    ZelUiPrNestedEntitySet prompt(L"Select", L"Done");
    prompt.addAllowedClass(XoDbLine::desc());
    const Token freeLine = Token::click({110, 40});
    // The nested line is clicked twice but kept once, so three clicks give two picks, in the order
    // of their first click.
    EXPECT_EQ(pick(prompt, {onLine, freeLine, onLine, Token::enter()}), PromptResult::Value);
    ASSERT_EQ(prompt.nestedPicks().count(), 2);
    EXPECT_EQ(prompt.nestedPicks().entries[0], (ZelObjectEntry{line, {outer, inner}}));
    EXPECT_TRUE(isAt(prompt.transformAt(0) * XoGePoint3d(1, 0, 0), {120, 52, 0}));
    // The kind is 1 for an object inside a block and 0 for one directly in the model. An index
    // past the end, here 2, also gives 0.
    EXPECT_EQ(prompt.kindAt(0), 1);
    EXPECT_EQ(prompt.kindAt(1), 0);
    EXPECT_EQ(prompt.kindAt(2), 0);

    // After the keyword Remove, a click takes an object out of the selection, which leaves the
    // plain line alone.
    EXPECT_EQ(pick(prompt, {onLine, freeLine, Token::typed(L"Remove\n"), onLine, Token::enter()}), PromptResult::Value);
    ASSERT_EQ(prompt.nestedPicks().count(), 1);
    EXPECT_EQ(prompt.nestedPicks().entries[0].id, free);
    EXPECT_EQ(pick(prompt, {freeLine, Token::typed(L"Done\n")}), PromptResult::Keyword);
    // Not allowed as a selection method.
    EXPECT_EQ(pick(prompt, {Token::typed(L"All\n"), Token::enter()}), PromptResult::Empty);

    prompt.addAllowedClass(XoDbBlockReference::desc());
    // The click still hits the nested line, but what is stored is the outermost reference, with an
    // empty path.
    prompt.setResolveToBlockReference(true);
    EXPECT_EQ(pick(prompt, {onLine, Token::enter()}), PromptResult::Value);
    EXPECT_EQ(prompt.nestedPicks().entries, (std::vector<ZelObjectEntry>{{outer, {}}}));

    // Two equal corners span no area, so the call fails and leaves the window off.
    EXPECT_EQ(prompt.setCrossingWindow(true, {1, 1, 0}, {1, 1, 0}), Volo::ErrorStatus::InvalidInput);
    EXPECT_FALSE(prompt.crossingWindow());
    EXPECT_EQ(prompt.setCrossingWindowFromView(true), Volo::ErrorStatus::Ok);
    // The window replaces the clicks, so no tokens are needed. It takes the two objects of the
    // model, both in view since the zoom.
    EXPECT_EQ(pick(prompt, {}), PromptResult::Value);
    EXPECT_EQ(prompt.nestedPicks().count(), 2);
}

TEST_F(NestedPrompts, ValidatorsRejectObjectsAndStoreData) {
    struct Mark : ZelUiPickData {};
    struct OnlyNested : ZelUiPickValidator {
        // Data is handed over for refused entities too, so the test can tell that only accepted
        // ones keep it.
        bool accepts(XoDbEntity& entity, std::unique_ptr<ZelUiPickData>& data) override {
            data = std::make_unique<Mark>();
            return entity.id() == wanted;
        }
        XoDbObjectId wanted;
    } validator;
    validator.wanted = line;
    ZelUiPrNestedEntitySet prompt(nullptr);
    prompt.addValidator(&validator);
    // Adding the same validator twice has no further effect: the pick below carries one piece of
    // data, not two.
    prompt.addValidator(&validator);
    prompt.setCrossingWindowFromView(true);
    EXPECT_EQ(pick(prompt, {}), PromptResult::Value);
    ASSERT_EQ(prompt.nestedPicks().count(), 1);
    EXPECT_EQ(prompt.pickData(0)->size(), 1u);
    // Asking for data past the last pick gives null.
    EXPECT_FALSE(prompt.pickData(1));
}

TEST_F(NestedPrompts, CrossingWindowSelectsObjectsInsideBlocks) {
    const XoDbObjectId block = makeBlock(L"Mixed");
    // With the reference at (20,0), these lines appear at (20,0)-(21,0) and (20,2)-(21,2), and the
    // circle has its centre at (20,1). All are within the window from (19,-1) to (25,5).
    const XoDbObjectIdArray lines{addTo(block, new XoDbLine({0, 0, 0}, {1, 0, 0})),
                                  addTo(block, new XoDbLine({0, 2, 0}, {1, 2, 0}))};
    addTo(block, new XoDbCircle({0, 1, 0}, {0, 0, 1}, 0.5));
    xoedAddToCurrentSpace(std::make_unique<XoDbBlockReference>(XoGePoint3d(20, 0, 0), block));
    const XoDbObjectId plain =
        xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(21, 0, 0), XoGePoint3d(22, 0, 0)));
    show();
    ZelUiPrNestedEntCrossingSelect prompt(XoDbLine::desc());
    EXPECT_EQ(askWith([&] { return prompt.run(); }, L"19,-1 25,5 "), PromptResult::Value);
    // Two lines in the block and the plain one. The circle is inside the window too, but its class
    // is not wanted.
    ASSERT_EQ(prompt.selected.size(), 3u);
    for (XoDbObjectId id : lines) {
        EXPECT_EQ(prompt.selected[id].isNested, 1);
        EXPECT_TRUE(prompt.selected[id].toWorld.isEqualTo(XoGeMatrix3d::translation({20, 0, 0})));
    }
    EXPECT_EQ(prompt.selected[plain].isNested, 0);
    EXPECT_TRUE(prompt.selected[plain].toWorld.isEqualTo({}));

    // This constructor is given the first corner, so the prompt asks only for the second. The same
    // window now yields just the circle.
    ZelUiPrNestedEntCrossingSelect known(L"To", XoGePoint2d(19, -1), XoDbCircle::desc());
    EXPECT_EQ(askWith([&] { return known.run(); }, L"25,5 "), PromptResult::Value);
    EXPECT_EQ(known.selected.size(), 1u);
}

TEST_F(NestedPrompts, PickThroughAViewportReturnsTheModelPoint) {
    // Leaves the model for a layout, so that the current space, to which the viewport is added, is
    // paper space.
    run(L"SETVAR TILEMODE 0\n");
    auto viewport = std::make_unique<XoDbViewport>();  // It shows the model at twice its size.
    viewport->setCenterPoint({500, 500, 0});
    viewport->setWidth(200);
    viewport->setHeight(100);
    viewport->setView({.centre = {100, 40}, .height = 50, .width = 100, .target = {}, .visualStyleId = {}});
    xoedAddToCurrentSpace(std::move(viewport));
    run(L"ZOOM W 400,400 600,600\n");

    ZelUiPrNestedEntity prompt(L"Pick");
    prompt.setThroughViewports(true);
    // The click is 20 paper units right of the viewport's centre. At twice the size (100 high for
    // a view height of 50) that is 10 units in the model, so from the view centre (100,40) it
    // reaches (110,40), on the plain line.
    ASSERT_EQ(pick(prompt, {Token::click({520, 500})}), PromptResult::Value);
    EXPECT_EQ(prompt.objectId(), free);
    EXPECT_TRUE(isAt(prompt.pickPoint(), {110, 40, 0}));
}

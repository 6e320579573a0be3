/*
 * Places references to a small block through the block prompt and checks position, rotation,
 * attributes and annotation scale. The fixture defines the block and turns the UCS, so a mix-up of
 * UCS and world coordinates shows up as a wrong place or angle. place() feeds the answers, runs
 * the prompt and returns the id of the new reference, which is null if none was placed. Typed
 * points are in the UCS, while clicks and the stored results are in world coordinates.
 */
#include "base/data/Access.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/create/PromptBlockReference.h"

using Token = XoEdInputToken;

namespace {

constexpr double kTol = 1e-3, kDegree = std::numbers::pi / 180;

// The block has the attribute NUM at (0,1) and a constant one. The UCS is at (10,0), turned by 90 degrees.
class BlockPlacement : public AskingTest {
protected:
    BlockPlacement() {
        XoDbBlockTableRecord* block = nullptr;
        Zel::createBlock(L"Door", database(), block, blockId);
        auto* const number = new XoDbAttributeDefinition({0, 1, 0}, L"none", L"NUM", L"Number");
        auto* const maker = new XoDbAttributeDefinition({0, 2, 0}, L"us", L"MAKER", L"");
        // A constant attribute belongs to the block alone, so a reference gets only NUM.
        maker->setConstant(true);
        for (XoDbEntity* entity : {number, maker}) {
            XoDbObjectId id;
            block->append(entity, id);
            entity->close();
        }
        // Closed only after both definitions are in, and before any prompt has to open the block.
        block->close();
        XoGeMatrix3d ucs;
        // The X axis of this UCS is the world's Y axis and its Y axis points to the world's -X. A
        // UCS point (x,y) is therefore (10 - y, x) in the world, and a UCS angle of 0 is 90
        // degrees.
        ucs.setCoordSystem({10, 0, 0}, XoGeVector3d::kYAxis, -XoGeVector3d::kXAxis, XoGeVector3d::kZAxis);
        xoedSetCurrentUCS(ucs);
    }

    // The id is read after run(), when the prompt has ended, whether by its last answer or by a
    // cancel.
    XoDbObjectId place(ZelUiPromptBlockReference& prompt, const std::vector<Token>& tokens) {
        begin([&] { return prompt.run(); });
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return prompt.newReferenceId();
    }
    // Copies the texts while the reference is open for reading, so the caller needs no open
    // object.
    std::vector<std::wstring> attributeTexts(XoDbObjectId reference) {
        std::vector<std::wstring> texts;
        XoDbOpened<XoDbBlockReference>(reference)->forEachAttribute(
            XoDb::OpenMode::ForRead, [&](XoDbAttribute& attribute) { texts.push_back(attribute.textString()); });
        return texts;
    }

    XoDbObjectId blockId;
};

}  // namespace

TEST_F(BlockPlacement, AsksForPointAndRotationInUcs) {
    // The insertion point is (7,2) in the world. The typed 30 counts from the UCS X axis, so it
    // becomes 120. The click at (7,5) is straight above, which is 90. Enter means 0 in the UCS,
    // also 90, and must not keep the angle that the last mouse move previewed.
    const struct {
        const char* name;
        std::vector<Token> rotation;
        double degrees;
    } cases[] = {
        {"typed", {Token::typed(L"30\n")}, 120},
        {"clicked above it", {Token::move({9.0, 9.0, 0.0}), Token::click({7.0, 5.0, 0.0})}, 90},
        {"Enter after moving about", {Token::move({1.0, 1.0, 0.0}), Token::enter()}, 90},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ZelUiPromptBlockReference prompt;
        // Block name and tag are written in another case than in the definition, so both must be
        // found regardless of case.
        prompt.setBlockName(L"door");
        prompt.addAttributeValue(L"num", L"101");
        std::vector<Token> tokens{Token::typed(L"2,3\n")};
        tokens.insert(tokens.end(), c.rotation.begin(), c.rotation.end());
        tokens.push_back(Token::typed(L"\n"));  // keeps the number
        const XoDbObjectId id = place(prompt, tokens);
        EXPECT_TRUE(said(L"NUM <101>"));
        const XoDbOpened<XoDbBlockReference> reference(id);
        ASSERT_TRUE(reference);
        // The typed 2,3 becomes (10 - 3, 2).
        EXPECT_TRUE(reference->position().isEqualTo({7, 2, 0}));
        EXPECT_NEAR(reference->rotation(), c.degrees * kDegree, kTol);
        ASSERT_EQ(reference->attributeCount(), 1);
        const XoDbOpened<XoDbAttribute> number(reference->attributeIds()[0]);
        EXPECT_EQ(number->textString(), L"101");
        EXPECT_NEAR(number->rotation(), c.degrees * kDegree, kTol);
        // In the block, NUM is one unit up from the base point, so in the world it is one unit
        // away at the rotation plus 90 degrees. For 120 that is 210 degrees, about (6.13, 1.5).
        const double across = (c.degrees + 90) * kDegree;
        EXPECT_TRUE(number->position().isEqualTo({7 + std::cos(across), 2 + std::sin(across), 0}));
    }
}

TEST_F(BlockPlacement, AsksOnlyEnabledQuestions) {
    const struct {
        bool asksPoint, asksRotation, keeps, isPlaced;
    } cases[] = {
        {true, false, true, true}, {false, true, true, true}, {false, false, false, true}, {false, false, true, false}};
    for (const auto& c : cases) {
        ZelUiPromptBlockReference prompt;
        prompt.setBlockId(blockId);
        prompt.setAskInsertionPoint(c.asksPoint);
        prompt.setAskRotation(c.asksRotation);
        prompt.setKeepUncommitted(c.keeps);
        prompt.setEditAttributes(false);
        // The common text wins over the value for a single tag, even though that value is added
        // later.
        prompt.setAttributeText(L"all");
        prompt.addAttributeValue(L"NUM", L"1");
        // Given in the UCS, so it is (10,1) in the world, the same place as the typed 1,0. The
        // click at (10,9) is straight above it and gives 90 degrees, which is also the rotation
        // when none is asked, so one set of checks fits all placed cases.
        prompt.setInsertionPoint({1, 0, 0});
        std::vector<Token> tokens;
        if (c.asksPoint || c.asksRotation)
            tokens.push_back(c.asksPoint ? Token::typed(L"1,0\n") : Token::click({10.0, 9.0, 0.0}));
        const XoDbObjectId id = place(prompt, tokens);
        ASSERT_EQ(!id.isNull(), c.isPlaced);
        if (!c.isPlaced)
            continue;
        const XoDbOpened<XoDbBlockReference> reference(id);
        EXPECT_TRUE(reference->position().isEqualTo({10, 1, 0}));
        EXPECT_NEAR(reference->rotation(), 90 * kDegree, kTol);
        EXPECT_EQ(attributeTexts(id), std::vector<std::wstring>{L"all"});
    }
    // One block name doesn't exist in the drawing; the other prompt is cancelled at the rotation
    // question, after the point was given. Both must return a null id.
    ZelUiPromptBlockReference unknown, given_up;
    unknown.setBlockName(L"Window");
    given_up.setBlockId(blockId);
    EXPECT_TRUE(place(unknown, {Token::click({1.0, 1.0}), Token::click({2.0, 1.0})}).isNull());
    EXPECT_TRUE(place(given_up, {Token::click({1.0, 1.0}), Token::cancel()}).isNull());
}

TEST_F(BlockPlacement, AnnotativeBlocksGetRequestedScale) {
    // The opened record is a temporary, so it is closed again at the end of this statement, before
    // the prompt uses the block.
    XoDbOpened<XoDbBlockTableRecord>(blockId, XoDb::OpenMode::ForWrite)->setAnnotative(true);
    ZelUiPromptBlockReference prompt;
    prompt.setBlockId(blockId);
    prompt.setAskRotation(false);
    prompt.setEditAttributes(false);
    prompt.setAnnotationScale(30, L"1:30", 1, 30);
    const XoDbObjectId id = place(prompt, {Token::typed(L"0,0\n")});
    const XoDbObjectId scale =
        xodbObjectContextManager(database())->contextCollection(xodbAnnotationScaleCollectionName)->find(L"1:30");
    ASSERT_FALSE(scale.isNull());
    const XoDbOpened<XoDbBlockReference> reference(id);
    // The attribute carries its own scale list, so the scale must reach it as well as the
    // reference.
    EXPECT_TRUE(reference->perScaleData()->has(scale));
    EXPECT_TRUE(XoDbOpened<XoDbAttribute>(reference->attributeIds()[0])->perScaleData()->has(scale));
}

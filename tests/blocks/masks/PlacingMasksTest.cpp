/*
 * Types mask commands into a test drawing and compares the resulting masks with one line of text
 * per drawing. The fixture turns the masks into that text, builds a small layout grid and reads
 * back which node a mask is anchored to. The tests go from keywords and remembered values, through
 * scale and rotation set on screen, to masks that follow a grid.
 */
#include <numbers>

#include "base/anchors/NodeAnchor.h"
#include "base/layout/LayoutGrid2d.h"
#include "host/ed/script/ScriptText.h"
#include "tests/support/MaskTest.h"

namespace {

class PlacingMasks : public MaskTest {
protected:
    // "A (1, 2, 0) 90 (1, 1, 1)" for each mask: definition, location, rotation and scale.
    std::wstring placed() const {
        std::wstring text;
        for (const XoDbObjectId id : masks()) {
            const XoDbOpened<ZelDbMaskBlockRef> mask(id);
            // A reference is enough here because the opened mask outlives its use in the loop
            // body.
            const XoGeScale3d& scale = mask->blockRefScale();
            text += (text.empty() ? L"" : L"; ") + xoScriptName(mask->blockRefDefinitionId()) + L" " +
                    xoScriptPoint(mask->location()) + L" " + xoScriptAngle(mask->rotation()) + L" " +
                    xoScriptPoint({scale.sx, scale.sy, scale.sz});
        }
        return text;
    }

    // Three by three nodes, 100 apart.
    XoDbObjectId addGrid() {
        // A length of 200 in two bays puts nodes at 0, 100 and 200; using the axis for both
        // directions gives the nine nodes.
        ZelLayoutAxis axis(200);
        axis.divideIntoBays(2);
        auto grid = std::make_unique<ZelDbLayoutGrid2d>();
        grid->initFromDatabase(database());
        grid->setAxes({axis, axis});
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(grid), &id), Volo::ErrorStatus::Ok);
        return id;
    }

    // Gives -1 for a mask without an anchor. An anchored mask away from the nodes gives kNoNode
    // from its anchor instead, so the tests name the two outcomes separately.
    static int32_t nodeOf(XoDbObjectId id) {
        const XoDbOpened<ZelDbMaskBlockRef> mask(id);
        const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*mask);
        return anchor ? anchor->hostIndex() : -1;
    }
};

}  // namespace

TEST_F(PlacingMasks, KeywordsChangeWhatIsPlaced) {
    run(L"ZelMaskAdd ");
    EXPECT_TRUE(said(L"no mask definitions"));

    // In the Undo case X is already 3 when the mask with X 2 is removed, and the next mask gets 2.
    // The UCS through 0.8660254038,0.5 is turned by 30 degrees, so a typed 15 is stored as 45, and
    // a remembered 10 comes out as 40. In the Match case the second UCS has its X axis along world
    // Y, so 50,0 picks the mask at world 0,50, and 0,-900 lands at world 900,0.
    const struct {
        const char* name;
        const wchar_t *typed, *expected;
    } cases[] = {
        {"Enter at once", L"ZelMaskAdd \n", L""},
        {"several", L"ZelMask Add 1,2 3,4 \n\n", L"A (1, 2, 0) 0 (1, 1, 1); A (3, 4, 0) 0 (1, 1, 1)"},
        {"every keyword", L"ZelMaskAdd NAme B\nX -2 Y 3 Z 4 Rotation 30 5,5 \n", L"B (5, 5, 0) 30 (-2, 3, 4)"},
        {"Undo takes over the removed mask's values", L"ZelMaskAdd 0,0 X 2 1,1 X 3 Undo 2,2 \n",
         L"A (0, 0, 0) 0 (1, 1, 1); A (2, 2, 0) 0 (2, 1, 1)"},
        {"rotation 0 lies along a turned UCS", L"UCS 3 0,0 0.8660254038,0.5 0,1 ZelMaskAdd 0,0 Rotation 15 0,0 \n",
         L"A (0, 0, 0) 30 (1, 1, 1); A (0, 0, 0) 45 (1, 1, 1)"},
        {"the next run starts with the last values, in the terms of its UCS",
         L"ZelMaskAdd NAme B\nY 2 Rotation 10 0,0 \nUCS 3 0,0 0.8660254038,0.5 0,1 ZelMaskAdd 0,0 \n",
         L"B (0, 0, 0) 10 (1, 2, 1); B (0, 0, 0) 40 (1, 2, 1)"},
        {"a value that is set back is remembered too", L"ZelMaskAdd X 2 0,0 X 1 1,1 \nZelMaskAdd 2,2 \n",
         L"A (0, 0, 0) 0 (2, 1, 1); A (1, 1, 0) 0 (1, 1, 1); A (2, 2, 0) 0 (1, 1, 1)"},
        {"Match takes one property, or all, as it is in any UCS",
         L"ZelMaskAdd NAme B\nX 2 Y 3 Rotation 90 0,0 NAme A\nX 1 Y 1 Rotation 0 Match 0,50 Y 500,0 \n"
         L"UCS 3 0,0 0,1 -1,0 ZelMaskAdd Match 50,0 \n0,-900 \n",
         L"B (0, 0, 0) 90 (2, 3, 1); A (500, 0, 0) 0 (1, 3, 1); B (900, 0, 0) 90 (2, 3, 1)"},
        {"drawing one like another changes no settings",
         L"ZelMaskAdd NAme B\nX 2 0,0 NAme A\nX 1 500,0 \nZelMaskAddSelected 50,0 Y 5 0,500 \nZelMaskAdd 9,9 \n",
         L"B (0, 0, 0) 0 (2, 1, 1); A (500, 0, 0) 0 (1, 1, 1); B (0, 500, 0) 0 (2, 5, 1); A (9, 9, 0) 0 (1, 1, 1)"},
    };
    for (const auto& c : cases) {
        // A new drawing for each case, since placed() lists the masks of the whole drawing. Cases
        // that type no name expect A.
        session().newDocument();
        define(L"A");
        define(L"B");
        run(c.typed);
        EXPECT_EQ(placed(), c.expected) << c.name;
    }
}

TEST_F(PlacingMasks, PaletteSwitchesAddScaleAndRotationSteps) {
    define(L"A");
    session().type(L"ZelMaskAdd ");
    session().feed(Token::palette(L"ScaleOnScreen", L"True"));
    session().feed(Token::palette(L"RotationOnScreen", L"True"));
    session().type(L"1,1 2 45 2,2 \n\n");  // Enter keeps the last scale and rotation
    session().type(L"3,3 ");
    session().feed(Token::palette(L"ZScale", L"5"));  // starts over at the insertion point
    // The point, scale 3 and then a cancel leave the third mask without a rotation, so it is not
    // added and two masks remain.
    session().type(L"4,4 3 ");
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(placed(), L"A (1, 1, 0) 45 (2, 2, 2); A (2, 2, 0) 45 (2, 2, 2)");
    EXPECT_TRUE(said(L"Scale [NAme/Match/Undo] <2"));

    // U takes back both masks of the run above, which is why a single mask is expected.
    run(L"U ZelMaskAdd 0,0 7 90 \n");  // the switches are remembered
    EXPECT_EQ(placed(), L"A (0, 0, 0) 90 (7, 7, 7)");
}

TEST_F(PlacingMasks, AnchoredMasksTakeTheirNodesAndFollowTheGrid) {
    define(L"A", "0,0 10,0 10,10");
    const XoDbObjectId grid = addGrid();
    // The picks 2,3 and 101,98 are pulled to the nodes at 0,0 and 100,100, which have the numbers
    // 1 and 5. Undo removes the mask at 200,200, and 50,50 is too far from a node, so that mask
    // stays where it was picked.
    run(L"ZelMaskAnchorAdd Rotation 30 Match 50,0 2,3 101,98 200,200 Undo 50,50 \n");
    EXPECT_EQ(placed(), L"A (0, 0, 0) 30 (1, 1, 1); A (100, 100, 0) 30 (1, 1, 1); A (50, 50, 0) 30 (1, 1, 1)");
    ASSERT_EQ(masks().length(), 3);
    EXPECT_EQ(nodeOf(masks()[0]), 1);
    EXPECT_EQ(nodeOf(masks()[1]), 5);
    EXPECT_EQ(nodeOf(masks()[2]), ZelDbNodeAnchor::kNoNode);

    // The two masks on nodes move by 7 with the grid; the one without a node stays at 50,50.
    runOn({grid}, L"MOVE 0,0 7,0 ");
    EXPECT_EQ(placed(), L"A (7, 0, 0) 30 (1, 1, 1); A (107, 100, 0) 30 (1, 1, 1); A (50, 50, 0) 30 (1, 1, 1)");

    // After the move 207,200 and 7,200 are exact node positions, so a missing anchor cannot be put
    // down to a pick that missed.
    runOn({masks()[1]}, L"ZelMaskAddSelected 207,200 \n");
    run(L"ZelMaskAnchorAdd \n7,200 \n");
    ASSERT_EQ(masks().length(), 5);
    EXPECT_EQ(nodeOf(masks()[3]), -1) << "a mask drawn like an anchored one has no anchor";
    EXPECT_EQ(nodeOf(masks()[4]), -1) << "nor has one without a host";
}

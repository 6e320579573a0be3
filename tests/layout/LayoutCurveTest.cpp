/*
 * Tests curves that lay nodes along a base curve: how commands and grips change the layout, and
 * what happens to the nodes and the objects on them when the base changes. The expected text has a
 * letter for the mode, M for manual, R for repeating and S for evenly spaced, and then the
 * distances of the nodes from the start of the base. Manual nodes are listed by index, not by
 * distance. In the steps, # clicks a grip at a point, ! drags it to another point, and a number
 * after a grip is typed as its value. Where a step cannot be typed, tokens are fed to the session
 * in order and carried out by run().
 */
#include "base/anchors/NodeAnchor.h"
#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/grip/GripManager.h"
#include "host/db/entities/Lines.h"
#include "host/ed/WinMsg.h"
#include "tests/layout/LayoutTest.h"

namespace {

const std::string kLine = "LINE 0,0 100,0 . ZOOM Extents ";
const std::string kAdd = "ZelLayoutCurveAdd 3,0 ";
// The nodes are not given in the order of their distance, so a test can tell an index from a
// position along the curve: node 0 is the last one on the line.
const std::string kManual = kLine + kAdd + "Manual 3 75 25 50 ";
// Offsets of 10 at both ends of a line of 100 and a spacing of 20 put the nodes at 10, 30, 50, 70
// and 90.
const std::string kRepeat = kLine + kAdd + "Repeat 10 10 20 ";

class LayoutCurves : public LayoutTest {
protected:
    // Returns the X coordinates of the last curve's grips that have this tooltip.
    std::vector<double> gripsNamed(std::wstring_view toolTip) const {
        // The X coordinate is enough where the base lies along the X axis. The order of the grips
        // is kept, as some tests compare it with the order of the nodes.
        std::vector<double> places;
        for (const ZelRefPtr<ZelGrip>& grip : ZelGripManager::instance().grips(layoutObjects().back()))
            if (grip->toolTip() == toolTip)
                places.push_back(rounded(grip->point().x));
        return places;
    }

    size_t gripsWithDimensions() const {
        const ZelGripPointArray2& grips = ZelGripManager::instance().grips(layoutObjects().back());
        return static_cast<size_t>(
            std::count_if(grips.begin(), grips.end(), [](const auto& grip) { return !grip->dimensions().empty(); }));
    }
};

TEST_F(LayoutCurves, AddAsksForTheLayout) {
    // Even nodes share what the offsets leave: 10 and 30 on a length of 100 leave 10 to 70, so
    // three nodes are 30 apart. A closed base of 40 without offsets is divided into four gaps of
    // 10, as the last node would otherwise be on the first. With a start offset of 4 it is treated
    // as open, from 4 to 40, with three gaps of 12. Offsets that overlap still make a curve, but
    // one without nodes.
    check(
        kLine,
        {
            {"default distances are not converted", kAdd + ". 2 . .", "M 0 12"},
            {"a node beyond the curve is reported", kAdd + "Manual 3 101 . .", "M 0 12", kOutOfRange},
            {"three evenly spaced nodes by default", kAdd + "Space 10 30 .", "S 10 40 70"},
            {"even nodes go round a closed base", "RECTANG 0,5 10,15 ZelLayoutCurveAdd Last Space 0 0 4",
             "S 0 10 20 30"},
            {"an offset opens the closed base", "RECTANG 0,5 10,15 ZelLayoutCurveAdd Last Space 4 0 4", "S 4 16 28 40"},
            {"overlapping offsets leave no nodes", kAdd + "Repeat 60 60 5", "R", L"no room for nodes"},
            {"so does an offset beyond the curve", kAdd + "Repeat 101 0 5", "R", L"no room for nodes"},
            {"cancelled", kAdd + "Manual 2 5 ^", ""},
            {"too many manual nodes", kAdd + "Manual 2000000000", "", kOutOfRange},
            {"too many even nodes", kAdd + "Space 0 0 2000000000", "", kOutOfRange},
            {"too small a spacing", kAdd + "Repeat 0 0 1e-9", "", kOutOfRange},
            {"through the keyword menu", "ZelLayoutCurve Add 3,0 Space 0 0 2 Node Add Last . 5 . .", "S 0 50 100"},
        });
}

TEST_F(LayoutCurves, EndlessLineCannotBeTheBase) {
    play(kRepeat);
    session().check([] {
        auto endless = std::make_unique<XoDbXline>();
        endless->setBasePoint({0, 20, 0});
        Zel::appendToCurrentSpace(std::move(endless));
    });
    play("ZelLayoutCurveAdd 50,20");
    EXPECT_TRUE(printed(L"cannot be laid"));
    play("$0 ZelLayoutCurveChangeCurve 50,20");
    EXPECT_TRUE(printed(L"cannot follow"));
    // After both refusals there must be no second layout curve, and the first one must still be on
    // its old base.
    EXPECT_EQ(drawing(), "R 10 30 50 70 90");
}

TEST_F(LayoutCurves, ValuesFromTheDialogAreNotAskedForAgain) {
    // Mode, spacing and end offset come from the dialog, so 15 is the answer to the one question
    // left. The nodes follow at 15, 55 and 95.
    XoUiScript::instance().expect(L"ZelUiCmdLayoutCurveSetLayoutCurve", L"",
                                  {1, {{L"mode", L"repeat"}, {L"spacing", L"40"}, {L"endOffset", L"0"}}});
    check(kLine, {{"only the start offset is left", kAdd + "15", "R 15 55 95"}});
}

TEST_F(LayoutCurves, CommandsChangeTheSelectedCurves) {
    const std::string both = "M 75 25 50; R 10 30 50 70 90";
    // 62.5 is as far from the node at 75 as from the one at 50, and the one at 75 goes because its
    // index is lower. Space keeps the number of nodes: with 20 free at the end, three are 40 apart
    // and five are 20 apart. The default spacing of 3048 is longer than the line and leaves the
    // node at 0. A refused value must also undo the mode chosen before it.
    check(
        kManual + "LINE 0,30 100,30 . ZelLayoutCurveAdd 3,30 Repeat 10 10 20 ZOOM Extents",
        {
            {"add skips a repeating curve", "$01 ZelLayoutCurveAddNode 5", "M 75 25 50 5; R 10 30 50 70 90",
             L"1 layout curve(s) skipped"},
            {"add beyond the end", "$0 ZelLayoutCurveAddNode 101", both, kOutOfRange},
            {"remove takes the lower index on a tie", "$0 ZelLayoutCurveRemoveNode 62.5", "M 25 50; R 10 30 50 70 90"},
            {"space keeps the number of nodes", "$01 ZelLayoutCurveMode Space 0 20", "S 0 40 80; S 0 20 40 60 80"},
            {"manual keeps the places", "$1 ZelLayoutCurveMode .", "M 75 25 50; M 10 30 50 70 90"},
            {"default spacing is ten feet", "$1 ZelLayoutCurveMode Repeat . . .", "M 75 25 50; R 0", L"<3048"},
            {"a refused spacing also takes back the mode", "$0 ZelLayoutCurveMode Repeat 5 5 1e-9", both, kOutOfRange},
            {"modify cancelled at the second prompt", "$1 -ZelLayoutCurveModify Space ^", both},
            {"modify is accepted although not listed", "ZelLayoutCurve Modify 30,30 Space 0 0 .",
             "M 75 25 50; S 0 25 50 75 100"},
            {"another base", "LINE 0,15 50,15 . $1 ZelLayoutCurveChangeCurve 5,15", "M 75 25 50; R 10 30"},
            {"a ring of bases is refused", "$1 ZelLayoutCurveChangeCurve 25,0 $0 ZelLayoutCurveChangeCurve 90,0", both,
             L"cannot follow"},
            {"U", "$01 ZelLayoutCurveMode Space 0 0 U", both},
            {"properties", "$0 ZelLayoutCurveProps @Color=1 ^", both},
        });
}

TEST_F(LayoutCurves, GripsAreOnNodesAndInGaps) {
    play("LINE 0,0 40,0 . ZOOM Extents " + kAdd + "Manual 3 30 10 20");
    // There is one of these grips in the middle of each gap, including those before the first and
    // after the last node, in order along the curve. The grips for removal are in the order of the
    // indices instead.
    EXPECT_EQ(gripsNamed(L"Add node"), (std::vector<double>{5, 15, 25, 35}));
    EXPECT_EQ(gripsNamed(L"Remove node"), (std::vector<double>{30, 10, 20}));
    EXPECT_EQ(gripsNamed(L"Node 0"), std::vector<double>{30});
    // The new node goes to the end of the list, so the indices of the others, and what is anchored
    // to them, stay as they are.
    play("#15,0 ^");
    EXPECT_EQ(drawing(), "M 30 10 20 15");

    // Four nodes between 4 and 40 are 12 apart, at 4, 16, 28 and 40, and the grips for adding are
    // halfway between them.
    play("$0 ZelLayoutCurveMode Space 4 0");
    EXPECT_EQ(gripsNamed(L"Add node"), (std::vector<double>{10, 22, 34}));
    EXPECT_EQ(gripsNamed(L"Start offset"), std::vector<double>{4});
    EXPECT_EQ(gripsWithDimensions(), 2u);

    play("PLINE 0,5 40,5 . $0 ZelLayoutCurveChangeCurve 20,5");
    EXPECT_EQ(gripsWithDimensions(), 2u) << "a polyline of one straight segment";
    // Shows that dimensions depend on the base being straight, not on its class: the polyline
    // above has them and the circle does not.
    play("CIRCLE 20,-5 3 $0 ZelLayoutCurveChangeCurve 20,-8");
    EXPECT_EQ(gripsWithDimensions(), 0u) << "a circle";
}

TEST_F(LayoutCurves, GripsChangeSpacingAndOffsetsOfARepeatingCurve) {
    const wchar_t* const refused = L"not possible";
    // The spacing is measured from the first node, so a drag to 35 with a start of 10 makes it 25.
    // An offset is refused if it leaves no length at all, such as 100 at the start or 90 at the
    // end with 10 at the start. A start of 95 is accepted and leaves no nodes. With an end offset
    // of 89 only the node at 10 remains, and the 30 typed there changes the spacing, not the
    // start.
    check(kRepeat, {
                       {"spacing dragged", "#30,0 !35,4", "R 10 35 60 85"},
                       {"spacing typed", "#30,0 40", "R 10 50 90"},
                       {"spacing of 0", "#30,0 0 ^", "R 10 30 50 70 90", refused},
                       {"start dragged", "#10,0 !25,7", "R 25 45 65 85"},
                       {"start dragged off the line goes back", "#10,0 !-5,3", "R 10 30 50 70 90"},
                       {"start typed", "#10,0 30", "R 30 50 70 90"},
                       {"start of 0", "#10,0 0", "R 0 20 40 60 80"},
                       {"start at the whole length", "#10,0 100 ^", "R 10 30 50 70 90", refused},
                       {"start overlaps the end", "#10,0 95", "R"},
                       {"end at what the start leaves", "#90,0 90 ^", "R 10 30 50 70 90", refused},
                       {"end dragged", "#90,0 !60,0", "R 10 30 50"},
                       {"spacing typed on a single node", "#90,0 89 #10,0 30 #11,0 0", "R 10 40 70 100"},
                   });
}

TEST_F(LayoutCurves, DraggingTwoGripsChangesNothingIfOneIsRefused) {
    play(kLine + kAdd + "Repeat 30 10 25 ");
    const XoDbObjectId curve = layoutObjects().back();
    // Both grips move by 70. This would take the start offset from 30 to 100, the whole length,
    // which is refused, and the spacing must then not change either.
    for (const Token& token : {Token::select({curve}), Token::grip(curve, {55, 0, 0}, true),
                               Token::grip(curve, {30, 0, 0}), Token::click(XoGePoint3d(100, 0, 0))})
        session().feed(token);
    run();
    EXPECT_TRUE(printed(L"The object was not changed"));
    EXPECT_EQ(drawing(), "R 30 55 80");
}

TEST_F(LayoutCurves, ObjectsStayOnTheNodesUnderThemWhenManualNodesAreRepeated) {
    // Lists the boxes in the order of the drawing, not of their places, so that two boxes that
    // changed places would be noticed.
    const auto boxes = [&] {
        std::string text;
        for (const XoDbObjectId id : Zel::objectsOfClass(database(), ZelDbMassElem::desc()))
            if (const XoDbOpened<ZelDbMassElem> box(id); box->isAnchored())
                text += std::to_string(std::lround(box->location().x)) + " ";
        return text;
    };
    const auto drawWithBoxes = [&](const std::string& steps) {
        session().newDocument(true);
        play(steps);
        session().check([] {
            auto box = std::make_unique<ZelDbMassElem>();
            box->setSize(2, 2, 2);
            box->setLocation({-9, -9, 0});
            Zel::appendToCurrentSpace(std::move(box));
        });
        // The box is 2 wide, so its edge is at -8. One copy is made for each node, in the order of
        // the nodes.
        play("ZOOM Extents ZelNodeAnchorCopyTo -8,-9 50,0");
    };
    for (const char* const steps :
         {"$0 ZelLayoutCurveMode Repeat 0 0 25", "ZelLayoutCurve Modify 50,0 Repeat 0 0 25 ."}) {
        drawWithBoxes(kManual);
        EXPECT_EQ(boxes(), "75 25 50 ");
        play(steps);
        EXPECT_EQ(drawing(), "R 0 25 50 75 100") << steps;
        // The nodes have new indices: 75 was node 0 and is now node 3. The boxes must go by the
        // place when manual nodes are repeated, and by the index afterwards: nodes 3, 1 and 2 are
        // at 60, 20 and 40 when the spacing is 20.
        EXPECT_EQ(boxes(), "75 25 50 ") << steps;
        play("UNDO 1 REDO $0 ZelLayoutCurveMode Repeat 0 0 20");
        EXPECT_EQ(boxes(), "60 20 40 ") << "another spacing keeps the order";
        play("$0 ZelLayoutCurveMode Manual MOVE 3,0 . 0,0 0,8");
        EXPECT_EQ(boxes(), "60 20 40 ");
    }
    // The node at 15 is as far from 10 as from 20. All other boxes have a new node exactly under
    // them, and this one must stay between those at 0 and 30.
    drawWithBoxes(kLine + kAdd + "Manual 5 0 30 50 90 15 ");
    play("$0 ZelLayoutCurveMode Repeat 0 0 10");
    EXPECT_EQ(boxes(), "0 30 50 90 10 ") << "no object jumps over another";
}

// The polyline is 100 + 80 + 50 + 40 = 270 long. With all objects as edges, the layout curve that
// lies on it must neither cut it nor stop it. The line at x = 60 does cut it and leaves the first
// 60.
TEST_F(LayoutCurves, AreNoEdgesForTheCurveThatTheyFollow) {
    play("PLINE 0,0 100,0 100,80 50,80 50,40 . ZOOM Extents ZelLayoutCurveAdd 20,0 Manual 2 10 50");
    const XoDbObjectId curve = XoDbOpened<ZelDbLayoutCurve>(layoutObjects().back())->baseCurveId();
    const auto lengthAfter = [&](const std::string& steps) {
        play(steps);
        double length = 0;
        XoDbOpened<XoDbCurve>(curve)->length(length);
        return length;
    };
    EXPECT_EQ(lengthAfter("TRIM . 90,0 ."), 270);
    EXPECT_EQ(lengthAfter("EXTEND . 50,45 ."), 270);
    EXPECT_EQ(lengthAfter("LINE 60,-5 60,5 . TRIM . 90,0 ."), 60) << "a real edge";
}

TEST_F(LayoutCurves, GripsMoveTogetherWhicheverWasClickedLast) {
    play(kRepeat);
    const XoDbObjectId curve = layoutObjects().back();
    // The start and the spacing grip both move by 3, so the start becomes 13 and the spacing stays
    // 20. If the spacing were measured from the old start, it would become 23. Both orders of
    // clicking must agree, and U restores the curve for the second one.
    for (const auto& [first, last] : {std::pair(10, 30), std::pair(30, 10)}) {
        for (const Token& token : {Token::select({curve}), Token::grip(curve, XoGePoint3d(first, 0, 0), true),
                                   Token::grip(curve, XoGePoint3d(last, 0, 0)), Token::typed(L"@3,0\n")})
            session().feed(token);
        run();
        EXPECT_EQ(drawing(), "R 13 33 53 73") << last;
        run(L"U\n");
    }
}

TEST_F(LayoutCurves, OffsetGripShowsABadgeAtItsLimit) {
    size_t badges = 0;
    play(kRepeat);
    const XoDbObjectId curve = layoutObjects().back();
    // The probe runs between the move and the cancel, because the badge is there only during the
    // drag.
    for (const Token& token : {Token::select({curve}), Token::grip(curve, {10, 0, 0}), Token::move({-5, 3, 0}),
                               Token::probe([&] { badges = xoedSupplementalCursorImages().size(); }), Token::cancel()})
        session().feed(token);
    run();
    EXPECT_EQ(badges, 1u);
    EXPECT_TRUE(xoedSupplementalCursorImages().empty());
}

TEST_F(LayoutCurves, ObjectOnANodeFollowsTheGripsAndTheBase) {
    play(kRepeat);
    XoDbObjectId box;
    session().check([&] {
        auto anchor = std::make_unique<ZelDbNodeAnchor>();
        anchor->setHost(layoutObjects().back());
        // Node 3 is at 70. With a spacing of 30 the nodes are at 10, 40 and 70 and there is no
        // node 3 any more, but the box must stay at 70 and then follow the base from there.
        anchor->setHostIndex(3);
        anchor->setUseHostNormal(true);
        auto element = std::make_unique<ZelDbMassElem>();
        element->setAnchor(std::move(anchor));
        Zel::appendToCurrentSpace(std::move(element), &box);
    });
    const auto isAt = [&](const XoGePoint3d& place) {
        return XoDbOpened<ZelDbEntity>(box)->location().isEqualTo(place);
    };
    play("#30,0 30 ^");
    EXPECT_TRUE(isAt({70, 0, 0}));
    play("MOVE 3,0 . 0,0 0,8");
    EXPECT_TRUE(isAt({70, 8, 0}));
    play("$0 ROTATE 0,0 30");  // only the layout curve, which stays on its base
    EXPECT_EQ(XoDbOpened<ZelDbEntity>(box)->rotation(), 0);
}

TEST_F(LayoutCurves, StaysOnItsBaseIfOnlyTheCurveIsMoved) {
    // Moving or turning the layout curve alone has no effect but a message. The move of the base
    // further down takes the curve along and must not print it.
    play(kRepeat + "$0 MOVE 0,0 5,30 $0 ROTATE 0,0 30");
    EXPECT_TRUE(printed(L"1 layout curve(s) stay on the line"));
    EXPECT_TRUE(XoDbOpened<ZelDbEntity>(layoutObjects().front())->localToWorld().isEqualTo({}));
    play("MOVE 3,0 . 0,0 0,8");
    EXPECT_TRUE(XoDbOpened<ZelDbEntity>(layoutObjects().front())->location().isEqualTo({0, 8, 0}));
    EXPECT_FALSE(printed(L"stay on the line"));
}

TEST_F(LayoutCurves, KeepsItsNormalWhileAnUprightBaseIsDragged) {
    // The UCS has its Y axis along world Z, so its normal and that of the curve are 0,-1,0.
    play("UCS 3Point 0,0,0 1,0,0 0,0,1 PLINE 0,0 100,0 100,50 . ZelLayoutCurveAdd 50,0 Manual 1 25");
    const auto normal = [&] { return XoDbOpened<ZelDbLayoutCurve>(layoutObjects().front())->zDirection(); };
    EXPECT_TRUE(normal().isEqualTo({0, -1, 0}));
    const XoDbObjectId base = XoDbOpened<ZelDbLayoutCurve>(layoutObjects().front())->baseCurveId();
    session().check([&] {
        const XoDbOpened<XoDbCurve> polyline(base, XoDb::OpenMode::ForWrite);
        // The last vertex goes from z = 50 to z = -80. The polyline now bends the other way, and a
        // normal worked out from its shape alone could turn round.
        EXPECT_EQ(polyline->moveGripPoints({2}, {0, 0, -130}), Volo::ErrorStatus::Ok);
    });
    run();
    EXPECT_TRUE(normal().isEqualTo({0, -1, 0}));
}

TEST_F(LayoutCurves, WblockWritesWhatAnObjectIsDrawnWith) {
    const std::wstring path = session().home() + L"/part.dwg";
    play(kRepeat + "ZelEntRefAdd 50,0 0,0 0,50 0");
    run(L"WBLOCK " + path + L"\n0,0\n0,50\n10,0\n\n");
    ASSERT_TRUE(session().openDocument(path.c_str()));
    // Read from the written file, where the layout needs its base curve to have these nodes.
    EXPECT_EQ(drawing(), "R 10 30 50 70 90");
}

TEST_F(LayoutCurves, GripsOfManualNodesAndCurvedBases) {
    // Points are turned into distances along the base. On the line drawn from right to left, x =
    // 90 is 10 from the start. Far from the origin, 9,12 is 15 along the line and 15,20 is 25, so
    // with a start of 5 the spacing becomes 20. On a circle of radius 10, a quarter is 15.708 and
    // a half 31.416, and the pointer may be off the circle.
    check("",
          {
              {"node typed beyond the end", kManual + "#25,0 101 ^", "M 75 25 50", L"not possible"},
              {"base drawn from right to left", "LINE 100,0 0,0 . ZOOM Extents " + kAdd + "Repeat 10 0 40 #90,0 30",
               "R 30 70"},
              {"far from the origin",
               "LINE 1e7,1e7 10000030,10000040 . ZOOM Extents ZelLayoutCurveAdd Last Repeat 5 0 10 "
               "#10000009,10000012 !10000015,10000020",
               "R 5 25 45"},
              {"node along a circle", "CIRCLE 0,0 10 ZOOM Extents ZelLayoutCurveAdd Last Manual 1 0 #10,0 !0,14",
               "M 15.708"},
              {"spacing on a circle",
               "CIRCLE 0,0 10 ZOOM Extents ZelLayoutCurveAdd Last Repeat 0 0 15.708 #0,10 !-14,0", "R 0 31.416 62.832"},
              {"end offset on a circle", "CIRCLE 0,0 10 ZOOM Extents ZelLayoutCurveAdd Last Repeat 5 0 10 #10,0 !-14,0",
               "R 5 15 25"},
          });
}

TEST_F(LayoutCurves, NodesStayOnABaseThatShrinksAndGrows) {
    const auto shownNodes = [&] {
        XoArray<int32_t> nodes;
        XoDbOpened<ZelDbLayoutCurve>(layoutObjects().back())->nodes(nodes);
        return nodes.length();
    };
    play(kManual + "STRETCH Crossing 70,-10 110,10 . 0,0 -40,0");
    // The base is now 60 long. The node at 75 keeps its distance but is neither shown nor given a
    // grip, so it can return when the base is long again.
    EXPECT_EQ(drawing(), "M 75 25 50");
    EXPECT_EQ(shownNodes(), 2);
    EXPECT_EQ(gripsNamed(L"Remove node"), (std::vector<double>{25, 50}));
    play("U");
    EXPECT_EQ(shownNodes(), 3);
    EXPECT_EQ(gripsNamed(L"Remove node"), (std::vector<double>{75, 25, 50}));
}

TEST_F(LayoutCurves, NodesStayOnAnOutlineThatIsStretched) {
    play("RECTANG 0,0 100,50 ZelLayoutCurveAdd 20,0 Manual 3 30 120 275 STRETCH Crossing 90,-10 110,60 . 0,0 40,0");
    // 30 is on the lower edge and stays. 120 is 20 up the right edge, which now starts at 140, so
    // it becomes 160. 275 is 25 down the left edge, which starts at 330 instead of 250, and
    // becomes 355.
    EXPECT_EQ(drawing(), "M 30 160 355");
}

TEST_F(LayoutCurves, NodesAtCornersStayThereWhenAnEdgeIsDragged) {
    // The nodes are at the four corners. A width of 140 puts them at 0, 140, 190 and 330, and a
    // height of 90 at 0, 100, 190 and 290, whichever of the two opposite edges is dragged.
    const std::string corners = "RECTANG 0,0 100,50 ZelLayoutCurveAdd 20,0 Manual 4 0 100 150 250 ";
    check("", {{"left", corners + "STRETCH Crossing -10,-10 10,60 . 0,0 -40,0", "M 0 140 190 330"},
               {"right", corners + "STRETCH Crossing 90,-10 110,60 . 0,0 40,0", "M 0 140 190 330"},
               {"lower", corners + "STRETCH Crossing -10,-10 110,10 . 0,0 0,-40", "M 0 100 190 290"},
               {"upper", corners + "STRETCH Crossing -10,40 110,60 . 0,0 0,40", "M 0 100 190 290"}});
}

TEST_F(LayoutCurves, NodesStayOnAPolygonThatGetsOrLosesAVertex) {
    const std::string room = "ZelPolygonAdd 0,0 100,0 100,50 0,50 Close ZelLayoutCurveAdd 20,0 ";
    const std::string manual = room + "Manual 3 30 100 130 ";
    // The new vertex replaces the lower edge of 100 by two of 62.5, so nodes from the next corner
    // on are 25 further along. The node at 30,0 goes to the nearest point of the new edge, at 30 *
    // 0.8 = 24. Even nodes are spread again over the new length of 325, 65 apart. Without the
    // vertex at 0,0 the outline starts at 100,0, and 100 and 130 become 0 and 30.
    check("",
          {{"added", manual + "ZelPolygonAddVertex 50,0 50,-37.5 .", "M 24 125 155"},
           {"added by keywords", manual + "ZelPolygonVertex Add 50,0 50,-37.5 . .", "M 24 125 155"},
           {"added below even nodes", room + "Space 0 0 5 ZelPolygonAddVertex 50,0 50,-37.5 .", "S 0 65 130 195 260"},
           {"one added and another removed", manual + "ZelPolygonVertex Add 50,0 50,-37.5 . Remove 100,20 0,50 . .",
            "M 24 125 155"},
           {"the start removed", room + "Manual 2 100 130 ZelPolygonRemoveVertex 50,0 0,0 .", "M 0 30"}});
}

}  // namespace

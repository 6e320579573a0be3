/*
 * Runs the anchor commands as a user would type them and checks where the anchored objects end up.
 * A test draws hosts such as lines, outlines and layout grids, attaches boxes to them by picking
 * points, and then changes the anchor, the object or the host. Follow-up happens at the end of a
 * command, so places are read after run() has returned. Boxes are 2 wide, which is why picks lie 1
 * beside their middle, on an edge. In tables of cases, many steps start from the place where the
 * previous one left the object.
 */
#include "app/CoreServices.h"
#include "base/anchors/CellAnchor.h"
#include "base/anchors/Frames.h"
#include "base/anchors/LeaderAnchor.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/entity/Prisms.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutCurve.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "host/db/entities/Arcs.h"
#include "tests/blocks/anchors/AnchorsTest.h"

namespace {

class AnchorCommands : public AnchorsTest {
protected:
    // Divides the extent evenly: 200 in 2 bays gives lines at 0, 100 and 200.
    static ZelLayoutAxis bays(double extent, int32_t count) {
        ZelLayoutAxis axis(extent);
        axis.divideIntoBays(count);
        return axis;
    }
    // Two cells of 100 by 100, side by side.
    XoDbObjectId grid(const XoGePoint3d& corner = {}, double rotation = 0) {
        // The grid has 3 by 2 nodes. Tests count on node 2 being at 100,0 and node 3 at 200,0 from
        // its corner, and on cell 1 being the left one.
        auto made = std::make_unique<ZelDbLayoutGrid2d>();
        made->setAxes({bays(200, 2), bays(100, 1)});
        made->setLocation(corner);
        made->setRotation(rotation);
        return add(std::move(made));
    }
    // Two volumes of 100 by 100 by 30, side by side. It offers nodes and cells as well, so one
    // host can serve several kinds of anchor.
    XoDbObjectId volume(const XoGePoint3d& corner = {}) {
        auto made = std::make_unique<ZelDbLayoutGrid3d>();
        made->setAxes({bays(200, 2), bays(100, 1), bays(30, 1)});
        made->setLocation(corner);
        return add(std::move(made));
    }
    static XoGeVector3d sizeOf(XoDbObjectId id) { return Anchorable(id)->anchoredExtents().size(); }
};

TEST_F(AnchorCommands, CurveAttachSnapsInATurnedUcsAndRefusesUnusableCurves) {
    const XoDbObjectId line = draw(L"LINE 0,0 100,0 \n"), id = box({50, 50, 0});
    box({80, 50, 0});
    // The first command picks the box as its own curve, the second picks another box, which is no
    // curve. Both messages are in one output, so it is fetched once and searched twice.
    run(L"ZelCurveAnchorAttach 51,50 51,50 ZelCurveAnchorAttach 51,50 81,50 ");
    const std::wstring refusals = output();
    EXPECT_NE(refusals.find(L"to itself"), std::wstring::npos);
    EXPECT_NE(refusals.find(L"to that curve"), std::wstring::npos);
    EXPECT_FALSE(Anchorable(id)->isAnchored());

    // The UCS has its X axis along the world's Y, and its Y axis along the world's -X. A typed
    // point a,b is therefore -b,a in the world: 50,-51 is the edge of the box at 51,50, and
    // 0.01,-30 lies just beside the line at 30,0.
    run(L"UCS 3Point 0,0 0,1 -1,0 ZelAnchor CUrve ATtach 50,-51 0.01,-30 \n\nUCS World ");
    EXPECT_EQ(hostOf(id), line);
    EXPECT_TRUE(isAt(id, {30, 0, 0}));
}

TEST_F(AnchorCommands, CurveAnchorsChangeTheirPositions) {
    // Each case goes on from the one before. In the first, the box is beyond the point at 20, so
    // its near edge is the lower one: it goes to 20 + 2 = 22, and the middle to 23. In the fourth,
    // the box is before the point at 50, so the upper edge goes to 48 and the middle to 47.
    // Changing the end only changes the count: 22 from the start is -78 from the end of a line of
    // 100.
    const struct {
        const wchar_t* typed;
        XoGePoint3d location;
        Curve::PositionAlong along;
    } cases[] = {
        {L"ZelCurveAnchorSetPositionX 20,5 2 Near ", {23, 5, 0}, {Curve::kLowerEdge, 22, Curve::kStart}},
        {L"ZelCurveAnchorSetEnd 100,0 ", {23, 5, 0}, {Curve::kLowerEdge, -78, Curve::kEnd}},
        {L"ZelCurveAnchorSetEnd 50,0 ", {23, 5, 0}, {Curve::kLowerEdge, 22, Curve::kStart}},
        {L"ZelCurveAnchorSetPositionX 50,0 2 Near ", {47, 5, 0}, {Curve::kUpperEdge, -52, Curve::kEnd}},
        {L"ZelCurveAnchorSetPositionY 9,3 2 Inner ", {47, 6, 0}, {Curve::kUpperEdge, -52, Curve::kEnd}},
        {L"ZelCurveAnchorSetPositionY 9,-3 -2 Inner ", {47, -6, 0}, {Curve::kUpperEdge, -52, Curve::kEnd}},
        {L"ZelCurveAnchorSetPositionZ 10 Top ", {47, -6, 8}, {Curve::kUpperEdge, -52, Curve::kEnd}},
        {L"ZelAnchorFlipZ ", {47, -6, 10}, {Curve::kUpperEdge, -52, Curve::kEnd}},
    };
    for (const bool isMirrored : {false, true}) {  // onto itself, so that it looks the same
        const XoDbObjectId line = draw(L"LINE 0,0 100,0 \n");
        if (isMirrored)
            runOn({line}, L"MIRROR 0,0 1,0 Yes ");
        const XoDbObjectId id = boxOn(line, 70);
        for (const auto& c : cases) {
            SCOPED_TRACE(xoToUtf8(c.typed) + (isMirrored ? "mirrored" : ""));
            runOn({id}, c.typed);
            const Curve::PositionAlong along = anchorOf<Curve>(id)->positionAlongCurve();
            EXPECT_EQ(along.alignment, c.along.alignment);
            EXPECT_EQ(along.referenceEnd, c.along.referenceEnd);
            EXPECT_NEAR(along.distance, c.along.distance, 1e-9);
            EXPECT_TRUE(isAt(id, c.location));
        }
        // The cases leave the output alone, so the message from the change of end is still there
        // after the last one.
        EXPECT_TRUE(printed(L"1 object(s) are now measured from the other end"));
        run(L"ERASE ALL \n");
    }
}

// A mirrored arc is measured from its other end.
TEST_F(AnchorCommands, CurveAnchorsCountFromTheNearerEndOfAnArc) {
    for (const bool isMirrored : {false, true}) {
        const XoDbObjectId arc =
            add(std::make_unique<XoDbArc>(XoGePoint3d(), XoGeVector3d::kZAxis, 50, 0, ZelGe::halfTurn));
        if (isMirrored)
            runOn({arc}, L"MIRROR 0,0 0,1 Yes ");
        const XoDbObjectId id = boxOn(arc, 70);
        for (const int side : {1, -1}) {
            // The point 40,30 lies on the arc, as its radius is 50. Its length from the near end
            // is atan2(30, 40) * 50, about 32.2, and the 7 are added going away from that end,
            // which gives about 39.2.
            runOn({id}, L"ZelCurveAnchorSetPositionX " + typed({side * 40.0, 30, 0}) + L"7 Center ");
            const XoGePoint3d place = Anchorable(id)->location();
            // Multiplying x by the side measures both halves from their own end. Only the angle
            // counts here, so the distance of 5 between the box and the arc does not matter.
            EXPECT_NEAR(std::atan2(place.y, side * place.x) * 50, std::atan2(30, 40) * 50 + 7, 1e-9)
                << isMirrored << side;
        }
        run(L"ERASE ALL \n");
    }
}

TEST_F(AnchorCommands, ObjectsThatAreAttachedToAMirroredCurveAreNotMirrored) {
    const XoDbObjectId lines[] = {draw(L"LINE 0,0 100,0 \n"), draw(L"LINE 0,200 100,200 \n")}, id = box({50, 50, 0});
    // Mirroring leaves the first line on itself and takes the second from y = 200 to y = -200,
    // where it is picked further down.
    runOn({lines[0], lines[1]}, L"MIRROR 0,0 1,0 Yes ");
    run(L"ZelCurveAnchorAttach 51,50 30,0 ");
    EXPECT_EQ(hostOf(id), lines[0]);
    // A negative determinant would mean that the box had taken over the mirroring of its curve.
    EXPECT_GT(Anchorable(id)->localToWorld().det(), 0);
    runOn({id}, L"ZelCurveAnchorSetCurve 40,-200 ");
    EXPECT_EQ(hostOf(id), lines[1]);
    EXPECT_GT(Anchorable(id)->localToWorld().det(), 0);
}

TEST_F(AnchorCommands, SetCurveKeepsTheOtherPositionsAndSkipsRefusedObjects) {
    const XoDbObjectId first = draw(L"LINE 0,0 100,0 \n"), second = draw(L"LINE 200,0 200,100 \n");
    const XoDbObjectId moved = boxOn(first, 30), there = boxOn(second, 90);
    box({50, 50, 0});
    runOn({moved}, L"ZelCurveAnchorSetRotation 30 ");
    // The point 51,50 is on the loose box, which is no curve. The refusal must leave the object at
    // its old place.
    runOn({moved}, L"ZelCurveAnchorSetCurve 51,50 ");
    EXPECT_TRUE(printed(L"cannot be anchored to that curve"));
    EXPECT_TRUE(isAt(moved, {30, 5, 0}));

    // One object is new to this line, the other is on it already. The first goes to 40 along the
    // line and stays 5 to its left, at 195,40; the second keeps its 90.
    runOn({moved, there}, L"ZelCurveAnchorSetCurve 200,40 ");
    EXPECT_TRUE(printed(L"1 object(s) were already"));
    EXPECT_TRUE(isAt(moved, {195, 40, 0}));
    // The 30 degrees count from the direction of the curve. The new line points along 90 degrees,
    // so the total is 120.
    EXPECT_NEAR(Anchorable(moved)->rotation(), ZelGe::halfTurn * 2 / 3, 1e-9);
    EXPECT_TRUE(isAt(there, {195, 90, 0}));
}

TEST_F(AnchorCommands, NodeAnchorsChangeOffsetRotationHostAndNormal) {
    grid();
    const XoDbObjectId turned = grid({500, 0, 0}, ZelGe::quarterTurn), id = box({50, 50, 0});
    // The point 50,0 is halfway between two nodes and is refused. The next one, 97,0, is near
    // enough to the node at 100,0.
    run(L"ZelNodeAnchorAttach 51,50 50,0 ");
    EXPECT_TRUE(printed(L"no node at that point"));
    run(L"ZelNodeAnchorAttach 51,50 97,0 ");
    EXPECT_TRUE(isAt(id, {100, 0, 0}));

    runOn({id}, L"ZelAnchorSetOffset 120,10 ");
    runOn({id}, L"ZelAnchorSetOffset 103,4 ");
    EXPECT_TRUE(isAt(id, {103, 4, 0}));
    runOn({id}, L"ZelAnchorSetRotation 0 0 30 ");
    runOn({id}, L"ZelAnchorSetRotation \n\n\n");  // the defaults are the present values
    // The nearest node of the turned grid is 500,100. The offset of 3,4 keeps its direction in the
    // world and gives 503,104, while the rotation counts from the grid: 90 + 30 = 120 degrees.
    runOn({id}, L"ZelNodeAnchorSetNode 500,130 ");
    EXPECT_EQ(hostOf(id), turned);
    EXPECT_TRUE(isAt(id, {503, 104, 0}));
    EXPECT_NEAR(Anchorable(id)->rotation(), ZelGe::halfTurn * 2 / 3, 1e-9);

    // This UCS stands upright, with its X axis along the world's Y. The command refuses 0,0,0 as a
    // normal and asks again, and 5,0,0 then gives the world's Y axis.
    run(L"UCS 3Point 0,0,0 0,1,0 0,0,1 ");
    runOn({id}, L"ZelAnchorSetNormal 0,0,0 5,0,0 ");
    EXPECT_TRUE(printed(L"cannot be zero"));
    EXPECT_TRUE(Anchorable(id)->normal().isEqualTo(XoGeVector3d::kYAxis));
    run(L"UCS World ");
    saveAndReopen();
    const XoDbObjectIdArray reopened = entities();
    // The entities come back in their order of creation, so 1 is the turned grid and 2 the box.
    runOn({reopened[1]}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(reopened[2], {503, 114, 0}));
}

TEST_F(AnchorCommands, ObjectsKeepTheirPlacesWhenADrawingIsTurnedOrMirrored) {
    const XoDbObjectId host = grid(), onNode = box({50, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 100,0 ");
    // The box hangs on node 2 at 100,0 but stands only about 5 from node 3 at 200,0. Searching for
    // the nearest node after a change would pick the wrong one, which the check of hostIndex()
    // below would show.
    runOn({onNode}, L"ZelAnchorSetOffset 198,-5 ");  // near another node
    // The side of the outline is nearer than the lower edge.
    const XoDbObjectId onCurve = boxOn(draw(L"RECTANG 0,200 30,220 "), 27);
    ASSERT_TRUE(isAt(onCurve, {27, 205, 0}));
    const XoDbObjectId byEdge = boxOn(draw(L"RECTANG 0,300 30,320 "), 27);
    runOn({byEdge}, L"ZelCurveAnchorSetPositionY 27,309 2 Inner ");
    ASSERT_TRUE(isAt(byEdge, {27, 306, 0}));
    // The expected places pass through the same changes as the drawing, one after the other, so
    // each case starts from the result of the last.
    XoGePoint3d nodePlace(198, -5, 0), curvePlace(27, 205, 0), edgePlace(27, 306, 0);
    const struct {
        const wchar_t* typed;
        XoGeMatrix3d change;
    } cases[] = {
        {L"ROTATE All\n\n0,0 30 ", XoGeMatrix3d::rotation(ZelGe::halfTurn / 6, XoGeVector3d::kZAxis)},
        {L"ROTATE All\n\n0,0 90 ", XoGeMatrix3d::rotation(ZelGe::quarterTurn, XoGeVector3d::kZAxis)},
        {L"MIRROR All\n\n0,0 0,1 Yes ", XoGeMatrix3d::mirroring({}, XoGeVector3d::kXAxis)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.typed));
        run(c.typed);
        nodePlace = c.change * nodePlace;
        curvePlace = c.change * curvePlace;
        edgePlace = c.change * edgePlace;
        EXPECT_TRUE(isAt(onNode, nodePlace));
        EXPECT_TRUE(isAt(onCurve, curvePlace));
        EXPECT_EQ(anchorOf<ZelDbNodeAnchor>(onNode)->hostIndex(), 2);
        EXPECT_TRUE(isAt(byEdge, edgePlace));
        EXPECT_NEAR(distanceOf(onCurve), 27, 1e-9);
        EXPECT_NEAR(distanceOf(byEdge), 27, 1e-9);
    }
    EXPECT_EQ(hostOf(onNode), host);
}

TEST_F(AnchorCommands, OffsetsTurnTogetherWithTheGrid) {
    const XoDbObjectId host = grid(), onNode = box({50, 50, 0}), inCell = box({50, -50, 0}),
                       onLeader = box({90, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 100,0 ZelCellAnchorAttach 51,-50 50,0.01 ZelLeaderAnchorAttach 91,50 200,0 ");
    runOn({onLeader}, L"ZelLeaderAnchorSetDirection 90 ");
    runOn({onLeader}, L"ZelLeaderAnchorSetExtensions 30 10 ");
    // The offsets are 3,4 from the node at 100,0 and 3,4 from the cell's middle at 50,50. The
    // leader ends at 210,30, which is 30 up from its node and 10 to the right, so its object is
    // offset by 5,2.
    runOn({onNode}, L"ZelAnchorSetOffset 103,4 ");
    runOn({inCell}, L"ZelAnchorSetOffset 53,54 ");
    runOn({onLeader}, L"ZelAnchorSetOffset 215,32 ");
    const XoDbObjectIdArray all{host, onNode, inCell, onLeader};
    // Direction and extensions count from the grid, so they keep their values while everything
    // turns.
    const auto expectLeader = [&](const char* step) {
        EXPECT_NEAR(anchorOf<ZelDbLeaderAnchor>(onLeader)->direction(), ZelGe::quarterTurn, 1e-9) << step;
        EXPECT_NEAR(anchorOf<ZelDbLeaderAnchor>(onLeader)->firstExtension(), 30, 1e-9) << step;
    };
    runOn(all, L"ROTATE 0,0 90 ");
    // A quarter turn takes x,y to -y,x, so 103,4 becomes -4,103. An offset that did not turn would
    // give 3,104 instead.
    EXPECT_TRUE(isAt(onNode, {-4, 103, 0}));
    EXPECT_TRUE(isAt(inCell, {-54, 53, 0}));
    EXPECT_TRUE(isAt(onLeader, {-32, 215, 0}));
    expectLeader("turned");
    runOn(all, L"MIRROR 0,0 0,1 Yes ");
    EXPECT_TRUE(isAt(onNode, {4, 103, 0}));
    EXPECT_TRUE(isAt(inCell, {54, 53, 0}));
    EXPECT_TRUE(isAt(onLeader, {32, 215, 0}));
    expectLeader("mirrored");
}

TEST_F(AnchorCommands, LeadersKeepTheirShapeWhenTheGridIsTurnedAlone) {
    XoDbObjectId host = grid(), id = box({90, 50, 0});
    run(L"ZelLeaderAnchorAttach 91,50 200,0 ");
    runOn({id}, L"ZelLeaderAnchorSetDirection 90 ");
    runOn({id}, L"ZelLeaderAnchorSetExtensions 30 10 ");
    runOn({id}, L"ZelAnchorSetOffset 215,32 ");
    // Only the grid is selected here. The object has to arrive where it would if it had been
    // turned along with it.
    runOn({host}, L"ROTATE 0,0 90 ");
    EXPECT_TRUE(isAt(id, {-32, 215, 0}));
    run(L"U ");
    EXPECT_TRUE(isAt(id, {215, 32, 0}));
    saveAndReopen();
    host = entities().front(), id = entities().back();
    runOn({host}, L"ROTATE 0,0 90 ");
    // Now both are selected, and the object must not be turned twice. Together with the turn
    // before, this makes half a turn: 215,32 becomes -215,-32.
    runOn({host, id}, L"ROTATE 0,0 90 ");
    EXPECT_TRUE(isAt(id, {-215, -32, 0}));
}

TEST_F(AnchorCommands, MoveOfAHeldObjectSaysSo) {
    const XoDbObjectId host = grid(), id = box({50, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 100,0 ");
    // The cases follow on from each other. A move is held when it ends close to the node the
    // object came from: it is put back and the command says so. A move that ends at another node,
    // at another height or along with the grid is no reason for the message.
    const struct {
        const char* name;
        XoDbObjectIdArray objects;
        const wchar_t* typed;
        XoGePoint3d location;
        bool isHeld;
    } cases[] = {
        {"moved off its node", {id}, L"MOVE 0,0 3,4 ", {100, 0, 0}, true},
        {"moved to another node", {id}, L"MOVE 0,0 100,0 ", {200, 0, 0}, false},
        {"moved to the next storey", {id}, L"MOVE 0,0,0 0,0,100 ", {200, 0, 100}, false},
        {"moved down and as far to the side", {id}, L"MOVE 0,0,0 -100,0,-100 ", {100, 0, 0}, false},
        {"moved off that node", {id}, L"MOVE 0,0 3,4 ", {100, 0, 0}, true},
        {"moved with its grid", {host, id}, L"MOVE 0,0 3,4 ", {103, 4, 0}, false},
    };
    for (const auto& c : cases) {
        // Throws away earlier output, so that the message can come only from this move.
        output();
        runOn(c.objects, c.typed);
        EXPECT_EQ(output().find(L"1 object(s) stayed") != std::wstring::npos, c.isHeld) << c.name;
        EXPECT_TRUE(isAt(id, c.location)) << c.name;
        const XoGeVector3d offset = anchorOf<ZelDbNodeAnchor>(id)->offset();
        // Only x and y are compared, as the object is 100 above its node after the move to the
        // next storey.
        EXPECT_LT(std::hypot(offset.x, offset.y), 1e-9) << c.name;
    }
    output();
    // The last case left the box and its node at 103,4. A drag of 2 to the side does not reach
    // another node.
    dragGrip(id, {103, 4, 0}, {105, 4, 0});
    EXPECT_TRUE(printed(L"1 object(s) stayed")) << "dragged by its grip";
}

TEST_F(AnchorCommands, HeightIsNotTakenToAnotherGridOrOffTheGrid) {
    grid();
    const XoDbObjectId upper = grid({0, 300, 100}), id = box({50, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 100,0 ");
    // The height of 100 above the node is kept when the object changes to another node of the same
    // grid. The upper grid is itself at 100, so keeping the height there would wrongly give 200.
    const struct {
        const wchar_t* typed;
        XoGePoint3d location;
    } steps[] = {
        {L"MOVE 0,0,0 0,0,100 ", {100, 0, 100}},
        {L"ZelNodeAnchorSetNode 200,0 ", {200, 0, 100}},
        {L"ZelNodeAnchorSetNode 200,300 ", {200, 300, 100}},
        {L"MOVE 0,0,0 0,0,100 ", {200, 300, 200}},
        {L"MOVE 0,0,0 500,0,-100 ", {700, 300, 100}},
        {L"ZelNodeAnchorSetNode 200,300 ", {200, 300, 100}},
        {L"MOVE 0,0,0 0,0,100 ", {200, 300, 200}},
    };
    for (const auto& step : steps) {
        runOn({id}, step.typed);
        EXPECT_TRUE(isAt(id, step.location)) << xoToUtf8(step.typed);
    }
    // The object is 100 above its node when the grid goes. That height must not come along to the
    // first grid, or the result would be 100,0,100.
    runOn({upper}, L"ERASE ");
    runOn({id}, L"ZelNodeAnchorSetNode 100,0 ");
    EXPECT_TRUE(isAt(id, {100, 0, 0})) << "from a grid that was erased";
}

TEST_F(AnchorCommands, ObjectsStayInPlaceWhenTheirHostGoesIntoABlock) {
    const XoDbObjectId line = draw(L"LINE 0,0 100,0 \n"), nodes = grid({0, 200, 0}), corner = box({0, 500, 0});
    const XoDbObjectId onCurve = boxOn(line, 30), onNode = box({50, 150, 0}), onObject = box({50, 500, 0});
    run(L"ZelNodeAnchorAttach 51,150 100,200 ");
    runOn({onObject}, L"ZelObjectAnchorAttach 1,500 ");
    const XoGePoint3d atCurve = Anchorable(onCurve)->location();

    XoDbBlockTableRecord* record = nullptr;
    XoDbObjectId block;
    ASSERT_EQ(Zel::createBlock(L"B", database(), record, block), Volo::ErrorStatus::Ok);
    record->close();
    const auto moveHosts = [&] {
        // The hosts are shifted by -7,-9 on their way into the block. Objects that still followed
        // them would be shifted as well.
        return Zel::moveIntoBlock({line, nodes, corner}, block, XoGeMatrix3d::translation({-7, -9, 0})) ==
               Volo::ErrorStatus::Ok;
    };
    ASSERT_TRUE(askWith(moveHosts, L""));
    EXPECT_TRUE(isAt(onCurve, atCurve));
    EXPECT_TRUE(isAt(onNode, {100, 200, 0}));
    EXPECT_TRUE(isAt(onObject, {50, 500, 0}));
    // The move is taken in full, so nothing pulls the box back to the line it was on.
    runOn({onCurve}, L"MOVE 0,0 0,50 ");
    EXPECT_TRUE(isAt(onCurve, atCurve + XoGeVector3d(0, 50, 0)));
}

TEST_F(AnchorCommands, ColumnsStayUpright) {
    grid();
    auto column = std::make_unique<ZelsDbMember>();
    column->setSize(1, 2, 2);
    // A member runs along its own X axis, so an upright one has that axis along the world's Z.
    // Taking over the axes of the grid would lay it down.
    column->setAxis({50, 50, 0}, {50, 50, 30});
    const XoDbObjectId id = add(std::move(column));
    run(L"ZelNodeAnchorCopyTo 51,50 100,0 ");
    // The column is not anchored yet, so none of the 6 nodes counts as occupied.
    EXPECT_TRUE(printed(L"6 copies"));
    run(L"ZelNodeAnchorAttach 51,50 100,0 ");
    for (const XoDbObjectId member : {id, entities().back()})
        EXPECT_TRUE((Anchorable(member)->localToWorld() * XoGeVector3d::kXAxis).isEqualTo(XoGeVector3d::kZAxis));
}

TEST_F(AnchorCommands, CopyToNodesSkipsOccupiedAndCoincidentOnes) {
    const XoDbObjectId line = draw(L"LINE 0,0 100,0 \n");
    auto nodes = std::make_unique<ZelDbLayoutCurve>();
    nodes->setBaseCurve(line);
    nodes->setLayoutMode(ZelLayoutMode::Manual);
    // The nodes that the layout comes with are removed, so that only the ones added below count.
    while (nodes->nodeCount() > 0)
        nodes->removeNode(0);
    // Two of the six nodes share the place at 50, which leaves five different places.
    for (const double distance : {0, 25, 50, 75, 100, 50})
        nodes->addNode(distance);
    add(std::move(nodes));
    const XoDbObjectId source = box({50, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 0,0 ");
    runOn({source}, L"ZelAnchorSetOffset 0,20 ");

    // With No, the occupied node gets a copy too: 5 copies for the 5 places. With Yes, the node of
    // the source at 0 is left out, which makes 4. Coincident nodes get a single copy in both
    // cases.
    run(L"ZelNodeAnchorCopyTo 1,20 25,0 No ");
    EXPECT_TRUE(printed(L"5 copies"));
    run(L"U\nZelNodeAnchorCopyTo 1,20 25,0 Yes ");
    EXPECT_TRUE(printed(L"4 copies"));
    const XoDbObjectId last = entities().back();
    EXPECT_TRUE(isAt(last, {100, 20, 0})) << "the copies keep the offset";
    // Dragging the end of the line takes its last node to 0,100. The offset of 0,20 keeps its
    // direction in the world, so the copy is at 0,120.
    dragGrip(line, {100, 0, 0}, {0, 100, 0});
    EXPECT_TRUE(isAt(last, {0, 120, 0}));
}

TEST_F(AnchorCommands, EscStopsCopying) {
    grid();
    box({50, -50, 0});
    // Source and grid are given, and Esc comes in place of the answer to the question that
    // follows. No copy may have been made by then.
    session().type(L"ZelNodeAnchorCopyTo 51,-50 50,0 ");
    session().feed(Token::cancel());
    run();
    EXPECT_TRUE(printed(L"0 copies"));
}

TEST_F(AnchorCommands, ObjectsAreAttachedAndCopiedToCellsAndVolumes) {
    grid();
    grid({0, 300, 0});
    const XoDbObjectId id = box({50, -50, 0});
    // The point is 0.01 to the right of the line at x = 100, so it means the second cell, with its
    // middle at 150,50.
    run(L"ZelCellAnchorAttach 51,-50 100.01,50 ");  // the side of the shared line decides
    EXPECT_TRUE(isAt(id, {150, 50, 0}));
    // The 10 is kept free on both sides: 100 - 2 * 10 = 80. The height of the box stays 2, as a
    // cell is flat.
    runOn({id}, L"ZelCellAnchorSetScaling Yes 10 ");
    EXPECT_TRUE(sizeOf(id).isEqualTo({80, 80, 2}));
    runOn({id}, L"ZelCellAnchorSetCell 50,299.99 ");  // just outside the grid
    EXPECT_TRUE(isAt(id, {50, 350, 0}));
    // The scaled box reaches from 10 to 90, so 90,350 is on its edge. The grid has two cells and
    // the source is in one, which leaves one copy.
    run(L"ZelCellAnchorCopyTo 90,350 50,300 \n");
    EXPECT_TRUE(printed(L"1 copies"));
    EXPECT_TRUE(isAt(entities().back(), {150, 350, 0}));

    volume({0, 600, 0});
    volume({0, 900, 0});
    run(L"ZelVolumeAnchorAttach 90,350 50,600.01 ");
    EXPECT_TRUE(sizeOf(id).isEqualTo({100, 100, 30}));
    runOn({id}, L"ZelCellAnchorSetScaling Yes 5 ");
    runOn({id}, L"ZelVolumeAnchorSetVolume 150,900.01 ");
    // The margin of 5 also applies to the height, so the base is at 5 and not at 0.
    EXPECT_TRUE(isAt(id, {150, 950, 5}));
    run(L"ZelVolumeAnchorCopyTo 195,950 50,900 No ");
    // After No, the volume of the source gets a copy as well, so both volumes of this host count.
    EXPECT_TRUE(printed(L"2 copies"));
    runOn({id}, L"ZelCellAnchorSetCell \n");
    EXPECT_TRUE(printed(L"1 object(s) have another kind of anchor"));
}

// The unit is deeper than wide. In a corner, its middle is therefore nearer to the side wall than to the one behind it.
TEST_F(AnchorCommands, FurnitureStandsFlushInTheCornersOfARoom) {
    // With its back to a wall, the middle of the unit is 3 from that wall. In a corner it is only
    // 2 from the side wall.
    constexpr double kWidth = 4, kDepth = 6;
    const struct {
        XoGePoint3d start;
        double direction, length;
    } walls[] = {{{0, 0, 0}, 0, 30},
                 {{30, 0, 0}, ZelGe::quarterTurn, 20},
                 {{30, 20, 0}, ZelGe::halfTurn, 30},
                 {{0, 20, 0}, -ZelGe::quarterTurn, 20}};
    auto made = std::make_unique<ZelDbMassElem>();
    made->setSize(kWidth, kDepth, 2);
    made->setLocation({52, 53, 0});  // its back is the line from 50,50 to 54,50
    add(std::move(made));
    const auto frameOf = [](const auto& wall) {  // in a room that is turned
        // Read from right to left: turn to the wall's direction, go to its start, then turn the
        // whole room by 0.3. Along each wall, x runs along it and y points into the room.
        return XoGeMatrix3d::rotation(0.3, XoGeVector3d::kZAxis) * XoGeMatrix3d::translation(wall.start.asVector()) *
               XoGeMatrix3d::rotation(wall.direction, XoGeVector3d::kZAxis);
    };
    std::wstring outline = L"PLINE ";
    for (const auto& wall : walls)
        for (const double vertex : {0.0, 3.0, wall.length - 3})  // walls can have vertices between their ends
            outline += typed(frameOf(wall) * XoGePoint3d(vertex, 0, 0));
    const XoDbObjectId room = draw(outline + L"Close\n");
    for (const double insertion : {0.0, kWidth / 2, kWidth}) {  // along its back
        for (const auto& wall : walls) {
            SCOPED_TRACE(std::to_string(insertion) + " " + std::to_string(wall.direction));
            const XoGeMatrix3d alongWall = frameOf(wall);
            // Makes a reference whose insertion point is at the left end, the middle or the right
            // end of the back, and puts it at 0,-50, clear of the room.
            const XoDbObjectId unit = draw(xoFormat(L"ZelEntRefAdd 50,51 %g,50 0,-50 \n", 50 + insertion));
            const auto isAtWall = [&](const XoGeVector3d& place) {
                return Zel::isSameFrame(Anchorable(unit)->localToWorld(), alongWall * XoGeMatrix3d::translation(place));
            };
            XoGeVector3d place(insertion, 0, 0);
            // Picks the unit on its front, 1 from its left side, and then the wall at the place
            // where the insertion point should go.
            run(L"ZelCurveAnchorAttach " + typed({1 - insertion, kDepth - 50, 0}) +
                typed(alongWall * (XoGePoint3d() + place)));
            EXPECT_TRUE(isAtWall(place)) << "in the first corner";
            if (insertion < kWidth) {  // otherwise it would be at the corner itself, where the next wall begins
                // The unit is 4 wide, so it goes from the first corner to the second by the length
                // of the wall less 4.
                const XoGeVector3d toOtherCorner(wall.length - kWidth, 0, 0);
                runOn({unit}, L"MOVE 0,0 " + typed(XoGePoint3d() + alongWall * toOtherCorner));
                place += toOtherCorner;
                EXPECT_TRUE(isAtWall(place)) << "in the other corner";
            }
            const XoGeVector3d moved(100, 0, 0);
            runOn({room}, L"MOVE 0,0 100,0 ");
            // The move is given in the world but the place is measured along the wall, so the
            // inverse turns the vector into the wall's directions.
            EXPECT_TRUE(isAtWall(place + alongWall.inverse() * moved)) << "with the room";
            // Puts the room back, as the next unit is attached to the outline at its first
            // position.
            run(L"U ");
            runOn({unit}, L"ERASE ");
        }
    }
}

TEST_F(AnchorCommands, LabelsFarOutsideACircleStayOnItWhenTheyAreMoved) {
    const XoDbObjectId circle = draw(L"CIRCLE 0,0 150 ");
    auto made = std::make_unique<ZelDbMassElem>();
    made->setSize(300, 100, 1);
    made->setLocation({1150, 50, 0});
    add(std::move(made));
    const XoDbObjectId label = draw(L"ZelEntRefAdd 1150,0 1000,0 1000,-500 \n");
    run(L"ZelCurveAnchorAttach 1150,-500 150,0 ");
    // The circle has a radius of 150, and the targets are about 424, 900 and 700 from its centre,
    // in different directions. The label must arrive exactly at each of them and still belong to
    // the circle.
    for (const XoGePoint3d& to : {XoGePoint3d(-300, 300, 0), {20, -900, 0}, {700, 1, 0}}) {
        const XoGePoint3d from = Anchorable(label)->location();
        runOn({label}, L"MOVE " + typed(from) + typed(to));
        EXPECT_TRUE(isAt(label, to));
        EXPECT_TRUE(Anchorable(label)->isAnchored() && hostOf(label) == circle) << typed(to).c_str();
    }
}

// The multiples of a tenth are rounded in another way at each place.
TEST_F(AnchorCommands, ObjectAtACornerKeepsItsDirectionWhenTheOutlineMoves) {
    for (const wchar_t* const corner : {L"0,0", L"4.2,0", L"4.2,3.1", L"0,3.1"}) {
        const XoDbObjectId id = box({50, 50, 0});
        const XoDbObjectId outline = draw(L"RECTANG 0,0 4.2,3.1 ");
        run(xoFormat(L"ZelCurveAnchorAttach 51,50 %s ", corner));
        const XoGeMatrix3d before = Anchorable(id)->localToWorld();
        for (int i = 1; i <= 40; ++i) {
            const double x = i * 3.7, y = i * -0.9;
            // The coordinates have few digits, so %g prints them in full and the typed move equals
            // the expected translation.
            runOn({outline}, xoFormat(L"MOVE 0,0 %g,%g ", x, y).c_str());
            const XoGeMatrix3d moved = XoGeMatrix3d::translation({x, y, 0}) * before;
            EXPECT_TRUE(Zel::isSameFrame(Anchorable(id)->localToWorld(), moved)) << xoToUtf8(corner) << " " << i;
            // Each move starts from the first position again, so rounding errors do not add up
            // over the 40 rounds.
            run(L"U ");
        }
        run(L"ERASE ALL  ");
    }
}

TEST_F(AnchorCommands, ObjectsWithADistantLocationMoveFromCellToCellByTheirMiddle) {
    grid();
    box({500, 40, 0});
    // The reference is inserted at -300,-100, so its box appears at 200,-60, where it is picked on
    // its edge at 201,-60.
    run(L"ZelEntRefAdd 501,40 0,0 -300,-100 \n");  // drawn 500 to the right of its location
    const XoDbObjectId id = entities().back();
    run(L"ZelCellAnchorAttach 201,-60 50,0.01 ");
    // The location is 500 away from what is drawn, so the test follows the middle of the extents
    // instead.
    const auto middle = [&] { return Anchorable(id)->localToWorld() * Anchorable(id)->anchoredExtents().centre(); };
    const auto isInCell = [&](double x) { return std::hypot(middle().x - x, middle().y - 50) < 1e-6; };
    ASSERT_TRUE(isInCell(50)) << xoToUtf8(output());
    for (const auto& [typed, x] : {std::pair(L"MOVE 0,0 100,0 ", 150), {L"MOVE 0,0 -100,0 ", 50}, {L"U ", 150}}) {
        // Undo goes through run() because runOn() would feed a selection first.
        std::wstring_view(typed) == L"U " ? run(typed) : runOn({id}, typed);
        EXPECT_TRUE(isInCell(x)) << xoToUtf8(typed) << middle().x << "," << middle().y;
        // This is a division of integers: 150 / 100 + 1 = 2 and 50 / 100 + 1 = 1.
        EXPECT_EQ(anchorOf<ZelDbCellAnchor>(id)->hostIndex(), x / 100 + 1);
    }
}

TEST_F(AnchorCommands, ObjectsThatAreTurnedStayInTheMiddleOfTheirCell) {
    grid();
    auto made = std::make_unique<ZelDbWall>();  // its location is the middle of one end
    made->setSize(20, 2, 2);
    made->setLocation({0, -50, 0});
    const XoDbObjectId wall = add(std::move(made));
    run(L"ZelCellAnchorAttach 10,-49 50,0.01 ");
    EXPECT_TRUE(isAt(wall, {0, 50, 0}));  // it was made to fill the cell
    const XoDbObjectId follower = boxOn(wall, 10);
    // The change is made directly and not by a command, so nothing has followed it yet.
    Anchorable(wall, kWrite)->setRotation(std::numbers::pi / 2);
    run(L"REGENALL ");  // at the end of a command, objects follow
    // The wall is 100 long and its location is at one end. Standing upright around the middle of
    // the cell at 50,50, it starts at 50,0. The follower is 10 along it and 5 to its left, at
    // 45,10.
    EXPECT_TRUE(isAt(wall, {50, 0, 0}));
    EXPECT_TRUE(isAt(follower, {45, 10, 0}));
}

TEST_F(AnchorCommands, LeaderAnchorsChangeDirectionAndExtensions) {
    grid();
    const XoDbObjectId id = box({50, 50, 0});
    run(L"ZelLeaderAnchorAttach 51,50 100,0 ");
    runOn({id}, L"ZelLeaderAnchorSetDirection 270 ");
    runOn({id}, L"ZelLeaderAnchorSetExtensions 30 10 ");
    // From the node at 100,0 the leader goes 30 down and then 10 to the right.
    EXPECT_TRUE(isAt(id, {110, -30, 0}));
    session().feed(Token::select({id}));
    // Esc arrives after the first of the two lengths. The 5 must not be kept on its own.
    session().type(L"ZelLeaderAnchorSetExtensions 5 ");
    session().feed(Token::cancel());
    run();
    EXPECT_TRUE(isAt(id, {110, -30, 0}));
    run(L"ZelLeaderAnchorCopyTo 111,-30 50,0 \n");
    EXPECT_TRUE(printed(L"5 copies"));
    // The last node is at 200,100, and the copy has the same leader: 10 to the right and 30 down.
    EXPECT_TRUE(isAt(entities().back(), {210, 70, 0}));
}

TEST_F(AnchorCommands, LabelsOnLeadersCanBeMovedNearTheirNode) {
    grid();
    const XoDbObjectId id = box({50, 50, 0});
    run(L"ZelLeaderAnchorAttach 51,50 100,0 ");
    const struct {
        XoGePoint3d to, location;
        int32_t node;
    } moves[] = {{{102, 1, 0}, {102, 1, 0}, 2}, {{103, -4, 0}, {103, -4, 0}, 2}, {{199, 1, 0}, {203, -4, 0}, 3}};
    for (const auto& move : moves) {
        const XoGePoint3d from = Anchorable(id)->location();
        runOn({id}, L"MOVE " + typed(from) + typed(move.to));
        EXPECT_TRUE(isAt(id, move.location));
        EXPECT_EQ(anchorOf<ZelDbLeaderAnchor>(id)->hostIndex(), move.node);
    }
}

TEST_F(AnchorCommands, LeaderAnchorsKeepTheAxesOfTheirObjects) {
    grid();
    const XoDbObjectId id = box({50, 50, 0});
    // Tips the box on its side around its location and then turns it by 1 radian. Its base now
    // stands upright through 50,50, which is where it is picked.
    Anchorable(id, kWrite)
        ->transformBy(XoGeMatrix3d::rotation(1, {0, 0, 1}, {50, 50, 0}) *
                      XoGeMatrix3d::rotation(ZelGe::quarterTurn, {0, 1, 0}, {50, 50, 0}));
    const XoGeMatrix3d before = Anchorable(id)->localToWorld();
    run(L"ZelLeaderAnchorAttach 50,50 100,0 ");
    EXPECT_FALSE(isAt(id, {50, 50, 0}));
    EXPECT_TRUE(Zel::hasSameAxes(Anchorable(id)->localToWorld(), before));
    EXPECT_TRUE(anchorOf<ZelDbLeaderAnchor>(id)->normal().isEqualTo(before * XoGeVector3d::kZAxis));
}

TEST_F(AnchorCommands, ReleaseAsksValidatorsAndDropsUnanchoredAndLockedObjects) {
    const XoDbObjectId line = draw(L"LINE 0,0 100,0 \n");
    const XoDbObjectId refused = boxOn(line, 10), released = boxOn(line, 30), locked = boxOn(line, 50),
                       loose = box({0, 50, 0});
    lockLayerOf(locked);
    struct Validator : ZelObjectValidator {
        // Objects with any other id pass, so the command must leave out this one alone and release
        // the rest.
        bool check(const XoDbObject* object) override { return object->id() != refused; }
        void report() override { ++reports; }
        XoDbObjectId refused;
        int reports = 0;
    } validator;
    validator.refused = refused;
    zelCoreServices()->objectValidatorManager()->addValidator(L"ZelAnchorRelease", &validator);
    runOn({refused, released, locked, loose}, L"ZelAnchorRelease ");
    // The validator is a local variable, so it has to be taken out of the manager before the test
    // ends.
    zelCoreServices()->objectValidatorManager()->removeValidator(L"ZelAnchorRelease", &validator);

    // Only the loose box counts here. The refused object is reported by the validator, once.
    EXPECT_TRUE(printed(L"1 object(s) are not anchored"));
    EXPECT_EQ(validator.reports, 1);
    EXPECT_TRUE(Anchorable(refused)->isAnchored());
    EXPECT_FALSE(Anchorable(released)->isAnchored());
    run(L"U\n");
    EXPECT_TRUE(Anchorable(released)->isAnchored());
    // The box at 50 was on the locked layer, so its anchor is still there to be identified.
    run(L"ZelAnchor Identify 51,5 \n\n");
    EXPECT_TRUE(printed(L"at 50 from its start"));
}

TEST_F(AnchorCommands, OldAnchorsAreConvertedAndStillFollow) {
    // The box is 10 to the right of its host, and it must still be so after the host has moved by
    // 5.
    const XoDbObjectId host = box(), id = box({10, 0, 0});
    auto old = std::make_unique<ZelDbRelatedAnchor>();
    old->setHostObject(host);
    Anchorable(id, kWrite)->setAnchor(std::move(old));
    run(L"ZelConvertToAssocAnchor ");
    EXPECT_TRUE(printed(L"1 anchor(s) converted"));
    runOn({host}, L"MOVE 0,0 0,5 ");
    EXPECT_TRUE(anchorOf<ZelDbObjectAnchor>(id));
    EXPECT_TRUE(isAt(id, {10, 5, 0}));
}

TEST_F(AnchorCommands, HostInAnExternalReferenceIsFollowedAfterReopening) {
    const std::wstring path = session().home() + L"/host.dwg";
    box();
    ASSERT_EQ(database()->saveAs(path.c_str()), Volo::ErrorStatus::Ok);
    session().closeDocument(document());
    session().newDocument();
    run(L"XATTACH " + path + L"\n60,0\n");
    // The box in the attached file is at its origin, so it appears at 60,0 and 61,0 is on its
    // edge. The host is thus inside the external reference.
    runOn({box({0, 20, 0})}, L"ZelObjectAnchorAttach 61,0 ");
    saveAndReopen();
    const XoDbObjectIdArray ids = entities();
    // The reference was made before the box, so it comes first. Moving it takes the box along by
    // 5,5.
    runOn({ids[0]}, L"MOVE 0,0 5,5 ");
    EXPECT_TRUE(isAt(ids[1], {5, 25, 0}));
}

TEST_F(AnchorCommands, ContextMenuIsThatOfTheSharedAnchorClass) {
    grid();
    const XoDbObjectId onCurve = boxOn(draw(L"LINE 0,-50 100,-50 \n"), 10);
    const XoDbObjectId onNode = box({50, 50, 0}), inCell = box({60, 50, 0}), onLeader = box({70, 50, 0});
    run(L"ZelNodeAnchorAttach 51,50 0,0 ZelLeaderAnchorAttach 71,50 0,100 ZelCellAnchorAttach 61,50 150,0.01 ");
    EXPECT_TRUE(menuOffers({inCell}, L"Cell Anchor"));
    EXPECT_TRUE(menuOffers({onLeader}, L"Leader Anchor"));
    // Different kinds share the menu of the class they have in common. Cell and curve anchors have
    // neither the node menu nor the curve menu in common.
    EXPECT_TRUE(menuOffers({inCell, onNode, onLeader}, L"Node Anchor"));
    EXPECT_FALSE(menuOffers({inCell, onCurve}, L"Node Anchor") || menuOffers({inCell, onCurve}, L"Curve Anchor"));

    // The click is at the edge of the box, whose middle is at 10,-45. The three events are queued
    // and handled together by run().
    for (const Token& token : {Token::select({onCurve}), Token::rightClick({11.0, -45.0}), Token::menu(L"Flip X")})
        session().feed(token);
    run();
    EXPECT_TRUE(anchorOf<Curve>(onCurve)->flipX());
}

TEST_F(AnchorCommands, CellAnchorIsNotGivenAHostWithoutCells) {
    const XoDbObjectId host = grid(), id = box({50, -50, 0});
    auto nodes = std::make_unique<ZelDbLayoutCurve>();
    nodes->setBaseCurve(draw(L"LINE 0,300 100,300 \n"));
    nodes->setLayoutMode(ZelLayoutMode::Manual);
    nodes->addNode(100);
    add(std::move(nodes));
    run(L"ZelCellAnchorAttach 51,-50 50,0.01 ");
    // The command for nodes also accepts an object in a cell, but the new host would have to offer
    // cells. After the refusal the old host is kept.
    runOn({id}, L"ZelNodeAnchorSetNode 100,300 ");
    EXPECT_TRUE(printed(L"has no cells"));
    EXPECT_EQ(hostOf(id), host);
}

TEST_F(AnchorCommands, KeywordMenusRunTheCommandsOfTheirKind) {
    volume();
    const XoDbObjectId line = draw(L"LINE 0,-100 100,-100 \n"), id = box({50, -50, 0});
    const struct {
        const wchar_t* typed;
        XoRxClass* anchorClass;
    } cases[] = {
        {L"ZelNodeAnchor Attach 51,-50 100,0 \n", ZelDbNodeAnchor::desc()},
        {L"ZelLeaderAnchor Attach 51,-50 100,0 \n", ZelDbLeaderAnchor::desc()},
        {L"ZelCellAnchor Attach 51,-50 50,0.01 \n", ZelDbCellAnchor::desc()},
        {L"ZelVolumeAnchor Attach 51,-50 50,0.01 \n", ZelDbVolumeAnchor::desc()},
        {L"ZelCurveAnchor ATtach 51,-50 30,-100 \n", Curve::desc()},
    };
    for (const auto& c : cases) {
        run(c.typed);
        EXPECT_EQ(Anchorable(id)->anchorId().runtimeClass(), c.anchorClass) << xoToUtf8(c.typed);
        // Takes the anchor off and puts the box back at 50,-50, where the next case picks it.
        run(L"U\n");
    }

    const XoDbObjectId flipped = boxOn(line, 10);
    runOn({flipped}, L"ZelAnchorFlipX ");
    runOn({flipped}, L"ZelAnchorFlipY ");
    // Both flips together are half a turn around Z: x and y change their signs and z stays.
    EXPECT_TRUE((Anchorable(flipped)->localToWorld() * XoGeVector3d(1, 2, 3)).isEqualTo({-1, -2, 3}));
}

}  // namespace

// Objects on a curve while the host's commands reshape it.
#include <random>

#include "base/anchors/ErasePermission.h"
#include "base/anchors/Frames.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/data/Access.h"
#include "base/entity/EntRef.h"
#include "base/entity/Prisms.h"
#include "base/layout/LayoutCurve.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/units/DwgSetup.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "tests/blocks/anchors/AnchorsTest.h"

namespace {

// Fixture for the tests below, with builders for hosts and for boxes anchored to them. A positive
// distance counts from the start of the host and a negative one from its end, so on a line from 0
// to 100 the distance -30 means x = 70. A box on a horizontal line stands 5 above it, which is why
// the expected places have y = 5 for a line at y = 0 and y = 25 for one at y = 20.
class AnchorReactor : public AnchorsTest {
protected:
    // Runs from x = 0 to x = 100, so a positive distance along it equals x until a command moves
    // its start.
    XoDbObjectId line(double y = 0) {
        return add(std::make_unique<XoDbLine>(XoGePoint3d(0, y, 0), XoGePoint3d(100, y, 0)));
    }
    // Unlike a box on a curve, this one has no distance along its host. It keeps the location
    // given here, and later follows the motions of the host.
    XoDbObjectId boxOnObject(XoDbObjectId host, const XoGePoint3d& location) {
        auto anchor = std::make_unique<ZelDbObjectAnchor>();
        anchor->setHostObject(host);
        const XoDbObjectId id = box(location);
        EXPECT_EQ(Anchorable(id, kWrite)->setAnchor(std::move(anchor)), Volo::ErrorStatus::Ok);
        return id;
    }
    // Moves the entities into a new block and returns a reference to it.
    XoDbObjectId blockOf(const XoDbObjectIdArray& ids, const XoGePoint3d& position) {
        XoDbBlockTableRecord* record = nullptr;
        XoDbObjectId block;
        EXPECT_EQ(Zel::createBlock(L"Group", database(), record, block), Volo::ErrorStatus::Ok);
        // The new record comes back open and has to be closed by hand before the next call works
        // on the same block.
        record->close();
        EXPECT_EQ(Zel::moveIntoBlock(ids, block, XoGeMatrix3d()), Volo::ErrorStatus::Ok);
        return add(std::make_unique<XoDbBlockReference>(position, block));
    }
    // The edges measure 100 down, 60 to the right and 100 up, and closing adds 60 along the top
    // from 60,100 back to 0,100. Without a bulge the length is 260 when open and 320 when closed,
    // and the corners lie at 0, 100, 160 and 260.
    XoDbObjectId polyline(const XoGePoint3d& origin, bool isClosed, double bulge = 0) {  // shaped like a U
        auto made = std::make_unique<XoDbPolyline>();
        for (const XoGeVector2d& corner : {XoGeVector2d(0, 100), {0, 0}, {60, 0}, {60, 100}}) {
            const int index = made->vertexCount();
            // The bulge belongs to the edge that starts at its vertex, so index 1 curves the
            // bottom edge from 0,0 to 60,0 and leaves the others straight.
            made->insertVertex(index, origin.convert2d() + corner, index == 1 ? bulge : 0);
        }
        made->setClosed(isClosed);
        return add(std::move(made));
    }
};

// The line grows to 110 at its start, so the box at x = 30 is now 40 from it, while the one at x =
// 70 is still 30 from the end. The distances must change for the places to stay.
TEST_F(AnchorReactor, GripStretchKeepsObjectsInPlaceAndErasesThoseThatFallOff) {
    const XoDbObjectId host = line(), a = boxOn(host, 30), b = boxOn(host, -30);
    dragGrip(host, {0, 0, 0}, {-10, 0, 0});
    EXPECT_NEAR(distanceOf(a), 40, 1e-9);
    EXPECT_NEAR(distanceOf(b), -30, 1e-9);
    EXPECT_TRUE(isAt(a, {30, 5, 0}));
    EXPECT_TRUE(isAt(b, {70, 5, 0}));

    // The end passes the box at x = 70, which has no curve under it any more. The one at x = 30 is
    // still on the line from -10 to 60.
    dragGrip(host, {100, 0, 0}, {60, 0, 0});
    EXPECT_TRUE(b.isErased());
    EXPECT_TRUE(isAt(a, {30, 5, 0}));
    run(L"U\n");
    EXPECT_TRUE(isAt(b, {70, 5, 0}));

    // After the undo the line runs from -10 to 100, which puts its middle at x = 45.
    dragGrip(host, {45, 0, 0}, {45, 20, 0});  // the middle grip moves the line
    EXPECT_TRUE(isAt(a, {30, 25, 0}));
}

// The window catches the start of the line and the box at x = 10. That box is moved by the command
// itself and also has a host that changes, yet it must go from 10 to 0 and no further.
TEST_F(AnchorReactor, StretchMovesSelectedObjectsOnceAndLeavesTheOthers) {
    const XoDbObjectId host = line(), inside = boxOn(host, 10), outside = boxOn(host, 50);
    run(L"STRETCH C -5,-5 20,20 \n0,0 -10,0 ");
    EXPECT_TRUE(isAt(inside, {0, 5, 0}));
    EXPECT_TRUE(isAt(outside, {50, 5, 0}));
}

// The outline gets longer at the top. What is on its walls stays there, and what is on the upper one goes along. It
// makes no difference whether a window has only touched the objects or the outline is open. What stands at a corner
// stays at it.
TEST_F(AnchorReactor, StretchKeepsObjectsOnTheirEdgesOfAnOutline) {
    for (const bool isClosed : {true, false}) {
        const XoDbObjectId outline = polyline({0, 0, 0}, isClosed);  // from 0,100 down, to the right, up and back
        // Pairs of a distance and the motion expected from the first stretch. 1 and 50 are on the
        // left wall, 130 on the bottom and 220 on the right wall, while 100 and 160 are the lower
        // corners.
        std::vector<std::pair<double, XoGeVector3d>> cases = {{1, {}},   {50, {}},  {100, {}},
                                                              {130, {}}, {160, {}}, {220, {}}};
        // The upper edge exists only on the closed outline. 260 and 320 are its two ends, 290 is
        // its middle, and 0 is the same point as 320.
        if (isClosed)
            for (const double onUpperEdge : {0, 260, 290, 320})
                cases.push_back({onUpperEdge, {0, 40, 0}});
        XoDbObjectIdArray boxes;
        std::vector<XoGePoint3d> places;
        for (const auto& [distance, moved] : cases) {
            boxes.append(boxOn(outline, distance));
            places.push_back(Anchorable(boxes.back())->location());
        }
        // The two vertices at y = 100 go up by 40. The first box is at y = 99, just below the
        // window, and belongs to the wall, so it must stay although it is only 1 away from the
        // moving corner.
        run(L"STRETCH C -9,99.5 70,101 \n0,0 0,40 ");
        for (size_t i = 0; i < places.size(); ++i)
            EXPECT_TRUE(isAt(boxes[i], places[i] + cases[i].second)) << isClosed << i;
        run(L"U\nSTRETCH C -9,-9 70,101 \n0,0 5,0 ");  // the whole outline
        for (size_t i = 0; i < places.size(); ++i)
            EXPECT_TRUE(isAt(boxes[i], places[i] + XoGeVector3d(5, 0, 0))) << isClosed << i;
        // The upper vertices drop from y = 100 to 55, below the first box at y = 99. On the open
        // outline it is then beyond the end and gets erased, while the closed one has no end to
        // fall off.
        run(L"U\nSTRETCH C -9,99.5 70,101 \n0,0 0,-45 ");
        EXPECT_EQ(boxes[0].isErased(), !isClosed) << "it was near the end that is now lower";
        run(L"ERASE ALL \n");
    }
}

// Distance 150 is the point 50,0 on the bottom edge. The cut at x = 30 leaves it on the right
// part, which is the new object, so the box has to change its host without moving.
TEST_F(AnchorReactor, DivideAnchorsObjectsToTheNewPiece) {
    const XoDbObjectId outline = polyline({0, 0, 0}, true), box = boxOn(outline, 150);
    const XoGePoint3d place = Anchorable(box)->location();
    runOn({outline}, L"ZelLineworkDivide 30,-9 30,200 ");
    EXPECT_TRUE(isAt(box, place));
    EXPECT_FALSE(hostOf(box).isNull());
    EXPECT_NE(hostOf(box), outline);
}

// The box starts at 30,0 on the bottom edge, and the motion takes it far past the corner at 60,0.
// It must keep the place the user gave it and lose its anchor, and the message must say so instead
// of claiming that an anchor held it.
TEST_F(AnchorReactor, ObjectsThatAreMovedBeyondACornerAreReleasedThere) {
    const XoDbObjectId box = boxOn(polyline({0, 0, 0}, true), 130);
    const XoGePoint3d place = Anchorable(box)->location();
    runOn({box}, L"MOVE 0,0 200,-90 ");
    EXPECT_TRUE(isAt(box, place + XoGeVector3d(200, -90, 0)));
    const std::wstring text = output();
    EXPECT_NE(text.find(L"1 object(s) were released"), std::wstring::npos);
    EXPECT_EQ(text.find(L"stayed where their anchors hold them"), std::wstring::npos);
    EXPECT_TRUE((Anchorable(box)->localToWorld() * XoGeVector3d::kXAxis).isEqualTo(XoGeVector3d::kXAxis));
}

// The line from 0 to 100 loses 40 to 60. The box at 80 is then 80 - 60 = 20 from the start of the
// new piece, while the one at -10 keeps its distance, since the piece has the old end.
TEST_F(AnchorReactor, BreakAnchorsObjectsToTheNewPiece) {
    const XoDbObjectId host = line(), a = boxOn(host, 20), b = boxOn(host, 50), c = boxOn(host, 80),
                       e = boxOn(host, -10);
    const XoDbObjectId piece = draw(L"BREAK 40,0 60,0 ");
    // This line fills the gap exactly, right where the erased box stood. It comes from another
    // command, so it must not count as a piece of the host.
    run(L"LINE 40,0 60,0 \n");
    EXPECT_EQ(hostOf(a), host);
    EXPECT_TRUE(b.isErased()) << "a later line brings nothing back";
    EXPECT_EQ(hostOf(c), piece);
    EXPECT_NEAR(distanceOf(c), 20, 1e-9);
    EXPECT_NEAR(distanceOf(e), -10, 1e-9);
    // Moving the piece alone shows that both boxes really follow it and not the host they were
    // placed on.
    runOn({piece}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(c, {80, 15, 0}));
    EXPECT_TRUE(isAt(e, {90, 15, 0}));
}

// A command may add the new piece before or after it shortens the old line, and may shorten it in
// several steps. What becomes of the boxes can therefore be decided only once the whole command is
// known: at the first change to 45 the box at 80 has no curve under it if the piece is not there
// yet.
TEST_F(AnchorReactor, PieceCanBeAppendedFirstOrAfterSeveralChanges) {
    const auto endAt = [](XoDbObjectId id, double x) { XoDbOpened<XoDbLine>(id, kWrite)->setEndPoint({x, 0, 0}); };
    for (const bool appendsFirst : {true, false}) {
        const XoDbObjectId host = line(), b = boxOn(host, 50), c = boxOn(host, 80);
        XoDbObjectId piece;
        const auto appendPiece = [&] {
            piece = add(std::make_unique<XoDbLine>(XoGePoint3d(60, 0, 0), XoGePoint3d(100, 0, 0)));
        };
        // The lines of the first pass stay in the drawing, so in the second pass an older piece
        // lies at the same place from 60 to 100. The box has to pick the piece that was added by
        // this command.
        xoedCommandRunner().runAs(L"BREAK", L"BREAK", [&] {
            if (appendsFirst)
                appendPiece();
            endAt(host, 45);
            endAt(host, 40);
            if (!appendsFirst)
                appendPiece();
        });
        EXPECT_TRUE(b.isErased()) << appendsFirst;
        EXPECT_TRUE(isAt(c, {80, 5, 0})) << appendsFirst;
        EXPECT_EQ(hostOf(c), piece) << appendsFirst;
    }
}

// The cutting lines at x = 40 and x = 60 cross both parallel lines. The first run cuts off the
// start of the lower line and takes that back, then does the same with its middle, so in the end
// no box may have moved, vanished or changed its host.
TEST_F(AnchorReactor, TrimUndoTakesBackTheWholeCutAndParallelLinesStayApart) {
    const XoDbObjectId lower = line(), upper = line(20);
    const XoDbObjectId first = boxOn(lower, 10), middle = boxOn(lower, 50), last = boxOn(lower, -20);
    boxOn(upper, 80);
    run(L"LINE 40,-10 40,30 \nLINE 60,-10 60,30 \n");
    const std::wstring trim = L"TRIM 40,28 60,28 \n";

    run(trim + L"30,0 Undo 55,0 Undo \n");
    EXPECT_TRUE(isAt(first, {10, 5, 0}));
    EXPECT_TRUE(isAt(middle, {50, 5, 0}));
    EXPECT_NEAR(distanceOf(middle), 50, 1e-9);
    EXPECT_EQ(hostOf(last), lower);

    // The box at x = 80 loses the part from 60 to 100 under it. In the same command the upper line
    // gets a new piece over just that range, 20 higher, and the box must be erased rather than
    // jump to it.
    run(trim + L"55,20 70,0 55,20 \n");  // the upper line's piece lies beside the end that the lower one loses
    EXPECT_TRUE(last.isErased());
    run(L"U\n");
    EXPECT_TRUE(isAt(last, {80, 5, 0}));
}

// The start moves from 0 to 10, so the distance drops from 30 to 20 while the place stays.
TEST_F(AnchorReactor, TrimmingTheStartShortensTheDistanceEvenWithAZoomInBetween) {
    const XoDbObjectId id = boxOn(line(), 30);
    run(L"LINE 10,-10 10,30 \n");
    // The apostrophe runs the zoom inside the trim, so one command starts and ends while another
    // is still open. That end must not be taken for the end of the trim.
    for (const wchar_t* zoom : {L"", L"'ZOOM E\n"}) {
        run(std::wstring(L"TRIM 10,28 \n5,0 ") + zoom + L"\n");
        EXPECT_TRUE(isAt(id, {30, 5, 0}));
        EXPECT_NEAR(distanceOf(id), 20, 1e-9);
        run(L"U\n");
        EXPECT_NEAR(distanceOf(id), 30, 1e-9);
    }
}

// The boxes are at x = 60 and x = 90, and what these commands remove lies at x = 40 or less, so
// none may move. Trim, divide and subtract reach only the lower line, while crop and obscure also
// reach the upper one at y = 20. The dividing line is drawn in both directions, as the outcome
// must not depend on that.
TEST_F(AnchorReactor, LineworkCommandsKeepObjectsInPlace) {
    for (const wchar_t* typed : {L"ZelLineworkTrim 40,-9 40,9 10,0 ", L"ZelLineworkDivide 40,-9 40,9 ",
                                 L"ZelLineworkDivide 40,9 40,-9 ", L"ZelLineworkSubtract \n35,-1 40,1 ",
                                 L"ZelLineworkCrop \n40,-1 110,30 ", L"ZelLineworkObscure \n40,-1 70,30 "}) {
        const XoDbObjectId lower = line(), upper = line(20);
        const XoDbObjectIdArray boxes{boxOn(lower, 60), boxOn(lower, -10), boxOn(upper, 60), boxOn(upper, -10)};
        runOn({lower, upper}, typed);
        EXPECT_TRUE(isAt(boxes[0], {60, 5, 0})) << typed;
        EXPECT_TRUE(isAt(boxes[1], {90, 5, 0})) << typed;
        EXPECT_TRUE(isAt(boxes[2], {60, 25, 0})) << typed;
        EXPECT_TRUE(isAt(boxes[3], {90, 25, 0})) << typed;
        run(L"ERASE ALL \n");
    }
}

// The break removes 0 to 60, which moves the start of the line but is no motion of the line as a
// whole, so the object stays at 80,20. The quarter turn about the origin then takes it to -20,80.
TEST_F(AnchorReactor, ObjectsThatAreAnchoredToALineFollowItsMotionsButNotItsCuts) {
    const XoDbObjectId host = line(), object = boxOnObject(host, {80, 20, 0});
    run(L"BREAK 10,0 First 0,0 60,0 ");
    EXPECT_TRUE(isAt(object, {80, 20, 0}));
    runOn({host}, L"ROTATE 0,0 90 ");
    EXPECT_TRUE(isAt(object, {-20, 80, 0}));
    // Here the object is turned by the command and its host is too. Half a turn takes -20,80 to
    // 20,-80, and a second one on top would bring it back to where it was.
    runOn({host, object}, L"ROTATE 0,0 180 ");
    EXPECT_TRUE(isAt(object, {20, -80, 0}));
    runOn({host}, L"MIRROR 0,0 0,1 Yes ");
    EXPECT_TRUE(isAt(object, {-20, -80, 0}));
    runOn({host}, L"MOVE 0,0 0,100 ");
    EXPECT_TRUE(isAt(object, {-20, 20, 0}));
}

// What follows a cut line is changed by that command too.
TEST_F(AnchorReactor, ObjectsFollowInTheCommandAfterACut) {
    // A chain: the box follows the line and the object follows the box. The cut leaves both in
    // place, and the next move of the box by 10 has to reach the object.
    const XoDbObjectId host = line(), onLine = boxOn(host, 80), object = boxOnObject(onLine, {80, 30, 0});
    run(L"BREAK 10,0 First 0,0 60,0 ");
    runOn({onLine}, L"MOVE 0,0 10,0 ");
    EXPECT_TRUE(isAt(onLine, {90, 5, 0}));
    EXPECT_TRUE(isAt(object, {90, 30, 0}));
}

// The hidden parts are lines and arcs.
TEST_F(AnchorReactor, ObscuredPartsOfClosedLineworkKeepTheirObjects) {
    const XoDbObjectId hosts[] = {polyline({0, 0, 0}, true),
                                  add(std::make_unique<XoDbCircle>(XoGePoint3d(30, 50, 0), XoGeVector3d::kZAxis, 30))};
    for (const XoDbObjectId host : hosts) {
        const XoDbObjectId hidden = boxOn(host, 10), shown = boxOn(host, -40);
        const XoGePoint3d places[] = {Anchorable(hidden)->location(), Anchorable(shown)->location()};
        // The window hides what lies above y = 45. Distance 10 is at 0,90 on the outline and near
        // y = 60 on the circle, so that box passes to a hidden part, which is a separate object.
        runOn({host}, L"ZelLineworkObscure \n-40,45 200,200 ");
        EXPECT_TRUE(isAt(hidden, places[0]) && hostOf(hidden) != host);
        EXPECT_TRUE(isAt(shown, places[1]));
        run(L"U\n");
        EXPECT_EQ(hostOf(hidden), host);
    }
}

// Each piece is closed by new edges, which don't lie on the former shape.
TEST_F(AnchorReactor, ObjectsOnAClosedShapeStayOnThePiecesThatAreLeft) {
    const XoDbObjectId rectangle = polyline({0, 0, 0}, true),
                       circle = add(std::make_unique<XoDbCircle>(XoGePoint3d(30, 50, 0), XoGeVector3d::kZAxis, 30));
    // Distances along each host, chosen by where they land. On the outline 50 is at 0,50, 200 at
    // 60,40 and 130 at 30,0. On the circle of radius 30, 94 is about half a turn and ends near
    // 0,50, 1 is near 60,51, and 47 is a quarter turn at the top, near 30,80.
    const struct {
        XoDbObjectId host;
        double left, right, cutOff;
    } cases[] = {{rectangle, 50, 200, 130}, {circle, 94, 1, 47}};
    for (const auto& [host, left, right, cutOff] : cases) {
        const XoDbObjectIdArray boxes{boxOn(host, left), boxOn(host, right)};
        const XoDbObjectId between = boxOn(host, cutOff);
        const XoGePoint3d places[] = {Anchorable(boxes[0])->location(), Anchorable(boxes[1])->location(),
                                      Anchorable(between)->location()};
        // The strip from x = 20 to 40 splits the shape in two. The boxes left and right of it end
        // up on different hosts, and the one at x = 30 has lost its edge: it is released where it
        // stands, not erased.
        runOn({host}, L"ZelLineworkSubtract \n20,-50 40,200 ");
        EXPECT_TRUE(isAt(boxes[0], places[0]) && isAt(boxes[1], places[1]));
        EXPECT_NE(hostOf(boxes[0]), hostOf(boxes[1]));
        EXPECT_TRUE(isAt(between, places[2]) && !Anchorable(between)->isAnchored());
        EXPECT_TRUE(said(L"1 object(s) were released"));
    }
}

// The start goes from 0 to -20 and the end from 100 to 150. The box at x = 30 is then 50 from the
// start, and the one at x = 70 is 80 from the end.
TEST_F(AnchorReactor, ExtendKeepsObjectsInPlace) {
    const XoDbObjectId host = line(), fromStart = boxOn(host, 30), fromEnd = boxOn(host, -30);
    run(L"LINE -20,-10 -20,30 \nLINE 150,-10 150,30 \nEXTEND -20,28 150,28 \n5,0 95,0 \n");
    EXPECT_NEAR(distanceOf(fromStart), 50, 1e-9);
    EXPECT_NEAR(distanceOf(fromEnd), -80, 1e-9);
    EXPECT_TRUE(isAt(fromEnd, {70, 5, 0}));
}

// The box at x = 50 is on the removed part, but its layer is locked, so it has to stay. The lock
// doesn't keep the other one, at x = 80, from being anchored to the new piece.
TEST_F(AnchorReactor, ObjectsThatMustNotBeErasedStayInPlace) {
    struct Never : ZelDbErasePermission {
        bool mayErase(const ZelDbAnchorableEntity&) const override { return false; }
    } never;
    const XoDbObjectId host = line(), locked = boxOn(host, -50), lockedOnPiece = boxOn(host, 80);
    lockLayerOf(locked);
    lockLayerOf(lockedOnPiece);
    const XoDbObjectId piece = draw(L"BREAK 40,0 60,0 ");
    EXPECT_TRUE(isAt(locked, {50, 5, 0}));
    EXPECT_EQ(hostOf(lockedOnPiece), piece);

    // The host now ends at x = 40, so -5 means x = 35, which the next break removes.
    const XoDbObjectId guarded = boxOn(host, -5);
    ZelDbMassElem::desc()->addExtension(ZelDbErasePermission::desc(), &never);
    run(L"BREAK 20,0 40,0 ");
    // The class was given the address of a local object, so the extension has to go before the
    // test returns. There is no ASSERT in between that could leave early.
    ZelDbMassElem::desc()->removeExtension(ZelDbErasePermission::desc());
    EXPECT_TRUE(isAt(guarded, {35, 5, 0}));
}

// The fixed seed makes a failing round repeatable. Each round cuts a random part out of a curve,
// compares the erased boxes with those whose distance lies in that part, and then checks that undo
// restores them.
TEST_F(AnchorReactor, RandomBreaksEraseExactlyTheObjectsOnTheRemovedPart) {
    std::mt19937 random(7);
    for (int round = 0; round < 16; ++round) {
        // Rounds 4 to 7 and 12 to 15 are far from the origin, where coordinates have fewer digits
        // left for fractions. The step of 1000 in y keeps the curves of different rounds apart.
        const XoGePoint3d origin = XoGePoint3d(round % 8 < 4 ? 0 : 1e7, 1000.0 * round, 0);
        const XoDbObjectId host =
            round % 4 == 0   ? add(std::make_unique<XoDbLine>(origin, origin + XoGeVector3d(170, 90, 0)))
            : round % 4 == 1 ? add(std::make_unique<XoDbArc>(origin, XoGeVector3d::kZAxis, 60, 0.3, 5))
                             : polyline(origin, round % 4 == 3);
        const ZelHostCurve curve = *ZelHostCurve::of(host);
        // The margin of 1 keeps cuts and boxes away from the ends of the curve.
        std::uniform_real_distribution<double> along(1, curve.length() - 1);
        const double one = along(random), other = along(random);
        const double from = std::min(one, other), to = std::max(one, other);

        struct Placed {
            XoDbObjectId id;
            XoGeMatrix3d frame;
            bool isOnRemovedPart;
        };
        std::vector<Placed> boxes;
        for (int i = 0; i < 8; ++i) {
            const double distance = along(random);
            // Every second box is placed at the same kind of distance but counted from the end, so
            // both signs are tested against one range.
            const XoDbObjectId id = boxOn(host, i % 2 == 0 ? distance : distance - curve.length());
            boxes.push_back({id, Anchorable(id)->localToWorld(), distance > from && distance < to});
        }
        // The curve is picked near its start, and the option then asks for both break points, so
        // the pick itself isn't taken as the first of them.
        run(L"BREAK " + typed(curve.pointAt(0.5)) + L"First " + typed(curve.pointAt(from)) + typed(curve.pointAt(to)));
        for (const Placed& placed : boxes) {
            ASSERT_EQ(placed.id.isErased(), placed.isOnRemovedPart) << "round " << round;
            // An erased box passes before its place is asked for.
            EXPECT_TRUE(placed.isOnRemovedPart || isAt(placed.id, Zel::originOf(placed.frame))) << "round " << round;
        }
        run(L"U\n");
        // Undo has to bring back the whole frame, so this compares rotations as well as places.
        for (const Placed& placed : boxes)
            EXPECT_TRUE(Zel::isSameFrame(Anchorable(placed.id)->localToWorld(), placed.frame)) << "round " << round;
    }
}

// Exploding turns the host into its first edge under the same id, and the other edges become new
// objects. The boxes must spread over these pieces and return to the one polyline on undo.
TEST_F(AnchorReactor, ExplodedPolylinesHandTheirObjectsToThePieces) {
    for (const XoGePoint3d& origin : {XoGePoint3d(), XoGePoint3d(1e7, -1e7, 0)})
        for (const bool isClosed : {false, true}) {
            const XoDbObjectId host = polyline(origin, isClosed, 0.4);
            XoDbOpened<XoDbPolyline>(host, kWrite)->makeExtensionDictionary();  // the pieces get copies of its data
            // The bulge makes the bottom edge an arc about 66 long, so 30 is on the first edge,
            // 130 on the arc and 200 on the right wall. -20 is on the right wall too when the
            // outline is open, and on the closing edge when it is closed.
            const XoDbObjectIdArray boxes{boxOn(host, 30), boxOn(host, 130), boxOn(host, 200), boxOn(host, -20)};
            const XoDbObjectId carried = boxOnObject(host, origin);
            std::vector<XoGePoint3d> places;
            for (const XoDbObjectId id : boxes)
                places.push_back(Anchorable(id)->location());
            runOn({host}, L"EXPLODE ");
            EXPECT_EQ(host.runtimeClass(), XoDbLine::desc());
            EXPECT_EQ(hostOf(boxes[0]), host);
            for (size_t i = 0; i < boxes.size(); ++i) {
                ASSERT_TRUE(isAt(boxes[i], places[i])) << i;
                // Staying in place doesn't prove that a box has a proper host, so the piece is
                // moved to see whether the box goes along.
                runOn({hostOf(boxes[i])}, L"MOVE 0,0 0,9 ");
                EXPECT_TRUE(isAt(boxes[i], places[i] + XoGeVector3d(0, 9, 0))) << i;
                run(L"U\n");
            }
            EXPECT_TRUE(isAt(carried, origin));
            run(L"U\n");
            EXPECT_EQ(hostOf(boxes[1]), host);
            EXPECT_EQ(host.runtimeClass(), XoDbPolyline::desc());
            run(L"ERASE ALL \n");
        }
}

TEST_F(AnchorReactor, ObjectsOnTheNodesOfALayoutCurveStayWhenItsBaseIsCut) {
    // All four cuts are made at the left wall. Break, subtract and trim remove y = 60 to 70, which
    // are the distances 30 to 40.
    const struct {
        std::wstring typed;
        bool isReported;  // unless the user says what remains
    } cuts[] = {{L"EXPLODE 0,70  ", true},
                {L"BREAK 0,70 0,60 ", true},
                {L"ZelLineworkSubtract 0,70   -5,60 5,70 ", false},
                {L"LINE -9,60 9,60 \nLINE -9,70 9,70 \nTRIM -9,60 -9,70  0,65 \n", false}};
    for (const auto& [cut, isReported] : cuts)
        for (const ZelLayoutMode mode : {ZelLayoutMode::Manual, ZelLayoutMode::Repeat, ZelLayoutMode::SpaceEvenly}) {
            SCOPED_TRACE(xoToUtf8(cut) + std::to_string(static_cast<int>(mode)));
            const XoDbObjectId base = polyline({}, true);
            auto made = std::make_unique<ZelDbLayoutCurve>();
            ASSERT_EQ(made->setBaseCurve(base), Volo::ErrorStatus::Ok);
            made->setSpacing(64);
            // The node count is set while the nodes are spaced evenly, and only then does the mode
            // under test take over. Five nodes on the closed outline of 320 are 64 apart, at 0,
            // 64, 128 and so on, so none is on the part from 30 to 40.
            made->setLayoutMode(ZelLayoutMode::SpaceEvenly);
            made->setNodeCount(5);
            made->setLayoutMode(mode);
            const XoDbObjectId layout = add(std::move(made));
            XoArray<int32_t> nodes;
            XoDbOpened<ZelDbLayoutCurve>(layout)->nodes(nodes);
            ASSERT_GE(nodes.length(), 5);
            XoDbObjectIdArray boxes;
            std::vector<XoGePoint3d> places;
            for (const int32_t node : nodes) {
                auto anchor = std::make_unique<ZelDbNodeAnchor>();
                ASSERT_EQ(anchor->setHostId(layout), Volo::ErrorStatus::Ok);
                ASSERT_EQ(anchor->setHostIndex(node), Volo::ErrorStatus::Ok);
                boxes.append(box());
                ASSERT_EQ(Anchorable(boxes.back(), kWrite)->setAnchor(std::move(anchor)), Volo::ErrorStatus::Ok);
                places.push_back(Anchorable(boxes.back())->location());
            }
            // Counts the boxes that are not at their first place plus the given motion, or that
            // are turned.
            const auto countMoved = [&](const XoGeVector3d& by = {}) {
                int count = 0;
                for (size_t i = 0; i < boxes.size(); ++i)
                    count += !isAt(boxes[i], places[i] + by) || std::abs(Anchorable(boxes[i])->rotation()) > 1e-9;
                return count;
            };
            run(cut);
            EXPECT_EQ(countMoved(), 0);
            EXPECT_EQ(said(L"1 object(s) now follow only the first piece"), isReported) << xoToUtf8(output());
            runOn({base}, L"MOVE 0,0 0,9 ");
            EXPECT_LT(countMoved({0, 9, 0}), boxes.length()) << "those on the first piece still follow it";
            // A box that stayed is missed by the first count and found by the second, and one that
            // moved by 9 the other way round. Each adds one to the sum, but a box at a third place
            // would add two and make it too large.
            EXPECT_EQ(countMoved() + countMoved({0, 9, 0}), boxes.length());
            // Takes back the move and then the cut. With the base whole again, moving it has to
            // carry all the boxes.
            run(L"U\nU\n");
            runOn({base}, L"MOVE 0,0 0,9 ");
            EXPECT_EQ(countMoved({0, 9, 0}), 0);
            run(L"ERASE ALL \n");
        }
}

// Both ends are trimmed, which leaves 20 to 70 and the node at x = 60. If the nodes at 10 and 90
// had merely become invalid, they would fit again on the line from 20 to 500, at x = 30 and x =
// 110.
TEST_F(AnchorReactor, NodesThatWereCutOffDoNotReturnElsewhereOnALongerBase) {
    const XoDbObjectId base = line();
    auto made = std::make_unique<ZelDbLayoutCurve>();
    ASSERT_EQ(made->setBaseCurve(base), Volo::ErrorStatus::Ok);
    for (const double distance : {10, 60, 90})
        made->addNode(distance);
    const XoDbObjectId layout = add(std::move(made));
    run(L"LINE 20,-10 20,30 \nLINE 70,-10 70,30 \nTRIM 20,28 70,28 \n5,0 95,0 \n");
    XoDbOpened<XoDbLine>(base, kWrite)->setEndPoint({500, 0, 0});
    const XoDbOpened<ZelDbLayoutCurve> curve(layout);
    XoArray<int32_t> nodes;
    curve->nodes(nodes);
    ASSERT_EQ(nodes.length(), 1);
    XoGePoint3d place;
    EXPECT_EQ(curve->nodePoint(nodes[0], place), Volo::ErrorStatus::Ok);
    EXPECT_TRUE(place.isEqualTo({60, 0, 0}));
}

TEST_F(AnchorReactor, NodesStayWhenThePolygonOnWhichTheyLieIsCut) {
    for (const wchar_t* cut : {L"ZelPolygonOpTrim 90,-9 90,99 100,30 ", L"ZelLineworkSubtract \n90,-9 110,30 "}) {
        run(L"ZelPolygonAdd 0,0 100,0 100,60 0,60  ");
        const XoDbObjectId polygon = entities().back();
        auto made = std::make_unique<ZelDbLayoutCurve>();
        ASSERT_EQ(made->setBaseCurve(polygon), Volo::ErrorStatus::Ok);
        made->setLayoutMode(ZelLayoutMode::SpaceEvenly);
        // The outline measures 320, so the nodes are 64 apart, and the third is at 128, the point
        // 100,28. Both cuts remove it: the one takes all beyond x = 90, the other what is there up
        // to y = 30.
        made->setNodeCount(5);  // the third one is cut off
        const XoDbObjectId layout = add(std::move(made));
        const auto remainingNodes = [&] {
            std::vector<XoGePoint3d> points;
            // The nodes are asked for by number, so the remaining ones must keep their numbers
            // when the third is gone.
            for (const int32_t node : {1, 2, 4, 5})
                EXPECT_EQ(XoDbOpened<ZelDbLayoutCurve>(layout)->nodePoint(node, points.emplace_back()),
                          Volo::ErrorStatus::Ok);
            return points;
        };
        const std::vector<XoGePoint3d> before = remainingNodes();
        runOn({polygon}, cut);
        const std::vector<XoGePoint3d> after = remainingNodes();
        // Even spacing would shift the nodes on the new outline. After the trim it measures 300,
        // which would put them 60 apart instead of 64.
        EXPECT_EQ(XoDbOpened<ZelDbLayoutCurve>(layout)->layoutMode(), ZelLayoutMode::Manual) << cut;
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_TRUE(after[i].isEqualTo(before[i])) << cut << ' ' << i;
        run(L"ERASE ALL \n");
    }
}

// A grid clipped by the curve and a reference to it each depend on the curve as a whole and can
// follow just one piece, so they are the two in the message. The box is not counted, as it finds
// the piece under it.
TEST_F(AnchorReactor, CutsReportWhatFollowsOnlyTheFirstPieceAfterwards) {
    const auto clippedGrid = [](XoDbObjectId boundary) -> std::unique_ptr<XoDbEntity> {
        auto grid = std::make_unique<ZelDbLayoutGrid2d>();
        EXPECT_EQ(grid->setClipBoundary(boundary), Volo::ErrorStatus::Ok);
        grid->setLocation({10, 10, 0});
        return grid;
    };
    const auto reference = [](XoDbObjectId source) -> std::unique_ptr<XoDbEntity> {
        auto made = std::make_unique<ZelDbEntRef>(source);
        made->setInsertionPoint({300, 0, 0});
        return made;
    };
    for (const std::wstring cut : {L"EXPLODE 0,70  ", L"BREAK 0,70 0,60 ", L"ZelLineworkDivide 0,70  -9,50 90,50 ",
                                   L"ZelLineworkObscure 0,70   -9,-9 90,50 "}) {
        const XoDbObjectId curve = polyline({}, true);
        boxOn(curve, 30);
        add(clippedGrid(curve));
        add(reference(curve));
        output();
        run(cut);
        EXPECT_TRUE(said(L"2 object(s) now follow only the first piece")) << xoToUtf8(output());
        run(L"ERASE ALL \n");
        boxOn(polyline({}, true), 30);
        run(cut);
        EXPECT_FALSE(said(L"now follow")) << "objects on the curve follow the piece on which they are";
        run(L"ERASE ALL \n");
    }
}

// The box a slides along the line and also takes a new offset from it, 6 instead of 5, which the
// later places show. The object b hangs on a, so it gets the same motion through its anchor.
TEST_F(AnchorReactor, MovedObjectsUpdateTheirAnchorsAndMoveOnlyOnce) {
    const XoDbObjectId host = line(), a = boxOn(host, 30), b = box({30, 20, 0});
    runOn({b}, L"ZelObjectAnchorAttach 31,5 ");

    runOn({a}, L"MOVE 0,0 10,1 ");
    EXPECT_NEAR(distanceOf(a), 40, 1e-9);
    EXPECT_TRUE(isAt(b, {40, 21, 0}));
    runOn({host, a, b}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(b, {40, 31, 0}));
    // The box between the two is not selected. It follows the host by 10, and b, which the command
    // has already moved, must not get that motion a second time.
    runOn({b, host}, L"MOVE 0,0 0,10 ");  // without the link between them
    EXPECT_TRUE(isAt(a, {40, 26, 0}));
    EXPECT_TRUE(isAt(b, {40, 41, 0}));

    XoDbObjectId copy;
    // Copies the box the way a command does, by adding a changed clone while the command runs. The
    // clone has to take its anchor from its new place at x = 60, still on the same host.
    xoedCommandRunner().runAs(L"COPY", L"COPY", [&] {
        std::unique_ptr<XoDbEntity> clone(xoCast<XoDbEntity>(Anchorable(a)->clone()));
        clone->transformBy(XoGeMatrix3d::translation({20, 0, 0}));
        copy = add(std::move(clone));
    });
    runOn({host}, L"MOVE 0,0 0,-20 ");
    EXPECT_TRUE(isAt(copy, {60, 6, 0}));
    runOn({host}, L"ERASE ");
    EXPECT_TRUE(isAt(a, {40, 6, 0})) << "the follower of an erased host stays";
}

// In the block the object hangs on the box and the box on the line. After the explosion the pieces
// must be linked to each other in the same way, so moving the line by 10 moves both of the others.
TEST_F(AnchorReactor, PiecesOfAnExplodedBlockAreAnchoredToEachOther) {
    const XoDbObjectId host = line(), onLine = boxOn(host, 30), carried = boxOnObject(onLine, {30, 20, 0});
    const XoDbObjectId reference = blockOf({host, onLine, carried}, XoGePoint3d(0, 100, 0));
    runOn({reference}, L"EXPLODE ");
    const XoDbObjectIdArray pieces = entities();
    ASSERT_EQ(pieces.size(), 3u);
    EXPECT_TRUE(isAt(pieces[2], {30, 120, 0}));
    runOn({pieces[0]}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(pieces[1], {30, 115, 0}));
    EXPECT_TRUE(isAt(pieces[2], {30, 130, 0}));
}

TEST_F(AnchorReactor, ObjectsAnchoredIntoAnExplodedBlockFollowThePiece) {
    // The follower is outside the block and is anchored through the reference to a box inside it.
    // The rotation and the scale make that box's frame differ from the piece's plain coordinates,
    // so an error in passing the anchor on would show as a jump.
    const XoDbObjectId inBlock = box({10, 0, 0}), reference = blockOf({inBlock}, {0, 100, 0});
    XoDbOpened<XoDbBlockReference>(reference, kWrite)->setRotation(1);
    XoDbOpened<XoDbBlockReference>(reference, kWrite)->setScaleFactors(XoGeScale3d(2));
    const XoDbObjectId follower = box({50, 50, 0});
    auto anchor = std::make_unique<ZelDbObjectAnchor>();
    ASSERT_EQ(anchor->setHostObjectPath(inBlock, {reference}), Volo::ErrorStatus::Ok);
    ASSERT_EQ(Anchorable(follower, kWrite)->setAnchor(std::move(anchor)), Volo::ErrorStatus::Ok);
    runOn({reference}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(follower, {50, 60, 0}));
    runOn({reference}, L"EXPLODE ");
    EXPECT_TRUE(isAt(follower, {50, 60, 0}));
    // The last entity is the piece that came out of the block. The follower must now go with it,
    // as the reference is gone.
    runOn({entities().back()}, L"MOVE 0,0 7,0 ");
    EXPECT_TRUE(isAt(follower, {57, 60, 0}));
    // Takes back the move and the explosion, after which the anchor has to lead through the
    // reference again.
    run(L"U\nU\n");
    runOn({reference}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(follower, {50, 70, 0}));
}

// The command scales all objects by 25.4, the millimeters in an inch, the host and its followers
// alike. A follower that also went after its scaled host would be displaced twice: x = 30 has to
// become 762 and nothing else.
TEST_F(AnchorReactor, ChangingTheUnitsScalesEveryPlaceOnce) {
    const XoDbObjectId host = line(), onLine = boxOn(host, 30), carried = boxOnObject(onLine, {30, 20, 0});
    Zel::setupId(database(), true);  // inches
    run(L"-ZelDwgUnits 3\n\n\n\n\n\n\n");
    const double factor = 25.4;
    EXPECT_TRUE(isAt(onLine, {30 * factor, 5 * factor, 0}));
    EXPECT_TRUE(isAt(carried, {30 * factor, 20 * factor, 0}));
    runOn({host}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(carried, {30 * factor, 20 * factor + 10, 0}));
}

// The host is changed without a command in progress. The follower's motion must belong to the same
// undo step, so that a single U brings it back from y = 15 to 5.
TEST_F(AnchorReactor, FollowersMoveInTheUndoStepOfAPaletteChange) {
    const XoDbObjectId host = line(), a = boxOn(host, 30);
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [&] {
        XoDbOpened<XoDbLine>(host, kWrite)->transformBy(XoGeMatrix3d::translation({0, 10, 0}));
    });
    EXPECT_TRUE(isAt(a, {30, 15, 0}));
    run(L"U\n");
    EXPECT_TRUE(isAt(a, {30, 5, 0}));
}

// The expression itself changes nothing in the drawing. The reactor moves the line when the
// evaluation starts, so the box has to catch up when it ends, without any command.
TEST_F(AnchorReactor, FollowersMoveWhenAnExpressionEnds) {
    struct Mover : XoEditorReactor {
        void lispWillStart(const wchar_t*) override {
            XoDbOpened<XoDbLine>(host, kWrite)->transformBy(XoGeMatrix3d::translation({0, 10, 0}));
        }
        XoDbObjectId host;
    } mover;
    mover.host = line();
    const XoDbObjectId id = boxOn(mover.host, 30);
    xoedEditor()->addReactor(&mover);
    run(L"(setq a 1)\n");
    // The editor was given the address of a local object, which must be taken out before the test
    // returns.
    xoedEditor()->removeReactor(&mover);
    EXPECT_TRUE(isAt(id, {30, 15, 0}));
}

}  // namespace

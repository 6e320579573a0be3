/*
 * Runs the commands that trim, divide, join, subtract and intersect polygons, and compares the
 * resulting pieces with expected boxes, areas or perimeters. Most tests go through a table: draw
 * the polygons, type one command, check, then erase everything so that the next case starts empty.
 * Further tests check what depends on a polygon that is cut: references, tags and property data.
 * The last ones cover rounding far from the origin, corners that are slightly off, tilted polygons
 * and rings in unusual order.
 */
#include "tests/profiles/polygons/PolygonsTest.h"

#include "base/anchors/TagAnchor.h"
#include "base/entity/EntRef.h"
#include "base/entity/MassElem.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PropertySetDef.h"
#include "base/relations/FollowingOrder.h"
#include "host/db/entities/Lines.h"

TEST_F(PolygonsTest, OperationsCutAndCombinePolygons) {
    // The slash starts another ring. The hole is 60 by 60, so the second shape has an area of
    // 10000 - 3600 = 6400.
    const std::string square = "0,0 100,0 100,100 0,100", holed = square + "/20,20 20,80 80,80 80,20";
    // Trim takes two points of a line and then a pick on the side to be cut off; the others pick
    // the first polygon first. In the first case the line at y = 40 leaves the tops of two legs,
    // 20 by 10 each. Joining two squares that overlap by 50 by 50 gives 20000 - 2500 = 17500. A
    // final Yes erases the source polygons, so an intersection without common area leaves nothing.
    const struct {
        const char* name;
        std::string a, b;
        const wchar_t* typed;
        const char* expected;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"trim into two pieces", "10,10 70,10 70,50 50,50 50,30 30,30 30,50 10,50", "",
         L"ZelPolygonOpTrim 0,40 100,40 40,10 ", "A 10,40 30,50 200; + 50,40 70,50 200"},
        {"trim at the other side", square, "", L"ZelPolygonOpTrim 0,40 100,40 40,100 ", "A 0,0 100,40 4000"},
        {"trim beside it", square, "", L"ZelPolygonOpTrim 0,140 100,140 50,0 ", "A 0,0 100,100 10000", L"\nNothing"},
        {"trim what is no polygon", square, "", L"LINE 200,0 200,50 \nZelPolygonOpTrim 0,40 100,40 200,20 40,0 ",
         "A 0,40 100,100 6000", L"kinds can be picked: Polygon."},
        {"trim without a line", square, "", L"ZelPolygonOpTrim 0,40 0,40 ", "A 0,0 100,100 10000", L"the same"},
        {"divide", square, "", L"ZelPolygonOpDivide 0,50 50,-10 50,110 ", "A 50,0 100,100 5000; + 0,0 50,100 5000"},
        {"divide, chosen as a keyword", square, "", L"ZelPolygonOp Divide 0,50 50,-10 50,110 \n",
         "A 50,0 100,100 5000; + 0,0 50,100 5000"},
        {"divide beside it", square, "", L"ZelPolygonOpDivide 0,50 150,0 150,9 ", "A 0,0 100,100 10000",
         L"doesn't divide"},
        {"join", square, "50,50 150,50 150,150 50,150", L"ZelPolygonOpJoin 0,50 150,60 ", "A 0,0 150,150 17500"},
        {"join what is far", square, "300,0 400,0 400,100", L"ZelPolygonOpJoin 0,50 350,0 ",
         "A 0,0 100,100 10000; B 300,0 400,100 5000", L"don't meet"},
        {"join what lies in a hole", holed, "40,40 50,40 50,50", L"ZelPolygonOpJoin 0,50 45,40 ",
         "A 0,0 100,100 6400; B 40,40 50,50 50", L"A hole"},
        {"join itself", square, "", L"ZelPolygonOpJoin 0,50 50,0 ", "A 0,0 100,100 10000", L"the same polygon"},
        {"subtract a bar", square, "40,-10 60,-10 60,110 40,110", L"ZelPolygonOpSubtract 0,50 60,-5 \n",
         "A 0,0 40,100 4000; B 40,-10 60,110 2400; + 60,0 100,100 4000"},
        {"subtract a part", square, "10,10 30,10 30,30 10,30", L"ZelPolygonOpSubtract 0,50 10,20 Yes ",
         "A 0,0 100,100 9600"},
        {"subtract more than there is", square, "-10,-10 110,-10 110,110 -10,110",
         L"ZelPolygonOpSubtract 0,50 -10,50 \n", "B -10,-10 110,110 14400"},
        {"intersect", square, "50,50 150,50 150,150 50,150", L"ZelPolygonOpIntersect 0,50 150,60 \n",
         "A 0,0 100,100 10000; B 50,50 150,150 10000; + 50,50 100,100 2500"},
        {"intersect and erase", square, "50,50 150,50 150,150 50,150", L"ZelPolygonOpIntersect 0,50 150,60 Yes ",
         "A 50,50 100,100 2500"},
        {"intersect what is far", square, "300,0 400,0 400,100", L"ZelPolygonOpIntersect 0,50 350,0 Yes ", "",
         L"don't meet"},
    };
    for (const auto& c : cases) {
        draw('A', c.a);
        if (!c.b.empty())
            draw('B', c.b);
        // Comes after drawing and before the command, so that printed() sees the command's own
        // messages only.
        output();
        run(c.typed);
        EXPECT_EQ(drawing(), c.expected) << c.name;
        EXPECT_TRUE(printed(c.message)) << c.name;
        run(L"ERASE ALL \n");
    }
}

TEST_F(PolygonsTest, CutPolygonStaysWhereTheObjectsThatFollowItExpectIt) {
    for (const wchar_t* typed : {L"ZelPolygonOpTrim 50,-10 50,110 0,50 ", L"ZelPolygonOpDivide 0,50 50,-10 50,110 "}) {
        const XoDbObjectId polygon = draw('A', "0,0 100,0 100,100 0,100");
        // Makes a reference to the polygon, moved 200 to the right.
        run(L"ZelEntRefAdd 0,50 0,0 200,0 0 ");
        run(typed);
        XoDbExtents shown;
        XoDbOpened<XoDbEntity>(Zel::objectsOfClass(database(), ZelDbEntRef::desc())[0])->getGeomExtents(shown);
        // The half that is left starts at x = 50, so the reference has to start at 250.
        EXPECT_NEAR(shown.minPoint().x, 250, 1e-9) << xoToUtf8(typed);
        // The polygon's shape changes but its origin stays, because whatever follows the polygon
        // is placed relative to that origin.
        EXPECT_TRUE(XoDbOpened<ZelDbPolygon>(polygon)->location().isEqualTo({}));
        run(L"ERASE ALL \n");
    }
}

TEST_F(PolygonsTest, TagsShowThePieceInWhichTheyStand) {
    // The direction of the dividing line decides which piece stays the original: the one on its
    // right. Drawn upwards, the line leaves A at the right and the left tag moves to the new
    // piece; drawn downwards, it is the reverse. Intersecting without erasing leaves the room
    // whole, so no tag moves. The tag outside stays with A throughout.
    const struct {
        const wchar_t* typed;
        const char* shown;  // by the tag at the left, by that at the right and by the one outside
    } cases[] = {{L"ZelPolygonOpDivide 0,50 50,-10 50,110 ", "+AA"},
                 {L"ZelPolygonOpDivide 0,50 50,110 50,-10 ", "A+A"},
                 {L"ZelPolygonOpSubtract 0,50 60,-5 \n", "A+A"},
                 {L"ZelPolygonOpIntersect 0,50 60,-5 \n", "AAA"}};
    for (const auto& c : cases) {
        const XoDbObjectId room = draw('A', "0,0 100,0 100,100 0,100");
        draw('B', "40,-10 60,-10 60,110 40,110");
        XoDbObjectIdArray tags;
        for (const XoGePoint3d& place : {XoGePoint3d(20, 20, 0), {80, 80, 0}, {-50, 20, 0}}) {
            auto tag = std::make_unique<ZelDbMassElem>();
            tag->setLocation(place);
            XoDbObjectId id;
            // The append takes ownership of the tag, so from here on it is reached through its id.
            ASSERT_EQ(Zel::appendToCurrentSpace(std::move(tag), &id), Volo::ErrorStatus::Ok);
            auto anchor = std::make_unique<ZelDbConstrainedTagAnchor>();
            anchor->attachTo(room);
            // The anchor is set only once the tag is in the drawing, and the tag then owns it.
            XoDbOpened<ZelDbAnchorableEntity>(id, XoDb::OpenMode::ForWrite)->setAnchor(std::move(anchor));
            tags.append(id);
        }
        run(c.typed);
        std::string shown;
        for (const XoDbObjectId id : tags)
            shown += Zel::anchorHostOf(id) == room ? 'A' : '+';
        EXPECT_EQ(shown, c.shown) << xoToUtf8(c.typed);
        run(L"ERASE ALL \n");
    }
}

TEST_F(PolygonsTest, PiecesKeepThePropertyDataOfTheirPolygon) {
    auto* const definition = new ZelDbPropertySetDef;
    // The definition has to apply to polygons for its property set to be added to one.
    definition->setAppliesTo({L"ZelDbPolygon"}, false);
    XoDbObjectId definitionId;
    ASSERT_EQ(ZelDbPropertySetDefDictionary(database()).add(L"Plot", definition, &definitionId), Volo::ErrorStatus::Ok);
    definition->close();

    for (const wchar_t* typed : {L"ZelPolygonOpDivide 0,50 50,-10 50,110 ", L"ZelPolygonOpSubtract 0,50 60,-5 Yes "}) {
        const XoDbObjectId whole = draw('A', "0,0 100,0 100,100 0,100");
        draw('B', "40,-10 60,-10 60,110 40,110");
        ASSERT_EQ(Zel::addPropertySet(*XoDbOpened<ZelDbPolygon>(whole, XoDb::OpenMode::ForWrite), definitionId),
                  Volo::ErrorStatus::Ok);
        run(typed);
        int pieces = 0;
        for (const XoDbObjectId id : polygons())
            pieces += Zel::propertySetsOf(*XoDbOpened<ZelDbPolygon>(id)).length();
        // One set on the original and one on the new piece. The bar never had one, so it adds
        // nothing even where it isn't erased.
        EXPECT_EQ(pieces, 2) << xoToUtf8(typed) << drawing();
        run(L"ERASE ALL \n");
    }
}

TEST_F(PolygonsTest, SubtractHandlesPolygonsDrawnInDifferentUcs) {
    run(L"ZelPolygonAdd 0,0 100,0 100,100 0,100 \nUCS 3Point 50,50 50,60 40,50 ");
    // In this UCS a point x,y lies at 50 - y,50 + x in the world. The bar is typed lying down and
    // stands upright in the drawing, from 40,-10 to 60,110.
    run(L"ZelPolygonAdd -60,-10 60,-10 60,10 -60,10 \nUCS World ");
    ASSERT_EQ(drawing(), "+ 0,0 100,100 10000; + 40,-10 60,110 2400");
    run(L"ZelPolygonOpSubtract 0,50 60,-5 \n");
    EXPECT_EQ(drawing(), "+ 0,0 40,100 4000; + 40,-10 60,110 2400; + 60,0 100,100 4000");
}

TEST_F(PolygonsTest, EdgesFarFromOriginCoincide) {
    // The squares touch at x = 10.1 and have the areas 10.1 * 10.3 = 104.03 and 10.6 * 10.3 =
    // 109.18, which joined make 213.21. Subtracting, intersecting or trimming along a shared or
    // outer edge must change nothing, not even leave a sliver.
    const struct {
        const wchar_t* typed;
        std::vector<double> areas;
    } cases[] = {
        {L"ZelPolygonOpJoin 0,5 20.7,5 ", {213.21}},
        {L"ZelPolygonOpSubtract 0,5 20.7,5 \n", {104.03, 109.18}},
        {L"ZelPolygonOpIntersect 0,5 20.7,5 \n", {104.03, 109.18}},
        {L"ZelPolygonOpTrim 5,10.3 20,10.3 0,5 ", {104.03, 109.18}},
    };
    // Near 5.4e9 neighbouring doubles are about 0.000001 apart, so the common edge of the two
    // polygons can't be stored exactly alike.
    run(L"UCS 3Point 450000000,5400000000 450000037,5400000041 449999959,5400000037 ");
    for (const auto& c : cases) {
        run(L"ZelPolygonAdd 0,0 10.1,0 10.1,10.3 0,10.3 \nZelPolygonAdd 10.1,0 20.7,0 20.7,10.3 10.1,10.3 \n");
        run(c.typed);
        std::vector<double> areas;
        for (const XoDbObjectId id : polygons())
            areas.push_back(std::round(XoDbOpened<ZelDbPolygon>(id)->profile()->area() * 1e3) / 1e3);
        EXPECT_EQ(areas, c.areas) << xoToUtf8(c.typed);
        run(L"ERASE ALL \n");
    }
}

// A file rounds the corners of turned rooms, so they are not exactly on the walls that they end at.
TEST_F(PolygonsTest, RoundedCornersStillMeetWalls) {
    // One corner of the annex reaches 0.0000004 into the room and the other stops as far short of
    // it, so both an overlap and a gap have to be closed.
    const std::string room = "0,0 30,0 30,30 0,30", annex = "10,0.0000004 10,-10 20,-10 20,-0.0000004";
    const std::string corner = "0,0 30,0 30,10 10,10 10,30 0,30";
    // Joining gives 120 + 40 - 2 * 10 = 140, as the shared stretch disappears from both outlines.
    // The column is a diamond with a perimeter of 28.28: because it touches the wall it becomes a
    // notch in the outer ring, 148 in all, and not a hole, which would leave 120. The L is cut at
    // its inner corner into a 30 by 10 and a 10 by 20 piece, 80 and 60.
    const struct {
        const char* name;
        std::string a, b;
        const wchar_t* typed;
        std::vector<double> perimeters;
    } cases[] = {
        {"join", room, annex, L"ZelPolygonOpJoin 0,15 15,-10 ", {140}},
        {"join to a small one, in millimetres",
         "1000,0.0003 1000,-300 1300,-300 1300,-0.0003",
         "0,0 3000,0 3000,3000 0,3000",
         L"ZelPolygonOpJoin 1150,-300 0,1500 ",
         {12600}},
        {"a gap of a millimetre is not joined",
         room,
         "10,-0.001 10,-10.001 20,-10.001 20,-0.001",
         L"ZelPolygonOpJoin 0,15 15,-10 ",
         {120, 40}},
        {"subtract a column that touches a wall",
         room,
         "15,-0.0000004 20,5 15,10 10,5",
         L"ZelPolygonOpSubtract 0,15 17.5,7.5 Yes ",
         {148}},
        {"intersect", room, annex, L"ZelPolygonOpIntersect 0,15 15,-10 \n", {120, 40}},
        {"divide", corner, "", L"ZelPolygonOpDivide 15,0 0,10.0000004 10,10 ", {80, 60}},
        {"trim", corner, "", L"ZelPolygonOpTrim 0,10.0000004 10,10 15,0 ", {60}},
    };
    for (const auto& c : cases) {
        draw('A', c.a);
        if (!c.b.empty())
            draw('B', c.b);
        // The cases differ in size from tens to thousands of units, and picks depend on the view,
        // so the view is fitted to the drawing first.
        run(L"ZOOM Extents ");
        run(c.typed);
        std::vector<double> perimeters;
        for (const XoDbObjectId id : polygons())
            perimeters.push_back(std::round(XoDbOpened<ZelDbPolygon>(id)->profile()->ringAt(0)->perimeter()));
        EXPECT_EQ(perimeters, c.perimeters) << c.name;
        run(L"ERASE ALL \n");
    }
}

TEST_F(PolygonsTest, ClicksReachTiltedPolygonAlongViewDirection) {
    // The polygon climbs 300 over a depth of 100. The points typed below have no height, so they
    // must be carried along the view onto its plane.
    run(L"ZelPolygonAdd 0,0,0 100,0,0 100,100,300 0,100,300 \n");
    run(L"ZelPolygonOpTrim 0,40 100,40 50,100 ");
    EXPECT_EQ(drawing(), "+ 0,0 100,40 4000");
    // Undoes the trim first. The point 99,90 is nearest to the corner seen at 100,100, which is
    // removed.
    run(L"U ZelPolygonRemoveVertex 50,0 99,90 \n");
    const XoDbOpened<ZelDbPolygon> polygon(polygons()[0]);
    // In the polygon's own plane the sloping side is as long as the root of 100 * 100 + 300 * 300,
    // which is 316.228.
    EXPECT_EQ(textOf(*polygon->profile()), "0,0 100,0 0,316.228");
}

TEST_F(PolygonsTest, CurveIsTheOuterRingEvenIfAHoleComesFirst) {
    draw('A', "20,20 20,80 80,80 80,20/0,0 100,0 100,100 0,100");
    // The polygon is picked at its left side as the cutting edge, and the line is then cut on its
    // right part.
    run(L"LINE 50,50 150,50 \nTRIM 0,10 \n140,50 \n");
    const XoDbOpened<XoDbLine> line(Zel::objectsOfClass(database(), XoDbLine::desc()).back());
    // The line crosses the hole at x = 80 and the outer ring at x = 100. Ending at 80 would mean
    // that the first ring had been taken as the curve.
    EXPECT_NEAR(line->endPoint().x, 100, 1e-9);
}

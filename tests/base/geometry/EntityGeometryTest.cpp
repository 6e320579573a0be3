/*
 * Checks the conversions between drawing entities and the 2D geometry of lineworks, rings and
 * profiles, in both directions, and the spatial tree that finds objects by cell. A conversion
 * gives flat geometry together with a matrix that leads back to the entity's place, so the tests
 * often check the two together. Shapes are written as strings of vertices, x and y with an
 * optional bulge for the segment that follows, and a bulge of 1 is a half circle. The fixture adds
 * entities to model space for the functions that take object ids.
 */
#include "base/display/CollectingStreams.h"
#include "base/geometry/Constants.h"
#include "base/geometry/EntityGeometry.h"
#include "base/geometry/SpatialTree.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"
#include "tests/support/ProfileText.h"

using Volo::ErrorStatus;

namespace {

// A ring closes itself with a segment from the last vertex to the first. Removing that segment
// leaves an open linework through the same vertices.
ZelGeLinework lineworkOf(const std::string& vertices) {
    ZelGeRing ring = ringOf(vertices);
    ring.removeSegment(ring.segmentCount() - 1);
    return ZelGeLinework(ring);
}

// Writes a position as one number, the index of the segment plus the parameter on it: 2.5 is the
// middle of the third segment.
std::string textOf(const std::vector<ZelGeLinework::Crossing>& crossings) {
    std::ostringstream text;
    for (const auto& crossing : crossings)
        text << (text.tellp() > 0 ? " " : "") << crossing.position.segment + crossing.position.parameter;
    return text.str();
}

TEST(Linework, CrossingsAreOrderedAlongTheLinework) {
    const ZelGeRing square = ringOf("0,0 10,0 10,10 0,10");
    // In the first case the linework is 30 long and meets the square after 10 and after 20, at 1/3
    // and 2/3. A crossing at a vertex belongs to two segments but is listed once. Where the
    // linework runs along an edge or along the line, both ends of the shared stretch are listed.
    const struct {
        const char *name, *linework, *withRing, *withLine;  // positions on the linework; the line is vertical at x = 5
    } cases[] = {
        {"across", "-10,5 20,5", "0.333333 0.666667", "0.5"},
        {"with a vertex on the edge", "5,5 10,5 20,9", "1", "0"},
        {"along an edge", "-5,0 15,0", "0.25 0.75", "0.5"},
        {"out and back in", "5,5 15,5 15,6 5,6", "0.5 2.5", "0 3"},
        {"an arc", "5,5,1 15,5", "0.5", "0"},
        {"beside", "20,0 30,0", "", ""},
        {"on the line", "5,-5 5,-1", "", "0 1"},
    };
    for (const auto& c : cases) {
        std::vector<ZelGeLinework::Crossing> withRing, withLine;
        lineworkOf(c.linework).intersect(square, withRing);
        lineworkOf(c.linework).intersect(XoGeLine2d(XoGePoint2d(5, 0), XoGeVector2d(0, 1)), withLine);
        EXPECT_EQ(textOf(withRing), c.withRing) << c.name;
        EXPECT_EQ(textOf(withLine), c.withLine) << c.name;
    }
}

TEST(Linework, PartKeepsArcsAndFlags) {
    ZelGeLinework whole = lineworkOf("0,0 10,0,1 10,20 0,20");
    whole.segmentAt(1)->setKeep(false);
    // From 5,0 in the middle of the first segment to 20,10 in the middle of the half circle. That
    // is 5 of line and a quarter circle of radius 10, which is 5 times pi long.
    const auto part = whole.part({0, 0.5}, {1, 0.5});
    ASSERT_TRUE(part);
    EXPECT_NEAR(part->length(), 5 + 5 * ZelGe::halfTurn, 1e-9);
    EXPECT_TRUE(part->start().isEqualTo({5, 0}) && part->end().isEqualTo({20, 10}));
    // The flag was cleared on the arc of the whole, and the cut piece of the arc still has it
    // cleared.
    EXPECT_TRUE(part->segmentAt(0)->keep() && !part->segmentAt(1)->keep());
    // The end of segment 0 and the start of segment 1 are the same point, so nothing lies between
    // them. A part that would run backwards is refused as well.
    EXPECT_EQ(whole.part({0, 1}, {1, 0}), nullptr);
    EXPECT_EQ(whole.part({2, 0}, {1, 0}), nullptr);
}

class EntityGeometry : public BaseTest {
protected:
    // The entity is closed once model space has it, so that the functions under test can open it
    // by its id.
    XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite);
        if (space->append(entity.get(), id) == ErrorStatus::Ok)
            entity.release()->close();
        return id;
    }
};

TEST_F(EntityGeometry, OpenCurvesBecomeLineworkInTheirPlane) {
    XoGeMatrix3d toOwner;
    XoDbLine line({1, 2, 3}, {4, 2, 3});
    auto linework = Zel::lineworkFromEntity(line, toOwner);
    ASSERT_TRUE(linework);
    // The linework is flat, so the height of 3 is found in the matrix.
    EXPECT_TRUE(linework->start().isEqualTo({1, 2}) && toOwner.translation().isEqualTo({0, 0, 3}));
    line.setNormal({0, -1, 0});  // drawn in a front view
    linework = Zel::lineworkFromEntity(line, toOwner);
    EXPECT_TRUE((toOwner * XoGeVector3d::kZAxis).isEqualTo({0, -1, 0}));
    // The line itself hasn't changed, so its end must come back to the same point through the new
    // plane.
    EXPECT_TRUE((toOwner * XoGePoint3d(linework->end().x, linework->end().y, 0)).isEqualTo({4, 2, 3}));

    // With the normal pointing down the arc runs the other way when seen from above. Its middle,
    // compared in space, shows that the bulge and the matrix agree on the direction.
    const XoDbArc arc({0, 0, 0}, {0, 0, -1}, 5, 0, ZelGe::halfTurn);  // seen from below
    linework = Zel::lineworkFromEntity(arc, toOwner);
    ASSERT_TRUE(linework);
    const XoGePoint2d middle = linework->segmentAt(0)->middle();
    XoGePoint3d onArc;
    arc.pointAtParam(ZelGe::quarterTurn, onArc);
    EXPECT_TRUE((toOwner * XoGePoint3d(middle.x, middle.y, 0)).isEqualTo(onArc));

    auto polyline = Zel::entityFromLinework(lineworkOf("0,0 5,0,1 5,5"));
    linework = Zel::lineworkFromEntity(*polyline, toOwner);
    ASSERT_TRUE(linework);
    EXPECT_NEAR(linework->segmentAt(1)->bulge(), 1, 1e-12);
    // A closed curve has no start and end, so it gives no linework. The circle below is refused
    // for the same reason.
    xoCast<XoDbPolyline>(polyline.get())->setClosed(true);
    EXPECT_FALSE(Zel::lineworkFromEntity(*polyline, toOwner));
    EXPECT_FALSE(Zel::lineworkFromEntity(XoDbCircle({0, 0, 0}, {0, 0, 1}, 1), toOwner));
}

TEST_F(EntityGeometry, ClosedCurvesBecomeRingsInTheirOwnPlane) {
    const auto ellipse = [] {
        return std::make_unique<XoDbEllipse>(XoGePoint3d(5, 5, 0), XoGeVector3d::kZAxis, XoGeVector3d(4, 0, 0), 0.5);
    };
    const auto polyline = [](const std::string& vertices) {
        auto made = ringOf(vertices).makePolyline();
        // The elevation must not matter, since each ring is made in the plane of its curve.
        made->setElevation(7);
        return made;
    };
    auto spline =
        std::make_unique<XoDbSpline>(std::vector<XoGePoint3d>{{10, 0, 0}, {0, 10, 0}, {-10, 0, 0}, {0, -10, 0}}, true);
    // There is no simple formula for the area of this spline, so its own result serves as the
    // expected value.
    double splineArea = 0;
    spline->area(splineArea);
    auto open = polyline("0,0 10,0 10,10");
    open->setClosed(false);
    struct {
        const char* name;
        std::unique_ptr<XoDbEntity> entity;
        double area;  // 0 if there is no ring
    } cases[] = {
        {"drawn clockwise", polyline("0,0 0,10 10,10 10,0"), 100},
        {"with an arc", polyline("0,0,1 10,0"), 12.5 * ZelGe::halfTurn},
        {"a circle", std::make_unique<XoDbCircle>(XoGePoint3d(1, 2, 3), XoGeVector3d(0, 1, 0), 2), 4 * ZelGe::halfTurn},
        {"an ellipse", ellipse(), 8 * ZelGe::halfTurn},
        {"a spline", std::move(spline), splineArea},
        {"open", std::move(open), 0},
        {"an arc", std::make_unique<XoDbArc>(XoGePoint3d(), XoGeVector3d::kZAxis, 5, 0, 1), 0},
        {"without area", polyline("0,0 10,0"), 0},
    };
    // Not const, because the entities are moved out of the table into the drawing.
    for (auto& c : cases) {
        const XoDbObjectId id = add(std::move(c.entity));
        XoGeMatrix3d toPlane;
        // With true the plane is taken from the curve and returned in toPlane. With false, as in
        // the next test, the caller's matrix is used.
        const auto ring = ZelGeRing::fromCurve(id, toPlane, true);
        ASSERT_EQ(ring != nullptr, c.area > 0) << c.name;
        if (ring) {
            // The area is positive for the polyline drawn clockwise too. The tolerance is relative
            // because the ellipse and the spline are approximated by arcs.
            EXPECT_NEAR(ring->signedArea(), c.area, 1e-4 * c.area) << c.name;
            EXPECT_LE(ring->segmentCount(), 80) << c.name;  // arcs instead of many chords
        }
    }
}

TEST_F(EntityGeometry, RingFromCurveNeedsAParallelPlane) {
    const XoDbObjectId id = add(ringOf("0,0 10,0 0,10").makePolyline());
    // The curve ends up 3 below the target plane, which is allowed as long as the planes are
    // parallel. The ring gets the shift by -5 in x.
    XoGeMatrix3d toPlane = XoGeMatrix3d::translation({-5, 0, -3});
    const auto ring = ZelGeRing::fromCurve(id, toPlane, false);
    ASSERT_TRUE(ring);
    EXPECT_EQ(textOf(ZelGeProfile(*ring)), "-5,0 5,0 -5,10");
    // One radian about X tilts the plane against the curve, so there is no ring. A null id gives
    // none either.
    toPlane = XoGeMatrix3d::rotation(1, XoGeVector3d::kXAxis);
    EXPECT_FALSE(ZelGeRing::fromCurve(id, toPlane, false));
    EXPECT_FALSE(ZelGeRing::fromCurve({}, toPlane, true));
}

TEST_F(EntityGeometry, HatchesAndTextsBecomeProfiles) {
    XoDbHatch hatch;
    // The second ring is a circle of radius 2, made of two half circles about 4,5.
    Zel::setHatchBoundary(hatch, profileOf("0,0 10,0 10,10 0,10 / 2,5,1 6,5,1"));
    hatch.setElevation(4);
    ZelGeProfile profile;
    XoGeMatrix3d toOwner;
    EXPECT_EQ(Zel::profileFromEntity(hatch, profile, toOwner), ErrorStatus::Ok);
    EXPECT_EQ(profile.ringCount(), 2);
    EXPECT_TRUE(toOwner.translation().isEqualTo({0, 0, 4}));

    XoDbText text({100, 0, 0}, L"AB", {}, 10);
    // Turned by 90 degrees, the text runs upwards from 100,0 and its letters reach 10 to the left.
    // That puts the smallest x near 90, and two letters make it more than 10 long in y.
    text.setRotation(ZelGe::quarterTurn);
    EXPECT_EQ(Zel::profileFromEntity(text, profile, toOwner), ErrorStatus::Ok);
    EXPECT_GT(profile.box().maxY - profile.box().minY, 10);
    EXPECT_NEAR(profile.box().minX, 90, 1);

    // A line is the wrong kind of entity, which has an error of its own and isn't reported as bad
    // input.
    EXPECT_EQ(Zel::profileFromEntity(XoDbLine({0, 0, 0}, {1, 0, 0}), profile, toOwner), ErrorStatus::NotApplicable);
}

TEST_F(EntityGeometry, ObjectsAreUnitedInOneProfile) {
    // Without a matrix the polyline stays where its vertices put it.
    const auto polyline = [&](const std::string& vertices, const XoGeMatrix3d& place = {}) {
        auto made = ringOf(vertices).makePolyline();
        made->transformBy(place);
        return add(std::move(made));
    };
    // The normal tells in which view the line was drawn. Two points alone wouldn't determine a
    // plane.
    const auto line = [&](const XoGePoint3d& from, const XoGePoint3d& to, const XoGeVector3d& normal = {0, 0, 1}) {
        auto made = std::make_unique<XoDbLine>(from, to);
        made->setNormal(normal);
        return add(std::move(made));
    };
    const XoDbObjectId square = polyline("0,0 10,0 10,10 0,10");
    const XoGeVector3d front(0, -1, 0);
    // The first object sets the plane of the result, which shows in the case that starts with a
    // square turned upside down: its normal is -Z although the other square faces up. Objects at
    // another height are projected, so the two overlapping squares give 100 + 100 - 25 = 175.
    // Lines may come in any order, and one that closes no loop is skipped if the others give an
    // area.
    const struct {
        const char* name;
        XoDbObjectIdArray ids;
        double area;  // 0 if InvalidInput is expected
        XoGeVector3d normal;
    } cases[] = {
        {"one", {square}, 100, {0, 0, 1}},
        {"overlapping, at another height",
         {square, polyline("5,5 15,5 15,15 5,15", XoGeMatrix3d::translation({0, 0, 9}))},
         175,
         {0, 0, 1}},
        {"lines that close a loop, and one that doesn't",
         {line({20, 0, 0}, {30, 0, 0}), line({30, 0, 0}, {20, 10, 0}), square, line({20, 10, 0}, {20, 0, 0}),
          line({50, 0, 0}, {60, 0, 0})},
         150,
         {0, 0, 1}},
        {"lines of a front view",
         {line({0, 0, 0}, {9, 0, 0}, front), line({9, 0, 0}, {0, 0, 9}, front), line({0, 0, 9}, {0, 0, 0}, front)},
         40.5,
         front},
        {"upside down",
         {polyline("0,0 10,0 10,10 0,10", XoGeMatrix3d::rotation(ZelGe::halfTurn, XoGeVector3d::kXAxis)), square},
         200,
         {0, 0, -1}},
        {"one in a vertical plane",
         {square, polyline("0,0 10,0 10,10", XoGeMatrix3d::rotation(ZelGe::quarterTurn, XoGeVector3d::kXAxis))},
         0,
         {}},
        {"an open line", {line({0, 0, 0}, {5, 0, 0})}, 0, {}},
        {"nothing", {}, 0, {}},
    };
    for (const auto& c : cases) {
        ZelGeProfile profile;
        XoGeMatrix3d toWorld;
        EXPECT_EQ(Zel::profileFromObjects(c.ids, profile, toWorld),
                  c.area > 0 ? ErrorStatus::Ok : ErrorStatus::InvalidInput)
            << c.name;
        // This also covers the failures, which must leave the profile empty.
        EXPECT_NEAR(profile.area(), c.area, 1e-9) << c.name;
        if (c.area > 0) {
            EXPECT_TRUE((toWorld * XoGeVector3d::kZAxis).isEqualTo(c.normal)) << c.name;
        }
    }
    EXPECT_TRUE(Zel::isProfileCurve(square));
    // The polyline is closed but crosses itself.
    EXPECT_FALSE(Zel::isProfileCurve(polyline("0,0 10,10 10,0 0,10")));
    // A single line encloses nothing, although several together can form a loop for
    // profileFromObjects.
    EXPECT_FALSE(Zel::isProfileCurve(line({0, 0, 0}, {5, 0, 0})));
}

TEST_F(EntityGeometry, CurvesBecomeTheSimplestEntity) {
    const XoGeCircArc3d arc({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 5, 0, 1);
    // Joins neighbouring points by segments, so n points give n - 1 pieces.
    const auto chainOf = [](std::vector<XoGePoint3d> points) {
        std::vector<std::unique_ptr<XoGeCurve3d>> pieces;
        for (size_t i = 1; i < points.size(); ++i)
            pieces.push_back(std::make_unique<XoGeLineSeg3d>(points[i - 1], points[i]));
        return XoGeCompositeCurve3d(std::move(pieces));
    };
    // The order matters, because the chain on a slope is used again below by its index. Its four
    // points lie in the plane z = x, so a flat polyline can hold it. The last chain leaves its
    // plane with the fourth point and needs the 3D kind.
    const struct {
        const wchar_t* type;
        std::unique_ptr<XoDbEntity> entity;
    } cases[] = {
        {L"XoDbLine", Zel::entityFromCurve(XoGeLineSeg3d({0, 0, 0}, {1, 2, 3}))},
        {L"XoDbArc", Zel::entityFromCurve(arc)},
        {L"XoDbCircle", Zel::entityFromCurve(XoGeCircArc3d({0, 0, 0}, {0, 0, 1}, 5))},
        {L"XoDbPolyline", Zel::entityFromCurve(chainOf({{0, 0, 7}, {5, 0, 7}, {5, 5, 7}}))},
        {L"XoDbPolyline", Zel::entityFromCurve(chainOf({{0, 0, 0}, {5, 0, 5}, {5, 5, 5}, {0, 5, 0}}))},  // on a slope
        {L"XoDb3dPolyline", Zel::entityFromCurve(chainOf({{0, 0, 0}, {5, 0, 0}, {5, 5, 0}, {5, 5, 5}}))},
    };
    for (const auto& c : cases)
        EXPECT_STREQ(c.entity->isA()->name(), c.type);
    XoGePoint3d end;
    // The vertices of a flat polyline are stored in its own plane, so the end must come back to
    // its place on the slope.
    xoCast<XoDbCurve>(cases[4].entity.get())->endPoint(end);
    EXPECT_TRUE(end.isEqualTo({0, 5, 0}));
}

TEST_F(EntityGeometry, HatchBoundaryIsReadBackAsProfile) {
    XoDbHatch hatch;
    // Without loops there is no profile to return.
    EXPECT_FALSE(Zel::hatchProfile(hatch));
    // A hatch has no holes. It fills the areas that are inside an odd number of loops, whatever their direction.
    Zel::setHatchBoundary(hatch, profileOf("0,0 10,0 10,10 0,10 / 2,5,1 6,5,1"));
    const auto profile = Zel::hatchProfile(hatch);
    ASSERT_TRUE(profile);
    // The circle of radius 2 comes back as a hole, and its area of 4 times pi is missing from the
    // 100.
    EXPECT_NEAR(profile->area(), 100 - 4 * ZelGe::halfTurn, 1e-9);
}

TEST_F(EntityGeometry, SpatialTreeFindsObjectsByCell) {
    const auto lineAt = [&](double x, double length) {
        return add(std::make_unique<XoDbLine>(XoGePoint3d(x, 1, 1), XoGePoint3d(x + length, 1, 1)));
    };
    // Three sizes, so that the lines end up in different cells: from 1 to 3, from 10 to 20, and a
    // million to either side of the origin.
    const XoDbObjectId small = lineAt(1, 2), wide = lineAt(10, 10), endless = lineAt(-1e6, 2e6);
    ZelSpatialTree tree(m_database);
    for (const XoDbObjectId id : {small, wide, endless})
        tree.insert(id);
    // Gathers the ids of all the nodes found at a point. The answer is as coarse as the cells: at
    // x = 2 it includes the wide line, which starts at 10.
    const auto idsAt = [&](double x) {
        std::set<XoDbObjectId> ids;
        for (const auto* node : tree.query(ZelSpatialTreeQueryPredicatePoint({x, 1, 1})))
            ids.insert(node->ids.begin(), node->ids.end());
        return ids;
    };
    using Ids = std::set<XoDbObjectId>;
    EXPECT_EQ(idsAt(2), (Ids{small, wide, endless}));
    EXPECT_EQ(idsAt(20), (Ids{wide, endless}));
    EXPECT_EQ(idsAt(40), (Ids{endless}));
    EXPECT_EQ(tree.query(ZelSpatialTreeQueryPredicateBox({{-1e9, -1e9, -1e9}, {1e9, 1e9, 1e9}})).size(), 3u);

    // Remembered so that the test can tell later whether the node has outlived the changes.
    const auto* node = tree.query(ZelSpatialTreeQueryPredicatePoint({2, 1, 1})).front();
    {
        // The line is closed at the end of this block, before the tree is told about its new
        // place.
        const XoDbOpened<XoDbLine> line(small, XoDb::OpenMode::ForWrite);
        line->transformBy(XoGeMatrix3d::translation({40, 0, 0}));
    }
    // Inserting an id again moves it, with no need to remove it first: the line is found at 42 and
    // no longer at 2.
    tree.insert(small);
    tree.remove(endless);
    EXPECT_EQ(idsAt(2), (Ids{wide}));
    EXPECT_EQ(idsAt(42), (Ids{small}));
    // The node stays the same object even after the small line has left it, so the pointer may
    // still be used below.
    EXPECT_EQ(tree.query(ZelSpatialTreeQueryPredicatePoint({2, 1, 1})).front(), node);
    ZelStreamExtents extents;
    tree.drawNode(*node, extents);
    // What is drawn is the cell and not its contents. The cell ends at 16, which is why the line
    // from 10 to 20 doesn't fit into it and is kept in another node.
    EXPECT_TRUE(extents.extents().maxPoint().isEqualTo({16, 16, 16}));
}

}  // namespace

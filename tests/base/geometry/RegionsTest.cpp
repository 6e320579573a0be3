/*
 * Checks the operations on areas: union, difference, intersection, cutting by a line, uniting many
 * profiles at once and the tests for validity. Results are compared by outcome, area and the
 * number of rings and segments, which also reveals superfluous vertices or rings joined the wrong
 * way. Some tests repeat the work at coordinates around 1e7 or with random rectangles, where
 * rounding and the order of the steps could change the result.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/geometry/Constants.h"
#include "base/geometry/Union.h"
#include "tests/support/ProfileText.h"

namespace {

constexpr const char* kSquare = "0,0 100,0 100,100 0,100";
const XoGeTol kTol = {1e-9, 1e-9};

TEST(Regions, UniteSubtractIntersect) {
    const double pi = ZelGe::halfTurn;
    const std::string beside = "100,0 200,0 200,100 100,100", corner = "100,100 200,100 200,200 100,200",
                      shifted = "50,50 150,50 150,150 50,150", disc = "120,50,1 80,50,1", lens = "10,0,1 -10,0,1";
    // An expected outcome of empty needs no numbers, because the loop below skips the comparison
    // of area and counts for it.
    struct Expected {
        XoGeOutcome outcome;
        double area = 0;
        int rings = 0, segments = 0;
    };
    constexpr auto done = XoGeOutcome::done, empty = XoGeOutcome::empty;
    // Vertices in the middle of a straight side disappear: two squares side by side have 4
    // segments. Those between two arcs of a circle stay, so the united disc has 7: three whole
    // sides, two pieces of the right one and two arcs. Rings that meet in a single point are kept
    // apart, as with the two squares at a corner or the diamond cut out at an edge.
    const struct {
        const char* name;
        std::string a, b;
        Expected united, subtracted, common;
    } cases[] = {
        {"overlapping", kSquare, shifted, {done, 17500, 1, 8}, {done, 7500, 1, 6}, {done, 2500, 1, 4}},
        {"side by side", kSquare, beside, {done, 20000, 1, 4}, {done, 10000, 1, 4}, {empty}},
        {"touching in a corner", kSquare, corner, {done, 20000, 2, 8}, {done, 10000, 1, 4}, {empty}},
        {"equal", kSquare, kSquare, {done, 10000, 1, 4}, {empty}, {done, 10000, 1, 4}},
        {"clockwise", "0,100 100,100 100,0 0,0", shifted, {done, 17500, 1, 8}, {done, 7500, 1, 6}, {done, 2500, 1, 4}},
        {"a disc across an edge",
         kSquare,
         disc,
         {done, 10000 + 200 * pi, 1, 7},
         {done, 10000 - 200 * pi, 1, 7},
         {done, 200 * pi, 1, 3}},
        {"a disc and a square",
         lens,
         "0,-10 20,-10 20,10 0,10",
         {done, 400 + 50 * pi, 1, 5},
         {done, 50 * pi, 1, 3},
         {done, 50 * pi, 1, 3}},
        {"a hole", kSquare, "10,10 30,10 30,30 10,30", {done, 10000, 1, 4}, {done, 9600, 2, 8}, {done, 400, 1, 4}},
        {"a diamond that touches an edge",
         kSquare,
         "0,50 20,30 40,50 20,70",
         {done, 10000, 1, 4},
         {done, 9200, 2, 8},
         {done, 800, 1, 4}},
        {"nothing", kSquare, "", {done, 10000, 1, 4}, {done, 10000, 1, 4}, {empty}},
        {"from nothing", "", kSquare, {done, 10000, 1, 4}, {empty}, {empty}},
    };
    for (const auto& c : cases) {
        const ZelGeProfile a = profileOf(c.a), b = profileOf(c.b);
        const struct {
            const char* name;
            // The three operations are called through the same plain function pointer type,
            // without an object.
            decltype(&ZelGeProfile::unite) run;
            const Expected& expected;
        } operations[] = {{"united", &ZelGeProfile::unite, c.united},
                          {"subtracted", &ZelGeProfile::subtract, c.subtracted},
                          {"common", &ZelGeProfile::intersect, c.common}};
        for (const auto& operation : operations) {
            SCOPED_TRACE(std::string(c.name) + ", " + operation.name);
            ZelGeProfile result = a;
            // The result is also the first operand, so the operation must not overwrite it before
            // it has finished reading. If the outcome is empty, it has to be left untouched, which
            // the next check relies on.
            EXPECT_EQ(operation.run(result, b, kTol, result), operation.expected.outcome);
            if (operation.expected.outcome == empty) {
                EXPECT_EQ(textOf(result), textOf(a));
                continue;
            }
            EXPECT_NEAR(result.area(), operation.expected.area, 1e-6);
            EXPECT_EQ(result.ringCount(), operation.expected.rings);
            EXPECT_EQ(result.segmentCount(), operation.expected.segments) << textOf(result);
        }
    }
}

TEST(Regions, OperationsWorkFarFromTheOrigin) {
    ZelGeProfile far = profileOf(kSquare), other = profileOf("50,50 150,50 150,150 50,150");
    // Near 1e7, adjacent doubles are about 1.9e-9 apart, more than the tolerance of 1e-9. The area
    // is therefore compared less strictly as well.
    for (ZelGeProfile* profile : {&far, &other})
        profile->moveBy({1e7, 1e7});
    EXPECT_EQ(ZelGeProfile::unite(far, other, kTol, far), XoGeOutcome::done);
    EXPECT_NEAR(far.area(), 17500, 1e-3);
    EXPECT_EQ(far.segmentCount(), 8);

    // After a rotation, no calculated point is exactly on its edge.
    const XoGeMatrix3d matrix =
        XoGeMatrix3d::translation({1e7, 7e6, 0}) * XoGeMatrix3d::rotation(1.1, XoGeVector3d::kZAxis);
    // The bulge of -1 cuts a half circle of radius 10 into the bottom side. The second shape
    // touches the right side only with its corner (100,20). The long sides of the third one pass
    // through the opening of the notch and each cross its arc and the top side, which makes four
    // points.
    ZelGeProfile notched = profileOf("0,0 40,0,-1 60,0 100,0 100,100 0,100"),
                 beside = profileOf("100,20 200,20 200,80"), across = profileOf("50,-20 50,120 70,120");
    for (ZelGeProfile* profile : {&notched, &beside, &across})
        profile->transformBy(matrix);
    EXPECT_TRUE(notched.ringAt(0)->intersects(*beside.ringAt(0)));
    std::vector<XoGePoint2d> points;
    EXPECT_TRUE(notched.ringAt(0)->intersects(*across.ringAt(0), &points));
    EXPECT_EQ(points.size(), 4u);
    const auto larger = notched.offsetCopy(12);
    ASSERT_TRUE(larger);
    // An offset of 12 closes the notch of radius 10 completely, so a plain square of 100 + 2 * 12
    // remains.
    EXPECT_NEAR(larger->area(), 124 * 124, 1e-2);
}

// However the areas are grouped on the way, the rings are those of a single step, in the same order.
TEST(Regions, UnitingManyAreasEqualsUnitingThemAtOnce) {
    for (const double spacing : {20.0, 60.0, 100.0, 200.0}) {  // from 16 layers to hardly any overlap
        std::mt19937 random(7);
        // 400 rectangles of 80 x 80 on average are spread over a square with sides of 20 *
        // spacing, so each has spacing * spacing to itself: 6400 / 400 = 16 layers for 20, but
        // 0.16 for 200. The fixed seed repeats the same rectangles on every run.
        std::uniform_real_distribution<double> place(0, spacing * 20), size(30, 130);
        std::vector<ZelGeProfile> areas;
        std::vector<XoGeEdge2d> edges;
        for (int i = 0; i < 400; ++i) {
            const double x = place(random), y = place(random), w = size(random), h = size(random);
            // Width and height are positive, so the ring is counter-clockwise and adds 1 to the
            // winding number inside it. The region above 0 further down is thus the union.
            const ZelGeRing ring(std::vector<XoGePoint2d>{{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
            areas.emplace_back(ring);
            for (const XoGeEdge2d& edge : ring.edges())
                edges.push_back(edge);
        }
        std::vector<XoGeRing2d> expected;
        XoGeArrangement2d(edges).region([](const int* winding) { return *winding > 0; }, expected);
        ZelGeProfile all;
        ASSERT_EQ(Zel::uniteAll(std::move(areas), all), XoGeOutcome::done);
        ASSERT_EQ(all.ringCount(), static_cast<int>(expected.size())) << spacing;
        // Rings are compared by index, so a different order fails even if the shapes agree.
        for (int i = 0; i < all.ringCount(); ++i)
            EXPECT_NEAR(all.ringAt(i)->signedArea(), signedArea(expected[static_cast<size_t>(i)]), 1e-5) << spacing;
    }
}

TEST(Regions, CommonBordersHaveTheFlagsOfTheFirstProfile) {
    // The cutter takes a notch out of the right side from y = 20 to 80. Five segments come from
    // the square: three whole sides and the two remaining pieces of the right one. The other three
    // come from the cutter, whose flags were cleared.
    ZelGeProfile square = profileOf(kSquare), cutter = profileOf("100,20 100,80 50,80 50,20"), result;
    for (int i = 0; i < 4; ++i)
        cutter.ringAt(0)->segmentAt(i)->setKeep(false);
    ASSERT_EQ(ZelGeProfile::subtract(square, cutter, kTol, result), XoGeOutcome::done);
    int kept = 0;
    for (const ZelGeSegment& segment : result.ringAt(0)->segments())
        kept += segment.keep();
    EXPECT_EQ(kept, 5);
    EXPECT_EQ(result.segmentCount(), 8);
}

TEST(Regions, PartLeftOfALine) {
    // The line is x = 0, pointing up. Its base point is far from the shapes and its direction is
    // not a unit vector, and neither may affect the result.
    const XoGeLine2d up(XoGePoint2d(0, 5000), XoGeVector2d(0, 3));
    const struct {
        const char *name, *shape;
        double left, right;
    } cases[] = {
        {"a disc", "10,0,1 -10,0,1", 50 * ZelGe::halfTurn, 50 * ZelGe::halfTurn},
        {"through a corner", "0,0 10,0 -10,10", 25, 25},
        {"all of it", "-30,0 -20,0 -20,9", 45, 0},
        {"none of it", "20,0 30,0 30,9", 0, 45},
        {"along an edge", "0,0 10,0 10,10 0,10", 0, 100},
    };
    for (const auto& c : cases) {
        const ZelGeProfile shape = profileOf(c.shape);
        ZelGeProfile left, right;
        EXPECT_EQ(shape.partLeftOf(up, kTol, left), c.left > 0 ? XoGeOutcome::done : XoGeOutcome::empty) << c.name;
        // The reversed line yields the other part, so the two areas add up to the whole shape.
        XoGeLine2d down = up;
        down.reverse();
        shape.partLeftOf(down, kTol, right);
        EXPECT_NEAR(left.area(), c.left, 1e-6) << c.name;
        EXPECT_NEAR(right.area(), c.right, 1e-6) << c.name;
    }
}

TEST(Regions, ValidityAndDefects) {
    // A defect lies in the course of the edges: crossings, common edges or no area. Rings without
    // a defect can still be invalid if their directions do not fit their nesting, like a clockwise
    // ring outside the others. Reversing all rings together changes nothing, and common corners
    // are allowed.
    const struct {
        const char *name, *shape;
        bool isValid, hasDefect;
    } cases[] = {
        {"a square", kSquare, true, false},
        {"clockwise", "0,100 100,100 100,0 0,0", true, false},
        {"a circle", "10,0,1 -10,0,1", true, false},
        {"a bow tie", "0,0 10,10 10,0 0,10", false, true},
        {"a hole", "0,0 90,0 90,90 0,90 / 10,10 10,20 20,20", true, false},
        {"a hole, all rings reversed", "0,90 90,90 90,0 0,0 / 20,20 10,20 10,10", true, false},
        {"a hole touching the outline: a diamond", "0,0 100,0 100,100 0,100 / 0,50 20,70 40,50 20,30", true, false},
        {"an island in a hole", "0,0 90,0 90,90 0,90 / 10,10 10,80 80,80 80,10 / 20,20 30,20 30,30", true, false},
        {"two areas with a common corner", "0,0 10,0 10,10 0,10 / 10,10 20,10 20,20 10,20", true, false},
        {"a hole outside", "0,0 10,0 10,10 0,10 / 20,0 20,9 29,0", false, false},
        {"a ring in a ring of the same direction", "0,0 90,0 90,90 0,90 / 10,10 20,10 20,20", false, false},
        {"rings that cross", "0,0 10,0 10,10 0,10 / 5,5 15,5 15,15 5,15", false, true},
        {"rings with a common edge", "0,0 10,0 10,10 0,10 / 10,0 20,0 20,10 10,10", false, true},
        {"an edge passed in both directions", "0,0 10,0 10,5 15,5 10,5 10,10 0,10", false, true},
        {"a hole that leaves the area", "0,0 10,0 10,10 0,10 / 8,8 8,12 12,12 12,8", false, true},
        {"no area", "0,0 10,0", false, true},
        {"no area between three vertices", "0,0 10,0 5,0", false, true},
        {"nothing", "", false, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(profileOf(c.shape).isValid(), c.isValid) << c.name;
        EXPECT_EQ(profileOf(c.shape).hasDefect(), c.hasDefect) << c.name;
    }
    EXPECT_TRUE(ringOf("0,0 10,10 10,0 0,10").selfIntersects());
    // The ring passes (5,5) twice, but its two branches only meet there and do not cross.
    EXPECT_FALSE(ringOf("0,0 10,0 5,5 10,10 0,10 5,5").selfIntersects());  // touches itself
}

}  // namespace

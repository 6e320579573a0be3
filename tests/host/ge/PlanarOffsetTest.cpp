/*
 * Offsets closed rings of straight and curved edges and compares the outcome, the number of rings,
 * their edges and their signed areas with values worked out by hand. Shapes are written as text,
 * parsed by ring(), and handed to offsetRing2d with one distance per edge. A positive distance
 * moves an edge to its right, so an anticlockwise ring grows and a clockwise hole shrinks. The
 * first test compares compact text made by offset(); the later ones look at the rings themselves,
 * with long, regular or slightly inexact input.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "host/ge/PlanarOffset.h"
#include "tests/support/RingText.h"

namespace {

// Describes the offset rings by area and number of edges: "17500 [8]" is one ring with 8 edges.
std::string offset(const XoGeRing2d& ring, std::vector<double> distances) {
    // A single distance stands for all edges, as offsetRing2d takes one per edge. A longer list
    // must follow the order of the ring's edges.
    if (distances.size() == 1)
        distances.assign(ring.size(), distances.front());
    std::vector<XoGeRing2d> result;
    // The tolerance is passed explicitly, because some cases below have sizes that differ from
    // twice the distance by little more or less than this.
    const XoGeOutcome outcome = offsetRing2d(ring, distances, result, 1e-8);
    std::ostringstream text;
    // Six digits hide the rounding errors that differ between a ring near the origin and one far
    // away, so both can be compared with the same text.
    text.precision(6);
    // The outcome comes first and rings are still listed after it. An "empty" outcome that leaves
    // rings behind would read "empty, ..." and fail the comparison.
    text << (outcome == XoGeOutcome::empty ? "empty" : outcome == XoGeOutcome::failed ? "failed" : "");
    for (const auto& one : result)
        text << (text.str().empty() ? "" : ", ") << signedArea(one) << " [" << one.size() << "]";
    return text.str();
}

// Edge i runs from vertex i to the next one, so {25, 0, 0, 0} lowers only the bottom side of the
// 200 x 100 rectangle: 200 * 125 = 25000. With {0, 20, 30, 0} the right and top sides move: 220 *
// 130 = 28600.
TEST(RingOffset, MovesEveryEdgeByItsOwnDistance) {
    const char* rectangle = "0,0 200,0 200,100 0,100";
    // Centre and radius. The circle has two edges, so moving it inwards by 5 leaves pi * 25 =
    // 78.5398 with two edges.
    const char* circle = "@0,0 10";
    // The third number of a vertex is the bulge of the edge that starts there, the tangent of a
    // quarter of the arc's angle. 0.4142 makes quarter circles, here of radius 10. Inwards by 5
    // they keep radius 5: 90 * 90 - (4 - pi) * 25 = 8078.54. By 15 they are used up and the sides
    // meet in sharp corners, 70 * 70 = 4900.
    const char* rounded =
        "10,0 90,0,0.414213562373095 100,10 100,90,0.414213562373095 90,100 10,100,0.414213562373095 "
        "0,90 0,10,0.414213562373095";
    // Areas follow from the shapes. Where a mouth 6 wide closes by 4 on each side, the outline
    // becomes 58 * 58 = 3364 and the court inside a hole of 22 * 22 = 484, which counts as
    // negative. Where only half of a straight side moves by 10, a step joins the halves, so five
    // edges become six.
    const struct {
        const char* name;
        const char* ring;
        std::vector<double> distances;
        const char* expected;
    } cases[] = {
        {"all sides", rectangle, {10}, "26400 [4]"},
        {"too far to compute", rectangle, {-1e308}, "failed"},
        {"one side", rectangle, {25, 0, 0, 0}, "25000 [4]"},
        {"two sides", rectangle, {0, 20, 30, 0}, "28600 [4]"},
        {"one side past the opposite one", rectangle, {-110, 0, 0, 0}, "empty"},
        {"shrunk to less than nothing", "0,0 10,0 10,10 0,10", {-6}, "empty"},
        {"both legs last", "0,0 100,0 100,20 20,20 20,100 0,100", {-5}, "1700 [6]"},
        {"the thin leg vanishes", "0,0 100,0 100,20 60,20 60,100 0,100", {-12}, "2736 [4]"},
        {"a slightly wider leg stays", "0,0 20,0 20,10 8.01,10 8.01,40 0,40", {-4}, "24.3 [6]"},
        {"a thin neck parts",
         "0,0 40,0 40,15 60,15 60,0 100,0 100,40 60,40 60,25 40,25 40,40 0,40",
         {-6},
         "784 [4], 784 [4]"},
        {"a neck closes exactly at the end, after others",
         "0,-12 16,-12 16,-4 22,-4 22,-6 28,-6 28,-2 42,-2 42,24 28,24 28,20 22,20 22,22 16,22 16,10 0,10",
         {-7},
         "96 [4], 16 [4]"},
        {"a mouth closes",
         "0,0 50,0 50,22 40,22 40,10 10,10 10,40 40,40 40,28 50,28 50,50 0,50",
         {4},
         "3364 [4], -484 [4]"},
        {"a notch fills: no seam", "0,0 40,0 40,10 60,10 60,0 100,0 100,100 0,100", {20}, "19600 [4]"},
        {"a straight vertex parts", "0,0 50,0 100,0 100,100 0,100", {10, 0, 0, 0, 0}, "10500 [6]"},
        {"a hole gets smaller", "0,0 0,20 20,20 20,0", {5}, "-100 [4]"},
        {"a circle", circle, {-5}, "78.5398 [2]"},
        {"a circle, past its middle", circle, {-15}, "empty"},
        {"half a disc", "10,0,1 -10,0", {-2}, "68.8675 [2]"},
        {"round corners", rounded, {-5}, "8078.54 [8]"},
        {"round corners become sharp", rounded, {-15}, "4900 [4]"},
        {"a round notch closes to a hole", "0,0 40,0,-1 60,0 100,0 100,100 0,100", {7}, "12996 [4], -28.2743 [2]"},
        {"and vanishes", "0,0 40,0,-1 60,0 100,0 100,100 0,100", {12}, "15376 [4]"},
        {"a round notch as wide as its wall vanishes exactly", "0,0 6,0 6,30,-1 0,30", {3}, "396 [5]"},
        {"nearly parallel legs",
         "4.7193,-3.7052 14.5997,8.8796 20.8921,3.9394 24.5973,8.6587 29.3166,4.9535 36.7269,14.3921 5.265,39.0932 "
         "-2.1454,29.6546 -0.5723,28.4196 -4.2774,23.7003 6.7343,15.0549 -3.1462,2.4701",
         {-9},
         "empty"},
        {"a thin wall stays beside a leg that closes",
         "0,0 100.05,0 100.05,200 200,200 200,300 0,300",
         {-50},
         "10 [4]"},
        {"a leg closes only within the tolerance",
         "0,0 7.400000579199,0 7.399999711026,7.400000082922 -29.599999587995,7.399999835466 "
         "-29.599999587981,-0.000000743758 -44.399999382018,-0.000001115672 -44.399999010126,-14.800000909671 "
         "-36.999999795338,-14.800000537786 -36.999999299057,-7.400000826708 -29.599999587967,-7.400001322982 "
         "-29.599999216089,-14.800000537757 -7.399998842903,-14.800000165872 -7.399999711076,-7.40000008295 "
         "0.000000868173,-7.400000082922",
         {-7.4},
         "54.76 [4]"},
        {"what is left is narrower than the tolerance",
         "9999960.410326,2999995.450529 9999953.270763,2999997.39646 9999945.48704,2999968.83821 "
         "9999952.626602,2999966.892279 9999956.518464,2999981.171404 9999970.797589,2999977.279542 "
         "9999972.74352,2999984.419105 9999958.464395,2999988.310966",
         {-7.4},
         "empty"},
    };
    // Each shape is also tried far from the origin. Doubles near 2e7 are about 4e-9 apart, which
    // is still below the tolerance of 1e-8, so the result has to be the same.
    for (const auto& c : cases)
        for (const XoGeVector2d& place : {XoGeVector2d(), XoGeVector2d(1e7, -2e7)}) {
            // Parsed anew for each place, so that the shifts don't add up. An edge stores both of
            // its ends, and both have to move or the ring would come apart.
            XoGeRing2d given = ring(c.ring);
            for (XoGeEdge2d& edge : given)
                edge.start += place, edge.end += place;
            EXPECT_EQ(offset(given, c.distances), c.expected) << c.name << " at " << place.x;
        }
}

// Long rings are offset with a faster method than short ones. With a repeating pattern, the change of area per tooth
// must be the same for both.
TEST(RingOffset, FastMethodForLongRingsMatchesGeneralMethod) {
    // Builds a comb 100 high with teeth of width 10 along its lower side and gives its area after
    // the offset. The ring has 4 * teeth + 3 edges: 35 for 8 teeth, 435 for 108. The edge from (3,
    // 1) to (7, 2) of each tooth carries the bulge. Any other number of rings than one gives 0,
    // which shows up as a wrong area.
    const auto areaAfter = [](int teeth, double distance, double bulge) {
        std::string text = "0,100";
        for (int i = 0; i < teeth; ++i)
            for (const auto& [x, y] : {std::pair{0, 0}, {2, -1}, {3, 1}, {7, 2}})
                text += " " + std::to_string(10 * i + x) + "," + std::to_string(y) +
                        (x == 3 ? "," + std::to_string(bulge) : "");
        const std::string right = " " + std::to_string(10 * teeth);
        const XoGeRing2d comb = ring((text + right + ",0" + right + ",100").c_str());
        std::vector<XoGeRing2d> result;
        EXPECT_EQ(offsetRing2d(comb, std::vector(comb.size(), distance), result), XoGeOutcome::done);
        return result.size() == 1 ? signedArea(result[0]) : 0;
    };
    for (const double bulge : {0.0, 0.3, -0.2})
        for (const double distance : {-8.0, -1.0, 3.0}) {
            // The ends of the comb add the same to each area, so the difference between 9 and 8
            // teeth is what one tooth adds. 108 teeth are 8 and 100 more.
            const double short8 = areaAfter(8, distance, bulge), perTooth = areaAfter(9, distance, bulge) - short8;
            EXPECT_NEAR(areaAfter(108, distance, bulge), short8 + 100 * perTooth, 1e-6) << distance << " " << bulge;
        }
}

// The sides of all teeth vanish at the same moment.
TEST(RingOffset, TeethOfAGearMeetInTheSameWay) {
    // Four corners per tooth make 120 edges, 3 degrees apart.
    constexpr int kTeeth = 30;
    XoGeRing2d gear;
    // Of each four corners the first two lie at the foot of a tooth, at radius 80, and the next
    // two on its tip, at 95.
    for (int corner = 0; corner < 4 * kTeeth; ++corner) {
        const XoGeVector2d radius(corner % 4 < 2 ? 80 : 95, 0);
        gear.push_back({XoGePoint2d() + radius.rotateBy(std::numbers::pi / 2 / kTeeth * corner), {}});
    }
    // The ends are filled in once all starts are known. The remainder leads the last edge back to
    // the first corner, which closes the ring.
    for (size_t i = 0; i < gear.size(); ++i)
        gear[i].end = gear[(i + 1) % gear.size()].start;
    std::vector<XoGeRing2d> result;
    EXPECT_EQ(offsetRing2d(gear, std::vector(gear.size(), 49.0), result), XoGeOutcome::done);
    ASSERT_EQ(result.size(), 1u);
    // One edge per tooth is left: the tips, which lie further out, have grown together over the
    // gaps and swallowed the feet and sides.
    EXPECT_EQ(result[0].size(), kTeeth);
}

// Rooms of 40 x 40 stand 60 apart. By -5 a neck shrinks to exactly no height and each room to 30 *
// 30 = 900. By -6 its sides pass each other and the rooms keep 28 * 28 = 784. Two rooms make a
// ring of 16 edges, 40 rooms one of 320.
TEST(RingOffset, LongRingFallsApartLikeAShortOne) {
    for (const int rooms : {2, 40})  // squares in a row, joined by necks that are 10 high
        for (const auto& [distance, area] : {std::pair{-5.0, 900}, {-6.0, 784}}) {
            std::string there, back;
            for (int i = 0; i < rooms; ++i) {
                const auto corner = [i](int x, int y) {
                    return std::to_string(60 * i + x) + "," + std::to_string(y) + " ";
                };
                // The lower corners are appended from left to right and the upper ones put in
                // front of the earlier ones, so that they run from right to left. Together they
                // form one anticlockwise ring.
                there += corner(0, 15) + corner(0, 0) + corner(40, 0) + corner(40, 15);
                back = corner(40, 25) + corner(40, 40) + corner(0, 40) + corner(0, 25) + back;
            }
            const std::string each = std::to_string(area);
            // The text also fixes the order of the rings: an outer room has to come first and
            // last, with the inner ones between.
            std::string expected = each + " [6]";  // the outer rooms keep the two vertices of a missing neck
            for (int i = 2; i < rooms; ++i)
                expected += ", " + each + " [4]";
            expected += ", " + each + " [6]";
            EXPECT_EQ(offset(ring(there + back), {distance}), expected) << rooms << " rooms, by " << distance;
        }
}

// Both sides of such a leg move to the same line, but not exactly, since the corners of a turned ring are rounded.
TEST(RingOffset, NothingIsLeftOfLegsTwiceTheDistanceWide) {
    // The areas are what remains of the wider parts. For the L, the foot of 20 x 10 becomes 12 * 2
    // = 24 and the leg 8 wide is gone. For the court, the gate 8 wide closes: 58 * 58 - 22 * 22 =
    // 2880, in two rings.
    const struct {
        const char* name;
        const char* ring;
        double distance;
        size_t rings;
        double area;
    } cases[] = {
        {"rectangle", "0,0 30,0 30,8 0,8", -4, 0, 0},
        {"square", "0,0 8,0 8,8 0,8", -4, 0, 0},
        {"half a ring road", "20,0 28,0,1 -28,0 -20,0,-1", -4, 0, 0},
        {"L", "0,0 20,0 20,10 8,10 8,40 0,40", -4, 1, 24},
        {"U", "0,0 40,0 40,40 32,40 32,12 8,12 8,40 0,40", -4, 1, 128},
        {"T", "0,0 40,0 40,12 24,12 24,40 16,40 16,12 0,12", -4, 1, 128},
        {"H", "0,0 20,0 20,16 40,16 40,0 60,0 60,40 40,40 40,24 20,24 20,40 0,40", -4, 2, 768},
        {"comb", "0,0 62,0 62,50 54,50 54,20 44,20 44,50 36,50 36,20 26,20 26,50 18,50 18,20 8,20 8,50 0,50", -4, 1,
         648},
        {"two rooms and a door", "0,0 40,0 40,16 60,16 60,0 100,0 100,40 60,40 60,24 40,24 40,40 0,40", -4, 2, 2048},
        {"slots", "0,0 66,0 66,50 56,50 56,20 48,20 48,50 38,50 38,20 30,20 30,50 0,50", 4, 1, 4292},
        {"court with a gate", "0,0 50,0 50,21 40,21 40,10 10,10 10,40 40,40 40,29 50,29 50,50 0,50", 4, 2, 2880},
    };
    // Turns the ring about the origin, shifts it and rounds the corners to a grid of the given
    // decimals. Bulges stay as they are, since turning and shifting don't change the angle of an
    // arc.
    const auto rounded = [](const XoGeRing2d& ring, double angle, double place, int decimals) {
        const double unit = std::pow(10, -decimals);
        XoGeRing2d result(ring);
        for (XoGeEdge2d& edge : result)
            for (XoGePoint2d* point : {&edge.start, &edge.end}) {
                // The shared corner of two edges is computed twice from equal numbers, so it
                // rounds to the same point and the ring stays closed.
                const XoGeVector2d turned = point->asVector().rotateBy(angle) + XoGeVector2d(place, place / 3);
                *point = {std::round(turned.x / unit) * unit, std::round(turned.y / unit) * unit};
            }
        return result;
    };
    // Finds an edge that runs nearly straight back along the one before it. Such a spike is what a
    // closed leg would leave behind; its area is almost nothing, so the area alone wouldn't show
    // it.
    const auto turnsBack = [](const XoGeRing2d& ring) {
        for (size_t i = 0; i < ring.size(); ++i)
            if (ring[i].directionAt(1).dotProduct(ring[(i + 1) % ring.size()].directionAt(0)) < -0.999)
                return true;
        return false;
    };
    // Each shape is tried in 60 ways: five angles, four places and three grids.
    for (const auto& c : cases)
        for (const double angle : {0.0, 0.2, 0.7, 1.3, 2.9})
            for (const double place : {0.0, 1e3, 1e5, 1e7})
                for (const int decimals : {3, 4, 6}) {
                    const XoGeRing2d given = rounded(ring(c.ring), angle, place, decimals);
                    std::vector<XoGeRing2d> result;
                    const XoGeOutcome outcome = offsetRing2d(given, std::vector(given.size(), c.distance), result);
                    SCOPED_TRACE(testing::Message() << c.name << " turned by " << angle << " at " << place << " with "
                                                    << decimals << " decimals");
                    EXPECT_EQ(outcome, c.rings ? XoGeOutcome::done : XoGeOutcome::empty);
                    EXPECT_EQ(result.size(), c.rings);
                    // Rounding moves a side by about one grid step at most, and the area changes
                    // by that times the length of the sides. The allowance is 0.2 for three
                    // decimals and 0.0002 for six.
                    EXPECT_NEAR(area(result), c.area, 200 * std::pow(10, -decimals));
                    EXPECT_TRUE(std::ranges::none_of(result, turnsBack));
                }
}

// Marks and source are numbered alike, with source 10 higher. The check needs no order of the
// resulting edges: it fails as soon as one edge carries the values of two different ones.
TEST(RingOffset, KeepsMarksOfEdges) {
    XoGeRing2d square = ring("0,0 10,0 10,10 0,10");
    for (uint32_t i = 0; i < 4; ++i)
        square[i].marks = i, square[i].source = 10 + i;
    std::vector<XoGeRing2d> result;
    // Has to stop the test on failure, because result[0] is read below.
    ASSERT_EQ(offsetRing2d(square, {1, 1, 1, 1}, result), XoGeOutcome::done);
    for (const auto& edge : result[0])
        EXPECT_EQ(edge.source, 10 + static_cast<int>(edge.marks));
    // Without this, a ring that had lost edges could pass the loop above.
    EXPECT_EQ(result[0].size(), 4u);
}

}  // namespace

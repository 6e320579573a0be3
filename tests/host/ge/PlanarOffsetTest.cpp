#include <gtest/gtest.h>

#include "host/ge/PlanarOffset.h"
#include "tests/support/RingText.h"

namespace {

// Describes the offset rings by area and number of edges: "17500 [8]" is one ring with 8 edges.
std::string offset(const XoGeRing2d& ring, std::vector<double> distances) {
    if (distances.size() == 1)
        distances.assign(ring.size(), distances.front());
    std::vector<XoGeRing2d> result;
    const XoGeOutcome outcome = offsetRing2d(ring, distances, result, 1e-8);
    std::ostringstream text;
    text.precision(6);
    text << (outcome == XoGeOutcome::empty ? "empty" : outcome == XoGeOutcome::failed ? "failed" : "");
    for (const auto& one : result)
        text << (text.str().empty() ? "" : ", ") << signedArea(one) << " [" << one.size() << "]";
    return text.str();
}

TEST(RingOffset, MovesEveryEdgeByItsOwnDistance) {
    const char* rectangle = "0,0 200,0 200,100 0,100";
    const char* circle = "@0,0 10";
    const char* rounded =
        "10,0 90,0,0.414213562373095 100,10 100,90,0.414213562373095 90,100 10,100,0.414213562373095 "
        "0,90 0,10,0.414213562373095";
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
    };
    for (const auto& c : cases)
        for (const XoGeVector2d& place : {XoGeVector2d(), XoGeVector2d(1e7, -2e7)}) {
            XoGeRing2d given = ring(c.ring);
            for (XoGeEdge2d& edge : given)
                edge.start += place, edge.end += place;
            EXPECT_EQ(offset(given, c.distances), c.expected) << c.name << " at " << place.x;
        }
}

// Long rings are offset with a faster method than short ones. With a repeating pattern, the change of area per tooth
// must be the same for both.
TEST(RingOffset, FastMethodForLongRingsMatchesGeneralMethod) {
    const auto areaAfter = [](int teeth, double distance) {
        std::string text = "0,100";
        for (int i = 0; i < teeth; ++i)
            for (const auto& [x, y] : {std::pair{0, 0}, {2, -1}, {3, 1}, {7, 2}})
                text += " " + std::to_string(10 * i + x) + "," + std::to_string(y);
        const std::string right = " " + std::to_string(10 * teeth);
        const XoGeRing2d comb = ring((text + right + ",0" + right + ",100").c_str());
        std::vector<XoGeRing2d> result;
        EXPECT_EQ(offsetRing2d(comb, std::vector(comb.size(), distance), result), XoGeOutcome::done);
        return result.size() == 1 ? signedArea(result[0]) : 0;
    };
    for (const double distance : {-8.0, -1.0, 3.0}) {
        const double perTooth = areaAfter(9, distance) - areaAfter(8, distance);
        EXPECT_NEAR(areaAfter(108, distance), areaAfter(8, distance) + 100 * perTooth, 1e-6) << distance;
    }
}

TEST(RingOffset, LongRingFallsApartLikeAShortOne) {
    for (const int rooms : {2, 40})  // squares in a row, joined by necks that are 10 high
        for (const auto& [distance, area] : {std::pair{-5.0, 900}, {-6.0, 784}}) {
            std::string there, back;
            for (int i = 0; i < rooms; ++i) {
                const auto corner = [i](int x, int y) {
                    return std::to_string(60 * i + x) + "," + std::to_string(y) + " ";
                };
                there += corner(0, 15) + corner(0, 0) + corner(40, 0) + corner(40, 15);
                back = corner(40, 25) + corner(40, 40) + corner(0, 40) + corner(0, 25) + back;
            }
            const std::string each = std::to_string(area);
            std::string expected = each + " [6]";  // the outer rooms keep the two vertices of a missing neck
            for (int i = 2; i < rooms; ++i)
                expected += ", " + each + " [4]";
            expected += ", " + each + " [6]";
            EXPECT_EQ(offset(ring(there + back), {distance}), expected) << rooms << " rooms, by " << distance;
        }
}

TEST(RingOffset, KeepsMarksOfEdges) {
    XoGeRing2d square = ring("0,0 10,0 10,10 0,10");
    for (uint32_t i = 0; i < 4; ++i)
        square[i].marks = i, square[i].source = 10 + i;
    std::vector<XoGeRing2d> result;
    ASSERT_EQ(offsetRing2d(square, {1, 1, 1, 1}, result), XoGeOutcome::done);
    for (const auto& edge : result[0])
        EXPECT_EQ(edge.source, 10 + static_cast<int>(edge.marks));
    EXPECT_EQ(result[0].size(), 4u);
}

}  // namespace

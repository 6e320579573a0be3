/*
 * Checks how XoGeArrangement2d cuts edges and arcs at their crossings and builds areas or faces
 * from the pieces. The edges of both operands go into one arrangement, which reports for each
 * place how often the rings of each operand wind around it, and a callback decides from these
 * numbers what belongs to the result. Fixed cases compare area and number of edges as text. Random
 * shapes have no known result, so they are checked by sums of areas that must hold for any two
 * shapes.
 */
#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "host/ge/PlanarArrangement.h"
#include "tests/support/RingText.h"

namespace {

using Rings = std::vector<XoGeRing2d>;
enum Operation { kUnion, kCommon, kDifference };

bool isIn(Operation operation, const int* winding) {
    // Any winding but zero counts as inside, so clockwise rings and rings that overlap themselves
    // are areas as well.
    const bool a = winding[0] != 0, b = winding[1] != 0;
    return operation == kUnion ? a || b : operation == kCommon ? a && b : a && !b;
}

XoGeOutcome combine(const Rings& a, Operation operation, const Rings& b, Rings& result) {
    // The second argument of edgesOf is the index under which isIn finds the winding of that
    // operand.
    auto edges = edgesOf(a, 0);
    for (const auto& edge : edgesOf(b, 1))
        edges.push_back(edge);
    return XoGeArrangement2d(edges, 1e-8)
        .region([operation](const int* winding) { return isIn(operation, winding); }, result);
}

bool isValid(const Rings& rings) {
    // Outlines run counterclockwise and holes clockwise, so a good result winds around each place
    // once or not at all. Overlapping rings would give 2, and a lone clockwise ring -1.
    return XoGeArrangement2d(edgesOf(rings), 1e-8).isSimple([](const int* winding) {
        return winding[0] == 0 || winding[0] == 1;
    });
}

// Describes a result by area and number of edges: "17500 [8]" is one ring with 8 edges.
std::string describe(XoGeOutcome outcome, const Rings& rings) {
    std::ostringstream text;
    // Seven digits hide rounding but still show the arcs: half a circle of radius 20 adds 628.32
    // to the square.
    text.precision(7);
    text << (outcome == XoGeOutcome::empty ? "empty" : outcome == XoGeOutcome::failed ? "failed" : "");
    for (const auto& ring : rings)
        text << (text.str().empty() ? "" : ", ") << signedArea(ring) << " [" << ring.size() << "]";
    return text.str();
}

TEST(Arrangement, CombinesAreas) {
    const char* square = "0,0 100,0 100,100 0,100";
    // A vertex that exists only because of a cut disappears again if the outline goes straight on
    // there, so two squares side by side have 4 edges. A straight vertex of the input stays and
    // makes it 5. Holes have negative areas.
    const struct {
        const char* name;
        const char* a;
        Operation operation;
        const char* b;
        const char* expected;
    } cases[] = {
        {"overlapping squares", square, kUnion, "50,50 150,50 150,150 50,150", "17500 [8]"},
        {"side by side: no seam", square, kUnion, "100,0 200,0 200,100 100,100", "20000 [4]"},
        {"touching in a corner", square, kUnion, "100,100 200,100 200,200 100,200", "10000 [4], 10000 [4]"},
        {"equal squares", square, kDifference, square, "empty"},
        {"the user's own straight vertex stays", "0,0 50,0 100,0 100,100 0,100", kUnion, "100,0 200,0 200,100 100,100",
         "20000 [5]"},
        {"a circle on an edge", square, kUnion, "@100,50 20", "10628.32 [7]"},
        {"the same cut out", square, kDifference, "@100,50 20", "9371.681 [7]"},
        {"half a circle", "@0,0 10", kDifference, "0,-50 50,-50 50,50 0,50", "157.0796 [3]"},
        {"a circle, and a square that starts in its middle", "@0,0 10", kUnion, "0,-10 20,-10 20,10 0,10",
         "557.0796 [5]"},
        {"a hole that touches the outline in a point", square, kDifference, "50,0 70,20 50,40 30,20",
         "10000 [4], -800 [4]"},
        {"a ring in a ring", square, kDifference, "10,10 90,10 90,90 10,90 / 40,40 40,60 60,60 60,40",
         "10000 [4], -6400 [4], 400 [4]"},
        {"a triangle beside an edge that is horizontal but for rounding", "5672,2 5654,44 5654,86 5587,96", kUnion,
         "5884,161 5661,136 5661,45.06997423631212 5646,45.069974236312113 / "
         "5757,45.069974236312113 5758,47 5757,47",
         "2385.212 [8], 9324.022 [3], 0.9650129 [3]"},
    };
    for (const auto& c : cases) {
        Rings result;
        const XoGeOutcome outcome = combine(rings(c.a), c.operation, rings(c.b), result);
        EXPECT_EQ(describe(outcome, result), c.expected) << c.name;
        EXPECT_TRUE(isValid(result)) << c.name;
    }
}

TEST(Arrangement, KeepsGivenCoordinatesAndMarks) {
    // Coordinates are exact even far from the origin, and the marks of the first operand are kept.
    Rings a = rings("10000000,10000000 10000100,10000000 10000100,10000100 10000000,10000100");
    Rings b = rings("10000050,10000050 10000150,10000050 10000150,10000150 10000050,10000150");
    Rings result;
    EXPECT_EQ(describe(combine(a, kUnion, b, result), result), "17500 [8]");
    // Compared exactly, because a vertex that was given must come back without rounding.
    EXPECT_EQ(result[0][0].start.x, 10000000);

    a = rings("0,0 100,0 100,100 0,100"), b = rings("0,0 100,0 100,50 0,50");
    for (auto& edge : a[0])
        edge.marks = 7;
    // The operands change places here: the unmarked lower half comes first, so its marks win where
    // both outlines coincide. The corners and the two vertices at height 50, where marks 0 meet
    // marks 7, make 6 edges.
    ASSERT_EQ(combine(b, kUnion, a, result), XoGeOutcome::done);
    EXPECT_EQ(describe(XoGeOutcome::done, result), "10000 [6]");  // vertices between different marks are kept
    EXPECT_EQ(result[0][0].marks, 0u);
}

TEST(Arrangement, DistinguishesFailureFromEmptyResult) {
    Rings result;
    std::vector<XoGeEdge2d> open = ring("0,0 10,0 10,10 0,10");
    // Without its last side the ring encloses nothing. That must be reported as a failure, since
    // an empty result would look like a valid answer.
    open.pop_back();
    const auto inside = [](const int* winding) { return winding[0] != 0; };
    EXPECT_EQ(XoGeArrangement2d(open).region(inside, result), XoGeOutcome::failed);
    const std::vector<XoGeEdge2d> broken = {{{0, 0}, {std::nan(""), 0}}, {{std::nan(""), 0}, {0, 0}}};
    EXPECT_EQ(XoGeArrangement2d(broken).region(inside, result), XoGeOutcome::failed);
    // The tolerance 5 is larger than the whole triangle, which must not quietly vanish.
    EXPECT_EQ(XoGeArrangement2d(ring("0,0 1,0 1,1"), 5).region(inside, result), XoGeOutcome::failed);
    EXPECT_EQ(XoGeArrangement2d({}).region(inside, result), XoGeOutcome::empty);
}

TEST(Arrangement, FindsEveryFace) {
    // A rectangle, a line across it, a dead end, and an island in the right half.
    auto edges = edgesOf(rings("0,0 20,0 20,10 0,10 / 12,2 14,2 14,4 12,4"));
    edges.push_back({{8, -1}, {8, 11}});
    edges.push_back({{8, 5}, {10, 5}});
    std::vector<Rings> faces;
    ASSERT_EQ(XoGeArrangement2d(edges).faces(faces), XoGeOutcome::done);
    std::vector<double> areas;
    for (const auto& face : faces)
        areas.push_back(area(face));
    // The line divides 200 into 80 and 120, and the island takes 4 from the right part and is a
    // face itself. The dead end and the parts of the line that stick out bound nothing.
    EXPECT_EQ(areas, (std::vector<double>{80, 116, 4}));
}

// Random areas whose vertices are on a coarse grid, so that they meet in all difficult ways: vertices on edges,
// overlapping edges and arcs that touch.
class RandomAreas {
public:
    // Odd seeds turn the grid, so that equal places no longer have round coordinates, and two of
    // three seeds move it far from the origin, where doubles are coarser.
    explicit RandomAreas(int seed) : m_random(seed), m_turn(seed % 2 ? pick(0, 6) : 0), m_shift(seed % 3 * 1e5) {}

    Rings next() {
        std::vector<XoGeEdge2d> edges;
        for (int count = pick(1, 3); count > 0; --count) {
            // Two edges are enough for a ring, because arcs can enclose an area between two
            // points.
            XoGeRing2d ring(pick(2, 7));
            for (auto& edge : ring) {
                const XoGeVector2d place(pick(0, 6) * 10, pick(0, 6) * 10);
                edge.start = XoGePoint2d(m_shift, -m_shift) + place.rotateBy(m_turn);
                // The bulge is the tangent of a quarter of the arc's angle: 1 is a half circle,
                // sqrt(2) - 1 a quarter and sqrt(2) + 1 three quarters. On the grid such arcs
                // often touch or coincide. The zeros make many edges straight.
                const double bulges[] = {0, 0, 0, 0, 1, -1, std::sqrt(2) - 1, 1 - std::sqrt(2), std::sqrt(2) + 1, 0.2};
                edge.bulge = bulges[pick(0, 9)];
            }
            for (size_t i = 0; i < ring.size(); ++i)
                ring[i].end = ring[(i + 1) % ring.size()].start;
            edges.insert(edges.end(), ring.begin(), ring.end());
        }
        Rings result;
        // Random rings cross themselves, so they are first resolved into plain areas. The sums of
        // areas below need operands that cover each place once.
        XoGeArrangement2d(edges, 1e-8).region([](const int* winding) { return winding[0] != 0; }, result);
        return result;
    }

private:
    int pick(int from, int to) { return std::uniform_int_distribution<int>(from, to)(m_random); }

    // Must stay the first member: the constructor calls pick for the turn, which already uses the
    // generator.
    std::mt19937 m_random;
    double m_turn, m_shift;
};

TEST(Arrangement, AreasOfRandomShapesAddUp) {
    for (int seed = 0; seed < 150; ++seed) {
        RandomAreas random(seed);
        const Rings a = random.next(), b = random.next();
        if (a.empty() || b.empty())
            continue;
        Rings both, common, rest;
        // An empty result is allowed, as the shapes may not meet at all.
        ASSERT_NE(combine(a, kUnion, b, both), XoGeOutcome::failed) << seed;
        ASSERT_NE(combine(a, kCommon, b, common), XoGeOutcome::failed) << seed;
        ASSERT_NE(combine(a, kDifference, b, rest), XoGeOutcome::failed) << seed;
        // The sum of both areas counts the common part twice. For the overlapping squares above,
        // 17500 + 2500 = 10000 + 10000.
        ASSERT_NEAR(area(both) + area(common), area(a) + area(b), 1e-4) << seed;
        ASSERT_NEAR(area(rest) + area(common), area(a), 1e-4) << seed;
        ASSERT_TRUE(isValid(a) && isValid(both) && isValid(common) && isValid(rest)) << seed;
    }
}

}  // namespace

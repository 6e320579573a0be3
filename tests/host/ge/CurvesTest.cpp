/*
 * Checks the curves in space, the flat curves, planes and polyhedra against results that can be
 * worked out by hand. Most tests walk a table of named cases, and the name is printed when a case
 * fails. The curves are mostly used through their base classes, so one loop covers lines, rays,
 * segments, arcs and chains. Sizes such as radius 5 with the points (3, 4) and (5, 0) keep the
 * expected coordinates simple.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "host/ge/Curves3d.h"
#include "host/ge/Polyhedron.h"

namespace {

constexpr double kPi = std::numbers::pi;
// Sine and cosine of 45 degrees. It gives the middle of a quarter circle, which the arc through
// three points needs.
const double kHalf = std::sqrt(0.5);

using CurvePtr = std::unique_ptr<XoGeCurve3d>;
CurvePtr segment(XoGePoint3d from, XoGePoint3d to) {
    return std::make_unique<XoGeLineSeg3d>(from, to);
}
CurvePtr arc(XoGePoint3d start, XoGePoint3d middle, XoGePoint3d end) {
    return std::make_unique<XoGeCircArc3d>(start, middle, end);
}

// A segment of length 10 to the right, a half circle of radius 5 upwards, and a segment back: a U on its side.
XoGeCompositeCurve3d sidewaysU() {
    // Each curve starts where the one before it ends, and the list is moved because it owns its
    // curves.
    std::vector<CurvePtr> curves;
    curves.push_back(segment({0, 0, 0}, {10, 0, 0}));
    curves.push_back(arc({10, 0, 0}, {15, 5, 0}, {10, 10, 0}));
    curves.push_back(segment({10, 10, 0}, {0, 10, 0}));
    return XoGeCompositeCurve3d(std::move(curves));
}

TEST(Curves, FindClosestPoint) {
    const auto quarter = arc({5, 0, 0}, {5 * kHalf, 5 * kHalf, 0}, {0, 5, 0});
    const XoGeCircArc3d circle({0, 0, 0}, {0, 0, 1}, 5);
    const XoGeCompositeCurve3d u = sidewaysU();
    const struct {
        const char* name;
        // The reference keeps a temporary curve of the table alive as long as the table itself.
        // This holds only while the struct is filled with braces and has no constructor.
        const XoGeCurve3d& curve;
        XoGePoint3d from, expected;
    } cases[] = {
        {"beyond the end of a segment", XoGeLineSeg3d({0, 0, 0}, {2, 0, 0}), {5, 1, 0}, {2, 0, 0}},
        {"behind a ray", XoGeRay3d({1, 0, 0}, XoGeVector3d(1, 0, 0)), {-5, 1, 0}, {1, 0, 0}},
        {"beside a line", XoGeLine3d({1, 0, 0}, XoGeVector3d(3, 0, 0)), {-5, 1, 7}, {-5, 0, 0}},
        {"above an arc", *quarter, {3, 3, 9}, {5 * kHalf, 5 * kHalf, 0}},
        {"past the end of an arc", *quarter, {-3, 9, 0}, {0, 5, 0}},
        {"before its start", *quarter, {3, -9, 0}, {5, 0, 0}},
        {"a circle from inside", circle, {0, -1, 0}, {0, -5, 0}},
        {"a chain, on its arc", u, {20, 5, 0}, {15, 5, 0}},
        {"a chain, on its last part", u, {3, 9, 0}, {3, 10, 0}},
    };
    // A foot point outside a bounded curve is replaced by the nearer end: (-3, 9) lies past 90
    // degrees on the quarter circle, so the answer is its end (0, 5). A ray does this only at its
    // start, and a line never.
    for (const auto& c : cases) {
        EXPECT_TRUE(c.curve.closestPoint(c.from).isEqualTo(c.expected)) << c.name;
        EXPECT_TRUE(c.curve.isOn(c.expected)) << c.name;
    }
}

TEST(Curves, MeasureDistanceToOtherCurve) {
    const XoGeCircArc3d circle({0, 0, 0}, {0, 0, 1}, 5), turned({20, 0, 0}, {1, 0, 0}, 5);
    // The segments end to end are 3 apart in x and 4 in y, so 5. For the two circles the nearest
    // point of the turned one is (20, 5, 0) or (20, -5, 0), at the distance sqrt(400 + 25) from
    // the centre of the other, whose radius is then taken off.
    const struct {
        const char* name;
        const XoGeCurve3d &a, &b;
        double expected;
    } cases[] = {
        {"skew lines", XoGeLine3d({0, 0, 0}, XoGeVector3d(1, 0, 0)), XoGeLine3d({0, 0, 3}, XoGeVector3d{0, 1, 0}), 3},
        {"parallel segments end to end", XoGeLineSeg3d({0, 0, 0}, {1, 0, 0}), XoGeLineSeg3d({4, 4, 0}, {9, 4, 0}), 5},
        {"segment ending before the crossing", XoGeLineSeg3d({0, 0, 0}, {1, 0, 0}),
         XoGeRay3d({3, -1, 0}, XoGeVector3d(0, 1, 0)), 2},
        {"ray over a circle", circle, XoGeRay3d({9, 1, 2}, XoGeVector3d(-1, 0, 0)), 2},
        {"segment inside a circle", circle, XoGeLineSeg3d({-1, 0, 0}, {2, 0, 0}), 3},
        {"line beside a circle", XoGeLine3d({0, 8, 0}, XoGeVector3d(1, 0, 0)), circle, 3},
        {"circles at a right angle", circle, turned, std::sqrt(425) - 5},
    };
    for (const auto& c : cases) {
        // Both orders are measured, because the result must not depend on which of two different
        // kinds of curve is asked.
        EXPECT_NEAR(c.a.distanceTo(c.b), c.expected, 1e-9) << c.name;
        EXPECT_NEAR(c.b.distanceTo(c.a), c.expected, 1e-9) << c.name;
    }
}

TEST(Curves, ChainKeepsParameterLengthsOfItsCurves) {
    XoGeCompositeCurve3d u = sidewaysU();
    EXPECT_NEAR(u.interval().upperBound(), 2 + kPi, 1e-12);  // 1 for each segment, pi for the half circle
    // Parameter 1 is the end of the first segment, and half of pi more is the top of the half
    // circle.
    EXPECT_TRUE(u.evalPoint(1 + kPi / 2).isEqualTo({15, 5, 0}));
    EXPECT_NEAR(u.length(), 20 + 5 * kPi, 1e-9);
    // Parameter 0.5 is 5 along the first segment. The length 5 + 2.5 pi uses up the other 5 and
    // then half of the arc, whose length is 5 pi.
    EXPECT_TRUE(u.evalPoint(u.paramAtLength(0.5, 5 + 2.5 * kPi)).isEqualTo({15, 5, 0}));
    // The last segment covers its length of 10 within one unit of parameter, so the derivative
    // isn't a unit vector.
    EXPECT_TRUE(u.derivative(u.interval().upperBound()).isEqualTo({-10, 0, 0}));
    u.reverse();
    EXPECT_TRUE(u.startPoint().isEqualTo({0, 10, 0}));
    // The chain is symmetric, so the same parameter finds the same point after reversing.
    EXPECT_TRUE(u.evalPoint(1 + kPi / 2).isEqualTo({15, 5, 0}));
}

TEST(Arc, CannotBeScaledUnevenly) {
    const XoGeCircArc3d quarter(XoGePoint3d(5, 0, 0), {5 * kHalf, 5 * kHalf, 0}, {0, 5, 0});
    XoGeCircArc3d moved = quarter;
    // Uneven scaling would make an ellipse. The call has to refuse it and leave the arc as it was,
    // which the radius shows.
    EXPECT_FALSE(moved.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(1, 2, 1))));
    EXPECT_NEAR(moved.radius(), 5, 1e-12);
    // The right factor acts first: the arc is doubled and then mirrored at the plane x = 1.
    const XoGeMatrix3d mirror = XoGeMatrix3d::mirroring({1, 0, 0}, {1, 0, 0}) * XoGeMatrix3d::scaling(2);
    ASSERT_TRUE(moved.transformBy(mirror));
    for (const double share : {0.0, 0.3, 1.0})  // keeps its direction
        EXPECT_TRUE(
            moved.evalPoint(moved.sweep() * share).isEqualTo(mirror * quarter.evalPoint(quarter.sweep() * share)));
    // The mirrored arc still runs from the image of its start to the image of its end. That now is
    // the other way round, so the normal has to flip.
    EXPECT_TRUE(moved.normal().isEqualTo({0, 0, -1}));
}

TEST(Arc, IntersectsLines) {
    const XoGeCircArc3d half({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 5, 0, kPi);
    // The points come in the order along the line, so the line running to the left meets (5, 0, 0)
    // first. A line extends both ways: the one that points down from (3, 0, 0) still finds (3, 4,
    // 0) behind it. Touching counts once.
    const struct {
        const char* name;
        XoGeLine3d line;
        int count;
        XoGePoint3d first;
    } cases[] = {
        {"across both ends", {{9, 0, 0}, XoGeVector3d(-1, 0, 0)}, 2, {5, 0, 0}},
        {"the other half is no part of it", {{3, 0, 0}, XoGeVector3d(0, -1, 0)}, 1, {3, 4, 0}},
        {"touching", {{-9, 5, 0}, XoGeVector3d(1, 0, 0)}, 1, {0, 5, 0}},
        {"through the plane beside it", {{1, 1, 1}, XoGeVector3d(0, 0, 1)}, 0, {}},
        {"through the plane on it", {{3, 4, 7}, XoGeVector3d(0, 0, 1)}, 1, {3, 4, 0}},
    };
    for (const auto& c : cases) {
        int count;
        XoGePoint3d first, second;
        EXPECT_EQ(half.intersectWith(c.line, count, first, second), c.count > 0) << c.name;
        EXPECT_EQ(count, c.count) << c.name;
        // Without an intersection, the first point has to equal a default one.
        EXPECT_TRUE(first.isEqualTo(c.first)) << c.name;
    }
    // Three points on one line define no circle, so the result must be asked for its validity
    // before use.
    EXPECT_FALSE(XoGeCircArc3d({0, 0, 0}, {1, 1, 0}, XoGePoint3d(3, 3, 0)).isValid());
    EXPECT_FALSE(XoGeCircArc3d({0, 0, 0}, {0, 0, 1}, 5).interval().isBounded());
}

TEST(FlatCurves, FindAllIntersections) {
    const XoGeCircArc2d circle({0, 0}, 5);
    // Points are expected in the order along the first curve. An overlap is reported by its two
    // ends, which is why the segment from 4 back to 0 gives 4 before 1.
    const struct {
        const char* name;
        const XoGeCurve2d &a, &b;
        std::vector<XoGePoint2d> expected;
    } cases[] = {
        {"crossing segments", XoGeLineSeg2d({0, 0}, {4, 4}), XoGeLineSeg2d({0, 4}, {4, 0}), {{2, 2}}},
        {"a T", XoGeLineSeg2d({0, 0}, {4, 0}), XoGeLineSeg2d({1, 0}, {1, 4}), {{1, 0}}},
        {"overlap, from the second's end back",
         XoGeLineSeg2d({4, 0}, {0, 0}),
         XoGeLineSeg2d({1, 0}, {9, 0}),
         {{4, 0}, {1, 0}}},
        {"one ends short", XoGeLineSeg2d({0, 0}, {4, 0}), XoGeLineSeg2d({1, 1}, {1, 4}), {}},
        {"line through a circle", XoGeLine2d(XoGePoint2d(3, -9), XoGeVector2d(0, 1)), circle, {{3, -4}, {3, 4}}},
        {"clockwise arc and its circle's chord",
         XoGeCircArc2d({-5, 0}, {5, 0}, -1),
         XoGeLineSeg2d({3, -9}, {3, 9}),
         {{3, 4}}},
        {"circles", XoGeCircArc2d({6, 0}, 5), circle, {{3, 4}, {3, -4}}},
        {"circles touching from inside", XoGeCircArc2d({3, 0}, 2), circle, {{5, 0}}},
    };
    for (const auto& c : cases) {
        const auto found = c.a.intersectWith(c.b);
        // Stops the test if the counts differ, because the loop below uses one index for both
        // lists.
        ASSERT_EQ(found.size(), c.expected.size()) << c.name;
        for (size_t i = 0; i < found.size(); ++i)
            EXPECT_TRUE(found[i].isEqualTo(c.expected[i], {1e-9, 1e-9}))
                << c.name << ' ' << found[i].x << ' ' << found[i].y;
    }
}

TEST(FlatArc, HasGivenBulge) {
    for (const double bulge : {1.0, -1.0, 0.2, -3.0}) {
        // A positive bulge runs counterclockwise and so lies to the right of the chord: bulge 1
        // from (0, 0) to (4, 0) is a half circle through (2, -2). With -3 the arc is larger than a
        // half circle and reaches (2, 6).
        XoGeCircArc2d arc({0, 0}, {4, 0}, bulge);
        EXPECT_TRUE(arc.startPoint().isEqualTo({0, 0})) << bulge;
        EXPECT_TRUE(arc.endPoint().isEqualTo({4, 0})) << bulge;
        EXPECT_TRUE(arc.evalPoint(arc.sweep() / 2).isEqualTo({2, -2 * bulge}))
            << bulge;  // the height is bulge x half the chord
        EXPECT_NEAR(arc.bulge(), bulge, 1e-12);
        // Mirroring and reversing each change the sign of the bulge, so both together restore it.
        arc.transformBy(XoGeMatrix3d::mirroring({0, 0, 0}, {0, 1, 0}));
        EXPECT_NEAR(arc.bulge(), -bulge, 1e-12);
        arc.reverse();
        EXPECT_TRUE(arc.startPoint().isEqualTo({4, 0})) << bulge;
        EXPECT_NEAR(arc.bulge(), bulge, 1e-12);
    }
}

TEST(Plane, FitsAndProjects) {
    XoGePlane plane;
    EXPECT_FALSE(XoGePlane::fit({{0, 0, 0}, {1, 1, 1}, {3, 3, 3}}, plane));
    ASSERT_TRUE(XoGePlane::fit({{1, 0, 5}, {1, 4, 5}, {1, 4, 9}, {1, 2, 6}}, plane));  // the loop can be concave
    // The order of the points decides the side of the normal: going along y and then z gives plus
    // x.
    EXPECT_TRUE(plane.normal().isEqualTo({1, 0, 0}));
    EXPECT_TRUE(XoGePoint3d(4, 0, 0).project(plane, {1, 1, 0}).isEqualTo({1, -3, 0}));
    // This direction is parallel to the plane and never meets it, so the point stays where it is.
    EXPECT_TRUE(XoGePoint3d(4, 0, 0).project(plane, {0, 1, 0}).isEqualTo({4, 0, 0}));
    // The plane has its origin at the first point (1, 0, 5) and its axes along y and z. The third
    // coordinate is the height above it, 3 - 1 = 2.
    EXPECT_TRUE((XoGeMatrix3d::worldToPlane(plane) * XoGePoint3d(3, 1, 7)).isEqualTo({1, 2, 2}));
    EXPECT_NEAR(XoGeVector3d(9, 0, -1).angleOnPlane(plane), 1.5 * kPi, 1e-12);
}

TEST(Polyhedron, HasSameVolumeAndEdgesWhenMirrored) {
    XoGePolyhedron box;  // 2 x 3 x 4
    // The bits of the index choose the corner: 1 for x, 2 for y, 4 for z. Vertex 5 is (2, 0, 4).
    for (int i = 0; i < 8; ++i)
        box.vertices.emplace_back(i & 1 ? 2 : 0, i & 2 ? 3 : 0, i & 4 ? 4 : 0);
    // Each loop runs counterclockwise seen from outside, which makes the volume positive.
    for (const XoGePolyhedron::Loop& loop :
         {XoGePolyhedron::Loop{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        box.faces.push_back({{loop}, 0, -1});
    ASSERT_TRUE(box.isSound());
    box.transformBy(XoGeMatrix3d::mirroring({9, 0, 0}, {1, 1, 0}));
    // Mirroring turns every loop inside out, so transformBy must also reverse the loops, or the
    // volume would be -24.
    EXPECT_NEAR(box.volume(), 24, 1e-9);
    EXPECT_NEAR(box.area(), 52, 1e-9);
    const auto edges = box.edges();
    EXPECT_EQ(edges.size(), 12u);
    // In a closed body every edge has a face on its right side too.
    EXPECT_TRUE(std::all_of(edges.begin(), edges.end(), [](const auto& edge) { return edge.right >= 0; }));
    // The box has vertices 0 to 7, so 8 refers to none.
    box.faces[0].loops[0][1] = 8;
    EXPECT_FALSE(box.isSound());
}

}  // namespace

/*
 * Checks how profiles and their rings and segments are edited, queried, cleaned up, drawn and
 * converted. Most tests build a profile from text with profileOf, change it and compare textOf
 * with the expected text, so vertex order, start vertex and arc direction matter as well as the
 * shape. Edits that fail are expected to leave the profile as it was. The drawing tests collect
 * the output in a stream and inspect the curves or the body it received.
 */
#include <gtest/gtest.h>

#include "base/display/CollectingStreams.h"
#include "base/display/FaceDisplay.h"
#include "base/geometry/Constants.h"
#include "host/db/entities/Polyline.h"
#include "tests/support/ProfileText.h"

using Volo::ErrorStatus;

namespace {

// A square, and the same square with a half circle on top.
constexpr const char* kSquare = "0,0 10,0 10,10 0,10";
// The third number of a vertex is the bulge of the segment that starts there: the tangent of a
// quarter of the arc's angle, positive if counter-clockwise. Here 1 is a half circle from (10,10)
// to (0,10), with its top at (5,15).
constexpr const char* kArch = "0,0 10,0 10,10,1 0,10";

TEST(Profile, MovedGripPointsMoveEachVertexOnce) {
    const struct {
        const char *name, *shape;
        // Each segment has two grip points, its start at 2 * i and its middle at 2 * i + 1, and
        // the count runs on through the rings. In the square, 7 is the middle of the closing line,
        // which moves vertices 3 and 0. After a first ring of three segments, 8 is vertex 1 of the
        // second ring.
        XoArray<int> points;
        const char* expected;
    } cases[] = {
        {"a vertex", kSquare, {2}, "0,0 11,2 10,10 0,10"},
        {"the middle of a line takes its ends along", kSquare, {1}, "1,2 11,2 10,10 0,10"},
        {"a line and its end", kSquare, {1, 2}, "1,2 11,2 10,10 0,10"},
        {"the closing line", kSquare, {7}, "1,2 10,0 10,10 1,12"},
        {"the end of an arc: the arc keeps its bulge", kArch, {4}, "0,0 10,0 11,12,1 0,10"},
        {"an arc with one of its ends", kArch, {4, 5}, "0,0 10,0 11,12,1 0,10"},
        {"in the second ring", "0,0 50,0 0,50 / 5,5 5,9 9,5", {8}, "0,0 50,0 0,50 / 5,5 6,11 9,5"},
        {"no such point", kSquare, {0, 8}, nullptr},
    };
    for (const auto& c : cases) {
        ZelGeProfile profile = profileOf(c.shape);
        // One invalid index rejects the whole call: with {0, 8} not even the valid point 0 is
        // moved.
        EXPECT_EQ(profile.movePoints(c.points, {1, 2}), c.expected ? ErrorStatus::Ok : ErrorStatus::InvalidInput);
        EXPECT_EQ(textOf(profile), c.expected ? c.expected : c.shape) << c.name;
    }
}

TEST(Profile, DraggedArcRunsThroughItsNewMiddle) {
    ZelGeProfile profile = profileOf(kArch);
    // The middle of the arc goes from (5,15) to (5,10), which lies on the chord, so the bulge
    // becomes 0.
    EXPECT_EQ(profile.movePoints({5}, {0, -5}), ErrorStatus::Ok);
    EXPECT_EQ(textOf(profile), kSquare);  // flat now
    profile = profileOf(kArch);
    // The middle is now at (5,5), as far below the chord as it was above, which turns the bulge
    // from 1 to -1.
    EXPECT_EQ(profile.movePoints({5}, {0, -10}), ErrorStatus::Ok);
    EXPECT_EQ(textOf(profile), "0,0 10,0 10,10,-1 0,10");
    profile = profileOf(kArch);
    // The target (25,10) is on the line through both ends but not between them, so no arc can run
    // through all three points.
    EXPECT_EQ(profile.movePoints({5}, {20, -5}), ErrorStatus::InvalidInput);  // in line with the ends
    EXPECT_EQ(textOf(profile), kArch);

    XoArray<XoGePoint3d> points;
    XoArray<uint8_t> flags;
    profile.gripPoints(points, flags);
    ASSERT_EQ(points.length(), 8);
    EXPECT_TRUE(points[2].isEqualTo({10, 0, 0}));
    EXPECT_TRUE(points[5].isEqualTo({5, 15, 0}));
}

TEST(Profile, VerticesAreAddedAndRemoved) {
    ZelGeProfile profile = profileOf(kSquare);
    profile.ringAt(0)->segmentAt(0)->setVisible(false);
    profile.addVertex({4, -1});
    EXPECT_EQ(textOf(profile), "0,0 4,-1 10,0 10,10 0,10");
    // Both halves of the split segment inherit its hidden state.
    EXPECT_FALSE(profile.ringAt(0)->segmentAt(0)->visible() || profile.ringAt(0)->segmentAt(1)->visible());
    profile.addVertex({10, 10});  // this vertex exists already
    EXPECT_EQ(profile.segmentCount(), 5);
    ZelGeProfile triangle = profileOf("0,0 10,0 0,10");
    // The lines that meet at (10,0) are equally near to this point. The vertex has to go into the
    // second one, since splitting the first would give 0,0 12,1 10,0 0,10, whose edges cross.
    triangle.addVertex({12, 1});  // beyond a corner
    EXPECT_EQ(textOf(triangle), "0,0 10,0 12,1 0,10");

    // The vertex nearest to the point is removed. Two segments may remain only if one of them is
    // an arc, as two lines enclose nothing. In the last case, 0.414... is the bulge of a quarter
    // circle; the arc that replaces it and the line still runs through the removed (10,0), which
    // makes it a half circle.
    const struct {
        const char *name, *shape;
        XoGePoint2d point;
        const char* expected;  // null if InvalidInput is expected
    } cases[] = {
        {"the nearest one", kSquare, {9, 2}, "0,0 10,10 0,10"},
        {"the first one", kSquare, {1, 2}, "10,0 10,10 0,10"},
        {"of a triangle", "0,0 10,0 0,10", {0, 0}, nullptr},
        {"of a triangle with an arc", "0,0 10,0,1 0,10", {0, 0}, "10,0,1 0,10"},
        {"of a circle", "0,0,1 10,0,1", {0, 0}, nullptr},
        {"at an arc: one arc through the corner", "0,0 10,0 5,5 0,10", {5, 5}, "0,0 10,0 0,10"},
        {"an arc and a line", "5,-5,0.4142135623730951 10,0 5,5 0,0", {10, 0}, "5,-5,1 5,5 0,0"},
    };
    for (const auto& c : cases) {
        ZelGeProfile shape = profileOf(c.shape);
        EXPECT_EQ(shape.removeVertex(c.point), c.expected ? ErrorStatus::Ok : ErrorStatus::InvalidInput) << c.name;
        // The expected text goes through profileOf and textOf too, so that both sides are
        // formatted alike.
        EXPECT_EQ(textOf(shape), textOf(profileOf(c.expected ? c.expected : c.shape))) << c.name;
    }

    // Of several profiles, only the nearest one gets the new vertex.
    ZelGeProfile far = profileOf("100,0 110,0 110,10");
    // The limit is both input and output: a profile takes the vertex only if it is nearer than
    // this, and then stores its own distance. The right edge at x = 10 is 2 away from (12,5),
    // while the other profile is far beyond 5.
    double best = 5;
    EXPECT_FALSE(far.addVertexIfNearer({12, 5}, best));
    EXPECT_TRUE(profile.addVertexIfNearer({12, 5}, best));
    EXPECT_EQ(best, 2);
}

TEST(Profile, PointsAreInsideOutsideOrOnTheEdge) {
    // The hole has its centre at (4,5) and a radius of 2, so (4,5) counts as outside and (4,7) is
    // on an edge. The point (5,10) is inside, because the chord of the arc is not an edge.
    const ZelGeProfile profile = profileOf("0,0 10,0 10,10,1 0,10 / 2,5,-1 6,5,-1");  // an arch with a round hole
    const struct {
        XoGePoint2d point;
        ZelGePlace place;
    } cases[] = {
        {{1, 1}, ZelGePlace::inside},   {{4, 5}, ZelGePlace::outside},    {{5, 14}, ZelGePlace::inside},
        {{5, 10}, ZelGePlace::inside},  {{1, 14.5}, ZelGePlace::outside}, {{-1, 10}, ZelGePlace::outside},
        {{5, 15}, ZelGePlace::onEdge},  {{4, 7}, ZelGePlace::onEdge},     {{1, 5}, ZelGePlace::inside},
        {{11, 0}, ZelGePlace::outside}, {{3, 5}, ZelGePlace::outside},    {{10, 10}, ZelGePlace::onEdge},
    };
    for (const auto& c : cases)
        EXPECT_EQ(profile.place(c.point), c.place) << c.point.x << ',' << c.point.y;

    // For a ring, onEdge means that it is partly inside and partly outside, like the triangle with
    // its tip in the hole. Merely running along the border still counts as inside.
    const struct {
        const char* ring;
        ZelGePlace place;
    } rings[] = {
        {"1,1 9,1 9,2", ZelGePlace::inside},        {"0,0 10,0 9,2", ZelGePlace::inside},  // along the border
        {"3,4.5 5,4.5 5,5.5", ZelGePlace::outside}, {"1,1 4,5 8,1", ZelGePlace::onEdge},
        {"20,0 30,0 30,10", ZelGePlace::outside},
    };
    for (const auto& c : rings)
        EXPECT_EQ(profile.place(ringOf(c.ring)), c.place) << c.ring;
}

TEST(Profile, RingsIntersectAndContainOthers) {
    const struct {
        const char *name, *first, *second;
        // A common edge counts with its two end points, not as a crossing. A single touching point
        // makes intersects true but does not prevent contains.
        size_t points;
        bool contains;
    } cases[] = {
        {"apart", kSquare, "20,0 30,0 30,10", 0, false},
        {"within", kSquare, "1,1 5,1 5,5", 0, true},
        {"across", kSquare, "5,5 15,5 15,7 5,7", 2, false},
        {"a common edge", kSquare, "10,0 20,0 20,10 10,10", 2, false},
        {"touching from within", kSquare, "0,5 5,5 5,6", 1, true},
        {"a circle across an edge", kSquare, "8,5,1 12,5,1", 2, false},
    };
    for (const auto& c : cases) {
        std::vector<XoGePoint2d> points;
        EXPECT_EQ(ringOf(c.first).intersects(ringOf(c.second), &points), c.points > 0) << c.name;
        EXPECT_EQ(points.size(), c.points) << c.name;
        EXPECT_EQ(ringOf(c.first).contains(ringOf(c.second)), c.contains) << c.name;
    }
}

TEST(Profile, MirroringReversesArcsAndUnevenScalingOfArcsFails) {
    ZelGeProfile profile = profileOf(kArch);
    EXPECT_TRUE(profile.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(-2, 2, 2))));
    EXPECT_EQ(textOf(profile), "0,0 -20,0 -20,20,-1 0,20");
    // Mirroring turns the ring clockwise, so the area is negative. The half circle of radius 5 has
    // 12.5 * pi, and a factor of 2 in both directions multiplies the area by 4.
    EXPECT_NEAR(profile.area(), -4 * (100 + 12.5 * std::numbers::pi), 1e-9);
    // The ring is reversed but keeps its first vertex. The bulge moves to the other end of the arc
    // and changes its sign.
    profile.normalise();
    EXPECT_EQ(textOf(profile), "0,0 0,20,1 -20,20 -20,0");

    // This would make an ellipse of the arc, which a bulge cannot express; the profile has to stay
    // unchanged.
    EXPECT_FALSE(profile.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 1))));
    EXPECT_EQ(textOf(profile), "0,0 0,20,1 -20,20 -20,0");
    profile = profileOf(kSquare);
    EXPECT_TRUE(profile.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 1))));
    EXPECT_EQ(textOf(profile), "0,0 20,0 20,10 0,10");
}

TEST(Profile, CentroidOfAreasWithHolesAndArcs) {
    const double r = 10, pi = std::numbers::pi;
    // The hole is subtracted with its own centroid (20,20) and area 400, which gives 51.25 for x
    // and y.
    EXPECT_TRUE(profileOf("0,0 100,0 100,100 0,100 / 10,10 10,30 30,30 30,10")
                    .centroid()
                    .isEqualTo({(50 * 10000 - 20 * 400) / 9600., (50 * 10000 - 20 * 400) / 9600.}));
    EXPECT_TRUE(profileOf("10,0,1 -10,0").centroid().isEqualTo({0, 4 * r / (3 * pi)}));
    EXPECT_TRUE(profileOf("110,0,1 90,0,1").centroid().isEqualTo({100, 0}));
    // A half disc made of many flat arcs.
    std::vector<ZelGeSegment> many;
    for (int i = 0; i < 1000; ++i) {
        const auto at = [&](int k) { return XoGePoint2d(r * std::cos(pi * k / 1000), r * std::sin(pi * k / 1000)); };
        // Each arc spans pi / 1000 and the bulge is the tangent of a quarter of that. All arcs lie
        // on the same circle, so the exact result is that of the half disc above.
        many.emplace_back(at(i), at(i + 1), std::tan(pi / 4000));
    }
    many.emplace_back(many.back().end(), many.front().start());
    ZelGeRing ring;
    ring.setSegments(many);
    EXPECT_NEAR(ZelGeProfile(ring).centroid().y, 4 * r / (3 * pi), 1e-9);
}

TEST(Profile, NormaliseRemovesTinySegmentsAndRings) {
    // The first ring has an edge of 1e-11, the second encloses nothing, and the first and third
    // are clockwise.
    ZelGeProfile profile = profileOf("0,0 0,10 10,10 10,9.99999999999 10,0 / 3,3 4,3 / 20,0 20,1 21,1");
    profile.normalise();
    EXPECT_EQ(textOf(profile), "0,0 10,0 10,10 0,10 / 20,0 21,1 20,1");
}

TEST(Profile, RingsAreOrientedAndSplitByNesting) {
    // An area with a hole, an island in it, and another area; all counter-clockwise.
    ZelGeProfile profile =
        profileOf("0,0 90,0 90,90 0,90 / 10,10 80,10 80,80 10,80 / 20,20 30,20 30,30 / 100,0 110,0 110,9");
    profile.orient();
    EXPECT_NEAR(profile.area(), 8100 - 4900 + 50 + 45, 1e-9);
    // Each outer ring becomes a profile that takes along the holes directly inside it, so the
    // island is an area of its own and not part of the first.
    const auto areas = profile.splitAreas();
    ASSERT_EQ(areas.size(), 3u);
    EXPECT_EQ(areas[0]->ringCount(), 2);
    EXPECT_NEAR(areas[1]->area(), 50, 1e-9);
    EXPECT_NEAR(areas[2]->area(), 45, 1e-9);

    // The lowest vertex of the hole is 1e-11 below the outline; a strict test would not find it
    // inside.
    const auto touched = profileOf("0,0 90,0 90,90 0,90 / 50,-0.00000000001 40,10 50,20 60,10").splitAreas();
    ASSERT_EQ(touched.size(), 1u);
    EXPECT_EQ(touched[0]->ringCount(), 2) << "a hole that touches the outline, apart from rounding";
}

TEST(Profile, DisplayCopyOmitsSegmentsShorterThanAPixel) {
    // Null is returned both when there is nothing to omit and when too little would be left.
    EXPECT_EQ(profileOf(kSquare).displayCopy(1), nullptr);
    EXPECT_EQ(profileOf("0,0 0.1,0 0.1,0.1").displayCopy(1), nullptr);
    // Lengths count from the last vertex kept, not from the previous one: 10.8,0.8 is only 0.57
    // from its predecessor but 1.13 from 10,0, so it stays.
    const auto copy = profileOf("0,0 10,0 10.2,0.2 10.4,0.4 10.8,0.8 10,10 0,10").displayCopy(1);
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(textOf(*copy), "0,0 10,0 10.8,0.8 10,10 0,10");
}

TEST(Profile, ArcsAreDrawnAsArcs) {
    ZelStreamCurves stream;
    profileOf(kArch).draw(stream);
    ASSERT_EQ(stream.curves().size(), 4u);
    const auto* arc = dynamic_cast<const XoGeCircArc3d*>(stream.curves()[2].get());
    ASSERT_NE(arc, nullptr);
    EXPECT_TRUE(arc->startPoint().isEqualTo({10, 10, 0}) && arc->evalPoint(ZelGe::quarterTurn).isEqualTo({5, 15, 0}));

    ZelStreamCurves host;  // draws the profile like any other drawable
    ZelGeProfile profile = profileOf(kArch);
    host.drawDrawable(&profile);
    EXPECT_EQ(host.curves().size(), 4u);
}

TEST(Profile, AreaIsDrawnWithHoles) {
    const ZelGeProfile profile = profileOf("0,0 10,0 10,10 0,10 / 2,2 2,4 4,4 4,2 / 20,0 30,0 30,10 20,10");
    ZelStreamBody stream;
    ZelFaceDisplay display;
    stream.drawProfileArea(XoGeMatrix3d::translation({0, 0, 5}), display, profile);
    const Ostrel::Body body = stream.takeBody();
    // The ring at 2..4 is a hole in the first face, not a face: 100 - 4 + 100 = 196.
    EXPECT_EQ(body.faceCount(), 2);
    EXPECT_NEAR(body.polyhedron().area(), 196, 1e-9);
    EXPECT_EQ(body.interval().minPoint().z, 5);
    display.setSwitch1(false);
    stream.drawProfileArea({}, display, profile);
    // Taking the first body emptied the stream, otherwise its vertices would still be here.
    EXPECT_FALSE(stream.takeBody().hasVertices());
}

TEST(Ring, PolylineIsReadBackAsRing) {
    const auto polyline = ringOf(kArch).makePolyline();
    ZelGeRing ring;
    EXPECT_TRUE(ring.setFromPolyline(*polyline, false));
    EXPECT_EQ(textOf(ZelGeProfile(ring)), kArch);
    polyline->setClosed(false);
    EXPECT_FALSE(ring.setFromPolyline(*polyline, false));
    // The second argument permits an open polyline, which is then closed by a segment of its own.
    EXPECT_TRUE(ring.setFromPolyline(*polyline, true));
    EXPECT_EQ(ring.segmentCount(), 4);
    polyline->insertVertex(4, {0, 0});  // the polyline now ends at its start
    // An open polyline is accepted without that permission if its ends coincide, and the repeated
    // vertex is dropped.
    EXPECT_TRUE(ring.setFromPolyline(*polyline, false));
    EXPECT_EQ(textOf(ZelGeProfile(ring)), kArch);
    EXPECT_TRUE(ZelGeRing::circle({1, 2}, 3).isFullCircle());
    EXPECT_FALSE(ring.isFullCircle());
}

TEST(Segment, Splits) {
    ZelGeSegment arc({10, 0}, {-10, 0}, 1);
    const double diagonal = 10 * std::sqrt(0.5);
    // The arc itself is shortened to the part before the point, and the part after it is returned.
    const auto rest = arc.splitAt({diagonal, diagonal});
    ASSERT_TRUE(rest);
    EXPECT_NEAR(arc.edge().radius(), 10, 1e-9);
    EXPECT_NEAR(rest->edge().radius(), 10, 1e-9);
    // A split at an end would leave a part without length, so nothing is returned.
    EXPECT_FALSE(arc.splitAt({10, 0}));
    EXPECT_TRUE(arc.joinNext(*rest));
    EXPECT_NEAR(arc.bulge(), 1, 1e-9);
    // The arc ends at (-10,0) again, where the rest does not start.
    EXPECT_FALSE(arc.joinNext(*rest));
    XoArray<XoGePoint2d> points;
    arc.tessellate(points, true);
    EXPECT_EQ(points.length(), 37);
}

}  // namespace

/*
 * Checks curve entities against values worked out by hand: parameters, lengths, splitting,
 * transforming, reversing, extending, intersecting and offsetting. Several tests loop over
 * `curves()`, which builds a new set of sample curves at each call, so that a test may change them
 * in place without affecting another. The other tests have their own tables of cases or build a
 * few entities directly. Entities that an operation returns go into a `Pieces`, which deletes
 * them. Points are compared with `isNear`, whose tolerance is widened where a result is
 * approximated.
 */
#include <numbers>

#include "Entities.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Leader.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/VertexPolylines.h"

namespace {

constexpr double kPi = std::numbers::pi;

// The three numbers are the expected length and parameter range, worked out apart from the entity.
// The tests compare them with the entity's own answers and also use them to pick parameters within
// the range.
struct Curve {
    const char* name;
    std::unique_ptr<XoDbCurve> entity;
    double length, start, end;
};

std::vector<Curve> curves() {
    std::vector<Curve> all;
    // Takes over the raw pointer, which is why the polylines below are passed with `release()`.
    const auto add = [&](const char* name, XoDbCurve* entity, double length, double start, double end) {
        all.push_back({name, std::unique_ptr<XoDbCurve>(entity), length, start, end});
    };
    // The ends differ by (3, 4, 0), so the length is 5. A line's parameter is the distance from
    // its start.
    add("line", new XoDbLine({1, 1, 1}, {4, 5, 1}), 5, 0, 5);
    // Radius 2 times a quarter turn, pi / 2, gives the length pi. The parameter of an arc is its
    // angle.
    add("arc", new XoDbArc({1, 0, 0}, {0, 0, 1}, 2, kPi / 2, kPi), kPi, kPi / 2, kPi);
    // This arc passes the angle 0. Its end of pi / 2 is expected back as 2.5 pi, a full turn
    // later, so that the end parameter is greater than the start. The sweep is then pi and the
    // length 2 pi.
    add("arc over the start", new XoDbArc({1, 0, 0}, {0, 0, -1}, 2, 1.5 * kPi, kPi / 2), 2 * kPi, 1.5 * kPi, 2.5 * kPi);
    add("circle", new XoDbCircle({1, 2, 3}, {1, 1, 0}, 2), 4 * kPi, 0, 2 * kPi);
    // Each segment takes up 1 of the parameter range. The bulge 1 makes a half circle over the
    // chord of 2, so its length is pi. The bulge -0.5 over the chord of 1 has the radius 1 * (1 +
    // 0.25) / (4 * 0.5) = 0.625 and the angle 4 * atan(0.5). The two straight segments add 4 each.
    add("polyline", polyline("0,0 4,0,1 4,2 0,2,-0.5 -1,2").release(), 8 + kPi + 0.625 * 4 * std::atan(0.5), 0, 4);
    // The closing segment from (0, 2) back to (0, 0) counts like the others: 4 + pi + 4 + 2, and 4
    // segments.
    add("closed polyline", polyline("0,0 4,0,1 4,2 0,2 c").release(), 10 + kPi, 0, 4);
    add("polyline through space", new XoDb3dPolyline({{0, 0, 0}, {0, 0, 2}, {0, 3, 2}}, true), 5 + std::sqrt(13), 0, 3);
    add("ellipse arc", new XoDbEllipse({1, 1, 0}, {0, 0, 1}, {3, 0, 0}, 1, 0, kPi / 2), 1.5 * kPi, 0, kPi / 2);
    // The fit points are 1 and 3 apart, and the expected end parameter is the sum of these
    // distances, not the number of spans.
    add("straight spline", new XoDbSpline({{0, 0, 0}, {1, 0, 0}, {4, 0, 0}}), 4, 0, 4);
    auto* round = new XoDbSpline;  // a circle of radius 2 as a rational spline
    const double side = std::sqrt(0.5);
    // Nine control points of degree 2 need 9 + 2 + 1 = 12 knots. Each quarter circle has one unit
    // of the parameter and a corner point with the weight cos 45°, which is `side`. The doubled
    // inner knots separate the quarters.
    round->setNurbs(
        2, {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4},
        {{2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {-2, 2, 0}, {-2, 0, 0}, {-2, -2, 0}, {0, -2, 0}, {2, -2, 0}, {2, 0, 0}},
        {1, side, 1, side, 1, side, 1, side, 1});
    add("round spline", round, 4 * kPi, 0, 4);
    return all;
}

// Goes from a parameter to a point and back, and then through the distance along the curve, so
// that four conversions must agree with each other.
TEST(Curves, ParametersDistancesAndPointsAgree) {
    for (const Curve& c : curves()) {
        SCOPED_TRACE(c.name);
        double start = -1, end = -1, length = -1;
        c.entity->startParam(start), c.entity->endParam(end), c.entity->length(length);
        EXPECT_NEAR(start, c.start, 1e-9);
        EXPECT_NEAR(end, c.end, 1e-9);
        EXPECT_NEAR(length, c.length, 1e-5);
        // Below any real distance, so the first comparison passes. From then on, the distance must
        // grow with the parameter.
        double before = -1;
        // The shares leave out 0 and 1, because both ends of a closed curve are the same point,
        // which has no single parameter to go back to.
        for (const double share : {0.01, 0.2, 0.37, 0.6, 0.99}) {
            const double parameter = start + (end - start) * share;
            XoGePoint3d point, closest;
            double back = -1, distance = -1;
            ASSERT_EQ(c.entity->pointAtParam(parameter, point), ErrorStatus::Ok);
            EXPECT_EQ(c.entity->paramAtPoint(point, back), ErrorStatus::Ok);
            EXPECT_NEAR(back, parameter, 1e-7);
            EXPECT_EQ(c.entity->distanceAtPoint(point, distance), ErrorStatus::Ok);
            EXPECT_GT(distance, before);
            EXPECT_EQ(c.entity->paramAtDistance(distance, back), ErrorStatus::Ok);
            EXPECT_NEAR(back, parameter, 1e-7);
            // The point is also the closest one for a place beside it.
            XoGeVector3d tangent;
            // The perpendicular of the tangent leads away from the curve without moving along it.
            // The closest point must therefore be the original one, while `paramAtPoint` must
            // refuse the displaced point instead of projecting it.
            c.entity->firstDeriv(point, tangent);
            EXPECT_EQ(c.entity->closestPoint(point + tangent.perpVector() * 0.01, closest), ErrorStatus::Ok);
            EXPECT_TRUE(isNear(closest, point, 1e-7)) << closest;
            EXPECT_EQ(c.entity->paramAtPoint(point + tangent.perpVector() * 0.01, back), ErrorStatus::InvalidInput);
            before = distance;
        }
        // Distances beyond the end aren't clamped to it. `before` merely receives the output here.
        EXPECT_EQ(c.entity->paramAtDistance(c.length + 1, before), ErrorStatus::InvalidInput);
    }
}

// The pieces must follow one another without gaps, lie on the original curve, and have its length
// in total.
TEST(Curves, SplitReturnsPiecesOfTheCurve) {
    for (const Curve& c : curves()) {
        SCOPED_TRACE(c.name);
        // The later cut comes first on purpose: the order of the cuts must not matter for the
        // order of the pieces.
        const std::vector<double> cuts = {c.start + (c.end - c.start) * 0.7, c.start + (c.end - c.start) * 0.3};
        Pieces pieces;
        ASSERT_EQ(c.entity->split(cuts, pieces), ErrorStatus::Ok);
        // Two cuts divide an open curve into three pieces. On a closed curve, the part from the
        // second cut over the start to the first cut stays in one piece, which leaves two.
        EXPECT_EQ(pieces.length(), c.entity->isClosed() ? 2 : 3);
        double sum = 0;
        XoGePoint3d last, firstStart;
        for (int i = 0; i < pieces.length(); ++i) {
            const auto* piece = pieces.at<XoDbCurve>(i);
            ASSERT_TRUE(piece);
            double length = 0, start = 0, end = 0;
            XoGePoint3d startPoint, middle, closest;
            piece->length(length), piece->startPoint(startPoint), piece->startParam(start), piece->endParam(end);
            // The middle of the piece must be on the original. This finds a piece that has the
            // right ends but takes another way, such as the complementary arc.
            piece->pointAtParam((start + end) / 2, middle);
            c.entity->closestPoint(middle, closest);
            EXPECT_TRUE(isNear(middle, closest, 1e-7)) << middle;
            // `last` still holds the end of the previous piece here, as it is updated further
            // down. The first piece has no predecessor.
            EXPECT_TRUE(i == 0 || isNear(startPoint, last)) << i;
            firstStart = i == 0 ? startPoint : firstStart;
            piece->endPoint(last);
            sum += length;
        }
        EXPECT_NEAR(sum, c.length, 1e-5);
        // The pieces of a closed curve lead back to where the first one starts, and those of an
        // open curve don't.
        EXPECT_EQ(isNear(last, firstStart), c.entity->isClosed());
    }
    Pieces none;
    // A single cut can't divide a closed curve in two, so it is refused.
    EXPECT_EQ(XoDbCircle({0, 0, 0}, {0, 0, 1}, 1).split({1}, none), ErrorStatus::InvalidInput);
    // The line's parameters run from 0 to 1, so the cut at 7 makes the whole call fail, although
    // others are in range.
    EXPECT_EQ(XoDbLine({0, 0, 0}, {1, 0, 0}).split({0, 1, 7}, none), ErrorStatus::InvalidInput);
}

// Transforms points of the original and looks for them on the copy. Comparing equal parameters
// wouldn't do, since the copy may be of another class or run differently.
TEST(Curves, TransformedCopyHasTheTransformedPoints) {
    const struct {
        const char* name;
        XoGeMatrix3d matrix;
    } moves[] = {
        {"turned", XoGeMatrix3d::rotation(1, {1, 2, 3}, {4, 0, 1})},
        {"mirrored in its plane", XoGeMatrix3d::mirroring({2, 0, 0}, {1, 1, 0})},
        {"mirrored across it", XoGeMatrix3d::mirroring({0, 0, 1}, {0, 0, 1})},
        {"scaled unevenly",
         XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 3)) * XoGeMatrix3d::rotation(0.5, XoGeVector3d::kZAxis)},
        {"half a turn and smaller",
         XoGeMatrix3d::mirroring(XoGeLine3d({0, 0, 0}, XoGePoint3d(1, 0, 0))) * XoGeMatrix3d::scaling(0.5)},
    };
    for (const auto& move : moves)
        for (const Curve& c : curves()) {
            SCOPED_TRACE(std::string(move.name) + ", " + c.name);
            Pieces copies;
            XoDbEntity* copy = nullptr;
            ASSERT_EQ(c.entity->transformedCopy(move.matrix, copy), ErrorStatus::Ok);
            // Hands the copy to its owner before the checks below, which can leave the test early.
            copies.append(copy);
            const auto* moved = copies.at<XoDbCurve>(0);
            ASSERT_TRUE(moved);
            for (const double share : {0.0, 0.15, 0.5, 0.8, 1.0}) {
                XoGePoint3d point, closest;
                c.entity->pointAtParam(c.start + (c.end - c.start) * share, point);
                point.transformBy(move.matrix);
                moved->closestPoint(point, closest);
                // An unevenly scaled bulge becomes a series of chords.
                EXPECT_TRUE(isNear(closest, point, xoCast<XoDbPolyline>(copy) ? 2e-3 : 1e-7))
                    << point << " " << closest;
            }
        }
}

// After the reversal, a point at a quarter of the length must be found at three quarters. On the
// line of length 5, that is 1.25 from the old start and 3.75 from the new one. Distances are used
// because the parameter range may change.
TEST(Curves, ReverseSwapsTheDirection) {
    for (const Curve& c : curves()) {
        if (c.entity->isPeriodic())
            continue;  // the normal determines where a circle starts
        SCOPED_TRACE(c.name);
        XoGePoint3d start, quarter, newEnd, newQuarter;
        c.entity->startPoint(start);
        double parameter;
        c.entity->paramAtDistance(c.length / 4, parameter);
        c.entity->pointAtParam(parameter, quarter);
        ASSERT_EQ(c.entity->reverse(), ErrorStatus::Ok);
        c.entity->endPoint(newEnd);
        c.entity->paramAtDistance(c.length * 3 / 4, parameter);
        c.entity->pointAtParam(parameter, newQuarter);
        EXPECT_TRUE(isNear(start, newEnd)) << newEnd;
        EXPECT_TRUE(isNear(quarter, newQuarter, 1e-5)) << quarter << " " << newQuarter;
    }
}

// A curve is extended to the place on its continuation that is nearest to the given point. The
// point itself needn't be on the curve. Points that would shorten the curve are refused.
TEST(Curves, ExtendToThePlaceNearestToAPoint) {
    const struct {
        const char* name;
        std::unique_ptr<XoDbCurve> entity;
        bool atStart;
        XoGePoint3d point;
        ErrorStatus status;
        XoGePoint3d end;
    } cases[] = {
        {"line",
         std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0)),
         false,
         {5, 3, 0},
         ErrorStatus::Ok,
         {5, 0, 0}},
        {"line at its start",
         std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0)),
         true,
         {-5, 3, 0},
         ErrorStatus::Ok,
         {-5, 0, 0}},
        {"line backwards",
         std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0)),
         false,
         {1, 0, 0},
         ErrorStatus::InvalidInput,
         {2, 0, 0}},
        {"arc",
         std::make_unique<XoDbArc>(XoGePoint3d(0, 0, 0), XoGeVector3d(0, 0, 1), 2, 0, kPi / 2),
         false,
         {-9, 0, 0},
         ErrorStatus::Ok,
         {-2, 0, 0}},
        {"arc to a point on it",
         std::make_unique<XoDbArc>(XoGePoint3d(0, 0, 0), XoGeVector3d(0, 0, 1), 2, 0, kPi / 2),
         false,
         {1, 1, 0},
         ErrorStatus::InvalidInput,
         {0, 2, 0}},
        {"polyline at a clockwise arc",
         polyline("0,0 2,0,-0.41421356237309503 4,-2"),
         false,
         {2, -9, 0},
         ErrorStatus::Ok,
         {2, -4, 0}},
        {"polyline at its start", polyline("0,0 2,0 4,-2"), true, {-1, 1, 0}, ErrorStatus::Ok, {-1, 0, 0}},
    };
    // The end is compared after a refusal too, so the expected end of such a case is the old one:
    // a failed call must leave the curve as it was. In the case of the clockwise arc, the bulge is
    // -tan(pi / 8), a quarter turn with the radius 2 about (2, -2). The end goes on from (4, -2)
    // to (2, -4), the place nearest to (2, -9).
    for (const auto& c : cases) {
        XoGePoint3d end;
        EXPECT_EQ(c.entity->extend(c.atStart, c.point), c.status) << c.name;
        c.atStart ? c.entity->startPoint(end) : c.entity->endPoint(end);
        EXPECT_TRUE(isNear(end, c.end)) << c.name << " " << end;
    }
}

// Extending works on the side that the mode names: `beside` at x = 6 is reached when the line that
// ends at x = 4 is extended, whether it is this entity or the other.
TEST(Curves, IntersectWithAndWithoutExtension) {
    const XoDbLine line({0, 0, 0}, {4, 0, 0}), beside({6, -1, 0}, {6, 5, 0}), above({2, -1, 1}, {2, 1, 1});
    const XoDbCircle circle({2, 0, 0}, {0, 0, 1}, 1);
    const XoDbArc upper({2, 0, 0}, {0, 0, 1}, 1, 0.1, kPi - 0.1);
    const auto wave = polyline("1,-1 1,1 3,1 3,-1 1,-1");
    using Mode = XoDbEntity::ExtendMode;
    // The members `a` and `b` are references. The temporary line in the last case lives as long as
    // `cases`, because the braces bind it directly to the member.
    const struct {
        const char* name;
        const XoDbEntity &a, &b;
        Mode mode;
        std::vector<XoGePoint3d> expected;
    } cases[] = {
        {"line, circle", line, circle, Mode::kExtendNone, {{1, 0, 0}, {3, 0, 0}}},
        {"short of each other", line, beside, Mode::kExtendNone, {}},
        {"the other extended", beside, line, Mode::kExtendOther, {{6, 0, 0}}},
        {"this one extended", line, beside, Mode::kExtendThis, {{6, 0, 0}}},
        {"one above the other", line, above, Mode::kExtendBoth, {}},
        {"arc extended to its circle", line, upper, Mode::kExtendOther, {{1, 0, 0}, {3, 0, 0}}},
        {"polyline, its joint counted once",
         *wave,
         XoDbLine({0, -1, 0}, {9, -1, 0}),
         Mode::kExtendNone,
         {{3, -1, 0}, {1, -1, 0}}},
    };
    for (const auto& c : cases) {
        XoArray<XoGePoint3d> points;
        EXPECT_EQ(c.a.intersectWith(&c.b, c.mode, points), ErrorStatus::Ok);
        ASSERT_EQ(points.size(), c.expected.size()) << c.name;
        // The order of the intersections isn't specified, so each one is looked up among the
        // expected points after the numbers were compared.
        for (size_t i = 0; i < points.size(); ++i)
            EXPECT_TRUE(
                std::any_of(c.expected.begin(), c.expected.end(), [&](const auto& p) { return isNear(p, points[i]); }))
                << c.name << " " << points[i];
    }
}

// First and second derivatives must be continuous at the fit points, which is checked by comparing
// them 1e-7 before and after each.
TEST(Spline, PassesSmoothlyThroughItsFitPoints) {
    const std::vector<XoGePoint3d> points = {{0, 0, 0}, {4, 1, 0}, {5, 5, 2}, {1, 6, 0}, {-2, 3, 1}};
    for (const bool isClosed : {false, true}) {
        const XoDbSpline spline(points, isClosed);
        EXPECT_EQ(spline.isClosed(), isClosed);
        double end = 0;
        spline.endParam(end);
        // An open spline has two sides only at its inner points, here 1 to 3. A closed one is
        // smooth at all five, including the first.
        for (size_t i = isClosed ? 0 : 1; i < points.size() - !isClosed; ++i) {
            double at = 0;
            ASSERT_EQ(spline.paramAtPoint(points[i], at), ErrorStatus::Ok) << i;
            for (const int order : {1, 2}) {
                XoGeVector3d before, after;
                // At the start of a closed spline, the side before it is the end of the parameter
                // range.
                const double earlier = at > 0 ? at - 1e-7 : end - 1e-7;
                order == 1 ? spline.firstDeriv(earlier, before) : spline.secondDeriv(earlier, before);
                order == 1 ? spline.firstDeriv(at + 1e-7, after) : spline.secondDeriv(at + 1e-7, after);
                EXPECT_LT((after - before).length(), 1e-5) << i << " " << order;
            }
        }
    }
}

// The width grows from 1 to 3 along the first segment, so it is 2 at the cut in the middle. The
// first piece gets 1 to 2, the second 2 to 3.
TEST(Polyline, KeepsWidthsWhenSplit) {
    const auto whole = polyline("0,0 4,0 4,4");
    whole->setWidthsAt(0, 1, 3);
    Pieces pieces;
    ASSERT_EQ(whole->split({0.5}, pieces), ErrorStatus::Ok);
    double start = 0, end = 0;
    ASSERT_EQ(pieces.at<XoDbPolyline>(0)->widthsAt(0, start, end), ErrorStatus::Ok);
    EXPECT_EQ(std::pair(start, end), std::pair(1.0, 2.0));
    ASSERT_EQ(pieces.at<XoDbPolyline>(1)->widthsAt(0, start, end), ErrorStatus::Ok);
    EXPECT_EQ(std::pair(start, end), std::pair(2.0, 3.0));
    // The three vertices have the indices 0 to 2.
    EXPECT_EQ(whole->setWidthsAt(3, 0, 0), ErrorStatus::InvalidInput);
}

TEST(Curves, PositiveOffsetsAreToTheRight) {
    const struct {
        const char* name;
        std::unique_ptr<XoDbCurve> entity;
        double distance;
        std::vector<double> lengths;
        XoGePoint3d start;
    } cases[] = {
        {"line", std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(4, 0, 0)), 1, {4}, {0, -1, 0}},
        {"circle",
         std::make_unique<XoDbCircle>(XoGePoint3d(0, 0, 0), XoGeVector3d(0, 0, 1), 2),
         1,
         {6 * kPi},
         {3, 0, 0}},
        {"circle to nothing", std::make_unique<XoDbCircle>(XoGePoint3d(0, 0, 0), XoGeVector3d(0, 0, 1), 2), -2, {}, {}},
        {"square outwards", polyline("0,0 4,0 4,4 0,4 c"), 1, {24}, {-1, -1, 0}},
        {"square inwards", polyline("0,0 4,0 4,4 0,4 c"), -1, {8}, {1, 1, 0}},
        {"square to nothing", polyline("0,0 4,0 4,4 0,4 c"), -3, {}, {}},
        {"corner, round its outside", polyline("0,0 4,0 4,4"), 1, {10}, {0, -1, 0}},
        {"corner, inside", polyline("0,0 4,0 4,4"), -1, {6}, {0, 1, 0}},
        {"arc between lines", polyline("0,0 4,0,1 4,2 0,2"), 0.5, {8 + 1.5 * kPi}, {0, -0.5, 0}},
        {"a notch too narrow to follow", polyline("0,0 4,0 4,1 5,1 5,0 9,0"), 0.6, {9}, {0, -0.6, 0}},
    };
    for (const auto& c : cases) {
        Pieces moved;
        EXPECT_EQ(c.entity->offset(c.distance, moved), ErrorStatus::Ok) << c.name;
        // A curve that shrinks to nothing isn't an error: the status is Ok, and there are no
        // pieces.
        ASSERT_EQ(moved.size(), c.lengths.size()) << c.name;
        for (int i = 0; i < moved.length(); ++i) {
            double length = 0;
            moved.at<XoDbCurve>(i)->length(length);
            EXPECT_NEAR(length, c.lengths[i], 1e-6) << c.name;
        }
        XoGePoint3d start;
        if (moved.length() == 1) {
            moved.at<XoDbCurve>(0)->startPoint(start);
            EXPECT_TRUE(isNear(start, c.start)) << c.name << " " << start;
        }
    }
}

// The area is the rectangle of 4 by 2 and a half disc of radius 1.
TEST(Polyline, ComputesAreaAndPlane) {
    const auto ring = polyline("0,0 4,0,1 4,2 0,2 c");
    ring->setNormal({0, -1, 0});
    ring->setElevation(7);
    double area = 0;
    ring->area(area);
    EXPECT_NEAR(area, 8 + kPi / 2, 1e-9);
    XoGePoint3d start;
    ring->pointAtParam(1, start);
    EXPECT_TRUE(isNear(start, {4, -7, 0})) << start;  // the X axis is (1, 0, 0), and the elevation is along the normal
    // The matrix turns the axes alone. The elevation of 7 isn't in it, or the point would have y =
    // -7.
    EXPECT_TRUE(isNear(ring->getEcs() * XoGePoint3d(1, 2, 0), {1, 0, 2}));
}

TEST(FlatCurves, HaveThePlaneOfTheirNormal) {
    // A unit vector that isn't along an axis, so a plane with a default normal can't pass.
    const XoGeVector3d down(0, 0.6, -0.8);
    const auto ring = polyline("0,0 4,0 4,2 c");
    ring->setNormal(down);
    const XoDbCircle circle({1, 2, 3}, down, 2);
    const XoDbArc arc({1, 2, 3}, down, 2, 0, 2);
    for (const XoDbCurve* curve : std::initializer_list<const XoDbCurve*>{ring.get(), &circle, &arc}) {
        XoGePlane plane;
        // Starts with the opposite of the expected value, so that a method that doesn't set it
        // fails.
        int planarity = XoDbEntity::kNonPlanar;
        EXPECT_EQ(curve->plane(plane, planarity), ErrorStatus::Ok);
        EXPECT_EQ(planarity, XoDbEntity::kPlanar);
        EXPECT_TRUE(plane.normal().isEqualTo(down));
    }
}

}  // namespace

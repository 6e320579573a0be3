// Tests where constraints let a grip move, and what they draw.
#include <gtest/gtest.h>

#include "base/display/StreamVolo.h"
#include "base/entity/MassElem.h"
#include "base/geometry/Ring.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstrainByValues.h"
#include "grips/constraints/ConstrainToBody.h"
#include "grips/constraints/ConstrainToCircle.h"
#include "grips/constraints/ConstrainToLine.h"
#include "grips/constraints/ConstrainToPlane.h"
#include "grips/constraints/ConstrainToPlaneLineCircle.h"
#include "grips/constraints/ConstrainToPlaneLineLine.h"
#include "grips/constraints/ConstrainToPolyline.h"
#include "grips/constraints/ConstrainToRadialRay.h"
#include "grips/constraints/ConstrainToSpacePlaneLineLine.h"
#include "grips/constraints/ConstrainToXoDbCurve.h"
#include "host/db/entities/Lines.h"

namespace {

using Volo::ErrorStatus;
using Constraint = std::unique_ptr<ZelGripConstraint>;

const XoGeVector3d kX(1, 0, 0), kY(0, 1, 0), kZ(0, 0, 1);

// Four decimals absorb rounding errors, and adding 0.0 turns -0 into 0, so that results can be
// compared as exact strings.
std::string shown(const XoGePoint3d& point) {
    const auto rounded = [](double value) { return std::round(value * 1e4) / 1e4 + 0.0; };
    return (std::ostringstream() << rounded(point.x) << "," << rounded(point.y) << "," << rounded(point.z)).str();
}

// Returns the constrained point for a cursor position, or "refused" if the point stays unchanged.
std::string answer(ZelGripConstraint& constraint, const XoGePoint3d& cursor) {
    // No test expects this point, so finding it again proves that a refusing constraint did not
    // write to its output.
    const XoGePoint3d untouched(-1, -2, -3);
    XoGePoint3d point = untouched;
    // The raw point keeps the cursor position, from which drawFeedback() later draws, while the
    // local point receives the answer.
    constraint.rawPoint = cursor;
    if (constraint.constrainPoint(point) != ErrorStatus::Ok)
        return point.isEqualTo(untouched) ? "refused" : "refused, but changed";
    // Later calls such as gripDirections() and drawFeedback() read the current point. It moves
    // only on success, so a refused cursor leaves the grip where it was.
    constraint.grip->setCurrentPoint(point);
    return shown(point);
}

// Each case runs twice: with a grip that is already placed, and with a constraint that was made
// before its grip got a base point.
TEST(Constraints, KeepGripOnAllowedGeometry) {
    const XoDbLine line({0, 0, 0}, {100, 0, 0});
    const XoArray<double> values = {0, 2, -2, 5};
    const auto onCurve = [&](ZelGrip* grip) { return Constraint(new ZelGripConstrainToXoDbCurve(grip, &line, kZ)); };
    const auto onPart = [&](ZelGrip* grip) {
        // The limits lie 5 beside the line, on opposite sides. They count as their projections
        // 20,0,0 and 40,0,0, which is why a cursor at X = 5 ends at 20,0,0.
        return Constraint(new ZelGripConstrainToXoDbCurveSegment(grip, &line, kZ, {20, 5, 0}, {40, -5, 0}));
    };
    // The direction has length 7, which must not scale the result.
    const auto toLine = [](ZelGrip* grip) { return Constraint(new ZelGripConstrainToLine(grip, kY * 7)); };
    const auto toRay = [](ZelGrip* grip) { return Constraint(new ZelGripConstrainToLineRay(grip, {}, kX, kZ)); };
    const auto toSegment = [](ZelGrip* grip) {
        return Constraint(new ZelGripConstrainToLineSegment(grip, {}, {10, 0, 0}));
    };
    const auto byValues = [&](ZelGrip* grip) {
        // The cursor is first put onto the ray, then the nearest value wins. 3.6 is 1.4 from 5 and
        // 1.6 from 2, so it gives 5, while 3.4 gives 2. A cursor at -3 is behind the origin and
        // counts as the base point 1. That is equally far from 0 and 2, so 0 wins as the earlier
        // entry, and -2 is not chosen although it is nearest to the cursor.
        return Constraint(new ZelGripConstrainToLineRayByValues(grip, {}, kX, kZ, values));
    };
    const auto toPlane = [](ZelGrip* grip) { return Constraint(new ZelGripConstrainToPlane(grip, kX, kY)); };
    const auto toCircle = [](ZelGrip* grip) { return Constraint(new ZelGripConstrainToCircle(grip, {}, kZ)); };
    const auto toArc = [](ZelGrip* grip) {
        return Constraint(new ZelGripConstrainToCircleSegment(grip, {10, 0, 0}, {0, 10, 0}, {-10, 0, 0}));
    };
    // An arch that is open at the bottom, at Z = 1. Only its first edge can be extended.
    ZelGeRing arch(std::vector<XoGePoint2d>{{0, 0}, {0, 5}, {5, 5}, {5, 0}});
    // Segment 3 is the closing edge from 5,0 back to 0,0. Without it, the ring is a chain of three
    // edges. The first one may be extended along X = 0, so a cursor at -1,-4 gives 0,-4; at the
    // other end the grip stops at 5,0.
    arch.removeSegment(3);
    const auto toArch = [&](ZelGrip* grip) {
        return Constraint(
            new ZelGripConstrainToPolyline(grip, arch, XoGeMatrix3d::translation({0, 0, 1}), true, false));
    };
    ZelDbMassElem element;
    element.setSize(10, 10, 10);
    XoGePolyhedron cube = element.body();
    // Moves the cube down by half its height, so that its centre lies on its own origin.
    cube.transformBy(XoGeMatrix3d::translation({0, 0, -5}));
    const auto toCube = [&](ZelGrip* grip) {
        // A cursor outside the solid is pulled back along the line to the body's origin, not to
        // the nearest surface point. From 120,10,0 towards 100,0,0, the line meets the face at X =
        // 105 at height 10 * 5 / 20 = 2.5; the nearest point would have been 105,5,0.
        return Constraint(new ZelGripConstrainToBody(grip, Ostrel::Body(cube), XoGeMatrix3d::translation({100, 0, 0})));
    };
    const auto toCubeBesideOrigin = [&](ZelGrip* grip) {
        XoGePolyhedron aside = cube;
        // This cube spans X from 15 to 25, so its origin is not inside it. A cursor exactly on
        // that origin also gives no direction for the line.
        aside.transformBy(XoGeMatrix3d::translation({20, 0, 0}));
        return Constraint(new ZelGripConstrainToBody(grip, Ostrel::Body(aside), {}));
    };
    const auto toRadialRay = [](ZelGrip* grip) {
        // What counts is the distance of the cursor from the origin. A cursor at -7 therefore
        // gives 7 on the side of the base point.
        return Constraint(new ZelGripConstrainToRadialRay(grip, {}, kX, kZ));
    };
    const struct {
        const char* name;
        std::function<Constraint(ZelGrip*)> make;
        XoGePoint3d base, cursor;
        const char* expected;
    } cases[] = {
        {"line through the base point", toLine, {3, 0, 0}, {8, -9, 0}, "3,-9,0"},
        {"ray", toRay, {1, 0, 0}, {3, 2, 5}, "3,0,0"},
        {"behind its origin: back to the base point", toRay, {1, 0, 0}, {-4, 1, 0}, "1,0,0"},
        {"segment", toSegment, {1, 0, 0}, {4, 4, 0}, "4,0,0"},
        {"beyond its end", toSegment, {1, 0, 0}, {14, 4, 0}, "1,0,0"},
        {"nearest of the values", byValues, {1, 0, 0}, {3.6, 1, 0}, "5,0,0"},
        {"nearest on the other side", byValues, {1, 0, 0}, {3.4, 1, 0}, "2,0,0"},
        {"behind the origin, from the base point a tie: the first", byValues, {1, 0, 0}, {-3, 1, 0}, "0,0,0"},
        {"plane", toPlane, {1, 2, 3}, {7, 8, 9}, "7,8,3"},
        {"circle", toCircle, {10, 0, 0}, {0, 25, 4}, "0,10,0"},
        {"arc, below its ends", toArc, {0, 10, 0}, {12, -1, 0}, "10,0,0"},
        {"radial ray, from the other side", toRadialRay, {10, 0, 0}, {-7, 0, 0}, "7,0,0"},
        {"chain of edges", toArch, {0, 5, 1}, {3, 9, 7}, "3,5,1"},
        {"on the tangent before its start", toArch, {0, 5, 1}, {-1, -4, 7}, "0,-4,1"},
        {"not beyond its end", toArch, {0, 5, 1}, {6, -4, 7}, "5,0,1"},
        {"solid, beyond its surface", toCube, {105, 0, 0}, {120, 0, 0}, "105,0,0"},
        {"beside its axis", toCube, {105, 0, 0}, {120, 10, 0}, "105,2.5,0"},
        {"on its origin, which lies outside", toCubeBesideOrigin, {15, 0, 0}, {0, 0, 0}, "15,0,0"},
        {"within it", toCube, {105, 0, 0}, {101, 2, 3}, "101,2,3"},
        {"curve, beyond its end", onCurve, {10, 0, 0}, {105, 3, 0}, "100,0,0"},
        {"part of a curve", onPart, {30, 0, 0}, {35, 3, 0}, "35,0,0"},
        {"before its first limit", onPart, {30, 0, 0}, {5, 3, 0}, "20,0,0"},
    };
    for (const auto& c : cases) {
        ZelGrip grip;
        grip.setPoint(c.base);
        const Constraint constraint = c.make(&grip);
        EXPECT_EQ(answer(*constraint, c.cursor), c.expected) << c.name;

        ZelGrip unplaced;
        const Constraint early = c.make(&unplaced);
        // Constraints that can answer without a base point are done here. The others have to read
        // it from the grip on each call, because a copy taken on construction would still be
        // missing after setPoint().
        if (answer(*early, c.cursor) == "refused") {
            unplaced.setPoint(c.base);
            EXPECT_EQ(answer(*early, c.cursor), c.expected) << c.name << ", placed later";
        }
    }
}

TEST(Constraints, KeepPointUnchangedWithoutValidGeometry) {
    ZelGrip unplaced, grip;
    grip.setPoint({1, 0, 0});
    // Each entry lacks one thing: a placed grip, a direction with a length, at least one value, a
    // radial direction that is not parallel to the normal, a curve, or a body.
    const Constraint constraints[] = {
        Constraint(new ZelGripConstrainToLine(&unplaced, kX)),
        Constraint(new ZelGripConstrainToPlane(&unplaced, kZ)),
        Constraint(new ZelGripConstrainToCircle(&unplaced, {}, kZ)),
        Constraint(new ZelGripConstrainToLineRay(&grip, {}, {})),
        Constraint(new ZelGripConstrainToLineRayByValues(&grip, {}, kX, kZ, {})),
        Constraint(new ZelGripConstrainToRadialRay(&grip, {}, kZ, kZ)),
        Constraint(new ZelGripConstrainToXoDbCurve(&grip, nullptr, kZ)),
        Constraint(new ZelGripConstrainToBody(&grip, {}, {})),
    };
    // The difference of the addresses is the index of the entry, which identifies it when the
    // check fails.
    for (const Constraint& constraint : constraints)
        EXPECT_EQ(answer(*constraint, {3, 4, 5}), "refused") << &constraint - constraints;
}

// A typed value moves the grip, and stays locked while the cursor moves.
TEST(Constraints, LockTypedCoordinates) {
    ZelGrip grip;
    grip.setPoint({10, 0, 0});
    const auto inPlane = [&] { return Constraint(new ZelGripConstrainToPlaneLineLine(&grip, kX, kY, kZ)); };
    const auto polar = [&] { return Constraint(new ZelGripConstrainToPlaneLineCircle(&grip, {}, kZ, true)); };
    const auto inSpace = [&] { return Constraint(new ZelGripConstrainToSpacePlaneLineLine(&grip, kX, kY, kZ)); };
    // The index selects the coordinate to lock. The vector is an offset from the base point, not a
    // position: with the base point 10,0,0, an offset of 5,0,0 locks X at 15.
    struct Value {
        int32_t index;
        XoGeVector3d fromBasePoint;
    };
    // For the polar rows the offset is turned into a distance or an angle around the origin.
    // 10,0,0 leads to 20,0,0 and locks radius 20, so a cursor at 0,50,0 gives 0,20,0. -10,10,0
    // leads to 0,10,0 and locks 90 degrees, so the cursor 7,50,0 falls onto 0,50,0. With both
    // locked the cursor has no influence. In the last row the second X replaces the first, Y stays
    // locked, and Z still follows the cursor.
    const struct {
        const char* name;
        std::function<Constraint()> make;
        std::vector<Value> values;
        XoGePoint3d cursor;
        const char* expected;
    } cases[] = {
        {"X", inPlane, {{0, {5, 0, 0}}}, {99, 30, 7}, "15,30,0"},
        {"Y", inPlane, {{1, {0, 3, 0}}}, {99, 30, 7}, "99,3,0"},
        {"X, then Y", inPlane, {{0, {5, 0, 0}}, {1, {5, 3, 0}}}, {99, 30, 7}, "15,3,0"},
        {"free until something is typed", polar, {}, {1, 2, 3}, "1,2,3"},
        {"distance", polar, {{0, {10, 0, 0}}}, {0, 50, 0}, "0,20,0"},
        {"angle", polar, {{1, {-10, 10, 0}}}, {7, 50, 0}, "0,50,0"},
        {"distance, then angle", polar, {{0, {10, 0, 0}}, {1, {-10, 20, 0}}}, {7, -50, 0}, "0,20,0"},
        {"free in space", inSpace, {}, {1, 2, 3}, "1,2,3"},
        {"Y in space", inSpace, {{1, {0, 3, 0}}}, {1, 2, 7}, "1,3,7"},
        {"Y, then X", inSpace, {{1, {0, 3, 0}}, {0, {5, 3, 0}}}, {1, 2, 7}, "15,3,7"},
        {"all three", inSpace, {{1, {0, 3, 0}}, {0, {5, 3, 0}}, {2, {5, 3, 4}}}, {1, 2, 7}, "15,3,4"},
        {"X again", inSpace, {{0, {5, 0, 0}}, {1, {5, 3, 0}}, {0, {6, 3, 0}}}, {1, 2, 7}, "16,3,7"},
    };
    for (const auto& c : cases) {
        const Constraint constraint = c.make();
        for (const Value& value : c.values)
            EXPECT_EQ(constraint->setValue(value.index, value.fromBasePoint), ErrorStatus::Ok) << c.name;
        EXPECT_EQ(answer(*constraint, c.cursor), c.expected) << c.name;
        constraint->clearValues();
        // Index 3 is past the last coordinate of all three constraints, and clearing the values
        // must not change that.
        EXPECT_EQ(constraint->setValue(3, {}), ErrorStatus::InvalidInput) << c.name;
    }
    // This offset leads from the base point exactly to the centre, so the distance would be zero.
    EXPECT_EQ(polar()->setValue(0, {-10, 0, 0}), ErrorStatus::InvalidInput) << "a circle without a radius";
    // The first and third axes are equal and span no plane, so three coordinates cannot determine
    // a point. That shows only when the second value is set.
    ZelGripConstrainToSpacePlaneLineLine flat(&grip, kX, kY, kX);
    EXPECT_EQ(flat.setValue(0, {5, 0, 0}), ErrorStatus::Ok);
    EXPECT_EQ(flat.setValue(1, {5, 3, 0}), ErrorStatus::InvalidInput) << "with two equal axes, the value is rejected";
}

// Differences between points have rounding errors there.
TEST(Constraints, WorkFarFromOrigin) {
    const XoGePoint3d center(1e7, -2e7, 3e5);
    // Both vectors have length 1 and are perpendicular to each other, so at() takes plain
    // coordinates within a slanted plane.
    const XoGeVector3d along(0.6, 0.8, 0), up(-0.48, 0.36, 0.8), normal = along.crossProduct(up);
    const auto at = [&](double x, double y) { return center + along * x + up * y; };
    ZelGrip grip;
    grip.setPoint(at(10, 0));
    ZelGripConstrainToPlaneLineCircle polar(&grip, center, normal, false);
    // Both calls pass the same offset. Index 0 takes its distance from the centre, which is 5 for
    // 3,4, and index 1 takes its angle. Together they must give 3,4 again, whatever the cursor
    // does.
    EXPECT_EQ(polar.setValue(0, at(3, 4) - grip.basePoint()), ErrorStatus::Ok);
    EXPECT_EQ(polar.setValue(1, at(3, 4) - grip.basePoint()), ErrorStatus::Ok);
    EXPECT_EQ(answer(polar, at(-20, 7)), shown(at(3, 4))) << "typed distance and angle";

    // The cursor at 50 is past every end, so the answer must be the base point at 10 and not the
    // end itself. These ends have no exact binary coordinates at such a distance, so the computed
    // end points lie slightly off the line.
    for (const double end : {13.1, 17.7, 29.3, 31.9}) {
        ZelGripConstrainToLineSegment segment(&grip, at(0.7, 0), at(end, 0));
        EXPECT_EQ(answer(segment, at(50, 1)), shown(grip.basePoint())) << "beyond the end at " << end;
    }
}

TEST(Constraints, RotateGripDirectionsOnCircle) {
    ZelGrip grip;
    grip.setPoint({10, 0, 0});
    grip.setXDirection(kX);
    grip.setYDirection(kY);
    ZelGripConstrainToCircle circle(&grip, {}, kZ);
    XoGeVector3d first, second;
    // Called for its effect on the grip: the current point becomes 0,10,0, a quarter turn from the
    // base point. X then becomes Y, and Y becomes -X.
    answer(circle, {0, 25, 0});
    EXPECT_EQ(circle.gripDirections(first, second), ErrorStatus::Ok);
    EXPECT_TRUE(first.isEqualTo(kY));
    EXPECT_TRUE(second.isEqualTo(-kX));
    // On the centre there is no angle to turn by.
    grip.setCurrentPoint({});
    EXPECT_EQ(circle.gripDirections(first, second), ErrorStatus::DegenerateGeometry);
}

// Records each line segment as its colour index and both end points, so that tests can compare
// feedback as text.
class Sink : public ZelStreamVolo {
public:
    int lineSegment(const XoGePoint3d& from, const XoGePoint3d& to) override {
        lines.push_back(std::to_string(currentColorIndex()) + ": " + shown(from) + " " + shown(to));
        return 0;
    }
    std::vector<std::string> lines;
};

TEST(Constraints, DrawTicksAtStops) {
    ZelGrip grip;
    grip.setPoint({1, 0, 0});
    // The stop at -2 lies behind the origin of the ray, so ticks are expected at 2 alone.
    ZelGripConstrainToLineRayByValues ray(&grip, {}, kX, kZ, {2, -2});
    ray.setTickOffset(0.5);
    ray.stops.drawsGuide = false;
    // With the cursor on the grip, no line between the two joins the ticks.
    ray.rawPoint = grip.basePoint();
    Sink sink;
    ray.drawFeedback(&sink);
    // The order of drawing is not part of the expectation. Both sides have a tick from 0.5 to 3.5
    // in colour 1 and one from 0.5 to 6.5 in colour 253, so the tick offset moves the start
    // without shortening the tick.
    std::sort(sink.lines.begin(), sink.lines.end());
    EXPECT_EQ(sink.lines, (std::vector<std::string>{"1: 2,-0.5,0 2,-3.5,0", "1: 2,0.5,0 2,3.5,0",
                                                    "253: 2,-0.5,0 2,-6.5,0", "253: 2,0.5,0 2,6.5,0"}));
}

TEST(Constraints, DrawLinesFromCursorToGrip) {
    ZelGrip grip;
    grip.setPoint({1, 0, 0});
    ZelGripConstrainToLineRay ray(&grip, {}, kX, kZ);
    Sink sink;
    answer(ray, {1, 0, 0});
    ray.drawFeedback(&sink);
    EXPECT_TRUE(sink.lines.empty()) << "the cursor is still on the grip";
    // The lines lead from 3,4,5 to 3,4,0 and on to 3,0,0. The sink is not cleared between the
    // steps, so the count of 2 relies on the first drawing having added nothing.
    answer(ray, {3, 4, 5});
    ray.drawFeedback(&sink);
    EXPECT_EQ(sink.lines.size(), 2u) << "onto the plane, then onto the ray";
    EXPECT_FALSE(ray.isAtLimit());
    // Behind the origin the grip goes back to its base point, and this is what counts as being at
    // the limit.
    answer(ray, {-3, 4, 0});
    ray.drawFeedback(&sink);
    EXPECT_TRUE(ray.isAtLimit());
}

}  // namespace

/*
 * Checks a constraint that turns a grip around a pivot: the curves it draws as feedback, and the
 * directions it gives to a dragged grip. The drawing tests need no drag: they set the raw point,
 * constrain a copy of it, make the result the grip's current point and collect the curves of
 * drawFeedback(), in that order. The last test registers a grip through the fixture and drags it
 * with host input, so the constraint works there together with a length dimension.
 */
#include "base/display/CollectingStreams.h"
#include "base/geometry/Constants.h"
#include "grips/constraints/ConstrainLinearCurvesToPlane.h"
#include "grips/dimensions/DimensionsLength.h"
#include "tests/grips/GripTest.h"

namespace {

using Constraint = ZelGripConstrainLinearCurvesToPlane;
using PivotConstraint = GripTest;
const XoGeVector3d kX(1, 0, 0), kY(0, 1, 0), kZ(0, 0, 1);

TEST_F(PivotConstraint, DrawsSmallerSweptAngle) {
    ZelGrip grip;
    grip.setPoint({10, 0, 0});
    Constraint drawing(&grip, kZ, {}), quiet(&grip, kX, kY, {});
    const auto drawnLength = [&](Constraint& constraint, const XoGePoint3d& cursor) {
        XoGePoint3d point = constraint.rawPoint = cursor;
        constraint.constrainPoint(point);
        grip.setCurrentPoint(point);
        ZelStreamCurves stream(database());
        constraint.drawFeedback(&stream);
        double length = 0;
        for (const auto& curve : stream.curves())
            length += curve->length();
        return length;
    };
    // The base point has radius 10. For 0,14,0 the arc runs at the larger radius, 14, and a
    // straight piece of 14 - 10 = 4 is added. For 0,-6,0 the cursor is 270 degrees ahead, so the
    // arc covers the other 90 degrees, at radius 10. For 13,0,5 there is no arc, just 3 outwards
    // and 5 up.
    const struct {
        const char* name;
        XoGePoint3d cursor;
        double length;
    } cases[] = {
        {"on the base point", {10, 0, 0}, 0},
        {"further out", {0, 14, 0}, 14 * ZelGe::quarterTurn + 4},
        {"three quarters of a turn, further in", {0, -6, 0}, 10 * ZelGe::quarterTurn + 4},
        {"no turn, above the plane", {13, 0, 5}, 3 + 5},
        {"on the pivot", {0, 0, 0}, 0},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(drawnLength(drawing, c.cursor), c.length, 1e-9) << c.name;
    XoGeVector3d x, y;
    // This relies on the case that ran last: it left the grip on the pivot, from where no
    // direction can be derived.
    EXPECT_EQ(drawing.gripDirections(x, y), Volo::ErrorStatus::DegenerateGeometry);
    EXPECT_EQ(drawnLength(quiet, {0, 14, 0}), 0);
}

TEST_F(PivotConstraint, DrawsHalfTurnOnTheSameSideForAllRadii) {
    ZelGrip grip;
    grip.setPoint({10, 0, 0});
    Constraint constraint(&grip, kZ, {});
    // At half a turn both ways round are equally long, so a Y of 1e-15 with either sign must not
    // flip the arc to the other side.
    for (const XoGePoint3d& cursor :
         {XoGePoint3d(-6, 0, 0), XoGePoint3d(-10, 1e-15, 0), XoGePoint3d(-10, -1e-15, 0), XoGePoint3d(-14, 0, 0)}) {
        XoGePoint3d point = constraint.rawPoint = cursor;
        constraint.constrainPoint(point);
        grip.setCurrentPoint(point);
        ZelStreamCurves stream(database());
        constraint.drawFeedback(&stream);
        ASSERT_FALSE(stream.curves().empty());
        // The first curve is taken to be the arc, so the arc has to be drawn before any straight
        // piece.
        const XoGeCurve3d& arc = *stream.curves().front();
        XoGePoint3d highest;
        // The segment lies far up on the Y axis, so the closest point is the top of the arc. An
        // arc through +Y reaches at least 10, while one through -Y would give an end point near Y
        // = 0. The point on the segment is written to the reused variable and ignored.
        arc.closestPoints(XoGeLineSeg3d({0, 100, 0}, {0, 99, 0}), highest, point);
        EXPECT_GT(highest.y, 5) << cursor.x;
    }
}

TEST_F(PivotConstraint, RotatesDirectionsOfDraggedGrip) {
    const ZelGrip* dragged = nullptr;
    offer([&](ZelGripFactory* factory, ZelDbMassElem* element, const XoGeVector3d& view, ZelGripPointArray2& grips) {
        const ZelRefPtr<ZelGrip> grip(new ElementGrip(factory, element));
        grip->setPoint(element->location());
        // The lengths 3 and 2 of this direction and of the normal below must not show up in the
        // turned directions.
        grip->setXDirection(kX * 3);
        grip->setYDirection(kY);
        grip->setConstraint(ZelRefPtr<ZelGripConstraint>(new Constraint(grip.get(), kZ * 2, {})));
        const ZelRefPtr<ZelGripDimSetValue> setter(new ZelGripDimSetValue(grip.get()));
        grip->addDimensions(new ZelGripDimensionsLength(grip.get(), setter, {}, kY, kZ, view, 0, 0,
                                                        ZelGripDimensionsLength::kEditable));
        grips.push_back(grip);
        dragged = grip.get();
    });
    draw({10, 0, 0});
    std::string directions;
    const auto look = [&] {
        directions = shown(XoGePoint3d() + dragged->turnedXDirection()) + " " +
                     shown(XoGePoint3d() + dragged->turnedYDirection());
    };
    // The cursor 3,4,9 lies in direction 3/5, 4/5 within the plane, which gives 0.6,0.8 for X and
    // the perpendicular -0.8,0.6 for Y. The typed 7 is still measured along the original
    // direction; towards the cursor it would end at 4.2,5.6,0.
    drag({10, 0, 0}, {Token::move({3, 4, 9}), Token::probe(look), Token::typed(L"7\n")});
    EXPECT_EQ(directions, "0.6,0.8,0 -0.8,0.6,0");
    EXPECT_EQ(location(), "7,0,0");
}

}  // namespace

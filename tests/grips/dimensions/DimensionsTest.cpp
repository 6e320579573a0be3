// Tests what the dimensions of a grip show, and where typed values move it.
#include "grips/EditDimensionAngle.h"
#include "grips/EditDimensionLength.h"
#include "grips/constraints/ConstrainToPlaneLineCircle.h"
#include "grips/dimensions/DimensionsAngle.h"
#include "grips/dimensions/DimensionsLength.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "host/db/entities/Dimension.h"
#include "tests/grips/GripTest.h"

namespace {

const XoGeVector3d kX(1, 0, 0), kY(0, 1, 0), kZ(0, 0, 1);
// Radians per degree, since angles are measured and typed as radians in these calls.
constexpr double kDegree = 0.017453292519943295;
constexpr double kLineOffset = 2;
constexpr int16_t kEditable = ZelGripDimensionsLength::kEditable;
constexpr int16_t kFocalOption = kEditable | ZelGripDimensionsLength::kFocal;

class Dimensions : public GripTest {
protected:
    void SetUp() override { grip.setPoint({10, 0, 0}); }

    // Returns the end points of the lengths that a set shows.
    std::string lengths(ZelGripDimensions& set, const XoGePoint3d& current) {
        // The dimensions have to exist before the grip moves, because update() carries the new
        // current point over to them.
        XoEdDimDataArray list;
        set.createEditableDimension({}, kLineOffset, list);
        grip.setCurrentPoint(current);
        set.update();
        std::string all;
        for (const auto& data : list) {
            // The cast is unchecked, so this helper suits only sets whose dimensions are all
            // linear.
            const auto& dimension = static_cast<const XoDbLinearDimension&>(*data->dimension);
            all += (all.empty() ? "" : "; ") + shown(dimension.xLine1Point()) + " " + shown(dimension.xLine2Point());
        }
        // Lets the caller use the same set again with another mode. The text has been read from
        // the dimensions by then.
        set.deleteDimensions();
        return all;
    }
    ZelRefPtr<ZelGripDimSetValue> setter() { return ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValue(&grip)); }

    ZelGrip grip;
};

TEST_F(Dimensions, LengthsFollowTheGrip) {
    // The normal is passed as -Z while the view direction is Z, so the set has to flip it.
    ZelGripDimensionsLength set(&grip, setter(), {}, kY, -kZ, kZ, 0, 0, kFocalOption);
    EXPECT_TRUE(set.getNormal().isEqualTo(kZ)) << "towards the viewer";
    // The outermost mode puts both points at the greater Y of origin and grip: 3 for a grip at Y =
    // 3, but 0 for one at Y = -3. Beside the grip, the line follows it to -3 as well. The modes
    // that lead to the grip measure the diagonal instead.
    const struct {
        int32_t mode;
        XoGePoint3d current;
        const char* expected;
    } cases[] = {
        {ZelGripDimensionsLength::kToGrip, {14, 3, 0}, "0,0,0 14,3,0"},
        {ZelGripDimensionsLength::kToGripOnSide, {14, 3, 0}, "0,0,0 14,3,0"},
        {ZelGripDimensionsLength::kOutermost, {14, 3, 0}, "0,3,0 14,3,0"},
        {ZelGripDimensionsLength::kOutermost, {14, -3, 0}, "0,0,0 14,0,0"},
        {ZelGripDimensionsLength::kBesideGrip, {14, -3, 0}, "0,-3,0 14,-3,0"},
    };
    for (const auto& c : cases) {
        set.measureMode = c.mode;
        EXPECT_EQ(lengths(set, c.current), c.expected) << c.mode;
    }
}

TEST_F(Dimensions, UpdatedPointsAreShownOnce) {
    ZelGripDimensionsLength set(&grip, setter(), {}, XoGePoint3d(10, 0, 0), kY, kZ, kZ, 0, 0, kEditable);
    XoEdDimDataArray list;
    set.createEditableDimension({}, kLineOffset, list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0]->flags, XoEdDimData::kEditable) << "not focal";
    // Points given this way hold for the next update only. The first update shows 3, and the
    // second goes back to the grip, which is still at 10,0,0.
    set.updatePoints({}, {3, 0, 0});
    set.update();
    EXPECT_EQ(list[0]->dimension->measurement(), 3);
    set.update();
    EXPECT_EQ(list[0]->dimension->measurement(), 10);
    set.setInactive(true);
    EXPECT_FALSE(list[0]->isShown());
}

TEST_F(Dimensions, PositionDimensionsFollowLegOrder) {
    // The entries list the X, Y and Z lengths in this sequence, whatever the order of the legs.
    // The six orders are the ways to walk from 0,0,0 to 2,3,4 along the axes. Order 0 goes X, Y,
    // Z; order 3 goes Z, X, Y, so its X length is shown at Z = 4.
    const char* const expected[] = {
        "0,0,0 2,0,0; 2,0,0 2,3,0; 2,3,0 2,3,4", "0,3,0 2,3,0; 0,0,0 0,3,0; 2,3,0 2,3,4",
        "0,0,0 2,0,0; 2,0,4 2,3,4; 2,0,0 2,0,4", "0,0,4 2,0,4; 2,0,4 2,3,4; 0,0,0 0,0,4",
        "0,3,4 2,3,4; 0,0,0 0,3,0; 0,3,0 0,3,4", "0,3,4 2,3,4; 0,0,4 0,3,4; 0,0,0 0,0,4",
    };
    for (int32_t order = 0; order < 6; ++order) {
        ZelGripDimensionsPosition set(&grip, setter(), setter(), setter(), {}, kX, kY, kZ, kZ, 0, order);
        EXPECT_EQ(lengths(set, {2, 3, 4}), expected[order]) << order;
    }
    // With two axes, the Z of 4 is dropped. The last argument makes Y the first leg, so the X
    // length is shown at Y = 3.
    ZelGripDimensionsPosition flat(&grip, setter(), setter(), {}, kX, kY, kZ, 0, true);
    EXPECT_EQ(lengths(flat, {2, 3, 4}), "0,3,0 2,3,0; 0,0,0 0,3,0") << "of the projected point";
}

// Far from the origin, the directions between points are rounded.
TEST_F(Dimensions, PositionDimensionsAreOutsideTheCornerEverywhere) {
    // Returns the sides of both dimension lines for a grip that is dragged by x,y along turned axes.
    const auto sides = [&](const XoGePoint3d& origin, double turn, double x, double y) {
        const XoGeVector3d xAxis = kX.rotateBy(turn, kZ), yAxis = kY.rotateBy(turn, kZ);
        grip.setPoint(origin);
        ZelGripDimensionsPosition set(&grip, setter(), setter(), origin, xAxis, yAxis, kZ, 0, false);
        XoEdDimDataArray list;
        set.createEditableDimension({}, kLineOffset, list);
        grip.setCurrentPoint(origin + xAxis * x + yAxis * y);
        set.update();
        std::string all;
        for (const auto& data : list) {
            const auto& dimension = static_cast<const XoDbLinearDimension&>(*data->dimension);
            // Expressed in the turned axes, the offset is the same for each rotation, so one
            // expected text serves all angles.
            const XoGeVector3d offset = dimension.dimLinePoint() - dimension.xLine1Point();
            all += shown({offset.dotProduct(xAxis), offset.dotProduct(yAxis), 0}) + " ";
        }
        return all;
    };
    const struct {
        double x, y;
        const char* expected;
    } cases[] = {
        {2, 3, "0,-2,0 2,0,0 "}, {-2, 3, "0,-2,0 -2,0,0 "}, {2, -3, "0,2,0 2,0,0 "}, {-2, -3, "0,2,0 -2,0,0 "}};
    for (const XoGePoint3d& origin : {XoGePoint3d(), XoGePoint3d(4468300.25, 5333400.75, 0)})
        for (const double degrees : {0, 17, 45, 100})
            for (const auto& c : cases)
                EXPECT_EQ(sides(origin, degrees * kDegree, c.x, c.y), c.expected) << shown(origin) << " " << degrees;
}

TEST_F(Dimensions, AngleDeltaShowsStartTotalAndChange) {
    grip.setPoint({0, 10, 0});
    const auto value = setter(), change = setter();
    // Both coordinates equal the root of 50, which puts the point at 45 degrees on the circle of
    // radius 10.
    const double half = std::sqrt(50);
    ZelGripDimensionsAngleDelta set(&grip, value, change, {10, 0, 0}, {half, half, 0}, {}, kZ, kZ, 0, false);
    XoEdDimDataArray list;
    set.createEditableDimension({}, kLineOffset, list);
    // The reference is at 0 degrees, the base point at 90 and the grip now at 180. The start is
    // therefore 90, the total 180 and the change 90, in the order of the list.
    grip.setCurrentPoint({-10, 0, 0});
    set.update();
    ASSERT_EQ(list.size(), 3u);
    const auto arcRadius = [&](size_t i) {
        return static_cast<const XoDb3PointAngularDimension&>(*list[i]->dimension).arcPoint().distanceTo({});
    };
    EXPECT_NEAR(list[0]->dimension->measurement(), 90 * kDegree, 1e-9);
    EXPECT_NEAR(list[1]->dimension->measurement(), 180 * kDegree, 1e-9);
    EXPECT_NEAR(list[2]->dimension->measurement(), 90 * kDegree, 1e-9);
    // The absolute value accepts arcs inside or outside the radius of 10; what matters is that the
    // total is two line offsets away and the start one.
    EXPECT_NEAR(std::abs(arcRadius(1) - 10), 2 * kLineOffset, 1e-9) << "the total is outermost";
    EXPECT_NEAR(std::abs(arcRadius(0) - 10), kLineOffset, 1e-9);

    double adjusted = 0;
    // A typed total is reduced by full turns, so 370 degrees becomes 10.
    EXPECT_TRUE(set.adjustTypedValue(value.get(), {}, 370 * kDegree, adjusted));
    EXPECT_NEAR(adjusted, 10 * kDegree, 1e-9);
    // The offset leads from 0,10,0 to 10,0,0, which is clockwise. A change is typed without a
    // sign, so 30 degrees takes the direction of the drag and becomes -30.
    EXPECT_TRUE(set.adjustTypedValue(change.get(), {10, -10, 0}, 30 * kDegree, adjusted)) << "the grip moved back";
    EXPECT_NEAR(adjusted, -30 * kDegree, 1e-9);
    // A handler that belongs to neither value is refused.
    EXPECT_FALSE(set.adjustTypedValue(nullptr, {}, 1, adjusted));
}

// The plane is not parallel to any axis.
TEST(EditDimensions, MeasureWidthInSlantedPlane) {
    const XoGeVector3d normal = XoGeVector3d(1, 0, 1).normal(), x = XoGeContext::gOrthoVector(normal),
                       y = normal.crossProduct(x);
    // The second point is 3 along x and 4 along y. The direct distance would be 5, so a value of 3
    // shows that only the part along x is measured.
    ZelEditDimensionLengthRotated width({}, XoGePoint3d() + x * 3 + y * 4, 0, 0, y, normal, nullptr, {}, false);
    width.createHostDimension();
    EXPECT_NEAR(width.value(), 3, 1e-9);
    // The value has a sign: against the measuring direction, the same points give -3.
    width.setMeasureDirection(-x);
    EXPECT_NEAR(width.value(), -3, 1e-9);
}

TEST(EditDimensions, KeepCentreForCollinearPoints) {
    ZelEditDimensionAngle angle({10, 0, 0}, {0, 10, 0}, {-10, 0, 0}, {}, 0, kZ, 0, nullptr, {}, false);
    angle.createHostDimension();
    // No circle passes through three points on one line, so the centre cannot be derived from them
    // and must stay at the origin.
    angle.setMovingPoint({-10, 20, 0});  // on one line with the other two points
    EXPECT_NEAR(angle.value(), std::atan2(20, -10), 1e-9);
    angle.setOrientation(false);
    XoGeVector3d displacement;
    angle.displacementForValue(displacement, 90 * kDegree);
    // 90 degrees clockwise from 10,0,0 is 0,-10,0. The displacement counts from -10,0,0, the third
    // point given on construction, and not from the point set above.
    EXPECT_TRUE(displacement.isEqualTo({10, -10, 0})) << "clockwise from the first arm";
    EXPECT_EQ(angle.checkValue(1), ZelEditDimension::kNoLimits);
}

// ---- typed into a drag ----

TEST_F(Dimensions, TypedDistanceAndAngleWorkInAnyOrder) {
    offer([](ZelGripFactory* factory, ZelDbMassElem* element, const XoGeVector3d& view, ZelGripPointArray2& grips) {
        auto* const made = new ElementGrip(factory, element);
        // The array takes its reference first, so the grip is held while the setters, the
        // constraint and the dimensions are attached through the raw pointer.
        grips.push_back(ZelRefPtr<ZelGrip>(made));
        made->setPoint(element->location());
        const ZelRefPtr<ZelGripDimSetValue> distance(new ZelGripDimSetValue(made)), angle(new ZelGripDimSetValue(made));
        const ZelRefPtr<ZelGripConstraint> constraint(new ZelGripConstrainToPlaneLineCircle(made, {}, kZ, false));
        auto* const setters = new ZelGripDimSetValueSet(made, constraint.get());
        // These indices must match those of the constraint's setValue(), where 0 is the distance
        // and 1 the angle. Swapping them would lock the wrong coordinate.
        setters->add(0, distance);
        setters->add(1, angle);
        made->setConstraint(constraint);
        made->setValueSetters(ZelRefPtr<ZelGripDimSetValueSet>(setters));
        // The length is the focal dimension, so typing starts there and a tab leads on to the
        // angle.
        made->addDimensions(new ZelGripDimensionsLength(made, distance, {}, kY, kZ, view, 0, 0, kFocalOption));
        made->addDimensions(
            new ZelGripDimensionsAngle(made, angle, {10, 0, 0}, {9, 1, 0}, {}, kZ, view, 0, 0, kEditable));
    });
    const Token tab = Token::tab();
    // Distance 20 at 30 degrees is 20 * cos 30 = 17.3205 and 20 * sin 30 = 10, in either order of
    // typing. In the third case the cursor first moves below the X axis, yet 150 degrees still
    // counts counterclockwise and gives Y = 10. In the last case the typed distance stays locked,
    // and the click sets just the direction.
    const struct {
        const char* name;
        std::vector<Token> tokens;
        const char* expected;
    } cases[] = {
        {"distance, angle", {Token::typed(L"20"), tab, Token::typed(L"30\n")}, "17.3205,10,0"},
        {"angle, distance", {tab, Token::typed(L"30"), tab, Token::typed(L"20\n")}, "17.3205,10,0"},
        {"to the other side",
         {Token::move({-7, -3, 0}), Token::typed(L"20"), tab, Token::typed(L"150\n")},
         "-17.3205,10,0"},
        {"distance, cursor", {Token::typed(L"20"), tab, Token::click({0, 50, 0})}, "0,20,0"},
    };
    for (const auto& c : cases) {
        // Each case gets a new element at the start position, since the previous one has been
        // moved away.
        draw({10, 0, 0});
        drag({10, 0, 0}, c.tokens);
        EXPECT_EQ(location(), c.expected) << c.name << xoToUtf8(output());
    }
}

}  // namespace

/*
 * Checks mass elements whose shape is an extruded profile or a faceted body: what they accept,
 * what they draw in plan and what a copy keeps. The tests compare two numbers with values worked
 * out by hand, the length of the lines seen from above and the volume of a copy.
 */
#include "base/display/CollectingStreams.h"
#include "base/entity/MassElem.h"
#include "tests/support/BaseTest.h"
#include "tests/support/Boxes.h"
#include "tests/support/ProfileText.h"

using Volo::ErrorStatus;

namespace {

class MassElemShapesTest : public BaseTest {
protected:
    // Arcs are requested as segments, because the distance from start to end is the length of a
    // segment but would be 0 for a full circle.
    double planLength(ZelDbMassElem& element) {
        ZelStreamCurves stream(m_database, true);
        stream.pushViewDirection(XoGeVector3d::kZAxis);
        stream.streamEntity(&element);
        double length = 0;
        for (const auto& curve : stream.curves())
            length += curve->startPoint().distanceTo(curve->endPoint());
        return length;
    }
    // The volume is taken from the copy, so it is right only if copyFrom has carried over all that
    // the body is built from.
    static double volumeOfCopy(const ZelDbMassElem& element) {
        ZelDbMassElem copy;
        EXPECT_EQ(copy.copyFrom(&element), ErrorStatus::Ok);
        EXPECT_EQ(copy.shape(), element.shape());
        return copy.body().volume();
    }
};

TEST_F(MassElemShapesTest, ExtrusionIsFiledDrawnAndResized) {
    ZelDbMassElem element;
    // The outline crosses itself.
    EXPECT_EQ(element.setExtrusion(profileOf("0,0 4,4 4,0 0,4"), 2), ErrorStatus::InvalidInput);
    // The area is 100 - 16 = 84, which gives 168 at height 2. Both rings are drawn in plan: 40 +
    // 16 = 56.
    ASSERT_EQ(element.setExtrusion(profileOf("0,0 10,0 10,10 0,10 / 2,2 2,6 6,6 6,2"), 2), ErrorStatus::Ok);
    EXPECT_NEAR(volumeOfCopy(element), 168, 1e-9);
    EXPECT_NEAR(planLength(element), 56, 1e-9);
    // Twice the width and half the height leave the volume as it was.
    ASSERT_EQ(element.setSize(20, 10, 1), ErrorStatus::Ok);
    EXPECT_NEAR(volumeOfCopy(element), 168, 1e-9);

    // Two half circles make a circle of diameter 10. A size of 20 by 10 would need an ellipse, so
    // it is refused and the width stays 10.
    ASSERT_EQ(element.setExtrusion(profileOf("0,0,1 10,0,1"), 2), ErrorStatus::Ok);
    EXPECT_TRUE(Ostrel::Body(element.body()).isValid());
    EXPECT_EQ(element.setSize(20, 10, 2), ErrorStatus::InvalidInput);
    EXPECT_NEAR(element.width(), 10, 1e-9);
}

TEST_F(MassElemShapesTest, SolidOnItsSideShowsItsShadowInPlan) {
    ZelDbMassElem roof;  // a ridge along the X axis, 10 long and 4 wide
    ASSERT_EQ(roof.setExtrusion(profileOf("0,0 4,0 2,3"), 10), ErrorStatus::Ok);
    XoGeMatrix3d frame;
    // The profile's x runs along Y, its y points up and the extrusion follows X. From above the
    // roof covers 10 by 4, with an outline of 28 and no line for the ridge.
    frame.setCoordSystem({1, 2, 3}, XoGeVector3d::kYAxis, XoGeVector3d::kZAxis, XoGeVector3d::kXAxis);
    ASSERT_EQ(roof.setCoordinateSystem(frame), ErrorStatus::Ok);
    EXPECT_NEAR(planLength(roof), 28, 1e-9);
}

TEST_F(MassElemShapesTest, FacetBodyIsFiledAndDrawsItsOutlineInPlan) {
    // A block of 4 by 2 by 1 with one of 2 by 2 by 1 on it. The volume is 8 + 4 = 12, and the
    // outline in plan is 12 long without the edge of the step.
    XoGePolyhedron steps = boxBody({{0, 0, 0}, {4, 2, 1}}).united(boxBody({{0, 0, 1}, {2, 2, 2}})).polyhedron();
    ZelDbMassElem element;
    ASSERT_EQ(element.setFacets(steps), ErrorStatus::Ok);
    EXPECT_NEAR(planLength(element), 12, 1e-9);
    ASSERT_EQ(element.transformWithSizes(XoGeMatrix3d::scaling(2)), ErrorStatus::Ok);
    EXPECT_NEAR(volumeOfCopy(element), 12 * 8, 1e-9);
    // Without one of its faces the body is no longer closed.
    steps.faces.pop_back();
    EXPECT_EQ(element.setFacets(steps), ErrorStatus::InvalidInput);
}

}  // namespace

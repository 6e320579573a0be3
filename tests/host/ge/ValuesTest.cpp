/*
 * Checks basic values of the geometry classes against results worked out by hand: the x axis that
 * belongs to a normal, the order in which matrices act, and boxes that grow with points.
 * Comparisons go through isEqualTo, since the quarter turns leave rounding errors.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "host/ge/Extents.h"

namespace {

// A normal along z takes its x axis from the cross product of y with it, the others from z with
// it. Hence (0, 0, -1) gives (-1, 0, 0), and no direction gives none.
TEST(ArbitraryAxis, ReturnsTheStandardXAxis) {
    const struct {
        XoGeVector3d normal, axis;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0}},  {{0, 0, 1}, {1, 0, 0}}, {{0, 0, -1}, {-1, 0, 0}},
        {{0, -1, 0}, {1, 0, 0}}, {{0, 0, 0}, {0, 0, 0}},
    };
    for (const auto& c : cases)
        EXPECT_TRUE(c.normal.perpVector().isEqualTo(c.axis)) << c.normal.x << ' ' << c.normal.y << ' ' << c.normal.z;
}

TEST(Matrix, ComposesAndInverts) {
    const auto turn = XoGeMatrix3d::rotation(std::numbers::pi / 2, XoGeVector3d::kZAxis, {1, 0, 0});
    const auto move = XoGeMatrix3d::translation({5, 0, 0});
    EXPECT_TRUE((turn * move * XoGePoint3d(0, 0, 0)).isEqualTo({1, 4, 0}));  // moved first, then turned about (1, 0, 0)
    EXPECT_TRUE((turn * move * (turn * move).inverse()).isEqualTo(XoGeMatrix3d::kIdentity));
    EXPECT_TRUE(XoGeMatrix3d::scaling(2, {1, 1, 1}).isScaledOrtho());
    EXPECT_FALSE(XoGeMatrix3d::scaling(XoGeScale3d(1, 2, 1)).isScaledOrtho());
}

TEST(Extents, ContainAddedPoints) {
    XoDbExtents box;
    EXPECT_TRUE(box.isEmpty());
    // An empty box has no corners that count, so adding one must leave the box empty.
    box.addExt(XoDbExtents());
    EXPECT_TRUE(box.isEmpty());
    box.addPoint({1, 2, 3});
    box.addPoint({-1, 5, 3});
    // The box from (-1, 2, 3) to (1, 5, 3) is turned by a quarter, which takes (x, y) to (-y, x).
    // So x now runs from -5 to -2 and y from -1 to 1.
    box.transformBy(XoGeMatrix3d::rotation(std::numbers::pi / 2, XoGeVector3d::kZAxis));
    EXPECT_TRUE(box.minPoint().isEqualTo({-5, -1, 3}));
    EXPECT_TRUE(box.maxPoint().isEqualTo({-2, 1, 3}));
}

}  // namespace

#include <gtest/gtest.h>

#include <numbers>

#include "tests/support/Shapes.h"

namespace {

constexpr const char* kSquare = "0,0 10,0 10,10 0,10";

TEST(Regions, ValidityDependsOnDirectionsAndDefectsDoNot) {
    const struct {
        const char *name, *shape;
        bool isValid, hasDefect;
    } cases[] = {
        {"a square", kSquare, true, false},
        {"turned round", "0,0 0,10 10,10 10,0", true, false},
        {"with a hole", "0,0 10,0 10,10 0,10 / 2,2 2,4 4,4 4,2", true, false},
        {"the hole turned round", "0,0 10,0 10,10 0,10 / 2,2 4,2 4,4 2,4", false, false},
        {"two areas that touch in a point", "0,0 10,0 10,10 0,10 / 10,10 12,10 12,12 10,12", true, false},
        {"crossing itself", "0,0 10,10 10,0 0,9", false, true},
        {"a hole that leaves the area", "0,0 10,0 10,10 0,10 / 8,8 8,12 12,12 12,8", false, true},
        {"without an area", "0,0 10,0 5,0", false, true},
        {"a full circle", "0,0,1 4,0,1", true, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(profileOf(c.shape).isValid(), c.isValid) << c.name;
        EXPECT_EQ(profileOf(c.shape).hasDefect(), c.hasDefect) << c.name;
    }
}

TEST(Regions, SetOperationsKeepArcsAndTellWhatIsEmpty) {
    const ZelGeProfile square = profileOf(kSquare), disc = profileOf("8,5,1 12,5,1"), far = profileOf("20,0 21,0 21,1");
    const double half = std::numbers::pi * 4 / 2;
    const struct {
        XoGeOutcome (*operation)(const ZelGeProfile&, const ZelGeProfile&, const XoGeTol&, ZelGeProfile&);
        const ZelGeProfile& other;
        XoGeOutcome outcome;
        double area;
    } cases[] = {
        {&ZelGeProfile::unite, disc, XoGeOutcome::done, 100 + half},
        {&ZelGeProfile::subtract, disc, XoGeOutcome::done, 100 - half},
        {&ZelGeProfile::intersect, disc, XoGeOutcome::done, half},
        {&ZelGeProfile::intersect, far, XoGeOutcome::empty, 100},
        {&ZelGeProfile::subtract, square, XoGeOutcome::empty, 100},
    };
    for (const auto& c : cases) {
        ZelGeProfile result = square;
        EXPECT_EQ(c.operation(result, c.other, XoGeContext::gTol, result), c.outcome);
        EXPECT_NEAR(result.area(), c.area, 1e-9);
    }
}

TEST(Regions, ALineLeavesWhatLiesOnItsLeft) {
    ZelGeProfile part;
    EXPECT_EQ(profileOf(kSquare).partLeftOf(XoGeLine2d({500, 4}, XoGeVector2d(1, 0)), part), XoGeOutcome::done);
    EXPECT_NEAR(part.area(), 60, 1e-9);
    EXPECT_EQ(profileOf(kSquare).partLeftOf(XoGeLine2d({500, 4}, XoGeVector2d(-1, 0)), part), XoGeOutcome::done);
    EXPECT_NEAR(part.area(), 40, 1e-9);
    EXPECT_EQ(profileOf(kSquare).partLeftOf(XoGeLine2d({0, 12}, XoGeVector2d(1, 0)), part), XoGeOutcome::empty);
}

}  // namespace

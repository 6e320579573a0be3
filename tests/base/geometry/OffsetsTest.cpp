/*
 * Checks offsets of single rings with one distance per edge, and of whole profiles or one of their
 * rings with a single distance. Results are compared by the area that follows from the new side
 * lengths, and by the outcome or a null pointer where nothing remains.
 */
#include <gtest/gtest.h>

#include "base/geometry/Constants.h"
#include "tests/support/ProfileText.h"

namespace {

TEST(Offsets, RingsAreOffset) {
    constexpr const char *kRectangle = "0,0 200,0 200,100 0,100", *kTen = "0,0 10,0 10,10 0,10";
    constexpr const char *kLeg = "0,0 100,0 100,20 20,20 20,100 0,100",
                         *kThickLeg = "0,0 100,0 100,20 60,20 60,100 0,100";
    const struct {
        const char *name, *ring;
        // In the order of the edges, positive outward: 20 on the right and 30 on top turn 200 x
        // 100 into 220 x 130 = 28600.
        std::vector<double> distances;
        double area;  // 0 if nothing remains
    } cases[] = {
        {"all sides out", kRectangle, {10, 10, 10, 10}, 26400},
        {"bottom out", kRectangle, {25, 0, 0, 0}, 25000},
        {"right and top out", kRectangle, {0, 20, 30, 0}, 28600},
        {"bottom past the top", kRectangle, {-110, 0, 0, 0}, 0},
        {"a square that disappears", kTen, {-6, -6, -6, -6}, 0},
        {"an L", kLeg, std::vector<double>(6, -5), 1700},
        {"an L whose thin leg disappears", kThickLeg, std::vector<double>(6, -12), 2736},
        {"a circle", "10,0,1 -10,0,1", {2, 2}, 144 * ZelGe::halfTurn},
    };
    for (const auto& c : cases) {
        std::vector<std::unique_ptr<ZelGeRing>> rings;
        EXPECT_EQ(ringOf(c.ring).offsetNonuniform(c.distances, rings),
                  c.area > 0 ? XoGeOutcome::done : XoGeOutcome::empty)
            << c.name;
        double area = 0;
        for (const auto& ring : rings)
            area += ring->signedArea();
        EXPECT_NEAR(area, c.area, 1e-6) << c.name;
    }
}

TEST(Offsets, ProfilesAreOffset) {
    const ZelGeProfile frame = profileOf("0,0 100,0 100,100 0,100 / 40,40 40,60 60,60 60,40");
    EXPECT_NEAR(frame.offsetCopy(5)->area(), 110 * 110 - 100, 1e-6);
    EXPECT_NEAR(frame.offsetCopy(-5)->area(), 90 * 90 - 900, 1e-6);
    // The hole is 20 wide and would shrink by 30, so it vanishes. With -20 it grows to 60 x 60,
    // exactly the size of the shrunken outline, and no area is left.
    EXPECT_NEAR(frame.offsetCopy(15)->area(), 130 * 130, 1e-6);
    EXPECT_EQ(frame.offsetCopy(-20), nullptr);
    ZelGeProfile turned = frame;
    turned.reverse();
    EXPECT_NEAR(std::abs(turned.offsetCopy(5)->area()), 110 * 110 - 100, 1e-6);
    // The squares grow to x = -2..12 and 10..24, and their overlap counts once.
    EXPECT_NEAR(profileOf("0,0 10,0 10,10 0,10 / 12,0 22,0 22,10 12,10").offsetCopy(2)->area(), 26 * 14, 1e-6);

    // Only the ring with the given index moves, so the hole keeps its 20 x 20 = 400.
    EXPECT_NEAR(frame.offsetRing(0, 5)->area(), 110 * 110 - 400, 1e-6);
    EXPECT_NEAR(frame.offsetRing(1, 5)->area(), 10000 - 100, 1e-6);
    EXPECT_NEAR(frame.offsetRing(1, 15)->area(), 10000, 1e-6);
    EXPECT_EQ(frame.offsetRing(0, -60), nullptr);
    EXPECT_EQ(frame.offsetRing(2, 1), nullptr);
}

}  // namespace

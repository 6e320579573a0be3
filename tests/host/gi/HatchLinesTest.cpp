/*
 * Fills loops with hatch patterns and checks the number and total length of the pieces against
 * sums that can be done by hand. The helpers build closed loops and add up lengths; hatchLines
 * does the cutting, given a base point, an angle and a scale. Further tests cover lines through
 * corners, dashes that end on the outline, and input that has to be refused.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "host/gi/HatchLines.h"

namespace {

// An anticlockwise square. The remainder takes the last side back to the first corner.
XoGeRing2d square(double from, double to) {
    const XoGePoint2d corners[] = {{from, from}, {to, from}, {to, to}, {from, to}};
    XoGeRing2d ring;
    for (int i = 0; i < 4; ++i)
        ring.push_back({corners[i], corners[(i + 1) % 4]});
    return ring;
}

// Two half circles, each with bulge 1, since a single edge can't start and end at the same point
// and still describe a circle.
XoGeRing2d circle(const XoGePoint2d& centre, double radius) {
    const XoGePoint2d right(centre.x + radius, centre.y), left(centre.x - radius, centre.y);
    return {{right, left, 1}, {left, right, 1}};
}

double lengthOf(const std::vector<XoGiHatchLine>& lines) {
    double length = 0;
    for (const auto& line : lines)
        length += line.start.distanceTo(line.end);
    return length;
}

}  // namespace

TEST(HatchLines, CutWithTheLoopsExactly) {
    const auto plain = xogiUserHatchPattern(1, false), crossed = xogiUserHatchPattern(1, true);
    const XoGePoint2d half(0.5, 0.5);  // lines run between the corners
    // Ten lines at heights 0.5 to 9.5, each 10 long, give 100. The island from 4 to 6 cuts the
    // lines at 4.5 and 5.5 in two and takes 2 from each: 12 pieces, 96 long.
    const struct {
        const char* name;
        std::vector<XoGeRing2d> loops;
        XoGiHatchPattern pattern;
        double angle;
        size_t count;
        double length;
    } cases[] = {
        {"square", {square(0, 10)}, plain, 0, 10, 100},
        {"both ways", {square(0, 10)}, crossed, 0, 20, 200},
        {"with an island", {square(0, 10), square(4, 6)}, plain, 0, 12, 96},
        {"a quarter turn gives the same", {square(0, 10), square(4, 6)}, plain, std::numbers::pi / 2, 12, 96},
        {"circle: chords at 0.5 and 1.5 above and below",
         {circle({0, 0}, 2)},
         plain,
         0,
         4,
         4 * (std::sqrt(4 - 0.25) + std::sqrt(4 - 2.25))},
    };
    for (const auto& c : cases) {
        std::vector<XoGiHatchLine> lines;
        ASSERT_TRUE(hatchLines(c.loops, c.pattern, half, c.angle, 1, lines)) << c.name;
        EXPECT_EQ(lines.size(), c.count) << c.name;
        EXPECT_NEAR(lengthOf(lines), c.length, 1e-9) << c.name;
    }
}

// Lines through corners and along edges neither leak out nor vanish.
TEST(HatchLines, LinesThroughCorners) {
    std::vector<XoGiHatchLine> lines;
    ASSERT_TRUE(hatchLines({square(0, 10)}, xogiUserHatchPattern(5, false), {0, 0}, std::numbers::pi / 4, 1, lines));
    for (const auto& line : lines)
        for (const auto& p : {line.start, line.end})
            EXPECT_TRUE(p.x > -1e-9 && p.x < 10 + 1e-9 && p.y > -1e-9 && p.y < 10 + 1e-9);
    EXPECT_NEAR(lengthOf(lines), 10 * std::sqrt(2) + 2 * (10 * std::sqrt(2) - 10), 1e-9);
}

TEST(HatchLines, DashesFollowTheirLine) {
    const XoGiHatchPattern dashed = {{0, {}, {1, 2}, {1, -1}}};
    std::vector<XoGiHatchLine> lines;
    ASSERT_TRUE(hatchLines({square(0, 4)}, dashed, {0, 1}, 0, 1, lines));
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_NEAR(lines[0].start.x, 0, 1e-9);
    EXPECT_NEAR(lines[2].start.x, 1, 1e-9) << "the next line is shifted";
}

// In a solid whose size is a multiple of the pattern's, dashes end at its edges, but for rounding errors.
TEST(HatchLines, DashesThatEndAtTheOutlineLeaveNoDots) {
    // Near 1e7 rounding errors are much larger than at the origin, and turning adds more. A dash
    // that only touches the outline could then leave a tiny piece, far shorter than the 1e-3 asked
    // for here.
    for (const double from : {0.0, 1e7})
        for (const double angle : {0.0, std::numbers::pi / 2, std::numbers::pi}) {
            std::vector<XoGiHatchLine> lines;
            const XoGiHatchPattern& bricks = xogiHatchPattern(L"AR-BRSTD");
            ASSERT_TRUE(hatchLines({square(from, from + 40)}, bricks, {from + 20, from}, angle, 1, lines));
            for (const XoGiHatchLine& line : lines)
                EXPECT_GT(line.start.distanceTo(line.end), 1e-3) << from << " " << angle;
        }
}

TEST(HatchLines, TooManyLinesGiveNone) {
    std::vector<XoGiHatchLine> lines;
    // A spacing of 1e-6 over a height of 1000 would be 1e9 lines. The call has to refuse this and
    // leave the list empty, and a spacing of 0 is refused as well.
    EXPECT_FALSE(hatchLines({square(0, 1000)}, xogiUserHatchPattern(1e-6, false), {}, 0, 1, lines));
    EXPECT_TRUE(lines.empty());
    EXPECT_FALSE(hatchLines({square(0, 1000)}, xogiUserHatchPattern(0, false), {}, 0, 1, lines));
    const double beyondNumbers[] = {5e303, 1e200, 1e100};  // In a forged drawing.
    // The square of 1e200 is already too large for a double. That of 1e100 still fits, but gives
    // an arc so large that the lines across it can't be counted out.
    for (const double bulge : beyondNumbers)
        EXPECT_FALSE(hatchLines({{{{0, 0}, {1, 2}, bulge}, {{1, 2}, {0, 0}}}}, xogiUserHatchPattern(0.1, false), {}, 0,
                                1, lines))
            << bulge;
    // Each named pattern has to work at its plain scale on a small square, so the limit on the
    // number of lines must not be set too low for the densest one.
    for (const auto name : xogiHatchPatternNames())
        EXPECT_TRUE(hatchLines({square(0, 10)}, xogiHatchPattern(name), {}, 0.3, 1, lines)) << int(name[0]);
}

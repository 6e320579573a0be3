/*
 * Checks that Zel::findLoops turns loose lines and arcs into the areas they enclose. A table pairs
 * curves and a gap with the expected areas, and one loop runs the cases, comparing the outline
 * first and then the sorted inner areas. Several cases repeat the same curves with another gap,
 * which shows when the gap decides the result.
 */
#include "base/geometry/LoopFinder.h"

#include <gtest/gtest.h>

#include "base/geometry/Constants.h"
#include "tests/support/ProfileText.h"

namespace {

TEST(LoopFinder, FindsEveryEnclosedArea) {
    using Curves = std::vector<ZelGeSegment>;
    // The return type is deduced as a value, so the segments outlive the temporary ring.
    const auto edgesOf = [](const std::string& ring) { return ringOf(ring).segments(); };
    const auto joined = [](std::initializer_list<Curves> parts) {
        Curves all;
        for (const Curves& part : parts)
            all.insert(all.end(), part.begin(), part.end());
        return all;
    };
    const Curves rectangle = edgesOf("0,0 20,0 20,10 0,10"), circle = edgesOf("5,0,1 -5,0,1");
    // The first line starts at x = 0.2 but the last one ends at the origin, so one corner is open
    // by 0.2.
    const Curves open = {{{0.2, 0}, {20, 0}}, {{20, 0}, {20, 10}}, {{20, 10}, {0, 10}}, {{0, 10}, {0, 0}}};
    const Curves overshooting = {{{-0.2, 0}, {20, 0}}, {{20, 0}, {20, 10}}, {{20, 10}, {0, 10}}, {{0, 10}, {0, -0.2}}};
    const Curves shortOfWall = joined({rectangle, {{{8, 0.3}, {8, 10}}}});
    // The annex adds 1000 x 2000 = 2e6 to the 4000 x 3000 = 1.2e7 of the house. A shortfall of
    // 0.0009 is closed even with a gap of 0.
    const auto houseWithAnnexShortBy = [&](double distance) {
        const double end = 4000 + distance;
        return joined({edgesOf("0,0 4000,0 4000,3000 0,3000"),
                       {{{end, 500}, {5000, 500}}, {{5000, 500}, {5000, 2500}}, {{5000, 2500}, {end, 2500}}}});
    };
    const struct {
        const char* name;
        Curves curves;
        double gap;
        // The outline around everything comes first, then the parts: 200, then 80 and 120. A
        // single area is therefore listed twice.
        std::vector<double> areas;
    } cases[] = {
        {"a divided rectangle with duplicate edges",
         joined({rectangle, rectangle, {{{8, 0}, {8, 10}}}}),
         0,
         {200, 80, 120}},
        {"a lone circle", circle, 0, {25 * ZelGe::halfTurn, 25 * ZelGe::halfTurn}},
        {"a corner open by 0.2", open, 0, {}},
        {"the same with a gap of 0.5", open, 0.5, {200, 200}},
        {"lines that extend beyond their intersection", overshooting, 0.5, {200, 200}},
        {"a wall that ends short of another", shortOfWall, 0.5, {200, 80, 120}},
        {"the same without a gap: a dead end", shortOfWall, 0, {200, 200}},
        {"an annex whose lines end short by a rounding error",
         joined({rectangle, {{{20.0000003, 2}, {25, 2}}, {{25, 2}, {25, 5}}, {{25, 5}, {20.0000003, 5}}}}),
         0,
         {215, 200, 15}},
        {"an annex that was rounded in metres", houseWithAnnexShortBy(0.0009), 0, {1.4e7, 1.2e7, 2e6}},
        {"an annex that ends short by a little more, with a gap",
         houseWithAnnexShortBy(0.0015),
         0.5,
         {1.4e7, 1.2e7, 2e6}},
        {"a partition that ends short by a rounding error, with a gap",
         joined({edgesOf("0,0 4000,0 4000,3000 0,3000"), {{{2000, 0}, {2000, 2999.999997}}}}),
         0.5,
         {1.2e7, 6e6, 6e6}},
        {"a corner with edges as short as a rounding error",
         edgesOf("0,0 20,0 20,0.000001 20.000001,0.000003 20.000002,0.000005 20,10 0,10"),
         0,
         {200, 200}},
        {"a wall that ends short of another, and a stray line",
         joined({shortOfWall, {{{1e7, 0}, {1e7, 1}}}}),
         0,
         {200, 200}},
        {"the same beside a boundary of 50 km", joined({shortOfWall, {{{0, -9}, {5e7, -9}}}}), 0, {200, 200}},
        {"an island", joined({rectangle, edgesOf("5,5 7,5 7,7 5,7")}), 0, {200, 196, 4}},
        {"crossing lines",
         {{{-5, 0}, {15, 0}}, {{10, -5}, {10, 15}}, {{15, 10}, {-5, 10}}, {{0, 15}, {0, -5}}},
         0.5,
         {100, 100}},
        {"nothing", {}, 1, {}},
    };
    for (const auto& c : cases) {
        const auto loops = Zel::findLoops(c.curves, c.gap);
        std::vector<double> areas, expected = c.areas;
        for (const auto& loop : loops)
            areas.push_back(loop->area());
        ASSERT_EQ(areas.size(), expected.size()) << c.name;
        // The sizes are known to be equal here, but begin() + 1 would be invalid for empty
        // vectors.
        if (!areas.empty()) {  // the outline comes first, the others in any order
            std::sort(areas.begin() + 1, areas.end());
            std::sort(expected.begin() + 1, expected.end());
        }
        // The relative part allows for strips at closed gaps: for 2e6 the tolerance is 4.05, while
        // 0.0015 x 2000 is 3.
        for (size_t i = 0; i < areas.size(); ++i)
            EXPECT_NEAR(areas[i], expected[i], 0.05 + 2e-6 * expected[i]) << c.name;
    }
}

}  // namespace

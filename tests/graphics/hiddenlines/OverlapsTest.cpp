/*
 * Checks how Zel::withoutOverlaps reduces curves that lie on one another, first on small hand-made
 * layouts and then on random ones. The small results are turned into text, so that a whole layout
 * is compared at once. The random test ignores which curve wins and looks only at coverage: what
 * the curves covered before must be covered exactly once afterwards.
 */
#include <gtest/gtest.h>

#include <random>

#include "graphics/hiddenlines/HlrCurves.h"

namespace {

// A curve on the X axis.
ZelHlrCurve curve(int32_t tag, double from, double to, double depth = 0, bool isHidden = false) {
    return {{from, 0, depth}, {to, 0, depth}, tag, isHidden};
}

// "TAG:FROM-TO" for each curve, from left to right.
std::string textOf(std::vector<ZelHlrCurve> curves) {
    // A multimap keeps curves that start at the same x. Direction, depth and the hidden flag do
    // not reach the text and ends are rounded, so only the tag tells which curve survived.
    std::multimap<double, std::string> sorted;
    for (const ZelHlrCurve& one : curves) {
        const auto [from, to] = std::minmax(one.start.x, one.end.x);
        sorted.emplace(from, std::to_string(one.tag) + ":" + std::to_string(std::lround(from)) + "-" +
                                 std::to_string(std::lround(to)));
    }
    std::string text;
    for (const auto& [from, word] : sorted)
        text += (text.empty() ? "" : " ") + word;
    return text;
}

// Depth is z, and the smaller value is nearer: a curve at 0 takes 3 to 6 out of one at depth 5,
// which leaves 1:0-3 and 1:6-10. The last two cases stay whole, because a curve from depth -1 to 1
// merely crosses the other one, and a distance of 1e-3 exceeds the tolerance of 1e-9.
TEST(Overlaps, TheVisibleNearerOrContainingCurveStays) {
    const struct {
        const char* name;
        std::vector<ZelHlrCurve> curves;
        const char* expected;
    } cases[] = {
        {"identical", {curve(1, 0, 10), curve(2, 10, 0)}, "1:0-10"},
        {"hidden on visible", {curve(1, 0, 10), curve(2, 0, 10, 0, true)}, "1:0-10"},
        {"visible on hidden", {curve(1, 0, 10, 0, true), curve(2, 0, 10)}, "2:0-10"},
        {"contained, comes later", {curve(1, 0, 10), curve(2, 3, 6)}, "1:0-10"},
        {"contained, comes first", {curve(1, 3, 6), curve(2, 0, 10)}, "2:0-10"},
        {"partly", {curve(1, 0, 6), curve(2, 4, 10)}, "1:0-4 2:4-10"},
        {"nearer inside a longer one", {curve(1, 0, 10, 5), curve(2, 3, 6)}, "1:0-3 2:3-6 1:6-10"},
        {"longer behind two", {curve(1, 1, 3), curve(2, 5, 7), curve(3, 0, 10, 5)}, "3:0-1 1:1-3 3:3-5 2:5-7 3:7-10"},
        {"end to end", {curve(1, 0, 5), curve(2, 5, 10)}, "1:0-5 2:5-10"},
        {"passing through in depth", {curve(1, 0, 10), {{3, 0, -1}, {6, 0, 1}, 2}}, "1:0-10 2:3-6"},
        {"on a parallel line", {curve(1, 0, 10), {{1, 1e-3, 0}, {9, 1e-3, 0}, 2}}, "1:0-10 2:1-9"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(textOf(Zel::withoutOverlaps(c.curves, 1e-9)), c.expected) << c.name;
}

TEST(Overlaps, TheSamePointsStayCoveredEachOnce) {
    constexpr int kCells = 30, kLines = 4;
    std::mt19937 random(3);
    for (const double angle : {0.0, std::numbers::pi / 2, -std::numbers::pi / 4, 0.3})
        for (const double far : {0.0, 1e7}) {
            const XoGeVector3d along(std::cos(angle), std::sin(angle), 0), across(-along.y, along.x, 0);
            // Near 1e7 neighbouring doubles are about 2e-9 apart, so rounding disturbs the points
            // but stays below the tolerance of 1e-6.
            const XoGePoint3d origin(far, -far, 0);
            std::vector<ZelHlrCurve> curves;
            std::vector<int> before(kLines * kCells), after(kLines * kCells);
            for (int i = 0; i < 30; ++i) {
                // A curve starts at 0 to 21 and is 1 to 8 cells long, so it ends at 29 at most and
                // cannot spill into the cells of the next line.
                const int line = random() % kLines, from = random() % (kCells - 8), to = from + 1 + random() % 8;
                const XoGePoint3d base = origin + across * line + XoGeVector3d(0, 0, random() % 3);
                curves.push_back({base + along * from, base + along * to, line, random() % 4 == 0});
                if (random() % 2)
                    std::swap(curves.back().start, curves.back().end);
                // Sets 1 instead of counting, so a cell under several curves still expects a
                // single cover.
                std::fill_n(before.begin() + line * kCells + from, to - from, 1);
            }
            for (const ZelHlrCurve& piece : Zel::withoutOverlaps(curves, 1e-6)) {
                // The braces matter: minmax of a list returns values, while minmax of two
                // temporaries would return dangling references.
                const auto [from, to] = std::minmax({std::lround((piece.start - origin).dotProduct(along)),
                                                     std::lround((piece.end - origin).dotProduct(along))});
                for (long cell = from; cell < to; ++cell)
                    ++after[piece.tag * kCells + cell];
            }
            EXPECT_EQ(after, before) << angle << " " << far;
        }
}

}  // namespace

/*
 * Checks where an axis places its lines and where a repeat rule places nodes between two ends,
 * with the results compared as text. An axis is given its mode and measures first, and recompute()
 * then works out its lines; if that fails, the lines stay as they were. Lines also have keys,
 * which have to survive a change from manual to regular spacing. A rule fills the list of nodes it
 * is handed.
 */
#include <gtest/gtest.h>

#include <set>

#include "base/layout/LayoutAxis.h"
#include "base/layout/RepeatRule.h"

using Volo::ErrorStatus;

namespace {

std::string listed(const std::vector<double>& values) {
    std::ostringstream text;
    // Has to be a reference: the first element is recognised by its address, and a copy would
    // never match.
    for (const double& value : values)
        text << (&value == values.data() ? "" : " ") << value;
    return text.str();
}

TEST(LayoutAxis, RecomputePlacesLinesByMode) {
    using Mode = ZelLayoutMode;
    const struct {
        const char* name;
        Mode mode;
        // With extent 12, bay 4 and offsets of 1, lines may lie from 1 to 11: 1, 5, 9, as 13 is
        // too far. Even spacing with offsets 2 and 4 puts the three old lines at 2, 5 and 8.
        double extent, baySize, start, end;
        const char* lines;  // before, the axis has lines at 0, 1 and 7
        ErrorStatus status = ErrorStatus::Ok;
    } cases[] = {
        {"repeat includes both ends", Mode::Repeat, 12, 4, 0, 0, "0 4 8 12"},
        {"repeat leaves a remainder", Mode::Repeat, 12, 4, 1, 1, "1 5 9"},
        {"rounding keeps the last line", Mode::Repeat, 0.3, 0.1, 0, 0, "0 0.1 0.2 0.3"},
        {"bay larger than the extent", Mode::Repeat, 3, 4, 0, 0, "0"},
        {"even spacing keeps the count", Mode::SpaceEvenly, 12, 4, 2, 4, "2 5 8"},
        {"manual lines stay", Mode::Manual, 5, 4, 1, 1, "0 1 7"},
        {"more bays than an integer holds", Mode::Repeat, 1e9, 1e-9, 0, 0, "0 1 7", ErrorStatus::OutOfRange},
        {"overlapping offsets", Mode::SpaceEvenly, 5, 1, 3, 3, "0 1 7", ErrorStatus::InvalidInput},
    };
    for (const auto& c : cases) {
        ZelLayoutAxis axis;
        axis.addLine(7);
        axis.setMode(c.mode);
        axis.setExtent(c.extent);
        axis.setBaySize(c.baySize);
        axis.setStartOffset(c.start);
        axis.setEndOffset(c.end);
        EXPECT_EQ(axis.recompute(), c.status) << c.name;
        EXPECT_EQ(listed(axis.lines()), c.lines) << c.name;
        const ZelLayoutAxis once = axis;
        axis.recompute();
        EXPECT_TRUE(axis == once) << c.name << ": a second recompute changed it";
    }
}

TEST(LayoutAxis, RegularLinesKeepTheKeysOfThoseSetByHandAtTheSamePlace) {
    constexpr int kPlaces = 9;  // at 0, 5, 10 and so on; each set bit is a line
    for (int places = 1; places < 1 << kPlaces; ++places) {
        ZelLayoutAxis manual(40);
        manual.setMode(ZelLayoutMode::Manual);
        manual.recompute();
        // From the far end, so the lines are added in an order other than that along the axis.
        for (int i = kPlaces - 1; i >= 0; --i)
            if (places & 1 << i)
                manual.addLine(5 * i);
        manual.removeLine(0);
        manual.removeLine(40);
        for (const bool repeats : {true, false}) {
            ZelLayoutAxis axis = manual;
            ASSERT_EQ(repeats ? axis.repeatBays(10) : axis.divideIntoBays(4), ErrorStatus::Ok);
            ASSERT_EQ(axis.recompute(), ErrorStatus::Ok);
            ASSERT_EQ(listed(axis.lines()), "0 10 20 30 40");
            std::set<int32_t> keys;
            for (int i = 0; i < axis.lineCount(); ++i) {
                EXPECT_TRUE(keys.insert(axis.keyOfLine(i)).second) << places;
                // The nearest line may be elsewhere, at 5 instead of 10, or there may be none, so
                // the place is compared exactly before the keys are.
                const int32_t there = manual.nearestLine(10 * i);
                const bool isInPlace = there >= 0 && manual.lines()[static_cast<size_t>(there)] == 10 * i;
                EXPECT_TRUE(!isInPlace || axis.keyOfLine(i) == manual.keyOfLine(there)) << places << ", line " << i;
            }
        }
    }
}

TEST(LayoutAxis, EvenSpacingKeepsBothEnds) {
    ZelLayoutAxis axis(10);
    // n bays need n + 1 lines, a count that no longer fits an int32_t here.
    EXPECT_EQ(axis.divideIntoBays(std::numeric_limits<int32_t>::max()), ErrorStatus::OutOfRange);
    axis.divideIntoBays(1);
    EXPECT_EQ(axis.removeLine(10), ErrorStatus::OutOfRange);
    axis.recompute();
    EXPECT_EQ(listed(axis.lines()), "0 10");
}

// From 10 to 90 there are three bays of 25 and 5 left over: at the start that gives 15, 40, 65.
// Shared by both ends, two bays stay whole and the other 30 is split into 15 and 15, so 25, 50,
// 75. The ends themselves aren't nodes.
TEST(RepeatRule, PutsTheRemainderIntoTheOddBays) {
    using Rule = ZelLayoutRepeatRule;
    const struct {
        const char* name;
        double to, spacing;  // from 10
        uint32_t options;
        const char* nodes;
        bool isFixed = true;
    } cases[] = {
        {"at the end", 90, 25, Rule::kOddAtEnd, "35 60 85"},
        {"no option", 90, 25, 0, "35 60 85"},
        {"at the start", 90, 25, Rule::kOddAtStart, "15 40 65"},
        {"at both ends", 90, 25, Rule::kOddAtStart | Rule::kOddAtEnd, "25 50 75"},
        {"two in the middle", 90, 25, Rule::kOddInMiddle, "35 50 65"},
        {"one in the middle", 70, 25, Rule::kOddInMiddle, "35 45"},
        {"no remainder", 85, 25, Rule::kOddAtStart, "35 60"},
        {"spacing not fixed", 100, 25, 0, "40 70", false},
        {"too short", 20, 25, Rule::kOddAtEnd, ""},
        {"no spacing", 90, 0, 0, ""},
        {"tiny spacing", 90, 1e-7, 0, ""},
    };
    for (const auto& c : cases) {
        Rule rule;
        rule.setSpacing(c.spacing);
        rule.setLayoutOptions(c.options);
        // Without fixed spacing the bays are stretched to fit: 90 / 25 = 3.6, so three bays of 30,
        // with nodes at 40 and 70.
        rule.setFixedSpacing(c.isFixed);
        std::vector<double> nodes;
        rule.computeNodes(10, c.to, nodes, 0);
        EXPECT_EQ(listed(nodes), c.nodes) << c.name;
    }
}

}  // namespace

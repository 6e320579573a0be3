// The rows of dimensions along a grid line. All lines run along X from the origin.
#include "grips/rows/GridLengthStringDivideBy.h"
#include "grips/rows/GridLengthStringManual.h"
#include "grips/rows/GridLengthStringRepeat.h"
#include "tests/grips/SetTest.h"

namespace {

using Row = ZelGripDimensionsGridLengthString;
using Manual = ZelGripDimensionsGridLengthStringManual;
using Repeat = ZelGripDimensionsGridLengthStringRepeat;
using Rule = ZelLayoutRepeatRule;

// The first and the last distance are the ends of the grid line, and those between them are nodes.
Row::Points along(std::initializer_list<double> distances) {
    Row::Points points;
    for (const double x : distances)
        points.emplace_back(x, 0, 0);
    return points;
}

// kDivided has offsets of 10 and 5 around three bays of 10, and kPlaced has offsets of 5 around
// three bays of 10. The unequal offsets of kDivided reveal a mix-up of start and end.
const Row::Points kDivided = along({0, 10, 20, 30, 40, 45}), kPlaced = along({0, 5, 15, 25, 35, 40});
// These points match layoutOf(100, Rule::kOddAtEnd): between the offsets remain 80, which hold
// three bays of 25 and an odd one of 5, from 85 to 90. Change both together.
const Row::Points kRepeated = along({0, 10, 35, 60, 85, 90, 100});

// Both offsets are 10, and the spacing is 25.
Repeat::Layout layoutOf(double length, uint32_t options) {
    // The rule ends with this function while the layout is used afterwards, so the layout must not
    // rely on the rule after set().
    Rule rule;
    rule.setStartOffset(10);
    rule.setEndOffset(10);
    rule.setSpacing(25);
    rule.setLayoutOptions(options);
    Repeat::Layout layout;
    layout.set(&rule, length);
    return layout;
}

// The makers cover the grips a row can have. A kind stands for the row's own grip or one of its
// offset grips, and a node is an index into kPlaced. For Manual, the number of setters picks the
// constructor: one for an offset grip, two for placing a node and three for moving one.
class Rows : public SetTest {
protected:
    static SetMaker divided(int32_t kind, bool fewer = false, const Row::Points& points = kDivided) {
        // Although points is a reference, [=] copies the vector itself. The case tables below pass
        // temporary rows that are gone when the maker runs.
        return [=](ZelGrip* grip) {
            return new ZelGripDimensionsGridLengthStringDivideBy(grip, setterOf(grip), points, kind, kY, kZ, kZ, 0,
                                                                 fewer);
        };
    }
    static SetMaker manualOffset(int32_t kind, const Row::Points& points = kPlaced) {
        return [=](ZelGrip* grip) { return new Manual(grip, setterOf(grip), points, kind, kY, kZ, kZ, 0); };
    }
    static SetMaker movingNode(int32_t node) {
        return [=](ZelGrip* grip) {
            return new Manual(grip, setterOf(grip), setterOf(grip), setterOf(grip), kPlaced, node, kY, kZ, kZ, 0);
        };
    }
    static SetMaker placingNode(int32_t node) {
        return [=](ZelGrip* grip) {
            return new Manual(grip, setterOf(grip), setterOf(grip), kPlaced, node, kY, kZ, kZ, 0);
        };
    }
    static SetMaker repeated(int32_t kind, const Row::Points& points = kRepeated) {
        return [=](ZelGrip* grip) {
            return new Repeat(grip, setterOf(grip), points, kind, layoutOf(100, Rule::kOddAtEnd), kY, kZ, kZ, 0);
        };
    }

    // Valid only while m_set was made by repeated(), since the cast is unchecked.
    Repeat& repeatSet() { return static_cast<Repeat&>(*m_set); }
};

// The chain of the row comes first, then the overall length, which moves from ^2 to ^3 when
// another dimension is shown as well. For a divided row, the chain is start offset, all bays
// together and end offset: 10, 30 and 5 of 45. With the points 0 and 9 alone, both offsets measure
// the whole line, hence 9 three times.
TEST_F(Rows, HoverShowsTheWholeRow) {
    const struct {
        const char* name;
        SetMaker set;
        const char* lengths;
    } cases[] = {
        {"divided, with the other division", divided(Row::kOwnGrip), "10 30 5 45^3 30"},
        {"divided, offset grip", divided(Row::kStartOffsetGrip), "10 30 5 45^2"},
        {"one node cannot lose a bay", divided(Row::kOwnGrip, true, along({0, 10, 45})), "10 0 35 45^2"},
        {"manual, inner node", movingNode(2), "5 10 10 10 5 10 40^3"},
        {"manual, the first node is no inner one", movingNode(1), "5 10 10 10 5 40^2"},
        {"repeat", repeated(Row::kOwnGrip), "10 25 25 25 5 10 100^2"},
        {"no node", repeated(Row::kOwnGrip, along({0, 9})), "9 9 9^2"},
    };
    for (const auto& c : cases) {
        hover({}, c.set);
        EXPECT_EQ(lengths(), c.lengths) << c.name;
    }

    hover({}, divided(Row::kOwnGrip));
    // The 30 between the outer nodes make three bays of 10. The alternative has one bay more, 30 /
    // 4 = 7.5, or with fewer set one bay less, 30 / 2 = 15.
    EXPECT_EQ(dimension(1).shownText(), L"3 bays of 10.00");
    EXPECT_EQ(dimension(4).shownText(), L"4 bays of 7.50");
    EXPECT_LT(dimension(1).textPosition().x, dimension(4).textPosition().x) << "the two texts do not overlap";
    hover({}, divided(Row::kOwnGrip, true));
    EXPECT_EQ(dimension(4).shownText(), L"2 bays of 15.00");
}

// A row needs two points to have a length. None and a single one are tried with each of the three
// kinds of sets.
TEST_F(Rows, TooFewPointsGiveNoRow) {
    for (const Row::Points& points : {along({}), along({3})})
        for (const SetMaker& set : {divided(1, false, points), manualOffset(1, points), repeated(1, points)}) {
            hover({}, set);
            // Even a direct request for the editable dimension, followed by a move, must add
            // nothing to the list.
            m_set->createEditableDimension({}, kLineOffset, m_list);
            moveTo({1, 0, 0});
            EXPECT_TRUE(m_list.isEmpty());
        }
}

// A dragged node cannot pass its neighbours at the ends of the row. The divided start at 43 is
// held at the last node, 40, and bays that shrink to nothing disappear from the text.
TEST_F(Rows, DragFollowsTheCursor) {
    const struct {
        const char* name;
        SetMaker set;
        double from, to;
        // Manual start, 5 to 8: the inner nodes move by 3 to 18 and 28 while the last stays at 35,
        // which leaves a bay of 7. Manual end, 35 to 22: all move by -13, and the node at 15 stops
        // at the first one, 5. Moving node at 22: 17 from the first node, 2 from the middle at 20
        // and 13 from the last. Placing at 18: the bay from 15 to 25 is split into 3 and 7.
        const char* lengths;
    } cases[] = {
        {"divided, start", divided(Row::kStartOffsetGrip), 10, 16, "16* 24 5"},
        {"divided, start past the last node", divided(Row::kStartOffsetGrip), 10, 43, "40* 5"},
        {"divided, end before the start point", divided(Row::kEndOffsetGrip), 40, -9, "10 35*"},
        {"manual, start carries the inner nodes", manualOffset(Row::kStartOffsetGrip), 5, 8, "8* 10 10 7 5"},
        {"manual, nodes pile up on the last", manualOffset(Row::kStartOffsetGrip), 5, 27, "27* 8 5"},
        {"manual, end", manualOffset(Row::kEndOffsetGrip), 35, 22, "5 7 10 18*"},
        {"moving node", movingNode(2), 15, 22, "5^2 17*^2 2+ 13+^2 5^2"},
        {"moving node, held at the last", movingNode(2), 15, 99, "5^2 30*^2 15+ 0+^2 5^2"},
        {"the last node is no inner one", movingNode(4), 35, 22, ""},
        {"placing", placingNode(2), 15, 18, "5 10 10 5 3* 7+"},
        {"placing in another bay", placingNode(2), 15, 6, "5 10 10 5 1* 9+"},
        {"placing before the first node", placingNode(2), 15, 2, "5 10 10 5 0* 10+"},
        {"repeat, spacing", repeated(Row::kOwnGrip), 35, 40, "10 10 25* 35^2 5"},
        {"repeat, end", repeated(Row::kEndOffsetGrip), 90, 80, "10 20* 25 35^2 5"},
    };
    for (const auto& c : cases) {
        beginDrag({c.from, 0, 0}, c.set);
        moveTo({c.to, 0, 0});
        EXPECT_EQ(lengths(), c.lengths) << c.name;
        // The same cursor place again, so that only the inactive state can make the dimensions
        // vanish.
        m_set->setInactive(true);
        moveTo({c.to, 0, 0});
        EXPECT_EQ(lengths(), "") << c.name << ", inactive";
    }
}

// Whatever is clamped or hidden, the chain must neither leave a gap nor count a stretch twice.
TEST_F(Rows, ShownLengthsAddUpToTheLineAtEveryCursorPlace) {
    const struct {
        const char* name;
        SetMaker set;
        double overall;
        // The moving node also shows its distance from the middle, at index 2, which overlaps the
        // chain. SIZE_MAX matches no index, so the other cases leave nothing out.
        size_t extra = SIZE_MAX;  // a dimension that is not part of the chain
    } cases[] = {
        {"divided, start", divided(Row::kStartOffsetGrip), 45},
        {"divided, end", divided(Row::kEndOffsetGrip), 45},
        {"manual, start", manualOffset(Row::kStartOffsetGrip), 40},
        {"manual, end", manualOffset(Row::kEndOffsetGrip), 40},
        {"manual, one node", manualOffset(Row::kStartOffsetGrip, along({0, 15, 40})), 40},
        {"moving node", movingNode(3), 40, 2},
        {"placing node", placingNode(2), 40},
    };
    for (const auto& c : cases) {
        // All drags begin at 15, also where the grip's node lies elsewhere, so the sums must not
        // depend on the start of the drag.
        beginDrag({15, 0, 0}, c.set);
        for (int step = 0; step <= 28; ++step) {
            // 11 and 29 have no common divisor, so the 29 steps reach each multiple from 0 to 28
            // once. The places run from -10 to 60 and begin with -10, 17.5, 45 and 0.
            const double x = (step * 11 % 29) * 2.5 - 10;  // jumps back and forth over both ends
            moveTo({x, 0, 0});
            double sum = 0;
            for (size_t i = 0; i < m_list.size(); ++i)
                sum += m_list[i]->isShown() && i != c.extra ? dimension(i).measurement() : 0;
            EXPECT_NEAR(sum, c.overall, 1e-9) << c.name << " at " << x;
        }
    }
}

// A typed 4 counts from the point that its dimension starts at: 40 - 4 = 36 for the end offset, 5
// + 4 = 9, 20 + 4 = 24 and 35 - 4 = 31 for the moving node. When placing with the cursor at 33,
// the bay is 25 to 35, so the node lands on 29.
TEST_F(Rows, TypedValuesMoveTheGrip) {
    const struct {
        const char* name;
        SetMaker set;
        double from, cursor;
        int tabs;
        const char* location;  // after typing 4
    } cases[] = {
        {"divided, start offset", divided(Row::kStartOffsetGrip), 10, 12, 0, "4,0,0"},
        {"manual, end offset", manualOffset(Row::kEndOffsetGrip), 35, 30, 0, "36,0,0"},
        {"from the first node", movingNode(2), 15, 22, 0, "9,0,0"},
        {"from the middle, on the cursor's side", movingNode(2), 15, 22, 1, "24,0,0"},
        {"from the last node", movingNode(2), 15, 22, 2, "31,0,0"},
        {"from the start of the cursor's bay", placingNode(2), 15, 33, 0, "29,0,0"},
        {"from the end of the cursor's bay", placingNode(2), 15, 6, 1, "11,0,0"},
        {"repeat, spacing", repeated(Row::kOwnGrip), 35, 40, 0, "14,0,0"},
    };
    for (const auto& c : cases) {
        std::vector<Token> steps{Token::move({c.cursor, 0, 0})};
        steps.insert(steps.end(), static_cast<size_t>(c.tabs), Token::tab());
        steps.push_back(Token::typed(L"4\n"));
        EXPECT_EQ(afterDrag({c.from, 0, 0}, c.set, steps), c.location) << c.name;
    }
}

TEST_F(Rows, RepeatLayoutFindsTheOddBays) {
    const auto oddBays = [](const Repeat::Layout& layout) {
        std::ostringstream text;
        // Each kind of odd bay needs its letter in "SMNE", in the order of the layout's constants.
        // A kind that the layout lacks returns an error and prints nothing.
        for (int32_t which = 0, index = 0; which < Repeat::Layout::kOddBayCount; ++which)
            if (double from = 0, to = 0; layout.getSpecialBay(which, from, to, index) == Volo::ErrorStatus::Ok)
                text << "SMNE"[which] << index << ' ' << from << '-' << to << ' ';
        text << "regular " << layout.spacingBayFrom() << '-' << layout.spacingBayTo();
        return text.str();
    };
    const struct {
        double length;
        uint32_t options;
        double firstNode;
        // In the middle, a length of 100 leaves 80: two full bays outside and the remaining 30 as
        // two odd bays of 15. With 125, four full bays leave a single odd one of 5. An odd bay at
        // the start makes the regular bay count back from the end, 90 to 65. At 45 exactly one bay
        // fits, which is both first and last.
        const char* bays;
    } cases[] = {
        {100, Rule::kOddAtEnd, 35, "E3 85-90 regular 10-35"},
        {100, Rule::kOddAtStart, 15, "S0 10-15 regular 90-65"},
        {100, Rule::kOddInMiddle, 35, "M1 35-50 N2 50-65 regular 10-35"},
        {125, Rule::kOddInMiddle, 35, "M2 60-65 regular 10-35"},
        {100, 0, 35, "regular 10-35"},
        {45, Rule::kOddAtStart | Rule::kOddAtEnd, 35, "S0 10-35 E0 10-35 regular 10-35"},
        {30, Rule::kOddAtEnd, 0, "regular 10-35"},
    };
    for (const auto& c : cases) {
        const Repeat::Layout layout = layoutOf(c.length, c.options);
        EXPECT_EQ(oddBays(layout), c.bays) << c.length;
        EXPECT_EQ(layout.firstNodeDistance(), c.firstNode) << c.bays;
    }

    Repeat::Layout original = layoutOf(100, Rule::kOddAtEnd), copy = original;
    // The copy must not share its state with the original. A spacing of 0 yields one bay instead
    // of a division by zero.
    copy.setSpacing(0);
    EXPECT_EQ(copy.bayCount(), 1);
    // A grip is no layout rule. The refused call must leave the earlier layout as it was, which
    // the node distances confirm.
    EXPECT_EQ(original.set(&m_grip, 5), Volo::ErrorStatus::InvalidInput);
    EXPECT_EQ(original.nodeDistances(), (std::vector<double>{35, 60, 85}));
}

TEST_F(Rows, RepeatPreviewsANewSpacing) {
    beginDrag({35, 0, 0}, repeated(Row::kOwnGrip));
    repeatSet().setSpacing(30);
    // A negative spacing is ignored, so 30 stays: the first node lies at 10 + 30 = 40, and 80 - 2
    // * 30 = 20 remain.
    repeatSet().setSpacing(-1);
    moveTo({40, 0, 0});
    EXPECT_EQ(lengths(), "10 10 30* 40^2 20");

    // Sets the point of the grip and updates the set directly, without moveTo(). The flags run
    // parallel to the points; at() throws if there are fewer of them.
    const auto preview = [&](double x) {
        m_grip.setCurrentPoint({x, 0, 0});
        repeatSet().updateSpacingDrag();
        std::ostringstream text;
        for (size_t i = 0; i < repeatSet().previewPoints().size(); ++i)
            text << repeatSet().previewPoints()[i].x << (repeatSet().previewFlags().at(i) ? "! " : " ");
        return text.str();
    };
    ZelEditDimensionLength remainder;
    remainder.createHostDimension();
    repeatSet().setRemainderDimension(&remainder);
    // The cursor at 32 gives a spacing of 32 - 10 = 22 and nodes at 32, 54 and 76, with 14 left up
    // to 90.
    EXPECT_EQ(preview(32), "0 10 32 54! 76 90 100 ");
    EXPECT_NEAR(remainder.value(), 14, 1e-9);
    EXPECT_NEAR(repeatSet().currentSpacing(), 22, 1e-9);
    // Past the last node at 90 no bay fits, so the inner nodes and the remainder disappear.
    EXPECT_EQ(preview(95), "0 10 90 100 ");
    EXPECT_FALSE(remainder.hostData()->isShown());
    // A spacing of 0.000001 would need about 80 million nodes, so the preview falls back to the
    // two outer ones.
    EXPECT_EQ(preview(10.000001), "0 10 90 100 ") << "far too many nodes";
    EXPECT_EQ(preview(-5), "0 10 ");
}

}  // namespace

// The sets that show a length with its change, the sides of a box, and a scaled length.
#include "base/display/CollectingStreams.h"
#include "grips/dimensions/DimensionsLengthDelta.h"
#include "grips/dimensions/DimensionsLengthScale.h"
#include "grips/dimensions/DimensionsLengthWidth.h"
#include "tests/grips/SetTest.h"

namespace {

using Delta = ZelGripDimensionsLengthDelta;

// The static functions are set makers: the harness hands one the grip, and it builds the set under
// test for it. A plain function is passed by its address, while delta() returns a closure because
// it has parameters to carry.
class SizeSets : public SetTest {
protected:
    static SetMaker delta(int32_t mode, bool isChangeFocal = false) {
        // Copies mode and isChangeFocal, because the maker is called after delta() has returned.
        return [=](ZelGrip* grip) {
            auto* const set = new Delta(grip, setterOf(grip), setterOf(grip), {}, kY, kZ, kZ, 0, isChangeFocal);
            set->deltaMode = mode;
            return set;
        };
    }
    static ZelGripDimensions* projected(ZelGrip* grip) {
        return new ZelGripDimensionsLengthDeltaProjected(grip, setterOf(grip), setterOf(grip), {}, kY, kZ, kZ, -kZ, 0,
                                                         false);
    }
    static ZelGripDimensions* rectangle(ZelGrip* grip) {
        return new ZelGripDimensionsLengthWidth(grip, setterOf(grip), setterOf(grip), {}, -kX, kY, kZ, 0, true);
    }
    static ZelGripDimensions* box(ZelGrip* grip) {
        return new ZelGripDimensionsLengthWidthHeight(grip, setterOf(grip), setterOf(grip), setterOf(grip), {}, kX, kY,
                                                      kZ, {1, -1, 1}, 0);
    }
    static ZelGripDimensions* scaled(ZelGrip* grip) {
        return new ZelGripDimensionsLengthScale(grip, setterOf(grip), {}, kY, kZ, kZ, 0, 0.25, 3, 0, Delta::kEditable);
    }

    // Returns for each dimension which of its two extension lines are drawn.
    std::string extensionLines() const {
        std::string text;
        // A dimse flag that is set hides its extension line, so '.' means hidden and '|' drawn.
        // Each dimension adds three characters, so expected texts end with a blank.
        for (size_t i = 0; i < m_list.size(); ++i)
            text += {dimension(i).dimse1() ? '.' : '|', dimension(i).dimse2() ? '.' : '|', ' '};
        return text;
    }
    // Returns the direction in which a dimension line is offset.
    std::string sideOf(size_t index) const {
        // The unit vector is added to the origin so that shown() can print it like a point; the
        // distance of the line drops out.
        return shown(XoGePoint3d() + (dimension(index).dimLinePoint() - dimension(index).xLine1Point()).normal());
    }
};

// With the dimensions on one side, ^2 marks the longest one. At x = -25 the change runs from 10 to
// -25 and measures 35, more than the total of 25, so it moves outermost. Turned apart, reference
// and total lie on different sides, and none is marked.
TEST_F(SizeSets, DeltaPutsTheLongestOutermost) {
    const struct {
        const char* name;
        int32_t mode;
        XoGePoint3d cursor;
        // An end that dimensions share gets one extension line. With ends at 0, 10 and 14, the
        // total draws those at 0 and 14, the change draws the one at 10 and the reference draws
        // none.
        const char *lengths, *extensionLines;  // of the reference, the total and the change
    } cases[] = {
        {"longer", Delta::kStretch, {14, 0, 0}, "10 14*^2 4+", ".. || |. "},
        {"beyond the start", Delta::kStretch, {-25, 0, 0}, "10 25* 35+^2", "|. .. || "},
        {"shorter", Delta::kStretch, {6, 0, 0}, "10^2 6* 4+", "|| .. .| "},
        {"on the start", Delta::kStretch, {0, 0, 0}, "10^2 0* 10+", "|| .. .. "},
        {"turned apart", Delta::kTurnApart, {0, 14, 0}, "10 14* 4+", "|| || .| "},
        {"turned together", Delta::kTurnTogether, {0, 6, 0}, "10^2 6* 4+", "|| .. .| "},
        {"shifted", Delta::kShift, {14, -3, 0}, "10 14*^2 4+", ".. || |. "},
        {"shifted outwards only", Delta::kShiftOutermost, {6, -3, 0}, "10^2 6* 4+", "|| .. .| "},
    };
    for (const auto& c : cases) {
        beginDrag({10, 0, 0}, delta(c.mode));
        EXPECT_EQ(lengths(), "10* 0+") << c.name << ": no reference before the first move";
        // A detour off the axis, so that what is shown at c.cursor cannot depend on the place
        // before it.
        moveTo({3, 7, 0});
        moveTo(c.cursor);
        EXPECT_EQ(lengths(), c.lengths) << c.name;
        EXPECT_EQ(extensionLines(), c.extensionLines) << c.name;
    }

    // The grip starts at the origin, so total and change would both be 5.
    beginDrag({}, delta(Delta::kStretch));
    moveTo({5, 0, 0});
    EXPECT_EQ(lengths(), "0 5*") << "the change would repeat the total";
    hover({10, 0, 0}, delta(Delta::kStretch));
    EXPECT_EQ(lengths(), "10");
}

// The cursor stays on a circle of radius 10 and visits all four quadrants. Each dimension must lie
// on the side of its own line that faces away from the angle. At (6,8) the angle opens above the X
// axis, so the reference goes to -Y and the total to (-0.8,0.6), which is perpendicular to
// (0.6,0.8).
TEST_F(SizeSets, TurningDeltaKeepsItsDimensionsOutsideTheAngle) {
    const struct {
        XoGePoint3d cursor;
        const char *reference, *total;
    } cases[] = {
        {{6, 8, 0}, "0,-1,0", "-0.8,0.6,0"},
        {{-6, 8, 0}, "0,-1,0", "-0.8,-0.6,0"},
        {{-6, -8, 0}, "0,1,0", "-0.8,0.6,0"},
        {{6, -8, 0}, "0,1,0", "-0.8,-0.6,0"},
    };
    beginDrag({10, 0, 0}, delta(Delta::kTurnApart));
    for (const auto& c : cases) {
        moveTo(c.cursor);
        EXPECT_EQ(sideOf(0), c.reference) << shown(c.cursor);
        EXPECT_EQ(sideOf(1), c.total) << shown(c.cursor);
    }

    // Here the reference turns with the cursor, so all dimensions lie along Y and share the side
    // -X.
    beginDrag({10, 0, 0}, delta(Delta::kTurnTogether));
    moveTo({0, 6, 0});
    for (size_t i = 0; i < m_list.size(); ++i)
        EXPECT_EQ(sideOf(i), "-1,0,0") << "turned together, dimension " << i;
}

TEST_F(SizeSets, ProjectedDeltaIgnoresTheHeight) {
    beginDrag({10, 0, 5}, &projected);
    moveTo({12, 0, 9});
    EXPECT_EQ(lengths(), "10 12*^2 2+");
    ZelStreamCurves stream(database());
    m_set->drawFeedback(&stream);
    ASSERT_EQ(stream.curves().size(), 3u);
    // The triangle below the cursor has sides of 12 along X, 9 upwards and 15 on the slant, which
    // make 36. Checking the sum leaves the order of the curves free.
    EXPECT_NEAR(stream.curves()[0]->length() + stream.curves()[1]->length() + stream.curves()[2]->length(), 36, 1e-9);
}

TEST_F(SizeSets, SidesStayOutsideTheOldAndTheNewBox) {
    beginDrag({10, 6, 0}, &rectangle);
    moveTo({14, -2, 0});
    EXPECT_EQ(lengths(), "14+ 2*");
    EXPECT_EQ(shown(dimension(0).xLine2Point()), "14,0,0") << "the end stops at the axis";
    // The new box lies below the axis, so the old side at y = 6 is what the line must clear.
    EXPECT_EQ(dimension(0).dimLinePoint().y, 6 + kLineOffset);

    hover({10, 6, 4}, &box);
    EXPECT_EQ(lengths(), "10 6 4");
    // The set of the box does not count as a set of the rectangle, so code that casts to the
    // latter must not expect a box.
    EXPECT_EQ(xoCast<ZelGripDimensionsLengthWidth>(m_set.get()), nullptr);
    beginDrag({10, 6, 4}, &box);
    EXPECT_EQ(shown(dimension(2).xLine1Point()), "10,0,0") << "the corner that faces the viewer";
    moveTo({14, 4, 7});
    EXPECT_EQ(lengths(), "14* 4+ 7+");
    // The width shrinks from 6 to 4. The line keeps clear of the old side at y = 6, so its
    // distance from the new side grows by 2.
    EXPECT_EQ(shown(dimension(0).dimLinePoint()), "0,8,7") << "moved out by the lost width";
    EXPECT_EQ(shown(dimension(2).xLine2Point()), "14,0,7");
    // Now the width crosses the axis, and the old side decides the place of the line again.
    moveTo({14, -3, 7});
    EXPECT_EQ(shown(dimension(0).xLine1Point()), "0,0,7") << "the extension lines begin at the axis";
    EXPECT_EQ(dimension(0).dimLinePoint().y, 6 + kLineOffset);
}

TEST_F(SizeSets, ScaledLengthShowsItsLabelAndFactor) {
    hover({10, 0, 0}, &scaled);
    EXPECT_EQ(lengths(), "10^3");
    beginDrag({10, 0, 0}, &scaled);
    // 13.33 times the factor 0.25 is 3.3325, shown with two decimals.
    moveTo({13.33, 0, 0});
    EXPECT_EQ(dimension(0).shownText(), L"Scale 3.33");
}

TEST_F(SizeSets, TypedValuesMoveTheGrip) {
    const struct {
        const char* name;
        SetMaker set;
        XoGePoint3d from;
        int tabs;
        // Coordinates that are not typed come from where the drag began, not from the cursor: the
        // width case gives 10,1,0 although the cursor is at x = 6. Two tabs lead from the length
        // of the box past its width to its height.
        const char* location;  // after moving to x = 6 and typing 1
    } cases[] = {
        {"total", delta(Delta::kStretch), {10, 0, 0}, 0, "1,0,0"},
        {"a change below the recorded limit, towards the cursor", delta(Delta::kStretch, true), {10, 0, 0}, 0, "9,0,0"},
        {"projected total", &projected, {10, 0, 5}, 0, "1,0,5"},
        {"width", &rectangle, {10, 6, 0}, 0, "10,1,0"},
        {"length", &box, {10, 6, 4}, 0, "1,6,4"},
        {"height", &box, {10, 6, 4}, 2, "10,6,1"},
        {"scaled", &scaled, {10, 0, 0}, 0, "1,0,0"},
    };
    for (const auto& c : cases) {
        std::vector<Token> steps{Token::move({6, 0, 0})};
        steps.insert(steps.end(), static_cast<size_t>(c.tabs), Token::tab());
        // The line break confirms the value and thereby ends the drag.
        steps.push_back(Token::typed(L"1\n"));
        EXPECT_EQ(afterDrag(c.from, c.set, steps), c.location) << c.name;
    }
}

}  // namespace

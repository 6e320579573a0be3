/*
 * Drags entities and block references with queued input and checks where they end up and how far
 * they are turned. The fixture's drag method runs a jig as a command and passes on its integer
 * result. The first tests use functions that ask for position and rotation in one call; the last
 * one drives a jig step by step and depends on the state that earlier drags left in it.
 */
#include "ui/prompts/placement/PlaceAndTurn.h"

#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Layout.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/placement/LocateJigs.h"

using Token = XoEdInputToken;

namespace {

constexpr double kTol = 1e-9, kDegree = std::numbers::pi / 180;

class PlacingAndTurning : public AskingTest {
protected:
    int drag(const std::function<int()>& jig, const std::vector<Token>& tokens) {
        begin(jig);
        for (const Token& token : tokens)
            session().feed(token);
        run();
        return result();
    }
};

}  // namespace

TEST_F(PlacingAndTurning, PlacesAndTurnsEntity) {
    // The entity starts at {7, 7, 0}, turned by 12 degrees. In the second case the cursor stands
    // at 90 degrees from the new position, but Enter keeps the 12. In the fourth, the cancel comes
    // during the rotation: the call reports failure, yet the new position remains.
    const struct {
        const char* name;
        std::vector<Token> tokens;
        bool isSettled;
        XoGePoint3d location;
        double degrees;
    } cases[] = {
        {"typed, at the origin", {Token::typed(L"0,0,0\n30\n")}, true, {0, 0, 0}, 30},
        {"moved, then Enter", {Token::click({4., 5.}), Token::move({4., 9.}), Token::enter()}, true, {4, 5, 0}, 12},
        {"clicked", {Token::move({1., 1.}), Token::click({4., 5.}), Token::click({0., 5.})}, true, {4, 5, 0}, 180},
        {"cancelled", {Token::click({4., 5.}), Token::cancel()}, false, {4, 5, 0}, 12},
        {"clicked at its position", {Token::click({7., 7.}), Token::enter()}, true, {7, 7, 0}, 12},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ZelDbEntity entity;
        entity.setLocation({7, 7, 0});
        entity.setRotation(12 * kDegree);
        EXPECT_EQ(drag([&] { return Zelu::jigLocateAndRotate(&entity, true); }, c.tokens), c.isSettled);
        EXPECT_TRUE(entity.location().isEqualTo(c.location));
        // Compares the angles without regard to full turns, so 180 and -180 degrees count as
        // equal.
        EXPECT_NEAR(std::remainder(entity.rotation() - c.degrees * kDegree, 2 * std::numbers::pi), 0, kTol);
        EXPECT_TRUE(said(L"\nRotation <12>: "));
    }
}

TEST_F(PlacingAndTurning, UsesElevationOfLayoutSheet) {
    database()->header().set(XoDbSetting::PaperElevation, 3.0);
    xodbLayoutManager().setCurrentLayout(L"Layout1");
    ZelDbEntity entity;
    // Only X and Y are typed, so Z comes from the elevation of the layout sheet. The empty line
    // accepts the present rotation.
    drag([&] { return Zelu::jigLocateAndRotate(&entity, false); }, {Token::typed(L"1,2\n\n")});
    EXPECT_TRUE(entity.location().isEqualTo({1, 2, 3}));
}

TEST_F(PlacingAndTurning, KeywordsFlipAndTurnBlocks) {
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId id;
    Zel::createBlock(L"Door", database(), block, id);
    block->close();
    XoDbBlockReference reference({}, id);
    reference.setRotation(20 * kDegree);
    ZelEdBlocRefLocateJig jig(&reference);
    // The same jig serves the drags below, so flips and the switch to turning carry over from one
    // to the next.
    const auto dragOn = [&](const std::vector<Token>& tokens) { return drag([&] { return jig.drag(); }, tokens); };

    XoDbBlockReference underCursor({7, 7, 0}, id);
    ZelEdBlocRefLocateJig unmoved(&underCursor);
    // The cursor is already at the block's position, so the move changes nothing, but the keyword
    // must still get through. Keywords are returned by number: Xflip 1, Yflip 2, Rotate 3,
    // Base_point 4.
    EXPECT_EQ(drag([&] { return unmoved.drag(); }, {Token::move({7., 7.}), Token::typed(L"Xflip\n")}), 1);
    EXPECT_TRUE(underCursor.position().isEqualTo({7, 7, 0}));

    EXPECT_EQ(dragOn({Token::move({10., 10.}), Token::typed(L"Xflip\n")}), 1);
    const XoGePoint3d corner(std::cos(20 * kDegree), std::sin(20 * kDegree), 0);
    // At 20 degrees the block's point (1, 0) lies at (cos, sin) from its position. Xflip negates
    // the second part, and Yflip below then negates the first as well.
    EXPECT_TRUE((reference.blockTransform() * XoGePoint3d(1, 0, 0)).isEqualTo({10 + corner.x, 10 - corner.y, 0}));
    EXPECT_EQ(dragOn({Token::typed(L"Yflip\n")}), 2);
    EXPECT_TRUE((reference.blockTransform() * XoGePoint3d(1, 0, 0)).isEqualTo({10 - corner.x, 10 - corner.y, 0}));

    EXPECT_EQ(dragOn({Token::typed(L"Rotate\n")}), 3);
    // After Rotate the cursor sets the angle. Enter drops the 90 degrees shown under the cursor
    // and returns to 20, whereas the click below keeps them.
    EXPECT_EQ(dragOn({Token::move({10., 20.}), Token::enter()}), XoEdJig::kNormal);
    EXPECT_NEAR(reference.rotation(), 20 * kDegree, kTol);
    EXPECT_EQ(dragOn({Token::click({10., 20.})}), XoEdJig::kNormal);
    EXPECT_NEAR(reference.rotation(), 90 * kDegree, kTol) << "turned about its position";

    EXPECT_EQ(dragOn({Token::typed(L"Base_point\n")}), 4);
    // Running out of input ends the drag as kOther.
    EXPECT_EQ(dragOn({}), XoEdJig::kOther);
    EXPECT_EQ(
        drag([&] { return Zelu::jigBlockRefLocateAndRotate(&reference, false, true); }, {Token::typed(L"Yflip\n")}), 0);
}

// Graphics beside grips and the cursor during a drag.
#include "base/display/StreamXoGi.h"
#include "grips/GripAdditionalGraphicsProfile.h"
#include "grips/GripLocation.h"
#include "grips/GripLocationMarker.h"
#include "grips/constraints/ConstrainToLinePiece.h"
#include "host/db/entities/Lines.h"
#include "host/ed/WinMsg.h"
#include "host/gi/DrawRecorder.h"
#include "tests/grips/GripTest.h"

namespace {

// The grip is bound to the ray from the origin along X. A cursor at x -4 is before its start,
// which calls for the badge; at x 4 it is beside the ray and the badge goes. The second place
// before the start must not add another image, and the last move brings the badge back so that the
// cancel has one to remove.
TEST_F(GripTest, CursorGetsBadgeAtEndOfRay) {
    offer([](ZelGripFactory* factory, ZelDbMassElem* element, const XoGeVector3d&, ZelGripPointArray2& grips) {
        auto* const grip = new ElementGrip(factory, element);
        grips.push_back(ZelRefPtr<ZelGrip>(grip));
        grip->setPoint(element->location());
        grip->setConstraint(ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToLineRay(grip, {}, {1, 0, 0})));
    });
    const auto badges = [](size_t count) {
        // count is copied because the token runs during the drag, after badges() has returned.
        return Token::probe([count] { EXPECT_EQ(xoedSupplementalCursorImages().size(), count); });
    };
    draw({10, 0, 0});
    drag({10, 0, 0}, {Token::move({-4, 1, 0}), badges(1), Token::move({-5, 1, 0}), badges(1), Token::move({4, 1, 0}),
                      badges(0), Token::move({-4, 1, 0}), Token::cancel()});
    EXPECT_TRUE(xoedSupplementalCursorImages().empty());
    drag({10, 0, 0}, {Token::click({-4, 1, 0})});
    EXPECT_EQ(location(), "10,0,0") << "returns to the base point";
}

TEST_F(GripTest, AdditionalShapesAreDrawnInObjectCoordinates) {
    // Turned by 90 degrees at 10,20,0, the object takes the line's end 5,0,0 to 10,25,0.
    draw({10, 20, 0}, 1.5707963267948966);
    ZelGripAdditionalGraphicsProfile graphics;
    graphics.addGraphics(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(5, 0, 0)));
    // A null entity adds nothing to draw, so one record is expected.
    graphics.addGraphics(nullptr);
    XoGiRecorder recorder(database());
    ZelStreamXoGi stream(database(), &recorder);
    graphics.draw(m_object, &stream);
    ASSERT_EQ(recorder.records().size(), 1u);
    EXPECT_EQ(shown(recorder.records()[0].points[1]), "10,25,0");
    EXPECT_TRUE(graphics.drawsFor(static_cast<int32_t>(ZelGripDrawKind::Dragged)));
    EXPECT_FALSE(graphics.drawsFor(static_cast<int32_t>(ZelGripDrawKind::Hot)));
    graphics.clearGraphics();
    graphics.draw(m_object, &stream);
    EXPECT_EQ(recorder.records().size(), 1u);
}

TEST_F(GripTest, MarkerLinetypeScaleFollowsView) {
    run(L"LTSCALE 2\n");
    ZelGripLocation grip(nullptr, nullptr);
    const ZelGripAdditionalGraphicsLocationStandardMarker marker(&grip);
    // Dividing by LTSCALE cancels the global scale that is applied when the line is drawn, so the
    // pattern depends on the view height alone. A height of 100 gives 100 * 0.05 / 2 = 2.5.
    EXPECT_NEAR(marker.linetypeScale(), XoGsViewState::current().height * 0.05 / 2, 1e-9);
}

}  // namespace

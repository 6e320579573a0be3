/*
 * Checks the way from a stored view to the picture on the screen: view states and their matrices,
 * the camera of a view, the manager that hands out views and kernels, and vectors drawn straight
 * onto the screen. Expected values are small enough to work out by hand. Where a test changes a
 * view several times, each step starts from the result of the one before unless the view is set
 * again. The last test runs a complete fit of a box and compares the final camera with computed
 * numbers.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Drawing.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/Styles.h"
#include "host/gi/Drawable.h"
#include "host/gs/GraphicsManager.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"

namespace {

constexpr double kQuarter = std::numbers::pi / 2;

void expectNear(const XoGePoint3d& actual, const XoGePoint3d& expected, const char* name) {
    EXPECT_LT(actual.distanceTo(expected), 1e-9) << name << ": " << actual.x << ", " << actual.y << ", " << actual.z;
}

// Draws one segment and then calls the hook, if there is one, so a test can run code while the
// view is in the middle of an update.
class Cross : public XoGiDrawable {
public:
    std::function<void()> whileDrawing;

protected:
    void subViewportDraw(XoGiViewportDraw* context) override {
        context->geometry().lineSegment({0, 0, 0}, {1, 1, 0});
        if (whileDrawing)
            whileDrawing();
    }
};

}  // namespace

TEST(ViewState, DisplayCoordinates) {
    const struct {
        const char* name;
        // The direction points from the target to the eye. From the front, (0, -1, 0), world Z
        // becomes display Y and world -Y becomes display Z, which turns (3, 2, 1) into (3, 1, -2).
        XoGeVector3d direction;
        double twist;
        XoGePoint3d world, display;
    } cases[] = {
        {"top: Y up", {0, 0, 1}, 0, {3, 2, 1}, {3, 2, 1}},
        {"front: world Z up", {0, -1, 0}, 0, {3, 2, 1}, {3, 1, -2}},
        {"right: Y to the right", {1, 0, 0}, 0, {3, 2, 1}, {2, 1, 3}},
        {"twisted: the picture turns counter-clockwise", {0, 0, 1}, kQuarter, {1, 0, 0}, {0, 1, 0}},
    };
    for (const auto& c : cases) {
        XoGsViewState state;
        // Scaling by 7 checks that only the direction counts and not its length.
        state.direction = c.direction * 7, state.twist = c.twist;
        expectNear(state.worldToDisplay() * c.world, c.display, c.name);
    }
}

TEST(ViewState, IsStoredInTheDrawing) {
    Drawing drawing;
    auto view = XoGsViewState::current();
    // The box is 100 by 10 with its centre at (50, 5), and a margin of 0 leaves the width at
    // exactly 100.
    view.zoomTo({{0, 0, 0}, {100, 10, 0}}, 0);
    EXPECT_DOUBLE_EQ(view.width, 100);
    ASSERT_EQ(view.store(), Volo::ErrorStatus::Ok);
    EXPECT_TRUE(XoGsViewState::current().centre.isEqualTo({50, 5}));
    XoGsViewState byNumber;
    ASSERT_TRUE(XoGsViewState::readNumber(drawing.database.get(), 2, byNumber));
    EXPECT_EQ(byNumber.viewportId, view.viewportId);
    EXPECT_FALSE(XoGsViewState::readNumber(drawing.database.get(), 9, byNumber));
}

TEST(View, OrbitsRollsDolliesAndZooms) {
    // Puts the eye 10 above the target with Y up and a field of 4 by 2. Steps that do not call it
    // again continue from the current camera.
    const auto start = [](XoGsView& view) { view.setView({0, 0, 10}, {0, 0, 0}, {0, 1, 0}, 4, 2); };
    XoGsView view;
    start(view);
    view.orbit(kQuarter, 0);
    expectNear(view.position(), {10, 0, 0}, "eye to its right");
    start(view);
    view.orbit(0, kQuarter);
    expectNear(view.position(), {0, 10, 0}, "eye upwards");
    expectNear(XoGePoint3d() + view.upVector(), {0, 0, -1}, "the up vector rotates too");
    view.orbit(0, -kQuarter);
    expectNear(view.position(), {0, 0, 10}, "and back");
    view.roll(kQuarter);
    expectNear(XoGePoint3d() + view.upVector(), {1, 0, 0}, "clockwise as seen from the eye");
    // After the roll the up vector is world X, so 3 upwards in the view moves the target to (3, 0,
    // 0).
    view.dolly({0, 3, 0});
    expectNear(view.target(), {3, 0, 0}, "in view coordinates");
    view.zoom(2);
    EXPECT_DOUBLE_EQ(view.fieldWidth(), 2);
    // With the eye at the target there is no direction to look in, so the view must refuse.
    EXPECT_FALSE(view.setView({1, 1, 1}, {1, 1, 1}, {0, 1, 0}, 4, 2));
}

TEST(View, ConvertsToDeviceCoordinatesAndBack) {
    for (const auto projection : {XoGsView::kParallel, XoGsView::kPerspective}) {
        XoGsView view;
        view.setView({0, 0, 10}, {0, 0, 0}, {0, 1, 0}, 4, 2, projection);
        view.setViewport(400, 200);
        const XoGePoint3d corner = view.worldToDeviceMatrix() * XoGePoint3d(2, 1, 0);
        expectNear(corner, {400, 200, 0}, "a corner of the field at the target");
        const XoGePoint3d nearer(1, 0.5, 5);
        expectNear(view.worldToDeviceMatrix().inverse() * (view.worldToDeviceMatrix() * nearer), nearer, "back");
        // The field of 4 units fills 400 pixels, so x = 1 lies 100 pixels right of the middle at
        // 200. The point is half as far from the eye as the target is, which doubles the offset in
        // perspective and gives 400.
        EXPECT_DOUBLE_EQ((view.worldToDeviceMatrix() * nearer).x, projection == XoGsView::kParallel ? 300 : 400);
    }
}

TEST(View, IgnoresUpdateWhileUpdating) {
    XoGsView view;
    Cross cross;
    // Calls update() from inside update(). The inner call must return without drawing, or it would
    // recurse through this hook; the count of 1 below shows that it was ignored.
    cross.whileDrawing = [&] {
        EXPECT_TRUE(view.isBusy());
        view.update();
    };
    ASSERT_TRUE(view.add(&cross));
    EXPECT_FALSE(view.add(&cross));
    view.update();
    EXPECT_EQ(view.updateCount(), 1);
    EXPECT_EQ(view.lastPicture().records().size(), 1u);
    EXPECT_TRUE(view.erase(&cross));
    view.update();
    EXPECT_TRUE(view.lastPicture().records().empty());
}

TEST(GraphicsManager, ViewportHasViewUnlessItShows2dWireframe) {
    Drawing drawing;
    auto* manager = xogsGetManager();
    EXPECT_EQ(manager->currentView(2), nullptr);
    const XoDbOpened<XoDbDictionary> styles(drawing.database->dictionaryId(XoDbHostDictionary::VisualStyles),
                                            XoDb::OpenMode::ForWrite);
    ASSERT_TRUE(styles);
    auto shaded = std::make_unique<XoDbVisualStyle>();
    shaded->setType(XoGiVisualStyle::kShaded);
    XoDbObjectId id;
    ASSERT_EQ(styles->add(L"Mine", shaded.get(), id), Volo::ErrorStatus::Ok);
    // The pointer is released only after the dictionary has accepted the style, so a failed
    // assertion still deletes it.
    shaded.release()->close();
    auto state = XoGsViewState::current();
    state.visualStyleId = id;
    // The manager is asked again only after the state with the new style has been stored in the
    // drawing.
    state.store();
    auto* view = manager->currentView(2);
    ASSERT_NE(view, nullptr);
    XoGiVisualStyle style;
    EXPECT_TRUE(view->visualStyle(style) && style.isShaded());
    EXPECT_DOUBLE_EQ(view->fieldHeight(), state.height);
}

TEST(GraphicsManager, RefusesFeaturesThatAreSwitchedOff) {
    auto* manager = xogsGetManager();
    XoGsKernelDescriptor descriptor;
    descriptor.addRequirement(XoGiKernelDescriptor::kFast3dDrawing);
    auto* kernel = manager->acquireKernel(descriptor);
    ASSERT_NE(kernel, nullptr);
    // Each acquired kernel has to be released, and the count of 0 confirms it. The second request
    // is refused and returns null, so it needs no release.
    manager->releaseKernel(kernel);
    EXPECT_EQ(manager->kernelCount(), 0);
    manager->setFastGraphics(false);
    EXPECT_EQ(manager->acquireKernel(descriptor), nullptr);
    // Switched on again because other tests get their manager from the same function.
    manager->setFastGraphics(true);
}

TEST(GraphicsManager, ChecksViewsAgainstLimitsOfTheirViewport) {
    XoGs2dViewLimits::setLimits(7, {.farthestTarget = 100, .smallestHeight = 1, .largestHeight = 50});
    // The limits belong to number 7 alone, so the same values pass for 8. Limits are inclusive: a
    // target 100 away and a height of 50 are accepted, 101 is not.
    const XoGs2dViewLimits limited(7), free(8);
    EXPECT_TRUE(limited.test({-100, 0, 0}, 50));
    EXPECT_FALSE(limited.test({0, -101, 0}, 50));
    EXPECT_FALSE(limited.test({0, 0, 0}, 0.5));
    EXPECT_TRUE(free.test({0, -101, 0}, 0.5));
}

TEST(Screen, DrawingExclusiveOrVectorTwiceRemovesIt) {
    Drawing drawing;
    auto& screen = XoGsScreen::of(drawing.database.get());
    xoedGrDraw({0, 0, 0}, {1, 0, 0}, XoGsScreen::kExclusiveOr, 0);
    xoedGrDraw({0, 0, 0}, {1, 0, 0}, 3, 0);
    // Runs from the end to the start of the first vector and still cancels it, even though another
    // vector was drawn in between. Only the vector in colour 3 remains.
    xoedGrDraw({1, 0, 0}, {0, 0, 0}, XoGsScreen::kExclusiveOr, 0);
    ASSERT_EQ(screen.vectors().size(), 1u);
    EXPECT_EQ(screen.vectors()[0].color, 3);
    xoedRedraw(nullptr, 0);
    EXPECT_TRUE(screen.vectors().empty());
    EXPECT_EQ(screen.redrawCount(), 1);
}

TEST(Screen, TakesPointsInUcs) {
    Drawing drawing;
    drawing.database->header().set(XoDbSetting::UcsOrigin, XoGePoint3d(5, 0, 0));
    xoedGrDraw({0, 0, 0}, {1, 0, 0}, 1, 0);
    EXPECT_TRUE(XoGsScreen::of(drawing.database.get()).vectors()[0].to.isEqualTo({6, 0, 0}));
}

// Fits a box into the view with a margin of three pixels, using the same operations as a viewer.
TEST(View, FitsBoxSeenFromAbove) {
    constexpr int kWidth = 400, kHeight = 200;
    const XoDbExtents box({0, 0, 0}, {10, 5, 0});
    XoGsView view;
    view.setViewport(kWidth, kHeight);
    ASSERT_TRUE(view.setView({20, 30, 40}, {20, 30, 0}, XoGeVector3d::kYAxis, 80, 40));

    // A copy, because the untouched box is needed for the last check.
    XoDbExtents seen = box;
    seen.transformBy(view.viewingMatrix());
    // The centre of the box in view coordinates is (5 - 20, 2.5 - 30), so this step moves the
    // target to (5, 2.5).
    view.dolly(seen.centre().asVector());
    const double aspect = double(kWidth) / kHeight, span = std::max(seen.size().x / aspect, seen.size().y);
    // The box measures 10 by 5 and the aspect is 2, so both directions need a span of 5. The
    // margins add 2 * 5 * 3 / 199, which makes the field 5.1508 high and 10.3015 wide.
    const double field = span + 2 * span * 3 / (kHeight - 1);
    // Evaluated from the left in floating point, so 50 / 42 is not cut to 1. The result is 2.236 *
    // 5.1508 * 50 / 42 = 13.711, the height of the eye expected below.
    const double distance = std::sqrt(aspect * aspect + 1) * field * 50 / 42;
    // Taken from the moved camera, so the next call changes the distance and the field but not the
    // direction of view.
    const XoGeVector3d sight = (view.position() - view.target()).normal();
    ASSERT_TRUE(view.setView(view.target() + sight * distance, view.target(), view.upVector(), field * aspect, field));

    EXPECT_NEAR(view.fieldWidth(), 10.3015, 1e-4);
    EXPECT_NEAR(view.fieldHeight(), 5.1508, 1e-4);
    expectNear(view.target(), {5, 2.5, 0}, "target");
    EXPECT_NEAR(view.position().z, 13.711, 1e-3);
    EXPECT_TRUE(view.upVector().isEqualTo(XoGeVector3d::kYAxis));
    EXPECT_NEAR((view.worldToDeviceMatrix() * box.minPoint()).y, 3, 0.1);  // the margin at the bottom in pixels
}

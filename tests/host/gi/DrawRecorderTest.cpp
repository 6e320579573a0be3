/*
 * Draws small test drawables into a recorder and looks at the records: their points, traits, path
 * of ids and visibility by layer. The drawables pass themselves on through geometry().draw(),
 * which is how nesting, inherited traits and recursion are tried out. Other tests replay records,
 * draw a face with a hole, and show drawables through the transient manager. That manager is
 * shared by the whole process, so its tests have to leave it empty and switched on.
 */
#include <gtest/gtest.h>

#include "host/ge/Curves3d.h"
#include "host/ge/Polyhedron.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/Drawable.h"
#include "host/gi/TransientManager.h"

namespace {

// Ids of made-up layers. They mean something only through Layers below; without it nothing tells
// the recorder that 102 is off or 103 frozen.
constexpr XoDbObjectId kZero(100), kWalls(101), kHidden(102), kFrozen(103);

// Answers questions about layers while it exists and puts the previous surroundings back at its
// end, so that one test doesn't affect the next. It has to be created before anything is drawn.
class Layers : public XoGiSurroundings {
public:
    Layers() : m_before(install(this)) {}
    ~Layers() override { install(m_before); }
    XoGiLayerLook layerLook(XoDbObjectId layer, XoDbObjectId) const override {
        // In this order: whether it is the layer whose content takes the block's layer, whether it
        // is off, and whether it is frozen.
        return {layer == kZero, layer == kHidden, layer == kFrozen};
    }

private:
    const XoGiSurroundings* m_before;
};

// A drawable whose picture is a function given by the test. Functions that capture by reference
// need their variables to outlive the drawing.
class Thing : public XoGiDrawable {
public:
    using Draw = std::function<void(XoGiCommonDraw&)>;
    Thing(uint64_t id, XoDbObjectId layer, XoCmColor color, Draw draw)
        : m_id(id), m_layer(layer), m_color(color), m_draw(std::move(draw)) {}
    XoDbObjectId id() const override { return m_id; }

protected:
    uint32_t subSetAttributes(XoGiTraits* traits) override {
        traits->layer = m_layer, traits->color = m_color;
        return XoGiAttribute::kIsEntity;
    }
    // The comma discards what m_draw gives, which is nothing, and answers true each time.
    bool subWorldDraw(XoGiWorldDraw* context) override { return m_draw(*context), true; }

private:
    XoDbObjectId m_id, m_layer;
    XoCmColor m_color;
    Draw m_draw;
};

void drawLine(XoGiCommonDraw& context) {
    context.geometry().lineSegment({0, 0, 0}, {1, 0, 0});
}

}  // namespace

// The line lies on layer zero and is coloured by block, so it has to come out on the block's layer
// 101 in colour 3. The path lists the outermost drawable first.
TEST(DrawRecorder, NestedDrawablesKeepPathAndTakeTheBlocksTraits) {
    Layers layers;
    Thing line(2, kZero, XoCmColor::byBlock(), drawLine);
    Thing block(1, kWalls, XoCmColor::ofIndex(3), [&](XoGiCommonDraw& context) {
        auto& geometry = context.geometry();
        // The shift applies only until the matching pop. The block's own line, drawn after it, has
        // to start at the origin again.
        geometry.pushModelTransform(XoGeMatrix3d::translation({100, 0, 0}));
        geometry.draw(&line);
        geometry.popModelTransform();
        // Traits apply to what is drawn after they are set, so only the second record is expected
        // to carry the marker.
        context.traits().marker = 7;
        drawLine(context);
    });
    XoGiRecorder recorder;
    recorder.draw(&block);

    ASSERT_EQ(recorder.records().size(), 2u);
    const auto& nested = recorder.records()[0];
    EXPECT_TRUE(nested.points[0].isEqualTo({100, 0, 0}));
    EXPECT_EQ(nested.path->ids, (XoDbObjectIdArray{XoDbObjectId(1), XoDbObjectId(2)}));
    EXPECT_TRUE(nested.path->toWorld.isEqualTo(XoGeMatrix3d::translation({100, 0, 0})));
    EXPECT_EQ(nested.traits.layer, kWalls);
    EXPECT_EQ(nested.traits.color.colorIndex(), 3);
    const auto& own = recorder.records()[1];
    EXPECT_TRUE(own.points[0].isEqualTo({0, 0, 0}));
    EXPECT_EQ(own.path->ids, XoDbObjectIdArray{XoDbObjectId(1)});
    EXPECT_EQ(own.traits.marker, 7);
}

// A block on a layer that is off still shows a line on another layer, but a line on layer zero
// takes the block's layer and disappears with it. A frozen layer hides the block with all its
// content.
TEST(DrawRecorder, OffHidesWhatLiesOnTheLayerFrozenAlsoWhatIsInside) {
    Layers layers;
    const struct {
        XoDbObjectId blockLayer;
        XoDbObjectId lineLayer;
        size_t shown;
    } cases[] = {
        {kWalls, kWalls, 1}, {kHidden, kWalls, 1}, {kHidden, kZero, 0}, {kFrozen, kWalls, 0}, {kWalls, kHidden, 0}};
    for (const auto& c : cases) {
        Thing line(2, c.lineLayer, {}, drawLine);
        Thing block(1, c.blockLayer, {}, [&](XoGiCommonDraw& context) { context.geometry().draw(&line); });
        XoGiRecorder recorder;
        // Has to be asked for before drawing, as the cases count on layers deciding what is
        // recorded.
        recorder.setHonourLayers(true);
        recorder.draw(&block);
        EXPECT_EQ(recorder.records().size(), c.shown) << c.blockLayer.value() << " " << c.lineLayer.value();
    }
}

// The function refers to the pointer and not to its value, so it sees the address that is set
// after the block exists. The one record is the block's own line from the first pass; the inner
// draw adds nothing and the recursion ends.
TEST(DrawRecorder, BlockThatContainsItselfEnds) {
    Thing* self = nullptr;
    Thing block(1, kWalls, {}, [&](XoGiCommonDraw& context) { drawLine(context), context.geometry().draw(self); });
    self = &block;
    XoGiRecorder recorder;
    recorder.draw(&block);
    EXPECT_EQ(recorder.records().size(), 1u);
}

// Scaled evenly by 2, the circle stays an arc with radius 2. Stretched only along x it would be an
// ellipse, which is recorded as a polyline with 360 pieces between 361 points.
TEST(DrawRecorder, ArcsStayArcsUnderAnEvenScaleOnly) {
    const XoGeCircArc3d circle({0, 0, 0}, {0, 0, 1}, 1);
    XoGiRecorder recorder;
    recorder.pushModelTransform(XoGeMatrix3d::scaling(2));
    recorder.circularArc(circle);
    recorder.popModelTransform();
    recorder.pushModelTransform(XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 1)));
    recorder.circularArc(circle);

    ASSERT_EQ(recorder.records().size(), 2u);
    EXPECT_EQ(recorder.records()[0].kind, XoGiRecordKind::Arc);
    EXPECT_DOUBLE_EQ(recorder.records()[0].arc->radius(), 2);
    EXPECT_EQ(recorder.records()[1].kind, XoGiRecordKind::Polyline);
    EXPECT_EQ(recorder.records()[1].points.size(), 361u);
    // The even circle reaches 2 in both directions, the stretched one only (2, 1). The extents
    // cover both.
    EXPECT_TRUE(recorder.extents().maxPoint().isEqualTo({2, 2, 0}));
}

// A record can be drawn into another recorder and must give a record of the same kind, size and
// colour there, which keeps the extents the same. The count is checked first, as the loop reads
// both lists by the same index.
TEST(DrawRecorder, RecordsDrawThemselvesAgain) {
    Thing thing(1, kWalls, XoCmColor::ofIndex(2), [](XoGiCommonDraw& context) {
        drawLine(context);
        context.geometry().circularArc(XoGeCircArc3d({0, 0, 0}, {0, 0, 1}, 1));
        context.geometry().text({.position = {5, 0, 0}, .direction = {0, 1, 0}, .height = 2, .string = L"Ab"});
        context.geometry().ray({0, 0, 0}, {1, 1, 0});
    });
    XoGiRecorder first, second;
    first.draw(&thing);
    for (const auto& record : first.records())
        record.draw(second);
    ASSERT_EQ(second.records().size(), first.records().size());
    for (size_t i = 0; i < first.records().size(); ++i) {
        EXPECT_EQ(second.records()[i].kind, first.records()[i].kind);
        EXPECT_EQ(second.records()[i].points.size(), first.records()[i].points.size());
        EXPECT_EQ(second.records()[i].traits.color, first.records()[i].traits.color);
    }
    EXPECT_TRUE(second.extents().minPoint().isEqualTo(first.extents().minPoint()));
    const auto drawn = xogiDrawnExtents(thing);
    EXPECT_TRUE(drawn.maxPoint().isEqualTo(first.extents().maxPoint()));
}

// A frame of 10 x 10 with a hole of 4 x 4 is one area whose middle is empty when crossings are counted.
TEST(DrawRecorder, FaceWithHoleIsOneArea) {
    const XoGePoint3d points[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0},
                                  {3, 3, 0}, {3, 7, 0},  {7, 7, 0},   {7, 3, 0}};
    // Each face is a count followed by that many corners. The negative count makes the second ring
    // a hole in the face before it.
    const int faces[] = {4, 0, 1, 2, 3, -4, 4, 5, 6, 7};
    XoGiRecorder recorder;
    recorder.shell(points, 8, faces, 10);
    ASSERT_EQ(recorder.records().size(), 1u);
    const auto& area = recorder.records()[0];
    double doubled = 0;
    int edges = 0;
    // Sums the cross products of neighbouring points, which gives twice the area. The hole runs
    // clockwise and so subtracts its 16. The edge that links outline and hole is walked there and
    // back and cancels out.
    for (size_t i = 0; i < area.points.size(); ++i) {
        const auto &a = area.points[i], &b = area.points[(i + 1) % area.points.size()];
        doubled += a.x * b.y - b.x * a.y;
        // Only the four sides of the frame and the four of the hole may be visible. The linking
        // edges must not be.
        edges += area.edgeFlags[i];
    }
    EXPECT_DOUBLE_EQ(doubled / 2, 100 - 16);
    EXPECT_EQ(edges, 8);
}

// A drawable can be added once, even for other viewports. Erasing it from viewport 2 leaves it in
// 3, so a second attempt for 2 fails, while an empty list removes it from the viewports that are
// left.
TEST(TransientManager, ShowsUntilErased) {
    Thing thing(0, kWalls, {}, drawLine);
    auto* manager = xogiGetTransientManager();
    ASSERT_TRUE(manager->add(&thing, 4, 0, {2, 3}));
    EXPECT_FALSE(manager->add(&thing, 4, 0, {}));
    ASSERT_EQ(manager->shown().size(), 1u);
    EXPECT_EQ(manager->shown()[0].picture->records().size(), 2u) << "once for each viewport";
    EXPECT_TRUE(manager->erase(&thing, {2}));
    EXPECT_FALSE(manager->erase(&thing, {2}));
    EXPECT_TRUE(manager->erase(&thing, {}));
    EXPECT_TRUE(manager->shown().empty());
    xogiSwitchTransientGraphics(false);
    EXPECT_EQ(xogiGetTransientManager(), nullptr);
    // The other tests need the manager, so it has to be switched on again.
    xogiSwitchTransientGraphics(true);
}

TEST(TransientManager, DrawsAnUnchangingDrawableOnlyForThoseWhoLook) {
    int timesDrawn = 0;
    Thing thing(0, kWalls, {}, [&](XoGiCommonDraw& context) {
        ++timesDrawn;
        drawLine(context);
    });
    auto* manager = xogiGetTransientManager();
    ASSERT_TRUE(manager->addUnchanging(&thing, 4, 0, {2, 3}));
    EXPECT_FALSE(manager->addUnchanging(&thing, 4, 0, {}));
    // Adding only remembers the drawable. Its picture is made when visiblePicture() asks for it,
    // with one record for each of the two viewports.
    EXPECT_EQ(timesDrawn, 0);
    EXPECT_EQ(manager->shown().at(0).visiblePicture()->records().size(), 2u) << "once for each viewport";
    EXPECT_TRUE(manager->erase(&thing, {}));
    EXPECT_TRUE(manager->shown().empty());
}

/*
 * Checks what a pick or a selection finds in a space, in which order, and that its results follow
 * later changes of the drawing. Most tests fill a fresh drawing, create an engine for one of its
 * spaces and compare the ids of the hits. Several keep one engine across changes, so it has to
 * notice edits, layer switches, erasure and reloads by itself. The scene tests also read the
 * redraw counters, which tell an entity that was drawn again from one that was left alone. The
 * last test asks the hatch directly, without an engine.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Drawing.h"
#include "host/db/ChangeJournal.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ge/Polyhedron.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "system/files/File.h"
#include "system/text/Text.h"

namespace {

// The corners run counter-clockwise if x0 < x1 and y0 < y1. The edge from the last corner back to
// the first exists only because the outline is closed.
std::unique_ptr<XoDbPolyline> rectangle(double x0, double y0, double x1, double y1) {
    auto outline = std::make_unique<XoDbPolyline>();
    outline->setVertices({{{x0, y0}}, {{x1, y0}}, {{x1, y1}}, {{x0, y1}}});
    outline->setClosed(true);
    return outline;
}

// Builds a cube with one corner at the origin. The bits of a vertex index choose its coordinates:
// 1 is x, 2 is y and 4 is z, so vertex 5 is (size, 0, size). Each loop runs counter-clockwise as
// seen from outside, for example 4, 5, 7, 6 for the top; a new face has to keep this direction.
XoGePolyhedron box(double size) {
    XoGePolyhedron body;
    for (int i = 0; i < 8; ++i)
        body.vertices.push_back({i & 1 ? size : 0, i & 2 ? size : 0, i & 4 ? size : 0});
    for (const auto& loop : std::vector<XoGePolyhedron::Loop>{
             {0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        body.faces.push_back({{loop}});
    return body;
}

// Keeps the order of the hits and any duplicates, so comparing the result with a list checks the
// order as well. A hit inside a block counts as its outermost reference.
XoDbObjectIdArray idsOf(const std::vector<XoGsHit>& hits) {
    XoDbObjectIdArray ids;
    for (const auto& hit : hits)
        ids.push_back(hit.topEntity());
    return ids;
}

}  // namespace

// Block I contains the line (0, 0) to (10, 0). Block O contains I, rotated by 90 degrees and scaled by 2. O is inserted
// at (100, 0), so the line is shown from (100, 0) to (100, 20).
TEST(Pick, FindsLineInNestedBlocks) {
    Drawing drawing;
    const auto inner = drawing.addBlock(L"I"), outer = drawing.addBlock(L"O");
    const auto line = drawing.add(std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0)), inner);
    auto turned = std::make_unique<XoDbBlockReference>(XoGePoint3d(0, 0, 0), inner);
    turned->setRotation(std::numbers::pi / 2);
    turned->setScaleFactors(XoGeScale3d(2));
    const auto innerReference = drawing.add(std::move(turned), outer);
    const auto outerReference = drawing.make<XoDbBlockReference>(XoGePoint3d(100, 0, 0), outer);

    const XoGsPickEngine engine(drawing.space());
    // The nearest point of the line is (100, 15), at a distance of 0.5, which is within the
    // aperture of 1.
    const auto hits = engine.at({100.5, 15, 0}, 1);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].entity, line);
    // Containers are listed from the outermost to the innermost.
    EXPECT_EQ(hits[0].containers, (XoDbObjectIdArray{outerReference, innerReference}));
    EXPECT_EQ(hits[0].topEntity(), outerReference);
    EXPECT_TRUE((hits[0].blockToWorld * XoGePoint3d(10, 0, 0)).isEqualTo({100, 20, 0}));
    EXPECT_TRUE(hits[0].point.isEqualTo({100, 15, 0}));
    EXPECT_DOUBLE_EQ(hits[0].distance, 0.5);

    // The same line through a viewport on a sheet that shows the model at half its size.
    const auto sheet = drawing.database->paperSpaceId();
    auto window = std::make_unique<XoDbViewport>();
    window->setCenterPoint({50, 50, 0});
    window->setWidth(40), window->setHeight(40);
    XoDbViewData view;
    // 80 units of the model fill 40 units of the sheet. The model point (100, 15) lies 5 above the
    // centre of the view and so 2.5 above the centre of the viewport, at (50, 52.5).
    view.centre = {100, 10}, view.height = view.width = 80;
    window->setView(view);
    // Cloned before the original is moved into the drawing. The copy covers the same part of the
    // sheet and is added later, so the pick has to get past a viewport that shows nothing there.
    std::unique_ptr<XoDbViewport> onTop(static_cast<XoDbViewport*>(window->clone()));
    const auto viewport = drawing.add(std::move(window), sheet);
    view.centre = {-1000, -1000};  // shows an empty area
    onTop->setView(view);
    drawing.add(std::move(onTop), sheet);
    const auto through = XoGsPickEngine(sheet).at({50, 52.5, 0}, 0.5, {.throughViewports = true});
    ASSERT_EQ(through.size(), 1u);
    EXPECT_EQ(through[0].entity, line);
    EXPECT_EQ(through[0].viewport, viewport);
    EXPECT_EQ(through[0].containers, (XoDbObjectIdArray{viewport, outerReference, innerReference}));
    EXPECT_TRUE(through[0].point.isEqualTo({100, 15, 0}));
    // Without the option the content of viewports is not searched. The borders, at 30 and 70, are
    // too far away to be hit themselves.
    EXPECT_TRUE(XoGsPickEngine(sheet).at({50, 52.5, 0}, 0.5).empty());
}

TEST(Pick, FindsAreasOnlyIfRequested) {
    Drawing drawing;
    drawing.add(rectangle(0, 0, 10, 10));
    auto solid = std::make_unique<XoDb3dSolid>();
    solid->setBody(box(10));
    // The cube now spans 20 to 30 in x, with its top at z = 10. The point (25, 5) is 5 away from
    // the nearest edges, so an aperture of 1 can reach only faces.
    solid->transformBy(XoGeMatrix3d::translation({20, 0, 0}));
    const auto solidId = drawing.add(std::move(solid));
    const XoGsPickEngine engine(drawing.space());
    EXPECT_TRUE(engine.at({5, 5, 0}, 1).empty()) << "inside a plain outline";
    EXPECT_TRUE(engine.at({5, 5, 0}, 1, {.areas = true}).empty());
    EXPECT_TRUE(engine.at({25, 5, 0}, 1).empty());
    const auto face = engine.at({25, 5, 0}, 1, {.areas = true});
    // The top and the bottom both lie on the line of sight, yet the solid gives a single hit, at
    // the face nearer to the viewer.
    ASSERT_EQ(face.size(), 1u);
    EXPECT_EQ(face[0].entity, solidId);
    EXPECT_TRUE(face[0].area);
    EXPECT_TRUE(face[0].point.isEqualTo({25, 5, 10})) << "the face on top";
}

// Distance decides first and the draw order second. Two lines are both 0.1 away, and of these the
// one added later comes first; the third is 0.9 away and comes last.
TEST(Pick, ReturnsBestHitFirst) {
    Drawing drawing;
    const auto far = drawing.make<XoDbLine>(XoGePoint3d(0, 1, 0), XoGePoint3d(10, 1, 0));
    const auto under = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    const auto over = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    const auto hits = XoGsPickEngine(drawing.space()).at({5, 0.1, 0}, 2);
    EXPECT_EQ(idsOf(hits), (XoDbObjectIdArray{over, under, far}));
}

TEST(Pick, PrefersTopmostOfCoincidentLinesFarFromOrigin) {
    Drawing drawing;
    // Near 1e7 neighbouring doubles are about 2e-9 apart, so the computed distances to two lines
    // on the same axis can differ although the true ones are equal. Such a difference must not
    // outweigh the draw order.
    const XoGePoint3d start(1e7, 2e7, 0);
    const XoGeVector3d along(0.6, 0.8, 0);
    drawing.make<XoDbLine>(start, start + along * 60);
    // Covers -7 to 45.1 along the direction while the first line covers 0 to 60, so the distances
    // tested, 1 to 44.9, lie on both. The direction has length 1, which makes the factors true
    // lengths.
    const auto over = drawing.make<XoDbLine>(start - along * 7, start + along * 45.1);
    for (const double distance : {1.0, 7.3, 20.0, 33.3, 44.9})  // rounding favours one line or the other
        EXPECT_EQ(XoGsPickEngine(drawing.space()).at(start + along * distance, 1).at(0).entity, over) << distance;
}

// Even 20,000 chords would deviate from a circle of this size by 0.12.
TEST(Pick, HitsLargeArcsExactly) {
    Drawing drawing;
    // At exactly 45 degrees the point would be a corner of a polygon with 20,000 sides that starts
    // at angle 0 (20,000 / 8 = 2,500), and even chords would pass. The factor moves it a quarter
    // of a chord further, where they are about 0.09 off, far more than the aperture of 0.01.
    constexpr double kRadius = 1e7, kAngle = 1.0001 * std::numbers::pi / 4;
    const auto circle = drawing.make<XoDbCircle>(XoGePoint3d(0, 0, 0), XoGeVector3d::kZAxis, kRadius);
    const XoGePoint3d onCircle(kRadius * std::cos(kAngle), kRadius * std::sin(kAngle), 0);
    const auto hits = XoGsPickEngine(drawing.space()).at(onCircle, 0.01);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].entity, circle);
    EXPECT_NEAR(hits[0].point.distanceTo({0, 0, 0}), kRadius, 1e-7);
}

TEST(Pick, SelectsByWindowPolygonAndFence) {
    Drawing drawing;
    const auto line = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    const auto circle = drawing.make<XoDbCircle>(XoGePoint3d(20, 0, 0), XoGeVector3d::kZAxis, 5);
    // No direction is set, so the cases below rely on the default one, which runs along x and
    // keeps the line at y = 30.
    auto along = std::make_unique<XoDbXline>();
    along->setBasePoint({0, 30, 0});
    const auto endless = drawing.add(std::move(along));
    const XoGsPickEngine engine(drawing.space());
    using Points = std::vector<XoGePoint3d>;
    // The selections run while the table is built, all on the same unchanged drawing. Two cases
    // are close misses. The corner (16, 4) of the small window is 5.66 from the centre of the
    // circle, whose radius is 5. The fence passes below the circle at y = -5.06 where x = 20,
    // while the circle ends at -5.
    const struct {
        const char* name;
        std::vector<XoGsHit> hits;
        // Compared including the order, which is the order of creation wherever several entities
        // are found.
        XoDbObjectIdArray expected;
    } cases[] = {
        {"window around the circle", engine.window({9, -6, 0}, {26, 6, 0}, false), {circle}},
        {"the same crossing", engine.window({9, -6, 0}, {26, 6, 0}, true), {line, circle}},
        {"crossing within the circle's box, beside the circle", engine.window({15.2, 4, 0}, {16, 4.8, 0}, true), {}},
        {"crossing an endless line far out", engine.window({1e6, 29, 0}, {1e6 + 1, 31, 0}, true), {endless}},
        {"an endless line never lies inside", engine.window({-9, 29, 0}, {9, 31, 0}, false), {}},
        {"triangle around the line", engine.polygon(Points{{-1, -1, 0}, {14, -1, 0}, {5, 9, 0}}, false), {line}},
        {"triangle that cuts both", engine.polygon(Points{{5, -1, 0}, {18, -1, 0}, {12, 3, 0}}, true), {line, circle}},
        {"fence", engine.fence(Points{{5, 5, 0}, {5, -5, 0}, {30, -5.1, 0}}), {line}},
        {"all", engine.all(), {line, circle, endless}},
        {"last", engine.last(), {endless}},
        {"all on an empty sheet", XoGsPickEngine(drawing.database->paperSpaceId()).all(), {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(idsOf(c.hits), c.expected) << c.name;
}

TEST(Pick, IgnoresLayersThatAreOff) {
    Drawing drawing;
    const auto layer = drawing.addLayer(L"Walls");
    auto line = std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    line->setDatabaseDefaults(drawing.database.get());
    // Set after the defaults, so this layer is the one that stays.
    line->setLayerId(layer);
    const auto id = drawing.database->modelSpaceId();
    XoDbObjectId lineId;
    {
        const XoDbOpened<XoDbBlockTableRecord> space(id, XoDb::OpenMode::ForWrite);
        ASSERT_EQ(space->append(line.get(), lineId), Volo::ErrorStatus::Ok);
        // Ownership is given up only once the append has succeeded; if the assertion above fails,
        // the smart pointer still deletes the line.
        line.release()->close();
    }
    // The same engine serves all three picks, so a result kept from before a switch of the layer
    // would show up as a failure.
    const XoGsPickEngine engine(drawing.space());
    EXPECT_EQ(engine.at({5, 0, 0}, 1).size(), 1u);
    XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite)->setOff(true);
    EXPECT_TRUE(engine.at({5, 0, 0}, 1).empty());
    XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite)->setOff(false);
    EXPECT_EQ(engine.at({5, 0, 0}, 1).size(), 1u);
}

// Whatever was drawn between two picks, the order is the one that REGENALL would give.
TEST(DrawnScene, NewEntitiesTakeTheirPlaceInTheDrawOrder) {
    Drawing drawing;
    const auto addLines = [&](int count) {
        for (int i = 0; i < count; ++i)
            drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    };
    // All lines coincide, so their distances are equal and the draw order alone sorts the hits.
    // That order starts at the bottom and hits start at the top, hence the reversal.
    const auto expectDrawOrder = [&](const char* what) {
        XoDbObjectIdArray order = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(drawing.space()));
        std::reverse(order.begin(), order.end());
        EXPECT_EQ(idsOf(XoGsPickEngine(drawing.space()).at({5, 0, 0}, 1)), order) << what;
    };
    addLines(2);
    expectDrawOrder("the first pick");
    addLines(50);
    expectDrawOrder("many new lines");

    const XoDbObjectIdArray lines = XoDbOpened<XoDbBlockTableRecord>(drawing.space())->entityIds();
    {
        const XoDbOpened<XoDbBlockTableRecord> space(drawing.space(), XoDb::OpenMode::ForWrite);
        XoDbSortentsTable* table = nullptr;
        ASSERT_EQ(space->openDrawOrder(table, XoDb::OpenMode::ForWrite, true), Volo::ErrorStatus::Ok);
        // From here on the draw order differs from the order of creation, so appending new lines
        // at the top of the scene would no longer be right.
        table->moveToTop({lines[0]});
        // The table was opened through a plain pointer, which closes nothing by itself, so it is
        // closed here before the next pick.
        table->close();
    }
    // The second pass adds lines to a scene that has already placed some below the moved one.
    for (const char* const what : {"new lines below one that was moved to the top", "more of them"}) {
        addLines(3);
        expectDrawOrder(what);
    }
}

// The id outlives its drawing on purpose. The counter falls from 1 to 0 when the drawing is
// destroyed, without another pick or redraw in between.
TEST(DrawnScene, AClosedDrawingIsForgottenAtOnce) {
    XoDbObjectId line;
    {
        Drawing drawing;
        line = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
        ASSERT_EQ(XoGsPickEngine(drawing.space()).at({5, 0, 0}, 1).size(), 1u);
        EXPECT_EQ(XoGsDrawnScene::redrawCount(line), 1);
    }
    EXPECT_EQ(XoGsDrawnScene::redrawCount(line), 0);
}

TEST(DrawnScene, RedrawsOnlyChangedEntities) {
    Drawing drawing;
    const auto block = drawing.addBlock(L"Chair");
    const auto inBlock = drawing.add(std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(1, 0, 0)), block);
    const auto reference = drawing.make<XoDbBlockReference>(XoGePoint3d(50, 0, 0), block);
    const auto changed = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    const auto still = drawing.make<XoDbLine>(XoGePoint3d(0, 9, 0), XoGePoint3d(10, 9, 0));
    const XoGsPickEngine engine(drawing.space());
    const auto redraws = [](XoDbObjectId id) { return XoGsDrawnScene::redrawCount(id); };
    ASSERT_EQ(engine.at({5, 0, 0}, 1).size(), 1u);
    EXPECT_EQ(redraws(changed), 1);

    // The line now runs from (0, 0) to (10, 100). It passes through (5, 50) and is about 5 away
    // from (5, 0), so the old position must miss and the new one must hit.
    XoDbOpened<XoDbLine>(changed, XoDb::OpenMode::ForWrite)->setEndPoint({10, 100, 0});
    EXPECT_TRUE(engine.at({5, 0, 0}, 1).empty());
    EXPECT_EQ(engine.at({5, 50, 0}, 1).size(), 1u);
    // Two picks followed the change, but only the first had to redraw the line.
    EXPECT_EQ(redraws(changed), 2);
    EXPECT_EQ(redraws(still), 1);

    // The end of the line in the block appears at (50 + 1, 5). Only the line was edited, yet the
    // reference that shows it has to be redrawn.
    XoDbOpened<XoDbLine>(inBlock, XoDb::OpenMode::ForWrite)->setEndPoint({1, 5, 0});
    EXPECT_EQ(engine.at({51, 5, 0}, 0.1).size(), 1u);
    EXPECT_EQ(redraws(reference), 2);
    EXPECT_EQ(redraws(still), 1);

    // The entity itself is unchanged, so its counter can rise only through the request. Opening
    // and closing a journal group comes between the request and the pick that must honour it.
    xodbQueueForRegen({still});  // must work even if the list of changes is cleared before the next query
    drawing.database->journal()->beginGroup(L"Next");
    drawing.database->journal()->endGroup();
    EXPECT_EQ(engine.at({5, 50, 0}, 1).size(), 1u);
    EXPECT_EQ(redraws(still), 2);

    XoDbOpened<XoDbLine>(changed, XoDb::OpenMode::ForWrite)->erase();
    EXPECT_TRUE(engine.at({5, 50, 0}, 1).empty());
    // An erased entity has to be opened with the erased option before it can be restored. Neither
    // step may redraw the other line, whose counter stays at 2.
    XoDbOpened<XoDbLine>(changed, XoDb::OpenMode::ForWrite, {.erased = true})->erase(false);
    EXPECT_EQ(engine.at({5, 50, 0}, 1).size(), 1u);
    EXPECT_EQ(redraws(still), 2);
}

TEST(DrawnScene, NewLayerDoesNotRedrawOtherEntities) {
    Drawing drawing;
    const auto moved = drawing.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
    const auto still = drawing.make<XoDbLine>(XoGePoint3d(0, 9, 0), XoGePoint3d(10, 9, 0));
    const XoGsPickEngine engine(drawing.space());
    ASSERT_EQ(engine.at({5, 0, 0}, 1).size(), 1u);

    const auto layer = drawing.addLayer(L"Walls");
    // The layer is switched off before any entity uses it, so the scene has to take its state into
    // account when the line moves there. The other line must not be redrawn for that.
    XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite)->setOff(true);
    XoDbOpened<XoDbLine>(moved, XoDb::OpenMode::ForWrite)->setLayerId(layer);
    EXPECT_TRUE(engine.at({5, 0, 0}, 1).empty());
    EXPECT_EQ(XoGsDrawnScene::redrawCount(still), 1);

    XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite)->setOff(false);
    EXPECT_EQ(engine.at({5, 0, 0}, 1).size(), 1u) << "Later changes of the layer must be noticed.";
}

// If a drawing that is shown as an external reference changes or is reloaded, the reference must be drawn again.
TEST(DrawnScene, FollowsChangesInExternalReferences) {
    const std::wstring file = xoFromUtf8(testing::TempDir()) + L"picked-part.dwg";
    {
        Drawing part;
        part.make<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
        ASSERT_EQ(part.database->saveAs(file.c_str()), Volo::ErrorStatus::Ok);
    }
    Drawing host;
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(file.c_str(), L"Part", reference, host.database.get()), Volo::ErrorStatus::Ok);
    const auto still = host.make<XoDbLine>(XoGePoint3d(0, 50, 0), XoGePoint3d(10, 50, 0));
    const XoGsPickEngine engine(host.space());
    const auto hits = engine.at({5, 0, 0}, 1);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].topEntity(), reference);
    // The hit names the line in the database of the attached drawing, not a copy in the host.
    EXPECT_NE(hits[0].entity.database(), host.database.get());

    // Changes the attached drawing in memory only. The line is then about 4.5 away from the picked
    // point, and the reload brings back the saved one, which is hit again.
    XoDbOpened<XoDbLine>(hits[0].entity, XoDb::OpenMode::ForWrite)->setEndPoint({10, 20, 0});
    EXPECT_TRUE(engine.at({5, 0, 0}, 1).empty());
    ASSERT_EQ(xoedXrefReload({L"Part"}, true, host.database.get()), Volo::ErrorStatus::Ok);
    EXPECT_EQ(engine.at({5, 0, 0}, 1).size(), 1u);
    EXPECT_EQ(XoGsDrawnScene::redrawCount(still), 1);
    XoFile::remove(file);
}

TEST(HatchHitTest, HitsFilledPartButNotIsland) {
    Drawing drawing;
    auto hatch = std::make_unique<XoDbHatch>();
    using Loop = XoDbHatch::Loop;
    // The number after each point is the bulge of the segment that starts there, the tangent of a
    // quarter of its angle: 0 is straight and 1 a half circle. Two half circles between (3, 5) and
    // (7, 5) make a circle of radius 2 around (5, 5). The point (3.4, 3.4) is 2.26 from that
    // centre, so it is in the box of the island but still on the fill.
    hatch->setLoops({Loop{{{{0, 0}, 0}, {{10, 0}, 0}, {{10, 10}, 0}, {{0, 10}, 0}}, {}},
                     Loop{{{{3, 5}, 1}, {{7, 5}, 1}}, {}}});  // a circle in the middle
    const auto id = drawing.add(std::move(hatch));
    const XoGeVector3d down(0, 0, -1);
    EXPECT_TRUE(xodbHatchHitTest(id, {1, 5, 99}, down));
    EXPECT_TRUE(xodbHatchHitTest(id, {3.4, 3.4, 99}, down)) << "beside the circle, in its box";
    EXPECT_FALSE(xodbHatchHitTest(id, {5, 5, 99}, down));
    EXPECT_FALSE(xodbHatchHitTest(id, {11, 5, 99}, down));
}

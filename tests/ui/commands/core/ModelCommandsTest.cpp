// Tests the commands that create linework and solids from a model.
#include "base/entity/Holder.h"
#include "host/db/Reactors.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Viewport.h"
#include "system/ui/UiScript.h"
#include "tests/graphics/DrawingTest.h"

#include "util/objects/ObjectToucher.h"

namespace {

// Sums up the lines a command has made, so that tests can compare counts, lengths and extents
// instead of single lines, whose order and direction are left open.
class ModelCommandsTest : public DrawingTest {
protected:
    struct Lines {
        int count = 0;
        double length = 0;
        XoDbExtents box;
        std::map<std::wstring, double> lengthOnLayer;
    };
    // Skips ids that do not open as lines, so the model's boxes may be in the list without
    // changing the sums.
    static Lines linesAmong(const XoDbObjectIdArray& ids) {
        Lines lines;
        for (const XoDbObjectId id : ids)
            if (const auto line = read<XoDbLine>(id); line) {
                const double length = line->startPoint().distanceTo(line->endPoint());
                ++lines.count;
                lines.length += length;
                lines.lengthOnLayer[line->layer()] += length;
                lines.box.addPoint(line->startPoint());
                lines.box.addPoint(line->endPoint());
            }
        return lines;
    }
    // Relies on the newest entity being last in the current space, so call it right after the
    // command that inserts the block. The result is empty if that entity is no block reference.
    static XoDbOpened<XoDbBlockReference> lastReference() { return read<XoDbBlockReference>(entitiesOf().back()); }
    static Lines linesOfLastBlock() {
        const auto reference = lastReference();
        return reference ? linesAmong(entitiesOf(reference->blockTableRecord())) : Lines();
    }
    void eraseAll() { run(L"ERASE All \n"); }
};

TEST_F(ModelCommandsTest, HiddenLinesKeepObjectTraitsAndIgnoreDefpoints) {
    const XoDbObjectId defpoints = addLayer(L"Defpoints");
    write(addBox({0, 0, 0}, {10, 10, 10}))->setLayerId(addLayer(L"Front"));
    // Seen from the front, this box covers 5 to 15 in x and z, and the front box hides its corner
    // up to 10. Its lower and left edges show 5 each, its upper and right edges 10 each, which
    // gives the 30 on layer 0.
    const XoDbObjectId behind = addBox({5, 20, 5}, {10, 10, 10});
    write(behind)->setColorIndex(3);
    // If this line were drawn, it would be a ninth line and would stretch the extents far to the
    // left.
    write(addLine({-50, 0, 0}, {-40, 0, 0}))->setLayerId(defpoints);
    lookFrom({0, -1, 0}, 100);

    run(L"ZelCreateHLR All \n100,50,0\n\n");
    Lines lines = linesOfLastBlock();
    EXPECT_EQ(lines.count, 8);
    EXPECT_NEAR(lines.lengthOnLayer[L"Front"], 40, 1e-9);
    EXPECT_NEAR(lines.lengthOnLayer[L"0"], 30, 1e-9);
    // Both boxes together span 0 to 15 in the view, and the block is centred on its insertion
    // point, hence 7.5.
    EXPECT_TRUE(lines.box.maxPoint().isEqualTo({7.5, 7.5, 0}, {1e-9, 1e-9}));
    for (const XoDbObjectId id : entitiesOf(lastReference()->blockTableRecord()))
        EXPECT_EQ(read(id)->colorIndex(), read(id)->layer() == L"0" ? 3 : XoCmColor::kByLayer);
    EXPECT_TRUE(lastReference()->position().isEqualTo({100, 50, 0}));
    EXPECT_TRUE(lastReference()->normal().isEqualTo(XoGeVector3d::kZAxis));
    EXPECT_FALSE(read<XoDbLayerTableRecord>(defpoints)->isOff());

    run(L"U ");
    EXPECT_EQ(entitiesOf().size(), 3u);
    // The command must leave the layer as it found it: on in the first run, off in this one.
    write<XoDbLayerTableRecord>(defpoints)->setOff(true);
    run(L"ZelCreateHLR All \n0,0\n\n");
    EXPECT_TRUE(read<XoDbLayerTableRecord>(defpoints)->isOff());
}

// From an oblique direction a box shows 9 of its 12 edges, as the three that meet at the far
// corner are hidden. The box 1e7 away from the origin checks that large coordinates do not spoil
// the result, and the twist checks that a rolled view still gives the right directions in the
// world.
TEST_F(ModelCommandsTest, HiddenLineBlockFacesTheViewerAndMatchesTheModel) {
    const XoGeVector3d direction = XoGeVector3d(3, 2, 1).normal();
    for (const double far : {0.0, 1e7})
        for (const double twist : {0.0, 0.5}) {
            addBox({far, far, 0}, {10, 10, 10});
            lookFrom(direction);
            XoGsViewState view = XoGsViewState::current();
            view.twist = twist;
            view.store();
            run(L"ZelCreateHLR All \n0,0,0\nNo\n");

            EXPECT_EQ(linesOfLastBlock().count, 9);
            EXPECT_TRUE(lastReference()->normal().isEqualTo(direction, {1e-7, 1e-7}));
            // Each line runs along one axis of the box, as that axis appears in the view.
            const XoGeMatrix3d toWorld = lastReference()->blockTransform();
            for (const XoDbObjectId id : entitiesOf(lastReference()->blockTableRecord())) {
                // The block transform takes the line from the plane of the view back to the world,
                // where it can be compared with the box.
                const XoGeVector3d run = toWorld * (read<XoDbLine>(id)->endPoint() - read<XoDbLine>(id)->startPoint());
                int matches = 0;
                for (const XoGeVector3d& edge :
                     {XoGeVector3d(10, 0, 0), XoGeVector3d(0, 10, 0), XoGeVector3d(0, 0, 10)})
                    matches += std::min((run - edge.orthoProject(direction)).length(),
                                        (run + edge.orthoProject(direction)).length()) < 1e-5;
                EXPECT_EQ(matches, 1) << far << " " << twist;
            }
            // The next pass selects with All, so neither this box nor its block may remain.
            eraseAll();
        }
}

// Viewports on a sheet are not a whole number of pixels large.
TEST_F(ModelCommandsTest, HiddenLinesAreExactInViewportsOfAnySize) {
    addBox({0, 0, 0}, {10, 10, 10});
    lookFrom({0, -1, 0});
    for (const XoGePoint2d& size : {XoGePoint2d(803.71234, 411.31415), XoGePoint2d(100.00019, 640)}) {
        XoGsViewState::setScreenSize(size.x, size.y);
        run(L"ZelCreateHLR All \n0,0,0\n\n");
        EXPECT_NEAR(linesOfLastBlock().length, 40, 1e-9) << size.x;
        // Takes the block away again, so that the next All finds the box alone.
        run(L"U ");
    }
}

// The near face lies 20 from the eye and keeps its size, 4 * 10 = 40. The far face lies 40 away
// and appears half as large, 4 * 15 = 60. At 15 wide it still surrounds the near one, so its
// outline stays visible.
TEST_F(ModelCommandsTest, HiddenLinesInPerspectiveShrinkWithDistance) {
    addBox({-5, 0, -5}, {10, 10, 10});
    addBox({-15, 20, -15}, {30, 10, 30});
    lookFrom({0, -20, 0});
    XoGsViewState view = XoGsViewState::current();
    view.isPerspective = true;
    view.store();
    run(L"ZelCreateHLR All \n0,0,0\n\n");
    const Lines lines = linesOfLastBlock();
    EXPECT_EQ(lines.count, 8);
    EXPECT_NEAR(lines.length, 40 + 60, 1e-6);
}

TEST_F(ModelCommandsTest, LinesFromXrefUseLayersOfCurrentDrawing) {
    const std::wstring path = saveDrawing(L"A.dwg", [] {
        write(addBox({0, 0, 0}, {10, 10, 10}))->setLayerId(addLayer(L"W"));
    });
    run(L"XATTACH " + path + L"\n0,0\n");
    // The layer W of the attached drawing appears in this one as A|W. The new lines must refer to
    // that record, as an id from the other database would be of no use here.
    const XoDbObjectId hostLayer = xodbLayerId(*database(), L"A|W");
    run(L"ZelQuickSlice All \n-5,4 15,4 ");
    EXPECT_EQ(read<XoDbLine>(entitiesOf().back())->layerId(), hostLayer);
    run(L"U ");
    lookFrom({0, -1, 0});
    run(L"ZelCreateHLR All \n0,0,0\n\n");
    const auto line = read(entitiesOf(lastReference()->blockTableRecord()).back());
    EXPECT_EQ(line->layerId(), hostLayer);
}

TEST_F(ModelCommandsTest, HiddenLinesLackWhatOnlyTheViewportFreezes) {
    const XoDbObjectId block = addBlock(L"Desk"), frozen = addLayer(L"Frozen");
    write(addLine({0, 0, 0}, {10, 0, 0}, block))->setLayerId(frozen);
    addLine({0, 5, 0}, {10, 5, 0}, block);
    addReference(block);
    // Leaves model space for the sheet, so that the viewport is added there. MSPACE then works
    // inside it, which makes its own list of frozen layers count. The layer record itself is not
    // frozen.
    run(L"SETVAR TILEMODE 0\n");
    auto viewport = std::make_unique<XoDbViewport>();
    viewport->freezeLayersInViewport({frozen});
    add(std::move(viewport));
    run(L"MSPACE\nZelCreateHLR All \n0,0\n\n");
    EXPECT_EQ(linesOfLastBlock().count, 1);
}

TEST_F(ModelCommandsTest, QuickSliceCutsInAnyViewAndStopsAtTheSecondPoint) {
    // The box covers 0 to 10 in x and y. A cut right through gives a 10 by 10 outline, 40 long. A
    // cut that ends at x = 5 gives 5 + 5 + 10 = 20 in three lines, with no line where it stops. In
    // the last row the origin 100,4 turns -105,0 into -5,4, so it repeats the first cut.
    const struct {
        const wchar_t* typed;
        int count;
        double length;
        const wchar_t* message;
    } cases[] = {
        {L"ZelQuickSlice All \n-5,4 15,4 ", 4, 40, L"4 slice line(s)"},
        {L"ZelQuickSlice All \n-5,4 5,4 ", 3, 20, L"3 slice line(s)"},
        {L"ZelQuickSlice All \n-5,10 15,10 ", 4, 40, L"4 slice line(s)"},
        {L"ZelQuickSlice All \n-5,14 15,14 ", 0, 0, L"0 slice line(s)"},
        {L"ZelQuickSlice All \n5,4 5,4 ", 0, 0, L"must differ"},
        {L"UCS Origin 100,4 ZelQuickSlice All \n-105,0 -85,0 ", 4, 40, L"4 slice line(s)"},
    };
    for (const auto& c : cases) {
        addBox({0, 0, 0}, {10, 10, 10});
        run(c.typed);
        EXPECT_TRUE(said(c.message)) << c.typed;
        const Lines lines = linesAmong(entitiesOf());
        EXPECT_EQ(lines.count, c.count) << c.typed;
        EXPECT_NEAR(lines.length, c.length, 1e-9) << c.typed;
        // The lines of a slice lie in one upright plane along x, so they have no extent in y.
        EXPECT_NEAR(lines.box.size().y, 0, 1e-9) << c.typed;
        eraseAll();
    }
}

TEST_F(ModelCommandsTest, ConvertErasesOnlyConvertedObjects) {
    run(L"ZelPolygonAdd 20,0 30,0 30,10 Close ");
    const XoDbObjectId polygon = entitiesOf().back(), box = addBox({0, 0, 0}, {2, 3, 4});
    write(box)->setLayerId(addLayer(L"Mass"));

    // The answer must be queued before the command opens the dialog. Button 7 ends the command
    // before it asks for objects, while button 6 lets it go on in plan view, where nothing becomes
    // a solid.
    XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"plan view", {.button = 7, .fields = {}});
    run(L"ZelConvertTo3dSolids ");
    EXPECT_FALSE(said(L"Select objects"));
    XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"plan view", {.button = 6, .fields = {}});
    run(L"ZelConvertTo3dSolids All \nYes\n");
    EXPECT_TRUE(said(L"0 solid(s) created.\n2 object(s) gave no solid."));

    // From here the box gives a solid of 2 * 3 * 4 = 24. The flat polygon still gives none and
    // must therefore stay.
    lookFrom({1, 1, 1});
    run(L"ZelConvertTo3dSolids All \nYes\n");
    EXPECT_TRUE(said(L"1 solid(s) created.\n1 object(s) gave no solid."));
    ASSERT_EQ(entitiesOf().size(), 2u);
    EXPECT_EQ(entitiesOf().front(), polygon);
    EXPECT_NEAR(read<XoDb3dSolid>(entitiesOf().back())->body().volume(), 24, 1e-9);
    EXPECT_EQ(read(entitiesOf().back())->layer(), L"Mass");
    run(L"U ");
    // Undo must bring back the erased box under its old id and take the solid away.
    EXPECT_EQ(entitiesOf(), (XoDbObjectIdArray{polygon, box}));
}

TEST_F(ModelCommandsTest, ToucherNotifiesContainedObjectsOnceDespiteCycles) {
    // Counts the notifications for each object, so that a second one for the same object shows up
    // as 2.
    struct Counter : XoDbDatabaseReactor {
        void objectModified(XoDbDatabase*, const XoDbObject* object) override { ++count[object->id()]; }
        std::map<XoDbObjectId, int> count;
    } counter;
    const XoDbObjectId box = addBox({}, {1, 1, 1});
    const XoDbObjectId outer = add(std::make_unique<ZelDbHolder>()), inner = add(std::make_unique<ZelDbHolder>());
    write<ZelDbHolder>(outer)->setHeldIds({inner});
    // Closes the cycle: outer holds inner, and inner holds outer again beside the box. Both the
    // extents and the toucher have to come to an end on it.
    write<ZelDbHolder>(inner)->setHeldIds({box, outer});
    XoDbExtents shown;
    ASSERT_EQ(read(outer)->getGeomExtents(shown), ErrorStatus::Ok);
    EXPECT_NEAR(shown.size().x, 1, 1e-9);

    database()->addReactor(&counter);
    // Outer is passed twice on purpose, and is reached a third time through inner.
    const ZelObjectToucher toucher({outer, outer});
    // Happens while the toucher still exists, so the counts cover its construction alone. The
    // reactor is a local and must not stay registered after the test.
    database()->removeReactor(&counter);
    EXPECT_EQ(counter.count, (std::map<XoDbObjectId, int>{{box, 1}, {outer, 1}, {inner, 1}}));
}

}  // namespace

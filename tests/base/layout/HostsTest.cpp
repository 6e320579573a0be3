/*
 * Checks that layout curves, grids and volumes number their nodes and cells consistently and find
 * them by position. The helpers build hosts from axes or from single lines; the fixture adds
 * entities to the current space and measures a drawing by its total curve length. Tests note a
 * number or a count, then copy, clip, respace or reload the host and compare. Within a test the
 * steps build on each other, so their order matters.
 */
#include "base/data/Append.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/geometry/Constants.h"
#include "base/geometry/Ring.h"
#include "base/layout/LayoutCurve.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "base/units/Units.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/filing/ObjectImage.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

// The start offset is set before the division, so the bays share what it leaves: bays(30, 2, 10)
// yields the positions 10, 20 and 30.
ZelLayoutAxis bays(double extent, int32_t count, double startOffset = 0) {
    ZelLayoutAxis axis(extent);
    axis.setStartOffset(startOffset);
    axis.divideIntoBays(count);
    return axis;
}

// The shape is set before the axes, since it decides how they are taken: for a radial grid the
// second one is an angle.
template <class Grid = ZelDbLayoutGrid2d>
std::unique_ptr<Grid> gridOf(ZelGridShape shape, const ZelLayoutAxes& axes) {
    auto grid = std::make_unique<Grid>();
    grid->setShape(shape);
    EXPECT_EQ(grid->setAxes(axes), ErrorStatus::Ok);
    return grid;
}

std::unique_ptr<ZelDbLayoutGrid3d> volumeOf(const ZelLayoutAxes& axes) {
    auto volume = std::make_unique<ZelDbLayoutGrid3d>();
    EXPECT_EQ(volume->setAxes(axes), ErrorStatus::Ok);
    return volume;
}

// Three lines each way, in a left-handed frame as the conversion of linework makes it.
std::unique_ptr<ZelDbLayoutGrid2d> customGrid(double overhang = 1) {
    auto grid = std::make_unique<ZelDbLayoutGrid2d>();
    grid->setShape(ZelGridShape::Custom);
    // Lines at 0, 4 and 10 give 3 x 3 crossings. A negative overhang shortens them: with -1e-6
    // they end 1e-6 short of the outer lines.
    for (const double at : {0.0, 4.0, 10.0}) {
        grid->addElement(XoGeLineSeg2d(XoGePoint2d(at, -overhang), XoGePoint2d(at, 10 + overhang)));
        grid->addElement(XoGeLineSeg2d(XoGePoint2d(-overhang, at), XoGePoint2d(10 + overhang, at)));
    }
    grid->transformBy(XoGeMatrix3d::mirroring(XoGePoint3d(), XoGeVector3d::kYAxis));
    return grid;
}

// The last axis meets the lower side at about 10 degrees (1000 over 5671) and ends 0.0005 beyond
// it. The crossing is thus about 0.003 away from that end along the side, and still only one node
// may result there.
std::unique_ptr<ZelDbLayoutGrid2d> gridWithAxisEndingAtSmallAngle() {
    auto grid = std::make_unique<ZelDbLayoutGrid2d>();
    grid->setShape(ZelGridShape::Custom);
    for (const auto& [from, to] : {std::pair<XoGePoint2d, XoGePoint2d>{{0, 0}, {8000, 0}},
                                   {{0, 0}, {0, 4000}},
                                   {{8000, 0}, {8000, 4000}},
                                   {{0, 4000}, {8000, 4000}},
                                   {{8000, 1000}, {2328.721, -0.0005}}})
        grid->addElement(XoGeLineSeg2d(from, to));
    return grid;
}

class LayoutHosts : public BaseTest {
protected:
    XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(entity), &id, m_database), ErrorStatus::Ok);
        return id;
    }

    XoDbObjectId addSquare(double from, double to, bool isClosed = true) {
        auto square = ZelGeRing({{from, from}, {to, from}, {to, to}, {from, to}}).makePolyline();
        square->setClosed(isClosed);
        return add(std::move(square));
    }

    // Adding up lengths makes the result independent of the number of pieces in which a line is
    // drawn.
    double drawnLength(XoDbEntity& entity) {
        ZelStreamCurves stream(m_database);
        stream.streamEntity(&entity);
        double length = 0;
        for (const auto& curve : stream.curves())
            length += curve->length();
        return length;
    }
};

// The copy lists the numbers and their places, and the original must find the same numbers there,
// so numbering has to survive cloning. The counts follow from the axes: the radial grid has 3
// radii by 8 angles, hence 24 nodes and 2 x 7 cells.
TEST_F(LayoutHosts, EveryNodeAndCellIsFoundAtItsOwnPlace) {
    struct {
        const char* name;
        std::unique_ptr<ZelDbCellHost> host;
        int nodes, cells;
    } cases[] = {
        {"rectangular", gridOf(ZelGridShape::Rectangular, {bays(30, 3), bays(8, 2)}), 12, 6},
        {"column grid", gridOf<ZelDbColumnGrid>(ZelGridShape::Rectangular, {bays(30, 1), bays(8, 1)}), 4, 1},
        {"radial", gridOf(ZelGridShape::Radial, {bays(30, 2, 10), bays(1.75 * ZelGe::halfTurn, 7)}), 24, 14},
        {"custom", customGrid(), 9, 4},
        {"custom, with ends that a file has rounded", customGrid(-1e-6), 9, 4},
        {"custom, with an axis that ends at a small angle", gridWithAxisEndingAtSmallAngle(), 6, 2},
        {"volume", volumeOf({bays(30, 3), bays(8, 2), bays(5, 4)}), 60, 24},
    };
    for (const auto& c : cases) {
        // The rotation acts first, then the shift. Near 1e7 neighbouring doubles are about 2e-9
        // apart, so places come back slightly rounded.
        c.host->transformBy(XoGeMatrix3d::translation({1e7, -1e7, 5}) * XoGeMatrix3d::rotation(0.7, {1, 2, 3}));
        const std::unique_ptr<ZelDbCellHost> copy(xoCast<ZelDbCellHost>(c.host->clone()));
        XoArray<int32_t> nodes, cells;
        copy->nodes(nodes);
        copy->cells(cells);
        EXPECT_EQ(nodes.length(), c.nodes) << c.name;
        EXPECT_EQ(cells.length(), c.cells) << c.name;
        XoGePoint3d point;
        for (const int32_t node : nodes) {
            copy->nodePoint(node, point);
            EXPECT_EQ(c.host->nodeAt(point + XoGeVector3d(0.01, 0, 0)), node) << c.name;
        }
        for (const int32_t cell : cells) {
            XoGeMatrix3d frame;
            XoGeVector3d size;
            copy->cellFrame(cell, frame, size);
            EXPECT_EQ(c.host->cellAt(frame * XoGePoint3d()), cell) << c.name;
            // The origin of a cell's frame lies away from the corners, or a node would be found
            // there.
            EXPECT_EQ(c.host->nodeAt(frame * XoGePoint3d()), ZelDbNodeHost::kNone) << c.name;
            // A determinant of 1 means a right-handed frame without scaling, even for the mirrored
            // custom grids.
            EXPECT_NEAR(frame.det(), 1, 1e-9) << c.name;
        }
        EXPECT_EQ(c.host->cellAt({}), ZelDbNodeHost::kNone) << c.name;
        // Numbers run from 1 to the count, so 0 and count + 1 are the nearest invalid ones.
        EXPECT_EQ(c.host->nodePoint(0, point), ErrorStatus::KeyNotFound) << c.name;
        EXPECT_EQ(c.host->nodePoint(c.nodes + 1, point), ErrorStatus::KeyNotFound) << c.name;
    }
}

// Further nodes would shift the numbers by which anchored objects know theirs.
TEST_F(LayoutHosts, OlderCustomGridsFindNodesAtRoundedEndsOnceTheirLinesChange) {
    // An image of the present version is turned into a former one by swapping its beginning and
    // cutting its end, then read back into the same grid.
    constexpr auto kFile = XoDbDwgFiler::kFileFiler;
    const auto grid = customGrid(-1e-6);
    XoDbObjectImage image = *xodbImageOf(*grid, kFile), begins[2];  // of the present and the former version
    for (const int16_t age : {0, 1}) {
        XoDbImageWriter writer(begins[age], kFile);
        ZelClassVersion::write(&writer, static_cast<int16_t>(3 - age));
        writer.writeInt32(static_cast<int32_t>(ZelGridShape::Custom));
    }
    image.bytes.replace(image.bytes.find(begins[0].bytes), begins[0].bytes.size(), begins[1].bytes);
    image.bytes.pop_back();  // The former version lacks the last value.
    ASSERT_EQ(xodbReadImage(*grid, image, kFile), ErrorStatus::Ok);
    XoArray<int32_t> before, after, cells;
    // This tolerance is wider than the gap of 1e-6, yet the older rule must hold: only the
    // crossing at (4, 4) lies within both of its lines, so one node and no cell are expected.
    XoGeContext::gTol.equalPoint = 2.54e-6;  // as in a drawing in millimetres
    grid->nodes(before);
    grid->cells(cells);
    Zel::resetGlobalTolerancesBasedOnDatabaseUnits();
    EXPECT_EQ(before.length(), 1);
    EXPECT_EQ(cells.length(), 0);
    // The new line meets none of the others and adds no node itself, but the change makes the grid
    // find all nine crossings.
    grid->addElement(XoGeLineSeg2d(XoGePoint2d(50, 0), XoGePoint2d(60, 0)));
    grid->nodes(after);
    EXPECT_EQ(after.length(), 9);
}

TEST_F(LayoutHosts, LargeVolumeFindsNodesWithoutListingThem) {
    // 501 positions each way make 125,751,501 nodes, too many to list, while a lookup by place or
    // number still has to work.
    const auto volume = volumeOf({bays(500, 500), bays(500, 500), bays(500, 500)});
    XoGePoint3d point;
    volume->nodePoint(volume->nodeAt({17, 499, 250.05}), point);
    EXPECT_TRUE(point.isEqualTo({17, 499, 250}));
    XoArray<int32_t> numbers;
    EXPECT_EQ(volume->nodes(numbers), ErrorStatus::OutOfRange);
    // 9001 cubed is about 7.3e11, more than an int32_t can number. The refusal must leave the
    // former axes in place.
    EXPECT_EQ(volume->setAxes({bays(1, 9000), bays(1, 9000), bays(1, 9000)}), ErrorStatus::OutOfRange);
    EXPECT_EQ(volume->axis(kZelAxisX).bayCount(), 500);
}

TEST_F(LayoutHosts, ClippingHidesLinesAndNodesButKeepsNumbers) {
    const auto grid = gridOf(ZelGridShape::Rectangular, {bays(40, 4), bays(40, 4)});
    const int32_t corner = grid->nodeAt({40, 40, 0});
    EXPECT_EQ(grid->setClipBoundary(addSquare(5, 35, false)), ErrorStatus::InvalidInput);
    EXPECT_NEAR(drawnLength(*grid), 400, 1e-9);

    const XoDbObjectId hole = addSquare(15, 25);
    grid->setClipBoundary(addSquare(5, 35));
    grid->addClipHole(hole);
    // Each way, the lines at 10, 20 and 30 are visible over a length of 30, and the hole takes 10
    // out of the two lines at 20: 180 - 20 = 160.
    EXPECT_NEAR(drawnLength(*grid), 6 * 30 - 2 * 10, 1e-9);
    XoArray<int32_t> nodes;
    grid->nodes(nodes);
    EXPECT_EQ(nodes.length(), 8);
    EXPECT_EQ(grid->nodeAt({20, 20, 0}), ZelDbNodeHost::kNone);
    XoGePoint3d point;
    grid->nodePoint(corner, point);
    EXPECT_TRUE(point.isEqualTo({40, 40, 0}));

    // Erasing the hole's polyline is enough to bring the lines back, without a call to the grid.
    XoDbOpened<XoDbEntity>(hole, XoDb::OpenMode::ForWrite)->erase();
    EXPECT_NEAR(drawnLength(*grid), 6 * 30, 1e-9);
}

TEST_F(LayoutHosts, ChangeOfUnitsDoesNotScaleAngles) {
    const auto grid = gridOf(ZelGridShape::Radial, {bays(10, 1), bays(ZelGe::fullTurn, 4)});
    grid->transformWithSizes(XoGeMatrix3d::scaling(3));
    // The radius grows from 10 to 30 while the full turn stays. Four spokes are drawn, not five,
    // as the last angle coincides with the first.
    EXPECT_NEAR(drawnLength(*grid), 4 * 30 + 30 * ZelGe::fullTurn, 1e-9);
}

TEST_F(LayoutHosts, CurveNodesKeepTheirNumbersThroughRemovalsAndModes) {
    ZelDbLayoutCurve curve;
    ASSERT_EQ(curve.setBaseCurve(add(std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(0, 40, 0)))),
              ErrorStatus::Ok);
    for (const double distance : {30, 10, 20})
        curve.addNode(distance);
    EXPECT_EQ(curve.addNode(41), ErrorStatus::OutOfRange);
    const int32_t first = curve.nodeAt({0, 30, 0}), third = curve.nodeAt({0.5, 20, 0});
    curve.removeNode(1);
    EXPECT_EQ(curve.nodeAt({0, 20, 0}), third);
    EXPECT_EQ(curve.nodeAt({0, 10, 0}), ZelDbNodeHost::kNone);

    // Even spacing follows the order along the curve, not that of adding: the node at 20 goes to
    // the start and the one at 30 to the end.
    curve.setLayoutMode(ZelLayoutMode::SpaceEvenly);
    EXPECT_EQ(curve.nodeAt({0, 0, 0}), third);
    EXPECT_EQ(curve.nodeAt({0, 40, 0}), first);
    curve.addNode(5);
    EXPECT_EQ(curve.nodeAt({0, 0, 0}), third);
    EXPECT_EQ(curve.nodeAt({0, 40, 0}), first) << "the new node is between them";
    // Offsets of 25 at both ends exceed the length of 40 and leave no room for nodes. They are not
    // lost, though: with an end offset of 5 they return.
    curve.setStartOffset(25);
    curve.setEndOffset(25);
    EXPECT_EQ(curve.nodeCount(), 0);
    curve.setEndOffset(5);
    // Manual mode takes over the places of the even spacing, so the last node stays at 40 - 5 =
    // 35.
    curve.setLayoutMode(ZelLayoutMode::Manual);
    EXPECT_EQ(curve.nodeAt({0, 35, 0}), first);
}

TEST_F(LayoutHosts, DrawingOfAnEarlierReleaseGetsTheGridRepresentation) {
    ZelDisplayManager& manager = *zelBaseSession()->displayManager(m_database);
    manager.currentConfiguration();
    const XoDbObjectId representation = manager.representations().idOf(L"LayoutGrid2d");
    const XoDbObjectId plan = manager.sets().idOf(L"Plan");
    // The representation leaves the set before it is erased, so that the set does not keep the id
    // of an erased object.
    XoDbOpened<ZelDbDispRepSet>(plan, XoDb::OpenMode::ForWrite)->remove(representation);
    XoDbOpened<ZelDbDispRep>(representation, XoDb::OpenMode::ForWrite)->erase();
    ZelDbLayoutGrid2d grid;
    EXPECT_EQ(drawnLength(grid), 0);

    ZelDisplayManager(m_database).addMissingRepresentations();  // a new manager, as when the drawing is opened
    EXPECT_NEAR(drawnLength(grid), 4, 1e-9);
}

}  // namespace

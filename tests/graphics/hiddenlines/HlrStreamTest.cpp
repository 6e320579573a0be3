/*
 * Draws simple bodies and lines into hidden-line streams and checks the lengths, positions and
 * attributes of what comes out. A stream is used in a fixed order: camera or section and settings,
 * initRenderer, drawing, getResults, and then reading the curves and points. Most cases look along
 * +y at a cube with sides of 10, so the expected lengths can be added up by hand from its front
 * view.
 */
#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/display/CollectingStreams.h"
#include "base/geometry/Extrusion.h"
#include "graphics/hiddenlines/Stream2dSection.h"
#include "host/db/entities/Hatch.h"
#include "siblings/modeler/SolidModeler.h"
#include "tests/graphics/DrawingTest.h"
#include "tests/support/Boxes.h"
#include "tests/support/ProfileText.h"
#include "util/dialogs/GraphicsDialogs.h"

namespace {

using Draw = std::function<void(ZelStreamPelkoHlr&)>;
const XoDbExtents kCube{{0, 0, 0}, {10, 10, 10}};

class HlrStreamTest : public DrawingTest {
protected:
    // Lengths are measured in the view plane. An edge that runs along the line of sight adds
    // nothing, so a cube seen from the front comes to 40.
    static double lengthOf(const ZelStreamPelkoHlr& stream, bool isHidden) {
        double sum = 0;
        for (int i = 0; i < stream.curveCount(); ++i)
            if (const ZelHlrCurve* curve = stream.curveAt(i); curve->isHidden == isHidden)
                sum += (curve->end - curve->start).convert2d().length();
        return sum;
    }
    // The line is 20 long and the cube covers its middle from x = 0 to 10, which leaves 5 visible
    // on either side and 10 hidden.
    static void drawLineBehindCube(ZelStreamPelkoHlr& stream, int color) {
        stream.drawBody(boxBody(kCube));
        stream.pushColor(color);
        stream.drawLineSegment({-5, 20, 5}, {15, 20, 5});
        stream.popColor();
    }
};

TEST_F(HlrStreamTest, KeepsHiddenLinesAndCleansUpAccordingToItsSettings) {
    const Draw nothing = [](ZelStreamPelkoHlr&) {};
    const Draw redLineBehind = [](ZelStreamPelkoHlr& stream) { drawLineBehindCube(stream, 1); };
    // The cubes touch at x = 10, so the edge there, 10 long, is drawn twice: 80 in all, or 70 once
    // clean-up drops the duplicate. With marker 50000 both stay.
    const auto twoCubes = [](int64_t marker) -> Draw {
        return [marker](ZelStreamPelkoHlr& stream) {
            stream.pushMarker(marker);
            stream.drawBody(boxBody(kCube));
            stream.drawBody(boxBody({{10, 0, 0}, {20, 10, 10}}));
        };
    };
    // Two half circles make a cylinder 10 wide and 10 high. Its two silhouettes and the edges of
    // its top and bottom, seen from the side, add up to 40; edges between facets would add more.
    const Draw column = [](ZelStreamPelkoHlr& stream) {
        stream.drawBody(Ostrel::Body(Zel::extrude(profileOf("0,5,1 10,5,1"), 10)));
    };
    const Draw wedgeThroughCube = [](ZelStreamPelkoHlr& stream) {
        // The upright rectangle passes through the front face, y = 0, at x = 5 between z = 2 and
        // 6. That intersection adds 4 to the 40 of the cube, and the polygon's own edges are
        // switched off so that they add nothing.
        const XoGePoint3d corners[] = {{2, -3, 2}, {8, 3, 2}, {8, 3, 6}, {2, -3, 6}};
        const uint8_t noEdges[4] = {};
        stream.drawBody(boxBody(kCube));
        stream.drawPolygon(corners, noEdges, 4);
    };
    const Draw convertedSolid = [](ZelStreamPelkoHlr& stream) {
        ZelSolidBody solid(boxBody(kCube));
        solid.convert();
        stream.drawSolid(solid);
    };
    const Draw cleanUp = [](ZelStreamPelkoHlr& stream) { stream.setCleanup(true); };
    // With showHidden the visible length is 90, not 50, because the cube's back edges fall exactly
    // on its outline and count as another 40 visible.
    const struct {
        const char* name;
        Draw setUp, draw;
        double visible, hidden;
    } cases[] = {
        {"hidden lines are dropped", nothing, redLineBehind, 50, 0},
        {"a kept colour", [](ZelStreamPelkoHlr& s) { s.keepHiddenColors = {XoCmColor::ofIndex(1)}; }, redLineBehind, 50,
         10},
        {"another kept colour", [](ZelStreamPelkoHlr& s) { s.keepHiddenColors = {XoCmColor::ofIndex(2)}; },
         redLineBehind, 50, 0},
        {"all hidden lines, with the back edges", [](ZelStreamPelkoHlr& s) { s.showHidden = true; }, redLineBehind, 90,
         10},
        {"no clean-up by default", nothing, twoCubes(1), 80, 0},
        {"clean-up", cleanUp, twoCubes(1), 70, 0},
        {"section lines are not cleaned up", cleanUp, twoCubes(50000), 80, 0},
        {"a column has silhouettes and no facet edges", nothing, column, 40, 0},
        {"faces intersect", nothing, wedgeThroughCube, 44, 0},
        {"intersections switched off", [](ZelStreamPelkoHlr& s) { s.faceIntersections = false; }, wedgeThroughCube, 40,
         0},
        {"a converted solid", cleanUp, convertedSolid, 40, 0},
    };
    for (const auto& c : cases) {
        ZelStream2dSection stream(database());
        // The box takes in whatever the cases draw, from the line's end at x = -5 to the second
        // cube's at x = 20 and the polygon's corner at y = -3.
        XoDbExtents extents({-5, -3, 0}, {20, 20, 10});
        stream.setSection({0, -1, 0}, {}, {0, 0, 1}, 1e5, 1e5, false, extents);
        c.setUp(stream);
        stream.initRenderer();
        c.draw(stream);
        ASSERT_TRUE(stream.getResults()) << c.name;
        EXPECT_NEAR(lengthOf(stream, false), c.visible, 1e-9) << c.name;
        EXPECT_NEAR(lengthOf(stream, true), c.hidden, 1e-9) << c.name;
    }
}

TEST_F(HlrStreamTest, SectionResultsAreInTheCamerasFrameWithTheirTraits) {
    ZelStream2dSection stream(database());
    XoDbExtents extents({100, 0, 0}, {100, 8, 4});
    stream.setSection({90, 0, 1}, {91, 0, 1}, {0, 0, 1}, 1e5, 1e5, false, extents);
    // setSection rewrites the extents in the camera's frame. Looking along +x with z up, x there
    // is -y, y is z less the camera's height of 1, and z is the distance from the camera: y = 8, z
    // = 0 and x = 100 give -8, -1 and 10.
    EXPECT_TRUE(extents.minPoint().isEqualTo({-8, -1, 10}));
    stream.initRenderer();
    stream.pushColor(3);
    stream.pushMarker(7);
    stream.drawLineSegment({100, 0, 0}, {100, 8, 4});
    const XoGePoint3d dot(100, 2, 2);
    // A polyline of one point comes out as a point and not as a curve.
    stream.drawPolyline(&dot, 1);
    ASSERT_TRUE(stream.getResults());

    ASSERT_EQ(stream.curveCount(), 1);
    // The finished curve starts at the end drawn last, (100, 8, 4), whereas the raw segment keeps
    // its direction.
    EXPECT_TRUE(stream.curveAt(0)->start.isEqualTo({-8, 3, 10}));
    ASSERT_EQ(stream.rawSegments().size(), 1u);
    EXPECT_TRUE(stream.rawSegments()[0].start.isEqualTo({0, -1, 10})) << "still in the direction in which it was drawn";
    ASSERT_EQ(stream.pointCount(), 1);
    EXPECT_TRUE(stream.pointAt(0)->place.isEqualTo({-2, 1, 10}));
    ZelHlrAttributes attributes;
    ASSERT_EQ(stream.attributesOfTag(stream.curveAt(0)->tag, attributes), ErrorStatus::Ok);
    EXPECT_EQ(attributes.color.colorIndex(), 3);
    EXPECT_EQ(attributes.marker, 7);
    // The line and the dot share colour and marker, and no second tag exists.
    EXPECT_EQ(stream.attributesOfTag(2, attributes), ErrorStatus::InvalidInput);
}

TEST_F(HlrStreamTest, AnyStoredPrecisionGivesTheTrueSize) {
    const XoGsViewState view = XoGsViewState::current();
    const XoGePoint2d screen = XoGsViewState::screenSize();
    // Zero, a negative number and the largest integer stand for settings that cannot be used as
    // they are, yet the size must not change by more than 1e-9.
    for (const int32_t precision : {0, -3, 1, std::numeric_limits<int32_t>::max()}) {
        zelBaseAppSettings()->setInt(L"Preferences", L"HLRPrecision", precision);
        ZelStreamExtents output(database());
        ZelStreamPelkoHlr stream(database(), &output);
        // The width follows from the view's height and the proportions of the screen.
        stream.setCamera({0, -1, 0}, {}, {0, 0, 1}, view.height * screen.x / screen.y, view.height, false);
        stream.initRenderer();
        stream.drawBody(boxBody(kCube));
        ASSERT_TRUE(stream.getResults());
        EXPECT_TRUE(output.extents().maxPoint().isEqualTo({5, 5, 0}, {1e-9, 1e-9})) << precision;
    }
}

TEST_F(HlrStreamTest, CancellingInTheMeterLeavesNoResults) {
    struct Meter : ZelUiProgressWindow {
        void setTitle(const wchar_t*) override {}
        void setMessage(const wchar_t*) override {}
        void setPosition(int position, int) override { positions.push_back(position); }
        void setRange(int) override {}
        // Cancels as soon as three positions have been reported. Had the stream gone on, positions
        // would hold more than the three expected below.
        int cancelRequested() override { return positions.size() == 3; }
        // Keeping the argument lets the test see that the stream closed the meter as cancelled.
        void finish(bool afterCancel) override { isFinishedByCancel = afterCancel; }
        bool wasCancelled() override { return isFinishedByCancel; }
        void close() override {}
        void begin(int) override {}

        std::vector<int> positions;
        bool isFinishedByCancel = false;
    } meter;
    ZelStreamPelkoHlr stream(database());
    stream.initRenderer();
    stream.drawBody(boxBody(kCube));
    EXPECT_FALSE(stream.getResults(&meter));
    EXPECT_EQ(meter.positions, (std::vector{200, 225, 250}));
    EXPECT_TRUE(meter.wasCancelled());
    EXPECT_EQ(stream.curveCount(), 0);
}

TEST_F(HlrStreamTest, TwoEqualPointsAreADotOnlyInAHatch) {
    XoDbHatch hatch;
    XoDbLine line;
    // The list's type is spelled out because pointers to a hatch and to a line have no common type
    // to deduce.
    for (XoDbEntity* entity : std::initializer_list<XoDbEntity*>{&hatch, &line}) {
        const XoGePoint3d dot[] = {{1, 2, 0}, {1, 2, 0}};
        ZelStreamPelkoHlr stream(database());
        stream.initRenderer();
        stream.pushEntity(entity);
        stream.drawPolyline(dot, 2);
        // For the line nothing is left to show, and getResults then returns false.
        EXPECT_EQ(stream.getResults(), entity == &hatch);
        EXPECT_EQ(stream.pointCount(), entity == &hatch ? 1 : 0);
    }
}

}  // namespace

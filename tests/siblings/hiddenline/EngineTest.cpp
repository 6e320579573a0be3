/*
 * Checks which parts of lines and which points HiddenLineEngine treats as covered by polygons, and
 * how HiddenLineCamera carries world geometry into the picture. Each test adds its input to an
 * engine, calls run and only then reads the results; x and y are picture coordinates, and a
 * smaller z is nearer to the viewer. The early tests expect lengths worked out by hand. BoxScene
 * instead feeds projected random boxes to the engine, whose answers are compared with ray tests
 * among the unprojected boxes, using tags to lead each output piece back to its edge.
 */
#include <gtest/gtest.h>

#include "base/display/BodyDrawer.h"
#include "siblings/hiddenline/HiddenLineCamera.h"
#include "siblings/hiddenline/HiddenLineEngine.h"
#include "tests/support/Boxes.h"

namespace {

using Points = std::vector<XoGePoint3d>;
using Segment = HiddenLineEngine::Segment;

// With left < right and bottom < top the corners run counterclockwise when y points up.
Points rectangle(double left, double bottom, double right, double top, double depth) {
    return {{left, bottom, depth}, {right, bottom, depth}, {right, top, depth}, {left, top, depth}};
}

// Measures in the picture, ignoring depth, and sums over pieces, so the result doesn't depend on
// how many pieces the engine cuts a line into.
double lengthOf(const std::vector<Segment>& segments, bool isHidden) {
    double sum = 0;
    for (const Segment& segment : segments)
        sum += segment.isHidden == isHidden ? segment.start.convert2d().distanceTo(segment.end.convert2d()) : 0;
    return sum;
}

TEST(HiddenLineEngine, HidesWhereBothSidesAreCoveredByNearerPolygons) {
    // A line along a border has cover on one side only and stays visible. In "behind the seam of
    // two" the upper polygon covers x 2 to 6 and the lower one 4 to 9, so only 4 to 6 has cover on
    // both sides: 10 - 2 = 8. The piercing polygon has depth x + 2, which is nearer than 5 up to x
    // = 3, leaving 7 visible.
    const struct {
        const char* name;
        std::vector<Points> polygons;
        double visible;  // The visible length of the line from (0, 0) to (10, 0) at depth 5.
    } cases[] = {
        {"behind a polygon", {rectangle(2, -1, 6, 1, 0)}, 6},
        {"in front of it", {rectangle(2, -1, 6, 1, 9)}, 10},
        {"in its plane", {rectangle(2, -1, 6, 1, 5)}, 10},
        {"behind its border", {rectangle(2, 0, 6, 1, 0)}, 10},
        {"behind the seam of two", {rectangle(2, 0, 6, 1, 0), rectangle(4, -1, 9, 0, 1)}, 8},
        {"across the seam of two", {rectangle(-2, -1, 6, 1, 0), rectangle(6, -1, 12, 1, 0)}, 0},
        {"behind a diagonal", {{{0, 0, 0}, {10, 0, 0}, {5, 5, 0}}, {{0, 0, 0}, {5, -5, 0}, {10, 0, 0}}}, 0},
        {"piercing it", {{{-5, -1, -3}, {15, -1, 17}, {15, 1, 17}, {-5, 1, -3}}}, 7},
        {"behind a polygon that is seen edge on", {{{2, 0, 0}, {6, 0, 0}, {6, 0, 3}}}, 10},
    };
    for (const auto& c : cases) {
        HiddenLineEngine engine;
        for (const Points& polygon : c.polygons)
            engine.addPolygon(polygon);
        engine.addSegment({0, 0, 5}, {10, 0, 5}, 1);
        engine.run({.hidden = true});
        EXPECT_NEAR(lengthOf(engine.segments(), false), c.visible, 1e-12) << c.name;
        // Both lengths together must make 10, which catches pieces that are lost or reported
        // twice.
        EXPECT_NEAR(lengthOf(engine.segments(), true), 10 - c.visible, 1e-12) << c.name;
    }
}

TEST(HiddenLineEngine, HidesBehindThinWallsWhateverElseIsInTheScene) {
    const XoGeVector3d survey(500000, 5000000, 0);  // in metres
    HiddenLineEngine engine;
    for (int wall = 0; wall < 10; ++wall) {
        Points face = rectangle(wall * 5, 0, wall * 5 + 5, 3, 10);
        for (XoGePoint3d& corner : face)
            corner += survey;
        engine.addPolygon(face);
    }
    // The ground makes the scene 11,000,000 wide, while the line below is just 0.1 behind the
    // walls. A depth tolerance that grew with the scene could take the line to be in the plane of
    // the walls and show it.
    engine.addPolygon(rectangle(-1e6, -1e6, 1e7, 1e7, 1000));  // the ground, far below
    // Runs from x = 2 to 48 behind all ten walls, across their nine seams, so its whole length of
    // 46 must be hidden.
    engine.addSegment(XoGePoint3d(2, 1, 10.1) + survey, XoGePoint3d(48, 1, 10.1) + survey, 1);
    engine.addSegment({0, 0, 0}, {1, 0, 0}, 2);  // forgotten at the origin
    engine.run({.hidden = true});
    EXPECT_NEAR(lengthOf(engine.segments(), true), 46, 1e-6);
    EXPECT_NEAR(lengthOf(engine.segments(), false), 1, 1e-6);
}

TEST(HiddenLineEngine, HidesPointsBehindSeamsButNotOnSilhouettes) {
    HiddenLineEngine engine;
    engine.addPolygon(rectangle(0, 0, 5, 5, 0));
    engine.addPolygon(rectangle(5, 0, 10, 5, 0));
    // In order: behind the inside of a polygon, behind the shared seam at x = 5, behind the outer
    // border at x = 10, in the polygon's plane, and beside both polygons. The first two are
    // hidden.
    const Points points = {{2, 2, 1}, {5, 2, 1}, {10, 2, 1}, {2, 2, 0}, {20, 2, 1}};
    for (uint32_t i = 0; i < points.size(); ++i)
        engine.addPoint(points[i], i);
    engine.run({});
    std::vector<uint32_t> visible;
    for (const auto& point : engine.points())
        visible.push_back(point.tag);
    // Compares the order too, so visible points must come out in the order they were added.
    EXPECT_EQ(visible, (std::vector<uint32_t>{2, 3, 4}));
}

TEST(HiddenLineEngine, DrawsWherePolygonsPassThroughEachOtherButNotWhereTheyTouch) {
    const auto intersectionLength = [](double nearEnd) {
        HiddenLineEngine engine;
        engine.addPolygon(rectangle(0, 0, 10, 10, 5));
        // Depth rises from nearEnd at x = 2 to 9 at x = 8. With nearEnd 1 it reaches 5 at x = 5,
        // and the crossing runs from y = 3 to the first polygon's edge at y = 10, so its length is
        // 7. With nearEnd 5 the polygons meet only along the border at x = 2, which must draw
        // nothing.
        engine.addPolygon(Points{{2, 3, nearEnd}, {8, 3, 9}, {8, 14, 9}, {2, 14, nearEnd}});
        engine.run({.intersections = true});
        // No segments were added, so whatever comes out is an intersection and has no input tag to
        // carry.
        for (const Segment& segment : engine.segments())
            EXPECT_EQ(segment.tag, HiddenLineEngine::kNoTag);
        return lengthOf(engine.segments(), false);
    };
    EXPECT_NEAR(intersectionLength(1), 7, 1e-9);
    EXPECT_EQ(intersectionLength(5), 0);
}

TEST(HiddenLineEngine, SeesThroughTheHolesOfALargePolygon) {
    XoGePolyhedron facade;
    facade.vertices = rectangle(0, 0, 100, 30, 0);
    facade.faces.push_back({{{0, 1, 2, 3}}});
    for (int window = 0; window < 20; ++window) {
        // Integer division and remainder lay the windows out in two rows of ten, each 4 wide and 5
        // high, repeating every 10 units.
        const Points hole =
            rectangle(2 + window % 10 * 10, 5 + window / 10 * 10, 6 + window % 10 * 10, 10 + window / 10 * 10, 0);
        const auto first = static_cast<int32_t>(facade.vertices.size());
        facade.vertices.insert(facade.vertices.end(), hole.begin(), hole.end());
        // The hole's corners are listed backwards, so it winds against the outer loop.
        facade.faces[0].loops.push_back({first + 3, first + 2, first + 1, first});
    }
    // The first line shows 5 beyond each end and 4 in each of ten windows, 50 in all. The second
    // follows the lower borders of three windows, with cover on one side only: 3 * 4 = 12. The
    // third crosses 3 of one window and 5 of the one above. The last stays between two columns of
    // windows.
    const struct {
        XoGePoint3d start, end;
        double visible;
    } cases[] = {{{-5, 7, 1}, {105, 7, 1}, 50},
                 {{2, 5, 1}, {26, 5, 1}, 12},
                 {{14, 7, 1}, {14, 28, 1}, 8},
                 {{7, 1, 1}, {9, 29, 1}, 0}};
    for (const auto& c : cases) {
        HiddenLineEngine engine;
        engine.addPolygon(Zel::bridgedOutline(facade, 0));
        engine.addSegment(c.start, c.end, 1);
        engine.run({});
        EXPECT_NEAR(lengthOf(engine.segments(), false), c.visible, 1e-9);
    }
}

// Random boxes on a grid, seen from one direction. Each edge is tagged with its place in `edges`.
struct BoxScene {
    std::vector<XoDbExtents> boxes;
    std::vector<std::pair<XoGePoint3d, XoGePoint3d>> edges;  // before placing
    // Runs parallel to `edges`; a segment's tag indexes both.
    std::vector<HiddenLineCamera::Segment> seenEdges;
    HiddenLineEngine engine;

    // The same seed gives the same boxes whether or not faces are split, so two scenes can be
    // compared.
    BoxScene(uint32_t seed, const HiddenLineCamera& camera, const XoGeMatrix3d& placement, bool splitsFaces) {
        std::mt19937 random(seed);
        for (int i = 0; i < 14; ++i) {
            boxes.push_back(randomGridBox(random, 5, 2));
            const XoGePolyhedron shape = boxBody(boxes.back()).polyhedron();
            for (const auto& face : shape.faces) {
                Points corners = shape.loopPoints(face.loops[0]);
                for (XoGePoint3d& corner : corners)
                    corner.transformBy(placement);
                if (splitsFaces) {
                    // Cuts a four-cornered face along the diagonal from corner 0 to 2. This
                    // triangle takes corners 0, 2 and 3, and must be built before pop_back leaves
                    // 0, 1 and 2 for the other.
                    engine.addPolygon(camera.project(Points{corners[0], corners[2], corners[3]}));
                    corners.pop_back();
                }
                engine.addPolygon(camera.project(corners));
            }
            for (const auto& edge : shape.edges()) {
                edges.emplace_back(shape.vertices[edge.from], shape.vertices[edge.to]);
                // Dereferencing the result requires every edge to lie at least partly in front of
                // the eye.
                seenEdges.push_back(*camera.project(placement * edges.back().first, placement * edges.back().second));
                engine.addSegment(seenEdges.back().start, seenEdges.back().end,
                                  static_cast<uint32_t>(edges.size() - 1));
            }
        }
        const double resolution = camera.resolutionAt(placement * XoGePoint3d());
        engine.run({.hidden = true, .resolution = {resolution, resolution}});
    }

    // Returns whether a ray from the point meets a box farther away than a small distance.
    bool isBlocked(const XoGePoint3d& point, const XoGeVector3d& toEye) const {
        return std::any_of(boxes.begin(), boxes.end(), [&](const XoDbExtents& box) {
            // Starting at 1e-2 keeps the faces that the point itself lies on from blocking it.
            double enter = 1e-2, leave = 1e9;
            for (const auto& [place, step] :
                 {std::pair(&XoGePoint3d::x, toEye.x), {&XoGePoint3d::y, toEye.y}, {&XoGePoint3d::z, toEye.z}}) {
                // Distances along the ray to the box's two planes across this axis; min and max
                // below sort them for either direction. A zero step gives infinities, which leave
                // the range alone if the point is between the planes and empty it if it is
                // outside.
                const double first = (box.minPoint().*place - point.*place) / step,
                             second = (box.maxPoint().*place - point.*place) / step;
                enter = std::max(enter, std::min(first, second)), leave = std::min(leave, std::max(first, second));
            }
            return enter < leave;
        });
    }
};

TEST(HiddenLineEngine, AgreesWithRayTestsOnTouchingBoxesHoweverTheirFacesAreSplit) {
    const struct {
        XoGeVector3d toEye;
        bool isPerspective;
    } views[] = {{{0, -1, 0}, false}, {{1, 1, 0}, false}, {{1, 1, 1}, false}, {{3, 2, 1}, false}, {{9, -14, 11}, true}};
    uint32_t seed = 0;
    for (const Placement& place : placements())
        for (const auto& view : views) {
            // Advances the seed before the scenes are built, so the trace names the seed they use.
            SCOPED_TRACE(std::string(place.name) + ", scene " + std::to_string(++seed));
            // Eye and view direction are kept in the boxes' own space, where the ray test works;
            // only the camera gets placed copies.
            const XoGePoint3d eye = XoGePoint3d() + view.toEye;
            const HiddenLineCamera camera(place.matrix * eye, place.matrix * XoGePoint3d(),
                                          place.matrix * XoGeVector3d::kZAxis, view.isPerspective);
            const BoxScene scene(seed, camera, place.matrix, false), split(seed, camera, place.matrix, true);
            EXPECT_NEAR(lengthOf(scene.engine.segments(), false), lengthOf(split.engine.segments(), false), 1e-4);

            int wrong = 0, hidden = 0;
            for (const Segment& piece : scene.engine.segments()) {
                const HiddenLineCamera::Segment& whole = scene.seenEdges[piece.tag];
                const double length = whole.start.convert2d().distanceTo(whole.end.convert2d());
                // Skips pieces too short to judge. This also drops edges seen end on, whose length
                // near zero would spoil the division below.
                if (piece.start.convert2d().distanceTo(piece.end.convert2d()) < 1e-2)
                    continue;
                for (const double share : {0.113, 0.537, 0.891}) {
                    const XoGePoint2d seen = (piece.start + (piece.end - piece.start) * share).convert2d();
                    // The share is measured in the picture, and the camera turns it into a world
                    // point, since perspective doesn't keep proportions along an edge. The inverse
                    // then undoes the placement.
                    const XoGePoint3d point =
                        place.matrix.inverse() *
                        camera.worldPointAt(whole, seen.distanceTo(whole.start.convert2d()) / length);
                    const XoGeVector3d toEye = (view.isPerspective ? eye - point : view.toEye).normal();
                    // Square to both the edge and the line of sight, so the two rays pass just to
                    // either side of the edge as seen.
                    const XoGeVector3d aside =
                        (scene.edges[piece.tag].second - scene.edges[piece.tag].first).crossProduct(toEye).normal() *
                        1e-5;
                    // An edge counts as hidden only if both rays are blocked, the same rule the
                    // engine follows; a silhouette has one free side.
                    wrong += piece.isHidden !=
                             (scene.isBlocked(point + aside, toEye) && scene.isBlocked(point - aside, toEye));
                    hidden += piece.isHidden;
                }
            }
            EXPECT_EQ(wrong, 0);
            // Keeps the comparison from passing on a scene where hardly anything is hidden.
            EXPECT_GT(hidden, 20);
        }
}

TEST(HiddenLineCamera, ClipsPointsBehindPerspectiveEye) {
    const HiddenLineCamera camera({0, -10, 0}, {}, {0, 0, 1}, true);
    // Both ends have y below -10 and so lie behind the eye, leaving nothing to project.
    EXPECT_FALSE(camera.project(XoGePoint3d(1, -20, 0), XoGePoint3d(5, -11, 0)));
    const auto passing = camera.project(XoGePoint3d(1, 10, 0), XoGePoint3d(1, -30, 0));
    ASSERT_TRUE(passing);
    // The start is 20 from the eye and the target 10, so x = 1 shrinks to 10 / 20 = 0.5.
    EXPECT_NEAR(passing->start.x, 0.5, 1e-12);
    // The far end is behind the eye, so the line is cut just in front of it, where x grows very
    // large and depth is smaller than at the start.
    EXPECT_GT(passing->end.x, 100);
    EXPECT_LT(passing->end.z, passing->start.z);
    // Projected without clipping, the two corners behind the eye would flip to positive y.
    for (const XoGePoint3d& corner : camera.project(Points{{-1, 10, -1}, {1, 10, -1}, {1, -30, -1}, {-1, -30, -1}}))
        EXPECT_LT(corner.y, 0);  // a floor stays below the horizon
}

}  // namespace

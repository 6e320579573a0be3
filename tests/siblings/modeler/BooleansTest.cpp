/*
 * Checks uniting, subtracting, intersecting and cutting of bodies by their face counts, volumes
 * and outline lengths. Expected values are worked out by hand, counted on a grid of unit cells or
 * derived from sums that must hold for any two bodies. Most tests repeat their cases for the
 * matrices of placements(), applied to both operands or to body and plane alike, so the expected
 * numbers stay the same.
 */
#include <gtest/gtest.h>

#include "base/geometry/Extrusion.h"
#include "base/geometry/Slice.h"
#include "tests/support/Boxes.h"
#include "tests/support/ProfileText.h"

using Ostrel::Body;

namespace {

const XoDbExtents kCube{{0, 0, 0}, {10, 10, 10}};

Body placed(XoGePolyhedron shape, const XoGeMatrix3d& matrix) {
    shape.transformBy(matrix);
    return Body(std::move(shape));
}

double lengthOf(const std::vector<XoGeLineSeg3d>& segments) {
    double sum = 0;
    for (const XoGeLineSeg3d& segment : segments)
        sum += segment.startPoint().distanceTo(segment.endPoint());
    return sum;
}

TEST(Booleans, MergeFacesInOnePlane) {
    // The face counts show whether coplanar pieces were merged. The L has 6 walls, top and bottom,
    // and a volume of 1000 + 2000. The overlapping corners share a cube of 5 * 5 * 5, which leaves
    // 2000 - 125 = 1875. Bodies that touch along an edge keep their 12 faces, and a mere common
    // face intersects to nothing.
    const struct {
        const char* name;
        Body (Body::*operation)(const Body&) const;
        XoDbExtents other;
        int faces;
        double volume;
    } cases[] = {
        {"side by side", &Body::united, {{10, 0, 0}, {20, 10, 10}}, 6, 2000},
        {"an L", &Body::united, {{10, 0, 0}, {20, 20, 10}}, 8, 3000},
        {"overlapping corners", &Body::united, {{5, 5, 5}, {15, 15, 15}}, 12, 1875},
        {"contact along one edge", &Body::united, {{10, 10, 0}, {20, 20, 10}}, 12, 2000},
        {"contact along a part of an edge", &Body::united, {{10, 10, 5}, {20, 20, 15}}, 12, 2000},
        {"apart", &Body::united, {{30, 0, 0}, {40, 10, 10}}, 12, 2000},
        {"itself", &Body::united, kCube, 6, 1000},
        {"a hole right through", &Body::subtracted, {{3, 3, 0}, {7, 7, 10}}, 10, 840},
        {"a cavity", &Body::subtracted, {{3, 3, 3}, {7, 7, 7}}, 12, 936},
        {"minus itself", &Body::subtracted, kCube, 0, 0},
        {"minus a neighbour", &Body::subtracted, {{10, 2, 2}, {20, 8, 8}}, 6, 1000},
        {"common corner", &Body::intersected, {{5, 5, 5}, {15, 15, 15}}, 6, 125},
        {"only a common face", &Body::intersected, {{10, 0, 0}, {20, 10, 10}}, 0, 0},
    };
    for (const Placement& place : placements())
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(c.name) + ", " + place.name);
            const Body result = (boxBody(kCube, place.matrix).*c.operation)(boxBody(c.other, place.matrix));
            EXPECT_EQ(result.faceCount(), c.faces);
            EXPECT_NEAR(result.volume(), c.volume, 1e-4);
        }
}

TEST(Booleans, VolumesMatchCellCountsOfGridBoxes) {
    constexpr int kCells = 5;
    // The fixed seed gives the same boxes in each run, so a failure can be repeated.
    std::mt19937 random(7);
    for (const Placement& place : placements())
        for (int round = 0; round < 8; ++round) {
            Body body;
            std::vector<bool> isFilled(kCells * kCells * kCells);
            for (int step = 0; step < 10; ++step) {
                const XoDbExtents box = randomGridBox(random, kCells, 3);
                // Steps 2, 5 and 8 subtract, the others add.
                const bool adds = step % 3 != 2;
                const Body other = boxBody(box, place.matrix);
                body = adds ? body.united(other) : body.subtracted(other);
                // The index counts x first, then y, then z: cell 37 has its centre at (2.5, 2.5,
                // 1.5). Centres lie halfway between grid planes, so a box on the grid holds a cell
                // entirely or not at all, and the number of filled cells is the volume.
                for (int cell = 0; cell < std::ssize(isFilled); ++cell)
                    if (box.contains({cell % kCells + 0.5, cell / kCells % kCells + 0.5, cell / kCells / kCells + 0.5}))
                        isFilled[cell] = adds;
                ASSERT_NEAR(body.volume(), std::count(isFilled.begin(), isFilled.end(), true), 1e-5) << place.name;
            }
        }
}

TEST(Booleans, VolumesAddUpForCurvedAndSlantedBodies) {
    const XoGePolyhedron tube = Zel::extrude(profileOf("0,5,1 10,5,1 / 3,3 3,7 7,7 7,3"), 10);
    for (const Placement& place : placements())
        for (const double angle : {0.0, 0.3, 1.1}) {
            const Body a = placed(tube, place.matrix);
            const Body b =
                boxBody({{5, 2, 0}, {14, 12, 6}}, place.matrix * XoGeMatrix3d::rotation(angle, {0, 1, 0}, {5, 5, 3}));
            const double common = a.intersected(b).volume();
            // Without a real overlap the two sums below would hold trivially.
            EXPECT_GT(common, 10);
            // What both bodies share is counted once in the union but twice in the sum of their
            // volumes. This checks the results without knowing the exact volume of the tube.
            EXPECT_NEAR(a.united(b).volume() + common, a.volume() + b.volume(), 1e-4) << place.name;
            EXPECT_NEAR(a.subtracted(b).volume() + common, a.volume(), 1e-4) << place.name;
        }
}

TEST(Booleans, KeepDifferentTagsApartAndMergeCylinders) {
    const XoGePolyhedron left = Zel::extrude(profileOf("0,0 10,0 10,10 0,10"), 10);
    // The half turn about x = 10, y = 5 puts the copy right beside the original, with its back
    // wall next to the original's front wall.
    const Body turned = placed(left, XoGeMatrix3d::rotation(std::numbers::pi, {0, 0, 1}, {10, 5, 0}));
    // The front and the back stay two faces each, because their tags differ.
    EXPECT_EQ(Body(left).united(turned).faceCount(), 8);

    const XoGePolyhedron column = Zel::extrude(profileOf("0,0,1 10,0,1"), 10);
    // The touching ends vanish, and each of the 72 wall facets merges with the one above it; 2
    // ends remain.
    EXPECT_EQ(Body(column).united(placed(column, XoGeMatrix3d::translation({0, 0, 10}))).faceCount(), 72 + 2);
}

TEST(Booleans, ThrowForOpenBody) {
    XoGePolyhedron open = boxBody(kCube).polyhedron();
    open.faces.pop_back();
    EXPECT_THROW(boxBody(kCube).united(Body(open)), Ostrel::ErrorCode);
    // An open body can still be cut, but gets no cap. Below z = 4 remain the bottom with 100 and
    // three walls of 10 * 4; the fourth is the missing face.
    EXPECT_NEAR(Body(open).cut(XoGePlane({0, 0, 4}, {0, 0, 1})).polyhedron().area(), 100 + 3 * 40, 1e-9);
}

TEST(PlaneCut, HalvesAddUpAndAreCapped) {
    const XoGePolyhedron shape = Zel::extrude(profileOf("0,0 20,0 20,10 10,10 10,20 0,20 / 2,2 2,6 6,6 6,2"), 10);
    const struct {
        const char* name;
        XoGePlane plane;
        double outline;  // The length of the section's outline; negative if it is not checked.
    } cases[] = {
        {"across the hole", XoGePlane({4, 0, 0}, {1, 0, 0}), 24 + 48},
        {"in an inner face", XoGePlane({10, 0, 0}, {1, 0, 0}), 60},
        {"in the top", XoGePlane({0, 0, 10}, {0, 0, 1}), 80 + 16},
        {"through edges", XoGePlane({0, 0, 0}, {1, -1, 0}), 12 * std::sqrt(2) + 40},
        {"slanted", XoGePlane({5, 5, 5}, {1, 2, 3}), -1},
        {"beside the body", XoGePlane({50, 0, 0}, {1, 0, 0}), 0},
    };
    for (const Placement& place : placements())
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(c.name) + ", " + place.name);
            const Body body = placed(shape, place.matrix);
            XoGePlane plane = c.plane;
            plane.transformBy(place.matrix);
            const Body behind = body.cut(plane, Ostrel::kCutFaceTag);
            for (const Ostrel::Face* face = behind.firstFace(); face; face = face->next())
                EXPECT_TRUE(face->tag() != Ostrel::kCutFaceTag ||
                            face->plane().normal().isEqualTo(plane.normal(), {1e-6, 1e-6}));
            if (c.outline >= 0) {
                EXPECT_NEAR(lengthOf(Zel::bodySection(body, plane)), c.outline, 1e-5);
            }
            // Flipping the plane yields the other half. Together they must have the whole volume,
            // (300 - 16) * 10 = 2840.
            plane.reverseNormal();
            EXPECT_NEAR(behind.volume() + body.cut(plane).volume(), 2840, 1e-4);
        }
}

}  // namespace

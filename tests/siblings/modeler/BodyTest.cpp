/*
 * Builds small bodies from flat faces and checks stitching, merging, joining, error codes, ray and
 * nearest-point queries and the making of solids. Most bodies come from prismOn, which leaves the
 * faces loose; box stitches them into a closed cube with sides of 10. Where a test needs a damaged
 * or moved body, it takes out the polyhedron, changes that and builds a new Body from it. The tags
 * 1 and 2 mark top and bottom, and the ray test at the end relies on them.
 */
#include <gtest/gtest.h>

#include "base/geometry/BodyTools.h"
#include "host/db/entities/Faces.h"
#include "host/ge/Matrix3d.h"
#include "siblings/modeler/SolidModeler.h"

using Ostrel::Body;
using Ostrel::Hit;
using Ostrel::Place;

namespace {

using Points = std::vector<XoGePoint3d>;

// Makes a prism on each of the flat shapes, whose points run counter-clockwise. Leaves out the sides where two shapes
// touch.
Body prismOn(const std::vector<Points>& shapes, double height) {
    std::vector<std::pair<XoGePoint3d, XoGePoint3d>> sides;
    for (const Points& shape : shapes)
        for (size_t i = 0; i < shape.size(); ++i)
            sides.emplace_back(shape[i], shape[(i + 1) % shape.size()]);
    // Counter-clockwise neighbours run along a common side in opposite directions, so a side is
    // inner if its reverse is also in the list. With the halves below, (5,0) to (5,10) of the left
    // one meets (5,10) to (5,0) of the right one. Both ends have to coincide; shapes that share
    // just a part of a side keep their walls there.
    const auto isInner = [&](const auto& side) {
        return std::any_of(sides.begin(), sides.end(), [&](const auto& other) {
            return other.first.isEqualTo(side.second) && other.second.isEqualTo(side.first);
        });
    };
    const XoGeVector3d up(0, 0, height);
    Body body;
    for (const auto& side : sides)
        if (!isInner(side))
            body.addFace({side.first, side.second, side.second + up, side.first + up});
    for (const Points& shape : shapes) {
        // Reversing the points turns the bottom's normal down, out of the body.
        Points top, bottom(shape.rbegin(), shape.rend());
        for (const XoGePoint3d& point : shape)
            top.push_back(point + up);
        body.addFace(top, 1);
        body.addFace(bottom, 2);
    }
    return body;
}

const Points kSquare = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};

Body box() {
    Body body = prismOn({kSquare}, 10);
    body.stitchFaces();
    return body;
}

TEST(Body, StitchedFacesFormValidBody) {
    // Until they are stitched, the faces do not count as joined, so even a complete box is
    // invalid. A body without faces is valid and has no volume.
    Body loose = prismOn({kSquare}, 10);
    EXPECT_FALSE(loose.isValid());
    EXPECT_TRUE(Body().isValid());
    EXPECT_EQ(Body().volume(), 0);

    // A square hole right through the body. The top and the bottom consist of four pieces each.
    const double a = 3, b = 7, c = 10;
    // The base area is 100 - 4 * 4 = 84, which gives a volume of 840. The 16 loose faces merge
    // into 4 outer walls, 4 hole walls, top and bottom. Of the 24 edges, 8 are upright and 8 each
    // lie around top and bottom.
    const std::vector<Points> aroundHole = {{{0, 0, 0}, {c, 0, 0}, {b, a, 0}, {a, a, 0}},
                                            {{c, 0, 0}, {c, c, 0}, {b, b, 0}, {b, a, 0}},
                                            {{c, c, 0}, {0, c, 0}, {a, b, 0}, {b, b, 0}},
                                            {{0, c, 0}, {0, 0, 0}, {a, a, 0}, {a, b, 0}}};
    // Two halves, whose merged outline has collinear vertices.
    const std::vector<Points> halves = {{{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {0, 10, 0}},
                                        {{5, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 10, 0}}};
    const struct {
        const char* name;
        std::vector<Points> shapes;
        int faces, edges;
        double volume;
    } cases[] = {
        {"a box", {kSquare}, 6, 12, 1000},
        {"in two halves", halves, 6, 12, 1000},
        {"with a hole", aroundHole, 10, 24, 840},
    };
    for (const auto& c : cases)
        for (const double angle : {0.0, 0.7}) {
            Body body = prismOn(c.shapes, 10);
            body.stitchFaces();
            EXPECT_TRUE(body.isValid()) << c.name;
            // Turning by 0.7 leaves coordinates that are no longer round, so merging has to
            // recognise common planes within a tolerance. The rebuilt body is not stitched again
            // and must still be valid.
            XoGePolyhedron turned = body.polyhedron();
            turned.transformBy(XoGeMatrix3d::rotation(angle, {1, 2, 3}));
            body = Body(turned);
            body.mergeCoplanarEntities();
            EXPECT_TRUE(body.isValid()) << c.name;
            EXPECT_EQ(body.faceCount(), c.faces) << c.name;
            EXPECT_EQ(body.polyhedron().edges().size(), static_cast<size_t>(c.edges)) << c.name;
            EXPECT_NEAR(body.volume(), c.volume, 1e-6) << c.name;
        }
}

TEST(Body, CleanUpRemovesFacesWithoutArea) {
    XoGePolyhedron shape = prismOn({kSquare}, 10).polyhedron();
    shape.faces.push_back({.loops = {{0, 1, 0}}});
    Body body(shape);
    // The negative factor mirrors the box, which turns its faces inside out unless their loops are
    // reversed. The volume must still come out positive, as 2 * 1000.
    Zel::cleanUpBody(body, XoGeMatrix3d::scaling(XoGeScale3d(-2, 1, 1)));
    EXPECT_TRUE(body.isValid());
    EXPECT_NEAR(body.volume(), 2000, 1e-9);
    EXPECT_EQ(body.polyhedron().vertices.size(), 8u);
}

TEST(Body, FacesWithDifferentTagsAreNotMerged) {
    Body body;
    body.addFace({{0, 0, 0}, {5, 0, 0}, {5, 5, 0}, {0, 5, 0}}, 1);
    body.addFace({{5, 0, 0}, {9, 0, 0}, {9, 5, 0}, {5, 5, 0}}, 2);
    body.stitchFaces();
    body.mergeCoplanarEntities();
    EXPECT_EQ(body.faceCount(), 2);
}

TEST(Body, AdditionMovesFaces) {
    XoGePolyhedron open = box().polyhedron();
    open.faces.pop_back();
    Body whole = box(), part(open);
    const Body copy = part;
    EXPECT_FALSE(part.isValid());
    // Joining empties the right-hand side: 6 + 5 faces end up in the sum, while the copy made
    // beforehand keeps its five. The sum is invalid because the added part lacks a face.
    whole += part;
    EXPECT_EQ(whole.faceCount(), 11);
    EXPECT_EQ(part.faceCount(), 0);
    EXPECT_EQ(copy.faceCount(), 5);
    EXPECT_FALSE(whole.isValid());
}

TEST(Body, InvalidFacesThrow) {
    Body body;
    // The outlines are two points, three points in a line, and a square with one corner lifted by
    // 1 out of the plane of the others.
    const struct {
        Points outline;
        int code;
    } cases[] = {
        {{{0, 0, 0}, {1, 0, 0}}, Ostrel::ErrorCode::kNoArea},
        {{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, Ostrel::ErrorCode::kNoArea},
        {{{0, 0, 0}, {9, 0, 0}, {9, 9, 1}, {0, 9, 0}}, Ostrel::ErrorCode::kNotFlat},
    };
    for (const auto& c : cases) {
        try {
            body.addFace(c.outline);
            ADD_FAILURE() << c.code;
        } catch (const Ostrel::ErrorCode& error) {
            EXPECT_EQ(error.code(), c.code);
        }
    }
    // A refused face must leave no vertices behind. The body is therefore still empty, and asking
    // it for a closest point throws.
    EXPECT_FALSE(body.hasVertices());
    const Ostrel::Entity* entity = nullptr;
    EXPECT_THROW(body.closestPointOnBody({0, 0, 0}, entity), Ostrel::ErrorCode);
}

TEST(Body, FindsRayHitsAndClosestPoints) {
    const Body body = box();
    // The parameter is a distance, not a multiple of the direction: from z = 30 down to the top at
    // 10 it is 20, although the direction has length 7. A ray that lies in the plane of the top
    // reports the edge where it enters, not the face.
    const struct {
        const char* name;
        XoGePoint3d from;
        XoGeVector3d direction;
        Hit hit;
        double parameter;
    } rays[] = {
        {"a face", {5, 5, 30}, {0, 0, -7}, Hit::Face, 20},
        {"out of the inside", {5, 5, 5}, {1, 0, 0}, Hit::Face, 5},
        {"an edge", {10, 5, 30}, {0, 0, -1}, Hit::Edge, 20},
        {"a corner", {20, 20, 20}, {-1, -1, -1}, Hit::Vertex, std::sqrt(300)},
        {"along a face", {-5, 5, 10}, {1, 0, 0}, Hit::Edge, 5},
        {"away", {5, 5, 30}, {0, 0, 1}, Hit::None, 0},
        {"beside", {15, 5, 30}, {0, 0, -1}, Hit::None, 0},
    };
    for (const auto& c : rays) {
        const Ostrel::Entity* entity = nullptr;
        double parameter = 0;
        EXPECT_EQ(body.rayIntersection({c.from, c.direction}, 1e-10, entity, parameter), c.hit) << c.name;
        EXPECT_NEAR(parameter, c.parameter, 1e-9) << c.name;
        EXPECT_EQ(dynamic_cast<const Ostrel::Face*>(entity) != nullptr, c.hit == Hit::Face) << c.name;
    }

    const struct {
        XoGePoint3d point;
        Place place;
        XoGePoint3d closest;
    } points[] = {
        {{5, 5, 5}, Place::Inside, {0, 0, 0}},      {{5, 5, 10}, Place::OnSurface, {5, 5, 10}},
        {{5, 5, 14}, Place::Outside, {5, 5, 10}},   {{12, 13, 14}, Place::Outside, {10, 10, 10}},
        {{12, 12, 5}, Place::Outside, {10, 10, 5}},
    };
    for (const auto& c : points) {
        EXPECT_EQ(body.contains(c.point), c.place);
        const Ostrel::Entity* entity = nullptr;
        // The centre of the box is equally far from its six faces, so it has no single closest
        // point to compare.
        if (c.place != Place::Inside) {
            EXPECT_TRUE(body.closestPointOnBody(c.point, entity).isEqualTo(c.closest));
        }
    }
}

TEST(Body, EdgesLinkNeighbouringFaces) {
    const Body body = box();
    int faces = 0;
    for (const Ostrel::Face* face = body.firstFace(); face; face = face->next(), ++faces)
        for (const Ostrel::Edge& edge : face->edges()) {
            // This one has to stop the test, since the next lines go through the partner.
            ASSERT_NE(edge.partner(), nullptr);
            EXPECT_NE(edge.partner()->face(), face);
            EXPECT_TRUE(edge.partner()->startPoint().isEqualTo(edge.endPoint()));
        }
    EXPECT_EQ(faces, 6);
}

TEST(SolidBody, MakesSolidsOfClosedBodies) {
    ZelSolidBody solid(prismOn({kSquare}, 10));
    ASSERT_TRUE(solid.makeSolid());
    EXPECT_NEAR(solid.makeSolid()->volume(), 1000, 1e-9);
    XoGePolyhedron beside = box().polyhedron();
    beside.transformBy(XoGeMatrix3d::translation({10, 0, 0}));
    solid = ZelSolidBody(box());
    solid.combine(ZelSolidBody(Body(beside)));
    ASSERT_TRUE(solid.makeSolid());
    EXPECT_NEAR(solid.makeSolid()->volume(), 2000, 1e-9);

    ZelSolidBody::RayHit hit;
    // The top lies 40 below the start, so a limit of 39 misses it. The hit's face is an index into
    // the faces of the facet body, where tag 1 identifies the top.
    EXPECT_FALSE(solid.rayTest({5, 5, 50}, {0, 0, -1}, 39, hit));
    EXPECT_TRUE(solid.rayTest({5, 5, 50}, {0, 0, -1}, 100, hit));
    EXPECT_EQ(solid.facetBody().polyhedron().faces[hit.face].tag(), 1);
    EXPECT_NEAR(hit.parameter, 40, 1e-9);

    beside.faces.pop_back();
    EXPECT_FALSE(ZelSolidBody(Body(beside)).makeSolid());
    EXPECT_FALSE(ZelSolidBody().makeSolid());
}

}  // namespace

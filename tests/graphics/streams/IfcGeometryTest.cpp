/*
 * Draws shells, meshes and a box into a stream that builds bodies, and checks volumes, face counts
 * and messages. finishBody() hands over a closed shell and reports an open one;
 * addFacesIfNotSolid() adds the faces of an open one to a body.
 */
#include "graphics/streams/StreamCollectIfcGeometry.h"
#include "tests/graphics/DrawingTest.h"

namespace {

using IfcGeometry = DrawingTest;

// The bits of i choose the corner, so 5 is at (size.x, 0, size.z). Each face is a 4 and four
// corner numbers, hence 5 entries. A count of 5 leaves out the last side, at x = size.x, and the
// shell stays open.
void drawBoxShell(ZelStreamVolo& stream, const XoGeVector3d& size, int faceCount = 6) {
    std::vector<XoGePoint3d> corners;
    for (int i = 0; i < 8; ++i)
        corners.push_back({i & 1 ? size.x : 0, i & 2 ? size.y : 0, i & 4 ? size.z : 0});
    const int faces[] = {4, 0, 2, 3, 1, 4, 4, 5, 7, 6, 4, 0, 1, 5, 4, 4, 2, 6, 7, 3, 4, 0, 4, 6, 2, 4, 1, 3, 7, 5};
    stream.drawShell(8, corners.data(), 5 * faceCount, faces);
}

}  // namespace

TEST_F(IfcGeometry, AcceptsClosedShellsAndReportsOpenOnes) {
    ZelStreamCollectIfcGeometry stream(database());
    Ostrel::Body total;
    output();
    drawBoxShell(stream, {2, 3, 4});
    stream.finishBody(total);
    EXPECT_DOUBLE_EQ(total.volume(), 24);
    stream.reset();
    drawBoxShell(stream, {1, 1, 1});
    stream.finishBody(total);
    EXPECT_DOUBLE_EQ(total.volume(), 1);
    EXPECT_EQ(output(), L"");

    drawBoxShell(stream, {5, 5, 5}, 5);
    stream.finishBody(total);
    EXPECT_TRUE(said(L"3"));
    // Still the 6 faces of the unit cube, as the open shell left the body alone.
    EXPECT_EQ(total.faceCount(), 6);
    drawBoxShell(stream, {5, 5, 5}, 5);
    stream.addFacesIfNotSolid(total);
    EXPECT_EQ(total.faceCount(), 11);
}

TEST_F(IfcGeometry, MakesFacesOfMeshesAndListsBodies) {
    lookFrom({1, 1, 1});
    ZelStreamCollectIfcGeometry stream(database());
    std::vector<XoGePoint3d> grid;
    for (int i = 0; i < 9; ++i)
        grid.push_back({double(i % 3), double(i / 3), 0});
    const ZelFaceData hidden{{0, 1, 1, 1}};
    stream.streamEntity(read(addBox({0, 0, 0}, {2, 3, 4})).get());
    stream.drawMesh(3, 3, grid.data());
    stream.drawMesh(3, 3, grid.data(), &hidden);
    stream.drawPolyline(grid.data(), 5, true);
    stream.drawPolyline(grid.data(), 3, true, ZelStreamVolo::kFilledArea);  // Has no area.
    // The fourth corner is off the plane of the other three.
    const XoGePoint3d warped[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 1}};
    stream.drawMesh(2, 2, warped);

    std::vector<Ostrel::Body> bodies;
    EXPECT_FALSE(stream.collectBodies(bodies));
    // The loose faces come first, although the box was streamed before them.
    ASSERT_EQ(bodies.size(), 2u);
    EXPECT_EQ(bodies[0].faceCount(), 4);
    EXPECT_DOUBLE_EQ(bodies[1].volume(), 24);
}

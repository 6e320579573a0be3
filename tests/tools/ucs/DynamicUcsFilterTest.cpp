/*
 * Checks which cube face a search from a point on the screen finds when cubes stand behind one
 * another. The fixture looks along the Y axis, so the face with the smaller Y is nearer to the
 * viewer. One test searches through the input point manager inside a command; the other calls the
 * filter directly, first outside a command and then inside one.
 */
#include "base/display/SubentityPicker.h"
#include "host/ap/Document.h"
#include "tests/tools/ShapesTest.h"
#include "tools/ucs/DynamicUcsFilter.h"

namespace {

class DynamicUcs : public ShapesTest {
protected:
    DynamicUcs() { lookFrom({0, -1, 0}); }

    XoDbFullSubentPath faceAt(const XoGePoint3d& point) {
        XoDbFullSubentPath face;
        inCommand([&] { document()->inputPointManager()->findFace(point, face); });
        return face;
    }
    // Returns the Y coordinate of a face that is parallel to the screen.
    static double depthOf(const XoDbFullSubentPath& face) {
        const ZelSubentityPicker parts(*XoDbOpened<XoDbEntity>(face.entityId()));
        // Face indexes in a subentity path count from 1, the list from 0. Corners 0 and 2 are
        // opposite on a cube's face, so their equal Y shows that the face is parallel to the
        // screen.
        const auto& outline = parts.faces().at(static_cast<size_t>(face.subentId.index) - 1).front();
        EXPECT_DOUBLE_EQ(outline[0].y, outline[2].y);
        return outline[0].y;
    }
};

}  // namespace

TEST_F(DynamicUcs, TheNearerFaceWinsInEitherOrderOfDrawing) {
    // At x = 0 the near cube is drawn first, at x = 1e7 second. Its front face lies at 0 - 50 =
    // -50, that of the cube behind at 5000 - 50 = 4950.
    for (const double x : {0.0, 1e7}) {
        const bool isNearFirst = x == 0;
        const XoDbObjectId earlier = addCube(100, at(x, isNearFirst ? 0 : 5000));
        const XoDbObjectId later = addCube(100, at(x, isNearFirst ? 5000 : 0));
        const XoDbFullSubentPath face = faceAt({x + 10, 0, 30});
        ASSERT_EQ(face.objectIds, XoDbObjectIdArray{isNearFirst ? earlier : later});
        EXPECT_EQ(face.subentId.type, XoDbSubentId::kFace);
        EXPECT_DOUBLE_EQ(depthOf(face), -50);

        XoDbOpened<XoDbEntity>(face.entityId(), kWrite)->setVisible(false);
        EXPECT_DOUBLE_EQ(depthOf(faceAt({x + 10, 0, 30})), 4950) << "the earlier search does not count";
    }
    EXPECT_TRUE(faceAt({500, 0, 30}).objectIds.isEmpty());
}

TEST_F(DynamicUcs, OnlyAFaceSearchInsideACommandHits) {
    const XoDbObjectId nearId = addCube(100, {}), farId = addCube(100, at(0, 500));
    const XoGePoint3d from(10, -1000, 30);
    const XoGeVector3d direction(0, 1, 0);
    ZelEdDynamicUCSSubSelectFilter filter(document());
    const auto hits = [&](XoDbObjectId id, uint32_t flags = ZelEdDynamicUCSSubSelectFilter::kFaceSearch) {
        return filter.hitTest(XoDbOpened<XoDbEntity>(id).get(), flags, from, direction);
    };
    EXPECT_FALSE(hits(nearId));
    inCommand([&] {
        EXPECT_FALSE(hits(nearId, 0));
        EXPECT_TRUE(hits(nearId));
        // The far cube lies on the same ray, behind the near one that was just hit.
        EXPECT_FALSE(hits(farId));
        XoArray<XoDbFullSubentPath> paths;
        EXPECT_EQ(filter.selectSubentities(XoDbOpened<XoDbEntity>(farId).get(), from, direction, paths),
                  ErrorStatus::KeyNotFound);
        EXPECT_TRUE(paths.isEmpty());
    });
}

/*
 * Feeds curves to a stream that keeps the one nearest to a point, here the origin. The first test
 * draws into the stream directly, the second streams the current space after setting the filters.
 * Lines are placed so that their distance can be read off as an x or y coordinate.
 */
#include "graphics/streams/StreamClosestCurve.h"
#include "host/db/entities/Hatch.h"
#include "tests/graphics/DrawingTest.h"

using ClosestCurve = DrawingTest;
using Kind = ZelStreamClosestCurve::Kind;

TEST_F(ClosestCurve, KeepsTheNearestLineAndTheNearestArc) {
    ZelStreamClosestCurve stream(database(), {0, 0, 0});
    // Seen from above both lines are 2 away, and a tie does not replace the earlier one.
    stream.drawLineSegment({-1, 2, 50}, {1, 2, 50});
    stream.drawLineSegment({-1, -2, 0}, {1, -2, 0});
    EXPECT_EQ(stream.closestKind, Kind::Line);
    EXPECT_EQ(stream.closestLine.startPoint().z, 50) << "measured in projection, and the first of two";

    stream.drawCircle({3, 0, 0}, 2, XoGeVector3d::kZAxis);
    stream.drawLineSegment({1.5, -1, 0}, {1.5, 1, 0});
    EXPECT_EQ(stream.closestKind, Kind::Arc);
    EXPECT_DOUBLE_EQ(stream.closestDistance(), 1);
    EXPECT_DOUBLE_EQ(stream.lineDistance, 1.5);
    // The normal tilts in the YZ plane, so the radius along x stays 2.5 and the distance is 3 -
    // 2.5.
    stream.drawCircle({3, 0, -70}, 2.5, XoGeVector3d(0, 0.6, 0.8));
    EXPECT_DOUBLE_EQ(stream.closestDistance(), 0.5) << "arcs are measured in projection, too";
}

TEST_F(ClosestCurve, SkipsHatchesAndEntitiesThatAreNotListed) {
    const XoDbObjectId block = addBlock(L"B");
    addLine({2, -1, 0}, {2, 1, 0}, block);
    const XoDbObjectId farLine = addLine({3, -1, 0}, {3, 1, 0}, block);
    addReference(block);
    auto hatch = std::make_unique<XoDbHatch>();
    // The left edge is at x = 1, in front of the lines at 2 and 3.
    hatch->appendLoop(XoDbHatch::Loop{{{{1, -1}}, {{1, 1}}, {{9, 0}}}, {}});
    add(std::move(hatch));

    const auto distance = [&](bool skipHatches, const XoDbObjectIdArray& ids) {
        ZelStreamClosestCurve stream(database(), {0, 0, 0});
        stream.skipHatches = skipHatches;
        stream.setObjectIds(ids);
        stream.streamBlockRecord(read<XoDbBlockTableRecord>(currentSpaceId()).get());
        return stream.closestDistance();
    };
    EXPECT_DOUBLE_EQ(distance(false, {}), 1);
    EXPECT_DOUBLE_EQ(distance(true, {}), 2);
    EXPECT_DOUBLE_EQ(distance(false, {farLine}), 3);
}

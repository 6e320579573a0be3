/*
 * Sends cursor positions to two point monitors and checks the vectors they draw. The first monitor
 * is registered with the document, so moves fed to the session reach it, and its vectors are read
 * back from the screen of the database. The second is called directly, with an input point that
 * carries a recorder as its draw context.
 */
#include "ui/prompts/monitors/DiagnosticMonitors.h"

#include "host/gi/DrawRecorder.h"
#include "host/gs/Screen.h"
#include "tests/graphics/DrawingTest.h"

using DiagnosticMonitors = DrawingTest;

TEST_F(DiagnosticMonitors, OutlineCellUnderCursorAndIgnoreDeletedCells) {
    const XoDbObjectId line = addLine({1, 1, 1}, {2, 2, 2});
    ZelSpatialTree tree(database());
    tree.insert(line);
    ZelSpatialTreePointMonitor monitor;
    document()->inputPointManager()->addPointMonitor(&monitor);
    const auto cellEdgesAfterMove = [&](const XoGePoint3d& to) {
        session().feed(Token::move(to));
        run();
        const auto& vectors = XoGsScreen::of(database()).vectors();
        // A length above 15 tells the 12 edges of a cell from the short segments of the circles.
        return std::count_if(vectors.begin(), vectors.end(),
                             [](const XoGsScreen::Vector& vector) { return vector.from.distanceTo(vector.to) > 15; });
    };
    EXPECT_EQ(cellEdgesAfterMove({5, 5, 5}), 0) << "no tree yet";
    monitor.setTree(&tree);
    EXPECT_EQ(cellEdgesAfterMove({5, 5, 5}), 12);
    EXPECT_EQ(cellEdgesAfterMove({6, 5, 5}), 12);
    EXPECT_EQ(cellEdgesAfterMove({60, 5, 5}), 0);
    EXPECT_EQ(XoGsScreen::of(database()).vectors().size(), 2 * 72u) << "the circles at the origin and at the cursor";

    // Brings the cell back first, so that the 0 below is due to the removed line.
    cellEdgesAfterMove({5, 5, 5});
    tree.remove(line);
    XoGsScreen::of(database()).redraw();
    EXPECT_EQ(cellEdgesAfterMove({6, 5, 5}), 0);
    // The document was given the address of a local, so the monitor must be taken out before the
    // test ends.
    document()->inputPointManager()->removePointMonitor(&monitor);
}

TEST_F(DiagnosticMonitors, DrawTheBoxOfAnObjectAlongItsOwnAxes) {
    lookFrom({1, 1, 1});
    const XoDbObjectId box = addBox({-2, -1, 0}, {4, 2, 3});
    write<ZelDbEntity>(box)->setRotation(0.5);
    XoGiRecorder picture(database());
    XoEdInputPoint::Data data;
    data.drawContext = &picture;
    data.picked = {box};
    XoEdInputPointMonitorResult result;
    ZelInputPointMonitorShowLocalExtents().monitorInputPoint(XoEdInputPoint(data), result);

    ASSERT_EQ(picture.records().size(), 12u);
    const std::vector<XoGePoint3d>& edge = picture.records()[0].points;
    // The box is 4 long in x; turned by 0.5 radians, that edge becomes (4 cos 0.5, 4 sin 0.5, 0).
    EXPECT_TRUE((edge[1] - edge[0]).isEqualTo({4 * std::cos(0.5), 4 * std::sin(0.5), 0}));
}

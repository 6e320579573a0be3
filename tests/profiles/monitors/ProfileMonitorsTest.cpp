/*
 * Places a cursor in the document, lets the registered point monitors run and compares the lines
 * they draw with expected text. A monitor takes part only while it exists and is attached, so the
 * tests also look for an empty result afterwards. A preview that depends on a held key is checked
 * from inside the queued input, which run() plays.
 */
#include "base/profiles/Polygon.h"
#include "host/ap/Document.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputQueue.h"
#include "host/gi/DrawRecorder.h"
#include "profiles/monitors/LineworkMonitor.h"
#include "profiles/monitors/ProfileMonitor.h"
#include "tests/support/HostTest.h"
#include "tests/support/ProfileText.h"

namespace {

using Token = XoEdInputToken;

class ProfileMonitors : public HostTest {
protected:
    // Returns what the monitors draw when the cursor is at that point: the colour and the ends of each line.
    std::string drawnAt(const XoGePoint3d& cursor) {
        XoGiRecorder recorder(database());
        XoEdInputPoint::Data data;
        data.document = document();
        data.drawContext = &recorder;
        // Both points get the same value, so it doesn't matter which of them a monitor reads.
        data.rawPoint = data.computedPoint = cursor;
        document()->inputPointManager()->runMonitors(XoEdInputPoint(data));
        std::ostringstream text;
        for (const auto& record : recorder.records()) {
            text << record.traits.color.colorIndex() << ':';
            for (const XoGePoint3d& point : record.points)
                text << ' ' << point.x << ',' << point.y << ',' << point.z;
            text << "; ";
        }
        return text.str();
    }
};

TEST_F(ProfileMonitors, HighlightTheNearestSegment) {
    const XoArray<XoGePoint3d> chain{{0, 0, 5}, {10, 0, 5}, {10, 10, 5}};
    {
        const ZelPointMonitorLineworkSegment monitor(document(), chain);
        EXPECT_EQ(drawnAt({5, 1, 5}), "1: 0,0,5 10,0,5; ");
        // The point is 5 from the first segment, 6 from the second and about 0.7 from the diagonal
        // that joins the last point to the first.
        EXPECT_EQ(drawnAt({4, 5, 5}), "1: 10,10,5 0,0,5; ") << "the piece that closes it";
        // Both segments are nearest at their shared corner 10,0, so the lower index has to win.
        EXPECT_EQ(monitor.nearestSegment({12, -2, 5}), 0) << "of two equally near the first";
    }
    EXPECT_EQ(drawnAt({5, 1, 5}), "") << "gone with the monitor";
    const ZelPointMonitorLineworkSegment lonely(document(), {{0, 0, 0}});
    EXPECT_EQ(drawnAt({5, 1, 5}), "");
}

TEST_F(ProfileMonitors, PreviewAddedAndRemovedVertices) {
    class Monitor : public ZelPointMonitorProfileVertexAddRemove {
    public:
        std::vector<ZelGeProfile> shapes;
        XoGePoint2d toProfilePoint(const XoGePoint3d& point) override { return point.convert2d(); }
        // The null in the middle checks that a missing candidate doesn't end the search before the
        // second shape.
        std::vector<const ZelGeProfile*> candidateProfiles() override { return {&shapes[0], nullptr, &shapes[1]}; }
    } monitor;
    monitor.shapes = {profileOf("0,0 10,0 0,10"), profileOf("20,0 30,0 20,10")};
    EXPECT_EQ(drawnAt({25, -1, 0}), "3: 20,0,0 25,-1,0; 3: 25,-1,0 30,0,0; 3: 30,0,0 20,10,0; 3: 20,10,0 20,0,0; ");
    monitor.detach();
    EXPECT_EQ(drawnAt({25, -1, 0}), "");
    EXPECT_FALSE(document()->inputPointManager()->isPickingForced());
    monitor.attach();

    monitor.shapes[0] = profileOf("0,0 10,0 10,10 0,10");
    session().feed(Token::keyDown(kXoEdControlKey));
    // With Control down the nearest vertex, 10,10, is taken out and the triangle that remains is
    // shown. The check must be queued between the two key tokens, or the key would no longer be
    // down.
    session().check([&] { EXPECT_EQ(drawnAt({9, 9, 0}), "3: 0,0,0 10,0,0; 3: 10,0,0 0,10,0; 3: 0,10,0 0,0,0; "); });
    session().feed(Token::keyUp(kXoEdControlKey));
    run();

    // The notch reaches down to 1,0.1. A vertex at 5,1 would replace the bottom edge by one that
    // passes x = 1 at y = 0.2, above the tip, so the edges would cross.
    monitor.shapes[0] = profileOf("0,0 10,0 10,10 1.2,10 1,0.1 0.8,10 0,10");
    EXPECT_EQ(drawnAt({5, 1, 0}).substr(0, 2), "1:") << "it would cross itself";
    EXPECT_NE(document()->inputPointManager()->tooltip(), L"");
}

}  // namespace

#include "util/view/StreamGrDraw.h"

#include "host/gs/Screen.h"
#include "tests/support/HostTest.h"

namespace {

class StreamGrDraw : public HostTest {
protected:
    const std::vector<XoGsScreen::Vector>& vectors() const { return XoGsScreen::of(database()).vectors(); }
};

}  // namespace

TEST_F(StreamGrDraw, DrawingTwiceWithExclusiveOrErases) {
    run(L"UCS O 100,0,0 \n");
    ZelStreamGrDraw stream(database());
    stream.exclusiveOr.push_back(true);
    stream.drawLineSegment({0, 0, 0}, {1, 0, 0});
    ASSERT_EQ(vectors().size(), 1u);
    EXPECT_TRUE(vectors()[0].to.isEqualTo({1, 0, 0})) << "world coordinates";
    stream.drawLineSegment({0, 0, 0}, {1, 0, 0});
    EXPECT_TRUE(vectors().empty());

    stream.exclusiveOr.pop_back();
    stream.highlight.push_back(true);
    stream.pushColor(3);
    stream.drawLineSegment({0, 0, 0}, {1, 0, 0});
    stream.reset();
    stream.drawLineSegment({0, 0, 0}, {1, 0, 0});
    ASSERT_EQ(vectors().size(), 2u);
    EXPECT_EQ(vectors()[0].color, 3);
    EXPECT_EQ(vectors()[0].highlight, -1);
    EXPECT_EQ(vectors()[1].color, 7);
    EXPECT_EQ(vectors()[1].highlight, 0);
}

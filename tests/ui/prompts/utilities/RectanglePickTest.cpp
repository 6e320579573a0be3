#include "ui/prompts/utilities/RectanglePick.h"

#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "tests/support/ProfileText.h"

namespace {
class RectanglePick : public AskingTest {};
}  // namespace

TEST_F(RectanglePick, ReturnsProfileInUcsPlane) {
    run(L"UCS 3 100,0,5 100,10,5 90,0,5 ");  // the X axis is the world's Y axis
    std::unique_ptr<ZelGeProfile> profile;
    XoGeMatrix3d planeToWorld;
    EXPECT_EQ(askWith([&] { return Zelu::getRectangle(profile, planeToWorld); }, L"2,3\n\x03"), XoResult::Cancel);
    EXPECT_EQ(profile, nullptr);
    // Two clicks at one point don't make a rectangle, so the prompt asks again.
    begin([&] { return Zelu::getRectangle(profile, planeToWorld); });
    for (const auto& [x, y] : {std::pair{1., 1.}, {4., 1.}, {2., 3.}, {12., 8.}})
        session().feed(XoEdInputToken::click({x, y}));
    run();
    EXPECT_EQ(result(), XoResult::Normal);
    EXPECT_TRUE(said(L"no size"));
    ASSERT_NE(profile, nullptr);
    EXPECT_EQ(textOf(*profile), "2,3 12,3 12,8 2,8");
    EXPECT_TRUE((planeToWorld * XoGePoint3d(2, 3, 0)).isEqualTo({97, 2, 5}));
}

// What the creation jig remembers for annotative multi-view blocks.
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/geometry/Constants.h"
#include "base/session/RegDefs.h"
#include "tests/blocks/MvBlocksTest.h"

using AnnotativeSettings = MvBlocksTest;

TEST_F(AnnotativeSettings, ScaleIsNeitherLoadedNorSavedAndRotationIsOnlyLoaded) {
    const XoDbObjectId top = block(L"TOP");
    XoDbOpened<XoDbBlockTableRecord>(top, kWrite)->setAnnotative(true);
    define(L"TAG", top);
    // Builds a new settings object at each call, so the checks at the end do not reuse one made
    // before the command.
    const auto settings = [&] { return ZelRegDefsUi(database(), zelCoreApp(), L"MultiViewBlockAdd"); };
    settings().setLength(L"Xscale", 5);
    settings().setAngle(L"Rotation", ZelGe::quarterTurn);

    // The first reference shows what was loaded: rotation 90 but scale 1, not 5. X 2 and Rotation
    // 30 are then typed before the second, and neither may replace the stored 5 and quarter turn.
    run(L"-ZelMvBlockAdd 0,0 _X 2 _Rotation 30 10,0 \n");
    ASSERT_EQ(entities().length(), 2);
    const Reference first(entities()[0]);
    EXPECT_TRUE(first->isAnnotative());
    EXPECT_EQ(first->blockRefScale().sx, 1);
    EXPECT_NEAR(first->rotation(), ZelGe::quarterTurn, 1e-9);
    EXPECT_EQ(settings().getLength(L"Xscale", -1), 5);
    EXPECT_NEAR(settings().getAngle(L"Rotation", -1), ZelGe::quarterTurn, 1e-9);
}

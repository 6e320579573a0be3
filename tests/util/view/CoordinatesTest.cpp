#include "util/view/Coordinates.h"

#include "host/db/Opened.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/ViewRecords.h"
#include "host/ed/Ucs.h"
#include "tests/support/HostTest.h"
#include "util/documents/SysVarStack.h"

namespace {

class Coordinates : public HostTest {
protected:
    void setView(double height, double twist) {
        const XoDbOpened<XoDbAbstractViewTableRecord> record(xodbCurrentViewId(database()), XoDb::OpenMode::ForWrite);
        XoDbViewData view = record->view();
        view.height = height;
        view.twist = twist;
        record->setView(view);
    }
};

}  // namespace

TEST_F(Coordinates, SizesDependOnTheView) {
    setView(100, 0);
    const struct { double size, result; } cases[] = {{0, 2.5}, {-50, 25}, {7, 7}};
    for (const auto& c : cases)
        EXPECT_DOUBLE_EQ(Zelu::viewRelativeSize(nullptr, c.size), c.result);

    XoGePoint2d screen;
    Zelu::getSysVar(L"SCREENSIZE", screen);
    EXPECT_DOUBLE_EQ(Zelu::pixelSize(), 100.0 / screen.y);

    EXPECT_EQ(Zelu::clampedLevel(25, 100), 10);
    EXPECT_EQ(Zelu::clampedLevel(300, 100), 23);
    EXPECT_EQ(Zelu::clampedLevel(30, 2), 1);
    EXPECT_EQ(Zelu::clampedLevel(30, 1e300), 23);
}

TEST_F(Coordinates, SheetHasItsOwnElevation) {
    database()->header().set(XoDbSetting::ModelElevation, 5.0);
    database()->header().set(XoDbSetting::PaperElevation, 3.0);
    const XoGePoint3d point(1, 2, 8);
    EXPECT_EQ(Zelu::currentElevation(), 5);
    EXPECT_EQ(Zelu::pointElevation(point), 8);
    xodbLayoutManager().setCurrentLayout(L"Layout1");
    EXPECT_TRUE(Zelu::isPaperSpaceActive(database(), true));
    EXPECT_NE(output(), L"");
    EXPECT_EQ(Zelu::currentElevation(), 3);
    EXPECT_EQ(Zelu::pointElevation(point), 3);
    XoGeMatrix3d matrix;
    EXPECT_EQ(Zelu::elevationMatrix(matrix).translation().z, 3);
}

TEST_F(Coordinates, ViewAxesTurnWithTheTwist) {
    const XoGeMatrix3d straight = Zelu::viewMatrix();
    setView(100, 0.5);
    const XoGeMatrix3d twisted = Zelu::viewMatrix();
    EXPECT_TRUE(twisted.isScaledOrtho());
    const XoGeMatrix3d turn = XoGeMatrix3d::rotation(-0.5, Zelu::viewDirection());
    EXPECT_TRUE(twisted.isEqualTo(turn * straight));

    const XoGePoint3d point(3, 4, 0);
    EXPECT_TRUE(Zelu::dcsToWcs(Zelu::wcsToDcs(point)).isEqualTo(point));
}

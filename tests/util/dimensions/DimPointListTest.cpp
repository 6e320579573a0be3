#include "util/dimensions/DimPointList.h"

#include "base/layerkeys/LayerKeys.h"
#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/AskingTest.h"

namespace {

class Dimensioning : public AskingTest {
protected:
    struct Point {
        double param;
        int32_t kind;
        XoGePoint3d place;
    };
    Dimensioning() {
        database()->header().set(XoDbSetting::DimensionRowIncrement, 10.0);
        database()->header().set(XoDbSetting::DimensionScale, 1.0);
    }
    static void fill(ZelDimPointList& list, const std::vector<Point>& points) {
        for (const Point& one : points) {
            auto point = std::make_unique<ZelDimPoint>();
            point->setParam(one.param);
            point->setKind(one.kind);
            point->setPoint(one.place);
            list.insert(std::move(point));
        }
    }
    void draw(const ZelDimPointList& list, bool onLeft) {
        askWith([&] { return list.drawDimensions(onLeft), 0; }, L"");
    }
    // Returns each dimension as "<measured value>@<height>", and erases it.
    std::string takeDimensions() {
        std::ostringstream text;
        XoDbObjectIdArray ids;
        {
            const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId());
            ids = space->entityIds();
        }
        for (const XoDbObjectId id : ids) {
            const XoDbOpened<XoDbDimension> one(id, XoDb::OpenMode::ForWrite);
            EXPECT_EQ(one->layer(), L"A-ANNO-DIMS");
            if (const auto* linear = xoCast<XoDbRotatedDimension>(one.get()))
                text << std::round(linear->measurement() * 1e3) / 1e3 << '@' << linear->dimLinePoint().y << ' ';
            else if (const auto* angular = xoCast<XoDb3PointAngularDimension>(one.get()))
                text << std::round(angular->measurement() * 180 / std::numbers::pi) << '@'
                     << angular->arcPoint().distanceTo(angular->centerPoint()) << ' ';
            one->erase();
        }
        return text.str();
    }
};

}  // namespace

TEST_F(Dimensioning, StacksRowsAlongALine) {
    ZelDimPointList list;
    list.setCurve(std::make_unique<XoGeLineSeg3d>(XoGePoint3d(0, 0, 0), XoGePoint3d(100, 0, 0)), XoGeVector3d::kZAxis);
    fill(list, {{0.5, 1, {50, 8, 0}}, {0, 0, {0, 0, 0}}, {1, 0, {100, 0, 0}}, {0.3, 2, {30, 0, 0}}});
    fill(list, {{0.5, 1, {50, 2, 0}}, {0.5, 1, {50, 5, 0}}});
    ASSERT_EQ(list.count(), 4);
    EXPECT_EQ(list.at(2)->point().y, 2) << "the nearest one is kept";
    draw(list, true);
    EXPECT_EQ(takeDimensions(), "30@0 20@0 50@0 50@10 50@10 100@20 ");
    draw(list, false);
    EXPECT_EQ(takeDimensions(), "30@0 20@0 50@0 50@-10 50@-10 100@-20 ");

    ZelDimPointList plain;
    plain.setCurve(std::make_unique<XoGeLineSeg3d>(XoGePoint3d(0, 0, 0), XoGePoint3d(100, 0, 0)), XoGeVector3d::kZAxis);
    fill(plain, {{0, 0, {0, 0, 0}}});
    draw(plain, true);
    EXPECT_EQ(takeDimensions(), "");
    fill(plain, {{1, 0, {100, 0, 0}}});
    draw(plain, true);
    EXPECT_EQ(takeDimensions(), "100@0 ") << "two points need no overall dimension";
    plain.merge(list);
    EXPECT_EQ(list.count(), 0);
    EXPECT_EQ(plain.count(), 4);
}

TEST_F(Dimensioning, MeasuresAnglesAlongAnArc) {
    constexpr double kRight = std::numbers::pi / 2;
    ZelDimPointList list;
    list.setCurve(
        std::make_unique<XoGeCircArc3d>(XoGePoint3d(), XoGeVector3d::kZAxis, XoGeVector3d::kXAxis, 15, 0, 2 * kRight),
        XoGeVector3d::kZAxis);
    fill(list, {{0, 0, {15, 0, 0}}, {kRight, 5, {0, 15, 0}}, {2 * kRight, 0, {-15, 0, 0}}});
    draw(list, true);
    EXPECT_EQ(takeDimensions(), "90@15 90@15 180@25 ");
    database()->header().set(XoDbSetting::DimensionScale, 2.0);
    draw(list, false);
    EXPECT_EQ(takeDimensions(), "90@15 90@15 180@1 ") << "the row doesn't fit inside the arc";
}

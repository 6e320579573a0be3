/*
 * Checks how polygons take their shape from points, profiles and closed curves, refuse outlines
 * that cross themselves, and are drawn and saved. The fixture makes squares, adds entities to
 * model space and measures a drawing through its extents. Areas serve as the main proof of a
 * shape, since they show scaling, holes and arcs in one number. Refused input must return an error
 * and leave the polygon or definition as it was.
 */
#include "base/profiles/Polygon.h"

#include <numbers>

#include "base/display/CollectingStreams.h"
#include "base/profiles/PolygonStyle.h"
#include "base/profiles/ProfileDef.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

class Polygons : public BaseTest {
protected:
    // The drawing owns the entity once it is appended, so the pointer is released, not deleted.
    // Closing it lets the tests open it by id.
    template <class T>
    XoDbObjectId add(std::unique_ptr<T> entity) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), OpenMode::ForWrite);
        EXPECT_EQ(space->append(entity.get(), id), ErrorStatus::Ok);
        entity.release()->close();
        return id;
    }
    static std::unique_ptr<ZelDbPolygon> square(double side) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        // The last point repeats the first, which the outline has to accept.
        EXPECT_EQ(polygon->setOutline({{0, 0}, {side, 0}, {side, side}, {0, side}, {0, 0}}), ErrorStatus::Ok);
        return polygon;
    }
    // The result is the drawn width along x, rounded, and not a number of edges. A full square of
    // side 10 gives 10.
    static int edgesDrawn(const ZelDbPolygon& polygon) {
        ZelDispItems items;
        polygon.displayItems(ZelDbDispRepPolygon(), items);
        ZelStreamExtents stream(nullptr);
        EXPECT_EQ(items.size(), 1U);
        items[0]->draw(stream);
        return static_cast<int>(std::lround(stream.extents().size().x));
    }
};

}  // namespace

TEST_F(Polygons, NormalMakesTheVerticesCounterClockwise) {
    // A square of 100 with a notch of 25 cut in from the top, hence the area of 75.
    const XoArray<XoGePoint3d> hollow{
        {5, 5, 2}, {0, 10, 2}, {0, 0, 2}, {10, 0, 2}, {10, 10, 2}};  // first corner inward
    const XoArray<XoGePoint3d> upright{{1, 0, 0}, {4, 0, 0}, {4, 0, 3}, {1, 0, 3}, {1, 0, 0}};
    // The first and third edges cross at about (1.7, 1.7), so no normal can make this an outline.
    const XoArray<XoGePoint3d> crossed{{0, 0, 0}, {4, 4, 0}, {4, 0, 0}, {0, 3, 0}};
    const struct {
        const XoArray<XoGePoint3d>& points;
        XoGeVector3d normal;
        double area;
    } cases[] = {{hollow, {0, 0, 1}, 75}, {upright, {0, -1, 0}, 9}};
    for (const auto& c : cases) {
        bool isCounterClockwise = false;
        // Turning the normal round changes only the direction that is reported, not whether the
        // points form an outline.
        EXPECT_TRUE(ZelDbPolygon::isOutline(c.points, c.normal, isCounterClockwise));
        EXPECT_TRUE(isCounterClockwise);
        EXPECT_TRUE(ZelDbPolygon::isOutline(c.points, -c.normal, isCounterClockwise));
        EXPECT_FALSE(isCounterClockwise);

        ZelDbPolygon polygon;
        // In the hollow shape the first two edges are not perpendicular, so the plane gets skew
        // directions and the polygon must still keep true lengths and areas.
        const XoGeVector3d first = c.points[1] - c.points[0], second = c.points[2] - c.points[1];
        ASSERT_EQ(polygon.setVertices(c.points, XoGePlane(c.points[0], first, second)), ErrorStatus::Ok);
        EXPECT_TRUE(polygon.normal().isEqualTo(c.normal));
        EXPECT_TRUE(polygon.location().isEqualTo(c.points[0]));
        EXPECT_NEAR(polygon.profile()->area(), c.area, 1e-9);
        // Segment 1 starts at the second vertex. Mapped to the world it must meet the second
        // point, which shows that order and starting point were kept.
        const XoGePoint2d second2d = polygon.profile()->ringAt(0)->segmentAt(1)->start();
        EXPECT_TRUE((polygon.localToWorld() * XoGePoint3d(second2d.x, second2d.y, 0)).isEqualTo(c.points[1]));
    }
    bool isCounterClockwise = false;
    EXPECT_FALSE(ZelDbPolygon::isOutline(crossed, {0, 0, 1}, isCounterClockwise));
    EXPECT_EQ(ZelDbPolygon().setVertices(crossed, XoGePlane()), ErrorStatus::InvalidInput);
}

TEST_F(Polygons, RefusedShapeChangesNothingAndFormerProfileStaysValid) {
    const std::unique_ptr<ZelDbPolygon> polygon = square(10);
    // This shared pointer keeps the old profile alive. A new outline has to replace the profile
    // rather than alter it, or the area of 100 checked below would change.
    const std::shared_ptr<const ZelGeProfile> former = polygon->profile();
    EXPECT_EQ(polygon->setOutline({{0, 0}, {5, 5}, {5, 0}, {0, 4}}), ErrorStatus::InvalidInput);
    EXPECT_EQ(polygon->setProfile(nullptr), ErrorStatus::InvalidInput);
    EXPECT_EQ(polygon->profile(), former);
    ASSERT_EQ(polygon->setOutline({{0, 0}, {0, 3}, {3, 3}, {3, 0}}), ErrorStatus::Ok);  // clockwise
    EXPECT_NEAR(polygon->profile()->area(), 9, 1e-9);
    EXPECT_NEAR(former->area(), 100, 1e-9);

    double area = 0;
    EXPECT_EQ(polygon->area(area), ErrorStatus::Ok);
    EXPECT_NEAR(area, 9, 1e-9);
    // Doubling the lengths makes the area four times as large: 9 becomes 36.
    polygon->transformWithSizes(XoGeMatrix3d::scaling(2));
    EXPECT_NEAR(polygon->profile()->area(), 36, 1e-9);
}

TEST_F(Polygons, HiddenEdgesAreSavedAndNotDrawn) {
    std::unique_ptr<ZelDbPolygon> polygon = square(10);
    EXPECT_EQ(edgesDrawn(*polygon), 10);
    // The polygon hands out its profile as const, so the changes are made to a copy and set as a
    // whole.
    auto profile = std::make_unique<ZelGeProfile>(*polygon->profile());
    profile->addRing(ZelGeRing(std::vector<XoGePoint2d>{{2, 2}, {2, 4}, {4, 4}, {4, 2}}));  // a hole
    // Edges 0 to 2 are the bottom, right and top. Only the left one, at x = 0, stays visible.
    for (int edge : {0, 1, 2})
        profile->ringAt(0)->segmentAt(edge)->setVisible(false);
    // A bulge below 1 is flatter than a half circle, so the arc stays between x = 2 and x = 4 and
    // the drawn width is 4.
    profile->ringAt(1)->segmentAt(3)->setBulge(0.5);
    ASSERT_EQ(polygon->setProfile(std::move(profile)), ErrorStatus::Ok);
    const double area = polygon->profile()->area();
    {
        // The block closes the style and its dictionary before the drawing is saved.
        ZelDbPolygonStyleDictionary styles(m_database);
        styles.open();
        const XoDbOpened<ZelDbPolygonStyle> standard(styles.idOf(Zel::kStandardName), OpenMode::ForWrite);
        ASSERT_TRUE(standard);
        standard->setHidesLineworkBelow(true);
    }
    add(std::move(polygon));

    const std::wstring path = xoFromUtf8(m_home.string()) + L"/Polygons.dwg";
    ASSERT_EQ(m_database->saveAs(path.c_str()), ErrorStatus::Ok);
    XoDbDatabase again({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(again.readDwgFile(path.c_str()), ErrorStatus::Ok);
    int count = 0;
    again.forEachObject(ZelDbPolygon::desc(), [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbPolygon> read(id);
        ++count;
        EXPECT_NEAR(read->profile()->area(), area, 1e-9);
        EXPECT_FALSE(read->profile()->ringAt(0)->segmentAt(2)->visible());
        EXPECT_TRUE(read->profile()->ringAt(0)->segmentAt(3)->visible());
        EXPECT_EQ(edgesDrawn(*read), 4);  // the left edge and the hole
        const XoDbOpened<ZelDbPolygonStyle> readStyle(read->styleId());
        EXPECT_TRUE(readStyle && readStyle->hidesLineworkBelow());
    });
    // Without this count the test would also pass if no polygon had been read, as the checks above
    // run once per polygon found.
    EXPECT_EQ(count, 1);
}

TEST_F(Polygons, AreMadeFromClosedCurves) {
    const auto polyline = [&](std::vector<XoDbPolyline::Vertex> vertices, bool isClosed) {
        auto made = std::make_unique<XoDbPolyline>();
        made->setVertices(std::move(vertices));
        made->setClosed(isClosed);
        made->setElevation(7);
        return add(std::move(made));
    };
    using Conversion = ZelDbPolygon::Conversion;
    // The second case has a straight side of 4 closed by an arc of bulge 1, a half circle of
    // radius 2, so its area is pi x 4 / 2.
    const double halfDisc = std::numbers::pi * 4 / 2;
    const struct {
        XoDbObjectId curve;
        Conversion expected;
        double area;
    } cases[] = {
        {polyline({{{3, 3}}, {{3, 8}}, {{8, 8}}, {{8, 3}}}, true), Conversion::Made, 25},
        {polyline({{{3, 3}}, {{7, 3}, 1}}, true), Conversion::Made, halfDisc},
        {polyline({{{0, 0}}, {{5, 0}}, {{5, 5}}}, false), Conversion::NotClosed, 0},
        {polyline({{{0, 0}}, {{5, 5}}, {{5, 0}}, {{0, 4}}}, true), Conversion::NoOutline, 0},
        {XoDbObjectId(), Conversion::NoOutline, 0},
    };
    // The pattern supplies properties such as the colour, while the shape comes from the curve.
    const std::unique_ptr<ZelDbPolygon> pattern = square(1);
    pattern->setColorIndex(5);
    for (const auto& c : cases) {
        std::unique_ptr<ZelDbPolygon> made;
        EXPECT_EQ(ZelDbPolygon::fromEntity(c.curve, *pattern, made), c.expected);
        ASSERT_EQ(made != nullptr, c.expected == Conversion::Made);
        if (!made)
            continue;
        EXPECT_NEAR(made->profile()->area(), c.area, 1e-9);
        // The polygon sits at the first vertex of the curve, at its elevation of 7.
        EXPECT_TRUE(made->location().isEqualTo({3, 3, 7}));
        EXPECT_EQ(made->colorIndex(), 5);
    }
}

TEST_F(Polygons, DefinitionKeepsItsShapeWhenANewOneIsRefused) {
    ZelDbProfileDef definition;
    EXPECT_TRUE(definition.profile()->isEmpty());
    const ZelGeProfile square(ZelGeRing(std::vector<XoGePoint2d>{{0, 0}, {4, 0}, {4, 4}, {0, 4}}));
    const ZelGeProfile crossed(ZelGeRing(std::vector<XoGePoint2d>{{0, 0}, {5, 5}, {5, 0}, {0, 4}}));
    ASSERT_EQ(definition.setProfile(square, {1, 2}), ErrorStatus::Ok);
    // The refusal must cover both arguments: the insertion point stays at (1, 2) along with the
    // square.
    EXPECT_EQ(definition.setProfile(crossed, {9, 9}), ErrorStatus::InvalidInput);
    EXPECT_NEAR(definition.profile()->area(), 16, 1e-9);
    EXPECT_EQ(definition.insertionPoint().y, 2);
    // The insertion point scales with the shape: the area grows by 10 x 10 from 16 to 1600, and y
    // from 2 to 20.
    definition.transformWithSizes(XoGeMatrix3d::scaling(10));
    EXPECT_NEAR(definition.profile()->area(), 1600, 1e-9);
    EXPECT_EQ(definition.insertionPoint().y, 20);
}

/*
 * Checks where an entity ends up when it is anchored to a host, and how it follows when the host
 * or the entity itself is moved. Walls are tied to a curve, another wall or a grid through
 * anchor(), and isAt() compares the outcome with a location worked out by hand. Setting an anchor
 * or a location is expected to place the entity at once. After a host has moved, the tests call
 * update() first, which carries out the updates of the database.
 */
#include "base/anchors/CellAnchor.h"
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/Frames.h"
#include "base/anchors/LeaderAnchor.h"
#include "base/anchors/TagAnchor.h"
#include "base/data/Append.h"
#include "base/entity/Prisms.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "base/relations/Updates.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;
using Anchorable = XoDbOpened<ZelDbAnchorableEntity>;
using Curve = ZelDbCurveAnchor;

class Anchors : public BaseTest {
protected:
    // Uses EXPECT because a function that returns a value can't contain an ASSERT. After a failure
    // the test goes on with whatever the id holds.
    XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(entity), &id, m_database), ErrorStatus::Ok);
        return id;
    }
    XoDbObjectId wall(const XoGePoint3d& location = {}) {  // 4 long, 1 wide, 3 high
        auto made = std::make_unique<ZelDbWall>();
        made->setSize(4, 1, 3);
        made->setLocation(location);
        return add(std::move(made));
    }
    // Runs along x from the origin, so a distance along the curve is simply an x coordinate.
    XoDbObjectId line() { return add(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(100, 0, 0))); }

    // Returns the refusal of the host if there is one, otherwise the result of setAnchor(). setUp
    // runs before the entity receives the anchor, so that it is placed with the finished settings.
    template <class Anchor>
    static ErrorStatus anchor(XoDbObjectId entity, XoDbObjectId host, const std::function<void(Anchor&)>& setUp = {}) {
        auto made = std::make_unique<Anchor>();
        if (const ErrorStatus status = made->setHostId(host); status != ErrorStatus::Ok)
            return status;
        if (setUp)
            setUp(*made);
        return Anchorable(entity, kWrite)->setAnchor(std::move(made));
    }
    static void transform(XoDbObjectId id, const XoGeMatrix3d& matrix) {
        EXPECT_EQ(XoDbOpened<XoDbEntity>(id, kWrite)->transformBy(matrix), ErrorStatus::Ok);
    }
    void update() { zelBaseSession()->updates(m_database)->carryOut(); }
    static testing::AssertionResult isAt(XoDbObjectId id, const XoGePoint3d& expected) {
        const XoGePoint3d at = Anchorable(id)->location();
        return at.distanceTo(expected) < 1e-6 ? testing::AssertionSuccess()
                                              : testing::AssertionFailure() << at.x << "," << at.y << "," << at.z;
    }

    void SetUp() override { zelBaseSession()->updates(m_database); }
};

// The bays are equal: bays(20, 2) has edges at 0, 10 and 20.
ZelLayoutAxis bays(double extent, int32_t count) {
    ZelLayoutAxis axis(extent);
    axis.divideIntoBays(count);
    return axis;
}

TEST_F(Anchors, CurvePositionsAlignTheBoxOfTheEntity) {
    // A wall's location is at its lower end in x and z but in the middle of its width. For "lower
    // edges", y is 2 + 0.5 = 2.5 and z is 1 - 1.5 = -0.5. For "upper edges", x is 100 - 30 - 4 =
    // 66, y is -2 - 0.5 = -2.5 and z is -3. The last case shows that the line goes on straight
    // beyond its end at 100.
    const struct {
        const char* name;
        Curve::PositionAlong along;
        Curve::Position across, vertical;
        XoGePoint3d location;
    } cases[] = {
        {"middle", {Curve::kMiddle, 30}, {}, {Curve::kBottom}, {28, 0, 0}},
        {"lower edges", {Curve::kLowerEdge, 30}, {Curve::kLowerEdge, 2}, {Curve::kCenter, 1}, {30, 2.5, -0.5}},
        {"upper edges", {Curve::kUpperEdge, -30, Curve::kEnd}, {Curve::kUpperEdge, -2}, {Curve::kTop}, {66, -2.5, -3}},
        {"beyond the end", {Curve::kLowerEdge, 110}, {}, {Curve::kBottom}, {110, 0, 0}},
    };
    const XoDbObjectId host = line();
    for (const auto& c : cases) {
        const XoDbObjectId id = wall();
        anchor<Curve>(id, host, [&](Curve& made) {
            made.setPositionAlongCurve(c.along);
            made.setPositionAcrossCurve(c.across);
            made.setPositionVertical(c.vertical);
        });
        EXPECT_TRUE(isAt(id, c.location)) << c.name;
    }
}

TEST_F(Anchors, CurveAnchorReproducesAnyPlaceBesideAnArc) {
    // So far from the origin a double resolves only about 2e-9, which leaves little room for
    // rounding below the tolerance of 1e-6.
    const XoGePoint3d centre(1e7, -1e7, 0);
    const XoDbObjectId arc = add(std::make_unique<XoDbArc>(centre, XoGeVector3d::kZAxis, 50, 0, ZelGe::halfTurn)),
                       id = wall();
    ASSERT_EQ(anchor<Curve>(id, arc), ErrorStatus::Ok);
    const XoGePoint3d target = centre + XoGeVector3d(10, 40, 2);
    Anchorable(id, kWrite)->setLocation(target);
    EXPECT_TRUE(isAt(id, target));
    EXPECT_EQ(ZelOpenedAnchor<Curve>(*Anchorable(id))->rotation(), 0) << "a move keeps the entity along the curve";

    for (const XoGeMatrix3d& change : {XoGeMatrix3d::rotation(1, XoGeVector3d::kZAxis, centre + XoGeVector3d(0, 45, 0)),
                                       XoGeMatrix3d::mirroring(centre, XoGeVector3d::kXAxis)}) {
        const Anchorable entity(id, kWrite);
        entity->transformBy(change);
        const XoGeMatrix3d wanted = entity->localToWorld();
        // Setting the location it already has must change nothing: the anchor itself has to
        // reproduce the rotation or the mirroring. The second change is applied on top of the
        // first.
        entity->setLocation(entity->location());
        EXPECT_TRUE(Zel::hasSameAxes(entity->localToWorld(), wanted));
        EXPECT_LT(entity->location().distanceTo(Zel::originOf(wanted)), 1e-6);
    }
}

TEST_F(Anchors, RingsAndUnusableCurvesAreRefused) {
    const XoDbObjectId first = wall(), second = wall(), third = wall();
    ASSERT_EQ(anchor<Curve>(second, first), ErrorStatus::Ok);
    ASSERT_EQ(anchor<ZelDbObjectAnchor>(third, second), ErrorStatus::Ok);
    // Third already hangs on second and second on first, so this would close a ring of three. The
    // next line tries a ring of one.
    EXPECT_EQ(anchor<Curve>(first, third), ErrorStatus::InvalidInput);
    EXPECT_EQ(anchor<ZelDbObjectAnchor>(first, first), ErrorStatus::InvalidInput);
    EXPECT_EQ(anchor<Curve>(first, add(std::make_unique<ZelDbSpace>())), ErrorStatus::InvalidInput);
    EXPECT_FALSE(Anchorable(first)->isAnchored());
}

TEST_F(Anchors, ChainIsUpdatedHostsFirst) {
    const XoDbObjectId host = line(), a = wall(), b = wall({0, 10, 0}), c = wall({0, 20, 0});
    anchor<Curve>(a, host, [](Curve& made) { made.setPositionAlongCurve({Curve::kLowerEdge}); });
    anchor<ZelDbObjectAnchor>(b, a);
    anchor<ZelDbObjectAnchor>(c, b);
    update();
    // Puts b among the changes ahead of the line. If updates ran in the order of the changes, b
    // and c would follow a wall that hasn't moved yet.
    Anchorable(b, kWrite)->setDescription(L"changed before the line");
    transform(host, XoGeMatrix3d::translation({5, 0, 0}));
    update();
    EXPECT_TRUE(isAt(c, {5, 20, 0}));

    // Reports the chain in reverse, with the last entity first and the host last.
    zelBaseSession()->updates(m_database)->changed({c, b, a, host});
    update();
    EXPECT_TRUE(isAt(c, {5, 20, 0})) << "a second update moves nothing";
}

TEST_F(Anchors, ObjectAndTagAnchorsCarryTheirEntities) {
    const XoDbObjectId host = wall(), plain = line();
    const XoDbObjectId carried = wall({2, 0, 0}), along = wall({3, 0, 0}), fixed = wall({4, 0, 0}),
                       free = wall({5, 0, 0}), onLine = wall({6, 0, 0});
    anchor<ZelDbObjectAnchor>(carried, host);
    anchor<ZelDbObjectAnchor>(along, host);
    anchor<ZelDbConstrainedTagAnchor>(fixed, host, [](auto& made) { made.setFixedRotation(true); });
    anchor<ZelDbFreeTagAnchor>(free, host);
    anchor<ZelDbConstrainedTagAnchor>(onLine, plain, [](auto& made) { made.setHostTransform({}); });

    const XoGeMatrix3d turn = XoGeMatrix3d::rotation(ZelGe::quarterTurn, XoGeVector3d::kZAxis);
    transform(host, turn);
    // Turns this wall as its host was turned, before the one update. Were it carried along as
    // well, it would go from (0, 3) on to (-3, 0).
    transform(along, turn);
    transform(plain, XoGeMatrix3d::translation({0, 7, 0}));
    update();
    EXPECT_TRUE(isAt(carried, {0, 2, 0}));
    EXPECT_NEAR(Anchorable(carried)->rotation(), ZelGe::quarterTurn, 1e-9);
    EXPECT_TRUE(isAt(along, {0, 3, 0})) << "moved together with its host, it moves once";
    EXPECT_TRUE(isAt(fixed, {0, 4, 0}));
    EXPECT_NEAR(Anchorable(fixed)->rotation(), 0, 1e-9);
    EXPECT_TRUE(isAt(free, {5, 0, 0}));
    EXPECT_TRUE(isAt(onLine, {6, 7, 0}));
}

TEST_F(Anchors, ScaledEntityFillsItsCellOrVolume) {
    auto flat = std::make_unique<ZelDbLayoutGrid2d>();
    flat->setAxes({bays(20, 2), bays(6, 1)});
    auto volume = std::make_unique<ZelDbLayoutGrid3d>();
    volume->setAxes({bays(20, 2), bays(6, 1), bays(8, 1)});
    // The second cell spans x from 10 to 20 and y from 0 to 6. A distance of 1 on each side leaves
    // 8 by 4, starting at x = 11 with the middle at y = 3. The cell leaves the height of 3 alone,
    // but the volume, 8 high, makes it 8 - 2 = 6 from z = 1.
    const auto fillSecondCell = [](ZelDbCellAnchor& made) {
        made.setHostIndex(2);
        made.setUseHostNormal(true);
        made.setScaling(true);
        made.setScalingDistance(1);
    };
    const XoDbObjectId inCell = wall(), inVolume = wall();
    anchor<ZelDbCellAnchor>(inCell, add(std::move(flat)), fillSecondCell);
    anchor<ZelDbVolumeAnchor>(inVolume, add(std::move(volume)), fillSecondCell);
    EXPECT_TRUE(isAt(inCell, {11, 3, 0}));
    EXPECT_TRUE(Anchorable(inCell)->anchoredExtents().size().isEqualTo({8, 4, 3}));
    EXPECT_TRUE(isAt(inVolume, {11, 3, 1}));
    EXPECT_TRUE(Anchorable(inVolume)->anchoredExtents().size().isEqualTo({8, 4, 6}));

    // The point only selects the first cell, from 0 to 10. Scaling then decides the place within
    // it, hence (1, 3) and not (4, 5).
    Anchorable(inCell, kWrite)->setLocation({4, 5, 0});
    EXPECT_TRUE(isAt(inCell, {1, 3, 0}));

    Anchorable(inCell, kWrite)->setLocation({1, 3, 10});
    EXPECT_TRUE(isAt(inCell, {1, 3, 10})) << "on the next storey";
    // Goes 10 down and 10 along x in one move, which has to select the second cell again.
    Anchorable(inCell, kWrite)->setLocation({11, 3, 0});
    EXPECT_EQ(ZelOpenedAnchor<ZelDbCellAnchor>(*Anchorable(inCell))->hostIndex(), 2) << "down and as far to the side";
}

TEST_F(Anchors, LeaderIsDrawnAndRedirectedByAMove) {
    auto grid = std::make_unique<ZelDbLayoutGrid2d>();
    grid->setAxes({bays(20, 2), bays(6, 1)});
    const XoDbObjectId id = wall();
    // The second node is at (10, 0). The first extension goes 5 down to (10, -5), the second 2
    // along x to (12, -5).
    anchor<ZelDbLeaderAnchor>(id, add(std::move(grid)), [](ZelDbLeaderAnchor& made) {
        made.setHostIndex(2);
        made.setDirection(-ZelGe::quarterTurn);
        made.setFirstExtension(5);
        made.setSecondExtension(2);
    });
    EXPECT_TRUE(isAt(id, {12, -5, 0}));
    XoDbExtents drawn;
    ASSERT_EQ(Anchorable(id)->getGeomExtents(drawn), ErrorStatus::Ok);
    // The wall itself starts at x = 12, so the extents reach the node only if the leader is part
    // of them.
    EXPECT_TRUE(drawn.contains({10, 0, 0}, 1e-9));

    // The second extension still takes 2 along x, which leaves 3 across and 4 down for the first.
    // Its length stays 5, as 9 + 16 = 25, so only its direction changes.
    Anchorable(id, kWrite)->setLocation({15, -4, 0});
    EXPECT_TRUE(isAt(id, {15, -4, 0}));
    EXPECT_NEAR(ZelOpenedAnchor<ZelDbLeaderAnchor>(*Anchorable(id))->firstExtension(), 5, 1e-9);
}

}  // namespace

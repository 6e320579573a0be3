// What is dragged ends where the cursor shows it, on the plane of its grip. Each kind of object is tried in several
// views and user coordinate systems.
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/entity/Prisms.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/profiles/Polygon.h"
#include "host/db/Database.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "tests/grips/GripTest.h"

namespace {

// Makes an entity with its default values. The common signature lets the tables below hold these
// functions as pointers, and the pointer also serves to recognise a kind.
template <class Entity>
std::unique_ptr<XoDbEntity> make() {
    return std::make_unique<Entity>();
}
std::unique_ptr<XoDbEntity> makeLine() {
    return std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(100, 0, 0));
}
std::unique_ptr<XoDbEntity> makePolyline() {
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->setVertices({{.point = {0, 0}}, {.point = {100, 0}}, {.point = {100, 50}}});
    return polyline;
}
std::unique_ptr<XoDbEntity> makePolygon() {
    auto polygon = std::make_unique<ZelDbPolygon>();
    polygon->setOutline({{0, 0}, {100, 0}, {100, 50}, {0, 50}});
    return polygon;
}

// Shared by the tests that go through all kinds. They call make again for each placement, because
// place() takes the entity over.
const struct Kind {
    const char* name;
    std::unique_ptr<XoDbEntity> (*make)();
    bool hasOwnPlane;  // otherwise its grips move parallel to the UCS
} kKinds[] = {
    {"line", &makeLine, false},
    {"block reference", &make<XoDbBlockReference>, false},
    {"wall", &make<ZelDbWall>, false},
    {"box", &make<ZelDbMassElem>, false},
    {"grid", &make<ZelDbLayoutGrid2d>, false},
    {"mask", &make<ZelDbMaskBlockRef>, false},
    {"text", &make<XoDbText>, false},
    {"polyline", &makePolyline, true},
    {"multi-view block", &make<ZelDbMvBlockRef>, true},
    {"polygon", &makePolygon, true},
};

// The rightmost factor acts first: a turn by 0.6 about an oblique axis, then the shift. The
// resulting plane is parallel to no coordinate plane, so confusing plane and world coordinates
// shows in the results.
const XoGeMatrix3d kTilted =
    XoGeMatrix3d::translation({20, 30, 40}) * XoGeMatrix3d::rotation(0.6, XoGeVector3d(1, 2, 0.5).normal());

class GripPlanes : public GripTest {
protected:
    // Moves the entity by frame, adds it to the current space and makes it m_object. An object
    // placed earlier stays in the drawing; only m_object no longer refers to it.
    void place(std::unique_ptr<XoDbEntity> entity, const XoGeMatrix3d& frame) {
        session().check([&] {
            entity->transformBy(frame);
            m_object = xoedAddToCurrentSpace(std::move(entity));
        });
        run();
    }
    // Asks whoever provides the object's grips: the grip manager if it is responsible, otherwise
    // the entity itself. The object must have at least one grip.
    XoGePoint3d firstGrip(XoDbObjectId object) const {
        if (xoedGripProvider(object) == &ZelGripManager::instance())
            return ZelGripManager::instance().grips(object)[0]->point();
        XoArray<XoGePoint3d> points;
        XoDbOpened<XoDbEntity>(object)->gripPoints(points);
        return points.front();
    }
    // The depth is dropped, so points behind one another in the view count as the same place.
    XoGePoint2d onScreen(const XoGePoint3d& world) const {
        return (XoGsViewState::current(database()).worldToDisplay() * world).convert2d();
    }
    // A failing ASSERT leaves only this function; the test that called it goes on.
    static void setUcs(const XoGeMatrix3d& ucs) { ASSERT_EQ(xoedSetCurrentUCS(ucs), XoResult::Normal); }
};

// Ten kinds in four frames, three coordinate systems, three views and two inputs make 720 drags.
// Being under the cursor leaves the depth open, and being on the plane leaves the place on it
// open; the two checks together settle the point.
TEST_F(GripPlanes, DraggedPointIsUnderTheCursorOnThePlaneOfItsGrip) {
    // The last frame is far from the origin, where doubles are coarser; the tolerance below grows
    // accordingly.
    const XoGeMatrix3d frames[] = {
        {}, XoGeMatrix3d::translation({0, 0, 50}), kTilted, XoGeMatrix3d::translation({1e7, 1e7, 50})};
    const XoGeMatrix3d systems[] = {
        {}, XoGeMatrix3d::translation({5, -7, 9}) * XoGeMatrix3d::rotation(1, XoGeVector3d::kZAxis), kTilted};
    const XoGeVector3d views[] = {{0, 0, 1}, {1, -1, 1}, {-0.2, 0.3, -1}};
    const struct {
        const char* name;
        Token token;
    } inputs[] = {{"clicked", Token::click({33, -21})}, {"typed", Token::typed(L"33,-21\n")}};

    for (const Kind& kind : kKinds) {
        for (const XoGeMatrix3d& frame : frames) {
            place(kind.make(), frame);
            const XoGePoint3d before = firstGrip(m_object);
            for (const XoGeMatrix3d& ucs : systems) {
                for (const XoGeVector3d& view : views) {
                    for (const auto& input : inputs) {
                        const bool isTyped = input.token.kind == Token::Kind::Text;
                        // A typed x,y fixes a place as seen along the Z axis of the UCS, whatever
                        // the view. Looking along that axis makes the comparison on the screen
                        // valid for it.
                        lookAlong(isTyped ? ucs * XoGeVector3d::kZAxis : view);
                        setUcs(ucs);
                        XoGePoint2d cursor;
                        // Taken during the drag, just before the input, so that it is measured in
                        // the view and UCS that apply to the input.
                        drag(before, {Token::probe([&] {
                                          cursor = onScreen(xoedUcsToWorld({33, -21, 0}));
                                      }),
                                      input.token});
                        const XoGePoint3d after = firstGrip(m_object);
                        // The plane of movement is the entity's own, turned with its frame, or one
                        // parallel to the UCS.
                        const XoGeVector3d normal = (kind.hasOwnPlane ? frame : ucs) * XoGeVector3d::kZAxis;
                        // For the frame at 1e7,1e7 the length is about 1.4e7, which gives 1.4e-5;
                        // near the origin the tolerance stays at 1e-6.
                        const double tolerance = 1e-6 * std::max(1.0, before.asVector().length() / 1e6);
                        EXPECT_LT(onScreen(after).distanceTo(cursor), tolerance)
                            << kind.name << " " << input.name << xoToUtf8(output());
                        EXPECT_LT(std::abs((after - before).dotProduct(normal)), tolerance) << kind.name;
                        setUcs({});
                        // Takes the drag back, so that the stored start point also holds for the
                        // next round.
                        run(L"U\n");
                    }
                }
            }
        }
    }
}

// A click is carried along the view, here world Z, onto the tilted plane, whereas three typed
// coordinates lead to the nearest point of that plane. The two expected points therefore differ
// although the numbers entered are the same.
TEST_F(GripPlanes, ClickAtAWorldPointIsUnderTheCursorToo) {
    const XoGePoint3d corner = kTilted * XoGePoint3d(100, 50, 0);
    const struct {
        const char* name;
        Token token;
        XoGePoint3d expected;
    } cases[] = {
        {"clicked", Token::click({150, 120, 7}),
         XoGePoint3d(150, 120, 7).project(XoGePlane(corner, kTilted * XoGeVector3d::kZAxis), XoGeVector3d::kZAxis)},
        {"typed", Token::typed(L"150,120,7\n"),
         XoGePlane(corner, kTilted * XoGeVector3d::kZAxis).closestPoint({150, 120, 7})},
    };
    place(makePolygon(), kTilted);
    for (const auto& c : cases) {
        drag(corner, {c.token});
        const auto profile = XoDbOpened<ZelDbPolygon>(m_object)->profile();
        // Segment 2 starts at the third vertex, which is the dragged corner 100,50. The profile is
        // in the polygon's own plane, so kTilted has to take it back to world coordinates.
        const XoGePoint2d moved = profile->ringAt(0)->segmentAt(2)->start();
        EXPECT_EQ(shown(kTilted * XoGePoint3d(moved.x, moved.y, 0)), shown(c.expected)) << c.name;
        run(L"U\n");
    }
}

TEST_F(GripPlanes, GripsMoveTogetherWhicheverWasClickedLast) {
    // The parts lie in different planes. The first two entries are an edge midpoint and a corner
    // of one polygon, so a single drag changes one object through two grips.
    const struct {
        std::unique_ptr<XoDbEntity> (*make)();
        XoGeMatrix3d frame;
        XoGePoint3d grip;
    } parts[] = {
        {&makePolygon, {}, {50, 0, 0}},
        {&makePolygon, {}, {100, 50, 0}},
        {&makePolygon, XoGeMatrix3d::translation({300, 0, 0}), {300, 25, 0}},
        {&makePolygon, XoGeMatrix3d::translation({0, 300, 0}) * kTilted,
         XoGeMatrix3d::translation({0, 300, 0}) * kTilted * XoGePoint3d(100, 50, 0)},
        {&makePolyline, XoGeMatrix3d::translation({0, 500, 0}) * kTilted,
         XoGeMatrix3d::translation({0, 500, 0}) * kTilted * XoGePoint3d(100, 50, 0)},
        {&makeLine, XoGeMatrix3d::translation({0, -100, 50}), {100, -100, 50}},
        {&make<ZelDbWall>, XoGeMatrix3d::translation({0, -200, 10}), {0, -200, 10}},
        {&make<ZelDbMvBlockRef>, XoGeMatrix3d::translation({0, -300, 20}), {0, -300, 20}},
    };
    constexpr size_t kSamePolygon = 1;  // The second grip belongs to the first polygon.
    std::vector<XoDbObjectId> objects;
    // objects gets one entry per part, with the first polygon twice, so that the same index fits
    // both lists.
    for (size_t i = 0; i < std::size(parts); ++i) {
        if (i != kSamePolygon)
            place(parts[i].make(), parts[i].frame);
        objects.push_back(m_object);
    }
    // Writes the grip points of all parts as text, so that one comparison covers every object.
    const auto state = [&] {
        std::string text;
        for (const XoDbObjectId object : objects) {
            XoArray<XoGePoint3d> points;
            XoDbOpened<XoDbEntity>(object)->gripPoints(points);
            for (const XoGePoint3d& point : points)
                text += shown(point) + " ";
            text += "\n";
        }
        return text;
    };

    // The answers all mean a displacement of 10,-20 from the grip picked last, and all but the
    // first add 5 in height.
    const struct {
        const char* name;
        std::function<Token(const XoGePoint3d&)> answer;
    } inputs[] = {
        {"typed x,y", [](const XoGePoint3d&) { return Token::typed(L"@10,-20\n"); }},
        {"typed x,y,z", [](const XoGePoint3d&) { return Token::typed(L"@10,-20,5\n"); }},
        {"clicked in space",
         [](const XoGePoint3d& grip) {
             return Token::click({grip.x + 10, grip.y - 20, grip.z + 5});
         }},
    };

    const std::string before = state();
    for (const auto& input : inputs) {
        for (const XoGeVector3d& view : {XoGeVector3d(0, 0, 1), XoGeVector3d(0, -1, 0), XoGeVector3d(1, -1, 1)}) {
            lookAlong(view);
            std::string expected;
            std::vector<size_t> offered;  // Polygons have no grips in a view from the side.
            for (size_t i = 0; i < std::size(parts); ++i)
                if (xoedGripProvider(objects[i])->gripAt(objects[i], parts[i].grip, 1) >= 0)
                    offered.push_back(i);
            // With a single grip there would be no other order to compare, and with none the loop
            // below would pass without checking anything.
            ASSERT_GE(offered.size(), 3u);
            // Each offered grip has a turn as the last one, to which the answer refers. The first
            // turn supplies the expected state, and the others have to repeat it.
            for (const size_t last : offered) {
                session().feed(Token::select({objects.begin(), objects.end()}));
                // The other grips are picked beforehand, with true as the extra argument; the last
                // one is picked without it and followed by the answer.
                for (const size_t i : offered)
                    if (i != last)
                        session().feed(Token::grip(objects[i], parts[i].grip, true));
                session().feed(Token::grip(objects[last], parts[last].grip));
                session().feed(input.answer(parts[last].grip));
                run();
                if (expected.empty())
                    expected = state();
                EXPECT_EQ(state(), expected)
                    << input.name << " " << view.x << view.y << view.z << ", last " << last << xoToUtf8(output());
                // Without this check, turns in which nothing moves would agree with each other and
                // pass.
                EXPECT_NE(state(), before);
                run(L"U\n");
            }
            // Only the first input has no height. With height, the line's end 100,-100,50 goes to
            // 110,-120,55 and the wall's 0,-200,10 to 10,-220,15; without it they keep 50 and 10.
            const bool hasHeight = &input != &inputs[0];
            EXPECT_NE(expected.find(hasHeight ? "110,-120,55" : "110,-120,50"), std::string::npos) << expected;
            EXPECT_NE(expected.find(hasHeight ? "10,-220,15" : "10,-220,10"), std::string::npos) << expected;
        }
    }
}

TEST_F(GripPlanes, StretchMovesTiltedCornersAsFarAsTheViewShows) {
    // Seen from above, the corner 100,50 appears at y 50 * cos 60 = 25, inside the window, while
    // 100,0 is outside. A shift of 20 as seen takes 40 along the tilted plane and ends at y 45.
    place(makePolyline(), XoGeMatrix3d::rotation(std::acos(0.5), XoGeVector3d::kXAxis));  // 60 degrees
    run(L"STRETCH C 90,20 110,30 \n0,0 10,20\n");
    XoArray<XoGePoint3d> points;
    XoDbOpened<XoDbEntity>(m_object)->gripPoints(points);
    EXPECT_EQ(shown(points[1]), "100,0,0");
    EXPECT_NEAR(points[2].x, 110, 1e-9) << xoToUtf8(output());
    EXPECT_NEAR(points[2].y, 45, 1e-9);
}

// From the front, the cursor shows neither how far away a place is nor that a horizontal plane was left.
TEST_F(GripPlanes, PlaneSeenFromItsEdgeKeepsItsGrips) {
    lookAlong({0, -1, 0});
    for (const Kind& kind : kKinds) {
        if (kind.hasOwnPlane)
            continue;
        place(kind.make(), XoGeMatrix3d::translation({0, 7, 50}));
        const XoGePoint3d before = firstGrip(m_object);
        // Seen from this side a horizontal plane is only a line, so the click supplies x 33, while
        // y and z have to keep their values.
        drag(before, {Token::click({33, -21})});
        EXPECT_EQ(shown(firstGrip(m_object)), shown({33, before.y, before.z})) << kind.name;
    }
}

// The window encloses each object completely, so STRETCH has to shift it by the full 10,20,30 in
// each view, including the part along the line of sight.
TEST_F(GripPlanes, StretchMovesEveryObjectInsideTheWindowInEveryView) {
    const auto centre = [&] {
        XoDbExtents box;
        XoDbOpened<XoDbEntity>(m_object)->getGeomExtents(box);
        return box.centre();
    };
    for (const Kind& kind : kKinds) {
        if (kind.make == &make<XoDbBlockReference> || kind.make == &make<ZelDbMaskBlockRef> ||
            kind.make == &make<ZelDbMvBlockRef> || kind.make == &make<XoDbText>)
            continue;  // These are empty, so no window finds them.
        lookAlong({0, 0, 1});
        place(kind.make(), {});
        const XoGePoint3d before = centre();
        for (const XoGeVector3d& view :
             {XoGeVector3d(0, 0, 1), XoGeVector3d(0, -1, 0), XoGeVector3d(1, 0, 0), XoGeVector3d(1, -1, 1)}) {
            lookAlong(view);
            run(L"STRETCH C -900,-900,-900 900,900,900 \n0,0,0 10,20,30\n");
            EXPECT_EQ(shown(centre()), shown(before + XoGeVector3d(10, 20, 30)))
                << kind.name << " " << view.x << view.y << view.z << xoToUtf8(output());
            run(L"U\n");
        }
        // An object left behind would also be caught by the window for the next kind.
        run(L"ERASE ALL\n\n");
    }
}

TEST_F(GripPlanes, StretchInAFrontViewMovesTheCornersInsideTheWindow) {
    place(makePolygon(), {});
    lookAlong({0, -1, 0});
    // Here x and z span the screen and y is the depth, so the window from x 90 to 110 takes the
    // corners at x 100 by what the view shows. The shift of 15 moves the right side from 100 to
    // 115, while the corners at x 0 are outside and stay.
    run(L"STRETCH C 90,0,-10 110,0,10 \n0,0 15,0\n");
    const auto profile = XoDbOpened<ZelDbPolygon>(m_object)->profile();
    EXPECT_NEAR(profile->box().minX, 0, 1e-9);
    EXPECT_NEAR(profile->box().maxX, 115, 1e-9) << xoToUtf8(output());
}

}  // namespace

/*
 * Drags the grips of polygons with simulated clicks, keys and typed values, and compares the
 * outlines that result. draw() makes a polygon and stores it in m_object, which the other helpers
 * read, so they work on the one drawn last. Releasing Ctrl steps to the next edit mode of a grip,
 * and the mode used last carries over to later drags, so the order of drags within a drawing
 * matters. Other tests cover the preview, highlighting, STRETCH, several hot grips, and direct
 * calls to the steps of a drag.
 */
#include "profiles/grips/PolygonGrips.h"

#include "base/grip/EditMode.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/Jig.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/Screen.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/GripProfile.h"
#include "tests/grips/GripTest.h"
#include "tests/support/ProfileText.h"

namespace {

// Written just as textOf() writes it, so an unchanged shape compares equal. Its area is 60.
const char* const kRectangle = "0,0 10,0 10,6 0,6";

class PolygonGrips : public GripTest {
protected:
    void draw(const std::string& shape, const XoGeMatrix3d& place = {}) {
        session().check([&] {
            auto polygon = std::make_unique<ZelDbPolygon>();
            EXPECT_EQ(polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape))), Volo::ErrorStatus::Ok);
            polygon->setCoordinateSystem(place);
            m_object = xoedAddToCurrentSpace(std::move(polygon));
        });
        run();
    }
    std::string shape() const { return textOf(*XoDbOpened<ZelDbPolygon>(m_object)->profile()); }
    double area() const { return XoDbOpened<ZelDbPolygon>(m_object)->profile()->area(); }

    // The grips of the vertices come first and those of the edges follow: with four vertices, edge
    // 0 has index 4. The cast is unchecked, so the index must belong to a profile grip.
    ZelGripProfile& grip(int index) const {
        return static_cast<ZelGripProfile&>(*ZelGripManager::instance().grips(m_object)[static_cast<size_t>(index)]);
    }
    // Joins the numbers without a separator, so "0127" stands for the modes 0, 1, 2 and 7.
    std::string modesOf(int index) const {
        std::string numbers;
        for (const auto& [number, mode] : grip(index).editModeSwitch()->modes())
            numbers += std::to_string(number);
        return numbers;
    }
    // Returns the tokens after that many presses of the Ctrl key.
    static std::vector<Token> afterCtrl(int times, std::vector<Token> tokens) {
        // The key releases go in front, because the mode has to be chosen before the first point
        // arrives.
        tokens.insert(tokens.begin(), static_cast<size_t>(times), Token::keyUp(kXoEdControlKey));
        return tokens;
    }
};

TEST_F(PolygonGrips, StepThroughTheModesOfAnEdge) {
    const XoGePoint3d bottom(5, 0, 0);
    draw(kRectangle);
    // From 60, moving the bottom edge down 3 gives 10 * 9 = 90, a vertex at 7,-3 adds a triangle
    // of 15, and moving all edges out by 3 gives 16 * 12 = 192. The steps depend on their order:
    // the third goes from mode 1 over 2 to 7, and the fourth from 7 back to 0.
    const struct {
        const char* name;
        std::vector<Token> tokens;
        double area;
    } steps[] = {
        {"offset", {Token::click({7, -3, 0})}, 90},
        {"add a vertex", afterCtrl(1, {Token::click({7, -3, 0})}), 75},
        {"all edges, from the mode used last", afterCtrl(2, {Token::click({5, -3, 0})}), 192},
        {"offset again: typed, to the cursor's side", afterCtrl(1, {Token::move({5, -1, 0}), Token::typed(L"2\n")}),
         80},
        {"inward", {Token::move({5, 1, 0}), Token::typed(L"2\n")}, 40},
    };
    for (const auto& step : steps) {
        drag(bottom, step.tokens);
        EXPECT_NEAR(area(), step.area, 1e-9) << step.name << xoToUtf8(output());
        // Restores the shape but not the mode, which the next step starts from.
        run(L"U\n");
        EXPECT_EQ(shape(), kRectangle) << step.name;
    }
}

const char* const kPlate = "0,0 200,0 200,100 0,100";

TEST_F(PolygonGrips, EditTheOutline) {
    using Tokens = std::vector<Token>;
    const auto type = [](const wchar_t* text) { return Tokens{Token::typed(text)}; };
    const XoGePoint3d corner(200, 100, 0), bottom(100, 0, 0);
    // In "arc offset", the bulge 0.5 on a chord of 10 gives a height of 2.5 and a radius of 6.25.
    // The click makes the radius 7.25. Between the sides at x = 0 and 10 the arc is then 2 high,
    // so its ends rise to 13.5 - 2 = 11.5 and the bulge is 2 / 5 = 0.4. A value typed without
    // moving the cursor enlarges the filled area: an outline grows, and a hole shrinks. The hole
    // of 60 by 60 vanishes when its edges move in by 40.
    const struct {
        const char* name;
        const char* before;
        XoGePoint3d grip;
        Tokens tokens;
        const char* after;
    } cases[] = {
        {"vertex", kPlate, corner, {Token::click({220, 130, 5})}, "0,0 200,0 220,130 0,100"},
        {"removed vertex", kPlate, corner, afterCtrl(1, {Token::click({0, 0, 0})}), "0,0 200,0 0,100"},
        {"vertex with its edges", kPlate, corner, afterCtrl(2, {Token::click({220, 130, 0})}),
         "0,0 220,0 220,130 0,130"},
        {"across the other side: refused", kPlate, corner, {Token::click({100, -50, 0})}, kPlate},
        {"several samples",
         kPlate,
         corner,
         {Token::move({210, 100, 0}), Token::move({100, -50, 0}), Token::move({300, 0, 0}),
          Token::click({201, 101, 0})},
         "0,0 200,0 201,101 0,100"},
        {"typed offset", kPlate, bottom, type(L"25\n"), "0,-25 200,-25 200,100 0,100"},
        {"vertex in an edge", kPlate, bottom, afterCtrl(1, {Token::click({90, 0, 0})}), "0,0 90,0 200,0 200,100 0,100"},
        {"arc", kPlate, bottom, afterCtrl(2, {Token::click({100, -100, 0})}), "0,0,1 200,0 200,100 0,100"},
        {"no arc along the edge", kPlate, bottom, afterCtrl(2, {Token::click({150, 0, 0})}), kPlate},
        {"all edges", kPlate, bottom, afterCtrl(3, type(L"10\n")), "-10,-10 210,-10 210,110 -10,110"},
        {"arc offset",
         "0,0 10,0 10,10,0.5 0,10",
         {5, 12.5, 0},
         {Token::click({5, 13.5, 0})},
         "0,0 10,0 10,11.5,0.4 0,11.5"},
        {"arc bent",
         "0,0 10,0 10,10,1 0,10",
         {5, 15, 0},
         afterCtrl(1, {Token::click({5, 5, 0})}),
         "0,0 10,0 10,10,-1 0,10"},
        {"arc straightened",
         "0,0 10,0 10,10,1 0,10",
         {5, 15, 0},
         afterCtrl(2, {Token::click({0, 0, 0})}),
         "0,0 10,0 10,10 0,10"},
        {"a hole that shrinks to nothing",
         "0,0 100,0 100,100 0,100 / 20,20 20,80 80,80 80,20",
         {20, 50, 0},
         afterCtrl(3, type(L"40\n")),
         "0,0 100,0 100,100 0,100"},
        {"edge of a hole",
         "0,0 100,0 100,100 0,100 / 20,20 20,80 80,80 80,20",
         {20, 50, 0},
         type(L"10\n"),
         "0,0 100,0 100,100 0,100 / 30,20 30,80 80,80 80,20"},
    };
    for (const auto& c : cases) {
        // In a new document the grips start at their first mode again, so the Ctrl presses of a
        // case do not depend on the case before.
        session().newDocument();
        draw(c.before);
        drag(c.grip, c.tokens);
        EXPECT_EQ(shape(), c.after) << c.name << xoToUtf8(output());
    }
}

TEST_F(PolygonGrips, OfferTheModesThatSuitTheShape) {
    // A mode is absent if its result could enclose nothing. A triangle cannot lose a vertex (1),
    // and an arc above its straight chord cannot be straightened (5), whereas one of two arcs can.
    const struct {
        const char* name;
        const char* shape;
        int grip;
        const char* modes;
    } cases[] = {
        {"vertex", kPlate, 0, "012"},
        {"edge", kPlate, 4, "0127"},
        {"vertex of a triangle", "0,0 10,0 0,10", 0, "02"},
        {"arc", "0,0 10,0,1 0,10", 4, "34567"},
        {"arc above its chord", "0,0 10,0,1", 3, "3467"},
        {"half a circle", "0,0,1 10,0,1", 2, "34567"},
    };
    for (const auto& c : cases) {
        draw(c.shape);
        EXPECT_EQ(modesOf(c.grip), c.modes) << c.name;
    }
}

TEST_F(PolygonGrips, ShareTheModeUsedLast) {
    // Fetches the grip anew on each call, so it sees the effect of the drags in between.
    const auto startMode = [&](int index) { return grip(index).editModeSwitch()->startModeNumber(); };
    draw("0,0 10,0 10,10,1 0,10");
    const int vertex = 0, line = 4, arc = 6;
    EXPECT_EQ(startMode(arc), 3);
    // Three presses lead from 0 over 1 and 2 to 7, which moves all edges. Arcs offer 7 too and now
    // start there, but vertices do not and stay at 0.
    drag({5, 0, 0}, afterCtrl(3, {Token::click({5, -1, 0})}));
    EXPECT_EQ(startMode(arc), 7);
    EXPECT_EQ(startMode(vertex), 0);
    // The drag above moved the edges out by 1, so the first vertex is now at -1,-1. Even a
    // cancelled drag sets the mode used last: lines go back to 0, and arcs, which have no 0, to 3.
    drag({-1, -1, 0}, {Token::cancel()});
    EXPECT_EQ(startMode(line), 0);
    EXPECT_EQ(startMode(arc), 3);
}

TEST_F(PolygonGrips, SlideAlongParallelNeighbours) {
    draw("0,0 200,0 250,100 50,100");
    // The right side rises 100 over 50, so a bottom edge lowered by 20 ends 10 further left, at
    // 190,-20. The probe reads the dimension while the drag is running, and cancelling keeps the
    // outline for the next drag.
    drag({100, 0, 0},
         {Token::move({100, -20, 0}), Token::probe([&] {
              const auto& along =
                  static_cast<XoDbAlignedDimension&>(*XoEdRunningDrag::current()->dimensions[1]->dimension);
              EXPECT_EQ(shown(along.xLine1Point()) + " " + shown(along.xLine2Point()), "200,0,0 190,-20,0");
          }),
          Token::cancel()});
    // After Tab the value is measured along the neighbouring sides: 25 in the direction 1,2 is
    // 11.1803,22.3607.
    drag({100, 0, 0}, {Token::tab(), Token::typed(L"25\n")});
    EXPECT_EQ(shape(), "11.1803,22.3607 211.18,22.3607 250,100 50,100") << xoToUtf8(output());
}

TEST_F(PolygonGrips, WorkInThePlaneOfTheirPolygon) {
    const XoGeMatrix3d place = XoGeMatrix3d::translation({500, 0, 0}) * XoGeMatrix3d::rotation(0.5, {1, 2, 0});
    draw("0,0 200,0 250,100 50,100", place);
    // The grip is given in world coordinates, yet the outline must come out as in the flat case.
    drag(place * XoGePoint3d(100, 0, 0), {Token::tab(), Token::typed(L"25\n")});
    EXPECT_EQ(shape(), "11.1803,22.3607 211.18,22.3607 250,100 50,100") << xoToUtf8(output());
    // Along the polygon's own y axis its plane is seen edge-on, and no grips are offered.
    lookAlong(place * XoGeVector3d(0, 1, 0));
    EXPECT_TRUE(ZelGripManager::instance().grips(m_object).empty()) << "seen from the side";
}

TEST_F(PolygonGrips, PreviewInvalidShapeInRed) {
    const auto redLines = [](auto count) {
        // The count is captured by value, because the probe runs during the drag, after redLines()
        // has returned. Colour index 1 is red.
        return Token::probe([count] {
            const auto& drawn = XoEdRunningDrag::current()->feedback->records();
            EXPECT_EQ(std::count_if(drawn.begin(), drawn.end(),
                                    [](const auto& record) { return record.traits.color.colorIndex() == 1; }),
                      count);
        });
    };
    draw(kPlate);
    // The four red lines are the sides of the crossed outline. They must disappear once the cursor
    // is back at a valid place.
    drag({200, 100, 0}, {Token::move({190, 90, 0}), redLines(0), Token::move({100, -50, 0}), redLines(4),
                         Token::move({180, 80, 0}), redLines(0), Token::cancel()});
    EXPECT_EQ(shape(), kPlate);
}

TEST_F(PolygonGrips, HighlightTheirEdgesWhenHovered) {
    draw(kPlate, XoGeMatrix3d::translation({1000, 0, 0}));
    session().feed(Token::select({m_object}));
    session().feed(Token::move({1200, 100, 0}));
    run();
    // A reference and not a copy, so the last check sees the screen after the cursor has left.
    const auto& vectors = XoGsScreen::of(database()).vectors();
    ASSERT_EQ(vectors.size(), 8u) << "two edges, each a loop of four";
    EXPECT_EQ(shown(vectors[0].from) + " " + shown(vectors[0].to), "1200,100,0 1000,100,0");
    EXPECT_EQ(vectors[0].color, 1);
    session().feed(Token::move({500, 500, 0}));
    run();
    EXPECT_TRUE(vectors.empty());
}

TEST_F(PolygonGrips, TypedValueMovesAllHotGrips) {
    draw(kRectangle);
    session().feed(Token::select({m_object}));
    // Shift keeps this grip hot when the bottom one is picked. Both edges then go down by 2, which
    // leaves the outline alone and moves the location.
    session().feed(Token::grip(m_object, {5, 6, 0}, true));
    session().feed(Token::grip(m_object, {5, 0, 0}));
    session().feed(Token::move({5, -1, 0}));
    run(L"2\n");
    EXPECT_EQ(shape(), kRectangle) << "all vertices move, and the polygon with them";
    EXPECT_EQ(shown(XoDbOpened<ZelDbPolygon>(m_object)->location()), "0,-2,0");
}

TEST_F(PolygonGrips, RefusedDragSaysSoAndAsksAgain) {
    draw(kPlate);
    // The first click would make the outline cross itself. It is refused without ending the drag,
    // so the second click still counts.
    drag({200, 100, 0}, {Token::click({100, -50, 0}), Token::click({220, 130, 0})});
    EXPECT_EQ(shape(), "0,0 200,0 220,130 0,100");
    const std::wstring text = output();
    EXPECT_NE(text.find(L"cannot be changed like that.\nSpecify a point or a value: "), std::wstring::npos)
        << xoToUtf8(text);
}

TEST_F(PolygonGrips, GripMadeHotWithShiftKeepsItsEditModesWhenClicked) {
    draw(kRectangle);
    session().feed(Token::select({m_object}));
    session().feed(Token::grip(m_object, {5, 0, 0}, true));
    // A plain click on the grip that is already hot starts the drag, and one press of Ctrl must
    // still lead to adding a vertex.
    session().feed(Token::grip(m_object, {5, 0, 0}));
    for (const Token& token : afterCtrl(1, {Token::click({7, -3, 0})}))
        session().feed(token);
    run();
    EXPECT_EQ(shape(), "0,0 7,-3 10,0 10,6 0,6");
}

TEST_F(PolygonGrips, StepsOfADragReportWhatIsMissing) {
    using Volo::ErrorStatus;
    draw(kRectangle);
    // Index 3 is the last of the four vertices. The reference held here keeps the grip alive while
    // the polygon is changed below.
    const ZelRefPtr<ZelGrip> last = ZelGripManager::instance().grips(m_object)[3];
    auto& corner = static_cast<ZelGripProfileVertex&>(*last);
    auto& factory = static_cast<ZelGripFactoryProfile&>(*corner.factory());
    session().check([&] {
        const XoDbOpened<ZelDbPolygon> polygon(m_object, XoDb::OpenMode::ForWrite);
        const auto rectangle = std::make_shared<ZelGeProfile>(profileOf(kRectangle));
        // Starts filled, so that the check for null shows that the call clears what it was given.
        auto refused = std::make_unique<ZelGeProfile>();
        EXPECT_EQ(factory.applyOffsetToProfile(polygon.get(), {rectangle}, {0}, {{-1, 0, 0}, {}}, refused),
                  ErrorStatus::Ok);
        EXPECT_EQ(refused, nullptr) << "left over from an earlier call";
        EXPECT_EQ(factory.applyOffsetToProfile(polygon.get(), {}, {0}, {{-1, 0, 0}, {}}, refused),
                  ErrorStatus::MissingArgument);

        // The copy has equal rings, but they are not the rings of the rectangle, and a segment is
        // offset only in a ring that belongs to the profile given.
        const ZelGeProfile other(*rectangle);
        EXPECT_EQ(ZelGripProfile::offsetSegment(*rectangle, other.ringAt(0), 0, 1), nullptr);

        // A triangle has no fourth vertex, so the grip points past its end. The call must report
        // that and leave the triangle as it is.
        polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf("0,0 10,0 0,10")));
        EXPECT_EQ(corner.offsetAdjacentEdges(polygon.get(), {1, 1, 0}), ErrorStatus::InvalidInput);
    });
    run();
    EXPECT_EQ(shape(), "0,0 10,0 0,10");
}

TEST_F(PolygonGrips, MoveTogetherInStretchAndWhenPickedWithShift) {
    draw(kPlate);
    // The window holds just the two right corners, which move by 5,5, while the left ones stay.
    run(L"STRETCH C 150,-10 250,110\n\n0,0 5,5\n");
    EXPECT_EQ(shape(), "0,0 205,5 205,105 0,100") << "edges follow their ends" << xoToUtf8(output());
    // With all corners inside, the location takes up the move and the outline keeps its numbers.
    run(L"U\nSTRETCH C -10,-10 250,110\n\n0,0 5,5\n");
    EXPECT_EQ(shape(), kPlate);
    EXPECT_EQ(shown(XoDbOpened<ZelDbPolygon>(m_object)->location()), "5,5,0");
    run(L"U\n");
    session().feed(Token::select({m_object}));
    session().feed(Token::grip(m_object, XoGePoint3d(0, 0, 0), true));
    session().feed(Token::grip(m_object, XoGePoint3d(200, 0, 0)));
    session().feed(Token::click({200, -10, 0}));
    run();
    EXPECT_EQ(shape(), "0,-10 200,-10 200,100 0,100");
}

TEST_F(PolygonGrips, StretchMovesTiltedCornersAsFarAsTheViewShows) {
    const XoGeMatrix3d slope = XoGeMatrix3d::rotation(std::acos(0.5), XoGeVector3d::kXAxis);  // 60 degrees
    draw(kPlate, slope);
    // Tilted by 60 degrees, the plate looks 50 deep from above, so the window finds the corner
    // 200,100 at 200,50. A shift of 20 in the view is 20 / 0.5 = 40 in the plane, which takes the
    // corner to 210,140.
    run(L"STRETCH C 150,40 250,60\n\n0,0 10,20\n");
    EXPECT_EQ(shape(), "0,0 200,0 210,140 0,100") << xoToUtf8(output());
}

}  // namespace

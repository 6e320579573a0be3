/*
 * Moves an element by its location grip in simulated drags and checks where it ends, what is shown
 * on the way and what remains afterwards. The fixture offers the grip with the standard edit modes
 * for the current view direction, so a test that needs another view sets it before it draws the
 * object. Tokens for cursor moves, typed values and keys are then played in order. The edit mode
 * decides which axis the first typed value belongs to, and the mode last used carries over to
 * later grips in the same drawing.
 */
#include "grips/GripLocation.h"

#include "base/grip/EditMode.h"
#include "host/db/ChangeJournal.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/Ucs.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/Jig.h"
#include "host/gi/DrawRecorder.h"
#include "system/text/Format.h"
#include "tests/grips/GripTest.h"

namespace {

class GripLocation : public GripTest {
protected:
    // The callback offers a ZelGripLocation and nothing else, which is what allows a test below to
    // cast the first grip to that type.
    void SetUp() override {
        offer([](ZelGripFactory* factory, ZelDbMassElem* element, const XoGeVector3d& viewDirection,
                 ZelGripPointArray2& grips) {
            auto* const grip = new ZelGripLocation(factory, element);
            grips.push_back(ZelRefPtr<ZelGrip>(grip));
            grip->setPoint(element->location());
            EXPECT_EQ(grip->addStandardEditModes(element, viewDirection, false), Volo::ErrorStatus::Ok);
        });
    }
    // Releasing the key is what switches the mode, so no press is simulated.
    static Token ctrl() { return Token::keyUp(kXoEdControlKey); }
    static bool isWorldUcs() {
        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        return ucs.isEqualTo({});
    }
};

const XoGePoint3d kStart(10, 20, 0);
constexpr double kQuarterTurn = 1.5707963267948966;

TEST_F(GripLocation, DragShowsDimensionsAndUndoRestoresLocation) {
    draw(kStart);
    // Only x and y follow the cursor in this view; the height 7 appears neither in the dimensions
    // nor in the final location.
    drag(kStart, {Token::move({13, 24, 7}), Token::probe([&] {
                      const XoEdRunningDrag* const drag = XoEdRunningDrag::current();
                      ASSERT_EQ(drag->dimensions.size(), 2u);
                      const auto& x = static_cast<XoDbAlignedDimension&>(*drag->dimensions[0]->dimension);
                      const auto& y = static_cast<XoDbAlignedDimension&>(*drag->dimensions[1]->dimension);
                      EXPECT_EQ(shown(x.xLine1Point()) + " " + shown(x.xLine2Point()), "10,20,0 13,20,0");
                      EXPECT_EQ(shown(y.xLine1Point()) + " " + shown(y.xLine2Point()), "13,20,0 13,24,0");
                      EXPECT_LT(x.dimLinePoint().y, 20) << "both dimension lines are outside the corner";
                      EXPECT_GT(y.dimLinePoint().x, 13);
                      EXPECT_EQ(location(), "10,20,0") << "only a copy moves";
                  }),
                  Token::click({13, 24, 7})});
    EXPECT_EQ(location(), "13,24,0") << xoToUtf8(output());
    run(L"U\n");
    EXPECT_EQ(location(), "10,20,0");
}

TEST_F(GripLocation, MovesByTypedValuesAndCursor) {
    const Token tab = Token::tab();
    const auto type = [](const wchar_t* text) { return Token::typed(text); };
    const XoGeVector3d top(0, 0, 1), slanted(1, 1, 1);
    // Typed values count from 10,20,0 along the object's axes. Turned by 90 degrees, 5 along its X
    // raises y to 25 and 3 along its Y lowers x to 7. A typed value fixes its axis and the cursor
    // supplies the rest. The cursor also gives the sign: at x 5, left of the start, 3 leads to 7.
    // For the view 1,1,0 the click is 4,0,6 from the start; without the part 2,2,0 along the view,
    // 2,-2,6 remains and leads to 12,18,6.
    const struct {
        const char* name;
        XoGeVector3d view;
        double rotation;
        std::vector<Token> tokens;
        const char* expected;
    } cases[] = {
        {"along the object's own axes", top, kQuarterTurn, {type(L"5"), tab, type(L"3\n")}, "7,25,0"},
        {"a value, then the cursor", top, 0, {type(L"5"), tab, Token::click({99, 30, 0})}, "15,30,0"},
        {"one value alone", top, 0, {type(L"5\n")}, "15,20,0"},
        {"to the side of the cursor", top, 0, {Token::move({5, 20, 0}), type(L"3\n")}, "7,20,0"},
        {"in space the cursor is free", slanted, 0, {Token::click({1, 2, 3})}, "1,2,3"},
        {"one value: a plane", slanted, 0, {type(L"5"), tab, Token::click({99, 30, 7})}, "15,30,7"},
        {"two values: a line", slanted, 0, {type(L"5"), tab, type(L"3"), tab, Token::click({99, 30, 7})}, "15,23,7"},
        {"a vertical plane across the view", {1, 1, 0}, 0, {Token::click({14, 20, 6})}, "12,18,6"},
        {"seen from the front", {0, -1, 0}, 0, {Token::click({14, -50, 6})}, "14,20,6"},
        {"seen from the side", {1, 0, 0}, 0, {type(L"5"), tab, type(L"3\n")}, "10,25,3"},
    };
    for (const auto& c : cases) {
        // The view has to be set first, because the edit modes are made for its direction when the
        // grips are created.
        lookAlong(c.view);
        draw(kStart, c.rotation);
        drag(kStart, c.tokens);
        EXPECT_EQ(location(), c.expected) << c.name << xoToUtf8(output());
        EXPECT_TRUE(isWorldUcs()) << c.name;
    }
}

TEST_F(GripLocation, CtrlSelectsFirstTypedAxis) {
    const auto startMode = [&] {
        return ZelGripManager::instance().grips(m_object)[0]->editModeSwitch()->startModeNumber();
    };
    lookAlong({1, 1, 1});
    draw(kStart);
    drag(kStart, {ctrl(), Token::typed(L"2"), Token::tab(), Token::typed(L"3"), Token::tab(), Token::typed(L"4\n")});
    EXPECT_EQ(location(), "14,22,3") << "typed along Y, Z and X" << xoToUtf8(output());
    // A new object shows that the mode is remembered beyond the grip that was dragged.
    draw(kStart);
    EXPECT_EQ(startMode(), 1);

    // From mode 1 the keys lead to 2, around to 0 and, with Shift held, back to 2. Cancelling the
    // drag does not take this choice back.
    drag(kStart, {ctrl(), ctrl(), Token::keyDown(kXoEdShiftKey), ctrl(), Token::keyUp(kXoEdShiftKey), Token::cancel()});
    EXPECT_EQ(startMode(), 2) << "forward past the last mode, then back";

    session().newDocument();
    lookAlong({1, 1, 1});
    draw(kStart);
    EXPECT_EQ(startMode(), 0) << "another drawing";
}

TEST_F(GripLocation, CancelledDragChangesNothing) {
    lookAlong({1, 1, 1});
    draw(kStart);
    // Read after draw(), so that adding the object does not count as a step of the drag.
    const int steps = database()->journal()->undoDepth();
    // The first key leads to mode 1. The second one follows the cancel; if it counted, the start
    // mode would be 2.
    drag(kStart, {ctrl(), Token::move({1, 2, 3}), Token::cancel(), ctrl()});
    EXPECT_EQ(location(), "10,20,0");
    EXPECT_TRUE(isWorldUcs());
    EXPECT_EQ(database()->journal()->undoDepth(), steps);
    EXPECT_TRUE(xoedSupplementalCursorImages().empty());
    EXPECT_EQ(ZelGripManager::instance().grips(m_object)[0]->editModeSwitch()->startModeNumber(), 1)
        << "the key after the drag is ignored";
}

TEST_F(GripLocation, DrawsCrossAlongObjectAxes) {
    draw(kStart, kQuarterTurn);
    XoGiRecorder recorder(database());
    const ZelRefPtr<ZelGrip> grip = ZelGripManager::instance().grips(m_object)[0];
    grip->viewportDraw(&recorder);
    // One record is the glyph and two are the lines of the cross. The object's X axis is turned to
    // world Y, so its line stands at x 10 and runs upwards in y.
    ASSERT_EQ(recorder.records().size(), 3u) << "the glyph and a cross";
    const auto& cross = recorder.records()[1];
    EXPECT_EQ(cross.traits.color.colorIndex(), 254);
    EXPECT_NEAR(cross.points[0].x, 10, 1e-9) << "along the turned X axis";
    EXPECT_LT(cross.points[0].y, cross.points[1].y);
    static_cast<ZelGripLocation*>(grip.get())->setMarkerHidden(true);
    recorder.clear();
    grip->viewportDraw(&recorder);
    EXPECT_EQ(recorder.records().size(), 1u);
}

// The grip has no element of its own here, so the methods have to judge the object passed to them.
// Neither null nor a dimension has the location they need. The last call combines such an object
// with a plain ZelGrip and reports InvalidInput instead.
TEST_F(GripLocation, RejectsObjectsWithoutLocation) {
    ZelGripLocation grip(nullptr, nullptr);
    XoDbAlignedDimension other;
    XoGeVector3d offset;
    ZelGrip plain;
    EXPECT_EQ(grip.moveObject(nullptr, {1, 0, 0}), Volo::ErrorStatus::NullObject);
    EXPECT_EQ(grip.moveObject(&other, {1, 0, 0}), Volo::ErrorStatus::NullObject);
    EXPECT_EQ(grip.addStandardEditModes(&other, {0, 0, 1}, false), Volo::ErrorStatus::NullObject);
    EXPECT_EQ(ZelGripDimSetValueLocationX(&plain).moveByValue(&other, 1, offset), Volo::ErrorStatus::InvalidInput);
}

}  // namespace

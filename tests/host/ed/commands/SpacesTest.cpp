// The model and the sheet each have what is current in them, and the user goes from one to the other as a whole.
#include "host/db/Spaces.h"

#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Layout.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/ViewState.h"
#include "system/files/Path.h"
#include "tests/host/ed/input/Drawing.h"

namespace {

// Holds the helpers that put a viewport on the sheet and describe what is current as short text.
class Spaces : public HostTest {
protected:
    // Goes to the sheet and adds a viewport of 200 by 100, which shows the model at half its size.
    XoDbObjectId addViewport() {
        run(L"SETVAR TILEMODE 0\n");
        XoDbObjectId id;
        session().check([&] {
            // Running under a command name makes the new viewport a step of its own, which U can
            // take back.
            xoedCommandRunner().runAs(L"#VIEWPORT", L"VIEWPORT", [&] {
                auto viewport = std::make_unique<XoDbViewport>();
                viewport->setCenterPoint({150, 100, 0});
                viewport->setWidth(200);
                viewport->setHeight(100);
                XoDbViewData view;
                // 200 units of the model fill a viewport 100 high, which gives the half size. The
                // width keeps the same proportion, 400 to 200.
                view.height = 200, view.width = 400;
                viewport->setView(view);
                id = xoedAddToCurrentSpace(std::move(viewport));
            });
        });
        // The function above is only queued until this call, so id is filled in here.
        run();
        return id;
    }
    static std::string variable(const wchar_t* name) {
        // Anything that is neither text nor a short is read as a point, so this suits only
        // variables of these three kinds. Adding 0.0 turns -0 into 0, which would otherwise print
        // as "-0".
        resbuf value;
        if (xoedGetVar(name, &value) != XoResult::Normal)
            return "none";
        if (value.type == XoRb::Text)
            return xoToUtf8(value.text);
        return value.type == XoRb::Short ? std::to_string(value.int16)
                                         : xoToUtf8(xoFormat(L"%g,%g", value.point[0] + 0.0, value.point[1] + 0.0));
    }
    // Where 10,0 of the UCS lies in the world, the annotation scale, and the last point in the UCS.
    std::string current() const {
        // The rounding hides the tiny errors that a turned UCS leaves in the coordinates.
        const XoGePoint3d point = database()->spaces().ucs() * XoGePoint3d(10, 0, 0);
        return xoToUtf8(xoFormat(L"%g,%g ", std::round(point.x) + 0.0, std::round(point.y) + 0.0)) +
               variable(L"CANNOSCALE") + " " + variable(L"LASTPOINT");
    }
    size_t selected() const { return XoEdSelectionSets::instance().pickfirst(document()).size(); }
};

TEST_F(Spaces, HaveTheirOwnUcsScaleAndLastPoint) {
    addViewport();
    // The X axis of this UCS points along the world's Y axis, so its point 10,0 lies at 0,10. The
    // line leaves 5,6 as the last point.
    run(L"SETVAR TILEMODE 1\nSETVAR CANNOSCALE 1:100\nUCS 3Point 0,0 0,1 -1,0\nLINE 3,4 5,6\n\n");
    const std::string onModelTab = "0,10 1:100 5,6", inViewport = "0,10 1:20 5,6", onSheet = "11,1 1:1 7,8";
    EXPECT_EQ(current(), onModelTab);
    run(L"SETVAR TILEMODE 0\n");
    // The sheet starts with values of its own, untouched by what was set on the Model tab.
    EXPECT_EQ(current(), "10,0 1:1 0,0");
    // With the origin at 1,1 the point 10,0 lies at 11,1, and 2,2 plus 5,6 gives 7,8 as the last
    // point.
    run(L"UCS Origin 1,1\nLINE 2,2 @5,6\n\n");
    EXPECT_EQ(current(), onSheet);
    run(L"SETVAR CANNOSCALE 1:100\n");
    EXPECT_NE(output().find(L"CANNOSCALE cannot be changed here."), std::wstring::npos);
    run(L"MSPACE\nSETVAR CANNOSCALE 1:20\n");
    EXPECT_EQ(current(), inViewport);
    run(L"PSPACE\nU\n");  // takes back the scale of the viewport
    EXPECT_EQ(current(), onSheet);
    // The undo was made from the sheet but changed only the viewport, which is back at 1:100. UCS
    // and last point are those of the Model tab.
    run(L"MSPACE\n");
    EXPECT_EQ(current(), onModelTab);
    run(L"REDO\n");
    EXPECT_EQ(current(), inViewport);
    // The viewport is at 1:20 again after REDO, yet the Model tab keeps 1:100.
    run(L"SETVAR TILEMODE 1\n");
    EXPECT_EQ(current(), onModelTab);

    const std::wstring file = session().home() + L"/spaces.dwg";
    run(L"SAVEAS\n" + file + L"\nCLOSE\nOPEN\n" + file + L"\n");
    // UCS and scale come back from the file, the last point does not: it is the world origin
    // again. On the sheet, whose UCS starts at 1,1, that origin reads -1,-1.
    EXPECT_EQ(current(), "0,10 1:100 0,0");
    run(L"SETVAR TILEMODE 0\n");
    EXPECT_EQ(current(), "11,1 1:1 -1,-1");
}

TEST_F(Spaces, SwitchingEmptiesTheSelection) {
    const struct {
        const char* name;
        const wchar_t *enterModel, *leave;
    } cases[] = {{"Model tab", L"SETVAR TILEMODE 1\n", L"SETVAR TILEMODE 0\n"}, {"viewport", L"MSPACE\n", L"PSPACE\n"}};
    addViewport();
    for (const auto& c : cases) {
        run(c.enterModel);
        run(L"LINE 0,0 9,0\n\n");
        session().feed(XoEdInputToken::select(modelObjects(database())));
        run();
        EXPECT_EQ(selected(), 1u) << c.name;
        run(c.leave);
        EXPECT_EQ(selected(), 0u) << c.name;
        // Neither the bare ERASE nor Previous may find the line that was selected before the
        // switch.
        run(L"ERASE\n\nERASE Previous\n\n");
        EXPECT_EQ(lines(database()), "0,0 9,0") << c.name;
        // Empties the model and returns to the sheet, so that the next case starts like the first.
        run(c.enterModel);
        run(L"ERASE All\n\n");
        run(c.leave);
    }
}

TEST_F(Spaces, ObjectsOfAnotherSpaceCannotBeSelected) {
    run(L"LINE 0,0 9,0\n\nSETVAR TILEMODE 0\n");
    const XoDbObjectIdArray inModel = modelObjects(database());
    // Sets the selection by code after the switch, so that emptying it on the way can't be what
    // protects the line.
    session().check([&] {
        XoEdSelected member;
        member.entity = inModel.front();
        XoEdSelectionSets::instance().setFirst(document(), {member}, {member});
    });
    run(L"ERASE\n\n");
    EXPECT_EQ(lines(database()), "0,0 9,0");
}

TEST_F(Spaces, UserReturnsToTheSheetWhenTheViewportIsLost) {
    const XoDbObjectId viewport = addViewport();
    run(L"MSPACE\n");
    EXPECT_EQ(currentSpaceId(), database()->modelSpaceId());
    // Takes back the viewport while the user works in it. CVPORT 1 stands for the sheet itself.
    run(L"U\n");
    EXPECT_TRUE(viewport.isErased());
    EXPECT_EQ(variable(L"CVPORT"), "1");
    run(L"LINE 0,0 9,0\n\n");
    // The helper lists the lines of the model, so a line on the sheet doesn't appear.
    EXPECT_EQ(lines(database()), "") << "drawn on the sheet";
    run(L"U\nREDO\nU\n");

    const struct {
        const char* name;
        // The viewport is lost through a change made by code here, with no undo involved.
        void (*lose)(XoDbViewport&);
    } cases[] = {{"erased", [](XoDbViewport& lost) { lost.erase(); }},
                 {"turned off", [](XoDbViewport& lost) { lost.setOn(false); }}};
    for (const auto& c : cases) {
        const XoDbObjectId other = addViewport();
        run(L"MSPACE\n");
        session().check([&] { c.lose(*XoDbOpened<XoDbViewport>(other, XoDb::OpenMode::ForWrite)); });
        run();
        EXPECT_EQ(variable(L"CVPORT"), "1") << c.name;
    }
    // Earlier versions saved drawings in which the user worked in a viewport that was gone.
    database()->header().setSilently(XoDbSetting::ViewportNumber, int64_t{17});
    const std::wstring file = session().home() + L"/lost.dwg";
    // Storing and reopening makes the program meet the stale viewport number while it opens a
    // drawing.
    run(L"SAVEAS\n" + file + L"\nCLOSE\nOPEN\n" + file + L"\n");
    EXPECT_EQ(variable(L"CVPORT"), "1");
}

TEST_F(Spaces, LockedViewportKeepsItsView) {
    const XoDbObjectId viewport = addViewport();
    run(L"MSPACE\nLINE 0,0 9,0\n\n");
    const auto height = [] { return XoGsViewState::current().height; };
    // The view is 200 high at first, and 2X halves it to 100. Once the viewport is locked, zooming
    // by factor, to the extents or to a window must leave it at 100.
    run(L"ZOOM 2X\n");
    EXPECT_NEAR(height(), 100, 1e-9);
    session().check([&] { XoDbOpened<XoDbViewport>(viewport, XoDb::OpenMode::ForWrite)->setLocked(true); });
    for (const wchar_t* const zoom : {L"ZOOM 2X\n", L"ZOOM Extents\n", L"ZOOM 0,0 1,1\n"}) {
        run(zoom);
        EXPECT_NEAR(height(), 100, 1e-9) << xoToUtf8(zoom);
        EXPECT_NE(output().find(L"The viewport is locked"), std::wstring::npos);
    }
}

TEST_F(Spaces, StretchMovesViewportsWhoseMiddleIsInTheWindow) {
    const XoDbObjectId viewport = addViewport();
    const auto centre = [&] { return XoDbOpened<XoDbViewport>(viewport)->centerPoint(); };
    // The viewport reaches from 50,50 to 250,150, so the window holds its middle 150,100, and it
    // moves up by 200.
    run(L"STRETCH C 40,40 260,160 \n0,0 0,200\n");
    EXPECT_TRUE(centre().isEqualTo({150, 300, 0}));
    const XoGeMatrix3d frame = XoDbOpened<XoDbViewport>(viewport)->frame();
    EXPECT_TRUE((frame * XoGePoint3d()).isEqualTo({0, 200, 0})) << "Tags follow it.";
    // This window crosses the left part of the viewport but ends at x 140, short of the middle at
    // 150, so nothing moves.
    run(L"STRETCH C 40,240 140,360 \n0,0 0,200\n");
    EXPECT_TRUE(centre().isEqualTo({150, 300, 0}));
}

TEST_F(Spaces, ScreenSizeIsThatOfTheViewport) {
    addViewport();
    const XoGePoint2d screen = XoGsViewState::screenSize();
    // Turns the 200 by 100 of the viewport into pixels: share is the part of the screen height
    // that one unit of the sheet takes up.
    const auto size = [&](double share) {
        return xoToUtf8(xoFormat(L"%g,%g", 200 * share * screen.y, 100 * share * screen.y));
    };
    EXPECT_EQ(variable(L"SCREENSIZE"), xoToUtf8(xoFormat(L"%g,%g", screen.x, screen.y)));
    // Has to be read before MSPACE, after which the current view is that of the viewport.
    const double sheetHeight = XoGsViewState::current().height;
    run(L"MSPACE\n");
    EXPECT_EQ(variable(L"SCREENSIZE"), size(1 / sheetHeight));
}

TEST_F(Spaces, AreNotSwitchedWhileACommandWaits) {
    // The refused SETVAR must leave LINE waiting, so that 5,0 is still taken as its second point.
    run(L"LINE 0,0\n'SETVAR TILEMODE 0\n5,0\n\n");
    EXPECT_NE(output().find(L"TILEMODE cannot be changed while another command waits."), std::wstring::npos);
    EXPECT_EQ(lines(database()), "0,0 5,0");
}

TEST_F(Spaces, EachDrawingHasItsOwnLastPoint) {
    XoApDocument* const first = document();
    run(L"LINE 1,1 2,2\n\n");
    session().newDocument();
    run(L"LINE 50,50 60,60\n\n");
    xoapDocManager()->activateDocument(first);
    // Counts from 2,2, the end of the line in this drawing, and not from 60,60 in the other one.
    run(L"LINE @1,0 @1,0\n\n");
    EXPECT_EQ(lines(database()), "1,1 2,2; 3,2 4,2");
}

TEST_F(Spaces, LastPointStaysInPlaceWhenTheUcsChanges) {
    // The UCS starts at 5,5 with X along the world's Y, so 1,0 lies at 5,6 in the world, and one
    // more step along X ends at 5,7.
    run(L"LINE 0,0 10,20\n\nUCS 3Point 5,5 5,6 4,5\nSETVAR LASTPOINT 1,0\nLINE @0,0 @1,0\n\n");
    EXPECT_EQ(lines(database()), "0,0 10,20; 5,6 5,7");
}

TEST_F(Spaces, UsualAnnotationScalesCanBeChosenAlsoInOlderDrawings) {
    for (const wchar_t* const scale : {L"1:50", L"1:200", L"1/4\" = 1'-0\"", L"1:5"}) {
        run(xoFormat(L"SETVAR CANNOSCALE %s\n", scale));
        EXPECT_EQ(variable(L"CANNOSCALE"), xoToUtf8(scale));
        // Another scale is made current first, so that the one to be removed is not in use.
        run(L"SETVAR CANNOSCALE 1:1\n");
        session().check([&] {  // Earlier versions gave drawings only four scales.
            EXPECT_EQ(xodbAnnotationScales(database())->remove(scale), Volo::ErrorStatus::Ok);
        });
        run(xoFormat(L"SETVAR CANNOSCALE %s\n", scale));
        EXPECT_EQ(variable(L"CANNOSCALE"), xoToUtf8(scale));
    }
    // An unknown scale is refused, and the value stays at 1:5 from the last round.
    run(L"SETVAR CANNOSCALE 1:51\n");
    EXPECT_EQ(variable(L"CANNOSCALE"), "1:5");
}

}  // namespace

/*
 * Types commands for layout grids, custom grids and grid volumes into a session and compares the
 * result with a short text that describes the drawing. The tables go through check(), which takes
 * a common setup and, for each case, a name, the steps, the expected text and sometimes a message
 * that must be printed. The other tests call play() and then look at drawing(), at printed() or at
 * the objects themselves. Answers to a dialog must be queued with expect() before the command that
 * opens it. In the steps, $0 and $1 select layout objects by index, a lone dot accepts a default
 * or ends a selection, and ^ cancels.
 */
#include "app/CoreServices.h"
#include "base/data/Append.h"
#include "base/entity/Prisms.h"
#include "host/db/entities/Text.h"
#include "host/ed/commands/HostCommands.h"
#include "tests/layout/LayoutTest.h"
#include "ui/cmd/CommandGroupManager.h"

namespace {

// The text gives location and rotation, then the size and lines of each axis. M lists the places
// of manual lines, while R and S give the number of repeating or evenly spaced ones. A size of 6
// with a bay of 3 has lines at 0, 3 and 6 and so is R3; 180 degrees in bays of 30 are R7. The
// first grid is repeated at 6, which leaves 0 and 6, and then gets a manual line at 4.
const std::string kSmall = "0,0<0 | 6 M 0 4 6 | 6 R3", kRadial = "20,0<0 | 6 R3 | 180 R7";
// The two grids above.
const std::string kTwoGrids =
    "ZelLayoutGridAdd WIdth 6 Depth 6 XSpacing 3 YSpacing 3 0,0 0 @Shape=1 20,0 0 . $0 ZelLayoutGridXMode Repeat 0 0 6 "
    "$0 ZelLayoutGridXMode Manual $0 ZelLayoutGridXAdd 4 ZOOM Extents ";
// Three lines, and a custom grid in their place.
const std::string kLines = "LINE 0,0 10,0 . LINE 2,-5 2,5 . LINE 8,-5 8,5 . ZOOM Extents ";
// With Yes at the end, the grid replaces the linework. U brings the lines back, as a test below
// checks.
const std::string kAddAll = "ZelCustomLayoutGridAdd All . Yes ", kCustom = kLines + kAddAll;

using GridCommands = LayoutTest;

// A value for removal takes the nearest line: 5 is as far from 4 as from 6, so the first one goes,
// and 50 degrees takes the ray at 60. A picked point counts by its distance from the location of
// the grid, so 3,4 adds a line at 5. When several grids are selected, those that cannot take the
// change are skipped and reported, but a question about Y is refused if their shapes differ, as it
// could mean a length or an angle.
TEST_F(GridCommands, ChangeTheAxesOfGrids) {
    // Expected wherever a command is refused or cancelled: neither grid may keep a part of the
    // change.
    const std::string both = kSmall + "; " + kRadial;
    check(kTwoGrids, {
                         {"remove takes the first of two equally near lines", "$0 ZelLayoutGridXRemove 5",
                          "0,0<0 | 6 M 0 6 | 6 R3; " + kRadial},
                         {"add skips a repeating axis", "$01 ZelLayoutGridXAdd 1",
                          "0,0<0 | 6 M 0 1 4 6 | 6 R3; " + kRadial, L"1 grid(s) skipped"},
                         {"a picked point is measured from the location", "$0 ZelLayoutGridXAdd 3,4",
                          "0,0<0 | 6 M 0 4 5 6 | 6 R3; " + kRadial},
                         {"Y needs one shape", "$01 ZelLayoutGridYAdd", both, L"differ in shape"},
                         {"Y of a radial grid is an angle",
                          "$1 ZelLayoutGridYMode Repeat 30 0 75 $1 ZelLayoutGridYMode . $1 ZelLayoutGridYAdd 45",
                          kSmall + "; 20,0<0 | 6 R3 | 30..180 M 30 45 105 180"},
                         {"remove along Y", "$1 ZelLayoutGridYMode . $1 ZelLayoutGridYRemove 50",
                          kSmall + "; 20,0<0 | 6 R3 | 180 M 0 30 90 120 150 180"},
                         {"even lines spread again",
                          "$0 ZelLayoutGridYMode Space 0 0 $0 ZelLayoutGridYAdd 1 $0 ZelLayoutGridYMode .",
                          "0,0<0 | 6 M 0 4 6 | 6 M 0 2 4 6; " + kRadial},
                         {"cancel at the third value", "$01 ZelLayoutGridXMode Repeat 1 1 ^", both},
                         {"too many lines", "$01 ZelLayoutGridXMode Repeat 1 1 1e-9", both, kOutOfRange},
                         {"offsets that leave no room", "$0 ZelLayoutGridYMode Space 4 4", both, kInvalid},
                         {"dimensions", "$1 ZelLayoutGridDims 9 90", kSmall + "; 20,0<0 | 9 R4 | 90 R4"},
                         {"a full circle", "$1 ZelLayoutGridDims 9 360", kSmall + "; 20,0<0 | 9 R4 | 360 R13"},
                         {"keyword menu", "ZelLayoutGrid X Remove 0,1 . 1 . .", "0,0<0 | 6 M 4 6 | 6 R3; " + kRadial},
                         {"palette", "$0 ZelLayoutGridProps @YBayCount=5 ^", "0,0<0 | 6 M 0 4 6 | 6 S6; " + kRadial},
                         {"U and REDO", "$0 ZelLayoutGridDims 9 9 $0 ZelLayoutGridXAdd 1 U U REDO",
                          "0,0<0 | 9 M 0 4 6 | 9 R4; " + kRadial},
                         {"locked layer", "LAYER LOck * . ZelLayoutGridDims All .", both, L"0 found"},
                     });
}

TEST_F(GridCommands, ModifyDialogChangesTheSelectedGrids) {
    play(kTwoGrids);
    // Only the bay count is answered. Each grid keeps its own size and Y axis, and four bays in a
    // width of 6 make five even lines, S5.
    XoUiScript::instance().expect(L"ZelUiPromptLayoutGrid2dModify", L"", {1, {{L"XBayCount", L"4"}}});
    play("-ZelLayoutGridModify All .");
    EXPECT_EQ(drawing(), "0,0<0 | 6 S5 | 6 R3; 20,0<0 | 6 S5 | 180 R7");
    // A rectangular grid has no angle, so the shape must change first, as it was given.
    XoUiScript::instance().expect(L"ZelUiPromptLayoutGrid2dModify", L"",
                                  {1, {{L"Shape", L"Radial"}, {L"Angle", L"90"}, {L"BayAngle", L"45"}}});
    // Picks the first grid alone. An angle of 90 in bays of 45 has rays at 0, 45 and 90, hence R3,
    // and the S5 of the other axis stays.
    play("-ZelLayoutGridModify 0,1 .");
    EXPECT_EQ(drawing(), "0,0<0 | 6 S5 | 90 R3; 20,0<0 | 6 S5 | 180 R7");
}

// The column grid is added with a layout grid as its owner instead of a space of the drawing, and
// the command must not change it on its own.
TEST_F(GridCommands, ColumnGridOfAnotherObjectIsRefused) {
    play(kTwoGrids);
    XoDbObjectId owned;
    session().check([&] {
        auto* const grid = new ZelDbColumnGrid;
        grid->setDatabaseDefaults(database());
        // From here on the database owns the grid, so it is closed and not deleted.
        EXPECT_EQ(database()->addObject(grid, layoutObjects().front(), owned), Volo::ErrorStatus::Ok);
        grid->close();
    });
    // The token below gets a copy of `owned`, so the id must have been filled in by then.
    run();
    session().feed(Token::select({owned}));
    play("ZelLayoutGridDims");
    EXPECT_TRUE(printed(L"belongs to another object"));
}

// The first grid shows 9 nodes, with X at 0, 4 and 6 and Y at 0, 3 and 6. An open polyline is
// refused and leaves all 9. The large rectangle ends at x = 5 and hides three. The small one is
// added as a hole around 4,3 and hides one more, which leaves 5. Without the large one, only the
// hole counts, and 8 are shown.
TEST_F(GridCommands, ClipTakesClosedPolylinesOnly) {
    const auto shownNodes = [&] {
        XoArray<int32_t> nodes;
        XoDbOpened<ZelDbLayoutGrid2d>(layoutObjects().front())->nodes(nodes);
        return nodes.length();
    };
    play(kTwoGrids + "PLINE -2,-3 9,-3 . RECTANG -1,-1 5,7 RECTANG 3.5,2 4.5,4 ZOOM Extents");
    // Clears what the setup printed, so that the message found below comes from the clip command.
    output();
    play("ZelLayoutGridClip Set 0,1 . 8,-3 .");
    EXPECT_TRUE(printed(kInvalid));
    EXPECT_EQ(shownNodes(), 9);
    play("ZelLayoutGridClip Set 0,1 . -1,5 Add 0,1 . 3.5,2.3 .");
    EXPECT_EQ(shownNodes(), 5);
    play("ZelLayoutGridClip Remove 0,1 . -1,5 .");
    EXPECT_EQ(shownNodes(), 8);
}

// The boundary ends at x = 4, so the first grid is 4 wide. Its copy lies 50 higher, outside the
// boundary, and must be shown whole, 6 wide. It comes after the two grids of the setup and has
// index 2.
TEST_F(GridCommands, ClippedGridIsShownAwayFromItsBoundary) {
    play(kTwoGrids + "RECTANG -1,-1 4,7 ZOOM Extents ZelLayoutGridClip Set 0,1 . -1,5 . $0 COPY 0,0 0,50");
    const auto boxOf = [&](size_t index) {
        XoDbExtents box;
        XoDbOpened<XoDbEntity>(layoutObjects().at(index))->getGeomExtents(box);
        return box.size();
    };
    EXPECT_TRUE(boxOf(0).isEqualTo({4, 6, 0}));
    EXPECT_TRUE(boxOf(2).isEqualTo({6, 6, 0}));
}

// With Y near 5.4e9, neighbouring doubles are about 1e-6 apart, and the UCS is also turned. Seven
// of the nine nodes lie on the edges of the rectangle from 0,0 to 9,6, so a strict test for inside
// could drop some of them through rounding.
TEST_F(GridCommands, ClipFarFromOriginShowsTheNodesOnItsBoundary) {
    play(
        "UCS 3Point 450000000,5400000000 450000037,5400000041 449999959,5400000037 "
        "ZelLayoutGridAdd WIdth 6 Depth 6 XSpacing 3 YSpacing 3 0,0 0 . RECTANG 0,0 9,6 ZOOM Extents "
        "ZelLayoutGridClip Set 3,1 . 9,1 .");
    const XoDbOpened<ZelDbLayoutGrid2d> grid(layoutObjects().front());
    EXPECT_FALSE(grid->clipBoundary().isNull());
    XoArray<int32_t> nodes;
    grid->nodes(nodes);
    EXPECT_EQ(nodes.length(), 9);
}

TEST_F(GridCommands, CustomGridsAreMadeOfLinework) {
    // A circle counts as two lines here: three lines and a circle are custom 5, and a circle with
    // its diameter is custom 3. The dimensions of a custom grid cannot be given as axes, so the X
    // commands skip it and the Y commands refuse it.
    check("", {
                  {"two lines in one pick", kCustom + "ZelCustomLayoutGridRemoveLines 5,0 8,3 .", "custom 1"},
                  {"the last line takes the grid with it",
                   kCustom + "ZelCustomLayoutGridRemoveLines 5,0 8,3 . ZelCustomLayoutGridRemoveLines 2,3 .", ""},
                  {"more lines", kCustom + "CIRCLE 5,0 4 ZelCustomLayoutGridAddLines 2,4.8 Last . No", "custom 5"},
                  {"a circle and its diameter", "CIRCLE 0,0 5 LINE -9,0 9,0 . " + kAddAll, "custom 3"},
                  {"lines and a circle", "LINE 0,0 10,0 10,5 . CIRCLE 20,0 2 " + kAddAll, "custom 4"},
                  {"parallel lines", "LINE 0,0 10,0 . LINE 0,5 10,5 . " + kAddAll, "", L"does not define a plane"},
                  {"cancelled", kLines + "ZelCustomLayoutGridAdd ^", ""},
                  {"X commands skip it", kCustom + "$0 ZelLayoutGridXAdd 1", "custom 3", L"1 custom grid(s) skipped"},
                  {"Y commands are refused", kCustom + "$0 ZelLayoutGridYAdd", "custom 3", kInvalid},
                  {"add selected places nothing", kCustom + "$0 ZelLayoutGridAddSelected", "custom 3"},
                  {"not a custom grid", kTwoGrids + "$0 ZelCustomLayoutGridAddLines", kSmall + "; " + kRadial,
                   L"not a custom grid"},
              });
}

// All also selects a text and a wall. They are left out of the grid and, although the linework is
// replaced, must not be erased.
TEST_F(GridCommands, CustomGridIsMadeOfLineworkOnly) {
    play(kLines);
    XoDbObjectId text, wall;
    session().check([&] {
        text = xoedAddToCurrentSpace(std::make_unique<XoDbText>(XoGePoint3d(), L"A1"));
        auto made = std::make_unique<ZelDbWall>();
        made->setSize(9, 1, 3);
        wall = xoedAddToCurrentSpace(std::move(made));
    });
    play(kAddAll);
    EXPECT_TRUE(printed(L"2 object(s) skipped"));
    EXPECT_EQ(drawing(), "custom 3");
    EXPECT_FALSE(text.isErased() || wall.isErased());
}

TEST_F(GridCommands, CustomGridReplacesItsLineworkUntilUndo) {
    // The palette is answered while the grid is being made, and its colour must reach the new
    // grid.
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", {1, {{L"Color", L"red"}}});
    play(kCustom);
    const XoDbObjectId id = layoutObjects().at(0);
    EXPECT_EQ(XoDbOpened<ZelDbLayoutGrid2d>(id)->color().colorNameForDisplay(), L"red");
    // The lines at x = 2 and x = 8 cross the one along y = 0, so there must be a node at both
    // places.
    for (const double x : {2, 8})
        EXPECT_NE(XoDbOpened<ZelDbLayoutGrid2d>(id)->nodeAt({x, 0, 0}), ZelDbNodeHost::kNone);
    run(L"U\n");
    EXPECT_TRUE(id.isErased());
    // The three lines are back, and the erased grid is no longer among the entities.
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds().size(), 3u);
}

// The default volume has bays of 6000, 6000 and 3750. Removing 4000 along Z takes the level at
// 3750, and removing 7000 along X or Y takes the line at 6000. A spacing of 2 is accepted along X,
// with 9001 lines, but the same along Y would make 6001 lines there and over 160 million nodes in
// all. That second change is refused and the first one stays.
TEST_F(GridCommands, ChangeTheAxesOfVolumes) {
    const std::string xy = "0,0<0 | 18000 R4 | 12000 R3 | ";
    check("-ZelGridVolumeAdd 0,0 0 .",
          {
              {"add skips a repeating axis", "$0 ZelGridVolumeZAdd 5", xy + "7500 R3", L"1 grid volume(s) skipped"},
              {"remove", "$0 ZelGridVolumeZMode . $0 ZelGridVolumeZRemove 4000", xy + "7500 M 0 7500"},
              {"along X", "$0 ZelGridVolumeXMode . $0 ZelGridVolumeXAdd 5 $0 ZelGridVolumeXRemove 7000",
               "0,0<0 | 18000 M 0 5 12000 18000 | 12000 R3 | 7500 R3"},
              {"along Y", "$0 ZelGridVolumeYMode . $0 ZelGridVolumeYAdd 5 $0 ZelGridVolumeYRemove 7000",
               "0,0<0 | 18000 R4 | 12000 M 0 5 12000 | 7500 R3"},
              {"palette", "$0 ZelGridVolumeProps @ZBayCount=5 ^", xy + "7500 S6"},
              {"repeat", "$0 ZelGridVolumeZMode Repeat 1500", xy + "7500 R6"},
              {"too large as a whole", "$0 ZelGridVolumeXMode Repeat 2 $0 ZelGridVolumeYMode Repeat 2",
               "0,0<0 | 18000 R9001 | 12000 R3 | 7500 R3", kOutOfRange},
              {"cancel at the height", "$0 ZelGridVolumeDims 1 1 ^", xy + "7500 R3"},
          });
}

TEST_F(GridCommands, VolumesOfAnotherShapeAreAskedForAngles) {
    play("-ZelGridVolumeAdd 0,0 0 5,5 0 .");
    // The shape is set directly on the second volume, which leaves two volumes of different shape
    // for the first command and one that asks for an angle for the second.
    session().check(
        [&] { XoDbOpened<ZelDbLayoutGrid3d>(layoutObjects().back(), XoDb::OpenMode::ForWrite)->setShape(1); });
    play("$01 ZelGridVolumeDims");
    EXPECT_TRUE(printed(L"differ in shape"));
    play("$1 ZelGridVolumeDims 1 ^");
    EXPECT_TRUE(printed(L"Angle <180>"));
}

// Lengths are multiplied by 25.4: 4 becomes 101.6, and nodes at 1, 5 and 9 become 25.4, 127 and
// 228.6. The 180 degrees and the numbers of lines stay. The volume was 720 wide before, which
// gives 18288.
TEST_F(GridCommands, ChangingTheUnitScalesLengthsButNotAngles) {
    play(kTwoGrids + "LINE 0,9 10,9 . ZelLayoutCurveAdd Last Repeat 1 0 4 -ZelGridVolumeAdd 0,0 0 .");
    play("-ZelDwgUnits 3 . . . . . .");
    EXPECT_EQ(drawing(),
              "0,0<0 | 152.4 M 0 101.6 152.4 | 152.4 R3; 508,0<0 | 152.4 R3 | 180 R7; R 25.4 127 228.6; "
              "0,0<0 | 18288 R4 | 12192 R3 | 7620 R3");
}

TEST_F(GridCommands, ContextMenusDependOnTheKindOfObject) {
    play(kCustom +
         "-ZelLayoutGridAdd 20,0 0 . -ZelGridVolumeAdd 20,900 0 . LINE 0,-9 9,-9 . ZelLayoutCurveAdd Last Space . . .");
    session().check([] { Zel::appendToCurrentSpace(std::make_unique<ZelDbColumnGrid>()); });
    run();
    // The order in the drawing is custom grid, rectangular grid, volume, layout curve, column
    // grid; the indices in the table below depend on it.
    const XoDbObjectIdArray all = layoutObjects();
    const struct {
        const char* name;
        XoDbObjectIdArray ids;
        const wchar_t* item;
        bool isOffered = true;
    } cases[] = {
        {"custom grid", {all[0]}, L"Remove Grid Lines"},
        {"custom grid", {all[0]}, L"X Axis", false},
        {"custom and rectangular grid", {all[0], all[1]}, L"X Axis"},
        {"volume", {all[2]}, L"Z Axis"},
        {"layout curve", {all[3]}, L"Add Node"},
        {"column grid", {all[4]}, L"X Axis", false},
    };
    for (const auto& c : cases) {
        // The menu is built for the common class of the selection. That is why the X axis is
        // offered for a custom and a rectangular grid together, but not for the custom one alone.
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(Zel::commonClass(c.ids), c.ids));
        bool isOffered = false;
        // A missing menu counts as one that does not offer the item.
        for (int i = 0; menu && i < menu->count(); ++i)
            isOffered = isOffered || menu->textAt(i) == c.item;
        EXPECT_EQ(isOffered, c.isOffered) << c.name;
    }

    // Goes the way of a user: select the curve, click it with the right button, and choose the
    // item. The command then asks for a place, and the 9 typed below removes the node there.
    for (const Token& token : {Token::select({all[3]}), Token::rightClick({0.0, -9.0}), Token::menu(L"Remove Node")})
        session().feed(token);
    play("9");
    EXPECT_EQ(XoDbOpened<ZelDbLayoutCurve>(all[3])->nodeCount(), 2);
}

// The objects are on the stack and in no database, so the defaults have to work from the database
// that is passed along.
TEST_F(GridCommands, SampleObjectsHaveEvenlySpacedLines) {
    ZelDbLayoutGrid2d grid;
    ZelDbLayoutGrid3d volume;
    zelCommandGroupManager()->setObjectDefaults(&grid, database());
    zelCommandGroupManager()->setObjectDefaults(&volume, database());
    EXPECT_EQ(grid.axis(kZelAxisX).lines(), (std::vector<double>{0, 50, 100, 150, 200, 250, 300, 350}));
    EXPECT_EQ(grid.axis(kZelAxisY).lineCount(), 4);
    EXPECT_EQ(volume.axis(kZelAxisY).lines(), (std::vector<double>{0, 125, 250, 375, 500}));
    EXPECT_EQ(volume.axis(kZelAxisZ).lines(), (std::vector<double>{0, 75, 150}));
}

}  // namespace

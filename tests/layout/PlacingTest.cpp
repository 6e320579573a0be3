// The jigs that place grids and grid volumes.
#include "tests/layout/LayoutTest.h"

namespace {

// In the form that drawing() prints: R7 over 18000 is seven lines, so six bays. The text starts
// with the separator so that a test only has to put location and rotation in front.
const std::string kDefault = " | 18000 R7 | 12000 R5";
// Each of these prefixes ends with a blank because play() splits its text at blanks and the tests
// append further steps directly.
const std::string kGrid = "-ZelLayoutGridAdd ", kOnScreen = "ZelLayoutGridAdd @SetOnScreen=True ";
// With this shape the last axis is an angle, which describeGrid() prints in degrees.
const std::string kRadial = "ZelLayoutGridAdd @Shape=1 ";
const std::string kVolume = "-ZelGridVolumeAdd ", kVolumeOnScreen = "ZelGridVolumeAdd @SetOnScreen=True ";
// The second point gives the X axis: atan(1 / 1.732) is 30 degrees. A rotation typed in this UCS
// adds to that, so 15 is expected as 45.
const std::string kTurnedUcs = "UCS 3Point 0,0 1.7320508075688772,1 0,1 ";  // by 30 degrees

using Placing = LayoutTest;

// Each case relies on starting in a new drawing with the default values, since one run of the
// command hands its shape and sizes to the next run. A placement is a point and then a rotation,
// where Enter accepts the offered angle; Enter at the next point ends the command.
TEST_F(Placing, GridsTakeTypedValues) {
    // A count is in bays and the drawing shows lines, so YCount 9 gives S10, and a width of 900 at
    // a spacing of 300 gives R4. For a radial grid the extent is the outer radius: from 6000 to
    // 18000 there are four bays, hence R5. A refused value leaves the previous one in force and
    // the command goes on.
    check("", {
                  {"undo takes the last one back", kGrid + "0,0 . 30000,0 90 60000,0 90 _Undo ^",
                   "0,0<0" + kDefault + "; 30000,0<90" + kDefault},
                  {"enter repeats the rotation", kGrid + "0,0 30 5,5 . .", "0,0<30" + kDefault + "; 5,5<30" + kDefault},
                  {"turned UCS", kTurnedUcs + kGrid + "0,0 . 0,0 15 .", "0,0<30" + kDefault + "; 0,0<45" + kDefault},
                  {"cancel at the rotation", kGrid + "0,0 ^", ""},
                  {"undo is not offered at first", kGrid + "Undo .", "", L"is not a "},
                  {"sizes and counts", kGrid + "WIdth 900 XSpacing 300 YDivide YCount 9 0,0 0 .",
                   "0,0<0 | 900 R4 | 12000 S10"},
                  {"a repeating axis has no count", kGrid + "XCount .", "", L"is not a "},
                  {"a tiny bay is refused", kGrid + "XSpacing 1e-9 0,0 0 .", "0,0<0" + kDefault, kOutOfRange},
                  {"a huge count is refused", kGrid + "XDivide XCount 2000000000 0,0 0 .",
                   "0,0<0 | 18000 S7 | 12000 R5", kOutOfRange},
                  {"undo restores the values", kGrid + "0,0 0 WIdth 900 Undo XDivide 0,0 0 .",
                   "0,0<0 | 18000 S7 | 12000 R5"},
                  {"radial", kRadial + "Inside 6000 Angle 90 Bay 45 0,0 0 .", "0,0<0 | 6000..18000 R5 | 90 R3"},
                  {"radial, divided and back again", kRadial + "YDivide YDivide 0,0 0 . " + kGrid + "5,5 0 .",
                   "0,0<0 | 18000 R7 | 180 R7; 5,5<0 | 18000 R7 | 180 R7"},
                  {"a full turn", kRadial + "Angle 360 Bay 90 0,0 0 .", "0,0<0 | 18000 R7 | 360 R5"},
                  {"each shape keeps its sizes", kRadial + "Inside 6000 @Shape=0 0,0 0 @Shape=1 0,0 0 .",
                   "0,0<0" + kDefault + "; 0,0<0 | 6000..18000 R5 | 180 R7"},
                  {"palette restarts the placement", "ZelLayoutGridAdd 5,5 ~9,9 @XBayCount=3 @Depth=6000 7,7 0 .",
                   "7,7<0 | 18000 S4 | 6000 R3"},
                  {"the next run starts with the last values",
                   kGrid + "WIdth 9000 0,0 0 WIdth 18000 0,0 0 . " + kGrid + "1,1 0 .",
                   "0,0<0 | 9000 R4 | 12000 R5; 0,0<0" + kDefault + "; 1,1<0" + kDefault},
              });
}

// Does not use check(), which would open a metric drawing.
TEST_F(Placing, ImperialDrawingsHaveTheirOwnDefaults) {
    play(kGrid + "0,0 0 . " + kVolume + "0,0 0 .");
    EXPECT_EQ(drawing(), "0,0<0 | 720 R7 | 480 R5; 0,0<0 | 720 R4 | 480 R3 | 300 R3");
}

// The clicks are the insertion point, the opposite corner and then a point whose offset from the
// insertion point is the bay size. From 100,100 the click at 250,200 means bays of 150 by 100, so
// 600 by 400 gets five lines each way. The location becomes the lower left corner, whichever way
// the user drags.
TEST_F(Placing, GridsAreSizedOnScreen) {
    // None of these moves is a click. A preview that left its location or extent behind would show
    // up in the expected drawing.
    const std::string wander = "~700,500 ~-500,-300 ~101,101 ~100,900 ";
    // With the palette at 90 degrees, the corner -400,600 lies 600 along the grid's X axis and 400
    // along its Y axis. In the first radial case 0,1000 sets both the radius and the angle of 90,
    // -200 counts as 200, and the last click is 400 from the center at 45 degrees: (1000 - 200) /
    // (400 - 200) is four bays, hence R5.
    check(
        "",
        {
            {"to the lower left", kOnScreen + "100,100 " + wander + "-500,-300 250,200 0 .",
             "-500,-300<0 | 600 R5 | 400 R5"},
            {"left and then right", kOnScreen + "100,100 " + wander + "700,500 250,200 0 .",
             "100,100<0 | 600 R5 | 400 R5"},
            {"divided", kOnScreen + "XDivide 100,100 700,500 " + wander + "250,200 0 .", "100,100<0 | 600 S6 | 400 R5"},
            {"divided, in a turned UCS", kTurnedUcs + kOnScreen + "XDivide 0,0 " + wander + "600,400 150,100 . .",
             "0,0<30 | 600 S6 | 400 R5"},
            {"rotated in the palette", kOnScreen + "0,0 ~5,5 @Rotation=90 0,0 -400,600 -100,150 . .",
             "0,0<90 | 600 R5 | 400 R5"},
            {"bay beyond the extent", kOnScreen + "XDivide 0,0 600,400 ~100,100 600,400 0 .",
             "0,0<0 | 600 S2 | 400 R2"},
            {"more bays than the limit", kOnScreen + "0,0 600,400 ~100,100 10,200 0 .", "0,0<0 | 600 R2 | 400 R3"},
            {"a higher limit", kOnScreen + "Grid 70 0,0 600,400 10,200 0 .", "0,0<0 | 600 R61 | 400 R3"},
            {"the same insertion point twice", kOnScreen + "0,0 -600,-400 600,400 0 0,0 600,400 600,400 0 .",
             "-600,-400<0 | 600 R2 | 400 R2; 0,0<0 | 600 R2 | 400 R2"},
            {"a typed size ends it", kOnScreen + "WIdth 6000 0,0 0 .", "0,0<0 | 6000 R3 | 12000 R5"},
            {"enter at a corner ends the command", kOnScreen + "0,0 .", ""},
            {"radial", kOnScreen + "@Shape=1 0,0 ~5,5 0,1000 ~0,900 -200 282.8427124746,282.8427124746 0 .",
             "0,0<0 | 200..1000 R5 | 90 R3"},
            {"inside radius beyond the outer one", kOnScreen + "@Shape=1 0,0 0,1000 ~0,300 1000 -5000,-1 0 .",
             "0,0<0 | 1000 R2 | 90 R2"},
        });
}

// The dialog answers are queued ahead of the command that asks for them. Whichever button is
// chosen, the grid in the drawing must have its full number of lines.
TEST_F(Placing, AllBaysArePlacedEvenIfOnlyTheOutlineWasDragged) {
    const std::string many = "0,0<0 | 18000 R181 | 6000 R3";
    // A spacing of 100 over 18000 makes 180 bays, so 181 lines. The cases that change Depth after
    // the cursor move queue two answers, the others one.
    const std::string steps = kGrid + "XSpacing 100 ~5,5 Depth 6000 0,0 0 .";
    check("", {
                  {"outline", "?1001 ?1001 " + steps, many, L"Building the full grid"},
                  {"all bays", "?1000 ?1000 " + steps, many, L"180 bays along its X axis"},
                  {"divided", "?1001 ?1001 " + kGrid + "XDivide XCount 180 ~5,5 Depth 6000 0,0 0 .",
                   "0,0<0 | 18000 S181 | 6000 R3", L"Building the full grid"},
                  {"from the palette", "?1001 ZelLayoutGridAdd @YBayCount=50 0,0 0 .", "0,0<0 | 18000 R7 | 12000 S51",
                   L"50 bays along its Y axis"},
                  {"volume", "?1001 " + kVolume + "XDivide XCount 25 0,0 0 .", "0,0<0 | 18000 S26 | 12000 R3 | 7500 R3",
                   L"Building the full grid"},
              });
}

TEST_F(Placing, MatchAndAddSelectedCopyAnotherGrid) {
    const std::string source = "0,0<0 | 9000 S4 | 6000 M 0 1000 3000 6000";
    const std::string copy = "; 0,9000<0 | 9000 S4 | 6000 M 0 1000 3000 6000";
    // The order matters: the new size leaves Y lines at 0, 3000 and 6000, manual mode keeps them,
    // and only then is 1000 added. Each $0 first runs the steps before it, so the grid exists when
    // it is selected. The later picks at 0,500 hit its left edge.
    check(kGrid +
              "0,0 0 . $0 ZelLayoutGridDims 9000 6000 $0 ZelLayoutGridXMode Space 0 0 $0 ZelLayoutGridYMode Manual "
              "$0 ZelLayoutGridYAdd 1000 ZOOM Extents",
          {
              {"all", kGrid + "Match 0,500 . 0,9000 0 .", source + copy},
              {"all ends the sizing on screen", kOnScreen + "Match 0,500 . 0,9000 0 .", source + copy},
              {"one layout", kGrid + "Match 0,500 Xspacing 0,9000 0 .", source + "; 0,9000<0 | 18000 S4 | 12000 R5"},
              {"one extent", kGrid + "Match 0,500 Depth 0,9000 0 .", source + "; 0,9000<0 | 18000 R7 | 6000 R3"},
              {"another shape", kRadial + "Match 0,500 .", source, L"another shape"},
              {"add selected leaves the settings alone", "$0 ZelLayoutGridAddSelected 0,9000 0 . " + kGrid + "1,1 0 .",
               source + copy + "; 1,1<0" + kDefault},
              {"add selected starts from the pattern's values", "$0 ZelLayoutGridAddSelected XDivide 0,9000 0 .",
               source + "; 0,9000<0 | 9000 R4 | 6000 M 0 1000 3000 6000"},
          });
}

// A clip applies to the next grid only, and a copy does not inherit it.
TEST_F(Placing, SetKeywordClipsOneGridAndAddSelectedCopiesNoClip) {
    const auto isClipped = [&](size_t index) {
        return !XoDbOpened<ZelDbLayoutGrid2d>(layoutObjects().at(index))->clipBoundary().isNull();
    };
    // The pick at 100,-50 hits the open polyline, which is refused, so grid 0 is placed without a
    // clip. The next play() picks the rectangle's lower edge at 100,50.
    play("PLINE 0,-50 300,-50 . RECTANG 50,50 300,300 ZOOM Extents " + kGrid + "SEt 100,-50 0,0 0 .");
    EXPECT_TRUE(printed(L"not closed"));
    play(kGrid + "SEt 100,50 0,0 0 5000,9000 0 . $1 ZelLayoutGridAddSelected 5000,0 0 .");
    // The indexes follow the order of creation: the refused pick, the clipped grid, the second
    // grid of that run and the copy of grid 1. The extra parentheses keep the macro from splitting
    // its arguments at the commas in the braces.
    EXPECT_EQ((std::vector{isClipped(0), isClipped(1), isClipped(2), isClipped(3)}),
              (std::vector{false, true, false, false}));
}

// The UCS has its Y axis along world Z. The grid is opened directly because drawing() prints no Z
// coordinate.
TEST_F(Placing, GridLiesInATiltedUcs) {
    play("UCS 3Point 0,0,0 1,0,0 0,0,1 " + kOnScreen + "0,0 -600,400 150,100 . .");
    const XoDbOpened<ZelDbLayoutGrid2d> grid(layoutObjects().at(0));
    XoGePoint3d corner;
    // Bays of 150 by 100 in 600 by 400 give 5 x 5 nodes. Number 25 is the last, opposite the
    // location: X is -600 + 600 = 0 and the depth of 400 points up.
    grid->nodePoint(25, corner);
    EXPECT_TRUE(grid->location().isEqualTo({-600, 0, 0}));
    EXPECT_TRUE(corner.isEqualTo({0, 0, 400}));
}

// On screen, a volume asks for a height and a Z bay after the bay point and before the rotation.
TEST_F(Placing, VolumesTakeTypedValuesAndAreSizedOnScreen) {
    // A height of 600 with a Z bay of 200 gives R4. A height of -600 counts as 600, and Enter for
    // the Z bay leaves a single bay, R2. Typing Height 50 skips both of those prompts, while the
    // bay point is still asked for.
    check("", {
                  {"defaults", kVolume + "0,0 . .", "0,0<0 | 18000 R4 | 12000 R3 | 7500 R3"},
                  {"typed", kVolume + "Height 3000 ZDivide ZCount 5 YSpacing 4000 0,0 0 .",
                   "0,0<0 | 18000 R4 | 12000 R4 | 3000 S6"},
                  {"on screen", kVolumeOnScreen + "XDivide 0,0 1000,-800 300,400 ~0,5 600 ~0,9 200 0 .",
                   "0,-800<0 | 1000 S5 | 800 R3 | 600 R4"},
                  {"negative height, and enter for the Z bay", kVolumeOnScreen + "0,0 1000,800 500,400 -600 . 0 .",
                   "0,0<0 | 1000 R3 | 800 R3 | 600 R2"},
                  {"a keyword drops the later drags", kVolumeOnScreen + "0,0 1000,800 ~5,5 Height 50 500,400 0 .",
                   "0,0<0 | 1000 R3 | 800 R3 | 50 R1"},
                  {"two undos", kVolume + "0,0 0 1,1 0 2,2 0 Undo Undo .", "0,0<0 | 18000 R4 | 12000 R3 | 7500 R3"},
              });
}

}  // namespace

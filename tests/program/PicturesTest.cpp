// Tests that %picture saves what a screen would show.
#include <map>

#include "tests/program/ProgramTest.h"

namespace {

// Written as red, green, blue from the highest byte down, like the keys that colorsIn() builds.
constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kWhite = 0xFFFFFF;

// Returns the number of pixels of each colour in a picture with 24 bits for each pixel, whose width is divisible by 4.
std::map<uint32_t, int> colorsIn(const std::string& picture) {
    // The file header of a BMP takes 14 bytes and the information header 40.
    constexpr size_t kHeaders = 54;
    std::map<uint32_t, int> colors;
    // Rows are padded to a multiple of 4 bytes. With 400 pixels a row has 1200 bytes and no
    // padding, so the pixels can be read in one go.
    for (size_t i = kHeaders; i + 2 < picture.size(); i += 3) {
        const auto byte = [&](size_t at) { return static_cast<uint8_t>(picture[i + at]); };
        // A pixel is stored as blue, green, red: the bytes 00 00 FF become 0xFF0000.
        ++colors[static_cast<uint32_t>(byte(2) << 16 | byte(1) << 8 | byte(0))];
    }
    return colors;
}

TEST_F(Program, PictureOfSheetShowsModelWithoutLayersFrozenInViewport) {
    // The red circle is on Furniture and the line on Walls. Furniture is made current again before
    // the second %freeze, so that this one takes the circle away.
    const Result result = run("", R"(%load TestModule.qpo
LAYER
Make
Furniture
Color
1
Furniture

CIRCLE 5,5 3
LAYER
Make
Walls

LINE 0,0 10,10

%viewport 0,0,1 10,10 110,90
PSPACE
ZOOM Extents
%picture all.bmp 400 300
MSPACE
%picture inside.bmp 400 300
PSPACE
%freeze last
%picture walls.bmp 400 300
LAYER
Make
Furniture

%freeze last
%picture frame.bmp 400 300
)");
    ASSERT_EQ(result.exitCode, 0) << result.output;
    // Not const, because operator[] adds a missing colour with the count 0.
    std::map<uint32_t, int> all = colorsIn(contents("all.bmp")), noWalls = colorsIn(contents("walls.bmp")),
                            frame = colorsIn(contents("frame.bmp"));
    EXPECT_EQ(contents("inside.bmp"), contents("all.bmp")) << "The whole sheet is shown, also from inside a viewport.";
    EXPECT_GT(all[kRed], 300);
    EXPECT_GE(noWalls[kRed], all[kRed]) << "The line crosses the circle.";
    EXPECT_LT(noWalls[kWhite], all[kWhite]);
    EXPECT_EQ(frame[kRed], 0);
    EXPECT_EQ(frame[kWhite], noWalls[kWhite]);
}

TEST_F(Program, PictureShowsDifferencesDuringCompare) {
    // The drawings differ in the circle's radius, 3 against 4. The empty line after the first
    // picture ends the comparison, and its colours must go with it.
    const Result result = run("", R"(CIRCLE 5,5 3
QSAVE
old.dwg
SAVEAS
new.dwg
ERASE
Last

CIRCLE 5,5 4
ZOOM Extents
-COMPARE
old.dwg
%picture during.bmp 400 300

%picture after.bmp 400 300
)");
    ASSERT_EQ(result.exitCode, 0) << result.output;
    std::map<uint32_t, int> during = colorsIn(contents("during.bmp")), after = colorsIn(contents("after.bmp"));
    EXPECT_TRUE(during[kRed] > 0 && during[kGreen] > 0);
    EXPECT_TRUE(after[kRed] == 0 && after[kGreen] == 0 && after[kWhite] > 0);
}

TEST_F(Program, PictureOfSheetLeavesOutWhatACommandDrewInTheModel) {
    // The sheet is pictured before REGENALL clears what the query drew in the model. Had any of
    // that reached the sheet, the two pictures would differ.
    const Result result = run("", R"(ZelMaterial
Hardwire

%box 0,0,0 24,36,48 Brick
%view 1,-1,1
%answer ZelUiDlgGenericDefId ok name=Brick
ZelMaterialQuery
All

%expect Volume
%viewport
%picture sheet.bmp 400 300
REGENALL
%picture redrawn.bmp 400 300
)");
    ASSERT_EQ(result.exitCode, 0) << result.output;
    EXPECT_EQ(contents("sheet.bmp"), contents("redrawn.bmp"));
}

}  // namespace

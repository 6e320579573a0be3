/*
 * Holds scripts that draw examples of many kinds of objects, and joins them with a name and a text
 * in one table, kObjectKinds. A script is input line by line, so the order of its lines decides
 * what they answer. Lines that begin with % steer the test itself: %answer prepares the reply to a
 * dialog and so stands before the command that needs it, and last, last-1 and so on count back
 * from the newest object.
 */
#include "tests/objects/ObjectKind.h"

namespace {

// An empty line is input too, for example the end of a list of points, so removing one shifts the
// answers after it. The second outline lies inside the first, and 40,20 on its left edge picks it
// as the part to cut out.
constexpr const char* kPolygon = R"(ZelPolygonAdd
0,0
100,0
100,50
0,50

ZelPolygonAdd
40,15
60,15
60,35
40,35

ZelPolygonOpSubtract
0,10
40,20
Yes
ZelPolygonHideEdge
0,10
0,10

)";

// The manual nodes are not in ascending order, and the row in kObjectKinds has them as entered: 75
// 25 50.
constexpr const char* kLayoutCurve = R"(RECTANG
30,60
70,100
ZelLayoutCurveAdd
70,80
Space
0
0
5
LINE
0,0
100,0

ZelLayoutCurveAdd
50,0
Manual
3
75
25
50
)";

// One grid is turned, one is clipped by a rectangle, and one is made of lines.
constexpr const char* kLayoutGrid = R"(-ZelLayoutGridAdd
0,0
30

-ZelLayoutGridAdd
2000,0
0

ZOOM
Extents
RECTANG
2050,50
2200,250
ZelLayoutGridClip
Set
2000,100

2050,60

LINE
3000,0
3100,0

LINE
3020,-50
3050,50

%select last last-1
ZelCustomLayoutGridAdd
Yes
)";

constexpr const char* kGridVolume = R"(-ZelGridVolumeAdd
0,0
30

)";

constexpr const char* kMultiViewBlock = R"(RECTANG
0,0
30,15
%attribute NUMBER 2,2 101
%attribute NOTE 2,12 "Keep this desk clear" 10
%block DeskPlan last-2 last-1 last
-ZelMvBlockDefine
New
Desk
Graphics
Modify
1
Add
DeskPlan
Modify
DeskPlan
Top
Yes





-ZelMvBlockAdd
NAme
Desk
Rotation
90
100,0
X
2
Y
-1
0,50

)";

constexpr const char* kMask = R"(RECTANG
0,0
20,20
CIRCLE
10,10
2
-ZelMaskDefine
New
Opening
Graphics
10,0
No
10,10
12,10



%wall 40,0 140,0 10 30
ZelMaskAdd
80,0

%answer ZelUiDlgSelectView ok view=WallPlan
ZelMaskAttach
80,10

50,5
)";

// At x = 20 the sloping wall's line is at y = 50 + 20 * 30 / 100 = 56, so 20,56.5 picks that wall.
// The short wall was drawn after it because %select last has to find the short one.
constexpr const char* kCurveAnchor = R"(LINE
0,0
100,0

%wall 50,20 60,20
ZelCurveAnchorAttach
55,20
30,0
%wall 0,50 100,80
%wall 50,120 60,120
ZelCurveAnchorAttach
55,120
20,56.5
%select last
ZelCurveAnchorSetRotation
30
)";

constexpr const char* kObjectAnchor = R"(%wall 0,0 50,0
%wall 50,20 60,20
%select last
ZelObjectAnchorAttach
25,0
)";

constexpr const char* kGrid = R"(-ZelLayoutGridAdd
0,0
30

ZOOM
Extents
%wall 60,-40 70,-40 4 10
)";

// Joined when the program starts. Variables of one file are initialized from top to bottom, so
// these strings must stay above kObjectKinds.
const std::string kNodeAnchor = std::string(kGrid) + R"(ZelNodeAnchorAttach
65,-40
0,0
)";
// The second point is 10 units up the y axis of the grid, which is turned by 30 degrees: -10 * sin
// 30 = -5 and 10 * cos 30 = 8.66.
const std::string kCellAnchor = std::string(kGrid) + R"(ZelCellAnchorAttach
65,-40
-5,8.6602540378
)";
const std::string kLeaderAnchor = std::string(kGrid) + R"(ZelLeaderAnchorAttach
65,-40
0,0
)";

constexpr const char* kVolumeAnchor = R"(-ZelGridVolumeAdd
0,0
30

ZOOM
Extents
%wall 60,-40 70,-40 4 10
ZelVolumeAnchorAttach
65,-40
-5,8.6602540378
)";

constexpr const char* kPropertySet = R"(%wall 0,0 100,0
%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=Number:AutoIncrement:1,Rating:Text:F30
ZelPropertySetDefine
SETVAR ZELPSDAUTOATTACH 1
%wall 0,20 100,20
%select last
-ZelPropertyDataEdit
Wall:Rating
F90

)";

constexpr const char* kTag = R"(%wall 0,0 100,0
%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=Number:AutoIncrement:1
ZelPropertySetDefine
RECTANG 39,-21 61,-11
%select last
%answer ZelUiWshtTagWizard ok name=WallTag point=40,-20 properties=Wall:Number height=5
ZelDefineTag
%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no
ZelScheduleTag
50,0.5
50,30

%answer ZelToolScheduleTagGetValue ok symbol=WallTag leader=straight constrained=yes edit=no
ZelScheduleTag
80,0.5
90,40


)";

constexpr const char* kMaterial = R"(ZelMaterial
Hardwire

%box 0,0 24,36 Brick 48
%box 60,0 84,36 Glass 12
%answer ZelUiDlgHatchOverrideEdit ok rotation=30
%view 1,-1,1
ZelSurfaceHatchOverrideAdd
%click 70,20
%view 0,0,1
)";

// The first section line, at y = 30, passes between the boxes and cuts none. The second one, at x
// = 50 from y = -10 to 80, crosses all three.
constexpr const char* kSection = R"(ZelMaterial
Hardwire

%box 0,0 100,10 Glass 30
%box 0,60 100,70 Glass 30
%box 40,45 60,55 "" 8
%section -10,30 110,30
Objects
All

Display
Section_Elev
0,100
%section 50,-10 50,80
Type
3D
Objects
All

0,200
)";

constexpr const char* kEntityReference = R"(%wall 0,0 100,0
ZelEntRefAdd
50,0.5
0,0
0,50
0
)";

// One shows a line, the next one shows the first one, and the last one shows an arc.
constexpr const char* kPlainEntityReference = R"(LINE
0,0
50,10

CIRCLE
25,60
20
BREAK
45,60
25,80
ZelEntRefAdd
25,5
0,0
0,90
0
ZelEntRefAdd
25,95
5,91
0,110
20
ZelEntRefAdd
5,60
45,60
90,70
30
)";

// Exploding replaces the text of an attribute by its tag. They are equal here, so that the picture stays the same.
constexpr const char* kBlockReference = R"(CIRCLE
0,0
5
%attribute ROOM 1,1 ROOM
%block Door last last-1
INSERT
Door
10,5
2
30

)";

constexpr const char* kHatch = R"(RECTANG
10,10
50,40
%hatch last
)";

constexpr const char* kOutOfDate =
    "After a change to what it shows, a section is out of date, even if that is reversed.";

constexpr const char* kArrowhead = "The size of arrowheads comes from the dimension style.";

}  // namespace

// The space at the end of "anchor node 1 " and its like keeps the text from fitting node 10 as
// well. PlainEntityReference has an arc, not a circle, because BREAK takes a quarter out of the
// circle before it is referenced.
const std::vector<ObjectKind> kObjectKinds = {
    {"Polygon", kPolygon, "ZelDbPolygon"},
    {"LayoutCurve", kLayoutCurve, "3 nodes: 75 25 50"},
    {"LayoutGrid", kLayoutGrid, "ZelDbLayoutGrid2d"},
    {"GridVolume", kGridVolume, "ZelDbLayoutGrid3d"},
    {"MultiViewBlock", kMultiViewBlock, "attribute NUMBER \"101\""},
    {"Mask", kMask, "masked by"},
    {"CurveAnchor", kCurveAnchor, "anchor curve"},
    {"NodeAnchor", kNodeAnchor, "anchor node 1 "},
    {"CellAnchor", kCellAnchor, "anchor cell 1 "},
    {"VolumeAnchor", kVolumeAnchor, "anchor volume 1 "},
    {"LeaderAnchor", kLeaderAnchor, "by a leader"},
    {"ObjectAnchor", kObjectAnchor, "anchor object"},
    {"PropertySet", kPropertySet, "Number=2, Rating=F90"},
    {"Tag",
     kTag,
     "attribute WALL:NUMBER \"1\"",
     {{"metric", "0 256 ByLayer filled", kArrowhead},
      {"block", "0 256 ByLayer filled", kArrowhead},
      {"other definitions", "0 256 ByLayer filled", kArrowhead},
      {"additions", "0 256 ByLayer filled", kArrowhead}}},
    {"Material", kMaterial, "Brick"},
    {"Section",
     kSection,
     "section current",
     {{"export", "0 256 ByLayer (", "The section line is only drawn on the screen."},
      {"locked", "0 256 ByLayer (", "The section line is only drawn on the screen."},
      {"other drawing", "section ", kOutOfDate},
      {"transform", "section ", kOutOfDate},
      {"reload", "section ", kOutOfDate}}},
    {"EntityReference", kEntityReference, "shows ZelDbWall"},
    {"PlainEntityReference", kPlainEntityReference, "shows XoDbArc"},
    {"BlockReference", kBlockReference, "attribute ROOM = ROOM"},
    {"Hatch",
     kHatch,
     "XoDbHatch",
     {{"far away", "0 256 ByLayer (", "The lines of a pattern are counted from the origin of the world."}}},
};

// The numbers of the drafting tools' texts, keywords, menu items and icons, which are stored in the "drafting.txt"
// files under resources/.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelDrafting {

// Prompts and messages.
enum Text : int32_t {
    // Each entry has its number written out, so entries can be moved or inserted without shifting
    // others, but a number may change only together with the text files. The enumeration is
    // unscoped, so its values convert to the int32_t that the shared prompts take as a message.
    NothingAtPoint = 30122,
    ArrayStopped = 30123,
    EraseBoundary = 10252,
    ConstructionEdge = 11212,
    ConstructionTooltip = 11213,
    DragOffset = 11214,
    SelectHatches = 11217,
    HatchOrigin = 11218,
    SelectHatch = 11222,
    SelectHatchBoundary = 11223,
    NoHatchBoundary = 11224,
    ExtendTargets = 11231,
    ExtendBoundary = 11232,
    EdgeTooltip = 11233,
    SubtractTargets = 11235,
    SubtractBoundary = 11236,
    SubtractFailed = 11237,
    CropTargets = 11238,
    CropBoundary = 11239,
    CropFailed = 11240,
    TrimTargets = 11241,
    TrimFirstPoint = 11242,
    TrimSecondPoint = 11243,
    TrimEdge = 11244,
    ObscureTargets = 11245,
    ObscureBoundary = 11246,
    ObscureFailed = 11247,
    MergeTargets = 11248,
    MergeBoundary = 11249,
    MergeFailed = 11250,
    ShrinkwrapObjects = 11251,
    ShrinkwrapFailed = 11252,
    TrimSide = 11253,
    LineFirstPoint = 11254,
    LineSecondPoint = 11255,
    ExtendEnd = 11256,
    SelectReferences = 11274,
    ReferencesSkipped = 11275,
    DefinitionsChanged = 11276,
    NotOneDefinition = 11277,
    KeepAnonymous = 11278,
    NewBlockName = 11279,
    ReferencesAssigned = 11280,
    DivideTargets = 11307,
    DivideFirstPoint = 11308,
    DivideSecondPoint = 11309,
    DivideEdge = 11310,
    SpanFirstPoint = 11537,
    TrimProfiles = 12125,
    ExtendProfiles = 12126,
    MergeProfile = 12127,
    SubtractProfile = 12128,
    EraseCropBoundary = 24422,
    MakeBlocksStatic = 24423,
    RepositionObjects = 24424,
    RepositionEdge = 24425,
    RepositionTooltip = 24426,
    ArrayObjects = 24427,
    ArrayEdge = 24428,
    ArrayTooltip = 24429,
    CenterObjects = 24430,
    CenterAxis = 24431,
    CenterTooltip = 24432,
    SpanSecondPoint = 24433,
    SpaceObjects = 24434,
    SpaceAxis = 24435,
    SpaceTooltip = 24436,
    ArrayDrag = 24444,
    ArraySpacing = 24445,
    ArrayCount = 24446,
    ArrayItems = 24447,
    NewOffset = 24448,
    PresentOffsetStart = 24449,
    PresentOffsetEnd = 24450,
    TargetsSkipped = 30120,
    BoundaryKept = 30121,
};

// The local names of commands. The two for end caps belong to another module of the family.
namespace Command {
// The command table registers these numbers and the menu items refer to them, so a menu choice and
// a typed command lead to the same function. Some commands, such as kShrinkwrap and those for
// hatches, have no menu item.
enum : int32_t {
    kHatchSetOrigin = 11203,
    kConstructionLine = 11204,
    kHatchSetBoundary = 11215,
    kHatchGenerateBoundary = 11216,
    kExtend = 11225,
    kSubtract = 11226,
    kTrim = 11227,
    kObscure = 11228,
    kCrop = 11229,
    kMerge = 11230,
    kShrinkwrap = 11234,
    kSetNestedObjectsByBlock = 11272,
    kCopyBlockDefAndAssign = 11273,
    kDivide = 11306,
    kRepositionFrom = 11519,
    kArray = 11520,
    kEndcapFillet = 12199,
    kEndcapChamfer = 12200,
    kCenter = 24409,
    kSpaceEvenly = 24410,
};
}  // namespace Command

namespace Keyword {
// The two numbers of a pair need not be neighbours: kPick joins 11555 and 24442.
constexpr ZelKeywordTexts kOffset{24438, 24439};
constexpr ZelKeywordTexts kClear{24440, 24441};
constexpr ZelKeywordTexts kPick{11555, 24442};
constexpr ZelKeywordTexts kEnter{11556, 24443};
}  // namespace Keyword

// getContextMenu loads the full menu for linework and the short one for other objects that can be
// arranged.
constexpr int32_t kFullMenu = 11149, kShortMenu = 24411;

// The menu reports the id, onMenuCommand finds the row and sends its command, and addMenuImages
// loads the icon. For Trim, 11143 leads to 11227, which is registered as ZelLineworkTrim. All
// three have the same type, so the compiler does not notice swapped numbers.
struct MenuItem {
    int32_t id, command, icon;
};

namespace Item {
// The ids also serve to remove unsuitable items from the loaded menu, so they must agree with the
// menu resource. A new item needs a place in the kItems table of the menu code as well.
constexpr MenuItem kTrim{11143, Command::kTrim, 11723};
constexpr MenuItem kExtend{11144, Command::kExtend, 24416};
constexpr MenuItem kSubtract{11145, Command::kSubtract, 24421};
constexpr MenuItem kObscure{11146, Command::kObscure, 24418};
constexpr MenuItem kCrop{11147, Command::kCrop, 24414};
constexpr MenuItem kMerge{11148, Command::kMerge, 24417};
constexpr MenuItem kDivide{11305, Command::kDivide, 24415};
constexpr MenuItem kArray{11517, Command::kArray, 24412};
constexpr MenuItem kRepositionFrom{11518, Command::kRepositionFrom, 24419};
constexpr MenuItem kSpaceEvenly{24407, Command::kSpaceEvenly, 24420};
constexpr MenuItem kCenter{24408, Command::kCenter, 24413};
// These two stay in the menu only while a wall's end cap is being edited. Their commands have no
// row in the command table of the drafting tools.
constexpr MenuItem kEndcapFillet{12197, Command::kEndcapFillet, 12201};
constexpr MenuItem kEndcapChamfer{12198, Command::kEndcapChamfer, 12202};
}  // namespace Item

}  // namespace ZelDrafting

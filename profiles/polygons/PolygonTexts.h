// The numbers of the polygon commands' texts, keywords and menu items, which are stored in the "profiles.txt" files
// under resources/.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"
#include "util/text/SharedTexts.h"

namespace ZelPolygon {

// Prompts and messages.
enum Text : int32_t {
    // The values are written out because they must match the text files. Entries can be reordered
    // or renamed freely, but a changed number needs the same change there.
    DivideNoLine = 8949,
    DividesNothing = 8950,
    ApartByHole = 8951,
    // Printed by polygonOpJoin for outlines that do not meet and by polygonOpIntersect for an
    // empty result, so its wording has to fit both.
    Apart = 8952,
    TrimNoLine = 8953,
    TrimsNothing = 8954,
    AddRefused = 8955,
    RingTooSmall = 8956,
    RemoveRefused = 8957,
    OutlineTooSmall = 8958,
    TakeOverStyle = 8959,
    IntersectFirst = 8960,
    IntersectSecond = 8961,
    JoinFirst = 8962,
    JoinSecond = 8963,
    SubtractFrom = 8964,
    SubtractWhat = 8965,
    DivideSecondPoint = 8975,
    DivideFirstPoint = 8976,
    // Serves for a selection of several polygons in polygonAsPolyline as well as for the single
    // pick of trimming and dividing.
    SelectPolygon = 8977,
    SelectPolygons = 8978,
    EraseConverted = 9078,
    WithoutOutline = 9079,
    SelectPolylines = 9080,
    NotClosed = 9081,
    NoOutline = 9185,
    IntersectErases = 10244,
    IntersectSame = 10245,
    JoinSame = 10246,
    SubtractErases = 10247,
    SubtractSame = 10248,
    RepeatedPoint = 10259,
    NotMade = 10260,
    PolygonKeywords = 10292,
    AskTarget = 10293,
    Converted = 10294,
    UnknownStyle = 10296,
    OperationKeywords = 10299,
    VertexKeywords = 10300,
    AskNext = 10531,
    AskNextOrClose = 10532,
    AskFirst = 10533,
    // Printed even for a count of 0, unlike NotClosed, WithoutOutline, Converted and
    // LockedPolygons, which go through printCount.
    PolylinesMade = 10535,
    // An expected answer, not a message: askPolygonStyle compares what the user typed with this
    // text.
    ListRequest = 10583,
    AskStyle = 10603,
    SelectOnePolygon = 10609,
    PickPattern = 10620,
    TrimSecondPoint = 10668,
    TrimFirstPoint = 10669,
    PointToAdd = 10694,
    PointToRemove = 10695,
    PickToHide = 11585,
    PickToShow = 11586,
    EdgeIsShown = 11587,
    EdgeIsHidden = 11588,
    LockedPolygons = 30130,
};

// The local names of commands. kStyleEdit and kStyles belong to other modules of the family.
namespace Command {
// The enum has no name, so its values convert to plain integers, and the namespace lets Command,
// Keyword and MenuItem all have a kAdd. Uses have to be qualified where the names would clash.
enum : int32_t {
    kPolygon = 7775,
    kStyleEdit = 7776,
    kAdd = 7777,
    kAsPolyline = 7778,
    kAsProfile = 7779,
    kConvert = 7780,
    kToolToPline = 7781,
    kDivide = 7782,
    kOperation = 7784,
    kIntersect = 7785,
    kJoin = 7786,
    kSubtract = 7787,
    kProperties = 7788,
    kStyles = 7789,
    kTrim = 7790,
    kVertex = 7791,
    kAddVertex = 7792,
    kRemoveVertex = 7793,
    // The menu item kModify sends this command.
    kModifyCommandLine = 7888,
    kAddSelected = 7889,
    kConvertCommandLine = 7890,
    kHideEdge = 11583,
    kShowEdge = 11584,
};
}  // namespace Command

namespace Keyword {
// Neither number of a pair can be worked out from the other: they are 434 apart for kAdd, but 435
// apart for kMatch. A new keyword needs both looked up in the text files.
constexpr ZelKeywordTexts kAdd{9869, 9435};
constexpr ZelKeywordTexts kConvert{9871, 9437};
constexpr ZelKeywordTexts kPolylines{9872, 9438};
constexpr ZelKeywordTexts kDivide{9876, 9442};
constexpr ZelKeywordTexts kModify{9877, 9443};
constexpr ZelKeywordTexts kOperation{9878, 9444};
constexpr ZelKeywordTexts kIntersect{9879, 9445};
constexpr ZelKeywordTexts kJoin{9880, 9446};
constexpr ZelKeywordTexts kSubtract{9881, 9447};
constexpr ZelKeywordTexts kProperties{9882, 9448};
constexpr ZelKeywordTexts kStyle{9883, 9449};
constexpr ZelKeywordTexts kTrim{9884, 9450};
constexpr ZelKeywordTexts kVertex{9885, 9451};
constexpr ZelKeywordTexts kAddVertex{9886, 9452};
constexpr ZelKeywordTexts kRemoveVertex{9887, 9453};
constexpr ZelKeywordTexts kClose{10032, 9598};
constexpr ZelKeywordTexts kMatch{10139, 9704};
// The first text is shared with other modules, so a change to it shows there too.
constexpr ZelKeywordTexts kDrawStyle{ZelSharedText::kStyle, 9717};
constexpr ZelKeywordTexts kUndo{10153, 9719};
}  // namespace Keyword

// The menu that getContextMenu loads. Its order matters, because the vertex submenu is removed by
// position.
constexpr int32_t kContextMenu = 8322;

namespace MenuItem {
// These numbers identify the entries of the menu. getContextMenu uses them to place and remove
// entries, and kMenuRows to find the command for a chosen one, so a new item needs a row there.
enum : int32_t {
    kAdd = 7520,
    kConvert = 7521,
    kDivide = 7522,
    kModify = 7523,
    kIntersect = 7524,
    kJoin = 7525,
    kSubtract = 7526,
    kProperties = 7527,
    kStyles = 7528,
    kTrim = 7529,
    kAddVertex = 7530,
    kRemoveVertex = 7531,
    kAddSelected = 8380,
    kAsPolyline = 8381,
    kAsProfile = 8382,
    kEditStyle = 8387,
    // The separate numbers for the two vertex entries let them stand in the menu beside kAddVertex
    // and kRemoveVertex, although they send the same commands.
    kVertexAdd = 8389,
    kVertexRemove = 8390,
    kHideEdge = 11581,
    kShowEdge = 11582,
};
}  // namespace MenuItem

}  // namespace ZelPolygon

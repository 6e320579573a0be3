// The numbers of the anchor commands' texts and menus, which are stored in the "anchors.txt" files under resources/.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelAnchors {

// The local names of the commands.
namespace Command {
// This enum and the one in Text are unscoped, so their values pass without a cast to functions
// that take an int32_t message, such as pickHost and askAngle. The compiler therefore does not
// notice a Command number where a Text number is wanted. The values must match the text files, so
// renumber an entry only together with them.
enum : int32_t {
    kAnchor = 7861,
    kAnchorFlipX = 7862,
    kAnchorFlipY = 7863,
    kAnchorFlipZ = 7864,
    kAnchorRelease = 7865,
    kAnchorSetNormal = 7866,
    kAnchorSetOffset = 7867,
    kAnchorSetRotation = 7868,
    kCellAnchor = 7869,
    kCellAnchorAttach = 7870,
    kCellAnchorCopyTo = 7871,
    kCurveAnchor = 7872,
    // The curve kind has no CopyTo command, unlike cell, leader, node and volume, and Keyword has
    // no copy entry for it either. The next number in use is 7882, so a value cannot be found by
    // counting on from its neighbour.
    kCurveAnchorAttach = 7873,
    kLeaderAnchor = 7882,
    kLeaderAnchorAttach = 7883,
    kLeaderAnchorCopyTo = 7884,
    kNodeAnchor = 7885,
    kNodeAnchorAttach = 7886,
    kNodeAnchorCopyTo = 7887,
    kVolumeAnchor = 7894,
    kVolumeAnchorAttach = 7895,
    kVolumeAnchorCopyTo = 7896,
    kCellAnchorSetCell = 7909,
    kCellAnchorSetScaling = 7910,
    kCurveAnchorSetCurve = 7922,
    kCurveAnchorSetEnd = 7923,
    kCurveAnchorSetPositionX = 7924,
    kCurveAnchorSetPositionY = 7925,
    kCurveAnchorSetPositionZ = 7926,
    kCurveAnchorSetRotation = 7927,
    kLeaderAnchorSetDirection = 7958,
    kLeaderAnchorSetExtensions = 7959,
    kNodeAnchorSetNode = 8012,
    kVolumeAnchorSetVolume = 8079,
    kObjectAnchorAttach = 11162,
    kConvertToAssocAnchor = 24479,
};
}  // namespace Command

namespace Keyword {
// The numbers of most pairs are 433 apart, as 9736 and 9303 are, but the second must not be
// calculated from the first, because some pairs differ.
constexpr ZelKeywordTexts kCell{9736, 9303};
constexpr ZelKeywordTexts kCurve{9744, 9311};
constexpr ZelKeywordTexts kLeader{9750, 9317};
constexpr ZelKeywordTexts kNode{9752, 9319};
// The one pair whose second number is the higher, so nothing may rely on the order of size within
// a pair.
constexpr ZelKeywordTexts kObject{11644, 11645};
constexpr ZelKeywordTexts kVolume{9762, 9329};
constexpr ZelKeywordTexts kIdentify{9748, 9315};
constexpr ZelKeywordTexts kRelease{9754, 9321};
constexpr ZelKeywordTexts kCellAttach{9730, 9297};
constexpr ZelKeywordTexts kCellSet{9757, 9324};
constexpr ZelKeywordTexts kCellScaling{9756, 9323};
constexpr ZelKeywordTexts kCellCopy{9740, 9307};
constexpr ZelKeywordTexts kLeaderAttach{9731, 9298};
// Text has a kLeaderDirection and a kCurveRotation too, but as single numbers. Keep the namespace
// in front of these names: with using directives for both namespaces they would be ambiguous.
constexpr ZelKeywordTexts kLeaderDirection{9745, 9312};
constexpr ZelKeywordTexts kLeaderExtensions{9746, 9313};
// This pair and kVolumeCopy cross over: 9742 goes with 9310, but 9743 with 9309. Putting the
// second numbers in sequence would swap two texts.
constexpr ZelKeywordTexts kLeaderCopy{9742, 9310};
constexpr ZelKeywordTexts kCurveAttach{9734, 9301};
constexpr ZelKeywordTexts kCurveSet{9760, 9327};
constexpr ZelKeywordTexts kCurveX{9763, 9330};
constexpr ZelKeywordTexts kCurveY{9764, 9331};
constexpr ZelKeywordTexts kCurveZ{9765, 9332};
constexpr ZelKeywordTexts kCurveRotation{9755, 9322};
constexpr ZelKeywordTexts kCurveAnchoredEnd{9729, 9296};
// From here to kCenterVertical the entries form three groups of three, for the directions along,
// across and vertical, and each group ends with its centre.
constexpr ZelKeywordTexts kNear{9751, 9318};
constexpr ZelKeywordTexts kFar{9747, 9314};
constexpr ZelKeywordTexts kCenterAlong{9737, 9304};
constexpr ZelKeywordTexts kInner{9749, 9316};
constexpr ZelKeywordTexts kOuter{9753, 9320};
constexpr ZelKeywordTexts kCenterAcross{9739, 9306};
constexpr ZelKeywordTexts kBottom{9735, 9302};
constexpr ZelKeywordTexts kTop{9761, 9328};
constexpr ZelKeywordTexts kCenterVertical{9738, 9305};
constexpr ZelKeywordTexts kNodeAttach{9732, 9299};
constexpr ZelKeywordTexts kNodeSet{9758, 9325};
constexpr ZelKeywordTexts kNodeCopy{9741, 9308};
constexpr ZelKeywordTexts kVolumeAttach{9733, 9300};
constexpr ZelKeywordTexts kVolumeSet{9759, 9326};
constexpr ZelKeywordTexts kVolumeCopy{9743, 9309};
}  // namespace Keyword

// Prompts and messages.
namespace Text {
enum : int32_t {
    kScaleToCell = 9032,
    kScalingDistance = 9033,
    kEndsChanged = 9090,
    kPointNearEnd = 9091,
    kNoClosestPoint = 9092,
    kDistanceAlong = 9093,
    kPointAlong = 9094,
    kDistanceAcross = 9095,
    kPointAcross = 9096,
    // The vertical direction has a text for a distance but none for a point, unlike the two
    // directions above.
    kDistanceVertical = 9097,
    kCurveRotation = 9098,
    kNotAnchored = 9194,
    kNoCellThere = 9195,
    kNoneAnchored = 9196,
    kNoVolumeThere = 9197,
    kAnchorKeywords = 10301,
    kCopiesMade = 10302,
    kAlreadyOnCurve = 10303,
    kZeroNormal = 10304,
    kLeaderDirection = 10305,
    kFirstExtension = 10306,
    kSecondExtension = 10307,
    kPickLeaderNode = 10308,
    kMeasureTo = 10309,
    kPickNewNode = 10310,
    kPickNode = 10311,
    kNormal = 10312,
    kOffsetPoint = 10313,
    kRotationX = 10314,
    kRotationY = 10315,
    kRotationZ = 10316,
    kPickCell = 10317,
    kPickCellHost = 10318,
    kPickCurve = 10319,
    kPickNodeHost = 10320,
    kPickNewCurve = 10321,
    kSelectAnchored = 10322,
    kPickObjectToAnchor = 10323,
    kPickObjectToCopy = 10324,
    kSelectCurveAnchored = 10325,
    kPickVolumeHost = 10326,
    kSkipOccupiedCells = 10327,
    kSkipOccupiedNodes = 10328,
    kSkipOccupiedVolumes = 10329,
    kNotAnchoredCount = 10330,
    kOtherKindCount = 10331,
    kAnchoredTo = 10332,
    kPickVolume = 10333,
    kCellKeywords = 10341,
    kCurveKeywords = 10344,
    kCurveRefused = 10364,
    kOtherKind = 10365,
    kHostHasNoCells = 10366,
    kHostHasNoNodes = 10367,
    kNoNodeThere = 10368,
    kHostIsObject = 10369,
    kSkippedHost = 10370,
    kNoAnchor = 10371,
    kLeaderKeywords = 10417,
    kNodeKeywords = 10529,
    kVolumeKeywords = 10582,
    kSelectObjectsToAnchor = 11299,
    kPickHostObject = 11300,
    kCannotBeAnchored = 24437,
    kAnchorsConverted = 24480,
    // ZelAnchorReactor::flush prints this with one int, the number of different held objects that
    // still have a host. If heldIds lists A, A and B, and B has been released since, the number is
    // 1.
    kHeldCount = 30367,
    kFollowPiece = 30368,
    kReleased = 30380,
};
}  // namespace Text

// The context menu of one kind of anchor and the ids of its items. Zero stands for an item that the menu lacks.
struct Menu {
    // The zero defaults let each constant below name only the items that its menu has. Designated
    // initializers must follow the order of declaration, so moving a field here means reordering
    // the constants too.
    int32_t resource = 0;
    int32_t options = 0, setHost = 0, release = 0, flipX = 0, flipY = 0, flipZ = 0;
    int32_t normal = 0, offset = 0, rotation = 0, scaling = 0, direction = 0, extensions = 0;
    // Several fields of one menu can be zero at once, so an id of 0 would match more than one of
    // them. Test a field for zero before treating it as an item.
    int32_t end = 0, curveRotation = 0, positionX = 0, positionY = 0, positionZ = 0;
};
// clang-format off
constexpr Menu kCellMenu{.resource = 8323, .options = 7538, .setHost = 8394, .release = 8434,
                         .flipX = 8391, .flipY = 8392, .flipZ = 8393,
                         .normal = 8395, .offset = 8396, .rotation = 8397, .scaling = 8398};
// The only menu that uses the last row of fields. Its rotation is in curveRotation, while
// `rotation` and the rest of that row stay zero.
constexpr Menu kCurveMenu{.resource = 8324, .options = 7544, .setHost = 8402, .release = 8439,
                          .flipX = 8399, .flipY = 8400, .flipZ = 8401,
                          .end = 8403, .curveRotation = 8404, .positionX = 8405, .positionY = 8406, .positionZ = 8407};
// setHost stays zero here, unlike in the other menus. Direction and extensions have lower numbers
// than normal, but come last because the fields are declared in that order.
constexpr Menu kLeaderMenu{.resource = 8325, .options = 7551, .release = 8526,
                           .flipX = 8408, .flipY = 8409, .flipZ = 8410,
                           .normal = 8413, .offset = 8414, .rotation = 8415, .direction = 8411, .extensions = 8412};
// Of the row that begins with normal, this menu fills only the first three fields; scaling,
// direction and extensions stay zero.
constexpr Menu kNodeMenu{.resource = 8326, .options = 7570, .setHost = 8419, .release = 8540,
                         .flipX = 8416, .flipY = 8417, .flipZ = 8418,
                         .normal = 8420, .offset = 8421, .rotation = 8422};
// No item id occurs in two menus: flipX is 8391 for cells and 8423 here, so an id alone tells
// which menu it came from. A new item needs an unused number to keep this true.
constexpr Menu kVolumeMenu{.resource = 8327, .options = 7583, .setHost = 8430, .release = 8585,
                           .flipX = 8423, .flipY = 8424, .flipZ = 8425,
                           .normal = 8426, .offset = 8427, .rotation = 8428, .scaling = 8429};
// clang-format on

}  // namespace ZelAnchors

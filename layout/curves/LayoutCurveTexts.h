// The numbers of the texts, keywords and menu items of layout curves, which are stored in the "layout.txt" files under
// resources/.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelLayoutCurveText {

// Prompts and messages.
enum : int32_t {
    kCurveKeywords = 8024,
    kAskNewNode = 8934,
    kSelectCurves = 8935,
    kCannotAdd = 8937,
    kPickBase = 9034,
    kCannotFollow = 9035,
    kAskEndOffset = 10192,
    kAskStartOffset = 10193,
    kSelectCurve = 10196,
    kAskSpacing = 10233,
    kAskMode = 10382,
    kNodeKeywords = 10383,
    kRepeatingSkipped = 10384,
    kAskNodeToRemove = 10588,
    kAskNodeDistance = 10624,
    kAskManualCount = 10625,
    kAskEvenCount = 10626,
    kNoRoomForNodes = 30369,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kLayoutCurve = 7814,
    kAdd = 7815,
    kAddNode = 7816,
    kChangeCurve = 7817,
    kMode = 7818,
    kModify = 7819,
    kProperties = 7820,
    kRemoveNode = 7821,
};
}  // namespace Command

namespace Keyword {
constexpr ZelKeywordTexts kAdd{9775, 9342}, kModify{9781, 9348}, kProperties{9783, 9350}, kNode{9782, 9349};
constexpr ZelKeywordTexts kLayout{9778, 9345}, kChange{9777, 9344};
constexpr ZelKeywordTexts kAddNode{9776, 9343}, kRemoveNode{9784, 9351};
constexpr ZelKeywordTexts kManual{9779, 9346}, kRepeat{9785, 9352}, kSpace{9787, 9354};
constexpr ZelKeywordTexts kModifyManual{9780, 9347}, kModifyRepeat{9786, 9353}, kModifySpace{9788, 9355};
}  // namespace Keyword

constexpr int32_t kContextMenu = 8336;
namespace MenuItem {
enum : int32_t { kLayoutCurve = 7550, kAddNode = 8515, kChangeCurve = 8516, kMode = 8517, kRemoveNode = 8518 };
}

// The names of the grip classes.
namespace GripName {
enum : int32_t {
    kOffset = 11150,
    kEvenAddRemove = 11151,
    kManualAddRemove = 11152,
    kNodeDistance = 11153,
    kSpacing = 11154,
};
}

namespace ToolTip {
enum : int32_t { kStartOffset = 11155, kEndOffset = 11156, kNode = 11157, kAddNode = 11158, kRemoveNode = 11159 };
}

}  // namespace ZelLayoutCurveText

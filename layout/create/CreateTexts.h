// The numbers of the texts and keywords of the jigs that place grids and grid volumes, which are stored in
// resources/strings/ZelCore80/layout.txt.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelGridCreateText {

enum : int32_t {
    kBuildingFullGrid = 8941,
    kOtherShape = 9126,
    kPickVolumeToMatch = 9127,
    kAskDragLimit = 9129,
    kAskAngle = 9145,
    kAskBayAngle = 9146,
    kAskXBaySize = 9147,
    kAskYBaySize = 9148,
    kAskZBaySize = 9149,
    kAskXBayCount = 9150,
    kAskYBayCount = 9151,
    kAskZBayCount = 9152,
    kAskDepth = 9153,
    kAskHeight = 9157,
    kAskInsideRadius = 9158,
    kAskRadius = 9159,
    kAskWidth = 9163,
    kAskWhatGridMatches = 10393,
    kAskWhatVolumeMatches = 10408,
    kPickGridToMatch = 10475,
    kPolylineNotClosed = 23639,
    kPickPolyline = 23640,
};

// The prompts of the drags.
namespace GridDrag {
enum : int32_t {
    kInsertionPoint = 10385,
    kBayCorner = 10386,
    kInsideRadius = 10387,
    kOppositeCorner = 10388,
    kRadiusPoint = 10389,
    kRotation = 10390,
};
}
namespace VolumeDrag {
enum : int32_t {
    kInsertionPoint = 10401,
    kZBaySize = 10402,
    kBayCorner = 10403,
    kHeight = 10404,
    kOppositeCorner = 10405,
    kRotation = 10406,
};
}

// The dialog that offers to drag only the outline.
namespace ManyBays {
enum : int32_t { kQuestion = 10395, kTitle = 24403, kExplanation = 24404, kShowAll = 24405, kShowOutline = 24406 };
}

namespace Keyword {
constexpr ZelKeywordTexts kWidth{10086, 9652}, kDepth{10069, 9635}, kHeight{10071, 9637};
constexpr ZelKeywordTexts kRadius{10083, 9649}, kAngle{10067, 9633}, kInside{10072, 9638}, kBay{10068, 9634};
constexpr ZelKeywordTexts kXSpacing{10087, 9653}, kXCount{10088, 9654}, kXDivide{10089, 9655};
constexpr ZelKeywordTexts kYSpacing{10090, 9656}, kYCount{10091, 9657}, kYDivide{10092, 9658};
constexpr ZelKeywordTexts kZSpacing{10093, 9659}, kZCount{10094, 9660}, kZDivide{10095, 9661};
constexpr ZelKeywordTexts kSize{10084, 9650}, kGrid{10070, 9636}, kSet{23556, 23555};
constexpr ZelKeywordTexts kMatch{10073, 9639}, kUndo{10085, 9651};
}  // namespace Keyword

// The keywords of the question which properties to match.
namespace MatchKeyword {
constexpr ZelKeywordTexts kWidth{10079, 9645}, kDepth{10076, 9642}, kHeight{10077, 9643};
constexpr ZelKeywordTexts kRadius{10078, 9644}, kAngle{10074, 9640}, kBay{10075, 9641};
constexpr ZelKeywordTexts kXSpacing{10080, 9646}, kYSpacing{10081, 9647}, kZSpacing{10082, 9648};
constexpr ZelKeywordTexts kAllOfGrid{10065, 9631}, kAllOfVolume{10066, 9632};
}  // namespace MatchKeyword

}  // namespace ZelGridCreateText

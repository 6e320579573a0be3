// The numbers of the texts in resources/strings/ZelCore80/compare.txt.
#pragma once

#include <cstdint>

namespace ZelCompareText {
// The numbers are written out because they must match the entries in that resource file. 24483 to
// 24495 are consecutive; the last one lies apart.
enum : int32_t {
    kRemoved = 24483,
    kAdded = 24484,
    kEverything = 24485,
    kUnchanged = 24486,
    kExit = 24487,
    kReviewKeywords = 24488,
    kFileDialogTitle = 24489,
    kOtherDrawing = 24490,
    kDrawingsDiffer = 24491,
    kNoDifference = 24492,
    kGray = 24493,
    kPaperSpaceCompared = 24494,
    kCannotReadDrawing = 24495,
    kCannotCompareExchangeFile = 30370,
};
}

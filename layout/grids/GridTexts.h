// The numbers of the texts, keywords and menu items of the commands for layout grids, which are stored in the
// "layout.txt" files under resources/.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

// Prompts that the commands for grid volumes also use.
namespace ZelAxisText {
// Gives names to the numbers by which the commands find their prompts, keywords, local names and
// menu items. ZelAxisText stands apart so that flat grids and volumes can import it together with
// their own texts. Short names recur in the nested namespaces with different numbers, as with
// kAdd, which is 7823 in Command and 7548 in MenuItem, so they are used with their qualifier.
enum : int32_t { kAskNewXLine = 10741, kAskXLineToRemove = 10748, kAskNewYLine = 10750, kAskYLineToRemove = 10756 };
}

namespace ZelGridText {

enum : int32_t {
    // Serves both adding and removing a clip; setting the boundary has its own prompt,
    // kPickBoundary.
    kPickClipPolyline = 8933,
    kMixedShapes = 9037,
    kAskWidth = 9108,
    // Takes the place of kAskDepth when the grids are radial.
    kAskAngle = 9109,
    kAskDepth = 9110,
    kSelectGrids = 9240,
    kClipKeywords = 10391,
    kGridKeywords = 10392,
    kRepeatingSkipped = 10396,
    kXKeywords = 10397,
    kAskXMode = 10398,
    kYKeywords = 10399,
    kAskYMode = 10400,
    kNotCustom = 10530,
    kSelectCustomGrid = 10612,
    kPickCustomLines = 10615,
    kPickBoundary = 10621,
    kAskXEndOffset = 10744,
    kAskXBaySize = 10745,
    kAskXStartOffset = 10746,
    kAskNewYAngle = 10749,
    kAskYEndOffset = 10751,
    kAskYBaySize = 10752,
    kAskYStartOffset = 10753,
    kAskYAngleToRemove = 10755,
    kSelectPattern = 11103,
    kOwnedByOther = 11104,
    kCustomSkipped = 11105,
};

// The local names of commands.
namespace Command {
// Used by the command table and by the menu rows, so a changed number reaches both.
enum : int32_t {
    kCustomAdd = 7796,
    kCustomAddLines = 7797,
    kCustomRemoveLines = 7798,
    kGrid = 7822,
    kAdd = 7823,
    kClip = 7824,
    kDimensions = 7825,
    kProperties = 7827,
    kXAdd = 7828,
    kXMode = 7829,
    kXRemove = 7830,
    kYAdd = 7831,
    kYMode = 7832,
    kYRemove = 7833,
    kAddCommandLine = 7956,
    kModify = 7957,
    kAddSelected = 11102,
};
}  // namespace Command

namespace Keyword {
// In each pair of this namespace the second number is 433 less than the first, as in 9789 and
// 9356, which helps to spot a slip when a pair is added.
constexpr ZelKeywordTexts kAdd{9789, 9356}, kModify{9799, 9366}, kProperties{9800, 9367};
constexpr ZelKeywordTexts kX{9809, 9376}, kY{9810, 9377}, kClip{9793, 9360}, kCustom{9794, 9361};
constexpr ZelKeywordTexts kXAdd{9790, 9357}, kXRemove{9801, 9368}, kXMode{9797, 9364};
constexpr ZelKeywordTexts kYAdd{9791, 9358}, kYRemove{9803, 9370}, kYMode{9798, 9365};
constexpr ZelKeywordTexts kClipSet{9806, 9373}, kClipAdd{9792, 9359}, kClipRemove{9802, 9369};
constexpr ZelKeywordTexts kXManual{9795, 9362}, kXRepeat{9804, 9371}, kXSpace{9807, 9374};
constexpr ZelKeywordTexts kYManual{9796, 9363}, kYRepeat{9805, 9372}, kYSpace{9808, 9375};
}  // namespace Keyword

// The first is loaded when all the selected grids are custom, the second for other flat grids.
constexpr int32_t kCustomContextMenu = 8332, kContextMenu = 8337;
namespace MenuItem {
enum : int32_t {
    kAdd = 7548,
    kModify = 7549,
    kCustomAddLines = 8440,
    kCustomRemoveLines = 8441,
    kClip = 8519,
    kXAdd = 8520,
    kXMode = 8521,
    kXRemove = 8522,
    kYAdd = 8523,
    kYMode = 8524,
    kYRemove = 8525,
    kAddSelected = 11101,
};
}  // namespace MenuItem

}  // namespace ZelGridText

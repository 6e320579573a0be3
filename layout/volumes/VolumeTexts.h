// The numbers of the texts, keywords and menu items of the commands for grid volumes, which are stored in the
// "layout.txt" files under resources/.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelVolumeText {

// Gives names to the numbers by which the volume commands find their prompts, keywords, local
// names and menu items. Many names match those in ZelGridText but have other numbers, such as
// kMixedShapes with 9038 here and 9037 there, so a source file should import only one of the two
// namespaces.
enum : int32_t {
    kMixedShapes = 9038,
    kAskAngle = 9111,
    kSelectVolumes = 9241,
    kVolumeKeywords = 10407,
    kXKeywords = 10410,
    kAskXMode = 10411,
    kYKeywords = 10412,
    kAskYMode = 10413,
    kZKeywords = 10414,
    kAskZMode = 10415,
    kRepeatingSkipped = 10416,
    // The axes have prompts for bay sizes but none for offsets, since setMode doesn't ask for
    // offsets.
    kAskXBaySize = 10747,
    kAskYBaySize = 10754,
    // Also asks for the height when the dimensions are set.
    kAskNewZLine = 10757,
    kAskZBaySize = 10758,
    kAskZLineToRemove = 10759,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kVolume = 7799,
    kAdd = 7800,
    kDimensions = 7801,
    kProperties = 7803,
    kXAdd = 7804,
    kXMode = 7805,
    kXRemove = 7806,
    kYAdd = 7807,
    kYMode = 7808,
    kYRemove = 7809,
    kZAdd = 7810,
    kZMode = 7811,
    kZRemove = 7812,
    kModify = 7952,
    kAddCommandLine = 7953,
};
}  // namespace Command

namespace Keyword {
// As for flat grids, the second number of each pair is 433 less than the first.
constexpr ZelKeywordTexts kAdd{9811, 9378}, kModify{9821, 9388}, kProperties{9822, 9389};
constexpr ZelKeywordTexts kX{9832, 9399}, kY{9833, 9400}, kZ{9834, 9401};
constexpr ZelKeywordTexts kXAdd{9812, 9379}, kXRemove{9823, 9390}, kXMode{9818, 9385};
constexpr ZelKeywordTexts kYAdd{9813, 9380}, kYRemove{9825, 9392}, kYMode{9820, 9387};
// The numbers don't follow the order of the axes: removing has 9824 for Z but 9825 for Y.
constexpr ZelKeywordTexts kZAdd{9814, 9381}, kZRemove{9824, 9391}, kZMode{9819, 9386};
constexpr ZelKeywordTexts kXManual{9815, 9382}, kXRepeat{9826, 9393}, kXSpace{9829, 9396};
constexpr ZelKeywordTexts kYManual{9816, 9383}, kYRepeat{9827, 9394}, kYSpace{9830, 9397};
constexpr ZelKeywordTexts kZManual{9817, 9384}, kZRepeat{9828, 9395}, kZSpace{9831, 9398};
}  // namespace Keyword

constexpr int32_t kContextMenu = 8339;
namespace MenuItem {
enum : int32_t {
    kAdd = 7545,
    kModify = 7546,
    kXAdd = 8504,
    kXMode = 8505,
    kXRemove = 8506,
    kYAdd = 8507,
    kYMode = 8508,
    kYRemove = 8509,
    kZAdd = 8510,
    kZMode = 8511,
    kZRemove = 8512,
};
}  // namespace MenuItem

}  // namespace ZelVolumeText

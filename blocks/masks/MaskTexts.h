// The numbers of the mask commands' texts, keywords and menu items, which are stored in the "masks.txt" files under
// resources/.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelMask {

enum Text : int32_t {
    NoDefinitions = 8938,
    Attached = 9016,
    SelectMasksToAttach = 9018,
    CannotDetachFromItself = 9105,
    PickMaskedObject = 9106,
    SelectMask = 9107,
    AskWhetherToKeepChanges = 9130,
    GraphicsRefused = 9210,
    SelectGraphics = 9211,
    SelectMasks = 10419,
    Detached = 10420,
    MaskKeywords = 10421,
    EditKeywords = 10536,
    SelectPattern = 10616,
    AskInsertionPoint = 10622,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kDefineCommandLine = 7844,
    kMask = 7960,
    kAdd = 7961,
    kAttach = 7962,
    kAddSelected = 7963,
    kDefinitionEdit = 7964,
    kDefine = 7965,
    kDetach = 7966,
    kModifyCommandLine = 7967,
    kProperties = 7968,
    kProfileEdit = 7969,
    kAnchorAdd = 10768,
};
}  // namespace Command

namespace Keyword {
constexpr ZelKeywordTexts kAdd{9835, 9402};
constexpr ZelKeywordTexts kAttach{9836, 9403};
constexpr ZelKeywordTexts kDefinitions{9837, 9404};
constexpr ZelKeywordTexts kDetach{9838, 9405};
constexpr ZelKeywordTexts kModify{9839, 9406};
constexpr ZelKeywordTexts kProperties{9840, 9407};
constexpr ZelKeywordTexts kDescription{9990, 9556};
constexpr ZelKeywordTexts kGraphics{9992, 9558};
constexpr ZelKeywordTexts kName{9993, 9559};
}  // namespace Keyword

constexpr int32_t kContextMenu = 8340;

// The first six belong to the application's main menu, the others to the context menu.
namespace MenuItem {
enum : int32_t {
    kAdd = 7552,
    kAttach = 7553,
    kDefine = 7554,
    kDetach = 7555,
    kModify = 7556,
    kProperties = 7557,
    kAddSelected = 8527,
    kAttachSelected = 8528,
    kDetachSelected = 8529,
    kEditDefinition = 8530,
    kEditProfile = 8531,
};
}  // namespace MenuItem

}  // namespace ZelMask

// The numbers of the texts, keywords and menu items of the material and surface hatch commands, which are stored in the
// "styles.txt" files under resources/.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelMaterial {

// Prompts and messages.
enum Text : int32_t {
    NoBody = 9186,
    FaceWithoutTag = 9187,
    NoFace = 9188,
    NoMaterialRepresentation = 9189,
    NothingToList = 9190,
    NothingToQuery = 9191,
    NoOverrides = 9192,
    QueryTitle = 10183,
    MaterialKeywords = 10479,
    SelectFace = 10483,
    SelectOwner = 10541,
    ChooseMaterial = 10548,
    SelectObjects = 10549,
    OverridesRemoved = 10738,
    NoOverridesLeft = 10739,
    Quantity = 11141,
    ListHeading = 11142,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kMaterial = 7984,
    kAddHatch = 7985,
    kEditHatchInPlace = 7986,
    kEditHatch = 7987,
    kList = 7988,
    kQuery = 7989,
    kDefine = 11106,
};
}  // namespace Command

namespace Keyword {
constexpr ZelKeywordTexts kDefine{10033, 9599};
constexpr ZelKeywordTexts kHardwire{11059, 11060};
}  // namespace Keyword

constexpr int32_t kComponentMenu = 8333, kObjectMenu = 8343;

namespace MenuItem {
enum : int32_t { kEditHatch = 8367, kAddHatch = 8532, kEditHatchInPlace = 8533 };
}  // namespace MenuItem

}  // namespace ZelMaterial

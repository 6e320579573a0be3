// The numbers of the texts of this folder, which are stored in resources/strings/ZelCore80/entity-references.txt.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelEntRefText {

enum Text : int32_t {
    EntRefKeywords = 8023,
    AskBasePoint = 10357,
    SelectSource = 10358,
    SelectReferenceToAttach = 10359,
    PickNewSource = 10360,
    AskInsertionPoint = 10361,
    SelectReferenceToMove = 10362,
    SelectReferences = 10363,
    WouldShowItself = 30364,
    SourceIsTemporary = 30365,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kRebuildConnections = 7892,
    kEntRef = 7945,
    kAdd = 7946,
    kAttach = 7947,
    kInsertPoint = 7948,
    kProperties = 7949,
    kPlace = 11188,
};
}

namespace Keyword {
constexpr ZelKeywordTexts kAdd{10047, 9613};
constexpr ZelKeywordTexts kAttach{10048, 9614};
constexpr ZelKeywordTexts kInsertion{10049, 9615};
constexpr ZelKeywordTexts kProperties{10050, 9616};
}  // namespace Keyword

namespace MenuItem {
enum : int32_t { kProperties = 8502 };
}

}  // namespace ZelEntRefText

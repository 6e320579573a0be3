// The numbers of the texts in resources/strings/ZelCore80/block-create.txt.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelBlockCreateText {

// Keywords of the jig.
constexpr ZelKeywordTexts kName{10059, 9625};
constexpr ZelKeywordTexts kX{10062, 9628};
constexpr ZelKeywordTexts kY{10063, 9629};
constexpr ZelKeywordTexts kZ{10064, 9630};
constexpr ZelKeywordTexts kRotation{10060, 9626};
constexpr ZelKeywordTexts kMatch{10052, 9618};
constexpr ZelKeywordTexts kUndo{10061, 9627};
constexpr ZelKeywordTexts kBase{10051, 9617};

// Keywords of the question which properties to match.
constexpr ZelKeywordTexts kMatchName{10054, 9620};
constexpr ZelKeywordTexts kMatchX{10056, 9622};
constexpr ZelKeywordTexts kMatchY{10057, 9623};
constexpr ZelKeywordTexts kMatchZ{10058, 9624};
constexpr ZelKeywordTexts kMatchRotation{10055, 9621};
constexpr ZelKeywordTexts kMatchAll{10053, 9619};

// The drag texts are formats for xoFormat(): kDragInsertionPoint takes the keyword list alone,
// while kDragRotation and kDragScale take the list and then the present value. A reworded text
// must keep its places in that order.
enum : int32_t {
    kAskRotation = 9138,
    kAskXScale = 9139,
    kAskYScale = 9140,
    kAskZScale = 9141,
    kDragInsertionPoint = 10372,
    kAskWhatToMatch = 10373,
    kDragRotation = 10374,
    kDragScale = 10375,
    kPickMaskToMatch = 10476,
    kPickBlockToMatch = 10477,
    // A word that onName() hands to the name prompt, not a question of its own.
    kDefinitionWord = 10657,
    kPickNodeHost = 10776,
};

}  // namespace ZelBlockCreateText

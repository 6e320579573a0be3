// The numbers of the texts in resources/strings/ZelCore80/definitions.txt.
#pragma once

#include "ui/cmd/keywords/KeywordTexts.h"
#include "util/text/SharedTexts.h"

namespace ZelDefinitionText {

// Keywords.
constexpr ZelKeywordTexts kCopy{11855, 11778};
constexpr ZelKeywordTexts kEdit{11856, 11779};
constexpr ZelKeywordTexts kNew{11859, 11782};
constexpr ZelKeywordTexts kPurge{11860, 11783};
// Both numbers are the same shared text. askName compares the answer with localName, so this text
// also brings up the list at a name prompt.
constexpr ZelKeywordTexts kList{ZelSharedText::kListRequest, ZelSharedText::kListRequest};

// Unscoped and with a fixed type, so that the values can be passed directly as the int32_t message
// of functions such as askPattern and refuse.
enum : int32_t {
    kAskNameOfCopy = 11709,
    kCopied = 11710,
    kAskNameToCopy = 11711,
    kNotCopied = 11712,
    kPurged = 11721,
    // Formatted with the name of the definition.
    kConfirmPurge = 11722,
    kAskDescription = 11727,
    kAskOtherName = 11728,
    kAskNameToEdit = 11729,
    kUnknownName = 11761,
    kInvalidName = 11762,
    kNameTaken = 11763,
    kListHeading = 11796,
    kNothingToList = 11797,
    kAskPatternToList = 11798,
    kCreated = 11813,
    kAskNewName = 11814,
    kNotCreated = 11815,
    kDefaultTypeName = 11830,
    kNothingToPurge = 11832,
    kAskPatternToPurge = 11833,
    kAskWhetherToVerify = 11834,
    // Formatted with the number of matches.
    kAskWhichOne = 11912,
};

}  // namespace ZelDefinitionText

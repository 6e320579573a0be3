// Offers commands as keywords and runs the chosen one, until the user picks none.
//
//   constexpr ZelKeywordCommand kOperations[] = {{L"Divide", Keyword::kDivide, &divide},
//                                                {L"Join", Keyword::kJoin, &join}};
//   zelRunKeywordCommands(Text::OperationKeywords, kOperations);
#pragma once

#include <span>

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"

struct ZelKeywordCommand {
    Zelu::KeywordRow keyword;
    void (*run)();
    XoApHostDialog* (*dialog)() = nullptr;  // the keyword is only accepted if this is available
    bool isListed = true;
    bool endsCommand = false;  // the keywords are not offered again after this one
};

// The text of the message has a placeholder for the list of keywords.
void zelRunKeywordCommands(int32_t message, std::span<const ZelKeywordCommand> commands);

// Offers commands as keywords and runs the chosen one, over and over until the user picks none.
//
//   constexpr ZelKeywordCommand kOperations[] = {{L"Divide", Keyword::kDivide, &divide}, {L"Join", Keyword::kJoin,
//   &join}}; zelRunKeywordCommands(Text::OperationKeywords, kOperations);
#pragma once

#include <span>

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"

struct ZelKeywordCommand {
    const wchar_t* globalName;
    ZelKeywordTexts texts;
    void (*run)();
    XoApHostDialog* (*dialog)() = nullptr;  // the keyword isn't taken while this is unavailable
    bool isListed = true;
    bool endsCommand = false;  // the keywords are not offered again after this one
};

// The message's text has an insert for the list of keywords.
void zelRunKeywordCommands(int32_t message, std::span<const ZelKeywordCommand> commands);

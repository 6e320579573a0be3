// Commands that offer others as keywords, again after each one, until the user picks none.
//
//   constexpr ZelKeywordCommand kOperations[] = {{L"Divide", 9876, 9442, &divide}, {L"Join", 9880, 9446, &join}};
//   zelRunKeywordCommands(10299, kOperations);
#pragma once

#include <span>

#include "ui/cmd/keywords/KeywordArray.h"

struct ZelKeywordCommand {
    const wchar_t* globalName;
    int32_t localName, displayText;  // numbers of texts
    void (*run)();
    XoApHostDialog* (*dialog)() = nullptr;  // the keyword isn't taken while this is unavailable
    bool isListed = true;
};

// The message's text has an insert for the list of keywords.
void zelRunKeywordCommands(int32_t message, std::span<const ZelKeywordCommand> commands);

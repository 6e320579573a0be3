// The questions that every command module asks.
#pragma once

#include "system/text/Text.h"

namespace Zelu {

// --- Yes or no: Value with the answer, else Cancelled and the answer untouched ---
int getYesNo(const wchar_t* message, bool& answer, bool defaultYes);  // Enter takes the default
int getYesNo(const wchar_t* message, bool& answer);                   // No by default
int getYesNo(bool& answer);                                           // "Are you sure?"
int getYesNoPrompt(const wchar_t* message, bool& answer);             // without a default

}  // namespace Zelu

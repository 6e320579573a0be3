// Short lines that say what a screen would show: what is selected, which grip is hot, which edit mode is on.
#pragma once

#include <string_view>

// Guidance is off unless the program turns it on, so a test sees only what commands print.
void xoedSetGuidance(bool isOn);
// Prints the text on a line of its own. Returns false if guidance is off.
bool xoedGuide(std::wstring_view text);

inline constexpr const wchar_t* kXoEdMissedPick = L"There is nothing at this point.";

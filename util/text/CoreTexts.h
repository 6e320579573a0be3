// Loads and prints the module's numbered texts, which are stored in resources/strings/ZelCore80.
// A number may be an integer or any enumerator: zelPrint(Text::PolylinesMade, count).
#pragma once

#include <cstdint>

#include "base/app/Messages.h"

// The name of the application, of its command group and of its resources.
constexpr const wchar_t* kZelCoreName = L"ZelCore80";

// Returns an empty text for an unknown number.
template <class Number>
ZelRmCString zelText(Number number) {
    return Zel::loadText(kZelCoreName, static_cast<int32_t>(number));
}

// Prints on the command line, with the numbered text as the format.
template <class Number, class... Arguments>
void zelPrint(Number number, const Arguments&... arguments) {
    Zel::printMessage(kZelCoreName, static_cast<int32_t>(number), arguments...);
}

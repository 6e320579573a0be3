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

// Prints why something that the user asked for could not be done (system/process/Failures.h).
template <class Number, class... Arguments>
void zelPrintFailure(Number number, const Arguments&... arguments) {
    Zel::printFailure(kZelCoreName, static_cast<int32_t>(number), arguments...);
}

// Prints how many objects could not take part in a command, if any. That is a failure only if none could. A change that
// the drawing refuses, as on a locked layer, is always a failure: use zelPrintFailure for it.
template <class Number>
void zelPrintSkipped(Number number, int skipped, int selected) {
    if (skipped > 0 && skipped < selected)
        zelPrint(number, skipped);
    else if (skipped > 0)
        zelPrintFailure(number, skipped);
}

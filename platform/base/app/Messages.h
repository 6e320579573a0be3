// Prints texts from the resources of the product's applications on the command line, or shows them in a box.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

namespace Zel {

// Returns an empty text if the application's resources have none with that number.
ZelRmCString loadText(const wchar_t* appName, int32_t number);
void showFailure(const ZelRmCString& text);  // with an OK button

// These use the text with that number as the format. An insert without an argument is left out. The last two are for
// what could not be done (system/process/Failures.h).
template <class... Args>
void printMessage(const wchar_t* appName, int32_t number, const Args&... args) {
    xoutPrint(xoFormat(loadText(appName, number), args...));
}
template <class... Args>
void printFailure(const wchar_t* appName, int32_t number, const Args&... args) {
    xoutReportFailure(xoFormat(loadText(appName, number), args...));
}
template <class... Args>
void showFailure(const wchar_t* appName, int32_t number, const Args&... args) {
    showFailure(xoFormat(loadText(appName, number), args...));
}

}  // namespace Zel

void zelBaseReportStatus(Volo::ErrorStatus status);  // prints the text of the status; nothing for Ok

// Texts of the product's applications, printed on the command line or shown in a box.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/process/Output.h"

namespace Zel {

// A text of an application's resources; empty when it has none of that number.
ZelRmCString loadText(const wchar_t* appName, int32_t number);
void showText(const ZelRmCString& text);  // with an OK button

// The number's text is the format. An insert without an argument gives nothing.
template <class... Args>
void printMessage(const wchar_t* appName, int32_t number, const Args&... args) {
    xoutPrint(xoFormat(loadText(appName, number), args...));
}
template <class... Args>
void showMessage(const wchar_t* appName, int32_t number, const Args&... args) {
    showText(xoFormat(loadText(appName, number), args...));
}

}  // namespace Zel

void zelBaseReportStatus(Volo::ErrorStatus status);  // prints its text; nothing for Ok

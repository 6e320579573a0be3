// The session's command-line output. All text for the user is printed through these functions.
#pragma once

#include <functional>

#include "system/text/Format.h"

void xoutPrint(std::wstring_view text);  // percent signs have no special meaning

template <class... Args>
void xoutPrintf(const wchar_t* format, const Args&... args) {
    xoutPrint(xoFormat(format ? format : L"", args...));
}

// Writes text to standard output. Control characters, which texts of a drawing can contain, are shown like ^[, since a
// terminal would obey them. Line ends and tabs stay.
void xoutWrite(std::wstring_view text);

// Sets the function that shows or records the output, and returns the previous one, so that it can be restored. Without
// a sink, text is written to standard output.
using XoOutputSink = std::function<void(std::wstring_view)>;
XoOutputSink xoSetOutputSink(XoOutputSink sink);

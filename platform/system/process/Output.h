// The one way out for text that the user reads: the session's command-line output.
#pragma once

#include <functional>

#include "system/text/Format.h"

void xoutPrint(std::wstring_view text);  // as it stands: percent signs mean nothing

template <class... Args>
void xoutPrintf(const wchar_t* format, const Args&... args) {
    xoutPrint(xoFormat(format ? format : L"", args...));
}

// Whoever shows or records the output; without one it goes to standard output. Answers the earlier sink, so that a
// capture can put it back.
using XoOutputSink = std::function<void(std::wstring_view)>;
XoOutputSink xoSetOutputSink(XoOutputSink sink);

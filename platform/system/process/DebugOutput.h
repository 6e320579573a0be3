#pragma once

#include <functional>
#include <string_view>

// Passes text for a debugger to the listener, if there is one.
void xoDebugPrint(std::wstring_view text);

using XoDebugListener = std::function<void(std::wstring_view)>;
XoDebugListener xoSetDebugListener(XoDebugListener listener);  // returns the previous one

#pragma once

#include <functional>
#include <string_view>

// Text for a debugger: nobody sees it unless somebody listens.
void xoDebugPrint(std::wstring_view text);

using XoDebugListener = std::function<void(std::wstring_view)>;
XoDebugListener xoSetDebugListener(XoDebugListener listener);  // answers the earlier one

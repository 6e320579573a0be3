#pragma once

#include <string>
#include <string_view>

// Text on one line of a file, as the resource files and the settings hold it: \n, \r, \t and \\.
std::wstring xoEscaped(std::wstring_view text);
std::wstring xoUnescaped(std::wstring_view text);  // any other backslash stands for itself

#pragma once

#include <string>
#include <string_view>

// Text on one line of a file, as the resource files and the settings hold it: \n, \r, \t and \\.
std::wstring xoEscaped(std::wstring_view text);
std::wstring xoUnescaped(std::wstring_view text);  // any other backslash stands for itself

// Characters that drawings of old programs hold as codes: "\U+00B0", and "\M+182A0" with a code page (1 to 5) and a
// character of it. Codes that mean nothing stay.
std::wstring convertFromMIFCIF(std::wstring_view text);

// Converts bytes of a code page such as "CP1252". A byte that the page lacks, and every byte of an unknown page, is
// taken as the character of that number.
std::wstring xoFromCodePage(std::string_view bytes, const std::string& codePage);

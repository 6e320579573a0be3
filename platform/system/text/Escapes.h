#pragma once

#include <string>
#include <string_view>

// Convert text to and from the form in which the resource files and the registry store it on one line. Line feeds,
// carriage returns, tabs and backslashes are written as \n, \r, \t and two backslashes.
std::wstring xoEscaped(std::wstring_view text);
std::wstring xoUnescaped(std::wstring_view text);  // keeps any other backslash

// Decodes characters that older programs store in drawings as codes: "\U+00B0" for a Unicode character, "\M+182A0" for
// a character of a code page from 1 to 5. Keeps invalid codes.
std::wstring convertFromMIFCIF(std::wstring_view text);

// Converts bytes of a code page such as "CP1252". A byte that the page lacks, and every byte of an unknown page, is
// taken as the character of that number.
std::wstring xoFromCodePage(std::string_view bytes, const std::string& codePage);
// Returns an empty text if the page is unknown or lacks a character, even if it has a similar one.
std::string xoToCodePage(std::wstring_view text, const std::string& codePage);

// Checks and repairs the names of symbols, such as layers and blocks.
#pragma once

#include <string>

class XoDbDatabase;

enum class XoDbNameProblem { None, Empty, TooLong, BadCharacter };

// Extended names have up to 255 characters, except control characters and < > / \ " : ; ? * | , = `. Other names have
// up to 31 letters, digits, $, _ and -. `allowBar` also allows the character | as in "Ref|Name".
XoDbNameProblem xodbCheckSymbolName(const std::wstring& name, bool allowBar, bool extendedNames);

// Returns a sentence that says why this can't be the name of a symbol, or an empty text if it can.
std::wstring xodbWhyNoSymbolName(const std::wstring& name, bool extendedNames = true);

// Returns XoResult::Normal if the drawing allows the name, otherwise XoResult::Error. Null means the working drawing.
int xodbSNValid(const wchar_t* name, int allowBar, XoDbDatabase* database = nullptr);

// Replaces characters that are not allowed by "_", and cuts a name that is too long.
std::wstring repairSymbolName(const std::wstring& name, bool allowBar = false, bool extendedNames = true);

// Returns the first of "Name", "Name_2", "Name_3" and so on for which `isUsable` returns true.
template <class Condition>
std::wstring xodbNumberedName(const std::wstring& name, Condition isUsable) {
    std::wstring numbered = name;
    for (int number = 2; !isUsable(numbered); ++number)
        numbered = name + L"_" + std::to_wstring(number);
    return numbered;
}

// Which names symbols may have.
#pragma once

#include <string>

class XoDbDatabase;

enum class XoDbNameProblem { None, Empty, TooLong, BadCharacter };

// With extended names up to 255 characters, all but control characters and < > / \ " : ; ? * | , = `; without, up to 31
// letters, digits, $ _ and -. `allowBar` lets "Ref|Name" through.
XoDbNameProblem xodbCheckSymbolName(const std::wstring& name, bool allowBar, bool extendedNames);

// XoResult::Normal or Error; by the rule of the drawing, the working one for null.
int xodbSNValid(const wchar_t* name, int allowBar, XoDbDatabase* database = nullptr);

// What is refused becomes "_".
std::wstring repairSymbolName(const std::wstring& name, bool allowBar = false, bool extendedNames = true);

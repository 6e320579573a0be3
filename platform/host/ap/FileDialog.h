// The dialog that asks for a file name.
#pragma once

#include "host/rx/ResultBuffer.h"

namespace XoFileDialog {
enum : int { Save = 1 };  // Asks for a file to write instead of one to read.
}

// XoUiScript supplies the answer in the field "path". Returns XoResult::Normal and a text buffer that the caller frees,
// or XoResult::Cancel. `extensions` are separated by ";". The first one is added to a path without an extension. Asks
// again for a file to write if the path names only a folder.
int xoedGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf*& result);

// Returns whether the path of a file to write has a name. Prints that it is missing in a path such as "plans/".
bool xoapHasFileName(const std::wstring& path);

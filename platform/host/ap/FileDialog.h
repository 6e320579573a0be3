// The question for a file name.
#pragma once

#include "host/rx/ResultBuffer.h"

namespace XoFileDialog {
enum : int { Save = 1 };  // the other bits have no effect
}

// Asks through XoUiScript: an answer's field "path" is the file. Normal with a text buffer that the caller frees;
// Cancel when dismissed. `extensions` are separated by ";"; a path without an ending gets the first of them.
int xoedGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf*& result);

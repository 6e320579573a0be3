// Reads and writes small files in one piece. Text is stored as UTF-8.
#pragma once

#include "system/files/File.h"

namespace Zel {

// A failure leaves an existing file as it was.
XoFileStatus writeWholeFile(std::wstring_view path, const std::vector<uint8_t>& bytes);
XoFileStatus writeWholeFile(std::wstring_view path, std::wstring_view text);

// Throws CFileException for any status but Ok.
void requireWritten(XoFileStatus status);

// Returns the text with a line feed after every line. Throws CFileException if the file cannot be opened.
std::wstring readWholeTextFile(std::wstring_view path);

}  // namespace Zel

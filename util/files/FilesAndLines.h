// Questions about files, and lines of text for the user.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/files/ClassFile.h"
#include "system/text/Text.h"

namespace Zelu {

// Prints the lines, or writes them to a ".csv" file that the user names. Asks before it replaces a file. A file that
// can't be created is skipped silently; a failure while writing is printed.
void exportLines(bool toFile, const ZelRmCStringArray& lines);

uint64_t getFileLastWriteTime(const wchar_t* path);            // in 100 ns since the year 1601, UTC; 0 without the file
bool GetFileStatus(const wchar_t* path, CFileStatus& status);  // false, and all empty, without the file

// "http://a.b/c/d" and "../e" give "http://a.b/e". Empty for a base that is no address.
const wchar_t* combineUrl(const wchar_t* base, const wchar_t* relative, ZelRmCString& result);

}  // namespace Zelu

// Asks for a file, or with `forFolder` for a folder. InvalidInput, the path untouched, when the user dismissed it.
Volo::ErrorStatus showFileNavigationDialog(uint8_t flags, const wchar_t* title, const wchar_t* defaultName,
                                           const wchar_t* extensions, const wchar_t* dialogName, ZelRmCString& path,
                                           bool forFolder, bool extra);

// Exports lines of text, reads file attributes, and combines web addresses.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/files/ClassFile.h"
#include "system/text/Text.h"

namespace Zelu {

// Prints the lines, or writes them to a ".csv" file that the user chooses. Asks before replacing a file. Does nothing
// if the file can't be created, but prints a message if writing fails.
void exportLines(bool toFile, const ZelRmCStringArray& lines);

uint64_t getFileLastWriteTime(const wchar_t* path);            // in 100 ns since 1601, UTC; 0 if there is no such file
bool GetFileStatus(const wchar_t* path, CFileStatus& status);  // false if there is no such file

// Resolves a relative address: "http://a.b/c/d" and "../e" become "http://a.b/e". The result is empty if the base isn't
// an absolute address.
const wchar_t* combineUrl(const wchar_t* base, const wchar_t* relative, ZelRmCString& result);

}  // namespace Zelu

// Asks for a file or, with `forFolder`, for a folder. Returns InvalidInput if the user cancels.
Volo::ErrorStatus showFileNavigationDialog(uint8_t flags, const wchar_t* title, const wchar_t* defaultName,
                                           const wchar_t* extensions, const wchar_t* dialogName, ZelRmCString& path,
                                           bool forFolder, bool extra);

// Reads and writes ".dwg" files. DrawingFile.cpp describes the format.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "host/db/Database.h"

// For each class, a check sum of its objects in a file.
using XoDbContentsSums = std::map<std::wstring, uint64_t>;

// The contents of a drawing file. The second part takes nearly all of it, so it is not copied to join the two.
struct XoDbDrawingBytes {
    std::string start, objects;
    XoDbContentsSums contentsSums{};
};

// Converts a drawing to the contents of a file. Includes all objects that the root dictionary or a symbol table owns,
// directly or not. Returns NameNotAllowedInVersion if the oldest version doesn't allow the name of a symbol.
Volo::ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, XoDbDrawingBytes& bytes);
Volo::ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, std::string& bytes);
// Reads into an empty drawing, which stays empty after a failure. The objects are created when they are first used, so
// the drawing keeps `bytes`.
Volo::ErrorStatus xodbReadDrawing(XoDbDatabase& database, std::shared_ptr<const std::string> bytes);
// Counts damaged objects by class. Restored objects are as they were before the damage, repaired ones may not be.
struct XoDbDamage {
    std::map<std::wstring, int> dropped, repaired, restored;
};

// Creates all remaining objects and releases the bytes. If some are damaged, returns DamagedDrawing. With `damage`,
// erases them instead and returns Ok.
Volo::ErrorStatus xodbMakeStoredObjects(XoDbDatabase& database, XoDbDamage* damage = nullptr);

// Returns whether the name is that of a backup. The next save of its drawing replaces such a file, so nobody should
// work in it.
bool xodbIsBackup(std::wstring_view path);

struct XoDbFileSummary {
    int version = 0;
    // The names of the classes that the file lists (".dwg") or whose objects it contains (".dxf").
    std::set<std::wstring> classes;
};
Volo::ErrorStatus xodbSummarizeFile(const wchar_t* name, XoDbFileSummary& summary);

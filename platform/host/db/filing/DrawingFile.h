// The ".dwg" form: see DrawingFile.cpp for the bytes.
#pragma once

#include <memory>
#include <set>
#include <string>

#include "host/db/Database.h"

// Everything reachable by ownership from the root of the drawing, as the bytes of a file. NameNotAllowedInVersion for
// long or blank-holding names in the oldest version.
Volo::ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, std::string& bytes);
// Into an empty drawing; a failure leaves it empty. Objects are made at their first use, from `bytes`, which the
// drawing holds until then.
Volo::ErrorStatus xodbReadDrawing(XoDbDatabase& database, std::shared_ptr<const std::string> bytes);
// Makes all objects not made yet and lets the bytes go. DamagedDrawing when some can't be made; with `dropped` these
// count as erased and are counted.
Volo::ErrorStatus xodbMakeStoredObjects(XoDbDatabase& database, int* dropped = nullptr);

struct XoDbFileSummary {
    int version = 0;
    // The class table of a ".dwg", or the classes of the objects that a ".dxf" is read into.
    std::set<std::wstring> classes;
};
Volo::ErrorStatus xodbSummarizeFile(const wchar_t* name, XoDbFileSummary& summary);

// Reads and writes ".dxf" files, which are lists of group codes and values. DxfWriter.cpp describes their contents.
#pragma once

#include <map>
#include <string>

#include "host/db/Database.h"

// Counts, for the user, what was left out or changed when a ".dxf" file was read or written, or a damaged drawing read.
struct XoDbDxfReport {
    std::map<std::wstring, int> leftOut, changed;
    std::map<std::wstring, int> restored{};  // damage that has no consequences
    // These only matter to other programs: this one reads the drawing as it was.
    bool hasReferences = false;
    bool lacksCodePage = false;  // no code page has all names

    bool isEmpty() const { return leftOut.empty() && changed.empty() && restored.empty(); }
    std::wstring text() const;  // one line, such as "Left out: HATCH (2), MTEXT (1). Changed: ..."
};

Volo::ErrorStatus xodbWriteDxf(XoDbDatabase& database, int precision, int version, std::string& text,
                               XoDbDxfReport* report = nullptr);
// Reads into a drawing with default contents. Returns DamagedDrawing and reads nothing if the text is not a ".dxf" file
// or is cut short.
Volo::ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, XoDbDxfReport* report = nullptr);

// Like XoDbDatabase::dxfOut, but prints what the file lacks.
Volo::ErrorStatus xodbSaveDxf(XoDbDatabase& database, const wchar_t* name, XoDbDxfReport& report);

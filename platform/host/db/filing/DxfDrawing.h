// The ".dxf" form: pairs of group code and value, each on a line of its own. DxfWriter.cpp says what is written.
#pragma once

#include <map>
#include <string>

#include "host/db/Database.h"

// What reading or writing did not carry over as it was: counts by kind, for the user.
struct XoDbDxfReport {
    std::map<std::wstring, int> leftOut, changed;

    bool isEmpty() const { return leftOut.empty() && changed.empty(); }
    std::wstring text() const;  // One line: "Left out: HATCH (2), MTEXT (1). Changed: ..."
};

Volo::ErrorStatus xodbWriteDxf(XoDbDatabase& database, int precision, int version, std::string& text,
                               XoDbDxfReport* report = nullptr);
// Reads into a drawing with default contents. Returns DamagedDrawing, with nothing read, for a text that is no ".dxf"
// or lacks its end mark.
Volo::ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, XoDbDxfReport* report = nullptr);

// Saves for the user: like XoDbDatabase::dxfOut, but keeps a file that it replaces as ".bak".
Volo::ErrorStatus xodbSaveDxf(XoDbDatabase& database, const wchar_t* name, XoDbDxfReport& report);

// Reads and writes ".dxf" files on disk and reports to the user what was lost.
#include "host/db/filing/DxfDrawing.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/cloning/LongTransaction.h"
#include "system/process/Memory.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

// So many significant decimal digits tell any two doubles apart, so a number written with them
// reads back unchanged.
constexpr int kFullPrecision = 17;

// The heading stands before the first entry and a comma before the others. A count of 0 leaves the
// kind without a number, and an empty map gives an empty text, so its heading does not appear
// either.
std::wstring listed(const wchar_t* heading, const std::map<std::wstring, int>& counts) {
    std::wstring text;
    for (const auto& [kind, count] : counts)
        text += (text.empty() ? heading : L", ") + kind + (count > 0 ? xoFormat(L" (%d)", count) : L"");
    return text.empty() ? text : text + L". ";
}

// XoDbDxfReport::isEmpty() ignores the two flags, so each is tested on its own and can print a
// line although nothing was left out.
void printReport(const wchar_t* name, const XoDbDxfReport& report) {
    if (!report.isEmpty())
        xoutPrintf(L"\n%s does not hold everything. %s", name, report.text());
    if (report.hasReferences)
        xoutPrintf(L"\n%s names the files of external references, but their contents are not in it.", name);
    if (report.lacksCodePage)
        xoutPrintf(L"\nOther programs may refuse %s, since no code page has all of its names.", name);
}

// Makes the whole text in memory before it touches the disk, so a drawing that cannot be written
// leaves the old file alone. Without a report, nothing is printed.
ErrorStatus writeFile(XoDbDatabase& database, const wchar_t* name, int precision, int version, XoDbDxfReport* report) {
    if (!name || !*name)
        return ErrorStatus::EmptyPath;
    if (database.parts().knownFile.isChanged(name))
        return ErrorStatus::FileChanged;
    if (!xodbLongTransactions(database).isEmpty())
        return ErrorStatus::AlreadyInState;  // the file would show both the originals and their edited copies
    // Asked after the checks above, so the sink hears only of saves that pass them, and it can
    // still stop this one.
    if (!xodbEventSink()->saveBegins(&database, name))
        return ErrorStatus::InvalidInput;
    std::string text;
    ErrorStatus status = xodbWriteDxf(database, precision, version, text, report);
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // A replaced file must be known as our own.
    if (status == ErrorStatus::Ok)
        status = xodbReplaceFile(database, name, {text}, /*backup=*/true);
    if (status == ErrorStatus::Ok)
        database.parts().knownFile.noteWritten(name);
    if (status == ErrorStatus::Ok && report)
        printReport(name, *report);
    return status;
}

}  // namespace

std::wstring XoDbDxfReport::text() const {
    return xoTrimmed(listed(L"Left out: ", leftOut) + listed(L"Changed: ", changed) + listed(L"Restored: ", restored));
}

ErrorStatus xodbSaveDxf(XoDbDatabase& database, const wchar_t* name, XoDbDxfReport& report) {
    return writeFile(database, name, kFullPrecision, XoDb::kCurrentVersion, &report);
}

ErrorStatus XoDbDatabase::dxfOut(const wchar_t* name, int precision, int version, bool) {
    return writeFile(*this, name, precision, version, nullptr);
}

// `known` is made before the file is read but handed to the drawing only after both steps succeed,
// so a failed read keeps the previous one.
ErrorStatus XoDbDatabase::dxfIn(const wchar_t* name, int* skippedObjects) {
    XoFile file;
    std::string text;
    XoDbDxfReport report;
    XoDbKnownFile known(name ? name : L"");
    if (const auto status = xodbReadFile(name, file, XoFileShare::Everything, text); status != ErrorStatus::Ok)
        return status;
    if (const auto status = xodbReadDxf(*this, text, &report); status != ErrorStatus::Ok)
        return status;
    if (!report.isEmpty())
        xoutPrintf(L"\n%s was not read as it is. %s", name, report.text());
    if (skippedObjects) {
        *skippedObjects = 0;
        // This adds up all counts of what was left out, also those of properties: two HATCH
        // entities and three lineweights give 5.
        for (const auto& [kind, count] : report.leftOut)
            *skippedObjects += count;
    }
    if (parts().fileName.empty())
        parts().fileName = name;
    parts().knownFile = std::move(known);
    parts().isPartlyRead = !report.isEmpty();
    xodbEventSink()->dxfInCompleted(this);
    return ErrorStatus::Ok;
}

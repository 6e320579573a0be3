/*
 * Formats and parses angles and distances, formats lineweights, tidies texts and paths, and reads
 * the user's number separators. The angle and distance functions pick the units and a host
 * function, then leave the checks and the result to toString or fromString, which empty the output
 * on failure. The separators come from the registry, with a fixed text as fallback.
 */
#include "util/text/TextConversion.h"

#include "host/db/Database.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/input/UnitText.h"
#include "system/com/Guid.h"
#include "system/registry/RegistryTree.h"
#include "system/text/Escapes.h"
#include "system/text/Format.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

constexpr int kCurrent = -1;

bool isRealType(uint16_t type) {
    return type == ZelVariant::kFloat || type == ZelVariant::kReal;
}
// If no database is given, the working database counts as the drawing. The answer only tells
// whether there is a drawing at all; the database itself isn't passed to the formatter or parser.
bool hasDrawing(const XoDbDatabase* database) {
    return database || xodbWorkingDatabase();
}

using Formatter = std::wstring (*)(double value, int unit, int precision);

ErrorStatus toString(const ZelVariant& value, ZelRmCString& text, int unit, int precision, bool hasDrawing,
                     int usualUnit, Formatter format) {
    text.clear();
    double number = 0;
    if (!value.getDouble(number))
        return ErrorStatus::InvalidInput;
    // With a drawing, -1 goes on to the formatter, which takes it as the drawing's setting.
    // Without one, -1 is replaced here: an angle gets degrees and 2 places. A unit or precision
    // that was given stays.
    if (!hasDrawing) {
        unit = unit == kCurrent ? usualUnit : unit;
        precision = precision == kCurrent ? 2 : precision;
    }
    text = format(number, unit, precision);
    return text.empty() ? ErrorStatus::InvalidInput : ErrorStatus::Ok;
}

using Parser = bool (*)(std::wstring_view text, int unit, double& value);

ErrorStatus fromString(const ZelRmCString& text, ZelVariant& value, uint16_t type, int unit, Parser parse) {
    double number = 0;
    // The type is checked first, so an unsuitable one is refused without parsing.
    if (!isRealType(type) || !parse(text, unit, number)) {
        value = ZelVariant();
        return ErrorStatus::InvalidInput;
    }
    value.setDouble(number);
    return ErrorStatus::Ok;
}

void replaceAll(std::wstring& text, std::wstring_view what, std::wstring_view by) {
    // Goes on after the inserted text, so the search ends even if `by` contains `what`. `what`
    // must not be empty, or it would be found at every position.
    for (size_t at = text.find(what); at != std::wstring::npos; at = text.find(what, at + by.size()))
        text.replace(at, what.size(), by);
}

void separator(uint32_t item, const wchar_t* otherwise, ZelRmCString& text) {
    // Only a setting of exactly one character is used; a missing, empty or longer one gives way to
    // `otherwise`.
    if (!Zelu::getLocaleText(item, text) || text.size() != 1)
        text = otherwise;
}

}  // namespace

ErrorStatus Zelu::angleToString(const ZelVariant& value, ZelRmCString& text, int unit, int precision,
                                const XoDbDatabase* database) {
    return toString(value, text, unit, precision, hasDrawing(database), static_cast<int>(XoDbAngleUnits::Degrees),
                    &xodbAngToS);
}
ErrorStatus Zelu::distanceToString(const ZelVariant& value, ZelRmCString& text, int unit, int precision,
                                   const XoDbDatabase* database) {
    return toString(value, text, unit, precision, hasDrawing(database), static_cast<int>(XoDbDistanceUnits::Decimal),
                    &xodbRToS);
}

ErrorStatus Zelu::stringToAngle(const ZelRmCString& text, ZelVariant& value, uint16_t type, int unit,
                                const XoDbDatabase* database) {
    if (unit < 0 && !hasDrawing(database))
        unit = kCurrent;
    return fromString(text, value, type, unit, &xodbAngToF);
}
ErrorStatus Zelu::stringToDistance(const ZelRmCString& text, ZelVariant& value, uint16_t type, int unit,
                                   const XoDbDatabase* database) {
    // Without a drawing, 0 counts as no unit here, while stringToAngle keeps 0 as a unit.
    if (unit < 1 && !hasDrawing(database))
        unit = kCurrent;
    if (unit == static_cast<int>(XoDbDistanceUnits::Decimal))
        unit = static_cast<int>(XoDbDistanceUnits::Engineering);  // reads decimal texts too
    return fromString(text, value, type, unit, &xodbDisToF);
}

const wchar_t* Zelu::lineweightToString(int lineweight, ZelRmCString& text) {
    static constexpr int kReservedNames[] = {0, 1, 7};  // by layer, by block, default
    int showsMillimetres = 0;
    // -1 - lineweight turns -1, -2 and -3 into the indexes 0, 1 and 2, so -3 picks the reserved
    // name 7.
    if (lineweight < 0 && lineweight >= -3)
        text = xodbReservedName(kReservedNames[-1 - lineweight]);
    else if (getSysVar(L"LWUNITS", showsMillimetres) != ErrorStatus::Ok || !showsMillimetres)
        text.format(L" %.3f%s", lineweight / 2540.0, L"\"");
    else
        text.format(L"%3.2f %s", lineweight / 100.0, L"mm");
    return text.c_str();
}

void Zelu::decodeMIFCIF(ZelRmCString& text) {
    text = convertFromMIFCIF(text);
}

void Zelu::replaceLineBreaks(ZelRmCString& text) {
    // The pairs come before the single characters, so that the line break in a\r\nb gives one
    // space, not two.
    for (const wchar_t* lineBreak : {L"\n\r", L"\r\n", L"\n", L"\r", L"\t"})
        replaceAll(text, lineBreak, L" ");
}

bool Zelu::shortenPath(const wchar_t* path, ZelRmCString& shortened) {
    const ZelRmCString given = path;
    if (given.empty())
        return false;
    // A drive such as C: is kept apart, so that it isn't taken for part of a folder or file name.
    const size_t folderStart = given.size() > 1 && given[1] == L':' ? 2 : 0;
    const size_t nameStart = std::max(given.find_last_of(L"\\/") + 1, folderStart);  // npos + 1 is 0
    std::vector<std::wstring> folders;
    for (size_t start = folderStart; start < nameStart;) {
        const size_t end = std::min(given.find_first_of(L"\\/", start), nameStart);
        const std::wstring folder = given.substr(start, end - start);
        if (!folder.empty() && folder != L"...")
            folders.push_back(folder);
        start = end + 1;
    }
    // Without folders the drive goes as well: C:\f.txt becomes ...\f.txt.
    std::wstring result = folders.empty() ? L"..." : given.substr(0, folderStart);
    // The second folder is the one left out: a, b and c give \a\...\c, and a and c give \a\... in
    // the next call. A single folder stays.
    for (size_t i = 0; i < folders.size(); ++i)
        result += L"\\" + (i == 1 ? L"..." : folders[i]);
    result += L"\\" + given.substr(nameStart);
    shortened = result;
    return result != given;
}

void Zelu::decimalSeparator(ZelRmCString& text) {
    separator(kDecimalSeparator, L".", text);
}
void Zelu::thousandsSeparator(ZelRmCString& text) {
    separator(kThousandsSeparator, L",", text);
}

bool Zelu::getLocaleText(uint32_t item, ZelRmCString& text) {
    const wchar_t* const name = item == kListSeparator        ? L"sList"
                                : item == kDecimalSeparator   ? L"sDecimal"
                                : item == kThousandsSeparator ? L"sThousand"
                                                              : nullptr;
    const XoRegKey settings = XoRegKey::open(XoRegRoot::User, L"Control Panel\\International");
    // An unknown item has no name, so nothing is read and `text` stays as it was.
    const auto value = name ? settings.readText(name) : std::nullopt;
    if (value)
        text = *value;
    return value.has_value();
}

const ZelRmCString& Zelu::newGuidString(ZelRmCString& text) {
    return text = xoGuidText(xoNewGuid());
}

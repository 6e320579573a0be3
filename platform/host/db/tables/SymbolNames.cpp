/*
 * Decides which texts may name a symbol. A single test of one character, isAllowed, serves the
 * check, the sentence for the user and the repair, so the three agree on what is refused. The
 * callers choose between the extended and the short rules; xodbSNValid takes that choice from a
 * setting of the drawing. Nothing here looks for duplicates.
 */
#include "host/db/tables/SymbolNames.h"

#include "host/db/Database.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Format.h"

namespace {

constexpr size_t kLongestName = 255, kLongestShortName = 31;
constexpr std::wstring_view kRefused = L"<>/\\\":;?*|,=`";

bool isAllowed(wchar_t character, bool allowBar, bool extendedNames) {
    if (character == L'|' && allowBar)
        return true;
    // Extended names may use letters beyond ASCII, such as "é". The short rules below refuse them.
    if (extendedNames)
        return character >= 32 && character != 127 && kRefused.find(character) == std::wstring_view::npos;
    const bool isLetterOrDigit = (character >= L'0' && character <= L'9') || (character >= L'A' && character <= L'Z') ||
                                 (character >= L'a' && character <= L'z');
    return isLetterOrDigit || character == L'$' || character == L'_' || character == L'-';
}

}  // namespace

XoDbNameProblem xodbCheckSymbolName(const std::wstring& name, bool allowBar, bool extendedNames) {
    if (name.empty())
        return XoDbNameProblem::Empty;
    // The length comes first, so a name of 300 characters with a "<" in it gives TooLong, not
    // BadCharacter.
    if (name.size() > (extendedNames ? kLongestName : kLongestShortName))
        return XoDbNameProblem::TooLong;
    for (const wchar_t character : name)
        if (!isAllowed(character, allowBar, extendedNames))
            return XoDbNameProblem::BadCharacter;
    return XoDbNameProblem::None;
}

std::wstring xodbWhyNoSymbolName(const std::wstring& name, bool extendedNames) {
    // Must refuse the same characters as the check in the switch, with no bar allowed. Otherwise
    // find_if could return the end, which is dereferenced below.
    const auto isRefused = [&](wchar_t character) { return !isAllowed(character, false, extendedNames); };
    switch (xodbCheckSymbolName(name, false, extendedNames)) {
        case XoDbNameProblem::Empty:
            return L"The name is empty.";
        case XoDbNameProblem::TooLong:
            return xoFormat(L"\"%s\" is not a valid name, because it has more than %d characters.", name,
                            extendedNames ? kLongestName : kLongestShortName);
        case XoDbNameProblem::BadCharacter:
            return xoFormat(L"\"%s\" is not a valid name, because it contains \"%c\".", name,
                            *std::ranges::find_if(name, isRefused));
        default:
            return {};
    }
}

int xodbSNValid(const wchar_t* name, int allowBar, XoDbDatabase* database) {
    const XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    // Without a drawing to ask, the extended rules apply.
    const bool extendedNames = !drawing || drawing->header().integer(XoDbSetting::ExtendedNames) != 0;
    const bool isValid = name && xodbCheckSymbolName(name, allowBar != 0, extendedNames) == XoDbNameProblem::None;
    return isValid ? XoResult::Normal : XoResult::Error;
}

std::wstring repairSymbolName(const std::wstring& name, bool allowBar, bool extendedNames) {
    std::wstring repaired = name.substr(0, extendedNames ? kLongestName : kLongestShortName);
    for (wchar_t& character : repaired)
        if (!isAllowed(character, allowBar, extendedNames))
            character = L'_';
    // Each bad character becomes one "_", so the length stays within the limit: "a<b" gives "a_b".
    return repaired.empty() ? L"_" : repaired;
}

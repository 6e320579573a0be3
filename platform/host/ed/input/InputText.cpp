/*
 * Turns text typed at a prompt into keyword numbers and points. XoEdKeywords cuts its string into
 * pairs of local and global names when it is built, and match() compares typed text with them.
 * Points are read in two layers: xoedReadPoint handles plain coordinates, and xoedReadTypedPoint
 * adds "@", "<" and the default elevation. Text that does not fit gives 0, false or nullopt, so
 * the caller can try another meaning.
 */
#include "host/ed/input/InputText.h"

#include "host/ed/input/GetInput.h"
#include "host/ed/input/UnitText.h"
#include "system/text/Text.h"

namespace {

// A run of separators counts as one, so no part is empty, and text of only separators gives an
// empty list.
std::vector<std::wstring> cutAt(std::wstring_view text, const wchar_t* separators) {
    std::vector<std::wstring> parts;
    size_t begin = 0;
    while ((begin = text.find_first_not_of(separators, begin)) != std::wstring_view::npos) {
        const size_t end = std::min(text.find_first_of(separators, begin), text.size());
        parts.emplace_back(text.substr(begin, end - begin));
        begin = end;
    }
    return parts;
}

bool beginsWith(std::wstring_view name, std::wstring_view typed) {
    return name.size() >= typed.size() && xoEqualNoCase(name.substr(0, typed.size()), typed);
}

// Returns whether the text is a shortened form of the name. It must begin at the start of the name or at its first
// capital, and include the first group of capitals.
bool isAbbreviation(std::wstring_view name, std::wstring_view typed) {
    // For "eXit", begin is 1 and end is 2. "ex" passes the first test below and "x" the second;
    // "e" is too short for the first and does not fit "Xit".
    const auto isCapital = [](wchar_t c) { return std::iswupper(c) != 0; };
    const auto first = std::find_if(name.begin(), name.end(), isCapital);
    const auto last = std::find_if_not(first, name.end(), isCapital);
    const auto begin = static_cast<size_t>(first - name.begin()), end = static_cast<size_t>(last - name.begin());
    if (begin == end)
        return false;
    return (typed.size() >= end && beginsWith(name, typed)) ||
           (typed.size() >= end - begin && beginsWith(name.substr(begin), typed));
}

// globalName() and localName() return references, so the empty answer must be an object that
// outlives the call.
const std::wstring kNone;

}  // namespace

XoEdKeywords::XoEdKeywords(const wchar_t* keywordString) {
    std::wstring_view locals(keywordString ? keywordString : L""), globals = locals;
    // The marker is a separate word, so " _" and " _ " contain no keywords.
    for (size_t at = locals.find(L" _"); at != std::wstring_view::npos; at = locals.find(L" _", at + 1)) {
        if (at + 2 == locals.size() || locals[at + 2] == L' ') {
            // "Oui Non _ Yes No" gives the locals "Oui Non" and the globals " Yes No". The globals
            // must be cut first, because `at` no longer fits the text once `locals` is shortened.
            globals = locals.substr(at + 2);
            locals = locals.substr(0, at);
            break;
        }
    }
    const auto localWords = cutAt(locals, L" "), globalWords = cutAt(globals, L" ");
    // Names pair up by position, and words beyond the shorter list are dropped. Without a marker,
    // both lists are the same.
    for (size_t i = 0; i < std::min(localWords.size(), globalWords.size()); ++i)
        m_keywords.push_back({readName(localWords[i]), readName(globalWords[i])});
}

XoEdKeywords::Name XoEdKeywords::readName(const std::wstring& word) {
    auto parts = cutAt(word, L",");
    if (parts.empty())
        return {word, {}};
    Name name{std::move(parts.front()), {}};
    name.abbreviations.assign(parts.begin() + 1, parts.end());
    return name;
}

int XoEdKeywords::match(std::wstring_view typed) const {
    const bool isGlobal = typed.starts_with(L'_');
    if (isGlobal)
        typed.remove_prefix(1);
    if (typed.empty())
        return 0;

    const auto numberOf = [&](const auto& fits) {
        for (size_t i = 0; i < m_keywords.size(); ++i) {
            if (fits(isGlobal ? m_keywords[i].global : m_keywords[i].local))
                return static_cast<int>(i) + 1;
        }
        return 0;
    };
    // Whole names are tried on the complete list first: with "Color C", typing "c" gives 2,
    // although it also shortens "Color". Within a pass, the first fit wins.
    const int whole = numberOf([&](const Name& name) {
        return xoEqualNoCase(name.full, typed) ||
               std::any_of(name.abbreviations.begin(), name.abbreviations.end(),
                           [&](const std::wstring& abbreviation) { return xoEqualNoCase(abbreviation, typed); });
    });
    return whole ? whole : numberOf([&](const Name& name) { return isAbbreviation(name.full, typed); });
}

const std::wstring& XoEdKeywords::globalName(int number) const {
    return number >= 1 && number <= count() ? m_keywords[static_cast<size_t>(number) - 1].global.full : kNone;
}
const std::wstring& XoEdKeywords::localName(int number) const {
    return number >= 1 && number <= count() ? m_keywords[static_cast<size_t>(number) - 1].local.full : kNone;
}

bool xoedReadPoint(std::wstring_view text, XoGePoint3d& out, bool& hasZ) {
    double parts[3] = {0, 0, 0};
    int count = 0;
    for (;; ++count) {
        const size_t comma = text.find(L',');
        // `count` is the number of commas passed: "1,2" leaves the loop with 1, "1,2,3" with 2. A
        // fourth coordinate fails at 3, before parts[3] would be written.
        if (count == 3 || !xodbDisToF(text.substr(0, comma), -1, parts[count]))
            return false;
        if (comma == std::wstring_view::npos)
            break;
        text.remove_prefix(comma + 1);
    }
    if (count == 0)
        return false;
    out = {parts[0], parts[1], parts[2]};
    hasZ = count == 2;
    return true;
}

const wchar_t* xoedWhyForbidden(double value, int options) {
    if ((options & XoInit::NoZero) && value == 0)
        return L"it must not be zero";
    return (options & XoInit::NoNegative) && value < 0 ? L"it must not be negative" : nullptr;
}

std::optional<XoEdTypedPoint> xoedReadTypedPoint(std::wstring_view text, const XoGePoint3d& from, double elevation) {
    const bool isRelative = text.starts_with(L'@');
    text.remove_prefix(isRelative ? 1 : 0);
    if (isRelative && text.empty())
        return XoEdTypedPoint{from, true};

    XoGePoint3d point;
    bool hasZ = false;
    if (const size_t sign = text.find(L'<'); sign != std::wstring_view::npos) {
        double distance = 0, angle = 0;
        if (!xodbDisToF(text.substr(0, sign), -1, distance) || !xodbAngToF(text.substr(sign + 1), -1, angle))
            return std::nullopt;
        point = {distance * std::cos(angle), distance * std::sin(angle), 0};
    } else if (!xoedReadPoint(text, point, hasZ)) {
        return std::nullopt;
    }
    // "@3,4" from (10,10,2) gives (13,14,2), still with hasZ false; "3,4" at elevation 2 gives
    // (3,4,2).
    if (isRelative)
        point = from + point.asVector();
    else if (!hasZ)
        point.z = elevation;
    // Finite parts can still overflow when they are multiplied or added, so the result itself is
    // tested.
    const bool isFinite = std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
    return isFinite ? std::optional(XoEdTypedPoint{point, hasZ}) : std::nullopt;
}

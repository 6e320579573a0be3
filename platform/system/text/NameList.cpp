/*
 * Splits typed text into existing names and wildcard patterns, and accepts a name as soon as one
 * part matches it.
 */
#include "system/text/NameList.h"

#include <algorithm>

#include "system/text/Text.h"
#include "system/text/Wildcard.h"

namespace {

XoNameList::Part readPart(std::wstring_view typed, const std::function<bool(const std::wstring&)>& isName) {
    const std::wstring exact(typed), trimmed = xoTrimmed(exact);
    for (const std::wstring& text : {exact, trimmed})
        if (!text.empty() && isName(text))
            return {text, true};
    return {trimmed, false};
}

}  // namespace

bool XoNameList::Part::matches(std::wstring_view name) const {
    return isName ? xoEqualNoCase(text, name) : xoWildcardMatch(name, text, true) == kXoWildcardMatches;
}

XoNameList::XoNameList(std::wstring_view typed, const std::function<bool(const std::wstring&)>& isName) {
    // The whole text is tried first, so that a name that contains commas isn't split.
    if (const Part whole = readPart(typed, isName); whole.isName) {
        m_parts = {whole};
        return;
    }
    for (size_t start = 0; start <= typed.size();) {
        size_t end = typed.find(L',', start);
        // An escaped comma belongs to its pattern, so the search goes on to the next comma.
        while (end < typed.size() && xoIsEscaped(typed, end))
            end = typed.find(L',', end + 1);
        end = std::min(end, typed.size());
        // Empty parts are dropped: "A,,B" has two parts, and blank text has none and matches
        // nothing.
        if (Part part = readPart(typed.substr(start, end - start), isName); !part.text.empty())
            m_parts.push_back(std::move(part));
        start = end + 1;
    }
}

bool XoNameList::matches(std::wstring_view name) const {
    return std::ranges::any_of(m_parts, [&](const Part& part) { return part.matches(name); });
}

// Each star first matches as little text as possible. When the text after a star doesn't match, the latest star is
// extended by one character. Earlier stars never have to change, so the time is at most text times pattern.
#include "system/text/Wildcard.h"

#include <cwctype>

#include "system/text/Text.h"

namespace {

// Returns the length of the pattern element at `at`: 2 for an escaped character, otherwise 1.
size_t elementLength(std::wstring_view pattern, size_t at) {
    return pattern[at] == L'`' && at + 1 < pattern.size() ? 2 : 1;
}

bool fits(wchar_t c, std::wstring_view element) {
    const auto character = static_cast<wint_t>(c);
    if (element.size() == 2)
        return c == element[1];
    switch (element[0]) {
        case L'#':
            return std::iswdigit(character);
        case L'@':
            return std::iswalpha(character);
        case L'.':
            return !std::iswalnum(character);
        case L'?':
            return true;
        default:
            return c == element[0];
    }
}

bool matchesAlternative(std::wstring_view text, std::wstring_view pattern) {
    constexpr size_t kNone = std::wstring_view::npos;
    size_t t = 0, p = 0, afterStar = kNone, starEnd = 0;
    while (t < text.size()) {
        if (p < pattern.size() && pattern[p] == L'*') {
            afterStar = ++p;
            starEnd = t;
            continue;
        }
        const size_t length = p < pattern.size() ? elementLength(pattern, p) : 0;
        if (length && fits(text[t], pattern.substr(p, length))) {
            ++t;
            p += length;
        } else if (afterStar != kNone) {
            p = afterStar;
            t = ++starEnd;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(L'*', p) == kNone;
}

}  // namespace

bool xoIsEscaped(std::wstring_view pattern, size_t index) {
    size_t quotes = 0;
    while (quotes < index && index <= pattern.size() && pattern[index - quotes - 1] == L'`')
        ++quotes;
    return quotes % 2 == 1;
}

XoWildcardResult xoWildcardMatch(std::wstring_view text, std::wstring_view pattern, bool ignoreCase) {
    if (ignoreCase)
        return xoWildcardMatch(xoUpper(text), xoUpper(pattern));
    for (size_t start = 0; start <= pattern.size();) {
        size_t end = start;
        while (end < pattern.size() && pattern[end] != L',')
            end += elementLength(pattern, end);
        std::wstring_view alternative = pattern.substr(start, end - start);
        const bool isNegated = alternative.starts_with(L'~');
        if (isNegated)
            alternative.remove_prefix(1);
        if (matchesAlternative(text, alternative) != isNegated)
            return kXoWildcardMatches;
        start = end + 1;
    }
    return kXoWildcardDiffers;
}

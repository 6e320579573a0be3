/*
 * Changes case, trims, compares and converts text, one code point at a time. Comparison without
 * case relies on the same upper-case function as xoUpper, so both agree on which letters are
 * equal. Beyond ASCII, that function depends on the character type set by the static initializer
 * below. The converters never fail: they put U+FFFD in place of what they can't represent and go
 * on.
 */
#include "system/text/Text.h"

#include <clocale>
#include <cwctype>

namespace {

// Needed by towupper and towlower for letters beyond ASCII. Numbers are still formatted as in the "C" locale.
[[maybe_unused]] const char* const characterType = std::setlocale(LC_CTYPE, "C.UTF-8");

constexpr wchar_t kReplacement = 0xFFFD;
constexpr wchar_t kLastCodePoint = 0x10FFFF;

bool isSurrogate(wchar_t c) {
    return c >= 0xD800 && c <= 0xDFFF;
}

bool isSpace(wchar_t c) {
    return std::iswspace(static_cast<wint_t>(c)) != 0;
}

// ASCII letters are converted without the locale. One character always gives one character, so
// changed text keeps its length, and xoEqualNoCase can compare sizes first.
wchar_t upper(wchar_t c) {
    return c < 128 ? (c >= L'a' && c <= L'z' ? c - 32 : c) : std::towupper(c);
}
wchar_t lower(wchar_t c) {
    return c < 128 ? (c >= L'A' && c <= L'Z' ? c + 32 : c) : std::towlower(c);
}

template <class Change>
std::wstring changed(std::wstring_view text, Change change) {
    std::wstring result(text);
    std::transform(result.begin(), result.end(), result.begin(), change);
    return result;
}

}  // namespace

std::wstring xoUpper(std::wstring_view text) {
    return changed(text, upper);
}
std::wstring xoLower(std::wstring_view text) {
    return changed(text, lower);
}

std::wstring xoTrimmed(std::wstring_view text) {
    while (!text.empty() && isSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back()))
        text.remove_suffix(1);
    return std::wstring(text);
}

bool xoEqualNoCase(std::wstring_view a, std::wstring_view b) {
    return a.size() == b.size() && xoCompareNoCase(a, b) == 0;
}

// If one text is the beginning of the other, the shorter comes first. XoLessNoCase sorts maps by
// this order. Comparing in upper case puts "_" after the letters A to Z.
int xoCompareNoCase(std::wstring_view a, std::wstring_view b) {
    const size_t shared = std::min(a.size(), b.size());
    for (size_t i = 0; i < shared; ++i) {
        const wchar_t x = upper(a[i]), y = upper(b[i]);
        if (x != y)
            return x < y ? -1 : 1;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

std::string xoToUtf8(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (wchar_t c : text) {
        if (c < 0 || c > kLastCodePoint || isSurrogate(c))
            c = kReplacement;
        // Appends a tail byte with six bits of the character. U+20AC gives E2 from its top bits,
        // then 82 and AC from two tails.
        const auto tail = [&](int shift) { bytes += static_cast<char>(0x80 | ((c >> shift) & 0x3F)); };
        if (c < 0x80) {
            bytes += static_cast<char>(c);
        } else if (c < 0x800) {
            bytes += static_cast<char>(0xC0 | (c >> 6));
            tail(0);
        } else if (c < 0x10000) {
            bytes += static_cast<char>(0xE0 | (c >> 12));
            tail(6), tail(0);
        } else {
            bytes += static_cast<char>(0xF0 | (c >> 18));
            tail(12), tail(6), tail(0);
        }
    }
    return bytes;
}

std::wstring xoFromUtf8(std::string_view bytes) {
    std::wstring text;
    text.reserve(bytes.size());
    for (size_t i = 0; i < bytes.size();) {
        const auto first = static_cast<unsigned char>(bytes[i++]);
        if (first < 0x80) {
            text += static_cast<wchar_t>(first);
            continue;
        }
        // C0, C1 and F5 to FF can't begin a valid character, and 80 to BF are only tails. All of
        // these get 0 tails and are replaced.
        const int tails = first >= 0xF0 && first < 0xF5   ? 3
                          : first >= 0xE0 && first < 0xF0 ? 2
                          : first >= 0xC2 && first < 0xE0 ? 1
                                                          : 0;
        // Keeps the payload bits of the first byte: five with one tail, four with two, three with
        // three.
        wchar_t c = first & (0x3F >> tails);
        size_t end = i;
        for (int k = 0; k < tails && end < bytes.size() && (bytes[end] & 0xC0) == 0x80; ++k)
            c = (c << 6) | (bytes[end++] & 0x3F);
        // Indexed by the number of tails. A smaller value was written with too many bytes, such as
        // E0 80 80 for 0, and is invalid.
        constexpr wchar_t kSmallest[] = {0x80, 0x80, 0x800, 0x10000};
        const bool whole =
            tails > 0 && end == i + tails && c >= kSmallest[tails] && c <= kLastCodePoint && !isSurrogate(c);
        text += whole ? c : kReplacement;
        // After an invalid sequence only its first byte is skipped, so no valid character behind
        // it is lost: E2 41 gives U+FFFD and "A".
        if (whole)
            i = end;
    }
    return text;
}

std::u16string xoToUtf16(std::wstring_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (wchar_t c : text) {
        if (c < 0 || c > kLastCodePoint || isSurrogate(c))
            c = kReplacement;
        if (c < 0x10000) {
            units += static_cast<char16_t>(c);
        } else {
            // The offset from 0x10000 has 20 bits, ten for each unit. U+1F600 has the offset
            // 0xF600 and gives D83D and DE00.
            units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    return units;
}

std::wstring xoFromUtf16(std::u16string_view units) {
    std::wstring text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        const wchar_t high = units[i];
        if (!isSurrogate(high)) {
            // A high unit directly followed by a low one forms a pair, and `++i` consumes the
            // second. Any other surrogate is replaced alone, and the next unit is read afresh.
            text += high;
        } else if (high < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] <= 0xDFFF) {
            text += static_cast<wchar_t>(0x10000 + ((high - 0xD800) << 10) + (units[++i] - 0xDC00));
        } else {
            text += kReplacement;
        }
    }
    return text;
}

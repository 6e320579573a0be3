/*
 * Scans by shortening a view of the remaining text, without changing the text itself. Operations
 * of several steps run on a copy of the scanner and take over its position only on success, which
 * is how a failure consumes nothing.
 */
#include "layers/storage/TextScanner.h"

namespace {

constexpr std::wstring_view kWhiteSpace = L" \t\n\r\f\v";

}  // namespace

void ZelTextScanner::skipWhiteSpace() {
    // If only white space is left, the search gives npos, and the minimum then removes everything.
    m_rest.remove_prefix(std::min(m_rest.find_first_not_of(kWhiteSpace), m_rest.size()));
}

bool ZelTextScanner::accept(std::wstring_view literal) {
    ZelTextScanner ahead = *this;
    for (const wchar_t character : literal) {
        if (character == L' ')
            ahead.skipWhiteSpace();
        else if (ahead.m_rest.starts_with(character))
            ahead.m_rest.remove_prefix(1);
        else
            return false;
    }
    *this = ahead;
    return true;
}

std::optional<int> ZelTextScanner::integer() {
    ZelTextScanner ahead = *this;
    ahead.skipWhiteSpace();
    const bool isNegative = ahead.accept(L"-");
    if (!isNegative)
        ahead.accept(L"+");
    const std::wstring_view digits = ahead.m_rest.substr(0, ahead.m_rest.find_first_not_of(L"0123456789"));
    if (digits.empty())
        return std::nullopt;
    int64_t value = 0;
    for (const wchar_t digit : digits) {
        value = value * 10 + (digit - L'0');
        // Tested after each digit, so the 64-bit value cannot overflow however many digits follow.
        if (value > std::numeric_limits<int>::max())
            return std::nullopt;
    }
    m_rest = ahead.m_rest.substr(digits.size());
    return static_cast<int>(isNegative ? -value : value);
}

std::optional<std::wstring> ZelTextScanner::upTo(wchar_t end, size_t limit) {
    const size_t length = m_rest.find(end);
    if (length == std::wstring_view::npos || length > limit)
        return std::nullopt;
    std::wstring text(m_rest.substr(0, length));
    m_rest.remove_prefix(length + 1);
    return text;
}

std::optional<std::wstring> ZelTextScanner::quoted(size_t limit) {
    ZelTextScanner ahead = *this;
    // Empty quotes give an empty string, not a missing one. There is no escape for a quote inside
    // the text.
    std::optional<std::wstring> text = ahead.accept(L"\"") ? ahead.upTo(L'"', limit) : std::nullopt;
    if (text)
        *this = ahead;
    return text;
}

std::wstring ZelTextScanner::word() {
    // Without white space ahead this takes the whole rest. If white space comes first, the word is
    // empty and nothing is consumed.
    std::wstring text(m_rest.substr(0, m_rest.find_first_of(kWhiteSpace)));
    m_rest.remove_prefix(text.size());
    return text;
}

#pragma once

#include <optional>
#include <string>
#include <string_view>

// Reads a text from the front, piece by piece. An operation that fails consumes nothing. Copy the scanner to look
// ahead.
class ZelTextScanner {
public:
    explicit ZelTextScanner(std::wstring_view text) : m_rest(text) {}  // The text must outlive the scanner.

    bool isAtEnd() const { return m_rest.empty(); }
    std::wstring_view rest() const { return m_rest; }
    void skipWhiteSpace();

    // Consumes the literal text. A blank in it matches any amount of white space, including none.
    bool accept(std::wstring_view literal);
    // Reads a signed decimal number after optional white space. One that does not fit an int is refused.
    std::optional<int> integer();
    // Reads at most `limit` characters up to `end`, and consumes `end` too.
    std::optional<std::wstring> upTo(wchar_t end, size_t limit = std::wstring::npos);
    // Reads at most `limit` characters between double quotes.
    std::optional<std::wstring> quoted(size_t limit = std::wstring::npos);
    // Reads the characters up to the next white space.
    std::wstring word();

private:
    std::wstring_view m_rest;
};

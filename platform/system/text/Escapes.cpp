/*
 * Converts text between wide strings and three stored forms: escapes on one line, character codes
 * in drawings, and code page bytes. The helpers for drawing codes return 0 for invalid input, and
 * the caller then keeps the code as written. Encoding to a code page ends by decoding the bytes
 * again, so a change to the decoder also changes which texts can be encoded.
 */
#include "system/text/Escapes.h"

#include <iconv.h>

#include <cwctype>

#include "system/text/Text.h"

namespace {

// A character and its letter have the same index in both tables, so a new escape needs the same
// position in each.
constexpr std::wstring_view kCharacters = L"\n\r\t\\", kLetters = L"nrt\\";

// Reads a number with the given count of hexadecimal digits. Returns 0 if the text doesn't have them.
uint32_t hexAt(std::wstring_view text, size_t at, size_t digits) {
    // A character beyond ASCII makes several bytes and fails the digit check, so std::stoul only
    // gets text that it can read.
    const std::string part = xoToUtf8(text.substr(std::min(at, text.size()), digits));
    const bool isHex = part.size() == digits && part.find_first_not_of("0123456789ABCDEFabcdef") == std::string::npos;
    return isHex ? static_cast<uint32_t>(std::stoul(part, nullptr, 16)) : 0;
}

// Returns 0 for an unknown code page and for a character that the page doesn't have.
wchar_t characterOf(size_t codePage, uint32_t code) {
    static constexpr const char* kPages[] = {"CP932", "CP950", "CP949", "JOHAB", "CP936"};
    const iconv_t converter = codePage < std::size(kPages) ? iconv_open("UTF-32LE", kPages[codePage]) : iconv_t(-1);
    if (converter == iconv_t(-1))
        return 0;
    // The high byte comes first: 0x82A0 becomes the bytes 82 and A0.
    char bytes[] = {static_cast<char>(code >> 8), static_cast<char>(code)};
    char *from = bytes, character[4] = {}, *to = character;
    size_t left = sizeof bytes, room = sizeof character;
    // Both bytes must be used up and exactly one character of four bytes written. Two separate
    // characters don't fit and count as a failure.
    const bool isConverted = iconv(converter, &from, &left, &to, &room) != size_t(-1) && left == 0 && room == 0;
    iconv_close(converter);
    wchar_t result = 0;
    std::memcpy(&result, character, sizeof result);
    return isConverted ? result : 0;
}

}  // namespace

std::wstring xoEscaped(std::wstring_view text) {
    std::wstring result;
    for (const wchar_t c : text) {
        const size_t at = kCharacters.find(c);
        if (at == std::wstring_view::npos)
            result += c;
        else
            (result += L'\\') += kLetters[at];
    }
    return result;
}

std::wstring xoUnescaped(std::wstring_view text) {
    std::wstring result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Pairs are taken from left to right, so two backslashes and an n become a backslash and
        // an n, not a line feed.
        const size_t at =
            text[i] == L'\\' && i + 1 < text.size() ? kLetters.find(text[i + 1]) : std::wstring_view::npos;
        if (at == std::wstring_view::npos)
            result += text[i];
        else {
            result += kCharacters[at];
            ++i;
        }
    }
    return result;
}

std::wstring convertFromMIFCIF(std::wstring_view text) {
    std::wstring result;
    for (size_t i = 0; i < text.size();) {
        const std::wstring_view rest = text.substr(i);
        wchar_t character = 0;
        size_t length = 7;  // \U+ and 4 digits
        if (rest.starts_with(L"\\U+")) {
            character = static_cast<wchar_t>(hexAt(rest, 3, 4));
        } else if (rest.starts_with(L"\\M+") && rest.size() > 3) {
            // The digit '1' gives index 0. A character below '1' wraps to a huge index, which
            // characterOf rejects.
            character = characterOf(static_cast<size_t>(rest[3] - L'1'), hexAt(rest, 4, 4));
            length = 8;
        }
        // Of an invalid code only the backslash is copied here. The search goes on right behind
        // it, so a valid code further on is still found.
        result += character ? character : text[i];
        i += character ? length : 1;
    }
    return result;
}

std::wstring xoFromCodePage(std::string_view bytes, const std::string& codePage) {
    const iconv_t converter = iconv_open("WCHAR_T", codePage.c_str());
    std::wstring text(bytes.size(), L'\0');
    char* from = const_cast<char*>(bytes.data());  // iconv only reads it.
    size_t left = bytes.size(), length = 0;
    while (left > 0 && length < text.size()) {
        if (converter != iconv_t(-1)) {
            char* to = reinterpret_cast<char*>(text.data() + length);
            size_t room = (text.size() - length) * sizeof(wchar_t);
            // The result is ignored because `left` and `room` show how far the conversion came. If
            // it stops at a byte, the step below copies that byte as a number and the loop resumes
            // after it.
            iconv(converter, &from, &left, &to, &room);
            iconv(converter, nullptr, nullptr, &to, &room);  // Some pages hold a letter back until the next one.
            length = text.size() - room / sizeof(wchar_t);
        }
        if (left > 0 && length < text.size()) {
            text[length++] = static_cast<unsigned char>(*from++);
            --left;
        }
    }
    if (converter != iconv_t(-1))
        iconv_close(converter);
    text.resize(length);
    return text;
}

std::string xoToCodePage(std::wstring_view text, const std::string& codePage) {
    const iconv_t converter = iconv_open(codePage.c_str(), "WCHAR_T");
    if (converter == iconv_t(-1))
        return {};
    constexpr size_t kMostBytes = 4;  // for one character
    std::string bytes(text.size() * kMostBytes, '\0');
    char *from = reinterpret_cast<char*>(const_cast<wchar_t*>(text.data())), *to = bytes.data();  // only reads `from`
    size_t left = text.size() * sizeof(wchar_t), room = bytes.size();
    const bool isConverted = iconv(converter, &from, &left, &to, &room) == 0;  // A positive result counts substitutes.
    iconv_close(converter);
    // A failed conversion leaves no bytes, so the result is empty whatever the comparison gives.
    bytes.resize(isConverted ? bytes.size() - room : 0);
    // Some pages convert similar characters into one another, such as a yen sign into a backslash.
    return xoFromCodePage(bytes, codePage) == text ? bytes : std::string();
}

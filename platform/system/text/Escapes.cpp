#include "system/text/Escapes.h"

namespace {

constexpr std::wstring_view kCharacters = L"\n\r\t\\", kLetters = L"nrt\\";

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
        const size_t at =
            text[i] == L'\\' && i + 1 < text.size() ? kLetters.find(text[i + 1]) : std::wstring_view::npos;
        if (at == std::wstring_view::npos)
            result += text[i];
        else
            result += kCharacters[at], ++i;
    }
    return result;
}

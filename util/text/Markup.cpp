/*
 * Replaces the four characters that have a meaning in markup by decimal references, as & by &#38;,
 * and copies the rest.
 */
#include "util/text/Markup.h"

#include "system/text/Format.h"

std::wstring Zelu::escapeMarkup(std::wstring_view text) {
    std::wstring safe;
    for (const wchar_t character : text) {
        if (std::wstring_view(L"&<>\"").find(character) == std::wstring_view::npos)
            safe += character;
        else
            safe += xoFormat(L"&#%d;", static_cast<int>(character));
    }
    return safe;
}

// Formats text like printf, but with typed arguments: a format can't read past its arguments or misinterpret them. Text
// from outside should still be an argument ("%s"), never the format.
#pragma once

#include <cstdint>
#include <variant>

#include "system/text/Text.h"

// One argument of a format. Null is an empty text, and narrow text is UTF-8.
class XoFormatArgument {
public:
    XoFormatArgument(const wchar_t* text) : m_value(text ? std::wstring_view(text) : std::wstring_view()) {}
    XoFormatArgument(std::wstring_view text) : m_value(text) {}
    XoFormatArgument(const std::wstring& text) : m_value(std::wstring_view(text)) {}
    XoFormatArgument(const char* text) : m_value(xoFromUtf8(text ? text : "")) {}
    XoFormatArgument(const std::string& text) : m_value(xoFromUtf8(text)) {}
    XoFormatArgument(wchar_t character) : m_value(character) {}
    XoFormatArgument(char character) : m_value(static_cast<wchar_t>(static_cast<unsigned char>(character))) {}
    XoFormatArgument(double number) : m_value(number) {}
    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T> XoFormatArgument(T number)
        : m_value(Integer{static_cast<int64_t>(number), sizeof(T), isSigned<T>()}) {}

private:
    friend class XoFormatWriter;
    template <class T>
    static constexpr bool isSigned() {
        if constexpr (std::is_enum_v<T>)
            return std::is_signed_v<std::underlying_type_t<T>>;
        else
            return std::is_signed_v<T>;
    }
    struct Integer {
        int64_t value;
        size_t size;  // in bytes; determines how %u and %x print a negative number
        bool isSigned;
    };
    std::variant<std::wstring_view, std::wstring, wchar_t, double, Integer> m_value;
};

std::wstring xoFormatArguments(std::wstring_view format, const XoFormatArgument* arguments, size_t count);

// Accepts %s %c %d %i %u %x %X %f %e %g and %%, with flags, width and precision ("%-20s", "%.499s", "%03d"). Length
// modifiers ("%ld") are ignored. A missing argument prints nothing, and a surplus one is ignored. An argument whose
// type doesn't match is printed in the usual form of its type.
template <class... Args>
std::wstring xoFormat(std::wstring_view format, const Args&... args) {
    const XoFormatArgument arguments[] = {XoFormatArgument(args)..., XoFormatArgument(L"")};
    return xoFormatArguments(format, arguments, sizeof...(args));
}

// Replaces the placeholders "%1" to "%9", also written "%1!s!", of a message by the given texts, or by nothing if there
// are fewer. "%%" is a percent sign, "%n" a line break.
std::wstring xoFormatMessage(std::wstring_view pattern, const std::vector<std::wstring>& texts);

template <class Text>
template <class... Args>
void XoTextBase<Text>::format(const wchar_t* pattern, const Args&... args) {
    std::wstring::operator=(xoFormat(pattern ? pattern : L"", args...));
}

// The two wide string types of the project, and general functions for text. A wchar_t holds a whole code point, so
// positions and lengths count code points.
#pragma once

#include <string>
#include <string_view>

#include "system/text/Arrays.h"

// The members that both string types add to std::wstring. `Text` is the derived string type.
template <class Text>
class XoTextBase : public std::wstring {
public:
    XoTextBase() = default;
    XoTextBase(const wchar_t* text) : std::wstring(text ? text : L"") {}  // null yields an empty text
    XoTextBase(const std::wstring& text) : std::wstring(text) {}
    XoTextBase(std::wstring&& text) noexcept : std::wstring(std::move(text)) {}
    explicit XoTextBase(std::wstring_view text) : std::wstring(text) {}
    XoTextBase(size_t count, wchar_t character) : std::wstring(count, character) {}

    bool isEmpty() const { return empty(); }
    bool equalsNoCase(std::wstring_view other) const;
    void trim();  // removes white space at both ends
    // Sets the text to the result of xoFormat. Defined in Format.h.
    template <class... Args>
    void format(const wchar_t* pattern, const Args&... args);
};

// The host's string.
class XoString : public XoTextBase<XoString> {
public:
    using XoTextBase::XoTextBase;
    XoString() = default;
};

// The product family's string. It is a separate type, because values in variants are distinguished by it.
class ZelRmCString : public XoTextBase<ZelRmCString> {
public:
    using XoTextBase::XoTextBase;
    ZelRmCString() = default;
};

using ZelRmCStringArray = XoArray<ZelRmCString>;
using XoStringArray = XoArray<XoString>;

std::wstring xoUpper(std::wstring_view text);
std::wstring xoLower(std::wstring_view text);
std::wstring xoTrimmed(std::wstring_view text);
bool xoEqualNoCase(std::wstring_view a, std::wstring_view b);
int xoCompareNoCase(std::wstring_view a, std::wstring_view b);

// Orders the keys of maps and sets, ignoring case.
struct XoLessNoCase {
    using is_transparent = void;
    bool operator()(std::wstring_view a, std::wstring_view b) const { return xoCompareNoCase(a, b) < 0; }
};

// Each invalid byte or unit is converted to U+FFFD.
std::string xoToUtf8(std::wstring_view text);
std::wstring xoFromUtf8(std::string_view bytes);
std::u16string xoToUtf16(std::wstring_view text);
std::wstring xoFromUtf16(std::u16string_view units);

template <class Text>
bool XoTextBase<Text>::equalsNoCase(std::wstring_view other) const {
    return xoEqualNoCase(*this, other);
}
template <class Text>
void XoTextBase<Text>::trim() {
    std::wstring::operator=(xoTrimmed(*this));
}

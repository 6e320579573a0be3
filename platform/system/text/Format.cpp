/*
 * Builds text from a format by reading one field at a time and printing the next argument into it.
 * The stored type of the argument selects the way of printing, and the letter of the field only
 * refines it, so a wrong letter can't misread a value. Numbers go through snprintf with a format
 * rebuilt from the parsed field, while text is cut and padded here. Message patterns use the same
 * path, with one small format for each placeholder.
 */
#include "system/text/Format.h"

namespace {

constexpr int kWidestField = 100000;  // limits memory use if a width or precision is wrong

struct Field {
    std::string flags;
    int width = 0;
    int precision = -1;  // -1: none given
    wchar_t kind = 0;    // 0 if the format ends within the field

    bool isOneOf(std::wstring_view kinds) const { return kind && kinds.find(kind) != std::wstring_view::npos; }
};

// Returns 0 and leaves `at` alone if there is no digit, so "%.f" has precision 0. Limiting the
// number after each digit keeps the multiplication from overflowing.
int readNumber(std::wstring_view text, size_t& at) {
    int number = 0;
    for (; at < text.size() && text[at] >= L'0' && text[at] <= L'9'; ++at)
        number = std::min(number * 10 + static_cast<int>(text[at] - L'0'), kWidestField);
    return number;
}

// Reads a field. `at` is the index after its percent sign, and then the index after the field.
Field readField(std::wstring_view format, size_t& at) {
    const auto isNext = [&](std::wstring_view set) {
        return at < format.size() && set.find(format[at]) != std::wstring_view::npos;
    };
    Field field;
    // Leading zeros are taken as flags before the width is read: "%03d" has the flag "0" and the
    // width 3.
    while (isNext(L"-+ #0"))
        field.flags += static_cast<char>(format[at++]);
    field.width = readNumber(format, at);
    if (isNext(L"."))
        field.precision = readNumber(format, ++at);
    while (isNext(L"lh"))
        ++at;
    if (at < format.size())
        field.kind = format[at++];
    return field;
}

// `kind` must name the type of `number`, such as "ld" for int64_t, because snprintf can't check
// it. Width and precision are passed through the stars, and printf takes the precision -1 as none.
// The first call only measures. For "%03d" and 7 the format is "%0*.*ld", and the result is "007".
template <class Number>
std::wstring printedNumber(const Field& field, const char* kind, Number number) {
    const std::string format = "%" + field.flags + "*.*" + kind;
    const int length = std::snprintf(nullptr, 0, format.c_str(), field.width, field.precision, number);
    std::string text(static_cast<size_t>(std::max(length, 0)) + 1, '\0');
    std::snprintf(text.data(), text.size(), format.c_str(), field.width, field.precision, number);
    text.pop_back();
    return std::wstring(text.begin(), text.end());
}

// Only %s cuts the text: "%5.2s" turns "abcd" into three blanks and "ab". Padding is always
// blanks, even with the flag "0".
std::wstring printedText(const Field& field, std::wstring_view text) {
    if (field.kind == L's' && field.precision >= 0)
        text = text.substr(0, static_cast<size_t>(field.precision));
    const size_t width = static_cast<size_t>(field.width);
    const std::wstring padding(width > text.size() ? width - text.size() : 0, L' ');
    const bool isLeft = field.flags.find('-') != std::string::npos;
    return isLeft ? std::wstring(text) + padding : padding + std::wstring(text);
}

}  // namespace

// Stays outside the unnamed namespace, since XoFormatArgument names this class as its friend. Each
// type in the variant needs a fitting overload of `printed`.
class XoFormatWriter {
public:
    static std::wstring print(const Field& field, const XoFormatArgument& argument) {
        return std::visit([&](const auto& value) { return printed(field, value); }, argument.m_value);
    }

private:
    static std::wstring printed(const Field& field, std::wstring_view text) { return printedText(field, text); }
    static std::wstring printed(const Field& field, const std::wstring& text) { return printedText(field, text); }
    static std::wstring printed(const Field& field, wchar_t character) {
        return printedText(field, std::wstring_view(&character, 1));
    }
    static std::wstring printed(const Field& field, double number) {
        const char kind[] = {static_cast<char>(field.kind), '\0'};
        if (field.isOneOf(L"feEgG"))
            return printedNumber(field, kind, number);
        // For a letter such as %d or %s, the number is first printed without width and then padded
        // as text.
        return printedText(field, printedNumber({}, "g", number));
    }
    static std::wstring printed(const Field& field, const XoFormatArgument::Integer& integer) {
        // Keeps only the bytes of the argument's own type. An int of -1 has size 4, so the mask is
        // 0xFFFFFFFF and %u prints 4294967295 instead of a 64-bit number.
        const uint64_t unsignedValue =
            static_cast<uint64_t>(integer.value) & (~uint64_t{0} >> (64 - 8 * std::min<size_t>(integer.size, 8)));
        if (field.isOneOf(L"xX"))
            return printedNumber(field, field.kind == L'x' ? "lx" : "lX", unsignedValue);
        // Unsigned arguments come here even with %d, since a large uint64_t is stored as a
        // negative int64_t.
        if (field.kind == L'u' || (field.kind != L'c' && !integer.isSigned))
            return printedNumber(field, "lu", unsignedValue);
        if (field.isOneOf(L"di"))
            return printedNumber(field, "ld", integer.value);
        if (field.kind == L'c')
            return printed(field, static_cast<wchar_t>(integer.value));
        return printedText(field, std::to_wstring(integer.value));
    }
};

std::wstring xoFormatArguments(std::wstring_view format, const XoFormatArgument* arguments, size_t count) {
    std::wstring result;
    size_t used = 0;
    for (size_t at = 0; at < format.size();) {
        const wchar_t c = format[at++];
        if (c != L'%') {
            result += c;
            continue;
        }
        const Field field = readField(format, at);
        // "%%" uses up no argument. A field without an argument is printed as empty text, so its
        // width still yields blanks.
        if (field.kind == L'%')
            result += L'%';
        else if (field.kind)
            result += used < count ? XoFormatWriter::print(field, arguments[used++]) : printedText(field, {});
    }
    return result;
}

std::wstring xoFormatMessage(std::wstring_view pattern, const std::vector<std::wstring>& texts) {
    std::wstring result;
    for (size_t at = 0; at < pattern.size();) {
        const wchar_t c = pattern[at++];
        if (c != L'%' || at == pattern.size()) {
            result += c;
            continue;
        }
        const wchar_t insert = pattern[at++];
        // Any other character after the percent sign stands for itself, which also covers "%%".
        if (insert < L'1' || insert > L'9') {
            result += insert == L'n' ? L'\n' : insert;
            continue;
        }
        const size_t number = static_cast<size_t>(insert - L'1');
        std::wstring kind = L"s";
        if (at < pattern.size() && pattern[at] == L'!') {
            const size_t end = pattern.find(L'!', at + 1);
            // Without a closing exclamation mark, the kind stays "s" and the mark is copied as
            // ordinary text.
            if (end != std::wstring_view::npos) {
                kind = pattern.substr(at + 1, end - at - 1);
                at = end + 1;
            }
        }
        // The arguments are texts, so the kind affects only their width, alignment and cut:
        // "%1!5s!" becomes "%5s".
        result += xoFormat(L"%" + kind, number < texts.size() ? texts[number] : std::wstring());
    }
    return result;
}

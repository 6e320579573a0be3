/*
 * Compares formatted texts with the expected ones, for printf-like patterns and for numbered
 * message placeholders. Patterns that don't suit their arguments must still give a defined text.
 */
#include "system/text/Format.h"

#include <gtest/gtest.h>

TEST(Format, FormatsEachTypeOfArgument) {
    const XoString name(L"Wall");
    const wchar_t* const none = nullptr;
    enum class Number : int { Below = -3 };
    // If a conversion doesn't fit, the type of the argument decides: %d prints the text and %f
    // prints 3 as "3". A null text or a lacking argument prints nothing, and surplus arguments are
    // ignored.
    const struct {
        std::wstring printed, expected;
    } cases[] = {
        {xoFormat(L"\n%s<%s>: ", name, "T\xC3\xBCr"), L"\nWall<T\u00fcr>: "},
        {xoFormat(L"%-6s|%6s|%.2s", name, name, name), L"Wall  |  Wall|Wa"},
        {xoFormat(L"%03d %i %ld %u %x", 7, -7, int64_t{1} << 40, -1, -1), L"007 -7 1099511627776 4294967295 ffffffff"},
        {xoFormat(L"%.2f %f %g %.1e", 2.345678, 1.0, 0.5, 12345.0), L"2.35 1.000000 0.5 1.2e+04"},
        {xoFormat(L"%c%c 100%%", L'a', 98), L"ab 100%"},
        {xoFormat(L"%d", Number::Below), L"-3"},
        {xoFormat(L"%s %d %f %s", 12, L"text", 3, 0.25), L"12 text 3 0.25"},  // types that don't match
        {xoFormat(L"[%s][%s]", none), L"[][]"},
        {xoFormat(L"%d%", 1, L"surplus"), L"1"},
        {xoFormat(L"%s", L"%s%n"), L"%s%n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.printed, c.expected);
}

TEST(Format, ReplacesMessagePlaceholders) {
    const struct {
        const wchar_t* pattern;
        std::wstring expected;
    } cases[] = {
        {L"X_%1!s!_V_%2!s!_%3!s!", L"X_A_V_100%_"},
        {L"%2 of %1%n", L"100% of A\n"},
        {L"50%% %1", L"50% A"},
        {L"%1!s", L"A!s"},
    };
    // There are two arguments, so %3 gives nothing. Without its closing mark, "!s" stays as
    // ordinary text.
    for (const auto& c : cases)
        EXPECT_EQ(xoFormatMessage(c.pattern, {L"A", L"100%"}), c.expected) << xoToUtf8(c.pattern);
}

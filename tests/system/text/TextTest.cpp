/*
 * Checks conversions between wide text, UTF-8 and UTF-16, including broken input, and comparison
 * without case.
 */
#include "system/text/Text.h"

#include <gtest/gtest.h>

TEST(Text, ConvertsToUtf8AndUtf16AndBack) {
    const std::wstring text = L"a\u00e9\u20ac\U0001F600z";
    EXPECT_EQ(xoFromUtf8(xoToUtf8(text)), text);
    // Four characters take one unit each and U+1F600 takes a surrogate pair, which makes 6.
    EXPECT_EQ(xoToUtf16(text).size(), 6u);
    EXPECT_EQ(xoFromUtf16(xoToUtf16(text)), text);
}

TEST(Text, ReplacesInvalidInput) {
    EXPECT_EQ(xoFromUtf8("a\xC0\x80z"), L"a\uFFFD\uFFFDz");  // overlong encoding of 0
    EXPECT_EQ(xoFromUtf8("\xE2\x82"), L"\uFFFD\uFFFD");      // incomplete character
    EXPECT_EQ(xoFromUtf16(u"\xD800x"), L"\uFFFDx");
}

TEST(Text, ComparesIgnoringCase) {
    EXPECT_TRUE(xoEqualNoCase(L"XoZel", L"XOZEL"));
    EXPECT_LT(xoCompareNoCase(L"ab", L"ABC"), 0);
}

/*
 * Checks wildcard patterns against texts, the time that many stars take, and the detection of
 * escaped characters.
 */
#include "system/text/Wildcard.h"

#include <gtest/gtest.h>

#include "system/text/Text.h"

TEST(Wildcard, Matches) {
    const struct {
        const wchar_t *text, *pattern;
        bool matches;
    } cases[] = {
        {L"A-WALL", L"A-*", true},  {L"A-WALL", L"*-W*L", true}, {L"A-WALL", L"B*,*ALL", true},
        {L"A-WALL", L"~A*", false}, {L"A-WALL", L"~B*", true},   {L"A1-", L"@#.", true},
        {L"A1x", L"@#.", false},    {L"AB", L"A?B", false},      {L"A*", L"A`*", true},
        {L"AB", L"A`*", false},     {L"A,B", L"A`,B", true},     {L"", L"*", true},
        {L"", L"", true},           {L"a", L"", false},          {L"aab", L"*ab", true},
        {L"wall", L"WALL", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(xoWildcardMatch(c.text, c.pattern) == kXoWildcardMatches, c.matches)
            << xoToUtf8(c.text) << " against " << xoToUtf8(c.pattern);
    // The third argument makes the comparison ignore case; the table above shows that "wall" and
    // "WALL" differ without it.
    EXPECT_EQ(xoWildcardMatch(L"wall", L"W*", true), kXoWildcardMatches);
}

TEST(Wildcard, MatchesManyStarsQuickly) {
    std::wstring pattern;
    for (int i = 0; i < 200; ++i)
        pattern += L"*a";
    // No text of only "a" can end in "b", so a matcher that tried every split among 200 stars
    // would practically never finish.
    EXPECT_EQ(xoWildcardMatch(std::wstring(5000, L'a'), pattern + L"b"), kXoWildcardDiffers);
}

TEST(Wildcard, RecognisesEscapedCharacters) {
    EXPECT_TRUE(xoIsEscaped(L"a`,", 2));
    // The first backquote escapes the second, which leaves the comma unescaped.
    EXPECT_FALSE(xoIsEscaped(L"a``,", 3));
    EXPECT_FALSE(xoIsEscaped(L",", 0));
}

/*
 * Runs regular expression matching and replacing through tables of patterns, texts and expected
 * results. A pattern is compiled with its object, but an invalid one shows up only when execute
 * returns false or replace gives an empty text. Matches found by execute stay in the object and
 * are read by index until another call drops them.
 */
#include "util/text/RegularExpression.h"

#include <gtest/gtest.h>

TEST(RegularExpression, FindsFirstMatch) {  // "-" means no match, "!" an invalid pattern
    const struct {
        // Matching ignores case unless told otherwise, so `b+` finds "Bb" in "aBbc" and `ÄÖ` finds
        // "äö".
        const wchar_t *pattern, *text, *first;
    } cases[] = {
        {L"b+", L"aBbc", L"Bb"},
        {L"a|ab", L"ab", L"a"},
        {L"^b|c$", L"abc", L"c"},
        {L"<.*>", L"<a><b>", L"<a><b>"},
        {L"<.*?>", L"<a><b>", L"<a>"},
        {L"<.{2,}?>", L"<a><b>", L"<a><b>"},
        {L"[^\\d\\s-]{2}", L"1-a b cd", L"cd"},
        {L"[a-c\\]x]+$", L"zz]xC", L"]xC"},
        {L"\\bin\\b", L"inn in", L"in"},
        {L"\\Bn\\B", L"n nnn", L"n"},
        {L"(\\w)\\1", L"hello", L"ll"},
        {L"(a)|b\\1", L"b", L"b"},
        {L"(?:ab){2}(?!a)", L"abababa ababc", L"abab"},
        {L"\\d+(?=mm)", L"12 34mm", L"34"},
        {L"(?:a*)*b", L"aab", L"aab"},
        {L"(?:|a){2}$", L"xaa", L"aa"},
        {L"(?:a|b|cc)+?c$", L"abccc", L"abccc"},
        {L"(a{2}){2}", L"aaaaa", L"aaaa"},
        {L"\\x41\\u0062\\103\\t", L"abc\t", L"abc\t"},
        {L"a{,2}", L"a{,2}", L"a{,2}"},
        {L"ÄÖ", L"äö", L"äö"},
        {L"x", L"abc", L"-"},
        {L"(a", L"a", L"!"},
        {L"a)", L"a", L"!"},
        {L"*a", L"a", L"!"},
        {L"[b-a]", L"a", L"!"},
        {L"[a", L"a", L"!"},
        {L"a\\", L"a", L"!"},
    };
    for (const auto& c : cases) {
        ZelRegularExpression expression(c.pattern);
        ZelRmCString found;
        // A failed execute has to be told apart first, since an invalid pattern and a text without
        // a match both leave nothing to read.
        const std::wstring result = !expression.execute(c.text)    ? L"!"
                                    : expression.matchCount() == 0 ? L"-"
                                                                   : expression.getMatchValue(0, found);
        EXPECT_EQ(result, c.first) << xoToUtf8(c.pattern);
    }
}

TEST(RegularExpression, ResetsGroupsOnEachIteration) {
    // The first round sets group 1 to "a". The second sets group 2 to "b" and must clear group 1,
    // or the result would be "[ab]".
    ZelRegularExpression expression(L"(?:(a)|(b))+");
    ZelRmCString result;
    EXPECT_EQ(expression.replace(L"ab", L"[$1$2]", result), std::wstring(L"[b]"));
}

TEST(RegularExpression, ReplacesMatches) {
    // For `b` in "abc", the parts before, in and after the match give "abc", `$$` gives one "$",
    // and `$1` stays as written because the pattern has no group. `x*` matches emptily at 0, 1 and
    // 2.
    const struct {
        const wchar_t *pattern, *text, *replacement;
        bool global;
        const wchar_t* result;
    } cases[] = {
        {L"(\\w+) (\\w+)", L"one two three four", L"$2 $1", true, L"two one four three"},
        {L"o", L"foo", L"0", false, L"f0o"},
        {L"b", L"abc", L"[$`$&$'$$$1]", true, L"a[abc$$1]c"},
        {L"x*", L"ab", L"-", true, L"-a-b-"},
        {L"(", L"ab", L"-", true, L""},
    };
    for (const auto& c : cases) {
        ZelRegularExpression expression(c.pattern);
        expression.setGlobal(c.global);
        ZelRmCString text = c.text;
        // The text is both input and result, so replace must not overwrite it while still reading
        // from it.
        EXPECT_EQ(expression.replace(text.c_str(), c.replacement, text), std::wstring(c.result)) << xoToUtf8(c.pattern);
    }
}

TEST(RegularExpression, KeepsMatchesUntilTheNextCall) {
    ZelRegularExpression expression(L"\\d+");
    ASSERT_TRUE(expression.execute(L"a12b345"));
    ASSERT_EQ(expression.matchCount(), 2);
    EXPECT_EQ(expression.getMatchFirstIndex(1), 4);
    EXPECT_EQ(expression.getMatchLength(1), 3);
    // An index outside the matches gives -1 instead of failing.
    EXPECT_EQ(expression.getMatchFirstIndex(2), -1);
    EXPECT_EQ(expression.getMatchLength(-1), -1);

    XoComPtr<IDispatch> match;
    ASSERT_TRUE(expression.getMatch(0, match));
    int32_t id = 0;
    XoVariant value;
    ASSERT_EQ(match->idOfName(L"firstindex", id), S_OK);
    ASSERT_EQ(match->get(id, value), S_OK);
    EXPECT_EQ(value.toInt(), 1);

    // A test drops the stored matches and keeps none of its own, so getMatch then also clears the
    // pointer that still held the old match.
    EXPECT_TRUE(expression.test(L"7"));
    EXPECT_EQ(expression.matchCount(), 0);
    EXPECT_FALSE(expression.getMatch(0, match));
    EXPECT_FALSE(match);
}

TEST(RegularExpression, HandlesLongTexts) {  // recursion would overflow the stack
    const std::wstring text(100'000, L'a');
    EXPECT_TRUE(ZelRegularExpression(L"^(?:a|b)*$").test(text.c_str()));
    EXPECT_TRUE(ZelRegularExpression(L"^(a+?)*$").test(text.c_str()));
}

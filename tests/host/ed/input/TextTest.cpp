// Tests how typed text is converted to values and back.
#include <gtest/gtest.h>

#include <numbers>

#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "system/text/Text.h"

namespace {

// Capitals spell the shortest text that picks a name, and case is ignored: "POlygon" needs "po",
// so a lone "P" picks nothing. Names after "_" are the global names of those before it, in the
// same order: "n" finds Nein, the second name, and gives No. A global name can be typed only with
// a leading "_".
TEST(Keywords, MatchTypedText) {
    const struct {
        const wchar_t *list, *typed, *answer;
    } cases[] = {
        {L"Rectangle Circle POlygon PLine", L"po", L"POlygon"},
        {L"Rectangle Circle POlygon PLine", L"P", L""},
        {L"Rectangle Circle POlygon PLine", L"rect", L"Rectangle"},
        {L"XDivide X", L"x", L"X"},  // A whole name takes precedence over a shortened one.
        {L"XDivide X", L"xd", L"XDivide"},
        {L"attributeWidth eXit", L"x", L"eXit"},
        {L"Base_point", L"b", L"Base_point"},
        {L"Width,W Height", L"W", L"Width"},
        {L"all some", L"a", L""},  // A name without capitals can't be shortened.
        {L"all some", L"ALL", L"all"},
        {L"Ja Nein _ Yes No", L"n", L"No"},
        {L"Ja Nein _ Yes No", L"_y", L"Yes"},
        {L"Ja Nein _ Yes No", L"yes", L""},
        {L" _ ", L"_", L""},
        {L" _", L"a", L""},
        {nullptr, L"a", L""},
    };
    for (const auto& c : cases) {
        // A failed match goes straight into globalName, which has to answer it with an empty
        // string. The null list relies on this too.
        const XoEdKeywords keywords(c.list);
        EXPECT_EQ(keywords.globalName(keywords.match(c.typed)), c.answer) << xoToUtf8(c.typed);
    }
}

TEST(Points, RefuseIncompleteText) {
    XoGePoint3d point;
    // Starts as true, so the check after the first read proves that text without a Z clears it.
    bool hasZ = true;
    ASSERT_TRUE(xoedReadPoint(L"1.5,-2", point, hasZ));
    EXPECT_TRUE(point.isEqualTo({1.5, -2, 0}) && !hasZ);
    // Each coordinate can use any distance format: 5'6" is 5 x 12 + 6 = 66.
    ASSERT_TRUE(xoedReadPoint(L"5'6\",1/2,3", point, hasZ));
    EXPECT_TRUE(point.isEqualTo({66, 0.5, 3}) && hasZ);
    // Text left over after a number refuses the whole point, as do numbers that aren't finite:
    // 1e999 is too large for a double.
    for (const wchar_t* text : {L"", L"1", L"1,", L",1", L"1,2,3,4", L"a,b", L"1,2x", L"nan,0", L"1e999,0"})
        EXPECT_FALSE(xoedReadPoint(text, point, hasZ)) << xoToUtf8(text);
}

TEST(Units, DistancesAreFormattedAndParsed) {
    // For units 4 and 5 the precision is a power of two: 4 rounds to sixteenths and then reduces,
    // so 8/16 becomes 1/2. Rounding comes before the split into feet and inches, which is why
    // 11.99 gives 1'-0" and not 0'-12".
    const struct {
        double value;
        int units, precision;
        const wchar_t* text;
    } cases[] = {
        {15.5, 2, 2, L"15.50"},      {-0.001, 2, 2, L"0.00"},     {15.5, 1, 2, L"1.55E+01"}, {15.5, 3, 2, L"1'-3.50\""},
        {11.999, 3, 1, L"1'-0.0\""}, {15.5, 4, 4, L"1'-3 1/2\""}, {11.99, 4, 2, L"1'-0\""},  {0.25, 4, 4, L"1/4\""},
        {-66, 4, 0, L"-5'-6\""},     {15.625, 5, 3, L"15 5/8"},   {0, 5, 4, L"0"},
    };
    for (const auto& c : cases) {
        const std::wstring text = xodbRToS(c.value, c.units, c.precision);
        EXPECT_EQ(text, c.text);
        double back = 0;
        EXPECT_TRUE(xodbDisToF(text, -1, back)) << xoToUtf8(text);
        // The tolerance covers what rounding loses. The worst row is 11.99, which comes back as
        // 12.
        EXPECT_NEAR(back, c.value, 0.011);
    }
}

TEST(Units, AnglesAreFormattedAndParsed) {
    constexpr double degree = std::numbers::pi / 180;
    const struct {
        double degrees;
        int units, precision;
        const wchar_t* text;
    } cases[] = {
        {45, 0, 0, L"45"},          {359.9, 0, 0, L"0"},     {-90, 0, 1, L"270.0"},
        {45.5, 1, 4, L"45d30'0\""}, {45.5, 2, 2, L"50.56g"}, {180, 3, 4, L"3.1416r"},
        {45, 4, 1, L"N 45d0' E"},   {270, 4, 0, L"S"},       {200, 4, 0, L"S 70d W"},
    };
    for (const auto& c : cases) {
        const std::wstring text = xodbAngToS(c.degrees * degree, c.units, c.precision);
        EXPECT_EQ(text, c.text);
        double back = 0;
        ASSERT_TRUE(xodbAngToF(text, -1, back)) << xoToUtf8(text);
        // Compares directions instead of angles, because a full turn may be lost on the way: 359.9
        // degrees is written as 0, and -90 as 270.
        EXPECT_NEAR(std::cos(back), std::cos(c.degrees * degree), 0.01) << xoToUtf8(text);
        EXPECT_NEAR(std::sin(back), std::sin(c.degrees * degree), 0.01) << xoToUtf8(text);
    }
    double angle = 0;
    EXPECT_TRUE(xodbAngToF(L"12\u00B030'15\"", -1, angle));
    EXPECT_NEAR(angle, (12 + 30.25 / 60) * degree, 1e-12);
    for (const wchar_t* text : {L"", L"d", L"45x", L"N45", L"1,2"})
        EXPECT_FALSE(xodbAngToF(text, -1, angle)) << xoToUtf8(text);
}

}  // namespace

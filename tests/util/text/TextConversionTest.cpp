/*
 * Checks conversions between text and distances, angles, lineweights, paths and character codes.
 * The functions report failure by their return value, and several also clear the result, so a
 * caller can't mistake an old value for a new one. Settings such as LWUNITS are read at each call,
 * so changing them between two calls changes the text.
 */
#include "util/text/TextConversion.h"

#include "host/db/tables/SymbolTables.h"
#include "tests/support/HostTest.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

class TextConversion : public HostTest {};

}  // namespace

TEST_F(TextConversion, ConvertsNumbersWithoutADrawing) {
    session().closeDocument(document());
    ZelRmCString text;
    EXPECT_EQ(Zelu::distanceToString(2.5, text), ErrorStatus::Ok);
    EXPECT_EQ(text, L"2.50");
    // The text still holds "2.50" here, so the failure has to empty it.
    EXPECT_EQ(Zelu::angleToString(L"90", text), ErrorStatus::InvalidInput);
    EXPECT_EQ(text, L"");

    ZelVariant value = 1.0;
    // 5 feet and 6 inches are 5 * 12 + 6 = 66.
    EXPECT_EQ(Zelu::stringToDistance(L"5'6\"", value, ZelVariant::kReal, 2), ErrorStatus::Ok);
    EXPECT_EQ(value, ZelVariant(66.0));
    EXPECT_EQ(Zelu::stringToDistance(L"5'6\"", value, ZelVariant::kText, 2), ErrorStatus::InvalidInput);
    EXPECT_TRUE(value.isEmpty());
    EXPECT_EQ(Zelu::stringToAngle(L"wide", value), ErrorStatus::InvalidInput);
}

TEST_F(TextConversion, FormatsLineweights) {
    ZelRmCString text;
    Zelu::setSysVar(L"LWUNITS", 0);
    // The value is in hundredths of a millimetre: 25 is 0.25 mm, or 0.0098 inches, rounded to
    // 0.010.
    EXPECT_EQ(Zelu::lineweightToString(25, text), std::wstring(L" 0.010\""));
    Zelu::setSysVar(L"LWUNITS", 1);
    EXPECT_EQ(Zelu::lineweightToString(25, text), std::wstring(L"0.25 mm"));
    EXPECT_EQ(Zelu::lineweightToString(-3, text), std::wstring(xodbReservedName(7)));
}

TEST_F(TextConversion, ShortensPathsStepByStep) {
    ZelRmCString path = L"C:\\a\\b\\c\\f.txt";
    // Each call drops one more folder from the middle, with the path as both input and result.
    for (const wchar_t* next : {L"C:\\a\\...\\c\\f.txt", L"C:\\a\\...\\f.txt", L"C:\\a\\f.txt"}) {
        EXPECT_TRUE(Zelu::shortenPath(path.c_str(), path));
        EXPECT_EQ(path, next);
    }
    EXPECT_FALSE(Zelu::shortenPath(path.c_str(), path));
    EXPECT_TRUE(Zelu::shortenPath(L"f.txt", path));
    EXPECT_EQ(path, L"...\\f.txt");
    EXPECT_FALSE(Zelu::shortenPath(path.c_str(), path));
    EXPECT_FALSE(Zelu::shortenPath(L"", path));
}

TEST_F(TextConversion, ReplacesLineBreaksAndCharacterCodes) {
    ZelRmCString text = L"a\r\nb\n\tc";
    Zelu::replaceLineBreaks(text);
    EXPECT_EQ(text, L"a b  c");
    text = L"45\\U+00B0 \\M+182A0 \\U+12 \\M+982A0";
    Zelu::decodeMIFCIF(text);
    // The last two codes stay as they are: one has too few digits, the other an unknown code page
    // digit.
    EXPECT_EQ(text, L"45° あ \\U+12 \\M+982A0");
    Zelu::thousandsSeparator(text);
    EXPECT_EQ(text, L",");
    EXPECT_FALSE(Zelu::getLocaleText(99, text));
}

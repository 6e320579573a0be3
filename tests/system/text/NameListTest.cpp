/*
 * Types lists of names and patterns and checks which of seven names they choose. Several names
 * contain characters that are special in patterns, so they show when a text is taken literally.
 */
#include "system/text/NameList.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "system/text/Text.h"

TEST(NameList, TakesANameBeforeAPattern) {
    const std::vector<std::wstring> names = {L"Walls",    L"Doors",     L"~draft", L"Level #1",
                                             L"Level 21", L"Oak, dark", L" Walls"};
    const auto isName = [&](const std::wstring& text) {
        return std::ranges::any_of(names, [&](const std::wstring& name) { return xoEqualNoCase(name, text); });
    };
    // "Level #1" is an existing name and chooses only itself, whereas in "Level #*" the # stands
    // for a digit and finds "Level 21". Likewise "~draft" is a name, but "~D*" excludes "Doors".
    const struct {
        const wchar_t *typed, *chosen;
    } cases[] = {
        {L"walls , Doors", L"Walls+Doors"},
        {L"~draft", L"~draft"},
        {L"~D*", L"Walls+~draft+Level #1+Level 21+Oak, dark+ Walls"},
        {L"Level #1", L"Level #1"},
        {L"Level #*,None", L"Level 21"},
        {L"Oak, dark", L"Oak, dark"},
        {L"Oak`, *, Doors", L"Doors+Oak, dark"},
        {L" Walls", L" Walls"},
        {L" Doors ", L"Doors"},
        {L"Doors,", L"Doors"},
        {L"", L""},
    };
    for (const auto& c : cases) {
        const XoNameList list(c.typed, isName);
        std::wstring chosen;
        for (const std::wstring& name : names)
            if (list.matches(name))
                chosen += (chosen.empty() ? L"" : L"+") + name;
        EXPECT_EQ(chosen, c.chosen) << xoToUtf8(c.typed);
    }
}

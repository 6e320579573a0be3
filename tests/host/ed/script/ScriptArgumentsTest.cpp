/*
 * Checks how the argument text of a script line is split, either into words or into NAME=VALUE
 * fields. Two helpers flatten a result into one string, so that each case is a plain comparison of
 * text. The helper for fields also turns a thrown XoScriptError into its message, which lets
 * refused input stand in the same table as good input.
 */
#include "host/ed/script/ScriptArguments.h"

#include <gtest/gtest.h>

#include "system/text/Text.h"

namespace {

// Returns the words, separated by "|".
std::string wordsOf(const wchar_t* text) {
    const XoScriptArguments arguments(text);
    std::wstring words;
    // The separator depends on the index, so an empty last word still shows, as in "text=a b|".
    for (size_t i = 0; i < arguments.count(); ++i)
        words += (i > 0 ? L"|" : L"") + arguments.word(i);
    return xoToUtf8(words);
}

// Returns the fields as "name[value]", separated by "|", or the reason why the text has no fields.
std::string fieldsOf(const wchar_t* text) try {
    std::wstring fields;
    for (const auto& [name, value] : XoScriptArguments(text).fields(0))
        fields += (fields.empty() ? L"" : L"|") + name + L"[" + value + L"]";
    return xoToUtf8(fields);
} catch (const XoScriptError& error) {
    return xoToUtf8(error.problem);
}

TEST(ScriptArguments, QuotesKeepBlanksOnlyAroundAWordOrAValue) {
    // A quote closes a word only before a blank or the end, so inch marks survive inside quotes. A
    // quote that is never closed stays as typed.
    const struct {
        const wchar_t* text;
        const char* words;
    } cases[] = {
        {L" NOTE 2,12  \"Keep this\" 10 ", "NOTE|2,12|Keep this|10"},
        {L"name=\"Oak wood\" \"text=a b\" \"\"", "name=Oak wood|text=a b|"},
        {L"5'-3\" 12\u00B030'15\" x", "5'-3\"|12\u00B030'15\"|x"},
        {L"\"5'-3\"\" \"open", "5'-3\"|\"open"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(wordsOf(c.text), c.words);
    // The rest keeps its inner quotes and double blanks. Its outer quotes go only if it is a
    // single quoted word.
    EXPECT_EQ(XoScriptArguments(L"1 Trim \"old\"  lines ").rest(1), L"Trim \"old\"  lines");
    EXPECT_EQ(XoScriptArguments(L"\"Trim lines\"").rest(0), L"Trim lines");
}

TEST(ScriptArguments, ValueOfAFieldGoesOnUntilTheNextField) {
    const struct {
        const wchar_t* text;
        const char* fields;
    } cases[] = {
        {L"", ""},
        {L"Description=Living  room Color=red", "Description[Living  room]|Color[red]"},
        {L"Width=10'6\" Depth=5'-3 1/2\" Name=", "Width[10'6\"]|Depth[5'-3 1/2\"]|Name[]"},
        {L"\"Text=a=b c=d\" Name=\" x \"", "Text[a=b c=d]|Name[ x ]"},
        {L"Text=the \"old\" one", "Text[the \"old\" one]"},
        {L"Width 5", "expected NAME=VALUE in place of Width 5"},
        {L"\"Text=a b\" c", "expected NAME=VALUE in place of \"Text=a b\" c"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(fieldsOf(c.text), c.fields);
}

}  // namespace

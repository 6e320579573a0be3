/*
 * Checks the yes-or-no questions by feeding typed input and comparing the result code, the answer
 * and the prompt text. One variant offers a default that Enter accepts; the other has none.
 */
#include "tests/support/AskingTest.h"
#include "ui/prompts/PromptImp.h"
#include "util/prompts/PromptUtilities.h"

namespace {
class Questions : public AskingTest {};
}  // namespace

TEST_F(Questions, AreAnsweredWithYesOrNo) {
    const struct {
        const wchar_t* typed;
        bool defaultYes;
        int result;
        bool answer;
    } cases[] = {
        {L"\n", true, 3, true},  {L"\n", false, 3, false}, {L"Yes ", false, 3, true},
        {L"n ", true, 3, false}, {L"", true, 0, true},
    };
    for (const auto& c : cases) {
        // Starts as the opposite of the expected answer, so a value must really be written.
        // Without a value it starts as expected and must stay untouched.
        bool answer = c.result == PromptResult::Value ? !c.answer : c.answer;
        EXPECT_EQ(askWith([&] { return Zelu::getYesNo(L"Purge it \n", answer, c.defaultYes); }, c.typed), c.result);
        EXPECT_EQ(answer, c.answer) << c.typed;
        // The trailing space and line break of the question are trimmed before the choices are
        // added.
        EXPECT_TRUE(said(c.defaultYes ? L"\nPurge it [Yes/No] <Yes>: " : L"\nPurge it [Yes/No] <No>: "));
    }
    bool answer = false;
    // Without a default, Enter alone does not end the question, and the Yes after it is still
    // read.
    EXPECT_EQ(askWith([&] { return Zelu::getYesNoPrompt(L"Purge it", answer); }, L"\nYes "), 3);
    EXPECT_TRUE(answer);
    EXPECT_TRUE(said(L"\nPurge it [Yes/No]: "));
}

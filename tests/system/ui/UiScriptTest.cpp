#include "system/ui/UiScript.h"

#include <gtest/gtest.h>

namespace {

XoUiQuestion yesOrNo(const wchar_t* text) {
    return {XoUiScript::kTaskDialog, {text}, {{6, L"Yes"}, {7, L"No"}}, 7, 0};
}

TEST(UiScript, AnswersGoToTheQuestionsTheyFit) {
    XoUiScript script;
    script.expect(L"TASK", L"walls", {6, {}});
    script.expect(L"task", L"", {7, {}});
    script.expect(L"task", L"", {2, {}});  // no question below has a button 2

    EXPECT_EQ(script.ask(yesOrNo(L"Erase doors?")).button, 7);
    EXPECT_EQ(script.ask(yesOrNo(L"Erase walls?")).button, 6);
    EXPECT_EQ(script.unusedAnswers().size(), 1u) << "the one that never fitted";
}

TEST(UiScript, AnUnexpectedQuestionTakesItsDefaultAndIsSeen) {
    XoUiScript script;
    const XoUiAnswer answer = script.ask(yesOrNo(L"Erase walls?"));
    EXPECT_EQ(answer.button, 7);
    EXPECT_FALSE(answer.isScripted);
    ASSERT_EQ(script.transcript().size(), 1u);
    EXPECT_NE(script.transcript()[0].find(L"Erase walls?"), std::wstring::npos);
}

}  // namespace

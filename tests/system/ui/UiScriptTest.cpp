#include "system/ui/UiScript.h"

#include <gtest/gtest.h>

namespace {

constexpr int32_t kYes = 6, kNo = 7, kCancel = 2;

XoUiQuestion yesOrNo(const wchar_t* text) {
    return {XoUiScript::kTaskDialog, {text}, {{kYes, L"Yes"}, {kNo, L"No"}}, kNo, 0};
}

TEST(UiScript, UsesFirstQueuedAnswerThatMatches) {
    XoUiScript script;
    script.expect(L"TASK", L"walls", {kYes, {}});
    script.expect(L"task", L"", {kNo, {}});
    script.expect(L"task", L"", {kCancel, {}});  // the questions have no such button

    EXPECT_EQ(script.ask(yesOrNo(L"Erase doors?")).button, kNo);
    EXPECT_EQ(script.ask(yesOrNo(L"Erase walls?")).button, kYes);
    EXPECT_EQ(script.unusedAnswers().size(), 1u) << "the last answer matches no question";
}

TEST(UiScript, UnexpectedQuestionGetsDefaultAndIsLogged) {
    XoUiScript script;
    const XoUiAnswer answer = script.ask(yesOrNo(L"Erase walls?"));
    EXPECT_EQ(answer.button, kNo);
    EXPECT_FALSE(answer.isScripted);
    ASSERT_EQ(script.transcript().size(), 1u);
    EXPECT_NE(script.transcript()[0].find(L"Erase walls?"), std::wstring::npos);
}

}  // namespace

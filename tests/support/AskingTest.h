// Runs prompts in a command, with answers that the test types.
//
//   EXPECT_EQ(ask(prompt, L"12 7.5 "), PromptResult::Value);
//   EXPECT_TRUE(said(L"\nHeight: "));
#pragma once

#include "host/ed/CommandStack.h"
#include "tests/support/HostTest.h"

class AskingTest : public HostTest {
protected:
    int askWith(const std::function<int()>& go, std::wstring_view typed, int flags = XoEdCommandFlag::Modal) {
        begin(go, flags);
        run(typed);
        return m_result;
    }
    // Starts the command; call `run` with the answers afterwards. For tests that feed answers which aren't typed, or
    // check something between two answers.
    void begin(const std::function<int()>& go, int flags = XoEdCommandFlag::Modal) {
        m_result = -1;
        session().defineCommand(L"Ask", flags, [this, go] { m_result = go(); });
        session().type(L"ASK ");
    }
    int result() const { return m_result; }

    template <class Prompt>
    int ask(Prompt& prompt, std::wstring_view typed = {}, int flags = XoEdCommandFlag::Modal) {
        return askWith([&prompt] { return prompt.go(); }, typed, flags);
    }
    bool said(std::wstring_view text) { return output().find(text) != std::wstring::npos; }

private:
    int m_result = -1;
};

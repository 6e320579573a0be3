// Asks the host one question until the answer is acceptable. Both families of prompts are built on this loop. The
// family decides what an interruption from outside does; the kind of prompt sets the rest.
#pragma once

#include <functional>
#include <optional>

#include "ui/prompts/PromptImp.h"

struct ZelUiQuestion {
    // What happens after an interruption from outside, for instance by a modeless dialog.
    enum class Interruption { Ends, AsksAgain, IsReported };
    // Returned by `ask` after it has told the user why; the host doesn't use this number.
    static constexpr int kAskAgain = 0;

    // These are set by the prompt's family.
    ZelUiQuestion(const ZelRmCString& shownMessage, ZelRmCString& keywordAnswer, Interruption rule)
        : message(shownMessage), inputText(keywordAnswer), interruption(rule) {}

    ZelRmCString message;
    ZelRmCString& inputText;
    Interruption interruption;
    // Passed to the host before each call of `ask`, because it forgets them; empty for texts.
    std::function<ZelRmCString()> keywords;

    // These are set by the kind of prompt.
    std::optional<std::wstring> defaultText;        // shown in angle brackets
    int flags = 0;                                  // from XoInit
    std::function<int(const wchar_t* prompt)> ask;  // calls the host's function
    std::function<std::optional<int>()> accept;     // checks a normal answer; no result means: ask again
    std::function<int()> onEmpty = [] { return PromptResult::Cancelled; };  // called after Enter

    int run() const;  // returns a PromptResult
};

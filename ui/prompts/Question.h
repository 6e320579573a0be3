// One question to the host, asked until an answer holds. Both families of prompts are built on this loop: they differ
// in what a change from outside does to them, their kinds in the rest.
#pragma once

#include <functional>
#include <optional>

#include "ui/prompts/PromptImp.h"

struct ZelUiQuestion {
    // What a change from outside does, by a modeless dialog for instance.
    enum class Interruption { Ends, AsksAgain, IsReported };
    static constexpr int kAskAgain = 0;  // `ask` has told the user why; no code of the host

    // A family's prompt fills these.
    ZelUiQuestion(const ZelRmCString& shownMessage, ZelRmCString& keywordAnswer, Interruption rule)
        : message(shownMessage), inputText(keywordAnswer), interruption(rule) {}

    ZelRmCString message;
    ZelRmCString& inputText;
    Interruption interruption;
    std::function<ZelRmCString()> keywords;  // before each ask, since the host forgets them; none: texts take none

    // Its kind fills these.
    std::optional<std::wstring> defaultText;        // shown in angle brackets
    int flags = 0;                                  // of XoInit
    std::function<int(const wchar_t* prompt)> ask;  // the host's function
    std::function<std::optional<int>()> accept;     // of a normal answer; without a result it is asked again
    std::function<int()> onEmpty = [] { return PromptResult::Cancelled; };  // Enter

    int run() const;  // a PromptResult
};

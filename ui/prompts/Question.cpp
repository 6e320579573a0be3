/*
 * Runs the loop behind the prompts: it shows the text, calls `ask` and turns the host's answer
 * into a PromptResult. A normal answer must also pass `accept`, or the same text is shown again.
 */
#include "ui/prompts/Question.h"

#include "host/ed/input/GetInput.h"
#include "system/text/Format.h"

int ZelUiQuestion::run() const {
    // The message "Radius" with the default "5" becomes "Radius<5>: ".
    const std::wstring text = message + (defaultText ? L"<" + *defaultText + L">" : L"") + L": ";
    bool wasInterrupted = false;
    for (;;) {
        if (keywords)
            xoedInitGet(flags, keywords().c_str());
        // After an interruption, the question overwrites the previous line.
        const int answer = ask(((wasInterrupted ? L"\r" : L"\n") + text).c_str());
        wasInterrupted = answer == XoResult::Modeless;
        switch (answer) {
            case XoResult::Normal:
                // Any number ends the loop, even 0; only an empty optional asks again.
                if (const std::optional<int> result = accept())
                    return *result;
                break;
            case kAskAgain:
                break;
            case XoResult::Keyword:
                xoedGetInput(inputText);
                return PromptResult::Keyword;
            case XoResult::None:
                return onEmpty();
            case XoResult::Modeless:
                if (interruption == Interruption::IsReported)
                    return PromptResult::Modeless;
                if (interruption == Interruption::Ends)
                    return PromptResult::Cancelled;
                break;
            default:
                // A cancel by the user or an error of the host ends the question.
                return PromptResult::Cancelled;
        }
    }
}

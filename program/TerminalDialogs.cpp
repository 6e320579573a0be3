/*
 * Turns a dialog into questions on the command line and collects the replies in an `XoUiAnswer`.
 * `askAtTerminal` prints the texts, then asks for the named fields, then for other properties if
 * the dialog takes them, and last for a button. Each question goes through `ask`, whose empty
 * optional means cancel and whose empty string means that the user just pressed Enter.
 */
#include "program/TerminalDialogs.h"

#include "program/LineSource.h"
#include "system/process/Output.h"
#include "system/ui/TaskDialog.h"

namespace {

constexpr auto kCancel = static_cast<int32_t>(WqButton::Cancel);

// Returns none if the user cancels.
std::optional<std::wstring> ask(LineSource& terminal, const std::wstring& prompt) {
    xoutPrint(prompt);
    const InputLine line = terminal.read();
    // The end of input is not text either, so it cancels too and the loops below cannot spin on
    // it.
    return line.kind == InputLine::Kind::Text ? std::optional(xoTrimmed(line.text)) : std::nullopt;
}

std::wstring labelOf(const XoUiButton& button) {
    std::wstring label = button.text.empty() ? L"Cancel" : button.text;  // The close box has no text.
    // "&Yes" is shown and matched as "Yes".
    std::erase(label, L'&');
    return label;
}

// The answer is the button's position in the list, or a beginning that only its label has.
const XoUiButton* findButton(const std::vector<XoUiButton>& buttons, const std::wstring& answer) {
    std::vector<const XoUiButton*> matches;
    for (size_t i = 0; i < buttons.size(); ++i) {
        const std::wstring label = labelOf(buttons[i]);
        // A full label wins at once, so "No" can be chosen beside "No to all". Of those two, "n"
        // fits both and gives null.
        if (answer == std::to_wstring(i + 1) || xoEqualNoCase(label, answer))
            return &buttons[i];
        if (xoEqualNoCase(label.substr(0, answer.size()), answer))
            matches.push_back(&buttons[i]);
    }
    return matches.size() == 1 ? matches.front() : nullptr;
}

int32_t askForButton(LineSource& terminal, const XoUiQuestion& question) {
    std::wstring prompt = L"\nChoose: ";
    int position = 0;
    for (const XoUiButton& button : question.buttons) {
        xoutPrintf(L"\n  %d  %s", ++position, labelOf(button));
        if (button.id == question.defaultButton)
            prompt = xoFormat(L"\nChoose <%s>: ", labelOf(button));
    }
    for (;;) {
        const std::optional<std::wstring> answer = ask(terminal, prompt);
        // A menu reports a cancel as 0, other dialogs as the Cancel button.
        if (!answer)
            return question.kind == XoUiScript::kMenu ? 0 : kCancel;
        // This holds even if no button has the default id and the prompt therefore named none.
        if (answer->empty())
            return question.defaultButton;
        if (const XoUiButton* const button = findButton(question.buttons, *answer))
            return button->id;
        xoutPrint(L"\nType one of the numbers or names above.");
    }
}

// Both return false if the user cancels.
bool askForFields(LineSource& terminal, const XoUiQuestion& question, XoUiAnswer& answer) {
    for (const XoUiField& field : question.fields) {
        const std::wstring hint = field.hint.empty() ? L"" : L" (" + field.hint + L")";
        const std::wstring offered = field.defaultValue.empty() ? L"" : L" <" + field.defaultValue + L">";
        const std::optional<std::wstring> value = ask(terminal, L"\n" + field.name + hint + offered + L": ");
        if (!value)
            return false;
        // A field left at its default is missing from the answer rather than copied into it.
        if (!value->empty())
            answer.fields[field.name] = *value;
    }
    return true;
}

bool askForOtherFields(LineSource& terminal, const std::wstring& form, XoUiAnswer& answer) {
    for (;;) {
        const std::optional<std::wstring> text = ask(terminal, xoFormat(L"\n%s, or Enter to finish: ", form));
        // Enter finishes with true, a cancel gives false.
        if (!text || text->empty())
            return text.has_value();
        // The first equals sign splits the text, so "Text = a=b" sets "Text" to "a=b". Naming a
        // property again replaces its value.
        if (const size_t sign = text->find(L'='); sign != std::wstring::npos)
            answer.fields[xoTrimmed(text->substr(0, sign))] = xoTrimmed(text->substr(sign + 1));
        else
            xoutPrint(L"\nType a property's name, an equals sign and its new value.");
    }
}

}  // namespace

XoUiAnswer askAtTerminal(LineSource& terminal, const XoUiQuestion& question) {
    for (const std::wstring& text : question.texts) {
        if (!text.empty())
            xoutPrint(L"\n" + text);
        if (question.kind == XoUiScript::kFileDialog)
            break;  // The texts after the title are settings of the dialog.
    }

    XoUiAnswer answer;
    answer.isScripted = answer.isTyped = true;
    if (!askForFields(terminal, question, answer) ||
        (!question.otherFields.empty() && !askForOtherFields(terminal, question.otherFields, answer))) {
        // Values typed before the cancel must not reach the dialog.
        answer.fields.clear();
        answer.button = kCancel;
    } else {
        // A dialog without buttons is accepted with its default once the fields are done.
        answer.button = question.buttons.empty() ? question.defaultButton : askForButton(terminal, question);
    }
    return answer;
}

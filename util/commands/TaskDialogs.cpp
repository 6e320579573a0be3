#include "util/commands/TaskDialogs.h"

#include "host/ap/HostServices.h"
#include "host/ed/WinMsg.h"
#include "util/text/CoreTexts.h"

namespace {

using Button = WqButton;

struct ButtonSet {
    uint32_t commonButtons;
    Button buttons[3];
};
constexpr ButtonSet kOkOnly = {WqHostTaskDialog::kOk, {Button::Ok}};
constexpr ButtonSet kRetryCancel = {WqHostTaskDialog::kRetry | WqHostTaskDialog::kCancel,
                                    {Button::Retry, Button::Cancel}};
constexpr ButtonSet kButtonSets[] = {
    kOkOnly,
    {WqHostTaskDialog::kOk | WqHostTaskDialog::kCancel, {Button::Ok, Button::Cancel}},
    kRetryCancel,
    {WqHostTaskDialog::kYes | WqHostTaskDialog::kNo | WqHostTaskDialog::kCancel,
     {Button::Yes, Button::No, Button::Cancel}},
    {WqHostTaskDialog::kYes | WqHostTaskDialog::kNo, {Button::Yes, Button::No}},
    kRetryCancel,
};

namespace Style = Zelu::DialogStyle;
constexpr uint32_t kButtonMask = 0xF, kIconMask = 0xF0;

void setButtons(WqHostTaskDialog& dialog, uint32_t style) {
    const size_t set = style & kButtonMask;
    const ButtonSet& buttons = set < std::size(kButtonSets) ? kButtonSets[set] : kOkOnly;
    const size_t wanted = style & Style::kThirdIsDefault ? 2 : style & Style::kSecondIsDefault ? 1 : 0;
    const Button byDefault = buttons.buttons[wanted] == Button::None ? buttons.buttons[0] : buttons.buttons[wanted];
    dialog.setCommonButtons(buttons.commonButtons);
    dialog.setDefaultButton(static_cast<int32_t>(byDefault));
}

int32_t iconOf(uint32_t style) {
    switch (style & kIconMask) {
        case Style::kError:
            return WqHostTaskDialog::kError;
        case Style::kWarning:
            return WqHostTaskDialog::kWarning;
        case Style::kInformation:
            return WqHostTaskDialog::kInformation;
        default:
            return WqHostTaskDialog::kNoIcon;
    }
}

// Creates a dialog in front of the drawing window.
WqHostTaskDialog dialogWithTexts(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third) {
    WqHostTaskDialog dialog(kZelCoreName, VoloGetCurrentDwgView());
    dialog.setFlags(dialog.flags() | WqHostTaskDialog::kCancellable);
    dialog.setMainText(first);
    dialog.setContentText(second);
    dialog.setFurtherText(third);
    return dialog;
}

// A dialog with only an OK button asks nothing. It reports a failure, unless it has the icon for information.
bool reportsFailure(uint32_t style) {
    return (style & kButtonMask) == Style::kOk && (style & kIconMask) != Style::kInformation;
}

}  // namespace

CWnd* Zelu::getAppMainWindow() {
    return xodbHostApplicationServices()->mainWindow();
}

std::unique_ptr<WqHostTaskDialog> Zelu::createTaskDialog(const wchar_t* title, CWnd* owner, const wchar_t* message,
                                                         uint32_t style) {
    auto dialog = std::make_unique<WqHostTaskDialog>(kZelCoreName, owner ? owner : getAppMainWindow());
    dialog->setFlags(dialog->flags() | WqHostTaskDialog::kCancellable);
    setButtons(*dialog, style);
    dialog->setMainIcon(iconOf(style));
    if (title)
        dialog->setTitle(title);
    dialog->setMainText(message ? message : L"");
    return dialog;
}

int Zelu::taskDialog(CWnd* owner, const wchar_t* mainText, const wchar_t* furtherText, uint32_t style) {
    const auto dialog = createTaskDialog(nullptr, owner, mainText, style);
    dialog->setContentText(furtherText ? furtherText : L"");
    const int button = dialog->show();
    if (reportsFailure(style) && mainText)
        xoutNoteFailure(mainText);
    return button;
}
int Zelu::taskDialog(const wchar_t* mainText, const wchar_t* furtherText, uint32_t style) {
    return taskDialog(nullptr, mainText, furtherText, style);
}
int Zelu::taskDialog(const wchar_t* text, uint32_t style) {
    return taskDialog(nullptr, text, nullptr, style);
}
int Zelu::taskDialog(CWnd* owner, const wchar_t* text, uint32_t style) {
    return taskDialog(owner, text, nullptr, style);
}

int Zelu::askYesNo(const wchar_t* text, int byDefault) {
    const bool isYes = byDefault == static_cast<int>(Button::Yes);
    return taskDialog(text, Style::kYesNo | Style::kQuestion | (isYes ? 0 : Style::kSecondIsDefault));
}

int Zelu::askYesNoCancel(const wchar_t* text, int byDefault) {
    const uint32_t which = byDefault == static_cast<int>(Button::Yes)  ? 0
                           : byDefault == static_cast<int>(Button::No) ? Style::kSecondIsDefault
                                                                       : Style::kThirdIsDefault;
    return taskDialog(text, Style::kYesNoCancel | Style::kQuestion | which);
}

int Zelu::showInfoTaskDialog(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                             bool warning) {
    WqHostTaskDialog dialog = dialogWithTexts(first, second, third);
    setButtons(dialog, 0);
    dialog.setMainIcon(warning ? WqHostTaskDialog::kWarning : WqHostTaskDialog::kInformation);
    return dialog.show();
}

int Zelu::askYesNoTaskDialog(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                             bool warning, int byDefault) {
    WqHostTaskDialog dialog = dialogWithTexts(first, second, third);
    dialog.setCommonButtons(WqHostTaskDialog::kYes | WqHostTaskDialog::kNo);
    if (byDefault == static_cast<int>(Button::Yes) || byDefault == static_cast<int>(Button::No))
        dialog.setDefaultButton(byDefault);
    dialog.setMainIcon(warning ? WqHostTaskDialog::kWarning : WqHostTaskDialog::kNoIcon);
    return dialog.show();
}

// Questions and messages in dialogs of the host.
#pragma once

#include <cstdint>
#include <memory>

#include "system/text/Text.h"
#include "system/ui/TaskDialog.h"

namespace Zelu {

// The flags that `style` combines, as for message boxes: one set of buttons, one icon and the default button.
namespace DialogStyle {
constexpr uint32_t kOk = 0, kOkCancel = 1, kRetryCancel = 2, kYesNoCancel = 3, kYesNo = 4;
constexpr uint32_t kError = 0x10, kQuestion = 0x20, kWarning = 0x30, kInformation = 0x40;  // kQuestion has no icon
constexpr uint32_t kSecondIsDefault = 0x100, kThirdIsDefault = 0x200;
}  // namespace DialogStyle

// Returns a dialog that is not shown yet. A null owner means the host's main window.
std::unique_ptr<WqHostTaskDialog> createTaskDialog(const wchar_t* title, CWnd* owner, const wchar_t* message,
                                                   uint32_t style);

// All these functions return the id of the pressed button (see WqButton), or 2 if the dialog was dismissed.
int taskDialog(CWnd* owner, const wchar_t* mainText, const wchar_t* furtherText, uint32_t style);
int taskDialog(const wchar_t* mainText, const wchar_t* furtherText, uint32_t style);
int taskDialog(const wchar_t* text, uint32_t style);
int taskDialog(CWnd* owner, const wchar_t* text, uint32_t style);

CWnd* getAppMainWindow();

// The default answer is a button's id.
int askYesNo(const wchar_t* text, int byDefault);
int askYesNoCancel(const wchar_t* text, int byDefault);
int showInfoTaskDialog(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third, bool warning);
int askYesNoTaskDialog(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third, bool warning,
                       int byDefault);

}  // namespace Zelu

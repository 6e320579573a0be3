// Questions and messages in dialogs of the host. `style` takes the flags of message boxes:
//
//   0 OK   1 OK, Cancel   2 and 5 Retry, Cancel   3 Yes, No, Cancel   4 Yes, No
//   0x10 error, 0x30 warning, 0x40 information; else no icon
//   0x100 or 0x200: the second or third button is the default
#pragma once

#include <memory>

#include "system/text/Text.h"
#include "system/ui/TaskDialog.h"

namespace Zelu {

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

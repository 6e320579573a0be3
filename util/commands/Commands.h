// Starts commands, and opens help pages and files in other programs.
#pragma once

#include <memory>

#include "host/ed/input/CommandInput.h"
#include "system/text/Text.h"
#include "system/windows/Images.h"

class XoApDocument;

namespace Zelu {

// These functions queue text, which runs after the caller has returned. A null document means the current one.
// The first two cancel the running command first.
bool executeCommand(const wchar_t* command, XoApDocument* document = nullptr, bool echo = true);
bool executeMenuCommand(const wchar_t* command, XoApDocument* document = nullptr);  // as if chosen in a menu
bool cancelActiveCommand(XoApDocument* document = nullptr);  // false if no command is running or queued
bool postCancelCommand();
void sendStringToCurrentDocument(const ZelRmCString& text, bool wrapUpInactiveDocument, bool echo);

// Runs a command with typed arguments, and returns when it has ended:
//   sendCommandWithAllArgs(XoRb::Text, L"_LINE", XoRb::Point3d, start, XoRb::Point3d, end, XoRb::Text, L"", XoRb::None)
int sendCommandWithAllArgs(const resbuf* list);  // not owned
template <class... Args>
requires(sizeof...(Args) > 1) int sendCommandWithAllArgs(const Args&... arguments) {
    const XoResbufPtr list(buildlist(arguments...));
    return sendCommandWithAllArgs(list.get());
}

bool isScriptRunning();                                                 // in the current document
bool isRepeatedCommand(XoApDocument* document);                         // started by pressing Enter at the prompt
bool getActiveCommandName(XoApDocument* document, ZelRmCString& name);  // false if none is running
bool getActiveCommandName(XoApDocument* document, XoString& name);

constexpr uint32_t kHelpContext = 15;  // a help command whose page is given by number
int showHelp(const wchar_t* file, uint32_t command, uint32_t data, const wchar_t* topic);
void showHelpTopic(const wchar_t* link);  // "file::/topic"; the file is ignored
// Return the address of a help page, given by the number of its text or by its topic. `flag` is reserved.
ZelRmCString composeToolTipUriString(uint32_t stringId, bool flag);
ZelRmCString composeToolTipUriString(const wchar_t* topic, bool flag);

int shellOpen(const wchar_t* path, int show);  // opens a file or address; returns more than 32 on success

std::unique_ptr<XoIcon> getHandCursor(int flag);  // null for any flag but 0

}  // namespace Zelu

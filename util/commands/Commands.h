// Commands started by code, and help and documents that open outside the program.
#pragma once

#include <memory>

#include "host/ed/input/CommandInput.h"
#include "system/text/Text.h"
#include "system/windows/Images.h"

class XoApDocument;

namespace Zelu {

// Text is queued and runs when the caller has returned. No document means the current one.
// The first two end what runs there before, and answer true.
bool executeCommand(const wchar_t* command, XoApDocument* document = nullptr, bool echo = true);
bool executeMenuCommand(const wchar_t* command, XoApDocument* document = nullptr);  // the same, as a menu sends it
bool cancelActiveCommand(XoApDocument* document = nullptr);  // false when nothing runs there and nothing waits
bool postCancelCommand();
void sendStringToCurrentDocument(const ZelRmCString& text, bool wrapUpInactiveDocument, bool echo);

// Runs a command to its end inside the caller, with typed arguments:
//   sendCommandWithAllArgs(XoRb::Text, L"_LINE", XoRb::Point3d, start, XoRb::Point3d, end, XoRb::Text, L"", XoRb::None)
int sendCommandWithAllArgs(const resbuf* list);  // which stays the caller's
template <class... Args>
requires(sizeof...(Args) > 1) int sendCommandWithAllArgs(const Args&... arguments) {
    const XoResbufPtr list(buildlist(arguments...));
    return sendCommandWithAllArgs(list.get());
}

bool isScriptRunning();                                                 // in the current document
bool isRepeatedCommand(XoApDocument* document);                         // started by an empty line
bool getActiveCommandName(XoApDocument* document, ZelRmCString& name);  // false when none runs
bool getActiveCommandName(XoApDocument* document, XoString& name);

constexpr uint32_t kHelpContext = 15;  // a help command that names its page by a number
int showHelp(const wchar_t* file, uint32_t command, uint32_t data, const wchar_t* topic);
void showHelpTopic(const wchar_t* link);  // "file::/topic"; the file doesn't matter
// The address of a help page, by its number or its topic. The flag has no effect.
ZelRmCString composeToolTipUriString(uint32_t stringId, bool flag);
ZelRmCString composeToolTipUriString(const wchar_t* topic, bool flag);

int shellOpen(const wchar_t* path, int show);  // a file or an address; above 32 when it opened

std::unique_ptr<XoIcon> getHandCursor(int flag);  // null for any flag but 0

}  // namespace Zelu

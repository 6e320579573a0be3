// Keys, the cursor on the screen, and the callbacks that modules register for them.
#pragma once

#include <vector>

#include "system/windows/Window.h"

class XoApDocument;
class XoGiImageBGRA32;
class XoRxLibraryRange;

constexpr int32_t kXoEdTabKey = 9, kXoEdShiftKey = 0x10, kXoEdControlKey = 0x11;

// The callbacks are called for every key message, in the order of registration. Registering returns false for null and
// for a callback that is already registered.
using XoEdWatchWinMsg = void (*)(const XoWindowMessage* message);
bool xoedRegisterWatchWinMsg(XoEdWatchWinMsg watch);
bool xoedRemoveWatchWinMsg(XoEdWatchWinMsg watch);
// Removes the callbacks that are in a library that is being closed, and returns a line of text for each.
std::vector<std::wstring> xoedRemoveWatchesOf(const XoRxLibraryRange& library);

// Sets the state of a key, then calls the registered callbacks.
void xoedPressKey(XoApDocument* document, int32_t key, bool down);
int16_t GetKeyState(int32_t key);  // Negative while the key is down.

// The window of a drawing. After a mouse-move message, the prompt or drag that waits there processes the last cursor
// position again; the position in the message is ignored.
class XoEdDrawingView : public CWnd {
public:
    explicit XoEdDrawingView(const XoApDocument& document) : m_document(document) {}

protected:
    intptr_t onMessage(const XoWindowMessage& message) override;

private:
    const XoApDocument& m_document;
};
CWnd* VoloGetCurrentDwgView();        // Returns null if no document is open.
bool GetCursorPos(CPoint* onScreen);  // Returns false if no document is open.

using XoEdIdleCallback = void (*)();
bool xoedRegisterOnIdleWinMsg(XoEdIdleCallback callback);  // Returns false if it is already registered.
bool xoedRemoveOnIdleWinMsg(XoEdIdleCallback callback);

// Images that are shown beside the cursor. The caller keeps ownership and must remove an image before destroying it.
bool xoedAddSupplementalCursorImage(const XoGiImageBGRA32* image,
                                    int32_t order);  // Returns false for null and for an image that was already added.
bool xoedRemoveSupplementalCursorImage(const XoGiImageBGRA32* image);
std::vector<const XoGiImageBGRA32*> xoedSupplementalCursorImages();  // by order

// If `file` is null, opens the host's own help.
int xoedHelp(const wchar_t* file, const wchar_t* topic, int32_t command);

int xoedTextScr();  // Shows the text window of the command line in front of the drawing.

// Long operations call this to learn whether the user has pressed Esc. Returns true once for each time.
bool xoedUsrBrk();

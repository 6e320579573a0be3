// Keys, the cursor on the screen, and what modules hang on them.
#pragma once

#include <vector>

#include "system/windows/Window.h"

class XoApDocument;
class XoGiImageBGRA32;
class XoRxLibraryRange;

constexpr int32_t kXoEdTabKey = 9, kXoEdShiftKey = 0x10, kXoEdControlKey = 0x11;

// Called for every key message, in order of registration. False for null and for what is registered already.
using XoEdWatchWinMsg = void (*)(const XoWindowMessage* message);
bool xoedRegisterWatchWinMsg(XoEdWatchWinMsg watch);
bool xoedRemoveWatchWinMsg(XoEdWatchWinMsg watch);
// Removes those that lie in a library that is being closed; answers a line for each.
std::vector<std::wstring> xoedRemoveWatchesOf(const XoRxLibraryRange& library);

// Sets the state of a key, then tells the watches.
void xoedPressKey(XoApDocument* document, int32_t key, bool down);
int16_t GetKeyState(int32_t key);  // below 0 while it is down
void xoedReleaseKeys();

// The window of a drawing. A mouse move sent or posted to it has whoever waits there look at the last cursor point
// again, whatever place the message names.
class XoEdDrawingView : public CWnd {
public:
    explicit XoEdDrawingView(const XoApDocument& document) : m_document(document) {}

protected:
    intptr_t onMessage(const XoWindowMessage& message) override;

private:
    const XoApDocument& m_document;
};
CWnd* VoloGetCurrentDwgView();        // of the current document, null without one
bool GetCursorPos(CPoint* onScreen);  // the last cursor point; false without a document

using XoEdIdleCallback = void (*)();
bool xoedRegisterOnIdleWinMsg(XoEdIdleCallback callback);  // false when it is registered already
bool xoedRemoveOnIdleWinMsg(XoEdIdleCallback callback);

// Badges beside the cursor. The image must live until it is removed.
bool xoedAddSupplementalCursorImage(const XoGiImageBGRA32* image,
                                    int32_t order);  // false for null and for one that is there
bool xoedRemoveSupplementalCursorImage(const XoGiImageBGRA32* image);
std::vector<const XoGiImageBGRA32*> xoedSupplementalCursorImages();  // by order

int xoedHelp(const wchar_t* file, const wchar_t* topic, int32_t command);  // without a file: the host's own help

int xoedTextScr();  // shows the text of the command line in front of the drawing

// Whether the user pressed Esc while something long runs; taken then.
bool xoedUsrBrk();

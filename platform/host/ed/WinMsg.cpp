/*
 * Keeps the set of pressed keys and the lists of key callbacks and cursor images that modules
 * register. A key press first updates the set and then goes to the callbacks as a window message,
 * so a callback that asks `GetKeyState` sees the new state. The cursor position is taken in
 * drawing coordinates and converted through the current view to the screen. Idle callbacks, help
 * and breaks are handed on to other parts of the host.
 */
#include "host/ed/WinMsg.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/HostLoop.h"
#include "host/ed/input/InputWait.h"
#include "host/gi/Image.h"
#include "host/gs/ViewState.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/ResultBuffer.h"
#include "system/process/Shell.h"
#include "system/ui/UiScript.h"

namespace {

std::vector<XoEdWatchWinMsg>& watches() {
    static std::vector<XoEdWatchWinMsg> all;
    return all;
}
std::set<int32_t>& keysDown() {
    static std::set<int32_t> keys;
    return keys;
}

struct Badge {
    const XoGiImageBGRA32* image;
    int32_t order;
};
std::vector<Badge>& badges() {
    static std::vector<Badge> all;
    return all;
}
// An image inside a closed library would leave a dangling pointer in the list, so its entry is
// dropped. The function returns the number of entries dropped.
const XoRxLeftoverCheck kForgetsBadges(L"a cursor image", [](const XoRxLibraryRange& library) {
    return std::erase_if(badges(), [&](const Badge& badge) { return library.contains(badge.image); });
});

template <class T>
bool addOnce(std::vector<T>& list, T item) {
    if (!item || std::find(list.begin(), list.end(), item) != list.end())
        return false;
    list.push_back(item);
    return true;
}

}  // namespace

bool xoedRegisterWatchWinMsg(XoEdWatchWinMsg watch) {
    return addOnce(watches(), watch);
}
bool xoedRemoveWatchWinMsg(XoEdWatchWinMsg watch) {
    return std::erase(watches(), watch) != 0;
}
std::vector<std::wstring> xoedRemoveWatchesOf(const XoRxLibraryRange& library) {
    const auto isOfLibrary = [&](XoEdWatchWinMsg watch) {
        return library.contains(reinterpret_cast<const void*>(watch));
    };
    // Builds one identical line for each callback erased: two erased callbacks give two lines,
    // none an empty list.
    return std::vector<std::wstring>(std::erase_if(watches(), isOfLibrary), L"a key watch");
}

void xoedPressKey(XoApDocument* document, int32_t key, bool down) {
    if (down)
        keysDown().insert(key);
    else
        keysDown().erase(key);
    XoWindowMessage message;
    message.window = document ? document->view() : nullptr;
    message.message = down ? WM_KEYDOWN : WM_KEYUP;
    message.wParam = static_cast<uintptr_t>(key);
    GetCursorPos(&message.point);
    // A copy, because callbacks can change the list.
    for (const XoEdWatchWinMsg watch : std::vector<XoEdWatchWinMsg>(watches()))
        watch(&message);
}

int16_t GetKeyState(int32_t key) {
    // INT16_MIN has only the highest bit set, which is the bit that callers test for a pressed
    // key.
    return keysDown().contains(key) ? INT16_MIN : 0;
}

intptr_t XoEdDrawingView::onMessage(const XoWindowMessage& message) {
    // The message still goes on to the base class, so normal handling of the window is kept.
    if (message.message == WM_MOUSEMOVE)
        XoEdInputWait::lookAgain(&m_document);
    return CWnd::onMessage(message);
}

CWnd* VoloGetCurrentDwgView() {
    const XoApDocument* const document = xoapCurrentDocument();
    return document ? document->view() : nullptr;
}

bool GetCursorPos(CPoint* onScreen) {
    const XoApDocument* const document = xoapCurrentDocument();
    if (!document || !onScreen)
        return false;
    const XoGsViewState view = XoGsViewState::current(document->database());
    const XoGePoint3d pixel = view.worldToPixels() * XoEdCursor::last(document);
    // Pixels of the view count upwards from the bottom, those of the window downwards from the
    // top. With a height of 600, a pixel at y = 150 lies 450 below the top.
    const double fromTop = XoGsViewState::screenSize().y - pixel.y;
    *onScreen =
        document->view()->toScreen({static_cast<int>(std::lround(pixel.x)), static_cast<int>(std::lround(fromTop))});
    return true;
}

bool xoedRegisterOnIdleWinMsg(XoEdIdleCallback callback) {
    return xoedHostLoop().addIdleCallback(callback);
}
bool xoedRemoveOnIdleWinMsg(XoEdIdleCallback callback) {
    return xoedHostLoop().removeIdleCallback(callback);
}

bool xoedAddSupplementalCursorImage(const XoGiImageBGRA32* image, int32_t order) {
    const auto isThere = [&](const Badge& badge) { return badge.image == image; };
    if (!image || std::any_of(badges().begin(), badges().end(), isThere))
        return false;
    // Finds the first image with a greater order, so the list stays sorted and images of equal
    // order keep the sequence in which they were added. With orders 1, 3, 3, a new 2 goes after
    // the 1 and a new 3 goes to the end.
    const auto behind =
        std::find_if(badges().begin(), badges().end(), [&](const Badge& badge) { return badge.order > order; });
    badges().insert(behind, {image, order});
    return true;
}
bool xoedRemoveSupplementalCursorImage(const XoGiImageBGRA32* image) {
    return std::erase_if(badges(), [&](const Badge& badge) { return badge.image == image; }) != 0;
}
std::vector<const XoGiImageBGRA32*> xoedSupplementalCursorImages() {
    std::vector<const XoGiImageBGRA32*> images;
    for (const Badge& badge : badges())
        images.push_back(badge.image);
    return images;
}

int xoedHelp(const wchar_t* file, const wchar_t* topic, int32_t command) {
    // Null becomes empty text, because a null pointer cannot be turned into a string.
    XoShell::help(file ? file : L"", topic ? topic : L"", command);
    return XoResult::Normal;
}

int xoedTextScr() {
    XoUiScript::instance().note(L"text screen");
    return XoResult::Normal;
}

bool xoedUsrBrk() {
    return XoEdInputQueue::instance().takeBreak(xoapCurrentDocument());
}

/*
 * Works on dialog controls, monitors and windows through functions that keep no state between
 * calls. Lists with object ids are reduced to their names, and both kinds of list end in one
 * shared routine that refills a box. A place on the screen is matched to a monitor by comparing
 * areas, with the desktop as the fallback. For list controls, columns can be scaled and the
 * content drawn into a bitmap.
 */
#include "util/windows/Controls.h"

#include "base/app/Messages.h"
#include "base/data/Dictionaries.h"
#include "host/ed/WinMsg.h"
#include "system/process/Shell.h"
#include "system/registry/RegistryTree.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

namespace {

enum ShellMessage : int32_t {
    kDenied = 11698,
    kNotFound = 11753,
    kNoProgram = 11817,
    kOutOfMemory = 11825,
    kInUse = 11843,
    kOtherFailure = 11869
};
// Codes that aren't listed are reported with kOtherFailure. Each code should appear once, because
// the search in openWithShell runs to the end and the last match would win.
constexpr struct {
    int result;  // the code that the shell returns
    int32_t reason;
} kShellFailures[] = {{0, kOutOfMemory}, {2, kNotFound}, {3, kNotFound},   {5, kDenied},
                      {8, kOutOfMemory}, {26, kInUse},   {27, kNoProgram}, {31, kNoProgram}};

ZelRmCStringArray namesOf(const ZelStrObjIdList& list) {
    ZelRmCStringArray names;
    for (int i = 0; i < list.length(); ++i)
        names.append(list.nameAt(i));
    return names;
}

void fill(XoItemControl& box, const ZelRmCStringArray& texts, int selection) {
    box.resetContent();
    for (const ZelRmCString& text : texts)
        box.addString(text);
    if (!texts.isEmpty())
        box.setSelection(selection);
}

const CRect& areaOf(const XoMonitor& monitor, bool workArea) {
    return workArea ? monitor.workArea : monitor.full;
}

}  // namespace

void Zelu::fillListBox(const ZelRmCStringArray& texts, CListBox& box, int selection) {
    fill(box, texts, selection);
}
void Zelu::fillListBox(const ZelStrObjIdList& names, CListBox& box, int selection) {
    fill(box, namesOf(names), selection);
}

void Zelu::fillComboBox(const ZelRmCStringArray& texts, CComboBox& box, int selection) {
    constexpr int kMargin = 10;
    // A width of 0 turns off both the measuring and the final resizing. Otherwise the list only
    // grows: from a width of 100, a text of 120 gives 130, while one of 80 needs 90 and changes
    // nothing.
    int width = VoloGetCurrentDwgView() ? box.droppedWidth : 0;
    if (width > 0) {
        for (const ZelRmCString& text : texts)
            width = std::max(width, CDC::textExtent(text).cx + kMargin);
    }
    fill(box, texts, selection);
    if (width > 0 && !texts.isEmpty())
        box.droppedWidth = width;
}
void Zelu::fillComboBox(const ZelStrObjIdList& names, CComboBox& box, int selection) {
    fillComboBox(namesOf(names), box, selection);
}

int Zelu::findListItemByData(const CListCtrl& list, uintptr_t data, int start) {
    return data ? list.findItemByData(data, start) : -1;
}

int Zelu::firstSelectedListItem(const CListCtrl& list) {
    return list.nextSelected();
}

int Zelu::selectListItem(CListCtrl& list, int index) {
    if (index != -1) {
        list.ensureVisible(index);
        list.setFocusedItem(index);
        return list.setSelected(index, true);
    }
    for (int row = list.nextSelected(); row >= 0; row = list.nextSelected(row)) {
        list.setSelected(row, false);
        if (list.focusedItem() == row)
            list.setFocusedItem(-1);
    }
    return 1;
}

void Zelu::enableDlgItem(CWnd& dialog, int32_t item, bool enable) {
    if (CWnd* const control = dialog.child(item))
        control->isEnabled = enable;
}
void Zelu::hideDlgItem(CWnd& dialog, int32_t item, bool hide) {
    if (CWnd* const control = dialog.child(item))
        control->isShown = !hide;
}
void Zelu::setDlgItemStyle(CWnd& dialog, int32_t item) {
    // Bit 0x2 is cleared and then set again, so the net effect is to clear 0x1 and to set 0x2 and
    // 0x4. A style that ends in 0x3 then ends in 0x6.
    if (CWnd* const control = dialog.child(item))
        control->style = (control->style & ~0x3u) | 0x6u;
}

void Zelu::treeExpandCollapse(CTreeCtrl& tree, XoTreeItem* item, bool collapse) {
    if (!item)
        return;
    item->isExpanded = !collapse;
    for (const std::unique_ptr<XoTreeItem>& child : item->children)
        treeExpandCollapse(tree, child.get(), collapse);
}

bool Zelu::textFitsWindow(const wchar_t* text, const CWnd& window) {
    // A text exactly as wide as the window counts as not fitting.
    return CDC::textExtent(text).cx < window.rectangle.width();
}
int Zelu::textWidthInWindow(const wchar_t* text, const CWnd& window) {
    return window.font ? CDC::textExtent(text).cx + window.font->averageWidth : -1;
}

void Zelu::getDesktopRect(CRect& rectangle) {
    const std::vector<XoMonitor>& monitors = xoMonitors();
    // This stands for a single monitor; without monitors it is a default rectangle. With two or
    // more, the full areas are joined instead: monitors from 0 to 1920 and from -1280 to 0 give
    // -1280 to 1920 across.
    rectangle = monitors.empty() ? CRect() : monitors.front().workArea;
    if (monitors.size() < 2)
        return;
    rectangle = monitors.front().full;
    for (const XoMonitor& monitor : monitors) {
        rectangle.left = std::min(rectangle.left, monitor.full.left);
        rectangle.top = std::min(rectangle.top, monitor.full.top);
        rectangle.right = std::max(rectangle.right, monitor.full.right);
        rectangle.bottom = std::max(rectangle.bottom, monitor.full.bottom);
    }
}

void Zelu::getMonitorRect(CPoint point, CRect& rectangle, bool workArea) {
    // The point becomes an area of one by one, since an empty area would share nothing with any
    // monitor.
    getMonitorRect(CRect{point.x, point.y, point.x + 1, point.y + 1}, rectangle, workArea);
}
void Zelu::getMonitorRect(const CRect& place, CRect& rectangle, bool workArea) {
    int64_t largest = 0;
    for (const XoMonitor& monitor : xoMonitors()) {
        const CRect shared = monitor.full.intersected(place);
        // The conversion comes before the multiplication, so the product is computed in 64 bits.
        // Of two equal areas the first one found stays, because only a larger one replaces it.
        const int64_t size = int64_t(shared.width()) * shared.height();
        if (size > largest) {
            largest = size;
            rectangle = areaOf(monitor, workArea);
        }
    }
    if (largest == 0)
        getDesktopRect(rectangle);
}

int Zelu::notifyParent(uint32_t code, uint64_t, uintptr_t value, CWnd& window) {
    constexpr uint32_t kHide = 13, kShow = 14, kTell = 20;
    if (code != kHide && code != kShow && code != kTell)
        return 0;
    // The window changes before the parent is told, so the parent's handler finds the new state.
    if (code != kTell)
        window.isShown = code == kShow;
    // The code travels above the lower 16 bits: 13 becomes 0xD0000. The parent's answer is
    // dropped, and the caller gets 1 for each accepted code.
    SendMessageW(window.parent(), xoRegisteredMessage(L"WqUiMessage"), uintptr_t(code) << 16,
                 static_cast<intptr_t>(value));
    return 1;
}

bool Zelu::openWithShell(const wchar_t* path) {
    const int result = XoShell::open(path);
    if (result >= XoShell::Done)
        return true;
    int32_t reason = kOtherFailure;
    for (const auto& failure : kShellFailures)
        reason = failure.result == result ? failure.reason : reason;
    Zel::showFailure(xoFormat(zelText(ZelSharedText::kCannotOpen), path) + L"\n" + zelText(reason));
    return false;
}

bool Zelu::isDragFullWindows() {
    return XoRegKey::open(XoRegRoot::User, L"Control Panel\\Desktop").readText(L"DragFullWindows") == L"1";
}

// --- Windows around a control, columns, pictures of windows ---

CWnd* findDialogItemUpward(int32_t item, CWnd* window) {
    // The window's own children are tried before those of its parent, so the nearest match wins.
    for (; window; window = window->parent())
        if (CWnd* found = window->child(item))
            return found;
    return nullptr;
}

void reapplyListColumnWidths(CListCtrl& list) {
    for (int i = 0; i < list.columnCount(); ++i)
        list.setColumnWidth(i, list.columnWidth(i));
}

// Widths of 100 and 300 with a total of 200 are scaled by 0.5 to 50 and 150. Fractions are cut
// off, so the columns together can end up slightly narrower than asked.
void fitListColumnsToWidth(CListCtrl& list, int totalWidth) {
    double sum = 0;
    for (int i = 0; i < list.columnCount(); ++i)
        sum += list.columnWidth(i);
    if (totalWidth == 0 || sum == 0)
        return;
    for (int i = 0; i < list.columnCount(); ++i)
        list.setColumnWidth(i, static_cast<int>(list.columnWidth(i) * (totalWidth / sum)));
}

void printWindowToBitmap(CListCtrl& list, CBitmap& bitmap) {
    constexpr intptr_t kEverything = 30;  // frame, content, background and children
    // The scroll bars must go before the area is measured, because the bitmap takes its size from
    // that area. They are put back once the picture is drawn.
    const bool hadHorizontal = std::exchange(list.hasHorizontalScrollBar, false);
    const bool hadVertical = std::exchange(list.hasVerticalScrollBar, false);
    const CRect area = list.clientRectangle();
    bitmap = CBitmap(XoImage(area.width(), area.height()), 32);
    CDC device;
    device.selectBitmap(&bitmap);
    SendMessageW(&list, WM_PRINT, reinterpret_cast<uintptr_t>(&device), kEverything);
    list.hasHorizontalScrollBar = hadHorizontal;
    list.hasVerticalScrollBar = hadVertical;
}

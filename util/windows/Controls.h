// Called only by other modules.
// Helpers for the controls and windows of dialogs.
#pragma once

#include "system/windows/Controls.h"

class ZelStrObjIdList;

namespace Zelu {

// These replace all items and select the one at index `selection`. The list of a combo box is widened to fit its texts,
// if there is a drawing window.
void fillListBox(const ZelRmCStringArray& texts, CListBox& box, int selection);
void fillListBox(const ZelStrObjIdList& names, CListBox& box, int selection);
void fillComboBox(const ZelRmCStringArray& texts, CComboBox& box, int selection);
void fillComboBox(const ZelStrObjIdList& names, CComboBox& box, int selection);

int findListItemByData(const CListCtrl& list, uintptr_t data, int start);  // -1 if not found, and for data 0
int firstSelectedListItem(const CListCtrl& list);                          // -1 if there is none
int selectListItem(CListCtrl& list, int index);  // -1 clears the selection; returns 0 on failure

// These do nothing if the dialog doesn't have the item.
void enableDlgItem(CWnd& dialog, int32_t item, bool enable);
void hideDlgItem(CWnd& dialog, int32_t item, bool hide);
void setDlgItemStyle(CWnd& dialog, int32_t item);  // clears the style bits 0x3, then sets 0x6

void treeExpandCollapse(CTreeCtrl& tree, XoTreeItem* item, bool collapse);  // including all items below it

bool textFitsWindow(const wchar_t* text, const CWnd& window);
int textWidthInWindow(const wchar_t* text, const CWnd& window);  // plus one average character; -1 without a font

// Gets the work area of a single monitor, or the area of all monitors together.
void getDesktopRect(CRect& rectangle);
// Get the monitor that shows most of the given area, or the desktop if there is none.
void getMonitorRect(CPoint point, CRect& rectangle, bool workArea);
void getMonitorRect(const CRect& place, CRect& rectangle, bool workArea);

// Notifies the parent of the window. Code 13 also hides the window, and 14 shows it; 20 only notifies. Returns 0 for
// any other code. The unnamed argument is reserved.
int notifyParent(uint32_t code, uint64_t, uintptr_t value, CWnd& window);

bool openWithShell(const wchar_t* path);  // shows the reason for a failure
bool isDragFullWindows();                 // whether windows show their contents while being moved

}  // namespace Zelu

CWnd* findDialogItemUpward(int32_t item, CWnd* window);  // searches the window and its parents; null if not found
void reapplyListColumnWidths(CListCtrl& list);           // makes the list lay out its columns again
// Scales all columns by the same factor. Does nothing if the total width is or should become 0.
void fitListColumnsToWidth(CListCtrl& list, int totalWidth);
void printWindowToBitmap(CListCtrl& list, CBitmap& bitmap);  // draws the window without its scroll bars

// Small things that dialogs do with their controls and windows.
#pragma once

#include "system/windows/Controls.h"

class ZelStrObjIdList;

namespace Zelu {

// The texts, or the names, take the place of what is there; with one at least, `selection` is selected. A combo box
// gets wide enough for its texts, as long as there is a drawing to measure them on.
void fillListBox(const ZelRmCStringArray& texts, CListBox& box, int selection);
void fillListBox(const ZelStrObjIdList& names, CListBox& box, int selection);
void fillComboBox(const ZelRmCStringArray& texts, CComboBox& box, int selection);
void fillComboBox(const ZelStrObjIdList& names, CComboBox& box, int selection);

int findListItemByData(const CListCtrl& list, uintptr_t data, int start);  // -1 without one, and for data 0
int firstSelectedListItem(const CListCtrl& list);                          // -1 without one
int selectListItem(CListCtrl& list, int index);                            // -1 clears the selection; 0 when it failed

// Dialogs may lack the item.
void enableDlgItem(CWnd& dialog, int32_t item, bool enable);
void hideDlgItem(CWnd& dialog, int32_t item, bool hide);
void setDlgItemStyle(CWnd& dialog, int32_t item);  // turns the bits 0x3 off and 0x6 on

void treeExpandCollapse(CTreeCtrl& tree, XoTreeItem* item, bool collapse);  // with all below it

bool textFitsWindow(const wchar_t* text, const CWnd& window);
int textWidthInWindow(const wchar_t* text, const CWnd& window);  // with room for one more character; -1 without a font

// The work area of the only monitor, else all monitors together.
void getDesktopRect(CRect& rectangle);
// The monitor that shows the place, else the desktop.
void getMonitorRect(CPoint point, CRect& rectangle, bool workArea);
void getMonitorRect(const CRect& place, CRect& rectangle, bool workArea);

// Code 13 hides the window, 14 shows it, 20 does neither; all three tell the parent. 0 for any other code.
int notifyParent(uint32_t code, uint64_t, uintptr_t value, CWnd& window);

bool openWithShell(const wchar_t* path);  // a failure is shown with its reason
bool isDragFullWindows();                 // windows show what they hold while they are moved

}  // namespace Zelu

CWnd* findDialogItemUpward(int32_t item, CWnd* window);  // of the window or one around it; null without one
void reapplyListColumnWidths(CListCtrl& list);           // has the list lay its columns out again
// All columns shrink or grow alike. Nothing for the width 0, and while no column has any.
void fitListColumnsToWidth(CListCtrl& list, int totalWidth);
void printWindowToBitmap(CListCtrl& list, CBitmap& bitmap);  // what the window paints, without its scroll bars

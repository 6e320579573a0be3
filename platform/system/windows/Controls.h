// The controls of dialogs. If an index is out of range, functions change nothing and return an empty text, 0 or false.
#pragma once

#include <memory>

#include "system/windows/Window.h"

// The base of list and combo boxes: texts, each with a number for the caller's use. One of them can be selected.
class XoItemControl : public CWnd {
public:
    using CWnd::CWnd;
    int count() const { return static_cast<int>(m_items.size()); }
    int addString(std::wstring_view text, uintptr_t data = 0);  // returns the index
    ZelRmCString textAt(int index) const;
    uintptr_t dataAt(int index) const;
    void resetContent();
    int selection() const { return m_selection; }  // -1 if there is none
    bool setSelection(int index);                  // -1 clears it, and so does an index out of range

private:
    struct Item {
        ZelRmCString text;
        uintptr_t data;
    };
    std::vector<Item> m_items;
    int m_selection = -1;
};

class CListBox : public XoItemControl {
public:
    using XoItemControl::XoItemControl;
};

class CComboBox : public XoItemControl {
public:
    using XoItemControl::XoItemControl;
    int droppedWidth = 0;
};

class CComboBoxEx : public CComboBox {
public:
    using CComboBox::CComboBox;
    CImageList* imageList = nullptr;
};

class CButton : public CWnd {
public:
    using CWnd::CWnd;
    const XoIcon* icon = nullptr;
    bool isChecked = false;
};

class CStatic : public CWnd {
public:
    using CWnd::CWnd;
    const XoIcon* icon = nullptr;
};

class CDialog : public CWnd {
public:
    using CWnd::CWnd;
};

// Rows with a text for each column.
class CListCtrl : public CWnd {
public:
    using CWnd::CWnd;
    void insertColumn(std::wstring_view heading, int width) { m_columns.push_back({ZelRmCString(heading), width}); }
    int columnCount() const { return static_cast<int>(m_columns.size()); }
    int columnWidth(int column) const;
    bool setColumnWidth(int column, int width);

    int count() const { return static_cast<int>(m_rows.size()); }
    int addItem(std::wstring_view text, uintptr_t data = 0);  // returns the index
    ZelRmCString itemText(int row, int column = 0) const;
    uintptr_t itemData(int row) const;
    int findItemByData(uintptr_t data, int start = 0) const;  // -1 if not found

    bool isSelected(int row) const;
    int nextSelected(int after = -1) const;  // -1 if there is none
    bool setSelected(int row, bool isSelected);
    int focusedItem() const { return m_focused; }  // -1 if there is none
    void setFocusedItem(int row) { m_focused = isRow(row) ? row : -1; }
    bool ensureVisible(int row);  // returns false if there is no such row

    CImageList* imageList = nullptr;

private:
    bool isRow(int row) const { return row >= 0 && row < count(); }
    struct Column {
        ZelRmCString heading;
        int width;
    };
    struct Row {
        std::vector<ZelRmCString> texts;
        uintptr_t data;
        bool isSelected = false;
    };
    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
    int m_focused = -1;
};

struct XoTreeItem {
    ZelRmCString text;
    uintptr_t data = 0;
    int image = -1;
    bool isExpanded = false;
    XoTreeItem* parent = nullptr;
    std::vector<std::unique_ptr<XoTreeItem>> children;
};

class CTreeCtrl : public CWnd {
public:
    using CWnd::CWnd;
    // Returns the item, which stays valid until it is deleted. Without a parent it is added at the top level.
    XoTreeItem* addItem(std::wstring_view text, XoTreeItem* parent = nullptr, uintptr_t data = 0, int image = -1);
    int count() const { return m_count; }

    XoTreeItem* selectedItem = nullptr;
    CImageList* imageList = nullptr;

private:
    XoTreeItem m_root;
    int m_count = 0;
};

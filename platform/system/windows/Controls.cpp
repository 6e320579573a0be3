#include "system/windows/Controls.h"

int XoItemControl::addString(std::wstring_view text, uintptr_t data) {
    m_items.push_back({ZelRmCString(text), data});
    return count() - 1;
}

ZelRmCString XoItemControl::textAt(int index) const {
    return index >= 0 && index < count() ? m_items[static_cast<size_t>(index)].text : ZelRmCString();
}

uintptr_t XoItemControl::dataAt(int index) const {
    return index >= 0 && index < count() ? m_items[static_cast<size_t>(index)].data : 0;
}

void XoItemControl::resetContent() {
    m_items.clear();
    m_selection = -1;
}

bool XoItemControl::setSelection(int index) {
    const bool isItem = index >= 0 && index < count();
    m_selection = isItem ? index : -1;
    return isItem || index == -1;
}

int CListCtrl::columnWidth(int column) const {
    return column >= 0 && column < columnCount() ? m_columns[static_cast<size_t>(column)].width : 0;
}

bool CListCtrl::setColumnWidth(int column, int width) {
    if (column < 0 || column >= columnCount())
        return false;
    m_columns[static_cast<size_t>(column)].width = width;
    return true;
}

int CListCtrl::addItem(std::wstring_view text, uintptr_t data) {
    m_rows.push_back({{ZelRmCString(text)}, data});
    return count() - 1;
}

ZelRmCString CListCtrl::itemText(int row, int column) const {
    if (!isRow(row) || column < 0)
        return {};
    const std::vector<ZelRmCString>& texts = m_rows[static_cast<size_t>(row)].texts;
    return static_cast<size_t>(column) < texts.size() ? texts[static_cast<size_t>(column)] : ZelRmCString();
}

uintptr_t CListCtrl::itemData(int row) const {
    return isRow(row) ? m_rows[static_cast<size_t>(row)].data : 0;
}

int CListCtrl::findItemByData(uintptr_t data, int start) const {
    for (int row = std::max(start, 0); row < count(); ++row) {
        if (itemData(row) == data)
            return row;
    }
    return -1;
}

bool CListCtrl::isSelected(int row) const {
    return isRow(row) && m_rows[static_cast<size_t>(row)].isSelected;
}

int CListCtrl::nextSelected(int after) const {
    for (int row = std::max(after, -1) + 1; row < count(); ++row) {
        if (isSelected(row))
            return row;
    }
    return -1;
}

bool CListCtrl::setSelected(int row, bool isSelected) {
    if (isRow(row))
        m_rows[static_cast<size_t>(row)].isSelected = isSelected;
    return isRow(row);
}

bool CListCtrl::ensureVisible(int row) {
    return isRow(row);
}

XoTreeItem* CTreeCtrl::addItem(std::wstring_view text, XoTreeItem* parent, uintptr_t data, int image) {
    auto item = std::make_unique<XoTreeItem>();
    item->text = ZelRmCString(text);
    item->data = data;
    item->image = image;
    item->parent = parent;
    ++m_count;
    return (parent ? parent : &m_root)->children.emplace_back(std::move(item)).get();
}

#include "util/windows/Controls.h"

#include <gtest/gtest.h>

TEST(Controls, ListItemsAreFoundAndSelected) {
    CListCtrl list;
    for (const uintptr_t data : {5, 7, 5})
        list.addItem(L"", data);
    EXPECT_EQ(Zelu::findListItemByData(list, 5, 1), 2);
    EXPECT_EQ(Zelu::findListItemByData(list, 0, 0), -1);
    EXPECT_EQ(Zelu::selectListItem(list, 2), 1);
    EXPECT_EQ(Zelu::selectListItem(list, 1), 1);
    EXPECT_EQ(Zelu::firstSelectedListItem(list), 1);
    EXPECT_EQ(Zelu::selectListItem(list, -1), 1);
    EXPECT_EQ(Zelu::firstSelectedListItem(list), -1);
    EXPECT_EQ(list.focusedItem(), -1);

    CListBox box;
    Zelu::fillListBox(ZelRmCStringArray{L"a", L"b"}, box, 1);
    EXPECT_EQ(box.selection(), 1);
    Zelu::fillListBox(ZelRmCStringArray{}, box, 0);
    EXPECT_EQ(box.selection(), -1);
}

TEST(Controls, ColumnsAreScaledToTheWidth) {
    CListCtrl list;
    fitListColumnsToWidth(list, 200);
    for (const int width : {0, 0})
        list.insertColumn(L"", width);
    fitListColumnsToWidth(list, 200);
    EXPECT_EQ(list.columnWidth(1), 0);
    list.setColumnWidth(0, 100);
    list.setColumnWidth(1, 300);
    fitListColumnsToWidth(list, 200);
    EXPECT_EQ(list.columnWidth(0), 50);
    EXPECT_EQ(list.columnWidth(1), 150);

    list.rectangle = {10, 10, 14, 13};
    list.hasVerticalScrollBar = true;
    CBitmap picture;
    printWindowToBitmap(list, picture);
    EXPECT_EQ(picture.width(), 4);
    EXPECT_EQ(picture.image()->at(3, 2) & 0xFFFFFF, 0xFFFFFFu);
    EXPECT_TRUE(list.hasVerticalScrollBar);
}

TEST(Controls, DialogItemsAreFoundInParentWindows) {
    CWnd dialog, item(&dialog, 7), group(&dialog, 8), button(&group, 9);
    EXPECT_EQ(findDialogItemUpward(7, &button), &item);
    EXPECT_EQ(findDialogItemUpward(10, &button), nullptr);
}

TEST(Controls, DesktopSpansAllMonitors) {
    std::vector<XoMonitor>& monitors = xoMonitors();
    const std::vector<XoMonitor> before = monitors;
    const CRect left = {-1280, 0, 0, 1024};
    CRect found;
    Zelu::getDesktopRect(found);
    EXPECT_EQ(found, monitors.front().workArea);
    monitors.push_back({left, {-1280, 0, 0, 1000}});
    Zelu::getDesktopRect(found);
    EXPECT_EQ(found.left, -1280);
    EXPECT_EQ(found.right, monitors.front().full.right);
    Zelu::getMonitorRect(CPoint{-5, 5}, found, false);
    EXPECT_EQ(found, left);
    Zelu::getMonitorRect(CPoint{5000, 5}, found, true);  // on no monitor
    EXPECT_EQ(found.left, -1280);
    monitors = before;
}

TEST(Controls, ParentsAreNotified) {
    CWnd window;
    window.isShown = false;
    EXPECT_EQ(Zelu::notifyParent(14, 0, 0, window), 1);
    EXPECT_TRUE(window.isShown);
    EXPECT_EQ(Zelu::notifyParent(15, 0, 0, window), 0);
    CWnd child(&window);
    Zelu::notifyParent(20, 0, 3, child);
    ASSERT_EQ(window.log().size(), 1u);
    EXPECT_EQ(window.log().back().wParam, 20u << 16);
}

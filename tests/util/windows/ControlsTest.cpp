#include "util/windows/Controls.h"

#include <gtest/gtest.h>

TEST(Controls, ListsFindAndSelect) {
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
    Zelu::getMonitorRect(CPoint{5000, 5}, found, true);  // on none
    EXPECT_EQ(found.left, -1280);
    monitors = before;
}

TEST(Controls, ParentsAreTold) {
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

#include <gtest/gtest.h>

#include "system/windows/Controls.h"

TEST(Windows, HandleSentMessagesImmediatelyAndPostedOnesLater) {
    CWnd window;
    std::vector<uint32_t> handled;
    window.setHandler([&](const XoWindowMessage& message) {
        handled.push_back(message.message);
        if (message.message == 1)
            PostMessageW(&window, 3, 0, 0);
        return intptr_t{7};
    });
    EXPECT_TRUE(PostMessageW(&window, 1, 0, 0));
    EXPECT_EQ(SendMessageW(&window, 2, 0, 0), 7);
    EXPECT_EQ(SendMessageW(nullptr, 2, 0, 0), 0);
    {
        CWnd destroyed;
        PostMessageW(&destroyed, 9, 0, 0);
    }
    EXPECT_EQ(xoDeliverPostedMessages(), 1);
    EXPECT_EQ(handled, (std::vector<uint32_t>{2, 1}));
    EXPECT_EQ(xoDeliverPostedMessages(), 1);  // the message that the handler has posted
    EXPECT_EQ(window.log().back().message, 3u);
    EXPECT_EQ(xoRegisteredMessage(L"A"), xoRegisteredMessage(L"A"));
    EXPECT_NE(xoRegisteredMessage(L"A"), xoRegisteredMessage(L"B"));
}

TEST(Windows, ClearLinksAndFocusWhenDestroyed) {
    const int before = xoGuiCount(XoGuiKind::User);
    auto dialog = std::make_unique<CDialog>();
    CListBox list(dialog.get(), 12);
    EXPECT_EQ(dialog->child(12), &list);
    EXPECT_EQ(dialog->child(13), nullptr);
    {
        CButton button(dialog.get(), 13);
        button.setFocus();
        EXPECT_EQ(CWnd::focus(), &button);
        EXPECT_EQ(xoGuiCount(XoGuiKind::User), before + 3);
    }
    EXPECT_EQ(CWnd::focus(), nullptr);
    EXPECT_EQ(dialog->child(13), nullptr);
    dialog.reset();
    EXPECT_EQ(list.parent(), nullptr);
}

TEST(Windows, ListsFindAndSelectItems) {
    CListCtrl list;
    list.insertColumn(L"Name", 100);
    list.addItem(L"a", 1);
    list.addItem(L"b", 2);
    list.addItem(L"c", 2);
    EXPECT_EQ(list.findItemByData(2), 1);
    EXPECT_EQ(list.findItemByData(2, 2), 2);
    EXPECT_EQ(list.findItemByData(3), -1);
    EXPECT_TRUE(list.setSelected(2, true));
    EXPECT_FALSE(list.setSelected(3, true));
    EXPECT_EQ(list.nextSelected(), 2);
    EXPECT_EQ(list.nextSelected(2), -1);

    CComboBox box;
    box.addString(L"a");
    EXPECT_TRUE(box.setSelection(0));
    EXPECT_FALSE(box.setSelection(1));
    EXPECT_EQ(box.selection(), -1);
}

TEST(Windows, PrintMessageFillsBackground) {
    CWnd window;
    window.rectangle = {10, 10, 14, 12};
    CBitmap bitmap(XoImage(5, 5), 32);
    CDC context;
    context.selectBitmap(&bitmap);
    SendMessageW(&window, WM_PRINT, reinterpret_cast<uintptr_t>(&context), 30);
    EXPECT_EQ(bitmap.image()->at(3, 1), 0xFFFFFFu);
    EXPECT_EQ(bitmap.image()->at(4, 1), 0u);
}

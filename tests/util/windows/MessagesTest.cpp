#include "util/windows/Messages.h"

#include <gtest/gtest.h>

TEST(UiMessages, NamesGetNumbersUntilTheTableIsFull) {
    const uint32_t first = ZelUiMsgRegister::registerMessage(L"moved");
    EXPECT_GE(first, 0x8064u);
    EXPECT_NE(ZelUiMsgRegister::registerMessage(L"Moved"), first);
    {
        const ZelUiMsgRegister another;  // destroying it must not clear the table
    }
    EXPECT_EQ(ZelUiMsgRegister::findMessage(L"moved"), first);
    EXPECT_EQ(ZelUiMsgRegister::messageName(first), L"moved");
    EXPECT_EQ(ZelUiMsgRegister::messageName(0), L"");

    for (int i = 0; i < 99; ++i)
        ZelUiMsgRegister::registerMessage(std::to_wstring(i));
    EXPECT_EQ(ZelUiMsgRegister::registerMessage(L"one too many"), 0u);
    EXPECT_EQ(ZelUiMsgRegister::registerMessage(L"moved"), first);
}

TEST(UiMessages, NotificationsCarryCodeAndSender) {
    CWnd sender(nullptr, 17);
    const struct {
        const char* name;
        ZelUiMsgNotify message;
        int code;
        const CWnd* sender;
    } cases[] = {
        {"with a sender", ZelUiMsgNotify(1024, &sender), 1024, &sender},
        {"without", ZelUiMsgNotify(1), 1, nullptr},
        {"code 0", ZelUiMsgNotify(0, &sender), 0, nullptr},
        {"code too high", ZelUiMsgNotify(1025, &sender), 0, nullptr},
        {"another kind", ZelUiMsgNotify(0xB7D50007, 1), 7, nullptr},
        {"no notification", ZelUiMsgNotify(0xB7E00007, 1), 0, nullptr},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.message.code(), c.code) << c.name;
        EXPECT_EQ(c.message.sender(), c.sender) << c.name;
        EXPECT_EQ(c.message.senderControlId(), c.sender ? 17 : 0) << c.name;
    }
}

TEST(UiMessages, AreSentToAncestorsUntilOneHandlesThem) {
    CWnd top, middle(&top), bottom(&middle), window(&bottom);
    middle.setHandler([](const XoWindowMessage&) { return 7; });
    const ZelUiMsgNotify message(5);
    EXPECT_EQ(message.sendToAncestors(&window), 7);
    EXPECT_EQ(bottom.log().size(), 1u);
    EXPECT_TRUE(top.log().empty());
    EXPECT_TRUE(window.log().empty());
    EXPECT_EQ(message.post(&window), 0);
    EXPECT_EQ(message.sendToAncestors(&top), 0);
}

/*
 * Checks that key presses reach the handlers registered for the working database, in order of
 * registration. Each handler appends its name to one shared string, so the string shows who was
 * called and in what order. A handler can also remove another one while a message is being passed
 * round.
 */
#include "util/monitors/WinMessages.h"

#include "base/grip/WinMessageHandler.h"
#include "host/db/Database.h"
#include "host/ed/WinMsg.h"
#include "tests/support/HostTest.h"

namespace {

class Handler : public ZelWinMessageHandler {
public:
    Handler(std::string name, std::string& heard) : m_name(std::move(name)), m_heard(heard) {}
    void handleMessage(const XoWindowMessage* message) override {
        m_heard += m_name;
        // Removes the other handler in the middle of a dispatch, which the list of handlers has to
        // withstand.
        if (dropped && message)
            Zelu::removeWinMessageHandler(xodbWorkingDatabase(), dropped);
    }
    ZelWinMessageHandler* dropped = nullptr;

private:
    std::string m_name;
    std::string& m_heard;
};

TEST_F(HostTest, KeyPressesReachHandlersOfTheWorkingDatabase) {
    std::string heard;
    Handler first("1", heard), second("2", heard), other("x", heard);
    XoDbDatabase* const here = database();
    session().newDocument();
    XoDbDatabase* const elsewhere = database();
    // Changes only the working database. The document stays the new one, so the handlers that
    // answer are chosen by database.
    const auto press = [&](XoDbDatabase* working) {
        xodbSetWorkingDatabase(working);
        heard.clear();
        xoedPressKey(document(), kXoEdControlKey, true);
        return heard;
    };
    Zelu::addWinMessageHandler(here, &first);
    Zelu::addWinMessageHandler(elsewhere, &other);
    Zelu::addWinMessageHandler(here, &second);
    // Registering a handler twice is allowed and makes it hear each message twice, hence "121".
    Zelu::addWinMessageHandler(here, &first);
    EXPECT_EQ(press(here), "121");
    EXPECT_EQ(press(elsewhere), "x");
    // Takes away only the earlier of the two registrations; the later one still answers after the
    // second handler.
    Zelu::removeWinMessageHandler(here, &first);
    EXPECT_EQ(press(here), "21") << "one of the two";
    second.dropped = &first;
    // The first handler's turn was still to come in this dispatch, yet it must not be called any
    // more.
    EXPECT_EQ(press(here), "2") << "removed by the other handler";
    Zelu::removeWinMessageHandler(here, &second);
    Zelu::removeWinMessageHandler(elsewhere, &other);
    EXPECT_EQ(press(here), "");
    xodbSetWorkingDatabase(elsewhere);
}

}  // namespace

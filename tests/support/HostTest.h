// A host session with a new drawing for each test. Use it in programs made by zel_test_program(SESSION ...).
//
//   TEST_F(HostTest, DrawsALine) {
//       run(L"LINE 0,0 10,0\n\n");
//       EXPECT_EQ(output(), ...);
//   }
#pragma once

#include <gtest/gtest.h>

#include "host/ap/HostSession.h"
#include "host/db/ObjectId.h"
#include "system/text/Text.h"

class HostTest : public testing::Test {
protected:
    HostTest();  // loads the product's modules that the program is linked with
    ~HostTest() override;

    // Fails the test if anything is left: open objects, locks, running commands, selection sets, misused input, or
    // answers for dialogs that were never shown. An unknown command fails it, too.
    void TearDown() override;

    XoHostSession& session() { return *m_session; }
    XoApDocument* document() const;  // the current one
    XoDbDatabase* database() const;

    void run(std::wstring_view typed = {});  // until all input is used up
    std::wstring output();                   // what was printed since the last call
    void allowUnknownCommands() { m_allowsUnknownCommands = true; }
    std::wstring menuOf(const XoDbObjectIdArray& ids);  // the objects' context menu, a line for each item
    // Returns the event log since the last call, without the events named in `without`.
    std::vector<std::wstring> events(const std::vector<std::wstring_view>& without = {});

private:
    std::unique_ptr<XoHostSession> m_session;
    bool m_allowsUnknownCommands = false;
};

// Joins the lines, so that a failed comparison is readable.
std::string joined(const std::vector<std::wstring>& lines);

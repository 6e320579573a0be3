// A host session with a new drawing for each test. Use it in programs made by zel_test_program(SESSION ...).
//
//   TEST_F(HostTest, DrawsALine) {
//       run(L"LINE 0,0 10,0\n\n");
//       EXPECT_EQ(output(), ...);
//   }
#pragma once

#include <gtest/gtest.h>

#include "host/ap/HostSession.h"
#include "system/text/Text.h"

class HostTest : public testing::Test {
protected:
    HostTest();  // loads the product's modules that the program is linked with
    ~HostTest() override;

    // Requires that nothing is left behind: open objects, locks, running commands, selection sets, input that did not
    // fit, expected questions that never came.
    void TearDown() override;

    XoHostSession& session() { return *m_session; }
    XoApDocument* document() const;  // the current one
    XoDbDatabase* database() const;

    void run(std::wstring_view typed = {});  // until all input is used up
    std::wstring output() { return m_session->output(); }
    // The event log since the last call, without the notices named.
    std::vector<std::wstring> events(const std::vector<std::wstring_view>& without = {});

private:
    std::unique_ptr<XoHostSession> m_session;
};

// Readable failures for lists of lines.
std::string joined(const std::vector<std::wstring>& lines);

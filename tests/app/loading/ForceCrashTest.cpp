// The module decides when it is loaded whether to register the crash command.
#include <csignal>

#include "base/app/Application.h"
#include "host/ed/CommandStack.h"
#include "tests/support/HostTest.h"

namespace {

// Loads the modules for a user of a given domain and checks whether the crash command exists and
// works. The user's domain and the list of staff domains must both be set before the modules are
// loaded.
class ForceCrash : public HostTest {
protected:
    void loadAsUserOf(const char* domain) {
        setenv("USERDNSDOMAIN", domain, 1);
        zelBaseAppSettings()->setText(L"Preferences", L"StaffDomains", L"staff.example");
        for (const wchar_t* module : {L"ZelCore.qpo", L"ZelCompanion.qpo"})
            ASSERT_EQ(session().load(module), Volo::ErrorStatus::Ok);
    }
};

}  // namespace

TEST_F(ForceCrash, IsNotRegisteredForCustomers) {
    loadAsUserOf("customer.example");
    // Finding this command shows that the module is loaded, so the missing crash command means a
    // refusal.
    EXPECT_NE(xoedCommandStack()->lookupGlobal(L"ZelEntityCount"), nullptr);
    EXPECT_EQ(xoedCommandStack()->lookupGlobal(L"ZelForceCrash"), nullptr);
}

TEST_F(ForceCrash, AbortsTheProcessForTheMakersStaff) {
    loadAsUserOf("staff.example");
    // The statement runs in a child process, so the abort does not end the test run.
    EXPECT_EXIT(run(L"ZelForceCrash\n"), testing::KilledBySignal(SIGABRT), "");
}

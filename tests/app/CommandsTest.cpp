// When an editor library registers its commands with the host.
#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "base/app/Decorators.h"
#include "host/ed/CommandHelp.h"
#include "host/rx/SystemRegistry.h"
#include "system/files/File.h"
#include "system/process/Output.h"
#include "tests/support/TestHome.h"
#include "ui/cmd/CommandGroup.h"
#include "util/dialogs/HostDialogs.h"

using Volo::ErrorStatus;

namespace {

void* library = nullptr;
int runs = 0;
void command() {
    ++runs;
}

// Covers three cases: a command without conditions, one that needs a dialog, and one whose name
// comes from a resource id.
class Group : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override {
        addCommand(L"ZelOne", L"ZelOne", &command, XoEdCommandFlag::Modal);
        addCommand(L"ZelSketch", L"ZelSketch", &command, XoEdCommandFlag::Modal,
                   HostDialogList().add(XoApHostDialogZelUiDlgNapkinSketch::instance()));
        // The tests expect this command neither in the stack nor in the output, so a name that
        // can't be loaded is passed over silently.
        addCommandByResourceId(L"ZelNameless", 99999999, &command, XoEdCommandFlag::Modal);
    }
};

class Application : public ZelAppQpo {
public:
    Application() : ZelAppQpo(nullptr, L"Test80", &library, L"Test") {}
    void createCommandGroups() override { addCommandGroup(new Group); }
};

// Runs an application against its own command stack. The stack is in the system registry before
// the core services are created, and stays there until they are released.
class Commands : public TestHome {
protected:
    Commands() {
        ZelDecoratorManager::registerPending();
        xorxSystemRegistry()->put(L"VOLO_REGISTERED_COMMANDS", &m_stack);
        EXPECT_EQ(zelCreateCoreServices(L"Test80"), ErrorStatus::Ok);
    }
    ~Commands() override {
        // Every test ends with this check, so the application must take back whatever it
        // registered, and a test must remove commands that it added to the stack itself.
        m_application.unregisterCommands();
        EXPECT_EQ(known(), "");
        zelReleaseCoreServices();
        xorxSystemRegistry()->remove(L"VOLO_REGISTERED_COMMANDS");
        xoSetOutputSink(m_earlier);
    }
    // Joins the global names in stack order, separated by spaces, as in "ZelOne ZelSketch".
    std::string known() const {
        std::string names;
        for (const XoEdCommand* one : m_stack.commands())
            names += (names.empty() ? "" : " ") + xoToUtf8(one->globalName());
        return names;
    }
    // Lists a command by the name of a registry value; its text is left empty. Without such a call
    // nothing is listed, and the other tests show that commands then register freely.
    static void allow(const wchar_t* name) {
        XoRegKey::make(XoRegRoot::User, L"Software\\Brennix\\Zel\\Test80\\Commands").writeText(name, L"");
    }

    std::wstring m_output;
    // Being a member initializer, this redirects output before the constructor body runs. m_output
    // is declared first because the sink writes to it, and the destructor puts the earlier sink
    // back.
    XoOutputSink m_earlier = xoSetOutputSink([this](std::wstring_view text) { m_output += text; });
    XoEdCommandStack m_stack;
    Application m_application;
};

TEST_F(Commands, AreRegisteredOnlyWhileTheirDialogsAreAvailable) {
    m_application.registerCommands();
    EXPECT_EQ(known(), "ZelOne");
    auto& dialogs = XoApHostDialogService::instance();
    // The second round shows that a command can return after it was withdrawn. Each round passes
    // another help file name, "0" and then "1", since an unchanged one would not register the
    // groups again.
    for (int round = 0; round < 2; ++round) {
        dialogs.add(L"ZelUiDlgNapkinSketch", [](XoApHostDialogParams*) { return ErrorStatus::Ok; });
        // Adding the dialog alone is not enough: the application has to be told to try its waiting
        // commands again.
        m_application.registerPendingCommands();
        EXPECT_EQ(known(), "ZelOne ZelSketch");
        dialogs.remove(L"ZelUiDlgNapkinSketch");
        m_application.unregisterUnavailableCommands();
        EXPECT_EQ(known(), "ZelOne");
        m_application.setHelpFiles(std::to_wstring(round).c_str(), L"");  // registers all groups again
    }
    // A missing dialog or name is a normal state and prints nothing.
    EXPECT_EQ(xoToUtf8(m_output), "");
}

// One listed name is enough to shut out all names that are not listed.
TEST_F(Commands, AreLimitedToNamesListedInTheRegistry) {
    allow(L"ZelOne");
    m_application.registerCommands();
    EXPECT_EQ(known(), "ZelOne");
    EXPECT_FALSE(m_application.isCommandAllowed(L"ZelSketch"));
}

// The list holds "zelone" and the command is "ZelOne", so nothing matches and nothing is
// registered.
TEST_F(Commands, AllowedNamesAreCaseSensitive) {
    allow(L"zelone");
    m_application.registerCommands();
    EXPECT_EQ(known(), "");
}

TEST_F(Commands, HaveHelpTopicsNamedAfterThem) {
    m_application.registerCommands();
    m_application.bindCommandHelp();
    // The function is looked up in capitals, while the topic keeps the spelling of the command:
    // ZELID_ followed by ZelOne.
    ASSERT_NE(xoedFunHelp(L"ZELONE"), nullptr);
    EXPECT_EQ(xoedFunHelp(L"ZELONE")->topic, L"ZELID_ZelOne");
}

TEST_F(Commands, AreRegisteredAgainOnlyForAnotherHelpFile) {
    // The detour through ".." shows that the path is stored in resolved form, as C:\topics.chm.
    const wchar_t* const path = L"C:\\help\\..\\topics.chm";
    XoFile().open(path, XoFileMode::Create);
    m_application.registerCommands();
    m_application.setHelpFiles(path, L"");
    // Kept to compare pointers: the second call with the same path must leave this very command in
    // place.
    const XoEdCommand* command = m_stack.lookupGlobal(L"ZelOne");
    m_application.setHelpFiles(path, L"");
    EXPECT_EQ(m_stack.lookupGlobal(L"ZelOne"), command);
    ZelRmCString file, secondary;
    m_application.getHelpFiles(file, secondary);
    EXPECT_EQ(file, L"C:\\topics.chm");
}

TEST_F(Commands, WithATakenNameAreReportedAndSkipped) {
    // The taken name differs from "ZelOne" only in case, so the clash is found regardless of case.
    m_stack.addCommand(L"OTHER", L"ZELONE", L"ZELONE", 0, [] {});
    m_application.registerCommands();
    EXPECT_NE(m_output.find(L"ZelOne"), std::wstring::npos);
    // Must go before the fixture's destructor, which expects an empty stack.
    m_stack.removeGroup(L"OTHER");
}

// Two creations are matched by two releases, and the third release is one too many. After that,
// creation is refused and the service dictionary no longer has the entry.
TEST(CoreServices, CannotBeCreatedAgainAfterTheirDestruction) {
    ZelDecoratorManager::registerPending();
    EXPECT_EQ(zelCreateCoreServices(L"Test80"), ErrorStatus::Ok);
    EXPECT_EQ(zelCreateCoreServices(L"Test80"), ErrorStatus::Ok);  // a further dependency
    ASSERT_NE(zelCoreServices(), nullptr);
    zelReleaseCoreServices();
    zelReleaseCoreServices();
    zelReleaseCoreServices();
    EXPECT_EQ(zelCoreServices(), nullptr);
    EXPECT_EQ(zelCreateCoreServices(L"Test80"), ErrorStatus::ServicesGone);
    EXPECT_EQ(xorxServiceDictionary()->at(ZelCoreServices::kServiceName), nullptr);
}

}  // namespace

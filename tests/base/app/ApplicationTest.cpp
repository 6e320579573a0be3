/*
 * Sends load and unload messages to an application object and checks which of its operations run,
 * in which order, and when it appears in the list of loaded applications. The test application
 * appends a word to one shared string for each operation, so a single comparison covers both the
 * calls and their order. That string outlives a test, so a test that compares it clears it first.
 * The last test covers class decorators, which stay pending until they are registered together,
 * parents before children.
 */
#include <gtest/gtest.h>

#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "host/rx/DynamicLinker.h"

using Volo::ErrorStatus;

namespace {

// Stands for the library that an application or decorator belongs to. Two applications that share
// it are in the same library, and that decides whether the second one replaces the first or is
// refused.
void* library = nullptr;
std::string calls;

class Application : public ZelAppVrk {
public:
    explicit Application(void* const* instance = &library) : ZelAppVrk(nullptr, L"Test80", instance, L"Test") {}
    void requiredBaseModules(ZelRmCStringArray& names) override {
        calls += "needs ";
        names.append(needed);
    }
    ErrorStatus addServiceDependencies() override { return note("services+ ", serviceStatus); }
    ErrorStatus removeServiceDependencies() override { return note("services- "); }
    // The word depends on whether the list already holds this object, so the expected text also
    // proves that listing comes before init().
    ErrorStatus init() override { return note(zelBaseFindApp(L"Test80") == this ? "init " : "init-unlisted "); }
    ErrorStatus unload() override { return note("unload "); }
    ErrorStatus registerCommands() override { return note("commands+ "); }
    ErrorStatus unregisterCommands() override { return note("commands- "); }
    ErrorStatus bindCommandHelp() override { return note("help "); }

    ZelRmCStringArray needed;
    ErrorStatus serviceStatus = ErrorStatus::Ok;

private:
    static ErrorStatus note(const char* call, ErrorStatus status = ErrorStatus::Ok) {
        calls += call;
        return status;
    }
};

int send(ZelAppVrk& app, XoAppMessage message) {
    return Zel::dispatch(&app, static_cast<int>(message));
}

}  // namespace

class Parent : public XoRxObject {
    XO_CLASS(Parent)
};
class Child : public Parent {
    XO_CLASS(Child)
};
XO_CLASS_BODY(Parent, XoRxObject, nullptr)
XO_CLASS_BODY(Child, Parent, nullptr)

TEST(Application, InitAndUnloadCallTheOperationsInOrder) {
    Application app;
    calls.clear();
    EXPECT_EQ(send(app, XoAppMessage::Init), 0);
    EXPECT_EQ(calls, "needs services+ init commands+ help ");
    EXPECT_EQ(zelBaseFindApp(L"Test80"), &app);

    calls.clear();
    EXPECT_EQ(send(app, XoAppMessage::Unload), 0);
    EXPECT_EQ(calls, "unload commands- services- ");
    EXPECT_EQ(zelBaseFindApp(L"Test80"), nullptr);
}

TEST(Application, InitFailsWithoutRequiredModulesOrServices) {
    Application app;
    calls.clear();
    app.needed = {L"Missing80"};
    EXPECT_EQ(send(app, XoAppMessage::Init), toNumber(ErrorStatus::InvalidInput));
    app.needed = {};
    app.serviceStatus = ErrorStatus::ServicesGone;
    EXPECT_EQ(send(app, XoAppMessage::Init), toNumber(ErrorStatus::ServicesGone));
    send(app, XoAppMessage::Unload);  // calls nothing, because the application was never started
    // The first attempt stops after asking for the modules, the second gets one step further and
    // stops at the services, and the unload adds nothing.
    EXPECT_EQ(calls, "needs needs services+ ");
    EXPECT_EQ(zelBaseFindApp(L"Test80"), nullptr);
}

TEST(Application, ReplacesListedApplicationOfTheSameName) {
    Application first, second;
    send(first, XoAppMessage::Init);
    send(second, XoAppMessage::Init);
    EXPECT_EQ(Zel::loadedApplications().length(), 1);
    EXPECT_EQ(zelBaseFindApp(L"Test80"), &second);
}

TEST(Application, IsRefusedIfAnotherLibraryHasOneOfTheSameName) {
    // Holds its own address, so both the pointer and the value behind it differ from those of the
    // default library, which holds null.
    void* otherLibrary = &otherLibrary;
    Application first, second(&otherLibrary);
    send(first, XoAppMessage::Init);
    calls.clear();
    EXPECT_EQ(send(second, XoAppMessage::Init), toNumber(ErrorStatus::AlreadyListed));
    send(second, XoAppMessage::Unload);
    // The refusal comes before the modules are even asked for, and unloading the refused
    // application must not take the first one off the list.
    EXPECT_EQ(calls, "");
    EXPECT_EQ(zelBaseFindApp(L"Test80"), &first);
}

TEST(Decorators, RegisterParentsFirst) {
    // The child is constructed first, so registering in order of construction would reach it
    // before its parent.
    const ZelRxClassDecorator child(typeid(Child), typeid(Parent), &Child::rxInit, &Child::desc, &library, L"Test80",
                                    4711);
    const ZelRxClassDecorator parent(typeid(Parent), typeid(XoRxObject), &Parent::rxInit, &Parent::desc, &library,
                                     L"Test80");
    EXPECT_EQ(ZelDecoratorManager::find(L"Child"), nullptr);
    ZelDecoratorManager::registerPending();
    EXPECT_TRUE(Child::desc()->isDerivedFrom(Parent::desc()));
    EXPECT_EQ(ZelDecoratorManager::find(L"Child"), &child);

    int icon = 0;
    ZelRmCString module;
    EXPECT_TRUE(ZelDecoratorManager::classIconData(Child::desc(), icon, module));
    EXPECT_EQ(icon, 4711);
    EXPECT_EQ(module, L"Test80");
    // The parent's decorator was given no icon number, so there is no icon data to return.
    EXPECT_FALSE(ZelDecoratorManager::classIconData(Parent::desc(), icon, module));
    EXPECT_EQ(Zel::displayName(Child::desc()), L"Child");  // the default without a text in the resources
}

// The application object, as created and destroyed by the host's messages.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/DialogPositions.h"
#include "app/Entry.h"
#include "base/grip/GripManager.h"
#include "host/ed/CommandStack.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "tests/support/TestHome.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/NoticeDialogs.h"

using Volo::ErrorStatus;

namespace {

// Puts a command stack into the system registry before a test sends its first message, and takes
// it out again before the member is destroyed.
class CoreApplication : public TestHome {
protected:
    CoreApplication() { xorxSystemRegistry()->put(L"VOLO_REGISTERED_COMMANDS", &m_stack); }
    ~CoreApplication() override {
        // Ends the application for tests that leave it running. After a test that has unloaded it
        // already, this returns an error, which is ignored.
        send(XoAppMessage::Unload);
        xorxDynamicLinker()->unloadModule(L"ZelBase.vrk");
        xorxSystemRegistry()->remove(L"VOLO_REGISTERED_COMMANDS");
    }
    static ErrorStatus send(XoAppMessage message) {
        // Uses the same entry point as the host, with no message data.
        return ErrorStatus(zelDispatchAppMessage(static_cast<int>(message), nullptr));
    }
    XoEdCommandStack m_stack;
};

// Walks through one life of the application: messages fail before Init, work until Unload, and
// fail again afterwards.
TEST_F(CoreApplication, ExistsFromInitToUnloadMessage) {
    // No application exists yet to take the message.
    EXPECT_EQ(send(XoAppMessage::LoadDocument), ErrorStatus::InvalidInput);
    EXPECT_EQ(activeExplodeType(), 0u);
    ASSERT_EQ(send(XoAppMessage::Init), ErrorStatus::Ok);
    EXPECT_EQ(zelCoreAppName(), L"ZelCore80");
    EXPECT_TRUE(ZelUiShowInforBalloonParams2Ex::desc()->isDerivedFrom(ZelUiShowInforBalloonParams2::desc()));
    EXPECT_EQ(ZelCoreServices::registerHeldCommandGroups(), ErrorStatus::Ok);
    EXPECT_EQ(send(XoAppMessage::LoadDocument), ErrorStatus::Ok);
    EXPECT_EQ(send(XoAppMessage::Unload), ErrorStatus::Ok);
    EXPECT_EQ(zelCoreApp(), nullptr);
    // The same call succeeded above while the application existed.
    EXPECT_EQ(ZelCoreServices::registerHeldCommandGroups(), ErrorStatus::InvalidInput);
    EXPECT_EQ(send(XoAppMessage::Unload), ErrorStatus::InvalidInput);
    EXPECT_EQ(send(XoAppMessage::Init), ErrorStatus::ServicesGone);  // until the library is reopened
}

// Sends Init twice without an Unload between, then checks that nothing of the first application is
// left or doubled.
TEST_F(CoreApplication, SecondInitReplacesApplicationCompletely) {
    ASSERT_EQ(send(XoAppMessage::Init), ErrorStatus::Ok);
    const ZelCoreApp* first = zelCoreApp();
    // Taken after the first Init as the baseline: a higher count later would mean that the first
    // set of factories stayed registered.
    const size_t factories = ZelGripManager::instance().factories().size();
    ASSERT_EQ(send(XoAppMessage::Init), ErrorStatus::Ok);
    EXPECT_EQ(ZelGripManager::instance().factories().size(), factories);
    EXPECT_NE(zelCoreApp(), first);
    // Two handlers here would mean that the first application had not removed its own.
    EXPECT_EQ(zelCoreServices()->bundlorManager()->creationHandlers.length(), 1);
    send(XoAppMessage::Unload);
    EXPECT_EQ(zelCoreServices(), nullptr);  // no dependency was left over
}

TEST_F(CoreApplication, RemembersDialogPositionSettings) {
    EXPECT_TRUE(zelUseCommonPosition(true));
    send(XoAppMessage::Init);
    EXPECT_TRUE(zelUseCommonPosition(false));
    // The flag given to zelUseCommonPosition selects one of two separate settings. This call turns
    // off the one read with true and leaves the one read with false on.
    zelSetUseCommonPosition(false, false, true);
    EXPECT_TRUE(zelUseCommonPosition(false));
    EXPECT_FALSE(zelUseCommonPosition(true));
    EXPECT_TRUE(zelUseCommonViewerPosition(true));
}

}  // namespace

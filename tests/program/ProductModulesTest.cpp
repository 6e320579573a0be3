// Tests loading and unloading the libraries of the product in a running host.
#include <gtest/gtest.h>

#include <set>

#include "host/ap/HostSession.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ReferenceFiles.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputQueue.h"
#include "host/gs/GraphicsManager.h"
#include "host/gs/ViewState.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/Properties.h"
#include "host/rx/SystemRegistry.h"
#include "siblings/packaging/Packaging.h"
#include "system/process/DebugOutput.h"
#include "system/text/Text.h"
#include "tests/program/Process.h"

namespace {

using Volo::ErrorStatus;

// A multiset keeps duplicates, so a class that is registered twice shows up in the count.
std::multiset<std::wstring> classNames() {
    std::multiset<std::wstring> names;
    for (const XoRxClass* record : xorxAllClasses())
        names.insert(record->name());
    return names;
}

TEST(ProductModules, UnloadCompletelyAndLoadAgain) {
    XoHostSession session;
    session.newDocument();
    const auto before = classNames();
    std::multiset<std::wstring> firstTime;
    // The second round shows that the first left nothing behind that hinders loading, and that the
    // same classes come back.
    for (int round = 0; round < 2; ++round) {
        for (const wchar_t* file : {L"ZelBase.vrk", L"ZelCore.qpo"})
            ASSERT_EQ(session.load(file), ErrorStatus::Ok) << xoToUtf8(session.output());
        // ZelCore.qpo is still loaded and uses it.
        EXPECT_EQ(xorxDynamicLinker()->unloadModule(L"ZelBase.vrk"), ErrorStatus::InvalidInput) << "it is needed";

        const auto with = classNames();
        EXPECT_GT(with.size(), before.size());
        for (const std::wstring& name : with)
            EXPECT_EQ(with.count(name), 1u) << xoToUtf8(name);
        if (round == 0)
            firstTime = with;
        EXPECT_EQ(with, firstTime);

        // Gives the loaded modules some work, with a change, its undo and a further document,
        // before they have to go.
        session.type(L"LINE 0,0 1,1\n\nU\n");
        session.run();
        session.newDocument();

        // In the reverse order of loading, as the base library is refused while the core library
        // needs it.
        for (const wchar_t* file : {L"ZelCore.qpo", L"ZelBase.vrk"})
            ASSERT_EQ(session.unload(file), ErrorStatus::Ok);
        EXPECT_EQ(classNames(), before);
        // Asks the process for its mapped files, since a library can stay in memory although the
        // host no longer lists it.
        EXPECT_FALSE(isInProcess("ZelCore.qpo"));
        EXPECT_FALSE(isInProcess("ZelBase.vrk"));
        const std::string output = xoToUtf8(session.output());
        EXPECT_EQ(output.find("left behind"), std::string::npos) << output;
    }
}

TEST(ProductModules, CoreLibraryLoadsBaseLibraryAndCanBeUnloadedBeforeIt) {
    XoHostSession session;
    for (int round = 0; round < 2; ++round) {
        // The core library brings the base library along. After the unload the test asks for
        // nothing but that the core library has gone.
        ASSERT_EQ(session.load(L"ZelCore.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
        EXPECT_TRUE(xorxAppIsLoaded(L"ZelBase.vrk"));
        ASSERT_EQ(session.unload(L"ZelCore.qpo"), ErrorStatus::Ok);
        EXPECT_FALSE(isInProcess("ZelCore.qpo"));
    }
}

// A callback that stays registered would be called after its library has been unloaded.
TEST(Modules, ForgottenCallbacksAreRemovedAtUnload) {
    XoHostSession session;
    session.newDocument();
    // Has to be set before the module is loaded, as it chooses how the module behaves.
    setenv("TEST_MODULE_BEHAVIOUR", "forgets", 1);
    ASSERT_EQ(session.load(L"TestModule.qpo"), ErrorStatus::Ok);
    ASSERT_EQ(session.unload(L"TestModule.qpo"), ErrorStatus::Ok);
    const std::string output = xoToUtf8(session.output());
    for (const char* what : {"an idle callback", "posted work", "a key watch", "dialog TestModuleDialog", "a reactor"})
        EXPECT_NE(output.find(std::string("left behind: ") + what), std::string::npos) << what << output;
    // A key and a click would reach the callbacks that were left registered, whose code is no
    // longer in memory.
    session.feed(XoEdInputToken::keyDown(kXoEdControlKey));
    session.feed(XoEdInputToken::rightClick({1, 1}));
    session.run();
    // The call above has already taken the earlier output, so this is what the two inputs have
    // printed: nothing.
    EXPECT_EQ(xoToUtf8(session.output()), "");
}

// Gives the current drawing's viewport a shaded visual style, so that it has a 3D view.
void shadeCurrentView() {
    // A failed ASSERT in this helper leaves the helper but not the test that called it. The state
    // is a copy until store() writes it back.
    const XoDbOpened<XoDbDictionary> styles(xodbWorkingDatabase()->dictionaryId(XoDbHostDictionary::VisualStyles));
    XoGsViewState state = XoGsViewState::current();
    ASSERT_EQ(styles->find(L"Shaded", state.visualStyleId), ErrorStatus::Ok);
    state.store();
}

// Whatever a module has registered with the product, unloading it without removing anything leaves a host that works.
TEST(ProductModules, ForgetModuleThatRemovesNothing) {
    XoHostSession session;
    XoApDocument* const first = session.newDocument();
    shadeCurrentView();
    ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    session.type(L"ZelPolygonAdd 0,0 4,0 4,4 Close\n");
    session.run();
    // Selects the first entity in the model of the first document and moves the cursor to a point
    // on it. feed() queues the input, and run() works it off.
    const auto hover = [&](const XoEdCursorPoint& grip) {
        const XoDbOpened<XoDbBlockTableRecord> model(first->database()->modelSpaceId());
        session.feed(XoEdInputToken::select({model->entityIds().at(0)}));
        session.feed(XoEdInputToken::move(grip));
        session.run();
    };
    // Loading the module again after it was forgotten shows that no remains of the first round get
    // in the way.
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(session.load(L"ForgetfulModule.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
        // The round before has left its new document current, while the polygon and the shaded
        // view are in the first.
        xoapDocManager()->activateDocument(first);
        hover({3, 1});
        session.newDocument();
        // The text after << is evaluated on failure alone, so the messages of both rounds are
        // still there for the check below.
        ASSERT_EQ(session.unload(L"ForgetfulModule.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
        EXPECT_FALSE(isInProcess("ForgetfulModule.qpo"));
    }
    const std::string output = xoToUtf8(session.output());
    for (const char* what : {"a reactor",
                             "a command group",
                             "a property data handler",
                             "a palette handler",
                             "an object in the palette",
                             "a field evaluator",
                             "a facet provider",
                             "a packaging handler",
                             "a callback with a key",
                             "a filter for edges",
                             "a listener to in-place edits",
                             "a layer key callback",
                             "a compare handler",
                             "a file finder",
                             "a handler for failures of reactors",
                             "a drawable in a view",
                             "a cursor image",
                             "a window's handler",
                             "an input handler",
                             "a selection callback",
                             "a listener to debug output",
                             "an output sink",
                             "a style plug-in"})
        EXPECT_NE(output.find(std::string("left behind: ") + what), std::string::npos) << what << output;

    // From here on, the places where the module had registered something are used one after the
    // other. An entry that was left would call into a library that is no longer mapped.
    EXPECT_EQ(xorxFindClass(L"ForgetfulNameless"), nullptr);
    EXPECT_NE(xodbFindReferenceFile(L"", L"LayerKeys.dwg"), L"") << "the host's own finder is used again";
    for (XoRxProperty* const member : xorxFindClass(L"ZelDbPolygon")->members())
        EXPECT_STRNE(member->name(), L"Forgetful");
    xoDebugPrint(L"for nobody");
    // The window's handler has gone, and the message gets the answer 0.
    EXPECT_EQ(SendMessageW(first->view(), WM_COMMAND, 0, 0), 0);
    EXPECT_FALSE(XoEdInputQueue::instance().changeProperty(L"Description", L"none"));
    bool isPackaged = false;
    EXPECT_EQ(XoPackaging::package(*first->database(), XoPackaging::addSetup(L"Plain"), L"C:\\packed.dwg", isPackaged),
              ErrorStatus::Ok);
    xoapDocManager()->activateDocument(first);
    xogsGetManager()->currentView(0)->update();
    // 0,0 is a corner of the polygon.
    hover({0, 0});

    session.newDocument();
    session.closeDocument(xoapCurrentDocument());
    session.feed(XoEdInputToken::keyDown(kXoEdControlKey));
    // Drawing, selecting, erasing, undoing and purging pass through the host once more, to show
    // that ordinary commands work without the module.
    session.type(L"ZelPolygonAdd 0,0 4,0 4,4 Close\nSELECT Last\n\nERASE Last\n\nU\nZelPurgeZelData\n\n");
    session.run();
    EXPECT_EQ(xoToUtf8(session.output()).find("Failed"), std::string::npos);
}

// An override of a module can be on an entity of another one.
TEST(ProductModules, KeepModuleWhoseOverrideIsInADrawingAndTheEntityWithoutTheModule) {
    XoHostSession session;
    ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    XoApDocument* const drawing = session.newDocument();
    ASSERT_EQ(session.load(L"ForgetfulModule.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
    session.type(L"ZelPolygonAdd 0,0 4,0 4,4 Close\n");
    session.run();
    // Goes through a copy of the list, so that a hook that changes the registrations doesn't
    // disturb the loop.
    for (const XoNamedHook addOverride : std::vector(xorxNamedHooks(L"OverrideFirstPolygon")))
        addOverride();
    // The override in the open drawing still needs the module's code, so the unload is refused.
    // Closing the saved drawing is what makes the next attempt succeed.
    EXPECT_EQ(session.unload(L"ForgetfulModule.qpo"), ErrorStatus::InvalidInput);
    session.type(L"SAVEAS C:\\overridden\n");
    session.run();
    ASSERT_EQ(session.closeDocument(drawing), ErrorStatus::Ok);
    ASSERT_EQ(session.unload(L"ForgetfulModule.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());

    // The first path was saved with the module, the second without it in the first pass of this
    // loop. The second pass thus shows that the entity also survives being saved while its
    // override has no code.
    for (const wchar_t* path : {L"C:\\overridden.dwg", L"C:\\again.dwg"}) {
        ASSERT_NE(session.openDocument(path), nullptr);
        XoDbExtents box;
        const auto entities = XoDbOpened<XoDbBlockTableRecord>(xodbWorkingDatabase()->modelSpaceId())->entityIds();
        // Extents can be had from the entity itself, though the module of its override is not
        // loaded.
        EXPECT_EQ(XoDbOpened<XoDbEntity>(entities.back())->getGeomExtents(box), ErrorStatus::Ok) << xoToUtf8(path);
        session.type(L"MOVE All\n\n0,0 1,1\nSAVEAS C:\\again\n");
        session.run();
        session.closeDocument(xoapCurrentDocument());
    }
}

// The functions that other modules build on stay public and exported, and do what their headers say.
TEST(ProductModules, OfferWhatOtherModulesCall) {
    XoHostSession session;
    session.newDocument();
    ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    ASSERT_EQ(session.load(L"CallingModule.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
    // The calls and their checks are in the module's command. Its closing line shows that it ran
    // to the end, and the absence of "Wrong" that the results were right, so both are looked for.
    session.type(L"CallEverything\n");
    session.run();
    const std::string output = xoToUtf8(session.output());
    EXPECT_NE(output.find("Everything was called."), std::string::npos) << output;
    EXPECT_EQ(output.find("Wrong"), std::string::npos) << output;
    ASSERT_EQ(session.unload(L"CallingModule.qpo"), ErrorStatus::Ok);
    EXPECT_FALSE(isInProcess("CallingModule.qpo"));
    // The output of the command has been taken above, so this covers the unload, which must report
    // nothing left behind.
    EXPECT_EQ(xoToUtf8(session.output()), "");
}

// The companion loads the core library, which loads the base library. The end of the session unloads them all.
TEST(ProductModules, UnloadModulesThatTheyLoaded) {
    {
        // Lives in a block of its own, because the libraries are unloaded when the session is
        // destroyed, and the check after the block looks at the process without it.
        XoHostSession session;
        ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
        EXPECT_TRUE(xorxAppIsLoaded(L"ZelBase.vrk") && xorxAppIsLoaded(L"ZelCore.qpo"));
        session.newDocument();
    }
    EXPECT_FALSE(isInProcess("ZelCore.qpo") || isInProcess("ZelBase.vrk"));
}

TEST(ProductModules, ARefusedUnloadCancelsNoCommand) {
    XoHostSession session;
    ASSERT_EQ(session.load(L"ZelCore.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
    session.newDocument();
    XoApDocument* const first = xoapCurrentDocument();
    // LINE has its first point and waits in the first document for the next one. The queued checks
    // run while it waits.
    session.type(L"LINE 0,0\n");
    session.check([&] { session.newDocument(); });
    session.check([&] {
        // The refused unload comes while LINE waits in a document that isn't current. Activating
        // the first document afterwards lets the 5,5 typed below reach that LINE.
        xoapDocManager()->postToApplicationContext([&] {
            EXPECT_EQ(session.unload(L"ZelBase.vrk"), ErrorStatus::InvalidInput) << "it is needed";
            xoapDocManager()->activateDocument(first);
        });
    });
    session.type(L"5,5\n\n");
    session.run();
    // If the refused unload had cancelled LINE, 5,5 would have had no command to go to and the
    // model would be empty.
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(first->database()->modelSpaceId())->entityIds().length(), 1)
        << xoToUtf8(session.output());
}

}  // namespace

// The export option of the host's packaging component.
#include "siblings/packaging/Packaging.h"

#include "app/CoreServices.h"
#include "app/Entry.h"
#include "app/PackagingHandlers.h"
#include "app/subsystems/Export.h"
#include "host/rx/DynamicLinker.h"
#include "system/ui/UiScript.h"
#include "system/windows/Controls.h"
#include "tests/export/ExportTest.h"
#include "ui/commands/CourtesyMessages.h"

namespace {

using PackagingSetup = XoPackaging::Setup;
// This is the value stored with an entry of the list, not its position, so pick has to search for
// it.
constexpr uintptr_t kExploded2007 = 0x1004;

// The tests work the setup dialog through a callback that gets its list of formats. The callback's
// result decides whether the dialog is accepted or cancelled.
class Packaging : public ExportTest {
protected:
    static void loadManagedModule() {
        xorxDynamicLinker()->declareModule(L"xomgd.dll");
        registerBundlorHandlers();
    }
    // Returns the entry that was selected when the dialog opened.
    static uintptr_t pick(const PackagingSetup& setup, uintptr_t entry, bool accepts = true) {
        uintptr_t before = 0;
        XoPackaging::editSetup(setup, [&](CComboBox& list) {
            before = list.dataAt(list.selection());
            // If no entry has the value, the selection stays as it was. Calls with 0 and a refusal
            // use this just to read the selection.
            for (int i = 0; i < list.count(); ++i)
                if (list.dataAt(i) == entry)
                    list.setSelection(i);
            return accepts;
        });
        return before;
    }
    static int entriesOffered(const PackagingSetup& setup) {
        int count = 0;
        // The comma stores the count and then returns false, so the dialog is cancelled and the
        // setup stays unchanged.
        XoPackaging::editSetup(setup, [&](CComboBox& list) { return count = list.count(), false; });
        return count;
    }
};

// Fails at every step, which must not override the export's result.
struct Watcher : ZelBundlorDatabaseNotificationHandler {
    HRESULT convertDrawing(IUnknown*, const wchar_t*, const wchar_t*, int32_t&) override {
        // The type is set only while a package is being made, so it has to be noted during the
        // call.
        explodeType = activeExplodeType();
        displaySavingToPreviousVersionMsg(27);
        return E_FAIL;
    }
    uint32_t explodeType = 0;
};

TEST_F(Packaging, DialogsGetTheOptionOnceTheManagedModuleIsLoaded) {
    const PackagingSetup setup = XoPackaging::addSetup(L"Client");
    EXPECT_EQ(entriesOffered(setup), 6);
    loadManagedModule();
    // A second registration must not add the entries again: 6 more make 12, not 18.
    registerBundlorHandlers();
    EXPECT_EQ(entriesOffered(setup), 12);
    EXPECT_TRUE(XoPackaging::selectSetup(setup));

    EXPECT_EQ(pick(setup, kExploded2007), XoPackagingFormat::k2018);

    XoVariant explodes;
    uint32_t format = 0;
    setup->getProperty(L"ZEL_EXPLODE_DWG", explodes);
    setup->fileFormat(format);
    EXPECT_EQ(explodes.toInt(), 1);
    EXPECT_EQ(format, 4u);
    EXPECT_FALSE(XoPackaging::selectSetup(setup));

    // The copy opens with the option of its original. Cancelling drops a setup that was never
    // accepted, whereas "Kept" below survives a later cancel.
    EXPECT_EQ(pick(XoPackaging::copySetup(setup, L"Dropped"), 0, false), kExploded2007);
    EXPECT_FALSE(XoPackaging::findSetup(L"Dropped"));
    const PackagingSetup kept = XoPackaging::copySetup(setup, L"Kept");
    pick(kept, XoPackagingFormat::k2010);
    EXPECT_EQ(pick(kept, 0, false), XoPackagingFormat::k2010);
    EXPECT_TRUE(XoPackaging::findSetup(L"Kept"));

    unregisterBundlorHandlers();
    EXPECT_EQ(entriesOffered(setup), 6);
}

TEST_F(Packaging, ExplodesTheCopyOnlyWithTheOptionAndAFileToRead) {
    loadManagedModule();
    addDoor();
    const PackagingSetup setup = XoPackaging::addSetup(L"Client");
    const std::wstring target = pathOf(L"packaged.dwg");
    // It starts as true, so the false expected below can come only from the call.
    bool isChanged = true;
    EXPECT_EQ(XoPackaging::package(*database(), setup, target.c_str(), isChanged), ErrorStatus::Ok);
    EXPECT_FALSE(isChanged);
    pick(setup, kExploded2007);
    // The drawing has not been saved yet, and the option needs a file to read. The failure must
    // leave neither a target file nor an active explode type.
    EXPECT_EQ(XoPackaging::package(*database(), setup, target.c_str(), isChanged), ErrorStatus::NotDone);
    EXPECT_FALSE(XoFile::exists(target));
    EXPECT_EQ(activeExplodeType(), 0u);

    saveAs(L"house.dwg");
    Watcher watcher;
    ZelBundlorManager& manager = *zelCoreServices()->bundlorManager();
    EXPECT_EQ(manager.addDatabaseNotificationHandler(nullptr), E_FAIL);
    manager.addDatabaseNotificationHandler(&watcher);
    EXPECT_EQ(XoPackaging::package(*database(), setup, target.c_str(), isChanged), ErrorStatus::Ok);
    // The manager holds a pointer to a local object, so the watcher is removed before it goes out
    // of scope.
    EXPECT_EQ(manager.removeDatabaseNotificationHandler(&watcher), S_OK);
    EXPECT_EQ(manager.removeDatabaseNotificationHandler(&watcher), E_FAIL);

    EXPECT_TRUE(isChanged);
    EXPECT_EQ(watcher.explodeType, 3u);
    EXPECT_EQ(activeExplodeType(), 0u);
    EXPECT_EQ(summaryOf(target).version, 27);
    EXPECT_EQ(foreignClassesIn(target), "");
    EXPECT_EQ(differences(pictureOf(*database()), pictureOf(*reopened(target))), "");
    // Only the packaged copy is exploded; the open drawing still has its door.
    EXPECT_EQ(contentsOf(database()->modelSpaceId()), "DOOR");

    // The warning about older formats comes only outside a package.
    EXPECT_TRUE(XoUiScript::instance().transcript().empty());
    displaySavingToPreviousVersionMsg(27);
    EXPECT_FALSE(XoUiScript::instance().transcript().empty());
}

}  // namespace

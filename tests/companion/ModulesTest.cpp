// Tests the host with all modules of the product loaded.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/Entry.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "base/session/RegDefs.h"
#include "companion/CompanionApp.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"
#include "host/ed/CommandStack.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/HostDialogs.h"

using Volo::ErrorStatus;

namespace {

// Lists the entries of the root dictionary that belong to the product: names that start with ZEL_,
// and the name XoZel, both without regard to case. A drawing with no such entry gives an empty
// text, which the test relies on.
std::string productEntries(const XoDbDatabase& db) {
    std::string names;
    const XoDbOpened<XoDbDictionary> root(db.rootDictionaryId());
    const std::unique_ptr<XoDbDictionaryIterator> entries(root->newIterator());
    for (; !entries->done(); entries->next())
        if (xoUpper(entries->name()).starts_with(L"ZEL_") || xoEqualNoCase(entries->name(), L"XoZel"))
            names += xoToUtf8(entries->name()) + " ";
    return names;
}

using Modules = HostTest;

// Draws, undoes, saves, opens again and draws once more, so that an entry added by any of these
// steps would be found at the end.
TEST_F(Modules, AddNothingToDrawingWithoutProductObjects) {
    run(L"LINE 0,0 10,0\n\nCIRCLE 5,5 2\nU\n");
    const std::wstring file = session().home() + L"/plain.dwg";
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), file.c_str()), ErrorStatus::Ok);
    // After this, document() and database() stand for the reopened drawing, so pointers to the old
    // one must not be kept across it.
    session().closeDocument(document());
    ASSERT_NE(session().openDocument(file.c_str()), nullptr);
    run(L"LINE 0,0 0,10\n\n");
    EXPECT_EQ(productEntries(*database()), "");
}

// The second U takes back REMEMBER itself, yet the 7 has to be there after saving and loading.
// Settings are thus kept in the drawing but stand outside undo.
TEST_F(Modules, KeepDrawingSettingsThroughUndoAndSave) {
    const ZelAppVrk* app = zelBaseFindApp(L"ZelCore80");
    // A command is needed because the setting has to be written within a step that U can take
    // back.
    session().defineCommand(L"REMEMBER", 0,
                            [&] { ZelRegDefsUi(database(), app, L"ZelPolygonAdd").setInt(L"Count", 7); });
    run(L"REMEMBER\nLINE 0,0 10,0\n\nU\nU\n");
    const std::wstring file = session().home() + L"/settings.dwg";
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), file.c_str()), ErrorStatus::Ok);
    session().closeDocument(document());
    ASSERT_NE(session().openDocument(file.c_str()), nullptr);
    // The default is 0, so 7 can come from nowhere but the file.
    EXPECT_EQ(ZelRegDefsUi(database(), app, L"ZelPolygonAdd").getInt(L"Count", 0), 7);
}

// Moves and explodes a box with the host's own commands and takes each back.
TEST_F(Modules, HostCommandsWorkOnProductEntities) {
    auto* box = new ZelDbMassElem;
    box->setSize(4, 2, 3);
    box->initFromDatabase(database());
    // The drawing owns the box from here on. The rest of the test works with its id and opens it
    // afresh each time.
    ASSERT_EQ(Zel::appendToCurrentSpace(box), ErrorStatus::Ok);
    const XoDbObjectId id = Zel::objectsOfClass(database(), ZelDbMassElem::desc()).front();
    const auto placeOfBox = [&] { return XoDbOpened<ZelDbEntity>(id)->location(); };
    run(L"MOVE ALL\n\n0,0 10,0\n");
    EXPECT_TRUE(placeOfBox().isEqualTo({10, 0, 0}));
    run(L"U\n");
    EXPECT_TRUE(placeOfBox().isEqualTo({0, 0, 0}));
    run(L"EXPLODE ALL\n\n");
    // EXPLODE erases the box and leaves its parts in its place; the U that follows must bring back
    // the same id and not a copy.
    EXPECT_TRUE(id.isErased());
    EXPECT_FALSE(Zel::objectsOfClass(database(), XoDbEntity::desc()).isEmpty());
    run(L"U\n");
    EXPECT_FALSE(id.isErased());
    // The output hasn't been read before, so this covers all commands above.
    EXPECT_EQ(output().find(L"failed"), std::wstring::npos);

    // A library can't be unloaded while objects of its classes exist.
    EXPECT_EQ(session().unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // The modules go in this order, the companion first and the base last. The box belongs to a
    // class of the base, so that last step is refused, and the box can still be opened afterwards.
    EXPECT_EQ(session().unload(L"ZelCore.qpo"), ErrorStatus::Ok);
    EXPECT_EQ(session().unload(L"ZelBase.vrk"), ErrorStatus::InvalidInput);
    EXPECT_TRUE(placeOfBox().isEqualTo({0, 0, 0}));
}

TEST_F(Modules, CompanionRegistersHeldCommandGroups) {
    // Asking again after the modules were loaded must also succeed, with nothing held back.
    EXPECT_EQ(ZelCoreServices::registerHeldCommandGroups(), ErrorStatus::Ok);
    ASSERT_NE(zelBaseFindApp(L"ZelCompanion80"), nullptr);
    // An exact count, so it has to be changed together with the applications that the tests load.
    EXPECT_EQ(Zel::loadedApplications().length(), 5);
}

// Neither removing nor adding the dialog changes the commands here by itself: the test calls the
// matching step of the application after each, and then looks the command up again.
TEST_F(Modules, SketchCommandIsRegisteredWhileItsDialogExists) {
    constexpr const wchar_t* kDialog = L"ZelUiDlgNapkinSketch";
    XoApHostDialogService& dialogs = XoApHostDialogService::instance();
    const auto isKnown = [] { return xoedCommandStack()->lookupGlobal(L"ZelNapkin") != nullptr; };
    EXPECT_TRUE(isKnown());
    dialogs.remove(kDialog);
    zelCoreApp()->unregisterUnavailableCommands();
    EXPECT_FALSE(isKnown());
    // The function is there to make the dialog known; this test never opens it.
    dialogs.add(kDialog, [](XoApHostDialogParams*) { return ErrorStatus::Ok; });
    zelCoreApp()->registerPendingCommands();
    EXPECT_TRUE(isKnown());
}

TEST_F(Modules, NameDialogsUseAnswersOfScripts) {
    const ZelRmCStringArray taken{L"Wall"};
    ZelUiDlgSymbolNameParams record;
    // The record keeps the address of the list, so the list has to outlive it.
    record.takenNames = &taken;
    const struct {
        const wchar_t* name;
        ErrorStatus status;
    } cases[] = {{L"WALL", ErrorStatus::InvalidInput},
                 {L"", ErrorStatus::RefusedByUser},
                 {L"Wall|1", ErrorStatus::InvalidInput},
                 {L"Door", ErrorStatus::Ok}};
    // All cases share one record. The good name comes last, so newName shows that it was taken
    // after the refusals.
    for (const auto& c : cases) {
        XoUiAnswer answer;
        answer.fields[L"name"] = c.name;
        XoUiScript::instance().expect(L"ZelUiDlgSymbolName", L"", answer);
        EXPECT_EQ(XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&record), c.status) << xoToUtf8(c.name);
    }
    EXPECT_EQ(record.newName, L"Door");
    // The whole output is compared, so the empty name, which counts as cancelling, and the good
    // one must print nothing. "WALL" is refused because of "Wall", so case doesn't matter.
    EXPECT_EQ(output(), L"\nThe name \"WALL\" is in use.\n\"Wall|1\" is not a valid name, because it contains \"|\".");
}

}  // namespace

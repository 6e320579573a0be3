// Drawings of other product versions, the properties written by saving, and external references.
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/ReferenceContexts.h"
#include "base/app/SystemTools.h"
#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/entity/MassElem.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Counting.h"
#include "host/db/EventSink.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "system/ui/TaskDialog.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

// Takes drawings through opening, saving, inserting and referencing, and checks what is shown to
// the user, written to the file and remembered in the session. Test files carry a chosen version
// in their setup, where 7 is older than this product, 8 is equal and 9 is newer. Dialogs are not
// answered by a user but recorded in a transcript, and the tests compare its size or its new
// entries. The tests of references also check that the state of a finished command does not
// linger.
class Drawings : public HostTest {
protected:
    // The product code does not belong to a test object, so it is set to 3 here to keep later
    // tests from running with the 7 that one test sets.
    ~Drawings() override { ZelSystemTools::setProductCode(3); }

    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }
    // Saves a drawing with this product version in its setup, and returns its path.
    std::wstring saveVersion(int16_t code) {
        XoDbDatabase drawing({.withoutDocument = true});
        const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(&drawing, true), XoDb::OpenMode::ForWrite);
        ZelDwgSetupValues values = setup->values();
        values.versionCode = code;
        setup->setValues(values);
        // The version is part of the name, so files of different versions can exist side by side.
        const std::wstring path = file((L"version" + std::to_wstring(code) + L".dwg").c_str());
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
        return path;
    }
    // Opens the drawing and returns the dialogs that appeared.
    std::vector<std::wstring> dialogsOfOpening(const std::wstring& path) {
        // The transcript grows with each dialog. Only the entries after this count belong to the
        // opening below, and they are returned as a copy.
        const size_t before = XoUiScript::instance().transcript().size();
        EXPECT_NE(session().openDocument(path.c_str()), nullptr);
        const auto& all = XoUiScript::instance().transcript();
        return {all.begin() + static_cast<ptrdiff_t>(before), all.end()};
    }
};

}  // namespace

TEST_F(Drawings, OpeningReportsOtherProductVersions) {
    const struct {
        int16_t version;
        const wchar_t *dialog, *printed;
    } cases[] = {
        {7, L"ZelUiBase.PreviousVersionOpen",
         L"This drawing was last saved by a previous version of the product.\n\n"
         L"Once you save it here, that version can no longer read its objects.\n"
         L"To go on working with both, export the drawing for the previous version.\n"},
        {8, nullptr, L""},
        {9, L"ZelUiBase.NewerVersionOpen",
         L"This drawing was last saved by a newer version of the product.\n\n"
         L"Objects that this version does not know cannot be changed here.\n"},
    };
    for (const auto& c : cases) {
        const std::wstring path = saveVersion(c.version);
        const std::vector<std::wstring> dialogs = dialogsOfOpening(path);
        // The count is asserted first, because the next line reads the first entry.
        ASSERT_EQ(dialogs.size(), c.dialog ? 1u : 0u) << c.version;
        EXPECT_TRUE(!c.dialog || dialogs[0].find(c.dialog) != std::wstring::npos) << joined(dialogs);
        session().closeDocument(document());

        // Drops earlier output, so that the comparison below sees only the text of this opening.
        output();
        // While a script runs nobody can answer a dialog, so the same notice is printed as text.
        // Version 8 gives neither.
        xoedCommandRunner().setScriptRuns(true);
        EXPECT_TRUE(dialogsOfOpening(path).empty());
        EXPECT_EQ(output(), c.printed);
        xoedCommandRunner().setScriptRuns(false);
        session().closeDocument(document());
    }
}

TEST_F(Drawings, RecoveredDrawingHasNormalStateAfterwards) {
    XoApDocument* recovered = nullptr;
    const std::wstring path = saveVersion(8);
    ASSERT_EQ(xoapDocManager()->openDocument(path.c_str(), {.recover = true}, &recovered), ErrorStatus::Ok);
    const ZelDatabaseDataZelBase& data = *zelBaseDatabaseData(zelBaseSession(), recovered->database());
    // Recovery counts as opening a file. Once it is done, neither the flag nor the query may still
    // report it.
    EXPECT_TRUE(data.fileOpened);
    EXPECT_FALSE(data.recovering);
    EXPECT_FALSE(zelBaseIsRecovering(&data));
    EXPECT_TRUE(ZelDatabaseDataZelCore::of(recovered->database())->initialOpenComplete);
}

TEST_F(Drawings, SavingRecordsEachEditionOnce) {
    const std::wstring path = file(L"stamped.dwg");
    const auto saveWith = [&](int productCode) {
        ZelSystemTools::setProductCode(productCode);
        EXPECT_EQ(xoapDocManager()->saveDocument(document()), ErrorStatus::Ok);
    };
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    // The first save sets the owner, and later saves by other editions must not change it.
    const XoGuid owner = database()->fileProperties().ownerApplication;
    EXPECT_FALSE(owner.isNull());
    // The second save with code 7 must not add another entry: one contributing application is
    // expected, not two.
    saveWith(7);
    saveWith(7);
    // The drawing is opened again, so the properties are checked as they were read from the file.
    session().closeDocument(document());
    session().openDocument(path.c_str());

    const XoDbFileProperties& properties = database()->fileProperties();
    EXPECT_EQ(properties.ownerApplication, owner);
    ASSERT_EQ(properties.contributingApplications.size(), 1u);
    for (const XoGuid& application : {owner, properties.contributingApplications[0]}) {
        ASSERT_TRUE(properties.propertySets.contains(application));
        EXPECT_TRUE(properties.propertySets.at(application).at(258).ends_with(L" 2026"));
    }
}

TEST_F(Drawings, ReferencesKeepTheirDisplayConfiguration) {
    // The current configuration is copied under a new name and the copy is made current, so "High
    // Detail" in the host drawing can only come from the file.
    const auto makeSource = [&](const wchar_t* name) {
        XoDbDatabase source({.withoutDocument = true});
        ZelDisplayManager display(&source);
        XoDbObjectId detailed;
        display.configurations().copy(display.currentConfiguration(), L"High Detail", detailed);
        display.setConfiguration({}, detailed);
        source.saveAs(file(name).c_str());
    };
    makeSource(L"first.dwg");
    makeSource(L"second.dwg");
    const auto attach = [&](const wchar_t* command, const wchar_t* name) {
        run(command + file(name) + L"\n\n");
        // A new reference is added at the end of model space, so the last id is the one just
        // attached.
        return XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds().back();
    };
    const auto shown = [](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        return ZelDisplayManager::xrefConfiguration(*reference);
    };
    EXPECT_EQ(shown(attach(L"XREF A ", L"first.dwg")), L"") << "only set at the end of XATTACH";
    // Takes the first reference back, so that the same file can be attached anew.
    run(L"U\n");
    const XoDbObjectId earlier = attach(L"XREF A ", L"first.dwg");
    EXPECT_EQ(shown(attach(L"XATTACH ", L"second.dwg")), L"High Detail");
    // The end of XATTACH must set the configuration of its own reference only, not of one attached
    // before by XREF.
    EXPECT_EQ(shown(earlier), L"");
    // Names are held here until the command ends, and none may be left for the next one.
    EXPECT_TRUE(ZelDatabaseDataZelCore::of(database())->pendingXrefDisplayConfigurations.empty());

    XoDbObjectId own;
    ZelDisplayManager& display = *zelBaseDisplayManager(zelBaseSession(), database());
    // The second configuration in the host drawing changes the outcome: attaching the same kind of
    // file no longer sets a name.
    display.configurations().copy(display.currentConfiguration(), L"Own", own);
    EXPECT_EQ(shown(attach(L"XATTACH ", L"first.dwg")), L"") << "the drawing defines its own configurations";
}

TEST_F(Drawings, StepsOfReferenceCommandsAreRecorded) {
    XoDbDatabase source({.withoutDocument = true});
    source.saveAs(file(L"source.dwg").c_str());
    XoDbObjectId reference;
    xoedXrefAttach(file(L"source.dwg").c_str(), L"Source", reference);
    const ZelDatabaseDataZelBase& data = *zelBaseDatabaseData(zelBaseSession(), database());
    const ZelReferenceContextManager& contexts = *zelBaseReferenceContextManager(zelBaseSession());
    ZelReferenceSink& sink = *zelBaseReferenceSink(zelBaseSession());

    // Attaching has already written to the log, so it is emptied to show only the steps of the
    // reload.
    sink.clearLog();
    EXPECT_EQ(xoedXrefReload({L"Source"}), ErrorStatus::Ok);
    EXPECT_EQ(data.xrefItems.length(), 1);
    EXPECT_EQ(data.xrefOperation, ZelXrefOperation::None);
    // The operation goes back to None, but the phase keeps the last step that was reported.
    EXPECT_EQ(data.xrefPhase, static_cast<int>(XoDbXrefActivity::Ends));
    EXPECT_EQ(contexts.currentContext(), nullptr);
    EXPECT_NE(joined(sink.log()).find("resolved"), std::string::npos) << joined(sink.log());

    // The steps are sent by hand from here on, because a reload that succeeds does not pass
    // through Aborted.
    xoedEditor()->xrefSubcommand(XoDbXrefOperation::Reload, database(), XoDbXrefActivity::Starts, {}, nullptr);
    EXPECT_EQ(contexts.currentContext()->contextKind(), ZelDbRefXrefContext::kKind);
    xoedEditor()->xrefSubcommand(XoDbXrefOperation::Reload, database(), XoDbXrefActivity::Aborted, {}, nullptr);
    xoedEditor()->xrefSubcommand(XoDbXrefOperation::Reload, database(), XoDbXrefActivity::Ends, {}, nullptr);
    // The end that follows an abort must not hide it, so the phase stays Aborted. The context is
    // removed all the same.
    EXPECT_EQ(data.xrefPhase, static_cast<int>(XoDbXrefActivity::Aborted));
    EXPECT_EQ(contexts.currentContext(), nullptr);
}

// Other modules get the drawings of new references with each later step, so none of them may be gone.
TEST_F(Drawings, DestroyedReferencesAreForgotten) {
    struct Watch : XoEditorReactor {
        void databaseToBeDestroyed(XoDbDatabase* db) override { destroyed = db; }
        void xrefReloadSubcommand(XoDbDatabase*, int, XoDbObjectId) override {
            // The address is used only to ask whether the destroyed drawing is still listed. A hit
            // in one step is kept through the later ones.
            isKept |= destroyed && zelCoreServices()->editorReactor()->isAttaching(destroyed);
        }
        XoDbDatabase* destroyed = nullptr;
        bool isKept = false;
    } watch;
    XoDbDatabase({.withoutDocument = true}).saveAs(file(L"source.dwg").c_str());
    XoDbObjectId reference;
    xoedXrefAttach(file(L"source.dwg").c_str(), L"Source", reference);
    // The reactor is added after attaching, so it sees only the reload.
    xoedEditor()->addReactor(&watch);
    EXPECT_EQ(xoedXrefReload({L"Source"}), ErrorStatus::Ok);
    // Without a destroyed drawing the next check would pass without proving anything.
    EXPECT_NE(watch.destroyed, nullptr);
    EXPECT_FALSE(watch.isKept);
}

TEST_F(Drawings, InsertingADrawingOfAnotherVersionWarns) {
    const auto warnings = [] { return XoUiScript::instance().transcript().size(); };
    for (const int16_t version : {int16_t{8}, int16_t{7}}) {
        // The database starts without default contents, because the file read next supplies them.
        XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(source.readDwgFile(saveVersion(version).c_str()), ErrorStatus::Ok);
        const size_t before = warnings();
        ASSERT_EQ(database()->insert(XoGeMatrix3d(), &source, true), ErrorStatus::Ok);
        // Only the difference counts, as the transcript also holds earlier dialogs: version 8 adds
        // none and version 7 adds one.
        EXPECT_EQ(warnings() - before, version == 7 ? 1u : 0u);
    }
}

TEST_F(Drawings, VersionNoticeEndsAfterSavingOrWhenHidden) {
    const std::wstring older = saveVersion(7), newer = saveVersion(9);
    EXPECT_EQ(dialogsOfOpening(older).size(), 1u);
    // Saving writes the current version into the file, so the next opening finds nothing to
    // report.
    run(L"QSAVE\nCLOSE\n");
    EXPECT_TRUE(dialogsOfOpening(older).empty());

    XoUiAnswer hide;
    hide.button = static_cast<int32_t>(WqButton::Close);
    hide.fields[L"checked"] = L"1";
    // The answer must be in place before the drawing is opened. It ticks the box of the notice and
    // closes it.
    XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"ZelUiBase.NewerVersionOpen", hide);
    EXPECT_EQ(dialogsOfOpening(newer).size(), 1u);
    session().closeDocument(document());
    // This file was not saved in between and is still newer, so the missing notice is due to the
    // ticked box.
    EXPECT_TRUE(dialogsOfOpening(newer).empty());
}

TEST_F(Drawings, OptionalModulesIgnoreProductObjects) {
    XoRxDynamicLinker& linker = *xorxDynamicLinker();
    // The names are declared in different cases, and the first is withdrawn below in lower case,
    // so case must not matter.
    linker.declareModule(L"XOCOUNTING.QPO");
    linker.declareModule(L"xoblockspot.qpo");
    EXPECT_EQ(xodbUncountableClasses(), XoDbClassNames{L"ZelDbEntity"});
    EXPECT_EQ(xodbBlockSpotUnsupportedClasses(), XoDbClassNames{L"ZelDbEntity"});
    EXPECT_EQ(xodbActiveSuspendMode(), nullptr);
    // With the modules present, the suspend mode is active only while this flag is set.
    zelBaseDatabaseData(zelBaseSession(), database())->liveSectionEdit = true;
    ASSERT_NE(xodbActiveSuspendMode(), nullptr);
    EXPECT_EQ(xodbActiveSuspendMode()->exitCommand, L"ZelExitEditInView");
    linker.withdrawModule(L"xocounting.qpo");
    linker.withdrawModule(L"xoblockspot.qpo");
    EXPECT_TRUE(xodbUncountableClasses().empty());
    EXPECT_TRUE(xodbBlockSpotUnsupportedClasses().empty());
    // The flag is still set here, so it is the withdrawal of the modules that ends the mode.
    EXPECT_EQ(xodbActiveSuspendMode(), nullptr);
}

#include <fstream>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/Path.h"
#include "tests/support/HostTest.h"

namespace {

using Volo::ErrorStatus;

class Documents : public HostTest {
protected:
    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }
};

TEST_F(Documents, SendNotificationsInOrder) {
    events();
    XoApDocument* const second = session().newDocument();
    EXPECT_EQ(joined(events()),
              "drawingOpenBegins\n"
              "databaseConstructed\n"
              "documentCreateStarted Drawing2.dwg\n"
              "documentCreated Drawing2.dwg\n"
              "initialOpenComplete\n"
              "drawingOpenEnded\n"
              "documentToBeDeactivated Drawing1.dwg\n"
              "documentToBeActivated Drawing2.dwg\n"
              "documentBecameCurrent Drawing2.dwg\n"
              "documentActivated Drawing2.dwg\n");
    EXPECT_EQ(session().closeDocument(second), ErrorStatus::Ok);
    EXPECT_EQ(joined(events()),
              "documentToBeDeactivated Drawing2.dwg\n"
              "documentToBeActivated Drawing1.dwg\n"
              "documentBecameCurrent Drawing1.dwg\n"
              "documentActivated Drawing1.dwg\n"
              "documentToBeDestroyed Drawing2.dwg\n"
              "databaseToBeDestroyed\n"
              "documentDestroyed Drawing2.dwg\n");
}

// Even if a module changes every new drawing.
TEST_F(Documents, AreNotModifiedWhenNew) {
    struct ChangesNewDrawings : XoApDocManagerReactor {
        void documentActivated(XoApDocument* document) override {
            document->database()->header().set(XoDbSetting::LinetypeScale, 2.0);
        }
    } reactor;
    xoapDocManager()->addReactor(&reactor);
    session().newDocument();
    EXPECT_FALSE(document()->isModified());
    run(L"LINE 0,0 1,1\n\n");
    EXPECT_TRUE(document()->isModified());
}

TEST_F(Documents, KeepTheirFilesLocked) {
    XoApDocManager& manager = *xoapDocManager();
    const std::wstring path = file(L"plan.dwg");
    EXPECT_EQ(manager.saveDocument(document()), ErrorStatus::EmptyPath);
    ASSERT_EQ(manager.saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
    EXPECT_FALSE(document()->isModified());
    EXPECT_TRUE(XoFile::exists(file(L"plan.dwl")));
    EXPECT_EQ(manager.saveDocument(document()), ErrorStatus::Ok);

    XoApDocument* again = nullptr;
    EXPECT_EQ(manager.openDocument(path.c_str(), {}, &again), ErrorStatus::FileHeld);
    EXPECT_EQ(manager.openDocument(path.c_str(), {.readOnly = true}, &again), ErrorStatus::Ok);
    EXPECT_EQ(manager.saveDocument(again), ErrorStatus::FileReadOnly);
    EXPECT_EQ(manager.closeDocument(again), ErrorStatus::Ok);
    EXPECT_EQ(manager.closeDocument(document()), ErrorStatus::Ok);
    EXPECT_FALSE(XoFile::exists(file(L"plan.dwl")));
    EXPECT_EQ(manager.openDocument(path.c_str()), ErrorStatus::Ok);
}

TEST_F(Documents, DoNotReplaceFilesOfTheirReferences) {
    const std::wstring part = file(L"part.dwg"), middle = file(L"middle.dwg");
    const auto saveAndClose = [&](const std::wstring& path) {
        EXPECT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::Ok);
        EXPECT_EQ(session().closeDocument(document()), ErrorStatus::Ok);
        session().newDocument();
    };
    XoDbObjectId reference;
    saveAndClose(part);
    ASSERT_EQ(xoedXrefAttach(part.c_str(), L"", reference), ErrorStatus::Ok);
    saveAndClose(middle);
    ASSERT_EQ(xoedXrefAttach(middle.c_str(), L"", reference), ErrorStatus::Ok);
    for (const std::wstring& path : {part, middle}) {
        EXPECT_EQ(xoapDocManager()->saveDocumentAs(document(), path.c_str()), ErrorStatus::FileHeld);
        output();
        run(L"WBLOCK " + path + L"\n");
        EXPECT_NE(output().find(L"Cannot save " + path + L": The file is in use"), std::wstring::npos);
    }
}

TEST_F(Documents, KeepTheNameByWhichTheyWereOpened) {
    XoApDocManager& manager = *xoapDocManager();
    ASSERT_EQ(manager.saveDocumentAs(document(), L"C:\\dir\\plan.dwg"), ErrorStatus::FileNotFound);  // no such folder
    XoFile::makeFolder(L"C:\\dir");
    ASSERT_EQ(manager.saveDocumentAs(document(), L"C:\\dir\\plan.dwg"), ErrorStatus::Ok);
    manager.closeDocument(document());
    XoApDocument* opened = nullptr;
    ASSERT_EQ(manager.openDocument(L"C:\\Dir\\PLAN.DWG", {}, &opened), ErrorStatus::Ok);
    EXPECT_EQ(opened->fileName(), std::wstring_view(L"C:\\Dir\\PLAN.DWG"));
    EXPECT_EQ(manager.saveDocument(opened), ErrorStatus::Ok);
    EXPECT_TRUE(XoFile::exists(session().home() + L"/drives/c/dir/plan.dwg"));
}

TEST_F(Documents, OpenAfterTheCommandHasEnded) {
    XoApDocument* const first = document();
    xoapDocManager()->saveDocumentAs(first, file(L"plan.dwg").c_str());
    XoApDocument* const second = session().newDocument();
    ASSERT_EQ(session().closeDocument(first), ErrorStatus::Ok);
    events();
    session().type(L"OPEN\n" + file(L"plan.dwg") + L"\n");
    run();
    const std::string notifications = joined(events());
    EXPECT_LT(notifications.find("commandEnded OPEN"), notifications.find("drawingOpenBegins"));
    EXPECT_LT(notifications.find("lockModeChanged Drawing2.dwg 4 2 2 OPEN"), notifications.find("drawingOpenBegins"));
    EXPECT_TRUE(second->isQuiescent());
    EXPECT_EQ(document()->fileName(), file(L"plan.dwg"));
}

TEST_F(Documents, LeaveNothingOpenIfTheyCannotBeRead) {
    std::ofstream(xoToUtf8(file(L"bad.dwg"))) << "no drawing";
    const size_t before = xodbLivingDatabases().size();
    EXPECT_NE(xoapDocManager()->openDocument(file(L"bad.dwg").c_str()), ErrorStatus::Ok);
    EXPECT_EQ(xoapDocManager()->openDocument(file(L"none.dwg").c_str()), ErrorStatus::FileNotFound);
    EXPECT_EQ(xodbLivingDatabases().size(), before);
    EXPECT_EQ(xoapDocManager()->documents().size(), 1u);
    EXPECT_TRUE(xoapDocManager()->isSettled());
}

// If document() were used to save a reference, it would be written over the drawing that shows it.
TEST_F(Documents, ReferenceHasDocumentButNotOwnDocument) {
    XoApDocManager& manager = *xoapDocManager();
    ASSERT_EQ(manager.saveDocumentAs(document(), file(L"part.dwg").c_str()), ErrorStatus::Ok);
    manager.closeDocument(document());
    XoApDocument* const host = session().newDocument();
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(file(L"part.dwg").c_str(), L"", reference), ErrorStatus::Ok);
    XoDbDatabase* const part = xodbLivingDatabases().back();
    ASSERT_NE(part, host->database());
    EXPECT_EQ(manager.document(part), host);
    EXPECT_EQ(manager.ownDocument(part), nullptr);
}

TEST_F(Documents, LocksCanBeNested) {
    XoApDocManager& manager = *xoapDocManager();
    manager.lockDocument(document(), XoApLock::Read);
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Read);
    manager.lockDocument(document(), XoApLock::Write);
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Write);
    EXPECT_TRUE(document()->isQuiescent());
    manager.unlockDocument(document());
    EXPECT_EQ(document()->ownLockMode(), XoApLock::Read);
    manager.unlockDocument(document());
    EXPECT_EQ(manager.unlockDocument(document()), ErrorStatus::InvalidInput);
}

}  // namespace

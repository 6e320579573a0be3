// Locking, finding and opening drawings other than the current one.
#include "util/documents/Documents.h"

#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandStack.h"
#include "system/process/Faults.h"
#include "tests/support/HostTest.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/OpenDocuments.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

ErrorStatus addLine(XoDbDatabase* database) {
    const XoDbOpened<XoDbBlockTableRecord> space(database->modelSpaceId(), XoDb::OpenMode::ForWrite);
    auto line = std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1, 0, 0));
    XoDbObjectId id;
    const ErrorStatus status = space ? space->append(line.get(), id) : space.status();
    if (status == ErrorStatus::Ok)
        line.release()->close();
    return status;
}

XoDbDatabase* working() {
    return xodbHostApplicationServices()->workingDatabase();
}

class Documents : public HostTest {
protected:
    std::wstring file(const wchar_t* name) { return session().home() + L"/" + name; }

    XoApDocument* m_users = document();
    XoApDocument* m_other = session().newDocument();
    XoApDocManager& m_manager = *xoapDocManager();

    void SetUp() override { m_manager.activateDocument(m_users); }
};

}  // namespace

TEST_F(Documents, QuestionsAboutTheDrawingHaveAnswersWithoutOne) {
    run(L"CLOSEALL\n");
    ASSERT_EQ(working(), nullptr);
    EXPECT_FALSE(isUnitCode30Or31());
    EXPECT_FALSE(currentFileIsNotDxf());
    EXPECT_FALSE(isExternalReferenceEditActive());
    EXPECT_EQ(getReferenceEditDatabase(), nullptr);
}

TEST_F(Documents, WriteLockRestoresDocumentAndWorkingDatabase) {
    XoDbDatabase side;
    session().defineCommand(L"TestWriteElsewhere", XoEdCommandFlag::Modal, [&] {
        const int lockOfCommand = m_users->ownLockMode();
        {
            ZelDocLockWrite access(m_other);
            ASSERT_EQ(access.lockAndSetCurrent(false), ErrorStatus::Ok);
            EXPECT_EQ(document(), m_other);
            EXPECT_EQ(m_manager.activeDocument(), m_users);
            EXPECT_EQ(addLine(m_other->database()), ErrorStatus::Ok);

            ASSERT_EQ(access.lockAndSetCurrent(&side, false), ErrorStatus::Ok);
            EXPECT_EQ(m_other->ownLockMode(), XoApLock::NotLocked);
            EXPECT_EQ(working(), &side);
            EXPECT_EQ(addLine(&side), ErrorStatus::Ok);
        }
        EXPECT_EQ(document(), m_users);
        EXPECT_EQ(working(), m_users->database());

        {  // in the opposite order
            ZelDocLockWrite access(&side);
            access.lockAndSetCurrent(true);
            ASSERT_EQ(access.lockAndSetCurrent(m_other, true), ErrorStatus::Ok);
        }
        EXPECT_EQ(document(), m_users);
        EXPECT_EQ(working(), m_users->database());
        {
            ZelDocLockWrite access(m_users);  // already locked by the command
            EXPECT_EQ(access.lockAndSetCurrent(true), ErrorStatus::Ok);
        }
        EXPECT_EQ(m_users->ownLockMode(), lockOfCommand);
        EXPECT_NE(lockOfCommand, XoApLock::NotLocked);
    });
    run(L"TestWriteElsewhere\n");
    EXPECT_EQ(side.dbInstanceCount(XoDbLine::desc()), 1);
}

TEST_F(Documents, WritingIntoAnotherDrawingIsOneUndoStepThere) {
    m_manager.activateDocument(m_other);
    run(L"CIRCLE 0,0 1\n");
    m_manager.activateDocument(m_users);
    session().defineCommand(L"TestWriteElsewhere", XoEdCommandFlag::Modal, [&] {
        ZelDocLockWrite access(m_other);
        ASSERT_EQ(access.lock(true), ErrorStatus::Ok);
        EXPECT_EQ(addLine(m_other->database()), ErrorStatus::Ok);
        EXPECT_EQ(addLine(m_other->database()), ErrorStatus::Ok);
    });
    run(L"TestWriteElsewhere\n");
    m_manager.activateDocument(m_other);
    const auto objects = [&] {
        int count = 0;
        for (XoRxClass* kind : {XoDbLine::desc(), XoDbCircle::desc()})
            m_other->database()->forEachObject(kind, [&](XoDbObjectId id) { count += !id.isErased(); });
        return count;
    };
    EXPECT_EQ(objects(), 3);
    run(L"U\n");
    EXPECT_EQ(objects(), 1);
    run(L"U\n");
    EXPECT_EQ(objects(), 0);
}

TEST_F(Documents, DrawingsCanBeClosedWhileTheyAreLocked) {
    const struct {
        const char* name;
        bool closesTarget;
    } cases[] = {{"the locked drawing", true}, {"the one that was current before", false}};
    for (const auto& c : cases) {
        XoApDocument* const target = session().newDocument();
        XoApDocument* const former = session().newDocument();
        ZelDocLockWrite access(target);
        ASSERT_EQ(access.lockAndSetCurrent(true), ErrorStatus::Ok);
        ASSERT_EQ(m_manager.closeDocument(c.closesTarget ? target : former), ErrorStatus::Ok);
        XoApDocument* const next = session().newDocument();  // perhaps at the same address
        EXPECT_EQ(m_manager.lockDocument(next), ErrorStatus::Ok);
        EXPECT_EQ(access.lock(true), c.closesTarget ? ErrorStatus::NullPointer : ErrorStatus::Ok) << c.name;
        EXPECT_EQ(access.unlockAndRestore(), ErrorStatus::Ok) << c.name;
        EXPECT_EQ(next->ownLockMode(), XoApLock::Write) << c.name;
        m_manager.unlockDocument(next);
        EXPECT_TRUE(m_manager.isOpen(document())) << c.name;
        EXPECT_EQ(working(), document()->database()) << c.name;
    }
    EXPECT_EQ(output(), L"");
}

TEST_F(Documents, RefusedLocksAreReportedAndRetried) {
    XoFaults::arm(XoFaultyCall::LockDocument, toNumber(ErrorStatus::LockVetoed));
    {
        ZelDocLockWrite access(m_other);
        EXPECT_EQ(access.lock(true), ErrorStatus::LockVetoed);
        EXPECT_NE(output().find(voloErrorStatusText(ErrorStatus::LockVetoed)), std::wstring::npos);

        EXPECT_EQ(access.lock(true), ErrorStatus::Ok);
        XoFaults::arm(XoFaultyCall::SetCurrentDocument, toNumber(ErrorStatus::NotDone));
        EXPECT_EQ(access.lockAndSetCurrent(true), ErrorStatus::NotDone);
        EXPECT_EQ(output(), L"");
        XoFaults::arm(XoFaultyCall::UnlockDocument, toNumber(ErrorStatus::NotDone));
        EXPECT_EQ(access.unlockAndRestore(), ErrorStatus::NotDone);
    }
    EXPECT_EQ(m_other->ownLockMode(), XoApLock::NotLocked);  // the destructor tried again
    EXPECT_EQ(document(), m_users);
}

TEST_F(Documents, AreFoundByTheirFiles) {
    const std::wstring path = file(L"Plan.dwg");
    ASSERT_EQ(m_manager.saveDocumentAs(m_other, path.c_str()), ErrorStatus::Ok);
    XoApDocument* readOnly = nullptr;
    ASSERT_EQ(m_manager.openDocument(path.c_str(), {.readOnly = true}, &readOnly), ErrorStatus::Ok);
    EXPECT_EQ(Zelu::findDocument(file(L"x/../PLAN.DWG")), m_other);
    EXPECT_EQ(Zelu::findDocumentOfDatabase(readOnly->database()), readOnly);

    XoDbDatabase* database = nullptr;
    EXPECT_EQ(Zelu::openDrawing(path, database, true, 0, true), m_other);
    EXPECT_EQ(database, m_other->database());
    m_manager.closeDocument(m_other);
    EXPECT_EQ(Zelu::findDocument(path), readOnly);
    m_manager.closeDocument(readOnly);

    EXPECT_FALSE(Zelu::openDrawing(path, database, true, 0, true));
    ASSERT_TRUE(database);
    ZelRmCString name;
    EXPECT_EQ(Zelu::getDrawingFileName(database, name), ErrorStatus::Ok);
    EXPECT_TRUE(Zelu::isSamePath(name, path));
    delete database;
    EXPECT_FALSE(Zelu::openDrawing(file(L"none.dwg"), database, false, 0, false));
    EXPECT_FALSE(database);
}

TEST_F(Documents, OlderDrawingsAreUpdatedOnRequest) {
    const std::wstring path = file(L"Old.dwg");
    {
        XoDbDatabase old;
        const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(&old, true), XoDb::OpenMode::ForWrite);
        ZelDwgSetupValues values = setup->values();
        values.versionCode = 7;
        setup->setValues(values);
        ASSERT_EQ(old.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    for (const bool update : {false, true}) {
        XoDbDatabase* database = nullptr;
        Zelu::openDrawing(path, database, update, 1, false);
        const std::unique_ptr<XoDbDatabase> drawing(database);
        ASSERT_TRUE(drawing);
        EXPECT_EQ(zelBaseSession()->databaseData(database)->KWPDwgVersion, 8);
        XoFile file;  // free only after everything has been read
        EXPECT_EQ(file.open(path, XoFileMode::Update) == XoFileStatus::Ok, update);
    }
}

TEST_F(Documents, SideDrawingStaysWorkingDatabaseAfterAccessToAnotherDocument) {
    XoDbDatabase side;
    ZelDocLockWrite outer(&side);
    ASSERT_EQ(outer.lockAndSetCurrent(true), ErrorStatus::Ok);
    {
        ZelDocLockWrite inner(m_other);
        ASSERT_EQ(inner.lockAndSetCurrent(true), ErrorStatus::Ok);
    }
    EXPECT_EQ(working(), &side);
    int tileMode = 0;
    ASSERT_EQ(Zelu::getSysVar(L"TILEMODE", tileMode, m_other->database()), ErrorStatus::Ok);
    EXPECT_EQ(working(), &side);
}

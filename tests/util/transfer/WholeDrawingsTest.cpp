/*
 * Tests operations on whole drawings: changing units, finding definitions by name, locking a
 * database for writing, and checking objects out and in. A unit change rescales the geometry and
 * switches the drawing's Measurement setting, and one undo must take back both. A write lock is an
 * object whose lifetime is the lock: destroying it also restores the working database.
 */
#include "util/transfer/WholeDrawings.h"

#include "base/data/Dictionaries.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "host/ed/CommandStack.h"
#include "tests/support/HostTest.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;

namespace {

using WholeDrawings = HostTest;

// Gives the length of the last line visited, which is enough for drawings with a single line, and
// 0 if there is none.
double lineLength(XoDbDatabase* db) {
    double length = 0;
    db->forEachObject(XoDbLine::desc(), [&](XoDbObjectId id) { XoDbOpened<XoDbLine>(id)->length(length); });
    return length;
}

}  // namespace

TEST_F(WholeDrawings, ChangeUnitsInOneUndoStep) {
    session().newDocument(true);
    XoDbDatabase* const db = database();
    run(L"LINE 0,0 254,0\n\n");
    const auto scale = [&] { return Zel::setupValues(db).scaleValue; };
    Zel::setupId(db, true);
    ASSERT_EQ(scale(), 100);
    // The change runs inside a command so that a single U can undo it as a whole.
    session().defineCommand(L"ToInches", XoEdCommandFlag::Modal, [&] {
        EXPECT_EQ(Zelu::changeDrawingUnits(25, 31, 1, 1, 100, 100, false, db), ErrorStatus::Ok);
    });
    run(L"ToInches\n");
    // 254 / 25.4 = 10. The drawing scale is divided by the same factor, from 100 to about 3.937.
    EXPECT_NEAR(lineLength(db), 10, 1e-9);
    EXPECT_NEAR(scale(), 100 / 25.4, 1e-9);
    EXPECT_EQ(db->header().integer(XoDbSetting::Measurement), 0);
    EXPECT_FALSE(zelBaseSession()->databaseData(db)->underConversion || zelBaseSession()->conversionMode);

    run(L"U\n");
    EXPECT_NEAR(lineLength(db), 254, 1e-9);
    EXPECT_EQ(scale(), 100);
    EXPECT_EQ(db->header().integer(XoDbSetting::Measurement), 1);

    run(L"ToInches\n");
    // Reading the output empties it, so the next check sees only what the change itself prints.
    // Changing to the same unit does nothing and says nothing.
    output();
    EXPECT_EQ(Zelu::changeDrawingUnits(31, 31, true, db), ErrorStatus::Ok);
    EXPECT_EQ(output(), L"");
    EXPECT_EQ(Zelu::changeDrawingUnits(31, 23, true, db), ErrorStatus::Ok);
    EXPECT_EQ(db->header().integer(XoDbSetting::Measurement), 1);
    EXPECT_NEAR(lineLength(db), 2.54, 1e-9);
    EXPECT_NEAR(scale(), 100 / 25.4, 1e-9);  // the short overload doesn't convert it
    EXPECT_EQ(Zelu::changeDrawingUnits(31, 23, true, nullptr), ErrorStatus::InvalidInput);
}

TEST_F(WholeDrawings, DefinitionsAreFoundByDisplayName) {
    ZelDict setups(L"ZEL_TEST", ZelDbDwgSetup::desc(), database());
    const auto add = [&](const wchar_t* key, const wchar_t* displayName) {
        auto* record = new ZelDbDwgSetup;
        record->setDisplayName(displayName);
        XoDbObjectId id;
        EXPECT_EQ(setups.add(key, record, &id), ErrorStatus::Ok);
        record->close();
        return id;
    };
    // The second record has no display name, so its key "oak" counts instead. The key of the first
    // is hidden by its display name, and a search for "A" finds nothing.
    const XoDbObjectId first = add(L"A", L"Oak"), second = add(L"oak", L""), other = add(L"C", L"Elm");
    // The array starts with an unrelated id to show that a search replaces the contents instead of
    // adding to them.
    XoDbObjectIdArray ids{other};
    EXPECT_EQ(Zelu::findObjectsByName(setups, L"OAK", ids), ErrorStatus::Ok);
    EXPECT_EQ(ids, (XoDbObjectIdArray{first, second}));
    EXPECT_EQ(Zelu::findObjectsByName(setups, L"A", ids), ErrorStatus::InvalidInput);
    EXPECT_EQ(Zelu::findObjectsByName(setups, L"", ids), ErrorStatus::InvalidInput);
    EXPECT_TRUE(ids.isEmpty());
}

TEST_F(WholeDrawings, LockEndsWhenItIsDestroyed) {
    XoApDocument* const user = document();
    XoApDocument* const other = session().newDocument();
    xoapDocManager()->activateDocument(user);
    XoDbDatabase side;
    const struct {
        XoDbDatabase* database;
        bool makeCurrent, evenWithoutDocument;
        // The database expected to be the working one while the lock exists. One without a
        // document, such as `side`, becomes current only if both flags are set.
        XoDbDatabase* working;
    } cases[] = {
        {other->database(), false, false, user->database()},
        {other->database(), true, false, other->database()},
        {&side, true, false, user->database()},
        {&side, true, true, &side},
    };
    for (const auto& c : cases) {
        std::unique_ptr<ZelDocLockWrite> lock;
        ASSERT_EQ(Zelu::lockDatabaseForWrite(c.database, lock, c.makeCurrent, c.evenWithoutDocument), ErrorStatus::Ok);
        EXPECT_EQ(xodbWorkingDatabase(), c.working);
        // Ends the lock early, so that the next case starts from the user's database again.
        lock.reset();
        EXPECT_EQ(xodbWorkingDatabase(), user->database());
    }
    EXPECT_EQ(other->ownLockMode(), XoApLock::NotLocked);
}

TEST_F(WholeDrawings, ObjectsAreCheckedOutAndIn) {
    run(L"LINE 0,0 10,0\n\n");
    XoDbObjectIdArray ids;
    database()->forEachObject(XoDbLine::desc(), [&](XoDbObjectId id) { ids.append(id); });
    XoDbObjectId transaction;
    EXPECT_EQ(Zelu::checkOutObjects({}, transaction), ErrorStatus::InvalidInput);
    EXPECT_EQ(Zelu::checkOutObjects(ids, transaction), ErrorStatus::Ok);
    // This id is the only link between check-out and check-in, so it must not be null after a
    // success.
    EXPECT_FALSE(transaction.isNull());
    EXPECT_EQ(Zelu::checkInObjects(transaction), ErrorStatus::Ok);
    EXPECT_EQ(Zelu::checkInObjects({}), ErrorStatus::InvalidInput);
    XoArray<XoApDocument*> documents;
    Zelu::getOpenDocuments(documents);
    EXPECT_EQ(documents, XoArray<XoApDocument*>{document()});
}

TEST_F(WholeDrawings, UnitChangeFinishesAndReportsAnObjectThatFailed) {
    XoDbDatabase* const db = session().newDocument(true)->database();
    run(L"CIRCLE 0,0 5\nLINE 0,0 254,0\n\n");
    // The circle was drawn first and is therefore entity 0. It stays open until the end of the
    // test, so the unit change can't write to it, while the line and the setting are still
    // converted.
    const XoDbOpened<XoDbEntity> circle(XoDbOpened<XoDbBlockTableRecord>(db->modelSpaceId())->entityIds()[0]);
    EXPECT_NE(Zelu::changeDrawingUnits(25, 31, false, db), ErrorStatus::Ok);
    EXPECT_NEAR(lineLength(db), 10, 1e-9);
    EXPECT_EQ(db->header().integer(XoDbSetting::Measurement), 0);
}

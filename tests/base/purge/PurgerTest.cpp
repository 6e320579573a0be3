/*
 * Checks that the purger erases the product's own objects and spares the host's, and that it
 * declines to run when it cannot. The constructor fills the drawing, creates its setup and
 * collects the ids, which the tests then hand to check and purge.
 */
#include "base/purge/Purger.h"

#include "base/data/Dictionaries.h"
#include "base/entity/MassElem.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

class Purger : public BaseTest {
protected:
    Purger() {
        XoDbObjectId layer, id;
        const XoDbOpened<XoDbSymbolTable> layers(m_database->tableId(XoDbTable::Layers), OpenMode::ForWrite);
        auto* locked = new XoDbLayerTableRecord;
        locked->setName(L"Locked");
        locked->setLocked(true);
        layers->add(locked, layer);
        locked->close();
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), OpenMode::ForWrite);
        // Both entities go on the locked layer, so the purge must get past the lock, and the line
        // must survive because of its class and not its layer.
        for (XoDbEntity* entity : std::initializer_list<XoDbEntity*>{new ZelDbMassElem, new XoDbLine}) {
            entity->setLayerId(layer);
            EXPECT_EQ(space->append(entity, id), ErrorStatus::Ok);
            entity->close();
        }
        Zel::setupId(m_database, true);
        m_purger = zelBasePurgerManager()->purgers()[0];
        // The ids are collected last, when the setup and the entities exist.
        m_purger->collect(m_database, m_ids);
    }
    int count(const XoRxClass* objectClass) {
        int count = 0;
        m_database->forEachObject(objectClass, [&](XoDbObjectId) { ++count; });
        return count;
    }

    ZelPurger* m_purger;
    XoDbObjectIdArray m_ids;
};

}  // namespace

TEST_F(Purger, ErasesOnlyObjectsOfTheProduct) {
    ASSERT_EQ(m_purger->check(m_database, m_ids, false), ErrorStatus::Ok);
    XoDbTransactionManager* const transactions = m_database->transactionManager();
    // The aborted pass comes first and brings everything back, so the second can purge the same
    // ids for good.
    for (const bool keeps : {false, true}) {
        transactions->start();
        EXPECT_EQ(m_purger->purge(m_database, m_ids, false), ErrorStatus::Ok);
        keeps ? transactions->end() : transactions->abort();
        EXPECT_EQ(count(ZelDbMassElem::desc()), keeps ? 0 : 1);
        EXPECT_EQ(count(ZelDbDwgSetup::desc()), keeps ? 0 : 1);
        EXPECT_EQ(Zel::namedDictionaryId(L"ZEL_DWG_SETUP", m_database).isNull(), keeps);
        EXPECT_EQ(count(XoDbLine::desc()), 1);
    }
}

TEST_F(Purger, RefusesDuringALongTransaction) {
    const XoDbOpened<XoDbDictionary> root(m_database->rootDictionaryId(), OpenMode::ForWrite);
    auto* edit = new XoDbLongTransaction;
    XoDbObjectId id;
    root->add(L"EDIT", edit, id);
    edit->close();
    // The long transaction stored in the root dictionary gives NotDone; a null database is refused
    // with an error of its own.
    EXPECT_EQ(m_purger->check(m_database, m_ids, false), ErrorStatus::NotDone);
    EXPECT_EQ(m_purger->check(nullptr, m_ids, false), ErrorStatus::InvalidInput);
}

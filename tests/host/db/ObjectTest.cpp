/*
 * Tests the rules for single database objects: who may open them, what may be erased, moved or
 * renamed, which notices a change sends, and how cancel, transactions and copying treat their
 * state. The tests create sample objects in a fresh drawing, open them by id and compare status
 * codes and values. Objects opened through a plain pointer must be closed, cancelled or left to
 * the transaction that opened them, because the fixture's destructor expects none to remain open.
 */
#include "Samples.h"
#include "host/rx/ResultBuffer.h"

namespace {

class ObjectTest : public testing::Test {
protected:
    ObjectTest() { registerSamples(); }
    ~ObjectTest() override { EXPECT_TRUE(drawing.openObjects().empty()); }

    // Tries to open the object and closes it at once, so the returned status is the sole effect.
    // The pointer stays null if opening fails, and there is nothing to close then.
    ErrorStatus open(XoDbObjectId id, OpenMode mode, bool evenOnLockedLayer = false) {
        XoDbObject* object = nullptr;
        const auto status = xodbOpenObject(object, id, mode, false, evenOnLockedLayer);
        if (object)
            object->close();
        return status;
    }

    XoDbDatabase drawing;
};

TEST_F(ObjectTest, RefusesInvalidAndOutdatedIds) {
    XoDbObjectId closed;
    {
        // This database ends with the scope, which turns an id that was valid a moment ago into an
        // outdated one.
        XoDbDatabase other;
        closed = other.modelSpaceId();
        EXPECT_TRUE(closed.isValid());
    }
    // An id of a destroyed database, a live id without its upper 32 bits, and an arbitrary number.
    // The second shows that the lower half alone doesn't identify an object.
    for (const uint64_t value : {closed.value(), drawing.modelSpaceId().value() & 0xFFFFFFFF, uint64_t{12345}}) {
        EXPECT_EQ(open(XoDbObjectId(value), OpenMode::ForRead), ErrorStatus::NameNotFound) << value;
        EXPECT_EQ(XoDbObjectId(value).database(), nullptr);
    }
    // A null id gets its own status, so callers can tell "no object" from "unknown object".
    EXPECT_EQ(open({}, OpenMode::ForRead), ErrorStatus::NullObjectId);
    const XoDbHandle handle = drawing.modelSpaceId().handle();
    EXPECT_EQ(drawing.idOfHandle(XoDbHandle::fromText(handle.text())), drawing.modelSpaceId());
    // The text starts with valid digits, but it must be refused as a whole instead of being read
    // as 12.
    EXPECT_TRUE(XoDbHandle::fromText(L"12 or more").isNull());
}

TEST_F(ObjectTest, OpensForManyReadersOrOneWriter) {
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    SampleObject *reader = nullptr, *writer = nullptr;
    XoDbLayerTableRecord* layer = nullptr;
    // A failed open for the wrong class must not leave the object open, or the later calls would
    // report other states.
    EXPECT_EQ(xodbOpenObject(layer, id, OpenMode::ForRead), ErrorStatus::WrongClass);

    ASSERT_EQ(xodbOpenObject(reader, id, OpenMode::ForRead), ErrorStatus::Ok);
    EXPECT_EQ(open(id, OpenMode::ForRead), ErrorStatus::Ok);
    EXPECT_EQ(open(id, OpenMode::ForWrite), ErrorStatus::OpenForReadElsewhere);
    // The setter refuses the value and leaves the field unchanged, as the next check shows.
    EXPECT_EQ(reader->setNumber(5), ErrorStatus::NotOpenForWrite);
    EXPECT_EQ(reader->number, 0);

    // Possible because the second reader was closed inside open, so this is the only one left.
    ASSERT_EQ(reader->upgradeOpen(), ErrorStatus::Ok);
    EXPECT_EQ(reader->setNumber(5), ErrorStatus::Ok);
    // A writer excludes readers as well as other writers.
    EXPECT_EQ(open(id, OpenMode::ForRead), ErrorStatus::OpenForWrite);
    EXPECT_EQ(xodbOpenObject(writer, id, OpenMode::ForWrite), ErrorStatus::OpenForWrite);
    reader->erase();
    reader->close();
    EXPECT_EQ(open(id, OpenMode::ForRead), ErrorStatus::WasErased);
}

TEST_F(ObjectTest, RequiredObjectsCannotBeErased) {
    // Makes the linetype the current one, so that the list below includes a record that is
    // protected because a setting refers to it.
    drawing.header().set(XoDbSetting::CurrentLinetype, xodbFindRecord(drawing, XoDbTable::Linetypes, L"Continuous"));
    for (const XoDbObjectId id :
         {drawing.rootDictionaryId(), drawing.dictionaryId(XoDbHostDictionary::Layouts), drawing.modelSpaceId(),
          drawing.tableId(XoDbTable::Layers), drawing.header().id(XoDbSetting::CurrentLinetype)})
        EXPECT_EQ(XoDbOpened<XoDbObject>(id, OpenMode::ForWrite)->erase(), ErrorStatus::NotApplicable);
}

TEST_F(ObjectTest, AnEntryMovesToAnotherDictionary) {
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    // Both the new dictionary and the object stay open for writing during the move.
    const XoDbOpened<XoDbDictionary> other(addEntry(drawing, L"Other", new XoDbDictionary), OpenMode::ForWrite);
    const XoDbOpened<SampleObject> object(id, OpenMode::ForWrite);
    XoDbObjectId moved;
    // The object already belongs to the drawing, so add keeps its id, makes the new dictionary its
    // owner and removes the old entry A.
    ASSERT_EQ(other->add(L"B", object.get(), moved), ErrorStatus::Ok);
    EXPECT_EQ(moved, id);
    EXPECT_EQ(object->ownerId(), other->id());
    EXPECT_FALSE(XoDbOpened<XoDbDictionary>(drawing.rootDictionaryId())->has(L"A"));
}

TEST_F(ObjectTest, LockedLayersRefuseWriting) {
    const XoDbObjectId id = addEntity(drawing, new SampleEntity);
    // Locking comes after the entity is added to this layer. Reading stays possible, and the extra
    // argument of open overrides the lock for writing.
    XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(drawing, L"0"), OpenMode::ForWrite)->setLocked(true);
    EXPECT_EQ(open(id, OpenMode::ForRead), ErrorStatus::Ok);
    EXPECT_EQ(open(id, OpenMode::ForWrite), ErrorStatus::OnLockedLayer);
    EXPECT_EQ(open(id, OpenMode::ForWrite, true), ErrorStatus::Ok);
}

// Records every notice, and checks that the object can be opened for read during it.
class Log : public XoDbDatabaseReactor {
public:
    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { add("appended", object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { add("unappended", object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { add("reappended", object); }
    void objectOpenedForModify(XoDbDatabase*, const XoDbObject* object) override { add("opened", object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { add("modified", object); }
    // The same notice reports erasing and its reversal, so the flag selects the word.
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool isErased) override {
        add(isErased ? "erased" : "back", object);
    }
    // Empties the text, so each comparison covers the notices since the previous one.
    std::string take() { return std::exchange(m_text, {}); }

private:
    // Writes the number that a second open for read sees, for example "modified2". If that open
    // fails, the notice is missing from the text and the comparison fails.
    void add(const char* what, const XoDbObject* object) {
        // The database reports other objects too, such as the dictionary that gets the entry. They
        // are skipped here.
        const auto* sample = xoCast<SampleObject>(object);
        // Erased objects have to be allowed, since the notices for erasing arrive when the object
        // is already erased.
        const XoDbOpened<SampleObject> again(object->id(), OpenMode::ForRead, {.erased = true});
        if (sample && again)
            m_text += std::string(m_text.empty() ? "" : " ") + what + std::to_string(again->number);
    }
    std::string m_text;
};

TEST_F(ObjectTest, NotifiesOfChangesInOrder) {
    Log log;
    drawing.addReactor(&log);
    auto* object = new SampleObject;
    drawing.journal()->beginGroup(L"A");
    const XoDbObjectId id = addEntry(drawing, L"A", object);
    EXPECT_EQ(log.take(), "appended0");
    drawing.journal()->endGroup();

    drawing.journal()->beginGroup(L"B");
    SampleObject* opened = nullptr;
    xodbOpenObject(opened, id, OpenMode::ForWrite);
    opened->setNumber(1);
    opened->setNumber(2);
    // The notice comes once, before the first change, so the second setNumber adds nothing.
    EXPECT_EQ(log.take(), "opened0");  // still in its old state
    // Going back to reading ends the first round of changes and sends "modified2". The second
    // round only erases, so it ends with "erased2" and no further "modified".
    opened->downgradeOpen();
    opened->upgradeOpen();
    opened->erase();
    opened->close();
    EXPECT_EQ(log.take(), "modified2 opened2 erased2");
    drawing.journal()->endGroup();

    // The notices of one undo step come after the state is restored: both show 0, although the
    // number was 2 when the object was erased.
    drawing.journal()->undo();
    EXPECT_EQ(log.take(), "back0 modified0");
    drawing.journal()->undo();
    EXPECT_EQ(log.take(), "unappended0");
    // Redo of the second group also shows the final number 2 in both notices, and not the steps in
    // between.
    drawing.journal()->redo(2);
    EXPECT_EQ(log.take(), "reappended0 erased2 modified2");
}

TEST_F(ObjectTest, ObjectsNotifyTheirOwnReactors) {
    struct Own : XoDbObjectReactor {
        std::string text;
        void objectClosed(XoDbObjectId) override { text += "closed "; }
        void erased(const XoDbObject*, bool isErased) override { text += isErased ? "erased " : "back "; }
        void modified(const XoDbObject*) override { text += "modified "; }
        void goodbye(const XoDbObject*) override { text += "goodbye"; }
    } own;
    {
        // The database is destroyed at the end of the scope, before own, so the reactor can still
        // receive the last notice.
        XoDbDatabase other;
        const XoDbObjectId id = addEntry(other, L"A", new SampleObject);
        // A reactor can be added while the object is open for reading. It hears of this very
        // close, which gives the first "closed".
        XoDbOpened<SampleObject>(id)->addReactor(&own);
        XoDbOpened<SampleObject>(id, OpenMode::ForWrite)->setNumber(1);
        XoDbOpened<SampleObject>(id, OpenMode::ForWrite)->erase();
    }
    // The first "closed" comes from adding the reactor, "modified closed" from setNumber, "erased
    // closed" from erasing, and "goodbye" from the end of the database.
    EXPECT_EQ(own.text, "closed modified closed erased closed goodbye");
}

TEST_F(ObjectTest, CancelTakesBackChangesSinceTheLastClose) {
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    const bool inTransactions[] = {false, true};
    // Runs the same steps without and then within a transaction, since both need the earlier state
    // of the object.
    for (const bool inTransaction : inTransactions) {
        XoDbObjectId made;
        // This object is made and erased in the same transaction, so the abort has to leave it
        // erased instead of reviving it.
        if (inTransaction) {
            drawing.transactionManager()->start();
            made = addEntry(drawing, L"B", new SampleObject);
            XoDbOpened<SampleObject>(made, OpenMode::ForWrite)->erase();
        }
        SampleObject* object = nullptr;
        ASSERT_EQ(xodbOpenObject(object, id, OpenMode::ForRead), ErrorStatus::Ok);
        // Each round ends with a downgrade and not with a close, so cancel has to go back over all
        // three: to 0, not to the 2 of the round before.
        for (int span = 1; span <= 3; ++span) {
            object->upgradeOpen();
            object->setNumber(span);
            object->downgradeOpen();
        }
        EXPECT_EQ(object->number, 3);
        object->cancel();
        EXPECT_EQ(object->number, 0);
        if (inTransaction) {
            // A change made after the cancel belongs to the transaction too, so abort must return
            // to 0 and not to 7.
            XoDbOpened<SampleObject>(id, OpenMode::ForWrite)->setNumber(7);
            drawing.transactionManager()->abort();
            EXPECT_TRUE(made.isErased());
            EXPECT_EQ(object->number, 0);
        }
    }
    auto* fresh = new SampleObject;
    XoDbObjectId freshId;
    {
        const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId(), OpenMode::ForWrite);
        root->add(L"C", fresh, freshId);
        // The new object hasn't been closed since it was created, so cancel takes back the
        // creation itself. The entry vanishes although the dictionary is still open for writing.
        fresh->cancel();
        EXPECT_FALSE(root->has(L"C"));
    }
    EXPECT_TRUE(freshId.isErased());
}

TEST_F(ObjectTest, NestedTransactionsCloseTheObjectsTheyOpened) {
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    auto& transactions = *drawing.transactionManager();
    XoDbObject* object = nullptr;
    drawing.journal()->beginGroup(L"G");
    transactions.start();
    ASSERT_EQ(transactions.open(object, id, OpenMode::ForWrite), ErrorStatus::Ok);
    static_cast<SampleObject*>(object)->setNumber(1);
    // An object opened through a transaction is closed by the transaction, so a direct close is
    // refused.
    EXPECT_EQ(object->close(), ErrorStatus::NotApplicable);
    transactions.start();
    // The inner transaction may open the object for writing again, although the outer one still
    // has it open in that mode.
    ASSERT_EQ(transactions.open(object, id, OpenMode::ForWrite), ErrorStatus::Ok);
    static_cast<SampleObject*>(object)->setNumber(2);
    // Takes back the 2 of the inner transaction and keeps the 1 of the outer one, with the object
    // still usable.
    transactions.abort();
    EXPECT_EQ(static_cast<SampleObject*>(object)->number, 1);
    transactions.end();
    drawing.journal()->endGroup();
    EXPECT_EQ(static_cast<SampleObject*>(object)->number, 1);
    // The group surrounds the outer transaction, so one undo returns to the state before both.
    drawing.journal()->undo();
    EXPECT_EQ(static_cast<SampleObject*>(object)->number, 0);
    // The outer transaction has ended and none is left to close.
    EXPECT_EQ(transactions.end(), ErrorStatus::NotApplicable);
}

TEST_F(ObjectTest, ExtendedDataFollowsRenames) {
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    const XoDbOpened<SampleObject> object(id, OpenMode::ForWrite);
    // The final 0 ends the argument list. The value 70000 doesn't fit into 16 bits, so it shows
    // whether the whole number is kept.
    const XoResbufPtr data(xoutBuildList(1001, L"Tool", 1000, L"text", 1003, L"0", 1071, 70000, 0));
    // Data can be attached only under a registered application name, hence the same call succeeds
    // after xodbRegApp.
    EXPECT_EQ(object->setExtendedData(data.get()), ErrorStatus::KeyNotFound);
    ASSERT_EQ(xodbRegApp(L"Tool", &drawing), ErrorStatus::Ok);
    ASSERT_EQ(object->setExtendedData(data.get()), ErrorStatus::Ok);
    XoDbOpened<XoDbRegAppTableRecord>(xodbFindRecord(drawing, XoDbTable::Applications, L"TOOL"), OpenMode::ForWrite)
        ->setName(L"Renamed");
    // The data is tied to the application's record and not to the text of its name. It is found
    // under the new name in any case and lists that name first.
    const XoResbufPtr read(object->extendedData(L"renamed")),
        expected(xoutBuildList(1001, L"Renamed", 1000, L"text", 1003, L"0", 1071, 70000, 0));
    EXPECT_TRUE(xoutEqualRb(read.get(), expected.get()));
    EXPECT_EQ(object->extendedData(L"Tool"), nullptr);
    // An application name without values after it removes the data of that application.
    const XoResbufPtr nameAlone(xoutBuildList(1001, L"Renamed", 0));
    object->setExtendedData(nameAlone.get());
    EXPECT_EQ(object->extendedData(), nullptr);
}

TEST_F(ObjectTest, CloneCopiesTheFiledState) {
    SampleObject original;
    original.number = 4;
    // Both fields refer to the same object. The copy keeps the pointer, but it can't own what the
    // original already owns, so its owned id becomes null.
    original.hardPointer = original.hardOwned = drawing.modelSpaceId();
    const std::unique_ptr<XoRxObject> copy(original.clone());
    const auto* sample = xoCast<SampleObject>(copy.get());
    ASSERT_NE(sample, nullptr);
    EXPECT_EQ(sample->number, 4);
    EXPECT_EQ(sample->hardPointer, original.hardPointer);
    EXPECT_TRUE(sample->hardOwned.isNull());
    // A database isn't a sample object, so copying from it is refused.
    EXPECT_EQ(SampleObject().copyFrom(&drawing), ErrorStatus::InvalidInput);
}

TEST_F(ObjectTest, CopyingIntoARecordOfATableKeepsItsName) {
    XoDbLayerTableRecord source;
    source.setName(L"Free");
    source.setColor(XoCmColor::ofIndex(3));
    const XoDbObjectId layer = drawing.header().id(XoDbSetting::CurrentLayer);
    const XoDbOpened<XoDbLayerTableRecord> record(layer, OpenMode::ForWrite);
    // Taking the name Free would rename layer 0 in its table. The color shows that the rest was
    // copied.
    EXPECT_EQ(record->copyFrom(&source), ErrorStatus::Ok);
    EXPECT_EQ(record->color(), source.color());
    // Reading a copy image directly must protect name and owner in the same way as copyFrom.
    EXPECT_EQ(xodbReadImage(*record, *xodbImageOf(source, XoDbDwgFiler::kCopyFiler), XoDbDwgFiler::kCopyFiler),
              ErrorStatus::Ok);
    EXPECT_STREQ(record->name(), L"0");
    EXPECT_EQ(record->ownerId(), drawing.tableId(XoDbTable::Layers));
    EXPECT_EQ(xodbLayerId(drawing, L"0"), layer);
    // The source belongs to no table, so its clone can keep the name.
    const std::unique_ptr<XoRxObject> copy(source.clone());
    EXPECT_STREQ(xoCast<XoDbLayerTableRecord>(copy.get())->name(), L"Free");
}

TEST_F(ObjectTest, ContainersOfADrawingRefuseToBecomeCopies) {
    // Pairs each container with an empty object of the same class. If the copy were accepted, the
    // container would lose its contents.
    const std::pair<XoDbObjectId, std::unique_ptr<XoDbObject>> cases[] = {
        {drawing.tableId(XoDbTable::Layers), std::make_unique<XoDbSymbolTable>()},
        {drawing.modelSpaceId(), std::make_unique<XoDbBlockTableRecord>()},
        {drawing.rootDictionaryId(), std::make_unique<XoDbDictionary>()},
    };
    for (const auto& [id, empty] : cases) {
        const XoDbOpened<XoDbObject> container(id, OpenMode::ForWrite);
        // Comparing the ids before and after shows that the refusal comes before anything is
        // changed.
        const XoDbImagePtr before = xodbImageOf(*container, XoDbDwgFiler::kFileFiler);
        EXPECT_EQ(container->copyFrom(empty.get()), ErrorStatus::NotApplicable);
        EXPECT_EQ(xodbImageOf(*container, XoDbDwgFiler::kFileFiler)->ids, before->ids);
    }
}

TEST_F(ObjectTest, ReservedRecordsKeepTheirNames) {
    const std::pair<XoDbTable, const wchar_t*> cases[] = {{XoDbTable::Layers, L"0"},
                                                          {XoDbTable::Linetypes, L"Continuous"},
                                                          {XoDbTable::TextStyles, L"Standard"},
                                                          {XoDbTable::Viewports, L"*Active"}};
    for (const auto& [table, name] : cases) {
        const XoDbOpened<XoDbSymbolTableRecord> record(xodbFindRecord(drawing, table, name), OpenMode::ForWrite);
        // A real change of name is refused, and the old name stays.
        EXPECT_EQ(record->setName(L"Other"), ErrorStatus::NotApplicable);
        EXPECT_STREQ(record->name(), name);
        // A change of case alone is accepted, because "STANDARD" still names the same record as
        // "Standard".
        EXPECT_EQ(record->setName(xoUpper(name).c_str()), ErrorStatus::Ok);
    }
}

}  // namespace

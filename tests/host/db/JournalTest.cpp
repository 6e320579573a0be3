/*
 * Checks that undo and redo bring a drawing back to an exact earlier or later state. The tests
 * change objects, settings or layouts inside journal groups, where one group is one undo step,
 * then move through the journal and compare ids, names and values. Two tests leave the journal
 * alone: one aborts a transaction, the other switches layouts. Each test gets its own database
 * from the fixture, whose destructor expects every object to be closed again, so a forgotten close
 * fails the test that caused it.
 */
#include "Samples.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/rx/ResultBuffer.h"

namespace {

class JournalTest : public testing::Test {
protected:
    JournalTest() { registerSamples(); }
    // The destructor body runs before the member drawing is destroyed, so the database can still
    // list what is open.
    ~JournalTest() override { EXPECT_TRUE(drawing.openObjects().empty()); }

    // A failed ASSERT inside call returns from the lambda alone, so endGroup still runs and the
    // group doesn't stay open.
    template <class Call>
    void inGroup(Call call) {
        drawing.journal()->beginGroup(L"G");
        call();
        drawing.journal()->endGroup();
    }
    // The temporary closes the block at the end of the statement, so counting between groups
    // leaves nothing open.
    int count() { return XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds().length(); }

    XoDbDatabase drawing;
};

TEST_F(JournalTest, RedoRestoresCreatedObjectsWithTheSameIds) {
    constexpr int kGroups = 200, kPerGroup = 100;
    ChangeJournal& journal = *drawing.journal();
    XoDbObjectIdArray ids;
    size_t halfway = 0;
    for (int group = 0; group < kGroups; ++group) {
        inGroup([&] {
            for (int i = 0; i < kPerGroup; ++i)
                ids.push_back(addEntity(drawing, new SampleEntity));
        });
        // True once, after group 99, when 100 of the 200 groups and 10000 of the 20000 entities
        // are in.
        if (group == kGroups / 2 - 1)
            halfway = journal.size();
    }
    // Linear growth makes the whole journal about twice its size at halfway. A copy of the id list
    // in each group would add up to about four times as much: 1 + ... + 200 is 20100 parts, 1 +
    // ... + 100 only 5050.
    EXPECT_LT(journal.size(), 2 * halfway + 10000);  // the journal must not copy the growing block
    EXPECT_EQ(count(), kGroups * kPerGroup);
    EXPECT_EQ(journal.undo(kGroups), ErrorStatus::Ok);
    EXPECT_EQ(count(), 0);
    // The 200 groups were all there was to undo, so one more step is refused.
    EXPECT_EQ(journal.undo(), ErrorStatus::NotApplicable);
    EXPECT_EQ(journal.redo(kGroups), ErrorStatus::Ok);
    // Arrays are compared, so redo must restore the order in the block as well as the ids.
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds(), ids);
}

TEST_F(JournalTest, UndoKeepsDictionaryEntriesThatWereNotRecorded) {
    const XoDbObjectId a = addEntry(drawing, L"A", new SampleObject);
    XoDbObjectId unrecorded;
    inGroup(
        [&] { XoDbOpened<XoDbDictionary>(drawing.rootDictionaryId(), OpenMode::ForWrite)->rename(L"A", L"Renamed"); });
    // setRecording returns the former state, which is put back below instead of assuming that it
    // was true.
    const bool wasRecording = drawing.journal()->setRecording(false);
    unrecorded = addEntry(drawing, L"Default", new SampleObject);
    drawing.journal()->setRecording(wasRecording);
    // The only step is the rename. Undo must reverse that one entry: putting back the whole
    // dictionary as it was before the group would lose Default, which the journal knows nothing
    // about.
    drawing.journal()->undo();
    const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId());
    EXPECT_EQ(root->nameOf(a), L"A");
    EXPECT_EQ(root->nameOf(unrecorded), L"Default");
}

TEST_F(JournalTest, NamesOfErasedRecordsCanBeReused) {
    const auto addLayer = [&](const wchar_t* name) {
        const XoDbOpened<XoDbSymbolTable> layers(drawing.tableId(XoDbTable::Layers), OpenMode::ForWrite);
        auto* layer = new XoDbLayerTableRecord;
        layer->setName(name);
        XoDbObjectId id;
        EXPECT_EQ(layers->add(layer, id), ErrorStatus::Ok);
        // The new record is still open after add. It must be closed before the later groups can
        // open it for writing.
        layer->close();
        return id;
    };
    XoDbObjectId first, second;
    inGroup([&] { first = addLayer(L"Walls"); });
    inGroup([&] { XoDbOpened<XoDbLayerTableRecord>(first, OpenMode::ForWrite)->erase(); });
    // The erased record still bears the name Walls, and names are compared without regard to case.
    // The add must succeed all the same, and the lookup must find the new record.
    inGroup([&] { second = addLayer(L"WALLS"); });
    EXPECT_EQ(xodbLayerId(drawing, L"walls"), second);
    inGroup([&] { XoDbOpened<XoDbLayerTableRecord>(second, OpenMode::ForWrite)->setName(L"Doors"); });
    EXPECT_TRUE(xodbLayerId(drawing, L"walls").isNull());
    // Takes back the rename, the second add and the erasing, in that order. The first layer is
    // alive again and has its name back, though another record had used it meanwhile.
    drawing.journal()->undo(3);
    EXPECT_EQ(xodbLayerId(drawing, L"walls"), first);
    drawing.journal()->redo(3);
    EXPECT_EQ(xodbLayerId(drawing, L"doors"), second);
}

TEST_F(JournalTest, UndoRestoresSettingsAndSkipsEmptyGroups) {
    inGroup([&] { drawing.header().set(XoDbSetting::LinetypeScale, 5.0); });
    inGroup([] {});
    inGroup([&] {  // a cancelled change doesn't count
        XoDbObject* layer = nullptr;
        // Opened through a plain pointer because the change has to end with cancel instead of a
        // close.
        xodbOpenObject(layer, xodbLayerId(drawing, L"0"), OpenMode::ForWrite);
        static_cast<XoDbLayerTableRecord*>(layer)->setOff(true);
        layer->cancel();
    });
    // Of the three groups only the one with the linetype scale counts, so a single undo reaches
    // it.
    EXPECT_EQ(drawing.journal()->undoDepth(), 1);
    drawing.journal()->undo();
    EXPECT_EQ(drawing.header().real(XoDbSetting::LinetypeScale), 1);
    // A new change after an undo drops the steps that could have been redone.
    inGroup([&] { drawing.header().set(XoDbSetting::LinetypeScale, 2.0); });
    EXPECT_EQ(drawing.journal()->redoDepth(), 0);
}

// Changes an object whenever another one changes, like an anchored object that follows its host.
struct Follower : XoDbDatabaseReactor {
    XoDbObjectId own;
    int changes = 0;
    void objectModified(XoDbDatabase*, const XoDbObject* object) override {
        // Writing to own raises this notice again, for own itself. Without the test the follower
        // would answer its own change without end.
        if (object->id() != own)
            XoDbOpened<SampleObject>(own, OpenMode::ForWrite)->setNumber(++changes);
    }
};

TEST_F(JournalTest, ChangesByReactorsDuringUndoAddNoStep) {
    Follower follower;
    const XoDbObjectId id = addEntry(drawing, L"A", new SampleObject);
    follower.own = addEntry(drawing, L"B", new SampleObject);
    // Registered after own is set, because a notice that came earlier would make the follower open
    // a null id.
    drawing.addReactor(&follower);
    for (const int number : {1, 2})
        inGroup([&] { XoDbOpened<SampleObject>(id, OpenMode::ForWrite)->setNumber(number); });
    const auto number = [&] { return XoDbOpened<SampleObject>(id)->number; };
    // The number goes from 2 to 1 to 0. If the follower's writes during the first undo were
    // recorded in the surrounding group, the second undo would take back those instead and the
    // number would stay 1.
    for (const int expected : {1, 0}) {
        inGroup([&] { drawing.journal()->undo(); });  // like the command U
        EXPECT_EQ(number(), expected);
    }
    // Both steps can still be redone, so the follower's writes didn't clear them either.
    inGroup([&] { EXPECT_EQ(drawing.journal()->redo(2), ErrorStatus::Ok); });
    EXPECT_EQ(number(), 2);
}

TEST_F(JournalTest, AbortRestoresClearedInstanceCounts) {
    addEntity(drawing, new SampleEntity);
    drawing.transactionManager()->start();
    // The count of a base class includes derived classes, so clearing the samples lowers the count
    // of XoDbEntity too.
    drawing.clearDbInstanceCount(SampleEntity::desc());
    EXPECT_EQ(drawing.dbInstanceCount(XoDbEntity::desc()), 2);  // the overall viewports of the two layouts
    drawing.transactionManager()->abort();
    EXPECT_EQ(drawing.dbInstanceCount(SampleEntity::desc()), 1);
}

TEST_F(JournalTest, CurrentLayoutDeterminesSpacesAndViewports) {
    const auto paper = [&] { return xodbLayoutManager().currentLayoutName(&drawing); };
    const XoDbObjectId first = drawing.paperSpaceId();
    EXPECT_EQ(currentSpaceId(&drawing), drawing.modelSpaceId());
    // Layout names are found without regard to case. The paper space id belongs to the current
    // layout and changes with it.
    ASSERT_EQ(xodbLayoutManager().setCurrentLayout(L"layout2", &drawing), ErrorStatus::Ok);
    EXPECT_NE(drawing.paperSpaceId(), first);
    EXPECT_EQ(currentSpaceId(&drawing), drawing.paperSpaceId());
    EXPECT_EQ(drawing.header().integer(XoDbSetting::TileMode), 0);
    drawing.header().set(XoDbSetting::TileMode, 1);
    EXPECT_EQ(paper(), L"Model");
    // Leaving the Model tab returns to the paper layout used last, here Layout2 and not the first
    // one.
    drawing.header().set(XoDbSetting::TileMode, 0);
    EXPECT_EQ(paper(), L"Layout2");
    EXPECT_EQ(enterModelSpace(&drawing), ErrorStatus::NotApplicable);  // no viewport shows the model

    // Adding a viewport doesn't activate it: the paper space viewport stays current until
    // enterModelSpace.
    const XoDbObjectId id = addEntity(drawing, new XoDbViewport, drawing.paperSpaceId());
    EXPECT_EQ(xodbGetCurUserViewportId(&drawing), paperSpaceViewportId(&drawing));
    ASSERT_EQ(enterModelSpace(&drawing), ErrorStatus::Ok);
    EXPECT_EQ(drawing.headerValue(L"cvport").int16, 2);
    EXPECT_EQ(xodbGetCurUserViewportId(&drawing), id);
    EXPECT_EQ(currentSpaceId(&drawing), drawing.modelSpaceId());
    XoDbOpened<XoDbViewport>(id, OpenMode::ForWrite)->freezeLayersInViewport({xodbLayerId(drawing, L"0")});
    std::wstring frozen;
    const XoResbufPtr data(XoDbOpened<XoDbViewport>(id)->extendedData(L"VOLO"));
    // Joins the text of the layer name items (type 1003) and skips the others, so the result is
    // "0" only if that is the one layer stored.
    for (const resbuf* item = data.get(); item; item = item->next)
        frozen += item->type == 1003 ? item->text : L"";
    EXPECT_EQ(frozen, L"0");
}

TEST_F(JournalTest, UndoOfLayoutChangesKeepsTheDrawingValid) {
    XoDbLayoutManager& layouts = xodbLayoutManager();
    // A multiset, because a set would hide two blocks with the same name.
    const auto sheetNames = [&] {
        std::multiset<std::wstring> names;
        for (const XoDbObjectId id : XoDbOpened<XoDbSymbolTable>(drawing.tableId(XoDbTable::Blocks))->records())
            names.insert(XoDbOpened<XoDbBlockTableRecord>(id)->name());
        return names;
    };
    // Besides the counts, writing the whole drawing to a new database must succeed, which
    // exercises the references between layouts and blocks.
    const auto expectSound = [&](size_t blocks) {
        const auto names = sheetNames();
        EXPECT_EQ(names.size(), blocks);
        EXPECT_EQ(names.count(L"*Paper_Space"), 1u);
        XoDbDatabase* reopened = nullptr;
        EXPECT_EQ(drawing.wblock(reopened), ErrorStatus::Ok);
        delete reopened;
    };
    // Creating the layout and switching to it form one step, so a single undo must also return to
    // the Model tab.
    inGroup([&] {
        XoDbObjectId layout, block;
        layouts.createLayout(L"Layout3", layout, block, &drawing);
        layouts.setCurrentLayout(L"Layout3", &drawing);
    });
    drawing.journal()->undo();
    EXPECT_EQ(layouts.currentLayoutName(&drawing), L"Model");
    EXPECT_EQ(drawing.header().integer(XoDbSetting::TileMode), 1);
    // Model space and the blocks of the two initial layouts make three. Layout3 adds the fourth
    // after redo.
    expectSound(3);
    drawing.journal()->redo();
    expectSound(4);
    inGroup([&] { layouts.deleteLayout(L"Layout1", &drawing); });
    drawing.journal()->undo();
    expectSound(4);
}

}  // namespace

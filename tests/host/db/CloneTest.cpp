/*
 * Checks what copying does to ids, names and block contents, within a drawing and from one to
 * another, and what purging may take. Copies inside a drawing go through deepCloneObjects, copies
 * from source to target through wblockCloneObjects, and whole drawings through wblock and insert.
 * An XoDbIdMapping leads from an original to its copy. Blocks are filled with entities of known
 * sizes, so a list of sizes shows whose contents a block has.
 */
#include "Samples.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/tables/Styles.h"

namespace {

// An entity that shows a block, like a block reference.
class SampleReference : public SampleEntity {
    XO_CLASS(SampleReference)

public:
    XoDbObjectId shown;
    XoDbObjectId shownBlockId() const override { return shown; }

protected:
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        // The base part is filed first, in the order in which fileIn reads it. As a hard pointer,
        // the block id stays the same in a copy within the drawing, while a copy into another
        // drawing needs the block there.
        SampleEntity::fileOut(filer);
        return filer->writeHardPointerId(shown);
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        SampleEntity::fileIn(filer);
        return filer->readHardPointerId(shown);
    }
};
XO_CLASS_BODY(SampleReference, SampleEntity, &xorxMake<SampleReference>)

class CloneTest : public testing::Test {
protected:
    CloneTest() {
        registerSamples();
        SampleReference::rxInit();
    }
    ~CloneTest() override {
        // The locals of the test body are gone by now and both drawings still exist, so an object
        // listed here was left open.
        EXPECT_TRUE(source.openObjects().empty());
        EXPECT_TRUE(target.openObjects().empty());
    }

    static XoDbObjectId block(const XoDbDatabase& drawing, const wchar_t* name) {
        return xodbFindRecord(drawing, XoDbTable::Blocks, name);
    }
    static std::vector<double> sizes(XoDbObjectId block) {
        std::vector<double> sizes;
        for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(block)->entityIds())
            sizes.push_back(XoDbOpened<SampleEntity>(id)->size);
        return sizes;
    }
    // With a null block the entity goes to the model space.
    static XoDbObjectId addSized(XoDbDatabase& drawing, double size, XoDbObjectId block = {}) {
        auto* entity = new SampleEntity;
        entity->size = size;
        return addEntity(drawing, entity, block);
    }
    static XoDbObjectId entry(const XoDbDatabase& drawing, const wchar_t* key) {
        XoDbObjectId id;
        // The status is ignored: for an unknown key the id stays null, and tests use that to check
        // that an entry is absent.
        XoDbOpened<XoDbDictionary>(drawing.rootDictionaryId())->find(key, id);
        return id;
    }
    // Adds an entity of that size to the block "Door", and a style that points to the block.
    static XoDbObjectId addStyle(XoDbDatabase& drawing, const wchar_t* key, double size) {
        // An existing "Door" is used again, so calls on one drawing add up: sizes 1, 3 and 5 give
        // one block of three entities that three styles share.
        XoDbObjectId door = block(drawing, L"Door");
        if (door.isNull())
            door = addBlock(drawing, L"Door");
        addSized(drawing, size, door);
        auto* style = new SampleObject;
        // The number repeats the size, so it tells which of two styles with the same key is there.
        style->number = static_cast<int>(size);
        style->hardPointer = door;
        return addEntry(drawing, key, style);
    }

    XoDbDatabase source, target;
};

TEST_F(CloneTest, TranslatesEachIdByItsKind) {
    auto* object = new SampleObject;
    const XoDbObjectId pointed = addStyle(source, L"Pointed", 1), known = addEntry(source, L"Known", new SampleObject);
    object->hardPointer = pointed;
    object->softPointer = known;
    const XoDbObjectId id = addEntry(source, L"A", object);
    XoDbObjectId owned;
    {
        // A part needs the id of its owner, so the object is stored first and then opened again to
        // receive the part's id.
        const XoDbOpened<SampleObject> opened(id, OpenMode::ForWrite);
        auto* part = new SampleObject;
        source.addObject(part, id, owned);
        part->close();
        opened->assertWritable();
        opened->hardOwned = owned;
    }
    XoDbIdMapping inside, outside;
    // Within a drawing, pointers keep their targets and owned objects are copied. That makes two
    // pairs: the object that was asked for, which is primary, and the part that came along with
    // it.
    ASSERT_EQ(source.deepCloneObjects({id}, source.rootDictionaryId(), inside), ErrorStatus::Ok);
    const XoDbOpened<SampleObject> copy(inside.valueOf(id));
    EXPECT_EQ(copy->hardPointer, pointed);
    EXPECT_EQ(copy->softPointer, known);
    EXPECT_EQ(copy->hardOwned, inside.valueOf(owned));
    EXPECT_NE(copy->hardOwned, owned);
    EXPECT_EQ(inside.length(), 2);
    EXPECT_TRUE(inside.find(id)->isPrimary);
    EXPECT_FALSE(inside.find(owned)->isPrimary);

    // Ids of the source mean nothing in the target. A hard pointer brings its object along, here
    // "Pointed" and through it the block "Door". A soft pointer doesn't, and comes out null
    // because "Known" wasn't copied.
    ASSERT_EQ(target.wblockCloneObjects({id}, target.rootDictionaryId(), outside, 1), ErrorStatus::Ok);
    const XoDbOpened<SampleObject> abroad(entry(target, L"A"));
    EXPECT_EQ(abroad->hardPointer, entry(target, L"Pointed"));
    EXPECT_FALSE(block(target, L"Door").isNull());
    EXPECT_TRUE(abroad->softPointer.isNull());
    EXPECT_EQ(XoDbOpened<SampleObject>(abroad->hardOwned)->ownerId(), abroad->id());
}

TEST_F(CloneTest, ReplacedBlockKeepsItsIdAndReferences) {
    const XoDbObjectId style = addStyle(source, L"S", 1);
    const XoDbObjectId door = addBlock(target, L"Door");
    addSized(target, 2, door);
    addSized(target, 2, door);
    auto* reference = new SampleReference;
    reference->shown = door;
    const XoDbObjectId referenceId = addEntity(target, reference);

    XoDbIdMapping kept, replaced;
    // The last argument decides about names that exist already. With 1 the target's "Door" keeps
    // its two entities of size 2; with 2, further down, it takes over the single entity of size 1.
    target.wblockCloneObjects({style}, target.rootDictionaryId(), kept, 1);
    EXPECT_EQ(sizes(door), (std::vector<double>{2, 2}));
    // The group makes the whole replacement one step, so a single undo brings both old entities
    // back.
    target.journal()->beginGroup(L"G");
    ASSERT_EQ(target.wblockCloneObjects({block(source, L"Door")}, target.tableId(XoDbTable::Blocks), replaced, 2),
              ErrorStatus::Ok);
    target.journal()->endGroup();
    // A replacement exchanges the contents and not the record. The reference points to the block
    // by id and would lose it otherwise.
    EXPECT_EQ(block(target, L"Door"), door);
    EXPECT_EQ(sizes(door), (std::vector<double>{1}));
    XoDbObjectIdArray references;
    XoDbOpened<XoDbBlockTableRecord>(door)->referenceIds(references);
    EXPECT_EQ(references, XoDbObjectIdArray{referenceId});
    target.journal()->undo();
    EXPECT_EQ(sizes(door), (std::vector<double>{2, 2}));
    target.journal()->redo();
    EXPECT_EQ(sizes(door), (std::vector<double>{1}));
}

// Lets a test choose the objects that wblock and insert carry along, and whether those replace
// what the target has under the same key.
struct Tracker : XoDbCloneTracker {
    XoDbObjectIdArray ids;
    bool replaces = false;
    void roots(XoDbDatabase*, XoDbObjectIdArray& out) override { out = ids; }
    bool replaceExisting() override { return replaces; }
};

TEST_F(CloneTest, WblockAndInsertCopyTrackedEntries) {
    Tracker tracker;
    xodbSetCloneTracker(&tracker);
    tracker.ids = {addStyle(source, L"First", 1), addStyle(source, L"Second", 3)};
    addStyle(source, L"Third", 5);
    addSized(source, 9);
    addStyle(target, L"First", 7);
    XoDbDatabase* written = nullptr;
    // With an empty list of ids, the entity of size 9 in the model space stays behind. The tracked
    // styles are written, "Third" is not. "Door" comes along through the tracked ones and is
    // copied whole, including the entity that was added for "Third".
    ASSERT_EQ(source.wblock(written, {}, XoGePoint3d::kOrigin), ErrorStatus::Ok);
    // The caller owns the new drawing.
    const std::unique_ptr<XoDbDatabase> owner(written);
    EXPECT_TRUE(sizes(written->modelSpaceId()).empty());
    EXPECT_FALSE(entry(*written, L"First").isNull());
    EXPECT_TRUE(entry(*written, L"Third").isNull());
    EXPECT_EQ(sizes(block(*written, L"Door")).size(), 3u);

    const XoDbObjectId first = entry(target, L"First");
    const struct {
        bool replaces;
        int number;
    } cases[] = {{false, 7}, {true, 1}};
    // Both rounds insert the same drawing, so it must outlast the first. "First" keeps its id in
    // both; its number stays 7 and then becomes 1. "Second" is new in the first round and exists
    // in the second, with 3 either way.
    for (const auto& c : cases) {
        tracker.replaces = c.replaces;
        ASSERT_EQ(target.insert(XoGeMatrix3d(), written, false), ErrorStatus::Ok);
        EXPECT_EQ(entry(target, L"First"), first);
        EXPECT_EQ(XoDbOpened<SampleObject>(first)->number, c.number);
        EXPECT_EQ(XoDbOpened<SampleObject>(entry(target, L"Second"))->number, 3);
    }
}

TEST_F(CloneTest, InsertsADrawingAsABlock) {
    addSized(source, 1);
    addSized(source, 2);
    XoDbObjectId made;
    ASSERT_EQ(target.insert(made, L"Plan", &source), ErrorStatus::Ok);
    EXPECT_EQ(sizes(made), (std::vector<double>{1, 2}));
    // The refused call must leave the id alone, because its handle is needed below.
    EXPECT_EQ(target.insert(made, L"Plan", &source), ErrorStatus::DuplicateRecordName);
    XoDbDatabase* whole = nullptr;
    // Without a list of ids the whole drawing is written and handles are kept, so the block is
    // found by its old handle.
    ASSERT_EQ(target.wblock(whole), ErrorStatus::Ok);
    EXPECT_EQ(sizes(whole->idOfHandle(made.handle())), (std::vector<double>{1, 2}));
    delete whole;
}

TEST_F(CloneTest, ABlockCannotContainItself) {
    const XoDbObjectId outer = addBlock(target, L"Outer"), inner = addBlock(target, L"Inner");
    const auto show = [&](XoDbObjectId shown, XoDbObjectId in) {
        auto reference = std::make_unique<SampleReference>();
        reference->shown = shown;
        XoDbObjectId id;
        // The drawing owns the reference once append has succeeded. Until then it belongs to the
        // unique_ptr, which deletes a refused one.
        const auto status = XoDbOpened<XoDbBlockTableRecord>(in, OpenMode::ForWrite)->append(reference.get(), id);
        if (status == ErrorStatus::Ok)
            reference.release()->close();
        return status;
    };
    EXPECT_EQ(show(inner, outer), ErrorStatus::Ok);
    // Outer shows Inner already, so this would close a circle of two blocks. The check has to look
    // into the shown block and not just compare the two ids.
    EXPECT_EQ(show(outer, inner), ErrorStatus::BlockInsideItself);
    EXPECT_EQ(show(outer, outer), ErrorStatus::BlockInsideItself);
    EXPECT_EQ(show(outer, target.modelSpaceId()), ErrorStatus::Ok);

    const XoDbObjectId erased = XoDbOpened<XoDbBlockTableRecord>(outer)->entityIds()[0];
    // An erased reference no longer counts, so Inner may now show Outer. Bringing the erased one
    // back would close the circle, which is why unerasing has to check as well.
    XoDbOpened<SampleReference>(erased, OpenMode::ForWrite)->erase();
    EXPECT_EQ(show(outer, inner), ErrorStatus::Ok);
    EXPECT_EQ(XoDbOpened<SampleReference>(erased, OpenMode::ForWrite, {.erased = true})->erase(false),
              ErrorStatus::BlockInsideItself);

    // Copying can't put a block into itself either. The previous contents of a replaced block don't matter.
    XoDbIdMapping inside, abroad;
    const XoDbObjectId shown = XoDbOpened<XoDbBlockTableRecord>(target.modelSpaceId())->entityIds()[0];
    // The copied reference shows Outer and would land in Outer. The mapping stays empty, so a
    // refused copy leaves no pairs to follow.
    EXPECT_EQ(target.deepCloneObjects({shown}, outer, inside), ErrorStatus::BlockInsideItself);
    EXPECT_EQ(inside.length(), 0);
    const XoDbObjectId newOuter = addBlock(source, L"Outer"), newInner = addBlock(source, L"Inner");
    auto* reference = new SampleReference;
    reference->shown = newInner;
    addEntity(source, reference, newOuter);
    const XoDbObjectId blocks = target.tableId(XoDbTable::Blocks);
    // Copied alone, the new Outer would show the target's Inner, which still shows Outer. With
    // both in the list, Inner is replaced by an empty block and the circle is gone.
    EXPECT_EQ(target.wblockCloneObjects({newOuter}, blocks, abroad, 2), ErrorStatus::BlockInsideItself);
    EXPECT_EQ(target.wblockCloneObjects({newOuter, newInner}, blocks, abroad, 2), ErrorStatus::Ok);
}

TEST_F(CloneTest, RefusesInvalidErasedAndForeignIds) {
    const XoDbObjectId gone = addSized(source, 1), foreign = addSized(target, 1);
    XoDbOpened<SampleEntity>(gone, OpenMode::ForWrite)->erase();
    const struct {
        XoDbObjectId id;
        ErrorStatus status;
    } cases[] = {{{}, ErrorStatus::NameNotFound}, {gone, ErrorStatus::WasErased}, {foreign, ErrorStatus::InvalidInput}};
    for (const auto& c : cases) {
        XoDbIdMapping mapping;
        EXPECT_EQ(source.deepCloneObjects({c.id}, source.modelSpaceId(), mapping), c.status);
    }
}

TEST_F(CloneTest, PurgeKeepsNeededObjects) {
    const XoDbObjectId outer = addBlock(target, L"Outer"), inner = addBlock(target, L"Inner");
    auto* reference = new SampleReference;
    reference->shown = inner;
    addEntity(target, reference, outer);
    XoDbObjectIdArray ids{outer, inner, target.modelSpaceId(), xodbLayerId(target, L"0")};
    // The list holds candidates on the way in and those that may go on the way out. Inner drops
    // out because Outer shows it. Nothing is erased here; that is left to the caller, and the same
    // blocks serve again below.
    ASSERT_EQ(target.purge(ids), ErrorStatus::Ok);
    EXPECT_EQ(ids, XoDbObjectIdArray{outer});
    ids = {outer, inner, target.modelSpaceId(), xodbLayerId(target, L"0")};
    // Here a user that is in the list itself doesn't count: Inner may go because Outer would go
    // with it.
    ASSERT_EQ(xodbPurgeTogether(target, ids), ErrorStatus::Ok);
    EXPECT_EQ(ids, (XoDbObjectIdArray{outer, inner}));
    ids = {inner};
    ASSERT_EQ(xodbPurgeTogether(target, ids), ErrorStatus::Ok);
    EXPECT_TRUE(ids.isEmpty()) << "The outer one isn't to be purged.";
    XoDbOpened<XoDbBlockTableRecord>(outer, OpenMode::ForWrite)->erase();
    ids = {inner};
    target.purge(ids);
    EXPECT_EQ(ids, XoDbObjectIdArray{inner});
}

}  // namespace

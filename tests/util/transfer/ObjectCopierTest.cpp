// Copies a style that uses a block and a material to another drawing.
#include "util/transfer/ObjectCopier.h"

#include "base/app/Application.h"
#include "base/data/Dictionaries.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "system/process/Faults.h"
#include "tests/support/HostTest.h"
#include "util/transfer/References.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

// A style that refers to a block and a material by hard pointers, so a copy of it is complete only
// if both come along. Reading can be made to fail for one chosen database, which lets a test break
// an insertion halfway.
class FurnishedStyle : public ZelDbStyle {
    XO_CLASS(FurnishedStyle)
public:
    XoDbObjectId block, material;
    static inline const XoDbDatabase* unreadableIn = nullptr;  // makes reading fail while this is the working database

protected:
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        // The base class, the block and the material are written in the order in which fileIn
        // reads them; the filer has no names to match them by.
        ZelDbStyle::fileOut(filer);
        filer->writeHardPointerId(block);
        return filer->writeHardPointerId(material);
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        // Refuses before anything is read. A null pointer turns this off, and other working
        // databases are not affected.
        if (unreadableIn && unreadableIn == xodbWorkingDatabase())
            return ErrorStatus::DamagedDrawing;
        ZelDbStyle::fileIn(filer);
        filer->readHardPointerId(block);
        return filer->readHardPointerId(material);
    }
};
XO_CLASS_BODY_NAMED(FurnishedStyle, L"FurnishedStyle", L"ZelDbStyle", xorxMake<FurnishedStyle>, 0, L"FURNISHEDSTYLE",
                    nullptr)

namespace {

ZelDict styles(XoDbDatabase* db) {
    return {L"ZEL_TEST_STYLES", FurnishedStyle::desc(), db};
}

void addTo(XoDbObjectId block, std::unique_ptr<XoDbEntity> entity) {
    const XoDbOpened<XoDbBlockTableRecord> record(block, OpenMode::ForWrite);
    XoDbObjectId id;
    ASSERT_EQ(record->append(entity.get(), id), ErrorStatus::Ok);
    // The block owns the entity once append has worked, so the pointer lets go only now. If the
    // append fails, ASSERT_EQ returns earlier and the entity is deleted with the pointer. A newly
    // appended object is still open and must be closed.
    entity.release()->close();
}

// Adds a block with that many lines.
XoDbObjectId addDoor(XoDbDatabase* db, int lines, const wchar_t* name = L"Door") {
    XoDbObjectId id;
    {
        // The braces close the table and the new record before addTo opens the same record for
        // writing.
        const XoDbOpened<XoDbSymbolTable> blocks(db->tableId(XoDbTable::Blocks), OpenMode::ForWrite);
        auto* door = new XoDbBlockTableRecord;
        door->setName(name);
        EXPECT_EQ(blocks->add(door, id), ErrorStatus::Ok);
        door->close();
    }
    for (int i = 0; i < lines; ++i)
        addTo(id, std::make_unique<XoDbLine>(XoGePoint3d(0, i, 0), XoGePoint3d(1, i, 0)));
    return id;
}

// Prepares two drawings with a block "Door" each: one line in the source, two in the target, where
// a reference already shows it. The line count therefore tells which definition the target has
// after a copy. The source also has the style "S", which uses its door and the material "Oak".
class ObjectCopier : public HostTest {
protected:
    void SetUp() override {
        FurnishedStyle::rxInit();
        auto* style = new FurnishedStyle;
        style->block = addDoor(m_source, 1);
        {
            const XoDbOpened<XoDbDictionary> materials(m_source->dictionaryId(XoDbHostDictionary::Materials),
                                                       OpenMode::ForWrite);
            ASSERT_TRUE(materials);
            auto* oak = new XoDbMaterial;
            ASSERT_EQ(materials->add(L"Oak", oak, style->material), ErrorStatus::Ok);
            oak->close();
        }
        ASSERT_EQ(styles(m_source).add(L"S", style, &m_style), ErrorStatus::Ok);
        style->close();
        const XoDbObjectId door = addDoor(m_target, 2);
        addTo(m_target->modelSpaceId(), std::make_unique<XoDbBlockReference>(XoGePoint3d(5, 0, 0), door));
        // Creating the target drawing made another document current, so the user's document is
        // activated again. The tests can then check that copying returns to it.
        xoapDocManager()->activateDocument(m_user);
    }

    // Returns the number of lines in the door that the existing reference shows, and the material of the copied style,
    // for example "1 Oak".
    static std::string contentsOf(XoDbDatabase* db) {
        // This text remains if the drawing has no block reference at all.
        std::string text = "no reference";
        db->forEachObject(XoDbBlockReference::desc(), [&](XoDbObjectId id) {
            const XoDbOpened<XoDbBlockReference> reference(id);
            const XoDbOpened<XoDbBlockTableRecord> door(reference->blockTableRecord());
            text = std::to_string(door->entityIds().length());
        });
        const XoDbOpened<FurnishedStyle> style(styles(db).idOf(L"S"));
        // If the style can't be opened, the null id leaves the material unopened too, and the text
        // ends in "none". "2 none" thus means that nothing has arrived in the target.
        const XoDbOpened<XoDbMaterial> material(style ? style->material : XoDbObjectId());
        return text + " " + (material ? xoToUtf8(material->name()) : "none");
    }

    // The order of these members matters: the first document and its database are taken before
    // newDocument opens the second one.
    XoApDocument* m_user = document();
    XoDbDatabase *m_source = database(), *m_target = session().newDocument()->database();
    XoDbObjectId m_style;
};

}  // namespace

TEST_F(ObjectCopier, CopiesBlocksAndMaterialsAndCanReplaceExistingOnes) {
    // Mode 0 keeps objects that exist in the target. Mode 1 replaces them, but only if the user's
    // setting allows it, which is why the second copy below changes nothing.
    const auto copy = [&](uint32_t mode) {
        return Zelu::copyObjectsToDatabase(m_source, {m_style}, FurnishedStyle::desc(), mode, m_target, true, true,
                                           true);
    };
    EXPECT_EQ(copy(0), ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(m_target), "2 Oak");  // the existing block is kept

    ZelRegistryInfo* const settings = zelBaseFindApp(L"ZelCore80")->userSettings();
    settings->setBool(L"Preferences", L"AllowXoDbObjectOverwriting", false);
    EXPECT_EQ(copy(1), ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(m_target), "2 Oak");

    settings->setBool(L"Preferences", L"AllowXoDbObjectOverwriting", true);
    EXPECT_EQ(copy(1), ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(m_target), "1 Oak");
    // The style must be an object of the target, not an id that still points into the source.
    EXPECT_EQ(styles(m_target).idOf(L"S").database(), m_target);

    const std::wstring path = session().home() + L"/Copy.dwg";
    ASSERT_EQ(m_target->saveAs(path.c_str()), ErrorStatus::Ok);
    // Reading the saved file into a separate database shows that the copied references also
    // survive filing, not just that they work in memory.
    XoDbDatabase again({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(again.readDwgFile(path.c_str()), ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(&again), "1 Oak");
}

TEST_F(ObjectCopier, TransactionUndoesAFailedInsertion) {
    ZelObjectCopier copier;
    copier.setUseTransactions(true);
    copier.setContextFlag(false);
    // No ids and no class are different errors, and neither gets as far as locking the document.
    EXPECT_EQ(copier.copyObjects(m_source, m_target, {}, FurnishedStyle::desc(), false), ErrorStatus::NotApplicable);
    EXPECT_EQ(copier.copyObjects(m_source, m_target, {m_style}, nullptr, false), ErrorStatus::InvalidInput);

    // The armed fault is used up by one lock, so the copies further down need no reset.
    XoFaults::arm(XoFaultyCall::LockDocument, toNumber(ErrorStatus::LockVetoed));
    EXPECT_EQ(copier.copyObjects(m_source, m_target, {m_style}, FurnishedStyle::desc(), false),
              ErrorStatus::LockFailed);
    EXPECT_EQ(contentsOf(m_target), "2 none");

    // This time the lock succeeds and the insertion fails while reading the style. The material
    // may already have been inserted by then, so its count shows whether the transaction took
    // everything back.
    FurnishedStyle::unreadableIn = m_target;
    EXPECT_EQ(copier.copyObjects(m_source, m_target, {m_style}, FurnishedStyle::desc(), false),
              ErrorStatus::InsertRefused);
    FurnishedStyle::unreadableIn = nullptr;
    EXPECT_EQ(m_target->dbInstanceCount(XoDbMaterial::desc()), 0);
    EXPECT_EQ(contentsOf(m_target), "2 none");

    EXPECT_EQ(copier.copyObjects(m_source, m_target, {m_style}, FurnishedStyle::desc(), false), ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(m_target), "1 Oak");
    // Neither the failed copies nor the successful one may leave a transaction open in either
    // drawing.
    EXPECT_EQ(m_target->transactionManager()->depth() + m_source->transactionManager()->depth(), 0);
    EXPECT_EQ(document(), m_user);
}

TEST_F(ObjectCopier, ReportsABlockThatCouldNotBeReplaced) {
    // An open object can't be replaced, so the target's door stays as it is for the whole test.
    // The style and its material are copied all the same, and only the return value tells of the
    // door.
    const XoDbOpened<XoDbObject> blocker(xodbFindRecord(*m_target, XoDbTable::Blocks, L"Door"));
    EXPECT_NE(Zelu::copyObjectsToDatabase(m_source, {m_style}, FurnishedStyle::desc(), 1, m_target, true, true, true),
              ErrorStatus::Ok);
    EXPECT_EQ(contentsOf(m_target), "2 Oak");
}

TEST_F(ObjectCopier, CopiesAnAnonymousBlockOnlyOnce) {
    const XoDbObjectId anonymous = addDoor(m_source, 1, L"*U");
    // The temporary closes the style at the end of the statement, so the copy below finds it
    // closed and already changed.
    XoDbOpened<FurnishedStyle>(m_style, OpenMode::ForWrite)->block = anonymous;
    const auto blocksBefore = m_target->dbInstanceCount(XoDbBlockTableRecord::desc());
    ASSERT_EQ(Zelu::copyObjectsToDatabase(m_source, {m_style}, FurnishedStyle::desc(), 1, m_target, true, true, true),
              ErrorStatus::Ok);
    // Exactly one more block: the anonymous one must come along, but replacing existing objects
    // must not insert it a second time.
    EXPECT_EQ(m_target->dbInstanceCount(XoDbBlockTableRecord::desc()), blocksBefore + 1);
}

TEST_F(ObjectCopier, FindsReachableObjectsOnceDespiteCycles) {
    XoDbObjectId other;
    {
        const XoDbOpened<FurnishedStyle> style(m_style, OpenMode::ForWrite);
        auto* twin = new FurnishedStyle;
        // Together with the assignment to the first style's block below, this makes a circle: "S"
        // refers to "T" and "T" to "S". Both also share one material.
        twin->block = m_style;
        twin->material = style->material;
        styles(m_source).add(L"T", twin, &other);
        twin->close();
        style->assertWritable();
        style->block = other;
    }
    XoDbObjectIdArray ids;
    ASSERT_EQ(Zelu::collectReachableObjects(m_style, ids), ErrorStatus::Ok);
    EXPECT_EQ(std::count(ids.begin(), ids.end(), m_style), 1);  // `other` refers back to it
    EXPECT_EQ(std::count(ids.begin(), ids.end(), other), 1);

    XoDbOpened<FurnishedStyle>(other, OpenMode::ForWrite)->erase();
    ids.clear();
    ASSERT_EQ(Zelu::collectReachableObjects(m_style, ids), ErrorStatus::Ok);
    // The start object is listed only if something refers back to it. With "T" erased, nothing
    // does, so both are absent.
    EXPECT_FALSE(ids.contains(other) || ids.contains(m_style));
    EXPECT_EQ(Zelu::collectReachableObjects(other, ids), ErrorStatus::WasErased);
}

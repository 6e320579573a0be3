/*
 * Copies a style from one drawing to another and checks that the block it refers to comes along
 * and that an existing style of the same name is replaced only on request. The copy takes two
 * stages, first into a temporary drawing with wblock() and then into the target with insert(). The
 * copy context of the session spans both: it is told which styles to take before the first stage
 * and whether to replace before the second.
 */
#include "base/data/CopyContext.h"

#include "base/data/Dictionaries.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

class BlockStyle : public ZelDbStyle {
    XO_CLASS(BlockStyle)
public:
    XoDbObjectId block;

protected:
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbStyle::fileOut(filer);
        // A hard pointer marks the block as needed by the style, so the block is copied with it.
        // fileIn() has to read the id at the same place, after the data of the base class.
        return filer->writeHardPointerId(block);
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        ZelDbStyle::fileIn(filer);
        return filer->readHardPointerId(block);
    }
};
XO_CLASS_BODY_NAMED(BlockStyle, L"BlockStyle", L"ZelDbStyle", xorxMake<BlockStyle>, 0, L"BLOCKSTYLE", nullptr)

namespace {

class CopyContext : public BaseTest {
protected:
    CopyContext() { BlockStyle::rxInit(); }
    ~CopyContext() override { closeDrawing(m_target); }

    static ZelDict styles(XoDbDatabase* db) { return {L"ZEL_TEST_STYLES", BlockStyle::desc(), db}; }
    // Uses the name Mine in whichever drawing it is given, so adding to both drawings sets up the
    // name conflict.
    static XoDbObjectId add(XoDbDatabase* db, const wchar_t* description, const wchar_t* blockName) {
        XoDbObjectId block, id;
        const XoDbOpened<XoDbSymbolTable> blocks(db->tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite);
        auto* record = new XoDbBlockTableRecord;
        record->setName(blockName);
        EXPECT_EQ(blocks->add(record, block), ErrorStatus::Ok);
        record->close();
        auto* style = new BlockStyle;
        style->setDescription(description);
        style->block = block;
        EXPECT_EQ(styles(db).add(L"Mine", style, &id), ErrorStatus::Ok);
        style->close();
        return id;
    }
    void copyAll(bool replace) {
        ZelCopyContext* context = zelBaseSession()->copyContext();
        // Clears what an earlier copy left in the context, which belongs to the session and not to
        // this test.
        context->reset();
        context->prepare({styles(m_database).idOf(L"Mine")}, BlockStyle::desc(), 0, false);
        XoDbDatabase* copy = nullptr;
        ASSERT_EQ(m_database->wblock(copy, XoDbObjectIdArray(), XoGePoint3d()), ErrorStatus::Ok);
        context->setFlag(replace);
        ASSERT_EQ(m_target->insert(XoGeMatrix3d(), copy, false), ErrorStatus::Ok);
        context->reset();
        // The caller owns the drawing that wblock() made, and insert() reads from it, so it is
        // deleted only now.
        delete copy;
    }
    std::string inTarget() const {
        const XoDbOpened<BlockStyle> style(styles(m_target).idOf(L"Mine"));
        if (!style)
            return "none";
        const XoDbOpened<XoDbBlockTableRecord> block(style->block);
        return xoToUtf8(style->description()) + " " + (block ? xoToUtf8(block->name()) : "no block");
    }
    XoDbDatabase* m_target = newDrawing();
};

TEST_F(CopyContext, StylesAreCopiedWithTheBlocksTheyNeed) {
    add(m_database, L"first", L"Door");
    copyAll(false);
    EXPECT_EQ(inTarget(), "first Door");
}

TEST_F(CopyContext, ExistingStyleIsReplacedOnlyIfFlagIsSet) {
    add(m_database, L"new", L"Door");
    const XoDbObjectId old = add(m_target, L"old", L"Window");
    copyAll(false);
    EXPECT_EQ(inTarget(), "old Window");
    copyAll(true);
    EXPECT_EQ(inTarget(), "new Door");
    // Replacing changes the contents of the old style and keeps its id, so references to it in the
    // target stay valid.
    EXPECT_EQ(styles(m_target).idOf(L"Mine"), old);
}

}  // namespace

/*
 * Tests the editing of a block's contents in place. checkOut puts the chosen entities into model
 * space and records them in a long transaction, the work set is changed there, and checkIn carries
 * the result back to the originals while abort drops it. The fixture holds the id of the running
 * edit, the mapping that receives refused entities, and a log of the manager's notices. The tests
 * cover a plain block, an uneven scale, a damaged transaction, entities owned by a dictionary and
 * an external reference whose file is rewritten.
 */
#include "Samples.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/gi/DrawRecorder.h"
#include "system/files/File.h"
#include "system/process/Faults.h"
#include "system/text/Text.h"

namespace {

// Returns a copy of the point, so the line is closed again before the caller uses it.
XoGePoint3d endOf(XoDbObjectId line) {
    return XoDbOpened<XoDbLine>(line)->endPoint();
}

// Records the notices in order.
struct Log : XoApLongTransactionReactor {
    // Each notice ends with a space, and an exclamation mark denotes the end of a phase, so one
    // comparison checks both kinds and their order.
    std::string text;
    void beginCheckOut(XoDbLongTransaction&, XoDbObjectIdArray&) override { text += "out "; }
    void endCheckOut(XoDbLongTransaction&) override { text += "out! "; }
    void beginCheckIn(XoDbLongTransaction&) override { text += "in "; }
    void endCheckIn(XoDbLongTransaction&) override { text += "in! "; }
    void abortLongTransaction(XoDbLongTransaction&) override { text += "aborted "; }
};

class LongTransactionTest : public testing::Test {
protected:
    LongTransactionTest() { manager.addReactor(&log); }
    ~LongTransactionTest() override { EXPECT_TRUE(drawing.openObjects().empty()); }

    // Places the block at (100, 0, 0), turned by 90 degrees and doubled. A block point (x, y)
    // appears at (100 - 2y, 2x), so (1, 0) shows at (100, 2). The coordinates in the tests below
    // follow from this.
    XoDbObjectId refer(XoDbObjectId block) {
        auto* reference = new XoDbBlockReference({100, 0, 0}, block);
        reference->setRotation(std::acos(-1.0) / 2);
        reference->setScaleFactors(XoGeScale3d(2));
        return addEntity(drawing, reference);
    }

    XoDbDatabase drawing;
    // The manager comes from a global accessor and isn't owned by the fixture.
    XoApLongTransactionManager& manager = *xoapLongTransactionManagerPtr();
    Log log;
    XoDbIdMapping errors;
    XoDbObjectId edit;
};

TEST_F(LongTransactionTest, CheckInAppliesTheEditToTheOriginals) {
    const XoDbObjectId block = addBlock(drawing, L"Door");
    const XoDbObjectId kept = addEntity(drawing, new XoDbLine({0, 0, 0}, {1, 0, 0}), block),
                       removed = addEntity(drawing, new XoDbLine({0, 0, 0}, {5, 0, 0}), block);
    const XoDbObjectId reference = refer(block);
    // The null id at the front is ignored too, which leaves two entities to check out.
    XoDbObjectIdArray ids{{}, kept, removed, kept};  // A duplicate is ignored.
    // Check-out and check-in get separate groups, so that the undo below takes back the check-in
    // and leaves the edit running.
    drawing.journal()->beginGroup(L"REFEDIT");
    ASSERT_EQ(manager.checkOut(edit, ids, drawing.modelSpaceId(), errors, reference), ErrorStatus::Ok);
    drawing.journal()->endGroup();
    EXPECT_EQ(manager.current(&drawing), edit);
    XoDbObjectIdArray copies;
    {
        // The inner scope closes the transaction before the edit goes on.
        const XoDbOpened<XoDbLongTransaction> open(edit);
        EXPECT_EQ(open->originBlock(), block);
        for (const XoDbLongTransaction::Member& member : open->workSet())
            copies.push_back(member.id);
    }
    ASSERT_EQ(copies.length(), 2);
    EXPECT_TRUE(endOf(copies[0]).isEqualTo({100, 2, 0}));
    // While its contents are being edited, the reference draws nothing. Otherwise they would show
    // twice.
    EXPECT_TRUE(xogiDrawnExtents(*XoDbOpened<XoDbBlockReference>(reference), &drawing).isEmpty());

    // The inverse placement turns (100, 6) into x = 6 / 2 = 3, which is the end expected in the
    // original after check-in.
    XoDbOpened<XoDbLine>(copies[0], OpenMode::ForWrite)->setEndPoint({100, 6, 0});
    XoDbOpened<XoDbLine>(copies[1], OpenMode::ForWrite)->erase();
    // An entity added to model space during the edit joins the work set by itself. Its end (100,
    // 8) becomes (4, 0) in the block.
    const XoDbObjectId added = addEntity(drawing, new XoDbLine({100, 0, 0}, {100, 8, 0}));
    EXPECT_TRUE(XoDbOpened<XoDbLongTransaction>(edit)->workSetHas(added));
    drawing.journal()->beginGroup(L"REFCLOSE");
    ASSERT_EQ(manager.checkIn(edit, errors), ErrorStatus::Ok);
    drawing.journal()->endGroup();
    EXPECT_TRUE(endOf(kept).isEqualTo({3, 0, 0}));
    // Erasing the copy erases the original at check-in.
    EXPECT_TRUE(removed.isErased());
    const XoDbObjectIdArray inside = XoDbOpened<XoDbBlockTableRecord>(block)->entityIds();
    ASSERT_EQ(inside.length(), 2);
    EXPECT_TRUE(endOf(inside[1]).isEqualTo({4, 0, 0}));
    // The copies and the added line have left model space, and only the reference remains.
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds(), XoDbObjectIdArray{reference});
    EXPECT_TRUE(manager.current(&drawing).isNull());
    EXPECT_EQ(log.text, "out out! in in! ");
    EXPECT_EQ(errors.length(), 0);

    // Undo reopens the edit and restores the originals, so the transaction can be ended a second
    // time, now by abort.
    drawing.journal()->undo();
    EXPECT_EQ(manager.current(&drawing), edit);
    EXPECT_TRUE(endOf(kept).isEqualTo({1, 0, 0}));
    ASSERT_EQ(manager.abort(edit), ErrorStatus::Ok);
    // The reference is drawn again, with the removed line: its end at x = 5 appears at y = 2 * 5 =
    // 10.
    EXPECT_EQ(xogiDrawnExtents(*XoDbOpened<XoDbBlockReference>(reference), &drawing).maxPoint().y, 10);
}

TEST_F(LongTransactionTest, DoesNotCheckOutEntitiesThatAnUnevenScaleDistorts) {
    const XoDbObjectId block = addBlock(drawing, L"Door");
    const XoDbObjectId line = addEntity(drawing, new XoDbLine({0, 0, 0}, {1, 0, 0}), block),
                       circle = addEntity(drawing, new XoDbCircle({0, 0, 0}, {0, 0, 1}, 2), block);
    auto* stretched = new XoDbBlockReference({0, 0, 0}, block);
    // Doubling x alone would turn the circle into an ellipse, while a line stays a line.
    stretched->setScaleFactors({2, 1, 1});
    const XoDbObjectId reference = addEntity(drawing, stretched);
    XoDbObjectIdArray ids{line, circle};
    // An entity that can't be placed doesn't fail the call: it is listed in errors and the others
    // are checked out.
    ASSERT_EQ(manager.checkOut(edit, ids, drawing.modelSpaceId(), errors, reference), ErrorStatus::Ok);
    EXPECT_EQ(errors.length(), 1);
    EXPECT_TRUE(errors.contains(circle));
    EXPECT_EQ(manager.checkIn(edit, errors), ErrorStatus::Ok);
    EXPECT_TRUE(endOf(line).isEqualTo({1, 0, 0}));
    // The circle has no copy in the work set, but it wasn't checked out, so check-in must not take
    // it for erased.
    EXPECT_FALSE(circle.isErased());
}

TEST_F(LongTransactionTest, RefusesToCheckInADamagedEdit) {
    const XoDbObjectId block = addBlock(drawing, L"Door");
    const XoDbObjectId line = addEntity(drawing, new XoDbLine({0, 0, 0}, {1, 0, 0}), block), reference = refer(block);
    XoDbObjectIdArray ids{line};
    ASSERT_EQ(manager.checkOut(edit, ids, drawing.modelSpaceId(), errors, reference), ErrorStatus::Ok);
    {
        const XoDbOpened<XoDbLongTransaction> opened(edit, OpenMode::ForWrite);
        XoDbObjectImage damaged = *XoDbObjectAccess::stateOf(*opened);
        // Swaps the destination block for the id of a block reference, which can't contain
        // entities. The copied state is changed and written back, since the aim is a value that
        // checkOut doesn't produce.
        std::ranges::replace(damaged.ids, drawing.modelSpaceId(), reference);
        XoDbObjectAccess::restoreState(*opened, damaged);
        // Makes sure that the damage reached the intended field, as the replacement goes by value
        // and not by position.
        ASSERT_EQ(opened->destinationBlock(), reference);
    }
    EXPECT_EQ(manager.checkIn(edit, errors), ErrorStatus::DamagedDrawing);
    // Abort must still work, or the user couldn't get out of the damaged edit.
    EXPECT_EQ(manager.abort(edit), ErrorStatus::Ok);
    EXPECT_FALSE(line.isErased());
}

TEST_F(LongTransactionTest, ComponentsOfAnEditorKeepTheirIds) {
    const XoDbObjectId parent = addEntity(drawing, new XoDbLine({0, 0, 0}, {1, 0, 0}));
    const XoDbObjectId editor = addEntry(drawing, L"Editor", new XoDbDictionary);
    XoDbObjectId component;
    auto* line = new XoDbLine({0, 0, 0}, {2, 0, 0});
    // The dictionary owns this line, so it lies in no block when it is checked out.
    drawing.addObject(line, editor, component);
    line->close();
    XoDbObjectIdArray ids{component, parent};
    ASSERT_EQ(manager.checkOut(edit, ids, drawing.modelSpaceId(), errors), ErrorStatus::Ok);
    // The line itself moves to model space under its own id instead of being copied, so check-in
    // must not erase it as it would a copy.
    EXPECT_EQ(XoDbOpened<XoDbLine>(component)->ownerId(), drawing.modelSpaceId());
    EXPECT_EQ(XoDbOpened<XoDbLongTransaction>(edit)->originBlock(), drawing.modelSpaceId());
    ASSERT_EQ(manager.checkIn(edit, errors), ErrorStatus::Ok);
    EXPECT_FALSE(component.isErased());
    EXPECT_FALSE(parent.isErased());
}

TEST_F(LongTransactionTest, CheckInSavesTheFileOfAnExternalReference) {
    const std::wstring path = xoFromUtf8(testing::TempDir()) + L"edited reference.dwg";
    {
        // The scope destroys this database before the drawing attaches the file. Its model space
        // holds the reference to Inner first and the line second, hence the index 1 further down.
        XoDbDatabase file;
        const XoDbObjectId inner = addBlock(file, L"Inner");
        addEntity(file, new XoDbLine({0, 0, 0}, {1, 0, 0}), inner);
        addEntity(file, new XoDbBlockReference({0, 0, 0}, inner));
        const XoDbObjectId line = addEntity(file, new XoDbLine({0, 0, 0}, {3, 0, 0}));
        const XoDbOpened<XoDbSymbolTable> layers(file.tableId(XoDbTable::Layers), OpenMode::ForWrite);
        auto* layer = new XoDbLayerTableRecord;
        layer->setName(L"W");
        XoDbObjectId id;
        layers->add(layer, id);
        layer->close();
        XoDbOpened<XoDbLine>(line, OpenMode::ForWrite)->setLayerId(id);
        ASSERT_EQ(file.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    // A block of the same name in the host drawing, to provoke a clash with the Inner of the file.
    addBlock(drawing, L"Inner");
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"Ref", reference, &drawing), ErrorStatus::Ok);
    XoDbObjectIdArray ids =
        XoDbOpened<XoDbBlockTableRecord>(xodbFindRecord(drawing, XoDbTable::Blocks, L"Ref"))->entityIds();
    ASSERT_EQ(manager.checkOut(edit, ids, drawing.modelSpaceId(), errors, reference), ErrorStatus::Ok);
    // Secondary members are the contents of nested blocks, here the line in Inner. The loop has to
    // run before another line is added below, or the later one could replace the line it finds.
    XoDbObjectId line, inner;
    for (const XoDbLongTransaction::Member& member :
         XoDbOpened<XoDbLongTransaction>(edit)->workSet({.secondary = true}))
        if (member.isSecondary)
            inner = member.id;
        else if (member.id.runtimeClass() == XoDbLine::desc())
            line = member.id;
    EXPECT_EQ(XoDbOpened<XoDbLine>(line)->layer(), L"Ref|W");
    XoDbOpened<XoDbLine>(line, OpenMode::ForWrite)->setEndPoint({7, 0, 0});
    XoDbOpened<XoDbLine>(inner, OpenMode::ForWrite)->setEndPoint({9, 0, 0});
    addEntity(drawing, new XoDbLine({0, 0, 0}, {0, 4, 0}));
    // If the disk is full, the edit goes on, and the reference shows what its file contains.
    const auto checkIn = [&] {
        // Each attempt is its own undo step, so the undo below reverses exactly the successful
        // check-in.
        drawing.journal()->beginGroup(L"REFCLOSE");
        const ErrorStatus status = manager.checkIn(edit, errors);
        drawing.journal()->endGroup();
        return status;
    };
    XoFaults::limitWriting(100);
    EXPECT_EQ(checkIn(), ErrorStatus::DiskFull);
    XoFaults::reset();
    ASSERT_EQ(manager.current(&drawing), edit);
    // The original still has the 3 from the file, while the copy keeps the edited 7 for another
    // attempt.
    EXPECT_TRUE(endOf(ids[1]).isEqualTo({3, 0, 0}));
    EXPECT_TRUE(endOf(line).isEqualTo({7, 0, 0}));
    ASSERT_EQ(checkIn(), ErrorStatus::Ok);
    // U resumes the edit, and saving it again adds no second line.
    drawing.journal()->undo();
    ASSERT_EQ(manager.current(&drawing), edit);
    ASSERT_EQ(checkIn(), ErrorStatus::Ok);

    XoDbDatabase written({.defaultContents = false});
    ASSERT_EQ(written.readDwgFile(path.c_str(), 4), ErrorStatus::Ok);
    const XoDbObjectIdArray entities = XoDbOpened<XoDbBlockTableRecord>(written.modelSpaceId())->entityIds();
    ASSERT_EQ(entities.length(), 3);  // the new line was added only once
    EXPECT_TRUE(endOf(entities[1]).isEqualTo({7, 0, 0}));
    // The prefix "Ref|" exists only in the host drawing. In the file the layer must have its plain
    // name again.
    EXPECT_EQ(XoDbOpened<XoDbLine>(entities[1])->layer(), L"W");
    const XoDbObjectId block = xodbFindRecord(written, XoDbTable::Blocks, L"Inner");
    // The change to the secondary member has reached the nested block.
    EXPECT_TRUE(endOf(XoDbOpened<XoDbBlockTableRecord>(block)->entityIds()[0]).isEqualTo({9, 0, 0}));
    // The clash of names must not leave a renamed copy of Inner in the host.
    EXPECT_TRUE(xodbFindRecord(drawing, XoDbTable::Blocks, L"Inner_2").isNull());
    XoFile::remove(path);
    // Saving over the existing file leaves a backup beside it, which is removed too.
    XoFile::remove(xoFromUtf8(testing::TempDir()) + L"edited reference.bak");
}

}  // namespace

// A host session with helpers that add objects to its drawing.
#pragma once

#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/ed/input/InputQueue.h"
#include "host/gs/ViewState.h"
#include "tests/support/AskingTest.h"

using Token = XoEdInputToken;
using Volo::ErrorStatus;

// Fixture whose helpers create objects in the current drawing and return their ids instead of
// pointers. Nothing stays open between calls, so a test opens an object again with read or write
// when it needs it.
class DrawingTest : public AskingTest {
protected:
    // Appends to the current space, or to the given block.
    static XoDbObjectId add(std::unique_ptr<XoDbEntity> entity, XoDbObjectId block = {}) {
        XoDbObjectId id;
        // A null id, which is also the default argument, stands for the current space.
        const XoDbOpened<XoDbBlockTableRecord> owner(block.isNull() ? currentSpaceId() : block,
                                                     XoDb::OpenMode::ForWrite);
        EXPECT_EQ(owner->append(entity.get(), id), ErrorStatus::Ok);
        // After the append the drawing holds the entity. The unique_ptr must let go of it, or it
        // would delete an object that the block still lists.
        entity.release()->close();
        return id;
    }
    static XoDbObjectId addLine(const XoGePoint3d& from, const XoGePoint3d& to, XoDbObjectId block = {}) {
        return add(std::make_unique<XoDbLine>(from, to), block);
    }
    static XoDbObjectId addCircle(const XoGePoint3d& center, double radius, XoDbObjectId block = {}) {
        return add(std::make_unique<XoDbCircle>(center, XoGeVector3d::kZAxis, radius), block);
    }
    static XoDbObjectId addBox(const XoGePoint3d& corner, const XoGeVector3d& size, XoDbObjectId block = {}) {
        auto box = std::make_unique<ZelDbMassElem>();
        box->setDatabaseDefaults(xodbWorkingDatabase());
        box->setSize(size.x, size.y, size.z);
        // The location of a box is the middle of its base, not a corner. A box of 4 x 5 x 6 at
        // corner (0, 0, 0) is placed at (2, 2.5, 0), so z needs no shift.
        box->setLocation(corner + XoGeVector3d(size.x / 2, size.y / 2, 0));
        return add(std::move(box), block);
    }
    static XoDbObjectId addReference(XoDbObjectId shown, const XoGePoint3d& position = {}) {
        return add(std::make_unique<XoDbBlockReference>(position, shown));
    }
    static XoDbObjectId addBlock(const wchar_t* name) {
        XoDbBlockTableRecord* block = nullptr;
        XoDbObjectId id;
        EXPECT_EQ(Zel::createBlock(name, nullptr, block, id), ErrorStatus::Ok);
        // The new record comes back open and must be closed before others can open it by its id.
        block->close();
        return id;
    }
    static XoDbObjectId addLayer(const wchar_t* name, int colorIndex = XoCmColor::kWhite) {
        auto* layer = new XoDbLayerTableRecord;
        layer->setName(name);
        layer->setColor(XoCmColor::ofIndex(colorIndex));
        XoDbObjectId id;
        // The table is opened by a temporary and so only for this statement. The layer itself
        // stays open until it is closed below.
        XoDbOpened<XoDbSymbolTable>(xodbWorkingDatabase()->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite)
            ->add(layer, id);
        layer->close();
        return id;
    }

    template <class T = XoDbEntity>
    static XoDbOpened<T> read(XoDbObjectId id) {
        // The opener is returned by value, so in read(id)->f() the object stays open to the end of
        // the full expression. Keep the result in a variable to use the object for longer.
        return XoDbOpened<T>(id);
    }
    template <class T = XoDbEntity>
    static XoDbOpened<T> write(XoDbObjectId id) {
        return XoDbOpened<T>(id, XoDb::OpenMode::ForWrite);
    }

    static XoDbObjectIdArray entitiesOf(XoDbObjectId block = {}) {
        return read<XoDbBlockTableRecord>(block.isNull() ? currentSpaceId() : block)->entityIds();
    }
    static void lookFrom(const XoGeVector3d& direction, double height = 200) {
        XoGsViewState view = XoGsViewState::current();
        view.direction = direction;
        view.centre = {};
        // The width must be scaled before the height is overwritten, because the factor needs the
        // old height. A view of 100 x 50 set to height 200 gets the factor 4 and becomes 400 x
        // 200, which keeps its proportions.
        view.width *= height / view.height;
        view.height = height;
        EXPECT_EQ(view.store(), ErrorStatus::Ok);
    }
    std::wstring pathOf(const wchar_t* name) { return session().home() + L"/" + name; }
    // Saves a drawing that `fill` makes in a document of its own, and returns its path.
    std::wstring saveDrawing(const wchar_t* name, const std::function<void()>& fill) {
        // The callback adds to whatever space is current, so it has to run while the new document
        // is the active one. The former document is activated again at the end, so the caller goes
        // on in its own drawing.
        XoApDocument* const former = document();
        XoApDocument* const made = session().newDocument();
        fill();
        EXPECT_EQ(xoapDocManager()->saveDocumentAs(made, pathOf(name).c_str()), ErrorStatus::Ok);
        session().closeDocument(made);
        xoapDocManager()->activateDocument(former);
        return pathOf(name);
    }
};

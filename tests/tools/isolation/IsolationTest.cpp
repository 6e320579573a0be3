#include "base/data/XData.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Xrecord.h"
#include "host/ed/Variables.h"
#include "tests/tools/ShapesTest.h"
#include "tools/isolation/IsolationState.h"

namespace {

// Five lines, A to E. D is on a locked layer and E on a frozen one.
class Isolation : public ShapesTest {
protected:
    Isolation() {
        for (const double y : {0, 10, 20})
            addLine({0, y, 0}, {100, y, 0});
        run(L"LAYER Make Locked\n\nLINE 0,30 100,30\n\nLAYER Make Frozen\n\nLINE 0,40 100,40\n\n"
            L"LAYER Make 0\nLOck Locked\nFreeze Frozen\n\n");
    }

    XoDbObjectIdArray lines() const { return XoDbOpened<XoDbBlockTableRecord>(currentSpaceId())->entityIds(); }
    XoDbObjectIdArray only(char name) const { return {lines()[static_cast<size_t>(name - 'A')]}; }

    std::string hidden() const {
        std::string names;
        char name = 'A';
        for (const XoDbObjectId id : lines()) {
            if (!XoDbOpened<XoDbEntity>(id)->isVisible())
                names += name;
            ++name;
        }
        return names;
    }
    // The group codes of the stored list, and the value of a 70 item.
    std::string storedItems() const {
        XoDbObjectId id;
        if (getIsolationXrecordId(database(), id) != ErrorStatus::Ok)
            return "none";
        std::string text;
        for (const resbuf* item = XoDbOpened<XoDbXrecord>(id)->peek(); item; item = item->next)
            text += std::to_string(item->type) + (item->type == 70 ? "=" + std::to_string(item->int16) : "") + " ";
        return text;
    }
    size_t flagged() const {  // counts the objects that have extended data of the isolation commands
        size_t count = 0;
        database()->forEachObject(XoDbObject::desc(), [&](XoDbObjectId id) {
            const XoDbOpened<XoDbObject> object(id);
            count += object && XoResbufPtr(object->extendedData(L"ZEL_ISOLATEDOBJECTS_XDATA"));
        });
        return count;
    }
    static int isolateMode() {
        resbuf value;
        EXPECT_EQ(xoedGetVar(L"ZELOBJECTISOLATEMODE", &value), XoResult::Normal);
        return value.int16;
    }
    bool restoreSaysNothingIsHidden() {
        output();
        inCommand([&] { restoreIsolatedObjects(database()); });
        return said(L"no hidden objects");
    }
};

}  // namespace

TEST_F(Isolation, StoredStateSurvivesReopeningAndIncludesLockedLayers) {
    inCommand([&] { hideObjectsInCurrentLayout(database(), only('A'), false); });
    EXPECT_EQ(hidden(), "BCD");
    EXPECT_EQ(storedItems(), "340 340 340 ");
    EXPECT_EQ(flagged(), 3u);

    saveAndReopen();
    EXPECT_EQ(hidden(), "BCD");
    inCommand([&] { unhideObjectsInCurrentLayout(database()); });
    EXPECT_EQ(hidden(), "");
    EXPECT_EQ(flagged(), 0u);
    EXPECT_EQ(storedItems(), "340 340 340 ") << "showing again leaves the list";

    inCommand([&] { hideObjectsInCurrentLayout(database(), only('D'), true); });
    EXPECT_EQ(hidden(), "D");
    EXPECT_EQ(storedItems(), "340 340 340 340 ");
    ZelObjectIdSet ids;
    getIsolatedObjectIds(database(), ids);
    EXPECT_EQ(ids.size(), 3u);

    EXPECT_FALSE(restoreSaysNothingIsHidden());
    EXPECT_EQ(hidden(), "");
    EXPECT_EQ(flagged(), 0u);
    EXPECT_EQ(storedItems(), "70=-1 ");
    EXPECT_FALSE(hasIsolatedObjects(database()));
    EXPECT_TRUE(restoreSaysNothingIsHidden());

    inCommand([&] { hideObjectsInCurrentLayout(database(), only('B'), true); });
    EXPECT_EQ(storedItems(), "340 ") << "a new list replaces the cleared one";
    run(L"U ");
    EXPECT_EQ(hidden() + storedItems(), "70=-1 ");
}

TEST_F(Isolation, HidingNothingStoresNothingAndViewportsStay) {
    inCommand([&] { hideObjectsInCurrentLayout(database(), only('E'), true); });
    EXPECT_EQ(hidden() + storedItems(), "none");
    EXPECT_FALSE(restoreSaysNothingIsHidden());

    run(L"SETVAR TILEMODE 0 ");
    ASSERT_NE(currentSpaceId(), database()->modelSpaceId());
    const XoDbObjectId viewport = append(std::make_unique<XoDbViewport>());
    const XoDbObjectId line = addLine({0, 0, 0}, {1, 1, 0});
    inCommand([&] { hideObjectsInCurrentLayout(database(), ZelObjectIdSet(), false); });
    EXPECT_TRUE(XoDbOpened<XoDbEntity>(viewport)->isVisible());
    EXPECT_FALSE(XoDbOpened<XoDbEntity>(line)->isVisible());
    EXPECT_EQ(storedItems(), "340 ");
}

TEST_F(Isolation, CommandsHandTheSelectionToTheHostAndSetTheMode) {
    runOn(only('A'), L"ZelIsolateObjects ");
    EXPECT_EQ(hidden(), "BCDE");
    EXPECT_EQ(isolateMode(), 1);
    run(L"ZelUnIsolateObjects ");
    EXPECT_EQ(hidden(), "");
    EXPECT_EQ(isolateMode(), 0);

    run(L"ZelHideObjects 50,10\n\n");
    EXPECT_EQ(hidden(), "B");
    run(L"HIDEOBJECTS 50,20\n\n");
    EXPECT_EQ(hidden(), "BC") << "the earlier selection is not used again";

    session().type(L"ZelHideObjects ");
    session().feed(Token::cancel());
    run(L"50,0\n\n");
    EXPECT_EQ(hidden(), "ABC") << "after a cancel, the host's command asks";

    inCommand([&] { hideObjectsInCurrentLayout(database(), only('D'), true); });
    run(L"ZelUnIsolateObjects ");
    EXPECT_EQ(hidden(), "D");
    EXPECT_EQ(isolateMode(), 1) << "the stored list counts too";
}

TEST_F(Isolation, OnlyADocumentWithoutALongTransactionIsOutsideOne) {
    EXPECT_TRUE(documentNotInLongTransaction(database()));
    EXPECT_FALSE(documentInLongTransaction(database()));
    EXPECT_TRUE(documentInLongTransaction(nullptr));

    XoDbObjectId block;
    XoDbBlockTableRecord* record = nullptr;
    ASSERT_EQ(Zel::createBlock(L"Desk", database(), record, block), ErrorStatus::Ok);
    record->close();
    ASSERT_EQ(Zel::moveIntoBlock({addLine({0, -50, 0}, {10, -50, 0})}, block, {}), ErrorStatus::Ok);
    append(std::make_unique<XoDbBlockReference>(XoGePoint3d(), block));
    run(L"REFEDIT 5,-50\n\n");
    EXPECT_TRUE(documentInLongTransaction(database()));
    run(L"REFCLOSE D\n");
    EXPECT_FALSE(documentInLongTransaction(database()));
}

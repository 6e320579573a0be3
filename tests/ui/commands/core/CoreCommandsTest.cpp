/*
 * Tries small commands and menus on drawings that each test builds for itself. The results are
 * read where a user would meet them: in the context menu, the printed text, the selection and the
 * visibility of objects. Most setups contain objects that a command must leave out or leave alone
 * next to those it works on, so the expected values only come out if it tells them apart.
 */
#include "base/layout/Hosts.h"
#include "base/profiles/Polygon.h"
#include "base/session/Session.h"
#include "host/db/Reactors.h"
#include "host/db/entities/Text.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/xref/ExternalReferences.h"
#include "tests/graphics/DrawingTest.h"
#include "util/selection/Pickfirst.h"

namespace {

class CoreCommands : public DrawingTest {
protected:
    static XoDbObjectId addText() { return add(std::make_unique<XoDbText>(XoGePoint3d(), L"Note")); }
};

bool has(const std::wstring& text, std::wstring_view part) {
    return text.find(part) != std::wstring::npos;
}

}  // namespace

TEST_F(CoreCommands, MenuDependsOnExactCommonClass) {
    const XoDbObjectId line = addLine({0, 0, 0}, {1, 0, 0}), other = addLine({0, 1, 0}, {1, 1, 0}), text = addText();
    EXPECT_TRUE(has(menuOf({line}), L"Join"));
    // Two lines share their class, and still Join is only offered for a single one.
    EXPECT_FALSE(has(menuOf({line, other}), L"Join"));
    EXPECT_TRUE(has(menuOf({text}), L"Edit Text"));
    EXPECT_TRUE(has(menuOf({text}), L"Annotation Scales >"));
    EXPECT_FALSE(has(menuOf({text, line}), L"Edit Text"));

    bool wasSent = false;
    // A command of this name stands in for the one that the menu item sends, so the test sees the
    // call without joining anything.
    session().defineCommand(L"CurveJoin", 0, [&] { wasSent = true; });
    session().feed(Token::select({line}));
    session().feed(Token::rightClick({0, 0}));
    session().feed(Token::menu(L"Join"));
    run();
    EXPECT_TRUE(wasSent);
}

TEST_F(CoreCommands, CountsEntitiesWithAndWithoutTheContentsOfBlocks) {
    const std::wstring overlay = saveDrawing(L"overlay.dwg", [] { addCircle({}, 1); });
    const XoDbObjectId block = addBlock(L"B");
    // Three lines go to the drawing itself and two into the block, which is inserted twice below.
    for (const XoDbObjectId owner : {XoDbObjectId(), XoDbObjectId(), XoDbObjectId(), block, block})
        addLine({0, 0, 0}, {1, 0, 0}, owner);
    for (int i = 0; i < 2; ++i) {
        addCircle({}, 1);
        addReference(block);
    }
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefOverlay(overlay.c_str(), L"", reference), ErrorStatus::Ok);

    run(L"ZelEntityCount No\n");
    EXPECT_TRUE(
        said(L"\nObject Count Start\nXoDbBlockReference -> [2]\nXoDbBlockReference  As XRef -> [1]"
             L"\nXoDbCircle -> [2]\nXoDbLine -> [3]\nObject Count End"));
    // With contents, references are replaced by what they show: 3 lines plus twice 2 make 7, and 2
    // circles plus the one in the overlay make 3.
    run(L"ZelEntityCount \n");
    EXPECT_TRUE(said(L"\nObject Count Start\nXoDbCircle -> [3]\nXoDbLine -> [7]\nObject Count End"));
}

TEST_F(CoreCommands, SelectsVisibleObjectsWithSameLayerAndBlock) {
    const XoDbObjectId a = addBlock(L"A"), b = addBlock(L"B"), otherLayer = addLayer(L"L2");
    const XoDbObjectId first = addReference(a), second = addReference(a);
    // The next four objects must each be left out for one reason: hidden, on another layer, of
    // another block, or no reference at all.
    write(addReference(a))->setVisible(false);
    write(addReference(a))->setLayerId(otherLayer);
    addReference(b);
    addLine({0, 0, 0}, {1, 0, 0});

    session().feed(Token::select({first}));
    run(L"ZelSelectSimilar\n");
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    EXPECT_EQ(selected, XoDbObjectIdArray({first, second}));

    xodbSwitchTileMode(*database(), false);
    auto made = std::make_unique<XoDbViewport>();
    made->setWidth(50);
    made->setHeight(50);
    const XoDbObjectId viewport = add(std::move(made));
    session().feed(Token::select({viewport}));
    run(L"ZelSelectSimilar\n");
    Zelu::getPickfirstIds(selected);
    EXPECT_EQ(selected, XoDbObjectIdArray({viewport})) << "and not the overall viewport of the layout";
}

TEST_F(CoreCommands, VisualAuditShowsOnlyLineworkUntilAnswered) {
    const XoDbObjectId layer = addLayer(L"Locked"), block = addBlock(L"B");
    const XoDbObjectId text = addText(), box = addBox({}, {1, 1, 1}, block), line = addLine({0, 0, 0}, {1, 0, 0});
    const XoDbObjectId hiddenBefore = addText();
    const XoDbObjectId reference = addReference(block);
    XoDbObjectId attached;
    ASSERT_EQ(xoedXrefAttach(saveDrawing(L"other.dwg", [] { addText(); }).c_str(), L"", attached), ErrorStatus::Ok);
    const XoDbObjectId foreignText = entitiesOf(read(attached)->shownBlockId()).front();
    write(hiddenBefore)->setVisible(false);
    write(text)->setLayerId(layer);
    write<XoDbLayerTableRecord>(layer)->setLocked(true);
    // One digit for each object, in the order of the list below. While the command waits, "00100"
    // means that only the line is shown. Afterwards "11101" means that the text hidden from the
    // start has stayed hidden.
    const auto visibility = [&] {
        std::string flags;
        for (const XoDbObjectId id : {text, box, line, hiddenBefore, foreignText})
            flags += read(id)->isVisible() ? '1' : '0';
        return flags;
    };

    // Counts the notifications of the block's reference. The box inside the block changes, but the
    // reference is what has to be drawn again.
    struct : XoDbObjectReactor {
        void modified(const XoDbObject*) override { ++count; }
        int count = 0;
    } regenerations;
    read(reference)->addReactor(&regenerations);

    for (const Token& answer : {Token::enter(), Token::cancel()}) {
        std::string during;
        // The mark is cleared before each run, so that the check below shows that hiding and
        // restoring leave the drawing unmodified.
        database()->setModified(false);
        session().type(L"ZelVisualAudit\n");
        session().check([&] { during = visibility(); });
        session().feed(answer);
        run();
        EXPECT_EQ(during, "00100");
        EXPECT_EQ(visibility(), "11101");
        EXPECT_TRUE(read<XoDbLayerTableRecord>(layer)->isLocked());
        // One notification comes from hiding and one from restoring. The count goes back to 0 for
        // the next answer.
        EXPECT_EQ(std::exchange(regenerations.count, 0), 2);
        EXPECT_FALSE(database()->isModified());
    }
    // The reactor is a local variable, so it must be removed before the test ends and the
    // reference is left with a dangling pointer.
    read(reference)->removeReactor(&regenerations);
}

TEST_F(CoreCommands, EditsTheDescriptionOfProductObjectsOnly) {
    const XoDbObjectId box = addBox({}, {1, 1, 1}), line = addLine({0, 0, 0}, {1, 0, 0});
    // Chooses the object by its handle instead of a click. The answer is empty where the command
    // refuses the object before it asks for a text.
    const auto describe = [&](XoDbObjectId id, const std::wstring& answer) {
        run(L"ZelDescript\n\n" + id.handle().text() + L"\n" + answer);
    };
    describe(box, L"North wing\n");
    // An empty answer must keep the description that is already there, not clear it.
    describe(box, L"\n");
    EXPECT_EQ(read<ZelDbEntity>(box)->description(), L"North wing");
    describe(line, L"");
    EXPECT_TRUE(said(L"has no description"));
    write<XoDbLayerTableRecord>(read(box)->layerId())->setLocked(true);
    describe(box, L"");
    EXPECT_TRUE(said(L"locked layer"));
}

TEST_F(CoreCommands, MessagesHaveANameForEveryKindOfHost) {
    // Going through the registered classes means that a new kind of host is covered without a
    // change here. It fails if its display name is just its class name.
    for (const XoRxClass* const kind : xorxAllClasses())
        if (kind->isDerivedFrom(ZelDbNodeHost::desc())) {
            EXPECT_NE(Zel::displayName(kind), kind->name());
        }
}

TEST_F(CoreCommands, DisplayDxfNameDefaultsToOppositeSetting) {
    // Enter accepts the default, which is the opposite of the current setting. Running the command
    // twice therefore switches the names over and back, and leaves the setting as it was.
    run(L"ZelDisplayDxfName\n\n");
    EXPECT_EQ(Zel::displayName(ZelDbPolygon::desc()), L"ZEL_POLYGON");
    run(L"ZelDisplayDxfName\n\n");
    EXPECT_EQ(Zel::displayName(ZelDbPolygon::desc()), L"Polygon");
}

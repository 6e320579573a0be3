/*
 * Checks which block a reference shows for a viewing direction, where it is placed, how its
 * attributes follow the definition and what happens when a definition contains itself. The fixture
 * builds blocks, then a definition that assigns them to directions, then references that stay
 * outside the drawing, and it measures the extents of what a reference streams. Lines of different
 * length tell the blocks apart. The helpers close what they add, because a later step opens it
 * again by id, often for write.
 */
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Append.h"
#include "base/display/CollectingStreams.h"
#include "base/geometry/Constants.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;

class MvBlocks : public BaseTest {
protected:
    XoDbObjectId block(const wchar_t* name) {
        XoDbBlockTableRecord* record = nullptr;
        XoDbObjectId id;
        EXPECT_EQ(Zel::createBlock(name, m_database, record, id), ErrorStatus::Ok);
        record->close();
        return id;
    }
    static XoDbObjectId addTo(XoDbObjectId block, XoDbEntity* entity) {
        XoDbObjectId id;
        EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(block, kWrite)->append(entity, id), ErrorStatus::Ok);
        // The drawing owns the entity once it is appended, so it is closed here and not deleted.
        entity->close();
        return id;
    }
    XoDbObjectId lineBlock(const wchar_t* name, double length) {
        const XoDbObjectId id = block(name);
        addTo(id, new XoDbLine({}, {length, 0, 0}));
        return id;
    }
    ErrorStatus show(XoDbObjectId definition, const std::vector<ZelViewBlock>& viewBlocks) {
        const XoDbObjectId representation = Zel::mvBlockRepresentation(m_database, ZelDbDispRepMvBlockRef::desc());
        return XoDbOpened<ZelDbMvBlockDef>(definition, kWrite)->setViewBlockSet({representation, viewBlocks});
    }
    XoDbObjectId define(const wchar_t* name, const std::vector<ZelViewBlock>& viewBlocks) {
        auto* const definition = new ZelDbMvBlockDef;
        XoDbObjectId id;
        EXPECT_EQ(ZelDbMvBlockDefDictionary(m_database).add(name, definition, &id), ErrorStatus::Ok);
        // Has to come before show(), which opens the same definition for write.
        definition->close();
        EXPECT_EQ(show(id, viewBlocks), ErrorStatus::Ok);
        return id;
    }
    std::unique_ptr<ZelDbMvBlockRef> reference(XoDbObjectId definition) {
        auto made = std::make_unique<ZelDbMvBlockRef>();
        made->setDatabaseDefaults(m_database);
        EXPECT_EQ(made->setDefinition(definition), ErrorStatus::Ok);
        return made;
    }
    // Works on a reference that is not in the drawing; the pushed direction decides which view
    // block is streamed.
    XoDbExtents drawn(ZelDbMvBlockRef& shown, const XoGeVector3d& toViewer) {
        ZelStreamExtents stream(m_database);
        stream.pushViewDirection(toViewer);
        stream.streamEntity(&shown);
        return stream.extents();
    }
};

TEST_F(MvBlocks, ViewBlockDependsOnTheDirectionInTheAxesOfTheReference) {
    const auto turned =
        reference(define(L"Desk", {ZelViewBlock::seenFrom(lineBlock(L"T", 1), {ZelViewBlock::kTop}),
                                   ZelViewBlock::seenFrom(lineBlock(L"F", 2), {ZelViewBlock::kFront}),
                                   ZelViewBlock::seenFrom(lineBlock(L"O", 3), {ZelViewBlock::kOther})}));
    turned->setRotation(ZelGe::quarterTurn);
    const struct {
        const char* name;
        XoGeVector3d toViewer;
        double length;
    } cases[] = {
        {"top", {0, 0, 1}, 1}, {"its front", {1, 0, 0}, 2}, {"its left", {0, -1, 0}, 0}, {"oblique", {1, 1, 1}, 3}};
    // The quarter turn lays the lines along y, so their length is read there. It also turns the
    // directions: world +x is (0, -1, 0) in the axes of the reference, its front, and world -y is
    // (-1, 0, 0), its left. No view block is given for the left, and kOther does not step in for
    // it, so the size is 0.
    for (const auto& c : cases)
        EXPECT_NEAR(drawn(*turned, c.toViewer).size().y, c.length, 1e-9) << c.name;
}

TEST_F(MvBlocks, OffsetInWorldUnitsIgnoresScaleAndBlockOrigin) {
    const XoDbObjectId top = lineBlock(L"T", 3);
    XoDbOpened<XoDbBlockTableRecord>(top, kWrite)->setOrigin({1, 0, 0});
    const auto shown = reference(define(L"Desk", {{top}}));
    shown->setRotation(ZelGe::quarterTurn);
    shown->blockRefSetScale(XoGeScale3d(2, 2, 2));
    shown->setViewBlockOffset(top, {10, 0, 0});
    // Measured from the block origin at 1, the line runs from -1 to 2, scaled by 2 from -2 to 4,
    // and the turn puts that on y. The offset of 10 is added last, neither scaled nor turned. In
    // the same way the point (3, 0, 0) ends at y = (3 - 1) * 2 = 4.
    EXPECT_TRUE(drawn(*shown, {0, 0, 1}).minPoint().isEqualTo({10, -2, 0}));
    EXPECT_TRUE((shown->viewBlockToWorld(top) * XoGePoint3d(3, 0, 0)).isEqualTo({10, 4, 0}));
}

TEST_F(MvBlocks, UpdateKeepsEditedAttributesAndClonesAreIndependent) {
    const XoDbObjectId top = block(L"T");
    addTo(top, new XoDbAttributeDefinition({1, 0, 0}, L"a", L"A", L"First"));
    const XoDbObjectId second = addTo(top, new XoDbAttributeDefinition({2, 0, 0}, L"b", L"Room:Name", L"Second"));
    const auto original = reference(define(L"Tag", {{top}}));
    EXPECT_TRUE(original->isScheduleTag(false));
    original->changeAttributes([](XoDbAttribute& attribute) {
        attribute.setTextString(L"typed");
        attribute.setPosition({9, 9, 0});
        attribute.setHeight(7);
    });
    // Cloned after the edits, so both references carry the typed text, the position (9, 9, 0) and
    // the height 7. The update below must change the copy alone.
    const std::unique_ptr<ZelDbMvBlockRef> copy(xoCast<ZelDbMvBlockRef>(original->clone()));
    XoDbOpened<XoDbText>(second, kWrite)->setPosition({3, 0, 0});
    addTo(top, new XoDbAttributeDefinition({4, 0, 0}, L"c", L"C", L"Third"));

    ASSERT_EQ(copy->updateFromDefinition({.resetsStyleAndEffects = true}), ErrorStatus::Ok);
    // The first attribute keeps its edited position because its definition stayed where it was,
    // while the second follows its own to (3, 0, 0). Typed text is kept, the height goes back from
    // 7 to 1, and the definition added last gives the copy a third attribute.
    EXPECT_TRUE(copy->attribute(top, 0)->text->position().isEqualTo({9, 9, 0}));
    EXPECT_TRUE(copy->attribute(top, 1)->text->position().isEqualTo({3, 0, 0})) << "its definition has moved";
    EXPECT_EQ(copy->attribute(top, 1)->text->textString(), L"typed");
    EXPECT_EQ(copy->attribute(top, 1)->text->height(), 1);
    EXPECT_EQ(copy->attribute(top, 2)->text->textString(), L"c");
    EXPECT_EQ(original->attribute(top, 1)->text->height(), 7);
    EXPECT_EQ(original->attribute(top, 2), nullptr);
}

TEST_F(MvBlocks, AnotherDefinitionReplacesDefaultTextsButKeepsEnteredOnes) {
    const auto defineWith = [&](const wchar_t* name, const wchar_t* type) {
        const XoDbObjectId top = block(name);
        addTo(top, new XoDbAttributeDefinition({}, type, L"TYPE", L""));
        addTo(top, new XoDbAttributeDefinition({}, L"-", L"NUMBER", L""));
        return define(name, {{top}});
    };
    const XoDbObjectId desk = defineWith(L"Desk", L"Desk160"), chair = defineWith(L"Chair", L"Chair12");
    const auto shown = reference(desk);
    const auto texts = [&] {
        std::wstring all;
        shown->forEachAttribute([&](const XoDbAttribute& text) { all += text.textString() + L" "; });
        return all;
    };
    const auto enter = [&](const wchar_t* tag, const wchar_t* entered) {
        shown->changeAttributes([&](XoDbAttribute& text) {
            if (text.tag() == tag)
                text.setTextString(entered);
        });
    };
    // TYPE still has its default Desk160, so it changes to Chair12 with the definition, while the
    // entered 7 stays. Once Stool has been typed over the default, it survives the change back to
    // Desk.
    enter(L"NUMBER", L"7");
    shown->setDefinition(chair);
    EXPECT_EQ(texts(), L"Chair12 7 ");
    enter(L"TYPE", L"Stool");
    shown->setDefinition(desk);
    EXPECT_EQ(texts(), L"Stool 7 ");
}

TEST_F(MvBlocks, DefinitionCannotShowItself) {
    const XoDbObjectId top = lineBlock(L"T", 1), definition = define(L"Desk", {{top}});
    const XoDbObjectId inner = block(L"Inner"), outer = block(L"Outer");
    // Prepares a circle through plain block references: Desk would show Outer, which holds Inner,
    // which holds a reference to Desk. Looking only at the direct contents of Outer would not find
    // it.
    addTo(inner, reference(definition).release());
    addTo(outer, new XoDbBlockReference({}, inner));
    EXPECT_EQ(show(definition, {{top}, {outer}}), ErrorStatus::BlockInsideItself);

    addTo(top, reference(definition).release());  // as a block edit or a damaged file can bring about
    // Drawing has to come to an end despite the circle, and the nested reference adds nothing to
    // the line of length 1.
    EXPECT_NEAR(drawn(*reference(definition), {0, 0, 1}).size().x, 1, 1e-9);
}

}  // namespace

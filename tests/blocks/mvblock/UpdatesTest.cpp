// Multi-view blocks after something that they show has changed.
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/Frames.h"
#include "base/entity/EntRef.h"
#include "base/entity/MassElem.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Field.h"
#include "tests/blocks/MvBlocksTest.h"

using Volo::ErrorStatus;

namespace {

using MvBlockUpdates = MvBlocksTest;

// Counts its evaluations.
class Counter : public XoDbFieldEvaluator {
public:
    // addField gives its fields the evaluator name Counter, so their evaluations end up in this
    // object.
    Counter() { xodbRegisterFieldEvaluator(L"Counter", this); }
    ErrorStatus evaluate(const XoDbField&, XoDbObjectId, int, std::wstring& text) override {
        // The text is the number of evaluations so far. A command that evaluates one field twice
        // therefore shows a number that is too high, and the test fails.
        text = std::to_wstring(++m_count);
        return ErrorStatus::Ok;
    }

private:
    // It is raised before it is written, so the first text is "1".
    int m_count = 0;
};

// Builds the chain that ties a field to an attribute: the extension dictionary of the host holds a
// dictionary under kXoDbFieldKey, and that one holds the field under the tag of the attribute. The
// tag must be spelled as in the attribute definition, since it is the one link between the two.
void addField(XoDbObjectId host, const wchar_t* attributeTag) {
    constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;
    XoDbObjectId ignored;
    const XoDbOpened<XoDbObject> object(host, kWrite);
    ASSERT_EQ(object->makeExtensionDictionary(), ErrorStatus::Ok);
    auto* const fields = new XoDbDictionary;
    ASSERT_EQ(XoDbOpened<XoDbDictionary>(object->extensionDictionaryId(), kWrite)->add(kXoDbFieldKey, fields, ignored),
              ErrorStatus::Ok);
    auto* const field = new XoDbField;
    field->set(L"Counter", L"");
    ASSERT_EQ(fields->add(attributeTag, field, ignored), ErrorStatus::Ok);
    // The two new objects are held by plain pointers and are still open after they were added, so
    // they are closed by hand, the inner one first.
    field->close();
    fields->close();
}

}  // namespace

// NUMBER alone gets a field, so NOTE has to keep its default "-". The joined texts thus show both
// that the field was evaluated and that the other attribute was left alone: "1-" after the first
// command, "2-" after the second.
TEST_F(MvBlockUpdates, RelationCommandsEvaluateTheFieldsOfAttributes) {
    Counter counter;
    const XoDbObjectId top = block(L"TOP");
    addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"-", L"NUMBER", L"Number"));
    addTo(top, new XoDbAttributeDefinition({0, 2, 0}, L"-", L"NOTE", L"Note"));
    const XoDbObjectId reference = place(define(L"DESK", top));
    addField(reference, L"NUMBER");
    const auto texts = [&] {
        std::wstring shown;
        Reference(reference)->forEachAttribute([&](const XoDbAttribute& text) { shown += text.textString(); });
        return shown;
    };
    run(L"ZelObjRelUpdateAll ");
    EXPECT_EQ(texts(), L"1-");
    runOn({reference}, L"ZelObjRelUpdate ");
    EXPECT_EQ(texts(), L"2-");

    XoDbBlockTableRecord* room = nullptr;
    XoDbObjectId roomId;
    ASSERT_EQ(Zel::createBlock(L"ROOM", database(), room, roomId), ErrorStatus::Ok);
    room->close();
    // From here on the reference with the field lies inside ROOM, and the last command is given a
    // reference to ROOM, so it has to reach the attributes of nested references as well.
    ASSERT_EQ(Zel::moveIntoBlock({reference}, roomId, {}), ErrorStatus::Ok);
    XoDbObjectIdArray nested;
    // The id is read from the contents of ROOM, so the check below doesn't depend on the moved
    // reference keeping its old id.
    Zel::blockEntityIds(roomId, nested);
    runOn({add(std::make_unique<XoDbBlockReference>(XoGePoint3d(), roomId))}, L"ZelObjRelUpdate ");
    // Exactly one more than the 2 above: the move evaluated nothing, and the update evaluated the
    // nested field once.
    EXPECT_EQ(std::wstring(Reference(nested.front())->attribute(top, 0)->text->textString()), L"3");
}

// Both references hang on a curve, one on a line and one on a circle. Their definition is made
// larger in two ways, and then the curves are moved so that the anchors place the references anew.
// The frames may differ from the earlier ones by that move alone; an anchor that made up for the
// new size would shift the reference along its curve.
TEST_F(MvBlockUpdates, AnchoredReferencesThatGetAnotherSizeStayInPlace) {
    const XoDbObjectId top = block(L"TOP"), definition = define(L"DESK", top),
                       hosts[] = {draw(L"LINE 0,0 100,0 \n"), draw(L"CIRCLE 200,0 20 ")};
    addTo(block(L"WIDE"), new XoDbLine({}, {50, 0, 0}));
    XoDbObjectIdArray references;
    for (const XoDbObjectId host : hosts) {
        auto anchor = std::make_unique<ZelDbCurveAnchor>();
        anchor->setHostId(host);
        anchor->setPositionAlongCurve({ZelDbCurveAnchor::kMiddle, 30, ZelDbCurveAnchor::kStart});
        references.append(place(definition));
        ASSERT_EQ(Reference(references.back(), kWrite)->setAnchor(std::move(anchor)), ErrorStatus::Ok);
    }

    database()->header().set(XoDbSetting::ExtendedNames, 0);  // otherwise names extend to the end of the line
    for (const wchar_t* const change : {L"INSERT TOP\n0,50\n\n\nREFEDIT 1,50\n\nLINE 0,50 20,50 \nREFCLOSE S\n",
                                        L"-ZelMvBlockDefine Edit DESK Graphics Modify 1 Add WIDE \n\n\n\n\n"}) {
        const double length = Reference(references[0])->anchoredExtents().size().x;
        // Collected anew in each round, because the move at the end of the first round has already
        // shifted the references by 10.
        std::vector<XoGeMatrix3d> before;
        for (const XoDbObjectId id : references)
            before.push_back(Reference(id)->localToWorld());
        run(change);
        // Makes sure that the change has really widened the reference; otherwise the comparison of
        // frames would prove nothing.
        EXPECT_GT(Reference(references[0])->anchoredExtents().size().x, length) << xoToUtf8(change);
        runOn({hosts[0], hosts[1]}, L"MOVE 0,0 0,10 ");
        // The translation stands on the left, so it acts in world coordinates, whatever way the
        // reference on the circle is turned.
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_TRUE(Zel::isSameFrame(Reference(references[i])->localToWorld(),
                                         XoGeMatrix3d::translation({0, 10, 0}) * before[i]))
                << xoToUtf8(change) << i;
    }
}

// Bodies are flat in the plan, and nested references show other blocks there.
TEST_F(MvBlockUpdates, AnchoredObjectsHangAtTheirHeightInEveryView) {
    // The top of each object is anchored at height 20. As the cabinets and the line in FRONT reach
    // up to 9, each location must come out at 20 - 9 = 11, from whatever side the drawing is
    // viewed.
    constexpr double kHeight = 9;
    // Makes a new element for each call. One goes into the block CABINETS, the other becomes the
    // target of an entity reference.
    const auto cabinet = [] {
        auto made = std::make_unique<ZelDbMassElem>();
        made->setSize(6, 4, kHeight);
        return made;
    };
    const XoDbObjectId cabinets = block(L"CABINETS"), group = block(L"GROUP"), plan = block(L"PLAN"),
                       front = block(L"FRONT"), host = draw(L"LINE 0,0 100,0 \n");
    addTo(cabinets, cabinet().release());
    addTo(front, new XoDbLine({}, {50, 0, kHeight}));
    const XoDbObjectId both = define(L"BOTH", plan), upright = define(L"UPRIGHT", front);
    const auto show = [&](XoDbObjectId definition, const std::vector<ZelViewBlock>& viewBlocks) {
        XoDbOpened<ZelDbMvBlockDef>(definition, kWrite)
            ->setViewBlockSet({Zel::mvBlockRepresentation(database(), ZelDbDispRepMvBlockRef::desc()), viewBlocks});
    };
    // BOTH adds the flat PLAN for the view from the top. UPRIGHT has nothing but this view block,
    // so the plan shows none of it.
    const ZelViewBlock fromFront = ZelViewBlock::seenFrom(front, {ZelViewBlock::kFront, ZelViewBlock::kOther});
    show(both, {ZelViewBlock::seenFrom(plan, {ZelViewBlock::kTop}), fromFront});
    show(upright, {fromFront});
    auto* const nested = new ZelDbMvBlockRef;
    nested->setDefinition(both);
    addTo(group, nested);
    // Here x is the expected location along the host, which the moves below don't change because
    // they run along y.
    const struct {
        const char* name;
        XoDbObjectId id;
        double x;
    } cases[] = {{"a multi-view block", place(define(L"CABINETS", cabinets)), 30},
                 {"a group of them", place(define(L"GROUP", group)), 28.5},
                 {"an entity reference", add(std::make_unique<ZelDbEntRef>(add(cabinet()))), 30},
                 {"one that the plan doesn't show", add(std::make_unique<ZelDbEntRef>(place(upright))), 30}};
    for (const auto& c : cases) {
        auto anchor = std::make_unique<ZelDbCurveAnchor>();
        anchor->setHostId(host);
        anchor->setPositionAlongCurve({ZelDbCurveAnchor::kMiddle, 30, ZelDbCurveAnchor::kStart});
        anchor->setPositionVertical({ZelDbCurveAnchor::kTop, 20});
        ASSERT_EQ(Anchorable(c.id, kWrite)->setAnchor(std::move(anchor)), ErrorStatus::Ok);
    }
    // The views are from the top, aslant and from the front. The host is moved after each change
    // of view, so that the anchors work out the height again under the new direction.
    for (const XoGeVector3d& direction : {XoGeVector3d(0, 0, 1), XoGeVector3d(1, 1, 1), XoGeVector3d(0, -1, 0)}) {
        lookFrom(direction);
        runOn({host}, L"MOVE 0,0 0,10 ");
        for (const auto& c : cases) {
            const XoGePoint3d location = Anchorable(c.id)->location();
            EXPECT_NEAR(location.z, 20 - kHeight, 1e-9) << c.name << " from " << direction.x << "," << direction.y;
            EXPECT_NEAR(location.x, c.x, 1e-9) << c.name;
        }
    }
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    // This is the entity reference to a cabinet 9 high. Its own box has no height at all, so the 9
    // that it hangs by can't be read from these extents.
    ASSERT_TRUE(Anchorable(cases[2].id)->localExtents(corner, edges));
    EXPECT_EQ(edges[2].length(), 0) << "tags lie in the plan";
}

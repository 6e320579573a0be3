/*
 * Drives grips through a test session and checks what they leave in the drawing, for block
 * references with attributes, view block offsets, annotation scales and anchors. A test places an
 * object and keeps its id in m_id; grips() asks the grip manager what that object offers at that
 * moment, and use() or dragBy() feeds the selection, the click on the grip and the tokens after
 * it. Results are read back from the database or from recorded drawing. Which grips exist depends
 * on the edit state of the reference, so a test enters that state first and fetches the grips
 * again once it has changed.
 */
#include "base/entity/MassElem.h"
#include "base/geometry/Constants.h"
#include "base/grip/EditMode.h"
#include "base/grip/GripManager.h"
#include "blocks/grips/MvBlockAttributeGrips.h"
#include "blocks/grips/ObjectAnchorGrip.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "host/gi/DrawRecorder.h"
#include "tests/blocks/MvBlocksTest.h"

using Volo::ErrorStatus;

namespace {

// Indexes in the order in which placeWithAttributes adds the definitions. The location and
// rotation grips come in the same order, so the index serves for them too.
constexpr int kNote = 0, kTag = 1;

class BlockGrips : public MvBlocksTest {
protected:
    // A reference at 100,0, turned by 90 degrees and scaled by 2, with a multi-line and a single-line attribute.
    void placeWithAttributes() {
        m_block = block(L"TOP");
        auto* const note = new XoDbAttributeDefinition({0, 20, 0}, L"one two three four five", L"NOTE", L"Note");
        note->setMultiLine(true);
        // Block units: at scale 2 the line is 20 long in the world.
        note->setMultiLineWidth(10);
        note->setVerticalMode(XoDbText::kTop);
        note->setAlignmentPoint({0, 20, 0});
        addTo(m_block, note);
        addTo(m_block, new XoDbAttributeDefinition({2, 1, 0}, L"101", L"TAG", L"Tag"));
        // A block point x,y lands at 100 - 2y, 2x, so the tag at 2,1 is found at 98,4. The
        // expected values in the tests follow from this mapping.
        m_id = place(define(L"DESK", m_block), {100, 0, 0}, ZelGe::quarterTurn, 2);
    }
    // Gives a copy, which can be read after the reference is closed; changing it does not reach
    // the drawing.
    std::unique_ptr<XoDbAttribute> text(int index) const {
        return std::unique_ptr<XoDbAttribute>(
            xoCast<XoDbAttribute>(Reference(m_id)->attribute(m_block, index)->text->clone()));
    }

    // Needs m_id to be set. Removing the other types keeps the order, so at(kTag) still finds the
    // tag's grip.
    template <class Grip = ZelGrip>
    ZelGripPointArray2 grips() const {
        ZelGripPointArray2 found = ZelGripManager::instance().grips(m_id);
        std::erase_if(found, [](const ZelRefPtr<ZelGrip>& grip) { return !xoCast<Grip>(grip.get()); });
        return found;
    }
    // Clicks where the grip is drawn, and goes on with the tokens.
    void use(const ZelRefPtr<ZelGrip>& grip, std::initializer_list<Token> tokens = {}) {
        // glyphCentre wants drawing units, so the grip size in pixels is multiplied by the size of
        // a pixel at the current zoom.
        const double size = xoedGripSize() * XoGsViewState::current(database()).pixelSize();
        session().feed(Token::select({m_id}));
        session().feed(Token::grip(m_id, grip->glyphCentre(size)));
        feed(tokens);
    }
    // The drop is measured from point(), although the grip is caught at its glyph.
    void dragBy(const ZelRefPtr<ZelGrip>& grip, const XoGeVector3d& offset) {
        use(grip, {Token::click(grip->point() + offset)});
    }
    // A toggle: the same button enters the attribute state and leaves it.
    void editAttributes() { use(grips<ZelGripMvBlockRefEditAttributes>().at(0)); }

    std::vector<XoGiRecord> drawn(const ZelRefPtr<ZelGrip>& grip) {
        XoGiRecorder picture(database());
        // The view has to be set before viewportDraw, because a grip may draw nothing in a
        // viewport of another scale.
        picture.setView(XoGsViewState::current(database()).viewInfo());
        grip->viewportDraw(&picture);
        return picture.takeRecords();
    }

    XoDbObjectId m_block, m_id;
};

TEST_F(BlockGrips, ButtonsSwitchBetweenTheEditStates) {
    placeWithAttributes();
    ASSERT_EQ(grips().size(), 2u);
    dragBy(grips<ZelGripLocation>().at(0), {0, 5, 0});
    EXPECT_TRUE(isAt(m_id, {100, 5, 0}));

    editAttributes();
    // Location and rotation for each of the two attributes, justification and width for the
    // multi-line note, and the button that leaves the state.
    EXPECT_EQ(grips().size(), 7u);
    EXPECT_EQ(grips<ZelGripMvBlockRefAttributeRotation>().size(), 2u);
    EXPECT_EQ(grips<ZelGripMvBlockRefEditAttributeJustification>().at(0)->appearance().variant, 5);
    EXPECT_EQ(grips<ZelGripMvBlockRefAttributeWidth>().at(0)->appearance().variant, 7);

    use(grips<ZelGripMvBlockRefEditAttributeJustification>().at(0));
    EXPECT_EQ(grips<ZelGripMvBlockRefAttributeJustification>().size(), 8u);
    use(grips<ZelGripMvBlockRefEditAttributeJustification>().at(0));
    EXPECT_EQ(grips().size(), 7u);

    // Neither a locked nor an invisible attribute offers grips, so only the button remains.
    Reference(m_id, kWrite)->writableAttribute(m_block, kTag)->setPositionLocked(true);
    Reference(m_id, kWrite)->writableAttribute(m_block, kNote)->setInvisible(true);
    EXPECT_EQ(grips().size(), 1u);
    editAttributes();  // now the exit button
    EXPECT_EQ(grips().size(), 2u);
    // ATTMODE 0 hides the attributes, and the edit button goes with them.
    run(L"SETVAR ATTMODE 0 ");
    EXPECT_EQ(grips().size(), 1u);
}

TEST_F(BlockGrips, AttributeFollowsItsGripsOnATurnedAndScaledReference) {
    placeWithAttributes();
    // The offset counts in world axes and is not turned or scaled: the tag goes from 98,4 to
    // 98,34.
    Reference(m_id, kWrite)->setViewBlockOffset(m_block, {0, 30, 0});
    editAttributes();
    EXPECT_TRUE(isNear(grips<ZelGripMvBlockRefAttributeLocation>().at(kTag)->point(), {98, 34, 0}));
    dragBy(grips<ZelGripMvBlockRefAttributeLocation>().at(kTag), {3, 4, 0});
    // The drag ends at 101,38, which is 101,8 without the offset; 100 - 2y = 101 and 2x = 8 give
    // 4,-0.5.
    EXPECT_TRUE(isNear(text(kTag)->position(), {4, -0.5, 0}));
    // The cursor is 1 left of the grip and 2 above it, so the typed 6 goes straight up and adds 6
    // / 2 to the block's x.
    use(grips<ZelGripMvBlockRefAttributeLocation>().at(kTag), {Token::move({100, 40, 0}), Token::typed(L"6\n")});
    EXPECT_TRUE(isNear(text(kTag)->position(), {7, -0.5, 0}));
    // Counted along the turned axes of the view block, but in world lengths: 4 / 2 and 6 / 2.
    use(grips<ZelGripMvBlockRefAttributeLocation>().at(kTag), {Token::typed(L"4,6\n")});
    EXPECT_TRUE(isNear(text(kTag)->position(), {2, 3, 0})) << "typed coordinates count from the view block";
    run(L"U\n");

    // After the undo the tag is at 101,44 in the world. The click lies 10 left and 10 up, at 135
    // degrees; less the reference's 90 that is 45.
    use(grips<ZelGripMvBlockRefAttributeRotation>().at(kTag), {Token::click({91, 54, 0})});
    EXPECT_NEAR(text(kTag)->rotation(), ZelGe::quarterTurn / 2, 1e-9);
    use(grips<ZelGripMvBlockRefAttributeRotation>().at(kTag), {Token::typed(L"30\n")});
    EXPECT_NEAR(text(kTag)->rotation(), ZelGe::quarterTurn / 3, 1e-9);
    run(L"SETVAR ORTHOMODE 1 ");
    // The click is at about 175 degrees, ORTHOMODE brings it to 180, and less 90 a quarter turn is
    // left.
    use(grips<ZelGripMvBlockRefAttributeRotation>().at(kTag), {Token::click({80, 46, 0})});
    EXPECT_NEAR(text(kTag)->rotation(), ZelGe::quarterTurn, 1e-9);
    run(L"U\n");
    EXPECT_NEAR(text(kTag)->rotation(), ZelGe::quarterTurn / 3, 1e-9);
}

TEST_F(BlockGrips, TypedValuesMoveSeveralReferences) {
    const XoDbObjectId definition = define(L"DESK", block(L"TOP"));
    const XoDbObjectId first = place(definition), second = place(definition, {50, 0, 40});
    session().feed(Token::select({first, second}));
    session().feed(Token::grip(first, XoGePoint3d(), true));
    session().feed(Token::grip(second, XoGePoint3d(50, 0, 40)));
    // Tab goes on from X to Y. Both references move by 5,3, and the second keeps its height of 40.
    feed({Token::typed(L"5"), Token::tab(), Token::typed(L"3\n")});
    EXPECT_TRUE(isAt(first, {5, 3, 0}));
    EXPECT_TRUE(isAt(second, {55, 3, 40}));
}

TEST_F(BlockGrips, TypedRotationIsTheOneShownOnAnUnevenlyScaledReference) {
    placeWithAttributes();
    Reference(m_id, kWrite)->blockRefSetScale(XoGeScale3d(2, -6, 1));
    editAttributes();
    // Under the scales 2 and -6 a shown angle of 45 is stored as one with the tangent 2 / 6, about
    // 18.4 degrees. So the check compares world directions instead of reading rotation().
    use(grips<ZelGripMvBlockRefAttributeRotation>().at(kTag), {Token::typed(L"45\n")});
    const XoGeVector3d x = Reference(m_id)->localToWorld() * XoGeVector3d::kXAxis;
    const XoGeVector3d along = Reference(m_id)->viewBlockToWorld(m_block) *
                               XoGeVector3d::kXAxis.rotateBy(text(kTag)->rotation(), XoGeVector3d::kZAxis);
    EXPECT_NEAR(x.angleTo(along), ZelGe::quarterTurn / 2, 1e-9);
}

TEST_F(BlockGrips, WidthGrowsByTheDragDividedByTheScale) {
    placeWithAttributes();
    editAttributes();
    const auto width = [&](size_t index = 0) { return grips<ZelGripMvBlockRefAttributeWidth>().at(index); };
    // The right end of the note, 10,20 in the block.
    EXPECT_TRUE(isNear(width()->point(), {60, 20, 0}));
    dragBy(width(), {0, 4, 0});
    EXPECT_NEAR(text(kNote)->multiLineWidth(), 12, 1e-9);
    // The negative width is refused and asked for again; 20 is a world length and is stored as 20
    // / 2.
    use(width(), {Token::typed(L"-3\n20\n")});
    EXPECT_NEAR(text(kNote)->multiLineWidth(), 10, 1e-9);

    // Centred text has a width grip at either end and keeps its middle. Pulling the first out by
    // 4, which is 2 in the block, widens both sides: 10 + 2 * 2 = 14. The same drag pushes the
    // second inwards and takes the 4 off again.
    Reference(m_id, kWrite)->writableAttribute(m_block, kNote)->setHorizontalMode(XoDbText::kCenter);
    dragBy(width(0), {0, -4, 0});
    EXPECT_NEAR(text(kNote)->multiLineWidth(), 14, 1e-9);
    dragBy(width(1), {0, -4, 0});
    EXPECT_NEAR(text(kNote)->multiLineWidth(), 10, 1e-9);
}

TEST_F(BlockGrips, JustificationMovesTheTextOrWithCtrlItsAnchor) {
    placeWithAttributes();
    editAttributes();
    use(grips<ZelGripMvBlockRefEditAttributeJustification>().at(0));
    const auto topLeft = [&] { return ZelJustification::pointsOf(*text(kNote))->front(); };
    const auto bottomRight = grips<ZelGripMvBlockRefAttributeJustification>().back();

    const size_t plainCount = drawn(bottomRight).size();
    bottomRight->setGripStatus(Reference(m_id).get(), ZelGripStatus::Hovered);
    EXPECT_GT(drawn(bottomRight).size(), plainCount) << "a hovered grip previews the text";

    // Control is held while the grip is clicked and released afterwards. The alignment point then
    // goes to the bottom right corner and the text stays.
    feed({Token::keyDown(kXoEdControlKey)});
    use(bottomRight, {Token::keyUp(kXoEdControlKey)});
    EXPECT_EQ(text(kNote)->verticalMode(), XoDbText::kBottom);
    EXPECT_TRUE(isNear(topLeft(), {0, 20, 0}));

    // Read before the next click: without Control this point stays, and the text shifts until its
    // top left corner lies on it.
    const XoGePoint3d anchor = text(kNote)->alignmentPoint();
    use(grips<ZelGripMvBlockRefAttributeJustification>().front());
    EXPECT_TRUE(isNear(topLeft(), anchor));
}

TEST_F(BlockGrips, ViewBlockOffsetInPlanAndInSpace) {
    placeWithAttributes();
    runOn({m_id}, L"ZelMvBlockEditViewBlockOffsets ");
    ASSERT_EQ(grips().size(), 1u);
    // Stored as dragged, in world axes, although the reference is turned and scaled.
    dragBy(grips().at(0), {3, 4, 0});
    EXPECT_TRUE(Reference(m_id)->viewBlockOffset(m_block).isEqualTo({3, 4, 0}));
    EXPECT_TRUE(isAt(m_id, {100, 0, 0}));

    lookFrom({1, -1, 1});
    ASSERT_EQ(grips().at(0)->editModeSwitch()->modes().size(), 3u);
    const Token ctrl = Token::keyUp(kXoEdControlKey);
    // Each release of Control goes on to the next mode, and the third one moves along Z. The 0 is
    // refused and asked for again; the 7 leaves the 3,4 alone.
    use(grips().at(0), {ctrl, ctrl, Token::typed(L"0\n7\n")});
    EXPECT_TRUE(printed(L"not possible"));
    EXPECT_TRUE(Reference(m_id)->viewBlockOffset(m_block).isEqualTo({3, 4, 7}));

    lookFrom({0, 0, 1});
    run(L"STRETCH C 90,-10 110,10 \n0,0 5,0 ");
    EXPECT_TRUE(isAt(m_id, {105, 0, 0})) << "STRETCH takes the location, whatever the edit state is";
}

TEST_F(BlockGrips, AnnotativeReferenceOffersEachViewportTheGripsOfItsScale) {
    m_block = block(L"TOP");
    XoDbOpened<XoDbBlockTableRecord>(m_block, kWrite)->setAnnotative(true);
    m_id = place(define(L"DESK", m_block));
    auto& scales = *xodbObjectContextManager(database())->contextCollection(xodbAnnotationScaleCollectionName);
    const XoDbObjectId first = scales.current();
    XoDbObjectId second;
    ASSERT_EQ(scales.add(L"Half", 1, 2, second), ErrorStatus::Ok);
    // Half is only in the drawing's list so far; the reference has no grip for it until
    // addContext.
    EXPECT_EQ(grips().size(), 1u);
    ASSERT_EQ(XoDbObjectContextPE().addContext(Reference(m_id, kWrite).get(), second), ErrorStatus::Ok);

    // Made while the first scale is current. With Half current its move answers Ok but changes
    // neither scale: the drag further down ends at 2,0,0, not 3,0,0.
    const ZelRefPtr<ZelGrip> old = grips<ZelGripMvBlockRefScaleRepLocation>().at(0);
    run(L"SETVAR CANNOSCALE Half\n");
    EXPECT_EQ(old->moveObject(Reference(m_id, kWrite).get(), {1, 0, 0}), ErrorStatus::Ok);
    EXPECT_TRUE(Reference(m_id)->scaleOffset().isZeroLength());
    feed({Token::select({m_id})});
    resbuf isAnnotativeSelected;
    xoedGetVar(L"ANNOSELECTED", &isAnnotativeSelected);
    EXPECT_EQ(isAnnotativeSelected.int16, 1);

    ASSERT_EQ(xodbSwitchTileMode(*database(), false), ErrorStatus::Ok);
    XoDbObjectIdArray viewports;
    for (const XoDbObjectId scale : {first, second}) {
        auto viewport = std::make_unique<XoDbViewport>();
        viewport->setWidth(10);
        viewport->setHeight(10);
        viewport->setAnnotationScaleId(scale);
        viewports.append(add(std::move(viewport)));
    }
    ASSERT_EQ(makeViewportCurrent(viewports[0]), ErrorStatus::Ok);
    // Indexes 1 and 3 are the grips of the first scale and of Half. Both are listed, and whether
    // one shows is decided when it draws.
    ASSERT_EQ(grips().size(), 4u);
    EXPECT_FALSE(drawn(grips()[1]).empty());
    EXPECT_TRUE(drawn(grips()[3]).empty());
    dragBy(grips()[1], {2, 0, 0});  // the other scale's grip lies at the same place
    EXPECT_TRUE(Reference(m_id)->scaleOffset().isEqualTo({2, 0, 0}));

    ASSERT_EQ(makeViewportCurrent(viewports[1]), ErrorStatus::Ok);
    // scaleOffset() answers for the scale of the current viewport, and gripAt does not find the
    // grip of the other scale either.
    EXPECT_TRUE(Reference(m_id)->scaleOffset().isZeroLength());
    EXPECT_TRUE(isAt(m_id, {0, 0, 0}));
    EXPECT_EQ(ZelGripManager::instance().gripAt(m_id, {2, 0, 0}, 0.5), -1);
}

TEST_F(BlockGrips, DetachGripLiesOnABowToAHostInsideABlock) {
    const XoDbObjectId container = block(L"ROOM"), host = addTo(container, new ZelDbMassElem);
    add(std::make_unique<XoDbBlockReference>(XoGePoint3d(60, 0, 0), container));
    m_id = add(std::make_unique<ZelDbMassElem>());
    runOn({m_id}, L"ZelObjectAnchorAttach 60,0.5 ");
    ASSERT_EQ(grips().size(), 2u) << "the plain location grip stays";
    const ZelRefPtr<ZelGrip> detach = grips<ZelGripObjAnchorDetach>().at(0);
    // Halfway between the object at 0,0 and the host, which the block reference puts at 60,0, and
    // 10 off the straight line.
    EXPECT_TRUE(isNear(detach->point(), {30, 10, 0}));
    detach->setGripStatus(Anchorable(m_id).get(), ZelGripStatus::Hovered);
    const auto bow = drawn(detach).back().arc;
    ASSERT_TRUE(bow);
    EXPECT_TRUE(bow->isOn({30, 10, 0}) && bow->isOn({60, 0, 0}));

    const auto showHost = [&](bool isVisible) {
        askWith([&] { return static_cast<int>(XoDbOpened<XoDbEntity>(host, kWrite)->setVisible(isVisible)); }, {});
    };
    // Hiding the host takes away the detach grip but not the anchor, so the grip returns with the
    // host.
    showHost(false);
    EXPECT_EQ(grips().size(), 1u);
    showHost(true);
    dragBy(grips().front(), {0, 6, 0});
    use(grips<ZelGripObjAnchorDetach>().at(0));
    EXPECT_FALSE(Anchorable(m_id)->isAnchored());
    EXPECT_TRUE(isAt(m_id, {0, 6, 0}));
    run(L"U\n");
    EXPECT_TRUE(Anchorable(m_id)->isAnchored());
}

TEST_F(BlockGrips, HostAndFollowerDraggedTogetherMoveOnce) {
    const XoDbObjectId definition = define(L"DESK", block(L"TOP"));
    const XoDbObjectId host = place(definition), follower = place(definition, {0, 20, 0});
    // The host is selected too, but is not anchored to itself.
    runOn({host, follower}, L"ZelObjectAnchorAttach 2,0 ");
    EXPECT_FALSE(Anchorable(host)->isAnchored());
    // If the follower took the host's move on top of its own drag, it would end at 10,20.
    feed({Token::select({host, follower}), Token::grip(host, {0, 0, 0}, true), Token::grip(follower, {0, 20, 0}),
          Token::click({5, 20, 0})});
    EXPECT_TRUE(isAt(host, {5, 0, 0}));
    EXPECT_TRUE(isAt(follower, {5, 20, 0}));
}

}  // namespace

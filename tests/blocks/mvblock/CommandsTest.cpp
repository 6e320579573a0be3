/*
 * Runs the multi-view block commands from typed text, palette changes, clicks and scripted dialog
 * answers, then checks the references, definitions, stored settings, printed text or drawn picture
 * that result. Most tests first build view blocks and a definition, place references of it and
 * only then run the command under test. Dialog answers have to be queued before the command that
 * opens the dialog. Commands change the drawing, so objects are mostly opened just for one
 * statement and read again after each step.
 */
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/blocks/ElevationLabelAnchor.h"
#include "base/geometry/Constants.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/session/RegDefs.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/UnitText.h"
#include "host/gi/DrawRecorder.h"
#include "system/ui/UiScript.h"
#include "tests/blocks/MvBlocksTest.h"

namespace {

class MvBlockCommands : public MvBlocksTest {
protected:
    // A definition with a base point at 1,0.
    XoDbObjectId desk() {
        const XoDbObjectId top = block(L"TOP");
        // The point on the DefPoints layer is what marks the base point; it lies one unit along X
        // from the block's origin, so scale and rotation visibly change where a reference lands
        // when it is placed by it.
        XoDbOpened<XoDbPoint>(addTo(top, new XoDbPoint({1, 0, 0})), kWrite)->setLayerId(addLayer(L"DefPoints"));
        return define(L"DESK", top);
    }
    static XoGeVector3d scaleOf(XoDbObjectId id) {
        // Copied, because the temporary Reference is gone at the end of this statement.
        const XoGeScale3d scale = Reference(id)->blockRefScale();
        return {scale.sx, scale.sy, scale.sz};
    }
    ZelDbMvBlockDefDictionary definitions() { return ZelDbMvBlockDefDictionary(database()); }
    // Queues an answer for the next showing of the dialog, with one field filled in. Call it
    // before running the command.
    static void answer(const wchar_t* dialog, const wchar_t* field, const wchar_t* value) {
        XoUiAnswer filled;
        filled.fields[field] = value;
        XoUiScript::instance().expect(dialog, L"", filled);
    }
};

TEST_F(MvBlockCommands, PlacesByBasePointAndRemembersItsValues) {
    run(L"-ZelMvBlockAdd ");
    EXPECT_TRUE(printed(L"no multi-view block definitions"));
    desk();
    // With the base point at 1,0, picking 20,10 puts the origin at 19,10. With X 2 and a quarter
    // turn the base point lies 0,2 from the origin, so 40,10 gives 40,8. Undo removes the
    // reference picked at 30,10 but leaves scale and rotation as they were.
    run(L"-ZelMvBlockAdd 10,10 _Base 20,10 _X 2 _Rotation 90 30,10 _Undo 40,10 \n");
    saveAndReopen();
    const XoDbObjectIdArray ids = entities();
    ASSERT_EQ(ids.length(), 3);
    EXPECT_TRUE(isAt(ids[0], {10, 10, 0}));
    EXPECT_TRUE(isAt(ids[1], {19, 10, 0}));
    EXPECT_TRUE(isAt(ids[2], {40, 8, 0}));
    const ZelRegDefsUi settings(database(), zelCoreApp(), L"MultiViewBlockAdd");
    EXPECT_EQ(settings.getLength(L"Xscale", -1), 2);
    // Y was not changed, so nothing is stored for it and the default passed in comes back.
    EXPECT_EQ(settings.getLength(L"Yscale", -1), -1);

    // Types neither scale nor rotation, so both have to come from the values left by the earlier
    // run.
    const XoDbObjectId next = draw(L"-ZelMvBlockAdd 50,0 \n");
    EXPECT_TRUE(scaleOf(next).isEqualTo({2, 1, 1}));
    EXPECT_NEAR(Reference(next)->rotation(), ZelGe::quarterTurn, 1e-9);
}

TEST_F(MvBlockCommands, ShowsScalesAsPlainNumbersInAnyForm) {
    desk();
    // Architectural units would write a length of 18 as feet and inches; a scale has to stay
    // 18.0000.
    database()->header().set(XoDbSetting::DistanceFormat, static_cast<int>(XoDbDistanceUnits::Architectural));
    ZelRegDefsUi(database(), zelCoreApp(), L"MultiViewBlockAdd").setFlag(L"SetScaleOnScreen", true);
    run(L"-ZelMvBlockAdd _X 18\n_X \n0,0 \x03");
    const std::wstring text = output();
    EXPECT_NE(text.find(L"X scale <18.0000>"), text.npos) << xoToUtf8(text);
    // Searching from the echoed 0,0 onwards skips the earlier X prompts, so this finds the scale
    // prompt that follows the insertion point.
    EXPECT_NE(text.find(L"<18.0000>: ", text.find(L"0,0")), text.npos) << xoToUtf8(text);
}

TEST_F(MvBlockCommands, BasePointStaysUnderTheCursorInATiltedUcs) {
    desk();
    // The UCS has its origin at world 5,5,5, so a base point picked at 0,0 must land there in
    // spite of the tilt, the uneven scale and the rotation.
    const XoDbObjectId id = draw(L"UCS 3Point 5,5,5 6,6,5 4,6,7 -ZelMvBlockAdd _X 2 _Rotation 30 _Base 0,0 \n");
    EXPECT_TRUE(isNear(Reference(id)->definitionToWorld() * XoGePoint3d(1, 0, 0), {5, 5, 5}));
}

TEST_F(MvBlockCommands, ScalesAndTurnsOnScreenAndStartsOverAfterAPaletteChange) {
    desk();
    const Token ctrl = Token::keyUp(kXoEdControlKey);
    // The first two Ctrl keys come while scale and rotation are being asked for. The palette
    // change drops the reference begun at 5,0, and the third Ctrl comes while the insertion point
    // is asked for, where it counts. Scale 4 and a quarter turn then put the base point 0,4 from
    // the origin, so picking 20,0 gives 20,-4.
    feed({Token::typed(L"ZelMvBlockAdd "), Token::palette(L"ScaleOnScreen", L"True"),
          Token::palette(L"RotationOnScreen", L"True"), Token::typed(L"0,0 "), ctrl, Token::typed(L"2.5 "), ctrl,
          Token::typed(L"45 5,0 \n"), Token::palette(L"YScale", L"3"), ctrl, Token::typed(L"20,0 4 90 \n")});
    const XoDbObjectIdArray ids = entities();
    ASSERT_EQ(ids.length(), 2);
    EXPECT_TRUE(isAt(ids[0], {0, 0, 0})) << "Ctrl does nothing in the later phases";
    EXPECT_TRUE(scaleOf(ids[0]).isEqualTo({2.5, 2.5, 2.5}));
    EXPECT_NEAR(Reference(ids[0])->rotation(), ZelGe::quarterTurn / 2, 1e-9);
    EXPECT_TRUE(isAt(ids[1], {20, -4, 0})) << "Ctrl has chosen the base point";
}

TEST_F(MvBlockCommands, ClickScalesByItsDistanceFromTheInsertionPoint) {
    desk();
    run(L"LINE 100,100 200,200 \nUCS Origin 1,1 ");
    // The click is 3 across and 4 up from 10,10, a distance of 5. Both points are in the moved
    // UCS; measuring from world coordinates on one side only would give another scale.
    feed({Token::typed(L"ZelMvBlockAdd "), Token::palette(L"ScaleOnScreen", L"True"), Token::typed(L"10,10 "),
          Token::click({13, 14}), Token::typed(L"\n")});
    EXPECT_TRUE(scaleOf(entities().back()).isEqualTo({5, 5, 5}));
}

TEST_F(MvBlockCommands, AddSelectedCopiesTextsButNotTheAnchor) {
    const XoDbObjectId top = block(L"TOP");
    addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"a", L"A", L"A"));
    const XoDbObjectId pattern = place(define(L"DESK", top), {0, 20, 0}, 0, 2);
    // The text differs from the definition's default "a", so the copy can only have it from the
    // selected reference.
    Reference(pattern, kWrite)->writableAttribute(top, 0)->setTextString(L"own");
    // Anchors the pattern to the line first, so that there is an anchor the copy could wrongly
    // inherit.
    run(L"LINE 0,0 100,0 \nZelCurveAnchorAttach 5,20 50,0 ");
    runOn({pattern}, L"ZelMvBlockAddSelected 70,70 \n");
    const Reference copy(entities().back());
    EXPECT_TRUE(isNear(copy->location(), {70, 70, 0}));
    EXPECT_FALSE(copy->isAnchored());
    EXPECT_EQ(copy->attribute(top, 0)->text->textString(), L"own");
}

TEST_F(MvBlockCommands, DefinitionEditorWithoutExtendedNames) {
    // Without extended names a space ends a name, which lets the whole dialogue be typed in one
    // string, and names are stored in capitals.
    database()->header().set(XoDbSetting::ExtendedNames, 0);
    const XoDbObjectId top = block(L"TOP");
    block(L"SIDE");
    // Lists the blocks, adds TOP, tries to add it again, adds and removes SIDE, asks for a view
    // block that is not there and finally turns on the top direction of TOP. The wrong entries
    // only print a message and the dialogue goes on.
    run(L"-ZelMvBlockDefine New desk Graphics Modify 1 Add ? \ntop Add top Add side Remove side Modify none TOP Top "
        L"Yes \n\n\n\n\n");
    const std::wstring text = output();
    for (const wchar_t* part :
         {L"Blocks:\n  TOP\n  SIDE", L"\"TOP\" is a view block already", L"\"NONE\" is not one of",
          L"Top: yes, bottom: no, front: no, back: no, left: no, right: no, other: no"})
        EXPECT_NE(text.find(part), std::wstring::npos) << xoToUtf8(part) << xoToUtf8(text);
    const XoDbObjectId definition = definitions().idOf(L"DESK");
    EXPECT_EQ(definitions().nameOf(definition), L"DESK");
    EXPECT_EQ(XoDbOpened<ZelDbMvBlockDef>(definition)->viewBlockIds(), XoDbObjectIdArray{top});

    const XoDbObjectId placed = place(definition);
    // The placed reference still uses DESK, so there is nothing to purge.
    run(L"-ZelMvBlockDefine Purge \n");
    EXPECT_TRUE(definitions().has(L"DESK"));
    // With the reference erased DESK can be purged, but Yes asks about each name and the No after
    // it keeps this one. A first answer of No purges without asking, as the hardwire test relies
    // on.
    runOn({placed}, L"ERASE -ZelMvBlockDefine Purge \nYes No \n");
    EXPECT_TRUE(definitions().has(L"DESK"));

    // Removing a representation the definition does not have prints a message and changes nothing;
    // the second Remove then takes out the last set.
    run(L"-ZelMvBlockDefine Edit desk Graphics Add 1 Remove Classname ZelDbDispRepMvBlockRef Remove 1 \n\n\n");
    EXPECT_TRUE(printed(L"does not have that display representation"));
    EXPECT_TRUE(XoDbOpened<ZelDbMvBlockDef>(definition)->viewBlockSets().empty());
}

TEST_F(MvBlockCommands, DefinitionEditorSaysThatReferencesLackAttributes) {
    database()->header().set(XoDbSetting::ExtendedNames, 0);  // otherwise names extend to the end of the line
    place(define(L"DESK", block(L"TOP")));
    const XoDbObjectId constant = addTo(block(L"PLAIN"), new XoDbAttributeDefinition({0, 1, 0}, L"OAK", L"WOOD", L""));
    // A constant attribute has its text in the block itself, so references need no attribute of
    // their own for it.
    XoDbOpened<XoDbAttributeDefinition>(constant, kWrite)->setConstant(true);
    addTo(block(L"LABELLED"), new XoDbAttributeDefinition({0, 1, 0}, L"", L"MARK", L""));
    // PLAIN has to come first: view blocks added here stay in the definition, and once LABELLED is
    // in, the placed reference lacks an attribute in later edits too.
    for (const auto& [added, lacksAttributes] : {std::pair(L"PLAIN", false), std::pair(L"LABELLED", true)}) {
        run(L"-ZelMvBlockDefine Edit desk Graphics Modify 1 Add " + std::wstring(added) + L" \n\n\n\n");
        EXPECT_EQ(printed(L"1 placed reference(s) do not have the attributes"), lacksAttributes) << xoToUtf8(added);
    }
}

TEST_F(MvBlockCommands, ViewBlockWithoutItsLastDirectionIsHidden) {
    database()->header().set(XoDbSetting::ExtendedNames, 0);  // otherwise names extend to the end of the line
    const XoDbObjectId never = block(L"NEVER");
    block(L"TOP");
    // Front No on NEVER takes away a direction it did not have, which must not count as losing its
    // last one. TOP gets its one direction, so it does not show from the front.
    run(L"-ZelMvBlockDefine New desk Graphics Modify 1 Add never Add top Modify top Top Yes \n Modify never Front No \n"
        L"\n\n\n\n");
    const XoDbObjectId id = definitions().idOf(L"DESK");
    ASSERT_FALSE(id.isNull()) << xoToUtf8(output());
    // Opens the definition anew for each look, so it is closed again while the edit command in
    // between changes it.
    const auto shownFromFront = [&] {
        const XoDbOpened<ZelDbMvBlockDef> definition(id);
        return definition->viewBlockIds(definition->viewBlockSets()[0].representationId, ZelViewBlock::kFront);
    };
    EXPECT_EQ(shownFromFront(), XoDbObjectIdArray{never}) << "it never had a direction";
    // TOP loses its only direction here. It must stay hidden, although NEVER, equally without
    // directions, is shown.
    run(L"-ZelMvBlockDefine Edit desk Graphics Modify 1 Modify top Top No \n\n\n\n\n");
    EXPECT_EQ(shownFromFront(), XoDbObjectIdArray{never});
}

TEST_F(MvBlockCommands, HardwireMakesItsBlocksOnce) {
    // Counts afresh at each call, so blocks and entities made by a command show up as a
    // difference.
    const auto count = [&](const XoRxClass* kind) { return Zel::objectsOfClass(database(), kind).length(); };
    const int blocksBefore = count(XoDbBlockTableRecord::desc());
    const XoDbObjectId id = draw(L"ZelMvBlock Hardwire Add 0,0 \n\n");
    EXPECT_EQ(count(XoDbBlockTableRecord::desc()), blocksBefore + 7);
    // One row for each side: the direction looked from, the lowest corner of what is drawn and the
    // color of its first record. From the back, for example, the picture must start at y 0.5, so
    // the front block at y -0.5 cannot be in it.
    const struct {
        XoGeVector3d direction;
        XoGePoint3d lowest;
        int firstColor;
    } views[] = {{{0, 0, 1}, {-0.5, -0.5, 0}, 3}, {{0, 0, -1}, {-0.5, -0.5, 0}, 1}, {{0, -1, 0}, {-0.5, -0.5, 0}, 3},
                 {{0, 1, 0}, {-0.5, 0.5, 0}, 4},  {{-1, 0, 0}, {-0.5, -0.5, 0}, 5}, {{1, 0, 0}, {0.5, -0.5, 0}, 6}};
    for (const auto& view : views) {
        lookFrom(view.direction);
        XoGiRecorder picture(database());
        picture.setView(XoGsViewState::current(database()).viewInfo());
        picture.draw(Reference(id).get());
        EXPECT_TRUE(isNear(picture.extents().minPoint(), view.lowest)) << view.firstColor;
        // A flat block has no depth along the view direction; a second block drawn from another
        // side would add some.
        EXPECT_NEAR(picture.extents().size().dotProduct(view.direction), 0, 1e-9) << "only the one flat block shows";
        EXPECT_EQ(picture.records().front().traits.color.colorIndex(), view.firstColor);
    }

    runOn({id}, L"ERASE ");
    // Counted after the erase, so the placed reference is not part of the number compared at the
    // end.
    const int entityCount = count(XoDbEntity::desc());
    run(L"ZelMvBlock Hardwire \n");
    EXPECT_TRUE(printed(L"Multi-View BlockDef \"ZEL_TEST_MVBLOCK\" already exists."));
    // Purges the definition but not the blocks it used. The next run has to make the definition
    // again around those blocks, and an unchanged entity count shows that it did not fill them a
    // second time.
    run(L"-ZelMvBlockDefine Purge \nNo \n");
    ASSERT_FALSE(definitions().has(L"ZEL_TEST_MVBLOCK"));
    run(L"ZelMvBlock Hardwire \n");
    EXPECT_TRUE(definitions().has(L"ZEL_TEST_MVBLOCK"));
    EXPECT_EQ(count(XoDbEntity::desc()), entityCount);
}

TEST_F(MvBlockCommands, UpdateFollowsItsStoredSettings) {
    const XoDbObjectId top = block(L"TOP"), id = place(define(L"DESK", top));
    // Added after the reference was placed, so the reference has no such attribute until the
    // update gives it one.
    const XoDbObjectId attribute = addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"a", L"A", L"A"));
    run(L"MvBlock Update ALL \n\n");
    EXPECT_TRUE(printed(L"effects: Yes. Update attribute width: No."));
    ASSERT_TRUE(Reference(id)->attribute(top, 0));

    // Changes the definition only. The reference keeps height 1 through an update with Effects No
    // and takes 5 once Effects is Yes.
    XoDbOpened<XoDbText>(attribute, kWrite)->setHeight(5);
    run(L"MvBlock Update Settings Effects No eXit ALL \n\n");
    EXPECT_TRUE(printed(L"1 multi-view block(s) updated"));
    EXPECT_EQ(Reference(id)->attribute(top, 0)->text->height(), 1);
    // The default passed is true, so false can only come from a stored value.
    EXPECT_FALSE(ZelRegDefs(zelCoreApp(), L"MVBlockUpdate").getFlag(L"AttributeTextStyleAndEffects", true));
    run(L"MvBlock Update Settings Effects Yes \nALL \n\n");
    EXPECT_EQ(Reference(id)->attribute(top, 0)->text->height(), 5);
}

TEST_F(MvBlockCommands, DialogsEditTheDefinitionAndTheReferences) {
    const XoDbObjectId id = place(desk()), side = block(L"SIDE");
    answer(L"ZelUiDlgMvBlockDefDict", L"front", L"SIDE");
    runOn({id}, L"ZelMvBlockDefEdit ");
    // The direction 0,-1,0 looks from the front and 0,0,1 from above, so SIDE shows in the one
    // view it was given.
    EXPECT_TRUE(Reference(id)->shownViewBlocks({0, -1, 0}).contains(side));
    EXPECT_FALSE(Reference(id)->shownViewBlocks({0, 0, 1}).contains(side));
    // Putting TOP in place of SIDE takes away the only use of SIDE, so it must leave the
    // definition altogether.
    answer(L"ZelUiDlgMvBlockDefDict", L"front", L"TOP");
    runOn({id}, L"ZelMvBlockDefEdit ");
    EXPECT_FALSE(XoDbOpened<ZelDbMvBlockDef>(definitions().idOf(L"DESK"))->viewBlockIds().contains(side));
    answer(L"ZelUiDlgMvBlockDefDict", L"name", L"SHELF");
    run(L"ZelMvBlockDefine ");
    EXPECT_FALSE(definitions().idOf(L"SHELF").isNull());

    answer(L"ZelUiPromptGenericBlockModify", L"XScale", L"4");
    run(L"-ZelMvBlockModify ALL \n");
    EXPECT_TRUE(scaleOf(id).isEqualTo({4, 1, 1}));
}

TEST_F(MvBlockCommands, ElevationLabelShowsItsHeight) {
    const XoDbObjectId top = block(L"TOP");
    addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"?", L"Elevation", L"Elevation"));
    // Both references share the definition; only the label gets an anchor, and that is what makes
    // the commands below treat it as an elevation label.
    const XoDbObjectId definition = define(L"LABEL", top), label = place(definition), plain = place(definition);
    const XoDbObjectId grid = add(std::make_unique<ZelDbLayoutGrid2d>());
    auto anchor = std::make_unique<ZelDbElevationLabelAnchor>();
    anchor->setHost(grid);
    anchor->setHostIndex(1);
    // The anchor is handed over to the reference, so host and index are set before this.
    Reference(label, kWrite)->setAnchor(std::move(anchor));
    const auto shown = [&] { return std::wstring(Reference(label)->attribute(top, 0)->text->textString()); };

    database()->header().set(XoDbSetting::DistancePrecision, 2);
    // Lifts the host by 2.5, and the label must follow with two decimals.
    runOn({grid}, L"MOVE 0,0,0 0,0,2.5 ");
    EXPECT_EQ(shown(), L"2.50");
    database()->header().set(XoDbSetting::DistancePrecision, 1);
    run(L"ZelElevationLabelClearCache ");
    // A level move: the height stays 2.5 and only the number of decimals in the text changes.
    runOn({grid}, L"MOVE 0,0 1,0 ");
    EXPECT_EQ(shown(), L"2.5");

    runOn({plain}, L"ZelElevationLabelModify ");  // opens no dialog, so the answer below is kept for the label
    answer(L"ZelUiPromptElevationLabelModify", L"Color", L"1");
    runOn({plain, label}, L"ZelElevationLabelModify ");
    EXPECT_EQ(Reference(label)->colorIndex(), 1);
    EXPECT_NE(Reference(plain)->colorIndex(), 1);
    answer(L"ZelUiPromptElevationLabelModify", L"Color", L"2");
    run(L"-ZelElevationLabelModify ALL \n");
    EXPECT_EQ(Reference(label)->colorIndex(), 2);
}

TEST_F(MvBlockCommands, MenuOffersTheEditStatesThatFitTheSelection) {
    const XoDbObjectId definition = desk();
    const XoDbObjectId plain = place(definition), offsets = place(definition), attributes = place(definition);
    const XoDbObjectId other = place(define(L"CHAIR", block(L"SEAT")));
    runOn({offsets}, L"ZelMvBlockEditViewBlockOffsets ");
    runOn({attributes}, L"ZelMvBlockEditAttributes ");
    // Gives one sign per menu item, plus if it is offered, in the order edit offsets, exit
    // offsets, edit attributes, exit attributes.
    const auto stateItems = [](const XoDbObjectIdArray& ids) {
        std::string offered;
        for (const wchar_t* item : {L"Edit View Block Offsets", L"Exit Editing of View Block Offsets",
                                    L"Edit Attribute Orientation", L"Exit Editing of Attribute Orientation"})
            offered += menuOffers(ids, item) ? '+' : '-';
        return offered;
    };
    EXPECT_EQ(stateItems({plain}), "+-+-");
    // An edit item needs a reference not yet in that state and none in the other state; an exit
    // item needs the whole selection in its state. Here the plain one allows editing offsets,
    // while the other rules out editing attributes and is not enough for the exit item.
    EXPECT_EQ(stateItems({plain, offsets}), "+---");
    EXPECT_EQ(stateItems({plain, attributes}), "--+-");
    EXPECT_EQ(stateItems({offsets}), "-+--");
    EXPECT_EQ(stateItems({attributes}), "---+");
    EXPECT_EQ(stateItems({offsets, attributes}), "----");
    runOn({offsets}, L"ZelMvBlockExitEditAttributes ");
    EXPECT_EQ(stateItems({offsets}), "+-+-") << "both exit commands remove any state";
    runOn({attributes}, L"ZelMvBlockExitEditViewBlockOffsets ");
    EXPECT_EQ(stateItems({attributes}), "+-+-");
    // The item needs one definition for the whole selection; being in an edit state does not
    // matter.
    EXPECT_TRUE(menuOffers({plain, offsets}, L"Edit Multi-View Block Definition..."));
    EXPECT_FALSE(menuOffers({plain, other}, L"Edit Multi-View Block Definition..."));

    feed(
        {Token::select({other}), Token::rightClick({1.0, 0.0}), Token::menu(L"Add Selected"), Token::typed(L"9,9 \n")});
    EXPECT_EQ(Reference(entities().back())->blockRefDefinitionId(), definitions().idOf(L"CHAIR"));
}

TEST_F(MvBlockCommands, ReferencesAreDrawnAgainWhenAViewBlockChanges) {
    const XoDbObjectId top = block(L"TOP");
    const XoDbObjectId reference = place(define(L"DESK", top)), other = place(define(L"CHAIR", block(L"SEAT")));
    run(L"LINE 0,0 1,1 \n");
    // The change is made inside TOP, not to a reference. It has to reach the reference through
    // DESK, which uses TOP, and leave the CHAIR reference alone.
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [&] { addTo(top, new XoDbLine({}, {0, 3, 0})); });
    EXPECT_TRUE(xodbQueuedForRegen(*database()).contains(reference));
    EXPECT_FALSE(xodbQueuedForRegen(*database()).contains(other));
}

TEST_F(MvBlockCommands, ReferenceInAnExternalReferenceIsDrawnUnderTheAttributeModeOfTheHost) {
    const XoDbObjectId top = block(L"TOP");
    addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"a", L"A", L"A"));
    place(define(L"DESK", top));
    const std::wstring path = session().home() + L"/desk.dwg";
    ASSERT_EQ(database()->saveAs(path.c_str()), Volo::ErrorStatus::Ok);
    // The saved drawing is closed and attached to a new one, so from here on database() is the
    // host.
    session().closeDocument(document());
    session().newDocument();
    const XoDbObjectId attached = draw(L"XATTACH " + path + L"\n60,0\n");
    const auto drawnBox = [&] {
        XoGiRecorder picture(database());
        picture.setView(XoGsViewState::current(database()).viewInfo());
        picture.draw(XoDbOpened<XoDbEntity>(attached).get());
        return picture.extents();
    };
    // The block reaches 3 along X, hence 63. The attribute stands at y 1 with height 1, which
    // makes 2; with ATTMODE 0 in the host it is not drawn and the top falls to 0.
    EXPECT_TRUE(isNear(drawnBox().maxPoint(), {63, 2, 0}));
    run(L"SETVAR ATTMODE 0 ");
    EXPECT_TRUE(isNear(drawnBox().maxPoint(), {63, 0, 0}));
}

TEST_F(MvBlockCommands, AnchoredReferenceIsNotShiftedByItsAttributesOrOffsets) {
    const XoDbObjectId top = block(L"TOP");
    addTo(top, new XoDbAttributeDefinition({0, 1, 0}, L"a", L"A", L"A"));
    const XoDbObjectId id = place(define(L"DESK", top), {0, 20, 0});
    const XoDbObjectId line = draw(L"LINE 0,0 100,0 \nZelCurveAnchorAttach 2,20 50,0 ");
    // The longer text and the offset both enlarge or shift what is drawn. The anchor must still go
    // by the insertion point, so a host moved up by 10 gives exactly 50,10.
    Reference(id, kWrite)->writableAttribute(top, 0)->setTextString(L"a much longer text");
    Reference(id, kWrite)->setViewBlockOffset(top, {7, 7, 0});
    runOn({line}, L"MOVE 0,0 0,10 ");
    EXPECT_TRUE(isAt(id, {50, 10, 0}));
}

TEST_F(MvBlockCommands, AnchoredReferenceKeepsEditedPropertiesWhenItsHostMoves) {
    const XoDbObjectId definition = desk();
    const XoDbObjectId line = draw(L"LINE 0,-100 100,-100 \n"), grid = draw(L"-ZelLayoutGridAdd 0,0 0 \n");
    // The expected points are the host's point plus the move by 0,10: the line's middle goes from
    // -100 to -90, the grid's node from 0 to 10.
    const struct {
        const wchar_t* attach;
        XoDbObjectId host;
        XoGePoint3d moved;
    } cases[] = {{L"ZelCurveAnchorAttach 2,-50 50,-100 ", line, {50, -90, 0}},
                 {L"ZelNodeAnchorAttach 2,-50 0,0 ", grid, {0, 10, 0}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.attach));
        // Each case places its own reference. The first one has gone to its host by the second
        // round, so the pick at 2,-50 finds the new one.
        const XoDbObjectId id = place(definition, {0, -50, 0});
        run(c.attach);
        answer(L"ZelUiObjectProperties", L"XScale", L"4");
        runOn({id}, L"ZelMvBlockProps ");
        feed({Token::select({id}), Token::palette(L"Rotation", L"30")});
        // Read back rather than taken as 30 degrees, since what must be kept is the value the edit
        // left; the next check makes sure that it is not zero.
        const double rotation = Reference(id)->rotation();
        EXPECT_GT(std::abs(rotation), 0.1);
        runOn({c.host}, L"MOVE 0,0 0,10 ");
        EXPECT_TRUE(scaleOf(id).isEqualTo({4, 1, 1}));
        EXPECT_NEAR(Reference(id)->rotation(), rotation, 1e-9);
        EXPECT_TRUE(isAt(id, c.moved));
    }
}

}  // namespace

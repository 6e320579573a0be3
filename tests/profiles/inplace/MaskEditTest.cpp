// The life of an in-place edit, shown with masks.
#include "base/entity/EntRef.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/Layout.h"
#include "host/db/objects/SortentsTable.h"
#include "tests/profiles/inplace/InplaceTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// The square with the vertex 50,150 put into its top edge, between 100,100 and 0,100.
constexpr const char* kWithPeak = "0,0 100,0 100,100 50,150 0,100";
// The point is read in the UCS of the edit, which lies at the mask, so the same text fits a mask
// placed elsewhere. The empty line ends the prompt for further points.
constexpr const wchar_t* kAddPeak = L"ZelInplaceEditAddVertex 50,150 \n";

}  // namespace

TEST_F(InplaceTest, EditRunsFromStartUntilSaveOrDiscard) {
    // The mask lies away from the origin and the UCS is moved to 7,7, so the UCS of the edit can
    // be told from both the world and the user's own.
    m_mask = place(m_definition, at(300, 0));
    run(L"UCS Origin 7,7 ");
    const XoGeMatrix3d ucs = Zel::ucsToWorldMatrix();
    // Discarding comes first, as the definition must still be the plain square when the second
    // round starts.
    for (const bool saves : {false, true}) {
        start();
        EXPECT_EQ(state(), kRunning);
        EXPECT_EQ(selection(), XoDbObjectIdArray{component()});
        EXPECT_EQ(XoDbOpened<XoDbEntity>(component())->ownerId(), database()->modelSpaceId());
        EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo(at(300, 0)));
        run(kAddPeak);
        run(L"CIRCLE 500,500 5 ");
        // The save is given a point on the component: 25,125 is the middle of the new edge from
        // 0,100 to 50,150.
        run(saves ? L"ZelInplaceEditSave 25,125 " : L"ZelInplaceEditDiscard ");
        EXPECT_EQ(state(), "");
        EXPECT_EQ(shapeOf(m_definition), saves ? kWithPeak : kSquare);
        EXPECT_TRUE(Zel::ucsToWorldMatrix().isEqualTo(ucs));
    }
    // One circle was drawn in each round, so two are left if neither the discard nor the save took
    // its circle away.
    EXPECT_EQ(Zel::objectsOfClass(database(), xorxFindClass(L"XoDbCircle")).length(), 2) << "what was drawn stays";
}

TEST_F(InplaceTest, NoCopyOfTheTemporaryShapeIsLeft) {
    for (const wchar_t* const end : {L"ZelInplaceEditSaveAll ", L"ZelInplaceEditDiscard "}) {
        start();
        // The copy is an object of the same temporary class but not a component of the edit, so
        // ending the edit has to find it separately.
        runOn({component()}, L"COPY 0,0 300,0 ");
        EXPECT_EQ(Zel::objectsOfClass(database(), ZelDbEditInPlaceProfile::desc()).length(), 2);
        run(end);
        EXPECT_EQ(state(), "");
    }
    // Undoing the discard brings back the component and its copy, so both were erased in a way
    // that undo can reverse.
    run(L"U ");
    EXPECT_EQ(Zel::objectsOfClass(database(), ZelDbEditInPlaceProfile::desc()).length(), 2);
}

TEST_F(InplaceTest, MaskOnASheetIsEditedThere) {
    xodbSwitchTileMode(*database(), false);
    // The mask from the constructor is in model space, so another is placed after the switch, on
    // the sheet.
    m_mask = place(m_definition);
    start();
    EXPECT_EQ(XoDbOpened<XoDbEntity>(component())->ownerId(), currentSpaceId());
    run(kAddPeak);
    run(L"ZelInplaceEditSaveAll ");
    EXPECT_EQ(shapeOf(m_definition), kWithPeak);
}

TEST_F(InplaceTest, WindowStaysHiddenWhileTheRibbonIsOn) {
    run(L"SETVAR RIBBONSTATE 1 ");
    start();
    // This is kRunning without its last part, the window.
    EXPECT_EQ(state(), "registry component grips transaction variable ");
}

TEST_F(InplaceTest, UndoAndRedoRestoreTheEditAndItsSession) {
    // While the edit runs, the shape is read from the component, because the definition changes
    // only on saving; otherwise it is read from the definition.
    const auto expectState = [&](bool isRunning, const char* shape, const char* step) {
        EXPECT_EQ(state(), isRunning ? kRunning : "") << step;
        EXPECT_EQ(isRunning ? textOf(edited()) : shapeOf(m_definition), shape) << step;
    };
    start();
    run(kAddPeak);
    run(L"ZelInplaceEditSaveAll ");
    // Three commands lie on the undo stack: start, change and save. Each round undoes them one by
    // one, then redoes the start alone and the other two together. The second round shows that
    // redo leaves a stack which can be undone again in the same steps.
    for (int round = 0; round < 2; ++round) {
        run(L"U ");
        expectState(true, kWithPeak, "before the save");
        run(L"U ");
        expectState(true, kSquare, "before the change");
        run(L"U ");
        expectState(false, kSquare, "before the start");
        run(L"MREDO 1 ");
        expectState(true, kSquare, "started again");
        run(L"MREDO 2 ");
        expectState(false, kWithPeak, "saved again");
    }
    // A single UNDO passes the save, the change and the start, so the edit never shows as running
    // in between. MREDO 2 then stops just before the save: the component has the peak and the
    // definition does not.
    run(L"UNDO 3 ");
    expectState(false, kSquare, "all undone at once");
    run(L"MREDO 2 ");
    expectState(true, kWithPeak, "redone into the edit");

    // The window takes in the mask and the line but not the component, whose peak at 150 lies
    // above the window's top at 110. The mask is kept and the line is still erased.
    run(L"LINE 200,0 200,50 \nERASE Window -10,-10 210,110 \n");
    EXPECT_TRUE(said(L"cannot be erased"));
    EXPECT_FALSE(m_mask.isErased());
    EXPECT_TRUE(Zel::objectsOfClass(database(), xorxFindClass(L"XoDbLine")).isEmpty());
    run(L"ZelInplaceEditDiscard ");
    expectState(false, kSquare, "discarded");
}

TEST_F(InplaceTest, EntityReferencesCannotShowTheTemporaryShape) {
    start();
    // The picks at 50,0 hit the lower edge of the component and are turned down; \x03 cancels each
    // command, which would otherwise go on asking.
    run(L"LINE 0,-50 50,-50 \nZelEntRefPlace 50,0 \x03\nZelEntRefAdd 50,0 \x03\n");
    EXPECT_TRUE(said(L"until the edit in place ends"));
    // The line is accepted: the reference to it goes from 0,0 to 0,-90, which puts its picture at
    // y = -50 - 90 = -140. The pick at 25,-140 finds that picture, and attaching the component to
    // it is refused.
    run(L"ZelEntRefAdd 25,-50 0,0 0,-90 0\nZelEntRefAttach 25,-140 50,0 ");
    EXPECT_TRUE(said(L"until the edit in place ends"));
    const XoDbObjectIdArray references = Zel::objectsOfClass(database(), ZelDbEntRef::desc());
    ASSERT_EQ(references.length(), 1);
    // The one reference made still shows the line, so the refused attachment changed nothing.
    EXPECT_TRUE(XoDbOpened<ZelDbEntRef>(references[0])->entityId().isKindOf(XoDbLine::desc()));
}

// The component is shown with the frame and scale of the mask, and saving has to take both away
// again. The shape has an arc and a hole, and the texts before and after must be equal.
TEST_F(InplaceTest, StartAndSaveLeaveTheDefinitionUnchanged) {
    const char* const shape = "0,0 100,0,0.5 100,60 0,60 / 10,10 10,20 20,10";
    // Turned about a slanted axis and 1e7 away from the origin, so digits lost on the way through
    // world coordinates would show in the saved text.
    const XoGeMatrix3d tilted = XoGeMatrix3d::translation({1e7, -1e7, 5}) * XoGeMatrix3d::rotation(0.7, {1, 2, 3});
    const struct {
        const char* name;
        XoGeMatrix3d frame;
        XoGeScale3d scale;
    } cases[] = {
        {"scaled evenly", tilted, {3, 3, 1}},
        {"mirrored by its scale", tilted, {-2, 2, 2}},
        {"mirrored by its frame", XoGeMatrix3d::mirroring({}, {1, 1, 0}) * tilted, {}},
        {"scaled unevenly", tilted, {2, -5, 1}},
    };
    m_definition = define(L"Arcs", shape);
    // The user's UCS is tilted as well, so it agrees with none of the frames below.
    run(L"UCS 3 0,0 1,0 0,1,1 ");
    for (const auto& c : cases) {
        m_mask = place(m_definition, c.frame, c.scale);
        start();
        const XoGeBox2d defined = profileOf(shape).box(), shown = edited().box();
        // Only sizes are compared, with the scale taken as positive, since mirroring moves the box
        // but keeps its size. For the last case the height is 60 * 5 = 300.
        EXPECT_NEAR(shown.maxX - shown.minX, (defined.maxX - defined.minX) * std::abs(c.scale.sx), 1e-6) << c.name;
        EXPECT_NEAR(shown.maxY - shown.minY, (defined.maxY - defined.minY) * std::abs(c.scale.sy), 1e-6) << c.name;
        run(L"ZelInplaceEditSaveAll ");
        EXPECT_EQ(state(), "") << c.name;
        EXPECT_EQ(shapeOf(m_definition), shape) << c.name;
    }
}

TEST_F(InplaceTest, SaveStoresTheShapeWhereTheComponentWasMoved) {
    m_mask = place(m_definition, at(500, 0), {-2, 2, 2});
    start();
    // MOVE takes the component that the start left selected. In the definition the shift is
    // divided by the scale of the mask: 20 / -2 = -10 and 40 / 2 = 20, so the corner 0,0 becomes
    // -10,20.
    run(L"MOVE 0,0 20,40 ZelInplaceEditSaveAll ");
    EXPECT_EQ(shapeOf(m_definition), "-10,20 90,20 90,120 -10,120");
}

TEST_F(InplaceTest, ChangingTheMaskDuringTheEditKeepsTheDefinition) {
    const struct {
        const char* name;
        XoGeVector3d offset;
        XoGeScale3d scale;
    } cases[] = {
        {"moved", {0, 7, 0}, {2, 2, 2}},
        {"scaled evenly", {}, {4, 4, 4}},
        {"scaled unevenly", {}, {2, 3, 2}},
    };
    // The mask changes under the running edit while nobody touches the shape, so the definition
    // must stay the square. In the first case, counting the 7 units as a change of the shape would
    // shift it by 7 / 2 = 3.5.
    for (const auto& c : cases) {
        m_mask = place(m_definition, at(500, 0), {2, 2, 2});
        start();
        const auto changeMask = [&] {
            const XoDbOpened<ZelDbMaskBlockRef> mask(m_mask, OpenMode::ForWrite);
            mask->setLocation(mask->location() + c.offset);
            return mask->blockRefSetScale(c.scale) == ErrorStatus::Ok;
        };
        ASSERT_TRUE(askWith(changeMask, L"")) << c.name;
        // Undoing the save brings the edit back, and the second save must again find the component
        // in the right place for the changed mask.
        run(L"ZelInplaceEditSaveAll U ZelInplaceEditSaveAll ");
        EXPECT_EQ(state(), "") << c.name;
        EXPECT_EQ(shapeOf(m_definition), kSquare) << c.name;
    }
}

TEST_F(InplaceTest, SaveAndUndoRedrawOtherMasksOfTheDefinition) {
    const XoDbObjectId second = place(m_definition, at(300, 0));
    // Tells whether a click at the point selects the second mask. The tokens wait until run()
    // works them off, so the selection is read between the click and the cancel, and isPicked is
    // set by the time it is returned.
    const auto picksSecondAt = [&](const XoGePoint3d& point) {
        session().feed(Token::select({}));
        session().feed(Token::click(point));
        bool isPicked = false;
        session().check([&] { isPicked = selection().contains(second); });
        session().feed(Token::cancel());
        run();
        return isPicked;
    };
    // The second mask lies at 300,0, so 350,100 is the middle of its top edge and 350,150 the tip
    // of the peak. With the peak, the outline no longer passes through 350,100.
    const XoGePoint3d onOldEdge(350, 100, 0), onPeak(350, 150, 0);
    EXPECT_TRUE(picksSecondAt(onOldEdge));
    start();
    run(kAddPeak);
    run(L"ZelInplaceEditSaveAll ");
    EXPECT_TRUE(picksSecondAt(onPeak));
    EXPECT_FALSE(picksSecondAt(onOldEdge));
    run(L"U ");
    EXPECT_FALSE(picksSecondAt(onPeak));
    EXPECT_TRUE(picksSecondAt(onOldEdge));
}

TEST_F(InplaceTest, ConflictingCommandsAreRefusedDuringTheEdit) {
    place(m_definition, at(300, 0));
    start();
    // The component now starts at y = 200, so 50,0 picks the mask itself and 50,200 the component;
    // 350,0 is on the second mask.
    run(L"MOVE 0,0 0,200 ");  // uncovers the mask
    const struct {
        const wchar_t *typed, *message;
    } cases[] = {
        {L"ZelMaskProfileEdit 50,0 ", L"already being edited"},
        {L"ZelMaskProfileEdit 350,0 ", L"Finish the edit in place or the reference edit"},
        {L"CLOSE ", L"before you close Drawing1.dwg"},
        {L"ZelPurgeZelData ", L"finish the edit"},
        {L"REFCLOSE ", L"REFCLOSE cannot be used"},
        {L"EXPLODE 50,0 50,200 \n", L"were left out"},
        {L"RECTANG 500,0 600,50 -ZelMaskDefine New N\nGraphics 550,0 No 500,0 50,200 \n\n\n",
         L"cannot be the additional"},
    };
    for (const auto& c : cases) {
        run(c.typed);
        EXPECT_TRUE(said(c.message)) << xoToUtf8(c.typed);
        // A refused command must leave every part of the edit in place, as the next case relies on
        // it.
        EXPECT_EQ(state(), kRunning) << xoToUtf8(c.typed);
    }
    runOn({m_mask}, L"EXPLODE ");
    EXPECT_TRUE(said(L"EXPLODE cannot be used with"));
    runOn({component()}, L"ZelInplaceEditSaveAs ");
    EXPECT_TRUE(said(L"The edited object does not allow this."));

    // A selected mask is replaced by its component, which comes last, while the other mask in the
    // selection stays.
    runOn({m_mask}, L"");
    EXPECT_EQ(selection(), XoDbObjectIdArray{component()});
    runOn({m_mask, masks()[1]}, L"");
    EXPECT_EQ(selection(), (XoDbObjectIdArray{masks()[1], component()}));
}

TEST_F(InplaceTest, EditCanEndAfterItsObjectsWereErasedOrLocked) {
    start();
    // ERASE takes the selected component, so the save has nothing to store and fails. The edit
    // stays open until it is discarded.
    run(L"ERASE ZelInplaceEditSaveAll ");
    EXPECT_TRUE(ZelInplaceEdits::isEdited(m_mask)) << "a save that fails keeps the edit";
    EXPECT_TRUE(said(voloErrorStatusText(ErrorStatus::WasErased)));
    run(L"ZelInplaceEditDiscard ");
    EXPECT_EQ(state(), "");
    run(L"ZelInplaceEditDiscard ");
    EXPECT_TRUE(said(L"There is no edit in place."));

    start();
    // The edit has to end even while the layer is locked; it is unlocked afterwards for the rounds
    // below.
    run(L"LAYER LOck A-MASK\n\nZelInplaceEditDiscard LAYER Unlock A-MASK\n\n");
    EXPECT_EQ(state(), "");

    // Another module erases the component along with what ERASE was given.
    constexpr int32_t kYes = 6, kNo = 7;
    // The buttons are the Windows values for Yes and No. No comes first, since it must leave the
    // square and Yes then stores the peak. The shape can still be saved although its component is
    // erased.
    for (const int32_t button : {kNo, kYes}) {
        start();
        run(kAddPeak);
        answer(XoUiScript::kTaskDialog, {}, button);
        session().type(L"ERASE ");
        // Runs while ERASE waits for its selection, so the component goes within the same command.
        session().check([&] { XoDbOpened<XoDbEntity>(component(), OpenMode::ForWrite)->erase(); });
        run(L"\n");
        EXPECT_EQ(state(), "");
        EXPECT_EQ(shapeOf(m_definition), button == kYes ? kWithPeak : kSquare);
    }

    start();
    runOn({}, L"");
    // Erasing the mask itself ends its edit too, and U brings back both. The comma makes the
    // lambda return a plain 0.
    askWith([&] { return XoDbOpened<XoDbEntity>(m_mask, OpenMode::ForWrite)->erase(), 0; }, L"");
    EXPECT_EQ(state(), "");
    run(L"U ");
    EXPECT_EQ(state(), kRunning);
}

TEST_F(InplaceTest, EndOfTheEditRestoresTheDrawOrder) {
    const auto orderTable = [&] {
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId());
        XoDbObjectId id;
        XoDbOpened<XoDbDictionary>(space->extensionDictionaryId())->find(kXoDbSortentsKey, id);
        return id;
    };
    // Opens the draw order table, making it if there is none, and closes it by hand because it
    // comes back as a bare pointer.
    const auto toBottom = [&](XoDbObjectId id) {
        XoDbSortentsTable* table = nullptr;
        ASSERT_EQ(XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId(), OpenMode::ForWrite)
                      ->openDrawOrder(table, OpenMode::ForWrite, true),
                  ErrorStatus::Ok);
        table->moveToBottom({id});
        table->close();
    };
    const XoDbObjectId second = place(m_definition, at(300, 0));

    start();
    toBottom(second);  // makes the drawing's first draw order table, so the edit has none to restore
    run(L"ZelInplaceEditDiscard ");
    ASSERT_FALSE(orderTable().isNull());

    // This time a table exists when the edit starts, with the second mask at the bottom. Moving
    // the edited mask below it is taken back at the end, so the order is again second, then
    // m_mask.
    start();
    toBottom(m_mask);
    run(L"ZelInplaceEditDiscard ");
    XoDbObjectIdArray order;
    XoDbOpened<XoDbSortentsTable>(orderTable())->getFullDrawOrder(order);
    EXPECT_EQ(order, (XoDbObjectIdArray{second, m_mask}));
}

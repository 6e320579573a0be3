/*
 * Checks the table that mirrors the layers of a drawing and holds edits until they are applied. A
 * typical test edits entries through `table()`, applies them within a command, then compares the
 * layers with a text and the table with a freshly captured one. Undo, redo, reopening and direct
 * changes to the drawing are mixed in, because the table has to follow them all. Edits stay
 * pending until applied, and some changes to the drawing discard them, so the order of steps is
 * part of what is tested.
 */
#include "base/data/Append.h"
#include "host/db/DrawingHeader.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "layers/manager/DatabaseData.h"
#include "layers/manager/Services.h"
#include "layers/states/LayerAnnotations.h"
#include "layers/states/ShadowLayerTable.h"
#include "tests/layers/LayersTest.h"

using namespace ZelLayerText;

namespace {

// Collects one line for each entry in a set, so the order of the two tables compared does not
// matter. The line includes the name in the drawing, which differs from the entry's own name while
// a rename is pending.
std::set<std::wstring> entriesOf(ZelLayerShadowLayerTable& table) {
    std::set<std::wstring> lines;
    for (ZelLayerShadowLayerTable::Iterator entries(&table); const CLayerInfo* const entry = entries.next();)
        lines.insert(xoFormat(L"%s, %s, %s, %s %d", lookOf(*entry), entry->nameInDrawing(), entry->standardName(),
                              entry->description(), entry->isDescriptionSet()));
    return lines;
}

// Helpers for comparing the layer table of the current drawing with the drawing itself.
class States : public LayersTest {
protected:
    // Looks the table up anew on each call, so it follows `reopen()` and `newDocument()`. Do not
    // hold a reference to it or its entries across these.
    ZelLayerShadowLayerTable& table() { return *ZelLMgrServices::instance()->dataFor(database())->shadowLayerTable(); }

    // Colors count up from 1 in the order of the names, so a layer can be recognised by its color
    // after a rename.
    void addLayers(std::initializer_list<const wchar_t*> names) {
        int color = 0;
        for (const wchar_t* const name : names)
            layer(name)->setColor(XoCmColor::ofIndex(++color));
    }

    // Compares against a second table captured from the drawing at this moment. Edits still
    // pending make the two differ.
    void expectTableShowsDrawing() {
        ZelLayerShadowLayerTable fresh(*database(), nullptr);
        fresh.capture();
        EXPECT_EQ(entriesOf(table()), entriesOf(fresh));
    }

    void apply() {
        command([&] { table().applyToDrawing(); });
        expectTableShowsDrawing();
    }

    // The modified flag is cleared first, so a needless write shows up even if `applyToDrawing()`
    // reports no change.
    void expectApplyChangesNothing() {
        database()->setModified(false);
        command([&] { EXPECT_FALSE(table().applyToDrawing()); });
        EXPECT_FALSE(database()->isModified());
    }
};

TEST_F(States, EditsAreAppliedInALayoutAndUndoneAsOneStep) {
    addLayers({L"A", L"B", L"E", L"A-WALL"});
    layer(L"A")->setFrozen(true);
    auto line = std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1, 0, 0));
    line->setLayerId(xodbLayerId(*database(), L"A"));
    XoDbObjectId lineId;
    // Leaves model space, since freezing a layer in the current viewport needs a layout. The line
    // is added afterwards and so lands in the layout.
    xodbSwitchTileMode(*database(), false);
    Zel::appendToCurrentSpace(std::move(line), &lineId);
    const std::wstring before = layers();
    EXPECT_EQ(table().lookup(L"a-wall")->description(), L"Architecture, Walls");
    expectApplyChangesNothing();

    table().lookup(L"A")->setColor(XoCmColor::ofIndex(5));
    table().lookup(L"A")->setStateChecked(ZelLayerFlag::Frozen, NodeState::kNo);
    table().lookup(L"A")->setDescription(L"Mine");
    // From here on the entry is looked up as C, while the layer in the drawing is still B.
    EXPECT_TRUE(table().rename(L"B", L"C"));
    table().addLayer(L"D")->setLinetype(L"Dot");
    table().lookup(L"E")->setVpFrozen(NodeState::kYes);
    // Layer 0 is current, so freezing it is refused outright. Switching it off asks first, and the
    // answer 2 leaves it on.
    table().lookup(L"0")->setStateChecked(ZelLayerFlag::Frozen, NodeState::kYes);
    EXPECT_TRUE(said(kCannotFreezeCurrent));
    answer(2);
    table().lookup(L"0")->setStateChecked(ZelLayerFlag::On, NodeState::kNo);
    EXPECT_EQ(lookOf(*table().lookup(L"0")), L"0 7 Continuous");
    command([&] {
        EXPECT_TRUE(table().applyToDrawing());
        // The line lay on a frozen layer, so thawing that layer has to queue it for regeneration.
        EXPECT_TRUE(xodbQueuedForRegen(*database()).contains(lineId));
    });
    const std::wstring after = L"A 5 Continuous; C 2 Continuous; E 3 Continuous; A-WALL 4 Continuous; D 7 Dot";
    // Opens the viewport on each call, because its list is read again after the undo. The listing
    // from `layers()` does not show this state, nor does it include layer 0.
    const auto frozen = [&] { return XoDbOpened<XoDbViewport>(xoedGetCurViewportObjectId())->frozenLayers(); };
    EXPECT_EQ(layers(), after);
    EXPECT_EQ(frozen(), XoDbObjectIdArray{xodbLayerId(*database(), L"E")});
    expectTableShowsDrawing();
    expectApplyChangesNothing();

    // A single undo takes back the edits, the rename, the new layer and the frozen viewport layer
    // together.
    run(L"U\n");
    EXPECT_EQ(layers(), before);
    EXPECT_TRUE(frozen().isEmpty());
    expectTableShowsDrawing();
    run(L"REDO\n");
    expectTableShowsDrawing();
    reopen();
    EXPECT_EQ(layers(), after);
    EXPECT_EQ(table().lookup(L"A")->description(), L"Mine");
    EXPECT_EQ(table().lookup(L"E")->flags().vpFrozen(), NodeState::kYes);
}

TEST_F(States, ApplyingAnUntouchedTableKeepsWhatChangedInTheDrawing) {
    addLayers({L"E", L"F", L"B-X"});
    xodbSwitchTileMode(*database(), false);
    // E is frozen in a viewport of the layout, but the table shows it as not frozen while model
    // space is current. Back in the layout, applying must not write that earlier value over the
    // viewport.
    xoedVPLayer({}, {xodbLayerId(*database(), L"E")}, XoVpLayerOperation::Freeze);
    xodbSwitchTileMode(*database(), true);
    EXPECT_EQ(table().lookup(L"E")->flags().vpFrozen(), NodeState::kNo);
    xodbSwitchTileMode(*database(), false);
    expectApplyChangesNothing();
    xoedVPLayer({}, {xodbLayerId(*database(), L"F")}, XoVpLayerOperation::Freeze);
    expectApplyChangesNothing();

    command([&] {
        XoZelUkLayerStandardsList list;
        // `B-X` fits this standard, so saving it to the drawing changes the standard shown for the
        // layer, and undoing has to change it back.
        define(*list.add(L"Short"), {{L"Disc", 1}, {L"Rest", 1, L'-'}});
        list.saveToDatabase();
    });
    EXPECT_EQ(table().lookup(L"B-X")->standardName(), L"Short");
    run(L"U\n");
    expectTableShowsDrawing();
    expectApplyChangesNothing();

    // While the renames are pending, the entry called E belongs to the layer F of the drawing.
    // Changing the drawing's own E must not end up in that entry; the table drops the pending
    // names and shows the drawing again.
    table().rename(L"E", L"T");
    table().rename(L"F", L"E");
    command([&] { layer(L"E")->setOff(true); });
    expectTableShowsDrawing();

    table().lookup(L"E")->setLinetype(L"Dot");
    apply();
    const XoDbObjectId dot = xodbFindRecord(*database(), XoDbTable::Linetypes, L"Dot");
    // The entry refers to the linetype by name, so renaming the linetype in the drawing has to
    // reach the table as well.
    command([&] { XoDbOpened<XoDbLinetypeTableRecord>(dot, XoDb::OpenMode::ForWrite)->setName(L"Ref_Dot"); });
    expectTableShowsDrawing();
}

TEST_F(States, ALayerOfAReferenceKeepsItsNameAndWhatTheUserChanged) {
    addLayers({L"Wall"});
    ASSERT_EQ(database()->saveAs(L"C:\\Ref.dwg"), ErrorStatus::Ok);
    session().newDocument();
    run(L"XATTACH C:\\Ref.dwg\n0,0\n");
    table().capture();
    // Clears the output of attaching, so that the next check sees the refusal alone.
    messages();
    EXPECT_FALSE(table().rename(L"Ref|Wall", L"Mine"));
    EXPECT_TRUE(said(kCannotRenameReferenceLayer));
    // The drawing itself refuses the name too, not just the table.
    EXPECT_EQ(layer(L"Ref|Wall")->setName(L"Mine"), ErrorStatus::InvalidInput);
    CLayerInfo& wall = *table().lookup(L"Ref|Wall");
    wall.setColor(XoCmColor::ofIndex(5));
    wall.setLinetype(L"Dot");
    wall.setDescription(L"Mine");
    // Moves five flags away from their usual state, so the expected text has a word for each of
    // them.
    for (const ZelLayerFlag flag : {ZelLayerFlag::On, ZelLayerFlag::Plot})
        wall.setStateChecked(flag, NodeState::kNo);
    for (const ZelLayerFlag flag : {ZelLayerFlag::Frozen, ZelLayerFlag::Locked, ZelLayerFlag::VpDefault})
        wall.setStateChecked(flag, NodeState::kYes);
    apply();
    const std::wstring look = L"Ref|Wall off frozen locked noplot newvp 5 Dot";
    EXPECT_EQ(layers(), look);
    // Reloading reads the layer from the reference file again, where it has none of these changes.
    // They have to outlast that as well as saving and opening.
    command([&] { EXPECT_EQ(xoedXrefReload({L"Ref"}, true, database()), ErrorStatus::Ok); });
    EXPECT_EQ(layers(), look);
    EXPECT_EQ(table().lookup(L"Ref|Wall")->description(), L"Mine");
    reopen();
    EXPECT_EQ(layers(), look);
    EXPECT_EQ(table().lookup(L"Ref|Wall")->description(), L"Mine");
}

TEST_F(States, ATableWritesIntoItsOwnDrawing) {
    addLayers({L"A"});
    xodbSwitchTileMode(*database(), false);
    XoDbDatabase* const first = database();
    session().newDocument();
    XoDbDatabase* const second = database();
    second->setModified(false);

    // Both tables are bound to the first drawing while the second is current. Writing to the
    // current drawing by mistake would show in its modified flag.
    ZelLayerShadowLayerTable edited(*first, nullptr), fresh(*first, nullptr);
    edited.capture();
    ASSERT_NE(edited.lookup(L"A"), nullptr);
    edited.lookup(L"A")->setVpFrozen(NodeState::kYes);
    edited.lookup(L"A")->setDescription(L"Mine");
    edited.addLayer(L"B")->setLinetype(L"Dot");
    EXPECT_TRUE(edited.applyToDrawing());
    fresh.capture();
    // An entry without a set description reads as its layer name, as for 0 and B, and ends in 0.
    // The description given to A ends in 1.
    EXPECT_EQ(entriesOf(fresh), (std::set<std::wstring>{L"0 7 Continuous, 0, , 0 0", L"A vp 1 Continuous, A, , Mine 1",
                                                        L"B 7 Dot, B, , B 0"}));
    EXPECT_EQ(database(), second);
    EXPECT_FALSE(second->isModified());
}

TEST_F(States, ArchivesKeepColorNamesAndOlderSchemasAreRead) {
    XoCmColor color = XoCmColor::ofRgb(1, 2, 3);
    ASSERT_TRUE(color.setNames(L"Slate", L"Stones"));
    CLayerStateInfo named, copy;
    named.setColor(color);
    copy.Serialize(*Zel::LoadingArchive(Zel::archiveBytes(named)));
    EXPECT_EQ(copy.color(), color);

    // Schema 3 adds the fifth flag, for the viewport, and schema 4 the sixth, for plotting. Flags
    // an archive does not have read as unset.
    const struct {
        uint16_t schema;
        int flagCount;
        uint32_t vpFrozen, plot;
        int32_t lineweight;
    } cases[] = {{2, 4, NodeState::kUnset, NodeState::kUnset, -3},
                 {3, 5, NodeState::kYes, NodeState::kUnset, -3},
                 {4, 6, NodeState::kYes, NodeState::kYes, 50}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.schema);
        constexpr uint32_t kNewClassTag = 0xFFFFFFFF, kColorIndex = 5;
        constexpr std::string_view kClass = "CLayerStateInfo";
        const ZelRmCString name = L"A", linetype = L"Dot", none;
        CMemFile file;
        CArchive archive(file, CArchive::Store);
        archive << kNewClassTag << c.schema << static_cast<uint16_t>(kClass.size());
        archive.write(kClass.data(), kClass.size());
        archive << name;
        for (int flag = 0; flag < c.flagCount; ++flag)
            archive << NodeState::kYes;
        // The same values follow the flags in all three cases, yet the 50 counts as lineweight in
        // schema 4 alone; the others give -3.
        archive << kColorIndex << linetype << none << none << none << NodeState::kNo << int32_t{50} << none;
        archive.close();
        const auto state = (*Zel::LoadingArchive(file.bytes())).readObject<CLayerStateInfo>();
        EXPECT_EQ(state->flags().vpFrozen(), c.vpFrozen);
        EXPECT_EQ(state->flags().plot(), c.plot);
        EXPECT_EQ(state->color(), XoCmColor::ofIndex(kColorIndex));
        EXPECT_EQ(state->linetype(), linetype);
        EXPECT_EQ(state->lineweight(), c.lineweight);
    }
}

TEST_F(States, PlotStylesAreAppliedOnlyInDrawingsWithNamedOnes) {
    XoDbObjectId ignored;
    // The dictionary owns the style once it is added. Closing it ends access through this pointer,
    // so it must not be deleted here.
    auto* const style = new XoDbDictionary;
    XoDbOpened<XoDbDictionary>(database()->dictionaryId(XoDbHostDictionary::PlotStyleNames), XoDb::OpenMode::ForWrite)
        ->add(L"Draft", style, ignored);
    style->close();
    CLayerStateInfo state(database(), *layer(L"A"), nullptr);
    state.setPlotStyleName(L"Draft");
    // Mode 1 must come first: it has to leave the style at Normal, which could no longer be seen
    // once mode 0 had set Draft.
    for (const auto& [mode, expected] : {std::pair(1, L"Normal"), {0, L"Draft"}}) {
        database()->header().set(XoDbSetting::PlotStyleMode, mode);
        command([&] {
            state.applyToLayerTable(*XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Layers)), nullptr);
        });
        EXPECT_EQ(layer(L"A")->plotStyleName(), expected);
    }
}

TEST_F(States, UndoingAZoomKeepsPendingFlagsOfTheViewport) {
    addLayers({L"E"});
    xodbSwitchTileMode(*database(), false);
    table().lookup(L"E")->setVpFrozen(NodeState::kYes);
    // Zooming and undoing both change the viewport, but the flag is not yet written there. Reading
    // the viewport again must not overwrite it.
    run(L"ZOOM 2X\nU\n");
    EXPECT_EQ(table().lookup(L"E")->flags().vpFrozen(), NodeState::kYes);
}

TEST_F(States, RenamesSucceedInAnyOrder) {
    // A drawing cannot hold two layers of one name, so applying has to cope with names that are
    // still taken. In the ring P becomes Q, Q becomes R and R becomes P. The expected text keeps
    // the order of the layers in the drawing, which gives `Q R P`.
    const struct {
        const char* name;
        std::vector<std::pair<const wchar_t*, const wchar_t*>> renames;  // A null old name adds a layer.
        const wchar_t* layers;
    } cases[] = {
        {"case only", {{L"P", L"p"}}, L"p Q R"},
        {"swap", {{L"P", L"T"}, {L"Q", L"P"}, {L"T", L"Q"}}, L"Q P R"},
        {"ring", {{L"P", L"T"}, {L"R", L"P"}, {L"Q", L"R"}, {L"T", L"Q"}}, L"Q R P"},
        {"new layer takes a freed name", {{L"P", L"T"}, {nullptr, L"P"}, {L"T", L"U"}}, L"U Q R P"},
        {"new layer gives its name away", {{nullptr, L"N"}, {L"N", L"M"}, {L"P", L"N"}, {L"M", L"O"}}, L"N Q R O"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        session().newDocument();
        addLayers({L"P", L"Q", L"R"});
        for (const auto& [from, to] : c.renames)
            EXPECT_TRUE(from ? table().rename(from, to) : table().addLayer(to) != nullptr);
        apply();
        std::wstring names;
        std::wistringstream looks(layers());
        // Reads three words for each layer and keeps the first. This works while no layer has a
        // flag word such as `off` in its look.
        for (std::wstring name, color, linetype; looks >> name >> color >> linetype;)
            names += (names.empty() ? L"" : L" ") + name;
        EXPECT_EQ(names, c.layers);
        run(L"U\n");
        EXPECT_EQ(layers(), L"P 1 Continuous; Q 2 Continuous; R 3 Continuous");
        expectTableShowsDrawing();
    }

    // The drawing has P, Q and R again after the undo. `q` is taken because names are compared
    // without case.
    for (const auto& [from, to, message] : {std::tuple(L"P", L"q", kLayerExists),
                                            {L"P", L"a*", kInvalidLayerName},
                                            {L"0", L"Z", kCannotRenameLayerZero}}) {
        EXPECT_FALSE(table().rename(from, to));
        EXPECT_TRUE(said(message));
    }
    // Marked as new, P would be added a second time, which fails because the layer exists.
    // Rebuilding drops the mark before the next check.
    table().lookup(L"P")->setNew(true);
    command([&] { table().applyToDrawing(); });
    EXPECT_TRUE(said(kLayersNotWritten));
    table().rebuild();
    // An unknown linetype is reported, and the layer keeps the one it has.
    table().lookup(L"P")->setLinetype(L"Unknown");
    command([&] { table().applyToDrawing(); });
    EXPECT_TRUE(said(kLinetypeMissing));
    EXPECT_EQ(layers(), L"P 1 Continuous; Q 2 Continuous; R 3 Continuous");
}

TEST_F(States, LayerZeroKeepsItsNameAndHoldsUpNoOtherLayer) {
    addLayers({L"A", L"B"});
    // `setName()` accepts what `rename()` refuses, so the table can ask for 0 and A to trade
    // names. That part fails with a message, but B still becomes C.
    table().lookup(L"0")->setName(L"A");
    table().lookup(L"A")->setName(L"0");
    table().lookup(L"B")->setName(L"C");
    command([&] { table().applyToDrawing(); });
    EXPECT_TRUE(said(kLayersNotWritten));
    EXPECT_EQ(layers(), L"A 1 Continuous; C 2 Continuous");
    EXPECT_NE(xodbLayerId(*database(), L"0"), XoDbObjectId());
    table().rebuild();
    expectTableShowsDrawing();
}

TEST_F(States, LayersRecordTheirStandardAndDescription) {
    XoZelUkLayerStandardsList list;
    addOfficeStandard(list).getSpecification().add(L"Group: ", 1);
    define(*list.add(L"Loose"), {{L"Disc", 1}, {L"Rest", 9, L'-', true, false}});
    list.saveToDatabase();
    addLayers({L"A-WALL", L"B-X", L"B-Z"});
    // Reads the standard and description from the layer in the drawing, not from the table, so
    // pending edits do not show. Nothing recorded gives a lone slash.
    const auto stored = [&](const wchar_t* name) {
        ZelRmCString standard, description;
        getLayerStandardName(database(), *layer(name), standard, nullptr);
        getLayerDescriptionXData(*layer(name), description);
        return standard + L"/" + description;
    };
    CLayerInfo& wall = *table().lookup(L"A-WALL");
    EXPECT_EQ(wall.description(), L"Group: Walls");
    wall.setDescription(L"Mine");
    apply();
    EXPECT_EQ(stored(L"A-WALL"), L"LS/Mine");
    // Clearing the description keeps the standard recorded.
    wall.setDescription(L"");
    apply();
    EXPECT_EQ(stored(L"A-WALL"), L"LS/");

    wall.setColor(XoCmColor::ofIndex(9));
    // Changing the standard reaches the drawing without `apply()` and replaces the description.
    // The color set just before stays pending and is written by the next `apply()`.
    command([&] { wall.setStandardName(L"Loose"); });
    EXPECT_EQ(stored(L"A-WALL"), L"Loose/Disc A, Rest -WALL");
    EXPECT_FALSE(table().rename(L"B-Z", L"b-x"));
    // A trailing delimiter is dropped, so `C-` becomes C. The next rename to `C-` therefore meets
    // a name already in use.
    EXPECT_TRUE(table().rename(L"B-X", L"C-"));
    EXPECT_FALSE(table().rename(L"B-Z", L"C-")) << "the name is taken once its delimiter is dropped";
    apply();
    EXPECT_EQ(layers(), L"A-WALL 9 Continuous; C 2 Continuous; B-Z 3 Continuous");
    EXPECT_EQ(clearLayerStandardXData(layer(L"A-WALL").get()), ErrorStatus::Ok);
    EXPECT_EQ(stored(L"A-WALL"), L"/");
}

TEST_F(States, TheServiceFollowsTheDrawingAndSurvivesAReload) {
    // `Make` also makes the layer current, so 0 is made current again; the current layer could not
    // be erased below.
    run(L"LAYER Make A\nMake 0\nColor 3 A\n\n");
    EXPECT_EQ(lookOf(*table().lookup(L"A")), L"A 3 Continuous");
    command([&] { layer(L"A")->erase(); });
    EXPECT_EQ(table().lookup(L"A"), nullptr);
    // The first undo brings A back. The polygon adds a layer of its own, which gives 0, A and
    // `A-POLY`.
    run(L"U\nZelPolygonAdd\n0,0\n9,0\n9,9\nClose\n");
    EXPECT_EQ(table().getCount(), 3);
    expectTableShowsDrawing();
    run(L"U\n");
    EXPECT_EQ(table().lookup(L"A-POLY"), nullptr);
    // This color is never applied: even a cancelled command makes the table show the drawing
    // again, and A still has color 3 at the end.
    table().lookup(L"A")->setColor(XoCmColor::ofIndex(1));
    run(L"LAYER\n");  // The end of the input cancels the command.
    expectTableShowsDrawing();

    auto side = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.withoutDocument = true});
    // The address serves as a key after the database is gone and must not be dereferenced.
    XoDbDatabase* const address = side.get();
    EXPECT_EQ(ZelLMgrServices::instance()->dataFor(address)->shadowLayerTable()->getCount(), 1);
    side.reset();
    EXPECT_EQ(ZelLMgrServices::instance()->dataFor(address), nullptr);

    ASSERT_EQ(session().unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    EXPECT_EQ(ZelLMgrServices::instance(), nullptr);
    EXPECT_EQ(session().load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // Once unloaded, the service cannot be created again in this session, and layer commands have
    // to work without it.
    EXPECT_EQ(ZelLMgrServices::createService(), ErrorStatus::ServicesGone);
    run(L"LAYER Make B\n\n");
    EXPECT_EQ(layers(), L"A 3 Continuous; B 7 Continuous");
}

// Combining equal values keeps them and combining different ones gives mixed. An unset state
// leaves the summary as it is: on stays yes although the last of the three states is unset.
TEST(NodeStates, CombineIntoMixedFlags) {
    NodeState summary, first, second;
    first.setOn(NodeState::kYes);
    first.setLocked(NodeState::kNo);
    second = first;
    second.setLocked(NodeState::kYes);
    for (const NodeState& state : {first, second, NodeState()})
        summary.combine(state);
    EXPECT_EQ(summary.on(), NodeState::kYes);
    EXPECT_EQ(summary.locked(), NodeState::kMixed);
    EXPECT_EQ(summary.plot(), NodeState::kUnset);
}

}  // namespace

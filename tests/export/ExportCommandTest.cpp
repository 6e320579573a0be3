// The export command, typed as a user does.
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/display/DisplayManager.h"
#include "base/geometry/Extrusion.h"
#include "base/session/Session.h"
#include "export/ExportSettings.h"
#include "host/db/entities/Faces.h"
#include "host/db/objects/Dictionary.h"
#include "host/ed/Ucs.h"
#include "tests/export/ExportTest.h"

namespace {

// Runs the export in two ways. exported() and run() type the command by name and go on to look at
// the file, while runExport() calls the exporter directly and hands back its status, which the
// tests of failures and prompts need.
class ExportCommand : public ExportTest {
protected:
    // Everything but .txt files and names containing .dwl is listed, so a stray backup or
    // half-written file also breaks an exact comparison. Expected lists must follow the order of
    // XoFile::list, where VOLO-house.dwg comes before house.dwg.
    Names filesAtHome() {
        Names names = XoFile::list(pathOf(L"*.*"));
        std::erase_if(
            names, [](const std::wstring& name) { return name.ends_with(L".txt") || name.find(L".dwl") != name.npos; });
        return names;
    }
    // Serialises the open drawing in memory, so that comparing the bytes before and after an
    // export shows any change that would reach a saved file.
    std::string bytesOfDrawing() {
        std::string bytes;
        EXPECT_EQ(xodbWriteDrawing(*database(), XoDb::kCurrentVersion, bytes), ErrorStatus::Ok);
        return bytes;
    }
    // The typed text starts at the options prompt, without the command name. In "\ndone\n" the
    // empty line ends the options and the next one names done.dwg. The status starts as NotDone,
    // so a step that never ran cannot pass for a success.
    ErrorStatus runExport(std::wstring_view typed) {
        ErrorStatus status = ErrorStatus::NotDone;
        inCommand([&] { status = ZelObjectExploderImp().exportToMorvaneCommandLine(); }, typed);
        return status;
    }
    // Makes the next export fail while exploding: the configuration loses its top set and the
    // default set is erased. It writes to the drawing, so call it through inCommand.
    void removeDisplaySets() {
        ZelDisplayManager& display = *zelBaseDisplayManager(zelBaseSession(), database());
        const auto configuration = write<ZelDbDispRepConfig>(display.currentConfiguration());
        configuration->setSetId(ZelDbDispRepConfig::kTop, {});
        write<XoDbObject>(configuration->defaultSetId())->erase();
    }
};

TEST_F(ExportCommand, WritesAPlainDrawingBesideTheOpenOne) {
    addLine({}, {1, 1, 0});
    addPolygon(0);
    addDoor();
    database()->fileProperties().summary.author = L"Ann";
    saveAs(L"house.dwg");

    // After Format and 2010, the first empty line ends the options and the second accepts the
    // proposed name, which is the prefix VOLO- followed by house.dwg.
    run(L"-ZelExportToMorvane\nFormat\n2010\n\n\n");

    EXPECT_EQ(filesAtHome(), (Names{L"VOLO-house.dwg", L"house.dwg"}));
    EXPECT_EQ(activeExplodeType(), 0u);
    const std::wstring file = pathOf(L"VOLO-house.dwg");
    // The number reported for a file written with Format 2010. The test with r14 expects 21 from
    // the same field.
    EXPECT_EQ(summaryOf(file).version, 29);
    EXPECT_EQ(foreignClassesIn(file), "");
    const ZelExport::Database plain = reopened(file);
    // The polygon has become a reference to an unnamed block, listed as "*". The line stays a
    // line, and the door now refers to DOOR_1, whose contents are converted in the same way.
    EXPECT_EQ(contentsOf(plain->modelSpaceId()), "* DOOR_1 XoDbLine");
    EXPECT_EQ(contentsOf(blockIn(*plain, L"DOOR_1")), "* XoDbLine");
    EXPECT_EQ(namesIn(*plain, XoDbTable::Blocks), Names{L"DOOR_1"});
    EXPECT_EQ(plain->fileProperties().summary.author, L"Ann");
    // Names are put in upper case first, so an entry is caught however its letters are cased.
    for (XoDbDictionaryIterator entry(*read<XoDbDictionary>(plain->rootDictionaryId())); !entry.done(); entry.next())
        EXPECT_EQ(xoUpper(entry.name()).find(L"ZEL"), std::wstring::npos) << xoToUtf8(entry.name());
}

TEST_F(ExportCommand, StoresAPreviewIfTheVariableAsksForOne) {
    // Taken while the drawing is still empty, as the picture that the later preview has to differ
    // from.
    const std::vector<uint8_t> blank = exported()->fileProperties().preview;
    addPolygon(0);
    run(L"ZOOM Extents\n");
    EXPECT_FALSE(blank.empty());
    EXPECT_TRUE(exported()->fileProperties().preview != blank);
    run(L"SETVAR RASTERPREVIEW 0\n");
    EXPECT_TRUE(exported()->fileProperties().preview.empty());
}

TEST_F(ExportCommand, LeavesTheDrawingAndTheEditorAsTheyWere) {
    addPolygon(0);
    addViewport({1, 1, 1});
    run(L"SETVAR TILEMODE 0\n");
    const XoGeMatrix3d ucs = XoGeMatrix3d::rotation(0.5, XoGeVector3d::kXAxis, {3, 4, 5});
    inCommand([&] { xoedSetCurrentUCS(ucs); });
    run(L"LINE 0,0 1,1\n\n");
    const XoDbObjectId line = entitiesOf().back();
    // The first pass exports successfully and the second fails in the middle of the work. Both
    // must leave the same state behind, so the checks are shared.
    for (const bool fails : {false, true}) {
        // Done before saveAs, so that the bytes taken below include the removal and the drawing
        // counts as unmodified when the export starts.
        if (fails)
            inCommand([&] { removeDisplaySets(); });
        saveAs(L"house.dwg");
        // A backup left by saving over house.dwg would show up in filesAtHome.
        XoFile::remove(pathOf(L"house.bak"));
        const std::string before = bytesOfDrawing();

        EXPECT_EQ(runExport(fails ? L"\nfailed\n" : L"\ndone\n") != ErrorStatus::Ok, fails);

        EXPECT_EQ(said(L"The objects could not be exploded."), fails);
        EXPECT_TRUE(bytesOfDrawing() == before);
        EXPECT_FALSE(database()->isModified());
        EXPECT_EQ(ZelExport::spaceMode(database()), ZelExport::kPaperSpace);
        // Holds for both passes: done.dwg remains from the first, and the failed export must not
        // leave failed.dwg.
        EXPECT_EQ(filesAtHome(), (Names{L"done.dwg", L"house.dwg"}));
        EXPECT_EQ(activeExplodeType(), 0u);
    }
    // Two undos must reach the LINE command, past the removal of the display sets. An export that
    // left undo steps of its own would use them up.
    run(L"U\nU\n");
    ASSERT_TRUE(line.isErased());
    EXPECT_EQ(ZelExport::spaceMode(exported().get()), ZelExport::kPaperSpace);
    // Works only if the export just made has not discarded what can be redone.
    run(L"REDO\n");
    EXPECT_FALSE(line.isErased());
}

TEST_F(ExportCommand, GivesEachViewportABlockAndALayer) {
    addBox({}, {2, 3, 4});
    addDoor();
    const XoDbObjectId plan = addViewport({0, 0, 1}), aslant = addViewport({1, 1, 1});
    const XoDbObjectId zero = xodbLayerId(*database(), L"0");
    write<XoDbViewport>(aslant)->freezeLayersInViewport({zero});
    write<XoDbLayerTableRecord>(zero)->setColor(XoCmColor::ofIndex(3));
    write<XoDbLayerTableRecord>(zero)->setLocked(true);
    run(L"SETVAR TILEMODE 0\n");
    // Tests below use the indices: own[2] belongs to plan and own[3] to aslant.
    const Names own = {L"ZelObjExplode_Layout1_Pspace", L"ZelObjExplode_Layout2_Pspace",
                       L"ZelObjExplode_Layout1_Vport_2", L"ZelObjExplode_Layout1_Vport_3"};

    const ZelExport::Database plain = exported(L"Maintain\nYes\n");

    for (const std::wstring& name : own)
        EXPECT_FALSE(xodbLayerId(*plain, name.c_str()).isNull() || blockIn(*plain, name.c_str()).isNull())
            << xoToUtf8(name);
    // Seen from above the box becomes a flat polyline, while the slanted view keeps a solid. The
    // door looks different in each as well, hence DOOR_1 and DOOR_2.
    EXPECT_EQ(contentsOf(blockIn(*plain, own[2].c_str())), "DOOR_1 XoDbPolyline");
    EXPECT_EQ(contentsOf(blockIn(*plain, own[3].c_str())), "DOOR_2 XoDb3dSolid");
    // Looks up the exported viewport by the handle of the original, which the export has to
    // preserve.
    const auto frozenIn = [&](XoDbObjectId viewport) {
        return read<XoDbViewport>(plain->idOfHandle(viewport.handle()))->frozenLayers();
    };
    // Both blocks lie in model space, so each viewport freezes the layer of the other one. The
    // slanted viewport also keeps layer 0 frozen, as it was before.
    EXPECT_EQ(frozenIn(plan), XoDbObjectIdArray{xodbLayerId(*plain, own[3].c_str())});
    EXPECT_EQ(frozenIn(aslant), (XoDbObjectIdArray{xodbLayerId(*plain, L"0"), xodbLayerId(*plain, own[2].c_str())}));
    for (const std::wstring& name : {own[2], own[3]}) {  // They apply to what was on layer "0".
        const auto layer = read<XoDbLayerTableRecord>(xodbLayerId(*plain, name.c_str()));
        EXPECT_EQ(layer->color().colorIndex(), 3);
        EXPECT_EQ(layer->isOff(), name == own[3]) << "Layer 0 is frozen in this viewport.";
    }
    EXPECT_TRUE(read<XoDbLayerTableRecord>(xodbLayerId(*plain, L"0"))->isLocked());

    // An export of the export keeps the references that are there.
    ASSERT_TRUE(session().openDocument(lastFile().c_str()));
    // The file opened here already has a block for each viewport. Model space must still hold just
    // those two references, not a further level of blocks around them.
    const ZelExport::Database again = exported();
    EXPECT_EQ(contentsOf(again->modelSpaceId()), "ZelObjExplode_Layout1_Vport_2 ZelObjExplode_Layout1_Vport_3");
}

TEST_F(ExportCommand, KeepsSpacesAndBlocksThatNoViewportShows) {
    addPolygon(0);
    addPolygon(0, read<XoDbLayout>(xodbLayoutManager().findLayout(L"Layout2"))->blockId());
    addPolygon(0, addBlock(L"Spare"));
    addReference(addBlock(L"Plain"));
    run(L"SETVAR TILEMODE 0\n");

    const ZelExport::Database plain = exported(L"Maintain\nYes\n");

    EXPECT_EQ(differences(pictureOf(*database()), pictureOf(*plain)), "");
    // Nothing refers to Spare, yet its polygon must be converted too. All three polygons have the
    // same shape, so these pieces also serve as the expected contents of the other two places.
    const std::string pieces = contentsOf(blockIn(*plain, L"Spare"));
    EXPECT_NE(pieces, "");
    EXPECT_EQ(contentsOf(plain->modelSpaceId()), "Plain " + pieces);
    EXPECT_EQ(contentsOf(read<XoDbLayout>(xodbLayoutManager().findLayout(L"Layout2", plain.get()))->blockId()),
              pieces + " XoDbViewport");
}

TEST_F(ExportCommand, TakesNamesFromTheProfileAndFailsIfTheyAreUnusable) {
    addPolygon(0);
    addViewport({0, 0, 1});
    run(L"SETVAR TILEMODE 0\n");
    // %1 is filled with the layout name, %2 with the viewport number and %7 with nothing here,
    // which gives "View 2 of Layout1".
    zelCoreApp()->registryInfo()->setText(L"Preferences", L"Mview Format", L"View %2!s!%7!s! of %1");
    EXPECT_FALSE(blockIn(*exported(), L"View 2 of Layout1").isNull());

    // Angle brackets cannot be used in a block name, so the export has to fail without leaving a
    // file.
    zelCoreApp()->registryInfo()->setText(L"Preferences", L"Mview Format", L"<%2>");
    EXPECT_NE(runExport(L"\n" + pathOf(L"bad.dwg") + L"\n"), ErrorStatus::Ok);
    EXPECT_FALSE(XoFile::exists(pathOf(L"bad.dwg")));
}

TEST_F(ExportCommand, ShortensNamesForTheOldestVersion) {
    for (const wchar_t* name : {L"Exterior Walls Ground East", L"Exterior Walls Ground Eastern", L"Door A", L"DoorA"})
        addLayer(name);
    addPolygon(0);

    const ZelExport::Database plain = exported(L"Format\nr14\n");

    // Spaces are dropped and names cut to 20 characters. Both long names then become
    // ExteriorWallsGroundE, so one is cut to 18 to make room for ~1. "Door A" and "DoorA" collide
    // in the same way.
    EXPECT_EQ(namesIn(*plain, XoDbTable::Layers),
              (Names{L"0", L"ExteriorWallsGroundE", L"ExteriorWallsGroun~1", L"DoorA", L"DoorA~1"}));
    EXPECT_EQ(summaryOf(lastFile()).version, 21);
}

TEST_F(ExportCommand, RemembersItsSettingsOnlyOnceAFileIsNamed) {
    saveAs(L"house.dwg");
    // The single dot clears the prefix. With the suffix -plain, house.dwg is then proposed as
    // house-plain.dwg.
    const std::wstring changes = L"Format\n2004\nBind\nNo\nType\nInsert\nPrefix\n.\nSuffix\n-plain\n";
    EXPECT_EQ(runExport(changes), ErrorStatus::Ok);
    // The extra empty line ends the options, but no answer follows for the file name. The prefix
    // checked next must therefore still be the old one.
    EXPECT_EQ(runExport(changes + L"\n"), ErrorStatus::InvalidInput);
    EXPECT_EQ(ZelExportSettings::load().prefix, L"VOLO-");

    EXPECT_EQ(runExport(changes + L"\n\n"), ErrorStatus::Ok);
    EXPECT_EQ(filesAtHome(), (Names{L"house-plain.dwg", L"house.dwg"}));
    output();
    runExport(L"Prefix\n\n");
    EXPECT_TRUE(
        said(L"File format: 2004\nBind xrefs: No\nBind type: Insert\nFilename prefix: \nFilename suffix: -plain"));
}

TEST_F(ExportCommand, AsksAgainForAFileThatItMayNotWrite) {
    saveDrawing(L"annex.dwg", [&] { addPolygon(0); });
    saveAs(L"house.dwg");
    XoDbObjectId reference;
    inCommand([&] { xoedXrefAttach(L"annex.dwg", L"", reference); });
    // The list expected below has taken.dwg, so the typed extension must not survive.
    ASSERT_EQ(runExport(L"\ntaken.txt\n"), ErrorStatus::Ok);
    const std::wstring awaited = pathOf(L"awaited.dwg");  // Another program has taken this name for a file to come.
    // The temporary object creates an empty file and lets go of it at once. The handle opened next
    // is what keeps the name in use.
    XoFile().open(awaited, XoFileMode::CreateNew);
    XoFile other;
    ASSERT_EQ(other.open(awaited, XoFileMode::Read), XoFileStatus::Ok);
    // Each text leads to one refusal, after which "second" answers the repeated question. In the
    // first case, clearing the prefix makes the proposed name that of the open drawing. In the
    // last, the empty line declines to replace the file.
    const struct {
        const wchar_t *typed, *message;
    } cases[] = {{L"Prefix\n.\n\n\n", L"house.dwg is in use"},
                 {L"\nannex\n", L"annex.dwg is in use"},
                 {L"\nawaited\n", L"awaited.dwg is in use"},
                 {L"\nnowhere/a\n", L"No file can be written in the folder"},
                 {L"\ntaken\n\n", L"Replace it?"}};
    for (const auto& c : cases) {
        EXPECT_EQ(runExport(std::wstring(c.typed) + L"second\n"), ErrorStatus::Ok);
        EXPECT_TRUE(said(c.message)) << xoToUtf8(c.message);
        EXPECT_EQ(filesAtHome(), (Names{L"annex.dwg", L"awaited.dwg", L"house.dwg", L"second.dwg", L"taken.dwg"}));
        // Otherwise the next pass would find second.dwg there and be asked about replacing it.
        XoFile::remove(pathOf(L"second.dwg"));
    }
    other.close();  // That program was killed, so the name is free again.
    EXPECT_EQ(runExport(L"\nawaited\n"), ErrorStatus::Ok);
    // awaited.dwg still exists but is empty, so it is overwritten without the question that
    // taken.dwg raised.
    EXPECT_FALSE(said(L"Replace it?"));
}

TEST_F(ExportCommand, BindsOrKeepsExternalReferencesButRefusesWhileOneIsEdited) {
    // The line at y = -20 lies clear of the polygon and gives REFEDIT below a point to pick,
    // 5,-20.
    saveDrawing(L"annex.dwg", [&] { addPolygon(0), addLine({0, -20, 0}, {10, -20, 0}); });
    saveAs(L"house.dwg");
    XoDbObjectId reference;
    inCommand([&] { xoedXrefAttach(L"annex.dwg", L"", reference); });
    const XoDbObjectId wing = addBlock(L"Wing");
    addPolygon(30, wing);
    // annex is now used twice, directly and inside Wing. Binding turns these uses into annex_1 and
    // annex_2, whereas without binding both share one external block.
    add(std::make_unique<XoDbBlockReference>(XoGePoint3d(0, 50, 0), blockIn(*database(), L"annex")), wing);
    addReference(wing);

    EXPECT_EQ(namesIn(*exported(), XoDbTable::Blocks), (Names{L"annex_1", L"Wing_1", L"annex_2"}));
    EXPECT_TRUE(said(L"Binding the external reference annex"));

    const ZelExport::Database unbound = exported(L"Bind\nNo\n");
    EXPECT_TRUE(said(L"The external reference annex is not bound"));
    EXPECT_EQ(contentsOf(unbound->modelSpaceId()), "Wing_1 annex");
    EXPECT_EQ(contentsOf(blockIn(*unbound, L"Wing_1")), "* annex");
    EXPECT_EQ(xodbReferenceBlocks(*unbound).length(), 1);

    XoFile::makeFolder(pathOf(L"sent"));
    run(L"XREF Path annex\nannex\n-ZelExportToMorvane\n\n" + pathOf(L"sent/house.dwg") + L"\n");
    EXPECT_EQ(read<XoDbBlockTableRecord>(blockIn(*database(), L"annex"))->pathName(), std::wstring(L"annex.dwg"));
    const ZelExport::Database sent = reopened(pathOf(L"sent/house.dwg"));
    // The file is written one folder deeper, so the relative path gains "../" there, while the
    // open drawing keeps its own path.
    EXPECT_EQ(read<XoDbBlockTableRecord>(blockIn(*sent, L"annex"))->pathName(), std::wstring(L"../annex.dwg"));

    run(L"ZOOM Extents\nREFEDIT 5,-20\n\n");
    EXPECT_EQ(runExport({}), ErrorStatus::InvalidInput);
    EXPECT_TRUE(said(L"while a reference is being edited"));
    run(L"REFCLOSE Discard\n");

    XoFile::remove(pathOf(L"annex.dwg"));
    // Yes has to be typed because the earlier No was remembered. Even so, a file that is missing
    // cannot be bound, and its reference stays external.
    EXPECT_EQ(xodbReferenceBlocks(*exported(L"Bind\nYes\n")).length(), 1);
    EXPECT_TRUE(said(L"The external reference annex was not found"));
}

TEST_F(ExportCommand, PrintsProductObjectsAsTemporarySolids) {
    const XoDbObjectId locked = addLayer(L"Locked");
    auto solid = std::make_unique<XoDb3dSolid>();
    solid->setBody(Zel::extrude(profileOf("0,0 1,0 1,1 0,1"), 1));
    const XoDbObjectIdArray objects = {addBox({}, {2, 3, 4}), addBox({5, 0, 0}, {1, 1, 1}), add(std::move(solid)),
                                       addBox({9, 0, 0}, {1, 1, 1}), addPolygon(20)};
    write(objects[0])->setLayerId(locked);
    write(objects[3])->setVisible(false);
    write<XoDbLayerTableRecord>(locked)->setLocked(true);

    // Whether the command is confirmed or cancelled, the temporary solids have to go.
    for (const Token& end : {Token::enter(), Token::cancel()}) {
        session().type(L"Zel3dPrint\nAll\n\n");
        session().check([&] {
            // Five objects and two temporary solids, one for each visible box. The ordinary solid
            // needs no copy, which makes three objects to print; the hidden box and the flat
            // polygon are left out.
            ASSERT_EQ(entitiesOf().length(), 7);
            // The first temporary solid follows the five originals and has the volume of the first
            // box, 2 x 3 x 4 = 24. Its layer is locked, which must not prevent adding or removing
            // the solid.
            EXPECT_NEAR(read<XoDb3dSolid>(entitiesOf()[5])->volume(), 24, 1e-9);
            EXPECT_EQ(read(entitiesOf()[5])->layerId(), locked);
        });
        session().feed(end);
        run();
        EXPECT_TRUE(said(L"3 object(s) to print"));
        EXPECT_EQ(entitiesOf(), objects);
        run(L"U\n");
        EXPECT_EQ(entitiesOf(), objects) << "undoing brought the solids back";
    }
}

}  // namespace

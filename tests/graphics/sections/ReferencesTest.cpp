// Sections in referenced drawings, and sections through them.
#include <filesystem>

#include "base/sections/ShownFiles.h"
#include "graphics/sections/SectionUpdate.h"
#include "host/db/ChangeJournal.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/DynamicLinker.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "tests/graphics/sections/SectionTest.h"

namespace {

// Global because the hook is handed over as a plain function pointer, which cannot carry a
// capture. Clear it before each use.
std::vector<bool> hookCalls;
bool hook(bool isRegenerating) {
    hookCalls.push_back(isRegenerating);
    return false;
}

// Saves drawings to files, attaches them and reads the sections inside. In the summaries, a cube
// of size s seen from the front gives 4 lines of component 3 with a total length of 4 * s, so
// "3:8/20" stands for a cube of 2 and one of 3.
class ReferencesTest : public SectionTest {
protected:
    // Drawing A has a section that is out of date: it shows a cube of size 1, which has since grown to 2. With an
    // overlay it also shows the cube of size 3 in drawing B.
    std::wstring saveSectionedDrawing(bool hasOverlay) {
        const std::wstring overlaid = saveDrawing(L"B.dwg", [] { addBox({10, 5, 0}, {3, 3, 3}); });
        return saveDrawing(L"A.dwg", [&] {
            XoDbObjectIdArray objects = {addBox({0, 5, 0}, {1, 1, 1})};
            if (hasOverlay) {
                // The call fills in the null id just added to the array, so the overlay becomes
                // one of the objects of the section.
                EXPECT_EQ(xoedXrefOverlay(overlaid.c_str(), L"B", objects.emplace_back()), ErrorStatus::Ok);
            }
            elevation(objects);
            const XoDbObjectId layer = addLayer(L"Cut");
            // Has to come after elevation(), or the section would be saved up to date.
            inCommand([&] {
                const auto box = write<ZelDbMassElem>(objects.front());
                box->setSize(2, 2, 2);
                box->setLayerId(layer);
            });
        });
    }
    // Returns the reference named A whatever the path is, so a file with another name has to be
    // attached through run().
    XoDbDatabase* attach(const std::wstring& path) {
        run(L"XATTACH " + path + L"\n0,0\n");
        return referenceDrawing();
    }
    XoDbDatabase* referenceDrawing() const { return referenceIn(*database(), L"A"); }
    static XoDbDatabase* referenceIn(const XoDbDatabase& drawing, const wchar_t* name) {
        return read<XoDbBlockTableRecord>(xodbFindRecord(drawing, XoDbTable::Blocks, name))->referenceDatabase();
    }
    // Takes the last entity of the model space. elevation() adds the source and then the result,
    // so a drawing read this way must not get another entity after it.
    static XoDbObjectId resultIn(const XoDbDatabase* drawing) { return entitiesOf(drawing->modelSpaceId()).back(); }
    static std::string bytesOf(const std::wstring& path) {
        XoFile file;
        file.open(path, XoFileMode::Read);
        std::string bytes(file.size(), 0);
        file.read(bytes.data(), bytes.size());
        return bytes;
    }
};

TEST_F(ReferencesTest, DrawingWithAnOverlayIsUpdatedInItsFileAndReloaded) {
    const std::wstring path = saveSectionedDrawing(true);
    // B overlays A in turn, so the two files refer to each other in a circle.
    XoApDocument* const overlaid = session().openDocument(pathOf(L"B.dwg").c_str());
    XoDbObjectId circle;
    ASSERT_EQ(xoedXrefOverlay(path.c_str(), L"Back", circle), ErrorStatus::Ok);
    session().closeDocument(overlaid, true);
    const std::string before = bytesOf(path);

    hookCalls.clear();
    xorxDynamicLinker()->declareModule(L"VunBldSrv.vrk",
                                       {{"vunSetSectionElevationStatus", reinterpret_cast<void*>(&hook)}});
    const XoDbDatabase* loaded = attach(path);
    // Exactly one pair of calls, true first, although the drawing is loaded, updated and loaded
    // again.
    EXPECT_EQ(hookCalls, (std::vector{true, false}));
    xorxDynamicLinker()->withdrawModule(L"VunBldSrv.vrk");

    EXPECT_EQ(stateOf(resultIn(loaded)), ZelDbSection2dResult::kCurrent);
    // The file had 4 * 1 + 4 * 3 = 16. With the cube grown to 2 it is 4 * 2 + 4 * 3 = 20.
    EXPECT_EQ(summaryOf(resultIn(loaded)), "3:8/20");
    EXPECT_NE(bytesOf(path), before);
    EXPECT_EQ(bytesOf(pathOf(L"A.bak")), before);
    // One U must take back the whole attachment, so the update may not leave an undo step of its
    // own in the host.
    run(L"U ");
    EXPECT_TRUE(entitiesOf().isEmpty());
}

TEST_F(ReferencesTest, OverlayInsideABlockIsAnOverlayToo) {
    const std::wstring overlaid = saveDrawing(L"B.dwg", [] { addBox({10, 5, 0}, {3, 3, 3}); });
    const std::wstring inserted = saveDrawing(L"C.dwg", [&] { run(L"XREF Overlay " + overlaid + L"\n0,0\n"); });
    const std::wstring path = saveDrawing(L"A.dwg", [&] {
        const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1});
        // Puts the overlay one level down, inside the inserted block, where a look at the top
        // entities of A alone would miss it.
        run(L"INSERT " + inserted + L"\n0,0\n\n\n\x03");
        elevation(entitiesOf());
        inCommand([&] { write<ZelDbMassElem>(box)->setSize(2, 2, 2); });
    });
    EXPECT_EQ(summaryOf(resultIn(attach(path))), "3:8/20");
}

TEST_F(ReferencesTest, NestedDrawingIsReloadedEvenIfAnotherOneHasItsName) {
    const std::wstring path = saveSectionedDrawing(true);
    const std::wstring middle = saveDrawing(L"M.dwg", [&] { attach(path); });
    saveSectionedDrawing(true);  // Attaching it has updated the file.
    XoFile::makeFolder(pathOf(L"other"));
    // The host gets a reference named A to another file before M brings in its own A.
    attach(saveDrawing(L"other/A.dwg", [] { addBox({0, 5, 0}, {1, 1, 1}); }));
    run(L"XATTACH " + middle + L"\n0,0\n");
    // Looked up through M, because the A of the host is the other drawing.
    EXPECT_EQ(summaryOf(resultIn(referenceIn(*referenceIn(*database(), L"M"), L"A"))), "3:8/20");
}

TEST_F(ReferencesTest, DrawingWithoutAnOverlayIsUpdatedInMemoryWheneverItIsLoaded) {
    const std::wstring path = saveSectionedDrawing(false), host = pathOf(L"host.dwg");
    const std::string before = bytesOf(path);
    EXPECT_EQ(summaryOf(resultIn(attach(path))), "3:4/8");
    // The file still holds the old section, so every load has to update it again.
    run(L"XREF Reload A\n");
    EXPECT_EQ(summaryOf(resultIn(referenceDrawing())), "3:4/8");
    // The freeze belongs to the host. If it had an effect on the update inside A, the cube would
    // be missing from the section after the host is opened again.
    run(L"LAYER Freeze A|Cut\n\nSAVE " + host + L"\nCLOSE\nOPEN " + host + L"\n");
    EXPECT_EQ(summaryOf(resultIn(referenceDrawing())), "3:4/8") << "frozen only in the drawing that shows it";
    // Updating the reference while the host is opened must not mark the host as changed.
    EXPECT_FALSE(document()->isModified());
    EXPECT_EQ(bytesOf(path), before);
}

// Drawing A has a section that is out of date and cuts the cube in drawing B. When B changes, the section must show
// what it shows after the drawings are opened again.
TEST_F(ReferencesTest, SectionInAReferenceFollowsTheDrawingsBelowIt) {
    const std::wstring inner = saveDrawing(L"B.dwg", [] { addBox({0, 5, 0}, {1, 1, 1}); });
    const std::wstring path = saveDrawing(L"A.dwg", [&] {
        const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1});
        XoDbObjectIdArray objects = {box};
        ASSERT_EQ(xoedXrefAttach(inner.c_str(), L"B", objects.emplace_back()), ErrorStatus::Ok);
        elevation(objects);
        // Makes the section out of date, so that attaching A has something to update.
        inCommand([&] { write<ZelDbMassElem>(box)->setSize(1, 1, 0.5); });
    });
    const auto summary = [&] { return summaryOf(resultIn(referenceDrawing())); };
    attach(path);
    const std::string before = summary();
    // This second reference to B is shifted by 50, so its cube spans y = 55 to 56 and 0,55.5 picks
    // the middle of its left edge.
    run(L"XATTACH " + inner + L"\n0,50\nREFEDIT 0,55.5\n\n");
    inCommand([&] { write<ZelDbMassElem>(entitiesOf().back())->setSize(3, 3, 3); });
    run(L"REFCLOSE Save\n");
    // Read before any reload: saving the edit of B has to reach the section in A by itself.
    const std::string edited = summary();
    EXPECT_NE(edited, before);

    run(L"XREF Reload A\n");
    EXPECT_EQ(summary(), edited);
    run(L"XREF Unload A\n");
    // Writes a different A.dwg to the same path while the reference is unloaded. Its section shows
    // only a cube of 2, hence "3:4/8" below.
    saveSectionedDrawing(false);
    run(L"U ");  // loads the new file
    EXPECT_EQ(summary(), "3:4/8");
}

// Drawing B changes after the section in drawing A was generated, while A is not open.
TEST_F(ReferencesTest, SectionFollowsFilesThatChangeWhileItsDrawingIsClosed) {
    for (const auto& show : {&xoedXrefAttach, &xoedXrefOverlay}) {
        const std::wstring inner = saveDrawing(L"B.dwg", [] { addBox({0, 5, 0}, {1, 1, 1}); });
        const std::wstring path = saveDrawing(L"A.dwg", [&] {
            XoDbObjectId reference;
            // A call through a function pointer has no default arguments, so the last one is
            // written out.
            ASSERT_EQ(show(inner.c_str(), L"B", reference, nullptr), ErrorStatus::Ok);
            elevation({reference});
        });
        // Opens A on its own, reads the state of its section and closes it again. The document of
        // the test is made active afterwards because the later steps run in it.
        const auto stateOnceOpened = [&] {
            XoApDocument* const own = document();
            XoApDocument* const opened = session().openDocument(path.c_str());
            const int state = stateOf(resultIn(opened->database()));
            EXPECT_FALSE(opened->isModified());
            session().closeDocument(opened);
            xoapDocManager()->activateDocument(own);
            return state;
        };
        // Copying, removing and renaming puts a new file with the same content at the old path,
        // which must not count as a change.
        std::filesystem::copy_file(XoPath::real(inner), XoPath::real(pathOf(L"C.dwg")));
        std::filesystem::remove(XoPath::real(inner));
        std::filesystem::rename(XoPath::real(pathOf(L"C.dwg")), XoPath::real(inner));
        EXPECT_EQ(stateOnceOpened(), ZelDbSection2dResult::kCurrent) << "a copy of the same file";
        saveDrawing(L"B.dwg", [] { addBox({0, 5, 0}, {4, 4, 4}); });
        EXPECT_EQ(stateOnceOpened(), ZelDbSection2dResult::kOutOfDate);
        // Attaching updates what opening only reported: the cube of 4 gives 4 * 4 = 16.
        EXPECT_EQ(summaryOf(resultIn(attach(path))), "3:4/16");
        run(L"XREF Reload A\n");
        EXPECT_EQ(summaryOf(resultIn(referenceDrawing())), "3:4/16");
        // Frees the name A for the next round, which attaches its own A.dwg.
        run(L"XREF Detach A\n");
    }
}

// Sections of earlier releases don't know what they show until their drawing is saved again.
TEST_F(ReferencesTest, SectionFollowsChangesOfUnitAndThoseAfterAnEarlierRelease) {
    const std::wstring inner = saveDrawing(L"B.dwg", [] { addBox({0, 5, 0}, {1, 1, 1}); });
    const std::wstring path = saveDrawing(L"A.dwg", [&] {
        XoDbObjectId reference;
        ASSERT_EQ(xoedXrefAttach(inner.c_str(), L"B", reference), ErrorStatus::Ok);
        const auto result = write<ZelDbSection2dResult>(elevation({reference}));
        // Replaces the noted files with an empty list. The QSAVE below must fill it in before B
        // changes, or the change could not be noticed.
        result->noteFiles(ZelShownFiles(nullptr));
    });
    run(L"OPEN " + path + L"\nQSAVE\nCLOSE\nOPEN " + inner + L"\n");
    // No geometry in B changes, only the unit that decides how large it appears in A.
    database()->header().set(XoDbSetting::InsertionUnits, XoDbUnits::Feet);
    run(L"QSAVE\nCLOSE\nOPEN " + path + L"\n");
    EXPECT_EQ(stateOf(resultIn(database())), ZelDbSection2dResult::kOutOfDate);
}

TEST_F(ReferencesTest, OverlaysAreShownAsTheyWereSaved) {
    const std::wstring host = pathOf(L"host.dwg");
    for (const bool containsOverlay : {false, true}) {
        const std::wstring path = saveSectionedDrawing(containsOverlay);
        const std::string before = bytesOf(path);
        XoDbObjectId reference;
        ASSERT_EQ(xoedXrefOverlay(path.c_str(), L"A", reference), ErrorStatus::Ok);
        // Unlike an attached drawing, an overlaid one is not updated on loading, whether or not it
        // contains an overlay itself.
        EXPECT_EQ(stateOf(resultIn(referenceDrawing())), ZelDbSection2dResult::kOutOfDate);
        run(L"SAVE " + host + L"\nCLOSE\nOPEN " + host + L"\n");
        EXPECT_EQ(stateOf(resultIn(referenceDrawing())), ZelDbSection2dResult::kOutOfDate);
        EXPECT_EQ(bytesOf(path), before);
        run(L"CLOSE\n");
        // Both rounds save under this name, and the next one needs an open document after the
        // CLOSE above.
        XoFile::remove(host);
        session().newDocument();
    }
}

TEST_F(ReferencesTest, SectionBesideAnOverlayIsUpdatedInMemory) {
    const std::wstring overlaid = saveDrawing(L"B.dwg", [] {});
    const auto saveA = [&](double size) {
        return saveDrawing(L"A.dwg", [&] {
            run(L"XREF Overlay " + overlaid + L"\n0,0\n");
            const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1});
            // The section shows only the box and not the overlay beside it.
            elevation({box});
            inCommand([&] { write<ZelDbMassElem>(box)->setSize(size, size, size); });
        });
    };
    attach(saveA(2));
    // A.dwg is written again with a cube of 3 while the one with 2 is loaded, so the 4 * 3 = 12
    // below can only come from the reloaded file.
    const std::string before = bytesOf(saveA(3));
    run(L"XREF Reload A\n");
    EXPECT_EQ(summaryOf(resultIn(referenceDrawing())), "3:4/12");
    EXPECT_EQ(bytesOf(pathOf(L"A.dwg")), before);
}

TEST_F(ReferencesTest, SectionThatWasWrittenWithoutItsSourceStaysAsItIs) {
    const std::wstring picture = pathOf(L"A.dwg");
    elevation({addBox({0, 5, 0}, {1, 1, 1})});
    // Last is the result, which was added after the box and the source, so the new file holds a
    // section whose source is not in it.
    run(L"WBLOCK " + picture + L"\n0,0\nLast\n\nERASE All\n\n");
    output();
    EXPECT_EQ(summaryOf(resultIn(attach(picture))), "3:4/4");
    run(L"XREF Reload A\nOPEN " + picture + L"\n");
    EXPECT_EQ(summaryOf(resultIn(database())), "3:4/4");
    const std::wstring printed = output();
    EXPECT_EQ(printed.find(voloErrorStatusText(ErrorStatus::NullObjectId)), printed.npos) << xoToUtf8(printed);
}

TEST_F(ReferencesTest, MissingReferenceChangesNothing) {
    const std::wstring path = saveSectionedDrawing(true);
    const std::string before = bytesOf(path);
    // With B gone the section could be generated only in part. Its old lines have to stay instead:
    // 4 * 1 + 4 * 3 = 16.
    XoFile::remove(pathOf(L"B.dwg"));
    const XoDbObjectId result = resultIn(attach(path));
    EXPECT_TRUE(said(L"references is not loaded"));
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate);
    EXPECT_EQ(summaryOf(result), "3:8/16");
    EXPECT_EQ(bytesOf(path), before);
}

TEST_F(ReferencesTest, FailedSaveIsReportedAndTheLoadedDrawingUpdated) {
    const std::wstring overlaid = saveDrawing(L"B.dwg", [] {});
    const std::wstring path = saveDrawing(L"A.dwg", [&] {
        XoDbObjectId overlay;
        xoedXrefOverlay(overlaid.c_str(), L"B", overlay);
        const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1});
        elevation({box});
        inCommand([&] { write<ZelDbMassElem>(box)->setSize(2, 2, 2); });
    });
    XoFile held;
    // While this handle is open, others may read the file but not write it, so loading succeeds
    // and saving fails.
    ASSERT_EQ(held.open(path, XoFileMode::Read, XoFileShare::Reading), XoFileStatus::Ok);
    EXPECT_EQ(summaryOf(resultIn(attach(path))), "3:4/8");
    EXPECT_TRUE(said(L"could not be saved"));
}

TEST_F(ReferencesTest, OwnResultsAreUpdatedWithoutAnUndoStep) {
    const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1}), result = elevation({box});
    inCommand([&] { write<ZelDbMassElem>(box)->setSize(2, 2, 2); });
    // Counted after the cube was changed, so that only the update itself could add a step.
    const int steps = database()->journal()->undoDepth();
    inCommand([&] { updateSectionsInDatabase(database(), false); });
    EXPECT_EQ(summaryOf(result), "3:4/8");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent);
    EXPECT_EQ(database()->journal()->undoDepth(), steps);
}

TEST_F(ReferencesTest, SectionThroughAReferenceIsOutOfDateAfterAReloadOrAnEditInPlace) {
    attach(saveDrawing(L"A.dwg", [] { addBox({0, 5, 0}, {1, 1, 1}); }));
    // The reference has to be read first, because elevation() adds a source and a result behind
    // it.
    const XoDbObjectId reference = entitiesOf().back(), result = elevation({reference});
    const std::wstring other = saveDrawing(L"B.dwg", [] {});
    run(L"XATTACH " + other + L"\n0,0\nXREF Reload B\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent) << "another reference";

    run(L"XREF Reload A\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate);
    // Makes the section current again, so that the next check shows what a discarded edit does.
    inCommand([&] { updateSectionsInDatabase(database(), false); });
    // The cube spans y = 5 to 6, so 0,5.5 picks its left edge.
    run(L"REFEDIT 0,5.5\n\nREFCLOSE Discard\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent);

    run(L"REFEDIT 0,5.5\n\n");
    inCommand([&] { write<ZelDbMassElem>(entitiesOf().back())->setSize(2, 2, 2); });
    run(L"REFCLOSE Save\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate);
}

TEST_F(ReferencesTest, ItemsCutFromAReferenceUseLayersAndMaterialsOfTheHostDrawing) {
    const std::wstring path = saveDrawing(L"A.dwg", [] {
        const XoDbObjectId brick = addMaterial(L"Brick", true), layer = addLayer(L"W");
        ASSERT_EQ(loadLinetypeFile(L"Dashed", L"linetypes-metric.txt"), ErrorStatus::Ok);
        // Two walls, each 4 wide and 3 high, meet at x = 4. They span y = -1 to 1, so the source
        // line at y = 0 cuts through both.
        for (const double x : {0.0, 4.0}) {
            const auto wall = write(withMaterial(addBox({x, -1, 0}, {4, 2, 3}), brick));
            wall->setLayerId(layer);
            wall->setLinetype(L"Dashed");
        }
        addBox({20, 5, 0}, {1, 1, 1});
    });
    attach(path);
    const XoDbObjectId reference = entitiesOf().back(), source = addSource();
    generate(source, {}, L"T\n3D\nO\nAll\n\n0,0\n");

    const ZelDbMaterialDefDictionary materials(database());
    const std::vector<ZelSectionItem> items = read<ZelDbSection3dResult>(entitiesOf().back())->items();
    ASSERT_EQ(items.size(), 3u);
    for (const ZelSectionItem& wall : {items[0], items[1]}) {
        // The material goes by its plain name in the host, while the layer and the linetype carry
        // the prefix of the reference.
        EXPECT_EQ(materials.nameOf(wall.traits.material), L"Brick");
        EXPECT_EQ(wall.traits.layer, xodbLayerId(*database(), L"A|W"));
        EXPECT_EQ(wall.traits.linetype, xodbFindRecord(*database(), XoDbTable::Linetypes, L"A|Dashed"));
    }
    // The third box was given neither a material nor a linetype of its own.
    EXPECT_EQ(items[2].traits.material, Zel::defaultMaterial(database()));
    EXPECT_EQ(items[2].traits.linetype, xodbFindRecord(*database(), XoDbTable::Linetypes, L"ByLayer"));
    // Brick merges, so both walls share one outline of 8 by 3, which is 4 lines with a length of 2
    // * (8 + 3) = 22. Unmerged walls would add lines where they meet. The cube of 1 stays separate
    // as "3:4/4".
    EXPECT_EQ(summaryOf(elevation({reference}, source)), "0:4/22 3:4/4 13:4/22");
}

}  // namespace

/*
 * Drives the compare commands the way a user does: answers are typed or queued, and checks look at
 * the printed text, the transient graphics and the open documents. Most tests save a second
 * drawing first and compare the current one with it, while the last one hands prepared snapshots
 * to the review. Answers and checks share the session's queue, so their order is the order in
 * which a command meets them. A check made after run sees the state when the input is used up.
 * Several tests change settings or define commands and rely on these for their later steps.
 */
#include "graphics/compare/DifferenceReview.h"
#include "graphics/compare/VisualCompare.h"
#include "host/db/entities/Polyline.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/Ucs.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/TransientManager.h"
#include "host/gs/Screen.h"
#include "system/process/Faults.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"
#include "tests/graphics/compare/CompareTest.h"
#include "util/documents/SysVarStack.h"

namespace {

class CompareCommands : public CompareTest {
protected:
    // The current drawing has the lines to (10, 0) and (0, 10); the other one those to (10, 0) and (5, 5).
    std::wstring makeTwoDrawings() {
        addLine({0, 0, 0}, {10, 0, 0});
        addLine({0, 0, 0}, {0, 10, 0});
        return saveDrawing(L"other.dwg", [] {
            addLine({0, 0, 0}, {10, 0, 0});
            addLine({0, 0, 0}, {5, 5, 0});
        });
    }
    // For each transient drawable its colour, its number of lines and the far end of the first.
    static std::wstring shown() {
        std::wstring text;
        for (const XoGiTransientManager::Shown& one : xogiGetTransientManager()->shown()) {
            const auto picture = one.visiblePicture();
            const std::vector<XoGiRecord>& records = picture->records();
            size_t lines = 0;
            for (const XoGiRecord& record : records)
                lines += record.points.size() - 1;
            text += xoFormat(L"[%s %d %g,%g]", records[0].traits.color.colorNameForDisplay(), lines,
                             records[0].points[1].x, records[0].points[1].y);
        }
        return text;
    }
    void expectShown(const wchar_t* expected) {
        // The check waits in the queue between the typed answers, so it looks at the screen while
        // the command still asks. Only the pointer is captured: the expected text must live until
        // the queue has run, as a literal does.
        session().check([expected] { EXPECT_EQ(shown(), expected); });
    }
    static void answerFileDialog(const std::wstring& path) {
        // Has to be called before the command that opens the dialog runs.
        XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", {1, {{L"path", path}}});
    }

    // Grey is the line both drawings have, red the one only in the other drawing, and green the
    // one only in the current drawing.
    static constexpr const wchar_t* kEverything = L"[153,153,153 2 10,0][255,0,0 2 5,5][0,255,0 2 0,10]";
};

}  // namespace

TEST_F(CompareCommands, ShowsTheDifferencesUntilTheReviewEnds) {
    answerFileDialog(makeTwoDrawings());
    session().type(L"ZelVCompare\n");
    expectShown(kEverything);
    // Only the removed line keeps its own colour here. The line to (0, 10), green before, turns
    // grey.
    session().type(L"Removed\n");
    expectShown(L"[153,153,153 2 10,0][153,153,153 2 0,10][255,0,0 2 5,5]");
    // Added drops the red line and shows the green one again; Unchanged then leaves only the
    // shared line.
    session().type(L"A\n");
    expectShown(L"[153,153,153 2 10,0][0,255,0 2 0,10]");
    session().type(L"U\n");
    expectShown(L"[153,153,153 2 10,0]");
    // Enter ends the review, and its graphics must be gone afterwards.
    run(L"\n");
    EXPECT_TRUE(said(L"The drawings differ.\n[Removed(red)/Added(green)/Unchanged("));
    EXPECT_EQ(shown(), L"");

    // Odd colour settings are accepted: only the low byte counts, so 300 becomes 300 - 256 = 44.
    // In the next setting the missing third number becomes 0.
    Zelu::setSysVar(L"ZELVCOMPAREOLDCOLOR", L"300,1,2");
    Zelu::setSysVar(L"ZELVCOMPARENEWCOLOR", L"10,20");
    // The name has no extension and still finds other.dwg. The file chosen in the dialog before
    // does not count as a previous name for this prompt.
    session().type(L"-ZelVCompare\n" + pathOf(L"other") + L"\n");
    session().check([this] { EXPECT_TRUE(said(L"Drawing to compare with: ")) << "there is no previous name"; });
    expectShown(L"[153,153,153 2 10,0][44,1,2 2 5,5][10,20,0 2 0,10]");
    // Cancelling must clear the screen just as Enter does.
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(shown(), L"");
}

TEST_F(CompareCommands, AChangeOfUnitIsNoDifference) {
    // Covers a curve, a very long line, a product polygon and a box, since each must stay equal to
    // its saved form when the unit changes.
    run(L"CIRCLE 5,5 3\nLINE 0,0 1e7,1e7\n\nZelPolygonAdd\n0,0\n10,0\n10,5\n\n");
    addBox({0, 0, 0}, {4, 5, 6});
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), pathOf(L"inches.dwg").c_str()), ErrorStatus::Ok);
    // Each round converts the result of the one before, while the file keeps the state in which it
    // was saved.
    for (const wchar_t* unit : {L"6", L"3", L"2"}) {
        run(L"-ZelDwgUnits\n" + std::wstring(unit) + L"\n\n\n\n\n\n\n");
        run(L"-ZelVCompare\n" + pathOf(L"inches.dwg") + L"\n");
        EXPECT_TRUE(said(L"no difference")) << xoToUtf8(unit);
    }
    // The first empty answer takes the previous name and the second ends the review. The added
    // circle must now be reported.
    run(L"CIRCLE 5,5 3\n-ZelVCompare\n\n\n");
    EXPECT_TRUE(said(L"differ."));
}

// Arcs and circles in the block have other parameters than the pieces, but look the same.
TEST_F(CompareCommands, ExplodingATurnedOrMirroredBlockIsNoDifference) {
    // BREAK cuts the second circle from (25, 0) to (20, 5) and leaves an arc, so the block holds
    // one circle and one arc. ERASE ALL then empties the drawing for the inserts.
    run(L"CIRCLE 5,5 3\nCIRCLE 20,0 5\nBREAK 25,0 First 25,0 20,5\nWBLOCK\n" + pathOf(L"door.dwg") +
        L"\n0,0\nALL\n\nERASE ALL\n\n");
    for (const wchar_t* change : {L"ROTATE L\n\n0,0 30\n", L"MIRROR L\n\n0,0 10,40 Yes\n"}) {
        run(L"INSERT\n" + pathOf(L"door.dwg") + L"\n100,0\n\n\n" + change);
        // The file keeps the reference whole, while the open drawing is exploded afterwards. The
        // comparison thus sets a block against its loose pieces.
        ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), pathOf(L"plan.dwg").c_str()), ErrorStatus::Ok);
        run(L"EXPLODE L\n\n");
        EXPECT_EQ(entitiesOf().size(), 2u);
        run(L"-ZelVCompare\n" + pathOf(L"plan.dwg") + L"\n");
        EXPECT_TRUE(said(L"no difference")) << xoToUtf8(change);
        // A move by one unit must be noticed, which shows that the equal result above does not
        // come from ignoring the pieces.
        run(L"MOVE L\n\n0,0 0,1\n-ZelVCompare\n\n\n");
        EXPECT_TRUE(said(L"differ."));
        // Clears the space, so the count of 2 holds in the next round too.
        run(L"ERASE ALL\n\n");
    }
}

TEST_F(CompareCommands, ADrawingWithProductObjectsAndAReferenceEqualsItsFile) {
    const std::wstring referenced = saveDrawing(L"ref.dwg", [] { addBox({50, 0, 0}, {1, 2, 3}); });
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(referenced.c_str(), L"", reference), ErrorStatus::Ok);
    addBox({0, 0, 0}, {4, 5, 6});
    run(L"ZelPolygonAdd\n0,0\n10,0\n10,5\n\n");
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), pathOf(L"self.dwg").c_str()), ErrorStatus::Ok);

    // Compares in plan and at a slant, because a box shows other edges from the side.
    for (const XoGeVector3d& direction : {XoGeVector3d(0, 0, 1), XoGeVector3d(3, 2, 1)}) {
        lookFrom(direction);
        run(L"-ZelVCompare\n" + pathOf(L"self.dwg") + L"\n");
        EXPECT_TRUE(said(L"no difference"));
    }
    // The box at (50, 0, 0) is drawn only through this reference, so without it the drawing must
    // differ from its file.
    write(reference)->erase();
    run(L"-ZelVCompare\n\n\n");
    EXPECT_TRUE(said(L"differ.")) << "Enter takes the previous name";
    // A name in quotes and with other capitals must lead to the same file.
    run(L"-ZelVCompare\n\"" + pathOf(L"self.DWG") + L"\"\n\n");
    EXPECT_TRUE(said(L"differ."));
}

TEST_F(CompareCommands, ReportsADrawingThatCannotBeReadInBothModes) {
    addLine({0, 0, 0}, {10, 0, 0});
    // The file exists and has the right extension, but its content is no drawing. It thus fails
    // later than the missing one.
    store(pathOf(L"damaged.dwg"), "This is no drawing.");
    for (const bool opensDocuments : {false, true})
        for (const wchar_t* name : {L"missing.dwg", L"damaged.dwg"}) {
            ZelVisualCompare::setOpenDocumentsMode(opensDocuments);
            run(L"-ZelVCompare\n" + pathOf(name) + L"\n");
            const std::wstring printed = output();
            EXPECT_NE(printed.find(L"cannot be found or read"), std::wstring::npos) << name;
            // A failed read must not also print a result, neither that the drawings differ nor
            // that they show no difference.
            EXPECT_EQ(printed.find(L"differ"), std::wstring::npos) << name;
            // A failure must leave no second phase waiting, or a later command would carry on with
            // it.
            EXPECT_FALSE(ZelVisualCompare::isSecondPhaseDue());
        }
}

TEST_F(CompareCommands, CompareUpdatesRelationsAndBlocksExportsUntilItIsClosed) {
    const std::wstring path = makeTwoDrawings();
    int exports = 0;
    // Counts its calls, which shows whether a typed export really ran or was held back.
    session().defineCommand(L"EXPORTTOMORVANE2018", 0, [&] { ++exports; });
    for (const int updates : {1, 0}) {
        Zelu::setSysVar(L"ZELPOSTCOMPAREUPDATE", updates);
        // Takes the events so far, so the count below covers only this round.
        events();
        answerFileDialog(path);
        run(L"COMPARE\n\nEXPORTTOMORVANE2018\n");
        EXPECT_EQ(std::ranges::count(events(), L"commandEnded ZELOBJRELUPDATEALL"), updates);
        // The export typed while the comparison is open must not run. After COMPARECLOSE the same
        // command runs once.
        EXPECT_EQ(exports, 0);
        run(L"COMPARECLOSE\nEXPORTTOMORVANE2018\n");
        // Reads the count and sets it back to 0 for the next round.
        EXPECT_EQ(std::exchange(exports, 0), 1);
    }
}

TEST_F(CompareCommands, NoComparisonGoesOnAfterACancelOrAFailure) {
    const std::wstring path = makeTwoDrawings();
    int exports = 0;
    session().defineCommand(L"EXPORTTOMORVANE2018", 0, [&] { ++exports; });
    // The three ways to end early: a dialog answered without a path, a file that is missing, and a
    // good file whose review is cancelled.
    for (const std::wstring& file : {std::wstring(), pathOf(L"missing.dwg"), path}) {
        answerFileDialog(file);
        session().type(L"COMPARE\n");
        // Only the good file gets as far as the review; the other two end without a cancel.
        if (file == path)
            session().feed(XoEdInputToken::cancel());
        run(L"EXPORTTOMORVANE2018\n");
        // The export runs at once, so no comparison is still open and blocking it.
        EXPECT_EQ(std::exchange(exports, 0), 1) << file;
        EXPECT_FALSE(said(L"COMPARECLOSE")) << file;
    }
}

TEST_F(CompareCommands, OpenDocumentsModeClosesOnlyWhatItOpened) {
    const std::wstring path = makeTwoDrawings();
    XoApDocument* const baseline = document();
    askWith(&ZelVisualCompare::askOpenDocumentsMode, L"Yes\n");
    const auto compare = [&](const wchar_t* expected) {
        answerFileDialog(path);
        session().type(L"ZelVCompare\n");
        // The other drawing is opened as a document, but the baseline must be the current one
        // again when the review asks.
        session().check([&] { EXPECT_EQ(document(), baseline); });
        expectShown(expected);
        run(L"\nCOMPARECLOSE\n");
        EXPECT_TRUE(said(L"The drawings differ."));
    };
    compare(kEverything);
    // The document opened for the comparison is closed again and leaves no entry among the recent
    // files.
    EXPECT_EQ(xoapDocManager()->documents().size(), 1u);
    EXPECT_TRUE(xoapDocManager()->recentFiles().empty());

    XoApDocument* const other = session().openDocument(path.c_str());
    // The change is not saved. The line to (5, 5) must show up as (10, 10), so the comparison has
    // to use the open document and not the file on disk.
    write(entitiesOf().back())->transformBy(XoGeMatrix3d::scaling(2));
    xoapDocManager()->activateDocument(baseline);
    compare(L"[153,153,153 2 10,0][255,0,0 2 10,10][0,255,0 2 0,10]");
    // This document was open before the command, so it stays open and keeps its unsaved change.
    EXPECT_TRUE(xoapDocManager()->isOpen(other) && other->isModified());
}

TEST_F(CompareCommands, ReportsALackOfMemoryAndChangesNothing) {
    addLine({0, 0, 0}, {10, 0, 0});
    const std::wstring path = saveDrawing(L"large.dwg", [] {  // A few lines fit into any memory.
        std::vector<XoDbPolyline::Vertex> corners;
        for (int i = 0; i < 20000; ++i)
            corners.push_back({{double(i), double(i % 2)}});
        auto polyline = std::make_unique<XoDbPolyline>();
        polyline->setVertices(corners);
        add(std::move(polyline));
    });
    XoApDocument* const baseline = document();
    for (const bool opensDocuments : {false, true}) {
        ZelVisualCompare::setOpenDocumentsMode(opensDocuments);
        // The limit is set after the file is saved and lifted before the checks, so that only the
        // command runs short of memory.
        XoFaults::limitMemory(1000);
        run(L"-ZelVCompare\n" + path + L"\n");
        XoFaults::reset();
        EXPECT_TRUE(said(L"failed: There is not enough memory"));
        EXPECT_EQ(document(), baseline);
        EXPECT_EQ(xoapDocManager()->documents().size(), 1u);
        EXPECT_EQ(entitiesOf().size(), 1u);
        EXPECT_EQ(shown(), L"");
    }
    // With the limit gone the same file compares normally, so the failures left nothing behind
    // that gets in the way.
    run(L"-ZelVCompare\n" + path + L"\n\n");
    EXPECT_TRUE(said(L"The drawings differ."));
}

TEST_F(CompareCommands, AnInstalledHandlerReplacesTheBuiltInCompare) {
    const std::wstring path = makeTwoDrawings();
    // The handler receives the path that was typed. The built-in comparison must then stay silent,
    // so its words may not appear in the output.
    ZelVisualCompare::setCompareHandler(
        [](const ZelRmCString&, const ZelRmCString& validate) { xoutPrintf(L"handled %s", validate); });
    run(L"-ZelVCompare\n" + path + L"\n");
    const std::wstring printed = output();
    EXPECT_NE(printed.find(L"handled " + path), std::wstring::npos);
    EXPECT_EQ(printed.find(L"differ"), std::wstring::npos);
}

TEST_F(CompareCommands, UnloadingTheModuleRemovesWhatACallerLeftOnTheScreen) {
    // Both trees are temporaries and gone after their statements, but the three drawables they put
    // on the screen remain.
    ZelVDiffSpatialTree(database()).showAll();
    ZelVDiffSpatialTree(database()).showOld();
    EXPECT_EQ(xogiGetTransientManager()->shown().size(), 3u);
    // The modules go in the reverse of their loading order. The first takes the COMPARE command
    // with it, and after the second the drawables must be gone.
    ASSERT_EQ(session().unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    EXPECT_EQ(xoedCommandStack()->lookupGlobal(L"COMPARE"), nullptr);
    ASSERT_EQ(session().unload(L"ZelCore.qpo"), ErrorStatus::Ok);
    EXPECT_TRUE(xogiGetTransientManager()->shown().empty());
}

TEST_F(CompareCommands, ComparesPaperSpaceOnASheet) {
    const std::wstring path = makeTwoDrawings();
    // Switches to a sheet. The lines that differ are in model space, so comparing paper space
    // finds nothing.
    Zelu::setSysVar(L"TILEMODE", 0);
    run(L"-ZelVCompare\n" + path + L"\n");
    EXPECT_TRUE(said(L"Only the paper space is compared.\nThe drawings show no difference."));
}

TEST_F(CompareCommands, ReviewBuildsTheMergedSnapshot) {
    // Entity 1 changed all its lines, 2 lost one, and 3 is new.
    ZelVisualFile baseline, validate, result;
    // The last argument of each line is the handle of its entity; the review puts its question
    // once per handle, not once per line.
    fill(baseline,
         {line({0, 0}, {1, 0}, 1), line({0, 0}, {2, 0}, 1), line({20, 0}, {21, 0}, 2), line({20, 0}, {22, 0}, 2)});
    fill(validate, {line({0, 0}, {3, 1}, 1), line({0, 0}, {4, 1}, 1), line({0, 0}, {8, 6}, 1),
                    line({20, 0}, {21, 0}, 2), line({30, 0}, {31, 0}, 3)});
    bool differ = false;
    baseline.compare(validate, result, differ);
    const struct {
        const wchar_t *answers, *merged;
    } cases[] = {
        {L"Validate\nYes\nYes\n", L"0,0-3,1 0,0-4,1 0,0-8,6 20,0-21,0 20,0-22,0 30,0-31,0"},
        {L"\n\n\n", L"0,0-1,0 0,0-2,0 20,0-21,0"},
        {L"B\nNo\n\3", L""},
    };
    for (const auto& c : cases) {
        ZelVisualFile merged;
        const int isComplete =
            askWith([&] { return ZelVisualCompare::reviewDifferences(baseline, result, merged); }, c.answers);
        EXPECT_EQ(describe(merged), c.merged);
        // A review counts as complete exactly in the cases that expect merged lines.
        EXPECT_EQ(isComplete, *c.merged != 0);
        EXPECT_TRUE(said(L"Merge options [Baseline(cyan)/Validate(yellow)/Skip] "));
    }

    // Turns and shifts the user coordinate system, so a zoom that confused its coordinates with
    // those of the world would miss the centre.
    xoedSetCurrentUCS(XoGeMatrix3d::rotation(1, {0, 0, 1}, {7, 7, 0}));
    askWith([&] { return ZelVisualCompare::showDifference(result, XoDbHandle(1), XoDbHandle(1)), 0; }, L"");
    // The lines of entity 1 on both sides span 0 to 8 by 0 to 6, with the centre at (4, 3).
    EXPECT_LT(XoGsViewState::current().centrePoint().distanceTo({4, 3, 0}), 1e-5);
    // At a screen ratio of 1.25 the width of 8 needs a height of 8 / 1.25 = 6.4. That is more than
    // the 6 units of the lines, so it decides, and a factor of 1.2 adds the border.
    EXPECT_NEAR(XoGsViewState::current().height, 1.2 * 6.4, 1e-4);
    std::string colors;
    for (const XoGsScreen::Vector& vector : XoGsScreen::of(database()).vectors())
        colors += std::to_string(vector.color);
    // The two lines of entity 1 in the baseline are cyan (4) and its three in the other snapshot
    // are yellow (2).
    EXPECT_EQ(colors, "944222");
    int echo = 0;
    // Showing a difference must leave the command echo on.
    Zelu::getSysVar(L"CMDECHO", echo);
    EXPECT_EQ(echo, 1);
}

// The flags that the editor reactor sets while commands run, and its work when they end.
#include "app/documents/CoreDocumentData.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/DrawingHeader.h"
#include "host/db/Opened.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/gs/ViewState.h"
#include "tests/support/HostTest.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

using Flags = ZelRunningCommand;

// Checks the data that a document keeps about the command that is running, and the work done when
// a command ends. Some tests wrap a probe in a pretended command, so that they can read the flags
// from inside it; others type commands and look at the drawing or the event log afterwards. The
// flags must be set only as long as the command runs, and commandDepth must return to 0, also
// after a cancelled command.
class Commands : public HostTest {
protected:
    ZelDocumentDataZelCore& data() { return *ZelDocumentDataZelCore::current(); }

    // Returns the names of the flags that are set.
    std::wstring flags() {
        // The order of this table is the order of the names in the result. TRIM sets two flags and
        // so gives "trim geometry ", with a space after each name.
        constexpr std::pair<bool Flags::*, const wchar_t*> kNames[] = {
            {&Flags::explodeInProgress, L"explode "},   {&Flags::gripStretchInProgress, L"grip-stretch "},
            {&Flags::stretchInProgress, L"stretch "},   {&Flags::trimInProgress, L"trim "},
            {&Flags::breakInProgress, L"break "},       {&Flags::geometryEditInProgress, L"geometry "},
            {&Flags::undoInProgress, L"undo "},         {&Flags::redoInProgress, L"redo "},
            {&Flags::refEditInProgress, L"reference "}, {&Flags::plotInProgress, L"plot "},
        };
        std::wstring text;
        for (const auto& [flag, name] : kNames)
            if (data().*flag)
                text += name;
        return text;
    }
    // Calls `probe` as if a command with this name were running.
    void during(const wchar_t* command, const std::function<void()>& probe) {
        EXPECT_EQ(xoedCommandRunner().runAs(L"#TEST", command, probe), ErrorStatus::Ok);
    }
    // The solid is closed again and only its id is returned, which still tells later whether the
    // solid was erased.
    XoDbObjectId addSolid() {
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        auto* solid = new XoDb3dSolid;
        XoDbObjectId id;
        space->append(solid, id);
        solid->close();
        return id;
    }
};

}  // namespace

TEST_F(Commands, SetFlagsWhileRunning) {
    // Once registered as a trim command, this name must set the same flags as TRIM.
    zelBaseAddTrimCommand(L"ZELSHORTEN");
    // MREDO sets the undo flag as well as the redo flag. "Trim" sets none, because the names are
    // compared with their case.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"TRIM", L"trim geometry "},
        {L"ZELSHORTEN", L"trim geometry "},
        {L"BREAK", L"break geometry "},
        {L"U", L"undo "},
        {L"MREDO", L"undo redo "},
        {L"GRIP_STRETCH", L"grip-stretch "},
        {L"REFCLOSE", L"reference "},
        {L"EXPLODE", L"explode "},
        {L"CIRCLE", L""},
        {L"Trim", L""},
    };
    for (const auto& [command, expected] : cases)
        for (const bool isCancelled : {false, true}) {
            // The two names are copied into the lambda explicitly, since not every compiler lets
            // `[&]` capture structured bindings.
            during(command, [&, command = command, expected = expected] {
                EXPECT_EQ(flags(), expected) << xoToUtf8(command);
                if (isCancelled)
                    xoedCommandCancelled();
            });
            EXPECT_EQ(flags(), L"") << xoToUtf8(command);
            // After a cancelled command, 0 shows that the command is neither left counted nor
            // subtracted twice.
            EXPECT_EQ(data().commandDepth, 0);
        }
}

TEST_F(Commands, NestedCommandKeepsFlagsOfOuterCommand) {
    run(L"LINE 0,0 10,0\n\n");
    // The apostrophe runs ZOOM inside STRETCH, which is waiting for a base point. At the check
    // ZOOM is over, and its end must not have cleared the flag of STRETCH or its depth of 1.
    session().type(L"STRETCH C -1,-1 1,1\n\n'ZOOM E ");
    session().check([&] {
        EXPECT_EQ(flags(), L"stretch ");
        EXPECT_EQ(data().commandDepth, 1);
    });
    // The two points complete STRETCH, and only now is the flag cleared.
    run(L"0,0 0,5 ");
    EXPECT_EQ(flags(), L"");
    EXPECT_EQ(data().commandDepth, 0);
}

TEST_F(Commands, PlotSavesViewDirectionOnlyInModelSpace) {
    // The origin of the UCS is moved by 100 along x. The view direction (1, 0, 1) has equal x and
    // z, and these stay equal only if that shift does not get into the saved value.
    run(L"UCS 100,0,0\n\n");
    XoGsViewState view = XoGsViewState::current();
    view.direction = {1, 0, 1};
    view.store();
    during(L"PLOT", [&] {
        EXPECT_EQ(flags(), L"plot ");
        EXPECT_NEAR(data().savedViewDirection.x, data().savedViewDirection.z, 1e-9) << "must be in world coordinates";
    });
    // TILEMODE 0 leaves model space for a layout, where PLOT sets no flag.
    Zelu::setSysVar(L"TILEMODE", 0);
    during(L"PLOT", [&] { EXPECT_EQ(flags(), L""); });
}

// Renderers are started by LISP expressions.
TEST_F(Commands, RenderingSavesViewDirection) {
    struct Watcher : XoEditorReactor {
        void lispWillStart(const wchar_t*) override {
            // The point is available only while the expression is running, so a reactor has to ask
            // for it from inside.
            isKnown = ZelDocumentDataZelCore::current()->getRenderPoint(point);
        }
        XoGePoint3d point;
        bool isKnown = false;
    } watcher;
    XoGsViewState view = XoGsViewState::current();
    view.direction = {1, 0, 1};
    view.store();
    xoedEditor()->addReactor(&watcher);
    // The second name only begins like the first, and must not count as rendering.
    for (const auto& [expression, isRendering] : {std::pair(L"(C:RENDER)\n", true), {L"(C:RENDERS)\n", false}}) {
        run(expression);
        EXPECT_EQ(watcher.isKnown, isRendering) << xoToUtf8(expression);
        EXPECT_FALSE(data().renderInProgress);
    }
    xoedEditor()->removeReactor(&watcher);
    EXPECT_NEAR(watcher.point.x, watcher.point.z, 1e-9);
    // A value above 0 shows that the point was filled in, and that the refused request of the
    // second round did not reset it to zero.
    EXPECT_GT(watcher.point.z, 0);
}

TEST_F(Commands, PrintErasesTemporarySolidsEvenIfCancelled) {
    for (const bool isCancelled : {false, true}) {
        const XoDbObjectId solid = addSolid();
        // The list is emptied first, so that the second round does not carry the solid of the
        // first. The ids and the flag are set by hand here, and the end of the command does the
        // rest.
        data().printObjectIds = {};
        data().printObjectIds.append(solid);
        data().printObjectsPending = true;
        during(L"3DPRINT", [&] {
            if (isCancelled)
                xoedCommandCancelled();
        });
        EXPECT_TRUE(solid.isErased()) << isCancelled;
        EXPECT_FALSE(data().printObjectsPending);
    }
}

TEST_F(Commands, InsertedDrawingGetsTheUnitsOfThisDrawing) {
    constexpr int kNoUnits = 0, kMetres = 2, kInches = 31;
    run(L"LINE 0,0 10,0\n\n");
    const std::wstring folder = session().home();
    // The same line of length 10 is saved twice, as in0.dwg without units and as in2.dwg in
    // metres. After that this drawing is set to inches and receives both.
    for (const int units : {kNoUnits, kMetres}) {
        database()->header().set(XoDbSetting::InsertionUnits, units);
        ASSERT_EQ(database()->saveAs((folder + L"/in" + std::to_wstring(units) + L".dwg").c_str()), ErrorStatus::Ok);
    }
    database()->header().set(XoDbSetting::InsertionUnits, kInches);
    // Without units the length stays 10. In metres it is converted: 10 / 0.0254 is about 393.7
    // inches.
    for (const auto& [name, expectedLength] : {std::pair(L"in0", 10.0), {L"in2", 10 / 0.0254}}) {
        run(L"INSERT " + folder + L"/" + name + L".dwg\n5,5\n\n\n");
        const XoDbOpened<XoDbBlockTableRecord> block(xodbFindRecord(*database(), XoDbTable::Blocks, name));
        ASSERT_TRUE(block) << xoToUtf8(output());
        EXPECT_EQ(block->insertionUnits(), kInches);
        ASSERT_EQ(block->entityIds().size(), 1u);
        double length = 0;
        XoDbOpened<XoDbLine>(block->entityIds().front())->length(length);
        EXPECT_NEAR(length, expectedLength, 1e-9);
    }
}

TEST_F(Commands, SomeAreRefusedWhileDrawingsAreCompared) {
    int exports = 0;
    const auto updates = [&] { return std::ranges::count(events(), L"commandEnded ZELOBJRELUPDATEALL"); };
    session().defineCommand(L"EXPORTTOMORVANE2018", 0, [&] { ++exports; });
    // COMPARE and COMPARECLOSE do nothing themselves, so their names alone begin and end the state
    // in which the export is refused.
    session().defineCommand(L"COMPARE", 0, [] {});
    session().defineCommand(L"COMPARECLOSE", 0, [] {});
    run(L"COMPARE\nEXPORTTOMORVANE2018\n");
    EXPECT_EQ(exports, 0);
    // The update command has run once by now, and closing the comparison must not run it again.
    EXPECT_EQ(updates(), 1);
    run(L"COMPARECLOSE\nEXPORTTOMORVANE2018\n");
    EXPECT_EQ(exports, 1);
    EXPECT_EQ(updates(), 1);
}

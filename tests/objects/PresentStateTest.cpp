// Whoever shows, compares or exports a drawing sees the same, present state. The files refer to each other:
//
//   shell <- plan <- cuts <- sheet     Each has a wall that is anchored to one in the file before it, and a section.
//                 <--------- sheet     The plan also has tags.
//
// To try more chains of changes, or one of them:
//
//   CHAINS=200 ./test objects -R PresentState
//   CHAIN=17 ./test objects -R PresentState
#include <cstdlib>
#include <filesystem>
#include <random>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"
#include "tests/support/Picture.h"

namespace {

// The sheet has to stay last, because tryChain shortens this array by one while the sheet is open,
// so that its random index can't reach the open drawing.
constexpr const wchar_t* kFiles[] = {L"shell.dwg", L"plan.dwg", L"cuts.dwg", L"sheet.dwg"};

// Each file is saved and closed before another one attaches it, so the order of the four parts
// matters. A blank line is an answer too, mostly the one that ends a prompt. Taking one out would
// shift everything that is typed after it.
constexpr const char* kDrawings = R"(%new
%answer ZelUiDlgPropertySetDefDict ok name=Fire appliesTo=ZelDbWall properties=Rating:Text:F30
ZelPropertySetDefine
SETVAR ZELPSDAUTOATTACH 1
%wall 0,0 50,0
%wall 0,10 50,10
%section -10,-5 90,-5
Objects
All

0,500
QSAVE
C:\shell.dwg
%close
%new
XATTACH
C:\shell.dwg
0,0
%wall 20,20 30,20
%select last
ZelObjectAnchorAttach
40,0
RECTANG
-2,48
2,52
%select last
%answer ZelUiWshtTagWizard ok name=WallTag point=0,50 properties=Fire:Rating height=0.5
ZelDefineTag
%answer ZelToolScheduleTagGetValue ok symbol=WallTag constrained=yes edit=no
ZelScheduleTag
5,0
5,4

%section -10,-5 90,-5
Objects
All

0,600
QSAVE
C:\plan.dwg
%close
%new
XATTACH
C:\plan.dwg
0,0
%wall 60,20 70,20
%select last
ZelObjectAnchorAttach
45,10
%section -10,-5 90,-5
Objects
All

0,700
QSAVE
C:\cuts.dwg
%close
%new
XATTACH
C:\plan.dwg
0,0
XATTACH
C:\cuts.dwg
1000,0
%wall 60,30 70,30
%select last
ZelObjectAnchorAttach
45,10
%section -10,-5 90,-5
Objects
All

0,800
QSAVE
C:\sheet.dwg
%close
)";

class PresentState : public ScriptedProgram {
protected:
    // The lines that the model space of the current drawing shows. Layers have other names in bound drawings.
    Picture lines() const {
        XoGiRecorder recorder(database());
        recorder.setHonourLayers(true);
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId());
        for (const XoDbObjectId id : space->entityIds())
            recorder.draw(XoDbOpened<XoDbEntity>(id).get());
        // Only what follows the last space of a line is kept, which drops the layer and whatever
        // else stands before it. A line without a space is kept whole, since npos + 1 is 0.
        Picture lines;
        for (const std::string& line : pictureOf(recorder))
            lines.insert(line.substr(line.rfind(' ') + 1));
        return lines;
    }
    // Closes the drawing that it has compared, so callers must open another one before they go on.
    // With empty commands it compares the drawing that is already open.
    void expectLinesAfter(const std::string& commands, const Picture& expected) {
        SCOPED_TRACE(commands);
        script(commands);
        EXPECT_EQ(differences(expected, lines()), "");
        script("%close");
    }
    // Needs the sheet to be open, and closes it. What the sheet shows at the start is the measure
    // for the saved copy, the same copy with its references bound, the export and the part.
    void expectSameEverywhere() {
        const Picture shown = lines();
        // Otherwise a file from an earlier chain could be compared in place of one that wasn't
        // written this time.
        for (const wchar_t* made : {L"C:\\copy.dwg", L"C:\\export.dwg", L"C:\\part.dwg"})
            std::filesystem::remove(XoPath::real(made));
        EXPECT_TRUE(tryScript("SAVEAS\nC:\\copy.dwg\n-COMPARE\nC:\\copy.dwg\n%expect no difference")) << log();
        script("-ZelExportToMorvane\n\nC:\\export.dwg\nWBLOCK\nC:\\part.dwg\n0,0\nAll\n\n%close");
        expectLinesAfter("%open C:\\copy.dwg", shown);
        ASSERT_FALSE(HasFailure());
        // The chain may have bound the plan already, so a command that fails here is let pass, and
        // the lines decide.
        tryScript("%open C:\\copy.dwg\nXREF\nBind\ncuts\n%esc\nXREF\nBind\nplan\n%esc");
        expectLinesAfter("", shown);
        expectLinesAfter("%open C:\\export.dwg", shown);
        expectLinesAfter("%open C:\\part.dwg", shown);
    }
    static void copyFiles(const std::wstring& from, const std::wstring& to) {
        for (const wchar_t* name : kFiles)
            std::filesystem::copy_file(XoPath::real(from + name), XoPath::real(to + name),
                                       std::filesystem::copy_options::overwrite_existing);
    }

    // The seed alone decides the chain, since std::mt19937 gives the same numbers everywhere. A
    // new row in either table, or one more call of random(), turns the known seeds into other
    // chains.
    void tryChain(unsigned seed) {
        constexpr int kChanges = 5;
        // The points lie on walls of kDrawings: 25,0 and 25,10 on those of the shell, 25,20 on
        // that of the plan. The shell has no wall at 25,20, so an edit can also find nothing.
        constexpr const char* kEditsOfFiles[] = {"MOVE\n25,0\n\n0,0\n3,2",
                                                 "MOVE\n25,10\n\n0,0\n0,4",
                                                 "ROTATE\n25,0\n\n0,0\n5",
                                                 "MOVE\n25,20\n\n0,0\n0,1",
                                                 "ERASE\n25,10\n",
                                                 "%wall 0,40 70,40",
                                                 "-ZelDwgUnits\n3\n\n\n\n\n\n",
                                                 "%select last\nCOPY\n0,0\n0,9"};
        constexpr const char* kEditsOfSheet[] = {
            "REFEDIT\n25,0\n25,0\n\nMOVE\n25,0\n\n0,0\n2,0\nREFCLOSE\nSave",
            "REFEDIT\n25,10\n25,10\n\nMOVE\n25,10\n\n0,0\n0,1\nREFCLOSE\nDiscard",
            "U",
            "U",
            "REDO",
            "XREF\nBind\nplan",
            "XATTACH\nC:\\shell.dwg\n0,2000",
        };
        std::mt19937 random(seed);
        const auto oneOf = [&](auto& choices) { return std::string(choices[random() % std::size(choices)]); };
        copyFiles(L"C:\\unchanged ", L"C:\\");
        std::string steps = "chain " + std::to_string(seed) + ":\n";
        bool isSheetOpen = false;
        for (int i = 0; i < kChanges; ++i) {
            std::string change;
            if (isSheetOpen && random() % 2) {
                change = "ZOOM\nExtents\n" + oneOf(kEditsOfSheet) + "\n%esc\n%esc\n";
            } else {
                // isSheetOpen counts as 0 or 1, so the index runs from 0 to 3 while the sheet is
                // closed and from 0 to 2 while it is open.
                const std::string file = xoToUtf8(kFiles[random() % (std::size(kFiles) - isSheetOpen)]);
                change = "%open C:\\" + file + "\nZOOM\nExtents\n" + oneOf(kEditsOfFiles) + "\n%esc\nQSAVE\n%close\n";
                if (isSheetOpen)
                    change += "XREF\nReload\nplan\n%esc\nXREF\nReload\ncuts\n%esc\n";
            }
            // The sheet then stays open. About (2/3)^5, or 13%, of the chains never get here with
            // success and change only files before the sheet is opened below.
            if (!isSheetOpen && random() % 3 == 0)
                change += "%open C:\\sheet.dwg\n", isSheetOpen = true;
            steps += change;
            tryScript(change);  // An object can be gone.
            // The order of the conditions matters: while the sheet is closed, the change has
            // closed its own file too, and database() isn't asked.
            if (isSheetOpen && !xodbCurrentLongTransaction(*database()).isNull())
                script("REFCLOSE\nDiscard");  // Undo has resumed the edit.
        }
        SCOPED_TRACE(steps);
        if (!isSheetOpen)
            script("%open C:\\sheet.dwg");
        expectSameEverywhere();
    }
};

}  // namespace

TEST_F(PresentState, IsShownEverywhere) {
    script(kDrawings);
    copyFiles(L"C:\\", L"C:\\unchanged ");
    // CHAIN wins over CHAINS. For text that isn't a number atoi gives 0, so CHAIN=x tries chain 0
    // and CHAINS=x tries none.
    const char *const count = std::getenv("CHAINS"), *const only = std::getenv("CHAIN");
    if (only)
        return tryChain(static_cast<unsigned>(std::atoi(only)));
    for (int seed = 0; seed < (count ? std::atoi(count) : 5) && !HasFailure(); ++seed)
        tryChain(static_cast<unsigned>(seed));
}

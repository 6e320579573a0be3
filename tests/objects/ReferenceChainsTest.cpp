// What is shown of other drawings is always true. After random chains of operations on external references, the drawing
// must show what it shows after it was saved and opened again. To try more chains, or one of them:
//
//   CHAINS=200 ./test objects -R ReferenceChains
//   CHAIN=17 ./test objects -R ReferenceChains
#include <cstdlib>
#include <filesystem>
#include <random>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/cloning/LongTransaction.h"
#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

// The tree is shown directly and inside the house. Walls are anchored to walls in both, tags show their data, and
// sections cut through them.
constexpr const char* kDrawings = R"(%new
%answer ZelUiDlgPropertySetDefDict ok name=Fire appliesTo=ZelDbWall properties=Rating:Text:F30
ZelPropertySetDefine
SETVAR ZELPSDAUTOATTACH 1
%wall 0,0 50,0
LINE
0,20
1,20

QSAVE
C:\tree.dwg
%close
%new
%answer ZelUiDlgPropertySetDefDict ok name=Fire appliesTo=ZelDbWall properties=Rating:Text:F30
ZelPropertySetDefine
SETVAR ZELPSDAUTOATTACH 1
%wall 0,100 50,100
%wall 20,110 30,110
%select last
ZelObjectAnchorAttach
40,100
%section -10,90 90,90
Objects
All

0,150
XATTACH
C:\tree.dwg
200,0
%wall 220,10 230,10
%select last
ZelObjectAnchorAttach
240,0
QSAVE
C:\house.dwg
%close
%new
XATTACH
C:\house.dwg
0,0
XATTACH
C:\tree.dwg
0,300
%wall 20,130 30,130
%select last
ZelObjectAnchorAttach
10,100
%wall 20,320 30,320
%select last
ZelObjectAnchorAttach
10,300
%wall 220,20 230,20
%select last
ZelObjectAnchorAttach
210,0
RECTANG
338,-2
342,2
%select last
%answer ZelUiWshtTagWizard ok name=WallTag point=340,0 properties=Fire:Rating height=0.5
ZelDefineTag
%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no
ZelScheduleTag
5,100
5,104
Multiple
205,0
5,300




%section -10,90 90,90
Objects
All

0,400
QSAVE
C:\host.dwg
)";

// Steps that edit a file move its wall and change the wall's layer. "{}" stands for a number from 1 to 6.
struct Step {
    // The lines are fed to the drawing as if typed, separated by line breaks. The script needn't
    // finish its last command or close an edit, because tryChain() sends %esc and REFCLOSE where
    // they are needed.
    const char* script;
    // Null means that the step is tried in whatever state the drawing is in, even if it's likely
    // to be refused.
    const char* reference = nullptr;  // it must be attached and loaded
};
// Steps are drawn with equal chance, so a repeated entry raises its share: U comes up three times
// as often as REDO. A REFEDIT step without REFCLOSE leaves the edit open on purpose, so that the
// drawing is also compared in the middle of an edit. New or reordered entries change what a given
// chain number does.
constexpr Step kSteps[] = {
    {"XREF\nReload\nhouse"},
    {"XREF\nReload\ntree"},
    {"XREF\nUnload\nhouse", "house"},
    {"XREF\nUnload\ntree", "tree"},
    {"XREF\nDetach\nhouse"},
    {"XREF\nDetach\ntree"},
    {"XREF\nBind\nhouse", "house"},
    {"XREF\nBind\ntree", "tree"},
    {"XATTACH\nC:\\house.dwg\n0,0"},
    {"XATTACH\nC:\\tree.dwg\n0,300"},
    {"REFEDIT\n25,100\n25,100\n\n%select last\nMOVE\n0,0\n1,0\nREFCLOSE\nSave", "house"},
    {"REFEDIT\n25,100\n\n%select last\nMOVE\n0,0\n1,0\nREFCLOSE\nSave", "house"},
    {"REFEDIT\n25,100\n\n%select last\nMOVE\n0,0\n1,0\nREFCLOSE\nDiscard", "house"},
    {"REFEDIT\n25,300\n25,300\n\n%select last\nMOVE\n0,0\n1,0\nREFCLOSE\nSave", "tree"},
    {"REFEDIT\n25,100\n\n%select last\nMOVE\n0,0\n1,0", "house"},
    {"REFEDIT\n25,300\n25,300\n\n%select last\nMOVE\n0,0\n1,0\nLAYER\nMake\nL{}\n\nLINE\n5,310\n6,310\n", "tree"},
    {"%open C:\\house.dwg\nMOVE\n25,100\n\n0,0\n1,0\nLAYER\nColor\n{}\nA-WALL\n\nQSAVE\n%close\nXREF\nReload\nhouse"},
    {"%open C:\\tree.dwg\nMOVE\n25,0\n\n0,0\n1,0\nLAYER\nColor\n{}\nA-WALL\n\nQSAVE\n%close\nXREF\nReload\ntree"},
    {"LAYER\nColor\n{}\nhouse|A-WALL\n"},
    {"LAYER\nColor\n{}\ntree|A-WALL\n"},
    {"LAYER\nFreeze\ntree|A-WALL\n"},
    {"%select last\nERASE"},
    {"INSERT\nC:\\house.dwg\n0,{}00\n\n\n"},
    {"INSERT\nC:\\tree.dwg\n400,{}00\n\n\n"},
    {"%select last\nEXPLODE"},
    {"%select last\nHIDEOBJECTS"},
    {"%open C:\\tree.dwg\n%select last\nHIDEOBJECTS\nQSAVE\n%close\nXREF\nReload\ntree"},
    {"UNISOLATEOBJECTS"},
    {"%open C:\\tree.dwg\n-ZelDwgUnits\n{}\n\n\n\n\n\n\n%esc\nQSAVE\n%close\nXREF\nReload\ntree"},
    {"%open C:\\house.dwg\n-ZelDwgUnits\n{}\n\n\n\n\n\n\n%esc\nQSAVE\n%close\nXREF\nReload\nhouse"},
    {"U"},
    {"U"},
    {"U"},
    {"REDO"},
};

// The comparison works on text. description() lists what the current drawing shows,
// descriptionOfSavedCopy() does the same for a copy that went through a file, and the two must
// match. tryChain() repeats this after the steps it runs.
class ReferenceChains : public ScriptedProgram {
protected:
    // Reads the current drawing, so callers must have the right one active. The summaries are kept
    // whole, including the handle at their start, so an object that came back under another handle
    // would count as a difference.
    static std::string description() {
        std::wstring text;
        for (const wchar_t* subject : {L"objects", L"data", L"layers", L"blocks"})
            for (const std::wstring& line : shown(subject))
                text += line + L'\n';
        // The first word of a summary identifies its object and is used to ask for the object's
        // details and lines. Without a blank, find() gives npos and the whole summary is taken.
        for (const std::wstring& summary : shown(L"objects"))
            for (const wchar_t* subject : {L"object", L"lines"})
                for (const std::wstring& line : shown(subject, summary.substr(0, summary.find(L' '))))
                    text += line + L'\n';
        return xoToUtf8(text);
    }
    // Opening the copy makes it the current drawing, which is what description() reads. The own
    // document is therefore remembered first and activated again at the end; otherwise the next
    // steps of a chain would run in the wrong drawing.
    std::string descriptionOfSavedCopy() {
        XoApDocument* const own = document();
        const std::wstring copy = L"C:\\copy.dwg";
        EXPECT_EQ(own->database()->saveAs(copy.c_str()), Volo::ErrorStatus::Ok);
        XoApDocument* const opened = session().openDocument(copy.c_str());
        // If the copy can't be opened, this text stands in for the description. It can't equal a
        // real one, so the caller's comparison fails too.
        const std::string text = opened ? description() : "not opened";
        session().closeDocument(opened);
        xoapDocManager()->activateDocument(own);
        return text;
    }
    void expectSameAfterReopening() {
        // The order matters: the live text is taken before the drawing is saved, so that saving
        // can't influence it. Declarators in one declaration are initialized from left to right.
        const std::string live = description(), reopened = descriptionOfSavedCopy();
        // A plain comparison with changedLines() as the message keeps the output short, where
        // EXPECT_EQ would print both long descriptions.
        EXPECT_TRUE(live == reopened) << changedLines(reopened, live);
    }
    // Looks for a line such as "block house: objects 3 ... path ...". The colon after the name
    // keeps house_2 from matching house. A count of 0 means that nothing is loaded, and without "
    // path " it's an ordinary block, for instance one that stayed after binding.
    static bool isLoaded(const std::wstring& reference) {
        const std::wstring start = L"block " + reference + L": objects ";
        return std::ranges::any_of(shown(L"blocks"), [&](const std::wstring& line) {
            return line.starts_with(start) && !line.starts_with(start + L"0") && line.find(L" path ") != line.npos;
        });
    }

    static void copyFiles(const std::wstring& from, const std::wstring& to) {
        for (const wchar_t* name : {L"tree.dwg", L"house.dwg", L"host.dwg"})
            std::filesystem::copy_file(XoPath::real(from + name), XoPath::real(to + name),
                                       std::filesystem::copy_options::overwrite_existing);
    }

    // Runs one chain that depends on the seed alone, which is why a failing one can be repeated
    // with CHAIN. Needs the unchanged copies that the test makes beforehand.
    void tryChain(unsigned seed) {
        // A step that is skipped because its reference isn't loaded still counts, so a chain can
        // have fewer than eight effective steps.
        constexpr int kLength = 8;
        std::mt19937 random(seed);
        // The standard fixes the numbers of mt19937, and the remainder keeps them equal
        // everywhere. The results of uniform_int_distribution may differ between libraries, and
        // then a chain number would mean different steps.
        const auto below = [&](size_t count) { return random() % count; };
        // Steps also change tree.dwg and house.dwg on disk. Without fresh files, a chain would
        // depend on those that ran before it and couldn't be repeated alone.
        copyFiles(L"C:\\unchanged ", L"C:\\");
        script("%open C:\\host.dwg");
        std::string steps = "chain " + std::to_string(seed) + ":\n";
        // Stops at the first failure, so the last step in the trace is the one after which the
        // drawing differed.
        for (int i = 0; i < kLength && !HasFailure(); ++i) {
            const Step& step = kSteps[below(std::size(kSteps))];
            std::string lines = step.script;
            // Replaces the first placeholder with a digit. With 3, "0,{}00" becomes "0,300", a
            // place for the insertion, and a LAYER step gets colour 3.
            if (const size_t number = lines.find("{}"); number != lines.npos)
                lines.replace(number, 2, std::to_string(1 + below(6)));
            // Steps that pick something in a reference make sense only while it's shown. Otherwise
            // the pick would miss, or hit something else, and the step would be wasted.
            if (step.reference && !isLoaded(xoFromUtf8(step.reference)))
                continue;
            if (lines.starts_with("REFEDIT"))
                lines = "LAYER\nThaw\n*\n\n" + lines;  // so that it can be picked
            // Added after the layers are thawed, so the trace has what was really run, with
            // numbers filled in.
            steps += lines + "\n";
            SCOPED_TRACE(steps);
            // The two %esc leave commands that still wait for input. Without them, the lines of
            // the next step would be taken as answers to the old command.
            tryScript(lines + "\n%esc\n%esc");  // it can be refused, for instance after a reference was detached
            expectSameAfterReopening();
            // Null means that no edit in place is open. Otherwise the open edit has just been
            // compared once, and now it's ended and compared again, so the next step starts
            // outside an edit.
            if (xodbCurrentLongTransaction(*database()).isNull())
                continue;
            SCOPED_TRACE("after the end of the edit");
            // A 1 saves the edit and a 0 discards it. The number is drawn only when an edit is
            // open, and it shifts the later draws of the chain. Unlike the random step, ending the
            // edit must succeed, hence script().
            script(below(2) ? "REFCLOSE\nSave" : "REFCLOSE\nDiscard");
            expectSameAfterReopening();
        }
        script("%close");
    }
};

}  // namespace

TEST_F(ReferenceChains, ShowWhatTheyShowAfterReopening) {
    script(kDrawings);
    // Proves that the long script got as far as placing the tag. If a command had gone wrong on
    // the way, the chains would compare poorer drawings and could pass without testing much.
    ASSERT_NE(description().find(" ZelDbMvBlockRef"), std::string::npos) << description();
    script("%close");
    copyFiles(L"C:\\", L"C:\\unchanged ");
    // CHAIN wins if both are set. Text that isn't a number becomes 0 in atoi(): CHAIN then runs
    // chain 0, and CHAINS runs none.
    const char *const count = std::getenv("CHAINS"), *const only = std::getenv("CHAIN");
    if (only)
        return tryChain(static_cast<unsigned>(std::atoi(only)));
    // Without CHAINS, the seeds 0 to 4 are tried. The first chain that fails ends the loop, since
    // HasFailure() covers the whole test.
    for (int seed = 0; seed < (count ? std::atoi(count) : 5) && !HasFailure(); ++seed)
        tryChain(static_cast<unsigned>(seed));
}

// Makes the same change twice from the same files, once in house.dwg itself and once through
// REFEDIT in host.dwg, and compares what house.dwg then contains.
TEST_F(ReferenceChains, ReferenceEditsChangeTheFileLikeEditsInTheFile) {
    const struct {
        // The object is the point that adds it to the edit, and edit is the command that runs in
        // both drawings. The same coordinates fit both because host.dwg attaches house.dwg at 0,0.
        const char *object, *edit;
    } cases[] = {
        {"25,100", "MOVE\n25,100\n\n0,0\n3,0"},  // another wall is anchored to this one, and a section cuts it
        {"25,100", "ROTATE\n25,100\n\n0,100\n30"}, {"25,100", "ERASE\n25,100\n"},
        {"25,110", "MOVE\n25,110\n\n0,0\n3,5"},  // it stays anchored to the wall, which is not picked
        {"80,90", "MOVE\n80,90\n\n0,0\n0,-3"},   // the section line
        {"225,0", "MOVE\n225,0\n\n0,0\n3,0"},    // the tree, which is itself a reference
    };
    script(kDrawings);
    script("%close");
    copyFiles(L"C:\\", L"C:\\unchanged ");
    for (const auto& [object, edit] : cases) {
        SCOPED_TRACE(edit);
        copyFiles(L"C:\\unchanged ", L"C:\\");
        // The file is opened again before it's described, because the other way also ends with
        // opening it. Both texts then come from a freshly read file.
        script(std::string("%open C:\\house.dwg\nZOOM\nExtents\n") + edit + "\nQSAVE\n%close\n%open C:\\house.dwg");
        const std::string expected = description();
        script("%close");
        // Takes the direct edit back. Otherwise the edit through the reference would be applied on
        // top of it, and a MOVE by 3 would end at 6.
        copyFiles(L"C:\\unchanged ", L"C:\\");
        // The first 25,100 picks the reference and the second point picks the object in it. The
        // empty line ends the selection, and then the edit runs on what was taken out of the file.
        script(std::string("%open C:\\host.dwg\nZOOM\nExtents\nREFEDIT\n25,100\n") + object + "\n\n" + edit +
               "\nREFCLOSE\nSave\n%close");
        script("%open C:\\house.dwg");
        const std::string edited = description();
        EXPECT_TRUE(edited == expected) << changedLines(expected, edited);
        script("%close");
    }
}

// An anchored wall has to follow while the edit is still open, so the location is checked without
// a REFCLOSE.
TEST_F(ReferenceChains, AnchoredObjectsFollowDuringAnEdit) {
    // The second wall is anchored to the first. During the edit they are last and last-1, so the
    // test moves the first and looks at the second.
    script("%new\n%wall 0,0 50,0\n%wall 20,10 30,10\n%select last\nZelObjectAnchorAttach\n40,0");
    script("SAVEAS\nC:\\part.dwg\n%close");
    // The file is in inches and attached at 1000,0. The anchored wall begins at 20,10 and moves up
    // by 10, which gives 1020,20. In the metric drawing it begins at 1000 + 20 * 25.4 = 1508 and
    // 254, and the move by 254 brings it to 508.
    const struct {
        const char *drawing, *move, *followed;
    } cases[] = {{"%new", "0,10", "location (1020, 20, 0)"}, {"%new metric", "0,254", "location (1508, 508, 0)"}};
    for (const auto& [drawing, move, followed] : cases) {
        SCOPED_TRACE(drawing);
        script(std::string(drawing) + "\nXATTACH\nC:\\part.dwg\n1000,0\nREFEDIT\nLast\n\n%select last-1\nMOVE\n0,0\n" +
               move);
        script(std::string("%show object last\n%expect ") + followed + "\n%close");
    }
}

// The drawing has a wall of its own, which is anchored to the wall of the file during an edit or before.
TEST_F(ReferenceChains, AnchorsLeadToTheFileAfterAnEdit) {
    script("%new\n%wall 0,0 50,0\nSAVEAS\nC:\\part.dwg\n%close");
    // The wall at 508,254 is 20,10 in the inches of the file. The file's wall is 1270 long here,
    // so the point 1000,12.7 lies at it and serves for both anchoring and picking.
    const std::string attach = "%new metric\n%wall 508,254 762,254\nXATTACH\nC:\\part.dwg\n0,0\n",
                      anchor = "%select last-1\nZelObjectAnchorAttach\n1000,12.7\n",
                      edit = "ZOOM\nExtents\nREFEDIT\n1000,12.7\n\n";
    // The anchor must lead to the wall in the file even if the edit in which it was made is
    // discarded.
    for (const std::string end : {"REFCLOSE\nSave\n", "REFCLOSE\nDiscard\n"}) {
        SCOPED_TRACE(end);
        // During the edit the drawing has its own wall, the reference and the wall taken out of
        // the file, in this order. That makes the own wall last-2 here, but last-1 once the edit
        // is over.
        script(attach + edit + "%select last-2\nZelObjectAnchorAttach\n1000,12.7\n" + end);
        // Moves the file's wall up by 254 in a second edit. The own wall follows from 254 to 508
        // only if its anchor survived the end of the first edit.
        script(edit + "%select last\nMOVE\n0,0\n0,254\nREFCLOSE\nSave");
        script("%show object last-1\n%expect location (508, 508, 0)");
        // Moves the wall back and saves, because the next round uses the same part.dwg and expects
        // it at its first place.
        script("REFEDIT\nLast\n\n%select last\nMOVE\n0,254\n0,0\nREFCLOSE\nSave\n%close");
    }
    // Here the anchor exists before the edit. The copy is made during the edit and so goes into
    // the file, where its anchor must lead to the file's own wall.
    script(attach + anchor + edit + "%select last-2\nCOPY\n0,0\n0,0\n\n%esc\nREFCLOSE\nSave\n%close");
    // In the file the copy begins at 508 / 25.4 = 20 and 254 / 25.4 = 10. Moving the wall it's
    // anchored to by 10 brings it to 20,20.
    script("%open C:\\part.dwg\n%select last-1\nMOVE\n0,0\n0,10\n%show object last\n%expect location (20, 20, 0)");
}

TEST_F(ReferenceChains, SectionsMadeDuringAnEditStayCurrent) {
    script("%new\n%wall 0,0 50,0\nSAVEAS\nC:\\part.dwg\n%close");
    script("%new metric\nXATTACH\nC:\\part.dwg\n0,0\nREFEDIT\nLast\n\n");
    // The section is drawn in millimetres: -254, 2286 and 3810 are -10, 90 and 150 in the file. It
    // must count as current there although it was made in a drawing with another unit.
    script("%section -254,-254 2286,-254\nObjects\nAll\n\n0,3810\nREFCLOSE\nSave\n%open C:\\part.dwg");
    script("%show object last\n%expect section current");
}

// The plan has a section through a wall in its own reference. The line that is left there would be seen from its end.
TEST_F(ReferenceChains, SectionsKeepTheirPictureWhenNothingIsLeftToCut) {
    script("%new\n%wall 0,0 50,0\nLINE\n0,20\n50,20\n\nSAVEAS\nC:\\tree.dwg\n%close");
    script(
        "%new\nXATTACH\nC:\\tree.dwg\n0,0\n%wall 0,40 50,40\n%section 25,-10 25,90\nObjects\nAll\n\n0,150\n"
        "SAVEAS\nC:\\plan.dwg\n%close");
    script("%new\nXATTACH\nC:\\plan.dwg\n0,0\nXATTACH\nC:\\tree.dwg\n0,300\nZOOM\nExtents");
    // The plan was attached before the tree, so it's last-1. The bounds tell which picture its
    // section has, as the right edge lies at 50.5 or at 50.
    const auto expectPicture = [&](const std::string& picture) {
        script("%show lines last-1\n%expect " + picture + "\n");
        expectSameAfterReopening();
    };
    expectPicture("within (0, -10, 0) (50.5, 153, 0)");
    // Erases the plan's own wall. The section still cuts the wall of the tree, so it has something
    // to show and its picture changes.
    script("REFEDIT\n10,40\n10,40\n\nERASE\n10,40\n\nREFCLOSE\nSave");
    expectPicture("within (0, -10, 0) (50, 153, 0)");
    // Erases the wall in tree.dwg through the drawing's direct reference. The plan shows the same
    // file, so its section now has no wall left to cut.
    script("REFEDIT\n10,300\n10,300\n\nERASE\n10,300\n\nREFCLOSE\nSave");
    expectPicture("within (0, -10, 0) (50.5, 153, 0)");  // that of the file
    script("U\nU\nU\nU");
    expectSameAfterReopening();
}

TEST_F(ReferenceChains, EditedObjectsAreDrawnAtTheirPlaceAtOnce) {
    // The construction line is placed with points on and above the line at 20,0, and the listing
    // proves that the command produced it.
    const std::string construct = "ZelConstructionLine\n20,0\n20,10\n%esc\n%show objects\n%expect XoDbXline\n";
    script("%new\nLINE\n0,0\n100,0\n\nQSAVE\nC:\\line.dwg\n%close\n%new\nXATTACH\nC:\\line.dwg\n0,0\nZOOM\nExtents");
    // The U removes the construction line of this check. The second check, after the edit, can
    // then be met only by a new one.
    script("%move 20,0\nREFEDIT\nLast\n\n" + construct + "U");
    script("REFCLOSE\nDiscard\n" + construct + "%close");
}

TEST_F(ReferenceChains, PicturesLeaveOutTheOriginalsOfAnEdit) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\line.dwg\n%close\n%new\nZOOM\nWindow\n-10,-10\n200,100");
    // The count before the edit is the measure for the one during it.
    script("XATTACH\nC:\\line.dwg\n0,0\n%picture C:\\before.bmp 300 200\n%expect 120 pixels");
    // The line moves up by 50 and stays inside the window. If its original were still drawn at the
    // old place, the picture would have about twice as many pixels.
    script("REFEDIT\n50,0\n\nMOVE\n50,0\n\n0,0\n0,50\n%picture C:\\edit.bmp 300 200\n%expect 120 pixels");
}

// Everything keeps its real size and place, also what is anchored to objects in the file or below it. The section is
// out of date because the file has changed.
TEST_F(ReferenceChains, FileCanBeConvertedToAnotherUnit) {
    script(kDrawings);
    std::string before = description();
    const std::string current = "section current";
    ASSERT_NE(before.find(current), before.npos);
    // The expected text differs from the first one in this place alone. Only the first match is
    // replaced, and the assertion above makes sure that there is one.
    before.replace(before.find(current), current.size(), "section out of date");
    script("%close");
    copyFiles(L"C:\\", L"C:\\unchanged ");
    // Leaves out plain objects, layers and blocks, since binding renames layers and turns the
    // reference into an ordinary block. The summaries that remain must not change.
    const auto productObjects = [] {
        std::string lines;
        for (const std::wstring& line : shown(L"objects"))
            if (line.find(L" ZelDb") != line.npos)
                lines += xoToUtf8(line) + '\n';
        return lines;
    };
    for (const std::string file : {"tree", "house"}) {
        SCOPED_TRACE(file);
        copyFiles(L"C:\\unchanged ", L"C:\\");
        script("%open C:\\" + file + ".dwg\n-ZelDwgUnits\n3\n\n\n\n\n\n\nQSAVE\n%close\n%open C:\\host.dwg");
        const std::string after = description();
        EXPECT_TRUE(after == before) << changedLines(before, after);
        // Taken after the conversion and before binding, so that a difference below comes from the
        // binding alone.
        const std::string places = productObjects();
        script("XREF\nBind\n" + file);
        EXPECT_EQ(productObjects(), places);
        script("%close");
    }
}

// The plan has a wall and a tag that follow a wall in its own reference, which was moved while the plan was closed.
TEST_F(ReferenceChains, ReferencesShowWhatOpeningTheirFilesShows) {
    // Lists the lines of the objects without summaries and handles, because the same objects have
    // other handles after binding and exploding.
    const auto lines = [] {
        std::string text;
        for (const std::wstring& summary : shown(L"objects"))
            for (const std::wstring& line : shown(L"lines", summary.substr(0, summary.find(L' '))))
                text += xoToUtf8(line) + '\n';
        return text;
    };
    script(kDrawings);
    script("%new\nXATTACH\nC:\\tree.dwg\n0,0\n%wall 20,10 30,10\n%select last\nZelObjectAnchorAttach\n40,0");
    script(
        "RECTANG\n-2,48\n2,52\n%select last\n%answer ZelUiWshtTagWizard ok name=WallTag point=0,50 "
        "properties=Fire:Rating height=0.5\nZelDefineTag\n");
    script(
        "%answer ZelToolScheduleTagGetValue ok symbol=WallTag constrained=yes edit=no\nZelScheduleTag\n5,0\n5,4\n\n"
        "SAVEAS\nC:\\plan.dwg\n%close");
    script("%new\nXATTACH\nC:\\plan.dwg\n0,0\nSAVEAS\nC:\\outer.dwg\n");
    // Gives two drawings of the same plan, one saved with the reference loaded and one with it
    // unloaded.
    script("XREF\nUnload\nplan\nSAVEAS\nC:\\unloaded.dwg\n%close");
    // The cases build on each other and must stay in this order. Each one moves the wall in
    // tree.dwg by 7,9, and the files aren't restored, so the point to pick goes from 25,0 to 32,9
    // and 39,18.
    const std::pair<std::string, std::string> cases[] = {{"%open C:\\outer.dwg", "25,0"},
                                                         {"%open C:\\unloaded.dwg", "32,9"},
                                                         {"%new\nXATTACH\nC:\\plan.dwg\n0,0", "39,18"}};
    for (const auto& [commands, wall] : cases) {
        SCOPED_TRACE(commands);
        script("%open C:\\tree.dwg\nMOVE\n" + wall + "\n\n0,0\n7,9\nQSAVE\n%close\n%open C:\\plan.dwg");
        const std::string opened = lines();
        // The plan was closed without saving, so its file still has the state from before the
        // move. Binding and exploding then turn what the reference shows into objects that can be
        // listed like those of the opened plan.
        script("%close\n" + commands + "\nXREF\nBind\nplan\nEXPLODE\nLast\n\n");
        EXPECT_EQ(lines(), opened);
        script("%close");
    }
}

// References show the same file as before and keep their size when they are copied, bound or inserted once more,
// although the file was converted after it was attached, and although the drawing has another block of that name.
TEST_F(ReferenceChains, CopiesOfReferencesLookTheSame) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\line.dwg\n%new\nXATTACH\nC:\\line.dwg\n0,0\nSAVEAS\nC:\\middle.dwg");
    // The first %close leaves middle.dwg, and line.dwg, which is still open, becomes the drawing
    // that is converted. middle.dwg was saved with the file as it was before.
    script("%close\n-ZelDwgUnits\n3\n\n\n\n\n\n\nQSAVE\n%close");
    const std::string insert = "INSERT\nC:\\middle.dwg\n0,0\n\n\n";
    for (const std::string& commands : {std::string("%new\nXATTACH\nC:\\middle.dwg\n0,0\nXREF\nBind\nmiddle\n"),
                                        "%new\n" + insert, "%new\nXATTACH\nC:\\line.dwg\n0,50\n" + insert,
                                        "%new\nXATTACH\nC:\\line.dwg\n0,50\nXREF\nUnload\nline\n" + insert,
                                        "%new\nCIRCLE\n0,0\n5\n%block line last\n" + insert,
                                        std::string("%open C:\\middle.dwg\nXATTACH\nC:\\line.dwg\n0,0\n"),
                                        std::string("%open C:\\middle.dwg\nINSERT\nline\n0,0\n\n\n")}) {
        SCOPED_TRACE(commands);
        script(commands + "%show lines last\n%expect lines 1 length 100 within (0, 0, 0)\n%close");
    }
}

// The drawing has another block of its name.
TEST_F(ReferenceChains, CopiesOfOneReferenceShareTheirBlock) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\line.dwg\n%new\nXATTACH\nC:\\line.dwg\n0,0\nSAVEAS\nC:\\one.dwg");
    script("SAVEAS\nC:\\two.dwg\n%new\nCIRCLE\n0,0\n5\n%block line last\nINSERT\nC:\\one.dwg\n0,0\n\n");
    // The name line belongs to the circle, so the reference from one.dwg becomes line_2. two.dwg
    // refers to the same file and must use that block too, hence two references to it.
    script("INSERT\nC:\\two.dwg\n0,50\n\n\n%show blocks\n%expect block line_2: objects 1 references 2 path");
}

// The drawing was saved during an edit in place, which does not go on in the drawing that takes its objects over.
TEST_F(ReferenceChains, UnfinishedEditsAreLeftOutOfCopies) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\line.dwg\n%close\n%new\nXATTACH\nC:\\line.dwg\n0,0");
    // The file is saved with the line moved to y = 10 and the edit still open.
    script("REFEDIT\nLast\n\n%select last\nMOVE\n0,0\n0,10\nSAVEAS\nC:\\edited.dwg\n%close");
    for (const std::string commands :
         {"INSERT\nC:\\edited.dwg\n0,0\n\n\n", "XATTACH\nC:\\edited.dwg\n0,0\nXREF\nBind\nedited\n"}) {
        SCOPED_TRACE(commands);
        // One line at y = 0 means that the reference came over as it was before the edit, without
        // the moved working copy beside it.
        script("%new\n" + commands + "%show lines last\n%expect lines 1 length 100 within (0, 0, 0)\n%close");
    }
}

TEST_F(ReferenceChains, FilesOfTheSameNameKeepTheirOwnLayers) {
    const std::string walls = "%new\nLAYER\nMake\nWalls\nColor\n";
    script(walls + "1\nWalls\n\nLINE\n0,0\n9,0\n\nSAVEAS\nC:\\part.dwg\n%close");
    script(walls + "3\nWalls\n\nLINE\n0,0\n9,0\n\nSAVEAS\nD:\\part.dwg\n%close");
    script("%new\nXATTACH\nD:\\part.dwg\n0,50\nSAVEAS\nC:\\middle.dwg\n%close");
    const std::string nested = "XATTACH\nC:\\middle.dwg\n0,0\n", direct = "XATTACH\nC:\\part.dwg\n0,0\n";
    // In both orders the drawing's own reference keeps the name part, and the one nested in
    // middle.dwg becomes part_2. The colours show which file a layer belongs to: red for C: and
    // green for D:.
    for (const std::string& attach : {nested + direct, direct + nested}) {
        SCOPED_TRACE(attach);
        script("%new\n" + attach + "LAYER\nFreeze\npart|Walls\n");
        expectSameAfterReopening();
        const std::string shown = description();
        EXPECT_NE(shown.find("layer part|Walls: on frozen unlocked plot colour red"), std::string::npos) << shown;
        EXPECT_NE(shown.find("layer part_2|Walls: on thawed unlocked plot colour green"), std::string::npos) << shown;
        // Removes the name part while part_2 stays in use, which must not make part_2 change its
        // name or layers after reopening. The U must then bring back exactly the earlier text,
        // including the frozen layer.
        script("XREF\nDetach\npart\n");
        expectSameAfterReopening();
        script("U");
        EXPECT_EQ(description(), shown);
        expectSameAfterReopening();
        script("%close");
    }
    // middle.dwg refers to D:\part.dwg, which the drawing already has as part_2. A part_3 would
    // mean that the same file was taken for another one.
    script("%new\nXATTACH\nC:\\part.dwg\n0,0\nXATTACH\nD:\\part.dwg\n0,50\n" + nested);
    script("%show layers\n%expect part|Walls: on thawed unlocked plot colour red\n%reject part_3");
    script("XREF\nDetach\npart\nXREF\nBind\npart_2");
    script("%show layers\n%expect part_2_Walls: on thawed unlocked plot colour green");
    expectSameAfterReopening();
    // The path changes after the drawing has shown the other file under this name.
    script("%new\n" + nested + "XATTACH\nD:\\part.dwg\n0,0\nXREF\nPath\npart\nC:\\part.dwg\n");
    expectSameAfterReopening();
}

TEST_F(ReferenceChains, AttachedReferenceThatIsOverlaidAgainStaysAttached) {
    const std::string cut = "%section -9,5 99,5\nObjects\nAll\n\n0,50\n";
    script("%new\nLINE\n20,9\n40,9\n\nLINE\n60,9\n90,9\n\n" + cut + "SAVEAS\nC:\\cut.dwg\n%close");
    script("%new\nXATTACH\nC:\\cut.dwg\n0,0\nXREF\nUnload\ncut\nSAVEAS\nC:\\host.dwg\n");
    // host.dwg stays open while the second line of cut.dwg is erased. The section stored in
    // cut.dwg was made before that and still has this line in its picture.
    script("%open C:\\cut.dwg\nERASE\n80,9\n\nQSAVE\n%close\n%activate C:\\host.dwg\n");
    script("XREF\nOverlay\nC:\\cut.dwg\n0,200\n");
    expectSameAfterReopening();
}

// A reference that shows the drawing itself is circular until the drawing has another name.
TEST_F(ReferenceChains, DrawingSavedUnderAnotherNameCanShowItsFormerFile) {
    script("%new\nLINE\n0,0\n9,0\n\nSAVEAS\nC:\\host.dwg\n%new\nXATTACH\nC:\\host.dwg\n0,20\nSAVEAS\nC:\\part.dwg");
    // Host shows part, which shows host at 0,20. A line ending at 9,20 would come from the drawing
    // itself, so it must be absent here.
    script("%close\n%activate C:\\host.dwg\nXATTACH\nC:\\part.dwg\n0,0\n%show objects\n%reject (9, 20");
    // Now host.dwg is a file like others and no longer this drawing, so its line appears at 20
    // through part.dwg.
    script("SAVEAS\nC:\\other.dwg\n%show objects\n%expect (9, 20");
    expectSameAfterReopening();
}

// The drawing has two blocks, Mark and Mark_2. The file has another one named Mark.
TEST_F(ReferenceChains, BlocksPlacedDuringAnEditStayWhatTheyAre) {
    script("%new\nCIRCLE\n0,0\n5\n%block Mark last\nINSERT\nMark\n0,0\n\n\nSAVEAS\nC:\\part.dwg\n%close");
    script("%new\nLINE\n0,0\n0,20\n\n%block Mark last\nLINE\n0,0\n0,30\n\n%block Mark_2 last");
    script("XATTACH\nC:\\part.dwg\n0,0\n");
    for (const std::string place : {"50", "60"}) {  // The second edit uses the blocks that the first one added.
        // The pick at 5,0 hits the circle with radius 5. Mark and Mark_2 are those of the drawing,
        // 20 and 30 long, although the file has a circle under the first name.
        script("REFEDIT\n5,0\n\nINSERT\nMark\n" + place + ",0\n\n\nINSERT\nMark_2\n" + place + ",90\n\n\n");
        script("%show lines last\n%expect lines 1 length 30 within (" + place + "\nREFCLOSE\nSave\n");
    }
    script("%open C:\\part.dwg\n%show lines last\n%expect lines 1 length 30 within (60, 90");
    script("%show lines last-1\n%expect lines 1 length 20 within (60, 0");
    // The file keeps its own Mark with one reference and gains two blocks. Each of them is used
    // twice, once per edit; more blocks would mean that the second edit added them again.
    script("%show blocks\n%expect block Mark: objects 1 references 1\n%expect block Mark_2: objects 1 references 2");
    script("%show blocks\n%expect block Mark_2_2: objects 1 references 2\n%reject Mark_3");
}

// Makes the multi-view block definition Desk, which shows the block Desk.
const std::string kDefineDesk =
    "-ZelMvBlockDefine\nNew\nDesk\nGraphics\nModify\n1\nAdd\nDesk\nModify\nDesk\nTop\nYes\n\n\n\n\n\n%esc\n";

// The file and the drawing each have a multi-view block definition Desk.
TEST_F(ReferenceChains, DefinitionsPlacedDuringAnEditStayWhatTheyAre) {
    const std::string add = "-ZelMvBlockAdd\nNAme\nDesk\n";
    // The lengths tell the definitions apart: the file's Desk is 70 long and the drawing's 400.
    // The separate line of 100 gives REFEDIT something to pick.
    script("%new\nLINE\n0,0\n0,70\n\n%block Desk last\n" + kDefineDesk + add + "900,0\n%esc\nLINE\n0,0\n100,0\n\n");
    script("SAVEAS\nC:\\part.dwg\n%close\n%new\nLINE\n0,0\n0,400\n\n%block Desk last\n" + kDefineDesk);
    script("XATTACH\nC:\\part.dwg\n0,0\n");
    for (const std::string place : {"3000", "5000"})  // The second edit uses the definition that the first one added.
        script("REFEDIT\n50,0\n\n" + add + place + ",0\n%esc\nREFCLOSE\nSave\n");
    script("%open C:\\part.dwg\n%show lines last\n%expect lines 1 length 400 within (5000, 0");
    // One added block serves both edits. Adding Desk in the file itself must still give the file's
    // own definition, 70 long.
    script("%show blocks\n%expect block Desk_2: objects 1\n%reject Desk_3\n" + add + "0,0\n%esc\n%show lines last");
    script("%expect lines 1 length 70 within (0, 0");
}

// The file is in inches, the drawing in millimetres.
TEST_F(ReferenceChains, DefinitionsAddedDuringAnEditKeepTheirSize) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\part.dwg\n%close\n%new metric\nLINE\n0,0\n0,400\n\n%block Desk last");
    script(kDefineDesk + "XATTACH\nC:\\part.dwg\n0,0\n");
    for (const char* const add : {"INSERT\nDesk\n1000,0\n\n", "-ZelMvBlockAdd\nNAme\nDesk\n3000,0\n%esc",
                                  "-ZelMvBlockAdd\nNAme\nDesk\n5000,0\n%esc"}) {
        script("REFEDIT\n50,0\n\n" + std::string(add) + "\nREFCLOSE\nSave\n");
        // Each pass goes from millimetres to inches and back. The 400 must come out again, without
        // growing through the repeated conversion.
        script("%show lines last\n%expect 400, 0)\n%reject 401");
    }
    // The file's line counts 100 * 25.4 = 2540 and the three desks 3 * 400 = 1200, together 3740.
    script("%show lines last\n%expect lines 4 length 3740 within (0, 0, 0) (5000, 400, 0)");
}

// During the edit, the user makes a block that shows one of the file, which has a base point of its own.
TEST_F(ReferenceChains, CopiedBlocksStayAsTheyAreWhileTheyAreUsed) {
    script("%new\nCIRCLE\n9,0\n5\nSETVAR\nINSBASE\n9,0\nSAVEAS\nC:\\mark.dwg\n%close");
    script("%new\nINSERT\nC:\\mark.dwg\n0,50\n\n\nSAVEAS\nC:\\part.dwg\n%close");
    // The base point 9,0 lies at the circle's centre, so the circle is centred on 0,50. In
    // millimetres that is 1270 with a radius of 127, which gives 1143 to 1397.
    const std::string expectMark = "%show lines last\n%expect (-127, 1143, 0) (127, 1397, 0)\n";
    for (const std::string end : {"Save", "Discard"}) {
        SCOPED_TRACE(end);
        script("%new metric\nXATTACH\nC:\\part.dwg\n0,0\nREFEDIT\nL\n\n" + expectMark);
        // Own contains a copy of the reference to the file's block. That block must therefore
        // outlive the edit, with its base point and size, whether the edit is saved or discarded.
        script("%select last\nCOPY\n0,0\n0,0\n%block Own last\nREFCLOSE\n" + end);
        script("INSERT\nOwn\n0,0\n\n\n" + expectMark + "%close");
    }
}

// Tags and masks are defined by moving objects into their blocks.
TEST_F(ReferenceChains, ObjectsMovedIntoABlockLeaveTheEdit) {
    script("%new\nLINE\n0,0\n100,0\n\nCIRCLE\n9,9\n5\nSAVEAS\nC:\\part.dwg\n%close");
    // Moving the circle into Own takes it out of the edit. Saving thus removes it from the file,
    // while discarding leaves the file as it was.
    for (const std::string end : {"Discard\n%open C:\\part.dwg\n%show objects\n%expect XoDbCircle\n%close",
                                  "Save\n%open C:\\part.dwg\n%show objects\n%reject XoDbCircle\n%close"}) {
        SCOPED_TRACE(end);
        script("%new metric\nXATTACH\nC:\\part.dwg\n0,0\nREFEDIT\nL\n\n%block Own last\nREFCLOSE\n" + end);
        // The circle around 9,9 with radius 5 reaches from 4 to 14, in millimetres from 101.6 to
        // 355.6. The block keeps it at that size and place after either end.
        script("INSERT\nOwn\n0,0\n\n\n%show lines last\n%expect (101.6, 101.6, 0) (355.6, 355.6, 0)\n%close");
    }
}

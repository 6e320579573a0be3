// Tests that the program loses no data when it opens and saves files, unless it says so.
#include "tests/program/ProgramTest.h"

namespace {

namespace fs = std::filesystem;

// Starts the program with the test module alone, for tests that get by with commands such as LINE
// and CIRCLE. Those that need ZelPolygonAdd or %wall pass "" instead. The space at the end lets a
// file name or a further option be appended.
const std::string kHostOnly = "--module TestModule.qpo ";
// The empty line at the end finishes LINE. Later checks recognise this line by its extents, (0, 0,
// 0) to (10, 5, 0).
const std::string kDrawLine = "LINE\n0,0\n10,5\n\n";

// The corners are x,0, x+10,0 and x+10,10, so x = 50 gives the extents (50, 0, 0) to (60, 10, 0).
std::string drawTriangle(int x) {
    const std::string left = std::to_string(x), right = std::to_string(x + 10);
    return "ZelPolygonAdd\n" + left + ",0\n" + right + ",0\n" + right + ",10\nClose\n";
}

TEST_F(Program, DxfHoldsWhatTheViewShows) {
    // One wall is saved from two views. From 1,1,1 it shows the 12 edges of a box, and the file
    // reaches up to the wall's height of 30. From above the file is flat, and the far corner is
    // (100, 2, 0), as half of the width of 4 lies on each side of the axis.
    const Result result = run("",
                              "%wall 0,0 100,0 4 30\n%view 1,1,1\n%show lines last\n%expect lines 12 \n"
                              "SAVEAS\nbody.dxf\n%view 0,0,1\nSAVEAS\nplan.dxf\n"
                              "%open body.dxf\n%show objects\n%expect , 30)\n"
                              "%open plan.dxf\n%show objects\n%expect (100, 2, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, SavingDxfKeepsDrawingModified) {
    // The asterisk and the question at CLOSE show that Drawing1 still counts as changed after the
    // export. In the second half, the Yes at QUIT does write plan.dxf, though the drawing stays
    // unsaved: opened again, the file holds both the triangle at 0 and the one at 50.
    const Result result = run("", drawTriangle(0) +
                                      "SAVEAS\nplan.dxf\n"
                                      "%expect Changed: ZelDbPolygon to plain geometry (1)\n"
                                      "%show documents\n%expect * Drawing1.dwg\n"
                                      "CLOSE\n%expect Save the changes\nNo\n"
                                      "%open plan.dxf\n" +
                                      drawTriangle(50) +
                                      "QUIT\nYes\n%expect still unsaved\n"
                                      "%close\n%open plan.dxf\n%show objects\n"
                                      "%expect (0, 0, 0) (10, 10, 0)\n%expect (50, 0, 0) (60, 10, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

// The drawing itself loses nothing, so it doesn't count as unsaved.
TEST_F(Program, SavingDxfSaysWhatOtherProgramsMiss) {
    // The two layer names mix Polish and Cyrillic letters, which no single Windows code page holds
    // together. Both warnings come from saves that succeed, so CLOSE must not ask about changes.
    const Result result =
        run(kHostOnly, kDrawLine +
                           "WBLOCK\nsite.dwg\n0,0\nALL\n\nXATTACH\nsite.dwg\n0,0\n"
                           "SAVEAS\nplan.dxf\n%expect plan.dxf names the files of external references\n"
                           "%open plan.dxf\nLAYER Make Łódź\n\nLAYER Make Дом\n\n"
                           "QSAVE\n%expect Other programs may refuse plan.dxf\n"
                           "CLOSE\n%reject Save the changes\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, ReplacesPartlyReadDxfOnlyIfAllowed) {
    // The HATCH has no data and is left out on reading, while the LINE from 0,0 to 5,0 is read.
    // That makes the drawing an incomplete copy of its file.
    const std::string original =
        "0\nSECTION\n2\nENTITIES\n0\nHATCH\n0\nLINE\n10\n0\n20\n0\n11\n5\n21\n0\n0\nENDSEC\n0\nEOF\n";
    file("foreign.dxf", original);
    // Leaving something out while reading is no change by the user, so QUIT has nothing to ask.
    EXPECT_EQ(run("foreign.dxf", "QUIT\n").output.find("Save the changes"), std::string::npos);
    const std::string edit =
        "%expect foreign.dxf was not read as it is. Left out: HATCH (1).\n"
        "%expect foreign.dxf is open read-only\n" +
        kDrawLine + "QSAVE\n%expect Cannot save foreign.dxf: It is open read-only\n";
    // SAVEAS under the same name asks first. After No, the file must be the same byte for byte.
    const Result refused = run("foreign.dxf", edit + "QSAVE\n%expect SAVEAS can\nSAVEAS\nforeign.dxf\nNo\n");
    EXPECT_EQ(refused.exitCode, 0) << refused.output;
    EXPECT_EQ(contents("foreign.dxf"), original);

    const Result replaced = run("foreign.dxf", edit + "SAVEAS\nforeign.dxf\nYes\n");
    EXPECT_EQ(replaced.exitCode, 0) << replaced.output;
    EXPECT_EQ(contents("foreign.dxf.bak"), original) << "foreign.bak is the backup of foreign.dwg.";
    // The file now comes from this program, so nothing is left out on reading, QSAVE works and the
    // drawing isn't read-only any more.
    const Result saved = run("foreign.dxf", "%reject not read as it is\n" + kDrawLine + "QSAVE\nQUIT\n");
    EXPECT_EQ(saved.exitCode, 0) << saved.output;
    EXPECT_EQ(saved.output.find("Save the changes"), std::string::npos) << saved.output;
}

TEST_F(Program, ShowsAttributesOfReferenceInDxf) {
    // Group 66 with the value 1 says that attributes follow the INSERT, up to SEQEND. The value is
    // written with DXF's escape \U+00FC, which has to be read as ü.
    file("room.dxf",
         "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nTag\n0\nENDBLK\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
         "0\nINSERT\n2\nTag\n10\n0\n20\n0\n66\n1\n0\nATTRIB\n10\n0\n20\n0\n2\nROOM\n1\nK\\U+"
         "00FCche\n0\nSEQEND\n0\nENDSEC\n0\nEOF\n");
    const Result result = run(kHostOnly + "room.dxf",
                              "%show object last\n%expect attribute ROOM = Küche\n"
                              "%show file room.dxf\n%expect class XoDbBlockReference\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, FileErrorsNameFileAndCause) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "QSAVE\nfixed.dwg\n").exitCode, 0);
    // The kernel applies these permission bits to ordinary users but not to root, so the cases
    // below count on running as an ordinary user.
    fs::permissions(folder() / "fixed.dwg", fs::perms::owner_read);
    fs::create_directory(folder() / "closed");
    // The folder can be listed and entered, but no file can be created in it.
    fs::permissions(folder() / "closed", fs::perms::owner_read | fs::perms::owner_exec);
    // Ends in the middle of the LINE, without ENDSEC and EOF.
    file("cut.dxf", "0\nSECTION\n2\nENTITIES\n0\nLINE\n11\n5\n");
    // setUp is shell text that goes before the program, as ulimit -f 1, which limits the size of
    // files so that writing big.dwg fails. A failure makes the exit code 1 unless an %expect after
    // it names it: nowhere/a.dwg alone gives 1, with its %expect 0, and a second failure for
    // nowhere/b.dwg gives 1 again.
    const struct {
        std::string setUp, typed;
        int exitCode;
        const char* line;
    } cases[] = {
        {"", "OPEN\nfixed.dwg\n", 0, "fixed.dwg cannot be written to, so it is open read-only."},
        {"", "OPEN\nfixed.dwg\nQSAVE\n", 1, "Cannot save fixed.dwg: The file is read-only"},
        {"", "SAVEAS\nfixed.dwg\nYes\n", 1, "Cannot save fixed.dwg: The file is read-only"},
        {"", "SAVEAS\nclosed/a.dxf\n", 1, "Cannot save closed/a.dxf: Access to the file or its folder is denied"},
        {"", "SAVEAS\nnowhere/a.dwg\n", 1, "Cannot save nowhere/a.dwg: Its folder does not exist"},
        {"ulimit -f 1; ", "QSAVE\nbig.dwg\n", 1, "Cannot save big.dwg: The disk is full"},
        {"", "OPEN\ncut.dxf\n", 1, "Cannot open cut.dxf: Not a drawing, or the file is damaged"},
        {"", kDrawLine + "WBLOCK\nnowhere/a.dwg\n\nALL\n\n", 1, "Cannot save nowhere/a.dwg: Its folder does not exist"},
        {"", "SAVEAS\nnowhere/a.dwg\n%expect Its folder does not exist\n", 0, "Cannot save nowhere/a.dwg"},
        {"", "SAVEAS\nnowhere/a.dwg\n%expect nowhere\nSAVEAS\nnowhere/b.dwg\n", 1, "failed: Cannot save nowhere/b.dwg"},
        {"", kDrawLine, 0, "Drawing1.dwg has unsaved changes."},
    };
    for (const auto& c : cases) {
        const Result result = run(kHostOnly, c.typed, c.setUp);
        EXPECT_EQ(result.exitCode, c.exitCode) << result.output;
        EXPECT_NE(result.output.find(c.line), std::string::npos) << c.line << "\n" << result.output;
    }
}

// WBLOCK still waits for its base point when another drawing is saved under the name that it was given.
TEST_F(Program, ANewNameIsTakenBeforeTheFileIsWritten) {
    // SAVEAS in the second drawing has to ask about part.dwg though nothing has been written there
    // yet, as WBLOCK in Drawing1 holds the name. No turns the save down, and %esc then cancels
    // WBLOCK, so neither command may leave a file behind, not even an empty one.
    const Result result = run(kHostOnly, kDrawLine + "WBLOCK\npart.dwg\n%new\n" + kDrawLine +
                                             "SAVEAS\npart.dwg\n%expect part.dwg exists already\nNo\n"
                                             "%activate Drawing1.dwg\n%esc\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_FALSE(fs::exists(folder() / "part.dwg")) << "Nothing was written.";
}

// Each of these commands names part.dwg and then waits, while another drawing is saved there and closed.
TEST_F(Program, NoSaveReplacesWhatHasBeenSavedInTheMeantime) {
    // The other drawing holds a circle and the waiting one a line, so the contents of part.dwg
    // tell whose save came last. The Yes is needed even where no file existed before, because the
    // waiting WBLOCK has taken the name.
    const std::string saveElsewhere = "%new\nCIRCLE\n0,0\n7\nSAVEAS\npart.dwg\nYes\n%close\n%activate Drawing1.dwg\n",
                      expectCircle = "%show objects\n%expect Circle\n";
    // begin stops right after the command has its file name, and end gives the answers it still
    // waits for. exists tells whether part.dwg is there before the command starts.
    const struct {
        std::string modules;
        bool exists;
        std::string begin, end;
    } cases[] = {
        {kHostOnly, false, "WBLOCK\npart.dwg\n", "\nALL\n\n"},
        {kHostOnly, true, "WBLOCK\npart.dwg\nYes\n", "\nALL\n\n"},
        {kHostOnly, true, "SAVEAS\npart.dwg\n", "Yes\n"},
        {"", true, "-ZelExportToMorvane\n\npart.dwg\n", "Yes\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.begin);
        // The runs of the case before have left part.dwg, which would bring a question that a case
        // with exists = false doesn't answer.
        fs::remove(folder() / "part.dwg");
        if (c.exists)
            run(kHostOnly, kDrawLine + "SAVEAS\npart.dwg\n");
        // Without agreement to the later question the waiting command must fail, and the circle
        // stays in the file.
        const Result refused = run(c.modules, kDrawLine + c.begin + saveElsewhere + c.end + "%expect Cannot save\n");
        EXPECT_EQ(refused.exitCode, 0) << refused.output;
        EXPECT_EQ(run(kHostOnly + "part.dwg", expectCircle).exitCode, 0);

        // The run before has left part.dwg in all cases, so those that began without it now need a
        // Yes of their own. %answer agrees in advance to replacing what was saved in the meantime.
        // The circle must then be in part.bak, so even an agreed replacement loses nothing.
        const Result agreed =
            run(c.modules, kDrawLine + c.begin + (c.exists ? "" : "Yes\n") + saveElsewhere +
                               "%answer \"task:in the meantime\" yes\n" + c.end + "%open part.bak\n" + expectCircle);
        EXPECT_EQ(agreed.exitCode, 0) << agreed.output;
    }
}

TEST_F(Program, AReadOnlyDrawingNeitherBlocksNorReplacesItsFileUnasked) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nplan\n").exitCode, 0);
    // The read-only drawing is emptied but stays open while the same file is opened again, changed
    // and saved. Its own SAVEAS to plan then meets a file newer than the one it read. If the empty
    // drawing were written, the circle would be gone at the end.
    const Result result = run(kHostOnly,
                              "%open plan.dwg readonly\nERASE\nALL\n\n%open plan.dwg\nCIRCLE\n0,0\n7\nQSAVE\n%close\n"
                              "%activate plan.dwg\nSAVEAS\nplan\nYes\n%expect Another program has changed it\n"
                              "%close\n%open plan.dwg\n%show objects\n%expect Circle\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, ABackupIsOpenedReadOnlyAndCanBeRestored) {
    // The second save moves the state with the line into plan.bak and leaves plan.dwg empty. A
    // line in plan.dwg can therefore come from the backup alone.
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nplan\nERASE\nALL\n\nQSAVE\n").exitCode, 0);
    const std::string backup = contents("plan.bak");
    // While plan.bak is open, QSAVE in plan.dwg must still be able to renew the backup. The open
    // copy keeps the line and its new circle, and SAVEAS then brings both into plan.dwg.
    const Result result = run(kHostOnly,
                              "OPEN\nplan.bak\n%expect plan.bak is a backup\nCIRCLE\n0,0\n7\n"
                              "QSAVE\n%expect Cannot save plan.bak: It is open read-only. SAVEAS can store it\n"
                              "%open plan.dwg\nCIRCLE\n0,0\n3\nQSAVE\n%reject could not be kept\n%close\n"
                              "%activate plan.bak\nSAVEAS\nplan\nYes\n%close\n%open plan.dwg\n"
                              "%show objects\n%expect (0, 0, 0) (10, 5, 0)\n%expect Circle\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, SavesWithoutABackupIfThereCanBeNone) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nplan\n").exitCode, 0);
    // A folder takes the name that the backup needs. The save must go on with a warning, and the
    // run after it proves that the circle has reached the file.
    fs::create_directory(folder() / "plan.bak");
    const Result result = run(kHostOnly + "plan.dwg", "CIRCLE\n0,0\n7\nQSAVE\n%expect could not be kept as\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_EQ(run(kHostOnly + "plan.dwg", "%show objects\n%expect Circle\n").exitCode, 0);
}

// Also those that are written as plain geometry.
TEST_F(Program, WhatIsHiddenInADxfCanBeShownAgain) {
    // The selected circle stays visible, and two walls and a line are hidden. The count is 3 again
    // after reopening, though the walls have become plain geometry. A second round hides and saves
    // what was read from the DXF. The last extents are those of the wall at y = 50, which is 4
    // wide and so goes from 48 to 52.
    const Result result = run("",
                              "%wall 0,0 100,0 4 30\n%wall 0,50 100,50 4 30\nLINE\n0,90\n100,90\n\nCIRCLE\n50,150\n9\n"
                              "%select last\nISOLATEOBJECTS\n%expect Objects hidden: 3.\n"
                              "SAVEAS\nplan.dxf\n%expect ZelDbWall to plain geometry (2).\n"
                              "%open plan.dxf\nUNISOLATEOBJECTS\n%expect Objects shown again: 3.\n"
                              "%select last\nISOLATEOBJECTS\nQSAVE\nCLOSE\n%reject Save the changes\n"
                              "%open plan.dxf\nUNISOLATEOBJECTS\n%expect Objects shown again: 3.\n"
                              "%show objects\n%expect (0, 48, 0) (100, 52, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

// The first file that is opened would otherwise take the place of the closed standard output.
TEST_F(Program, WritesNoMessagesIntoADrawing) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nplan\n").exitCode, 0);
    const std::string drawing = contents("plan.dwg");
    // The shell function gets the program and its arguments as "$@" and runs them with standard
    // output closed. The line is never saved, so the program has unsaved changes to report, and
    // the drawing must still be unchanged byte for byte.
    EXPECT_EQ(run(kHostOnly + "plan.dwg", kDrawLine, "silently() { \"$@\" >&-; }; silently ").exitCode, 0);
    EXPECT_EQ(contents("plan.dwg"), drawing);
}

TEST_F(Program, FailsIfItsOutputCannotBeWritten) {
    // On Linux each write to /dev/full fails as on a full disk. The message looked for can't
    // arrive through standard output, which is redirected there.
    const Result result = run(kHostOnly, kDrawLine, "onFullDisk() { \"$@\" >/dev/full; }; onFullDisk ");
    EXPECT_EQ(result.exitCode, 1);
    EXPECT_NE(result.output.find("Cannot write the output"), std::string::npos) << result.output;
}

TEST_F(Program, SaysWhichFilesAreDeletedWithTheTemporaryHome) {
    // Saves the same file twice, yet the message must name it once. With --home the drive C: is a
    // folder in the given home, which outlives the program.
    const std::string typed = kDrawLine + "SAVEAS\nC:\\plan\nQSAVE\n";
    const Result lost = run(kHostOnly, typed);
    EXPECT_NE(lost.output.find("is deleted now: C:\\plan.dwg. To choose the folder"), std::string::npos) << lost.output;
    const Result kept = run(kHostOnly + "--home home", typed);
    EXPECT_EQ(kept.output.find("deleted"), std::string::npos) << kept.output;
    EXPECT_TRUE(fs::exists(folder() / "home/drives/c/plan.dwg"));
}

TEST_F(Program, AnEmptyFileThatAKilledProgramLeftIsReplacedUnasked) {
    // Opening the stream creates the file, and nothing is written, so it has a size of 0.
    std::ofstream(folder() / "part.dwg").flush();
    const Result result = run(kHostOnly, kDrawLine + "SAVEAS\npart.dwg\n%reject exists already\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_GT(fs::file_size(folder() / "part.dwg"), 0u);
}

// A new drawing has a name before it has a file.
TEST_F(Program, ANewDrawingReplacesNoFileOfItsNameUnasked) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nDrawing1\n").exitCode, 0);
    // The unsaved drawing is itself called Drawing1, so the name alone must not pass for saving it
    // again. After No there is no backup, which shows that no replacement was begun.
    const Result result = run(kHostOnly, "SAVEAS\nDrawing1\n%expect Drawing1.dwg exists already\nNo\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_FALSE(fs::exists(folder() / "Drawing1.bak"));
}

// Wherever the program is started, and whatever else is open.
TEST_F(Program, ADrawingShowsAndChangesTheFilesOfItsOwnProject) {
    for (const char* made : {"now/plans", "now/refs", "away"})
        fs::create_directories(folder() / made);
    // The target is relative to the folder that holds the link, so link leads to now.
    fs::create_directory_symlink("now", folder() / "link");
    const std::string attach = "XATTACH\n../now/refs/room\n0,0\n";
    // plan is the path below now, and below its copy old. All of typed runs in one session that
    // starts in away, so the order matters: an entry without %new saves or writes out the drawing
    // that is current from the entry before, plans/inserted inserts new, and nested attaches
    // plans/saved.
    const struct {
        std::string plan, typed;
    } cases[] = {
        {"new", "%new\n" + attach + "SAVEAS\n../now/new\n"},
        {"plans/saved", "%new\nSAVEAS\n../now/plans/saved\n" + attach + "QSAVE\n"},
        {"moved", "SAVEAS\n../now/moved\n"},
        {"refs/beside", "SAVEAS\n../now/refs/beside\n"},
        {"plans/written", "WBLOCK\n../now/plans/written\n0,0\nALL\n\n"},
        {"plans/inserted", "%new\nINSERT\n../now/new\n0,0\n\n\nSAVEAS\n../now/plans/inserted\n"},
        {"nested", "%new\nXATTACH\n../now/plans/saved\n0,0\nSAVEAS\n../now/nested\n"},
        {"linked", "SAVEAS\n../link/linked\n"},
        {"plans/support", "SETVAR\nVOLOPREFIX\n../now/refs\n%new\n" + attach + "SAVEAS\n../now/plans/support\n"},
        {"up", "SAVEAS\n../now/up\n"},
        {"plans/below", "SETVAR\nVOLOPREFIX\n..\n%new\nXATTACH\nnow/refs/room\n0,0\nSAVEAS\n../now/plans/below\n"},
    };
    std::string draw = kDrawLine + "SAVEAS\n../now/refs/room\n";
    for (const auto& c : cases)
        draw += c.typed;
    ASSERT_EQ(run(kHostOnly, draw, "cd away; ").exitCode, 0);
    // From here on there are two projects with the same relative paths. Only the room in old gets
    // a second line, up to y = 70, so the extents tell which room a plan has found: (10, 5, 0) in
    // now, (10, 70, 0) in old.
    fs::copy(folder() / "now", folder() / "old", fs::copy_options::recursive);
    ASSERT_EQ(run(kHostOnly + "old/refs/room.dwg", "LINE\n0,0\n0,70\n\nQSAVE\n").exitCode, 0);

    const std::string now = folder() / "now/", old = folder() / "old/", room = contents("now/refs/room.dwg");
    // All plans of both projects are open in one session, so a room loaded for one project could
    // be mistaken for that of the other. The start folders include one in each project and one
    // outside both.
    for (const char* start : {"now", "now/refs", "old", "away"}) {
        std::string look;
        for (const auto& c : cases)
            look += "%open " + now + c.plan + ".dwg\n%show objects\n%expect (10, 5, 0)\n%open " + old + c.plan +
                    ".dwg\n%show objects\n%expect (10, 70, 0)\n";
        // Edits the room through a plan of old and saves it, which must not touch the room of now.
        // The copied line reaches just y = 6, so the extents expected in the next rounds stay (10,
        // 70, 0).
        const Result result = run(kHostOnly,
                                  look + "%activate " + old +
                                      "new.dwg\nREFEDIT\n5,2.5\n\nCOPY\n5,2.5\n\n0,0\n0,1\n"
                                      "REFCLOSE\nSave\n",
                                  std::string("cd ") + start + "; ");
        EXPECT_EQ(result.exitCode, 0) << start << result.output;
        EXPECT_EQ(contents("now/refs/room.dwg"), room) << start;
    }

    // The room of now is still within reach three ways: by the start folder, by VOLOPREFIX and
    // through the open new.dwg. A plan of old must report its own room as not found instead of
    // showing that one.
    fs::remove(old + "refs/room.dwg");
    for (const auto& c : cases) {
        const Result result = run(kHostOnly,
                                  "SETVAR\nVOLOPREFIX\n" + now + "plans\n%open new.dwg\n%open " + old + c.plan +
                                      ".dwg\n%expect The external reference room was not found\n",
                                  "cd now; ");
        EXPECT_EQ(result.exitCode, 0) << c.plan << result.output;
    }
}

// Each storey has a file of this name.
TEST_F(Program, AMissingReferenceIsReportedThoughADrawingAboveItHasItsName) {
    for (const char* storey : {"0", "1", "2"})
        fs::create_directories(folder() / storey);
    const std::string attach = "%new\nXATTACH\n0/plan\n0,0\nSAVEAS\n";
    // 1/plan attaches 0/plan directly. 2/plan attaches 2/chairs, which attaches 0/plan, so there
    // the drawing of the same name is two levels above the reference.
    const Result made = run(kHostOnly, kDrawLine + "SAVEAS\n0/plan\n" + attach + "1/plan\n" + attach +
                                           "2/chairs\n%new\nXATTACH\n2/chairs\n0,0\nSAVEAS\n2/plan\n");
    ASSERT_EQ(made.exitCode, 0) << made.output;
    // With the file gone, the reference must be reported by its path and not be taken for the
    // drawing called plan that leads to it.
    fs::remove(folder() / "0/plan.dwg");
    for (const char* drawing : {"1/plan.dwg", "2/plan.dwg"}) {
        const Result opened = run(kHostOnly + drawing);
        EXPECT_NE(opened.output.find("plan was not found: ../0/plan.dwg"), std::string::npos) << opened.output;
    }
}

TEST_F(Program, SavesThroughASymbolicLink) {
    fs::create_directory(folder() / "store");
    // The link's target doesn't exist yet, so the first QSAVE creates it through the link and the
    // second one replaces it.
    fs::create_symlink("store/real.dwg", folder() / "link.dwg");
    ASSERT_EQ(run(kHostOnly, "QSAVE\nlink.dwg\n" + kDrawLine + "QSAVE\n").exitCode, 0);
    // A save that put a new file in the place of the link's name would have removed the link and
    // left store/real.dwg without the line.
    EXPECT_TRUE(fs::is_symlink(folder() / "link.dwg"));
    const Result result = run(kHostOnly + "store/real.dwg", "%show objects\n%expect (0, 0, 0) (10, 5, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

}  // namespace

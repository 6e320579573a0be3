// Tests that the program loses no data when it opens and saves files, unless it says so.
#include "tests/program/ProgramTest.h"

namespace {

namespace fs = std::filesystem;

const std::string kHostOnly = "--module TestModule.qpo ";
const std::string kDrawLine = "LINE\n0,0\n10,5\n\n";

std::string drawTriangle(int x) {
    const std::string left = std::to_string(x), right = std::to_string(x + 10);
    return "ZelPolygonAdd\n" + left + ",0\n" + right + ",0\n" + right + ",10\nClose\n";
}

TEST_F(Program, DxfHoldsWhatTheViewShows) {
    const Result result = run("",
                              "%wall 0,0 100,0 4 30\n%view 1,1,1\n%show lines last\n%expect lines 12 \n"
                              "SAVEAS\nbody.dxf\n%view 0,0,1\nSAVEAS\nplan.dxf\n"
                              "%open body.dxf\n%show objects\n%expect , 30)\n"
                              "%open plan.dxf\n%show objects\n%expect (100, 2, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, SavingDxfKeepsDrawingModified) {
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

TEST_F(Program, ReplacesPartlyReadDxfOnlyIfAllowed) {
    const std::string original =
        "0\nSECTION\n2\nENTITIES\n0\nHATCH\n0\nLINE\n10\n0\n20\n0\n11\n5\n21\n0\n0\nENDSEC\n0\nEOF\n";
    file("foreign.dxf", original);
    EXPECT_EQ(run("foreign.dxf", "QUIT\n").output.find("Save the changes"), std::string::npos);
    const std::string edit =
        "%expect foreign.dxf was not read as it is. Left out: HATCH (1).\n"
        "%expect foreign.dxf is open read-only\n" +
        kDrawLine + "QSAVE\n%expect Cannot save foreign.dxf: It is open read-only\n";
    const Result refused = run("foreign.dxf", edit + "QSAVE\n%expect SAVEAS can\nSAVEAS\nforeign.dxf\nNo\n");
    EXPECT_EQ(refused.exitCode, 0) << refused.output;
    EXPECT_EQ(contents("foreign.dxf"), original);

    const Result replaced = run("foreign.dxf", edit + "SAVEAS\nforeign.dxf\nYes\n");
    EXPECT_EQ(replaced.exitCode, 0) << replaced.output;
    EXPECT_EQ(contents("foreign.dxf.bak"), original) << "foreign.bak is the backup of foreign.dwg.";
    const Result saved = run("foreign.dxf", "%reject not read as it is\n" + kDrawLine + "QSAVE\nQUIT\n");
    EXPECT_EQ(saved.exitCode, 0) << saved.output;
    EXPECT_EQ(saved.output.find("Save the changes"), std::string::npos) << saved.output;
}

TEST_F(Program, ShowsAttributesOfReferenceInDxf) {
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
    fs::permissions(folder() / "fixed.dwg", fs::perms::owner_read);
    fs::create_directory(folder() / "closed");
    fs::permissions(folder() / "closed", fs::perms::owner_read | fs::perms::owner_exec);
    file("cut.dxf", "0\nSECTION\n2\nENTITIES\n0\nLINE\n11\n5\n");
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
    const Result result = run(kHostOnly, kDrawLine + "WBLOCK\npart.dwg\n%new\n" + kDrawLine +
                                             "SAVEAS\npart.dwg\n%expect part.dwg exists already\nNo\n"
                                             "%activate Drawing1.dwg\n%esc\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_FALSE(fs::exists(folder() / "part.dwg")) << "Nothing was written.";
}

TEST_F(Program, AnEmptyFileThatAKilledProgramLeftIsReplacedUnasked) {
    std::ofstream(folder() / "part.dwg").flush();
    const Result result = run(kHostOnly, kDrawLine + "SAVEAS\npart.dwg\n%reject exists already\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_GT(fs::file_size(folder() / "part.dwg"), 0u);
}

// A new drawing has a name before it has a file.
TEST_F(Program, ANewDrawingReplacesNoFileOfItsNameUnasked) {
    ASSERT_EQ(run(kHostOnly, kDrawLine + "SAVEAS\nDrawing1\n").exitCode, 0);
    const Result result = run(kHostOnly, "SAVEAS\nDrawing1\n%expect Drawing1.dwg exists already\nNo\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
    EXPECT_FALSE(fs::exists(folder() / "Drawing1.bak"));
}

TEST_F(Program, SavesThroughASymbolicLink) {
    fs::create_directory(folder() / "store");
    fs::create_symlink("store/real.dwg", folder() / "link.dwg");
    ASSERT_EQ(run(kHostOnly, "QSAVE\nlink.dwg\n" + kDrawLine + "QSAVE\n").exitCode, 0);
    EXPECT_TRUE(fs::is_symlink(folder() / "link.dwg"));
    const Result result = run(kHostOnly + "store/real.dwg", "%show objects\n%expect (0, 0, 0) (10, 5, 0)\n");
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

}  // namespace

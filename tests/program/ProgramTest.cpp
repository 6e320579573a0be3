// Runs the host program and tests its output and exit status.
#include "tests/program/ProgramTest.h"

namespace {

// Each case starts the program anew and checks its exit status and one piece of its output. The
// table is built completely before the first run, so the files that its entries create all exist
// from the start, and the runs share one folder.
TEST_F(Program, ReportsErrorsAndExitCodes) {
    const std::string module = "--module TestModule.qpo ";
    const struct {
        const char* name;
        // These are strings because cases join pieces and because typed input may hold a zero
        // character. The case "a zero character" passes the length 9: seven characters up to the
        // blank, the 4 and the zero. Without the length the text would end after the 4.
        std::string arguments, typed;
        // In this table 2 goes with a module that can't be loaded at the start, and 1 with the
        // other failures, including an expectation that isn't met.
        int exitCode;
        // This may be part of a line or span several, since it is only searched for. Reported
        // positions count from 1 and include blank lines: bad.scr begins with an empty line, so
        // its %expect is reported at bad.scr:2.
        const char* line;
    } cases[] = {
        {"all is well", module, "(princ \"so far\")\n%expect so far\n", 0, "so far"},
        {"no such module", "--module NoSuch.qpo", "", 2, "Cannot load NoSuch.qpo: there is no such file"},
        {"no such script", module + "nowhere.scr", "", 1, "Cannot read the script nowhere.scr"},
        {"no such drawing", module + "--drawing nowhere.dwg", "", 1, "Cannot open nowhere.dwg: File not found"},
        {"an expectation", module + file("bad.scr", "\n%expect never said\n"), "", 1,
         "bad.scr:2: expected: never said"},
        {"no place for a home folder", "--home /proc/none", "", 1, "/proc/none: can't be made"},
        {"a folder", module + "/tmp", "", 1, "Cannot read the script /tmp"},
        {"an expectation of what an earlier line printed", module,
         "(princ \"so far\")\n%expect so far\n%show var TILEMODE\n%expect so far\n", 1, "input:4: expected: so far"},
        {"an expectation that is never reached", module + file("quit.scr", "QUIT\n%expect more\n"), "", 1,
         "quit.scr:2: the session ended before: %expect more"},
        {"what a dialog would show", module, "%right 5,5\n%expect context menu:\n", 0, "context menu:"},
        {"no such directive", module, "%jump\n", 1, "input:1: no directive %jump"},
        {"a directive without its values", "", "%wall\n", 1, "input:1: a value is missing; %help lists"},
        {"a point that is not finite", module, "%click nan,5\n", 1, "input:1: not a point: nan,5"},
        {"no last object", module, "%show object last\n", 1, "input:1: no object last"},
        {"selecting what is no entity", module, "%select 1\n", 1, "Input does not fit: select 1"},
        {"a question that is never answered", module, "LINE 0,0\n", 1,
         "input:1: failed: The input ended before this was answered: Specify next point or [Close/Undo]:"},
        {"a question whether to replace a file", module,
         "%answer file ok path=" + file("old.dwg", "old") + "\nSAVEAS\n", 1, "old.dwg exists already. Replace it?"},
        {"an Enter that keeps a file", module, "%answer file ok path=" + file("kept.dwg", "kept") + "\nSAVEAS\n\n", 1,
         "Enter was taken for No: "},
        {"a question whether to save", module, "LINE 0,0 5,5\n\nQUIT\n", 1, "answered: Save the changes to"},
        {"a question in another drawing", module, "LINE 0,0\n%new\nLINE 0,0 5,5\n\n", 1, "answered: Specify next"},
        {"a command that only asks for more", module, "LINE 0,0 5,5\n%new\nLINE 0,0 5,5\n", 0, "Specify next"},
        {"a mistyped point that makes the next command an answer", module, "LINE 0,0 5,5 1o,5\nRECTANG 1,1 9,9\n", 1,
         "answered: Specify next"},
        {"a command before which an Enter is missing", module, "LINE 0,0 5,5\n\nERASE 0,0\nAUDIT\n\n", 1,
         "input:4: failed: This command was taken for an answer: AUDIT"},
        {"a command before which an Enter is too many", module, "ZOOM Extents\n\nAUDIT\n\n", 1,
         "input:3: failed: This command was taken for an answer: AUDIT"},
        {"an option that is only offered later", module, "LINE Undo 0,0 5,5\n\n", 0, "Undo\nThis is not a point"},
        {"a directive inside a prompt", module, "LINE 0,0\n%show var TILEMODE\n5,5\n\n", 0,
         "TILEMODE = 1\nSpecify next point or [Close/Undo]: 5,5\n"},
        {"a sheet inside a prompt", module, "LINE 0,0\n%viewport\n5,5\n\n", 1, "a command waits"},
        {"closing a drawing in which a command waits", module, "LINE 0,0\n%close\n", 1,
         "input:2: a command is waiting for input"},
        {"a control character in a text", module, "(princ \"red\x1b[31m\")\n", 0, "red^[[31m"},
        {"a zero character", module, std::string("(princ 4\0", 9) + "2)\n", 0, "42"},
        {"a check after very much output", module, "(princ \"" + std::string(2'100'000, 'x') + "\")\n%reject Unknown\n",
         1, "too much was printed"},
        {"the help", module, "%help\n", 0, "%show lines H"},
        {"all commands", module, "%show commands\n", 0, "\nQSAVE\n"},
        {"a directive of an unloaded module", "", "%unload ZelCompanion.qpo\n%box 0,0,0 1,1,1\n", 1,
         "input:2: no directive %box"},
        {"a picture in another format", "", "%picture plan.png 40 30\n", 1, "must end with .bmp"},
        {"a command that needs the companion", "--no-companion", "-ZelPolygonModify\n", 1,
         "input:1: failed: Unknown command"},
        {"an unknown command that is expected", module, "NoSuch\n%expect Unknown command \"NoSuch\"\n", 0, "NoSuch"},
        {"a byte order mark", module, "\xEF\xBB\xBF(princ \"so far\")\n%expect so far\n", 0, "so far"},
        {"a field that the dialog lacks", "", "%answer ZelPolygonStyleEditor ok nmae=A\nZelPolygon Style\n", 1,
         "ZelPolygonStyleEditor has no field nmae"},
        {"no such option", "--fast", "", 1, "Unknown option --fast"},
    };
    for (const auto& c : cases) {
        // run() writes the typed text to the same file again for each case, so nothing typed for
        // an earlier case is left, and an empty text means that the input ends at once.
        const Result result = run(c.arguments, c.typed);
        EXPECT_EQ(result.exitCode, c.exitCode) << c.name << "\n" << result.output;
        EXPECT_NE(result.output.find(c.line), std::string::npos) << c.name << "\n" << result.output;
    }
}

TEST_F(Program, ReadsAScriptFromAPipe) {
    file("plan.scr", "%expect never said\n");
    // Opening a named pipe for writing waits until someone opens it for reading. The & puts that
    // wait in the background; without it the shell would never get to start the program, which is
    // the reader.
    const Result result = run("--module TestModule.qpo feed", "", "mkfifo feed; cat plan.scr >feed & ");
    EXPECT_EQ(result.exitCode, 1);
    EXPECT_NE(result.output.find("feed:1: expected: never said"), std::string::npos) << result.output;
}

TEST_F(Program, DrawsUndoesSavesAndReopens) {
    // file() is called for the full path, and the empty file it makes is removed again. What %open
    // reads later is therefore what QSAVE wrote.
    const std::string drawing = file("saved.dwg", "");
    std::filesystem::remove(drawing);
    // The blank line after each pair of points ends LINE. The second line is expected before U and
    // rejected after reopening, so the test can't pass merely because it was never drawn.
    const std::string script =
        "LINE\n0,0\n10,5\n\n"
        "LINE\n1,1\n2,2\n\n"
        "%show objects\n%expect (1, 1, 0) (2, 2, 0)\n"
        "U\n"
        "%answer file 1 path=" +
        drawing +
        "\n"
        "QSAVE\n"
        "%close\n%unload TestModule.qpo\n"
        "%open " +
        drawing +
        "\n"
        "%show objects\n%expect (0, 0, 0) (10, 5, 0)\n%reject (2, 2, 0)\n";
    const Result result = run("--module TestModule.qpo " + file("plan.scr", script));
    // A failed %expect gives status 1, as in the table above, so this check also covers those in
    // the script.
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

TEST_F(Program, LoadsNoModuleFromTheCurrentFolderByItsBareName) {
    const auto own = std::filesystem::path(program()).parent_path() / "TestModule.qpo";
    // The copy gets a name of its own, so that the module beside the program can't be mistaken for
    // it.
    std::filesystem::copy_file(own, folder() / "Planted.qpo");
    const Result result = run("--module Planted.qpo");
    EXPECT_EQ(result.exitCode, 2);
    EXPECT_NE(result.output.find("Cannot load Planted.qpo: there is no such file"), std::string::npos) << result.output;
    // The same copy loads when the path names the folder, which shows that the refusal above came
    // from the lookup and not from a damaged file.
    EXPECT_EQ(run("--module ./Planted.qpo").exitCode, 0);
}

TEST_F(Program, ShowLayersListsViewportFreezes) {
    // The doubled backslash puts a backslash and an n into the script, whereas the single one ends
    // the directive's line. Doors is the current layer, so its row ends in "current"; the rejected
    // text lacks that word and would match a frozen layer that isn't current.
    const std::string script =
        "LINE 0,0 10,5\n\nLAYER Make Doors\n\n%viewport\n%freeze last\n%show layers\n"
        "%expect lineweight default frozen in viewport 2 current\\n\n"
        "%reject frozen in viewport 2\\n\n";
    const Result result = run("--module TestModule.qpo " + file("freeze.scr", script));
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

}  // namespace

// The host program from outside: what it prints and how it ends.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <filesystem>

namespace {

struct Result {
    int exitCode;
    std::string output;
};

class Program : public testing::Test {
protected:
    Program() { std::filesystem::create_directories(m_folder); }
    ~Program() override { std::filesystem::remove_all(m_folder); }

    std::string file(const char* name, const std::string& text) {
        std::ofstream(m_folder / name) << text;
        return m_folder / name;
    }
    // Without any module but those named.
    Result run(const std::string& arguments, const std::string& typed = "") {
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "morvane";
        const std::string command = program.string() + " " + arguments + " <" + file("typed", typed) + " 2>&1";
        Result result;
        FILE* const pipe = popen(command.c_str(), "r");
        char buffer[4096];
        for (size_t count; (count = fread(buffer, 1, sizeof buffer, pipe)) > 0;)
            result.output.append(buffer, count);
        result.exitCode = WEXITSTATUS(pclose(pipe));
        return result;
    }

private:
    std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("program-" + std::to_string(getpid()));
};

TEST_F(Program, SaysWhatWentWrong) {
    const std::string module = "--module TestModule.qpo ";
    const struct {
        const char* name;
        std::string arguments, typed;
        int exitCode;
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
        {"an expectation that is never reached", module + file("quit.scr", "QUIT\n%expect more\n"), "", 1,
         "quit.scr:2: the session ended before: %expect more"},
        {"what a dialog would show", module, "%right 5,5\n%expect context menu:\n", 0, "context menu:"},
        {"no such directive", module, "%jump\n", 1, "input:1: no directive %jump"},
        {"no such option", "--fast", "", 1, "Unknown option --fast"},
    };
    for (const auto& c : cases) {
        const Result result = run(c.arguments, c.typed);
        EXPECT_EQ(result.exitCode, c.exitCode) << c.name << "\n" << result.output;
        EXPECT_NE(result.output.find(c.line), std::string::npos) << c.name << "\n" << result.output;
    }
}

TEST_F(Program, DrawsUndoesSavesAndReopens) {
    const std::string drawing = file("saved.dwg", "");
    std::filesystem::remove(drawing);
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
    EXPECT_EQ(result.exitCode, 0) << result.output;
}

}  // namespace

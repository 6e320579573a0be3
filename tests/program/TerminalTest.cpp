// Runs the program in a pseudo-terminal and types into it.
#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include "tests/program/ProgramTest.h"

namespace {

// An arrow key begins with the same byte as Esc, so a test that sends both checks that the program
// tells them apart.
constexpr const char *kCtrlC = "\x03", *kCtrlD = "\x04", *kEsc = "\x1B", *kArrowUp = "\x1B[A", *kBackspace = "\x7F";
constexpr int kPatienceMilliseconds = 600'000;  // Only a program that hangs takes so long, however busy the machine is.

// start() connects the program to a new pseudo-terminal, replies() types and consumes the output
// up to the awaited text, and waitForExit() reads the rest and collects the status. Text that no
// reply has consumed stays in m_unread for the next one.
class AtTerminal : public Program {
protected:
    ~AtTerminal() override {
        // m_child is 0 before start() and after waitForExit(). The check matters, because kill()
        // with 0 would signal the test's own process group.
        if (m_child > 0) {
            // This runs before the base class removes the folder, so the program is gone by then.
            kill(m_child, SIGKILL);
            waitpid(m_child, nullptr, 0);
        }
        close(m_terminal);
    }

    void start() {
        m_terminal = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
        // ASSERT leaves only start(), which is why the tests call it within
        // ASSERT_NO_FATAL_FAILURE.
        ASSERT_TRUE(m_terminal >= 0 && grantpt(m_terminal) == 0 && unlockpt(m_terminal) == 0);
        const std::string device = ptsname(m_terminal), path = program();
        m_child = fork();
        if (m_child == 0) {
            // The new session has no terminal yet, so the one opened next becomes its controlling
            // terminal, and Ctrl-C can reach the program as an interrupt. The open must therefore
            // come after this.
            setsid();
            signal(SIGINT, SIG_DFL);  // A test that runs in the background ignores it.
            const int own = open(device.c_str(), O_RDWR);
            for (const int descriptor : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
                dup2(own, descriptor);
            if (chdir(folder().c_str()) == 0)
                execl(path.c_str(), path.c_str(), nullptr);
            // This is reached only when the folder can't be entered or the program can't be
            // started. _exit() leaves without running the exit handlers copied from the test
            // process.
            _exit(EXIT_FAILURE);
        }
        // Both texts are consumed here, so that a later wait for the prompt can't be met by the
        // first one.
        ASSERT_TRUE(replies("", "\nType a command"));
        ASSERT_TRUE(replies("", "Command: "));
    }

    // Types the keys and waits for the reply. What was printed before the reply is kept in `m_beforeReply`.
    testing::AssertionResult replies(const std::string& keys, const std::string& reply) {
        if (write(m_terminal, keys.data(), keys.size()) < 0)
            return testing::AssertionFailure() << "The program has ended.";
        // Output that has come already is searched before more is read. With "abc Command: x"
        // unread, a wait for "Command: " keeps "abc " in m_beforeReply and leaves "x".
        while (m_unread.find(reply) == std::string::npos)
            if (!readMore())
                return testing::AssertionFailure() << "No \"" << reply << "\" in:\n" << m_unread;
        m_beforeReply = m_unread.substr(0, m_unread.find(reply));
        m_unread.erase(0, m_beforeReply.size() + reply.size());
        return testing::AssertionSuccess();
    }

    int waitForExit() {
        // Reading on until the terminal closes keeps the program from blocking on output that
        // nobody takes.
        while (readMore()) {
        }
        int status = 0;
        // Clearing m_child keeps the destructor from signalling a process number that may by then
        // belong to another process.
        waitpid(std::exchange(m_child, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    pid_t m_child = 0;
    std::string m_beforeReply;

private:
    bool readMore() {
        pollfd input = {m_terminal, POLLIN, 0};
        char buffer[4096];
        const ssize_t count = poll(&input, 1, kPatienceMilliseconds) > 0 ? read(m_terminal, buffer, sizeof buffer) : 0;
        // A failed read gives -1, which as an unsigned size would be enormous, so it is raised to
        // 0.
        m_unread.append(buffer, static_cast<size_t>(std::max<ssize_t>(count, 0)));
        return count > 0;
    }

    int m_terminal = -1;
    std::string m_unread;
};

TEST_F(AtTerminal, CancelAndMistakesKeepDrawing) {
    ASSERT_NO_FATAL_FAILURE(start());
    for (const char* cancel : {kCtrlC, kEsc, kCtrlD}) {
        ASSERT_TRUE(replies("CIRCLE\n", "center point: "));
        ASSERT_TRUE(replies(cancel, "Command: "));
    }
    // Backspace turns LINX into LIN, the arrow key must leave that alone, and E completes LINE.
    // From 0,0 the relative point @10,5 gives (10, 5, 0).
    ASSERT_TRUE(replies(std::string("LINX") + kBackspace + kArrowUp + "E 0,0 @10,5\n\n%show objects\n", "(10, 5, 0)"));
    ASSERT_TRUE(replies("%jump\n", "no directive %jump"));
    ASSERT_TRUE(replies("%grip last 70,70\n", "Input does not fit"));
    ASSERT_TRUE(replies("JUMP\n", "%show commands lists the commands"));
    ASSERT_TRUE(replies("BREAK 500,500\n", "There is nothing at this point."));
    ASSERT_TRUE(replies("ZelNodeAnchorAttach 500,500\n", "There is no object at that point."));
    EXPECT_EQ(m_beforeReply.find("nothing at this point"), std::string::npos) << "A miss is reported once.";
    ASSERT_TRUE(replies(kEsc, "Command: "));
    ASSERT_TRUE(replies(kCtrlD, "Drawing1.dwg has unsaved changes. QSAVE saves them"));
    ASSERT_TRUE(replies("QSAVE\nplan\nCLOSE\nOPEN\n", "Open Drawing, name of the file: "));
    ASSERT_TRUE(replies("plan\n", "plan"));
    EXPECT_EQ(m_beforeReply, "") << "Nothing is printed beneath the question.";
    ASSERT_TRUE(replies("%show documents\n", "* plan.dwg"));
    EXPECT_TRUE(std::filesystem::exists(folder() / "plan.dwl"));
    // The empty reply is found at once, so this only types the key.
    ASSERT_TRUE(replies(kCtrlD, ""));
    EXPECT_EQ(waitForExit(), 0);
    EXPECT_FALSE(std::filesystem::exists(folder() / "plan.dwl"));
}

TEST_F(AtTerminal, DialogsAskOnTheCommandLine) {
    ASSERT_NO_FATAL_FAILURE(start());
    ASSERT_TRUE(replies("ZelPolygon Style\n", "Entries: Standard"));
    ASSERT_TRUE(replies("Glass\nClear glazing\n\n\n", "Command: "));
    ASSERT_TRUE(replies("ZelPolygonAdd 0,0 9,0 9,9 Close\n-ZelPolygonModify Last\n\n", "NAME=VALUE"));
    ASSERT_TRUE(replies("StyleName=Glass\n\n%show object last\n", "style Glass"));
    // A wrong answer is asked again, and the others are kept.
    ASSERT_TRUE(replies("-ZelPolygonModify Last\n\nColor=red\nStyleName=Wood\n\n", "StyleName"));
    ASSERT_TRUE(replies("", "NAME=VALUE, or Enter to finish: "));
    ASSERT_TRUE(replies("StyleName=Standard\n\n%show object last\n", "colour red"));
    ASSERT_TRUE(replies("U\nZelExtrudeLinework\nhigh\nyes\n", "height <"));
    ASSERT_TRUE(replies("", "not a number.\r\nheight <"));
    ASSERT_TRUE(replies("5\n", "Select the closed curves"));
    ASSERT_TRUE(replies(kEsc, "Command: "));
    ASSERT_TRUE(replies("ZelPolygonProps Last\n\nred\n", "an equals sign and its new value"));
    ASSERT_TRUE(replies("Color=red\n", "Color=red"));
    // The U further up took back the red of the earlier change, so ByLayer here shows that Esc
    // dropped the new value.
    ASSERT_TRUE(replies(std::string(kEsc) + "%show object last\n", "colour ByLayer"));

    // In a plan view this command asks whether to go on, and its default is Yes.
    ASSERT_TRUE(replies("ZelConvertTo3dSolids\n", "Choose <Yes>: "));
    ASSERT_TRUE(replies("perhaps\n", "Choose <Yes>: "));
    ASSERT_TRUE(replies("n\n", "Command: "));
    ASSERT_TRUE(replies("ZelConvertTo3dSolids\n1\n", "Select objects"));

    // A dialog that only shows texts, a pop-up menu and a file dialog.
    ASSERT_TRUE(replies(std::string(kEsc) + "ZelPropertyDataBrowse\n", "\nNo object has property data."));
    ASSERT_TRUE(replies(std::string(kEsc) + "ZelDisplayManagerConfigsSelection\n", "1  Standard (checked)"));
    ASSERT_TRUE(replies("stand\n", "Command: "));
    ASSERT_TRUE(replies("QSAVE\nplan\nZelVCompare\n", "Select the Drawing to Compare With"));
    ASSERT_TRUE(replies("", "path (Enter cancels): "));
    EXPECT_EQ(m_beforeReply.find("ZelVisualCompareFileOpen"), std::string::npos) << "Only the title is shown.";
    ASSERT_TRUE(replies("plan.dwg\n", "The drawings show no difference."));
}

// The Enter that is typed ahead would repeat OPEN.
TEST_F(AtTerminal, CtrlCDuringLongCommandCancelsNextPromptAndDiscardsInput) {
    std::string lines = "0\nSECTION\n2\nENTITIES\n";
    for (int i = 0; i < 20000; ++i)
        lines += "0\nLINE\n10\n0\n20\n0\n21\n0\n11\n" + std::to_string(i + 1) + "\n";
    file("long.dxf", lines + "0\nENDSEC\n0\nEOF\n");
    ASSERT_NO_FATAL_FAILURE(start());
    ASSERT_TRUE(replies("OPEN\n", "name of the file: "));
    // The echo of the name shows that OPEN has its answer, so Ctrl-C is not sent while the
    // question is still open.
    ASSERT_TRUE(replies("long.dxf\n\n", "long.dxf\r\n"));
    ASSERT_TRUE(replies(kCtrlC, "Command: "));
    ASSERT_TRUE(replies("%show documents\n", "* long.dxf"));
    EXPECT_EQ(m_beforeReply.find("name of the file"), std::string::npos);
}

// 30 levels of 10 references show 1e30 lines. The program stops at a million, but Esc ends it earlier.
TEST_F(AtTerminal, EscEndsWorkOnBlocksThatMultiply) {
    // B0 holds one line and each later block ten references to the one before: B1 shows 10 lines,
    // B2 shows 100.
    std::string blocks = "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nB0\n0\nLINE\n10\n0\n20\n0\n11\n1\n21\n1\n0\nENDBLK\n";
    for (int level = 1; level <= 30; ++level) {
        blocks += "0\nBLOCK\n2\nB" + std::to_string(level) + "\n";
        for (int i = 0; i < 10; ++i)
            blocks += "0\nINSERT\n2\nB" + std::to_string(level - 1) + "\n10\n" + std::to_string(i) + "\n20\n0\n";
        blocks += "0\nENDBLK\n";
    }
    file("many.dxf",
         blocks + "0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nB30\n10\n0\n20\n0\n0\nENDSEC\n0\nEOF\n");
    ASSERT_NO_FATAL_FAILURE(start());
    ASSERT_TRUE(replies("%open many.dxf\n", "Command: "));
    for (const char* work : {"ERASE\nLast\n", "ZelEntityCount\n\n", "%picture many.bmp 200 200\n"}) {
        ASSERT_TRUE(replies(work, "\r\n"));
        ASSERT_TRUE(replies(std::string("LINE\n") + kArrowUp + kEsc, "The work on block B30 was cancelled")) << work;
        ASSERT_TRUE(replies("", "Command: ")) << work;
    }
    // The reference is still listed, so the cancelled ERASE removed nothing.
    ASSERT_TRUE(replies("%show objects\n", "XoDbBlockReference"));
    EXPECT_EQ(m_beforeReply.find("Specify first point"), std::string::npos) << "Esc discards what was typed before.";
}

TEST_F(AtTerminal, TerminationRemovesTheLockFile) {
    ASSERT_NO_FATAL_FAILURE(start());
    ASSERT_TRUE(replies("QSAVE\nplan\nLINE 0,0 1,1\n%show objects\n", "XoDbLine"));
    ASSERT_TRUE(std::filesystem::exists(folder() / "plan.dwl"));
    kill(m_child, SIGTERM);
    // EXPECT lets the test go on to waitForExit() and the lock file even if this text is missing.
    EXPECT_TRUE(replies("", "plan.dwg has unsaved changes"));
    // Ending by SIGTERM gives 1, whereas Ctrl-D at the prompt gives 0 in the first test.
    EXPECT_EQ(waitForExit(), 1);
    EXPECT_FALSE(std::filesystem::exists(folder() / "plan.dwl"));
}

}  // namespace

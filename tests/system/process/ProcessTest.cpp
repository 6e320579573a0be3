/*
 * Moves a clock by hand to test timers, and checks how files are opened with programs, how the
 * search path is read and how help requests are printed. The timer procedures append the tick
 * count they receive to g_ticks; the fixture empties it and sets the clock to 10000, so expected
 * ticks count from there.
 */
#include "system/files/File.h"
#include "system/files/TextFile.h"
#include "system/process/Clock.h"
#include "system/process/Environment.h"
#include "system/process/Output.h"
#include "system/process/Shell.h"
#include "system/windows/Window.h"
#include "tests/support/TestHome.h"

using Brennix::Morvane::PAL::Timer;

namespace {

std::vector<uint32_t> g_ticks;

void note(CWnd*, uint32_t message, uintptr_t, uint32_t time) {
    EXPECT_EQ(message, Timer::kMessage);
    g_ticks.push_back(time);
}

void noteAndRestart(CWnd* view, uint32_t message, uintptr_t id, uint32_t time) {
    note(view, message, id, time);
    // An interval of 0 must not fire again at the same tick, or advance would never return.
    Timer::set(view, id, 0, noteAndRestart);
}

void noteOnce(CWnd* view, uint32_t message, uintptr_t id, uint32_t time) {
    note(view, message, id, time);
    Timer::kill(view, id);
}

class Timers : public testing::Test {
protected:
    Timers() {
        XoClock::set(10000);
        g_ticks.clear();
    }
    ~Timers() override {
        // Accepts timers of every window and those without one, so that none fires in the next
        // test.
        XoClock::removeTimers([](const void*) { return true; });
    }
};

}  // namespace

TEST_F(Timers, FireAtTheirTimesInOrder) {
    Timer::set(nullptr, 1, 40, note);
    Timer::set(nullptr, 2, 50, noteOnce);
    XoClock::advance(39);
    EXPECT_EQ(g_ticks, std::vector<uint32_t>{});
    XoClock::advance(61);
    // Timer 1 repeats every 40 ms and is next due at 10120. Timer 2 ends itself in its first call,
    // so 10100 brings no second tick from it.
    EXPECT_EQ(g_ticks, (std::vector<uint32_t>{10040, 10050, 10080}));
    EXPECT_EQ(GetTickCount(), 10100u);
    Timer::set(nullptr, 1, 40, note);  // restarts the timer
    // The restart at 10100 moves the next tick from 10120 to 10140, and the clock stops at 10139.
    XoClock::advance(39);
    EXPECT_EQ(g_ticks.size(), 3u);
    EXPECT_TRUE(Timer::kill(nullptr, 1));
    EXPECT_FALSE(Timer::kill(nullptr, 1));
}

TEST_F(Timers, DoNotLoopForeverIfRestartedByTheirProcedure) {
    Timer::set(nullptr, 1, 10, noteAndRestart);
    XoClock::advance(30);
    EXPECT_EQ(g_ticks.size(), 21u);  // first after 10 ms, then every ms
}

TEST_F(Timers, EndWithTheirWindow) {
    {
        CWnd view;
        Timer::set(&view, 1, 10, note);
        XoClock::advance(10);
    }
    XoClock::advance(10);
    EXPECT_EQ(g_ticks.size(), 1u);
    EXPECT_EQ(XoClock::removeTimers([](const void*) { return true; }), 0);
}

TEST_F(Timers, WorkWhenTheTickCountWrapsAround) {
    Timer::set(nullptr, 1, 100, note);
    XoClock::set(0xFFFFFFF0u);
    XoClock::advance(100);
    // The timer keeps its 100 ms when the clock is set: 16 bring the count from 0xFFFFFFF0 to 0,
    // and the other 84 follow.
    EXPECT_EQ(g_ticks, std::vector<uint32_t>{84});
}

using Shell = TestHome;

TEST_F(Shell, PassesPathAsOneArgument) {
    const std::wstring path = L"C:\\a; touch b\" 'c.txt";
    EXPECT_EQ(XoShell::open(path), XoShell::NoProgram);
    xoSettings().opener = "rm";  // so that the test can see whether it ran
    EXPECT_EQ(XoShell::open(path), XoShell::NotFound);
    XoCStdioFile(path, XoFileMode::Create).writeText(L"x");
    // The prepared answer replaces one call and starts nothing, so the file is still there; the
    // next call really runs the opener.
    XoShell::answerNext(5);
    EXPECT_EQ(XoShell::open(path), 5);
    EXPECT_TRUE(XoFile::exists(path));
    EXPECT_EQ(XoShell::open(path), XoShell::Done);
    // The program runs alongside the test, so this waits for the file to vanish, for about 5
    // seconds at most.
    for (int i = 0; i < 500 && XoFile::exists(path); ++i)
        usleep(10000);
    EXPECT_FALSE(XoFile::exists(path));
    EXPECT_EQ(XoShell::log().back(), L"open \"" + path + L"\" 1");
    EXPECT_EQ(XoShell::start(L"\"/no such/program\" -x", path), XoShell::NotFound);
}

TEST(Process, SeparatesSearchPathBySemicolons) {
    setenv("PATH", "/usr/bin:/bin", 1);
    EXPECT_EQ(xoEnvironment("PATH"), L"/usr/bin;/bin");
    EXPECT_EQ(xoEnvironment("NO_SUCH_VARIABLE"), std::nullopt);
}

TEST(Process, PrintsHelpRequests) {
    std::wstring output;
    const XoOutputSink earlier = xoSetOutputSink([&](std::wstring_view text) { output += text; });
    XoShell::help(L"", L"100%s", 15);
    // Must come before output goes out of scope, since the sink holds a reference to it.
    xoSetOutputSink(earlier);
    EXPECT_EQ(output, L"\nhelp \"\" \"100%s\" 15\n");
}

// Isolating one of many lines and showing the others again must take about ten times as long for ten times the lines.
// Arguments: numbers of lines.
#include <chrono>

#include "base/data/Append.h"
#include "bench/Measuring.h"
#include "host/ap/HostSession.h"
#include "host/db/Database.h"
#include "host/db/entities/Lines.h"
#include "tools/isolation/IsolationState.h"

namespace {

void measure(XoHostSession& session, int count, const char* step, const wchar_t* typed) {
    const auto start = std::chrono::steady_clock::now();
    // The input is handed over first and worked through by `run`, so the time holds the whole
    // command. Whether the drawing is isolated is asked after the clock has stopped.
    session.type(typed);
    session.run();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%8d lines, %-20s %9.1f ms, %s\n", count, step, time.count(),
                hasIsolatedObjects(xodbWorkingDatabase()) ? "isolated" : "all shown");
}

}  // namespace

int main(int argc, char** argv) {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    XoDbObjectId kept;
    // `kept` is captured by reference, since the command is defined before any line exists and
    // needs the id at the time it runs. The loop below overwrites it with each new line, so it
    // then names the last one, the same line that `Last` selects for the host's command.
    session.defineCommand(L"Store", 0,
                          [&] { hideObjectsInCurrentLayout(xodbWorkingDatabase(), ZelObjectIdSet{kept}, false); });
    session.defineCommand(L"Restore", 0, [] { restoreIsolatedObjects(xodbWorkingDatabase()); });
    for (const int count : countsFrom(argc, argv, {10000, 100000})) {
        session.newDocument();
        for (int i = 0; i < count; ++i)
            Zel::appendToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(0, i, 0), XoGePoint3d(1, i, 0)), &kept);
        // The empty line ends the selection. Each isolating step is followed by the one that
        // reverses it, so the stored variant also starts with every line shown.
        measure(session, count, "host, isolate:", L"ISOLATEOBJECTS Last\n\n");
        measure(session, count, "host, show again:", L"UNISOLATEOBJECTS\n");
        measure(session, count, "stored, isolate:", L"Store\n");
        measure(session, count, "stored, restore:", L"Restore\n");
    }
}

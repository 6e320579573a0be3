// Comparing two drawings must take about ten times as long for ten times the lines, in a plan in metres too. A drawing
// of walls with their numbers is compared with its file, before and after a change; equal drawings take much less
// memory. Arguments: numbers of lines. There are a tenth as many walls.
#include <sys/resource.h>

#include <chrono>
#include <random>

#include "base/data/Append.h"
#include "base/entity/Prisms.h"
#include "bench/Measuring.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualCompare.h"
#include "graphics/compare/VisualFile.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostSession.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

// The database owns the entity once it is appended. It is closed here, so callers must use the id
// and no longer the pointer.
XoDbObjectId append(XoDbEntity* entity) {
    XoDbObjectId id;
    XoDbOpened<XoDbBlockTableRecord>(currentSpaceId(), XoDb::OpenMode::ForWrite)->append(entity, id);
    entity->close();
    return id;
}

// Touching pieces of a quarter of a metre, in rows as far apart; one polyline holds a tenth as many again.
XoDbObjectIdArray makePlan(int count) {
    constexpr double kPiece = 0.25;
    const int perRow = static_cast<int>(std::sqrt(count));
    XoDbObjectIdArray ids;
    for (int i = 0; i < count; ++i) {
        const XoGePoint3d start(i % perRow * kPiece, i / perRow * kPiece, 0);
        // Every third line slants up to the row above; the others lie along the row and end where
        // the next one starts, which gives the merging of collinear lines something to do.
        ids.append(append(new XoDbLine(start, start + XoGeVector3d(kPiece, i % 3 == 0 ? kPiece : 0, 0))));
    }
    auto* polyline = new XoDbPolyline;
    // Runs to the left at y = -1, below the rows, so it doesn't coincide with any of the lines.
    for (int i = 0; i < count / 10; ++i)
        polyline->insertVertex(i, {-kPiece * i, -1});
    ids.append(append(polyline));
    return ids;
}

// Records the same entities twice, the second time in another order, so the expected outcome is
// "equal" in every mode. The time covers both recordings as well as the comparison.
void measure(const XoDbObjectIdArray& ids, const char* mode, bool usesTrees, bool usesTolerance) {
    XoDbObjectIdArray shuffled = ids;
    // The fixed seed gives the same order for each mode and each run, which keeps the times
    // comparable.
    std::shuffle(shuffled.begin(), shuffled.end(), std::mt19937(1));
    // These settings outlast the call, so both are set each time and before anything is recorded.
    ZelVisualCompare::setTreeMode(usesTrees);
    ZelVisualCompare::setUseCompareTolerance(usesTolerance);

    const auto start = std::chrono::steady_clock::now();
    ZelVisualFile baseline, validate, result;
    baseline.setMergeColinear(true);
    validate.setMergeColinear(true);
    baseline.recordCurrentView(ids);
    validate.recordCurrentView(shuffled);
    bool differ = false;
    // The difference count is asked for only if compareWith has returned false; either one is
    // enough to report a difference.
    if (usesTrees)
        differ = validate.tree()->compareWith(baseline.tree()) || validate.tree()->differenceCount() > 0;
    else
        baseline.compare(validate, result, differ);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%8d entities, %-20s %9.1f ms, %s\n", ids.length(), mode, time.count(), differ ? "DIFFERENT" : "equal");
}

// Each has a number, whose strokes are lines of their own.
void addWalls(int count) {
    constexpr double kSpacing = 10;
    // For 1000 walls this is 32: wall 33 is in column 1 of row 1, runs from (10, 10) to (15, 10)
    // and has its number at (10, 11). The gap of 5 to the next wall keeps neighbours apart.
    const int perRow = static_cast<int>(std::sqrt(count)) + 1;
    for (int i = 0; i < count; ++i) {
        const XoGePoint3d start(i % perRow * kSpacing, i / perRow * kSpacing, 0);
        auto wall = std::make_unique<ZelDbWall>();
        wall->setAxis(start, start + XoGeVector3d(kSpacing / 2, 0, 0));
        Zel::appendToCurrentSpace(std::move(wall));
        Zel::appendToCurrentSpace(
            std::make_unique<XoDbText>(start + XoGeVector3d(0, 1, 0), std::to_wstring(i).c_str(), XoDbObjectId(), 1));
    }
}

// Compares the current document with walls.dwg inside a command, and learns the outcome from the
// words that the command leaves in the session's output.
void measureWithFile(XoHostSession& session, const char* change) {
    session.defineCommand(L"STEP", 0, [] {
        ZelVisualCompare::compareInMemory(ZelRmCString(xoapCurrentDocument()->fileName()), L"C:\\walls.dwg");
    });
    session.output();
    // The input is typed before the clock starts; the command is carried out within run, which is
    // what gets timed.
    session.type(L"STEP\n\n");
    const double time = milliseconds([&] { session.run(); });
    const bool differ = session.output().find(L"differ.") != std::wstring::npos;
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // On Linux, ru_maxrss is the peak of the whole process in kilobytes. It never falls, so a
    // later line can show a higher figure than its own work needed, but not a lower one than the
    // line before.
    std::printf("                   walls, %-13s %9.1f ms, %s, at most %ld MB so far\n", change, time,
                differ ? "different" : "equal", usage.ru_maxrss / 1024);
}

void measureWalls(XoHostSession& session, int count) {
    session.newDocument();
    addWalls(count);
    // Two files with the same content: walls.dwg remains the fixed side of the comparison while
    // the open drawing is changed further down.
    xoapDocManager()->saveDocumentAs(xoapCurrentDocument(), L"C:\\walls.dwg");
    xoapDocManager()->saveDocumentAs(xoapCurrentDocument(), L"C:\\changed.dwg");
    ZelVisualCompare::setTreeMode(true);
    ZelVisualCompare::setUseCompareTolerance(false);
    measureWithFile(session, "unchanged:");
    // At y = -5 the line is clear of the walls, which start at y = 0, so nothing can cover it. It
    // is added only to the open drawing, not to walls.dwg.
    append(new XoDbLine({0, -5, 0}, {5, -5, 0}));
    measureWithFile(session, "one line more:");
    session.closeDocument(xoapCurrentDocument());
}

}  // namespace

int main(int argc, char** argv) {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    for (const int count : countsFrom(argc, argv, {10000, 100000})) {
        // The walls come first and their document is closed again, so the plan gets a document of
        // its own. The three modes then share the same plan, and their times differ only by the
        // way of comparing.
        measureWalls(session, count / 10);
        session.newDocument();
        const XoDbObjectIdArray ids = makePlan(count);
        measure(ids, "tree:", true, false);
        measure(ids, "tree with tolerance:", true, true);
        measure(ids, "map:", false, false);
    }
}

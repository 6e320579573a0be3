// Comparing two drawings must take about ten times as long for ten times the lines, in a plan in metres too.
// Arguments: numbers of lines.
#include <chrono>
#include <random>

#include "bench/Measuring.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualFile.h"
#include "host/ap/HostSession.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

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
        ids.append(append(new XoDbLine(start, start + XoGeVector3d(kPiece, i % 3 == 0 ? kPiece : 0, 0))));
    }
    auto* polyline = new XoDbPolyline;
    for (int i = 0; i < count / 10; ++i)
        polyline->insertVertex(i, {-kPiece * i, -1});
    ids.append(append(polyline));
    return ids;
}

void measure(const XoDbObjectIdArray& ids, const char* mode, bool usesTrees, bool usesTolerance) {
    XoDbObjectIdArray shuffled = ids;
    std::shuffle(shuffled.begin(), shuffled.end(), std::mt19937(1));
    ZelVisualCompare::setTreeMode(usesTrees);
    ZelVisualCompare::setUseCompareTolerance(usesTolerance);

    const auto start = std::chrono::steady_clock::now();
    ZelVisualFile baseline, validate, result;
    baseline.setMergeColinear(true);
    validate.setMergeColinear(true);
    baseline.recordCurrentView(ids);
    validate.recordCurrentView(shuffled);
    bool differ = false;
    if (usesTrees)
        differ = validate.tree()->compareWith(baseline.tree()) || validate.tree()->differenceCount() > 0;
    else
        baseline.compare(validate, result, differ);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%8d entities, %-20s %9.1f ms, %s\n", ids.length(), mode, time.count(), differ ? "DIFFERENT" : "equal");
}

}  // namespace

int main(int argc, char** argv) {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    for (const int count : countsFrom(argc, argv, {10000, 100000})) {
        session.newDocument();
        const XoDbObjectIdArray ids = makePlan(count);
        measure(ids, "tree:", true, false);
        measure(ids, "tree with tolerance:", true, true);
        measure(ids, "map:", false, false);
    }
}

// The drafting tools must be near-linear in the size of the selection. Arguments: numbers of lines; the other cases
// use a fifth and a tenth of that.
#include <chrono>

#include "base/app/Decorators.h"
#include "base/data/Append.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "bench/Measuring.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "tools/arranging/Spacing.h"
#include "tools/linework/LineworkEngine.h"
#include "tools/linework/LineworkPieces.h"

static XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
    XoDbObjectId id;
    Zel::appendToCurrentSpace(std::move(entity), &id);
    return id;
}

// The lines are spread over a square of side 1000.
static XoDbObjectIdArray addLines(int count) {
    XoDbObjectIdArray lines;
    const int perRow = static_cast<int>(std::sqrt(count));
    const double pitch = 1000.0 / perRow;
    for (int i = 0; i < count; ++i) {
        const XoGePoint3d start(i % perRow * pitch, i / perRow * pitch, 0);
        lines.append(add(std::make_unique<XoDbLine>(start, start + XoGeVector3d(0.8, 0.5, 0) * pitch)));
    }
    return lines;
}

// The request is built before the clock starts, so only the operation itself is timed.
static double subtract(const XoDbObjectIdArray& targets, const ZelGeRing& boundary) {
    ZelUiDraftingToolCmdParams request(targets, {}, ZelLineworkOperation::Subtract, nullptr, nullptr, false);
    request.boundaryProfile = std::make_unique<ZelGeProfile>(boundary);
    request.boundaryPlane = std::make_unique<XoGeMatrix3d>();
    return milliseconds([&] { lineworkOperation(&request); });
}

static double subtractFromLines(int count) {
    constexpr int kEdges = 1000;
    std::vector<XoGePoint2d> star;
    // The radius alternates between 300 and 305 around the middle of the square: corner 0 is at
    // (800, 500), corner 250 at (500, 800). The boundary keeps its 1000 edges for every count, so
    // growth in time comes from the lines alone.
    for (int i = 0; i < kEdges; ++i)
        star.push_back(XoGePoint2d(500, 500) +
                       XoGeVector2d(300 + i % 2 * 5, 0).rotateBy(2 * std::numbers::pi * i / kEdges));
    return subtract(addLines(count), ZelGeRing(star));
}

// Every segment of the zigzag crosses the boundary.
static double subtractFromWidePolyline(int count) {
    auto zigzag = std::make_unique<XoDbPolyline>();
    // Vertices alternate between y = 0 and y = 10, so the lower edge of the boundary, at y = 5,
    // cuts each segment in the middle. Widths start at 0.1, 1.1 and 2.1 in turn and end at 0.1, so
    // tapered pieces have to be cut as well.
    for (int i = 0; i < count; ++i)
        zigzag->insertVertex(i, {i * 1.0, i % 2 * 10.0}, 0, 0.1 + i % 3, 0.1);
    return subtract({add(std::move(zigzag))}, ZelGeRing({{-1, 5}, {count + 1.0, 5}, {count + 1.0, 20}, {-1, 20}}));
}

static double findPolygonsOnPieces(int count) {
    const XoDbObjectIdArray lines = addLines(count);
    ZelDbPolygonStyleDictionary(xodbWorkingDatabase()).open();
    for (const XoDbObjectId line : lines) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(xodbWorkingDatabase());
        // The lines rise by 0.5 for 0.8 along x, which is flatter than the triangle's diagonal.
        // With the triangle placed at a line's start, the line therefore begins inside it, and
        // each line has a polygon to be found.
        polygon->setOutline({{0, 0}, {1, 0}, {1, 1}});
        polygon->setLocation(XoDbOpened<XoDbLine>(line)->startPoint());
        // Done for the first polygon only; this relies on the others having the same style.
        if (line == lines.front())
            XoDbOpened<ZelDbPolygonStyle>(polygon->styleId(), XoDb::OpenMode::ForWrite)->setHidesLineworkBelow(true);
        add(std::move(polygon));
    }
    XoDbObjectIdArray polygons;
    // The list starts empty and is filled by the search. Making the lines and polygons isn't
    // timed.
    return milliseconds([&] { findOverlappingPolygons(lines, polygons); });
}

static double spaceEvenly(int count) {
    const XoDbObjectIdArray lines = addLines(count);
    ZelStreamAxisExtent extent(xodbWorkingDatabase(), {});
    return milliseconds([&] { ZelSpacing::spaceEvenly(lines, extent, 0, 1e6); });
}

// The drawing must be the working database, and the base library must know of it, before the work
// adds objects. Afterwards the registry is told while the drawing still exists, and the working
// database is reset before the drawing is destroyed at the end of the scope.
static void measure(const char* name, int count, double (*work)(int)) {
    XoDbDatabase drawing;
    xodbSetWorkingDatabase(&drawing);
    zelBaseDatabaseConstructed(&drawing);
    // The work runs while the arguments are evaluated, so it is finished before the drawing is
    // taken down.
    std::printf("%8d %-32s %9.1f ms\n", count, name, work(count));
    ZelDatabaseDataRegistry::databaseToBeDestroyed(&drawing);
    xodbSetWorkingDatabase(nullptr);
}

int main(int argc, char** argv) {
    // Classes, decorators and the session are set up once, before the first drawing is made, and
    // serve all measurements.
    xorxRegisterHostClasses();
    ZelDecoratorManager::registerPending();
    ZelBaseSession::begin();
    // For 10000 this means 10000 lines, 2000 vertices, 1000 pieces and again 10000 lines; the
    // printed count is the reduced one.
    for (const int count : countsFrom(argc, argv, {10000, 100000})) {
        measure("lines, boundary of 1000 edges", count, &subtractFromLines);
        measure("vertices of a wide polyline", count / 5, &subtractFromWidePolyline);
        measure("pieces under as many polygons", count / 10, &findPolygonsOnPieces);
        measure("lines spaced evenly", count, &spaceEvenly);
    }
    ZelBaseSession::end();
}

// A pick after one of many entities has changed must cost what that one costs. Arguments: numbers of entities.
#include <chrono>

#include "bench/Measuring.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/PickEngine.h"

static void measure(int count) {
    XoDbDatabase drawing;
    xodbSetWorkingDatabase(&drawing);
    const int perRow = static_cast<int>(std::sqrt(count));
    XoDbObjectIdArray ids;
    {
        // The block keeps the space open for writing just as long as lines are added. It is closed
        // again before the pick engine reads the same space.
        const XoDbOpened<XoDbBlockTableRecord> space(drawing.modelSpaceId(), XoDb::OpenMode::ForWrite);
        for (int i = 0; i < count; ++i) {
            const XoGePoint3d start(i % perRow * 10.0, i / perRow * 10.0, 0);
            // The first line runs from (0, 0) to (7, 3), so the picks at (3.5, 1.5) meet its
            // middle.
            auto* line = new XoDbLine(start, start + XoGeVector3d(7, 3, 0));
            ids.emplace_back();
            space->append(line, ids.back());
            line->close();
        }
    }
    const XoGsPickEngine engine(drawing.modelSpaceId());
    size_t hits = 0;
    const double first = milliseconds([&] { hits = engine.at({3.5, 1.5, 0}, 1).size(); });
    // Two entities from different parts of the drawing: of 10000, number 5000 gets changed and
    // number 3333 is left alone.
    const XoDbObjectId changed = ids[count / 2], still = ids[count / 3];
    // The counts are read after the first pick, which had everything to draw. The differences
    // printed at the end therefore hold only later redraws: one for each round would make 100 for
    // the changed line, and the other should stay at 0.
    const int changedBefore = XoGsDrawnScene::redrawCount(changed), stillBefore = XoGsDrawnScene::redrawCount(still);
    constexpr int kRounds = 100;
    const double later = milliseconds([&] {
        for (int i = 0; i < kRounds; ++i) {
            // The start point differs in each round, so every round makes a real change. The line
            // is closed at the end of the statement, before the pick.
            XoDbOpened<XoDbLine>(changed, XoDb::OpenMode::ForWrite)->setStartPoint({-1.0 * i, -5, 0});
            hits += engine.at({3.5, 1.5, 0}, 1).size();
        }
    });
    const double afterLayer = milliseconds([&] {
        // No entity uses this layer, so the pick after it shows what a mere addition to the table
        // costs.
        auto* const layer = new XoDbLayerTableRecord;
        XoDbObjectId id;
        layer->setName(L"New");
        XoDbOpened<XoDbSymbolTable>(drawing.tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite)->add(layer, id);
        layer->close();
        hits += engine.at({3.5, 1.5, 0}, 1).size();
    });
    // The window reaches far beyond the grid, which ends near 3200 for 100000 lines, so it takes
    // in the whole drawing.
    const double window = milliseconds([&] { hits += engine.window({-1e6, -1e6, 0}, {1e6, 1e6, 0}, false).size(); });
    std::printf(
        "%8d entities: first pick %8.1f ms, change and pick %7.4f ms, new layer and pick %7.4f ms, window over all "
        "%6.1f ms;"
        " redraws of the changed one %d, of another %d, hits %zu\n",
        count, first, later / kRounds, afterLayer, window, XoGsDrawnScene::redrawCount(changed) - changedBefore,
        XoGsDrawnScene::redrawCount(still) - stillBefore, hits);
    xodbSetWorkingDatabase(nullptr);
}

int main(int argc, char** argv) {
    xorxRegisterHostClasses();
    for (const int count : countsFrom(argc, argv, {10000, 100000}))
        measure(count);
}

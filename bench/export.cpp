// The explode pass must cost in step with the drawing: many polygons, many references to one block, and many names
// that shorten alike. Arguments: numbers of objects.
#include <chrono>

#include "base/app/Decorators.h"
#include "base/data/Append.h"
#include "base/data/BlockAppend.h"
#include "base/profiles/Polygon.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "bench/Measuring.h"
#include "export/ObjectExploderImp.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"

static std::unique_ptr<ZelDbPolygon> polygonAt(double x) {
    auto polygon = std::make_unique<ZelDbPolygon>();
    // A square of 10 by 10. `addPolygons` sets the squares 20 apart, so number 3 covers x from 60
    // to 70 and a gap of 10 follows it.
    polygon->setOutline({{0, 0}, {10, 0}, {10, 10}, {0, 10}});
    polygon->setLocation({x, 0, 0});
    return polygon;
}

// The database goes unnamed because the append finds the current space by itself, through the
// working drawing that `measure` has set. The parameter stays so that the three fillers fit one
// function pointer.
static void addPolygons(XoDbDatabase&, int count) {
    for (int i = 0; i < count; ++i)
        Zel::appendToCurrentSpace(polygonAt(20.0 * i));
}

static void addReferences(XoDbDatabase& drawing, int count) {
    XoDbBlockTableRecord* record = nullptr;
    XoDbObjectId block;
    Zel::createBlock(L"DOOR", &drawing, record, block);
    // `createBlock` hands the record back open, so it is closed before the next line reaches the
    // same block by its id.
    record->close();
    Zel::appendOneToBlock(block, polygonAt(0));
    for (int i = 0; i < count; ++i)
        Zel::appendToCurrentSpace(std::make_unique<XoDbBlockReference>(XoGePoint3d(20.0 * i, 0, 0), block));
}

static void addLayers(XoDbDatabase& drawing, int count) {
    const XoDbOpened<XoDbSymbolTable> table(drawing.tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
    for (int i = 0; i < count / 2; ++i) {
        auto* const layer = new XoDbLayerTableRecord;
        // The names share their first 28 characters and differ only in the number at the end, so
        // cutting them short leaves the same beginning each time.
        layer->setName((L"Exterior Walls Ground Floor " + std::to_wstring(i)).c_str());
        XoDbObjectId id;
        table->add(layer, id);
        layer->close();
    }
}

// Returns the milliseconds of the pass for the oldest version, or -1 if it failed.
static double measure(void (*fill)(XoDbDatabase&, int), int count) {
    XoDbDatabase drawing({.withoutDocument = true});
    // The fillers append to the current space, so the drawing has to be the working one before
    // `fill` runs. Filling stays outside the measured time, while setting up the exporter's
    // options counts.
    xodbSetWorkingDatabase(&drawing);
    zelBaseDatabaseConstructed(&drawing);
    fill(drawing, count);
    const auto start = std::chrono::steady_clock::now();
    ZelObjectExploderImp exporter;
    exporter.setUpOptions(&drawing, XoDb::kOldestVersion);
    const bool isDone = exporter.explodeDatabase(&drawing) == Volo::ErrorStatus::Ok;
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    // The registry hears of the end while the drawing still exists. The drawing itself goes when
    // the function returns, after it has stopped being the working one.
    ZelDatabaseDataRegistry::databaseToBeDestroyed(&drawing);
    xodbSetWorkingDatabase(nullptr);
    return isDone ? time.count() : -1;
}

static void measureAll(int count) {
    const double polygons = measure(&addPolygons, count), references = measure(&addReferences, count);
    std::printf("%8d polygons %9.1f ms, as many references %9.1f ms, half as many names %9.1f ms\n", count, polygons,
                references, measure(&addLayers, count));
}

int main(int argc, char** argv) {
    xorxRegisterHostClasses();
    ZelDecoratorManager::registerPending();
    ZelBaseSession::begin();
    for (const int count : countsFrom(argc, argv, {2000, 20000}))
        measureAll(count);
    ZelBaseSession::end();
}

// Work on all layers of a drawing must grow in step with their number. Arguments: numbers of layers; the drawing gets
// ten lines for each.
#include <chrono>

#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/layerkeys/LayerKeys.h"
#include "bench/Measuring.h"
#include "host/ap/HostSession.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gs/PickEngine.h"
#include "layers/snapshots/DwgSnapshots.h"
#include "layers/snapshots/SnapShot.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/ShadowLayerTable.h"
#include "system/text/Format.h"

static void measure(const char* name, const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("  %-24s %9.1f ms\n", name, time.count());
}

static std::wstring layerName(int number) {
    // At least four hexadecimal digits: layer 255 is A-00FF and layer 10000 is A-2710. Beyond
    // 65535 the names grow to five digits and stay distinct.
    return xoFormat(L"A-%04X", number);
}

// Sets the flag on the entries of the shadow table and hands the changes to the drawing in one go
// at the end. The current layer keeps its state.
static void setAllFrozen(ZelLayerShadowLayerTable& table, bool isFrozen) {
    for (ZelLayerShadowLayerTable::Iterator entries(&table); CLayerInfo* const entry = entries.next();)
        if (!entry->isCurrentLayer())
            entry->setState(ZelLayerFlag::Frozen, isFrozen);
    table.applyToDrawing();
}

static void measureLayers(XoDbDatabase& drawing, int count) {
    std::printf("%d layers\n", count);
    XoDbLine keyed({0, 0, 0}, {1, 0, 0});
    keyed.setDatabaseDefaults(&drawing);
    // Every call applies the same key to the same line, before the numbered layers are added, so
    // only the number of calls grows: 2000 for 1000 layers.
    measure("two keys a layer", [&] {
        for (int i = 0; i < 2 * count; ++i)
            Zel::applyLayerKey(keyed, L"WALL", &drawing);
    });

    const XoZelUkLayerStandardsList standards(&drawing);
    ZelLayerShadowLayerTable table(drawing, &standards);
    measure("add", [&] {
        for (int i = 0; i < count; ++i)
            table.addLayer(layerName(i));
        table.applyToDrawing();
    });
    for (int i = 0; i < 10 * count; ++i) {
        auto line = std::make_unique<XoDbLine>(XoGePoint3d(0, i, 0), XoGePoint3d(1, i, 0));
        line->setLayerId(xodbLayerId(drawing, layerName(i % count).c_str()));
        Zel::appendToCurrentSpace(std::move(line));
    }
    measure("capture", [&] { table.rebuild(); });
    measure("apply untouched", [&] { table.applyToDrawing(); });

    // The snapshot is saved before anything is frozen, so restoring it after the freeze has layers
    // to thaw.
    SnapShot snapshot(&drawing);
    snapshot.setName(L"All");
    snapshot.save(false);
    measure("snapshot", [] { saveLayerSnapshot(L"All"); });
    measure("freeze all", [&] { setAllFrozen(table, true); });
    measure("restore, thawing all", [] { restoreLayerSnapshot(L"All"); });
    setAllFrozen(table, true);
    measure("thaw all", [&] { setAllFrozen(table, false); });

    // Layer 0 steps aside so that each new name is free in the table when its turn comes. With
    // four layers, 0 becomes Aside, 1 becomes 0, 2 becomes 1, 3 becomes 2, and Aside becomes 3.
    // The drawing still holds the old names until the apply, which then finds almost every new
    // name taken by another layer.
    table.rename(layerName(0), L"Aside");
    for (int i = 1; i < count; ++i)
        table.rename(layerName(i), layerName(i - 1));
    table.rename(L"Aside", layerName(count - 1));
    measure("rename in a ring", [&] { table.applyToDrawing(); });
}

// What a user waits for at the first click after a change of a layer: only what uses it is drawn again.
static void measureClicks(XoDbDatabase& drawing, int count) {
    std::printf("%d boxes, a hundred on each layer\n", count);
    // The added 1 makes room for a last row that is not full and keeps the divisor above zero.
    // 1600 boxes stand in rows of 41, so box 41 starts the second row at (0, 10).
    const int perRow = static_cast<int>(std::sqrt(count)) + 1;
    for (int i = 0; i < count; ++i) {
        auto box = std::make_unique<ZelDbMassElem>();
        box->initFromDatabase(&drawing);
        box->setSize(8, 8, 8);
        box->setLocation(XoGePoint3d(i % perRow * 10, i / perRow * 10, 0));
        Zel::appendToCurrentSpace(std::move(box), nullptr, &drawing);
    }
    ZelLayerShadowLayerTable table(drawing, nullptr);
    // The `<=` adds one layer more than the boxes need. With 1600 boxes there are layers 0 to 16,
    // but the last box, 1599, goes to layer 15. Layer 16 stays empty and serves below as the layer
    // that nothing uses.
    for (int i = 0; i <= count / 100; ++i)
        table.addLayer(layerName(i));
    table.applyToDrawing();
    const XoDbObjectIdArray boxes = XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds();
    for (int i = 0; i < count; ++i)
        XoDbOpened<XoDbEntity>(boxes[i], XoDb::OpenMode::ForWrite)
            ->setLayerId(xodbLayerId(drawing, layerName(i / 100).c_str()));

    const XoGsPickEngine engine(drawing.modelSpaceId());
    const auto click = [&] { engine.at({0, 0, 0}, 1); };
    const auto turnOff = [&](int layer) {
        XoDbOpened<XoDbLayerTableRecord>(xodbLayerId(drawing, layerName(layer).c_str()), XoDb::OpenMode::ForWrite)
            ->setOff(true);
    };
    measure("first click", click);
    click();  // The first one has added display settings to the new drawing.
    turnOff(count / 100);
    measure("an empty layer is off", click);
    // Layer 0 holds boxes 0 to 99, among them the one at the origin, where the click lands.
    turnOff(0);
    measure("a layer is off", click);
}

static void measureMisfit() {
    constexpr int kComponents = 30;
    XoZelUkLayerStandard standard;
    for (int index = 0; index < kComponents; ++index) {
        // Thirty components that may each be present or absent combine in 2^30 ways, about a
        // billion. Trying them all for a name that fits none would show at once in the time.
        standard.insertComponentField(index)->setOptional(true);
        standard.getDescriptiveField(0)->insertComponentAt(index, index);
    }
    std::printf("%d optional components\n", kComponents);
    measure("a name that does not fit", [&] { XoZelUkLayerNameParse(&standard, std::wstring(kComponents + 1, L'A')); });
}

int main(int argc, char** argv) {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    // At least one layer is needed, because the ring of renames starts at layer 0 and ends at
    // layer `count - 1`.
    for (const int count : countsFrom(argc, argv, {1000, 10000}))
        measureLayers(*session.newDocument()->database(), std::max(count, 1));
    for (const int count : {1600, 16000})
        measureClicks(*session.newDocument()->database(), count);
    measureMisfit();
}

// A changed mask definition must cost what its masks and the objects under them cost, and a moved mask only its own
// object. Arguments: numbers of masked polygons.
#include <chrono>

#include "base/app/Decorators.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Append.h"
#include "base/display/DisplayManager.h"
#include "base/profiles/Polygon.h"
#include "base/relations/Updates.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "bench/Measuring.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/gs/PickEngine.h"

using XoDb::OpenMode;

static ZelGeProfile circleOf(double radius) {
    return ZelGeProfile(ZelGeRing::circle({}, radius));
}

// Returns the mask, which covers a corner of the polygon.
static XoDbObjectId addMaskedPolygon(const XoGePoint3d& corner, XoDbObjectId definition, XoDbObjectId view) {
    // The mask enters the drawing first because attaching needs its id. The polygon gets the mask
    // while it is still in memory and is appended afterwards, with the attachment already made.
    auto mask = std::make_unique<ZelDbMaskBlockRef>();
    mask->setDefinition(definition);
    mask->setLocation(corner);
    XoDbObjectId maskId;
    Zel::appendToCurrentSpace(std::move(mask), &maskId);
    auto polygon = std::make_unique<ZelDbPolygon>();
    polygon->setOutline({{0, 0}, {10, 0}, {10, 10}, {0, 10}});
    polygon->setLocation(corner);
    Zel::attachMask(*polygon, maskId, view);
    Zel::appendToCurrentSpace(std::move(polygon));
    return maskId;
}

static void measure(int count) {
    XoDbDatabase drawing;
    xodbSetWorkingDatabase(&drawing);
    zelBaseDatabaseConstructed(&drawing);
    ZelDisplayManager& display = *zelBaseDisplayManager(zelBaseSession(), &drawing);
    ZelUpdateController& updates = *zelBaseDeferredUpdates(zelBaseSession(), &drawing);
    display.currentConfiguration();

    auto* const made = new ZelDbMaskBlockDef;
    made->setProfile(circleOf(2));
    XoDbObjectId definition, mask;
    ZelDbMaskBlockDefDictionary(&drawing).add(L"Round", made, &definition);
    made->close();
    const XoDbObjectId view = display.repsOfClass(ZelDbPolygon::desc()).front();
    const int perRow = static_cast<int>(std::sqrt(count));
    // `mask` ends up with the id of the last mask, the one moved later. The polygons are 10 wide
    // and 20 apart, so even the later radius of 4 does not reach a neighbour.
    for (int i = 0; i < count; ++i)
        mask = addMaskedPolygon({i % perRow * 20.0, i / perRow * 20.0, 0}, definition, view);

    const XoGsPickEngine engine(drawing.modelSpaceId());
    size_t hits = 0;
    // Plays the end of a command: the controller hears that the command has finished and then that
    // the editor is idle, and the pick comes after both, so the deferred updates are part of the
    // time.
    const auto finishAndPick = [&] {
        updates.commandFinished();
        updates.editorIdle();
        // The point lies on the lower edge of the first polygon, 3 from the corner on which its
        // mask is centred. A radius of 2 leaves it free and a radius of 4 covers it, so the hits
        // before and after show whether the new definition took effect.
        hits = engine.at({3, 0, 0}, 0.1).size();
    };
    const double first = milliseconds(finishAndPick);
    const double moved = milliseconds([&] {
        // The opened mask is a temporary that ends with this statement, so the change is complete
        // before the updates run.
        XoDbOpened<XoDbEntity>(mask, OpenMode::ForWrite)->transformBy(XoGeMatrix3d::translation({1, 0, 0}));
        finishAndPick();
    });
    // The next pick overwrites `hits`, so the number is kept here for the report.
    const size_t hitsBefore = hits;
    const double redefined = milliseconds([&] {
        XoDbOpened<ZelDbMaskBlockDef>(definition, OpenMode::ForWrite)->setProfile(circleOf(4));
        finishAndPick();
    });
    std::printf(
        "%8d masked polygons: first pick %8.1f ms, one mask moved %6.2f ms, definition changed %8.1f ms;"
        " hits before %zu, after %zu\n",
        count, first, moved, redefined, hitsBefore, hits);
    // The registry is told while the drawing is still alive, as the drawing is destroyed only on
    // return.
    ZelDatabaseDataRegistry::databaseToBeDestroyed(&drawing);
    xodbSetWorkingDatabase(nullptr);
}

int main(int argc, char** argv) {
    xorxRegisterHostClasses();
    ZelDecoratorManager::registerPending();
    ZelBaseSession::begin();
    for (const int count : countsFrom(argc, argv, {5000, 50000}))
        measure(count);
    ZelBaseSession::end();
}

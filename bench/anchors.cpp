// The work on anchors must grow linearly: with the objects on a broken curve, with the length of a chain, and with the
// nodes that an object is copied to. Arguments: numbers of objects.
#include <chrono>

#include "base/anchors/CurveAnchor.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/layout/LayoutGrid2d.h"
#include "bench/Measuring.h"
#include "blocks/anchors/AnchorCopies.h"
#include "host/ap/HostSession.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"

using XoDb::OpenMode;

// Runs the work as a command of that name, with all that follows at its end.
static double milliseconds(const wchar_t* command, const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    xoedCommandRunner().runAs(command, command, work);
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// The entity is handed over to the drawing, so callers go on with the id and open the object again
// when they need it.
static XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
    XoDbObjectId id;
    Zel::appendToCurrentSpace(std::move(entity), &id);
    return id;
}

// The box is in the drawing before it gets its anchor. The temporary that opens it for writing
// closes it at the end of the statement.
static XoDbObjectId addBox(std::unique_ptr<ZelDbAnchor> anchor) {
    const XoDbObjectId id = add(std::make_unique<ZelDbMassElem>());
    XoDbOpened<ZelDbMassElem>(id, OpenMode::ForWrite)->setAnchor(std::move(anchor));
    return id;
}

// With a count of 10, boxes sit at 0.5 to 9.5 on a line of length 10. The line is cut back to 4
// and a new one runs from 6 to 10, so four boxes stay on the old line, four lie on the new one,
// and those at 4.5 and 5.5 are left in the gap.
static double breakCurve(int count) {
    const XoDbObjectId line = add(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(count, 0, 0)));
    // A command of its own, whose time is ignored, so that the work at its end isn't charged to
    // BREAK.
    milliseconds(L"SETUP", [&] {
        for (int i = 0; i < count; ++i) {
            auto anchor = std::make_unique<ZelDbCurveAnchor>();
            anchor->setHostId(line);
            anchor->setPositionAlongCurve({.distance = i + 0.5});
            addBox(std::move(anchor));
        }
    });
    // Both halves of the break belong to one command, so the new line already exists when the work
    // at the command's end begins.
    return milliseconds(L"BREAK", [&] {
        XoDbOpened<XoDbLine>(line, OpenMode::ForWrite)->setEndPoint({count * 0.4, 0, 0});
        add(std::make_unique<XoDbLine>(XoGePoint3d(count * 0.6, 0, 0), XoGePoint3d(count, 0, 0)));
    });
}

// Each box is anchored to the one before it, so moving the first object has to pass through
// `count` links to reach the last.
static double moveChain(int count) {
    const XoDbObjectId first = add(std::make_unique<ZelDbMassElem>());
    XoDbObjectId last = first;
    milliseconds(L"SETUP", [&] {
        for (int i = 0; i < count; ++i) {
            auto anchor = std::make_unique<ZelDbObjectAnchor>();
            anchor->setHostObject(last);
            last = addBox(std::move(anchor));
        }
    });
    const double time = milliseconds(L"MOVE", [&] {
        XoDbOpened<XoDbEntity>(first, OpenMode::ForWrite)->transformBy(XoGeMatrix3d::translation({1, 0, 0}));
    });
    // Guards against timing a move that did nothing: the last box must have made the same step of
    // 1 along x as the first. It is read after the command, since anchors may be updated only at
    // its end. A failure is printed, but the time still counts.
    if (!XoDbOpened<ZelDbMassElem>(last)->location().isEqualTo({1, 0, 0}))
        std::printf("the end of the chain has not followed\n");
    return time;
}

static double copyToNodes(int count) {
    ZelLayoutAxis axis(1000);
    // One bay fewer than the root of the count, since n bays have n + 1 ends: 2500 gives 49 bays
    // and 50 grid lines each way, which cross at 2500 nodes. Counts that aren't squares are
    // rounded down.
    axis.divideIntoBays(static_cast<int32_t>(std::sqrt(count)) - 1);
    auto grid = std::make_unique<ZelDbLayoutGrid2d>();
    grid->setAxes({axis, axis});
    ZelAnchors::CopyRequest request{
        ZelDbNodeAnchor::desc(), add(std::make_unique<ZelDbMassElem>()), add(std::move(grid)), currentSpaceId(), {}};
    return milliseconds(L"COPYTO", [&] {
        // The host is open only within this statement, so it is closed again before the copying
        // starts.
        if (const XoDbOpened<ZelDbNodeHost> host(request.host); host) {
            host->nodes(request.positions);
            ZelAnchors::removeCoincidentNodes(*host, request.positions);
        }
        ZelAnchors::anchorCopyRoutine(request);
        // Runs after the copies exist, so the time includes finding the nodes that they occupy;
        // the result itself isn't used.
        ZelAnchors::occupiedPositions(*XoDbOpened<ZelDbNodeHost>(request.host), request.positions, request.anchorClass);
    });
}

static void measure(XoHostSession& session, int count) {
    // A new document for each kind of work keeps the objects of one from slowing down the next.
    const auto inNewDrawing = [&](double (*work)(int)) {
        XoApDocument* const document = session.newDocument();
        const double time = work(count);
        session.closeDocument(document);
        return time;
    };
    const double broken = inNewDrawing(&breakCurve), chain = inNewDrawing(&moveChain),
                 copies = inNewDrawing(&copyToNodes);
    std::printf("%8d objects: broken curve %8.1f ms, chain %8.1f ms, copies to nodes %8.1f ms\n", count, broken, chain,
                copies);
}

int main(int argc, char** argv) {
    XoHostSession session({.home = {}, .modules = {L"ZelBase.vrk", L"ZelCore.qpo"}, .lateModule = {}});
    // With the default counts, the second line should show about four times the times of the
    // first.
    for (const int count : countsFrom(argc, argv, {2500, 10000}))
        measure(session, count);
}

// How hidden lines and sections grow: ten times the input should take about fifteen times as long.
// An argument divides all sizes, for slow builds.
#include <cstdio>
#include <ctime>

#include "base/data/Append.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/entity/MassElem.h"
#include "base/geometry/Extrusion.h"
#include "base/geometry/Profile.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "graphics/hiddenlines/StreamPelkoHlr.h"
#include "graphics/sections/GenerateSection.h"
#include "host/ap/HostSession.h"
#include "host/db/Opened.h"
#include "util/documents/SysVarStack.h"

namespace {

using Bodies = std::vector<Ostrel::Body>;

// Only the call of work lies between the two clock readings, so build the input before calling
// this, or its cost is counted too.
template <class Work>
void measure(const char* name, int count, const Work& work) {
    const std::clock_t start = std::clock();  // processor time, so that other work on the machine does not count
    const size_t lines = work();
    const double milliseconds = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    std::printf("%-36s %8d %9.1f ms  (%zu lines)\n", name, count, milliseconds, lines);
}

ZelGeRing rectangle(double left, double bottom, double width, double height) {
    return ZelGeRing(
        {{left, bottom}, {left + width, bottom}, {left + width, bottom + height}, {left, bottom + height}});
}

Ostrel::Body box(const XoGePoint3d& corner, const XoGeVector3d& size) {
    XoGePolyhedron shape = Zel::extrude(ZelGeProfile(rectangle(corner.x, corner.y, size.x, size.y)), size.z);
    // The profile holds only x and y, so the height of the corner is applied to the finished
    // solid.
    shape.transformBy(XoGeMatrix3d::translation({0, 0, corner.z}));
    return Ostrel::Body(std::move(shape));
}

// Unit cubes that touch, in layers that are `side` cubes wide and high and follow one another downwards.
Bodies touchingBoxes(int count, int side) {
    Bodies boxes;
    // With a side of 3, cube 10 gets x = 10 % 3 = 1, y = 3 % 3 = 0 and z = -(3 / 3) = -1.
    for (int i = 0; i < count; ++i)
        boxes.push_back(box(XoGePoint3d(i % side, i / side % side, -(i / side / side)), {1, 1, 1}));
    return boxes;
}

// One wall with openings, and a frame that sticks out of each.
Bodies facade(int windows) {
    // One more than the whole root leaves room for every window: 40 give 6 + 1 = 7 per row, and 7
    // * 7 = 49.
    const int perRow = static_cast<int>(std::sqrt(windows)) + 1;
    ZelGeProfile wall(rectangle(0, 0, 10.0 * perRow, 10.0 * perRow));
    Bodies bodies;
    for (int i = 0; i < windows; ++i) {
        // Each window has a field of 10 by 10 with its opening from 3 to 7. The frame starts at
        // half the wall's thickness of 1 and is 1 deep, so half of it stands out.
        const XoGePoint3d corner(i % perRow * 10 + 3, i / perRow * 10 + 3, 0.5);
        ZelGeRing opening = rectangle(corner.x, corner.y, 4, 4);
        // The ring of an opening runs against the outer ring of the wall.
        opening.reverse();
        wall.addRing(opening);
        bodies.push_back(box(corner, {4, 4, 1}));
    }
    bodies.emplace_back(Zel::extrude(wall, 1));
    return bodies;
}

size_t hiddenLines(const Bodies& bodies, const XoGeVector3d& toEye) {
    ZelStreamPelkoHlr stream(xodbWorkingDatabase());
    // The eye sits at the origin plus toEye. Camera, renderer and bodies come before getResults,
    // and the curves are counted after it.
    stream.setCamera(XoGePoint3d() + toEye, {}, {0, 1, 0}, 1000, 1000, false);
    stream.initRenderer();
    for (const Ostrel::Body& body : bodies)
        stream.drawBody(body);
    stream.getResults();
    return stream.curveCount();
}

// Rooms in rows and storeys, each with a back wall and a side wall of one material that merges. The line cuts the first
// row.
void measureSection(int walls) {
    XoDbDatabase* database = xodbWorkingDatabase();
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), database);
    manager->currentConfiguration();
    const XoDbObjectId set = manager->sets().idOf(L"Section_Elev"), material = Zel::defaultMaterial(database);
    XoDbOpened<ZelMaterialDisplayProps>(Zel::materialDisplayProps(material, Zel::materialRepresentation(set)),
                                        XoDb::OpenMode::ForWrite)
        ->setMergeCommonMaterials(true);
    ZelDbSection2dStyleDictionary styles(database);
    styles.open();

    // Two walls make a room, and the rooms fill a cube of this side: 500 walls are 250 rooms, and
    // a side of 6 + 1 = 7 has 343 places.
    const int side = static_cast<int>(std::cbrt(walls / 2)) + 1;
    XoDbObjectIdArray ids;
    for (int i = 0; i < walls; ++i) {
        const int room = i / 2;
        // With a side of 7, room 60 is at 60 % 7 = 4, 8 % 7 = 1 and 8 / 7 = 1, so its corner is
        // (16, 4, 3).
        const XoGePoint3d corner(room % side * 4, room / side % side * 4, room / side / side * 3);
        auto wall = std::make_unique<ZelDbMassElem>();
        // An odd index makes the back wall, an even one the side wall. The offsets are the middles
        // of the footprints: the side wall ends at y = 3.8, where the back wall begins, so the two
        // touch without overlapping.
        wall->setSize(i % 2 ? 4 : 0.2, i % 2 ? 0.2 : 3.8, 3);
        wall->setLocation(corner + (i % 2 ? XoGeVector3d(2, 3.9, 0) : XoGeVector3d(0.1, 1.9, 0)));
        wall->assignComponentMaterials({1}, {material});
        Zel::appendToCurrentSpace(std::move(wall), &ids.emplace_back());
    }
    auto line = std::make_unique<ZelDbSectionSource>();
    // Rooms are 4 deep, so y = 2 runs through the middle of the first row and crosses the side
    // walls at x = 0, 4 and 8.
    line->setVertices({{0, 2, 0}, {10, 2, 0}});
    XoDbObjectId source;
    Zel::appendToCurrentSpace(std::move(line), &source);

    measure("section with merge and clean-up", walls, [&] {
        XoDbObjectId resultId;
        XoGeBox2d extents;
        bool wasCancelled = false;
        generateElevation(source, ids, set, styles.idOf(Zel::kStandardName), resultId, extents, wasCancelled, nullptr);
        const XoDbOpened<ZelDbSection2dResult> result(resultId);
        return result ? result->lines().size() : 0;
    });
}

}  // namespace

int main(int argc, char** argv) {
    // A missing argument, 0 or text that is no number ends up as 1, so the divisions below cannot
    // fail.
    const int divisor = argc > 1 ? std::max(1, std::atoi(argv[1])) : 1;
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
    XoHostSession session(options);
    session.newDocument();
    Zelu::setSysVar(L"ZELENABLESECTIONCLEANUP", 1);

    for (const int count : {2000 / divisor, 20000 / divisor}) {
        const Bodies flat = touchingBoxes(count, static_cast<int>(std::sqrt(count)) + 1);
        // 2000 cubes get a side of 13 here, which makes 12 layers, while a side of 3 puts nine
        // cubes in a layer and makes 223.
        const Bodies cube = touchingBoxes(count, static_cast<int>(std::cbrt(count)) + 1),
                     deep = touchingBoxes(count, 3);
        measure("touching boxes, one layer", count, [&] { return hiddenLines(flat, {1, 2, 3}); });
        measure("touching boxes, a cube from a corner", count, [&] { return hiddenLines(cube, {1.1, 2.3, 3}); });
        measure("touching boxes, many rows deep", count, [&] { return hiddenLines(deep, {0, 0, 1}); });
    }
    for (const int windows : {40, 400}) {
        const Bodies bodies = facade(windows);
        measure("facade with windows", windows, [&] { return hiddenLines(bodies, {1, 2, 3}); });
    }
    for (const int walls : {500 / divisor, 5000 / divisor}) {
        // A new document keeps the walls of the smaller run out of the larger one.
        session.newDocument();
        measureSection(walls);
    }
}

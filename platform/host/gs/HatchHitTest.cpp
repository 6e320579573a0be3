/*
 * Tells whether the line through a point along a direction meets a hatch inside its loops. The
 * line is intersected with the hatch's plane, and the pattern generator then decides what is
 * inside, so this test agrees with it about nested loops.
 */
#include "host/db/Opened.h"
#include "host/db/entities/Hatch.h"
#include "host/ge/Curves3d.h"
#include "host/gi/HatchLines.h"
#include "host/gs/PickEngine.h"

bool xodbHatchHitTest(XoDbObjectId id, const XoGePoint3d& point, const XoGeVector3d& direction) {
    const XoDbOpened<XoDbHatch> hatch(id);
    if (!hatch)
        return false;
    const auto planeToWorld =
        XoGeMatrix3d::planeToWorld(hatch->normal()) * XoGeMatrix3d::translation({0, 0, hatch->elevation()});
    std::vector<XoGeRing2d> loops;
    for (const auto& loop : hatch->loops()) {
        auto& ring = loops.emplace_back();
        for (size_t i = 0; i < loop.vertices.size(); ++i) {
            XoGeEdge2d edge;
            edge.start = loop.vertices[i].point, edge.bulge = loop.vertices[i].bulge;
            // The last vertex is joined to the first, which closes the ring.
            edge.end = loop.vertices[(i + 1) % loop.vertices.size()].point;
            ring.push_back(edge);
        }
    }

    const auto toPlane = planeToWorld.inverse();
    XoGePoint3d inPlane;
    if (!XoGePlane().intersectWith(XoGeLine3d(toPlane * point, toPlane * direction), inPlane))
        return false;
    // A pattern with a single line through the point shows which parts of that line are inside.
    constexpr double kNoOtherLine = 1e20;
    std::vector<XoGiHatchLine> parts;
    hatchLines(loops, xogiUserHatchPattern(kNoOtherLine, false), inPlane.convert2d(), 0, 1, parts);
    // Comparing x is enough because all parts lie on one line through the point. It relies on
    // parts that run towards greater x.
    return std::any_of(parts.begin(), parts.end(),
                       [&](const XoGiHatchLine& part) { return part.start.x <= inPlane.x && inPlane.x <= part.end.x; });
}

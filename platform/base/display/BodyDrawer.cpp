// How an area is triangulated: first, each hole is joined to the outline by the shortest line that crosses no edge.
// Then triangles are cut off one by one, always at a corner whose triangle contains no other vertex.
#include "base/display/BodyDrawer.h"

#include <limits>

#include "base/display/StreamVolo.h"
#include "siblings/modeler/Ostrel.h"

namespace {

// The tests run on the flat coordinates, while the triangles return the original 3D point, so that
// projecting into the plane and back costs no accuracy.
struct Vertex {
    XoGePoint2d flat;
    XoGePoint3d point;
};
using Loop = std::vector<Vertex>;

// Positive if the path a, b, c turns left, negative if it turns right and 0 if it goes straight
// on. For (0,0), (1,0), (1,1) the result is 1 * 1 - 0 * 0 = 1.
double orientation(const XoGePoint2d& a, const XoGePoint2d& b, const XoGePoint2d& c) {
    return (b - a).crossProduct(c - b);
}

// The ends of each segment must lie strictly on both sides of the other. A shared end gives a
// product of 0 and does not count; otherwise the edges that meet at the ends of a joining line
// could block it.
bool cross(const XoGePoint2d& a, const XoGePoint2d& b, const XoGePoint2d& c, const XoGePoint2d& d) {
    return orientation(a, b, c) * orientation(a, b, d) < 0 && orientation(c, d, a) * orientation(c, d, b) < 0;
}

bool crossesLoop(const XoGePoint2d& a, const XoGePoint2d& b, const Loop& loop) {
    // The modulo adds the closing edge from the last vertex to the first.
    for (size_t i = 0; i < loop.size(); ++i)
        if (cross(a, b, loop[i].flat, loop[(i + 1) % loop.size()].flat))
            return true;
    return false;
}

// Inserts the hole into the outline, joined by the shortest line that crosses no edge.
void joinHole(Loop& outline, const Loop& hole, const std::vector<Loop>& otherHoles) {
    // `otherHoles` holds the ones that are not joined yet. Those joined before are part of the
    // outline and are tested with it.
    double shortest = std::numeric_limits<double>::infinity();
    size_t atOutline = 0, atHole = 0;
    for (size_t i = 0; i < outline.size(); ++i)
        for (size_t k = 0; k < hole.size(); ++k) {
            const auto &a = outline[i].flat, &b = hole[k].flat;
            const double length = (b - a).lengthSqrd();
            const auto isBlocked = [&](const Loop& loop) { return crossesLoop(a, b, loop); };
            // The length is compared first, so that the tests against the edges run only for a
            // line that would be the new shortest one.
            if (length >= shortest || isBlocked(outline) || isBlocked(hole) ||
                std::any_of(otherHoles.begin(), otherHoles.end(), isBlocked))
                continue;
            shortest = length, atOutline = i, atHole = k;
        }
    Loop detour;
    // Runs once round the hole and repeats its first vertex, then the outline's, so that the
    // joining line is passed there and back. An outline and a hole of 4 vertices each give 4 + 5 +
    // 1 = 10.
    for (size_t k = 0; k <= hole.size(); ++k)
        detour.push_back(hole[(atHole + k) % hole.size()]);
    detour.push_back(outline[atOutline]);
    outline.insert(outline.begin() + static_cast<std::ptrdiff_t>(atOutline) + 1, detour.begin(), detour.end());
}

bool isCorner(const Loop& loop, size_t i) {
    const auto &a = loop[(i + loop.size() - 1) % loop.size()].flat, &b = loop[i].flat,
               &c = loop[(i + 1) % loop.size()].flat;
    // Requires an outline that runs counterclockwise in the plane and holes that run clockwise.
    // Straight corners are refused as well, since their triangle has no area.
    if (orientation(a, b, c) <= 0)
        return false;
    return std::none_of(loop.begin(), loop.end(), [&](const Vertex& v) {
        const auto& p = v.flat;
        // Joining a hole repeats vertices, so others can lie exactly on a corner of the triangle.
        // They must not block it.
        const bool isOwnCorner = p.isEqualTo(a) || p.isEqualTo(b) || p.isEqualTo(c);
        // A point on the border blocks too: for the triangle (0,0), (2,0), (2,2) the point (1,1)
        // gives 2, 2 and 0.
        return !isOwnCorner && orientation(a, b, p) >= 0 && orientation(b, c, p) >= 0 && orientation(c, a, p) >= 0;
    });
}

}  // namespace

std::vector<XoGePoint3d> Zel::triangulate(const std::vector<std::vector<XoGePoint3d>>& loops) {
    std::vector<XoGePoint3d> triangles;
    XoGePlane plane;
    // The plane is fitted to the outline alone, and the holes are projected into it.
    if (loops.empty() || !XoGePlane::fit(loops.front(), plane))
        return triangles;
    std::vector<Loop> flat;
    for (const auto& loop : loops) {
        auto& own = flat.emplace_back();
        for (const auto& point : loop)
            own.push_back({plane.toPlane(point), point});
    }
    Loop outline = flat.front();
    flat.erase(flat.begin());
    while (!flat.empty()) {
        // The hole leaves the list before it is joined, so that the list passed on contains just
        // the others.
        const Loop hole = flat.back();
        flat.pop_back();
        if (hole.size() >= 3)
            joinHole(outline, hole, flat);
    }
    // Each pass removes one vertex or ends the loop, so n vertices give at most n - 2 triangles.
    while (outline.size() >= 3) {
        size_t corner = 0;
        while (corner < outline.size() && !isCorner(outline, corner))
            ++corner;
        const bool isFlat = corner == outline.size();  // the rest has no area
        if (isFlat)
            break;
        // Previous, corner, next: this order keeps the sense of rotation. Adding size() - 1 steps
        // back by one without going below 0.
        for (const size_t step : {outline.size() - 1, size_t(0), size_t(1)})
            triangles.push_back(outline[(corner + step) % outline.size()].point);
        outline.erase(outline.begin() + static_cast<std::ptrdiff_t>(corner));
    }
    return triangles;
}

void ZelBodyDrawer::faces(const XoGePolyhedron& body) {
    for (size_t i = 0; i < body.faces.size(); ++i)
        face(body, static_cast<int>(i));
}

void ZelBodyDrawer::triangles(const XoGePolyhedron& body) {
    for (size_t i = 0; i < body.faces.size(); ++i)
        face(body, static_cast<int>(i), true);
}

void ZelBodyDrawer::face(const XoGePolyhedron& body, int index, bool asTriangles) {
    const auto& face = body.faces[index];
    if (face.flags & XoGePolyhedron::kHiddenFacet)
        return;
    std::vector<std::vector<XoGePoint3d>> loops;
    for (const auto& loop : face.loops)
        loops.push_back(body.loopPoints(loop));
    // A face without loops goes on to triangulate, which returns nothing for it.
    if (!asTriangles && loops.size() == 1) {
        const std::vector<uint8_t> hidden(loops[0].size(), 0);
        return m_stream.polygon(loops[0].data(), hidden.data(), static_cast<int>(loops[0].size()));
    }
    constexpr uint8_t kHidden[] = {0, 0, 0};
    const auto corners = Zel::triangulate(loops);
    // Written with i + 2 because size() - 2 would wrap round for an empty result.
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        m_stream.polygon(&corners[i], kHidden, 3);
}

void ZelBodyDrawer::bridgedFace(const XoGePolyhedron& body, int index) {
    if (body.faces[index].flags & XoGePolyhedron::kHiddenFacet)
        return;
    const std::vector<XoGePoint3d> outline = Zel::bridgedOutline(body, index);
    const std::vector<uint8_t> hidden(outline.size(), 0);
    m_stream.polygon(outline.data(), hidden.data(), static_cast<int>(outline.size()));
}

std::vector<XoGePoint3d> Zel::bridgedOutline(const XoGePolyhedron& body, int face) {
    const auto& loops = body.faces[face].loops;
    std::vector<XoGePoint3d> outline = body.loopPoints(loops.front());
    for (size_t i = 1; i < loops.size(); ++i) {
        const std::vector<XoGePoint3d> hole = body.loopPoints(loops[i]);
        // The outline A B C D with the hole P Q R becomes A B C D A P Q R P. The way back from P
        // to A is the next hole's first step or the closing edge. Unlike in joinHole, the line
        // starts at the outline's first vertex and is not tested for crossings.
        outline.push_back(body.vertices[loops.front().front()]);
        outline.insert(outline.end(), hole.begin(), hole.end());
        outline.push_back(hole.front());
    }
    return outline;
}

bool Zel::isDrawnEdge(const XoGePolyhedron& body, const XoGePolyhedron::Edge& edge) {
    // A negative index means that there is no face on that side of the edge.
    const auto isCut = [&](int32_t face) { return face >= 0 && body.faces[face].tag() == Ostrel::kCutFaceTag; };
    return !edge.approximates && !isCut(edge.left) && !isCut(edge.right);
}

void ZelBodyDrawer::edge(const XoGePoint3d& start, const XoGePoint3d& end) {
    edge(start, end, m_stream.currentMarker());
}

void ZelBodyDrawer::edges(const XoGePolyhedron& body) {
    const int64_t marker = m_stream.currentMarker();
    for (const auto& edge : body.edges())
        this->edge(body.vertices[edge.from], body.vertices[edge.to],
                   Zel::isDrawnEdge(body, edge) ? marker : int64_t(ZelMarker::kFirstHiddenEdge));
}

void ZelBodyDrawer::edge(const XoGePoint3d& start, const XoGePoint3d& end, int64_t marker) {
    // Both limits belong to the range. Hidden edges arrive here with their own marker, so a caller
    // that sets another range with leaveOutMarkers gets them drawn.
    if (marker >= m_firstLeftOut && marker <= m_lastLeftOut)
        return;
    const XoGePoint3d points[] = {start, end};
    m_stream.polyline(points, 2, false, ZelStreamVolo::kLines, marker);
}

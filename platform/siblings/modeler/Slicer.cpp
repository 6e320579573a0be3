/*
 * Cuts polygonal faces along a plane and delivers the cuts as directed edges in the plane's own
 * coordinates. The constructor measures the signed heights of the vertices once, and the later
 * tests and crossings rely on them. For each face, the points where its loops pass through the
 * plane are sorted along the cut line and paired into segments, which are then flattened.
 */
#include "siblings/modeler/Slicer.h"

#include "siblings/modeler/Ostrel.h"

namespace Ostrel {

namespace {

// Sorts two lists of points on one line in the same direction.
void sortAlongLine(std::vector<XoGePoint3d>& first, std::vector<XoGePoint3d>& second) {
    // The first list must not be empty. The point farthest from its first point gives the
    // direction, so that rounding affects it least.
    const XoGePoint3d origin = first.front();
    XoGeVector3d direction;
    for (const auto* points : {&first, &second})
        for (const XoGePoint3d& point : *points)
            if ((point - origin).lengthSqrd() > direction.lengthSqrd())
                direction = point - origin;
    for (auto* points : {&first, &second})
        std::sort(points->begin(), points->end(), [&](const XoGePoint3d& a, const XoGePoint3d& b) {
            return (a - origin).dotProduct(direction) < (b - origin).dotProduct(direction);
        });
}

}  // namespace

Slicer::Slicer(const XoGePolyhedron& shape, const XoGePlane& plane) : m_shape(shape), m_plane(plane) {
    m_heights.reserve(shape.vertices.size());
    for (const XoGePoint3d& vertex : shape.vertices) {
        const double height = (vertex - plane.origin()).dotProduct(plane.normal());
        // Snapping to exactly 0 lets the other methods compare with 0, and gives a vertex the same
        // side in each face that uses it.
        m_heights.push_back(std::abs(height) <= absoluteTolerance ? 0 : height);
    }
}

bool Slicer::isInPlane(const XoGePolyhedron::Face& face) const {
    const auto& outline = face.loops.front();
    return std::all_of(outline.begin(), outline.end(), [&](int32_t vertex) { return m_heights[vertex] == 0; });
}

bool Slicer::reachesAbovePlane(const XoGePolyhedron::Face& face) const {
    const auto& outline = face.loops.front();
    return std::any_of(outline.begin(), outline.end(), [&](int32_t vertex) { return m_heights[vertex] > 0; });
}

XoGePoint3d Slicer::crossing(int32_t below, int32_t above) const {
    const XoGePoint3d &low = m_shape.vertices[below], &high = m_shape.vertices[above];
    if (m_heights[above] == 0)
        return high;
    // Heights of -1 and 3 give -1 / (-1 - 3) = 0.25, a quarter of the way up. sliceFace passes the
    // lower vertex first whichever way the loop runs, so two faces sharing an edge get the
    // identical point.
    return low + (high - low) * (m_heights[below] / (m_heights[below] - m_heights[above]));
}

void Slicer::sliceFace(const XoGePolyhedron::Face& face, Level level, std::vector<Segment>& segments) const {
    std::vector<XoGePoint3d> downwards, upwards;
    for (const XoGePolyhedron::Loop& loop : face.loops) {
        // Starting from the last vertex includes the closing edge. A closed loop goes down as
        // often as it comes up, so both lists end with the same length.
        int32_t from = loop.back();
        for (const int32_t to : loop) {
            if (isAbove(from, level) && !isAbove(to, level))
                downwards.push_back(crossing(to, from));
            else if (!isAbove(from, level) && isAbove(to, level))
                upwards.push_back(crossing(from, to));
            from = to;
        }
    }
    // A concave face can be cut into several pieces. Once sorted, the points with the same index
    // bound one piece.
    if (downwards.size() > 1)
        sortAlongLine(downwards, upwards);
    for (size_t i = 0; i < downwards.size(); ++i)
        segments.push_back({downwards[i], upwards[i]});
}

void Slicer::slice(Level level, int32_t group, std::vector<XoGeEdge2d>& edges) const {
    std::vector<Segment> segments;
    for (const XoGePolyhedron::Face& face : m_shape.faces)
        sliceFace(face, level, segments);
    for (const Segment& segment : segments)
        addFlatEdge(m_plane, segment.start, segment.end, group, edges);
}

void addFlatEdge(const XoGePlane& plane, const XoGePoint3d& start, const XoGePoint3d& end, int32_t group,
                 std::vector<XoGeEdge2d>& edges) {
    // A face that touches the plane at a single vertex yields that vertex as both ends, and is
    // dropped here.
    if ((end - start).lengthSqrd() > 0)
        edges.push_back({.start = plane.toPlane(start), .end = plane.toPlane(end), .group = group});
}

}  // namespace Ostrel

/*
 * Checks, measures and transforms a body whose faces are loops of vertex indices. Most results
 * rest on the summed cross products of a loop, which give its normal and twice its area at once.
 * Their sign depends on the direction of the loop, so outlines must run counter-clockwise seen
 * from outside, and holes clockwise. The indices are used unchecked except in isSound(), which
 * therefore has to come first for data of unknown origin.
 */
#include "host/ge/Polyhedron.h"

namespace {

// Returns the normal of a loop of any shape. Its length is twice the loop's area.
XoGeVector3d loopVector(const std::vector<XoGePoint3d>& points) {
    // Adds a fan of triangles from the first point. In a concave loop some of them face backwards
    // and cancel the surplus. Fewer than three points give zero.
    XoGeVector3d sum;
    for (size_t i = 2; i < points.size(); ++i)
        sum += (points[i - 1] - points[0]).crossProduct(points[i] - points[0]);
    return sum;
}

bool isFinite(const XoGePoint3d& p) {
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

}  // namespace

bool XoGePolyhedron::isSound() const {
    const auto isLoop = [&](const Loop& loop) {
        return loop.size() >= 3 && std::all_of(loop.begin(), loop.end(), [&](int32_t index) {
                   return index >= 0 && static_cast<size_t>(index) < vertices.size();
               });
    };
    return std::all_of(vertices.begin(), vertices.end(), isFinite) &&
           std::all_of(faces.begin(), faces.end(), [&](const Face& face) {
               // The size is made signed for the comparison; otherwise -1 would turn into a huge
               // unsigned number.
               return !face.loops.empty() && face.surface >= -1 &&
                      face.surface < static_cast<int64_t>(cylinders.size()) &&
                      std::all_of(face.loops.begin(), face.loops.end(), isLoop);
           });
}

std::vector<XoGePoint3d> XoGePolyhedron::loopPoints(const Loop& loop) const {
    std::vector<XoGePoint3d> points;
    for (const int32_t index : loop)
        points.push_back(vertices[index]);
    return points;
}

XoGePlane XoGePolyhedron::facePlane(int face) const {
    // Only the outline is needed, because holes lie in the same plane. If its area is zero, the
    // plane's normal becomes the Z axis.
    const std::vector<XoGePoint3d> points = loopPoints(faces[face].loops.front());
    return {points.front(), loopVector(points)};
}

std::vector<XoGePolyhedron::Edge> XoGePolyhedron::edges() const {
    std::vector<Edge> found;
    std::unordered_map<uint64_t, size_t> waiting;  // by directed pair of vertices: edges that still lack a right face
    // Packs both indices into one number that depends on the direction: 1 to 2 gives 0x100000002,
    // and 2 to 1 gives 0x200000001.
    const auto key = [](int32_t from, int32_t to) { return uint64_t(uint32_t(from)) << 32 | uint32_t(to); };
    for (int32_t i = 0; i < static_cast<int32_t>(faces.size()); ++i)
        for (const Loop& loop : faces[i].loops)
            for (size_t k = 0; k < loop.size(); ++k) {
                const int32_t from = loop[k], to = loop[(k + 1) % loop.size()];
                // Neighbouring faces run along their common edge in opposite directions, so the
                // partner is stored under the reversed pair. The face that comes first becomes the
                // left one.
                if (const auto partner = waiting.find(key(to, from)); partner != waiting.end()) {
                    Edge& edge = found[partner->second];
                    edge.right = i;
                    edge.approximates = faces[i].surface >= 0 && faces[i].surface == faces[edge.left].surface;
                    // Once paired, the edge must not match a further face.
                    waiting.erase(partner);
                } else {
                    waiting[key(from, to)] = found.size();
                    found.push_back({from, to, i, -1, false});
                }
            }
    return found;
}

double XoGePolyhedron::area() const {
    double sum = 0;
    for (const Face& face : faces) {
        // Adding the vectors before taking the length subtracts the holes. A square of 4 with a
        // hole of 2 gives 32 - 8 = 24, so an area of 12.
        XoGeVector3d vector;
        for (const Loop& loop : face.loops)
            vector += loopVector(loopPoints(loop));
        sum += vector.length() / 2;
    }
    return sum;
}

double XoGePolyhedron::volume() const {
    double sum = 0;
    for (const Face& face : faces)
        for (const Loop& loop : face.loops) {
            const std::vector<XoGePoint3d> points = loopPoints(loop);
            // Each term is six times the signed volume of a pyramid from the first vertex to the
            // face. In a unit cube the three faces away from that vertex give 2 each, and 6 / 6 =
            // 1.
            sum += loopVector(points).dotProduct(points.front() - vertices.front());
        }
    return sum / 6;
}

XoDbExtents XoGePolyhedron::extents() const {
    XoDbExtents box;
    for (const XoGePoint3d& vertex : vertices)
        box.addPoint(vertex);
    return box;
}

void XoGePolyhedron::transformBy(const XoGeMatrix3d& matrix) {
    for (XoGePoint3d& vertex : vertices)
        vertex.transformBy(matrix);
    if (matrix.det() < 0)
        for (Face& face : faces)
            for (Loop& loop : face.loops)
                std::reverse(loop.begin(), loop.end());
    // Looser than the default tolerance, so that rounding in combined matrices does not cost a
    // cylinder its radius.
    const bool staysRound = matrix.isScaledOrtho({1e-9, 1e-9});
    for (Cylinder& cylinder : cylinders) {
        cylinder.origin.transformBy(matrix);
        cylinder.axis = (matrix * cylinder.axis).normal();
        cylinder.radius = staysRound ? cylinder.radius * matrix.scale() : 0;
    }
}

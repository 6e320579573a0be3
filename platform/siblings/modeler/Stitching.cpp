// Joins faces into a body: merges common vertices, neighbouring faces in one plane, and collinear edges.
#include "host/ge/PointNumbers.h"
#include "siblings/modeler/Parts.h"

namespace Ostrel {

namespace {

using Loop = XoGePolyhedron::Loop;

// Removes neighbouring duplicates, also across the end of the loop: 4 4 7 9 4 first becomes 4 7 9
// 4, then 4 7 9.
void dropRepeated(Loop& loop) {
    loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
    while (loop.size() > 1 && loop.front() == loop.back())
        loop.pop_back();
}

// Groups of faces. A group is identified by its lowest face number.
class Groups {
public:
    // Each face starts as a group of its own, being its own parent.
    explicit Groups(size_t count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), 0); }
    int of(int face) {
        // Each step also links the face to its grandparent, which shortens the path for later
        // lookups.
        while (m_parent[face] != face)
            face = m_parent[face] = m_parent[m_parent[face]];
        return face;
    }
    // The higher root is hung below the lower one, which keeps the lowest face number as the root.
    // Joining 5 to 2 sets the parent of 5 to 2; joining a group to itself changes nothing.
    void unite(int a, int b) { m_parent[std::max(of(a), of(b))] = std::min(of(a), of(b)); }

private:
    std::vector<int> m_parent;
};

bool canMerge(const Face& face, const Face& neighbour) {
    // Planes that face opposite ways do not match. Once the normals agree, the distance of one
    // origin is enough to tell parallel planes from a common one.
    const XoGePlane &plane = face.plane(), &other = neighbour.plane();
    return face.flags() == neighbour.flags() && face.surfaceKind() == neighbour.surfaceKind() &&
           plane.normal().isCodirectionalTo(other.normal(), {absoluteTolerance, absoluteTolerance}) &&
           std::abs(plane.signedDistanceTo(other.origin())) <= absoluteTolerance;
}

// Positive for a loop that runs counter-clockwise around the normal.
double areaAbout(const XoGeVector3d& normal, const std::vector<XoGePoint3d>& loop) {
    // Adds up a fan of triangles from the first point. Parts outside a concave loop cancel out by
    // their sign. A unit square gives two cross products of length 1, and so an area of 1.
    XoGeVector3d sum;
    for (size_t i = 2; i < loop.size(); ++i)
        sum += (loop[i - 1] - loop[0]).crossProduct(loop[i] - loop[0]);
    return sum.dotProduct(normal) / 2;
}

}  // namespace

void dropUnusedVertices(XoGePolyhedron& shape) {
    // Vertices are renumbered in the order of their first use, and -1 marks those not met yet. A
    // first loop of 7 3 9 becomes 0 1 2.
    std::vector<int32_t> newIndex(shape.vertices.size(), -1);
    std::vector<XoGePoint3d> used;
    for (auto& face : shape.faces)
        for (Loop& loop : face.loops)
            for (int32_t& vertex : loop) {
                if (newIndex[vertex] < 0) {
                    newIndex[vertex] = static_cast<int32_t>(used.size());
                    used.push_back(shape.vertices[vertex]);
                }
                vertex = newIndex[vertex];
            }
    shape.vertices = std::move(used);
}

void dropStraightVertices(XoGePolyhedron& shape) {
    struct Neighbours {
        int32_t first = -1, second = -1;
        bool hasMore = false;
    };
    // Neighbours are gathered over the whole shape, not per face. A vertex where a third edge ends
    // must stay, or the faces around it would no longer share their corners.
    std::vector<Neighbours> around(shape.vertices.size());
    const auto link = [&](int32_t vertex, int32_t neighbour) {
        Neighbours& known = around[vertex];
        if (known.first < 0 || known.first == neighbour)
            known.first = neighbour;
        else if (known.second < 0 || known.second == neighbour)
            known.second = neighbour;
        else
            known.hasMore = true;
    };
    for (const auto& face : shape.faces)
        for (const Loop& loop : face.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const int32_t next = loop[(i + 1) % loop.size()];
                link(loop[i], next);
                link(next, loop[i]);
            }
    const auto isStraight = [&](int32_t vertex) {
        const Neighbours& known = around[vertex];
        if (known.second < 0 || known.hasMore)
            return false;
        // The distance is taken to the segment, not to the endless line, so the tip of a spike
        // that folds back is kept.
        const XoGeLineSeg3d whole(shape.vertices[known.first], shape.vertices[known.second]);
        return whole.distanceTo(shape.vertices[vertex]) <= absoluteTolerance;
    };
    // The neighbours recorded before erasing decide, so a vertex disappears from all its faces or
    // from none.
    for (auto& face : shape.faces)
        for (Loop& loop : face.loops)
            std::erase_if(loop, isStraight);
}

void Body::stitchFaces() {
    if (faceCount() == 0)
        return;
    XoGePolyhedron& shape = edit();
    XoGePointNumbers number(absoluteTolerance);
    std::vector<int32_t> numbers;
    // Vertices within the tolerance of each other get a common number, which can make corners of a
    // small face coincide.
    for (const XoGePoint3d& vertex : shape.vertices)
        numbers.push_back(number(vertex));
    for (auto& face : shape.faces) {
        for (Loop& loop : face.loops) {
            for (int32_t& vertex : loop)
                vertex = numbers[vertex];
            dropRepeated(loop);
        }
        // This must be known before loops are removed, as the first loop is the outline. If the
        // outline has collapsed, its holes go too.
        const bool hasOutline = face.loops.front().size() >= 3;
        face.loops.erase(std::remove_if(face.loops.begin(), face.loops.end(),
                                        [&](const Loop& loop) { return !hasOutline || loop.size() < 3; }),
                         face.loops.end());
    }
    shape.faces.erase(
        std::remove_if(shape.faces.begin(), shape.faces.end(), [](const auto& face) { return face.loops.empty(); }),
        shape.faces.end());
    // The loops already hold the new numbers, so the list must be replaced by the matching points.
    // Those used by removed faces are then dropped.
    shape.vertices = number.points();
    dropUnusedVertices(shape);
}

void Body::mergeCoplanarEntities() {
    if (faceCount() == 0)
        return;
    const auto before = m_shape;
    const Parts& parts = *this->parts();
    Groups groups(parts.faces.size());
    for (const Edge& edge : parts.edges)
        if (edge.partner() && canMerge(*edge.face(), *edge.partner()->face()))
            groups.unite(edge.face()->index(), edge.partner()->face()->index());
    // Such an edge lies inside a merged face and disappears from the result.
    const auto isWithin = [&](const Edge& edge) {
        return edge.partner() && groups.of(edge.face()->index()) == groups.of(edge.partner()->face()->index());
    };

    // Links the remaining edges of a group into loops. At an inner edge, the loop continues with the neighbouring face.
    std::map<int, std::vector<Loop>> loopsOf;
    std::vector<bool> isWalked(parts.edges.size());
    for (const Edge& first : parts.edges) {
        if (isWithin(first) || isWalked[&first - parts.edges.data()])
            continue;
        Loop loop;
        // Two squares side by side share one edge. The walk passes from one square to the other at
        // both ends of it and returns a loop of six edges.
        for (const Edge* edge = &first; !isWalked[edge - parts.edges.data()];) {
            isWalked[edge - parts.edges.data()] = true;
            loop.push_back(static_cast<int32_t>(edge->startVertex() - parts.vertices.data()));
            edge = edge->next();
            while (isWithin(*edge))
                edge = edge->partner()->next();
        }
        loopsOf[groups.of(first.face()->index())].push_back(std::move(loop));
    }

    XoGePolyhedron merged = *before;
    merged.faces.clear();
    for (auto& [group, loops] : loopsOf) {
        const XoGeVector3d normal = parts.faces[group].plane().normal();
        const auto area = [&](const Loop& loop) { return areaAbout(normal, before->loopPoints(loop)); };
        // With a 4 by 4 outline and a 1 by 1 hole, the signed areas are 16 and -1, so the maximum
        // finds the outline. It must come first, because other code takes the first loop for it.
        std::iter_swap(loops.begin(), std::max_element(loops.begin(), loops.end(), [&](const Loop& a, const Loop& b) {
                           return area(a) < area(b);
                       }));  // the outline; the others are holes
        // The group's lowest-numbered face supplies the remaining attributes, which canMerge has
        // compared between neighbours.
        merged.faces.push_back(before->faces[group]);
        merged.faces.back().loops = std::move(loops);
    }
    // Merging can leave corners in the middle of a straight side, such as the ends of the shared
    // edge between two squares. They are first taken out of the loops, and then out of the vertex
    // list.
    dropStraightVertices(merged);
    dropUnusedVertices(merged);
    *this = Body(std::move(merged));
}

}  // namespace Ostrel

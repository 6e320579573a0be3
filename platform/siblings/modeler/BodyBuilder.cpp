/*
 * Gathers faces into one shape whose vertices are shared by number, and turns it into a body.
 * Sources are added first, because kept faces are translated through the vertex and cylinder
 * numbers noted for their source. Kept and newly computed faces both pass through addFace, which
 * cleans their loops. The last step splits edges until neighbours match, drops needless vertices
 * and refuses a shape that isn't sound.
 */
#include "siblings/modeler/BodyBuilder.h"

#include "host/ge/BoxTree3d.h"
#include "siblings/modeler/Parts.h"

namespace Ostrel {

namespace {

using Loop = XoGePolyhedron::Loop;
using VertexPair = std::pair<int32_t, int32_t>;  // the lower number first

// The origins may lie anywhere along the common axis, since the cross product measures only the
// distance between the axes. For an axis along z, an offset of (0, 0, 5) gives 0 and an offset of
// (3, 0, 5) gives 3. A radius of zero matches nothing.
bool isSameCylinder(const XoGePolyhedron::Cylinder& a, const XoGePolyhedron::Cylinder& b) {
    return a.radius > 0 && std::abs(a.radius - b.radius) <= absoluteTolerance &&
           a.axis.isParallelTo(b.axis, {absoluteTolerance, absoluteTolerance}) &&
           (b.origin - a.origin).crossProduct(a.axis.normal()).length() <= absoluteTolerance;
}

// Returns the edges that occur more often in one direction than in the other, sorted.
std::vector<VertexPair> unpairedEdges(const XoGePolyhedron& shape) {
    std::vector<VertexPair> upwards, downwards, unpaired;
    for (const XoGePolyhedron::Face& face : shape.faces)
        for (const Loop& loop : face.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                // Both directions are stored with the lower number first, so 3 to 7 in one face
                // and 7 to 3 in its neighbour cancel out below as (3, 7).
                const int32_t from = loop[i], to = loop[(i + 1) % loop.size()];
                (from < to ? upwards : downwards).push_back(std::minmax(from, to));
            }
    std::sort(upwards.begin(), upwards.end());
    std::sort(downwards.begin(), downwards.end());
    // Repeated edges are counted: one that occurs twice upwards and once downwards remains once.
    // Both lists must be sorted for this.
    std::set_symmetric_difference(upwards.begin(), upwards.end(), downwards.begin(), downwards.end(),
                                  std::back_inserter(unpaired));
    return unpaired;
}

// Finds the ends of some edges by their position.
class EdgeEnds {
public:
    // The points are kept by reference, so they must outlive this object and stay unchanged while
    // it is in use.
    EdgeEnds(const std::vector<XoGePoint3d>& points, const std::vector<VertexPair>& edges) : m_points(points) {
        for (const auto& [low, high] : edges)
            m_ends.insert(m_ends.end(), {low, high});
        std::sort(m_ends.begin(), m_ends.end());
        m_ends.erase(std::unique(m_ends.begin(), m_ends.end()), m_ends.end());
        // The boxes have the same order as `m_ends`, which is how the search gets from an index
        // back to a vertex.
        std::vector<XoDbExtents> boxes;
        for (const int32_t vertex : m_ends)
            boxes.emplace_back(points[vertex], points[vertex]);
        m_tree = XoGeBoxTree3d(std::move(boxes));
    }

    // Appends those that lie inside the edge, in its direction.
    void appendBetween(int32_t from, int32_t to, Loop& loop) const {
        const XoGePoint3d& start = m_points[from];
        const XoGeLineSeg3d edge(start, m_points[to]);
        XoDbExtents reach(start, start);
        reach.addPoint(m_points[to]);
        Loop found;
        // The box of a slanting edge also takes in vertices far from it, so the distance to the
        // edge itself decides.
        m_tree.search([&](const XoDbExtents& box) { return box.meets(reach, kReach); },
                      [&](uint32_t index) {
                          const int32_t vertex = m_ends[index];
                          if (vertex != from && vertex != to && edge.distanceTo(m_points[vertex]) <= kReach)
                              found.push_back(vertex);
                          return true;
                      });
        std::sort(found.begin(), found.end(),
                  [&](int32_t a, int32_t b) { return start.distanceTo(m_points[a]) < start.distanceTo(m_points[b]); });
        loop.insert(loop.end(), found.begin(), found.end());
    }

private:
    static constexpr double kReach = absoluteTolerance;
    const std::vector<XoGePoint3d>& m_points;
    std::vector<int32_t> m_ends;
    XoGeBoxTree3d m_tree;
};

}  // namespace

int BodyBuilder::addSource(const XoGePolyhedron& shape) {
    if (m_sources.empty())
        m_shape.color = shape.color;
    Source& source = m_sources.emplace_back();
    for (const XoGePoint3d& vertex : shape.vertices)
        source.vertices.push_back(m_vertexNumbers(vertex));
    auto& cylinders = m_shape.cylinders;
    // Cylinders are compared with those of earlier sources only, so two cylinders of one source
    // stay separate. A count is kept instead of an iterator, because `push_back` can move the
    // elements.
    const auto ofEarlierSources = static_cast<std::ptrdiff_t>(cylinders.size());
    for (const XoGePolyhedron::Cylinder& cylinder : shape.cylinders) {
        const auto last = cylinders.begin() + ofEarlierSources;
        const auto same =
            std::find_if(cylinders.begin(), last, [&](const auto& known) { return isSameCylinder(known, cylinder); });
        // Without a match, this is the number that the cylinder gets when it is appended below:
        // with three known cylinders, it is 3.
        source.cylinders.push_back(static_cast<int32_t>((same != last ? same : cylinders.end()) - cylinders.begin()));
        if (same == last)
            cylinders.push_back(cylinder);
    }
    return static_cast<int>(m_sources.size()) - 1;
}

BodyBuilder::FaceKind BodyBuilder::kindOf(int source, const XoGePolyhedron::Face& face) const {
    return {face.flags, face.surface >= 0 ? m_sources[source].cylinders[face.surface] : -1};
}

void BodyBuilder::keepFace(int source, const XoGePolyhedron::Face& face) {
    XoGePolyhedron::Face kept{face.loops, face.flags, kindOf(source, face).surface};
    for (Loop& loop : kept.loops)
        for (int32_t& vertex : loop)
            vertex = m_sources[source].vertices[vertex];
    addFace(std::move(kept));
}

void BodyBuilder::addFaces(const XoGeArrangement2d& arrangement, const XoGeArrangement2d::Test& isInside,
                           const XoGePlane& plane, FaceKind kind, bool looksAlongNormal) {
    std::vector<XoGeRing2d> rings;
    if (arrangement.region(isInside, rings) == XoGeOutcome::failed)
        throw ErrorCode(ErrorCode::kNoResult);
    std::vector<XoGePolyhedron::Face> faces;
    for (const XoGeRing2d& ring : rings) {
        // A ring of positive area starts a new face, and the others become holes in the latest
        // one. The second condition makes sure that there is a face to add to.
        if (signedArea(ring) > 0 || faces.empty())
            faces.push_back({{}, kind.flags, kind.surface});
        Loop& loop = faces.back().loops.emplace_back();
        for (const XoGeEdge2d& edge : ring)
            loop.push_back(m_vertexNumbers(plane.toWorld(edge.start)));
        // Reversing the outline and the holes alike turns the face to the other side of the plane.
        if (!looksAlongNormal)
            std::reverse(loop.begin(), loop.end());
    }
    for (XoGePolyhedron::Face& face : faces)
        addFace(std::move(face));
}

// Loops collapse where their vertices are nearer to each other than the tolerance.
void BodyBuilder::addFace(XoGePolyhedron::Face face) {
    for (Loop& loop : face.loops) {
        // The first step leaves equal numbers at the two ends of a loop, which the second removes:
        // 4, 4, 7, 9, 4 becomes 4, 7, 9, 4 and then 4, 7, 9.
        loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
        if (loop.size() > 1 && loop.front() == loop.back())
            loop.pop_back();
    }
    // The outline has to be tested before collapsed loops are erased, or a hole would move into
    // its place.
    if (face.loops.front().size() < 3)
        return;
    std::erase_if(face.loops, [](const Loop& loop) { return loop.size() < 3; });
    m_shape.faces.push_back(std::move(face));
}

// Where one face has the edge 1 to 2 and its neighbours have 2 to 5 and 5 to 1, none of the three
// finds a partner. Putting vertex 5 into the long edge gives 1 to 5 and 5 to 2, which do.
void BodyBuilder::splitEdgesAtVertices() {
    const std::vector<VertexPair> unpaired = unpairedEdges(m_shape);
    if (unpaired.empty())
        return;
    const EdgeEnds ends(m_shape.vertices, unpaired);
    for (XoGePolyhedron::Face& face : m_shape.faces)
        for (Loop& loop : face.loops) {
            Loop split;
            for (size_t i = 0; i < loop.size(); ++i) {
                const int32_t from = loop[i], to = loop[(i + 1) % loop.size()];
                split.push_back(from);
                if (std::binary_search(unpaired.begin(), unpaired.end(), VertexPair(std::minmax(from, to))))
                    ends.appendBetween(from, to, split);
            }
            loop = std::move(split);
        }
}

// The order matters: splitting looks vertices up by position, so the points must be in place
// first, and unused vertices are known only once the loops are final. The shape is moved into the
// body, so the builder is used up afterwards.
Body BodyBuilder::finish() {
    m_shape.vertices = m_vertexNumbers.points();
    splitEdgesAtVertices();
    dropStraightVertices(m_shape);
    dropUnusedVertices(m_shape);
    if (!m_shape.isSound())
        throw ErrorCode(ErrorCode::kNoResult);
    return m_shape.isEmpty() ? Body() : Body(std::move(m_shape));
}

}  // namespace Ostrel

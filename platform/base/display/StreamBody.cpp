/*
 * Collects what is drawn as bodies, each with the material that is current at that moment, and
 * answers questions about their volumes and faces. Filled polylines and meshes are turned into
 * face lists for shell, which builds a polyhedron and hands it to body. A body's id is its
 * position in the list plus one, so ids hold only until reset or takeBody empties the list. The
 * face searches go through all bodies and share a tolerance that depends on their overall size.
 */
#include "base/display/CollectingStreams.h"

#include <limits>

#include "base/app/Decorators.h"

ZEL_CLASS_BODY(ZelStreamBody, ZelStreamVolo, xorxMake<ZelStreamBody>)

void ZelStreamBody::reset() {
    m_bodies.clear();
}

void ZelStreamBody::body(const Ostrel::Body& body) {
    // Empty bodies are left out, as they would add a material of which there is no volume.
    if (!body.polyhedron().isEmpty())
        m_bodies.push_back({currentMaterial(), body});
}

void ZelStreamBody::polyline(const XoGePoint3d* vertices, int count, bool, int kind, int64_t) {
    // Only a filled area with at least three corners has a face to offer.
    if (kind != kFilledArea || count < 3)
        return;
    std::vector<int> face(1, count);
    for (int i = 0; i < count; ++i)
        face.push_back(i);
    // The list is one longer than the vertices because of the leading count. The qualified name
    // keeps the call in this class even if a derived one overrides shell.
    ZelStreamBody::shell(count, vertices, count + 1, face.data());
}

void ZelStreamBody::shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                          const uint8_t*, const ZelFaceData*) {
    XoGePolyhedron shape;
    shape.vertices.assign(vertices, vertices + vertexCount);
    // Each loop is a count followed by that many vertex indexes, and a zero ends the list. In 4 0
    // 1 2 3 -3 4 5 6 the loops start at 0 and 5. The negative count makes the second one a hole in
    // the face before it; at the very start it would begin a face.
    for (int at = 0; at < faceListSize && faces[at] != 0; at += std::abs(faces[at]) + 1) {
        const bool isHole = faces[at] < 0 && !shape.faces.empty();
        if (!isHole)
            shape.faces.emplace_back();
        const int* first = faces + at + 1;
        // The last loop is cut short if the list ends before its count is reached.
        const int count = std::min(std::abs(faces[at]), faceListSize - at - 1);
        shape.faces.back().loops.emplace_back(first, first + count);
    }
    // A shape that isn't sound is dropped without a message.
    if (shape.isSound())
        body(Ostrel::Body(std::move(shape)));
}

void ZelStreamBody::mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData*) {
    std::vector<int> faces;
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            // Vertices are stored row by row. With 4 columns, row 1 and column 2 give corner 6 and
            // the quad 6, 7, 11, 10, which goes around the cell.
            const int corner = row * columns + column;
            faces.insert(faces.end(), {4, corner, corner + 1, corner + columns + 1, corner + columns});
        }
    ZelStreamBody::shell(rows * columns, vertices, static_cast<int>(faces.size()), faces.data());
}

// ---- materials ----

static std::vector<XoDbObjectId> materialsOf(const auto& bodies) {
    // Materials are listed in the order in which they first appear. Drawing more only adds to the
    // end, so an index stays valid until the list is emptied.
    std::vector<XoDbObjectId> materials;
    for (const auto& one : bodies)
        if (std::find(materials.begin(), materials.end(), one.material) == materials.end())
            materials.push_back(one.material);
    return materials;
}

int ZelStreamBody::materialCount() const {
    return static_cast<int>(materialsOf(m_bodies).size());
}

XoDbObjectId ZelStreamBody::materialAt(int index) const {
    const auto materials = materialsOf(m_bodies);
    return index >= 0 && index < static_cast<int>(materials.size()) ? materials[index] : XoDbObjectId();
}

double ZelStreamBody::quantity(XoDbObjectId material) const {
    double volume = 0;
    // Bodies that overlap count in full, as nothing unites them here.
    for (const auto& body : bodiesOf(material))
        volume += body.polyhedron().volume();
    return volume;
}

std::vector<Ostrel::Body> ZelStreamBody::bodiesOf(XoDbObjectId material) const {
    std::vector<Ostrel::Body> bodies;
    for (const auto& one : m_bodies)
        if (one.material == material)
            bodies.push_back(one.body);
    return bodies;
}

Ostrel::Body ZelStreamBody::takeBody() {
    // The bodies are put side by side in one polyhedron, not united, and their materials are lost.
    XoGePolyhedron all;
    for (const auto& one : m_bodies) {
        const XoGePolyhedron& shape = one.body.polyhedron();
        // The offsets must be taken before the insertions. If 8 vertices are there already, vertex
        // 0 of the next body becomes 8.
        const auto firstVertex = static_cast<int32_t>(all.vertices.size());
        const auto firstCylinder = static_cast<int32_t>(all.cylinders.size());
        all.vertices.insert(all.vertices.end(), shape.vertices.begin(), shape.vertices.end());
        all.cylinders.insert(all.cylinders.end(), shape.cylinders.begin(), shape.cylinders.end());
        for (auto face : shape.faces) {
            for (auto& loop : face.loops)
                for (int32_t& vertex : loop)
                    vertex += firstVertex;
            // A negative surface means that the face lies on no cylinder, so it must stay as it
            // is.
            if (face.surface >= 0)
                face.surface += firstCylinder;
            all.faces.push_back(std::move(face));
        }
    }
    m_bodies.clear();
    return Ostrel::Body(std::move(all));
}

// ---- faces ----

static XoGePoint3d closestOnFace(const XoGePolyhedron& shape, int index, const XoGePoint3d& point) {
    const XoGePlane plane = shape.facePlane(index);
    const XoGePoint2d flat = plane.toPlane(point);
    bool isInside = false;
    // Any vertex of the face will do as a start, since every edge that is nearer replaces it.
    XoGePoint3d onEdge = shape.vertices[shape.faces[index].loops.front().front()];
    for (const auto& loop : shape.faces[index].loops)
        for (size_t i = 0; i < loop.size(); ++i) {
            const XoGeLineSeg3d edge(shape.vertices[loop[i]], shape.vertices[loop[(i + 1) % loop.size()]]);
            if (edge.distanceTo(point) < onEdge.distanceTo(point))
                onEdge = edge.closestPoint(point);
            const XoGePoint2d a = plane.toPlane(edge.startPoint()), b = plane.toPlane(edge.endPoint());
            // Counts the edges that a ray from the point in the direction of x crosses; an odd
            // number means inside. From (1, 1), the edge from (4, 0) to (4, 2) is crossed at x =
            // 4. Hole edges count too, so a point in a hole is outside. Comparing with > on both
            // ends counts a shared corner once and excludes level edges, which would divide by
            // zero.
            if ((a.y > flat.y) != (b.y > flat.y) && flat.x < (b.x - a.x) * (flat.y - a.y) / (b.y - a.y) + a.x)
                isInside = !isInside;
        }
    return isInside ? plane.closestPoint(point) : onEdge;
}

static double distanceToFace(const XoGePolyhedron& shape, int index, const XoGePoint3d& point) {
    return closestOnFace(shape, index, point).distanceTo(point);
}

static ZelBodyFace bodyFace(const XoGePolyhedron& shape, int bodyId, int index) {
    ZelBodyFace face{bodyId, index, shape.faces[index], shape.facePlane(index), {}};
    if (face.face.surface >= 0)
        face.cylinder = shape.cylinders[face.face.surface];
    return face;
}

double ZelStreamBody::tolerance() const {
    // A model with a diagonal of 5000 gets a tolerance of 0.005.
    constexpr double kShareOfSize = 1e-6;
    XoDbExtents box;
    for (const auto& one : m_bodies)
        box.addExt(one.body.polyhedron().extents());
    return box.size().length() * kShareOfSize;
}

template <class Accept>
double ZelStreamBody::nearestFace(const XoGePoint3d& point, Accept accept, ZelBodyFace& face) const {
    double smallest = std::numeric_limits<double>::infinity();
    for (size_t i = 0; i < m_bodies.size(); ++i) {
        const XoGePolyhedron& shape = m_bodies[i].body.polyhedron();
        for (int k = 0; k < static_cast<int>(shape.faces.size()); ++k) {
            const int bodyId = static_cast<int>(i) + 1;
            // A refused face gets an infinite distance and is skipped by the next test, even while
            // nothing has been found. If no face is accepted, the result is infinite and `face` is
            // left alone. Of equally near faces the first one stays.
            const double distance = accept(shape.faces[k], bodyId) ? distanceToFace(shape, k, point)
                                                                   : std::numeric_limits<double>::infinity();
            if (distance >= smallest)
                continue;
            smallest = distance;
            face = bodyFace(shape, bodyId, k);
        }
    }
    return smallest;
}

bool ZelStreamBody::faceAt(const XoGePoint3d& point, ZelBodyFace& face) const {
    ZelBodyFace found;
    const auto isFace = [](const auto& candidate, int) { return !(candidate.flags & XoGePolyhedron::kHiddenFacet); };
    if (nearestFace(point, isFace, found) > tolerance())
        return false;
    face = found;
    return true;
}

bool ZelStreamBody::matchingFace(const XoGePoint3d& point, int bodyId, int tag, ZelBodyFace& face, bool& fits) const {
    // Two searches by tag, one through all bodies and one in the given body only.
    ZelBodyFace nearest, ofBody;
    const double distance = nearestFace(
        point, [&](const auto& f, int) { return f.tag() == tag; }, nearest);
    const double inBody = nearestFace(
        point, [&](const auto& f, int id) { return f.tag() == tag && id == bodyId; }, ofBody);
    if (nearest.index < 0)
        return false;
    // Bodies that touch can have faces in the same place, so the given body wins if it is as near
    // within the tolerance. With distances of 2.000 and 2.004 and a tolerance of 0.005, its face
    // is taken. If it has none with this tag, its distance is infinite and the nearest face is
    // used.
    face = inBody <= distance + tolerance() ? ofBody : nearest;
    // The face is returned even if the point is not on it; this tells the caller which is the
    // case.
    fits = distance <= tolerance();
    return true;
}

bool ZelStreamBody::frontFace(XoGePoint3d& point, const XoGeVector3d& towardsViewer, ZelBodyFace& face) const {
    const XoGeVector3d sight = towardsViewer.normal();
    const double reach = tolerance();
    std::optional<double> foremost;  // distance from the point towards the viewer
    for (size_t i = 0; i < m_bodies.size(); ++i) {
        const XoGePolyhedron& shape = m_bodies[i].body.polyhedron();
        for (int k = 0; k < static_cast<int>(shape.faces.size()); ++k) {
            const XoGePlane plane = shape.facePlane(k);
            const double facing = plane.normal().dotProduct(sight);
            // Leaves out faces that are turned away or seen edge-on, for which the division below
            // would fail.
            if (facing <= XoGeContext::gTol.equalVector || shape.faces[k].flags & XoGePolyhedron::kHiddenFacet)
                continue;
            // How far to go along the line of sight to reach the plane. A point 3 behind it, with
            // a facing of 0.5, has to go 6. The depth is negative for a plane further from the
            // viewer than the point.
            const double depth = -plane.signedDistanceTo(point) / facing;
            // A face must be in front by more than the tolerance to replace the one found, so of
            // coinciding faces the first stays. The distance test then makes sure that the line of
            // sight meets the face and not just its plane.
            if ((!foremost || depth > *foremost + reach) && distanceToFace(shape, k, point + sight * depth) <= reach) {
                foremost = depth;
                face = bodyFace(shape, static_cast<int>(i) + 1, k);
            }
        }
    }
    // The point is moved only now, because all depths are measured from where it was.
    if (foremost)
        point += sight * *foremost;
    return foremost.has_value();
}

XoGePoint3d ZelStreamBody::closestPoint(const ZelBodyFace& face, const XoGePoint3d& point) const {
    // Ids start at 1. For an id outside the present list, at() throws.
    return closestOnFace(m_bodies.at(face.bodyId - 1).body.polyhedron(), face.index, point);
}

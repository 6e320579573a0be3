/*
 * Keeps a body as a shared polyhedron and derives from it, on demand, a linked structure of
 * vertices, edges and faces that the geometric queries walk. Changes go through edit(), which
 * discards that structure and separates the polyhedron from other bodies that share it, so
 * pointers to parts die with each change. Queries go through parts(), which rebuilds the structure
 * once and keeps it until the next change. Ray hits, point containment and nearest points all rest
 * on the plane of each face and its even-odd test for points.
 */
#include "siblings/modeler/Ostrel.h"

#include "siblings/modeler/Parts.h"

namespace Ostrel {

Entity::~Entity() = default;

const char* ErrorCode::what() const noexcept {
    // Indexed by the code itself, so the order must follow the enum. The codes start at 1, which
    // leaves the first text as a filler.
    constexpr const char* kTexts[] = {"",
                                      "a face without an area",
                                      "a face that isn't flat",
                                      "a body that isn't closed",
                                      "an empty body",
                                      "no valid result"};
    return kTexts[m_code];
}

// ---- faces ----

namespace {

// Goes through a temporary body so that a lone face passes the same checks as addFace() and throws
// the same errors.
std::shared_ptr<const XoGePolyhedron> shapeOf(const std::vector<XoGePoint3d>& outline) {
    Body body;
    body.addFace(outline);
    return std::make_shared<XoGePolyhedron>(body.polyhedron());
}

}  // namespace

Face::Face(const std::vector<XoGePoint3d>& outline) : Face(shapeOf(outline), 0) {}

// The plane is read through m_shape because the parameter has been moved from by then. This relies
// on m_shape being declared before m_plane.
Face::Face(std::shared_ptr<const XoGePolyhedron> shape, int index)
    : m_shape(std::move(shape)), m_index(index), m_plane(m_shape->facePlane(index)) {}

std::vector<std::vector<XoGePoint3d>> Face::extractAllLoops() const {
    std::vector<std::vector<XoGePoint3d>> loops;
    for (const auto& loop : data().loops)
        loops.push_back(m_shape->loopPoints(loop));
    return loops;
}

// Counts how many edges lie to the right of the point in plane coordinates; an odd count means
// inside. In a square from 0 to 4 with a hole from 1 to 3, the point (2, 2) crosses x = 3 and x =
// 4, so it is outside.
bool Face::isPointInside(const XoGePoint3d& point) const {
    const XoGePoint2d seen = m_plane.toPlane(point);
    bool isInside = false;
    for (const auto& loop : extractAllLoops())
        for (size_t i = 0; i < loop.size(); ++i) {
            const XoGeLineSeg2d edge(m_plane.toPlane(loop[i]), m_plane.toPlane(loop[(i + 1) % loop.size()]));
            if (edge.distanceTo(seen) <= absoluteTolerance)
                return true;
            const XoGePoint2d from = edge.startPoint(), to = edge.endPoint();
            // An end at exactly the height of the point counts as below it, so a corner shared by
            // two edges isn't counted twice. Horizontal edges fail this test, which also keeps the
            // division from being by zero.
            if ((from.y > seen.y) != (to.y > seen.y) &&
                seen.x < from.x + (to.x - from.x) * (seen.y - from.y) / (to.y - from.y))
                isInside = !isInside;
        }
    return isInside;
}

bool Face::cylinder(XoGePoint3d& origin, XoGeVector3d& axis, double& radius) const {
    if (data().surface < 0)
        return false;
    const XoGePolyhedron::Cylinder& cylinder = m_shape->cylinders[data().surface];
    origin = cylinder.origin, axis = cylinder.axis, radius = cylinder.radius;
    return true;
}

// ---- parts of a body ----

Parts::Parts(std::shared_ptr<const XoGePolyhedron> shape) {
    // Edges and faces hold plain pointers into these three vectors, so each gets its full size
    // before the first pointer is taken. Growing one later would leave the pointers dangling.
    vertices.reserve(shape->vertices.size());
    for (const XoGePoint3d& point : shape->vertices)
        vertices.emplace_back(point);
    size_t edgeCount = 0;
    for (const auto& face : shape->faces)
        for (const auto& loop : face.loops)
            edgeCount += loop.size();
    edges.resize(edgeCount);
    faces.reserve(shape->faces.size());

    // Neighbours run along their common edge in opposite directions. If one face goes from vertex
    // 3 to 7, it waits under (3, 7), and the face that goes from 7 to 3 finds it there. A matched
    // side is removed, so no side gets two partners.
    std::unordered_multimap<uint64_t, Edge*> alone;  // The edges without a partner so far, by their pair of vertices.
    const auto key = [](int32_t from, int32_t to) { return uint64_t(uint32_t(from)) << 32 | uint32_t(to); };
    Edge* edge = edges.data();
    for (size_t i = 0; i < shape->faces.size(); ++i) {
        faces.push_back(Face(shape, static_cast<int>(i)));
        if (i > 0)
            faces[i - 1].m_next = &faces[i];
        Edge* const firstOfFace = edge;
        for (const auto& loop : shape->faces[i].loops) {
            Edge* const first = edge;
            for (size_t k = 0; k < loop.size(); ++k, ++edge) {
                const int32_t from = loop[k], to = loop[(k + 1) % loop.size()];
                edge->m_start = &vertices[from];
                edge->m_face = &faces[i];
                edge->m_next = k + 1 < loop.size() ? edge + 1 : first;
                const auto other = alone.find(key(to, from));
                if (other == alone.end()) {
                    alone.emplace(key(from, to), edge);
                    continue;
                }
                const int32_t surface = shape->faces[i].surface;
                edge->m_partner = other->second, other->second->m_partner = edge;
                // Both faces must refer to the same cylinder. The test for a negative index keeps
                // two flat faces from matching each other.
                edge->m_approximates = other->second->m_approximates =
                    surface >= 0 && surface == other->second->face()->data().surface;
                alone.erase(other);
            }
        }
        // The loops of a face were filled one after the other, so a single span covers them all.
        faces[i].m_edges = {firstOfFace, edge};
    }
}

// ---- bodies ----

const XoGePolyhedron& Body::polyhedron() const {
    static const XoGePolyhedron empty;
    return m_shape ? *m_shape : empty;
}

// The parts go first: their faces also own the shape, and would push the use count above 1 and
// force a needless copy. Bodies that still share the old shape keep it, with their own parts.
XoGePolyhedron& Body::edit() {
    m_parts.reset();
    if (!m_shape)
        m_shape = std::make_shared<XoGePolyhedron>();
    else if (m_shape.use_count() > 1)
        m_shape = std::make_shared<XoGePolyhedron>(*m_shape);
    return *m_shape;
}

// Returns null only if there is no shape. A shape without faces gives empty parts, so callers
// check faceCount() before they use the result.
const Parts* Body::parts() const {
    if (!m_parts && m_shape)
        m_parts = std::make_shared<Parts>(m_shape);
    return m_parts.get();
}

const Face* Body::firstFace() const {
    return faceCount() > 0 ? &parts()->faces.front() : nullptr;
}

XoDbExtents Body::interval(double tol) const {
    const XoDbExtents box = polyhedron().extents();
    const XoGeVector3d wider(tol, tol, tol);
    return box.isEmpty() ? box : XoDbExtents(box.minPoint() - wider, box.maxPoint() + wider);
}

bool Body::isValid() const {
    if (faceCount() == 0)
        return true;
    const auto& edges = parts()->edges;
    // Partners alone don't show which way the faces look. A closed body turned inside out has a
    // negative volume and fails here.
    return std::all_of(edges.begin(), edges.end(), [](const Edge& edge) { return edge.partner(); }) && volume() > 0;
}

void Body::addFace(const std::vector<XoGePoint3d>& outline, int tag) {
    XoGePlane plane;
    if (!XoGePlane::fit(outline, plane))
        throw ErrorCode(ErrorCode::kNoArea);
    XoDbExtents box;
    for (const XoGePoint3d& point : outline)
        box.addPoint(point);
    // The slack grows with the outline, as rounding does: up to a diagonal of 1000 it is 1e-6, at
    // 5000 it is 5e-6. The negated comparison below also rejects distances that are not a number.
    const double slack = std::max(absoluteTolerance, 1e-9 * box.size().length());
    for (const XoGePoint3d& point : outline)
        if (!(std::abs(plane.signedDistanceTo(point)) <= slack))
            throw ErrorCode(ErrorCode::kNotFlat);
    // Nothing is changed before this point, so a throw above leaves the body as it was.
    XoGePolyhedron& shape = edit();
    XoGePolyhedron::Loop loop(outline.size());
    // Must run before the vertices are appended: with 8 vertices present, an outline of four
    // points gets the indices 8 to 11.
    std::iota(loop.begin(), loop.end(), static_cast<int32_t>(shape.vertices.size()));
    shape.vertices.insert(shape.vertices.end(), outline.begin(), outline.end());
    shape.faces.push_back({.loops = {std::move(loop)}, .flags = static_cast<uint8_t>(tag & XoGePolyhedron::kTagMask)});
}

Body& Body::operator+=(Body& other) {
    if (&other == this)
        return *this;
    // If both bodies share one shape, edit() gives this body its own copy, so the reference still
    // points to the untouched original while vertices are appended.
    const XoGePolyhedron& added = other.polyhedron();
    if (!added.vertices.empty()) {
        XoGePolyhedron& shape = edit();
        const auto firstVertex = static_cast<int32_t>(shape.vertices.size());
        const auto firstCylinder = static_cast<int32_t>(shape.cylinders.size());
        shape.vertices.insert(shape.vertices.end(), added.vertices.begin(), added.vertices.end());
        shape.cylinders.insert(shape.cylinders.end(), added.cylinders.begin(), added.cylinders.end());
        // Indices are shifted past what this body already had: with 8 vertices here, a loop 0, 1,
        // 2 becomes 8, 9, 10. The colour of the other body is not taken over.
        for (XoGePolyhedron::Face face : added.faces) {
            for (auto& loop : face.loops)
                for (int32_t& vertex : loop)
                    vertex += firstVertex;
            if (face.surface >= 0)
                face.surface += firstCylinder;
            shape.faces.push_back(std::move(face));
        }
    }
    other.init();
    return *this;
}

void Body::setColor(int color) {
    edit().color = color;
}

// ---- rays and points ----

namespace {

// Returns which part of a face is at a point of its plane, or None if the point is outside the face.
Hit partAt(const Face& face, const XoGePoint3d& point, double tol, const Entity*& entity) {
    // Corners are tried before edges, because a point at a corner is also within the tolerance of
    // the edges that meet there.
    for (const Edge& edge : face.edges())
        if (edge.startPoint().distanceTo(point) <= tol) {
            entity = edge.startVertex();
            return Hit::Vertex;
        }
    for (const Edge& edge : face.edges())
        if (XoGeLineSeg3d(edge.startPoint(), edge.endPoint()).distanceTo(point) <= tol) {
            entity = &edge;
            return Hit::Edge;
        }
    // Set even if the result is None, so callers must look at the hit first.
    entity = &face;
    return face.isPointInside(point) ? Hit::Face : Hit::None;
}

// Calls visit(hit, entity, parameter) for each face that the ray crosses. Faces parallel to the ray are left out,
// because the ray then crosses their neighbours.
template <class Visit>
void forEachCrossing(const std::vector<Face>& faces, const Line& line, double tol, const Visit& visit) {
    constexpr double kAlong = 1e-12;
    for (const Face& face : faces) {
        const double slope = face.plane().normal().dotProduct(line.direction);
        if (std::abs(slope) <= kAlong)
            continue;
        // The slope is the cosine between ray and normal: a start 6 in front of the plane with a
        // slope of -0.5 reaches it at 12. A crossing up to the tolerance behind the start still
        // counts, and is reported as 0.
        const double parameter = -face.plane().signedDistanceTo(line.point) / slope;
        if (parameter < -tol)
            continue;
        const Entity* entity = nullptr;
        if (const Hit hit = partAt(face, line.at(parameter), tol, entity); hit != Hit::None)
            visit(hit, entity, std::max(parameter, 0.0));
    }
}

}  // namespace

Hit Body::rayIntersection(const Line& line, double tol, const Entity*& entity, double& parameter) const {
    Hit nearest = Hit::None;
    if (faceCount() > 0)
        forEachCrossing(parts()->faces, line, tol, [&](Hit hit, const Entity* at, double t) {
            // The first hit is taken without reading the caller's parameter, which may be unset.
            // On a tie the earlier face wins, and without a hit both outputs stay untouched.
            if (nearest == Hit::None || t < parameter) {
                nearest = hit;
                entity = at;
                parameter = t;
            }
        });
    return nearest;
}

// Counts the faces that a ray from the point crosses; an odd number means inside. Points on the
// surface are sorted out first, since a crossing right at the start of the ray could count either
// way.
Place Body::contains(const XoGePoint3d& point) const {
    if (!isValid() || faceCount() == 0)
        return Place::Outside;
    const Entity* entity = nullptr;
    if (closestPointOnBody(point, entity).distanceTo(point) <= absoluteTolerance)
        return Place::OnSurface;
    // If the ray hits an edge or a vertex, the count is unreliable, so another ray is tried.
    bool isInside = false;
    for (const XoGeVector3d& direction : {XoGeVector3d(0.61, 0.37, 0.7), XoGeVector3d(-0.23, 0.83, 0.51),
                                          XoGeVector3d(0.47, -0.71, 0.53), XoGeVector3d(-0.59, -0.31, -0.75)}) {
        bool isSure = true;
        // Each ray starts its count afresh. If none of the four is reliable, the count of the last
        // one stands.
        isInside = false;
        forEachCrossing(parts()->faces, Line(point, direction), absoluteTolerance, [&](Hit hit, const Entity*, double) {
            isSure = isSure && hit == Hit::Face;
            isInside = !isInside;
        });
        if (isSure)
            break;
    }
    return isInside ? Place::Inside : Place::Outside;
}

// The nearest point is either the foot of a perpendicular that lands within a face, or on an edge.
// Above the middle of a cube's top it is the foot; diagonally off a side it is on an edge. Corners
// are found as ends of edges, so the entity is never a vertex.
XoGePoint3d Body::closestPointOnBody(const XoGePoint3d& point, const Entity*& entity) const {
    if (faceCount() == 0)
        throw ErrorCode(ErrorCode::kEmptyBody);
    double nearest = std::numeric_limits<double>::infinity();
    XoGePoint3d closest;
    const auto offer = [&](const XoGePoint3d& at, const Entity* of) {
        if (const double distance = at.distanceTo(point); distance < nearest) {
            nearest = distance;
            closest = at;
            entity = of;
        }
    };
    // The distance to the plane is a lower bound for the distance to the face, so faces that can't
    // win skip the costlier test.
    for (const Face& face : parts()->faces)
        if (std::abs(face.plane().signedDistanceTo(point)) < nearest)
            if (const XoGePoint3d foot = face.plane().closestPoint(point); face.isPointInside(foot))
                offer(foot, &face);
    for (const Edge& edge : parts()->edges)
        offer(XoGeLineSeg3d(edge.startPoint(), edge.endPoint()).closestPoint(point), &edge);
    return closest;
}

}  // namespace Ostrel

// The facet modeler: bodies made of planar faces. A face has an outline and holes, and is never split into triangles.
//
// Curved surfaces are rows of narrow facets with one tag; the edges between them only approximate the surface.
#pragma once

#include <exception>
#include <memory>
#include <span>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/ge/Polyhedron.h"

class HiddenLineCamera;
class ZelBodyDrawer;

namespace Ostrel {

// Points of a body that are nearer to each other than this count as one point.
inline constexpr double absoluteTolerance = 1e-6;

// The tag of the faces along which a section has cut a body open. They hide, but their edges are not drawn.
inline constexpr uint8_t kCutFaceTag = XoGePolyhedron::kTagMask;

// Thrown by operations that have no valid result.
class ErrorCode : public std::exception {
public:
    enum Code : int { kNoArea = 1, kNotFlat = 2, kNotClosed = 3, kEmptyBody = 4, kNoResult = 5 };

    explicit ErrorCode(Code code) : m_code(code) {}
    int code() const { return m_code; }
    const char* what() const noexcept override;

private:
    Code m_code;
};

// The direction is normalised, so that parameters are distances.
struct Line {
    Line(const XoGePoint3d& point, const XoGeVector3d& direction) : point(point), direction(direction.normal()) {}
    XoGePoint3d at(double parameter) const { return point + direction * parameter; }

    XoGePoint3d point;
    XoGeVector3d direction;
};

// A part of a body. Pointers to parts stay valid until the body is changed or destroyed.
class Entity {
public:
    virtual ~Entity();
};

class Vertex : public Entity {
public:
    explicit Vertex(const XoGePoint3d& point) : m_point(point) {}
    const XoGePoint3d& point() const { return m_point; }

private:
    XoGePoint3d m_point;
};

class Face;
struct Parts;

// One side of an edge. The sides of a face run counter-clockwise around it, seen from outside the body.
class Edge : public Entity {
public:
    const XoGePoint3d& startPoint() const { return m_start->point(); }
    const XoGePoint3d& endPoint() const { return m_next->startPoint(); }
    const Vertex* startVertex() const { return m_start; }
    Line line() const { return {startPoint(), endPoint() - startPoint()}; }
    const Face* face() const { return m_face; }
    const Edge* next() const { return m_next; }           // in the same loop
    const Edge* partner() const { return m_partner; }     // the side of the neighbouring face; null on an open border
    bool approximates() const { return m_approximates; }  // Lies inside a curved surface.

private:
    friend struct Parts;
    const Vertex* m_start = nullptr;
    const Face* m_face = nullptr;
    const Edge *m_next = nullptr, *m_partner = nullptr;
    bool m_approximates = false;
};

class Face : public Entity {
public:
    // A face that belongs to no body: it has loops, but no edges. Throws for points that bound no area or don't lie in
    // one plane.
    explicit Face(const std::vector<XoGePoint3d>& outline);

    std::vector<std::vector<XoGePoint3d>> extractAllLoops() const;  // the outline, then the holes
    const XoGePlane& plane() const { return m_plane; }              // the normal looks out of the body
    // Ignores the distance from the plane. Points on the border are inside.
    bool isPointInside(const XoGePoint3d& point) const;
    std::span<const Edge> edges() const { return m_edges; }  // loop after loop
    const Face* next() const { return m_next; }              // of the body; null after the last

    int index() const { return m_index; }  // in the polyhedron
    uint8_t flags() const { return data().flags; }
    int tag() const { return data().tag(); }
    int surfaceKind() const { return data().surface >= 0 ? 1 : 0; }                // 1: a facet of a cylinder
    bool cylinder(XoGePoint3d& origin, XoGeVector3d& axis, double& radius) const;  // false for a flat face

private:
    friend struct Parts;
    Face(std::shared_ptr<const XoGePolyhedron> shape, int index);
    const XoGePolyhedron::Face& data() const { return m_shape->faces[m_index]; }

    std::shared_ptr<const XoGePolyhedron> m_shape;
    int m_index;
    XoGePlane m_plane;
    std::span<const Edge> m_edges;
    const Face* m_next = nullptr;
};

enum class Hit : int { None = 0, Vertex = 4, Edge = 5, Face = 6 };
enum class Place : int { Outside = 0, Inside = 1, OnSurface = 2 };

// Copies share their faces until one of them changes. An empty body is valid and has no volume.
class Body {
public:
    Body() = default;
    explicit Body(XoGePolyhedron shape) : m_shape(std::make_shared<XoGePolyhedron>(std::move(shape))) {}
    const XoGePolyhedron& polyhedron() const;
    void init() { *this = Body(); }
    Body copy() const { return *this; }

    bool hasVertices() const { return !polyhedron().vertices.empty(); }
    int faceCount() const { return static_cast<int>(polyhedron().faces.size()); }
    const Face* firstFace() const;  // null for an empty body
    double volume() const { return hasVertices() ? polyhedron().volume() : 0; }
    XoDbExtents interval(double tol = 0) const;  // Returns its extents, enlarged by the tolerance on each side.
    bool isValid() const;                        // every edge has a partner, and the faces look outward

    // The new face shares no vertices with others until the body is stitched. Throws like the constructor of Face, with
    // the body unchanged.
    void addFace(const std::vector<XoGePoint3d>& outline, int tag = 0);
    // Moves the faces of the other body into this one. The other body is empty afterwards.
    Body& operator+=(Body& other);
    void setColor(int color);
    // Merges vertices at the same place, so that faces become neighbours.
    void stitchFaces();
    // Merges neighbouring faces in the same plane, unless their tags differ, and collinear edges.
    void mergeCoplanarEntities();

    // Faces keep their tags, and neighbours with different tags stay two faces. All three throw for an open body, and
    // if rounding leaves no valid result.
    Body united(const Body& other) const;
    Body subtracted(const Body& other) const;
    Body intersected(const Body& other) const;
    // Returns the part behind the plane, closed by faces with `capTag`. An open body stays open. Throws if rounding
    // leaves no valid result.
    Body cut(const XoGePlane& plane, uint8_t capTag = 0) const;

    // Sends the parts of its edges that the body does not hide itself to the drawer, with its silhouettes.
    void hideDisplay(const HiddenLineCamera& camera, ZelBodyDrawer& drawer) const;
    // Sends only the lines along which curved surfaces turn away from the viewer, hidden or not.
    void silhouettes(const HiddenLineCamera& camera, ZelBodyDrawer& drawer) const;

    // An open body contains no points.
    Place contains(const XoGePoint3d& point) const;
    // Returns what a ray from the line's point hits first. The parameter is the distance, and never negative.
    Hit rayIntersection(const Line& line, double tol, const Entity*& entity, double& parameter) const;
    XoGePoint3d closestPointOnBody(const XoGePoint3d& point, const Entity*& entity) const;  // throws for an empty body

private:
    XoGePolyhedron& edit();
    const Parts* parts() const;

    std::shared_ptr<XoGePolyhedron> m_shape;       // Null for an empty body.
    mutable std::shared_ptr<const Parts> m_parts;  // The parts of m_shape; created when they are first needed.
};

}  // namespace Ostrel

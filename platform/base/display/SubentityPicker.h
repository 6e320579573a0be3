// The faces, edges and vertices of what an object draws, numbered from 1 in drawing order. Edges are its lines and
// arcs; vertex 2k is the start of edge k, 2k + 1 its end. Faces are those of its bodies.
#pragma once

#include <memory>
#include <vector>

#include "host/db/SubentityPath.h"
#include "host/ge/Curves3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;
class ZelStreamVolo;

class ZelSubentityPicker {
public:
    struct Edge {
        std::unique_ptr<XoGeCurve3d> curve;
        int64_t marker;
    };
    using Face = std::vector<std::vector<XoGePoint3d>>;  // loops, the outline first

    // As the current view shows the entity. Coordinates are those of the block that holds it.
    // The entity must stay open while nearestEdge is used.
    explicit ZelSubentityPicker(const XoDbEntity& entity);

    const std::vector<Edge>& edges() const { return m_edges; }
    const std::vector<Face>& faces() const { return m_faces; }
    // The edge nearest to the point; with a marker only edges under it. Null id: there is none.
    // If a filter of ZelSubentityFilters refuses that edge, only one that is about as near can take its place.
    XoDbSubentId nearestEdge(const XoGePoint3d& point, int64_t marker = 0) const;
    XoDbSubentId nearestEnd(const XoDbSubentId& edge, const XoGePoint3d& point) const;  // null id for no edge

    const XoGeCurve3d* edgeCurve(const XoDbSubentId& edge) const;  // null for an id that names no edge
    bool vertexPoint(const XoDbSubentId& vertex, XoGePoint3d& point) const;
    // An edge as its curve, a vertex as the edge it ends, a face as its outline. KeyNotFound for an id without a part.
    Volo::ErrorStatus draw(const XoDbSubentId& part, ZelStreamVolo& stream) const;

private:
    const XoDbEntity* m_entity;
    std::vector<Edge> m_edges;
    std::vector<Face> m_faces;
};

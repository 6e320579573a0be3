// Finds the faces, edges and vertices of an object's graphics. They are numbered from 1 in drawing order. The faces are
// those of its bodies, the edges are its lines and arcs. Vertex 2k is the start of edge k, vertex 2k + 1 its end.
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
    using Face = std::vector<std::vector<XoGePoint3d>>;  // the outline, followed by the holes

    // Collects the parts that the current view shows, in the coordinates of the block that contains the entity. The
    // entity must stay open while nearestEdge is used.
    explicit ZelSubentityPicker(const XoDbEntity& entity);

    const std::vector<Edge>& edges() const { return m_edges; }
    const std::vector<Face>& faces() const { return m_faces; }
    // Returns the edge nearest to the point, or a null id. If a marker is given, only edges with that marker count. If
    // a filter of ZelSubentityFilters rejects the nearest edge, the next one is returned only if it is about as near.
    XoDbSubentId nearestEdge(const XoGePoint3d& point, int64_t marker = 0) const;
    // Returns the vertex at the nearer end of the edge, or a null id if the edge doesn't exist.
    XoDbSubentId nearestEnd(const XoDbSubentId& edge, const XoGePoint3d& point) const;

    const XoGeCurve3d* edgeCurve(const XoDbSubentId& edge) const;  // null if the edge doesn't exist
    bool vertexPoint(const XoDbSubentId& vertex, XoGePoint3d& point) const;
    // Draws the curve of an edge, the edge that a vertex belongs to, or the outlines of a face and its holes. Returns
    // KeyNotFound if the part doesn't exist.
    Volo::ErrorStatus draw(const XoDbSubentId& part, ZelStreamVolo& stream) const;

private:
    const XoDbEntity* m_entity;
    std::vector<Edge> m_edges;
    std::vector<Face> m_faces;
};

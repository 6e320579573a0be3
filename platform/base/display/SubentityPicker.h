// The faces, edges and vertices of what an object draws, numbered from 1 in drawing order. Edges are its lines and
// arcs; vertex 2k is the start of edge k, 2k + 1 its end. Faces are those of its bodies.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;
class XoDbSubentId;
class ZelStreamVolo;

class ZelSubentityPicker {
public:
    struct Edge {
        std::unique_ptr<XoGeCurve3d> curve;
        int64_t marker;
    };

    // As the current view shows the entity. Coordinates are those of the block that holds it.
    explicit ZelSubentityPicker(XoDbEntity& entity);
    ~ZelSubentityPicker();

    const std::vector<Edge>& edges() const { return m_edges; }
    // The edge nearest to the point; with a marker only edges under it. Null id: nothing is drawn.
    XoDbSubentId nearestEdge(const XoGePoint3d& point, int64_t marker = 0) const;
    XoDbSubentId nearestEnd(const XoDbSubentId& edge, const XoGePoint3d& point) const;
    // Null for an id that names no edge, a null pointer; the vertex's place in `point`, false when it names none.
    const XoGeCurve3d* edgeCurve(const XoDbSubentId& edge) const;
    bool vertexPoint(const XoDbSubentId& vertex, XoGePoint3d& point) const;
    // An edge as its curve, a vertex as a small cross, a face as its outline.
    Volo::ErrorStatus draw(const XoDbSubentId& part, ZelStreamVolo& stream) const;

private:
    std::vector<Edge> m_edges;
};

// Cuts edges wherever they meet: the geometric half of XoGeArrangement2d, and nobody else's business.
#pragma once

#include "host/ge/PlanarEdge.h"

// What remains of the edges: vertices, each farther than the tolerance from the others, and pieces that meet in
// vertices only. Coordinates are those of the input, moved by `origin` to be small.
struct XoGeCutEdges {
    struct Piece {
        uint32_t from, to;  // vertices
        double bulge;
        uint32_t edge;  // of the input; a piece runs the way of its edge
    };
    std::vector<XoGePoint2d> vertices;  // first those that start input edges, in the order of the edges
    std::vector<XoGePoint2d> exact;     // the same in the coordinates of the input: what was given comes back unchanged
    std::vector<uint32_t> startOf, endOf;  // vertices of each input edge
    std::vector<Piece> pieces;

    XoGeCutEdges(const std::vector<XoGeEdge2d>& edges, const XoGePoint2d& origin, double tol);
};

// Cuts edges wherever they meet. This is the geometric half of XoGeArrangement2d and only used there.
#pragma once

#include "host/ge/PlanarEdge.h"

// The result: vertices that are farther apart than the tolerance, and pieces of the edges that meet only in vertices.
// Coordinates are relative to `origin`, so that they are small.
struct XoGeCutEdges {
    struct Piece {
        uint32_t from, to;  // vertices
        double bulge;
        uint32_t edge;  // index in the input; a piece has the direction of its edge
    };
    std::vector<XoGePoint2d> vertices;     // those at the start of input edges come first, in the order of the edges
    std::vector<XoGePoint2d> exact;        // the same vertices in input coordinates; given points are unchanged
    std::vector<uint32_t> startOf, endOf;  // vertices of each input edge
    std::vector<Piece> pieces;

    XoGeCutEdges(const std::vector<XoGeEdge2d>& edges, const XoGePoint2d& origin, double tol);
};

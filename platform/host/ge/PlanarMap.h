// The plane divided by edges: the combinatorial half of XoGeArrangement2d, and nobody else's business.
#pragma once

#include "host/ge/EdgeCutter.h"

// One side of a piece, named by the direction in which the piece runs with that side on its left: 2 x piece, or one
// more for the opposite direction. Sides that go round the same face form a cycle.
struct XoGePlanarMap {
    using Side = uint32_t;
    static constexpr uint32_t kNone = UINT32_MAX;

    std::vector<XoGeEdge2d> edges;  // of the input
    double tol = 0;
    int groupCount = 1;
    bool isSound = true;      // finite numbers, and pieces that fit a plane
    bool isClosed = true;     // the edges of each group form rings, so winding numbers make sense
    bool hasDoubled = false;  // an edge runs over another one, or back over itself

    std::vector<XoGePoint2d> vertices, exact;  // as in XoGeCutEdges
    std::vector<XoGeCutEdges::Piece> pieces;   // no two in the same place
    std::vector<uint32_t> nextInRing;          // by edge: the next one of the caller's ring, kNone at an open end
    std::vector<Side> next;                    // by side: the next one round the face
    std::vector<uint32_t> cycleOf;             // by side
    std::vector<Side> firstOf;                 // by cycle
    std::vector<uint32_t> faceOf;              // by cycle: the cycle round the whole face; kNone outside everything
    std::vector<int> windings;                 // by cycle and group: how often the group runs round the face

    static XoGePlanarMap of(const std::vector<XoGeEdge2d>& edges, double tol);

    static constexpr Side opposite(Side side) { return side ^ 1; }
    static constexpr uint32_t pieceOf(Side side) { return side >> 1; }
    static constexpr bool runsBack(Side side) { return side & 1; }  // against its edge
    size_t sideCount() const { return pieces.size() * 2; }
    size_t cycleCount() const { return firstOf.size(); }
    uint32_t from(Side side) const { return runsBack(side) ? pieces[pieceOf(side)].to : pieces[pieceOf(side)].from; }
    uint32_t to(Side side) const { return from(opposite(side)); }
    const XoGePoint2d& startOf(Side side) const { return vertices[from(side)]; }
    const XoGePoint2d& endOf(Side side) const { return vertices[to(side)]; }
    double bulge(Side side) const {
        return runsBack(side) ? -pieces[pieceOf(side)].bulge : pieces[pieceOf(side)].bulge;
    }
    XoGeEdge2d shape(Side side) const { return {startOf(side), endOf(side), bulge(side)}; }
    uint32_t edgeOf(Side side) const { return pieces[pieceOf(side)].edge; }
};

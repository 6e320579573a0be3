// The plane, divided into faces by edges. This is the combinatorial half of XoGeArrangement2d and only used there.
#pragma once

#include "host/ge/EdgeCutter.h"

// Every piece has two sides. A side is also a direction: the one in which the side is on the left. Its number is 2 x
// piece for the direction of the piece, and one more for the opposite direction. The sides round a face form a cycle.
struct XoGePlanarMap {
    using Side = uint32_t;
    static constexpr uint32_t kNone = UINT32_MAX;

    std::vector<XoGeEdge2d> edges;  // of the input
    double tol = 0;
    int groupCount = 1;
    bool isSound = true;      // all numbers are finite, and the pieces form a valid planar map
    bool isClosed = true;     // the edges of each group form closed rings, so that winding numbers are valid
    bool hasDoubled = false;  // an edge overlaps another one or itself

    std::vector<XoGePoint2d> vertices, exact;  // as in XoGeCutEdges
    std::vector<XoGeCutEdges::Piece> pieces;   // without duplicates
    std::vector<uint32_t> nextInRing;          // by edge: the next one in the caller's ring, or kNone at an open end
    std::vector<Side> next;                    // by side: the next one round the face
    std::vector<uint32_t> cycleOf;             // by side
    std::vector<Side> firstOf;                 // by cycle: one of its sides
    std::vector<uint32_t> faceOf;              // by cycle: the outer cycle of its face, or kNone outside all edges
    std::vector<int> windings;                 // by cycle and group: how often the group runs round the face

    static XoGePlanarMap of(const std::vector<XoGeEdge2d>& edges, double tol);

    static constexpr Side opposite(Side side) { return side ^ 1; }
    static constexpr uint32_t pieceOf(Side side) { return side >> 1; }
    static constexpr bool runsBack(Side side) { return side & 1; }  // against the direction of its edge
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

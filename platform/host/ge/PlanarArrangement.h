// The engine behind booleans, cuts, searches for loops and validity tests. It cuts all edges wherever they meet, and
// determines the faces on both sides of every piece.
#pragma once

#include <functional>
#include <memory>

#include "host/ge/PlanarEdge.h"

struct XoGePlanarMap;

// `empty` is a success: nothing is left. After `failed`, callers must not change anything.
enum class XoGeOutcome { done, empty, failed };

class XoGeArrangement2d {
public:
    // Accepts edges and rings in any order; the edges of a ring must be consecutive. Points that are closer than `tol`
    // are treated as one.
    explicit XoGeArrangement2d(const std::vector<XoGeEdge2d>& edges, double tol = XoGeContext::gTol.equalPoint);
    ~XoGeArrangement2d();

    // Decides whether a face belongs to an area. The argument has the winding number of each group: how often its rings
    // run counter-clockwise round the face.
    using Test = std::function<bool(const int* windingOfGroup)>;

    // Returns the outline of all faces that pass the test, with the area on the left. Each outer ring is followed by
    // its holes. Areas and holes that touch only in points get separate rings. Common borders keep the marks of the
    // lowest group. Fails if the edges of a group don't form closed rings, or if all edges are shorter than the
    // tolerance.
    XoGeOutcome region(const Test& inside, std::vector<XoGeRing2d>& rings) const;

    // Returns every bounded face: its outer ring, then its holes. The edges need not form closed rings; edges with a
    // free end are ignored.
    XoGeOutcome faces(std::vector<std::vector<XoGeRing2d>>& faces) const;

    // Returns whether no two edges overlap and all faces pass the test.
    bool isSimple(const Test& allowed) const;

private:
    std::unique_ptr<const XoGePlanarMap> m_map;
};

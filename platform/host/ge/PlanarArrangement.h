// The one engine behind booleans, cuts, loop searches and tests of validity: all edges are cut wherever they meet, and
// every piece knows what lies on its two sides.
#pragma once

#include <functional>
#include <memory>

#include "host/ge/PlanarEdge.h"

struct XoGePlanarMap;

// `empty` is a good answer: nothing is left. After `failed` the caller changes nothing.
enum class XoGeOutcome { done, empty, failed };

class XoGeArrangement2d {
public:
    // Edges in any order; those of a ring follow each other. Points nearer than `tol` are one point.
    explicit XoGeArrangement2d(const std::vector<XoGeEdge2d>& edges, double tol = XoGeContext::gTol.equalPoint);
    ~XoGeArrangement2d();

    // Given for each group how often its rings run round a place, counter-clockwise counted up.
    using Test = std::function<bool(const int* windingOfGroup)>;

    // The outline of all places that pass, the area on the left: each outer ring is followed by its holes. Where only
    // points touch, areas and holes stay apart. Common borders keep the marks of the lowest group. Fails when a group's
    // edges don't close, or when the tolerance swallows all of them.
    XoGeOutcome region(const Test& inside, std::vector<XoGeRing2d>& rings) const;

    // Every bounded face: its outer ring, then its holes. Open edges are welcome; dead ends bound nothing.
    XoGeOutcome faces(std::vector<std::vector<XoGeRing2d>>& faces) const;

    // No place is run over twice by an edge, and all places pass.
    bool isSimple(const Test& allowed) const;

private:
    std::unique_ptr<const XoGePlanarMap> m_map;
};

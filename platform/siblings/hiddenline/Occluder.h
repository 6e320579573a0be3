#pragma once

#include <memory>
#include <optional>
#include <span>

#include "host/ge/BoxTree.h"
#include "host/ge/Extents.h"
#include "siblings/hiddenline/Spans.h"

namespace HiddenLine {

// A flat polygon in window space that hides what lies behind it. Holes are joined to the outline by bridges that run
// both ways.
class Occluder {
public:
    // Returns nothing for a polygon that has no area in the window.
    static std::optional<Occluder> of(std::span<const XoGePoint3d> outline, const Tolerance& tolerance);

    const XoDbExtents& box() const { return m_box; }
    double depthAt(const XoGePoint2d& point) const {
        return m_origin.z + m_slope.dotProduct(point - m_origin.convert2d());
    }

    // Appends the stretches along which the polygon lies on that side of the line, whatever its depth.
    void coversOf(const Line& line, Side side, std::vector<Cover>& covers) const;
    // Returns the part of a cover along which the polygon is strictly nearer than the line.
    std::optional<Cover> nearerPart(const Line& line, Cover cover) const;
    // A quick test that only convex polygons can pass.
    bool hidesAllOf(const Occluder& other) const;
    // Appends the segments along which the two polygons pass through each other. Polygons that only touch have none.
    void intersect(const Occluder& other, std::vector<std::pair<XoGePoint3d, XoGePoint3d>>& segments) const;

private:
    struct Edge {
        XoGePoint2d start, end;
    };
    Occluder() = default;
    void dropBridges();
    void indexEdges();
    bool encloses(const XoGePoint2d& point) const;
    bool reachesThrough(const Occluder& other) const;
    std::vector<Span> spansInside(const Line& line) const;

    std::vector<Edge> m_edges;
    std::unique_ptr<XoGeBoxTree> m_edgeTree;  // only for polygons with many edges
    XoDbExtents m_box;
    XoGePoint3d m_origin;
    XoGeVector2d m_slope;   // the gradient of the depth
    Tolerance m_tolerance;  // its depth grows with the slope
    int m_convexTurn = 0;   // 1 counter-clockwise, -1 clockwise, 0 for a polygon that is not known to be convex
};

}  // namespace HiddenLine

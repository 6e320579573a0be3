// The lines, nodes and cells of a flat grid of one shape, in the plane of the grid and before any clipping.
// Indices count from 0, and -1 means none.
#pragma once

#include <memory>

#include "base/layout/LayoutGrid.h"
#include "host/ge/PlanarEdge.h"

// A line or an arc of a grid, and the marker under which it is drawn.
struct ZelGridLine {
    XoGeEdge2d edge;
    int64_t marker = 0;
};

class ZelGridPattern {
public:
    struct Cell {
        XoGePoint2d centre;
        XoGeVector2d xDirection, size;
    };

    // Nodes and cells run along X first, then along Y.
    static std::unique_ptr<ZelGridPattern> rectangular(const ZelLayoutAxes& axes);
    static std::unique_ptr<ZelGridPattern> radial(const ZelLayoutAxes& axes);  // X is the radius and Y the angle
    // The nodes are where lines meet, and the cells are the areas that they enclose.
    static std::unique_ptr<ZelGridPattern> custom(const std::vector<ZelGridLine>& lines);

    virtual ~ZelGridPattern() = default;

    virtual std::vector<ZelGridLine> lines() const = 0;

    virtual int32_t nodeCount() const = 0;
    virtual XoGePoint2d node(int32_t index) const = 0;
    virtual int32_t nearestNode(const XoGePoint2d& point) const = 0;
    virtual double smallestBayAt(int32_t node) const = 0;

    virtual int32_t cellCount() const = 0;
    virtual Cell cell(int32_t index) const = 0;
    virtual int32_t cellAt(const XoGePoint2d& point, double tolerance) const = 0;
};

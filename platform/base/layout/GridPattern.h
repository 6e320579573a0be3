// The lines, nodes and cells of a flat grid of one shape, in the plane of the grid and before any clipping.
// Nodes and cells are named by the numbers that anchors use, and 0 means none.
#pragma once

#include <memory>
#include <optional>

#include "base/layout/LayoutGrid.h"
#include "host/ge/PlanarEdge.h"

// A line or an arc of a grid, and the marker under which it is drawn.
struct ZelGridLine {
    XoGeEdge2d edge;
    int64_t marker = 0;
};

// The numbers that the nodes or the cells of a custom grid had before its lines or the unit changed. What is found at
// one of the points keeps that number.
struct ZelNumberedPoints {
    struct Entry {
        int32_t number;
        XoGePoint2d point;
    };
    std::vector<Entry> entries;
    int32_t last = 0;  // the highest number that was ever given
};

struct ZelCustomGridNumbers {
    ZelNumberedPoints nodes, cells;  // a cell is known by a point inside it

    void scaleBy(double factor);
    void fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
};

class ZelGridPattern {
public:
    struct Cell {
        XoGePoint2d centre;
        XoGeVector2d xDirection, size;
    };

    // These two read the axes and numbers of the grid whenever they are asked.
    static std::unique_ptr<ZelGridPattern> rectangular(const ZelLayoutGrid& grid);
    static std::unique_ptr<ZelGridPattern> radial(const ZelLayoutGrid& grid);  // X is the radius and Y the angle
    // The nodes are where lines meet, and the cells are the areas that they enclose. With `joinsRoundedEnds`, lines
    // also meet if they did so before a file rounded their ends.
    static std::unique_ptr<ZelGridPattern> custom(const std::vector<ZelGridLine>& lines,
                                                  const ZelCustomGridNumbers& former, bool joinsRoundedEnds);

    virtual ~ZelGridPattern() = default;

    virtual std::vector<ZelGridLine> lines() const = 0;

    virtual int32_t nodeCount() const = 0;
    virtual int32_t nodeNumber(int32_t position) const = 0;  // of the nodes in order; positions count from 0
    virtual std::optional<XoGePoint2d> node(int32_t number) const = 0;
    virtual int32_t nearestNode(const XoGePoint2d& point) const = 0;
    virtual double smallestBayAt(int32_t node) const = 0;

    virtual int32_t cellCount() const = 0;
    virtual int32_t cellNumber(int32_t position) const = 0;
    virtual std::optional<Cell> cell(int32_t number) const = 0;
    virtual int32_t cellAt(const XoGePoint2d& point, double tolerance) const = 0;

    virtual ZelCustomGridNumbers customNumbers() const { return {}; }  // only a custom pattern has them
};

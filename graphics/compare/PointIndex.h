// Finds points by their position, with about 16 bytes for each. The owner numbers the points and keeps them.
#pragma once

#include <deque>
#include <functional>

#include "host/ge/Extents.h"

class ZelPointIndex {
public:
    using Number = uint32_t;
    // Returns null for a point that is gone, which is no longer found then.
    using PointOf = std::function<const XoGePoint3d*(Number)>;

    ZelPointIndex(double cellSize, PointOf pointOf);
    // A few times the size of boxes with this tolerance around a point, but never so small that few points share a
    // cell.
    static double cellSizeFor(double tolerance);
    void setCellSize(double size);
    void reserve(size_t count);  // Makes adding so many points faster.
    void add();                  // The next point: the first one has the number 0.
    size_t count() const { return m_next.size(); }
    void clear();  // Also frees the memory.

    // Visits the points of all cells that the box touches, so also some points close to the box. The points of one cell
    // are visited in the order of their numbers. `visit` must not add points.
    template <class Visit>
    void visitNear(const XoDbExtents& box, const Visit& visit) const {
        const Cell first = cellOf(box.minPoint()), last = cellOf(box.maxPoint());
        if (countCells(first, last) > static_cast<double>(m_next.size())) {
            for (Number number = 0; number < m_next.size(); ++number)
                if (const XoGePoint3d* point = m_pointOf(number); point && isBetween(cellOf(*point), first, last))
                    visit(number);
            return;
        }
        for (int64_t x = first.x; x <= last.x; ++x)
            for (int64_t y = first.y; y <= last.y; ++y)
                for (int64_t z = first.z; z <= last.z; ++z)
                    visitCell({x, y, z}, visit);
    }

    // Visits what visitNear finds in this box around one of the points, in any order. That rarely takes a search,
    // because the points of one cell know each other.
    template <class Visit>
    void visitNeighbours(Number number, const XoDbExtents& box, const Visit& visit) const {
        const Cell cell = cellOf(box.minPoint());
        if (cell == cellOf(box.maxPoint()))
            visitCircle(number, cell, visit);
        else
            visitNear(box, visit);
    }

private:
    static constexpr Number kNone = ~Number{0};

    struct Cell {
        int64_t x, y, z;
        bool operator==(const Cell&) const = default;
    };
    // The points of all cells with this hash, which is nearly always one cell.
    struct Bucket {
        uint32_t hash = 0;
        Number last = kNone;
    };

    template <class Visit>
    void visitCell(const Cell& cell, const Visit& visit) const {
        const Number last = m_buckets.empty() ? kNone : m_buckets[findBucket(hashOf(cell))].last;
        if (last != kNone)
            visitCircle(last, cell, visit);
    }

    template <class Visit>
    void visitCircle(Number last, const Cell& cell, const Visit& visit) const {
        Number number = last;
        do {
            number = m_next[number];
            if (const XoGePoint3d* point = m_pointOf(number); point && cellOf(*point) == cell)
                visit(number);
        } while (number != last);
    }

    int64_t cellAlong(double coordinate) const;
    Cell cellOf(const XoGePoint3d& point) const { return {cellAlong(point.x), cellAlong(point.y), cellAlong(point.z)}; }
    static uint32_t hashOf(const Cell& cell);
    size_t findBucket(uint32_t hash) const;
    static double countCells(const Cell& first, const Cell& last);
    static bool isBetween(const Cell& cell, const Cell& first, const Cell& last);
    void link(Number number);
    void resize(size_t bucketCount);

    double m_cellSize;
    PointOf m_pointOf;
    // A hash table, whose size is a power of two. A hash whose own bucket is taken gets the next free one. The points
    // of a bucket form a circle, in which each one leads to the next, and the bucket holds the last. Vectors would need
    // large pieces of memory, which the program rarely has free, so it would grow.
    std::deque<Bucket> m_buckets;
    size_t m_usedBuckets = 0;
    std::deque<Number> m_next;  // Of each point.
};

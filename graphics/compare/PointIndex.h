// Finds points by their position, with about 16 bytes for each. The owner numbers the points and keeps them.
#pragma once

#include <functional>

#include "host/ge/Extents.h"

class ZelPointIndex {
public:
    using Number = uint32_t;
    // Returns null for a point that is gone, which is no longer found then.
    using PointOf = std::function<const XoGePoint3d*(Number)>;

    ZelPointIndex(double cellSize, PointOf pointOf);
    void setCellSize(double size);  // Should be a few times the size of the boxes that are searched.
    void reserve(size_t count);     // Makes adding so many points faster.
    void add();                     // The next point: the first one has the number 0.
    // Returns false if visitNear would find no other point in this box around a point. That is known without a search.
    bool mayHaveNeighbours(Number number, const XoDbExtents& box) const {
        return m_sharesCell[number] || cellOf(box.minPoint()) != cellOf(box.maxPoint());
    }

    // Visits the points of all cells that the box touches, so also some points close to the box. The points of one cell
    // are visited in the order of their numbers. `visit` must not add points.
    template <class Visit>
    void visitNear(const XoDbExtents& box, const Visit& visit) const {
        const Cell first = cellOf(box.minPoint()), last = cellOf(box.maxPoint());
        if (countCells(first, last) > static_cast<double>(m_entries.size())) {
            for (Number number = 0; number < m_entries.size(); ++number)
                if (const XoGePoint3d* point = m_pointOf(number); point && isBetween(cellOf(*point), first, last))
                    visit(number);
            return;
        }
        for (int64_t x = first.x; x <= last.x; ++x)
            for (int64_t y = first.y; y <= last.y; ++y)
                for (int64_t z = first.z; z <= last.z; ++z)
                    visitCell({x, y, z}, visit);
    }

private:
    static constexpr Number kNone = ~Number{0};

    struct Cell {
        int64_t x, y, z;
        bool operator==(const Cell&) const = default;
    };
    struct Entry {
        Number next;
        uint32_t hash;  // Of the point's cell. Most points of other cells are recognised by it.
    };

    template <class Visit>
    void visitCell(const Cell& cell, const Visit& visit) const {
        const uint32_t hash = hashOf(cell);
        const Number last = m_buckets.empty() ? kNone : m_buckets[bucketOf(hash)];
        if (last == kNone)
            return;
        Number number = last;
        do {
            number = m_entries[number].next;
            if (m_entries[number].hash != hash)
                continue;
            if (const XoGePoint3d* point = m_pointOf(number); point && cellOf(*point) == cell)
                visit(number);
        } while (number != last);
    }

    int64_t cellAlong(double coordinate) const;
    Cell cellOf(const XoGePoint3d& point) const { return {cellAlong(point.x), cellAlong(point.y), cellAlong(point.z)}; }
    static uint32_t hashOf(const Cell& cell);
    size_t bucketOf(uint32_t hash) const { return hash & (m_buckets.size() - 1); }
    static double countCells(const Cell& first, const Cell& last);
    static bool isBetween(const Cell& cell, const Cell& first, const Cell& last);
    void link(Number number);
    void rebuild(size_t bucketCount);

    double m_cellSize;
    PointOf m_pointOf;
    // A hash table of cells; the number of buckets is a power of two. The points of a bucket form a circle, in which
    // each one leads to the next, and the bucket holds the last.
    std::vector<Number> m_buckets;
    std::vector<Entry> m_entries;
    std::vector<bool> m_sharesCell;  // Whether a point has, or has had, another one in its cell.
};

/*
 * Gives equal numbers to points that coincide within a tolerance. Known points are kept in a hash
 * grid, so a lookup compares only those in nearby cells. The number of a point is its index in the
 * list of points, and the grid stores these indices.
 */
#pragma once

#include <cmath>
#include <unordered_map>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// Numbers points from 0 up. A point within the tolerance of a known one gets the number of that point.
class XoGePointNumbers {
public:
    // Must be positive, because cell indices are found by dividing by it.
    explicit XoGePointNumbers(double tol) : m_tol(tol) {}

    // Returns the first match found, which need not be the nearest. Comparison is with the stored
    // point, so a number does not drift along a chain of close points.
    int operator()(const XoGePoint3d& point) {
        // Cells are much larger than the tolerance, so that mostly only one has to be searched.
        const Cell first = cellOf(point - reach()), last = cellOf(point + reach());
        // With a tolerance of 0.01 cells are 0.16 wide. For x = 0.075 the range 0.065 to 0.085
        // rounds to cells 0 and 1, so both are searched.
        for (int64_t x = first.x; x <= last.x; ++x)
            for (int64_t y = first.y; y <= last.y; ++y)
                for (int64_t z = first.z; z <= last.z; ++z)
                    for (auto [at, end] = m_cells.equal_range({x, y, z}); at != end; ++at)
                        if (m_points[at->second].distanceTo(point) <= m_tol)
                            return at->second;
        const int number = count();
        m_points.push_back(point);
        m_cells.emplace(cellOf(point), number);
        return number;
    }
    // Shares its numbers with 3D points at z = 0.
    int operator()(const XoGePoint2d& point) { return (*this)(XoGePoint3d(point.x, point.y, 0)); }

    int count() const { return static_cast<int>(m_points.size()); }
    const std::vector<XoGePoint3d>& points() const { return m_points; }

private:
    struct Cell {
        int64_t x, y, z;
        bool operator==(const Cell&) const = default;
    };
    struct CellHash {
        size_t operator()(const Cell& cell) const {
            return static_cast<size_t>(cell.x) * 0x9E3779B97F4A7C15u ^
                   static_cast<size_t>(cell.y) * 0xC2B2AE3D27D4EB4Fu ^
                   static_cast<size_t>(cell.z) * 0x165667B19E3779F9u;
        }
    };
    XoGeVector3d reach() const { return {m_tol, m_tol, m_tol}; }
    Cell cellOf(const XoGePoint3d& point) const {
        const auto at = [&](double coordinate) { return std::llround(coordinate / (16 * m_tol)); };
        return {at(point.x), at(point.y), at(point.z)};
    }

    double m_tol;
    std::vector<XoGePoint3d> m_points;
    std::unordered_multimap<Cell, int, CellHash> m_cells;
};

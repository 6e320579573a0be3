/*
 * Gives nearly coinciding points one number by comparing a new point with those stored in its own
 * and the eight surrounding cells of a hash grid, and storing it only if none is near enough.
 */
#pragma once

#include <cmath>
#include <unordered_map>
#include <vector>

#include "host/ge/PlanarEdge.h"

// Numbers points from 0 up; one nearer than the tolerance to a known point gets its number.
class ZelPointNumbers {
public:
    explicit ZelPointNumbers(double tol) : m_tol(tol) {}
    // As fine as coordinates this far out can be told apart.
    static double toleranceFor(const XoGeBox2d& box) {
        const double farthest = std::max({-box.minX, -box.minY, box.maxX, box.maxY, 0.0});
        return std::max(XoGeContext::gTol.equalPoint, 1e-12 * farthest);
    }

    // Returns the first match, not necessarily the nearest. Known points stay where they are, so a
    // number can't drift along a row of close points.
    int operator()(const XoGePoint2d& point) {
        const int64_t x = cellOf(point.x), y = cellOf(point.y);
        for (int64_t i = x - 1; i <= x + 1; ++i)
            for (int64_t j = y - 1; j <= y + 1; ++j)
                for (auto [at, end] = m_cells.equal_range(key(i, j)); at != end; ++at)
                    if (m_points[at->second].distanceTo(point) <= m_tol)
                        return at->second;
        m_points.push_back(point);
        const int number = count() - 1;
        m_cells.emplace(key(x, y), number);
        return number;
    }

    int count() const { return static_cast<int>(m_points.size()); }
    const XoGePoint2d& point(int number) const { return m_points[number]; }

private:
    // Cells are two tolerances wide, so matching points are at most one cell apart: with a
    // tolerance of 0.5, 0.4 and 0.6 fall into cells 0 and 1.
    int64_t cellOf(double coordinate) const { return std::llround(coordinate / (2 * m_tol)); }
    // Different cells may share a key, since the distance test rejects false matches.
    static uint64_t key(int64_t x, int64_t y) {
        return static_cast<uint64_t>(x) * 0x9E3779B97F4A7C15u ^ static_cast<uint64_t>(y) * 0xC2B2AE3D27D4EB4Fu;
    }

    double m_tol;
    std::vector<XoGePoint2d> m_points;
    std::unordered_multimap<uint64_t, int> m_cells;
};

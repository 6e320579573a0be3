#pragma once

#include "host/ge/Matrix3d.h"

// A box parallel to the axes; initially empty.
class XoDbExtents {
public:
    constexpr XoDbExtents() = default;
    constexpr XoDbExtents(const XoGePoint3d& smallest, const XoGePoint3d& largest) : m_min(smallest), m_max(largest) {}

    const XoGePoint3d& minPoint() const { return m_min; }
    const XoGePoint3d& maxPoint() const { return m_max; }
    bool isEmpty() const { return m_min.x > m_max.x; }
    void addPoint(const XoGePoint3d& point);
    void addExt(const XoDbExtents& box);           // an empty box changes nothing
    void transformBy(const XoGeMatrix3d& matrix);  // becomes the smallest box around the transformed box
    bool contains(const XoGePoint3d& point, double tol = 0) const;
    bool meets(const XoDbExtents& box, double tol = 0) const;  // true if they touch
    XoGePoint3d centre() const { return m_min + (m_max - m_min) * 0.5; }
    XoGeVector3d size() const { return isEmpty() ? XoGeVector3d() : m_max - m_min; }

private:
    XoGePoint3d m_min{kXoGeEndless, kXoGeEndless, kXoGeEndless};
    XoGePoint3d m_max{-kXoGeEndless, -kXoGeEndless, -kXoGeEndless};
};

// A box with any axes: a base point and three edge vectors.
class XoGeBoundBlock3d {
public:
    XoGeBoundBlock3d() = default;
    XoGeBoundBlock3d(const XoGePoint3d& base, const XoGeVector3d& a, const XoGeVector3d& b, const XoGeVector3d& c)
        : m_base(base), m_edges{a, b, c} {}
    void get(XoGePoint3d& base, XoGeVector3d& a, XoGeVector3d& b, XoGeVector3d& c) const {
        base = m_base, a = m_edges[0], b = m_edges[1], c = m_edges[2];
    }
    XoDbExtents extents() const;

private:
    XoGePoint3d m_base;
    XoGeVector3d m_edges[3];
};

// A parameter range. Infinite ends are +-kXoGeEndless. The range of a full circle is not bounded either, although its
// ends are finite angles.
class XoGeInterval {
public:
    constexpr XoGeInterval() = default;  // infinite at both ends
    constexpr XoGeInterval(double lower, double upper, bool bounded = true)
        : m_lower(lower), m_upper(upper), m_bounded(bounded) {}
    double lowerBound() const { return m_lower; }
    double upperBound() const { return m_upper; }
    bool isBounded() const { return m_bounded; }
    double length() const { return m_upper - m_lower; }
    bool contains(double parameter, double tol = 1e-10) const {
        return parameter >= m_lower - tol && parameter <= m_upper + tol;
    }

private:
    double m_lower = -kXoGeEndless, m_upper = kXoGeEndless;
    bool m_bounded = false;
};

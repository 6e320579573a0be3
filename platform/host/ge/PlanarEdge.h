// The edge on which all planar work stands: a line or an arc in the plane.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/ge/PointsAndVectors.h"

struct XoGeBox2d {
    double minX = kXoGeEndless, minY = kXoGeEndless, maxX = -kXoGeEndless, maxY = -kXoGeEndless;  // empty

    bool isEmpty() const { return minX > maxX; }
    void add(const XoGePoint2d& point);
    void add(const XoGeBox2d& box);
    bool meets(const XoGeBox2d& box, double tol = 0) const {
        return box.minX <= maxX + tol && minX <= box.maxX + tol && box.minY <= maxY + tol && minY <= box.maxY + tol;
    }
    bool contains(const XoGePoint2d& p, double tol = 0) const {
        return p.x >= minX - tol && p.x <= maxX + tol && p.y >= minY - tol && p.y <= maxY + tol;
    }
    XoGePoint2d centre() const { return {(minX + maxX) / 2, (minY + maxY) / 2}; }
    double diagonal() const { return isEmpty() ? 0 : XoGeVector2d(maxX - minX, maxY - minY).length(); }
    // `tol`, but no finer than points in this box can be told apart after some computing.
    double soundTolerance(double tol) const;
};

// Members are named as in a polyline: bulge = tan(sweep / 4), above 0 for an arc that runs counter-clockwise, 0 for a
// line.
struct XoGeEdge2d {
    XoGePoint2d start, end;
    double bulge = 0;
    uint32_t marks = 0;   // the caller's; pieces of an edge inherit them
    int32_t source = -1;  // the caller's number for the edge; pieces inherit it too
    int32_t group = 0;    // which operand the edge belongs to, from 0 up

    bool isLine() const { return bulge == 0; }
    XoGeVector2d chord() const { return end - start; }
    double sweep() const;                               // above 0 counter-clockwise
    double radius() const;                              // kXoGeEndless for a line
    XoGePoint2d centre() const;                         // of an arc
    XoGePoint2d middle() const;                         // halfway along the edge
    XoGePoint2d at(double fraction) const;              // 0 start, 1 end
    double fractionAt(const XoGePoint2d& point) const;  // of the closest point, 0 to 1
    XoGePoint2d closestPoint(const XoGePoint2d& point) const { return at(fractionAt(point)); }
    XoGeVector2d directionAt(double fraction) const;  // unit length, as the edge runs
    // Where an arc runs in this direction; none when it never does.
    std::optional<XoGePoint2d> pointRunning(const XoGeVector2d& direction) const;
    double length() const;
    double areaBeside() const;  // between the arc and its chord; below 0 for a clockwise arc
    XoGeBox2d box() const;
    XoGeEdge2d reversed() const;  // marks, source and group stay
    XoGeEdge2d part(double from, double to) const;
};

using XoGeRing2d = std::vector<XoGeEdge2d>;  // closed: each edge starts where the one before it ends

double signedArea(const XoGeRing2d& ring);  // above 0 when it runs counter-clockwise
double length(const XoGeRing2d& ring);
XoGeBox2d boxOf(const XoGeRing2d& ring);
XoGeRing2d reversed(const XoGeRing2d& ring);

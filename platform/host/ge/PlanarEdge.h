// The edge on which all planar geometry is based: a line or an arc in the plane.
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
    // Returns `tol`, or a larger tolerance if rounding errors of coordinates in this box can exceed it.
    double soundTolerance(double tol) const;
};

// As in polylines, bulge = tan(sweep / 4). It is 0 for a line and positive for a counter-clockwise arc.
struct XoGeEdge2d {
    XoGePoint2d start, end;
    double bulge = 0;
    uint32_t marks = 0;   // data of the caller, which pieces of the edge inherit
    int32_t source = -1;  // the caller's number for the edge, which pieces inherit too
    int32_t group = 0;    // the operand to which the edge belongs, from 0 up

    bool isLine() const { return bulge == 0; }
    XoGeVector2d chord() const { return end - start; }
    double sweep() const;                               // positive for a counter-clockwise arc
    double radius() const;                              // kXoGeEndless for a line
    XoGePoint2d centre() const;                         // of an arc
    XoGePoint2d middle() const;                         // halfway along the edge
    XoGePoint2d at(double fraction) const;              // 0 start, 1 end
    double fractionAt(const XoGePoint2d& point) const;  // of the closest point, 0 to 1
    XoGePoint2d closestPoint(const XoGePoint2d& point) const { return at(fractionAt(point)); }
    XoGeVector2d directionAt(double fraction) const;  // the tangent, with unit length
    // Returns the point at which an arc has this direction; nullopt if there is none.
    std::optional<XoGePoint2d> pointRunning(const XoGeVector2d& direction) const;
    double length() const;
    double areaBeside() const;  // between the arc and its chord; negative for a clockwise arc
    XoGeBox2d box() const;
    XoGeEdge2d reversed() const;  // keeps marks, source and group
    XoGeEdge2d part(double from, double to) const;
};

using XoGeRing2d = std::vector<XoGeEdge2d>;  // closed: each edge starts where the one before it ends

double signedArea(const XoGeRing2d& ring);  // positive if the ring is counter-clockwise
double length(const XoGeRing2d& ring);
XoGeBox2d boxOf(const XoGeRing2d& ring);
XoGeRing2d reversed(const XoGeRing2d& ring);

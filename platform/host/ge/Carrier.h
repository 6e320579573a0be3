// What an edge runs along: an endless line or a full circle. Told by a point, the normal there and the curvature, so
// that nothing depends on a centre, which lies anywhere for an arc that is nearly straight.
#pragma once

#include <cmath>

#include "host/ge/PlanarEdge.h"

// For inner loops: length() never overflows, and takes four times as long for it.
inline double quickLength(const XoGeVector2d& v) {
    return std::sqrt(v.lengthSqrd());
}

struct XoGeCarrier2d {
    XoGePoint2d start;
    XoGeVector2d normal;   // at the start, unit length, to the left
    double curvature = 0;  // above 0 to the left

    XoGeCarrier2d() = default;
    explicit XoGeCarrier2d(const XoGeEdge2d& edge);  // an edge without length counts as a line along the X axis

    XoGeVector2d tangent() const { return {normal.y, -normal.x}; }
    // The distance of a point, above 0 on the left. Exact on the carrier, good near it.
    double offside(const XoGePoint2d& p) const {
        const XoGeVector2d toPoint = p - start;
        return normal.dotProduct(toPoint) - curvature / 2 * toPoint.lengthSqrd();
    }
    XoGeVector2d normalAt(const XoGePoint2d& p) const { return normal - (p - start) * curvature; }

    // Common points of two carriers; none for parallel lines and circles about one centre. Where they only graze each
    // other, by no more than `reach`, there is one point.
    int cross(const XoGeCarrier2d& other, double reach, XoGePoint2d (&points)[2]) const;
};

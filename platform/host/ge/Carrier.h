// The infinite line or full circle of which an edge is a part. It is defined by a point, the normal there and the
// curvature, because the centre of a nearly straight arc can't be computed exactly.
#pragma once

#include <cmath>

#include "host/ge/PlanarEdge.h"

// For inner loops. Unlike length(), it can overflow, but it takes a quarter of the time.
inline double quickLength(const XoGeVector2d& v) {
    return std::sqrt(v.lengthSqrd());
}

struct XoGeCarrier2d {
    XoGePoint2d start;
    XoGeVector2d normal;   // at the start, unit length, to the left
    double curvature = 0;  // positive if it curves to the left

    XoGeCarrier2d() = default;
    explicit XoGeCarrier2d(const XoGeEdge2d& edge);  // an edge without length counts as a line along the X axis

    XoGeVector2d tangent() const { return {normal.y, -normal.x}; }
    // Returns the signed distance of a point, positive on the left. For a circle it is only accurate close to the
    // circle.
    double offside(const XoGePoint2d& p) const {
        const XoGeVector2d toPoint = p - start;
        return normal.dotProduct(toPoint) - curvature / 2 * toPoint.lengthSqrd();
    }
    XoGeVector2d normalAt(const XoGePoint2d& p) const { return normal - (p - start) * curvature; }

    // Computes the common points of two carriers and returns their number. Parallel lines and concentric circles have
    // none. Carriers that touch, or miss or overlap each other by at most `reach`, have one.
    int cross(const XoGeCarrier2d& other, double reach, XoGePoint2d (&points)[2]) const;
};

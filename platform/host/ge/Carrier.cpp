#include "host/ge/Carrier.h"

#include <cmath>

XoGeCarrier2d::XoGeCarrier2d(const XoGeEdge2d& edge) : start(edge.start) {
    const XoGeVector2d chord = edge.chord();
    const double length = quickLength(chord), b = edge.bulge;
    if (length == 0) {
        normal = {0, 1};
        return;
    }
    normal = chord.perpVector() / length;
    if (b != 0) {
        const double cosine = (1 - b * b) / (1 + b * b), sine = 2 * b / (1 + b * b);  // of half the sweep
        normal = normal * cosine + chord * (sine / length);
        curvature = 2 * sine / length;
    }
}

int XoGeCarrier2d::cross(const XoGeCarrier2d& other, double reach, XoGePoint2d (&points)[2]) const {
    const bool inOrder = std::abs(curvature) >= std::abs(other.curvature);
    const XoGeCarrier2d &a = inOrder ? *this : other, &b = inOrder ? other : *this;
    const XoGeVector2d apart = b.start - a.start;
    if (a.curvature == 0) {
        const double sine = a.normal.crossProduct(b.normal);
        if (std::abs(sine) < 1e-14)
            return 0;
        points[0] = a.start + a.tangent() * (b.normal.dotProduct(apart) / -sine);
        return 1;
    }
    // For common points p, relative to a.start, a.offside(p) = 0 and b.offside(p) = 0. Multiplying each equation by the
    // other's curvature and subtracting them removes the squares. What remains is the line through both points.
    const XoGeVector2d across = a.normal * b.curvature - (b.normal + apart * b.curvature) * a.curvature;
    const double size = quickLength(across);
    if (size <= 1e-14 * std::abs(a.curvature))
        return 0;
    const double offset = a.curvature * (b.normal.dotProduct(apart) + b.curvature / 2 * apart.lengthSqrd());
    const XoGePoint2d foot = a.start - across * (offset / size / size);
    const XoGeVector2d along = across.perpVector() / size;

    // On this line: curvature / 2 t^2 - slope t - height = 0.
    const double slope = a.normal.dotProduct(along), height = a.offside(foot);
    const double inside = slope * slope + 2 * a.curvature * height;
    if (std::abs(inside) <= 2 * std::abs(a.curvature) * reach) {
        points[0] = foot + along * (slope / a.curvature);
        return 1;
    }
    if (inside < 0)
        return 0;
    const double sum = slope + std::copysign(std::sqrt(inside), slope);  // adding avoids cancellation
    points[0] = foot + along * (sum / a.curvature);
    points[1] = foot - along * (2 * height / sum);
    return 2;
}

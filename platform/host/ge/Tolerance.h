#pragma once

class XoGePoint2d;
class XoGePoint3d;
class XoGeVector3d;

// Stands for infinity in coordinates, lengths, radii and parameters.
inline constexpr double kXoGeEndless = 1e20;

struct XoGeTol {
    double equalPoint = 1e-10;
    double equalVector = 1e-10;

    // For points as far out as this one: no finer than computed coordinates can tell apart. Comparing points, and
    // asking whether one lies on a curve or a plane, takes care of it.
    XoGeTol at(const XoGePoint2d& point) const;
    XoGeTol at(const XoGePoint3d& point) const;
};

struct XoGeContext {
    static XoGeTol gTol;
    // The arbitrary-axis rule: the X axis that belongs to a normal. Zero gives zero.
    static XoGeVector3d gOrthoVector(const XoGeVector3d& normal);
};

#pragma once

class XoGePoint2d;
class XoGePoint3d;
class XoGeVector3d;

// Represents infinity in coordinates, lengths, radii and parameters.
inline constexpr double kXoGeEndless = 1e20;

struct XoGeTol {
    double equalPoint = 1e-10;
    double equalVector = 1e-10;

    // Returns the tolerance for points that are as far from the origin as this one: larger, if rounding errors require
    // it. Functions that compare points, or test whether a point is on a curve or plane, apply this themselves.
    XoGeTol at(const XoGePoint2d& point) const;
    XoGeTol at(const XoGePoint3d& point) const;
};

struct XoGeContext {
    static XoGeTol gTol;
    // The arbitrary-axis rule: returns the X axis that belongs to a normal, or zero for a zero normal.
    static XoGeVector3d gOrthoVector(const XoGeVector3d& normal);
};

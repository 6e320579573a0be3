#pragma once

#include <vector>

#include "host/ge/Matrix3d.h"

class XoGeLinearEnt3d;

// An unbounded plane with its own right-handed frame of unit axes: the world XY plane at first.
class XoGePlane {
public:
    XoGePlane() = default;
    // The first axis keeps its direction, the second is turned within the plane to a right angle. Parallel axes give
    // the plane across the first one.
    XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& first, const XoGeVector3d& second);
    // First axis by the arbitrary-axis rule; a zero normal means the Z axis.
    XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& normal);

    const XoGePoint3d& origin() const { return m_origin; }
    const XoGeVector3d& xAxis() const { return m_xAxis; }
    const XoGeVector3d& yAxis() const { return m_yAxis; }
    const XoGeVector3d& normal() const { return m_normal; }
    void getCoordSystem(XoGePoint3d& origin, XoGeVector3d& first, XoGeVector3d& second) const;

    double signedDistanceTo(const XoGePoint3d& point) const;  // above 0 on the side of the normal
    bool isOn(const XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    XoGePoint3d closestPoint(const XoGePoint3d& point) const;
    XoGePoint2d toPlane(const XoGePoint3d& point) const;  // of the closest point
    XoGePoint3d toWorld(const XoGePoint2d& point) const;
    bool isParallelTo(const XoGePlane& other, const XoGeTol& tol = XoGeContext::gTol) const;
    bool isCoplanarTo(const XoGePlane& other, const XoGeTol& tol = XoGeContext::gTol) const;
    // False when the line runs beside or within the plane, or ends before it.
    bool intersectWith(const XoGeLinearEnt3d& line, XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    void reverseNormal();  // the second axis turns over with it
    // A mirrored plane keeps the side its normal points to; false when it collapses.
    bool transformBy(const XoGeMatrix3d& matrix);

    // The plane of a loop of points, through the first one: the loop runs counter-clockwise about the normal. False,
    // with `plane` unchanged, when the points are collinear. Whether the points lie in it is for the caller to ask.
    static bool fit(const std::vector<XoGePoint3d>& loop, XoGePlane& plane);

private:
    XoGePoint3d m_origin;
    XoGeVector3d m_xAxis{1, 0, 0}, m_yAxis{0, 1, 0}, m_normal{0, 0, 1};
};

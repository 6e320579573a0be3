#pragma once

#include <vector>

#include "host/ge/Matrix3d.h"

class XoGeLinearEnt3d;

// An infinite plane with a right-handed frame of unit axes; initially the world XY plane.
class XoGePlane {
public:
    XoGePlane() = default;
    // The first axis keeps its direction. The second one is rotated in the plane to be perpendicular to it. If the axes
    // are parallel, the first one becomes the normal.
    XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& first, const XoGeVector3d& second);
    // The arbitrary-axis rule determines the first axis. A zero normal means the Z axis.
    XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& normal);

    const XoGePoint3d& origin() const { return m_origin; }
    const XoGeVector3d& xAxis() const { return m_xAxis; }
    const XoGeVector3d& yAxis() const { return m_yAxis; }
    const XoGeVector3d& normal() const { return m_normal; }
    void getCoordSystem(XoGePoint3d& origin, XoGeVector3d& first, XoGeVector3d& second) const;

    double signedDistanceTo(const XoGePoint3d& point) const;  // positive on the side of the normal
    bool isOn(const XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    XoGePoint3d closestPoint(const XoGePoint3d& point) const;
    XoGePoint2d toPlane(const XoGePoint3d& point) const;  // plane coordinates of the closest point
    XoGePoint3d toWorld(const XoGePoint2d& point) const;
    bool isParallelTo(const XoGePlane& other, const XoGeTol& tol = XoGeContext::gTol) const;
    // Returns false if the line is parallel to the plane or ends before it.
    bool intersectWith(const XoGeLinearEnt3d& line, XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    void reverseNormal();  // also reverses the second axis
    // The normal of a mirrored plane still points to the same side of the geometry. Returns false, without a change, if
    // the matrix makes the axes parallel.
    bool transformBy(const XoGeMatrix3d& matrix);

    // Computes the plane of a loop of points. It contains the first point, and the loop runs counter-clockwise about
    // its normal. Returns false, without changing `plane`, if the points are collinear. Does not check whether the
    // other points are in the plane.
    static bool fit(const std::vector<XoGePoint3d>& loop, XoGePlane& plane);

private:
    XoGePoint3d m_origin;
    XoGeVector3d m_xAxis{1, 0, 0}, m_yAxis{0, 1, 0}, m_normal{0, 0, 1};
};

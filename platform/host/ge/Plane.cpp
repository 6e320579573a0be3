/*
 * Builds a plane from a point with a normal or two axes, then measures against it, intersects it
 * with lines, transforms it and fits it to loops. The constructors set up perpendicular unit axes,
 * and the other methods rely on this: a plain dot product already gives a distance or a
 * coordinate. Operations that can fail return false and leave their output, or the plane itself,
 * as it was.
 */
#include "host/ge/Plane.h"

#include "host/ge/Curves3d.h"

XoGePlane::XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& normal) : m_origin(origin) {
    m_normal = normal.normal();
    // Normalizing a zero vector gives exactly zero, so no tolerance is needed here.
    if (m_normal.lengthSqrd() == 0)
        m_normal = XoGeVector3d::kZAxis;
    m_xAxis = XoGeContext::gOrthoVector(m_normal);
    m_yAxis = m_normal.crossProduct(m_xAxis);
}

XoGePlane::XoGePlane(const XoGePoint3d& origin, const XoGeVector3d& first, const XoGeVector3d& second)
    : XoGePlane(origin, first.isParallelTo(second) ? first : first.crossProduct(second)) {
    // With parallel or zero axes the frame from the other constructor stays. If one axis is zero,
    // so is the cross product, and the normal becomes the Z axis.
    if (!first.isParallelTo(second) && !first.isZeroLength() && !second.isZeroLength()) {
        m_xAxis = first.normal();
        m_yAxis = m_normal.crossProduct(m_xAxis);
    }
}

void XoGePlane::getCoordSystem(XoGePoint3d& origin, XoGeVector3d& first, XoGeVector3d& second) const {
    origin = m_origin, first = m_xAxis, second = m_yAxis;
}
double XoGePlane::signedDistanceTo(const XoGePoint3d& point) const {
    return (point - m_origin).dotProduct(m_normal);
}
bool XoGePlane::isOn(const XoGePoint3d& point, const XoGeTol& tol) const {
    return std::abs(signedDistanceTo(point)) <= tol.at(point).equalPoint;
}
XoGePoint3d XoGePlane::closestPoint(const XoGePoint3d& point) const {
    return point - m_normal * signedDistanceTo(point);
}
XoGePoint2d XoGePlane::toPlane(const XoGePoint3d& point) const {
    const XoGeVector3d offset = point - m_origin;
    return {offset.dotProduct(m_xAxis), offset.dotProduct(m_yAxis)};
}
XoGePoint3d XoGePlane::toWorld(const XoGePoint2d& point) const {
    return m_origin + m_xAxis * point.x + m_yAxis * point.y;
}
bool XoGePlane::isParallelTo(const XoGePlane& other, const XoGeTol& tol) const {
    return m_normal.isParallelTo(other.m_normal, tol);
}

bool XoGePlane::intersectWith(const XoGeLinearEnt3d& line, XoGePoint3d& point, const XoGeTol& tol) const {
    const double length = line.direction().length();
    const double slope = line.direction().dotProduct(m_normal);
    // Scaling by the length makes this a test of the angle. It also catches a direction of zero
    // length, which would otherwise be a divisor below.
    if (std::abs(slope) <= tol.equalVector * length)
        return false;
    const double parameter = -signedDistanceTo(line.pointOnLine()) / slope;
    // The parameter counts direction lengths, so the point tolerance is converted to that unit.
    if (!line.interval().contains(parameter, tol.equalPoint / length))
        return false;
    point = line.evalPoint(parameter);
    return true;
}

void XoGePlane::reverseNormal() {
    m_normal = -m_normal;
    // Reversing one axis along with the normal keeps the frame right-handed.
    m_yAxis = -m_yAxis;
}

bool XoGePlane::transformBy(const XoGeMatrix3d& matrix) {
    const XoGeVector3d x = matrix * m_xAxis, y = matrix * m_yAxis;
    if (x.isParallelTo(y) || x.isZeroLength() || y.isZeroLength())
        return false;
    // A reflection puts the cross product of the moved axes on the wrong side. Mirroring the XY
    // plane in Z keeps x and y, and negating y gives the normal (0, 0, -1), as wanted.
    const bool mirrored = matrix.det() < 0;
    *this = XoGePlane(matrix * m_origin, x, mirrored ? -y : y);
    return true;
}

bool XoGePlane::fit(const std::vector<XoGePoint3d>& loop, XoGePlane& plane) {
    XoGeVector3d area;
    double size = 0;
    for (size_t i = 1; i < loop.size(); ++i) {
        const XoGeVector3d offset = loop[i] - loop[0];
        size = std::max(size, offset.length());
        if (i > 1)
            area += (loop[i - 1] - loop[0]).crossProduct(offset);
    }
    // The area vector is twice the loop's area, so dividing it by the size would give a width. The
    // negated comparison also rejects NaN and loops with fewer than three points.
    if (!(area.length() > XoGeContext::gTol.equalPoint * size))
        return false;
    plane = XoGePlane(loop[0], area);
    return true;
}

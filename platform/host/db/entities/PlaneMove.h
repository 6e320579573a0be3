// Describes how a matrix transforms geometry in a plane. All flat entities use it to transform themselves.
//
// The new normal points to the side to which the matrix moves the old one. Mirroring within the plane therefore keeps
// the normal but reverses directions of rotation; isMirrored then returns true.
#pragma once

#include "host/ge/Matrix3d.h"

class XoDbPlaneMove {
public:
    XoDbPlaneMove(const XoGeMatrix3d& matrix, const XoGeVector3d& normal);

    bool isValid() const { return m_isValid; }  // false if the matrix flattens the plane to a line or point
    const XoGeVector3d& normal() const { return m_normal; }
    bool isMirrored() const { return m_isMirrored; }
    bool isEven() const { return m_isEven; }              // whether circles stay circles
    double scale() const { return m_scale; }              // of lengths along the old X axis
    double heightScale() const { return m_heightScale; }  // of lengths along the normal

    // Converts from the coordinate system of the old normal to that of the new one; z is the elevation.
    XoGePoint3d operator*(const XoGePoint3d& point) const { return m_map * point; }
    XoGePoint2d operator*(const XoGePoint2d& point) const {
        return (m_map * XoGePoint3d(point.x, point.y, 0)).convert2d();
    }
    double angle(double angle) const;  // converts the angle of a direction in the plane

private:
    XoGeMatrix3d m_map;
    XoGeVector3d m_normal;
    double m_scale = 1, m_heightScale = 1;
    bool m_isValid = false, m_isMirrored = false, m_isEven = false;
};

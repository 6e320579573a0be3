// How a matrix moves what lies in a plane. Everything flat transforms itself with it.
//
// The new normal stays on the side to which the matrix takes the old one, so a mirror image within the plane keeps its
// normal; `isMirrored` then tells that senses of rotation turn over.
#pragma once

#include "host/ge/Matrix3d.h"

class XoDbPlaneMove {
public:
    XoDbPlaneMove(const XoGeMatrix3d& matrix, const XoGeVector3d& normal);

    bool isValid() const { return m_isValid; }  // false when the plane collapses
    const XoGeVector3d& normal() const { return m_normal; }
    bool isMirrored() const { return m_isMirrored; }
    bool isEven() const { return m_isEven; }              // circles stay circles
    double scale() const { return m_scale; }              // of lengths along the old X axis
    double heightScale() const { return m_heightScale; }  // of lengths along the normal

    // From the coordinates of the old plane to those of the new one; z is the elevation.
    XoGePoint3d operator*(const XoGePoint3d& point) const { return m_map * point; }
    XoGePoint2d operator*(const XoGePoint2d& point) const {
        return (m_map * XoGePoint3d(point.x, point.y, 0)).convert2d();
    }
    double angle(double angle) const;  // of a direction in the plane

private:
    XoGeMatrix3d m_map;
    XoGeVector3d m_normal;
    double m_scale = 1, m_heightScale = 1;
    bool m_isValid = false, m_isMirrored = false, m_isEven = false;
};

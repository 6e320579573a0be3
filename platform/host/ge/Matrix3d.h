#pragma once

#include "host/ge/PointsAndVectors.h"

class XoGeLine3d;

// A 4 x 4 transformation of column vectors: A * B applies B first. It can contain a reflection.
class XoGeMatrix3d {
public:
    double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    constexpr XoGeMatrix3d() = default;
    static const XoGeMatrix3d kIdentity;
    double operator()(int row, int column) const { return entry[row][column]; }
    double& operator()(int row, int column) { return entry[row][column]; }

    XoGeMatrix3d operator*(const XoGeMatrix3d& right) const;
    XoGePoint3d operator*(const XoGePoint3d& point) const;  // divides by w if the last row is not (0, 0, 0, 1)
    XoGeVector3d operator*(const XoGeVector3d& vector) const;
    XoGeMatrix3d& postMultBy(const XoGeMatrix3d& right) { return *this = *this * right; }
    XoGeMatrix3d& preMultBy(const XoGeMatrix3d& left) { return *this = left * *this; }

    double det() const;            // of the 3 x 3 part
    XoGeMatrix3d inverse() const;  // the identity for a singular matrix
    bool isSingular(const XoGeTol& tol = XoGeContext::gTol) const;
    bool isEqualTo(const XoGeMatrix3d& other, const XoGeTol& tol = XoGeContext::gTol) const;
    // Returns whether the matrix keeps right angles and scales all directions equally.
    bool isScaledOrtho(const XoGeTol& tol = XoGeContext::gTol) const;
    double scale() const;  // length of the longest axis

    // Sets the columns to the axes and the origin, so that the matrix maps from this frame to world coordinates.
    XoGeMatrix3d& setCoordSystem(const XoGePoint3d& origin, const XoGeVector3d& x, const XoGeVector3d& y,
                                 const XoGeVector3d& z);
    void getCoordSystem(XoGePoint3d& origin, XoGeVector3d& x, XoGeVector3d& y, XoGeVector3d& z) const;
    XoGeVector3d translation() const { return {entry[0][3], entry[1][3], entry[2][3]}; }

    static XoGeMatrix3d translation(const XoGeVector3d& offset);
    static XoGeMatrix3d rotation(double angle, const XoGeVector3d& axis, const XoGePoint3d& centre = {});
    static XoGeMatrix3d scaling(double factor, const XoGePoint3d& centre = {});
    static XoGeMatrix3d scaling(const XoGeScale3d& factors, const XoGePoint3d& centre = {});
    static XoGeMatrix3d mirroring(const XoGeLine3d& axis);  // half a turn about the line
    static XoGeMatrix3d mirroring(const XoGePoint3d& onPlane, const XoGeVector3d& planeNormal);
    static XoGeMatrix3d worldToPlane(const XoGePlane& plane);
    static XoGeMatrix3d planeToWorld(const XoGePlane& plane);
    static XoGeMatrix3d planeToWorld(const XoGeVector3d& normal);  // arbitrary-axis frame at the world origin
};

// Homogeneous coordinates for the software camera.
#pragma once

#include "host/ge/PointsAndVectors.h"

// A 4 x 4 matrix that acts on column vectors, so A * B applies B first. A new matrix is all zeros.
class ZelGsMatrix {
public:
    double entry[4][4] = {};

    static ZelGsMatrix scale(double x, double y, double z);
    static ZelGsMatrix translation(const XoGeVector3d& offset);
    // Maps world coordinates into the frame. The axes may have any length.
    static ZelGsMatrix frame(const XoGePoint3d& origin, const XoGeVector3d& x, const XoGeVector3d& y,
                             const XoGeVector3d& z);

    ZelGsMatrix operator*(const ZelGsMatrix& right) const;
    ZelGsMatrix transposed() const;
};

struct ZelGsVector4d {
    double x = 0, y = 0, z = 0, w = 0;

    ZelGsVector4d operator*(double factor) const { return {x * factor, y * factor, z * factor, w * factor}; }
};

struct ZelGsPoint4d {
    double x = 0, y = 0, z = 0, w = 0;

    ZelGsPoint4d() = default;
    ZelGsPoint4d(double x, double y, double z, double w) : x(x), y(y), z(z), w(w) {}
    ZelGsPoint4d(const ZelGsMatrix& matrix, const XoGePoint3d& point);

    ZelGsVector4d operator-(const ZelGsPoint4d& p) const { return {x - p.x, y - p.y, z - p.z, w - p.w}; }
    ZelGsPoint4d operator+(const ZelGsVector4d& v) const { return {x + v.x, y + v.y, z + v.z, w + v.w}; }
};

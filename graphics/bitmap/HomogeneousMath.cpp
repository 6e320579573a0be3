/*
 * Supplies the basic transforms, their product and the application of a matrix to a point, whose
 * fourth coordinate counts as 1. Offsets stand in the last column and the axes of a frame in the
 * rows, which fits column vectors.
 */
#include "graphics/bitmap/HomogeneousMath.h"

ZelGsMatrix ZelGsMatrix::scale(double x, double y, double z) {
    return {{{x, 0, 0, 0}, {0, y, 0, 0}, {0, 0, z, 0}, {0, 0, 0, 1}}};
}

ZelGsMatrix ZelGsMatrix::translation(const XoGeVector3d& offset) {
    return {{{1, 0, 0, offset.x}, {0, 1, 0, offset.y}, {0, 0, 1, offset.z}, {0, 0, 0, 1}}};
}

ZelGsMatrix ZelGsMatrix::frame(const XoGePoint3d& origin, const XoGeVector3d& x, const XoGeVector3d& y,
                               const XoGeVector3d& z) {
    const XoGeVector3d a = x.normal(), b = y.normal(), c = z.normal();
    const ZelGsMatrix rotation{{{a.x, a.y, a.z, 0}, {b.x, b.y, b.z, 0}, {c.x, c.y, c.z, 0}, {0, 0, 0, 1}}};
    // The shift must act before the rotation, so that the origin itself lands on zero whatever the
    // axes are.
    return rotation * translation(-origin.asVector());
}

ZelGsMatrix ZelGsMatrix::operator*(const ZelGsMatrix& right) const {
    // The sums below rely on the new matrix being all zeros.
    ZelGsMatrix product;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            for (int k = 0; k < 4; ++k)
                product.entry[row][column] += entry[row][k] * right.entry[k][column];
    return product;
}

ZelGsMatrix ZelGsMatrix::transposed() const {
    ZelGsMatrix result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result.entry[row][column] = entry[column][row];
    return result;
}

ZelGsPoint4d::ZelGsPoint4d(const ZelGsMatrix& matrix, const XoGePoint3d& point) {
    const auto times = [&point](const double(&row)[4]) {
        // The last entry is the offset. With a last row of 0, 0, 0, 1 the result has w = 1; a
        // perspective row makes w depend on the depth.
        return row[0] * point.x + row[1] * point.y + row[2] * point.z + row[3];
    };
    *this = {times(matrix.entry[0]), times(matrix.entry[1]), times(matrix.entry[2]), times(matrix.entry[3])};
}

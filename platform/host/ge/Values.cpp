// Implements points, vectors, scale factors, matrices and boxes.
#include <numbers>

#include "host/ge/ArcRange.h"
#include "host/ge/Curves3d.h"

// Shared by all calls that pass no tolerance of their own.
XoGeTol XoGeContext::gTol;

const XoGeVector2d XoGeVector2d::kIdentity(0, 0);
const XoGeVector2d XoGeVector2d::kXAxis(1, 0);
const XoGeVector2d XoGeVector2d::kYAxis(0, 1);
const XoGePoint2d XoGePoint2d::kOrigin(0, 0);
const XoGeVector3d XoGeVector3d::kIdentity(0, 0, 0);
const XoGeVector3d XoGeVector3d::kXAxis(1, 0, 0);
const XoGeVector3d XoGeVector3d::kYAxis(0, 1, 0);
const XoGeVector3d XoGeVector3d::kZAxis(0, 0, 1);
const XoGePoint3d XoGePoint3d::kOrigin(0, 0, 0);
const XoGeMatrix3d XoGeMatrix3d::kIdentity;

namespace {

// Adds at most one turn, so the angle must not be below minus one turn. A tiny negative angle such
// as -1e-20 rounds to exactly a full turn when that is added, and the second test turns this into
// 0, which keeps the result below a full turn.
double normalizedAngle(double angle) {
    if (angle < 0)
        angle += kFullTurn;
    return angle >= kFullTurn ? 0 : angle;
}

// Computes both unit vectors. Returns false if one of the vectors has no length.
template <class Vector>
bool units(const Vector& a, const Vector& b, const XoGeTol& tol, Vector& unitA, Vector& unitB) {
    // Without a length there is no direction to compare. The outputs stay untouched then, so
    // callers must test the result before they use them.
    if (a.isZeroLength(tol) || b.isZeroLength(tol))
        return false;
    unitA = a / a.length();
    unitB = b / b.length();
    return true;
}

}  // namespace

XoGeTol XoGeTol::at(const XoGePoint3d& p) const {
    // Doubles carry about 16 digits, so this leaves room for the errors of several operations.
    // With the default tolerance it takes effect beyond coordinates of 10,000: at 1,000,000 the
    // tolerance is 1e-8 instead of 1e-10. Directions do not depend on the position, so equalVector
    // stays.
    constexpr double kGrain = 1e-14;
    return {std::max(equalPoint, kGrain * std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)})), equalVector};
}
XoGeTol XoGeTol::at(const XoGePoint2d& p) const {
    return at(XoGePoint3d(p.x, p.y, 0));
}

XoGeVector3d XoGeContext::gOrthoVector(const XoGeVector3d& normal) {
    // Close to the Z axis, a cross product with Z would be almost zero and its direction
    // unreliable, so the Y axis takes its place. Entities that store only a normal depend on this
    // choice: another limit would turn their X axis.
    constexpr double kNearZ = 1.0 / 64;
    const XoGeVector3d unit = normal.normal();
    const bool nearZ = std::abs(unit.x) < kNearZ && std::abs(unit.y) < kNearZ;
    // The normal (0, 0, 1) gives Y cross Z = (1, 0, 0), and (1, 0, 0) gives Z cross X = (0, 1, 0).
    // The product is shorter than 1 unless the two are perpendicular, so it is normalized again. A
    // zero normal passes through as zero.
    return (nearZ ? XoGeVector3d::kYAxis : XoGeVector3d::kZAxis).crossProduct(unit).normal();
}

double XoGeVector2d::length() const {
    // hypot avoids overflow and underflow of the squares.
    return std::hypot(x, y);
}
XoGeVector2d XoGeVector2d::normal() const {
    const double size = length();
    return size > 0 ? *this / size : XoGeVector2d();
}
double XoGeVector2d::angle() const {
    // atan2 returns negative angles below the X axis: (0, -1) gives minus a quarter turn, which
    // becomes three quarters. The zero vector gives 0.
    return normalizedAngle(std::atan2(y, x));
}
double XoGeVector2d::angleTo(const XoGeVector2d& v) const {
    // The cross product is proportional to the sine and the dot product to the cosine, with the
    // same factor, so nothing has to be normalized. Unlike an arc cosine, this stays accurate near
    // 0 and half a turn. The absolute value drops the side on which `v` lies.
    return std::atan2(std::abs(crossProduct(v)), dotProduct(v));
}
XoGeVector2d XoGeVector2d::rotateBy(double angle) const {
    // Positive angles turn counter-clockwise: a quarter turn takes (1, 0) to (0, 1).
    const double c = std::cos(angle), s = std::sin(angle);
    return {c * x - s * y, s * x + c * y};
}
bool XoGeVector2d::isZeroLength(const XoGeTol& tol) const {
    return length() <= tol.equalVector;
}
bool XoGeVector2d::isEqualTo(const XoGeVector2d& v, const XoGeTol& tol) const {
    return (*this - v).length() <= tol.equalVector;
}
bool XoGeVector2d::isParallelTo(const XoGeVector2d& v, const XoGeTol& tol) const {
    XoGeVector2d a, b;
    // For unit vectors the cross product is the sine of the angle, so equalVector is in effect an
    // angle in radians here. The sine is also zero at half a turn, which is why opposite vectors
    // pass.
    return units(*this, v, tol, a, b) && std::abs(a.crossProduct(b)) <= tol.equalVector;
}
bool XoGeVector2d::isCodirectionalTo(const XoGeVector2d& v, const XoGeTol& tol) const {
    // The dot product of parallel vectors is clearly positive or negative, so its sign is enough
    // to tell the same direction from the opposite one.
    return isParallelTo(v, tol) && dotProduct(v) > 0;
}
bool XoGeVector2d::isPerpendicularTo(const XoGeVector2d& v, const XoGeTol& tol) const {
    XoGeVector2d a, b;
    return units(*this, v, tol, a, b) && std::abs(a.dotProduct(b)) <= tol.equalVector;
}
bool XoGePoint2d::isEqualTo(const XoGePoint2d& p, const XoGeTol& tol) const {
    // The tolerance follows the coordinates of `p`, so it is larger for points far from the
    // origin.
    return distanceTo(p) <= tol.at(p).equalPoint;
}

double XoGeVector3d::length() const {
    // The squares stay in range for all coordinates in use: even kXoGeEndless gives only 1e40.
    return std::sqrt(lengthSqrd());
}
XoGeVector3d XoGeVector3d::normal() const {
    const double size = length();
    return size > 0 ? *this / size : XoGeVector3d();
}
double XoGeVector3d::angleTo(const XoGeVector3d& v) const {
    return std::atan2(crossProduct(v).length(), dotProduct(v));
}
double XoGeVector3d::angleTo(const XoGeVector3d& v, const XoGeVector3d& axis) const {
    const double angle = angleTo(v);
    // A cross product that points against the axis means that the way from this vector to `v` is
    // longer than half a turn. From X to -Y about Z it is (0, 0, -1), so the quarter turn becomes
    // three quarters. Normalizing turns a result that rounds to a full turn into 0.
    return crossProduct(v).dotProduct(axis) < 0 ? normalizedAngle(kFullTurn - angle) : angle;
}
double XoGeVector3d::angleOnPlane(const XoGePlane& plane) const {
    // The two dot products are the vector's coordinates in the plane. The part along the normal is
    // ignored, and a vector without any other part gives 0.
    return XoGeVector2d(dotProduct(plane.xAxis()), dotProduct(plane.yAxis())).angle();
}
XoGeVector3d XoGeVector3d::rotateBy(double angle, const XoGeVector3d& axis) const {
    const XoGeVector3d unit = axis.normal();
    const double c = std::cos(angle), s = std::sin(angle);
    // Rodrigues' formula: the part along the axis stays, and the rest turns about it by the
    // right-hand rule. The axis needs a length, because with a zero axis only the cosine term
    // would remain.
    return *this * c + unit.crossProduct(*this) * s + unit * (unit.dotProduct(*this) * (1 - c));
}
XoGeVector3d XoGeVector3d::orthoProject(const XoGeVector3d& planeNormal) const {
    const XoGeVector3d unit = planeNormal.normal();
    // A zero normal leaves the vector unchanged.
    return *this - unit * dotProduct(unit);
}
XoGeVector3d XoGeVector3d::perpVector() const {
    return XoGeContext::gOrthoVector(*this);
}
XoGeVector3d& XoGeVector3d::transformBy(const XoGeMatrix3d& matrix) {
    return *this = matrix * *this;
}
bool XoGeVector3d::isZeroLength(const XoGeTol& tol) const {
    return length() <= tol.equalVector;
}
bool XoGeVector3d::isEqualTo(const XoGeVector3d& v, const XoGeTol& tol) const {
    return (*this - v).length() <= tol.equalVector;
}
bool XoGeVector3d::isParallelTo(const XoGeVector3d& v, const XoGeTol& tol) const {
    XoGeVector3d a, b;
    // The length of the cross product of two unit vectors is the sine of their angle, so this
    // corresponds to the test in two dimensions.
    return units(*this, v, tol, a, b) && a.crossProduct(b).length() <= tol.equalVector;
}
bool XoGeVector3d::isCodirectionalTo(const XoGeVector3d& v, const XoGeTol& tol) const {
    return isParallelTo(v, tol) && dotProduct(v) > 0;
}
bool XoGeVector3d::isPerpendicularTo(const XoGeVector3d& v, const XoGeTol& tol) const {
    XoGeVector3d a, b;
    return units(*this, v, tol, a, b) && std::abs(a.dotProduct(b)) <= tol.equalVector;
}

XoGePoint3d& XoGePoint3d::transformBy(const XoGeMatrix3d& matrix) {
    return *this = matrix * *this;
}
XoGePoint3d XoGePoint3d::orthoProject(const XoGePlane& plane) const {
    return plane.closestPoint(*this);
}
XoGePoint3d XoGePoint3d::project(const XoGePlane& plane, const XoGeVector3d& direction) const {
    const XoGeVector3d unit = direction.normal();
    // The distance gained per unit of travel along the direction. Near zero the target would be
    // infinitely far away or undefined; a zero direction also ends here.
    const double slope = unit.dotProduct(plane.normal());
    if (std::abs(slope) <= XoGeContext::gTol.equalVector)
        return *this;
    // Works for either sense of the direction, since the signs cancel. From (0, 0, 10) along (1,
    // 0, -1) to the XY plane the slope is -0.707, the travel 14.14, and the result (10, 0, 0).
    return *this - unit * (plane.signedDistanceTo(*this) / slope);
}
bool XoGePoint3d::isEqualTo(const XoGePoint3d& p, const XoGeTol& tol) const {
    return distanceTo(p) <= tol.at(p).equalPoint;
}

bool XoGeScale3d::isEqualTo(const XoGeScale3d& s, const XoGeTol& tol) const {
    // The differences are treated as a vector, so the tolerance applies to all three factors
    // together.
    return XoGeVector3d(sx - s.sx, sy - s.sy, sz - s.sz).length() <= tol.equalVector;
}

// The right matrix acts first: (A * B) * p equals A * (B * p). The sums go into a separate matrix
// because the entries of both operands are still being read.
XoGeMatrix3d XoGeMatrix3d::operator*(const XoGeMatrix3d& right) const {
    XoGeMatrix3d result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            double sum = 0;
            for (int k = 0; k < 4; ++k)
                sum += entry[row][k] * right.entry[k][column];
            result.entry[row][column] = sum;
        }
    return result;
}
XoGePoint3d XoGeMatrix3d::operator*(const XoGePoint3d& p) const {
    const auto row = [&](int i) { return entry[i][0] * p.x + entry[i][1] * p.y + entry[i][2] * p.z + entry[i][3]; };
    const double w = row(3);
    // The last row gives 1 unless the matrix is a projection, so ordinary transformations skip the
    // division. A point with w = 0 has no finite image, and its coordinates are returned
    // undivided.
    return w == 1 || w == 0 ? XoGePoint3d(row(0), row(1), row(2)) : XoGePoint3d(row(0) / w, row(1) / w, row(2) / w);
}
XoGeVector3d XoGeMatrix3d::operator*(const XoGeVector3d& v) const {
    // Leaves out the fourth column, so a translation does not change a vector.
    const auto row = [&](int i) { return entry[i][0] * v.x + entry[i][1] * v.y + entry[i][2] * v.z; };
    return {row(0), row(1), row(2)};
}
double XoGeMatrix3d::det() const {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    // The signed volume of the box that the unit cube turns into. It covers the three axes only,
    // not the translation or the last row. A negative value means that the matrix mirrors.
    return x.crossProduct(y).dotProduct(z);
}
bool XoGeMatrix3d::isSingular(const XoGeTol& tol) const {
    // The determinant contains the scale three times, so the limit is squared to let small scales
    // pass. A scale of 1e-6 gives 1e-18, which is above the default limit of 1e-20.
    return std::abs(det()) <= tol.equalVector * tol.equalVector;
}

XoGeMatrix3d XoGeMatrix3d::inverse() const {
    // Gauss-Jordan elimination with the largest pivot, which also works for projections.
    XoGeMatrix3d left = *this, right;
    // Each pass turns one column of `left` into that of the identity. `right` starts as the
    // identity and goes through the same row operations, so it ends up as the inverse.
    for (int column = 0; column < 4; ++column) {
        int pivot = column;
        for (int row = column + 1; row < 4; ++row)
            if (std::abs(left.entry[row][column]) > std::abs(left.entry[pivot][column]))
                pivot = row;
        // All candidates in the column are zero, so there is no inverse. The caller gets a default
        // matrix and no other sign of it; isSingular() can tell beforehand.
        if (left.entry[pivot][column] == 0)
            return {};
        std::swap(left.entry[pivot], left.entry[column]);
        std::swap(right.entry[pivot], right.entry[column]);
        const double factor = 1 / left.entry[column][column];
        for (int k = 0; k < 4; ++k)
            left.entry[column][k] *= factor, right.entry[column][k] *= factor;
        for (int row = 0; row < 4; ++row) {
            // Copied, because the loop below overwrites this entry when it reaches the pivot
            // column.
            const double share = left.entry[row][column];
            // The pivot row must not be subtracted from itself, which would clear it.
            if (row == column || share == 0)
                continue;
            for (int k = 0; k < 4; ++k) {
                left.entry[row][k] -= share * left.entry[column][k];
                right.entry[row][k] -= share * right.entry[column][k];
            }
        }
    }
    return right;
}
// The fourth column holds the translation, which is compared as a length. The other entries are
// factors and use equalVector.
bool XoGeMatrix3d::isEqualTo(const XoGeMatrix3d& other, const XoGeTol& tol) const {
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            if (std::abs(entry[row][column] - other.entry[row][column]) >
                (column == 3 ? tol.equalPoint : tol.equalVector))
                return false;
    return true;
}
bool XoGeMatrix3d::isScaledOrtho(const XoGeTol& tol) const {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    // The first axis sets the size, and the others may differ from it only in proportion, so the
    // test works at any scale. Reflections pass too, since the sign of the determinant is not
    // examined. An axis of zero length fails the tests for right angles.
    const double size = x.length();
    return x.isPerpendicularTo(y, tol) && y.isPerpendicularTo(z, tol) && z.isPerpendicularTo(x, tol) &&
           std::abs(y.length() - size) <= tol.equalVector * size &&
           std::abs(z.length() - size) <= tol.equalVector * size;
}
double XoGeMatrix3d::scale() const {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    // For uneven scales this is the largest stretch of an axis. It is a length and thus never
    // negative, even for a reflection.
    return std::max({x.length(), y.length(), z.length()});
}
XoGeMatrix3d& XoGeMatrix3d::setCoordSystem(const XoGePoint3d& origin, const XoGeVector3d& x, const XoGeVector3d& y,
                                           const XoGeVector3d& z) {
    // The axes become columns, so multiplying by (1, 0, 0) gives `x`. The last row makes the
    // matrix affine, whatever it held before.
    const double rows[4][4] = {
        {x.x, y.x, z.x, origin.x}, {x.y, y.y, z.y, origin.y}, {x.z, y.z, z.z, origin.z}, {0, 0, 0, 1}};
    std::memcpy(entry, rows, sizeof entry);
    return *this;
}
void XoGeMatrix3d::getCoordSystem(XoGePoint3d& origin, XoGeVector3d& x, XoGeVector3d& y, XoGeVector3d& z) const {
    const auto column = [&](int i) { return XoGeVector3d(entry[0][i], entry[1][i], entry[2][i]); };
    x = column(0), y = column(1), z = column(2);
    // A column is read as a vector, and adding it to the origin turns it into a point.
    origin = XoGePoint3d() + column(3);
}
XoGeMatrix3d XoGeMatrix3d::translation(const XoGeVector3d& offset) {
    return XoGeMatrix3d().setCoordSystem(XoGePoint3d() + offset, XoGeVector3d::kXAxis, XoGeVector3d::kYAxis,
                                         XoGeVector3d::kZAxis);
}
XoGeMatrix3d XoGeMatrix3d::rotation(double angle, const XoGeVector3d& axis, const XoGePoint3d& centre) {
    const auto turned = [&](const XoGeVector3d& v) { return v.rotateBy(angle, axis); };
    // The offset keeps the centre in place. For half a turn about Z through (5, 0, 0), the centre
    // turns to (-5, 0, 0), the offset is (10, 0, 0), and their sum is the centre again.
    return XoGeMatrix3d().setCoordSystem(centre - turned(centre.asVector()), turned(XoGeVector3d::kXAxis),
                                         turned(XoGeVector3d::kYAxis), turned(XoGeVector3d::kZAxis));
}
XoGeMatrix3d XoGeMatrix3d::scaling(double factor, const XoGePoint3d& centre) {
    return scaling(XoGeScale3d(factor), centre);
}
XoGeMatrix3d XoGeMatrix3d::scaling(const XoGeScale3d& f, const XoGePoint3d& c) {
    // The offset again fixes the centre: a factor of 3 about x = 2 has the offset 2 - 6 = -4, and
    // 3 * 2 - 4 = 2.
    return XoGeMatrix3d().setCoordSystem({c.x - c.x * f.sx, c.y - c.y * f.sy, c.z - c.z * f.sz}, {f.sx, 0, 0},
                                         {0, f.sy, 0}, {0, 0, f.sz});
}
XoGeMatrix3d XoGeMatrix3d::mirroring(const XoGeLine3d& axis) {
    // In space, mirroring in a line is half a turn about it. The determinant therefore stays
    // positive, unlike that of mirroring in a plane.
    return rotation(std::numbers::pi, axis.direction(), axis.pointOnLine());
}
XoGeMatrix3d XoGeMatrix3d::mirroring(const XoGePoint3d& onPlane, const XoGeVector3d& planeNormal) {
    const XoGeVector3d unit = planeNormal.normal();
    // Taking away the part along the normal once would end on the plane; taking it away twice ends
    // as far behind it.
    const auto mirrored = [&](const XoGeVector3d& v) { return v - unit * (2 * v.dotProduct(unit)); };
    return XoGeMatrix3d().setCoordSystem(onPlane - mirrored(onPlane.asVector()), mirrored(XoGeVector3d::kXAxis),
                                         mirrored(XoGeVector3d::kYAxis), mirrored(XoGeVector3d::kZAxis));
}
XoGeMatrix3d XoGeMatrix3d::planeToWorld(const XoGePlane& plane) {
    // Maps plane coordinates (x, y, 0) to the same point as toWorld(), and z to the distance along
    // the normal.
    return XoGeMatrix3d().setCoordSystem(plane.origin(), plane.xAxis(), plane.yAxis(), plane.normal());
}
XoGeMatrix3d XoGeMatrix3d::worldToPlane(const XoGePlane& plane) {
    // The axes of a plane are perpendicular unit vectors, so the inverse exists.
    return planeToWorld(plane).inverse();
}
XoGeMatrix3d XoGeMatrix3d::planeToWorld(const XoGeVector3d& normal) {
    // The frame depends on the normal alone and has its origin at the world origin. The normal
    // must not be zero, or all three axes would be zero.
    const XoGeVector3d z = normal.normal(), x = XoGeContext::gOrthoVector(normal);
    return XoGeMatrix3d().setCoordSystem({}, x, z.crossProduct(x), z);
}

void XoDbExtents::addPoint(const XoGePoint3d& p) {
    m_min = {std::min(m_min.x, p.x), std::min(m_min.y, p.y), std::min(m_min.z, p.z)};
    m_max = {std::max(m_max.x, p.x), std::max(m_max.y, p.y), std::max(m_max.z, p.z)};
}
void XoDbExtents::addExt(const XoDbExtents& box) {
    // The limits of an empty box are not real points and must not be added.
    if (!box.isEmpty()) {
        addPoint(box.m_min);
        addPoint(box.m_max);
    }
}
// Encloses the moved corners in a new box along the axes, so rotations make it grow. A unit square
// turned by 45 degrees gets a box 1.41 wide, and turning that back gives a width of 2.
// Transforming once with a combined matrix is therefore tighter than several steps.
void XoDbExtents::transformBy(const XoGeMatrix3d& matrix) {
    if (isEmpty())
        return;
    XoDbExtents turned;
    // Each of the three bits chooses the maximum or minimum on one axis: 5 is binary 101, so it
    // takes the largest x and z and the smallest y.
    for (int corner = 0; corner < 8; ++corner)
        turned.addPoint(matrix * XoGePoint3d(corner & 1 ? m_max.x : m_min.x, corner & 2 ? m_max.y : m_min.y,
                                             corner & 4 ? m_max.z : m_min.z));
    *this = turned;
}
bool XoDbExtents::contains(const XoGePoint3d& p, double tol) const {
    // A point is treated as a box without size.
    return meets({p, p}, tol);
}
bool XoDbExtents::meets(const XoDbExtents& b, double tol) const {
    // Boxes meet if their ranges overlap on every axis. Touching counts, even with a zero
    // tolerance, and a gap up to the tolerance is bridged.
    return m_min.x <= b.m_max.x + tol && m_min.y <= b.m_max.y + tol && m_min.z <= b.m_max.z + tol &&
           b.m_min.x <= m_max.x + tol && b.m_min.y <= m_max.y + tol && b.m_min.z <= m_max.z + tol;
}
XoDbExtents XoGeBoundBlock3d::extents() const {
    XoDbExtents box;
    for (int corner = 0; corner < 8; ++corner) {
        XoGePoint3d point = m_base;
        // Each bit adds one edge to the base, so corner 5 is the base plus edges 0 and 2. The
        // edges need not be perpendicular or follow the axes.
        for (int k = 0; k < 3; ++k)
            if (corner & 1 << k)
                point += m_edges[k];
        box.addPoint(point);
    }
    return box;
}

// Points, vectors and scale factors in two and three dimensions.
#pragma once

#include "host/ge/Tolerance.h"

// Only references to these appear below, so their headers are not needed here.
class XoGeMatrix3d;
class XoGePlane;

// A displacement in the plane, without a position. Points are a separate type so that the
// operators keep the two apart: the difference of two points is a vector, a point plus a vector is
// a point, and two points cannot be added.
class XoGeVector2d {
public:
    double x = 0, y = 0;

    constexpr XoGeVector2d() = default;
    constexpr XoGeVector2d(double x, double y) : x(x), y(y) {}
    // kIdentity is the zero vector, which changes nothing when added.
    static const XoGeVector2d kIdentity, kXAxis, kYAxis;

    constexpr XoGeVector2d operator+(const XoGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr XoGeVector2d operator-(const XoGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr XoGeVector2d operator-() const { return {-x, -y}; }
    constexpr XoGeVector2d operator*(double f) const { return {x * f, y * f}; }
    // Does not test the divisor. A zero gives infinities or NaN, which is why normal() checks the
    // length first.
    constexpr XoGeVector2d operator/(double f) const { return {x / f, y / f}; }
    // The compound operators compute the whole result before they assign it, so a vector can be
    // combined with itself: `v -= v` gives zero.
    XoGeVector2d& operator+=(const XoGeVector2d& v) { return *this = *this + v; }
    XoGeVector2d& operator-=(const XoGeVector2d& v) { return *this = *this - v; }
    XoGeVector2d& operator*=(double f) { return *this = *this * f; }

    constexpr double dotProduct(const XoGeVector2d& v) const { return x * v.x + y * v.y; }
    // Positive if `v` points to the left of this vector.
    constexpr double crossProduct(const XoGeVector2d& v) const { return x * v.y - y * v.x; }
    // Needs no square root, which is enough for comparing lengths or for testing against exactly
    // zero.
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const;
    XoGeVector2d normal() const;                                   // unit length; zero stays zero
    // Keeps the length. The cross product of a vector with its perpVector() is therefore its
    // squared length, which is never negative.
    constexpr XoGeVector2d perpVector() const { return {-y, x}; }  // a quarter turn to the left
    double angle() const;                                          // from the X axis, 0 to a full turn
    double angleTo(const XoGeVector2d& v) const;                   // 0 to half a turn
    XoGeVector2d rotateBy(double angle) const;
    // The default tolerance is read from gTol at each call, so a change of gTol affects later
    // calls. This test and isEqualTo() compare an absolute length with equalVector. The three
    // tests after them normalize both vectors first, so they measure an angle and do not depend on
    // the lengths.
    bool isZeroLength(const XoGeTol& tol = XoGeContext::gTol) const;
    bool isEqualTo(const XoGeVector2d& v, const XoGeTol& tol = XoGeContext::gTol) const;
    // Opposite vectors also count as parallel; isCodirectionalTo() excludes them. Both return
    // false if either vector has no length.
    bool isParallelTo(const XoGeVector2d& v, const XoGeTol& tol = XoGeContext::gTol) const;
    bool isCodirectionalTo(const XoGeVector2d& v, const XoGeTol& tol = XoGeContext::gTol) const;
    bool isPerpendicularTo(const XoGeVector2d& v, const XoGeTol& tol = XoGeContext::gTol) const;
};

// A position in the plane. The default is the origin.
class XoGePoint2d {
public:
    double x = 0, y = 0;

    constexpr XoGePoint2d() = default;
    constexpr XoGePoint2d(double x, double y) : x(x), y(y) {}
    static const XoGePoint2d kOrigin;

    constexpr XoGePoint2d operator+(const XoGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr XoGePoint2d operator-(const XoGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr XoGeVector2d operator-(const XoGePoint2d& p) const { return {x - p.x, y - p.y}; }
    XoGePoint2d& operator+=(const XoGeVector2d& v) { return *this = *this + v; }
    XoGePoint2d& operator-=(const XoGeVector2d& v) { return *this = *this - v; }

    constexpr XoGeVector2d asVector() const { return {x, y}; }
    // The exact distance, without a tolerance; isEqualTo() adds one that grows with the
    // coordinates.
    double distanceTo(const XoGePoint2d& p) const { return (p - *this).length(); }
    bool isEqualTo(const XoGePoint2d& p, const XoGeTol& tol = XoGeContext::gTol) const;
};

// The counterpart of XoGeVector2d in space. Without a reference direction there is no left or
// right here, so a signed angle needs an axis or a plane.
class XoGeVector3d {
public:
    double x = 0, y = 0, z = 0;

    constexpr XoGeVector3d() = default;
    constexpr XoGeVector3d(double x, double y, double z) : x(x), y(y), z(z) {}
    static const XoGeVector3d kIdentity, kXAxis, kYAxis, kZAxis;

    constexpr XoGeVector3d operator+(const XoGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr XoGeVector3d operator-(const XoGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr XoGeVector3d operator-() const { return {-x, -y, -z}; }
    constexpr XoGeVector3d operator*(double f) const { return {x * f, y * f, z * f}; }
    constexpr XoGeVector3d operator/(double f) const { return {x / f, y / f, z / f}; }
    XoGeVector3d& operator+=(const XoGeVector3d& v) { return *this = *this + v; }
    XoGeVector3d& operator-=(const XoGeVector3d& v) { return *this = *this - v; }
    XoGeVector3d& operator*=(double f) { return *this = *this * f; }

    constexpr double dotProduct(const XoGeVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
    // Perpendicular to both vectors by the right-hand rule: X cross Y is Z, and Y cross X is -Z.
    // The length is the area of the parallelogram they span, so it is zero for parallel vectors.
    constexpr XoGeVector3d crossProduct(const XoGeVector3d& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const;
    XoGeVector3d normal() const;  // unit length; zero stays zero
    // Drops z, so the result can be shorter than this vector, and zero for one along the Z axis.
    constexpr XoGeVector2d convert2d() const { return {x, y}; }

    double angleTo(const XoGeVector3d& v) const;                            // 0 to half a turn
    // Only the side to which the axis points matters, not its length. With the axis reversed, a
    // quarter turn becomes three quarters.
    double angleTo(const XoGeVector3d& v, const XoGeVector3d& axis) const;  // 0 to a full turn, about the axis
    double angleOnPlane(const XoGePlane& plane) const;  // 0 to a full turn from the plane's first axis
    XoGeVector3d rotateBy(double angle, const XoGeVector3d& axis) const;
    // Removes the part along the normal. What is left can be zero, if the vector was parallel to
    // the normal.
    XoGeVector3d orthoProject(const XoGeVector3d& planeNormal) const;
    XoGeVector3d perpVector() const;  // arbitrary-axis rule
    // Changes this vector and returns it, unlike rotateBy() and orthoProject(), which return a new
    // one. The translation of the matrix has no effect on a vector.
    XoGeVector3d& transformBy(const XoGeMatrix3d& matrix);

    bool isZeroLength(const XoGeTol& tol = XoGeContext::gTol) const;
    bool isEqualTo(const XoGeVector3d& v, const XoGeTol& tol = XoGeContext::gTol) const;
    bool isParallelTo(const XoGeVector3d& v, const XoGeTol& tol = XoGeContext::gTol) const;  // false for zero vectors
    bool isCodirectionalTo(const XoGeVector3d& v, const XoGeTol& tol = XoGeContext::gTol) const;
    bool isPerpendicularTo(const XoGeVector3d& v, const XoGeTol& tol = XoGeContext::gTol) const;
};

// A position in space. A matrix moves it with its translation, in contrast to a vector.
class XoGePoint3d {
public:
    double x = 0, y = 0, z = 0;

    constexpr XoGePoint3d() = default;
    constexpr XoGePoint3d(double x, double y, double z) : x(x), y(y), z(z) {}
    static const XoGePoint3d kOrigin;

    constexpr XoGePoint3d operator+(const XoGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr XoGePoint3d operator-(const XoGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr XoGeVector3d operator-(const XoGePoint3d& p) const { return {x - p.x, y - p.y, z - p.z}; }
    XoGePoint3d& operator+=(const XoGeVector3d& v) { return *this = *this + v; }
    XoGePoint3d& operator-=(const XoGeVector3d& v) { return *this = *this - v; }

    // The displacement from the origin to this point, for arithmetic that is only defined for
    // vectors.
    constexpr XoGeVector3d asVector() const { return {x, y, z}; }
    constexpr XoGePoint2d convert2d() const { return {x, y}; }
    double distanceTo(const XoGePoint3d& p) const { return (p - *this).length(); }
    bool isEqualTo(const XoGePoint3d& p, const XoGeTol& tol = XoGeContext::gTol) const;
    // Returns the point itself if `direction` is parallel to the plane.
    XoGePoint3d project(const XoGePlane& plane, const XoGeVector3d& direction) const;
    // Goes along the plane's normal, so unlike project() it has no parallel case and always
    // reaches the plane.
    XoGePoint3d orthoProject(const XoGePlane& plane) const;
    XoGePoint3d& transformBy(const XoGeMatrix3d& matrix);
};

// Separate factors for the three axes. The default of 1 leaves sizes unchanged.
class XoGeScale3d {
public:
    double sx = 1, sy = 1, sz = 1;

    constexpr XoGeScale3d() = default;
    // Explicit, so that a plain number is not silently taken for a scale.
    constexpr explicit XoGeScale3d(double factor) : sx(factor), sy(factor), sz(factor) {}
    constexpr XoGeScale3d(double sx, double sy, double sz) : sx(sx), sy(sy), sz(sz) {}
    // Combines the factors axis by axis, so the order of the two scales does not matter.
    constexpr XoGeScale3d operator*(const XoGeScale3d& s) const { return {sx * s.sx, sy * s.sy, sz * s.sz}; }
    // All factors must be nonzero, since each one is a divisor.
    constexpr XoGeScale3d inverse() const { return {1 / sx, 1 / sy, 1 / sz}; }
    bool isEqualTo(const XoGeScale3d& s, const XoGeTol& tol = XoGeContext::gTol) const;
};

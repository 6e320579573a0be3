// Curves in space. Arcs run counter-clockwise about their normal.
#pragma once

#include <memory>
#include <numbers>
#include <vector>

#include "host/ge/Curves2d.h"
#include "host/ge/Plane.h"

class XoGeCurve3d {
public:
    virtual ~XoGeCurve3d();

    virtual XoGeCurveKind kind() const = 0;
    virtual std::unique_ptr<XoGeCurve3d> copy() const = 0;
    virtual XoGeInterval interval() const = 0;
    virtual XoGePoint3d evalPoint(double parameter) const = 0;
    virtual XoGeVector3d derivative(double parameter, int order = 1) const = 0;
    virtual double paramOf(const XoGePoint3d& point) const = 0;  // of the closest point; the first if there are several
    virtual double length(double from, double to) const = 0;
    // Returns the parameter that is `distance` along the curve from `from`. It can be outside the interval.
    virtual double paramAtLength(double from, double distance) const = 0;
    // Returns false and changes nothing if an arc would become an ellipse.
    virtual bool transformBy(const XoGeMatrix3d& matrix) = 0;
    virtual void reverse() = 0;
    virtual XoDbExtents extents() const = 0;  // exact; limited to +-kXoGeEndless

    XoGePoint3d evalPoint(double parameter, XoGeVector3d& first) const;
    XoGePoint3d evalPoint(double parameter, XoGeVector3d& first, XoGeVector3d& second) const;
    double length() const;  // kXoGeEndless for an endless line
    XoGePoint3d startPoint() const { return evalPoint(interval().lowerBound()); }
    XoGePoint3d endPoint() const { return evalPoint(interval().upperBound()); }
    bool isClosed(const XoGeTol& tol = XoGeContext::gTol) const;  // ends where it starts
    XoGePoint3d closestPoint(const XoGePoint3d& point) const { return evalPoint(paramOf(point)); }
    double distanceTo(const XoGePoint3d& point) const { return closestPoint(point).distanceTo(point); }
    double distanceTo(const XoGeCurve3d& other) const;
    bool isOn(const XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    // Finds the pair of points with the smallest distance; if there are several, the first along this curve.
    void closestPoints(const XoGeCurve3d& other, XoGePoint3d& onThis, XoGePoint3d& onOther) const;
    // Returns points at evenly spaced parameters, including both ends. Returns none for an infinite curve or if `count`
    // is less than 2.
    std::vector<XoGePoint3d> getSamplePoints(int count) const;
};

// The base of straight curves, whose points are base + parameter x direction.
class XoGeLinearEnt3d : public XoGeCurve3d {
public:
    const XoGePoint3d& pointOnLine() const { return m_base; }
    const XoGeVector3d& direction() const { return m_direction; }  // as given, any length
    void set(const XoGePoint3d& from, const XoGePoint3d& to) { m_base = from, m_direction = to - from; }
    void set(const XoGePoint3d& point, const XoGeVector3d& direction) { m_base = point, m_direction = direction; }
    bool isParallelTo(const XoGeLinearEnt3d& other, const XoGeTol& tol = XoGeContext::gTol) const;
    // Finds the common point. Returns false for parallel and skew lines, and if they would only meet beyond an end.
    bool intersectWith(const XoGeLinearEnt3d& other, XoGePoint3d& point, const XoGeTol& tol = XoGeContext::gTol) const;

    using XoGeCurve3d::evalPoint;
    using XoGeCurve3d::length;
    XoGePoint3d evalPoint(double parameter) const override { return m_base + m_direction * parameter; }
    XoGeVector3d derivative(double, int order = 1) const override { return order == 1 ? m_direction : XoGeVector3d(); }
    double paramOf(const XoGePoint3d& point) const override;
    double length(double from, double to) const override;
    double paramAtLength(double from, double distance) const override;
    bool transformBy(const XoGeMatrix3d& matrix) override;
    XoDbExtents extents() const override;

protected:
    XoGeLinearEnt3d(const XoGePoint3d& base, const XoGeVector3d& direction) : m_base(base), m_direction(direction) {}
    XoGePoint3d m_base;
    XoGeVector3d m_direction;
};

class XoGeLine3d : public XoGeLinearEnt3d {
public:
    XoGeLine3d() : XoGeLinearEnt3d({}, {1, 0, 0}) {}
    XoGeLine3d(const XoGePoint3d& point, const XoGeVector3d& direction) : XoGeLinearEnt3d(point, direction) {}
    XoGeLine3d(const XoGePoint3d& from, const XoGePoint3d& to) : XoGeLinearEnt3d(from, to - from) {}

    XoGeCurveKind kind() const override { return XoGeCurveKind::line; }
    std::unique_ptr<XoGeCurve3d> copy() const override { return std::make_unique<XoGeLine3d>(*this); }
    XoGeInterval interval() const override { return {}; }
    void reverse() override { m_direction = -m_direction; }
};

// The parameter ranges from 0 to infinity.
class XoGeRay3d : public XoGeLinearEnt3d {
public:
    XoGeRay3d() : XoGeLinearEnt3d({}, {1, 0, 0}) {}
    XoGeRay3d(const XoGePoint3d& from, const XoGeVector3d& direction) : XoGeLinearEnt3d(from, direction) {}
    XoGeRay3d(const XoGePoint3d& from, const XoGePoint3d& to) : XoGeLinearEnt3d(from, to - from) {}

    XoGeCurveKind kind() const override { return XoGeCurveKind::ray; }
    std::unique_ptr<XoGeCurve3d> copy() const override { return std::make_unique<XoGeRay3d>(*this); }
    XoGeInterval interval() const override { return {0, kXoGeEndless, false}; }
    void reverse() override { m_direction = -m_direction; }  // keeps the start point
};

// The parameter ranges from 0 to 1.
class XoGeLineSeg3d : public XoGeLinearEnt3d {
public:
    XoGeLineSeg3d() : XoGeLinearEnt3d({}, {}) {}
    XoGeLineSeg3d(const XoGePoint3d& from, const XoGePoint3d& to) : XoGeLinearEnt3d(from, to - from) {}

    XoGeCurveKind kind() const override { return XoGeCurveKind::lineSeg; }
    std::unique_ptr<XoGeCurve3d> copy() const override { return std::make_unique<XoGeLineSeg3d>(*this); }
    XoGeInterval interval() const override { return {0, 1}; }
    void reverse() override { m_base += m_direction, m_direction = -m_direction; }
    XoGePoint3d midPoint() const { return evalPoint(0.5); }
};

// The parameter is the angle from the reference vector.
class XoGeCircArc3d : public XoGeCurve3d {
public:
    XoGeCircArc3d() = default;  // the unit circle in the world plane
    // A full circle. The arbitrary-axis rule determines its reference vector.
    XoGeCircArc3d(const XoGePoint3d& centre, const XoGeVector3d& normal, double radius);
    // A full turn is added to an end angle that is not greater than the start angle. Equal angles make a full circle.
    XoGeCircArc3d(const XoGePoint3d& centre, const XoGeVector3d& normal, const XoGeVector3d& reference, double radius,
                  double startAngle, double endAngle);
    // The arc through three points, with start angle 0. isValid() returns false if they are collinear.
    XoGeCircArc3d(const XoGePoint3d& start, const XoGePoint3d& middle, const XoGePoint3d& end);

    bool isValid() const { return m_radius > 0; }
    const XoGePoint3d& center() const { return m_centre; }
    const XoGeVector3d& normal() const { return m_normal; }
    const XoGeVector3d& refVec() const { return m_reference; }
    double radius() const { return m_radius; }
    double startAng() const { return m_start; }
    double endAng() const { return m_end; }
    double sweep() const { return m_end - m_start; }  // positive, at most a full turn
    bool isFullCircle() const;
    XoGePlane plane() const;              // origin at the centre, first axis the reference vector
    XoGeBoundBlock3d boundBlock() const;  // smallest block along the axes of the plane
    // Finds up to two common points, in the order of the line's parameter. Returns whether there are any.
    bool intersectWith(const XoGeLinearEnt3d& line, int& count, XoGePoint3d& first, XoGePoint3d& second,
                       const XoGeTol& tol = XoGeContext::gTol) const;

    XoGeCurveKind kind() const override { return XoGeCurveKind::circArc; }
    std::unique_ptr<XoGeCurve3d> copy() const override { return std::make_unique<XoGeCircArc3d>(*this); }
    using XoGeCurve3d::evalPoint;
    using XoGeCurve3d::length;
    XoGeInterval interval() const override { return {m_start, m_end, !isFullCircle()}; }
    XoGePoint3d evalPoint(double parameter) const override;
    XoGeVector3d derivative(double parameter, int order = 1) const override;
    double paramOf(const XoGePoint3d& point) const override;
    double length(double from, double to) const override { return (to - from) * m_radius; }
    double paramAtLength(double from, double distance) const override { return from + distance / m_radius; }
    bool transformBy(const XoGeMatrix3d& matrix) override;  // a mirrored arc keeps its direction of travel
    void reverse() override;                                // also reverses the normal
    XoDbExtents extents() const override;

private:
    XoGePoint3d m_centre;
    XoGeVector3d m_normal{0, 0, 1}, m_reference{1, 0, 0};
    double m_radius = 1, m_start = 0, m_end = 2 * std::numbers::pi;
};

// A chain of bounded curves. Its parameter range consists of the ranges of the curves, one after the other, beginning
// with the unchanged range of the first. Derivatives are those of the curve at that parameter.
class XoGeCompositeCurve3d : public XoGeCurve3d {
public:
    explicit XoGeCompositeCurve3d(std::vector<std::unique_ptr<XoGeCurve3d>> curves);  // at least one
    XoGeCompositeCurve3d(const XoGeCompositeCurve3d& other);
    XoGeCompositeCurve3d& operator=(const XoGeCompositeCurve3d& other);

    int curveCount() const { return static_cast<int>(m_curves.size()); }
    const XoGeCurve3d& curveAt(int index) const { return *m_curves[index]; }
    // Returns the index of the curve at a parameter of the chain, and that curve's own parameter. A joint belongs to
    // the later curve.
    int curveIndexAt(double parameter, double& ownParameter) const;
    double paramOnChain(int index, double ownParameter) const;

    XoGeCurveKind kind() const override { return XoGeCurveKind::composite; }
    std::unique_ptr<XoGeCurve3d> copy() const override { return std::make_unique<XoGeCompositeCurve3d>(*this); }
    using XoGeCurve3d::evalPoint;
    using XoGeCurve3d::length;
    XoGeInterval interval() const override { return {m_starts.front(), m_starts.back()}; }
    XoGePoint3d evalPoint(double parameter) const override;
    XoGeVector3d derivative(double parameter, int order = 1) const override;
    double paramOf(const XoGePoint3d& point) const override;
    double length(double from, double to) const override;
    double paramAtLength(double from, double distance) const override;
    bool transformBy(const XoGeMatrix3d& matrix) override;
    void reverse() override;
    XoDbExtents extents() const override;

private:
    void layOut(double start);

    std::vector<std::unique_ptr<XoGeCurve3d>> m_curves;
    std::vector<double> m_starts;  // the parameter at which each curve begins, and the end of the last one
};

// Curves in a plane. The parameter of a clockwise arc increases clockwise, so that its start, end and tangents are
// those of the edge that it represents.
#pragma once

#include <memory>
#include <numbers>
#include <vector>

#include "host/ge/Extents.h"

enum class XoGeCurveKind { line, ray, lineSeg, circArc, composite };

class XoGeCurve2d {
public:
    virtual ~XoGeCurve2d();

    virtual XoGeCurveKind kind() const = 0;
    virtual std::unique_ptr<XoGeCurve2d> copy() const = 0;
    virtual XoGeInterval interval() const = 0;
    virtual XoGePoint2d evalPoint(double parameter) const = 0;
    virtual XoGeVector2d derivative(double parameter, int order = 1) const = 0;
    // Returns the parameter of the closest point; if there are several, of the first one.
    virtual double paramOf(const XoGePoint2d& point) const = 0;
    virtual double length(double from, double to) const = 0;
    // Applies the 2D part of the matrix. Returns false and changes nothing if an arc would become an ellipse.
    virtual bool transformBy(const XoGeMatrix3d& matrix) = 0;
    virtual void reverse() = 0;

    double length() const;  // kXoGeEndless for an endless line
    XoGePoint2d startPoint() const { return evalPoint(interval().lowerBound()); }
    XoGePoint2d endPoint() const { return evalPoint(interval().upperBound()); }
    XoGePoint2d closestPoint(const XoGePoint2d& point) const { return evalPoint(paramOf(point)); }
    double distanceTo(const XoGePoint2d& point) const { return closestPoint(point).distanceTo(point); }
    bool isOn(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    // Returns all common points in order along this curve. Where the curves overlap, these are the ends of the overlap.
    std::vector<XoGePoint2d> intersectWith(const XoGeCurve2d& other, const XoGeTol& tol = XoGeContext::gTol) const;
};

// The base of straight curves, whose points are base + parameter x direction.
class XoGeLinearEnt2d : public XoGeCurve2d {
public:
    const XoGePoint2d& pointOnLine() const { return m_base; }
    const XoGeVector2d& direction() const { return m_direction; }  // as given, any length
    // Returns whether the point is on the infinite line or to the left of it.
    bool isLeft(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    void set(const XoGePoint2d& from, const XoGePoint2d& to) { m_base = from, m_direction = to - from; }

    XoGePoint2d evalPoint(double parameter) const override { return m_base + m_direction * parameter; }
    XoGeVector2d derivative(double, int order = 1) const override { return order == 1 ? m_direction : XoGeVector2d(); }
    double paramOf(const XoGePoint2d& point) const override;
    double length(double from, double to) const override;
    bool transformBy(const XoGeMatrix3d& matrix) override;

protected:
    XoGeLinearEnt2d(const XoGePoint2d& base, const XoGeVector2d& direction) : m_base(base), m_direction(direction) {}
    XoGePoint2d m_base;
    XoGeVector2d m_direction;
};

class XoGeLine2d : public XoGeLinearEnt2d {
public:
    XoGeLine2d() : XoGeLinearEnt2d({}, {1, 0}) {}
    XoGeLine2d(const XoGePoint2d& point, const XoGeVector2d& direction) : XoGeLinearEnt2d(point, direction) {}
    XoGeLine2d(const XoGePoint2d& from, const XoGePoint2d& to) : XoGeLinearEnt2d(from, to - from) {}

    XoGeCurveKind kind() const override { return XoGeCurveKind::line; }
    std::unique_ptr<XoGeCurve2d> copy() const override { return std::make_unique<XoGeLine2d>(*this); }
    XoGeInterval interval() const override { return {}; }
    void reverse() override { m_direction = -m_direction; }
};

// The parameter ranges from 0 to 1.
class XoGeLineSeg2d : public XoGeLinearEnt2d {
public:
    XoGeLineSeg2d() : XoGeLinearEnt2d({}, {}) {}
    XoGeLineSeg2d(const XoGePoint2d& from, const XoGePoint2d& to) : XoGeLinearEnt2d(from, to - from) {}

    XoGeCurveKind kind() const override { return XoGeCurveKind::lineSeg; }
    std::unique_ptr<XoGeCurve2d> copy() const override { return std::make_unique<XoGeLineSeg2d>(*this); }
    XoGeInterval interval() const override { return {0, 1}; }
    void reverse() override { m_base += m_direction, m_direction = -m_direction; }
    XoGePoint2d midPoint() const { return evalPoint(0.5); }
};

// The parameter is the angle from the reference vector, measured in the direction of the arc.
class XoGeCircArc2d : public XoGeCurve2d {
public:
    XoGeCircArc2d() = default;                                // the unit circle
    XoGeCircArc2d(const XoGePoint2d& centre, double radius);  // a full circle
    // A full turn is added to an end angle that is not greater than the start angle. Equal angles make a full circle.
    XoGeCircArc2d(const XoGePoint2d& centre, double radius, double startAngle, double endAngle,
                  const XoGeVector2d& reference = XoGeVector2d::kXAxis, bool clockwise = false);
    // The arc through three points. isValid() returns false if they are collinear.
    XoGeCircArc2d(const XoGePoint2d& start, const XoGePoint2d& middle, const XoGePoint2d& end);
    // bulge = tan(sweep / 4), positive for a counter-clockwise arc. isValid() returns false for bulge 0 and equal ends.
    XoGeCircArc2d(const XoGePoint2d& start, const XoGePoint2d& end, double bulge);

    bool isValid() const { return m_radius > 0; }
    const XoGePoint2d& center() const { return m_centre; }
    double radius() const { return m_radius; }
    const XoGeVector2d& refVec() const { return m_reference; }
    double startAng() const { return m_start; }
    double endAng() const { return m_end; }
    double sweep() const { return m_end - m_start; }  // always positive
    bool isClockwise() const { return m_clockwise; }
    bool isClosed() const;  // a full circle
    double bulge() const;   // of the edge from its start to its end; +-kXoGeEndless for a full circle
    XoDbExtents extents() const;

    XoGeCurveKind kind() const override { return XoGeCurveKind::circArc; }
    std::unique_ptr<XoGeCurve2d> copy() const override { return std::make_unique<XoGeCircArc2d>(*this); }
    XoGeInterval interval() const override { return {m_start, m_end, !isClosed()}; }
    XoGePoint2d evalPoint(double parameter) const override;
    XoGeVector2d derivative(double parameter, int order = 1) const override;
    double paramOf(const XoGePoint2d& point) const override;
    double length(double from, double to) const override { return (to - from) * m_radius; }
    bool transformBy(const XoGeMatrix3d& matrix) override;
    void reverse() override;

private:
    double angleOf(const XoGePoint2d& point) const;  // a parameter in the full turn that begins at m_start

    XoGePoint2d m_centre;
    XoGeVector2d m_reference{1, 0};
    double m_radius = 1, m_start = 0, m_end = 2 * std::numbers::pi;
    bool m_clockwise = false;
};

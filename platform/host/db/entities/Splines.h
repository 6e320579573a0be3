#pragma once

#include <numbers>

#include "host/db/entities/Curve.h"
#include "host/ge/PlanarEdge.h"

// The common base of ellipses and splines; it has no runtime class. Their geCurve is a polyline that is at most 1e-6 of
// the curve's size away from it. It is computed once and kept until the curve changes. Points, parameters and
// derivatives are exact.
class XoDbRunCurve : public XoDbCurve {
public:
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    Volo::ErrorStatus pointAtParam(double parameter, XoGePoint3d& point) const override;
    Volo::ErrorStatus paramAtPoint(const XoGePoint3d& point, double& parameter) const override;
    Volo::ErrorStatus closestPoint(const XoGePoint3d& point, XoGePoint3d& closest, bool extend = false) const override;
    Volo::ErrorStatus firstDeriv(double parameter, XoGeVector3d& derivative) const override;
    Volo::ErrorStatus secondDeriv(double parameter, XoGeVector3d& derivative) const override;
    using XoDbCurve::firstDeriv;
    using XoDbCurve::secondDeriv;
    // Returns polylines. Returns NotApplicable if the curve is not flat.
    Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const override;
    // Approximates a flat curve by a chain of arcs, at most 1e-4 of its size away from it. That takes far fewer edges
    // than chords. Returns an empty chain if the curve has no geometry.
    std::vector<XoGeEdge2d> arcsInPlane(const XoGeMatrix3d& worldToPlane) const;
    Volo::ErrorStatus getGeomExtents(XoDbExtents& extents) const override;

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
    GeParam toGe(const XoGeCurve3d& curve, double parameter) const override;
    double fromGe(const XoGeCurve3d& curve, double geParameter) const override;

    virtual XoGePoint3d eval(double parameter) const = 0;
    virtual XoGeVector3d deriv(double parameter, int order) const = 0;
    // The parameters of the ends and of all points where the curve is not smooth, in ascending order. Empty if the
    // curve has no geometry.
    virtual std::vector<double> breaks() const = 0;
    virtual void resetRun() { m_run.reset(); }  // must be called after every change of the curve

private:
    struct Run {
        std::vector<double> parameters;
        std::vector<XoGePoint3d> points;
    };
    Run makeRun(double relativeError) const;
    const Run& run() const;
    bool isInRange(double& parameter) const;
    double nearestParameter(const XoGePoint3d& point) const;
    mutable std::shared_ptr<const Run> m_run;
};

// An ellipse or a part of one. The point at parameter t is center + cos(t) * majorAxis + sin(t) * minorAxis. The minor
// axis is the major one turned by 90 degrees about the normal, and scaled.
class XoDbEllipse : public XoDbRunCurve {
    XO_CLASS(XoDbEllipse)

public:
    XoDbEllipse() = default;
    XoDbEllipse(const XoGePoint3d& center, const XoGeVector3d& normal, const XoGeVector3d& majorAxis,
                double radiusRatio, double startAngle = 0, double endAngle = 2 * std::numbers::pi);

    const XoGePoint3d& center() const { return m_center; }
    const XoGeVector3d& normal() const { return m_normal; }
    const XoGeVector3d& majorAxis() const { return m_majorAxis; }  // its length is the major radius
    XoGeVector3d minorAxis() const;
    double radiusRatio() const { return m_ratio; }
    double startAngle() const { return m_start; }
    double endAngle() const { return m_end; }  // greater than the start angle
    Volo::ErrorStatus setCenter(const XoGePoint3d& center);
    // Returns InvalidInput if the axis has no length or the ratio is not above 0 and at most 1.
    Volo::ErrorStatus set(const XoGePoint3d& center, const XoGeVector3d& normal, const XoGeVector3d& majorAxis,
                          double radiusRatio, double startAngle = 0, double endAngle = 2 * std::numbers::pi);

    bool isPeriodic() const override;
    Volo::ErrorStatus area(double& area) const override;
    Volo::ErrorStatus reverse() override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // centre and ends of the axes

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    XoDbEntity* piece(double from, double to) const override;
    XoGePoint3d eval(double parameter) const override;
    XoGeVector3d deriv(double parameter, int order) const override;
    std::vector<double> breaks() const override;

private:
    XoGePoint3d m_center;
    XoGeVector3d m_normal{0, 0, 1}, m_majorAxis{1, 0, 0};
    double m_ratio = 1, m_start = 0, m_end = 2 * std::numbers::pi;
};

// A rational B-spline. If it was created from fit points, these are kept until the control points change.
class XoDbSpline : public XoDbRunCurve {
    XO_CLASS(XoDbSpline)

public:
    XoDbSpline() = default;
    // Creates a smooth curve through the points. With fewer than 2 different points it has no geometry.
    explicit XoDbSpline(const std::vector<XoGePoint3d>& fitPoints, bool isClosed = false);

    // Returns InvalidInput unless all of these are true: There are more control points than the degree. The knots
    // ascend, and their number is the number of control points plus the degree plus 1. There are no weights, or a
    // positive one for each control point.
    Volo::ErrorStatus setNurbs(int degree, std::vector<double> knots, std::vector<XoGePoint3d> controlPoints,
                               std::vector<double> weights = {});
    Volo::ErrorStatus setFitPoints(const std::vector<XoGePoint3d>& points, bool isClosed = false);
    int degree() const { return m_degree; }
    const std::vector<double>& knots() const { return m_knots; }
    const std::vector<XoGePoint3d>& controlPoints() const { return m_controlPoints; }
    const std::vector<double>& weights() const { return m_weights; }
    const std::vector<XoGePoint3d>& fitPoints() const { return m_fitPoints; }

    Volo::ErrorStatus reverse() override;
    // Returns the fit points, or the control points if there are none.
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    XoDbEntity* piece(double from, double to) const override;
    XoGePoint3d eval(double parameter) const override;
    XoGeVector3d deriv(double parameter, int order) const override;
    std::vector<double> breaks() const override;
    void resetRun() override;

private:
    struct Form;
    const Form& form() const;
    static bool isNurbs(int degree, const std::vector<double>& knots, size_t points,
                        const std::vector<double>& weights);

    int m_degree = 0;  // 0 if there is no geometry
    std::vector<double> m_knots, m_weights;
    std::vector<XoGePoint3d> m_controlPoints, m_fitPoints;
    bool m_isFitClosed = false;
    mutable std::shared_ptr<const Form> m_form;  // the same data in the form used for evaluation
};

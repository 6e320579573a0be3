#pragma once

#include <numbers>

#include "host/db/entities/Curve.h"

// The common base of circles and arcs; it has no runtime class. Angles are measured from the X axis of the plane's
// coordinate system (see XoDbEntity::getEcs).
class XoDbRoundCurve : public XoDbCurve {
public:
    const XoGePoint3d& center() const { return m_center; }
    Volo::ErrorStatus setCenter(const XoGePoint3d& center);
    double radius() const { return m_radius; }
    Volo::ErrorStatus setRadius(double radius);  // returns InvalidInput unless it is above 0
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);  // returns InvalidInput for a zero vector
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);

    XoGeCircArc3d geArc() const;
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    // Returns an ellipse if an uneven scale turns the curve into one.
    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;
    Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    XoDbEntity* piece(double from, double to) const override;
    virtual double firstAngle() const = 0;
    virtual double lastAngle() const = 0;
    virtual void setAngles(double first, double last) = 0;

    XoGePoint3d m_center;
    XoGeVector3d m_normal{0, 0, 1};
    double m_radius = 1, m_thickness = 0;
};

class XoDbCircle : public XoDbRoundCurve {
    XO_CLASS(XoDbCircle)

public:
    XoDbCircle() = default;
    XoDbCircle(const XoGePoint3d& center, const XoGeVector3d& normal, double radius);

    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // centre, then the quadrants

protected:
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    double firstAngle() const override { return 0; }
    double lastAngle() const override;
    void setAngles(double, double) override {}
};

// An arc that runs counter-clockwise about its normal.
class XoDbArc : public XoDbRoundCurve {
    XO_CLASS(XoDbArc)

public:
    XoDbArc() = default;
    XoDbArc(const XoGePoint3d& center, const XoGeVector3d& normal, double radius, double startAngle, double endAngle);
    explicit XoDbArc(const XoGeCircArc3d& arc);

    double startAngle() const { return m_start; }  // both angles are at least 0 and below a full turn
    double endAngle() const { return m_end; }
    double totalAngle() const;
    Volo::ErrorStatus setStartAngle(double angle);
    Volo::ErrorStatus setEndAngle(double angle);
    Volo::ErrorStatus setArc(const XoGeCircArc3d& arc);

    Volo::ErrorStatus extend(bool atStart, const XoGePoint3d& point) override;
    Volo::ErrorStatus reverse() override;                                       // reverses the normal
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // start, end, middle

protected:
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    double firstAngle() const override { return m_start; }
    double lastAngle() const override;  // always greater than firstAngle
    void setAngles(double first, double last) override;

private:
    double m_start = 0, m_end = std::numbers::pi;
};

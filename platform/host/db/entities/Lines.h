/*
 * Declares the straight curves and the point entity. Each one keeps a few coordinates and, apart
 * from the infinite lines, a normal and a thickness; curves are built from these on request by
 * geCurve. The setters and the protected overrides change the members, and the const methods
 * compute from them or add new entities to the caller's array. XoDbRay reuses the members of
 * XoDbXline, so a change to those affects both.
 */
#pragma once

#include "host/db/entities/Curve.h"

// A straight line. Its thickness extends it along the normal, which is the Z axis of the UCS in which it was drawn.
class XoDbLine : public XoDbCurve {
    XO_CLASS(XoDbLine)

public:
    XoDbLine() = default;
    // Normal and thickness keep their defaults, Z and 0, until they are set.
    XoDbLine(const XoGePoint3d& start, const XoGePoint3d& end) : m_start(start), m_end(end) {}

    // These two getters would hide the functions of the same names in XoDbCurve, so the using
    // declarations below bring those back.
    const XoGePoint3d& startPoint() const { return m_start; }
    const XoGePoint3d& endPoint() const { return m_end; }
    Volo::ErrorStatus setStartPoint(const XoGePoint3d& point);
    Volo::ErrorStatus setEndPoint(const XoGePoint3d& point);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);  // returns InvalidInput for a zero vector
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);

    using XoDbCurve::endPoint;
    using XoDbCurve::startPoint;
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    // The parameter is the distance from the start point, and is set even if the point is off the
    // line.
    Volo::ErrorStatus paramAtPoint(const XoGePoint3d& point, double& parameter) const override;
    // Only lengthens the line. A point beside it is projected onto its direction, and one that
    // would shorten it returns InvalidInput.
    Volo::ErrorStatus extend(bool atStart, const XoGePoint3d& point) override;
    Volo::ErrorStatus reverse() override;
    // The right side is the one seen when looking against the normal.
    Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // start, end, middle

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    // These two convert between the distance along the line and the parameter of the geometry
    // segment, which runs from 0 to 1. They have to stay inverse to each other.
    GeParam toGe(const XoGeCurve3d& curve, double parameter) const override;
    double fromGe(const XoGeCurve3d& curve, double geParameter) const override;
    // Returns a clone cut to the part between two distances from the start point.
    XoDbEntity* piece(double from, double to) const override;

private:
    XoGePoint3d m_start, m_end;
    // Has length 1 after setNormal. It needn't be perpendicular to the line; plane picks another
    // normal in that case.
    XoGeVector3d m_normal{0, 0, 1};
    double m_thickness = 0;
};

// A line that is infinite in both directions.
class XoDbXline : public XoDbCurve {
    XO_CLASS(XoDbXline)

public:
    const XoGePoint3d& basePoint() const { return m_base; }
    Volo::ErrorStatus setBasePoint(const XoGePoint3d& point);
    const XoGeVector3d& unitDir() const { return m_direction; }
    Volo::ErrorStatus setUnitDir(const XoGeVector3d& direction);  // of any length; InvalidInput for a zero vector

    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    // Gives lines between the cuts and rays at the open ends, ordered along the direction. Cuts
    // may come unsorted or repeated. Returns InvalidInput if no usable cut is left.
    Volo::ErrorStatus split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const override;
    Volo::ErrorStatus reverse() override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the base point

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_base;
    // setUnitDir and subTransformBy store it with length 1, so that a parameter equals a distance
    // from the base point.
    XoGeVector3d m_direction{1, 0, 0};
};

// A line that starts at its base point and is infinite in one direction.
class XoDbRay : public XoDbXline {
    XO_CLASS(XoDbRay)

public:
    // Returns a ray rather than an infinite line. The inherited split looks at this kind to decide
    // whether there is a piece before the first cut.
    std::unique_ptr<XoGeCurve3d> geCurve() const override;

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
};

// A single position with a normal along which its thickness extends. It derives from XoDbEntity,
// not XoDbCurve, so it has no parameters, pieces or offsets.
class XoDbPoint : public XoDbEntity {
    XO_CLASS(XoDbPoint)

public:
    XoDbPoint() = default;
    explicit XoDbPoint(const XoGePoint3d& position) : m_position(position) {}

    const XoGePoint3d& position() const { return m_position; }
    Volo::ErrorStatus setPosition(const XoGePoint3d& position);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);

    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_position;
    // Changes together with the thickness in a transform, since the thickness is measured along
    // it.
    XoGeVector3d m_normal{0, 0, 1};
    double m_thickness = 0;
};

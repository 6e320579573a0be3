// Dimensions the points along a straight or circular curve:
//
//       |<------------------------>|      all, when more than two points are main ones
//       |<----------->|<---------->|      from main point to main point
//       |<---->|<---->|<---------->|      from point to point, when there are detail points
//   ----0------2------1------------0----  the curve, with points of these kinds
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Curves3d.h"

class XoDbDimension;
class XoDbDimensionStyleTableRecord;

class ZelDimPoint {
public:
    double param() const { return m_parameter; }  // on the curve
    void setParam(double parameter) { m_parameter = parameter; }
    int32_t kind() const { return m_kind; }  // 2 to 4: a detail point; 0, 1 and 5: a main point
    void setKind(int32_t kind) { m_kind = kind; }
    const XoGePoint3d& point() const { return m_point; }  // from where the extension line starts
    void setPoint(const XoGePoint3d& point) { m_point = point; }
    bool isDetail() const { return m_kind >= 2 && m_kind <= 4; }
    bool isMain() const { return m_kind == 0 || m_kind == 1 || m_kind == 5; }

private:
    double m_parameter = 0;
    int32_t m_kind = 0;
    XoGePoint3d m_point;
};

class ZelDimPointList {
public:
    // A line, along which lengths are measured, or an arc, for angles. The dimensions lie in the plane of the normal.
    void setCurve(std::unique_ptr<XoGeCurve3d> curve, const XoGeVector3d& normal);

    // In the order of the curve; before points with the same parameter. Of two points with the same parameter and kind
    // only the one nearer to the curve stays.
    void insert(std::unique_ptr<ZelDimPoint> point);
    void merge(ZelDimPointList& other);  // which is empty then
    void removeAll() { m_points.clear(); }
    int count() const { return static_cast<int>(m_points.size()); }
    ZelDimPoint* at(int index) const { return m_points[static_cast<size_t>(index)].get(); }
    bool hasDetailPoints() const;

    // Rows of new dimensions in the working drawing's current space, on the layer of dimension lines: to the left of
    // the line and outside of the arc, or on the other side. Nothing for fewer than two points.
    void drawDimensions(bool onLeft) const;
    // One of them, at a distance from the curve. Scale 0: that of the style. The style may be null.
    void drawDimension(const ZelDimPoint& first, const ZelDimPoint& second, double offset, double scale,
                       int lengthPrecision, int anglePrecision, const XoDbDimensionStyleTableRecord* style) const;

private:
    double distanceOf(const ZelDimPoint& point) const;
    std::unique_ptr<XoDbDimension> lengthBetween(const ZelDimPoint& first, const ZelDimPoint& second, double middle,
                                                 double offset) const;
    std::unique_ptr<XoDbDimension> angleBetween(const ZelDimPoint& first, const ZelDimPoint& second, double middle,
                                                double offset) const;

    std::unique_ptr<XoGeCurve3d> m_curve;
    XoGeVector3d m_normal;
    std::vector<std::unique_ptr<ZelDimPoint>> m_points;
};

// Called only by other modules.
// Dimensions the points along a straight or circular curve:
//
//       |<------------------------>|      overall, if there are more than two main points
//       |<----------->|<---------->|      between main points
//       |<---->|<---->|<---------->|      between all points, if there are detail points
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
    const XoGePoint3d& point() const { return m_point; }  // where the extension line starts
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
    // Lengths are measured along a line, and angles along an arc. `normal` is that of the plane of the dimensions.
    void setCurve(std::unique_ptr<XoGeCurve3d> curve, const XoGeVector3d& normal);

    // Keeps the points sorted by parameter; a new point comes before others with the same one. If two points have the
    // same parameter and kind, only the one nearer to the curve is kept.
    void insert(std::unique_ptr<ZelDimPoint> point);
    void merge(ZelDimPointList& other);  // moves all points here
    void removeAll() { m_points.clear(); }
    int count() const { return static_cast<int>(m_points.size()); }
    ZelDimPoint* at(int index) const { return m_points[static_cast<size_t>(index)].get(); }
    bool hasDetailPoints() const;

    // Adds rows of dimensions to the current space of the working drawing, on the layer for dimension lines. With
    // `onLeft`, they are to the left of a line or outside an arc. Does nothing with fewer than two points.
    void drawDimensions(bool onLeft) const;
    // Adds a single dimension at the distance `offset` from the curve. The scale 0 means that of the style. The style
    // can be null.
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

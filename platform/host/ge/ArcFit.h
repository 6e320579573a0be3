#pragma once

#include <functional>

#include "host/ge/PlanarEdge.h"

// A smooth curve, to be fitted: gives point and derivative at a parameter.
using XoGeCurveFunction = std::function<void(double parameter, XoGePoint2d& point, XoGeVector2d& direction)>;

// Arcs and lines without kinks between them, nowhere farther from the curve than `deviation`; 0 means 1e-4 of the
// diagonal of the curve's box. Kinks of the curve must be among `knots`, which also hold the first and last parameter.
std::vector<XoGeEdge2d> fitArcs2d(const XoGeCurveFunction& curve, const std::vector<double>& knots,
                                  double deviation = 0);

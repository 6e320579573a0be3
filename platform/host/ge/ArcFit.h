#pragma once

#include <functional>

#include "host/ge/PlanarEdge.h"

// Computes the point and the derivative of a curve at a parameter.
using XoGeCurveFunction = std::function<void(double parameter, XoGePoint2d& point, XoGeVector2d& direction)>;

// Approximates a curve by arcs and lines that join without kinks and are nowhere farther from it than `deviation`. If
// that is 0, it is 1e-4 of the diagonal of the curve's box. `knots` are the parameters of the start, the end and all
// kinks of the curve, in order.
std::vector<XoGeEdge2d> fitArcs2d(const XoGeCurveFunction& curve, const std::vector<double>& knots,
                                  double deviation = 0);

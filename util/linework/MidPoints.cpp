/*
 * Averages the bounds of a curve's parameter range and evaluates there: 2 and 6 give parameter 4,
 * which need not halve the length.
 */
#include "util/linework/MidPoints.h"

XoGePoint3d curveMidPoint(const XoGeCurve3d& curve) {
    const XoGeInterval range = curve.interval();
    return curve.evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

void curve2dMidPoint(const XoGeCurve2d& curve, XoGePoint2d& point) {
    const XoGeInterval range = curve.interval();
    point = curve.evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

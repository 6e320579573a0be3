// Called only by other modules.
// The point of a curve at the middle of its parameter range.
#pragma once

#include "host/ge/Curves3d.h"

XoGePoint3d curveMidPoint(const XoGeCurve3d& curve);
void curve2dMidPoint(const XoGeCurve2d& curve, XoGePoint2d& point);

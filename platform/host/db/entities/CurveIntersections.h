// Splits entities into lines and arcs, and finds the points where two of them meet.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Curves3d.h"

class XoDbEntity;

using XoDbLinework = std::vector<std::unique_ptr<XoGeCurve3d>>;

// The first function returns the segments of a curve, or for other entities the lines and arcs that they draw in the
// current view. Parts on hidden layers are left out, unless that would leave nothing.
// `isExtended` continues an open curve beyond its ends, lines in their direction and arcs on their circle.
XoDbLinework xodbLineworkOf(const XoDbEntity& entity, bool isExtended = false);
XoDbLinework xodbSegmentsOf(const XoGeCurve3d& curve, bool isExtended = false);

// Returns each common point once, in order along `a`. Where the two overlap, returns the ends of the overlap.
std::vector<XoGePoint3d> xodbIntersections(const XoDbLinework& a, const XoDbLinework& b);

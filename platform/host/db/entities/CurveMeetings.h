// Entities taken apart into lines and arcs, and where two of them meet.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Curves3d.h"

class XoDbEntity;

using XoDbLinework = std::vector<std::unique_ptr<XoGeCurve3d>>;

// Curves give their own pieces, anything else what it draws. `isExtended`: an open curve goes on beyond its ends,
// straight on or round the circle.
XoDbLinework xodbLineworkOf(const XoDbEntity& entity, bool isExtended = false);
XoDbLinework xodbTakenApart(const XoGeCurve3d& curve, bool isExtended = false);

// Each common point once, in order along the first; of overlaps the ends.
std::vector<XoGePoint3d> xodbMeetings(const XoDbLinework& a, const XoDbLinework& b);

// Moves objects along an axis, measuring each by what it draws. Objects that cannot be opened for write stay in place.
#pragma once

#include "tools/arranging/StreamAxisExtent.h"

namespace ZelSpacing {

void move(XoDbObjectId entity, const XoGeVector3d& offset);

// The stream supplies the axis and the display configuration; `from` and `to` are parameters of the axis.
// Moves the objects together, so that their extent is centred in the span.
void center(const XoDbObjectIdArray& ids, ZelStreamAxisExtent& extent, double from, double to);
// Puts the centres of n objects on the points that divide the span into n + 1 equal gaps, keeping their order. Objects
// that draw nothing do not count.
void spaceEvenly(const XoDbObjectIdArray& ids, ZelStreamAxisExtent& extent, double from, double to);

}  // namespace ZelSpacing

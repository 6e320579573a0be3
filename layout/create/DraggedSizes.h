// How dragged lengths and angles shape the axes of a grid that is sized on screen. A value that cannot be used leaves
// the axis unchanged. The caller recomputes the axes.
#pragma once

#include "base/layout/LayoutAxis.h"

namespace ZelLayout {

// An evenly spaced axis keeps its number of bays. Any other becomes one repeated bay, until the bay size is dragged.
void dragExtent(ZelLayoutAxis& axis, double extent);
void dragInsideRadius(ZelLayoutAxis& axis, double radius);

// A repeating axis takes the size as it is. An evenly spaced one gets one bay more than fit completely, and a single
// bay if none fits. Sizes that would give more than `mostBays` are ignored.
void dragBaySize(ZelLayoutAxis& axis, double size, int32_t mostBays);
void dragRadialBaySize(ZelLayoutAxis& axis, double size,
                       int32_t mostBays);  // counts the bays outside the inside radius
void dragBayAngle(ZelLayoutAxis& axis, double angle, int32_t mostBays);

}  // namespace ZelLayout

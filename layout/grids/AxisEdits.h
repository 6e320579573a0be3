// Changes the axes of the selected layout grids and grid volumes. A grid that refuses a change is reported and keeps
// its axes; the others are still changed.
#pragma once

#include "base/layout/LayoutGrid.h"
#include "layout/LayoutPrompts.h"

namespace ZelLayout {

// The properties of the first selected grid that decide which questions a command asks.
struct FirstGrid {
    int32_t shape;          // a ZelGridShape, or the shape code of a volume
    RubberBand rubberBand;  // its location, if it is the only selected grid
};
// Returns nothing without any grid, and reports the status if the first one cannot be opened.
std::optional<FirstGrid> firstGridOf(const XoDbObjectIdArray& grids);

// Shows the message in a box and returns false if the grids differ in shape.
bool haveOneGridShape(const XoDbObjectIdArray& grids, int32_t message);

enum class LineEdit { Add, Remove };
// Adds a line or removes the nearest one. Grids whose axis repeats are skipped, and counted in one message.
void editLines(const XoDbObjectIdArray& grids, ZelGridAxis axis, LineEdit edit, double offset, int32_t skippedMessage);

// The values that are left empty stay as they are.
struct AxisLayout {
    ZelLayoutMode mode;
    std::optional<double> startOffset{}, endOffset{}, baySize{};
};
void setAxisLayout(const XoDbObjectIdArray& grids, ZelGridAxis axis, const AxisLayout& layout);

// There is one extent for each axis.
void setExtents(const XoDbObjectIdArray& grids, const std::vector<double>& extents);

// Returns an axis of evenly spaced bays, for the sample objects.
ZelLayoutAxis evenBays(double extent, int32_t count);

}  // namespace ZelLayout

// Computes the lines of a hatch pattern inside loops, in the plane of the hatch.
#pragma once

#include <string_view>
#include <vector>

#include "host/ge/PlanarEdge.h"

// A family of parallel lines. `offset` is the distance from one line to the next: x along the lines, y across them.
struct XoGiHatchFamily {
    double angle = 0;
    XoGePoint2d base;
    XoGeVector2d offset;
    std::vector<double> dashes;  // positive: a dash, negative: a gap, 0: a dot; empty for a continuous line
};
using XoGiHatchPattern = std::vector<XoGiHatchFamily>;

// Returns the pattern with this name, ignoring case. An unknown name yields an empty pattern, and so does "SOLID".
const XoGiHatchPattern& xogiHatchPattern(std::wstring_view name);
const std::vector<std::wstring_view>& xogiHatchPatternNames();
// Returns a user-defined pattern of parallel lines. With `isDouble` there are also lines perpendicular to them.
XoGiHatchPattern xogiUserHatchPattern(double spacing, bool isDouble);

struct XoGiHatchLine {
    XoGePoint2d start, end;
};

inline constexpr size_t kXoGiMostHatchLines = 100000;

// Fills `lines` with the parts of the pattern's lines that are inside an odd number of loops. Returns false and no
// lines if there would be more than `most`; the caller then shows only the boundary.
bool hatchLines(const std::vector<XoGeRing2d>& loops, const XoGiHatchPattern& pattern, const XoGePoint2d& origin,
                double angle, double scale, std::vector<XoGiHatchLine>& lines, size_t most = kXoGiMostHatchLines);

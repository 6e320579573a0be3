// Pattern lines inside loops, in the plane of the hatch.
#pragma once

#include <string_view>
#include <vector>

#include "host/ge/PlanarEdge.h"

// Parallel lines. `offset` leads from one line to the next: x along the line, y across.
struct XoGiHatchFamily {
    double angle = 0;
    XoGePoint2d base;
    XoGeVector2d offset;
    std::vector<double> dashes;  // above 0 drawn, below 0 left out, 0 a dot; empty: an unbroken line
};
using XoGiHatchPattern = std::vector<XoGiHatchFamily>;

// Patterns by name, without case; empty for an unknown name. "SOLID" has no lines either.
const XoGiHatchPattern& xogiHatchPattern(std::wstring_view name);
const std::vector<std::wstring_view>& xogiHatchPatternNames();
// User-defined lines; with `isDouble` a second family square to the first.
XoGiHatchPattern xogiUserHatchPattern(double spacing, bool isDouble);

struct XoGiHatchLine {
    XoGePoint2d start, end;
};

inline constexpr size_t kXoGiMostHatchLines = 100000;

// Fills `lines` with the parts of the pattern's lines that lie inside an odd number of loops. False, with `lines`
// empty, when there would be more than `most`: the caller then shows the boundary only.
bool hatchLines(const std::vector<XoGeRing2d>& loops, const XoGiHatchPattern& pattern, const XoGePoint2d& origin,
                double angle, double scale, std::vector<XoGiHatchLine>& lines, size_t most = kXoGiMostHatchLines);

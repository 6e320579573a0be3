// What "%show object" prints about layout curves, grids and grid volumes.
#include <numbers>

#include "base/layout/LayoutCurve.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "host/ed/script/ScriptEntries.h"

namespace {

// A list of 20 values is printed in full, while one of 21 shows only its count.
constexpr size_t kMostListed = 20;
constexpr double kDegreesPerRadian = 180 / std::numbers::pi;

std::wstring modeName(ZelLayoutMode mode) {
    constexpr const wchar_t* kNames[] = {L"manual", L"repeat", L"space"};
    // The value of the mode is the index, so the names must follow the order of the enumeration,
    // and a new mode needs its name here.
    return kNames[static_cast<size_t>(mode)];
}

// Returns "3 NOUN: 0 5 10", or the count alone if there are many.
std::wstring listed(const std::vector<double>& values, const wchar_t* noun, double factor = 1) {
    std::wstring text = std::to_wstring(values.size()) + L" " + noun;
    // An empty list ends here too, so that no colon stands without values after it.
    if (values.empty() || values.size() > kMostListed)
        return text;
    text += L":";
    for (const double value : values)
        text += L" " + xoScriptNumber(value * factor);
    return text;
}

void describeCurve(const ZelDbLayoutCurve& curve, XoScriptLines& lines) {
    std::wstring layout = L"layout " + modeName(curve.layoutMode());
    // Repeat and space show their offsets, but only repeat shows a spacing. A manual layout goes
    // without both.
    if (curve.layoutMode() != ZelLayoutMode::Manual)
        layout += L" offsets " + xoScriptNumber(curve.startOffset()) + L" " + xoScriptNumber(curve.endOffset());
    if (curve.layoutMode() == ZelLayoutMode::Repeat)
        layout += L" spacing " + xoScriptNumber(curve.spacing());
    lines.push_back(layout);
    // The distances keep the order in which the curve returns its nodes.
    std::vector<double> distances;
    for (const ZelLayoutNode& node : curve.layoutNodes())
        distances.push_back(node.distance);
    lines.push_back(listed(distances, L"nodes"));
}
const XoScriptObjectLines kCurves(L"layout curves: mode, offsets, spacing and the distances of the nodes",
                                  &describeCurve);

// The factor applies to the extent and to the lines alike, so that both are in one unit. An extent
// of 10 in repeat mode with lines at 0, 5 and 10 reads "width 10 repeat 3 lines: 0 5 10".
std::wstring describeAxis(const wchar_t* name, const ZelLayoutAxis& axis, double factor = 1) {
    // The parentheses make a string first; without them, two plain pointers would be added, which
    // does not compile.
    return name + (L" " + xoScriptNumber(axis.extent() * factor)) + L" " + modeName(axis.mode()) + L" " +
           listed(axis.lines(), L"lines", factor);
}

void describeGrid(const ZelDbLayoutGrid2d& grid, XoScriptLines& lines) {
    // For a custom grid the number of its lines is all that is printed, and its axes are not read.
    if (grid.shape() == ZelGridShape::Custom)
        return lines.push_back(L"custom grid of " + std::to_wstring(grid.customLines().size()) + L" lines");
    // In a radial grid the X axis holds the radius and the Y axis the angle. Only the angle is
    // converted from radians, so a quarter circle shows an extent of 90.
    const bool isRadial = grid.shape() == ZelGridShape::Radial;
    lines.push_back(describeAxis(isRadial ? L"radius" : L"width", grid.axis(kZelAxisX)));
    lines.push_back(
        describeAxis(isRadial ? L"angle" : L"depth", grid.axis(kZelAxisY), isRadial ? kDegreesPerRadian : 1));
}
const XoScriptObjectLines kGrids(L"layout grids: extent, mode and lines of each axis", &describeGrid);

void describeVolume(const ZelDbLayoutGrid3d& volume, XoScriptLines& lines) {
    lines.push_back(describeAxis(L"width", volume.axis(kZelAxisX)));
    lines.push_back(describeAxis(L"depth", volume.axis(kZelAxisY)));
    lines.push_back(describeAxis(L"height", volume.axis(kZelAxisZ)));
}
const XoScriptObjectLines kVolumes(L"grid volumes: extent, mode and lines of each axis", &describeVolume);

}  // namespace

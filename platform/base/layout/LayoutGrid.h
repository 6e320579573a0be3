// What flat grids and grid volumes have in common, for code that works on either.
//
// Axes are values. A caller changes copies and hands them back, and the grid takes either all of them or none.
#pragma once

#include <functional>

#include "base/layout/LayoutAxis.h"

enum ZelGridAxis : size_t { kZelAxisX, kZelAxisY, kZelAxisZ };
using ZelLayoutAxes = std::vector<ZelLayoutAxis>;  // indexed by ZelGridAxis

class ZelLayoutGrid {
public:
    using AxisChange = std::function<Volo::ErrorStatus(ZelLayoutAxis&)>;

    const ZelLayoutAxes& axes() const { return m_axes; }
    const ZelLayoutAxis& axis(ZelGridAxis which) const { return m_axes[which]; }

    // Recomputes the axes and stores them. Returns the status of the first axis that cannot be recomputed, OutOfRange
    // if the grid as a whole would be too large, and InvalidInput if the grid has no axes of this kind.
    Volo::ErrorStatus setAxes(ZelLayoutAxes axes);
    Volo::ErrorStatus changeAxis(ZelGridAxis which, const AxisChange& change);

protected:
    explicit ZelLayoutGrid(size_t axisCount) : m_axes(axisCount) {}
    ~ZelLayoutGrid() = default;

    // Checks recomputed axes and, if they are acceptable, records that the object is about to change.
    virtual Volo::ErrorStatus prepareForAxes(const ZelLayoutAxes& axes) = 0;

    void fileAxesOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileAxesIn(XoDbDwgFiler& filer);

    ZelLayoutAxes m_axes;
};

// What flat grids and grid volumes have in common, for code that works on either.
//
// Axes are values. A caller changes copies and hands them back, and the grid takes either all of them or none.
#pragma once

#include <functional>

#include "base/layout/LayoutAxis.h"
#include "base/layout/PlaceNumbers.h"

enum ZelGridAxis : size_t { kZelAxisX, kZelAxisY, kZelAxisZ };
using ZelLayoutAxes = std::vector<ZelLayoutAxis>;  // indexed by ZelGridAxis

// The nodes or the cells that the axes of a grid form. A view, which is valid until the axes change.
class ZelGridPlaces {
public:
    using Indices =
        std::array<int32_t, 3>;  // of a line or a bay on each axis; 0 on an axis that the grid does not have
    using Counter = int32_t (ZelLayoutAxis::*)() const;

    ZelGridPlaces(const ZelLayoutAxes& axes, Counter counter, const ZelPlaceNumbers& numbers)
        : m_axes(axes), m_counter(counter), m_numbers(numbers) {}

    int32_t count() const;
    int32_t numberAt(int32_t position) const;           // counted from 0, along X first
    int32_t numberOf(const Indices& at) const;          // 0 if one of the indices is negative
    std::optional<Indices> find(int32_t number) const;  // nothing if a line of that node or cell is missing

private:
    int32_t countOn(size_t axis) const { return axis < m_axes.size() ? (m_axes[axis].*m_counter)() : 1; }

    const ZelLayoutAxes& m_axes;
    Counter m_counter;
    const ZelPlaceNumbers& m_numbers;
};

class ZelLayoutGrid {
public:
    using AxisChange = std::function<Volo::ErrorStatus(ZelLayoutAxis&)>;

    const ZelLayoutAxes& axes() const { return m_axes; }
    const ZelLayoutAxis& axis(ZelGridAxis which) const { return m_axes[which]; }

    // Recomputes the axes and stores them. Nodes and cells keep their numbers as long as their lines exist. Returns the
    // status of the first axis that cannot be recomputed, OutOfRange if the grid as a whole would be too large, and
    // InvalidInput if the grid has no axes of this kind.
    Volo::ErrorStatus setAxes(ZelLayoutAxes axes);
    Volo::ErrorStatus changeAxis(ZelGridAxis which, const AxisChange& change);

    ZelGridPlaces nodePlaces() const { return {m_axes, &ZelLayoutAxis::lineCount, m_numbers.nodes}; }
    ZelGridPlaces cellPlaces() const { return {m_axes, &ZelLayoutAxis::bayCount, m_numbers.cells}; }

protected:
    explicit ZelLayoutGrid(size_t axisCount) : m_axes(axisCount) { m_numbers.extendTo(m_axes); }
    ~ZelLayoutGrid() = default;

    // Whether objects can be anchored to the grid. If not, every change numbers its nodes and cells afresh.
    virtual bool canHaveAnchors() const = 0;

    // Checks recomputed axes and, if they are acceptable, records that the object is about to change.
    virtual Volo::ErrorStatus prepareForAxes(const ZelLayoutAxes& axes) = 0;

    void restartAxis(ZelGridAxis which, double extent);  // turns it into one bay of that length

    void fileAxesOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileAxesIn(XoDbDwgFiler& filer);  // numbers the nodes and cells afresh
    void fileNumbersOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileNumbersIn(XoDbDwgFiler& filer);  // to be called after the axes were read

    ZelLayoutAxes m_axes;

private:
    struct Numbers {
        ZelPlaceNumbers nodes, cells;
        bool extendTo(const ZelLayoutAxes& axes);
    };
    Numbers m_numbers;
};

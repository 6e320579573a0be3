/*
 * Gives the nodes and cells that the lines of up to three axes form their numbers, and changes and
 * files axes and numbers together. A place is first an index on each axis, then the key of the
 * line at that index, and the keys together lead to the number; the way back runs through the same
 * steps. Changes work on copies, which replace the stored axes and numbers only once the derived
 * grid has agreed. Numbers are read after the axes, because they are extended over the lines that
 * the axes have.
 */
#include "base/layout/LayoutGrid.h"

#include <algorithm>

using Volo::ErrorStatus;

// --- The places of a grid ---

int32_t ZelGridPlaces::count() const {
    return countOn(kZelAxisX) * countOn(kZelAxisY) * countOn(kZelAxisZ);
}

int32_t ZelGridPlaces::numberAt(int32_t position) const {
    const int32_t x = countOn(kZelAxisX), y = countOn(kZelAxisY);
    // With 4 lines on X and 3 on Y, position 17 gives x = 17 % 4 = 1, y = 17 / 4 % 3 = 1 and z =
    // 17 / 4 / 3 = 1. An axis that the grid lacks counts as 1, so its index is 0.
    return numberOf({position % x, position / x % y, position / x / y});
}

int32_t ZelGridPlaces::numberOf(const Indices& at) const {
    if (*std::min_element(at.begin(), at.end()) < 0)
        return 0;
    ZelPlaceNumbers::Keys keys{};
    for (size_t axis = 0; axis < m_axes.size(); ++axis)
        keys[axis] = m_axes[axis].keyOfLine(at[axis]);
    return m_numbers.numberOf(keys);
}

std::optional<ZelGridPlaces::Indices> ZelGridPlaces::find(int32_t number) const {
    const std::optional<ZelPlaceNumbers::Keys> keys = m_numbers.placeOf(number);
    if (!keys)
        return std::nullopt;
    Indices at{};
    for (size_t axis = 0; axis < m_axes.size(); ++axis) {
        at[axis] = m_axes[axis].lineWithKey((*keys)[axis]);
        // The upper limit matters for cells: a line can exist and still begin no bay, as the last
        // one does.
        if (at[axis] < 0 || at[axis] >= countOn(axis))
            return std::nullopt;
    }
    return at;
}

bool ZelLayoutGrid::Numbers::extendTo(const ZelLayoutAxes& axes) {
    const auto limits = [&](ZelGridPlaces::Counter counter) {
        // These ends are exclusive: lines with the keys 0, 4 and 1 give 5. An axis that the grid
        // lacks keeps 1, which leaves room for the key 0 that `numberOf` uses there.
        ZelPlaceNumbers::Keys ends{1, 1, 1};
        for (size_t axis = 0; axis < axes.size(); ++axis) {
            ends[axis] = 0;
            for (int32_t line = 0; line < (axes[axis].*counter)(); ++line)
                ends[axis] = std::max(ends[axis], axes[axis].keyOfLine(line) + 1);
        }
        return ends;
    };
    return nodes.extendTo(limits(&ZelLayoutAxis::lineCount)) && cells.extendTo(limits(&ZelLayoutAxis::bayCount));
}

// --- The axes ---

ErrorStatus ZelLayoutGrid::setAxes(ZelLayoutAxes axes) {
    if (axes.size() != m_axes.size())
        return ErrorStatus::InvalidInput;
    for (ZelLayoutAxis& axis : axes)
        if (const ErrorStatus status = axis.recompute(); status != ErrorStatus::Ok)
            return status;

    Numbers numbers;
    if (canHaveAnchors())
        numbers = m_numbers;
    else
        std::for_each(axes.begin(), axes.end(), [](ZelLayoutAxis& axis) { axis.renumberLines(); });
    // The numbers are extended first, so that a grid that is too large is refused before
    // `prepareForAxes` records a change.
    const ErrorStatus status = numbers.extendTo(axes) ? prepareForAxes(axes) : ErrorStatus::OutOfRange;
    if (status == ErrorStatus::Ok) {
        m_axes = std::move(axes);
        m_numbers = std::move(numbers);
    }
    return status;
}

ErrorStatus ZelLayoutGrid::changeAxis(ZelGridAxis which, const AxisChange& change) {
    ZelLayoutAxes changed = m_axes;
    const ErrorStatus status = which < changed.size() ? change(changed[which]) : ErrorStatus::InvalidInput;
    return status == ErrorStatus::Ok ? setAxes(std::move(changed)) : status;
}

void ZelLayoutGrid::restartAxis(ZelGridAxis which, double extent) {
    m_axes[which].restart(extent);
    m_numbers.extendTo(m_axes);  // fails only if all numbers are used up; the new nodes then offer no place for anchors
}

// --- Filing ---

void ZelLayoutGrid::fileAxesOut(XoDbDwgFiler& filer) const {
    for (const ZelLayoutAxis& axis : m_axes)
        axis.fileOut(filer);
}

ErrorStatus ZelLayoutGrid::fileAxesIn(XoDbDwgFiler& filer) {
    for (ZelLayoutAxis& axis : m_axes)
        if (const ErrorStatus status = axis.fileIn(filer); status != ErrorStatus::Ok)
            return status;
    // Numbers from before the reading belong to other lines and must not survive.
    m_numbers = {};
    return m_numbers.extendTo(m_axes) ? ErrorStatus::Ok : ErrorStatus::DamagedDrawing;
}

void ZelLayoutGrid::fileNumbersOut(XoDbDwgFiler& filer) const {
    for (const ZelLayoutAxis& axis : m_axes)
        axis.fileKeysOut(filer);
    m_numbers.nodes.fileOut(filer);
    m_numbers.cells.fileOut(filer);
}

ErrorStatus ZelLayoutGrid::fileNumbersIn(XoDbDwgFiler& filer) {
    for (ZelLayoutAxis& axis : m_axes)
        if (const ErrorStatus status = axis.fileKeysIn(filer); status != ErrorStatus::Ok)
            return status;
    for (ZelPlaceNumbers* const numbers : {&m_numbers.nodes, &m_numbers.cells})
        if (const ErrorStatus status = numbers->fileIn(filer); status != ErrorStatus::Ok)
            return status;
    return m_numbers.extendTo(m_axes) ? ErrorStatus::Ok : ErrorStatus::DamagedDrawing;
}

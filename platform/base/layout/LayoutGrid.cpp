#include "base/layout/LayoutGrid.h"

using Volo::ErrorStatus;

ErrorStatus ZelLayoutGrid::setAxes(ZelLayoutAxes axes) {
    if (axes.size() != m_axes.size())
        return ErrorStatus::InvalidInput;
    for (ZelLayoutAxis& axis : axes)
        if (const ErrorStatus status = axis.recompute(); status != ErrorStatus::Ok)
            return status;
    const ErrorStatus status = prepareForAxes(axes);
    if (status == ErrorStatus::Ok)
        m_axes = std::move(axes);
    return status;
}

ErrorStatus ZelLayoutGrid::changeAxis(ZelGridAxis which, const AxisChange& change) {
    ZelLayoutAxes changed = m_axes;
    const ErrorStatus status = which < changed.size() ? change(changed[which]) : ErrorStatus::InvalidInput;
    return status == ErrorStatus::Ok ? setAxes(std::move(changed)) : status;
}

void ZelLayoutGrid::fileAxesOut(XoDbDwgFiler& filer) const {
    for (const ZelLayoutAxis& axis : m_axes)
        axis.fileOut(filer);
}

ErrorStatus ZelLayoutGrid::fileAxesIn(XoDbDwgFiler& filer) {
    for (ZelLayoutAxis& axis : m_axes)
        if (const ErrorStatus status = axis.fileIn(filer); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

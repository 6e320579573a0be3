#include "base/layout/LayoutAxis.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/Constants.h"
#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

namespace {

bool isOffset(double value) {
    return value >= 0 && value < ZelGe::noDistance;
}

bool isSize(double value) {
    return isOffset(value) && value > 0;
}

ErrorStatus assignIf(bool isValid, double& member, double value) {
    if (!isValid)
        return ErrorStatus::InvalidInput;
    member = value;
    return ErrorStatus::Ok;
}

}  // namespace

double Zel::wholeBays(double length, double baySize) {
    constexpr double kRounding = 1e-7;  // of a bay
    return std::floor(length / baySize + kRounding);
}

ErrorStatus Zel::readLayoutMode(XoDbDwgFiler& filer, ZelLayoutMode& mode) {
    int32_t number = 0;
    filer.readInt32(number);
    const auto read = static_cast<ZelLayoutMode>(number);
    if (read < ZelLayoutMode::Manual || read > ZelLayoutMode::SpaceEvenly)
        return ErrorStatus::DamagedDrawing;
    mode = read;
    return filer.status();
}

ZelLayoutAxis::ZelLayoutAxis(double extent) : m_extent(extent), m_baySize(extent), m_lines{0, extent} {}

ErrorStatus ZelLayoutAxis::setExtent(double extent) {
    return assignIf(isSize(extent), m_extent, extent);
}

ErrorStatus ZelLayoutAxis::setBaySize(double baySize) {
    return assignIf(isSize(baySize), m_baySize, baySize);
}

ErrorStatus ZelLayoutAxis::setStartOffset(double offset) {
    return assignIf(isOffset(offset), m_startOffset, offset);
}

ErrorStatus ZelLayoutAxis::setEndOffset(double offset) {
    return assignIf(isOffset(offset), m_endOffset, offset);
}

ErrorStatus ZelLayoutAxis::repeatBays(double baySize) {
    const ErrorStatus status = setBaySize(baySize);
    if (status == ErrorStatus::Ok)
        m_mode = ZelLayoutMode::Repeat;
    return status;
}

ErrorStatus ZelLayoutAxis::divideIntoBays(int32_t count) {
    if (count < 1)
        return ErrorStatus::InvalidInput;
    if (count >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    m_mode = ZelLayoutMode::SpaceEvenly;
    m_lines.assign(static_cast<size_t>(count) + 1, m_startOffset);
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayoutAxis::addLine(double offset) {
    if (!isOffset(offset))
        return ErrorStatus::InvalidInput;
    if (lineCount() >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    m_lines.insert(std::upper_bound(m_lines.begin(), m_lines.end(), offset), offset);
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayoutAxis::removeLine(double offset) {
    if (m_lines.empty())
        return ErrorStatus::KeyNotFound;
    if (m_mode == ZelLayoutMode::SpaceEvenly && bayCount() <= 1)
        return ErrorStatus::OutOfRange;
    m_lines.erase(m_lines.begin() + nearestLine(offset));
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayoutAxis::recompute() {
    if (m_mode == ZelLayoutMode::Manual)
        return ErrorStatus::Ok;
    const double room = m_extent - m_startOffset - m_endOffset;
    if (room <= 0)
        return ErrorStatus::InvalidInput;
    const bool repeats = m_mode == ZelLayoutMode::Repeat;
    const double bays = repeats ? Zel::wholeBays(room, m_baySize) : std::max(bayCount(), 1);
    if (bays >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;

    const double step = repeats ? m_baySize : room / bays;
    m_lines.resize(static_cast<size_t>(bays) + 1);
    for (size_t k = 0; k < m_lines.size(); ++k)
        m_lines[k] = m_startOffset + std::min(static_cast<double>(k) * step, room);
    return ErrorStatus::Ok;
}

void ZelLayoutAxis::scaleBy(double factor) {
    for (double* const value : {&m_extent, &m_baySize, &m_startOffset, &m_endOffset})
        *value *= factor;
    for (double& line : m_lines)
        line *= factor;
}

int32_t ZelLayoutAxis::nearestLine(double offset) const {
    if (m_lines.empty())
        return -1;
    auto line = std::lower_bound(m_lines.begin(), m_lines.end(), offset);
    if (line == m_lines.end() || (line != m_lines.begin() && offset - line[-1] <= *line - offset))
        line = std::lower_bound(m_lines.begin(), line, line[-1]);
    return static_cast<int32_t>(line - m_lines.begin());
}

int32_t ZelLayoutAxis::bayAt(double offset, double tolerance) const {
    if (bayCount() == 0 || !(offset >= m_lines.front() - tolerance && offset <= m_lines.back() + tolerance))
        return -1;
    const auto end = std::upper_bound(m_lines.begin() + 1, m_lines.end() - 1, offset);
    return static_cast<int32_t>(end - m_lines.begin()) - 1;
}

double ZelLayoutAxis::smallestBay() const {
    double smallest = span();
    for (size_t k = 1; k < m_lines.size(); ++k)
        if (const double bay = m_lines[k] - m_lines[k - 1]; bay > ZelGe::smallLength)
            smallest = std::min(smallest, bay);
    return smallest;
}

double ZelLayoutAxis::span() const {
    return m_lines.empty() ? m_extent : std::max(m_extent, m_lines.back());
}

void ZelLayoutAxis::fileOut(XoDbDwgFiler& filer) const {
    filer.writeInt32(static_cast<int32_t>(m_mode));
    for (const double value : {m_extent, m_baySize, m_startOffset, m_endOffset})
        filer.writeDouble(value);
    filer.writeCount(m_lines.size());
    for (const double line : m_lines)
        filer.writeDouble(line);
}

ErrorStatus ZelLayoutAxis::fileIn(XoDbDwgFiler& filer) {
    ZelLayoutAxis read;
    if (const ErrorStatus status = Zel::readLayoutMode(filer, read.m_mode); status != ErrorStatus::Ok)
        return status;
    for (double* const value : {&read.m_extent, &read.m_baySize, &read.m_startOffset, &read.m_endOffset})
        filer.readDouble(*value);
    size_t count = 0;
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    read.m_lines.resize(count);
    for (double& line : read.m_lines)
        filer.readDouble(line);

    const auto isFinite = [](double value) { return std::isfinite(value); };
    const bool isSound = read.m_extent > 0 && read.m_baySize > 0 && read.m_startOffset >= 0 && read.m_endOffset >= 0 &&
                         isFinite(read.m_extent + read.m_baySize + read.m_startOffset + read.m_endOffset) &&
                         count <= Zel::kMaxLayoutLines &&
                         std::all_of(read.m_lines.begin(), read.m_lines.end(), isFinite) &&
                         std::is_sorted(read.m_lines.begin(), read.m_lines.end());
    if (!isSound)
        return ErrorStatus::DamagedDrawing;
    *this = std::move(read);
    return filer.status();
}

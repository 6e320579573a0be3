/*
 * Keeps the sorted offsets of the lines along one axis, and a key for each line by which it can be
 * found again after the layout changes. The setters only store values; recompute then derives the
 * lines from the mode, except in manual mode, where the lines are kept as they are. The keys stand
 * in the order of the lines, and there may be more of them than lines: the surplus waits at the
 * end for lines that come back. m_modeOfLines tells under which mode the lines were last computed,
 * which decides how the keys are carried over.
 */
#include "base/layout/LayoutAxis.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/geometry/Constants.h"
#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kMaxKey = 1'000'000'000;  // in drawings; leaves room for the lines of any session
constexpr double kRounding = 1e-7;          // of a bay

// NaN fails both comparisons and is refused as well.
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

// Moves the keys that were given last behind the others, so that `count` of the first `end` keys are in front.
void putOldestFirst(std::vector<int32_t>& keys, size_t count, size_t end) {
    // With nothing to move, `limit` below would be the end of `byAge` and could not be read.
    if (count >= end)
        return;
    const auto last = keys.begin() + static_cast<ptrdiff_t>(end);
    std::vector<int32_t> byAge(keys.begin(), last);
    const auto limit = byAge.begin() + static_cast<ptrdiff_t>(count);
    // New keys are counted upwards, so a smaller key is an older one. For the keys 0, 7, 1, 5, 2
    // and a count of 3, the limit is 5, and the result is 0, 1, 2, 7, 5. Keys must be distinct, or
    // the number in front would not be `count`.
    std::nth_element(byAge.begin(), limit, byAge.end());
    std::stable_partition(keys.begin(), last, [&](int32_t key) { return key < *limit; });
}

}  // namespace

double Zel::wholeBays(double length, double baySize) {
    // In floating point 0.3 / 0.1 falls just short of 3, and without the small addition the last
    // bay would be lost.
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
    // The mode only changes once the bay size has been accepted.
    if (status == ErrorStatus::Ok)
        m_mode = ZelLayoutMode::Repeat;
    return status;
}

ErrorStatus ZelLayoutAxis::divideIntoBays(int32_t count) {
    if (count < 1)
        return ErrorStatus::InvalidInput;
    // That many bays need one line more, so a count equal to the limit is already too high.
    if (count >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    const auto bays = static_cast<size_t>(count);
    // Lines set by hand can be anywhere, so their keys go to the future lines at the same places.
    // Regular lines are matched by order, and the last one keeps its key.
    if (m_mode == ZelLayoutMode::Manual && room() > 0)
        takeKeysByPlace(regularLines(bays + 1, room() / count));
    else
        setInnerLineCount(bays);
    m_mode = ZelLayoutMode::SpaceEvenly;
    // Recompute reads the number of bays from the number of lines, so the lines are replaced by
    // the right number of placeholders. Their offsets are not valid until recompute has run.
    m_lines.clear();
    setLineCount(bays + 1);
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayoutAxis::addLine(double offset) {
    if (!isOffset(offset))
        return ErrorStatus::InvalidInput;
    if (lineCount() >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    m_keys.resize(m_lines.size());
    // Of two lines at one place the new one comes first, so that the bay behind them keeps its key.
    const auto index = std::lower_bound(m_lines.begin(), m_lines.end(), offset) - m_lines.begin();
    m_lines.insert(m_lines.begin() + index, offset);
    m_addedKey = m_nextKey++;
    m_keys.insert(m_keys.begin() + index, m_addedKey);
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayoutAxis::removeLine(double offset) {
    if (m_lines.empty())
        return ErrorStatus::KeyNotFound;
    // Even spacing needs at least one bay to divide the room.
    if (m_mode == ZelLayoutMode::SpaceEvenly && bayCount() <= 1)
        return ErrorStatus::OutOfRange;
    // The offset need not match a line; the nearest one is removed.
    const int32_t index = nearestLine(offset);
    m_keys.resize(m_lines.size());
    m_lines.erase(m_lines.begin() + index);
    m_keys.erase(m_keys.begin() + index);
    return ErrorStatus::Ok;
}

int32_t ZelLayoutAxis::lineWithKey(int32_t key) const {
    // Surplus keys belong to no present line, so the search stops before them.
    const auto end = m_keys.begin() + lineCount();
    if (key >= 0 && key < lineCount() && keyOfLine(key) == key)
        return key;  // as long as no lines were added or removed by hand
    const auto found = std::find(m_keys.begin(), end, key);
    return found == end ? -1 : static_cast<int32_t>(found - m_keys.begin());
}

void ZelLayoutAxis::renumberLines() {
    m_keys.resize(m_lines.size());
    std::iota(m_keys.begin(), m_keys.end(), 0);
    m_nextKey = lineCount();
    m_addedKey = -1;
}

void ZelLayoutAxis::restart(double extent) {
    m_extent = m_baySize = extent;
    m_startOffset = m_endOffset = 0;
    m_mode = m_modeOfLines = ZelLayoutMode::Repeat;
    // Must come before the new offsets are assigned, because it compares the count with that of
    // the former lines.
    setLineCount(2);
    m_lines = {0, extent};
}

void ZelLayoutAxis::setLineCount(size_t count) {
    if (count != m_lines.size())
        m_addedKey = -1;
    m_lines.resize(count, m_startOffset);
    // Keys are added but never removed here. An axis that goes from five lines to three and back
    // to five gets the same keys again.
    while (m_keys.size() < count)
        m_keys.push_back(m_nextKey++);
}

// Changes the number of lines before the last one, which keeps its key.
void ZelLayoutAxis::setInnerLineCount(size_t count) {
    const size_t former = m_lines.size();
    if (former < 2)
        return;
    const int32_t lastKey = m_keys[former - 1];
    m_keys.erase(m_keys.begin() + static_cast<ptrdiff_t>(former) - 1);
    putOldestFirst(m_keys, count, former - 1);
    setLineCount(count);
    m_keys.insert(m_keys.begin() + static_cast<ptrdiff_t>(count), lastKey);
}

// Gives the future lines the keys of the present ones at the same places. Between these, the oldest lines stay, in
// their order; the others don't come back.
void ZelLayoutAxis::takeKeysByPlace(const std::vector<double>& lines) {
    const double tolerance = lines.size() > 1 ? kRounding * (lines[1] - lines[0]) : ZelGe::smallLength;
    std::vector<int32_t> keys;
    size_t next = 0;  // the first present line that has not been passed
    for (size_t k = 0; k < lines.size(); ++k) {
        // Of several lines at one place, the last one begins a bay.
        const auto beyond = std::upper_bound(m_lines.begin(), m_lines.end(), lines[k] + tolerance);
        const auto end = static_cast<size_t>(beyond - m_lines.begin());
        // No present line lies here, or it was already used. The gap is filled when a later line
        // matches.
        if (end <= next || m_lines[end - 1] < lines[k] - tolerance)
            continue;
        std::vector<int32_t> between(m_keys.begin() + static_cast<ptrdiff_t>(next),
                                     m_keys.begin() + static_cast<ptrdiff_t>(end) - 1);
        // After each match `keys` has one entry for each future line so far, so the difference is
        // the number of future lines in the gap.
        const size_t missing = k - keys.size();
        putOldestFirst(between, missing, between.size());
        between.resize(std::min(between.size(), missing));
        keys.insert(keys.end(), between.begin(), between.end());
        while (keys.size() < k)
            keys.push_back(m_nextKey++);
        keys.push_back(m_keys[end - 1]);
        next = end;
    }
    // What follows the last match, including the surplus, keeps its order and serves the remaining
    // future lines.
    keys.insert(keys.end(), m_keys.begin() + static_cast<ptrdiff_t>(next), m_keys.end());
    m_keys = std::move(keys);
    m_addedKey = -1;
}

std::vector<double> ZelLayoutAxis::regularLines(size_t count, double step) const {
    std::vector<double> lines(count);
    for (size_t k = 0; k < count; ++k)
        lines[k] = m_startOffset + std::min(static_cast<double>(k) * step, room());
    return lines;
}

// Each failure returns before anything is changed, so the former lines, keys and m_modeOfLines
// stay.
ErrorStatus ZelLayoutAxis::recompute() {
    const ZelLayoutMode former = m_modeOfLines;
    if (m_mode == ZelLayoutMode::Manual) {
        m_modeOfLines = m_mode;
        return ErrorStatus::Ok;
    }
    if (room() <= 0)
        return ErrorStatus::InvalidInput;
    const bool repeats = m_mode == ZelLayoutMode::Repeat;
    // Stays a double until the limit has been checked, because converting a huge quotient to an
    // integer is undefined.
    const double bays = repeats ? Zel::wholeBays(room(), m_baySize) : std::max(bayCount(), 1);
    if (bays >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;

    std::vector<double> lines = regularLines(static_cast<size_t>(bays) + 1, repeats ? m_baySize : room() / bays);
    // After even spacing, the last line keeps its key only if it stays in place. Four bays over
    // 100 turned into repeated bays of 50 still end at 100; bays of 30 end at 90, and then the
    // keys simply follow the order of the lines.
    if (repeats && former == ZelLayoutMode::Manual)
        takeKeysByPlace(lines);
    else if (repeats && former == ZelLayoutMode::SpaceEvenly && !m_lines.empty() &&
             std::abs(lines.back() - m_lines.back()) <= kRounding * m_baySize)
        setInnerLineCount(lines.size() - 1);
    setLineCount(lines.size());
    m_lines = std::move(lines);
    m_modeOfLines = m_mode;
    return ErrorStatus::Ok;
}

void ZelLayoutAxis::scaleBy(double factor) {
    for (double* const value : {&m_extent, &m_baySize, &m_startOffset, &m_endOffset})
        *value *= factor;
    // Lines are scaled here too, because recompute would not touch them in manual mode.
    for (double& line : m_lines)
        line *= factor;
}

int32_t ZelLayoutAxis::nearestLine(double offset) const {
    if (m_lines.empty())
        return -1;
    auto line = std::lower_bound(m_lines.begin(), m_lines.end(), offset);
    // A tie goes to the lower line, and the second search finds the first of coinciding lines. For
    // 60 among 0, 50, 50, 100 the result is 1.
    if (line == m_lines.end() || (line != m_lines.begin() && offset - line[-1] <= *line - offset))
        line = std::lower_bound(m_lines.begin(), line, line[-1]);
    return static_cast<int32_t>(line - m_lines.begin());
}

int32_t ZelLayoutAxis::bayAt(double offset, double tolerance) const {
    // Written as a negation so that NaN is refused too.
    if (bayCount() == 0 || !(offset >= m_lines.front() - tolerance && offset <= m_lines.back() + tolerance))
        return -1;
    // Only the inner lines are searched, so an offset slightly outside still falls into the first
    // or last bay. With lines at 0, 50 and 100, the offset 50 gives bay 1, and so does 100.
    const auto end = std::upper_bound(m_lines.begin() + 1, m_lines.end() - 1, offset);
    return static_cast<int32_t>(end - m_lines.begin()) - 1;
}

double ZelLayoutAxis::smallestBay() const {
    double smallest = span();
    // Bays between coinciding lines are skipped, as they would make the result zero. Without a
    // real bay the span is returned.
    for (size_t k = 1; k < m_lines.size(); ++k)
        if (const double bay = m_lines[k] - m_lines[k - 1]; bay > ZelGe::smallLength)
            smallest = std::min(smallest, bay);
    return smallest;
}

double ZelLayoutAxis::span() const {
    // Lines added by hand may lie beyond the extent.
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
    // Reads into a separate axis, so damaged data leaves this one unchanged.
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
    read.m_modeOfLines = read.m_mode;
    // Keys are filed separately, so the lines are numbered afresh until fileKeysIn replaces the
    // numbers.
    read.renumberLines();
    *this = std::move(read);
    return filer.status();
}

void ZelLayoutAxis::fileKeysOut(XoDbDwgFiler& filer) const {
    filer.writeInt32(m_nextKey);
    filer.writeInt32(m_addedKey);
    filer.writeCount(m_keys.size());
    for (const int32_t key : m_keys)
        filer.writeInt32(key);
}

// Call this after fileIn, because the number of keys is checked against the lines.
ErrorStatus ZelLayoutAxis::fileKeysIn(XoDbDwgFiler& filer) {
    int32_t next = 0, added = -1;
    size_t count = 0;
    filer.readInt32(next);
    filer.readInt32(added);
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    std::vector<int32_t> keys(count);
    for (int32_t& key : keys)
        filer.readInt32(key);

    // Sorted as a copy, because the order of the keys assigns them to the lines.
    std::vector<int32_t> sorted = keys;
    std::sort(sorted.begin(), sorted.end());
    // Keys must be distinct and below the next key, or a line added later could get a key that is
    // already in use.
    const bool isSound = next >= 0 && next <= kMaxKey && count >= m_lines.size() &&
                         std::adjacent_find(sorted.begin(), sorted.end()) == sorted.end() &&
                         (sorted.empty() || (sorted.front() >= 0 && sorted.back() < next));
    if (!isSound)
        return ErrorStatus::DamagedDrawing;
    m_keys = std::move(keys);
    m_nextKey = next;
    m_addedKey = added;
    return filer.status();
}

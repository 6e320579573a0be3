#include "graphics/compare/PointIndex.h"

#include <bit>

ZelPointIndex::ZelPointIndex(double cellSize, PointOf pointOf) : m_cellSize(cellSize), m_pointOf(std::move(pointOf)) {}

void ZelPointIndex::setCellSize(double size) {
    if (size == m_cellSize)
        return;
    m_cellSize = size;
    for (Number number = 0; number < m_entries.size(); ++number)
        if (const XoGePoint3d* point = m_pointOf(number))
            m_entries[number].hash = hashOf(cellOf(*point));
    rebuild(m_buckets.size());
}

void ZelPointIndex::reserve(size_t count) {
    constexpr size_t kFewestBuckets = 64;
    if (count > m_buckets.size())
        rebuild(std::bit_ceil(std::max(kFewestBuckets, count)));
}

void ZelPointIndex::add() {
    const Number number = static_cast<Number>(m_entries.size());
    reserve(m_entries.size() + 1);
    m_entries.push_back({kNone, hashOf(cellOf(*m_pointOf(number)))});
    m_sharesCell.push_back(false);
    link(number);
}

void ZelPointIndex::link(Number number) {
    const uint32_t hash = m_entries[number].hash;
    Number& last = m_buckets[bucketOf(hash)];
    if (last == kNone) {
        m_entries[number].next = last = number;
        return;
    }
    Number other = last;
    while (m_entries[other].hash != hash && m_entries[other].next != last)
        other = m_entries[other].next;
    if (m_entries[other].hash == hash)  // If there are more in this cell, they know it already.
        m_sharesCell[other] = m_sharesCell[number] = true;
    m_entries[number].next = std::exchange(m_entries[last].next, number);
    last = number;
}

// Forgets the points that are gone.
void ZelPointIndex::rebuild(size_t bucketCount) {
    m_buckets.assign(bucketCount, kNone);
    for (Number number = 0; number < m_entries.size(); ++number)
        if (m_pointOf(number))
            link(number);
}

// Rounds to the nearest cell, so that 0, the most frequent coordinate, is not on the border of two.
int64_t ZelPointIndex::cellAlong(double coordinate) const {
    constexpr double kFarthest = 1e18;  // In cells.
    const double exact = coordinate / m_cellSize + 0.5;
    if (!(std::abs(exact) < kFarthest))
        return static_cast<int64_t>(exact < 0 ? -kFarthest : kFarthest);
    const auto towardsZero = static_cast<int64_t>(exact);
    return towardsZero - (static_cast<double>(towardsZero) > exact);
}

uint32_t ZelPointIndex::hashOf(const Cell& cell) {
    uint64_t hash = 0;
    for (const int64_t along : {cell.x, cell.y, cell.z}) {
        hash = (hash ^ static_cast<uint64_t>(along)) * 0x9E3779B97F4A7C15u;
        hash ^= hash >> 32;
    }
    return static_cast<uint32_t>(hash);
}

double ZelPointIndex::countCells(const Cell& first, const Cell& last) {
    return (last.x - first.x + 1.0) * (last.y - first.y + 1.0) * (last.z - first.z + 1.0);
}

bool ZelPointIndex::isBetween(const Cell& cell, const Cell& first, const Cell& last) {
    return cell.x >= first.x && cell.x <= last.x && cell.y >= first.y && cell.y <= last.y && cell.z >= first.z &&
           cell.z <= last.z;
}

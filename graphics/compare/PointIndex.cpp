#include "graphics/compare/PointIndex.h"

#include <bit>

ZelPointIndex::ZelPointIndex(double cellSize, PointOf pointOf) : m_cellSize(cellSize), m_pointOf(std::move(pointOf)) {}

double ZelPointIndex::cellSizeFor(double tolerance) {
    // Cells are as small as the tolerance allows, so that a cell holds few points whatever the drawing's unit. Round
    // coordinates should not fall on the borders of cells, where a query has to look at both sides.
    constexpr double kSmallestCell = 0.000123456789;
    constexpr double kTolerancesPerCell = 4.321;
    return std::max(kSmallestCell, kTolerancesPerCell * tolerance);
}

void ZelPointIndex::setCellSize(double size) {
    if (size == m_cellSize)
        return;
    m_cellSize = size;
    std::fill(m_buckets.begin(), m_buckets.end(), Bucket());
    m_usedBuckets = 0;
    for (Number number = 0; number < m_next.size(); ++number)
        if (m_pointOf(number))
            link(number);
}

void ZelPointIndex::reserve(size_t count) {
    const size_t bucketCount = std::bit_ceil(count / 2);  // Most points share their cell with others.
    if (bucketCount > m_buckets.size())
        resize(bucketCount);
}

void ZelPointIndex::add() {
    m_next.push_back(kNone);
    link(static_cast<Number>(m_next.size() - 1));
}

void ZelPointIndex::clear() {
    m_next = std::deque<Number>();
    m_buckets = std::deque<Bucket>();
    m_usedBuckets = 0;
}

void ZelPointIndex::link(Number number) {
    constexpr size_t kFewestBuckets = 64;
    if (m_usedBuckets >= m_buckets.size() / 4 * 3)
        resize(std::max(kFewestBuckets, m_buckets.size() * 2));
    const uint32_t hash = hashOf(cellOf(*m_pointOf(number)));
    Bucket& bucket = m_buckets[findBucket(hash)];
    if (bucket.last == kNone) {
        m_next[number] = number;
        ++m_usedBuckets;
    } else {
        m_next[number] = std::exchange(m_next[bucket.last], number);
    }
    bucket = {hash, number};
}

// Returns the bucket with this hash, or the free one that it would get.
size_t ZelPointIndex::findBucket(uint32_t hash) const {
    const size_t mask = m_buckets.size() - 1;
    size_t at = hash & mask;
    while (m_buckets[at].last != kNone && m_buckets[at].hash != hash)
        at = (at + 1) & mask;
    return at;
}

void ZelPointIndex::resize(size_t bucketCount) {
    const std::deque<Bucket> old = std::exchange(m_buckets, std::deque<Bucket>(bucketCount));
    for (const Bucket& bucket : old)
        if (bucket.last != kNone)
            m_buckets[findBucket(bucket.hash)] = bucket;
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

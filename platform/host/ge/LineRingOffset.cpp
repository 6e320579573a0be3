// Time runs from 0 to 1. Each edge moves at a constant speed, so the corner between two neighbours does too, and the
// time at which an edge shrinks to nothing follows from its two corners. A heap yields these collapses in order. Each
// one unlinks an edge, makes a new corner between its neighbours, and changes the collapse times of those two only.
#include "host/ge/LineRingOffset.h"

#include <queue>

namespace {

struct MovingEdge {
    XoGeVector2d direction;
    double distance = 0;
    XoGePoint2d start;  // Where its first corner is at `startTime`.
    double startTime = 0;
    XoGeVector2d startVelocity;
    size_t previous = 0, next = 0;
    int version = 0;  // Collapses that were computed for an earlier version are out of date.

    XoGePoint2d startAt(double time) const { return start + startVelocity * (time - startTime); }
};

struct Collapse {
    double time;
    size_t edge;
    int version;

    bool operator>(const Collapse& other) const { return time > other.time; }
};

class Wavefront {
public:
    Wavefront(const XoGeRing2d& ring, const std::vector<XoGeLineMotion>& motions) : m_ring(ring), m_edges(ring.size()) {
        const size_t count = ring.size();
        for (size_t i = 0; i < count; ++i) {
            m_edges[i].direction = motions[i].direction;
            m_edges[i].distance = motions[i].distance;
            m_edges[i].previous = (i + count - 1) % count;
            m_edges[i].next = (i + 1) % count;
        }
    }

    std::optional<XoGeRing2d> run() {
        for (size_t i = 0; i < m_edges.size(); ++i)
            if (!startCorner(i, m_ring[i].start, 0))
                return std::nullopt;
        for (size_t i = 0; i < m_edges.size(); ++i)
            schedule(i, 0);
        for (size_t left = m_edges.size(); !m_collapses.empty();) {
            const Collapse collapse = m_collapses.top();
            m_collapses.pop();
            if (collapse.version != m_edges[collapse.edge].version)
                continue;
            constexpr double kSameTime = 1e-9;
            m_collapseCount += collapse.time > m_lastCollapse + kSameTime;
            m_lastCollapse = collapse.time;
            if (--left < 3 || !remove(collapse))
                return std::nullopt;
        }
        return finalRing();
    }

    // Collapses at the same time count once.
    int collapseCount() const { return m_collapseCount; }

private:
    static constexpr int kRemoved = -1;

    // Places the corner at the start of an edge. Returns false if that edge and the previous one have no lasting
    // corner.
    bool startCorner(size_t index, const XoGePoint2d& point, double time) {
        constexpr double kParallel = 1e-6;
        MovingEdge& after = m_edges[index];
        const MovingEdge& before = m_edges[after.previous];
        after.start = point;
        after.startTime = time;
        const double turn = before.direction.crossProduct(after.direction);
        if (std::abs(turn) >= kParallel) {
            after.startVelocity = (before.direction * after.distance - after.direction * before.distance) * (1 / turn);
            return true;
        }
        after.startVelocity = after.direction.perpVector() * -after.distance;
        return before.direction.dotProduct(after.direction) > 0 && before.distance == after.distance;
    }

    void schedule(size_t index, double now) {
        MovingEdge& edge = m_edges[index];
        const MovingEdge& next = m_edges[edge.next];
        ++edge.version;
        const double length = std::max(0.0, (next.startAt(now) - edge.startAt(now)).dotProduct(edge.direction));
        const double shrinking = (edge.startVelocity - next.startVelocity).dotProduct(edge.direction);
        if (shrinking > 0 && now + length / shrinking <= 1)
            m_collapses.push({now + length / shrinking, index, edge.version});
    }

    bool remove(const Collapse& collapse) {
        MovingEdge& edge = m_edges[collapse.edge];
        edge.version = kRemoved;
        m_edges[edge.previous].next = edge.next;
        m_edges[edge.next].previous = edge.previous;
        if (!startCorner(edge.next, edge.startAt(collapse.time), collapse.time))
            return false;
        schedule(edge.previous, collapse.time);
        schedule(edge.next, collapse.time);
        return true;
    }

    XoGeRing2d finalRing() const {
        XoGeRing2d result;
        for (size_t i = 0; i < m_edges.size(); ++i)
            if (const MovingEdge& edge = m_edges[i]; edge.version != kRemoved)
                result.push_back({edge.startAt(1), m_edges[edge.next].startAt(1), 0, m_ring[i].marks});
        return result;
    }

    const XoGeRing2d& m_ring;
    std::vector<MovingEdge> m_edges;
    std::priority_queue<Collapse, std::vector<Collapse>, std::greater<>> m_collapses;
    double m_lastCollapse = -1;
    int m_collapseCount = 0;
};

}  // namespace

std::optional<XoGeRing2d> xogeOffsetLineRing(const XoGeRing2d& ring, const std::vector<XoGeLineMotion>& motions,
                                             int* collapses) {
    Wavefront wavefront(ring, motions);
    std::optional<XoGeRing2d> result = wavefront.run();
    if (collapses)
        *collapses = wavefront.collapseCount();
    return result;
}

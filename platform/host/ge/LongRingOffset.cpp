// Time runs from 0 to 1. Each edge moves at a constant speed, and the time at which it shrinks to nothing follows from
// its two corners. A heap yields these collapses in order. Each one unlinks an edge, makes a new corner between its
// neighbours, and changes the collapse times of those two only.
//
// Most corners move along a straight line: those between two lines, and those at which an edge touches an arc smoothly.
// The others are computed for each moment as the common point of two edges, and the collapse is found by halving.
#include "host/ge/LongRingOffset.h"

#include <cmath>
#include <numbers>
#include <queue>

#include "host/ge/Carrier.h"

namespace {

// What changes, and what is needed for every collapse. The rest is in the given ring and motions.
struct MovingEdge {
    double distance = 0;
    XoGeVector2d direction;  // of a line
    XoGePoint2d start;       // where its first corner is at `startTime`
    double startTime = 0;
    XoGeVector2d startVelocity;
    double turn = 0;  // at the first corner; positive to the left
    uint32_t previous = 0, next = 0;
    int version = 0;  // Collapses that were computed for an earlier version are out of date.
    bool isLine = true;
    bool isStartStraight = true;  // the first corner moves along a straight line
};

struct Collapse {
    double time;
    uint32_t edge;
    int version;
    bool losesContact;  // A corner vanishes instead of the edge.

    bool operator>(const Collapse& other) const { return time > other.time; }
};

class Wavefront {
public:
    Wavefront(const XoGeRing2d& ring, const std::vector<XoGeEdgeMotion>& motions, double tol)
        : m_ring(ring), m_motions(motions), m_tol(tol), m_edges(ring.size()) {
        const auto count = static_cast<uint32_t>(ring.size());
        for (uint32_t i = 0; i < count; ++i) {
            m_edges[i].distance = motions[i].distance;
            m_edges[i].direction = motions[i].direction;
            m_edges[i].isLine = ring[i].isLine();
            m_edges[i].previous = (i + count - 1) % count;
            m_edges[i].next = (i + 1) % count;
        }
    }

    std::optional<XoGeRing2d> run() {
        for (uint32_t i = 0; i < m_edges.size(); ++i)
            if (std::abs(m_ring[i].bulge) > kMostBulge || !startCorner(i, m_ring[i].start, 0))
                return std::nullopt;
        for (uint32_t i = 0; i < m_edges.size(); ++i)
            schedule(i, 0);
        while (!m_collapses.empty()) {
            const Collapse collapse = m_collapses.top();
            m_collapses.pop();
            if (collapse.version != m_edges[collapse.edge].version)
                continue;
            constexpr double kSameTime = 1e-9;
            m_collapseCount += collapse.time > m_lastCollapse + kSameTime;
            m_lastCollapse = collapse.time;
            const std::optional<XoGePoint2d> point = startAt(collapse.edge, collapse.time);
            if (collapse.losesContact || !point || !remove(collapse.edge, *point, collapse.time))
                return std::nullopt;
        }
        return finalRing();
    }

    // Collapses at the same time count once.
    int collapseCount() const { return m_collapseCount; }

private:
    static constexpr int kRemoved = -1;
    static constexpr double kMostBulge = 1.03;  // slightly more than half a turn
    static constexpr double kParallel = 1e-6;

    // 1 if the arc curves to the left, -1 to the right.
    double sideOf(uint32_t arc) const { return m_ring[arc].bulge > 0 ? 1 : -1; }
    double radiusAt(uint32_t arc, double time) const {
        return m_ring[arc].radius() + sideOf(arc) * m_edges[arc].distance * time;
    }
    XoGeVector2d directionAt(uint32_t index, const XoGePoint2d& point) const {
        return m_edges[index].isLine ? m_edges[index].direction
                                     : (point - m_motions[index].centre).perpVector().normal() * sideOf(index);
    }

    // The line or circle on which the edge is. That of a circle begins near `point`. Returns nothing for an arc that
    // has shrunk to its centre.
    std::optional<XoGeCarrier2d> carrierAt(uint32_t index, double time, const XoGePoint2d& point) const {
        XoGeCarrier2d carrier;
        carrier.normal = directionAt(index, point).perpVector();
        if (m_edges[index].isLine) {
            carrier.start = m_ring[index].start - carrier.normal * (m_edges[index].distance * time);
            return carrier;
        }
        const double radius = radiusAt(index, time) * sideOf(index);
        carrier.start = m_motions[index].centre - carrier.normal * radius;
        carrier.curvature = 1 / radius;
        return radius * sideOf(index) > 0 ? std::optional(carrier) : std::nullopt;
    }

    // Places the corner at the start of an edge. Returns false if that edge and the previous one have no lasting
    // corner.
    bool startCorner(uint32_t index, const XoGePoint2d& point, double time) {
        MovingEdge& after = m_edges[index];
        const MovingEdge& before = m_edges[after.previous];
        after.start = point;
        after.startTime = time;
        after.isStartStraight = true;
        const XoGeVector2d arriving = directionAt(after.previous, point), leaving = directionAt(index, point);
        const double turn = after.turn = arriving.crossProduct(leaving);
        const bool hasArc = !before.isLine || !after.isLine;
        constexpr double kCusp = 1e-3;
        if (hasArc && time > 0 && std::abs(turn) < kCusp && arriving.dotProduct(leaving) < 0) {
            // A leg has closed up to here. Its sides part at an angle that grows from nothing.
            after.isStartStraight = false;
            after.turn = -before.distance - after.distance;
            return true;
        }
        if (std::abs(turn) >= kParallel) {
            after.isStartStraight = !hasArc;
            after.startVelocity = (arriving * after.distance - leaving * before.distance) * (1 / turn);
            return true;
        }
        after.startVelocity = leaving.perpVector() * -after.distance;
        return arriving.dotProduct(leaving) > 0 && before.distance == after.distance;
    }

    // Returns where the first corner of an edge is; nothing if the edge and the previous one no longer have a common
    // point.
    std::optional<XoGePoint2d> startAt(uint32_t index, double time) const {
        const MovingEdge& edge = m_edges[index];
        if (edge.isStartStraight)
            return edge.start + edge.startVelocity * (time - edge.startTime);
        const auto a = carrierAt(edge.previous, time, edge.start), b = carrierAt(index, time, edge.start);
        if (!a || !b)
            return std::nullopt;
        XoGePoint2d common[2];
        const int count = a->cross(*b, 0, common);
        if (count == 0)
            return std::nullopt;
        // Of two common points, it is the one at which the ring turns in the same direction as before.
        const bool turnsBack = a->normalAt(common[0]).crossProduct(b->normalAt(common[0])) * edge.turn < 0;
        return common[count == 2 && turnsBack];
    }

    // Returns the length of a line or the sweep of an arc, which is negative after the edge has vanished.
    double sizeBetween(uint32_t index, const XoGePoint2d& start, const XoGePoint2d& end) const {
        if (m_edges[index].isLine)
            return (end - start).dotProduct(m_edges[index].direction);
        const XoGeVector2d from = start - m_motions[index].centre, to = end - m_motions[index].centre;
        const double sweep = std::atan2(from.crossProduct(to), from.dotProduct(to)) * sideOf(index);
        return sweep < -std::numbers::pi / 2 ? sweep + 2 * std::numbers::pi : sweep;
    }

    void schedule(uint32_t index, double now) {
        MovingEdge& edge = m_edges[index];
        const MovingEdge& next = m_edges[edge.next];
        ++edge.version;
        if (!edge.isStartStraight || !next.isStartStraight)
            return scheduleByHalving(index, now);
        double length = 0, shrinking = 0;
        if (edge.isLine) {
            const XoGePoint2d start = edge.start + edge.startVelocity * (now - edge.startTime);
            const XoGePoint2d end = next.start + next.startVelocity * (now - next.startTime);
            length = std::max(0.0, (end - start).dotProduct(edge.direction));
            shrinking = (edge.startVelocity - next.startVelocity).dotProduct(edge.direction);
        } else {  // Between smooth corners, an arc keeps its sweep.
            length = radiusAt(index, now);
            shrinking = -sideOf(index) * edge.distance;
        }
        if (shrinking > 0 && now + length / shrinking <= 1)
            m_collapses.push({now + length / shrinking, index, edge.version, false});
    }

    void scheduleByHalving(uint32_t index, double now) {
        const MovingEdge& edge = m_edges[index];
        bool losesContact = false;
        const auto lasts = [&](double time) {
            const std::optional<XoGePoint2d> start = startAt(index, time), end = startAt(edge.next, time);
            losesContact = !start || !end;
            return !losesContact && sizeBetween(index, *start, *end) >= 0;
        };
        if (lasts(1))
            return;
        double good = now, bad = 1;
        constexpr int kHalvings = 50;  // down to rounding errors
        for (int i = 0; i < kHalvings; ++i) {
            const double middle = (good + bad) / 2;
            (lasts(middle) ? good : bad) = middle;
        }
        lasts(bad);
        m_collapses.push({good, index, edge.version, losesContact});
    }

    // Removes an edge and makes a new corner near `point` between its neighbours.
    bool remove(uint32_t index, const XoGePoint2d& point, double time) {
        MovingEdge& edge = m_edges[index];
        if (--m_left < 3)
            return false;
        edge.version = kRemoved;
        m_edges[edge.previous].next = edge.next;
        m_edges[edge.next].previous = edge.previous;
        // Edges that vanish together could grow again if they were removed one by one.
        const std::optional<XoGePoint2d> start = startAt(edge.previous, time);
        const std::optional<XoGePoint2d> end = startAt(m_edges[edge.next].next, time);
        if (!start || !end)
            return false;
        if (start->distanceTo(point) <= m_tol)
            return remove(edge.previous, *start, time);
        if (end->distanceTo(point) <= m_tol)
            return remove(edge.next, *end, time);
        if (isClosedLeg(edge.previous, edge.next))
            return start->distanceTo(point) < end->distanceTo(point) ? remove(edge.previous, *start, time)
                                                                     : remove(edge.next, *end, time);
        if (!startCorner(edge.next, cornerNear(point, edge.previous, edge.next, time), time))
            return false;
        schedule(edge.previous, time);
        schedule(edge.next, time);
        return true;
    }

    // Whether two neighbours are the sides of a leg that has just lost its end. They now coincide, so the shorter one
    // vanishes too.
    bool isClosedLeg(uint32_t previous, uint32_t next) const {
        const MovingEdge &a = m_edges[previous], &b = m_edges[next];
        return a.isLine && b.isLine && a.direction.dotProduct(b.direction) < 0 &&
               std::abs(a.direction.crossProduct(b.direction)) < kParallel;
    }

    // Returns the common point of two moved lines, without the errors of the collapses before. The corners of arcs are
    // computed anew for each moment.
    XoGePoint2d cornerNear(const XoGePoint2d& point, uint32_t previous, uint32_t next, double time) const {
        const MovingEdge &a = m_edges[previous], &b = m_edges[next];
        const double turn = a.direction.crossProduct(b.direction);
        if (!a.isLine || !b.isLine || std::abs(turn) < kParallel)
            return point;
        const auto beside = [&](uint32_t line) {
            return m_edges[line].direction.crossProduct(point - m_ring[line].start) + m_edges[line].distance * time;
        };
        return point + (a.direction * beside(next) - b.direction * beside(previous)) * (1 / turn);
    }

    std::optional<XoGeRing2d> finalRing() const {
        XoGeRing2d result;
        for (uint32_t i = 0; i < m_edges.size(); ++i) {
            const MovingEdge& edge = m_edges[i];
            if (edge.version == kRemoved)
                continue;
            const std::optional<XoGePoint2d> start = startAt(i, 1), end = startAt(edge.next, 1);
            if (!start || !end)
                return std::nullopt;
            double bulge = 0;
            if (!edge.isLine) {
                bulge = sideOf(i) * std::tan(sizeBetween(i, *start, *end) / 4);
                if (std::abs(bulge) > kMostBulge)
                    return std::nullopt;
            }
            result.push_back({*start, *end, bulge, m_ring[i].marks});
        }
        return result;
    }

    const XoGeRing2d& m_ring;
    const std::vector<XoGeEdgeMotion>& m_motions;
    double m_tol;
    std::vector<MovingEdge> m_edges;
    size_t m_left = m_edges.size();
    std::priority_queue<Collapse, std::vector<Collapse>, std::greater<>> m_collapses;
    double m_lastCollapse = -1;
    int m_collapseCount = 0;
};

}  // namespace

std::optional<XoGeRing2d> xogeOffsetLongRing(const XoGeRing2d& ring, const std::vector<XoGeEdgeMotion>& motions,
                                             double tol, int* collapses) {
    Wavefront wavefront(ring, motions, tol);
    std::optional<XoGeRing2d> result = wavefront.run();
    if (collapses)
        *collapses = wavefront.collapseCount();
    return result;
}

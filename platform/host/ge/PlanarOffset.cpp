// The edges are moved, and their neighbours are trimmed to meet them. This works only until an edge shrinks to nothing;
// beyond that the ring would turn inside out. Therefore the ring is moved until its first edge vanishes, cleaned, and
// then moved by the rest of the distance. If moved edges run into each other, the cleaning unites overlapping parts and
// splits the ring where necessary.
#include "host/ge/PlanarOffset.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/ge/Carrier.h"
#include "host/ge/LongRingOffset.h"
#include "host/ge/NarrowStrips.h"

namespace {

// A counter-clockwise ring. While it moves, the marks of an edge are its index in the given ring, so that different
// edges are never joined. An edge that closes a gap has the index of the edge before it plus the given ring's size.
struct MovingRing {
    XoGeRing2d edges;
    double rest = 1;      // the fraction of the distances that remains
    bool isHole = false;  // the ring is the outline of a hole, so its edges move in the opposite direction
    int idleSteps = 0;    // how many steps in a row neither removed an edge nor split the ring
};

class Offset {
public:
    Offset(const XoGeRing2d& given, const std::vector<double>& distances, double tol)
        : m_given(given), m_distances(distances), m_tol(tol) {}

    // The marks of the resulting edges are as in MovingRing.
    XoGeOutcome run(std::vector<XoGeRing2d>& result) {
        XoGeRing2d numbered(m_given);
        for (size_t i = 0; i < numbered.size(); ++i)
            numbered[i].marks = static_cast<uint32_t>(i);
        const bool isHole = signedArea(m_given) < 0;
        std::vector<MovingRing> waiting{{isHole ? reversed(numbered) : std::move(numbered), 1, isHole}};
        // Each step removes an edge or splits the ring.
        for (size_t steps = 8 * m_given.size() + 64; !waiting.empty(); --steps) {
            if (steps == 0)
                return XoGeOutcome::failed;
            MovingRing next = std::move(waiting.back());
            waiting.pop_back();
            if (moveQuickly(next, result))
                continue;
            double share = fractionUntilCollapse(next);
            if (next.idleSteps == 0)  // A ring that only touches itself would be found again in every step.
                share = fractionUntilSplit(next, share);
            std::vector<XoGeRing2d> parts;
            // After a split, edges can be beside their place by the tolerance. At the end, a larger one keeps them from
            // leaving slivers.
            if (clean(moved(next, share).edges, share < 1 ? m_tol : 4 * m_tol, parts) == XoGeOutcome::failed)
                return XoGeOutcome::failed;
            for (XoGeRing2d& part : parts) {
                const bool isInner = signedArea(part) < 0;
                dropRemains(part, next.idleSteps);
                const double area = signedArea(part);
                if (area == 0 || (area < 0) != isInner)  // It was narrower than the remains.
                    continue;
                MovingRing rest{isInner ? reversed(part) : std::move(part), next.rest * (1 - share),
                                next.isHole != isInner};
                if (parts.size() == 1 && rest.edges.size() >= next.edges.size())
                    rest.idleSteps = next.idleSteps + 1;
                if (share < 1)
                    waiting.push_back(std::move(rest));
                else
                    result.push_back(rest.isHole ? reversed(rest.edges) : std::move(rest.edges));
            }
        }
        return result.empty() ? XoGeOutcome::empty : XoGeOutcome::done;
    }

    // Returns the area that the ring encloses, without what has turned inside out.
    static XoGeOutcome clean(const XoGeRing2d& ring, double tol, std::vector<XoGeRing2d>& parts) {
        if (boxOf(ring).diagonal() <= 4 * tol)
            return XoGeOutcome::empty;
        return XoGeArrangement2d(ring, tol).region(isEnclosed, parts);
    }

    // Moves a ring that run() made by so little that no edge vanishes.
    XoGeRing2d nudged(const XoGeRing2d& ring) const {
        XoGeRing2d result = moved({ring}, 1).edges;
        dropRemains(result);
        return result;
    }

private:
    // The general method moves and cleans the whole ring for each edge that vanishes, which takes quadratic time. For
    // long rings there is a faster one, which is good until the ring runs into itself. Returns true if this moves the
    // ring to the end and adds it to the result. Otherwise it moves the ring to shortly before that moment, where the
    // general method goes on.
    bool moveQuickly(MovingRing& ring, std::vector<XoGeRing2d>& result) {
        constexpr size_t kLongRing = 64;
        constexpr int kFewCollapses = 8;  // the general method is as fast
        if (ring.idleSteps > 0 || ring.edges.size() < kLongRing)
            return false;
        int collapses = 0;
        const std::optional<XoGeRing2d> whole = movedQuickly(ring, 1, &collapses);
        std::vector<XoGeRing2d> parts;
        if (whole && isSound(*whole, &parts)) {
            for (const XoGeRing2d& part : parts)
                result.push_back(ring.isHole ? reversed(part) : part);
            return true;
        }
        if (collapses >= kFewCollapses)
            moveCloseToContact(ring);
        return false;
    }

    void moveCloseToContact(MovingRing& ring) {
        constexpr int kHalvings = 12;
        if (m_splitTestBudget < kHalvings * ring.edges.size())
            return;
        m_splitTestBudget -= kHalvings * ring.edges.size();
        double good = 0, bad = 1;
        XoGeRing2d last = ring.edges;
        for (int i = 0; i < kHalvings; ++i) {
            const double middle = (good + bad) / 2;
            std::optional<XoGeRing2d> result = movedQuickly(ring, middle);
            const bool isGood = result && isSound(*result);
            (isGood ? good : bad) = middle;
            if (isGood)
                last = std::move(*result);
        }
        ring.edges = std::move(last);
        ring.rest *= 1 - good;
    }

    std::optional<XoGeRing2d> movedQuickly(const MovingRing& ring, double share, int* collapses = nullptr) const {
        std::vector<XoGeEdgeMotion> motions;
        motions.reserve(ring.edges.size());
        for (const XoGeEdge2d& edge : ring.edges) {
            XoGeEdgeMotion& motion = motions.emplace_back(distance(ring, edge, share));
            if (edge.isLine())
                motion.direction = startDirection(ring, edge);
            else
                motion.centre = centre(edge);
        }
        std::optional<XoGeRing2d> result = xogeOffsetLongRing(ring.edges, motions, m_tol, collapses);
        if (result)
            dropRemains(*result);
        return result;
    }

    // Returns whether the ring still has its direction and doesn't run into itself. `parts` receives the ring, or
    // several if it touches itself in points.
    bool isSound(const XoGeRing2d& ring, std::vector<XoGeRing2d>* parts = nullptr) const {
        if (signedArea(ring) <= 0)
            return false;
        const XoGeArrangement2d arrangement(ring, m_tol);
        if (!isSimple(arrangement))
            return false;
        if (parts && (arrangement.region(isEnclosed, *parts) != XoGeOutcome::done || parts->size() == 1))
            *parts = {ring};
        return true;
    }

    struct Moved {
        XoGeRing2d edges;
        std::vector<double> sizes;  // the length or radius of each given edge; negative if it has turned inside out
        bool hasLost = false;       // two neighbours that formed a corner no longer have a common point
    };

    double distance(const MovingRing& ring, const XoGeEdge2d& edge, double share) const {
        if (edge.marks >= m_distances.size())
            return 0;
        return m_distances[edge.marks] * ring.rest * share * (ring.isHole ? -1 : 1);
    }

    // Returns the fraction of the remaining distance at which the first edge vanishes or neighbours lose contact.
    double fractionUntilCollapse(const MovingRing& ring) const {
        const bool hasArc =
            std::any_of(ring.edges.begin(), ring.edges.end(), [](const auto& edge) { return !edge.isLine(); });
        double good = 0, bad = 1, share = 1;
        for (int look = 1; bad - good > 1e-15; ++look) {
            const double lasting = lastingFraction(ring, share);
            if (lasting == 1) {
                good = share;
                if (share == 1 || !hasArc)  // for lines the first estimate is exact
                    break;
                share = (good + bad) / 2;
            } else {
                bad = share;
                share = look < 5 && share * lasting > good ? share * lasting : (good + bad) / 2;
            }
        }
        return good;
    }

    // Returns 1 if no edge vanishes up to `share`, otherwise an estimate of the part of `share` at which one does.
    double lastingFraction(const MovingRing& ring, double share) const {
        const Moved result = moved(ring, share);
        if (result.hasLost)
            return 0.5;
        double lasting = 1;
        for (size_t i = 0; i < ring.edges.size(); ++i) {
            const XoGeEdge2d& edge = ring.edges[i];
            const double before = !edge.isLine() && radiusAfter(ring, edge, share) < 0 ? edge.radius() : edge.length();
            if (result.sizes[i] < -m_tol / 10)
                lasting = std::min(lasting, before / (before - result.sizes[i]));
        }
        return lasting;
    }

    // Returns the fraction at which the ring runs into itself. From there on its parts must be moved separately,
    // because an edge can vanish in one part although it would remain in the whole ring.
    double fractionUntilSplit(const MovingRing& ring, double share) {
        const auto [least, most] = std::ranges::minmax(m_distances);
        const double farthest = ring.rest * std::max(-least, most);
        // Edges that vanish exactly at the end don't count as a split.
        constexpr double kEnd = 1e-6;  // a fraction of the whole distance
        double good = 0, bad = share - kEnd / ring.rest;
        if (bad <= 0 || m_splitTestBudget < ring.edges.size() || isSimple(ring, bad))
            return share;
        constexpr int kMostHalvings = 64;
        for (int i = 0;
             i < kMostHalvings && (bad - good) * farthest > m_tol / 4 && m_splitTestBudget >= ring.edges.size(); ++i) {
            const double middle = (good + bad) / 2;
            (isSimple(ring, middle) ? good : bad) = middle;
        }
        return bad;  // slightly past the contact, so that the cleaning splits the ring
    }

    bool isSimple(const MovingRing& ring, double share) {
        m_splitTestBudget -= ring.edges.size();
        return isSimple(XoGeArrangement2d(moved(ring, share).edges, m_tol));
    }
    static bool isSimple(const XoGeArrangement2d& ring) {
        return ring.isSimple([](const int* winding) { return winding[0] == 0 || winding[0] == 1; });
    }
    static bool isEnclosed(const int* winding) { return winding[0] > 0; }

    double radiusAfter(const MovingRing& ring, const XoGeEdge2d& arc, double share) const {
        return arc.radius() + distance(ring, arc, share) * (arc.bulge > 0 ? 1 : -1);
    }

    // The direction of a line. It is taken from the given edge where there is one.
    XoGeVector2d startDirection(const MovingRing& ring, const XoGeEdge2d& line) const {
        return line.marks < m_given.size() ? m_given[line.marks].directionAt(0) * (ring.isHole ? -1 : 1)
                                           : line.directionAt(0);
    }

    // The centre of an arc, which is taken from the given edge where there is one.
    XoGePoint2d centre(const XoGeEdge2d& arc) const {
        return arc.marks < m_given.size() ? m_given[arc.marks].centre() : arc.centre();
    }

    // A moved edge before it is trimmed. Its directions are computed from the given edge, since those of an edge that
    // has nearly vanished would be inaccurate.
    struct OffsetEdge {
        XoGePoint2d start, end;
        XoGeVector2d startDirection, endDirection;
        XoGeCarrier2d carrier;
    };
    OffsetEdge offsetEdge(const MovingRing& ring, const XoGeEdge2d& edge, double share) const {
        OffsetEdge result{edge.start, edge.end, edge.directionAt(0), edge.directionAt(1), {}};
        const double side = edge.bulge > 0 ? 1 : -1;
        if (edge.isLine()) {
            result.startDirection = result.endDirection = startDirection(ring, edge);
        } else if (edge.marks < m_given.size()) {
            result.startDirection = (edge.start - centre(edge)).perpVector().normal() * side;
            result.endDirection = (edge.end - centre(edge)).perpVector().normal() * side;
        }
        const double d = distance(ring, edge, share);
        result.start -= result.startDirection.perpVector() * d;
        result.end -= result.endDirection.perpVector() * d;
        result.carrier.start = result.start;
        result.carrier.normal = result.startDirection.perpVector();
        if (!edge.isLine()) {
            const double radius = radiusAfter(ring, edge, share);  // exactly 0 if the arc shrinks to a point
            result.carrier.curvature = side / std::copysign(std::max(std::abs(radius), m_tol / 10), radius);
        }
        return result;
    }

    Moved moved(const MovingRing& ring, double share) const {
        const size_t count = ring.edges.size();
        std::vector<OffsetEdge> offsetEdges;
        for (const XoGeEdge2d& edge : ring.edges)
            offsetEdges.push_back(offsetEdge(ring, edge, share));
        Moved result;
        std::vector<XoGePoint2d> starts(count), ends(count);
        for (size_t i = 0; i < count; ++i) {
            const size_t next = (i + 1) % count;
            ends[i] = offsetEdges[i].end, starts[next] = offsetEdges[next].start;
            if (meet(ring.edges[i].end, offsetEdges[i], offsetEdges[next], result.hasLost, ends[i]))
                starts[next] = ends[i];
        }
        for (size_t i = 0; i < count; ++i) {
            const XoGeEdge2d& edge = ring.edges[i];
            if (edge.isLine()) {
                result.sizes.push_back((ends[i] - starts[i]).dotProduct(offsetEdges[i].startDirection));
                result.edges.push_back({starts[i], ends[i], 0, edge.marks});
            } else {
                const double radius = radiusAfter(ring, edge, share), sweep = sweepBetween(edge, starts[i], ends[i]);
                result.sizes.push_back(std::min(radius, sweep * edge.radius()));
                addArc(edge, starts[i], ends[i], std::clamp(sweep, 0.0, 2 * std::numbers::pi), result.edges);
            }
            const XoGePoint2d& onward = starts[(i + 1) % count];
            if (ends[i].distanceTo(onward) > 0) {
                const auto gapMarks = edge.marks % m_distances.size() + m_distances.size();
                result.edges.push_back({ends[i], onward, 0, static_cast<uint32_t>(gapMarks)});
            }
        }
        return result;
    }

    // Returns the sweep of the arc after its ends have moved along the circle; negative if they have passed each other.
    static double sweepBetween(const XoGeEdge2d& arc, const XoGePoint2d& start, const XoGePoint2d& end) {
        const XoGePoint2d centre = arc.centre();
        const auto turn = [&](const XoGePoint2d& from, const XoGePoint2d& to) {
            const XoGeVector2d a = from - centre, b = to - centre;
            return std::atan2(a.crossProduct(b), a.dotProduct(b));
        };
        const double sweep = arc.sweep() + turn(arc.end, end) - turn(arc.start, start);
        return arc.bulge > 0 ? sweep : -sweep;
    }

    // An arc of more than half a turn is split in two, since it can become a full circle.
    static void addArc(const XoGeEdge2d& arc, const XoGePoint2d& start, const XoGePoint2d& end, double sweep,
                       XoGeRing2d& edges) {
        const double side = arc.bulge > 0 ? 1 : -1;
        if (sweep < 3.2) {
            edges.push_back({start, end, side * std::tan(sweep / 4), arc.marks});
            return;
        }
        const double bulge = side * std::tan(sweep / 8);
        const XoGePoint2d middle = arc.centre() + (start - arc.centre()).rotateBy(side * sweep / 2);
        edges.push_back({start, middle, bulge, arc.marks});
        edges.push_back({middle, end, bulge, arc.marks});
    }

    // Finds the common point of two moved neighbours. If there are two, it is the one at which the ring turns in the
    // same direction as at the original vertex.
    bool meet(const XoGePoint2d& vertex, const OffsetEdge& a, const OffsetEdge& b, bool& hasLost,
              XoGePoint2d& point) const {
        // Tangent neighbours stay connected if they moved by the same distance; otherwise they have no common point.
        // The tip of a narrow leg is far from where it was, although its sides have hardly moved.
        const double apart = a.end.distanceTo(b.start), move = a.end.distanceTo(vertex);
        const double turn = a.endDirection.crossProduct(b.startDirection);
        const bool isSmooth = std::abs(turn) < 1e-6, isTip = a.endDirection.dotProduct(b.startDirection) < 0;
        if (isTip ? apart <= m_tol * std::abs(turn) : apart <= m_tol || (isSmooth && apart <= 2e-6 * move)) {
            point = a.end;
            return true;
        }
        XoGePoint2d common[2];
        const int count = a.carrier.cross(b.carrier, m_tol, common);
        if (count == 0 || (isSmooth && a.carrier.curvature == 0 && b.carrier.curvature == 0)) {
            hasLost |= !isSmooth;
            return false;
        }
        const bool turnsBack = a.carrier.normalAt(common[0]).crossProduct(b.carrier.normalAt(common[0])) * turn < 0;
        point = common[count == 2 && turnsBack];
        return true;
    }

    // Removes the remains of vanished edges, which are not longer than a few tolerances and can have the wrong
    // direction, and legs that are as narrow. If the previous steps were idle, they left a longer one, since the tip of
    // a narrow leg is inaccurate.
    void dropRemains(XoGeRing2d& ring, int idleSteps = 0) const {
        constexpr int kMostDoublings = 16;
        const double width = 8 * m_tol, longest = std::ldexp(width, std::min(idleSteps, kMostDoublings));
        do {
            for (size_t i = ring.size(); i-- > 0 && ring.size() > 2;)
                if (ring[i].length() <= longest) {
                    ring[(i + 1) % ring.size()].start = ring[i].start;
                    ring.erase(ring.begin() + i);
                }
        } while (dropClosedLegs(ring, width));  // What remains of their longer sides can be short.
    }

    static bool dropClosedLegs(XoGeRing2d& ring, double width) {
        const size_t count = ring.size();
        for (size_t i = count; i > 0 && ring.size() > 2;)
            if (dropClosedLeg(ring, i % ring.size(), width))
                i = std::min(i, ring.size());  // The new corner can be the tip of another one.
            else
                --i;
        return ring.size() < count;
    }

    // If the edge and the previous one are the sides of a leg that is at most `width` wide, removes the shorter side
    // and returns true. The tip of such a leg is where two nearly parallel lines meet, so it could move far away.
    static bool dropClosedLeg(XoGeRing2d& ring, size_t index, double width) {
        const size_t previous = (index + ring.size() - 1) % ring.size();
        XoGeEdge2d &a = ring[previous], &b = ring[index];
        if (!a.isLine() || !b.isLine() || a.chord().dotProduct(b.chord()) >= 0)
            return false;
        const bool isFirstShorter = a.length() <= b.length();
        const XoGePoint2d mouth = isFirstShorter ? a.start : b.end;
        if ((isFirstShorter ? b : a).closestPoint(mouth).distanceTo(mouth) > width)
            return false;
        (isFirstShorter ? b.start : a.end) = mouth;
        ring.erase(ring.begin() + (isFirstShorter ? previous : index));
        return true;
    }

    const XoGeRing2d& m_given;
    const std::vector<double>& m_distances;
    double m_tol;
    // How many more edges are examined for splits, which takes about a second in all. After that, splits are ignored.
    size_t m_splitTestBudget = 1'000'000;
};

// Returns the largest width of a strip that is due to rounding, as a fraction of what the offset took from the leg.
// With three decimals, the sides of a leg are up to 0.0015 off, and with two decimals 0.015. Wider strips are intended.
double narrowShare(const std::vector<double>& distances) {
    constexpr double kLargestShare = 1.0 / 2000, kWidest = 0.02;
    const auto [least, most] = std::ranges::minmax(distances);
    return std::min(kLargestShare, kWidest / (2 * std::max(-least, most)));
}

// Offsets a ring so that no narrow strips remain: it is moved slightly too far, which closes them, and back again.
XoGeOutcome offsetWithoutStrips(const XoGeRing2d& ring, const std::vector<double>& distances, double tol, double narrow,
                                std::vector<XoGeRing2d>& rings) {
    const auto fractionOfDistances = [&](double fraction) {
        std::vector<double> result(distances);
        for (double& distance : result)
            distance *= fraction;
        return result;
    };
    const double beyond = 2 * narrow;
    std::vector<XoGeRing2d> tooFar;
    if (Offset(ring, fractionOfDistances(1 + beyond), tol).run(tooFar) == XoGeOutcome::failed)
        return XoGeOutcome::failed;
    const std::vector<double> back = fractionOfDistances(-beyond);
    const bool isHole = signedArea(ring) < 0;
    XoGeRing2d edges;
    for (const XoGeRing2d& one : tooFar) {
        const XoGeRing2d result = Offset(ring, back, tol).nudged(one);
        std::ranges::copy(isHole ? reversed(result) : result, std::back_inserter(edges));
    }
    const XoGeOutcome outcome = Offset::clean(edges, tol, rings);
    if (isHole)
        for (XoGeRing2d& one : rings)
            one = reversed(one);
    return outcome;
}

// Joins pieces of one line or arc: lines between which an edge vanished, and arcs that were split in two. Vertices
// between collinear edges of the given ring are kept.
void joinPieces(XoGeRing2d& ring, const XoGeRing2d& given, double tol) {
    const auto isOne = [&](const XoGeEdge2d& a, const XoGeEdge2d& b) {
        if (!a.isLine() || !b.isLine())
            return ring.size() > 2 && a.marks == b.marks && a.bulge * b.bulge > 0 && a.bulge * b.bulge < 1;
        return ring.size() > 3 && b.marks != (a.marks + 1) % given.size() &&
               given[a.marks].marks == given[b.marks].marks && a.chord().dotProduct(b.chord()) > 0 &&
               std::abs(a.chord().crossProduct(b.chord())) <= tol * (b.end - a.start).length();
    };
    for (size_t i = 0; i < ring.size();) {
        XoGeEdge2d& next = ring[(i + 1) % ring.size()];
        if (isOne(ring[i], next)) {
            next.start = ring[i].start;
            next.bulge = (ring[i].bulge + next.bulge) / (1 - ring[i].bulge * next.bulge);
            ring.erase(ring.begin() + i);
        } else {
            ++i;
        }
    }
}

// Returns where to put the origin so that coordinates are precise: zero unless the ring is far away.
XoGeVector2d localOrigin(const XoGeRing2d& ring) {
    const XoGeVector2d place = ring.front().start.asVector();
    return place.length() > 16 * boxOf(ring).diagonal() ? place : XoGeVector2d();
}

void move(XoGeRing2d& ring, const XoGeVector2d& way) {
    for (XoGeEdge2d& edge : ring)
        edge.start += way, edge.end += way;
}

}  // namespace

XoGeOutcome offsetRing2d(const XoGeRing2d& given, const std::vector<double>& distances, std::vector<XoGeRing2d>& rings,
                         double tol) {
    rings.clear();
    constexpr double kLargestDistance = 1e100;  // Products of larger coordinates would overflow.
    const auto isUsable = [](double distance) { return std::abs(distance) <= kLargestDistance; };
    if (given.size() < 2 || distances.size() != given.size() || !std::ranges::all_of(distances, isUsable))
        return XoGeOutcome::failed;
    const XoGeVector2d origin = localOrigin(given);
    XoGeRing2d ring(given);
    move(ring, -origin);
    constexpr double kRounding = 1e-14;  // Relative errors of the given coordinates.
    tol = boxOf(ring).soundTolerance(std::max(tol, kRounding * origin.length()));
    XoGeOutcome outcome = Offset(ring, distances, tol).run(rings);
    const double narrow = narrowShare(distances);
    if (outcome == XoGeOutcome::done && xogeHasNarrowStrips(rings, distances, narrow)) {
        std::vector<XoGeRing2d> closed;
        const XoGeOutcome closing = offsetWithoutStrips(ring, distances, tol, narrow, closed);
        if (closing != XoGeOutcome::failed) {
            outcome = closing;
            rings = std::move(closed);
        }
    }
    if (outcome != XoGeOutcome::done) {
        rings.clear();
        return outcome;
    }
    const bool isHole = signedArea(ring) < 0;
    std::stable_partition(rings.begin(), rings.end(),
                          [isHole](const XoGeRing2d& result) { return (signedArea(result) < 0) == isHole; });
    for (XoGeRing2d& result : rings) {
        for (XoGeEdge2d& edge : result)
            edge.marks %= ring.size();
        joinPieces(result, ring, tol);
        for (XoGeEdge2d& edge : result) {
            const XoGeEdge2d& source = ring[edge.marks];
            edge.marks = source.marks, edge.source = source.source, edge.group = source.group;
        }
        move(result, origin);
    }
    return outcome;
}

// XoGeCutEdges returns pieces that meet only in vertices. The rest is combinatorial:
//
// 1. Pieces that coincide are merged into one, which stores how often each group runs over it.
// 2. The pieces around each vertex are sorted by angle. This determines for each side the next one round its face, so
//    that the sides form cycles.
// 3. Connected pieces form an island. One cycle of the island is its outer border. A ray from its leftmost point to
//    the left finds the face of another island that contains it.
// 4. Winding numbers are 0 outside all edges, and change by the counts of each piece that is crossed.
//
// Because of rounding, pieces can cross by less than the tolerance. This does no harm as long as the order around the
// vertices is that of a planar map. If Euler's formula shows that it isn't, all is repeated with a larger tolerance.
#include "host/ge/PlanarMap.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/ge/BoxTree.h"
#include "host/ge/Buckets.h"
#include "host/ge/Carrier.h"

namespace {

using Side = XoGePlanarMap::Side;

// Returns a number from 0 to 4 that increases with the angle from the X axis.
double angleOrder(const XoGeVector2d& v) {
    const double share = v.y / (std::abs(v.x) + std::abs(v.y));
    return v.x < 0 ? 2 - share : share < 0 ? 4 + share : share;
}

class MapBuilder : public XoGePlanarMap {
public:
    MapBuilder(const std::vector<XoGeEdge2d>& given, double givenTol) {
        edges = given;
        XoGeBox2d box;
        for (const auto& edge : edges) {
            box.add(edge.start);
            box.add(edge.end);
            isSound &= std::isfinite(edge.start.x + edge.start.y + edge.end.x + edge.end.y + edge.bulge);
            groupCount = std::max(groupCount, edge.group + 1);
        }
        if (!isSound || edges.empty())
            return;
        tol = box.soundTolerance(givenTol);
        isSound = build(box.centre());
        for (int more = 0; !isSound && more < 5; ++more) {
            tol *= 4;
            isSound = build(box.centre());
        }
    }

private:
    struct Island {
        uint32_t outerCycle;
        XoGePoint2d leftmost;
    };

    // Returns false if the pieces don't form a planar map.
    bool build(const XoGePoint2d& centre) {
        XoGeCutEdges cut(edges, centre, tol);
        vertices = std::move(cut.vertices);
        exact = std::move(cut.exact);
        pieces = std::move(cut.pieces);
        followRings(cut);
        mergePieces();
        const size_t usedVertices = linkSides();
        traceCycles();
        const std::vector<Island> islands = findIslands();
        if (usedVertices + cycleCount() != pieces.size() + 2 * islands.size())
            return false;
        placeIslands(islands);
        return true;
    }

    // Determines for each edge the next one in the caller's ring. The vertex between them must be kept.
    void followRings(const XoGeCutEdges& cut) {
        nextInRing.resize(edges.size());
        for (uint32_t i = 0, first = 0; i < edges.size(); ++i) {
            const bool closes = cut.endOf[i] == cut.startOf[first];
            const bool ends = closes || i + 1 == edges.size() || cut.startOf[i + 1] != cut.endOf[i];
            nextInRing[i] = closes ? first : ends ? kNone : i + 1;
            if (ends)
                first = i + 1;
        }
    }

    // --- Around the vertices ---

    // Merges pieces with the same ends and the same middle. The piece of the lowest group stays, and so do its marks.
    void mergePieces() {
        counts.assign(pieces.size() * groupCount, 0);
        for (uint32_t i = 0; i < pieces.size(); ++i)
            counts[i * groupCount + edges[pieces[i].edge].group] = 1;

        const auto lower = [this](uint32_t i) { return std::min(pieces[i].from, pieces[i].to); };
        const auto upper = [this](uint32_t i) { return std::max(pieces[i].from, pieces[i].to); };
        XoGeBuckets atVertex(vertices.size(), pieces.size(), lower);
        std::vector<bool> isGone(pieces.size());
        hasDoubled = false;
        for (size_t vertex = 0; vertex < vertices.size(); ++vertex) {
            const std::span<uint32_t> here = atVertex[vertex];
            if (here.size() < 2)
                continue;
            std::sort(here.begin(), here.end(), [&](uint32_t a, uint32_t b) {
                return std::tuple(upper(a), edges[pieces[a].edge].group, a) <
                       std::tuple(upper(b), edges[pieces[b].edge].group, b);
            });
            for (size_t i = 0; i < here.size(); ++i)
                for (size_t k = i + 1; !isGone[here[i]] && k < here.size() && upper(here[k]) == upper(here[i]); ++k)
                    if (!isGone[here[k]] && merge(here[i], here[k]))
                        isGone[here[k]] = hasDoubled = true;
        }
        if (hasDoubled)
            dropPieces(isGone);
    }

    // Returns false if the middles of the two pieces are farther apart than the tolerance.
    bool merge(uint32_t piece, uint32_t other) {
        const Side side = 2 * piece, same = 2 * other + (pieces[piece].from != pieces[other].from);
        if (std::abs(bulge(side) - bulge(same)) / 2 * quickLength(endOf(side) - startOf(side)) > tol)
            return false;
        for (int group = 0; group < groupCount; ++group)
            counts[piece * groupCount + group] += count(same, group);
        return true;
    }

    void dropPieces(const std::vector<bool>& isGone) {
        uint32_t kept = 0;
        for (uint32_t i = 0; i < pieces.size(); ++i) {
            if (isGone[i])
                continue;
            pieces[kept] = pieces[i];
            std::copy_n(counts.begin() + i * groupCount, groupCount, counts.begin() + kept * groupCount);
            ++kept;
        }
        pieces.resize(kept);
        counts.resize(kept * groupCount);
    }

    // Returns how many vertices have pieces.
    size_t linkSides() {
        XoGeBuckets leaving(vertices.size(), sideCount(), [this](Side side) { return from(side); });
        next.assign(sideCount(), kNone);
        size_t used = 0;
        for (size_t vertex = 0; vertex < vertices.size(); ++vertex) {
            const std::span<Side> star = leaving[vertex];
            if (star.size() > 2)
                sortAround(star);
            for (size_t i = 0; i < star.size(); ++i)  // the face left of an arriving side continues clockwise
                next[opposite(star[i])] = star[i > 0 ? i - 1 : star.size() - 1];
            used += !star.empty();
        }
        return used;
    }

    // The shape of a side at the vertex where it starts.
    struct Leaving {
        Side side;
        XoGeVector2d chord, tangent;  // the tangent has unit length
        double reach, curvature;
        double angle;  // by angleOrder

        XoGeVector2d towards(double distance) const {  // direction to its point at this distance from the vertex
            const double sine = curvature * distance / 2;
            return tangent * std::sqrt(1 - sine * sine) + tangent.perpVector() * sine;
        }
    };

    // Sorts the sides in the order in which they cross a small circle about the vertex, counter-clockwise.
    void sortAround(std::span<Side> star) {
        std::vector<Leaving>& all = m_leaving;
        all.clear();
        bool hasArc = false;
        for (const Side side : star) {
            const XoGeVector2d chord = endOf(side) - startOf(side);
            all.push_back({side, chord, {}, 0, 0, angleOrder(chord)});
            hasArc |= bulge(side) != 0;
        }
        if (hasArc)
            followArcs(all);
        std::sort(all.begin(), all.end(), [](const Leaving& a, const Leaving& b) { return a.angle < b.angle; });
        if (hasArc)
            untangle(all);
        for (size_t i = 0; i < star.size(); ++i)
            star[i] = all[i].side;
    }

    void followArcs(std::vector<Leaving>& all) const {
        double shortest = 1e300;
        for (Leaving& one : all) {
            const double b = bulge(one.side), sine = 2 * b / (1 + b * b);
            one.reach = quickLength(one.chord);
            one.tangent = (one.chord * ((1 - b * b) / (1 + b * b)) - one.chord.perpVector() * sine) / one.reach;
            one.curvature = 2 * sine / one.reach;
            shortest = std::min(shortest, one.reach);
        }
        for (Leaving& one : all)
            one.angle = angleOrder(one.towards(shortest / 2));
    }

    // Sides that are still close on that circle are compared in pairs at a greater distance from the vertex, where
    // their different curvature has separated them.
    static void untangle(std::vector<Leaving>& all) {
        const auto isClose = [](const Leaving& a, const Leaving& b) {
            const double apart = std::abs(a.angle - b.angle);
            return std::min(apart, 4 - apart) < 1e-3;
        };
        const auto isBefore = [](const Leaving& a, const Leaving& b) {
            const double distance = std::min(a.reach, b.reach) / 2;
            return a.towards(distance).crossProduct(b.towards(distance)) > 0;
        };
        size_t start = 0;  // close sides can be on both sides of the X axis, so start after a gap
        while (start < all.size() && isClose(all[start > 0 ? start - 1 : all.size() - 1], all[start]))
            ++start;
        std::rotate(all.begin(), all.begin() + start % all.size(), all.end());
        for (size_t i = 1; i < all.size(); ++i)
            for (size_t j = i; j > 0 && isClose(all[j - 1], all[j]) && isBefore(all[j], all[j - 1]); --j)
                std::swap(all[j - 1], all[j]);
    }
    std::vector<Leaving> m_leaving;  // a member only to avoid allocations

    // --- Faces and islands ---

    void traceCycles() {
        cycleOf.assign(sideCount(), kNone);
        firstOf.clear();
        for (Side first = 0; first < sideCount(); ++first) {
            if (cycleOf[first] != kNone)
                continue;
            for (Side side = first; cycleOf[side] == kNone; side = next[side])
                cycleOf[side] = static_cast<uint32_t>(cycleCount());
            firstOf.push_back(first);
        }
    }

    // Also computes the winding numbers within each island, relative to its first cycle.
    std::vector<Island> findIslands() {
        isClosed = true;
        islandOf.assign(cycleCount(), kNone);
        windings.assign(cycleCount() * groupCount, 0);
        std::vector<Island> islands;
        std::vector<uint32_t> waiting;
        for (uint32_t start = 0; start < cycleCount(); ++start) {
            if (islandOf[start] != kNone)
                continue;
            const auto island = static_cast<uint32_t>(islands.size());
            islandOf[start] = island;
            waiting.assign(1, start);
            uint32_t outer = start;
            double smallest = 1e300;  // the outer cycle runs clockwise round all others, so its signed area is smallest
            while (!waiting.empty()) {
                const uint32_t cycle = waiting.back();
                waiting.pop_back();
                double area = 0;
                Side side = firstOf[cycle];
                const XoGePoint2d pole = startOf(side);  // a nearby reference point, for accuracy
                do {
                    area += (startOf(side) - pole).crossProduct(endOf(side) - pole) / 2;
                    if (bulge(side) != 0)
                        area += shape(side).areaBeside();
                    const uint32_t beyond = cycleOf[opposite(side)];
                    if (islandOf[beyond] == kNone) {
                        islandOf[beyond] = island;
                        waiting.push_back(beyond);
                        for (int group = 0; group < groupCount; ++group)
                            winding(beyond, group) = winding(cycle, group) - count(side, group);
                    } else {
                        for (int group = 0; group < groupCount; ++group)
                            isClosed &= winding(beyond, group) == winding(cycle, group) - count(side, group);
                    }
                    side = next[side];
                } while (side != firstOf[cycle]);
                if (area < smallest) {
                    smallest = area;
                    outer = cycle;
                }
            }
            islands.push_back({outer, {}});
        }
        return islands;
    }
    int& winding(uint32_t cycle, int group) { return windings[cycle * groupCount + group]; }
    int count(Side side, int group) const {
        const int own = counts[pieceOf(side) * groupCount + group];
        return runsBack(side) ? -own : own;
    }

    // Finds the face that contains each island, and makes all winding numbers relative to the outside.
    void placeIslands(std::vector<Island> islands) {
        faceOf.resize(cycleCount());
        std::iota(faceOf.begin(), faceOf.end(), 0u);
        std::vector<uint32_t> order(islands.size());
        std::iota(order.begin(), order.end(), 0u);
        std::vector<uint32_t> holders(islands.size(), kNone);
        if (islands.size() > 1) {
            for (Island& island : islands)
                island.leftmost = leftmostPoint(island.outerCycle);
            // Islands that a ray to the left can hit are handled first.
            std::sort(order.begin(), order.end(),
                      [&](uint32_t a, uint32_t b) { return islands[a].leftmost.x < islands[b].leftmost.x; });
            holders = cyclesBeside(islands);
        }
        std::vector<int> shifts(islands.size() * groupCount);
        for (const uint32_t index : order) {
            const uint32_t outer = islands[index].outerCycle, holder = holders[index];
            faceOf[outer] = holder == kNone ? kNone : faceOf[holder];
            for (int group = 0; group < groupCount; ++group) {
                const int outside =
                    holder == kNone ? 0 : winding(holder, group) + shifts[islandOf[holder] * groupCount + group];
                shifts[index * groupCount + group] = outside - winding(outer, group);
            }
        }
        for (uint32_t cycle = 0; cycle < cycleCount(); ++cycle)
            for (int group = 0; group < groupCount; ++group)
                winding(cycle, group) += shifts[islandOf[cycle] * groupCount + group];
    }

    XoGePoint2d leftmostPoint(uint32_t cycle) const {
        XoGePoint2d leftmost = startOf(firstOf[cycle]);
        const auto consider = [&](const XoGePoint2d& p) {
            if (p.x < leftmost.x)
                leftmost = p;
        };
        Side side = firstOf[cycle];
        do {
            consider(startOf(side));
            for (const double way : {1, -1})
                if (const auto turn = shape(side).pointRunning({0, way}))
                    consider(*turn);
            side = next[side];
        } while (side != firstOf[cycle]);
        return leftmost;
    }

    // --- Rays ---

    // A piece, or the part of an arc, whose Y coordinate only increases in the direction of `side`.
    struct Rise {
        Side side = kNone;
        XoGePoint2d low, high;

        double xAt(double y, const XoGePlanarMap& map) const {
            const XoGePoint2d onChord = low + (high - low) * ((y - low.y) / (high.y - low.y));
            const XoGeEdge2d arc = map.shape(side);
            if (arc.isLine())
                return onChord.x;
            // On the horizontal line through that point, curvature / 2 t^2 - slope t - height = 0. The arc is to the
            // right of its chord if it curves to the left.
            const double curvature = (arc.bulge > 0 ? 1 : -1) / arc.radius();
            const XoGeVector2d normal = arc.directionAt(0).perpVector(), toChord = onChord - arc.start;
            const double slope = normal.x - curvature * toChord.x;
            const double height = normal.dotProduct(toChord) - curvature / 2 * toChord.lengthSqrd();
            const double root = std::sqrt(std::max(0.0, slope * slope + 2 * curvature * height));
            const double sum = slope + std::copysign(root, slope);
            const double one = sum / curvature, other = sum != 0 ? -2 * height / sum : 0;
            return onChord.x + (arc.bulge > 0 ? std::max(one, other) : std::min(one, other));
        }
    };

    // Calls visit(rise) for the parts of a piece that cross this height. The lower end of a part counts as crossing,
    // the upper one doesn't, as if the ray were slightly higher. An arc of up to half a turn has at most one such
    // turning point.
    template <class Visit>
    void visitRises(uint32_t piece, double y, const Visit& visit) const {
        const XoGeEdge2d edge = shape(2 * piece);
        std::optional<XoGePoint2d> turn = edge.pointRunning({1, 0});
        if (!turn)
            turn = edge.pointRunning({-1, 0});
        const XoGePoint2d points[] = {edge.start, turn.value_or(edge.end), edge.end};
        for (int i = 0; i < 2; ++i) {
            if (points[i].y <= y && y < points[i + 1].y)
                visit(Rise{2 * piece, points[i], points[i + 1]});
            else if (points[i + 1].y <= y && y < points[i].y)
                visit(Rise{2 * piece + 1, points[i + 1], points[i]});
        }
    }

    // Returns for each island the cycle that is next to it on its left, or kNone.
    std::vector<uint32_t> cyclesBeside(const std::vector<Island>& islands) const {
        std::vector<XoGeBox2d> boxes;
        boxes.reserve(pieces.size());
        for (uint32_t i = 0; i < pieces.size(); ++i)
            boxes.push_back(shape(2 * i).box());
        const XoGeBoxTree tree(boxes);

        std::vector<uint32_t> beside(islands.size(), kNone);
        for (uint32_t island = 0; island < islands.size(); ++island) {
            const XoGePoint2d& point = islands[island].leftmost;
            Rise nearest;
            XoGeBox2d ray{-1e300, point.y, point.x, point.y};
            tree.visitIn(ray, [&](uint32_t piece) {
                if (islandOf[cycleOf[2 * piece]] == island)
                    return;
                visitRises(piece, point.y, [&](const Rise& rise) {
                    const double x = rise.xAt(point.y, *this);
                    if (x < point.x && (nearest.side == kNone || isRightOf(rise, nearest))) {
                        nearest = rise;
                        ray.minX = x - tol;  // pieces farther to the left can be skipped
                    }
                });
            });
            if (nearest.side != kNone)
                beside[island] = cycleOf[opposite(nearest.side)];
        }
        return beside;
    }

    // Since they don't cross, any common height would do. But they can meet at both ends of their common heights, and
    // halfway can round to an end if one of them is nearly horizontal.
    bool isRightOf(const Rise& a, const Rise& b) const {
        const double lowest = std::max(a.low.y, b.low.y), highest = std::min(a.high.y, b.high.y);
        double distance = 0;
        for (const double height : {lowest, (lowest + highest) / 2, highest})
            distance += a.xAt(height, *this) - b.xAt(height, *this);
        return distance > 0;
    }

    std::vector<int> counts;         // by piece and group: edges in the piece's direction minus those against it
    std::vector<uint32_t> islandOf;  // by cycle
};

}  // namespace

XoGePlanarMap XoGePlanarMap::of(const std::vector<XoGeEdge2d>& edges, double tol) {
    return MapBuilder(edges, tol);
}

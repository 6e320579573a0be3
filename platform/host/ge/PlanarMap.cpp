// XoGeCutEdges leaves pieces that meet in vertices only. From there on the work is combinatorial:
//
// 1. Pieces in the same place become one, which remembers how often each group runs over it.
// 2. Around each vertex the pieces are put in order. Then each side of a piece knows which side comes next round its
//    face: the sides form cycles.
// 3. Pieces that hang together form an island. One cycle of it looks outward; a ray from its leftmost point to the left
//    tells in which face of which other island it lies.
// 4. Winding numbers start at 0 outside everything and change by the counts of each piece that is crossed.
//
// Rounding may let pieces cross by less than the tolerance. As long as the order around the vertices fits a plane, that
// does no harm. Euler's formula tells when it doesn't: then all is done again with a larger tolerance.
#include "host/ge/PlanarMap.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/ge/BoxTree.h"
#include "host/ge/Buckets.h"
#include "host/ge/Carrier.h"

namespace {

using Side = XoGePlanarMap::Side;

// Grows with the angle from the X axis, from 0 to 4.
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

    // False when the pieces don't fit a plane.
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

    // Which edge the caller's ring goes on with: a vertex between the two was made by the user.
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

    // Pieces with the same ends and the same middle become one. That of the lowest group stays: its marks win.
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

    // False when they are apart in the middle.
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

    // Answers how many vertices have pieces.
    size_t linkSides() {
        XoGeBuckets leaving(vertices.size(), sideCount(), [this](Side side) { return from(side); });
        next.assign(sideCount(), kNone);
        size_t used = 0;
        for (size_t vertex = 0; vertex < vertices.size(); ++vertex) {
            const std::span<Side> star = leaving[vertex];
            if (star.size() > 2)
                sortAround(star);
            for (size_t i = 0; i < star.size(); ++i)  // arriving, the face on the left goes on clockwise
                next[opposite(star[i])] = star[i > 0 ? i - 1 : star.size() - 1];
            used += !star.empty();
        }
        return used;
    }

    // How a side leaves its vertex.
    struct Leaving {
        Side side;
        XoGeVector2d chord, tangent;  // the tangent has unit length
        double reach, curvature;
        double angle;  // by angleOrder

        XoGeVector2d towards(double distance) const {  // the point at this distance from the vertex
            const double sine = curvature * distance / 2;
            return tangent * std::sqrt(1 - sine * sine) + tangent.perpVector() * sine;
        }
    };

    // Puts the sides in the order in which they cross a small circle about the vertex, counter-clockwise.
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

    // Sides that are still close on that circle are compared in pairs, as far out as both reach: there their curvature
    // has told them apart.
    static void untangle(std::vector<Leaving>& all) {
        const auto isClose = [](const Leaving& a, const Leaving& b) {
            const double apart = std::abs(a.angle - b.angle);
            return std::min(apart, 4 - apart) < 1e-3;
        };
        const auto isBefore = [](const Leaving& a, const Leaving& b) {
            const double distance = std::min(a.reach, b.reach) / 2;
            return a.towards(distance).crossProduct(b.towards(distance)) > 0;
        };
        size_t start = 0;  // bundles of close sides may lie across the X axis: start after a gap
        while (start < all.size() && isClose(all[start > 0 ? start - 1 : all.size() - 1], all[start]))
            ++start;
        std::rotate(all.begin(), all.begin() + start % all.size(), all.end());
        for (size_t i = 1; i < all.size(); ++i)
            for (size_t j = i; j > 0 && isClose(all[j - 1], all[j]) && isBefore(all[j], all[j - 1]); --j)
                std::swap(all[j - 1], all[j]);
    }
    std::vector<Leaving> m_leaving;  // kept only to spare allocations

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

    // Also finds the winding numbers within each island, counted from where it starts.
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
            double smallest = 1e300;  // the cycle that looks outward runs clockwise round all others
            while (!waiting.empty()) {
                const uint32_t cycle = waiting.back();
                waiting.pop_back();
                double area = 0;
                Side side = firstOf[cycle];
                const XoGePoint2d pole = startOf(side);  // on the spot, or rounding would swamp small ones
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
                if (area < smallest)
                    smallest = area, outer = cycle;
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

    // Gives every face its place among the others, and winding numbers that count from outside everything.
    void placeIslands(std::vector<Island> islands) {
        faceOf.resize(cycleCount());
        std::iota(faceOf.begin(), faceOf.end(), 0u);
        std::vector<uint32_t> order(islands.size());
        std::iota(order.begin(), order.end(), 0u);
        std::vector<uint32_t> holders(islands.size(), kNone);
        if (islands.size() > 1) {
            for (Island& island : islands)
                island.leftmost = leftmostPoint(island.outerCycle);
            // Whatever a ray to the left can hit comes first.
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

    // A piece, or a part of an arc, that only rises: told by the side whose direction is up.
    struct Rise {
        Side side = kNone;
        XoGePoint2d low, high;

        double xAt(double y, const XoGePlanarMap& map) const {
            const XoGePoint2d onChord = low + (high - low) * ((y - low.y) / (high.y - low.y));
            const XoGeEdge2d arc = map.shape(side);
            if (arc.isLine())
                return onChord.x;
            // On the horizontal through the chord curvature / 2 t^2 - slope t - height = 0. A rising arc lies right of
            // its chord when it turns left.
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

    // Calls visit(rise) for the parts of a piece that pass this height. An end belongs to what rises from it, as if the
    // ray ran just above. At most half a turn has at most one highest or lowest point.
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

    // For each island the cycle on the right of what lies next to it on the left; kNone when nothing does.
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
                        ray.minX = x - tol;  // what lies farther left needs no look
                    }
                });
            });
            if (nearest.side != kNone)
                beside[island] = cycleOf[opposite(nearest.side)];
        }
        return beside;
    }

    // They don't cross, so any common height will do; halfway they are farthest from meeting in a vertex.
    bool isRightOf(const Rise& a, const Rise& b) const {
        const double between = (std::max(a.low.y, b.low.y) + std::min(a.high.y, b.high.y)) / 2;
        return a.xAt(between, *this) > b.xAt(between, *this);
    }

    std::vector<int> counts;         // by piece and group: how often it is run over, its own way counted up
    std::vector<uint32_t> islandOf;  // by cycle
};

}  // namespace

XoGePlanarMap XoGePlanarMap::of(const std::vector<XoGeEdge2d>& edges, double tol) {
    return MapBuilder(edges, tol);
}

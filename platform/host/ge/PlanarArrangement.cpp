// XoGeCutEdges leaves pieces that meet in vertices only. From there on the work is combinatorial:
//
// 1. Pieces in the same place become one, which remembers how often each group runs over it.
// 2. Around each vertex the pieces are put in order. Then each side of a piece knows which side comes next round the
// same
//    face: the sides form cycles.
// 3. Pieces that hang together form an island. One cycle of it looks outward; a ray from its leftmost point to the left
//    tells in which face of which other island it lies.
// 4. Winding numbers start at 0 outside everything and change by the counts of each piece that is crossed.
// 5. An area is a set of faces; its outline is made of the sides that lie in it while the other side doesn't.
//
// Rounding may let pieces cross by less than the tolerance. As long as the order around the vertices fits a plane, that
// does no harm. Euler's formula tells when it doesn't: then all is done again with a larger tolerance.
#include "host/ge/PlanarArrangement.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/ge/BoxTree.h"
#include "host/ge/EdgeCutter.h"

namespace {

// One side of a piece, named by the direction in which the piece runs with that side on its left: 2 x piece, or one
// more for the opposite direction.
using Side = uint32_t;
constexpr uint32_t kNone = UINT32_MAX;

constexpr Side opposite(Side side) {
    return side ^ 1;
}
constexpr uint32_t pieceOf(Side side) {
    return side >> 1;
}

double lengthOf(const XoGeVector2d& v) {
    return std::sqrt(v.lengthSqrd());
}

// Grows with the angle from the X axis, from 0 to 4.
double angleOrder(const XoGeVector2d& v) {
    const double share = v.y / (std::abs(v.x) + std::abs(v.y));
    return v.x < 0 ? 2 - share : share < 0 ? 4 + share : share;
}

class UnionFind {
public:
    explicit UnionFind(size_t count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), 0u); }
    uint32_t find(uint32_t item) {
        while (m_parent[item] != item)
            item = m_parent[item] = m_parent[m_parent[item]];
        return item;
    }
    void unite(uint32_t a, uint32_t b) { m_parent[find(b)] = find(a); }

private:
    std::vector<uint32_t> m_parent;
};

}  // namespace

struct XoGeArrangement2d::Map {
    using Piece = XoGeCutEdges::Piece;
    struct Island {
        uint32_t outerCycle;
        XoGePoint2d leftmost;
    };

    const std::vector<XoGeEdge2d> edges;
    double tol;
    int groupCount = 1;
    bool isSound = true;      // finite numbers, and pieces that fit a plane
    bool isClosed = true;     // winding numbers make sense
    bool hasDoubled = false;  // an edge runs over another one, or back over itself

    std::vector<XoGePoint2d> vertices, exact;
    std::vector<Piece> pieces;
    std::vector<int> counts;           // by piece and group: how often it is run over, its own way counted up
    std::vector<uint32_t> nextInRing;  // by edge

    std::vector<Side> next;          // by side: the next one round the same face
    std::vector<uint32_t> cycleOf;   // by side
    std::vector<Side> firstOf;       // by cycle
    std::vector<uint32_t> islandOf;  // by cycle
    std::vector<uint32_t> faceOf;    // by cycle: the cycle that bounds the face from outside, kNone outside everything
    std::vector<int> windings;       // by cycle and group

    Map(const std::vector<XoGeEdge2d>& given, double givenTol) : edges(given), tol(givenTol) {
        XoGeBox2d box;
        for (const auto& edge : edges) {
            box.add(edge.start);
            box.add(edge.end);
            isSound &= std::isfinite(edge.start.x + edge.start.y + edge.end.x + edge.end.y + edge.bulge);
            groupCount = std::max(groupCount, edge.group + 1);
        }
        if (!isSound || edges.empty())
            return;
        const double largest = std::max({-box.minX, -box.minY, box.maxX, box.maxY});
        tol = std::max({tol, 1e-12 * largest, 1e-300});
        constexpr int kAttempts = 6;
        isSound = build(box.centre());
        for (int attempt = 1; !isSound && attempt < kAttempts; ++attempt) {
            tol *= 4;
            isSound = build(box.centre());
        }
    }

    XoGePoint2d const& origin(Side side) const { return vertices[from(side)]; }
    uint32_t from(Side side) const { return side & 1 ? pieces[pieceOf(side)].to : pieces[pieceOf(side)].from; }
    uint32_t to(Side side) const { return from(opposite(side)); }
    double bulge(Side side) const { return side & 1 ? -pieces[pieceOf(side)].bulge : pieces[pieceOf(side)].bulge; }
    XoGeEdge2d shape(Side side) const { return {origin(side), vertices[to(side)], bulge(side)}; }
    XoGeEdge2d result(Side side) const {
        const XoGeEdge2d& edge = edges[pieces[pieceOf(side)].edge];
        return {exact[from(side)], exact[to(side)], bulge(side), edge.marks, edge.source, edge.group};
    }
    size_t sideCount() const { return pieces.size() * 2; }
    size_t cycleCount() const { return firstOf.size(); }

    // False when the pieces don't fit a plane.
    bool build(const XoGePoint2d& centre) {
        XoGeCutEdges cut(edges, centre, tol);
        vertices = std::move(cut.vertices);
        exact = std::move(cut.exact);
        pieces = std::move(cut.pieces);
        followRings(cut);
        const size_t usedVertices = joinAtVertices();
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

    // Merges pieces in the same place, orders the others and links the sides. Answers how many vertices have pieces.
    size_t joinAtVertices() {
        std::vector<uint32_t> ends(vertices.size() + 1);
        for (const Piece& piece : pieces)
            ++ends[piece.from + 1], ++ends[piece.to + 1];
        std::partial_sum(ends.begin(), ends.end(), ends.begin());
        std::vector<Side> leaving(sideCount());
        for (Side side = 0; side < sideCount(); ++side)
            leaving[ends[from(side)]++] = side;  // now each entry is an end

        counts.assign(pieces.size() * groupCount, 0);
        for (uint32_t i = 0; i < pieces.size(); ++i)
            counts[i * groupCount + edges[pieces[i].edge].group] = 1;
        hasDoubled = false;
        std::vector<bool> merged(pieces.size());
        for (uint32_t vertex = 0, begin = 0; vertex < vertices.size(); begin = ends[vertex++])
            if (ends[vertex] - begin > 1)
                mergeDoubled(leaving.data() + begin, leaving.data() + ends[vertex], merged);

        next.assign(sideCount(), kNone);
        size_t used = 0;
        std::vector<Side> star;
        for (uint32_t vertex = 0, begin = 0; vertex < vertices.size(); begin = ends[vertex++]) {
            star.clear();
            for (uint32_t i = begin; i < ends[vertex]; ++i)
                if (!merged[pieceOf(leaving[i])])
                    star.push_back(leaving[i]);
            if (star.size() > 2)
                sortAround(star);
            for (size_t i = 0; i < star.size(); ++i)  // arriving, the face on the left goes on clockwise
                next[opposite(star[i])] = star[i > 0 ? i - 1 : star.size() - 1];
            used += !star.empty();
        }
        if (hasDoubled)
            dropMerged(merged);
        return used;
    }

    void mergeDoubled(Side* begin, Side* end, std::vector<bool>& merged) {
        if (end - begin > 8)
            std::sort(begin, end, [this](Side a, Side b) { return std::pair(to(a), a) < std::pair(to(b), b); });
        for (Side* one = begin; one != end; ++one)
            for (Side* other = one + 1; other != end; ++other) {
                if (to(*one) != to(*other)) {
                    if (end - begin > 8)
                        break;
                    continue;
                }
                if (to(*one) < from(*one) || merged[pieceOf(*one)] || merged[pieceOf(*other)])
                    continue;  // told at its other vertex, or before
                const double apart = std::abs(bulge(*one) - bulge(*other)) / 2;
                if (apart * lengthOf(vertices[to(*one)] - origin(*one)) <= tol)
                    merge(*one, *other, merged);
            }
    }

    // The piece of the lowest group stays: its marks win.
    void merge(Side one, Side other, std::vector<bool>& merged) {
        const auto rank = [this](Side side) {
            const uint32_t edge = pieces[pieceOf(side)].edge;
            return std::pair(edges[edge].group, edge);
        };
        if (rank(other) < rank(one))
            std::swap(one, other);
        const int sign = (one & 1) == (other & 1) ? 1 : -1;
        for (int group = 0; group < groupCount; ++group)
            counts[pieceOf(one) * groupCount + group] += sign * counts[pieceOf(other) * groupCount + group];
        merged[pieceOf(other)] = true;
        hasDoubled = true;
    }

    void dropMerged(const std::vector<bool>& merged) {
        std::vector<uint32_t> place(pieces.size());
        uint32_t kept = 0;
        for (uint32_t i = 0; i < pieces.size(); ++i)
            if (!merged[i])
                place[i] = kept++;
        for (uint32_t i = 0; i < pieces.size(); ++i) {
            if (merged[i])
                continue;
            const uint32_t to = place[i];
            pieces[to] = pieces[i];
            std::copy_n(counts.begin() + i * groupCount, groupCount, counts.begin() + to * groupCount);
            for (const Side side : {0, 1})
                next[2 * to + side] = 2 * place[pieceOf(next[2 * i + side])] + (next[2 * i + side] & 1);
        }
        pieces.resize(kept);
        counts.resize(kept * groupCount);
        next.resize(2 * kept);
    }

    // How a side leaves its vertex.
    struct Leaving {
        double angle;  // by angleOrder
        XoGeVector2d direction;
        double curvature, reach;
        Side side;
    };

    // Counter-clockwise.
    void sortAround(std::vector<Side>& star) {
        std::vector<Leaving>& all = m_leaving;
        all.clear();
        bool hasArc = false;
        for (const Side side : star) {
            const double b = bulge(side);
            const XoGeVector2d chord = vertices[to(side)] - origin(side);
            const double length = lengthOf(chord), sine = 2 * b / (1 + b * b);
            const XoGeVector2d direction =
                b == 0 ? chord : chord * ((1 - b * b) / (1 + b * b)) - chord.perpVector() * sine;
            all.push_back({angleOrder(direction), direction / length, 2 * sine / length, length, side});
            hasArc |= b != 0;
        }
        std::sort(all.begin(), all.end(), [](const Leaving& a, const Leaving& b) { return a.angle < b.angle; });
        if (hasArc)
            untangleTangents(all);
        for (size_t i = 0; i < star.size(); ++i)
            star[i] = all[i].side;
    }

    // Sides that leave in almost the same direction are compared a little further on, where their curvature has told
    // them apart.
    static void untangleTangents(std::vector<Leaving>& all) {
        constexpr double kAlmost = 1e-3;
        const auto isClose = [](const Leaving& a, const Leaving& b) {
            return a.direction.dotProduct(b.direction) > 0 && std::abs(a.direction.crossProduct(b.direction)) < kAlmost;
        };
        const auto isBefore = [](const Leaving& a, const Leaving& b) {
            const double distance = std::min(a.reach, b.reach) / 2;
            return a.direction.crossProduct(b.direction) + (b.curvature - a.curvature) * distance / 2 > 0;
        };
        // Bundles of close directions may lie across the X axis: start after a gap.
        size_t start = 0;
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
                const XoGePoint2d pole = origin(side);  // on the spot, or rounding would swamp small ones
                do {
                    area += (origin(side) - pole).crossProduct(vertices[to(side)] - pole) / 2;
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
        return side & 1 ? -own : own;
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
        XoGePoint2d leftmost = origin(firstOf[cycle]);
        const auto consider = [&](const XoGePoint2d& p) {
            if (p.x < leftmost.x)
                leftmost = p;
        };
        Side side = firstOf[cycle];
        do {
            consider(origin(side));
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

        double xAt(double y, const Map& map) const {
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

    // --- Outlines ---

    struct Ring {
        uint32_t area;
        double size;  // below 0: a hole
        XoGeBox2d box;
        XoGeRing2d edges;
    };

    // The outlines of areas, given for each cycle the number of its area, kNone for none. Each outer ring is followed
    // by its holes. False when a chain doesn't close.
    bool outlines(const std::vector<uint32_t>& areaOf, std::vector<Ring>& rings) const {
        const auto area = [&](Side side) { return areaOf[cycleOf[side]]; };
        const auto isBorder = [&](Side side) { return area(side) != kNone && area(side) != area(opposite(side)); };
        std::vector<bool> used(sideCount());
        std::vector<uint32_t> placeInPath(vertices.size(), kNone);
        std::vector<Side> path;
        for (Side first = 0; first < sideCount(); ++first) {
            if (used[first] || !isBorder(first))
                continue;
            path.clear();
            for (Side side = first; !used[side];) {
                used[side] = true;
                placeInPath[from(side)] = static_cast<uint32_t>(path.size());
                path.push_back(side);
                const uint32_t here = to(side);
                const uint32_t place = placeInPath[here];
                Side onward = next[side];  // clockwise from where we came, staying in the area
                while (!isBorder(onward)) {
                    onward = next[opposite(onward)];
                    if (onward == next[side])
                        return false;
                }
                if (place != kNone) {  // been here: a ring of its own
                    addRing({path.begin() + place, path.end()}, area(side), rings);
                    for (size_t i = place; i < path.size(); ++i)
                        placeInPath[from(path[i])] = kNone;
                    path.resize(place);
                }
                side = onward;
            }
            if (!path.empty())
                return false;
        }
        inOrder(rings);
        return true;
    }

    void addRing(const std::vector<Side>& sides, uint32_t area, std::vector<Ring>& rings) const {
        Ring ring{area, 0, {}, withoutSeams(sides)};
        ring.size = signedArea(ring.edges);
        if (std::abs(ring.size) <= tol * ::length(ring.edges))
            return;  // only rounding made it
        ring.box = boxOf(ring.edges);
        rings.push_back(std::move(ring));
    }

    // Sides that run straight on, or along one circle.
    struct Stretch {
        XoGeEdge2d whole;
        Side last;
        uint32_t edge;  // of the input; kNone when they come from several
    };
    Stretch stretchOf(Side side) const { return {shape(side), side, pieces[pieceOf(side)].edge}; }

    // Takes out straight vertices, except those that the user made and those between different marks. The ring starts
    // at the first vertex that was there before.
    XoGeRing2d withoutSeams(const std::vector<Side>& sides) const {
        size_t corner = 0;
        for (Side before = sides.back(); corner < sides.size(); before = sides[corner++]) {
            Stretch stretch = stretchOf(before);
            if (!extend(stretch, sides[corner]))
                break;
        }
        XoGeRing2d ring;
        ring.reserve(sides.size());
        size_t first = 0;
        uint32_t firstVertex = kNone;
        Stretch stretch;
        for (size_t i = 0; i < sides.size(); ++i) {
            const Side side = sides[(corner + i) % sides.size()];
            if (i > 0 && extend(stretch, side)) {
                ring.back().end = exact[to(side)];
                ring.back().bulge = stretch.whole.bulge;
                continue;
            }
            if (from(side) < firstVertex)
                firstVertex = from(side), first = ring.size();
            stretch = stretchOf(side);
            ring.push_back(result(side));
        }
        std::rotate(ring.begin(), ring.begin() + first, ring.end());
        return ring;
    }

    // Takes the side that follows into the stretch, unless the vertex between them has to stay.
    bool extend(Stretch& stretch, Side side) const {
        const XoGeEdge2d &before = stretch.whole, after = shape(side);
        const double product = before.bulge * after.bulge;
        if (before.isLine() != after.isLine() || product < 0 || product >= 1)  // beyond a full turn
            return false;
        const XoGeEdge2d whole{before.start, after.end, (before.bulge + after.bulge) / (1 - product)};
        const uint32_t a = pieces[pieceOf(stretch.last)].edge, b = pieces[pieceOf(side)].edge;
        if (stretch.edge != b) {
            const bool isBack = stretch.last & 1;
            const bool isUsers = isBack == (side & 1) && (isBack ? nextInRing[b] == a : nextInRing[a] == b);
            if (isUsers || edges[a].marks != edges[b].marks ||
                (before.isLine() && before.chord().dotProduct(after.chord()) < 0))
                return false;
            const auto isOn = [&](const XoGePoint2d& p) { return lengthOf(whole.closestPoint(p) - p) <= tol / 10; };
            if (!isOn(before.end) || (!before.isLine() && !(isOn(before.middle()) && isOn(after.middle()))))
                return false;
        }
        stretch = {whole, side, stretch.edge == b ? b : kNone};
        return true;
    }

    static void inOrder(std::vector<Ring>& rings) {
        std::sort(rings.begin(), rings.end(), [](const Ring& a, const Ring& b) {
            return std::tuple(a.size < 0, a.box.minX, a.box.minY) < std::tuple(b.size < 0, b.box.minX, b.box.minY);
        });
        const auto firstHole = std::find_if(rings.begin(), rings.end(), [](const Ring& ring) { return ring.size < 0; });
        if (firstHole == rings.end())
            return;
        // Holes wait with their area until its outer ring comes.
        std::stable_sort(firstHole, rings.end(), [](const Ring& a, const Ring& b) { return a.area < b.area; });
        std::vector<Ring> sorted;
        sorted.reserve(rings.size());
        for (auto outer = rings.begin(); outer != firstHole; ++outer) {
            const uint32_t area = outer->area;
            sorted.push_back(std::move(*outer));
            auto hole = std::lower_bound(firstHole, rings.end(), area,
                                         [](const Ring& ring, uint32_t area) { return ring.area < area; });
            for (; hole != rings.end() && hole->area == area; ++hole)
                sorted.push_back(std::move(*hole));
        }
        rings = std::move(sorted);
    }
};

XoGeArrangement2d::XoGeArrangement2d(const std::vector<XoGeEdge2d>& edges, double tol)
    : m_map(std::make_unique<Map>(edges, tol)) {}
XoGeArrangement2d::~XoGeArrangement2d() = default;

XoGeOutcome XoGeArrangement2d::region(const Test& inside, std::vector<XoGeRing2d>& rings) const {
    const Map& map = *m_map;
    rings.clear();
    if (map.edges.empty())
        return XoGeOutcome::empty;
    if (!map.isSound || !map.isClosed || map.pieces.empty())
        return XoGeOutcome::failed;

    std::vector<bool> isInside(map.cycleCount());
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        isInside[cycle] = inside(&map.windings[cycle * map.groupCount]);
    // Faces side by side are one area.
    UnionFind areas(map.cycleCount());
    for (Side side = 0; side < map.sideCount(); side += 2)
        if (isInside[map.cycleOf[side]] && isInside[map.cycleOf[side + 1]])
            areas.unite(map.cycleOf[side], map.cycleOf[side + 1]);
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (isInside[cycle] && map.faceOf[cycle] != kNone)
            areas.unite(map.faceOf[cycle], cycle);
    std::vector<uint32_t> areaOf(map.cycleCount(), kNone);
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (isInside[cycle])
            areaOf[cycle] = areas.find(cycle);

    std::vector<Map::Ring> found;
    if (!map.outlines(areaOf, found))
        return XoGeOutcome::failed;
    for (Map::Ring& ring : found)
        rings.push_back(std::move(ring.edges));
    return rings.empty() ? XoGeOutcome::empty : XoGeOutcome::done;
}

XoGeOutcome XoGeArrangement2d::faces(std::vector<std::vector<XoGeRing2d>>& faces) const {
    faces.clear();
    if (!m_map->isSound)
        return XoGeOutcome::failed;
    std::vector<Map::Ring> found;
    if (!m_map->outlines(m_map->faceOf, found))
        return XoGeOutcome::failed;
    for (Map::Ring& ring : found) {
        if (ring.size > 0)
            faces.emplace_back();
        faces.back().push_back(std::move(ring.edges));
    }
    return faces.empty() ? XoGeOutcome::empty : XoGeOutcome::done;
}

bool XoGeArrangement2d::isSimple(const Test& allowed) const {
    const Map& map = *m_map;
    if (!map.isSound || !map.isClosed || map.hasDoubled)
        return false;
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (!allowed(&map.windings[cycle * map.groupCount]))
            return false;
    return true;
}

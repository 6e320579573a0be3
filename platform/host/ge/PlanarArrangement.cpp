// An area is a set of faces of the planar map. Its outline consists of the sides that are in the area while the
// opposite side of the same piece isn't.
#include "host/ge/PlanarArrangement.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/ge/PlanarMap.h"

namespace {

using Side = XoGePlanarMap::Side;
constexpr uint32_t kNone = XoGePlanarMap::kNone;

// Gives items that belong together a common root, which `region` then uses as the number of their
// area. The trees aren't balanced by size; `find` shortens them instead.
class UnionFind {
public:
    explicit UnionFind(size_t count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), 0u); }
    uint32_t find(uint32_t item) {
        // Links items to their grandparents on the way up. With the parents 3 -> 2 -> 1 -> 0,
        // find(3) links 3 to 1, finds that 1 is already below 0, and returns 0.
        while (m_parent[item] != item)
            item = m_parent[item] = m_parent[m_parent[item]];
        return item;
    }
    void unite(uint32_t a, uint32_t b) { m_parent[find(b)] = find(a); }

private:
    std::vector<uint32_t> m_parent;
};

struct Ring {
    uint32_t area;
    double size;  // the signed area; negative for a hole
    XoGeBox2d box;
    XoGeRing2d edges;
};

class OutlineTracer {
public:
    explicit OutlineTracer(const XoGePlanarMap& map) : m_map(map) {}

    // Traces the outlines of areas. `areaOf` has the number of the area of each cycle, or kNone. Each outer ring is
    // followed by its holes. Returns false if a chain of sides doesn't close.
    bool trace(const std::vector<uint32_t>& areaOf, std::vector<Ring>& rings) const {
        const auto area = [&](Side side) { return areaOf[m_map.cycleOf[side]]; };
        // A piece between an area and the outside has one border side, a piece between two areas
        // has two, and a piece with the same area on both sides has none.
        const auto isBorder = [&](Side side) {
            return area(side) != kNone && area(side) != area(XoGePlanarMap::opposite(side));
        };
        std::vector<bool> used(m_map.sideCount());
        // By vertex, the index in `path` of the side that leaves it. Entries must be reset when
        // their sides leave the path, or a later side would close a ring at an outdated index.
        std::vector<uint32_t> placeInPath(m_map.vertices.size(), kNone);
        std::vector<Side> path;
        for (Side first = 0; first < m_map.sideCount(); ++first) {
            if (used[first] || !isBorder(first))
                continue;
            path.clear();
            for (Side side = first; !used[side];) {
                used[side] = true;
                placeInPath[m_map.from(side)] = static_cast<uint32_t>(path.size());
                path.push_back(side);
                Side onward = m_map.next[side];  // the next border clockwise about the vertex
                // Crossing a side that isn't a border stays in the area, since its opposite has
                // the same number. Coming back to the first candidate means that no border leads
                // on from this vertex.
                while (!isBorder(onward)) {
                    onward = m_map.next[XoGePlanarMap::opposite(onward)];
                    if (onward == m_map.next[side])
                        return false;
                }
                // An outline that touches itself is split at the vertex it visits twice. After the
                // sides ab, bc, cd, db, the vertex b has place 1: bc, cd, db become a ring, and
                // the walk goes on from b with only ab in the path.
                if (const uint32_t place = placeInPath[m_map.to(side)]; place != kNone) {  // the path closes a ring
                    addRing({path.begin() + place, path.end()}, area(side), rings);
                    for (size_t i = place; i < path.size(); ++i)
                        placeInPath[m_map.from(path[i])] = kNone;
                    path.resize(place);
                }
                side = onward;
            }
            // The walk stops at a used side. Sides that are still in the path then belong to no
            // ring.
            if (!path.empty())
                return false;
        }
        sortRings(rings);
        return true;
    }

private:
    void addRing(const std::vector<Side>& sides, uint32_t area, std::vector<Ring>& rings) const {
        Ring ring{area, 0, {}, withoutSeams(sides)};
        ring.size = signedArea(ring.edges);
        // For a thin strip, this drops widths up to about twice the tolerance: at 10 x 0.001 and a
        // tolerance of 0.001, the area 0.01 is below 0.001 * 20.002.
        if (std::abs(ring.size) <= m_map.tol * ::length(ring.edges))
            return;  // a result of rounding
        ring.box = boxOf(ring.edges);
        rings.push_back(std::move(ring));
    }

    XoGeEdge2d result(Side side) const {
        const XoGeEdge2d& edge = m_map.edges[m_map.edgeOf(side)];
        return {m_map.exact[m_map.from(side)],
                m_map.exact[m_map.to(side)],
                m_map.bulge(side),
                edge.marks,
                edge.source,
                edge.group};
    }

    // Consecutive sides that are on one line or circle.
    struct Stretch {
        XoGeEdge2d whole;
        Side last;
        uint32_t edge;  // the input edge they belong to; kNone if there are several
    };
    Stretch stretchOf(Side side) const { return {m_map.shape(side), side, m_map.edgeOf(side)}; }

    // Removes vertices at which the outline doesn't change its direction, except those of the caller's rings and those
    // between edges with different marks. The ring starts at the oldest vertex.
    XoGeRing2d withoutSeams(const std::vector<Side>& sides) const {
        // Finds a side that starts at a vertex which must stay. The loop below never joins the
        // last side to the first, so starting elsewhere would leave a seam. If no vertex must
        // stay, `corner` ends at the size, and the modulo makes it 0.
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
                // Marks, source and group remain those of the first side. `extend` makes sure only
                // that the marks agree.
                ring.back().end = m_map.exact[m_map.to(side)];
                ring.back().bulge = stretch.whole.bulge;
                continue;
            }
            if (m_map.from(side) < firstVertex) {
                firstVertex = m_map.from(side);
                first = ring.size();
            }
            stretch = stretchOf(side);
            ring.push_back(result(side));
        }
        std::rotate(ring.begin(), ring.begin() + first, ring.end());
        return ring;
    }

    // Adds the next side to the stretch and returns true, unless the vertex between them must stay.
    bool extend(Stretch& stretch, Side side) const {
        const XoGeEdge2d &before = stretch.whole, after = m_map.shape(side);
        // A bulge is the tangent of a quarter of the sweep, so the sum of two sweeps follows from
        // the addition theorem. Two quarter circles of 0.414 give 0.828 / (1 - 0.172) = 1, a half
        // circle. A product of 1 would mean a full turn, which no bulge can express.
        const double product = before.bulge * after.bulge;
        if (before.isLine() != after.isLine() || product < 0 || product >= 1)  // beyond a full turn
            return false;
        const XoGeEdge2d whole{before.start, after.end, (before.bulge + after.bulge) / (1 - product)};
        const uint32_t a = m_map.edgeOf(stretch.last), b = m_map.edgeOf(side);
        // Pieces of one input edge need no further test. After a stretch has taken in a second
        // edge, its `edge` is kNone, so every later side is tested.
        if (stretch.edge != b) {
            const bool isBack = XoGePlanarMap::runsBack(stretch.last);
            // Sides that run back along their edges meet the caller's ring in reverse order, so
            // the roles of a and b are swapped.
            const bool isUsers = isBack == XoGePlanarMap::runsBack(side) &&
                                 (isBack ? m_map.nextInRing[b] == a : m_map.nextInRing[a] == b);
            if (isUsers || m_map.edges[a].marks != m_map.edges[b].marks ||
                (before.isLine() && before.chord().dotProduct(after.chord()) < 0))
                return false;
            // For arcs, the common vertex isn't enough: arcs of different radii can meet on the
            // joint circle and still leave it in between, so their middles are tested too.
            const auto isOn = [&](const XoGePoint2d& p) {
                return whole.closestPoint(p).distanceTo(p) <= m_map.tol / 10;
            };
            if (!isOn(before.end) || (!before.isLine() && !(isOn(before.middle()) && isOn(after.middle()))))
                return false;
        }
        stretch = {whole, side, stretch.edge == b ? b : kNone};
        return true;
    }

    // Outer rings come first, from left to right, each followed by its holes. A hole whose area
    // has no outer ring is left out, so `faces` can rely on an outer ring coming first. An area
    // must have only one outer ring here, because its holes are moved out when they are found.
    static void sortRings(std::vector<Ring>& rings) {
        std::sort(rings.begin(), rings.end(), [](const Ring& a, const Ring& b) {
            return std::tuple(a.size < 0, a.box.minX, a.box.minY) < std::tuple(b.size < 0, b.box.minX, b.box.minY);
        });
        const auto firstHole = std::find_if(rings.begin(), rings.end(), [](const Ring& ring) { return ring.size < 0; });
        if (firstHole == rings.end())
            return;
        // Holes are sorted by area, so that they can be found for each outer ring.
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

    const XoGePlanarMap& m_map;
};

}  // namespace

XoGeArrangement2d::XoGeArrangement2d(const std::vector<XoGeEdge2d>& edges, double tol)
    : m_map(std::make_unique<XoGePlanarMap>(XoGePlanarMap::of(edges, tol))) {}
// Defaulted here because deleting the map requires its complete type.
XoGeArrangement2d::~XoGeArrangement2d() = default;

XoGeOutcome XoGeArrangement2d::region(const Test& inside, std::vector<XoGeRing2d>& rings) const {
    const XoGePlanarMap& map = *m_map;
    rings.clear();
    if (map.edges.empty())
        return XoGeOutcome::empty;
    // There are edges, so a map without pieces is a failure and not an empty result. `rings` stays
    // empty whenever this method fails.
    if (!map.isSound || !map.isClosed || map.pieces.empty())
        return XoGeOutcome::failed;

    std::vector<bool> isInside(map.cycleCount());
    // The windings are stored in rows of `groupCount` numbers: with two groups, those of cycle 3
    // start at index 6. The test receives a pointer to its row.
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        isInside[cycle] = inside(&map.windings[cycle * map.groupCount]);
    // Neighbouring faces form one area.
    UnionFind areas(map.cycleCount());
    // The sides 2k and 2k + 1 belong to the same piece. Once their cycles are united, the piece is
    // no longer a border and disappears from the outline.
    for (Side side = 0; side < map.sideCount(); side += 2)
        if (isInside[map.cycleOf[side]] && isInside[map.cycleOf[side + 1]])
            areas.unite(map.cycleOf[side], map.cycleOf[side + 1]);
    // Cycles of the same face, such as its outer boundary and those around its holes, share no
    // piece, so they must be united through `faceOf`. Otherwise, `sortRings` couldn't assign the
    // holes.
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (isInside[cycle] && map.faceOf[cycle] != kNone)
            areas.unite(map.faceOf[cycle], cycle);
    std::vector<uint32_t> areaOf(map.cycleCount(), kNone);
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (isInside[cycle])
            areaOf[cycle] = areas.find(cycle);

    std::vector<Ring> found;
    if (!OutlineTracer(map).trace(areaOf, found))
        return XoGeOutcome::failed;
    for (Ring& ring : found)
        rings.push_back(std::move(ring.edges));
    return rings.empty() ? XoGeOutcome::empty : XoGeOutcome::done;
}

// Each face is an area of its own here, so a piece between two faces appears in both outlines.
// `isClosed` isn't required, unlike in `region`: a piece with the same face on both sides is
// simply left out.
XoGeOutcome XoGeArrangement2d::faces(std::vector<std::vector<XoGeRing2d>>& faces) const {
    faces.clear();
    if (!m_map->isSound)
        return XoGeOutcome::failed;
    std::vector<Ring> found;
    if (!OutlineTracer(*m_map).trace(m_map->faceOf, found))
        return XoGeOutcome::failed;
    for (Ring& ring : found) {
        // Rings of size 0 were dropped in `addRing`, so any other ring is a hole of the latest
        // face.
        if (ring.size > 0)
            faces.emplace_back();
        faces.back().push_back(std::move(ring.edges));
    }
    return faces.empty() ? XoGeOutcome::empty : XoGeOutcome::done;
}

// Stops at the first cycle whose windings `allowed` rejects, so the test may not see all cycles.
bool XoGeArrangement2d::isSimple(const Test& allowed) const {
    const XoGePlanarMap& map = *m_map;
    if (!map.isSound || !map.isClosed || map.hasDoubled)
        return false;
    for (uint32_t cycle = 0; cycle < map.cycleCount(); ++cycle)
        if (!allowed(&map.windings[cycle * map.groupCount]))
            return false;
    return true;
}

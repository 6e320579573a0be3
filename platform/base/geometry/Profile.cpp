/*
 * Holds an area as a set of closed rings whose direction tells outlines from holes: a hole runs
 * against its outline, so signed areas and winding numbers simply add up. Point and segment
 * numbers run through all rings in order, which ties grips, edits and searches together. Edits
 * that can fail partway work on copies and are taken over only on success. Questions about which
 * ring lies in which go through Nesting, which needs rings that don't cross.
 */
#include "base/geometry/Profile.h"

#include "base/app/Decorators.h"
#include "base/geometry/Meetings.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelGeProfile, XoGiDrawable, xorxMake<ZelGeProfile>)

namespace {

// Copies the rings themselves, not just the pointers. Entries must not be null, which addRing
// ensures by refusing null.
std::vector<std::unique_ptr<ZelGeRing>> copiesOf(const std::vector<std::unique_ptr<ZelGeRing>>& rings) {
    std::vector<std::unique_ptr<ZelGeRing>> copies;
    for (const auto& ring : rings)
        copies.push_back(std::make_unique<ZelGeRing>(*ring));
    return copies;
}

// Finds out which rings contain which others. The rings must not cross.
class Nesting {
public:
    // Keeps a reference to the rings and caches their borders, so the list and the shapes must
    // stay as they are while this object is in use.
    explicit Nesting(const std::vector<std::unique_ptr<ZelGeRing>>& rings)
        : m_rings(rings), m_tree(boxesOf(rings)), m_borders(rings.size()) {}

    // Calls visit(k) for each ring that contains ring i.
    template <class Visit>
    void forEachContaining(size_t i, const Visit& visit) {
        if (m_rings[i]->segmentCount() == 0)
            return;
        const XoGePoint2d centre = m_rings[i]->box().centre();  // Rounding can put a corner outside the outer ring.
        // The boxes only preselect candidates; isWithin decides. Of two identical rings, neither
        // contains the other, since all tested points are on the common border.
        m_tree.visitIn({centre.x, centre.y, centre.x, centre.y}, [&](uint32_t k) {
            if (k != i && isWithin(*m_rings[i], k))
                visit(k);
        });
    }

private:
    // Box k belongs to ring k, so what the tree reports can be used directly as a ring index.
    static std::vector<XoGeBox2d> boxesOf(const std::vector<std::unique_ptr<ZelGeRing>>& rings) {
        std::vector<XoGeBox2d> boxes;
        for (const auto& ring : rings)
            boxes.push_back(ring->box());
        return boxes;
    }

    // Tests the first point that isn't on a common border.
    bool isWithin(const ZelGeRing& inner, size_t outer) {
        if (!m_borders[outer])
            m_borders[outer].emplace(m_rings[outer]->edges());
        for (const ZelGeSegment& segment : inner.segments())
            for (const XoGePoint2d& point : {segment.start(), segment.middle()})
                if (const ZelGePlace place = m_borders[outer]->place(point); place != ZelGePlace::onEdge)
                    return place == ZelGePlace::inside;
        return false;
    }

    const std::vector<std::unique_ptr<ZelGeRing>>& m_rings;
    XoGeBoxTree m_tree;
    std::vector<std::optional<ZelGeBorder>> m_borders;  // created on first use
};

// Returns the centroid of the area between an arc and its chord.
XoGePoint2d centroidBesideChord(const XoGeEdge2d& arc) {
    constexpr double kFlat = 0.005;  // below this bulge the exact formula loses precision
    const XoGePoint2d chordMiddle = arc.start + arc.chord() / 2;
    // A flat arc is almost a parabola, whose centroid is at two fifths of its height above the
    // chord.
    if (std::abs(arc.bulge) < kFlat)
        return chordMiddle + (arc.middle() - chordMiddle) * 0.4;
    // For a half circle, the sweep is pi and `half` is 1, which puts the centroid 4 / (3 pi), or
    // about 0.424 radii, from the centre. For small sweeps, the divisor is the difference of two
    // nearly equal numbers.
    const double sweep = std::abs(arc.sweep()), half = std::sin(sweep / 2);
    return arc.centre() + (arc.middle() - arc.centre()) * (4 * half * half * half / (3 * (sweep - std::sin(sweep))));
}

// Whether there are enough segments to enclose an area.
bool canEncloseArea(const std::vector<ZelGeSegment>& segments) {
    // A half circle and its chord enclose an area with two segments, whereas two lines would only
    // run there and back.
    const bool hasArc = std::any_of(segments.begin(), segments.end(), [](const auto& s) { return s.isArc(); });
    return segments.size() >= (hasArc ? 2u : 3u);
}

}  // namespace

ZelGeProfile::ZelGeProfile(const ZelGeRing& ring) {
    addRing(ring);
}

ZelGeProfile::ZelGeProfile(const ZelGeProfile& other)
    : XoGiDrawable(other), m_rings(copiesOf(other.m_rings)), m_insertionPoint(other.m_insertionPoint) {}

// Copies first and then moves the copy in, so assigning a profile to itself works. The temporary
// selects the move assignment, so this doesn't call itself.
ZelGeProfile& ZelGeProfile::operator=(const ZelGeProfile& other) {
    return *this = ZelGeProfile(other);
}

ErrorStatus ZelGeProfile::copyFrom(const XoRxObject* other) {
    const auto* profile = xoCast<ZelGeProfile>(other);
    if (!profile)
        return ErrorStatus::WrongClass;
    *this = *profile;
    return ErrorStatus::Ok;
}

// ---- rings ----

ZelGeRing* ZelGeProfile::ringAt(int index) const {
    // The profile still owns the ring. The pointer becomes invalid when the rings are replaced,
    // which movePoints and transformBy also do on success.
    return index >= 0 && index < ringCount() ? m_rings[index].get() : nullptr;
}

ZelGeRing* ZelGeProfile::addRing(std::unique_ptr<ZelGeRing> ring) {
    return ring ? m_rings.emplace_back(std::move(ring)).get() : nullptr;
}

// Passes ownership to the caller. Later rings move down by one, so a loop that takes several
// should run backwards.
std::unique_ptr<ZelGeRing> ZelGeProfile::takeRing(int index) {
    if (!ringAt(index))
        return nullptr;
    std::unique_ptr<ZelGeRing> taken = std::move(m_rings[index]);
    m_rings.erase(m_rings.begin() + index);
    return taken;
}

// Compares addresses, so an equal copy of a ring isn't found and gives -1.
int ZelGeProfile::ringNumber(const ZelGeRing* ring) const {
    const auto at = std::find_if(m_rings.begin(), m_rings.end(), [&](const auto& own) { return own.get() == ring; });
    return at == m_rings.end() ? -1 : static_cast<int>(at - m_rings.begin());
}

// The insertion point stays as it is, unlike in an assignment.
void ZelGeProfile::replaceRings(const ZelGeProfile& other) {
    m_rings = copiesOf(other.m_rings);
}

// ---- segments and vertices ----

int ZelGeProfile::segmentCount() const {
    int count = 0;
    for (const auto& ring : m_rings)
        count += ring->segmentCount();
    return count;
}

// Subtracts the size of each ring passed: with rings of 4 and 3 segments, number 5 is segment 1 of
// the second ring. If the number is out of range, the output arguments are left untouched.
bool ZelGeProfile::findSegment(int number, ZelGeRing*& ring, ZelGeSegment*& segment, int& indexInRing) const {
    for (const auto& own : m_rings) {
        if (number >= 0 && number < own->segmentCount()) {
            ring = own.get(), segment = own->segmentAt(number), indexInRing = number;
            return true;
        }
        number -= own->segmentCount();
    }
    return false;
}

// Beyond a corner, its two segments are equally near. The result is then the one that faces the point, since a vertex
// added to the other could make the outline cross itself.
bool ZelGeProfile::nearestSegment(const XoGePoint2d& point, int& ring, int& segment, double& distance) const {
    double nearest = std::numeric_limits<double>::infinity(), nearestAcross = 0;
    const double tol = XoGeContext::gTol.at(point).equalPoint;
    for (int i = 0; i < ringCount(); ++i)
        for (int k = 0; k < m_rings[i]->segmentCount(); ++k) {
            const XoGeEdge2d& edge = m_rings[i]->segments()[k].edge();
            const double fraction = edge.fractionAt(point);
            const XoGeVector2d way = point - edge.at(fraction);
            // `across` is the distance from the line along the edge. With a corner at (10, 0)
            // between an edge from (0, 0) and one to (10, 10), the point (13, -1) is equally far
            // from both, but has 1 across the first and 3 across the second, so the second is
            // chosen.
            const double d = way.length(), across = std::abs(edge.directionAt(fraction).crossProduct(way));
            if (d < nearest - tol || (d <= nearest + tol && across > nearestAcross + tol)) {
                nearest = d;
                nearestAcross = across;
                ring = i;
                segment = k;
            }
        }
    // Still infinite only if no segment was found, for example in a profile without rings.
    if (std::isinf(nearest))
        return false;
    distance = nearest;
    return true;
}

// A negative limit means that any distance will do.
int ZelGeProfile::nearestRing(const XoGePoint2d& point, double limit) const {
    int ring = 0, segment = 0;
    double distance = 0;
    return nearestSegment(point, ring, segment, distance) && (limit < 0 || distance <= limit) ? ring : -1;
}

// Segment n, counted through all rings, gets point 2n at its start and 2n + 1 at its middle.
// movePoints decodes its indices by this order, so the two must change together.
void ZelGeProfile::gripPoints(XoArray<XoGePoint3d>& points, XoArray<uint8_t>& flags) const {
    for (const auto& ring : m_rings)
        for (const ZelGeSegment& segment : ring->segments())
            for (const XoGePoint2d& point : {segment.start(), segment.middle()}) {
                points.append({point.x, point.y, 0});
                flags.append(0);
            }
}

// Moving the middle of a line shifts both its ends, while moving that of an arc bends it. An index
// listed twice counts once. On failure, the profile is unchanged.
ErrorStatus ZelGeProfile::movePoints(const XoArray<int>& indices, const XoGeVector2d& offset) {
    std::vector<bool> isListed(2 * segmentCount());
    for (const int index : indices) {
        if (index < 0 || index >= static_cast<int>(isListed.size()))
            return ErrorStatus::InvalidInput;
        isListed[index] = true;
    }
    auto moved = copiesOf(m_rings);
    auto listed = isListed.cbegin();
    for (const auto& ring : moved) {
        std::vector<ZelGeSegment> segments = ring->segments();
        const size_t count = segments.size();
        // Collecting the vertices first ensures that each moves only once, even if it is listed
        // itself and also belongs to a listed line. In a ring of four lines, index 3 is the middle
        // of segment 1 and moves vertices 1 and 2.
        std::vector<bool> moves(count);  // by vertex
        for (size_t k = 0; k < count; ++k) {
            const bool movesAsLine = listed[2 * k + 1] && segments[k].isLine();
            moves[k] = moves[k] || listed[2 * k] || movesAsLine;
            moves[(k + 1) % count] = moves[(k + 1) % count] || movesAsLine;
        }
        for (size_t k = 0; k < count; ++k) {
            const bool startMoves = moves[k], endMoves = moves[(k + 1) % count];
            // Only arcs get here, since a listed line moves its ends. If an end of the arc moves
            // too, the bend is left out.
            if (listed[2 * k + 1] && !startMoves && !endMoves &&
                !segments[k].bendThrough(segments[k].middle() + offset))
                return ErrorStatus::InvalidInput;
            // A vertex is stored twice, as the end of one segment and the start of the next. Both
            // must get the same offset, or the ring would open.
            if (startMoves)
                segments[k].setStart(segments[k].start() + offset);
            if (endMoves)
                segments[k].setEnd(segments[k].end() + offset);
        }
        ring->setSegments(std::move(segments));
        listed += 2 * count;
    }
    m_rings = std::move(moved);
    return ErrorStatus::Ok;
}

void ZelGeProfile::addVertex(const XoGePoint2d& point) {
    double best = std::numeric_limits<double>::infinity();
    addVertexIfNearer(point, best);
}

// `best` is the distance to beat and is lowered only if a vertex is added. An equal distance isn't
// enough.
bool ZelGeProfile::addVertexIfNearer(const XoGePoint2d& point, double& best) {
    int ring = 0, segment = 0;
    double distance = 0;
    if (!nearestSegment(point, ring, segment, distance) || distance >= best)
        return false;
    const auto second = m_rings[ring]->segmentAt(segment)->splitAt(point);
    if (!second)
        return false;
    // The second part must follow directly behind the split segment to keep the ring in order.
    m_rings[ring]->insertSegment(segment + 1, *second);
    best = distance;
    return true;
}

ErrorStatus ZelGeProfile::removeVertex(const XoGePoint2d& point) {
    double best = std::numeric_limits<double>::infinity();
    return removeVertexIfNearer(point, best) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

// Tries only the nearest vertex: if that one can't be removed, no other is tried, and both the
// profile and `best` stay unchanged.
bool ZelGeProfile::removeVertexIfNearer(const XoGePoint2d& point, double& best) {
    ZelGeRing* nearest = nullptr;
    int vertex = 0;
    double distance = best;
    for (const auto& ring : m_rings)
        for (int k = 0; k < ring->segmentCount(); ++k)
            if (const double d = ring->segments()[k].start().distanceTo(point); d < distance) {
                nearest = ring.get();
                vertex = k;
                distance = d;
            }
    if (!nearest)
        return false;
    // Joining changes a segment before it is known whether the ring can do without the vertex, so
    // this is done on a copy. A triangle of lines, for example, would be left with two segments
    // and is refused.
    ZelGeRing shorter = *nearest;
    // Vertex k is the start of segment k, so the segment before it must absorb it. For vertex 0,
    // that is the last segment of the ring.
    const int before = (vertex + shorter.segmentCount() - 1) % shorter.segmentCount();
    if (!shorter.segmentAt(before)->joinNext(*shorter.segmentAt(vertex)))
        return false;
    shorter.removeSegment(vertex);
    if (!canEncloseArea(shorter.segments()))
        return false;
    *nearest = shorter;
    best = distance;
    return true;
}

// ---- the shape as a whole ----

double ZelGeProfile::area() const {
    // Holes subtract themselves by their direction. The sum is negative if the outlines run
    // clockwise, which other methods use to recognise a reversed profile.
    double sum = 0;
    for (const auto& ring : m_rings)
        sum += ring->signedArea();
    return sum;
}

void ZelGeProfile::reverse() {
    for (const auto& ring : m_rings)
        ring->reverse();
}

// Sets the directions by nesting depth, whatever they were before. An outline, a hole in it and an
// island in that hole are in 0, 1 and 2 other rings, so only the hole, with an odd number, runs
// clockwise.
void ZelGeProfile::orient() {
    Nesting nesting(m_rings);
    std::vector<bool> isHole(m_rings.size());
    for (size_t i = 0; i < m_rings.size(); ++i)
        nesting.forEachContaining(i, [&](size_t) { isHole[i].flip(); });
    for (size_t i = 0; i < m_rings.size(); ++i)
        if ((m_rings[i]->signedArea() < 0) != isHole[i])
            m_rings[i]->reverse();
}

void ZelGeProfile::normalise() {
    m_rings.erase(std::remove_if(m_rings.begin(), m_rings.end(), [](const auto& ring) { return !ring->tidy(); }),
                  m_rings.end());
    // Turns all rings together, so a ring whose direction is wrong relative to the others stays
    // so. That is the task of orient.
    if (area() < 0)
        reverse();
}

void ZelGeProfile::markChanged() {
    for (const auto& ring : m_rings)
        ring->markChanged();
}

XoGeBox2d ZelGeProfile::box() const {
    XoGeBox2d box;
    for (const auto& ring : m_rings)
        box.add(ring->box());
    return box;
}

XoGePoint2d ZelGeProfile::centroid() const {
    // Measuring from the middle of the box keeps the products small, so that less precision is
    // lost far from the zero point.
    const XoGePoint2d origin = box().isEmpty() ? XoGePoint2d() : box().centre();
    XoGeVector2d moment;
    double area = 0;
    const auto add = [&](double part, const XoGeVector2d& centre) { area += part, moment += centre * part; };
    for (const auto& ring : m_rings)
        for (const XoGeEdge2d& edge : ring->edges()) {
            const XoGeVector2d from = edge.start - origin, to = edge.end - origin;
            // Each edge adds the signed triangle it forms with the origin. For a square of side 2,
            // each of the four has area 1, and their moments cancel out.
            add(from.crossProduct(to) / 2, (from + to) / 3);
            if (!edge.isLine())
                add(edge.areaBeside(), centroidBesideChord(edge) - origin);
        }
    // The sign of the area cancels out in the division, so a reversed profile has the same
    // centroid. Without an area, the middle of the box is returned.
    return area != 0 ? origin + moment / area : origin;
}

// In a hole, the outline's 1 and the hole's -1 add up to 0, which is outside. This needs opposite
// directions. A point on any ring counts as on the edge, even within another ring.
ZelGePlace ZelGeProfile::place(const XoGePoint2d& point, const XoGeTol& tol) const {
    int winding = 0;
    for (const auto& ring : m_rings) {
        const ZelGePlace inRing = ring->place(point, tol);
        if (inRing == ZelGePlace::onEdge)
            return inRing;
        if (inRing == ZelGePlace::inside)
            winding += ring->windingAround(point);
    }
    return winding != 0 ? ZelGePlace::inside : ZelGePlace::outside;
}

ZelGePlace ZelGeProfile::place(const ZelGeRing& ring) const {
    std::vector<XoGeEdge2d> border;
    for (const auto& own : m_rings) {
        const XoGeRing2d edges = own->edges();
        border.insert(border.end(), edges.begin(), edges.end());
    }
    const ZelGeBorder::Course course = ZelGeBorder(std::move(border)).courseOf(ring.edges());
    // Here onEdge means that the ring is partly inside and partly outside. A ring that runs wholly
    // along the border is neither and counts as inside.
    if (course.isInside && course.isOutside)
        return ZelGePlace::onEdge;
    return course.isOutside ? ZelGePlace::outside : ZelGePlace::inside;
}

// If one ring can't be transformed, nothing changes, not even the insertion point.
bool ZelGeProfile::transformBy(const XoGeMatrix3d& matrix) {
    auto moved = copiesOf(m_rings);
    for (const auto& ring : moved)
        if (!ring->transformBy(matrix))
            return false;
    m_rings = std::move(moved);
    m_insertionPoint = (matrix * XoGePoint3d(m_insertionPoint.x, m_insertionPoint.y, 0)).convert2d();
    return true;
}

void ZelGeProfile::moveBy(const XoGeVector2d& offset) {
    transformBy(XoGeMatrix3d::translation({offset.x, offset.y, 0}));
}

// ---- new shapes ----

std::vector<std::unique_ptr<ZelGeProfile>> ZelGeProfile::splitAreas() const {
    // Sorts rings by direction alone, so they must already be oriented. Comparing with the total
    // area makes this work for reversed profiles too.
    const double sense = area() < 0 ? -1 : 1;
    std::vector<double> sizes;  // by ring; not positive for a hole
    std::vector<std::unique_ptr<ZelGeProfile>> areas;
    std::vector<size_t> areaOf(m_rings.size());  // by ring
    // All outlines must have their profile before holes are assigned, since a hole can come before
    // its outline in the list.
    for (size_t i = 0; i < m_rings.size(); ++i) {
        sizes.push_back(m_rings[i]->signedArea() * sense);
        if (sizes[i] <= 0)
            continue;
        areaOf[i] = areas.size();
        areas.push_back(std::make_unique<ZelGeProfile>(*m_rings[i]));
        areas.back()->m_insertionPoint = m_insertionPoint;
    }
    Nesting nesting(m_rings);
    for (size_t i = 0; i < m_rings.size(); ++i) {
        if (sizes[i] > 0)
            continue;
        std::optional<size_t> outline;  // the smallest outer ring that contains the hole
        // If an outline of size 100 has a hole with an island of size 16, a hole in that island is
        // in both and goes to the island. A hole in no outline is dropped.
        nesting.forEachContaining(i, [&](size_t k) {
            if (sizes[k] > 0 && (!outline || sizes[k] < sizes[*outline]))
                outline = k;
        });
        if (outline)
            areas[areaOf[*outline]]->addRing(*m_rings[i]);
    }
    return areas;
}

// Returns null if no ring can be simplified, so the caller can go on using this profile.
std::unique_ptr<ZelGeProfile> ZelGeProfile::displayCopy(double pixelSize) const {
    auto copy = std::make_unique<ZelGeProfile>(*this);
    bool isShorter = false;
    for (const auto& ring : copy->m_rings) {
        std::vector<ZelGeSegment> kept;
        for (ZelGeSegment segment : ring->segments()) {
            // Starting at the last kept end lets short pieces add up: with a pixel size of 1,
            // pieces of 0.4 along a line grow to 0.4, 0.8 and 1.2, and the third is kept.
            if (!kept.empty())
                segment.setStart(kept.back().end());
            if (segment.length() >= pixelSize)
                kept.push_back(segment);
        }
        if (kept.size() == ring->segments().size() || !canEncloseArea(kept))
            continue;  // a ring smaller than a pixel is not changed
        // Closes the gap left by segments dropped at the start or end of the ring.
        kept.back().setEnd(kept.front().start());
        ring->setSegments(std::move(kept));
        isShorter = true;
    }
    return isShorter ? std::move(copy) : nullptr;
}

// ---- drawing ----

void ZelGeProfile::draw(ZelStreamVolo& stream) const {
    for (const auto& ring : m_rings)
        ring->draw(stream);
}

bool ZelGeProfile::subWorldDraw(XoGiWorldDraw* context) {
    for (const auto& ring : m_rings)
        for (const ZelGeSegment& segment : ring->segments()) {
            const auto curve = segment.curve3d();
            // Whatever isn't an arc is drawn as a straight line between its ends.
            if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(curve.get()))
                context->geometry().circularArc(*arc);
            else
                context->geometry().lineSegment(curve->startPoint(), curve->endPoint());
        }
    return true;
}

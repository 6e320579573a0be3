/*
 * Measures, cuts and intersects chains of segments. A place on a chain is a segment index with a
 * fraction along that segment, and such positions sort in the chain's direction. Both intersect
 * methods collect raw meetings segment by segment and leave it to appendInOrder to sort them and
 * drop repeats. The resulting positions can be passed to part to cut the chain there.
 */
#include "base/geometry/Linework.h"

#include "base/geometry/Meetings.h"

namespace {

std::vector<XoGeEdge2d> edgesOf(const ZelGeLinework& linework) {
    std::vector<XoGeEdge2d> edges;
    for (const ZelGeSegment& segment : linework.segments())
        edges.push_back(segment.edge());
    return edges;
}

// A crossing at a vertex is found for both of its segments but must be listed only once. If the chain passes the same
// point several times, each time is listed.
void appendInOrder(const ZelGeLinework& linework, std::vector<ZelGeLinework::Crossing> found,
                   std::vector<ZelGeLinework::Crossing>& crossings) {
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.position < b.position; });
    const ZelGeLinework::Crossing* last = nullptr;
    for (const auto& crossing : found) {
        const auto isHere = [&, tolerance = XoGeContext::gTol.at(crossing.point)](const XoGePoint2d& point) {
            return point.isEqualTo(crossing.point, tolerance);
        };
        const int segment = crossing.position.segment;
        // A crossing at the vertex between segments 2 and 3 is found at the end of 2 and at the
        // start of 3, and the second is dropped. If both segments pass the point elsewhere than at
        // their shared vertex, segment 3 doesn't start there and both are kept.
        const bool isSamePlace = last && isHere(last->point) &&
                                 (last->position.segment == segment || (last->position.segment + 1 == segment &&
                                                                        isHere(linework.segmentAt(segment)->start())));
        if (!isSamePlace)
            crossings.push_back(crossing);
        // A dropped crossing also becomes the last one, so that each is compared with its direct
        // predecessor.
        last = &crossing;
    }
}

}  // namespace

ZelGeLinework::ZelGeLinework(const ZelGeRing& ring) : m_segments(ring.segments()) {}

ZelGeSegment* ZelGeLinework::segmentAt(int index) {
    return index >= 0 && index < segmentCount() ? &m_segments[index] : nullptr;
}

const ZelGeSegment* ZelGeLinework::segmentAt(int index) const {
    return index >= 0 && index < segmentCount() ? &m_segments[index] : nullptr;
}

double ZelGeLinework::length() const {
    double sum = 0;
    for (const ZelGeSegment& segment : m_segments)
        sum += segment.length();
    return sum;
}

bool ZelGeLinework::transformBy(const XoGeMatrix3d& matrix) {
    return ZelGeSegment::transform(m_segments, matrix);
}

void ZelGeLinework::intersect(const ZelGeRing& ring, std::vector<Crossing>& crossings) const {
    std::vector<Crossing> found;
    const std::vector<XoGeEdge2d> own = edgesOf(*this);
    ZelGeBorder(ring.edges()).forEachMeeting(own, [&](int segment, const XoGePoint2d& point) {
        // The reported segment is an index into `own`, which has the same order as the chain, so
        // it serves as the position's segment too.
        found.push_back({point, {segment, own[segment].fractionAt(point)}});
        return true;
    });
    appendInOrder(*this, std::move(found), crossings);
}

void ZelGeLinework::intersect(const XoGeLine2d& line, std::vector<Crossing>& crossings) const {
    std::vector<Crossing> found;
    // Segments are tested one by one, so a line through a vertex can yield that point twice until
    // appendInOrder merges it.
    for (int i = 0; i < segmentCount(); ++i)
        for (const XoGePoint2d& point : m_segments[i].curve()->intersectWith(line))
            found.push_back({point, {i, m_segments[i].edge().fractionAt(point)}});
    appendInOrder(*this, std::move(found), crossings);
}

std::unique_ptr<ZelGeLinework> ZelGeLinework::part(const Position& from, const Position& to) const {
    auto part = std::make_unique<ZelGeLinework>();
    // From {1, 0.5} to {3, 0.25} this takes the second half of segment 1, the whole of 2 and the
    // first quarter of 3. Indices beyond the chain are clamped, and the end segment is then taken
    // whole.
    for (int i = std::max(from.segment, 0); i <= std::min(to.segment, segmentCount() - 1); ++i) {
        const double start = i == from.segment ? from.parameter : 0, end = i == to.segment ? to.parameter : 1;
        const ZelGeSegment piece(start > 0 || end < 1 ? m_segments[i].edge().part(start, end) : m_segments[i].edge());
        // Leaves out slivers, such as those from a position that is practically at a vertex.
        // Positions in reverse order add nothing, so the result is null.
        if (start < end && piece.length() > XoGeContext::gTol.equalPoint)
            part->addSegment(piece);
    }
    return part->segmentCount() > 0 ? std::move(part) : nullptr;
}

void ZelGeLinework::draw(ZelStreamVolo& stream) const {
    for (const ZelGeSegment& segment : m_segments)
        segment.draw(stream);
}

/*
 * Computes the profiles that result from dragging a vertex or an edge, without touching the
 * profile passed in. Offsets build new rings from a list of distances, one for each segment, and
 * put them in place of the old ring. The other changes edit one segment in a copy through
 * changedCopy. In both cases null tells the caller that there is nothing to set.
 */
#include "profiles/grips/ProfileEdits.h"

namespace ZelProfileEdits {
namespace {

using Shape = std::unique_ptr<ZelGeProfile>;

// Moves each edge of the ring by its distance. The resulting rings become the last ones of the profile.
Shape offsetEdges(const ZelGeProfile& profile, const ZelGeRing& ring, const std::vector<double>& distances) {
    std::vector<std::unique_ptr<ZelGeRing>> moved;
    if (ring.offsetNonuniform(distances, moved) != XoGeOutcome::done)
        return nullptr;
    auto changed = std::make_unique<ZelGeProfile>(profile);
    // `ring` belongs to the original and not to the copy, so it is found by its number, which is
    // the same in both.
    changed->takeRing(profile.ringNumber(&ring));
    for (auto& made : moved)
        changed->addRing(std::move(made));
    return changed;
}

// Calls `change` with the place in a copy of the profile. It returns whether it changed the copy.
template <class Change>
Shape changedCopy(const ZelGeProfile& profile, int segment, Change change) {
    auto copy = std::make_unique<ZelGeProfile>(profile);
    // The place is looked up in the copy, so that `change` works on the copy's segments. If it
    // fails halfway, the copy is dropped with whatever was done to it.
    const auto place = find(*copy, segment);
    if (!place || !change(*place))
        return nullptr;
    // The segments were edited directly and not through the profile, so the profile has to be
    // told.
    copy->markChanged();
    return copy;
}

}  // namespace

std::optional<Place> find(const ZelGeProfile& profile, int segment) {
    Place place{};
    ZelGeSegment* found = nullptr;
    return profile.findSegment(segment, place.ring, found, place.index) ? std::optional(place) : std::nullopt;
}

Shape offsetSegment(const ZelGeProfile& profile, const ZelGeRing& ring, int index, double distance) {
    // The distances start at 0, which leaves the other edges on their lines. Index 1 of 4 with a
    // distance of 2.5 gives 0, 2.5, 0, 0.
    std::vector<double> distances(ring.segments().size());
    distances[static_cast<size_t>(index)] = distance;
    return offsetEdges(profile, ring, distances);
}

double distanceFrom(const ZelGeSegment& segment, const XoGePoint2d& point) {
    if (XoGeCircArc2d arc; segment.toCircArc(arc)) {
        // The centre lies to the left of a counterclockwise arc, so outside is to the right and
        // positive. For a radius of 5 and a point 7 from the centre, the result is 2, or -2 if the
        // arc is clockwise.
        const double outward = point.distanceTo(arc.center()) - arc.radius();
        return arc.isClockwise() ? -outward : outward;
    }
    // The chord is normalized so that the product is a length. For the direction (1, 0) and a
    // point at (0, -2) from the start it is 2.
    return (point - segment.start()).crossProduct(segment.edge().chord().normal());
}

Shape offsetAdjacentEdges(const ZelGeProfile& profile, int vertex, const XoGePoint2d& through) {
    const auto place = find(profile, vertex);
    if (!place)
        return nullptr;
    std::vector<double> distances(place->ring->segments().size());
    distances[static_cast<size_t>(place->index)] = distanceFrom(place->segment(), through);
    // For vertex 0 of a ring of 4 the previous edge is number 3. If edges along (1, 0) and (0, 1)
    // meet at (10, 0), the point (12, -1) gives 1 for the previous edge and 2 for this one.
    distances[static_cast<size_t>(place->previousIndex())] = distanceFrom(place->previous(), through);
    return offsetEdges(profile, *place->ring, distances);
}

Shape addVertex(const ZelGeProfile& profile, int segment, const XoGeVector2d& offset) {
    return changedCopy(profile, segment, [&](const Place& place) {
        const auto second = place.segment().splitAt(place.segment().middle() + offset);
        // The second part goes right behind the first, so the segments after it move up by one
        // number.
        if (second)
            place.ring->insertSegment(place.index + 1, *second);
        return second.has_value();
    });
}

Shape profileWithoutVertex(const ZelGeProfile& profile, int vertex) {
    return changedCopy(profile, vertex, [](const Place& place) {
        // The previous segment has to take over this one's end before this one is removed, or the
        // ring would have a gap.
        if (!place.previous().joinNext(place.segment()))
            return false;
        place.ring->removeSegment(place.index);
        return true;
    });
}

Shape convertToArc(const ZelGeProfile& profile, int segment, const XoGeVector2d& offset) {
    return changedCopy(profile, segment, [&](const Place& place) {
        // A result that is still straight is turned down as well.
        return place.segment().bendThrough(place.segment().middle() + offset) && place.segment().isArc();
    });
}

Shape straighten(const ZelGeProfile& profile, int segment) {
    return changedCopy(profile, segment, [](const Place& place) {
        // A bulge of 0 means a straight segment. One that is straight already also gives a copy,
        // not null.
        place.segment().setBulge(0);
        return true;
    });
}

}  // namespace ZelProfileEdits

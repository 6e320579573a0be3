// The changes that dragging a grip makes to a profile. Each function returns a changed copy, or null if nothing
// changes.
//
// Segments are numbered through all rings; a vertex has the number of the segment that starts there.
#pragma once

#include <memory>
#include <optional>

#include "base/geometry/Profile.h"

namespace ZelProfileEdits {

// A segment and its neighbours.
struct Place {
    ZelGeRing* ring;
    int index;

    ZelGeSegment& segment() const { return *ring->segmentAt(index); }
    ZelGeSegment& previous() const { return *ring->segmentAt(previousIndex()); }
    ZelGeSegment& next() const { return *ring->segmentAt((index + 1) % ring->segmentCount()); }
    int previousIndex() const { return (index + ring->segmentCount() - 1) % ring->segmentCount(); }
};
std::optional<Place> find(const ZelGeProfile& profile, int segment);

// Moves a segment of the profile's ring outwards, or inwards for a negative distance. The neighbouring edges are
// lengthened or shortened to meet the moved edge. The ring can be split into several.
std::unique_ptr<ZelGeProfile> offsetSegment(const ZelGeProfile& profile, const ZelGeRing& ring, int index,
                                            double distance);
// Moves both edges at the vertex parallel to themselves, so that they pass through the point.
std::unique_ptr<ZelGeProfile> offsetAdjacentEdges(const ZelGeProfile& profile, int vertex, const XoGePoint2d& through);
// Returns the distance of the point from the line or circle that the segment is part of. It is positive to the right of
// the segment's direction.
double distanceFrom(const ZelGeSegment& segment, const XoGePoint2d& point);

// The offset leads from the middle of the segment to the new vertex.
std::unique_ptr<ZelGeProfile> addVertex(const ZelGeProfile& profile, int segment, const XoGeVector2d& offset);
std::unique_ptr<ZelGeProfile> profileWithoutVertex(const ZelGeProfile& profile, int vertex);
// The offset leads from the middle of the segment to a point of the arc. Also returns null if there is no arc through
// that point and both ends of the segment.
std::unique_ptr<ZelGeProfile> convertToArc(const ZelGeProfile& profile, int segment, const XoGeVector2d& offset);
std::unique_ptr<ZelGeProfile> straighten(const ZelGeProfile& profile, int segment);

}  // namespace ZelProfileEdits

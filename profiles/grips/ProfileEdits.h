// What a dragged grip makes of a shape. Each function answers a changed copy, null when nothing changes.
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

// Away from the area, by a distance above 0. The neighbours stretch or shrink to meet the moved edges, and the ring may
// fall into several.
std::unique_ptr<ZelGeProfile> offsetSegment(const ZelGeProfile& profile, int segment, double distance);
// Both edges at the vertex keep their directions and pass through the point.
std::unique_ptr<ZelGeProfile> offsetAdjacentEdges(const ZelGeProfile& profile, int vertex, const XoGePoint2d& through);

std::unique_ptr<ZelGeProfile> addVertex(const ZelGeProfile& profile, int segment, const XoGePoint2d& point);
std::unique_ptr<ZelGeProfile> profileWithoutVertex(const ZelGeProfile& profile, int vertex);
// Null also when no arc leads from end to end through the point.
std::unique_ptr<ZelGeProfile> convertToArc(const ZelGeProfile& profile, int segment, const XoGePoint2d& through);
std::unique_ptr<ZelGeProfile> straighten(const ZelGeProfile& profile, int segment);

}  // namespace ZelProfileEdits

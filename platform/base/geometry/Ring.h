#pragma once

#include <vector>

#include "base/geometry/Segment.h"
#include "host/db/ObjectId.h"
#include "host/ge/PlanarArrangement.h"

class XoDbPolyline;

enum class ZelGePlace { inside = 0, outside = 1, onEdge = 2 };

// A closed chain of at least two segments; a circle is two half arcs. An outer ring runs counter-clockwise, a hole
// clockwise.
class ZelGeRing {
public:
    ZelGeRing() = default;
    explicit ZelGeRing(const XoGeRing2d& edges);
    explicit ZelGeRing(const std::vector<XoGePoint2d>& points) { setFromPoints(points); }
    static ZelGeRing circle(const XoGePoint2d& centre, double radius);

    int segmentCount() const { return static_cast<int>(m_segments.size()); }
    // Null outside. The pointer holds until the ring gets or loses segments.
    ZelGeSegment* segmentAt(int index);
    const ZelGeSegment* segmentAt(int index) const;
    const std::vector<ZelGeSegment>& segments() const { return m_segments; }
    void setSegments(std::vector<ZelGeSegment> segments) { m_segments = std::move(segments), markChanged(); }
    void insertSegment(int index, const ZelGeSegment& segment);
    void removeSegment(int index);
    void reverse();  // the first vertex stays the first

    double signedArea() const;
    double perimeter() const;
    XoGeBox2d box() const;
    bool isFullCircle() const;
    bool isClosed(const XoGeTol& tol = XoGeContext::gTol) const;  // every segment starts where the one before it ends
    // A piece is run over twice, or the ring crosses itself. Touching itself in a point is allowed.
    bool selfIntersects() const;
    // Any common point counts, so do common edges. Of an overlap the ends are given.
    bool intersects(const ZelGeRing& other, std::vector<XoGePoint2d>* points = nullptr) const;
    bool contains(const ZelGeRing& other) const;  // no point of the other lies outside
    ZelGePlace place(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    int windingAround(const XoGePoint2d& point) const;  // how often it runs round it, counter-clockwise counted up

    // Moves each segment by its own distance, above 0 to the right of travel: a counter-clockwise ring grows, a hole
    // shrinks. Neighbours stretch to meet it; the ring may fall into several. `rings` is appended to; with anything but
    // `done` it stays as it is.
    XoGeOutcome offsetNonuniform(const std::vector<double>& distances,
                                 std::vector<std::unique_ptr<ZelGeRing>>& rings) const;

    int value() const { return m_value; }  // what the owner of the profile means by this ring
    void setValue(int value) { m_value = value; }
    // To be called after changes through a segment's pointer that was kept.
    void markChanged() { m_box = {}; }

    std::unique_ptr<XoDbPolyline> makePolyline() const;  // in the plane z = 0, not in a drawing
    // An open polyline is refused unless it may be closed by a further segment.
    bool setFromPolyline(const XoDbPolyline& polyline, bool mayClose);
    void setFromPoints(const std::vector<XoGePoint2d>& points);  // a repeated last point is dropped
    // The ring of a closed planar curve. With `curveSetsPlane` the matrix is set to the curve's own plane and the ring
    // comes counter-clockwise; otherwise the matrix is used, and the curve must lie parallel to it. None when the curve
    // gives no ring.
    static std::unique_ptr<ZelGeRing> fromCurve(XoDbObjectId id, XoGeMatrix3d& worldToPlane, bool curveSetsPlane);

    XoGeRing2d edges(int group = 0) const;
    // Drops segments below the tolerance and closes gaps below it. False when no area is left.
    bool tidy(const XoGeTol& tol = XoGeContext::gTol);
    bool transformBy(const XoGeMatrix3d& matrix);  // see ZelGeProfile
    void draw(ZelStreamVolo& stream) const;

private:
    std::vector<ZelGeSegment> m_segments;
    int m_value = 0;
    mutable XoGeBox2d m_box;  // empty: not known
};

#pragma once

#include <vector>

#include "base/geometry/Segment.h"
#include "host/db/ObjectId.h"
#include "host/ge/PlanarArrangement.h"

class XoDbPolyline;

enum class ZelGePlace { inside = 0, outside = 1, onEdge = 2 };

// A closed chain of at least two segments. A circle consists of two arcs. Outer rings are counter-clockwise and holes
// clockwise.
class ZelGeRing {
public:
    ZelGeRing() = default;
    explicit ZelGeRing(const XoGeRing2d& edges);
    explicit ZelGeRing(const std::vector<XoGePoint2d>& points) { setFromPoints(points); }
    static ZelGeRing circle(const XoGePoint2d& centre, double radius);

    int segmentCount() const { return static_cast<int>(m_segments.size()); }
    // Returns null if the index is out of range. The pointer is valid until segments are added or removed.
    ZelGeSegment* segmentAt(int index);
    const ZelGeSegment* segmentAt(int index) const;
    const std::vector<ZelGeSegment>& segments() const { return m_segments; }
    void setSegments(std::vector<ZelGeSegment> segments) { m_segments = std::move(segments), markChanged(); }
    void insertSegment(int index, const ZelGeSegment& segment);
    void removeSegment(int index);
    void reverse();  // keeps the first vertex

    double signedArea() const;
    double perimeter() const;
    XoGeBox2d box() const;
    bool isFullCircle() const;
    bool isClosed(const XoGeTol& tol = XoGeContext::gTol) const;  // whether each segment ends where the next starts
    // Returns true if the ring crosses itself or passes any part twice. It is allowed to touch itself in a point.
    bool selfIntersects() const;
    // Returns whether the rings have any common point, and appends these points. Of a common edge, appends the ends.
    bool intersects(const ZelGeRing& other, std::vector<XoGePoint2d>* points = nullptr,
                    const XoGeTol& tol = XoGeContext::gTol) const;
    // Returns whether no part of the other ring is outside this one.
    bool contains(const ZelGeRing& other, const XoGeTol& tol = XoGeContext::gTol) const;
    ZelGePlace place(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    int windingAround(const XoGePoint2d& point) const;  // the winding number; counter-clockwise counts as positive

    // Moves each segment by its own distance. Positive distances are to the right of the segment's direction, so that a
    // counter-clockwise ring grows and a hole shrinks. Neighbouring segments are extended or shortened to meet. The
    // result can be several rings. They are appended to `rings`, which is changed only if the outcome is `done`.
    XoGeOutcome offsetNonuniform(const std::vector<double>& distances,
                                 std::vector<std::unique_ptr<ZelGeRing>>& rings) const;

    int value() const { return m_value; }  // a number that the owner of the profile can use
    void setValue(int value) { m_value = value; }
    // Must be called after a change through a pointer from an earlier call of segmentAt.
    void markChanged() { m_box = {}; }

    std::unique_ptr<XoDbPolyline> makePolyline() const;  // in the plane z = 0 and not in a drawing yet
    // Returns false for an open polyline, unless `mayClose` allows closing it with another segment.
    bool setFromPolyline(const XoDbPolyline& polyline, bool mayClose);
    void setFromPoints(const std::vector<XoGePoint2d>& points);  // the last point can repeat the first
    // Converts a closed planar curve to a ring. With `curveSetsPlane`, the matrix is set to the curve's own plane and
    // the ring is counter-clockwise. Otherwise the matrix is used as given, and the curve must be parallel to its
    // plane. Returns null if the curve is not closed, planar or has no area.
    static std::unique_ptr<ZelGeRing> fromCurve(XoDbObjectId id, XoGeMatrix3d& worldToPlane, bool curveSetsPlane);

    XoGeRing2d edges(int group = 0) const;
    // Removes segments shorter than the tolerance and closes gaps smaller than it. Returns false if no area remains.
    bool tidy(const XoGeTol& tol = XoGeContext::gTol);
    bool transformBy(const XoGeMatrix3d& matrix);  // see ZelGeProfile
    void draw(ZelStreamVolo& stream) const;

private:
    std::vector<ZelGeSegment> m_segments;
    int m_value = 0;
    mutable XoGeBox2d m_box;  // empty if it must be calculated again
};

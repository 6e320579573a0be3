// The two-dimensional shape that polygons, masks and profile definitions store.
#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Ring.h"
#include "host/gi/Drawable.h"

// One or more areas with holes. Outer rings are counter-clockwise and holes clockwise. They can be in any order.
class ZelGeProfile : public XoGiDrawable {
    XO_CLASS(ZelGeProfile)

public:
    ZelGeProfile() = default;
    ZelGeProfile(const ZelGeProfile& other);
    ZelGeProfile(ZelGeProfile&&) noexcept = default;
    ZelGeProfile& operator=(const ZelGeProfile& other);
    ZelGeProfile& operator=(ZelGeProfile&&) noexcept = default;
    explicit ZelGeProfile(const ZelGeRing& ring);
    ZelGeProfile* clone() const override { return new ZelGeProfile(*this); }
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

    // --- Rings ---
    int ringCount() const { return static_cast<int>(m_rings.size()); }
    bool isEmpty() const { return m_rings.empty(); }
    ZelGeRing* ringAt(int index) const;  // null if out of range; valid until the ring is removed
    ZelGeRing* addRing(std::unique_ptr<ZelGeRing> ring);
    ZelGeRing* addRing(const ZelGeRing& ring) { return addRing(std::make_unique<ZelGeRing>(ring)); }
    std::unique_ptr<ZelGeRing> takeRing(int index);  // removes the ring; null if out of range
    int ringNumber(const ZelGeRing* ring) const;     // -1 if the profile doesn't have this ring
    void replaceRings(const ZelGeProfile& other);    // keeps the insertion point

    // --- Segments and vertices, numbered consecutively through all rings; vertex k is the start of segment k ---
    int segmentCount() const;
    bool findSegment(int number, ZelGeRing*& ring, ZelGeSegment*& segment, int& indexInRing) const;
    // Returns the number of the ring and that of the segment within the ring. Returns false if there are no segments.
    bool nearestSegment(const XoGePoint2d& point, int& ring, int& segment, double& distance) const;
    // Returns -1 if no ring is within `limit`. A negative limit means any distance.
    int nearestRing(const XoGePoint2d& point, double limit = -1) const;

    // Point 2k is vertex k, and point 2k + 1 is the middle of segment k.
    void gripPoints(XoArray<XoGePoint3d>& points, XoArray<uint8_t>& flags) const;
    // Moves several grip points together. Moving the middle of a line moves its two ends, moving that of an arc bends
    // the arc. No vertex is moved twice. Returns InvalidInput, with nothing changed, if an index is out of range or an
    // arc cannot be bent that way.
    Volo::ErrorStatus movePoints(const XoArray<int>& indices, const XoGeVector2d& offset);
    void addVertex(const XoGePoint2d& point);  // splits the nearest segment and moves the new vertex to the point
    // Removes the nearest vertex. Returns InvalidInput if fewer than 3 segments would remain in its ring, or fewer than
    // 2 if one of them is an arc.
    Volo::ErrorStatus removeVertex(const XoGePoint2d& point);
    // For several profiles: both change this one only if its segment or vertex is nearer to the point than `best`, and
    // then set `best` to that distance.
    bool addVertexIfNearer(const XoGePoint2d& point, double& best);
    bool removeVertexIfNearer(const XoGePoint2d& point, double& best);

    // --- The shape as a whole ---
    // Returns true if all rings are closed and have an area, no edges overlap, and the winding number is 0 or 1
    // everywhere. So a hole must be inside an area. Islands in holes, several areas and rings that touch in a point are
    // allowed. The result is the same if all rings are reversed.
    bool isValid() const;
    // Returns whether the profile is invalid even after `orient`. So this isn't the opposite of isValid.
    bool hasDefect() const;
    double area() const;  // the sum of the signed areas of the rings; negative if all rings are reversed
    double orientation() const { return area(); }
    void reverse();  // reverses every ring
    void orient();   // gives every ring the right direction for its depth of nesting
    // Removes segments shorter than the tolerance and rings without an area, closes small gaps, and reverses all rings
    // if the total area is negative, as after mirroring. The rings keep their order.
    void normalise();
    void update() { normalise(); }
    void markChanged();
    XoGeBox2d box() const;
    XoGePoint2d centroid() const;
    ZelGePlace place(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    ZelGePlace place(const ZelGeRing& ring) const;  // onEdge if the ring is partly inside and partly outside

    // Both also move the insertion point. transformBy uses only the 2D part of the matrix. It returns false, with
    // nothing changed, if an arc would become an ellipse.
    bool transformBy(const XoGeMatrix3d& matrix);
    void moveBy(const XoGeVector2d& offset);
    const XoGePoint2d& insertionPoint() const { return m_insertionPoint; }
    void setInsertionPoint(const XoGePoint2d& point) { m_insertionPoint = point; }
    void moveInsertionPoint(const XoGeVector2d& offset) { m_insertionPoint += offset; }

    // --- New shapes; null if nothing remains ---
    // Returns a copy in which one ring is offset to the right of its direction. The new rings are at the end.
    std::unique_ptr<ZelGeProfile> offsetRing(int ring, double distance) const;
    std::unique_ptr<ZelGeProfile> offsetCopy(double distance) const;  // a positive distance enlarges the area
    // Returns a profile for each outer ring, with its holes.
    std::vector<std::unique_ptr<ZelGeProfile>> splitAreas() const;
    // Returns a copy without segments shorter than a pixel, or null if there are none.
    std::unique_ptr<ZelGeProfile> displayCopy(double pixelSize) const;

    // Arcs remain arcs. Where the borders coincide, the result has the flags of a's segments. `result` can be a or b,
    // and is changed only if the outcome is `done`.
    static XoGeOutcome unite(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol, ZelGeProfile& result);
    static XoGeOutcome subtract(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol, ZelGeProfile& result);
    static XoGeOutcome intersect(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                 ZelGeProfile& result);
    XoGeOutcome partLeftOf(const XoGeLine2d& line, const XoGeTol& tol, ZelGeProfile& result) const;

    void draw(ZelStreamVolo& stream) const;  // also draws segments that are not visible

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;

private:
    std::vector<std::unique_ptr<ZelGeRing>> m_rings;
    XoGePoint2d m_insertionPoint;
};

// Use this around changes that are made through pointers to rings and segments. It calls markChanged at the end.
class ZelGeProfileEdit {
public:
    explicit ZelGeProfileEdit(ZelGeProfile& profile) : m_profile(profile) {}
    ~ZelGeProfileEdit() { m_profile.markChanged(); }
    ZelGeProfileEdit(const ZelGeProfileEdit&) = delete;
    ZelGeProfileEdit& operator=(const ZelGeProfileEdit&) = delete;

private:
    ZelGeProfile& m_profile;
};
